/*
 * Lists seats around tables, picks a free one for a chair, and turns a chair towards the table it
 * is put at. For a new chair or a copy, TablesFor gathers the tables on the floor that suit it
 * under a pairing rule, SeatsAt gives one table's seats in order of preference, and FreeSeatAt
 * returns the first that passes its checks. A chair moved by hand goes through HeadingAt instead,
 * which works out a heading and no place. Nothing is kept between calls; callers get a result or
 * none, and move the chair themselves.
 */
#include "app/editor/furniture/SeatSearch.h"

#include <algorithm>
#include <cmath>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/PlaceSearch.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/furniture/RoomObstacles.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/state/EditorHelper.h"
#include "document/catalog/FurnitureDimensions.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

namespace {

constexpr float kElbows = .1f;  // metres between two chairs
constexpr float kArm = .3f;     // metres from a chair to its table

bool Has(const FurnitureInfo* kind, std::string_view tag) { return kind && std::ranges::count(kind->Tags(), tag) > 0; }

// Opposite each other and from the ends of the long sides, then at the short ones. At a desk one sits before it.
std::vector<ItemPlacement> SeatsAt(const DraggableFurnitureController& table, Vec3 chair) {
    const ItemPlacement place = table.DomainPlacement();
    const auto box = table.CornersAt(place);
    const Vec3 middle = (box[0] + box[7]) / 2.f, size = FurnitureDimensions::SizeOf(table.Item());
    const bool hasBack = table.Info()->SupportsAutoRotate();
    std::vector<ItemPlacement> seats;
    const auto addPair = [&](bool isAtEnd, float aside) {
        for (const float turn : {0.f, 180.f}) {
            if (hasBack && turn > 0) break;
            // The seat is half the table's and half the chair's depth from the middle, so that
            // their edges meet: .45 + .25 = .7. After a turn of 180 the chair's x axis points the
            // other way; the negated aside keeps both chairs of a pair opposite each other.
            const float heading = place.Heading() + turn + (isAtEnd ? 90.f : 0.f);
            const float reach = ((isAtEnd ? size.x : size.z) + chair.z) / 2;
            const Vec3 seat = middle + TurnAbout(kUp, heading) * Vec3(turn > 0 ? -aside : aside, 0, reach);
            seats.push_back({place.plain, place.plain->ProjectTo2D(seat), 0, WrapDegrees(heading + 180)});
        }
    };
    const bool isLong = hasBack || size.x >= size.z;
    for (const bool isAtEnd : {!isLong, isLong}) {
        if (hasBack && isAtEnd) break;
        const float length = isAtEnd ? size.z : size.x, each = chair.x + kElbows;
        // As many chairs as fit with room for elbows, with no gap after the last: on 1.6 m, chairs
        // .45 wide give int(1.7 / .55) = 3. A round table gets one a side, a desk one in all.
        const int count = hasBack || table.Info()->IsRounded() ? 1 : std::max(1, int((length + kElbows) / each));
        for (int i = 0; i < (count + 1) / 2; i++) {
            // From the outermost seat inwards: for 3 on 1.6 m aside is -.53, then 0. The first is
            // mirrored to +.53 below, the middle one is added only once.
            const float aside = (float(i) - float(count - 1) / 2) * (length / float(count));
            addPair(isAtEnd, aside);
            if (aside < -.01f) addPair(isAtEnd, -aside);
        }
    }
    // Where something stands beside it, a little aside.
    constexpr float kStep = .15f;
    // Stops before the chair passes the desk's end: 1.4 m of desk and .6 m of chair leave .4, so
    // .15 and .3 are tried to both sides.
    for (float aside = kStep; hasBack && aside < (size.x - chair.x) / 2; aside += kStep)
        addPair(false, aside), addPair(false, -aside);
    return seats;
}

bool BelongsAt(const FurnitureInfo* chair, const FurnitureInfo* table) {
    const auto are = [&](std::string_view one, std::string_view other) { return Has(chair, one) && Has(table, other); };
    return are("DiningChair", "DiningTable") || are("OfficeChair", "Desk") || are("KidChair", "KidTable") ||
           (are("GardenFurniture", "GardenFurniture") && are("Chair", "Table"));
}

// Whoever puts a chair there by hand means to sit there.
bool FitsAt(const FurnitureInfo* chair, const FurnitureInfo* table) {
    if (!chair || !table || !SeatSearch::IsSeat(*chair)) return false;
    return Has(table, "DiningTable") || Has(table, "Desk") || Has(table, "KidTable") ||
           (Has(table, "GardenFurniture") && Has(table, "Table")) ||
           (Has(chair, "BarStool") && (table->IsCountertop() || Has(table, "Counter")));
}

// Where its copy takes the next seat.
bool FitsWithOthersAt(const FurnitureInfo* chair, const FurnitureInfo* table) {
    return FitsAt(chair, table) && !Has(chair, "BarStool");
}

// Meetings are held on office chairs, and many a desk has a simple one.
bool ServesAt(const FurnitureInfo* chair, const FurnitureInfo* table) {
    return (Has(chair, "OfficeChair") && Has(table, "DiningTable")) ||
           (Has(chair, "DiningChair") && Has(table, "Desk"));
}

std::vector<const DraggableFurnitureController*> TablesFor(const Furniture& chair, const AbstractRoomController& room,
                                                           decltype(BelongsAt)& isFor = BelongsAt) {
    std::vector<const DraggableFurnitureController*> tables;
    for (const auto& each : ProjectHelper::FindAllFurniture(&room))
        if (const auto* shown = AbstractController::For<DraggableFurnitureController>(each.Get());
            shown && isFor(CatalogItemOf(chair), shown->Info()) && shown->DomainPlacement().IsOnFloor())
            tables.push_back(shown);
    return tables;
}

// Nobody gets to a fridge or a hob behind a chair.
bool LeavesOthersFree(const Furniture& chair, const ItemPlacement& seat, const AbstractRoomController& room) {
    // The chair counts with its bare body, the others with their body and the space before their
    // front, so that it may stand close beside a cabinet but not before it.
    FurnitureArea taken = RoomObstacles::AreaAt(chair, seat);
    taken.spacing = {};
    return std::ranges::none_of(ProjectHelper::FindAllFurniture(&room), [&](const Ref<Furniture>& each) {
        const FurnitureInfo* kind = CatalogItemOf(*each);
        const auto* shown = AbstractController::For<DraggableFurnitureController>(each.Get());
        if (!shown || !kind || each.Get() == &chair || !kind->IsSwappableFurniture()) return false;
        FurnitureArea used = RoomObstacles::AreaAt(*each, shown->DomainPlacement());
        used.spacing = {.front = used.spacing.front};
        return used.IntersectsWith(taken);
    });
}

std::optional<ItemPlacement> FreeSeatAt(const DraggableFurnitureController& table, const Furniture& chair,
                                        const AbstractRoomController& room, bool isSeen = true) {
    const auto seats = SeatsAt(table, FurnitureDimensions::SizeOf(chair));
    // The second round gives up LeavesOthersFree, as a seat before a fridge is better than none.
    // Both rounds need the seat to be free, and in sight if isSeen asks for it.
    for (const bool isClear : {true, false})
        for (const ItemPlacement& seat : seats)
            // One sees a chair also behind its table.
            if (PlaceSearch(chair, room, &chair).IsFree(seat) && (!isClear || LeavesOthersFree(chair, seat, room)) &&
                (!isSeen || PlaceSearch(chair, room, &table.Item()).IsInSight(seat)))
                return seat;
    return {};
}

Vec3 MiddleOf(const DraggableFurnitureController& item) {
    const auto box = item.CornersAt(item.DomainPlacement());
    return (box[0] + box[7]) / 2.f;
}

// Who sits there can reach the table.
bool StandsAt(const DraggableFurnitureController& chair, const DraggableFurnitureController& table) {
    // A point beyond the chair's front edge: .25 + .3 = .55 from the middle of one .5 m deep. It
    // is then turned into the table's own axes, where comparing it with half the size works for
    // any heading.
    const float reach = FurnitureDimensions::SizeOf(chair.Item()).z / 2 + kArm;
    const Vec3 hand = MiddleOf(chair) + TurnAbout(kUp, chair.DomainPlacement().Heading()) * Vec3(0, 0, reach);
    const Vec3 size = FurnitureDimensions::SizeOf(table.Item());
    const Vec3 onTable = TurnAbout(kUp, -table.DomainPlacement().Heading()) * (hand - MiddleOf(table));
    return std::abs(onTable.x) < size.x / 2 && std::abs(onTable.z) < size.z / 2;
}

}  // namespace

