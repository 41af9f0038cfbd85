/*
 * Compares the floor area of a bed before and after a change of size, and shifts nightstands
 * sideways by as much as its edge has moved. Other things on the floor are never moved; one that
 * the bed newly overlaps only makes the answer false. The bed must have its new size already when
 * this is called, since the present area is read from its controller.
 */
#include "app/editor/furniture/BesideBed.h"

#include <algorithm>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/PlaceSearch.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/furniture/RoomObstacles.h"

namespace app {

bool BesideBed::Follow(const DraggableFurnitureController& bed, FurnitureArea was) {
    constexpr float kLoose = .02f, kBeside = .05f;  // metres
    if (!bed.Info() || !std::ranges::count(bed.Info()->Tags(), "Bed")) return true;
    const AbstractRoomController* room = bed.ParentPlain() ? bed.ParentPlain()->ParentRoom() : nullptr;
    const auto areaOf = [](const Furniture& item, const ItemPlacement& place) {
        FurnitureArea area = RoomObstacles::AreaAt(item, place);
        area.spacing = {};
        return area;
    };
    const FurnitureArea is = areaOf(bed.Item(), bed.DomainPlacement());
    was.spacing = {};
    if (!room || glm::distance(is.size, was.size) < .001f) return true;
    const Vec3 aside = TurnAbout(kUp, is.rotation) * kRight;
    // Shrinking the area by 2 cm lets things that merely touch the bed pass as clear of it.
    const auto holds = [](FurnitureArea area, const FurnitureArea& other) {
        area.size -= Vec3(kLoose);
        return area.IntersectsWith(other);
    };
    // The signed shift along the bed's side axis that brings the two edges together, by the
    // shorter way; infinite if no such shift makes them meet.
    const auto wayToEdge = [&](const FurnitureArea& area, const FurnitureArea& other) {
        const auto blocked = area.Blocks(other, aside);
        return !blocked ? INFINITY : -blocked->from < blocked->to ? blocked->from : blocked->to;
    };
    bool hasRoom = true;
    for (const auto& each : ProjectHelper::FindAllFurniture(room)) {
        auto* shown = ProjectHelper::GetFurnitureController(*each);
        const ItemPlacement there = shown ? shown->DomainPlacement() : ItemPlacement();
        if (!shown || shown == &bed || !there.IsOnFloor() || there.offset > kLoose || RoomObstacles::IsRug(*each))
            continue;
        const FurnitureArea area = areaOf(*each, there);
        // What overlapped the bed before the change is not held against it.
        const bool isInWay = holds(is, area) && !holds(was, area);
        const float way = wayToEdge(is, area), before = wayToEdge(was, area);
        const bool wasBeside = std::abs(before) < kBeside;
        std::optional<ItemPlacement> free;
        // It keeps its little gap, if there is room for that.
        if (shown->Info()->IsNightstand() && way < INFINITY && (isInWay || wasBeside))
            for (const float metres : {wasBeside ? way - before : way, way})
                if (const ItemPlacement beside = there.MovedBy(aside * metres);
                    !free && PlaceSearch(*each, *room, each.Get()).IsFree(beside))
                    free = beside;
        // If `before` is -.02 and `way` is .18, the first try moves by .2 and keeps the gap of 2
        // cm, the second by .18 and closes it. A nightstand that finds neither place free stays,
        // and counts as a failure only if it is in the way.
        if (free) shown->ChangePlace([&] { shown->PutAt(*free); });
        else if (isInWay) hasRoom = false;
    }
    return hasRoom;
}

}  // namespace app
