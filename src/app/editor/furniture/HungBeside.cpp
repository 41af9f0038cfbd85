/*
 * Remembers what hung over openings before a change, and afterwards moves aside what an opening
 * has newly come to cover. Construction records the middle and the height range of an opening and
 * the items already within it; the caller then makes the change, and MakeWay holds the new hole
 * against that record. Items are measured flat, in the 2D coordinates of the opening's own face,
 * even those on the wall's other side. New places are asked of a PlaceSearch, and items without
 * one go to FitNotice.
 */
#include "app/editor/furniture/HungBeside.h"

#include <algorithm>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/FitNotice.h"
#include "app/editor/furniture/PlaceSearch.h"
#include "app/editor/furniture/RoomObstacles.h"
#include "app/editor/scene/SceneUpdates.h"
#include "app/editor/walls/WallSideController.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

namespace {

struct Hung {
    Ref<Furniture> item;
    ItemPlacement place;
    WallHole area;  // on the opening's face
};

// Null when the opening has no controller or its parent is no wall face; such openings are skipped
// by the callers.
WallSideController* FaceOf(const Opening& opening) {
    const auto* shown = AbstractController::For<AbstractController>(&opening);
    return shown ? dynamic_cast<WallSideController*>(shown->Parent()) : nullptr;
}

// On both faces of its wall.
std::vector<Hung> HungWithin(const Opening& opening, WallSideController& face) {
    // An item must reach more than this far into the hole. With the hole's right edge at .9, one
    // that begins at .899 only touches it and doesn't count.
    constexpr float kSlack = .002f;  // metres
    std::vector<Hung> items;
    const FurnitureInfo* kind = CatalogItemOf(opening);
    if (kind && kind->IsNiche()) return items;
    const WallHole hole = WallSideController::HoleOf(opening);
    for (WallSideController* each : {&face, face.Opposite()}) {
        if (!each) continue;
        for (Furniture* item : each->Side().Furniture()) {
            const FurnitureInfo* is = CatalogItemOf(*item);
            if (!is || !is->IsWallFurniture() || is->IsMultiPlane() || is->IsSwappableFurniture() ||
                item->Info()->IsWallPanel())
                continue;
            const ItemPlacement place{each, item->Position(), item->PlaneOffset(), item->Rotation()};
            Box box;
            // Corners from either side of the wall land on the same face, so left and right mean
            // the same for item and hole.
            for (const Vec3 corner : RoomObstacles::AreaAt(*item, place).Corners()) {
                const Point at = face.ProjectTo2D(corner);
                box.Grow({at.X, at.Y, 0});
            }
            if (box.min.x < hole.right - kSlack && box.max.x > hole.left + kSlack && box.min.y < hole.top - kSlack &&
                box.max.y > hole.foot + kSlack)
                items.push_back({item, place, {box.min.x, box.max.x, box.min.y, box.max.y}});
        }
    }
    return items;
}

// Close to the end of a face its wall may go on in another one.
std::optional<ItemPlacement> OnNextPiece(ItemPlacement place, Vec3 way, const PlaceSearch& search) {
    constexpr float kClose = .5f;  // metres
    const auto& face = static_cast<const WallSideController&>(*place.plain);
    WallSideController* next = face.NextInLine(glm::dot(way, face.Right()) > 0);
    if (!next || next->ParentRoom() != face.ParentRoom()) return {};
    place.point = next->ProjectTo2D(face.ProjectTo3D(place.point)), place.plain = next;
    const ItemPlacement inside = search.Inside(place);
    // Where Inside shifts the point by half a metre or more, the next piece is too far from the
    // wanted place.
    return Point::Distance(inside.point, place.point) < kClose ? search.Beside(inside) : std::nullopt;
}

}  // namespace

HungBeside::HungBeside(const WallSideController& face) {
    for (Opening* each : face.Side().Openings()) Add(each);
}