bool SeatSearch::IsSeat(const FurnitureInfo& kind) { return Has(&kind, "Chair") || Has(&kind, "Bench"); }

std::optional<ItemPlacement> SeatSearch::Find(const Furniture& chair, const AbstractRoomController& room) {
    auto tables = TablesFor(chair, room);
    // Among all rooms the chair may be meant for one that has no table yet.
    if (tables.empty() && !room.IsLevel()) tables = TablesFor(chair, room, ServesAt);
    const Vec3 now = room.Floor()->ProjectTo3D(chair.Position());
    std::ranges::stable_sort(tables, {}, [&](const auto* each) { return glm::distance(each->GetBoxCenter(), now); });
    // A seat in sight at a farther table goes before one out of sight at the nearest. Only the
    // second round drops the test of sight, and asks CanTurnTo instead.
    for (const bool isSeen : {true, false})
        for (const auto* table : tables)
            if (isSeen || PlaceSearch::CanTurnTo(*table, now))
                if (const auto seat = FreeSeatAt(*table, chair, room, isSeen)) return seat;
    return {};
}

std::optional<ItemPlacement> SeatSearch::FindBeside(const DraggableFurnitureController& original, const Furniture& copy,
                                                    const AbstractRoomController& room) {
    bool isSeated = false;
    for (const auto* table : TablesFor(copy, room, FitsWithOthersAt)) {
        if (!StandsAt(original, *table)) continue;
        // Tells a chair at a full table, whose copy goes on to Find, from one that stands at none,
        // whose copy gets no seat here.
        isSeated = true;
        if (const auto seat = FreeSeatAt(*table, copy, room)) return seat;
        // In 3D the camera turns to it.
        if (const auto seat = EditorHelper::Is3D() ? FreeSeatAt(*table, copy, room, false) : std::nullopt) return seat;
    }
    return isSeated ? Find(copy, room) : std::nullopt;
}

