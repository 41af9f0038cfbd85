/*
 * Chooses furniture to put a thing on, in two stages. The tags of its kind give a list of carrier
 * tags, best first; then the room's furniture with those tags is tried, one piece at a time, until
 * a free and level spot turns up on one. An empty list means that the kind doesn't go on
 * furniture, and all three public methods rest on that same list, so a change to it alters their
 * answers together.
 */
#include "app/editor/furniture/CarrierSearch.h"

#include <algorithm>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/PlaceSearch.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/furniture/RoomObstacles.h"
#include "app/editor/furniture/drag/Stacking.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/walls/RoomSearch.h"
#include "document/catalog/FurnitureDimensions.h"

namespace app {

namespace {

using Tags = std::vector<std::string_view>;

constexpr float kLowest = .25f, kHighest = 1.3f;  // metres: where one reaches and sees it
constexpr float kHighestSeat = .65f;

bool Has(const FurnitureInfo& kind, std::string_view tag) { return std::ranges::count(kind.Tags(), tag) > 0; }

// A basket that is also tagged as a pillow is not treated as one, so it isn't limited to seats and
// beds.
bool IsCushion(const FurnitureInfo& kind) { return Has(kind, "Pillow") && !Has(kind, "Basket"); }

// The best first.
Tags CarriersOf(const FurnitureInfo& kind) {
    if (kind.IsWallFurniture() || kind.IsCeilingFurniture() || kind.IsOpening()) return {};
    if (IsCushion(kind)) return {"Sofa", "Bed", "Armchair"};
    if (!Has(kind, "TableTop")) return {};
    // The order within a row is the order of preference. The table is allocated once and never
    // freed, so it stays valid until the program ends.
    static const auto* habits = new std::vector<std::pair<std::string_view, Tags>>{
        {"Tv", {"TvUnit", "Sideboard", "Chest"}},
        {"Computer", {"Desk"}},
        {"DeskLamp", {"Desk"}},
        {"TableLamp", {"Nightstand", "SideTable"}},
        {"Cooktop", {"BaseCabinet", "KitchenIsland"}},
        {"Ovens", {"BaseCabinet", "KitchenIsland"}},
        {"Worktop", {"BaseCabinet", "KitchenIsland"}},
        {"Tableware", {"DiningTable", "KitchenIsland"}},
        {"Vase", {"CoffeeTable", "DiningTable"}},
    };
    Tags carriers;
    // A kind with several of these tags gets their rows one after another. A TableLamp ends up
    // with Nightstand and SideTable first, then the general tags below, where both occur again and
    // are simply tried later once more.
    for (const auto& [tag, best] : *habits)
        if (Has(kind, tag)) carriers.insert(carriers.end(), best.begin(), best.end());
    if (Has(kind, "Tv")) return carriers;  // nobody watches it on a table in the middle of the room
    for (const std::string_view each : {"SideTable", "CoffeeTable", "Table", "Sideboard", "Chest", "Desk", "TvUnit",
                                        "Nightstand", "BaseCabinet", "KitchenIsland"})
        carriers.push_back(each);
    return carriers;
}

// Looks for a spot on one carrier. It keeps references to both controllers, so it must not outlive
// them; Find uses it as a temporary.
class Search {
public:
    Search(const DraggableFurnitureController& item, const DraggableFurnitureController& carrier,
           const AbstractRoomController& room, bool isSeen)
        : item_(item),
          carrier_(carrier),
          isSeen_(isSeen),
          stacking_(item),
          search_(item.Item(), room, &carrier.Item()) {
        // Two opposite corners of the box give its middle, which also decides whose floor the
        // heights are measured from.
        const auto box = carrier.CornersAt(carrier.DomainPlacement());
        middle_ = (box[0] + box[7]) / 2.f;
        floor_ = RoomSearch::GetRoomByPosition(middle_, *carrier.ParentLevel())->Floor();
        for (const Vec3 corner : box) top_ = std::max(top_, floor_->Plane().DistanceTo(corner));
    }