void HungBeside::Add(const Ref<Opening>& opening) {
    WallSideController* face = opening ? FaceOf(*opening) : nullptr;
    if (!face) return;
    const WallHole hole = WallSideController::HoleOf(*opening);
    // The middle is kept in 3D, because the opening may be on another face when MakeWay projects
    // it again.
    Place& place = before_.emplace_back(opening, face->ProjectTo3D(opening->Position()), hole.foot, hole.top);
    for (const Hung& each : HungWithin(*opening, *face)) place.within.push_back(each.item);
}

void HungBeside::MakeWay(const Ref<Opening>& replacement) const {
    constexpr float kGap = .05f;  // metres
    if (before_.empty()) return;
    SceneUpdates::DomainUpdate();
    std::vector<Ref<Furniture>> stuck;
    for (const Place& before : before_) {
        const Opening& opening = replacement ? *replacement : *before.opening;
        WallSideController* face = FaceOf(opening);
        if (!face) continue;
        const WallHole hole = WallSideController::HoleOf(opening);
        // On the same wall, the old middle tells on which side an item hung. After a move to
        // another wall it says nothing, and the new position serves.
        const bool isSameWall = std::abs(face->Plane().DistanceTo(before.middle)) < face->Side().Thickness() + .01f;
        const float from = isSameWall ? face->ProjectTo2D(before.middle).X : opening.Position().X;
        for (const auto& [item, place, area] : HungWithin(opening, *face)) {
            if (std::ranges::count(before.within, item)) continue;
            const PlaceSearch search(*item, *place.plain->ParentRoom(), item.Get());
            // Shifts that leave 5 cm between item and hole. For a hole from 1 to 2 and an item
            // from 1.8 to 2.2, toRight is 2.05 - 1.8 = .25 and toLeft .95 - 2.2 = -1.25. As the
            // two overlap, toRight and up are positive, toLeft and down negative.
            const float toRight = hole.right + kGap - area.left, toLeft = hole.left - kGap - area.right,
                        up = hole.top + kGap - area.foot, down = hole.foot - kGap - area.top;
            const bool wasRight = area.left + area.right > 2 * from;
            // Pictures above a window stay above it. Switches keep their height.
            const bool wasInLine = area.foot > before.top - .01f || area.top < before.foot + .01f;
            const float upright = up < -down ? up : down;
            const ItemPlacement inLine = place.MovedBy(kUp * upright);
            const bool isNearer = std::abs(upright) < std::min(toRight, -toLeft);
            std::optional<ItemPlacement> free;
            if (wasInLine && isNearer && !FreePlace::UsualHeight(*CatalogItemOf(*item))) free = search.Beside(inLine);
            // Beside may answer with another point than the one asked for. Only the straight shift
            // up or down counts here; otherwise the sides are tried.
            if (free && Point::Distance(free->point, inLine.point) > .001f) free.reset();
            const auto beside = [&, &place = place](float way) {
                // The shift was measured on the opening's face, so it goes along that face's
                // Right, also for an item on the other one.
                const ItemPlacement wanted = place.MovedBy(face->Right() * way);
                const auto there = search.Beside(wanted);
                return there ? there : OnNextPiece(wanted, face->Right() * way, search);
            };
            if (!free) free = beside(wasRight ? toRight : toLeft);
            if (!free) free = beside(wasRight ? toLeft : toRight);
            auto* shown = AbstractController::For<DraggableFurnitureController>(item.Get());
            if (free && shown) shown->ChangePlace([&] { shown->PutAt(*free); });
            else stuck.push_back(item);
        }
    }
    FitNotice::Show(stuck);
}

void HungBeside::MakeWayForNew(const Ref<Opening>& added) {
    if (!added) return;
    // Must come before the record is made: Add leaves out an opening without a controller, and
    // then nothing would make way.
    SceneUpdates::DomainUpdate();
    HungBeside hung(added);
    // The opening is already in place, so the record lists what it covers now. Emptied, it lets
    // MakeWay treat all of that as newly covered.
    for (Place& each : hung.before_) each.within.clear();
    hung.MakeWay();
}

}  // namespace app