std::optional<float> SeatSearch::HeadingAt(const DraggableFurnitureController& chair, const ItemPlacement& place) {
    if (!place.IsOnFloor() || !chair.ParentLevel()) return {};
    const auto box = chair.CornersAt(place);
    const Vec3 middle = (box[0] + box[7]) / 2.f;
    const AbstractRoomController& room = *RoomSearch::GetRoomByPosition(middle, *chair.ParentLevel());
    // How far the chair's middle may be off a table's edge. It shrinks with each match, so the
    // nearest table wins, and the first one among equals.
    float nearest = FurnitureDimensions::SizeOf(chair.Item()).z / 2 + kArm;
    std::optional<float> heading;
    for (const auto* table : TablesFor(chair.Item(), room, FitsAt)) {
        const float turn = table->DomainPlacement().Heading();
        const Vec3 way = TurnAbout(kUp, -turn) * (middle - MiddleOf(*table));
        const Vec3 half = FurnitureDimensions::SizeOf(table->Item()) / 2.f;
        // Clamping gives the nearest point of the table, so offEdge is zero when the chair's
        // middle is over it. With halves of .8 and .4, a chair at (.2, .9) is (0, .5) off.
        const Vec2 from{way.x, way.z}, offEdge = from - glm::clamp(from, -Vec2(half.x, half.z), Vec2(half.x, half.z));
        const bool isRound = table->Info()->IsRounded(), hasBack = Has(table->Info(), "Desk");
        Vec2 aside = isRound ? from : offEdge;
        if (offEdge == Vec2(0) && !isRound) {
            // Pushed under the table from the nearest side, under a desk from its front.
            const bool isAtEnd = half.x - std::abs(from.x) < half.z - std::abs(from.y);
            aside = hasBack ? Vec2(0, 1) : isAtEnd ? Vec2(from.x, 0) : Vec2(0, from.y);
        } else if (hasBack) {
            aside.x = 0;  // nobody sits at the end of a desk
        }
        // Level with the end of a desk aside is zero by now, as it is right in the middle of
        // another table: there is no direction to take a heading from.
        if (glm::length(offEdge) >= nearest || aside == Vec2(0)) continue;
        nearest = glm::length(offEdge);
        const float step = isRound ? 45 : 90;
        // The chair faces against aside, snapped to the table's four sides or to eighths of a
        // round one: from (.5, .6) the angle is about 40, which rounds to 45 and gives turn + 225.
        heading = WrapDegrees(turn + 180 + std::round(ToDegrees(std::atan2(aside.x, aside.y)) / step) * step);
    }
    return heading;
}

}  // namespace app