    // In the middle or half way to an end, else beside what is there already.
    std::optional<ItemPlacement> Run() const {
        // On a carrier 2 m wide the starts lie at its middle and .5 m to either side. A start
        // without a usable level is left out, so the list may be empty or begin with a side one.
        std::vector<ItemPlacement> starts;
        for (const float aside : {0.f, .25f, -.25f})
            if (const auto start = Start(aside)) starts.push_back(*start);
        for (const ItemPlacement& start : starts)
            if (const auto place = Near(start, .01f, true)) return place;
        // The diagonal of the carrier is a reach that covers its whole top from the first start.
        // The wider search runs only after every start itself has failed, and first keeps to the
        // row.
        const float reach = glm::length(FurnitureDimensions::SizeOf(carrier_.Item()));
        for (const bool staysInRow : {true, false})
            if (const auto place = starts.empty() ? std::nullopt : Near(starts[0], reach, staysInRow)) return place;
        return {};
    }

private:
    // As far back as the same height reaches on what stands at a wall: before a sofa's own back, or a bed's pillows.
    std::optional<ItemPlacement> Start(float aside) const {
        // For a sofa .9 m deep and a cushion of .2 m, `furthest` is .34, so up to eleven steps of
        // 3 cm are tried. When it is 0 or negative, because the carrier doesn't turn to walls or
        // the item is too deep, the place stays in the middle.
        constexpr float kStep = .03f;
        const Vec3 size = FurnitureDimensions::SizeOf(carrier_.Item());
        const float heading = carrier_.DomainPlacement().Heading(), depth = FurnitureDimensions::SizeOf(item_.Item()).z,
                    furthest = carrier_.Info()->SupportsAutoRotate() ? (size.z - depth) / 2 - .01f : 0;
        const auto at = [&](float back) {
            const Vec3 way = TurnAbout(kUp, heading) * Vec3(size.x * aside, 0, -back);
            return ItemPlacement{floor_, floor_->ProjectTo2D(middle_ + way), 0, heading};
        };
        ItemPlacement place = at(0);
        const auto level = LevelAt(place);
        // A surface below 25 cm or above 1.3 m is refused, and for a cushion already one above 65
        // cm.
        if (!level || *level < kLowest || *level > (IsCushion(*item_.Info()) ? kHighestSeat : kHighest)) return {};
        // Each step is compared with the level at the middle and not with the previous step, so a
        // gentle slope can't add up unnoticed. The last level place before the first failure is
        // kept.
        for (float back = kStep; back <= furthest && IsLevel(at(back), *level); back += kStep) place = at(back);
        // Set last, because each call of `at` makes a place with an offset of 0.
        place.offset = *level;
        return place;
    }
    // Not that of a shelf or a raised bed above it.
    std::optional<float> LevelAt(const ItemPlacement& place) const { return stacking_.LevelAt(place, top_ + .03f); }
    bool IsLevel(const ItemPlacement& place, float height) const {
        const auto level = LevelAt(place);
        return level && std::abs(*level - height) < .02f;
    }
    // Accepts only places at the height of the start, so that a search across the carrier doesn't
    // climb onto a backrest or onto things lying there. Sight matters only in the first round of
    // Find.
    std::optional<ItemPlacement> Near(const ItemPlacement& start, float reach, bool staysInRow) const {
        const auto isFit = [&](const ItemPlacement& place) {
            return Point::Distance(place.point, start.point) < reach && IsLevel(place, start.offset) &&
                   (!isSeen_ || search_.IsInSight(place));
        };
        return search_.OnCarrier(start, isFit, staysInRow);
    }

    const DraggableFurnitureController &item_, &carrier_;
    bool isSeen_;
    Stacking stacking_;
    PlaceSearch search_;
    Vec3 middle_;
    BasePlainController* floor_ = nullptr;
    float top_ = 0;  // metres above the floor
};

}  // namespace

std::optional<ItemPlacement> CarrierSearch::Find(const DraggableFurnitureController& item,
                                                 const AbstractRoomController& room,
                                                 const DraggableFurnitureController* only) {
    const Tags tags = CarriersOf(*item.Info());
    if (tags.empty()) return {};
    // The item itself and furniture without a plane can't carry it.
    std::vector<const DraggableFurnitureController*> carriers;
    for (const auto& each : ProjectHelper::FindAllFurniture(&room))
        if (const auto* shown = AbstractController::For<DraggableFurnitureController>(each.Get());
            shown && shown != &item && (!only || shown == only) && shown->Info() && shown->DomainPlacement().plain)
            carriers.push_back(shown);
    // Rather beside a sink or a hob than on it.
    std::ranges::stable_sort(carriers, {}, [&, now = item.GetBoxCenter()](const auto* each) {
        // False sorts before true, so any carrier without sink or hob precedes those with one,
        // however near they are; distance decides within each group.
        const bool isInUse = Has(*each->Info(), "KitchenSink") || Has(*each->Info(), "Cooktop");
        return std::pair(isInUse, glm::distance(each->GetBoxCenter(), now));
    });
    // Rather out of sight than on the floor.
    for (const bool isSeen : {true, false})
        for (const std::string_view tag : tags)
            for (const auto* carrier : carriers)
                if (Has(*carrier->Info(), tag) && (isSeen || PlaceSearch::CanTurnTo(*carrier, item.GetBoxCenter())))
                    if (const auto place = Search(item, *carrier, room, isSeen).Run()) return place;
    return {};
}

bool CarrierSearch::BelongsOnFurniture(const FurnitureInfo& kind) { return !CarriersOf(kind).empty(); }

// Returns the first match in the room's order, not the best by tag. The point is widened to a
// column 1 cm square and 1.3 m high, to be tested against each carrier's area; a kind without
// carriers gets null.
const DraggableFurnitureController* CarrierSearch::At(const FurnitureInfo& kind, const BasePlainController& floor,
                                                      Point point) {
    const Tags tags = CarriersOf(kind);
    const FurnitureArea spot{{.01f, kHighest, .01f}, floor.ProjectTo3D(point)};
    for (const Ref<Furniture>& each : ProjectHelper::FindAllFurniture(floor.ParentRoom())) {
        const auto* shown = AbstractController::For<DraggableFurnitureController>(each.Get());
        if (shown && shown->Info() && std::ranges::any_of(tags, [&](auto tag) { return Has(*shown->Info(), tag); }) &&
            spot.IntersectsWith(RoomObstacles::AreaAt(*each, shown->DomainPlacement())))
            return shown;
    }
    return nullptr;
}

}  // namespace app
