// Adding, replacing and duplicating.
#include <set>

#include "app/editor/furniture/BesideBed.h"
#include "app/editor/furniture/CarrierSearch.h"
#include "app/editor/furniture/HungBeside.h"
#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/furniture/OpeningPlan.h"
#include "app/editor/furniture/PlaceSearch.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/furniture/RoomObstacles.h"
#include "app/editor/furniture/SeatSearch.h"
#include "app/editor/furniture/drag/CarriedItems.h"
#include "app/editor/furniture/drag/OpeningMove.h"
#include "app/editor/furniture/drag/Stacking.h"
#include "app/editor/scene/BuildingController.h"
#include "app/editor/scene/PlanLook.h"
#include "app/editor/scene/SceneObjectFactory.h"
#include "app/editor/session/EditingContext.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor/walls/StreetView.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditStep.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "document/catalog/FurnitureDimensions.h"
#include "document/catalog/Recommendations.h"
#include "document/core/ErrorHelper.h"
#include "document/core/PolyLabel.h"
#include "document/core/VectorUtils.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

namespace {

constexpr float kAtBed = 2.5f;  // metres from a nightstand to behind the middle of its bed's head

// Falls back to "NULL" for a missing item or one without catalog info, so the error messages below
// can be built just when something is absent.
std::string IdOf(const Furniture* furniture) {
    return furniture && furniture->Info() ? furniture->Info()->UniqueId() : "NULL";
}

// The same door or window in the other face of its wall.
Opening* ImageOf(const Ref<Furniture>& item) {
    // Goes from the opening to its controller, from there to the wall side that shows it, and asks
    // that side for its counterpart. Null comes back for anything that is no opening on a shown
    // wall side, so callers test the result.
    const auto opening = item.As<Opening>();
    const auto* shown = AbstractController::For<DraggableFurnitureController>(opening.Get());
    const auto* face = shown ? dynamic_cast<const WallSideController*>(shown->ParentPlain()) : nullptr;
    return face ? face->OpeningBehind(*opening) : nullptr;
}

// Both tests are needed: a kind may accept curtains and still be a door or an arch, and those get
// none here.
bool TakesCurtains(const Opening& opening) {
    const FurnitureInfo* item = CatalogItemOf(opening);
    return item && item->CanAddCurtains() && !item->IsDoorOrArch();
}

// Among all rooms they are for the one with the selection, else for bare windows, if there are any. The answer is the
// curtain of the last window that is seen, else of the first.
Ref<Furniture> HangCurtains(FurnitureVariationInfo& variation, const AbstractRoomController& room) {
    // The room of the selection matters only while the whole level is viewed. In a single room
    // every window that takes curtains is dressed, whatever is selected.
    const auto* own = RoomSearch::GetRoomByController(EditorHelper::Selection()->ControllerForAdding().Get());
    std::vector<Opening*> windows, ownWindows, bareWindows;
    for (const auto& side : room.WallSides()) {
        const auto* face = AbstractController::For<WallSideController>(side.Get());
        // With the whole level in view its wall sides include the ones that face outdoors, and
        // curtains are not hung there.
        if (room.IsLevel() && face && RoomSearch::IsOutdoors(*face)) continue;
        for (Opening* opening : side->Openings()) {
            if (!TakesCurtains(*opening)) continue;
            windows.push_back(opening);
            if (face && own && face->ParentRoom() == own) ownWindows.push_back(opening);
            if (!opening->Curtain()) bareWindows.push_back(opening);
        }
    }
    // The selected room's windows win even if they already have curtains, which are then replaced.
    // Bare windows are preferred only when no window of that room was found; when none is bare
    // either, all of them get new curtains.
    if (room.IsLevel() && !ownWindows.empty()) windows = ownWindows;
    else if (room.IsLevel() && !bareWindows.empty()) windows = bareWindows;
    const EditStep step;
    Ref<Furniture> seen;
    for (Opening* opening : windows) {
        // Each window gets an item of its own from the variation, so a later change to one curtain
        // does not touch the others.
        opening->SetCurtain(variation.CreateFurniture());
        auto* window = AbstractController::For<OpeningFurnitureController>(opening);
        if (window) window->OnDomainUpdate();  // like any added item, it is shown and can be selected at once
        // The first curtain is taken unconditionally and then overwritten by that of each later
        // visible window, which leaves the last visible one, or the first if none is visible.
        if (!seen || (window && window->Visible())) seen = opening->Curtain();
    }
    // Null if no window took a curtain. The shorter AddFurniture knows this outcome and logs no
    // error for curtains.
    return seen;
}

// A door or window is no larger than its wall, and a niche no deeper.
void FitToWall(Opening& opening, const WallSideController& face, const AbstractRoomController& room) {
    // The opening must have a catalog item, which is read here without a test; both callers have
    // looked it up before.
    const FurnitureInfo& item = *CatalogItemOf(opening);
    const WallStretch extent = face.HoleExtent();
    const Vec3 size = FurnitureDimensions::SizeOf(opening);
    Vec3 scale = opening.Scale();
    // Scales are multiplied by the ratio instead of being set, so a mirrored opening keeps its
    // negative scale.x. An opening 3 m wide in a stretch of 2 m gets two thirds of its scale. The
    // test for a positive width keeps a wall without a usable stretch from squeezing the opening
    // to nothing or turning it over.
    if (const float width = extent.right - extent.left; size.x > width && width > 0) scale.x *= width / size.x;
    if (const float height = room.GetRoom().Height(); height < size.y) scale.y *= height / size.y;
    if (const float depth = face.Side().Thickness(); item.IsNiche() && size.z > depth) scale.z *= depth / size.z;
    if (scale != opening.Scale()) opening.SetScale(scale);
}

// Half a millimetre: lengths closer than this count as unchanged when it is decided whether a
// typed lock may stay.
constexpr float kSameLength = .0005f;  // metres

// Positive when the new opening is wider than the old one, negative when it is narrower.
float WiderBy(const Opening& opening, const Opening& old) {
    return FurnitureDimensions::SizeOf(opening).x - FurnitureDimensions::SizeOf(old).x;
}

// Who has measured the hole in the wall wants another door or window in it. One that was pulled larger as a whole has
// no typed height.
void KeepTypedSize(Opening& opening, const Opening& old, bool alsoHeight) {
    // The factor that brings the new opening to the old one's size. If the old one is 0.9 m wide
    // and the new one 0.8 m, size.x is 1.125, and the scale is multiplied by that further down.
    const Vec3 size = FurnitureDimensions::SizeOf(old) / FurnitureDimensions::SizeOf(opening);
    // The sign of a scale only mirrors the opening, so it must not count as a difference in size.
    const Vec3 scale = glm::abs(old.Scale());
    const auto differs = [](float one, float other) { return std::abs(one - other) > 1e-4f; };
    // The width counts as typed if the opening itself is locked or both lengths beside it are. The
    // height counts if its scale is not 1 and, unless the width is typed, also differs from the
    // width's: a scale of 1.2 by 1.2 was pulled as a whole and is dropped, one of 1 by 1.2 is
    // kept.
    const bool isWidthTyped = old.Locked() || (old.LockedLeft() && old.LockedRight()),
               isHeightTyped = alsoHeight && differs(scale.y, 1) && (isWidthTyped || differs(scale.x, scale.y));
    if (isWidthTyped || isHeightTyped)
        opening.SetScale(opening.Scale() * Vec3(isWidthTyped ? size.x : 1, isHeightTyped ? size.y : 1, 1));
}

// A lock stays only where the distance beside the opening is still what it was, so this has to run
// after the new opening has its final size and position. A lock kept on a changed length would
// hold a number that nobody typed.
void KeepTypedDistances(Opening& opening, const Opening& old) {
    const WallHole now = WallSideController::HoleOf(opening), before = WallSideController::HoleOf(old);
    opening.SetLockedLeft(old.LockedLeft() && std::abs(now.left - before.left) < kSameLength);
    opening.SetLockedRight(old.LockedRight() && std::abs(now.right - before.right) < kSameLength);
}

// Into which the face looks, also while all rooms are viewed.
const AbstractRoomController& RoomOf(const WallSideController& face, const AbstractRoomController& viewed) {
    // A face without a room of its own falls back to the viewed one, so the result is always
    // usable as a reference.
    return face.ParentRoom() ? *face.ParentRoom() : viewed;
}

// On the larger ones there, and below the smaller ones.
void LayAmongRugs(Furniture& rug) {
    // The rug is asked for its controller, so it must already have been added to a floor. Without
    // a controller its offset stays as it is.
    const auto* shown = ProjectHelper::GetFurnitureController(rug);
    if (!shown) return;
    const float offset = Stacking(*shown).OffsetBelow(shown->DomainPlacement());
    // The offset is only ever raised here: a rug that already lies high enough keeps its height.
    if (offset > rug.PlaneOffset()) rug.SetPlaneOffset(offset);
    CarriedItems::TakeRugsUp(*shown);
}

// The last step of adding and of duplicating: it writes the place into the item and then hands the
// item to whatever owns that surface. The transform comes first, so the item is already where it
// belongs when the collection receives it.
void Receive(const Ref<Furniture>& furniture, const ItemPlacement& place, const AbstractRoomController& room,
             bool isHeld = false) {
    // A picture under the plan may reach farther than any home.
    furniture->SetPosition({place.point.X, std::max(place.point.Y, Furniture::kLeastY)});
    // Rotation and offset are written only if they really differ, so an item that already fits is
    // not changed needlessly.
    if (AngleApart(furniture->Rotation(), place.rotation) > 1e-3f) furniture->SetRotation(place.rotation);
    if (furniture->PlaneOffset() != place.offset) furniture->SetPlaneOffset(place.offset);
    LevelController& level = *room.ParentLevel();
    if (auto* face = dynamic_cast<WallSideController*>(place.plain.Get())) {
        // Openings take the way through AddOpening, which also sees to the view and the locks;
        // other wall items go straight into the side's list.
        if (const auto opening = furniture.As<Opening>())
            ProjectHelper::AddOpening(opening, *face, RoomOf(*face, room), isHeld);
        else face->Side().Furniture().Add(furniture);
    } else if (const auto wall = furniture.As<Wall>()) {
        // A wall belongs to the level and not to a floor or ceiling, so the rest of the placement
        // is not needed for it.
        level.GetLevel().Walls().Add(wall);
    } else {
        // While all rooms are viewed, it belongs to the one in which it stands.
        const Vec3 point = place.plain->ProjectTo3D(place.point);
        // The 2D point is turned into a 3D one first, because the search for the room works in the
        // level's space and not in that of the surface.
        const Room& own = (room.IsLevel() ? *RoomSearch::GetRoomByPosition(point, level) : room).GetRoom();
        // An item that is still held is not layered among other rugs yet, since its place is not
        // final.
        const bool isRug = place.IsOnFloor() && !isHeld && RoomObstacles::IsRug(*furniture);
        // Must begin before the rug is added and last until LayAmongRugs is done, as that function
        // needs the rug's controller right after the add.
        std::optional<SceneObjectFactory::AtOnce> loading;
        if (isRug) loading.emplace();
        (place.IsOnFloor() ? Ref<AbstractPlain>(own.Floor()) : Ref<AbstractPlain>(own.Ceiling()))
            ->Furniture()
            .Add(furniture);
        if (isRug) LayAmongRugs(*furniture);
    }
}

// Where an item goes.
struct Destination {
    // Room and level are always needed, the face only for an item on a wall. With both flags false
    // the item goes to the floor; those who fill this in never set both.
    AbstractRoomController* room;
    WallSideController* face;
    LevelController* level;
    bool isOnWall, isOnCeiling;

    bool IsKnown() const {
        if (!room || !level) ErrorHelper::LogError("room is null in AddFurniture");
        else if (isOnWall && !face) ErrorHelper::LogError("wallSide is null in AddFurniture");
        else return true;
        return false;
    }
    // Where the search for its place begins.
    ItemPlacement Around(const Furniture& furniture, Point start) const {
        // The start has two meanings: on a ceiling or a wall it is a point of that surface, on the
        // floor an offset from the middle of the room. StartFor subtracts the middle for this
        // reason.
        if (isOnCeiling) return {room->Ceiling(), start};
        if (isOnWall) return {face, ProjectHelper::StartOnWall(furniture, *face, start)};
        ItemPlacement place{room->Floor(), Point(ProjectHelper::MiddleOf(*room)) + start, 0, face ? face->Angle() : 0};
        // Who looks at a wall sees only what stands before it.
        if (face && EditorHelper::IsWall2D()) {
            // Only the position along the wall is kept from the middle of the room. The item is
            // then moved off the face by half its depth, so that its back touches the wall: a
            // cabinet 0.6 m deep has its middle 0.3 m before it.
            const Point behind = face->ProjectTo2D(room->Floor()->ProjectTo3D(place.point));
            const float toMiddle = FurnitureDimensions::SizeOf(furniture).z / 2;
            place.point = room->Floor()->ProjectTo2D(face->ProjectTo3D({behind.X, 0}) - face->Normal() * toMiddle);
        }
        return place;
    }
};

// Under the open sky a sloped ceiling is a roof, and stands on the floor. The plan shows no ceiling, but rooms have
// one.
bool IsRoof(const FurnitureInfo& item, const AbstractRoomController& room, const LevelController& level) {
    // In the plan this counts as a roof only while the level has no rooms at all.
    if (!item.IsSloppedCeiling() || (EditorHelper::Is2D() && level.GetLevel().Rooms().Count() > 0)) return false;
    const int levels = EditorHelper::OpenProject()->building->Levels().Count();
    // A building with a single level never qualifies. With two levels only the one with index 1
    // does, and only while its room's ceiling is not visible.
    return levels > 1 && level.LevelIndex() == levels - 1 && !room.Ceiling()->Visible();
}

// While all rooms are viewed, a bed comes into a bedroom and stairs into the house, but a second picture to the
// selected one, and anything into the selected room. Of rooms that suit it equally, it is the one with the selection,
// else the largest; all of them have a free place in sight.
Destination InSuitableRoom(const Furniture& item, const Destination& viewed) {
    // The rank of the room that the selection points to, compared with the numbers that
    // Recommendations::Suitability gives to the other rooms.
    constexpr int kMeant = 100;
    auto* selected = dynamic_cast<AbstractController*>(EditorHelper::Selection()->ControllerForAdding().Get());
    // A selected wall is an explicit wish, so a wall item goes there without any search through
    // the rooms.
    if (auto* face = dynamic_cast<WallSideController*>(selected); face && viewed.isOnWall) {
        Destination to = viewed;
        to.face = face;
        return to;
    }
    const AbstractRoomController* own = selected ? RoomSearch::GetRoomByController(selected) : nullptr;
    const FurnitureInfo& kind = *CatalogItemOf(item);
    const AbstractRoomController* meant = ProjectHelper::RoomMeantFor(kind);
    const bool isStairs = std::ranges::count(kind.Tags(), "Stairs") > 0;

    // The tuples compare from left to right: suitability decides, then the selection, then the
    // area. A small bedroom therefore beats a large living room for an item that suits the bedroom
    // better.
    std::vector<std::pair<std::tuple<int, bool, float>, AbstractRoomController*>> rooms;
    for (auto* each : viewed.level->Rooms().All<AbstractRoomController>()) {
        const bool isOwn = each == own;
        const bool isGarden = each->GetRoom().RoomType() == RoomTypes::Outdoor;
        const int suitability = each == meant          ? kMeant
                                : isStairs && isGarden ? -1
                                                       : Recommendations::Suitability(kind, each->Info());
        rooms.emplace_back(std::tuple(suitability, isOwn, each->GetArea()), each);
    }
    // Sorts by the rank alone, best first. The projection keeps the controllers' addresses out of
    // the comparison, and rooms of equal rank stay in the level's order.
    std::ranges::stable_sort(rooms, std::greater(), [](const auto& each) { return each.first; });
    for (const auto& [rank, room] : rooms) {
        // Rooms that share the lowest suitability are not tried. With 2, 2 and 0 the first two get
        // their chance; with 0, 0 and 0, or with a single room, the loop ends at once and the item
        // is placed in the view as a whole.
        if (std::get<int>(rank) == std::get<int>(rooms.back().first)) break;
        Destination to = viewed;
        to.room = room;
        // A face from another room would lead the search out of this one, so the room's longest
        // wall replaces it. A room without such a wall is passed over.
        if (!to.face || to.face->ParentRoom() != room) to.face = EditingContext::GetLongestWall(*room);
        if (!to.face) continue;
        // This is only a trial, and the place found is dropped. The caller searches again from the
        // returned destination, so both searches have to start from the same point.
        const auto place = PlaceSearch(item, *room).Near(to.Around(item, {}), false);
        if (place && PlaceSearch(item, *room).IsInSight(*place)) return to;
    }
    return viewed;
}

// In the plan the selected wall is meant for a door or window, also where it looks into the next room or things stand
// before it.
std::optional<ItemPlacement> FreePlaceFor(const Furniture& item, const PlaceSearch& search,
                                          const ItemPlacement& wanted) {
    // A selected wall is meant only if the wanted place lies on one of its own faces; the
    // selection may just as well be in another wall.
    const auto* wall = WallController::FindIn(EditorHelper::Selection()->ControllerForAdding().Get());
    const auto* face = dynamic_cast<const WallSideController*>(wanted.plain.Get());
    const bool isPlan = EditorHelper::IsFloor2D(), isMeant = isPlan && wall && face && face->ParentWall() == wall;
    const auto near = search.Near(wanted, isMeant || !isPlan);
    // The ordinary result stands unless an opening was driven off the selected wall. Only then is
    // the wall itself searched, and if it has no place either, the ordinary result, which may be
    // empty, is still the answer.
    if (!isMeant || !dynamic_cast<const Opening*>(&item) || (near && near->plain == wanted.plain)) return near;
    const auto there = search.InWall(wanted);
    return there ? there : near;
}

// In the plan a new door or window comes into a wall of the house that has none: among all rooms into a room without
// its kind. Each home has a door to the outside on its ground floor; the other ones rather lead from room to room.
Destination InBareWall(const Opening& opening, const Destination& viewed) {
    // Without a selected face this works in three passes: it collects the indoor faces that
    // qualify, ranks them, and takes the first on which a trial search finds a place. The viewed
    // destination is returned if none does.
    auto* selected = dynamic_cast<AbstractController*>(EditorHelper::Selection()->ControllerForAdding().Get());
    Destination to = viewed;
    if (auto* face = dynamic_cast<WallSideController*>(selected)) {
        to.face = face;
        return to;
    }
    const bool isWindow = CatalogItemOf(opening)->IsWindow();
    const WallController* wall = WallController::FindIn(selected);
    // The room counts as selected if it is the selection itself or one of its surfaces is. A
    // selected piece of furniture gives its room no preference here.
    const AbstractRoomController* own = dynamic_cast<AbstractRoomController*>(selected);
    if (dynamic_cast<BasePlainController*>(selected)) own = RoomSearch::GetRoomByController(selected);
    // The rooms that already have an opening of this kind. The set must be complete before the
    // sorting, which asks it about each face's room.
    std::set<const AbstractRoomController*> supplied;
    std::vector<WallSideController*> faces;
    for (const auto& side : viewed.level->WallSides()) {
        auto* face = AbstractController::For<WallSideController>(side.Get());
        if (!face || RoomSearch::IsOutdoors(*face) || face->ParentRoom()->IsLevel()) continue;
        // Counted before the conditions below are applied, because a window also supplies its room
        // when it sits in a wall that is no candidate itself.
        if ((isWindow ? face->WindowCount() : face->DoorCount()) > 0) supplied.insert(face->ParentRoom());
        // A candidate lies in the viewed room, or in any room of a viewed level, has no openings
        // and is not hidden; a window also needs an external wall. The selected wall is let off
        // two of these rules: it may have openings already, and may be an inner wall for a window.
        if ((viewed.room->IsLevel() || face->ParentRoom() == viewed.room) &&
            (side->Openings().Count() == 0 || face->ParentWall() == wall) &&
            !face->ParentWall()->GetWall().IsHidden() &&
            (!isWindow || face->IsInnerSideOfExternalWall() || face->ParentWall() == wall))
            faces.push_back(face);
    }
    const auto* building = dynamic_cast<const BuildingController*>(viewed.level->Parent());
    // A level outside of any building is treated as the ground floor.
    const bool isOnGround = !building || viewed.level->LevelIndex() == building->GroundIndex();
    // A window always looks out. A door does so only on the ground floor, while no room there has
    // a door yet, and if it is not a mere gap. The second door is therefore ranked towards an
    // inner wall.
    const bool leadsOut = isWindow || (isOnGround && supplied.empty() && !CatalogItemOf(opening)->IsGap());
    // Compared from left to right: the selected wall, the selected room, a room that still lacks
    // this kind, the right sort of wall, then the length. Lengths are rounded to centimetres, so
    // 3.412 m and 3.408 m are equal and keep the level's order.
    std::ranges::stable_sort(faces, std::greater(), [&](const WallSideController* face) {
        const AbstractRoomController* room = face->ParentRoom();
        return std::tuple(face->ParentWall() == wall, room == own, !supplied.contains(room),
                          face->IsInnerSideOfExternalWall() == leadsOut, std::round(face->Side().Length() * 100));
    });
    for (WallSideController* face : faces) {
        to.room = face->ParentRoom(), to.face = face;
        const PlaceSearch search(opening, *to.room);
        const auto place = FreePlaceFor(opening, search, to.Around(opening, {}));
        // The search may answer with another wall, which would defeat the ranking, so only a place
        // on this very face counts. It must also be in sight, except in the wall that the user has
        // selected.
        if (place && place->plain.Get() == face && (face->ParentWall() == wall || search.IsInSight(*place))) return to;
    }
    return viewed;
}

// Floor and ceiling each have their own 2D coordinates, so the point has to pass through 3D space.
Point MiddleOfCeiling(const AbstractRoomController& room) {
    return room.Ceiling()->ProjectTo2D(room.Floor()->ProjectTo3D(ProjectHelper::MiddleOf(room)));
}

bool LightsFromCeiling(const FurnitureInfo& kind) {
    return kind.IsCeilingLamp() || std::ranges::count(kind.Tags(), "CeilingFan") > 0;
}

// Among all rooms a ceiling lamp comes to the selected one, else to the largest in sight that has none; gardens need
// none. When all have one, it is the room with the selection.
AbstractRoomController* RoomForLamp(const Furniture& lamp, AbstractRoomController& viewed,
                                    const LevelController& level) {
    auto* selected = dynamic_cast<AbstractController*>(EditorHelper::Selection()->ControllerForAdding().Get());
    const AbstractRoomController* own = selected ? RoomSearch::GetRoomByController(selected) : nullptr;
    // A selected room, or one of its surfaces, decides the matter outright. If only an item in the
    // room is selected, the room merely gets a preference among equals.
    const bool isOwnMeant = own == selected || dynamic_cast<BasePlainController*>(selected);
    AbstractRoomController* best = &viewed;
    // Starts as three times false and an area of 0. Only a strictly higher rank replaces the best
    // one, so of two equal rooms the earlier one stays.
    std::tuple<bool, bool, bool, float> bestRank;
    for (auto* each : level.Rooms().All<AbstractRoomController>()) {
        const bool isOwn = each == own, isMeant = isOwn && isOwnMeant;
        // The room that is meant may be a garden or out of sight; for the others both rule it out.
        if (!isMeant && (each->GetRoom().RoomType() == RoomTypes::Outdoor ||
                         !PlaceSearch(lamp, *each).IsInSight({each->Ceiling(), MiddleOfCeiling(*each)})))
            continue;
        const auto isLamp = [](const Furniture& item) {
            return CatalogItemOf(item) && LightsFromCeiling(*CatalogItemOf(item));
        };
        const bool isDark = each->GetRoom().Ceiling()->Furniture().FindAll(isLamp).empty();
        // A dark room of 8 square metres ranks as (false, true, false, 8) and beats the lit room
        // with the selection, (false, false, true, 30), because darkness is compared before the
        // selection.
        const std::tuple rank(isMeant, isDark, isOwn, each->GetArea());
        if (rank > bestRank) best = each, bestRank = rank;
    }
    return best;
}

// The old item's place, as the start of the search on the surface of the new one.
Point StartFor(const Furniture& old, const Destination& to) {
    // The old item must still be in the level, since its surface is looked up there.
    // ReplaceFurniture therefore calls this before it removes the item.
    const AbstractPlain* surface = LevelFurniture::FindSurface(old, to.level->GetLevel());
    const BasePlainController* from = AbstractController::For<BasePlainController>(surface);
    const Vec3 world = (from ? from : to.room->Floor())->ProjectTo3D(old.Position());
    if (to.isOnCeiling) return to.room->Ceiling()->ProjectTo2D(world);
    // Destination::Around adds the middle of the room again, so it is taken off here.
    if (!to.isOnWall) return to.room->Floor()->ProjectTo2D(world) - Point(ProjectHelper::MiddleOf(*to.room));
    // On the same wall the position is taken over as a whole. On another one only the place along
    // the wall survives, and the height of 0 lets StartOnWall choose a suitable one.
    return from == to.face ? old.Position() : Point(to.face->ProjectTo2D(world).X, 0);
}

// Where there is no room beside a garden table, a parasol's pole goes through its middle, or beside the flowers there.
std::optional<ItemPlacement> OverTable(const Furniture& parasol, const AbstractRoomController& room) {
    const FurnitureInfo* item = CatalogItemOf(parasol);
    if (!item || !item->IsParasol()) return {};
    const auto has = [](const FurnitureInfo& kind, const char* tag) {
        return std::ranges::count(kind.Tags(), tag) > 0;
    };
    // The first suitable table that yields a place wins; the tables are not compared with each
    // other.
    for (const auto& each : ProjectHelper::FindAllFurniture(&room)) {
        const auto* table = ProjectHelper::GetFurnitureController(*each);
        const FurnitureInfo* kind = table ? table->Info() : nullptr;
        if (!kind || !has(*kind, "GardenFurniture") || !has(*kind, "Table")) continue;
        const ItemPlacement middle = table->DomainPlacement();
        // Half the table's width. The search may move the pole aside, for instance for a vase, but
        // isOver rejects places that are this far from the middle or farther.
        const float reach = FurnitureDimensions::SizeOf(*each).x / 2;
        const auto isOver = [&](const ItemPlacement& place) {
            return Point::Distance(place.point, middle.point) < reach;
        };
        // Only a table that stands directly on the floor counts, not one that is raised.
        if (!middle.IsOnFloor() || middle.offset > 0) continue;
        if (const auto place = PlaceSearch(parasol, room, each.Get()).OnCarrier(middle, isOver, true)) return place;
    }
    return {};
}

// Base cabinets go with base cabinets and wall cabinets with wall cabinets; a mixed pair never
// shares a typed size.
bool BelongInOneRow(const FurnitureInfo& a, const FurnitureInfo& b) {
    return (a.IsBaseCabinet() && b.IsBaseCabinet()) || (a.IsWallCabinet() && b.IsWallCabinet());
}

// Where the catalog has both in the same size, another one was typed so that the row fits.
void TakeTypedWidthAndDepth(Furniture& cabinet, const Furniture& old) {
    const FurnitureInfo &is = *CatalogItemOf(cabinet), *was = CatalogItemOf(old);
    if (!was || !BelongInOneRow(is, *was)) return;
    Vec3 scale = cabinet.Scale();
    // Only the amount comes from the old cabinet, the sign from the new one: an old scale of 1.2
    // and a new one of -1 give -1.2. Whether the two are mirrored alike is settled separately in
    // ReplaceFurniture.
    if (is.width == was->width) scale.x = std::copysign(old.Scale().x, scale.x);
    if (is.depth == was->depth) scale.z = old.Scale().z;
    cabinet.SetScale(scale);
}

// A wider cabinet takes its room from the gaps of its row: the others move along. A narrower one stays beside its
// neighbour.
std::optional<ItemPlacement> InRow(const Furniture& cabinet, const Furniture& old, const ItemPlacement& place) {
    // Works through the old cabinet's controller, so it has to run before that cabinet is
    // replaced.
    const auto* before = AbstractController::For<DraggableFurnitureController>(&old);
    const FurnitureInfo &is = *CatalogItemOf(cabinet), *was = before ? before->Info() : nullptr;
    // Items that form no row get their place back unchanged. An empty result thus means that a row
    // exists and cannot take the new width.
    if (!was || !is.IsSwappableFurniture() || is.IsWallCabinet() != was->IsWallCabinet()) return place;
    return before->InRow(place, FurnitureDimensions::SizeOf(old), FurnitureDimensions::SizeOf(cabinet),
                         CarriedItems(*before));
}

// A wider door or window comes beside the next one.
std::optional<ItemPlacement> BesideOthers(Opening& opening, const Furniture& old, ItemPlacement place) {
    // WayOutOfOthers receives the opening and not the place, so the opening has to be at the new
    // position before it is asked.
    opening.SetPosition(place.point);
    // The cast is not checked: the place must be on a wall side. KeepInPlace, the only caller,
    // comes here just for openings.
    const auto& face = static_cast<const WallSideController&>(*place.plain);
    const auto way = OpeningMove::WayOutOfOthers(opening, face, true, &old);
    if (!way) return {};
    place.point = place.point + *way;
    return place;
}

bool IsCorridor(const AbstractRoomController& room) {
    constexpr float kWidth = 1.8f;
    const std::string& type = room.GetRoom().RoomType();
    const Size size = room.Size();
    // A room without a type is judged by its shape: narrower than 1.8 m and more than twice as
    // long as wide. One of 1.2 by 3 m is a corridor, one of 1.5 by 2.8 m is not.
    return type == RoomTypes::Hall || (type.empty() && size.Min() < kWidth && size.Max() > 2 * size.Min());
}

// A new door swings into the room to which it is added. From a corridor, or if it meets another one's leaf there, it
// rather swings into the room behind, if nothing is in its way.
void ChooseSwing(Opening& door, const WallSideController& face) {
    // Runs after the door was added, because it needs the door's counterpart in the other face.
    const WallSideController* behind = face.Opposite();
    const Opening* image = face.OpeningBehind(door);
    const AbstractRoomController *room = face.ParentRoom(), *other = behind ? behind->ParentRoom() : nullptr;
    // Without an indoor room behind the wall there is no choice, and the swing that AddFurniture
    // has set stays.
    if (!room || !other || !image || RoomSearch::IsOutdoors(*behind)) return;
    // Tests the areas that the leaves sweep, seen from one face, against the chosen kinds of
    // things in that face's room. The opening itself is left out, or it would always be in its own
    // way.
    const auto isFree = [](const Opening& seen, const WallSideController& from, int kinds) {
        auto others = RoomObstacles::In(*from.ParentRoom(), kinds, &seen);
        // The usual spacing around things is dropped: a leaf may pass close by them and is stopped
        // only by real overlap.
        for (FurnitureArea& each : others) each.spacing = {};
        return std::ranges::none_of(RoomObstacles::LeavesOf(seen, from), [&](FurnitureArea leaf) {
            leaf.size *= .98f;  // it may touch the next door's
            return std::ranges::any_of(others, [&](const FurnitureArea& each) { return each.IntersectsWith(leaf); });
        });
    };
    using Kinds = RoomObstacles::Kinds;
    // The door keeps its swing if its leaves are clear of others here, unless it leads from a
    // corridor into a room that is none.
    if (!(IsCorridor(*room) && !IsCorridor(*other)) && isFree(door, face, Kinds::Leaves)) return;
    // The door is turned first, so that the test from the other side sees its leaves where they
    // would then be. If something stands in the way there, the next line restores the first swing,
    // even if that one meets another leaf. Only this second test also looks at furniture, on the
    // floor and on the walls.
    door.SetOpenOutside(face.IsFront());
    if (!isFree(*image, *behind, Kinds::Leaves | Kinds::OnFloor | Kinds::OnWalls)) door.SetOpenOutside(face.IsBack());
}

// A rug lies below other things, tiles behind them.
bool NeedsRoom(const Furniture& item) { return !RoomObstacles::IsRug(item) && !RoomObstacles::IsPanel(item); }

}  // namespace

// ---- Adding ----------------------------------------------------------------------------------------------------

Vec2 ProjectHelper::MiddleOf(const AbstractRoomController& room) {
    const Vec2 middle = room.Floor()->ProjectTo2D(room.Floor()->Center3());
    if (room.IsLevel()) {
        // The middle of a whole level may fall between its rooms, or into the notch of an angled
        // house. Then the middle of the nearest room is used; that call goes only one deep, as a
        // room is no level. Without rooms the geometric middle has to do.
        if (room.ParentLevel()->Plan().RoomAt(middle)) return middle;
        const Room* nearest = nullptr;
        for (const Room* each : room.Domain<Level>().Rooms())
            if (!nearest || glm::distance(each->Center(), middle) < glm::distance(nearest->Center(), middle))
                nearest = each;
        return nearest ? MiddleOf(*AbstractController::For<AbstractRoomController>(nearest)) : middle;
    }
    const auto shape = room.Shape();
    // Up to four corners the centre is good enough; only more complex outlines are examined below.
    if (shape.size() <= 4) return middle;
    // Tests four points 0.75 m away along both axes, about 1.06 m from the middle. If one lies
    // outside, as it may in an L-shaped room, the middle is too near the outline, and the inner
    // point farthest from the outline is used, to a precision of 5 cm.
    for (const Vec2 way : {Vec2(1, 1), Vec2(1, -1), Vec2(-1, -1), Vec2(-1, 1)})
        if (!VectorUtils::PolygonContainsPoint(shape, middle + way * .75f)) return PolyLabel::GetPolyLabel(shape, .05f);
    return middle;
}

// Takes the usual start and replaces only its height, if most similar items already hang at a
// common one. This concerns wall cabinets and wall switches.
Point ProjectHelper::StartOnWall(const Furniture& furniture, const WallSideController& face, Point wanted) {
    const Point usual = FreePlace::StartOnWall(furniture, face.Side(), wanted);
    const FurnitureInfo* kind = CatalogItemOf(furniture);
    const char* tag = kind && kind->IsWallCabinet() ? "WallCabinet" : "WallSwitch";
    const auto isLike = [&](const FurnitureInfo* each) { return each && std::ranges::count(each->Tags(), tag) > 0; };
    // Cabinets are compared within their room, switches across the whole level.
    const AbstractRoomController* room = kind && kind->IsWallCabinet() ? face.ParentRoom() : face.ParentLevel();
    // A height other than 0 was asked for on purpose and goes through the usual way.
    if (!isLike(kind) || !room || std::abs(wanted.Y) >= 1e-4f) return usual;
    std::vector<float> feet;
    for (const auto& side : room->WallSides())
        for (const Furniture* each : side->Furniture())
            if (each != &furniture && isLike(CatalogItemOf(*each))) feet.push_back(each->Position().Y);
    if (feet.empty()) return usual;
    // The middle element is a candidate only. For 1.4, 1.4 and 1.5 it is 1.4, and two of three
    // agree with it, so it is used. For 1.4 and 1.5 it is 1.5, but one of two is no majority, and
    // the usual height stays.
    const auto middle = feet.begin() + long(feet.size() / 2);
    std::ranges::nth_element(feet, middle);
    const float foot = *middle;
    const auto isAsHigh = [&](float each) { return std::abs(each - foot) < .01f; };
    if (std::ranges::count_if(feet, isAsHigh) * 2 <= std::ssize(feet)) return usual;
    // The item's top may not pass that of the wall: at a foot of 1.4 m, an item 0.7 m high on a
    // wall of 2 m hangs at 1.3 m instead. The height never falls below 0, even if the item is
    // higher than the wall.
    return {usual.X, std::min(foot, std::max(0.f, face.Side().Height() - FurnitureDimensions::SizeOf(furniture).y))};
}

const AbstractRoomController* ProjectHelper::RoomMeantFor(const FurnitureInfo& kind) {
    auto* selected = dynamic_cast<AbstractController*>(EditorHelper::Selection()->ControllerForAdding().Get());
    const AbstractRoomController* own = selected ? RoomSearch::GetRoomByController(selected) : nullptr;
    const auto category = [](const FurnitureInfo& each) {
        const auto categories = Recommendations::GetCategoriesByFurniture(each, true);
        return categories.empty() ? "" : categories[0]->name;
    };
    const auto* other = dynamic_cast<const DraggableFurnitureController*>(selected);
    // The room counts as meant if it is selected itself, or if the selected item belongs to the
    // same category as the new one. Any other selection gives null, and InSuitableRoom then ranks
    // the room like the others.
    return own == selected || (other && other->Info() && category(*other->Info()) == category(kind)) ? own : nullptr;
}

// Works out from the current view and selection which room and surface suit the item, then leaves
// the search for the exact place to the longer overload. An item that is held skips the search for
// a better room, as the user is deciding that.
Ref<Furniture> ProjectHelper::AddFurniture(const Ref<Furniture>& furniture, bool isHeld) {
    const FurnitureInfo* item = furniture ? CatalogItemOf(*furniture) : nullptr;
    if (!item) return nullptr;
    BasePlainController* plain = EditingContext::CurrentPlain();
    auto* face = dynamic_cast<WallSideController*>(plain);
    AbstractRoomController* room = EditingContext::EditingRoom();
    LevelController* level = EditingContext::EditingLevel();

    bool isOnWall = item->IsWallFurniture();
    // An item that fits both a wall and a ceiling goes to the ceiling only if that is the current
    // surface. Ceiling lamps and sloped ceilings always go there, unless IsRoof sends them to the
    // floor.
    bool isOnCeiling = (item->IsCeilingFurniture() && (!isOnWall || dynamic_cast<CeilingController*>(plain))) ||
                       item->IsCeilingLamp() || item->IsSloppedCeiling();
    if (room && level && IsRoof(*item, *room, *level)) isOnWall = isOnCeiling = false;
    Destination to{room, face ? face : EditingContext::EditingWallSide(), level, isOnWall && !isOnCeiling, isOnCeiling};
    // Only floor and wall items without a rule of their own come here. Walls, openings, curtains
    // and ceiling items are left out, and so is everything while a face is the current surface.
    if (room && level && room->IsLevel() && !face && !isOnCeiling && !isHeld && !item->IsCurtains() &&
        !furniture.As<Wall>() && !furniture.As<Opening>())
        to = InSuitableRoom(*furniture, to);
    // IsKnown is asked first because InBareWall reads the room and the level without testing them.
    if (const auto opening = furniture.As<Opening>(); opening && !isHeld && EditorHelper::IsFloor2D() && to.IsKnown())
        to = InBareWall(*opening, to);
    if (room && level && room->IsLevel() && !isHeld && LightsFromCeiling(*item))
        to.room = RoomForLamp(*furniture, *room, *level);
    const Point start = to.room && isOnCeiling ? MiddleOfCeiling(*to.room) : Point();

    const auto added =
        AddFurniture(furniture, to.room, to.face, to.level, start, to.isOnWall, to.isOnCeiling, false, isHeld);
    // Curtains without a window to hang at are an ordinary outcome; for other items a null result
    // is logged.
    if (!added && !item->IsCurtains()) ErrorHelper::LogError("furniture not added: " + IdOf(furniture.Get()));
    return added;
}

// Goes through ever weaker choices: a free place near the start, over a garden table, turned by a
// quarter, and finally one that overlaps other things. The item is thus added in any case, unless
// onlyThere is set, the destination is incomplete or curtains find no window.
Ref<Furniture> ProjectHelper::AddFurniture(const Ref<Furniture>& furniture, AbstractRoomController* room,
                                           WallSideController* wallSide, LevelController* level, Point start,
                                           bool isWallFurniture, bool isCeilingFurniture, bool onlyThere, bool isHeld) {
    const Destination to{room, wallSide, level, isWallFurniture && !isCeilingFurniture, isCeilingFurniture};
    if (!furniture || !CatalogItemOf(*furniture) || !to.IsKnown()) return nullptr;
    // Curtains have no place of their own on the wall: each window carries its curtain, so the
    // whole search is skipped.
    if (to.isOnWall && CatalogItemOf(*furniture)->IsCurtains()) return HangCurtains(*furniture->Info(), *room);
    // Comes before the search, which has to work with the size that the opening will really have.
    if (const auto opening = furniture.As<Opening>()) FitToWall(*opening, *wallSide, *room);
    const PlaceSearch search(*furniture, *room);
    const ItemPlacement wanted = to.Around(*furniture, start);
    auto free = onlyThere ? search.InWall(wanted) : FreePlaceFor(*furniture, search, wanted);
    // The caller wanted this wall or nothing. The item is not added, though an opening may already
    // have been scaled to the wall.
    if (!free && onlyThere) return nullptr;
    if (!free) free = OverTable(*furniture, *room);
    // A car fits into its garage only lengthwise.
    if (!free && wanted.IsOnFloor() && !EditorHelper::IsWall2D())
        free = search.Near({wanted.plain, wanted.point, wanted.offset, wanted.rotation + 90});
    // Reached without a free place only after all the other searches; NoFreePlace is raised at the
    // end for this case.
    const ItemPlacement place = free ? *free : search.Overlapping(wanted);
    const auto* face = dynamic_cast<const WallSideController*>(place.plain.Get());
    if (const auto opening = furniture.As<Opening>(); opening && face) {
        // The swing into this room, as the starting point. ChooseSwing may turn it once the door
        // is in the wall, and goes back to this value if the other side is blocked.
        opening->SetOpenOutside(face->IsBack());
        // A window that brings its own curtain, such as a copy, keeps it.
        if (!opening->Curtain()) HangCurtainsLikeOthers(*opening, RoomOf(*face, *room));
    }
    Receive(furniture, place, *room, isHeld);
    if (const auto door = furniture.As<Opening>(); door && face && !isHeld && OpeningPlan::LeavesOf(*door) > 0)
        ChooseSwing(*door, *face);
    if (!isHeld) HungBeside::MakeWayForNew(furniture.As<Opening>());
    // The item stays where it is, overlapping, and the event only reports it. Rugs and panels are
    // meant to share their place, so nothing is reported for them.
    if (!free && NeedsRoom(*furniture)) NoFreePlace.Raise(*furniture);
    return furniture;
}

void ProjectHelper::AddOpening(const Ref<Opening>& opening, WallSideController& face,
                               const AbstractRoomController& room, bool isHeld) {
    // The windows are counted before the new one is added, as afterwards the count could no longer
    // be zero.
    bool needsView = StreetView::IsGeneralView(*opening) && face.WindowCount() == 0;
    for (const auto& side : room.WallSides()) {
        if (!needsView || !side->View()) continue;
        // Only the first side of the room that has a view is used. If that is this very face, its
        // view already fits; otherwise it gets a copy, so that the two sides do not share one
        // object.
        if (side.Get() != &face.Side()) face.Side().SetView(Clone(side->View()));
        needsView = false;
    }
    face.Side().Openings().Add(opening);
    // Nobody has typed the lengths beside it: one is divided, and a copy brings along its original's locks.
    for (const int side : {-1, 1})
        if (!isHeld) face.Fragments().SetLock(*opening, side, false);
}

// Copies the first curtain found in the room. If no other opening has one, the curtain is removed,
// so the new window looks like its neighbours in that case, too.
void ProjectHelper::HangCurtainsLikeOthers(Opening& opening, const AbstractRoomController& room) {
    if (!TakesCurtains(opening)) return;
    for (const auto& side : room.WallSides())
        for (const Opening* other : side->Openings())
            if (other != &opening && other->Curtain() && other->Curtain()->Info())
                return opening.SetCurtain(Clone(*other->Curtain()));
    opening.SetCurtain(nullptr);
}

// ---- Replacing -------------------------------------------------------------------------------------------------

Ref<Furniture> ProjectHelper::ReplaceFurniture(Ref<Furniture> old, const Ref<Furniture>& replacement,
                                               WallSideController* wallSide, bool keepsOwnSize) {
    const FurnitureInfo* is = replacement ? CatalogItemOf(*replacement) : nullptr;
    // While this hook is set, the replacement goes to it and becomes the selection; the level is
    // neither read nor changed.
    if (is && ReplaceFurnitureInAssetEditor) {
        ReplaceFurnitureInAssetEditor(replacement->Info());
        if (SelectionManager* selection = EditorHelper::Selection()) selection->Set(replacement);
        return replacement;
    }
    LevelController* level = EditingContext::EditingLevel();
    if (!is || !old || !level) return nullptr;
    const FurnitureInfo* was = CatalogItemOf(*old);
    // The same article, or two primitive shapes that are both pillars or both not. Only these take
    // over the old scale as a whole; other kinds get at most the typed sizes of their row.
    const bool isAlike =
        was && (was->id == is->id || (was->IsPrimitive() && is->IsPrimitive() && was->IsPillar() == is->IsPillar()));
    // A pillar keeps its real height, not its scale: one of 3 m replaced by an article of 2.5 m
    // gets 1.2 times the old vertical scale.
    if (isAlike && !keepsOwnSize)
        replacement->SetScale(old->Scale() * Vec3(1, is->IsPillar() ? was->height / is->height : 1, 1));
    else if (!keepsOwnSize) TakeHeightInRow(*replacement, {old}), TakeTypedWidthAndDepth(*replacement, *old);
    // A door's hinges stay at their end of the hole, and a corner sofa's long seat on its side.
    const bool keepsSide =
        (old.As<Opening>() && replacement.As<Opening>()) || (was && was->AllowFlip() && is->AllowFlip());
    // Only the signs are compared, and the width is mirrored if they differ; the size stays the
    // same.
    if (keepsSide && (old->Scale().x < 0) != (replacement->Scale().x < 0))
        replacement->SetScale(replacement->Scale() * Vec3(-1, 1, 1));
    // A window may take the place of another type of window. For any other change of type the old
    // item is removed and the new one searches for a place.
    const bool isSameKind = was && was->GetFurnitureType() == is->GetFurnitureType(),
               takesPlace = isSameKind || (was && was->IsWindow() && is->IsWindow());
    const auto oldHole = old.As<Opening>(), hole = replacement.As<Opening>();
    if (oldHole && hole) {
        hole->SetOpenOutside(oldHole->OpenOutside());
        hole->SetView(oldHole->View());
        // Comes before the lock below, which stays only if the width, after this scaling, equals
        // the old one.
        if (takesPlace && !keepsOwnSize) KeepTypedSize(*hole, *oldHole, isSameKind);
        hole->SetLocked(oldHole->Locked() && std::abs(WiderBy(*hole, *oldHole)) < kSameLength);
    }

    EditStep step;
    const auto shown = [](const Ref<Furniture>& item) {
        return AbstractController::For<DraggableFurnitureController>(item.Get());
    };
    std::optional<CarriedItems> carried;
    if (takesPlace) {
        // Built while the old opening is still in the wall and used only at the end, when the new
        // one is there and its neighbours may have to make way.
        const HungBeside hung(oldHole);
        LevelFurniture::RestorePosition(*replacement, *old);
        // One of them reaches the floor, the other has a sill.
        const auto* side = dynamic_cast<const WallSide*>(LevelFurniture::FindSurface(*old, level->GetLevel()));
        if (!isSameKind && side)
            replacement->SetPosition(FreePlace::StartOnWall(*replacement, *side, replacement->Position()));
        // The position is the middle of the hole, so half the difference in width keeps the locked
        // edge still. From 1 m to 1.2 m the middle moves by 0.1 m, forward if the left side is
        // locked, back if the right one is.
        if (oldHole && hole && oldHole->LockedLeft() != oldHole->LockedRight())
            hole->SetPosition(hole->Position() + Point(WiderBy(*hole, *oldHole) / (oldHole->LockedLeft() ? 2 : -2), 0));
        // Must come before the distances are compared, as it may still move the opening, and
        // before the swap, as it looks up the old item's surface.
        KeepInPlace(*replacement, *old, level->GetLevel());
        if (oldHole && hole) KeepTypedDistances(*hole, *oldHole);
        // What stands on it, and itself on a table: the new one may be higher, or smaller.
        bool isCarried = false;
        // The old item's controller is needed to find what stands on it and what it stands on, so
        // both are noted before the swap.
        if (const auto* before = shown(old)) carried.emplace(*before), isCarried = Stacking(*before).IsCarried();
        std::optional<SceneObjectFactory::AtOnce> loading;
        // The controller of the new item is wanted right after the swap if things must settle on
        // it or it is a rug.
        if ((carried && !carried->IsEmpty()) || RoomObstacles::IsRug(*replacement)) loading.emplace();
        const Opening* behind = ImageOf(old);
        // The curtain in the other face would go with the old opening. It is held here and a copy
        // is hung at the new one's counterpart.
        const Ref<Furniture> curtain = behind ? behind->Curtain() : nullptr;
        if (!ReplaceFurnitureInProject(old, replacement, level->GetLevel())) return nullptr;
        if (Opening* image = ImageOf(replacement); image && curtain) image->SetCurtain(Clone(*curtain));
        if (const auto* now = shown(replacement)) {
            // First the item itself finds its height on its carrier, then the things on top settle
            // on it; the other way round they would settle at a height that still changes.
            if (isCarried) replacement->SetPlaneOffset(Stacking(*now).OffsetBelow(now->DomainPlacement()));
            if (carried) carried->SettleOn(now);
            ItemPlacement before = now->DomainPlacement();
            // The new item's placement, set back to the old position, describes where the old one
            // stood, so that things beside a bed can follow its changed edges.
            before.point = old->Position();
            if (!BesideBed::Follow(*now, RoomObstacles::AreaAt(*old, before))) NoFreePlace.Raise(*replacement);
        }
        if (oldHole && hole) hung.MakeWay(hole);
        return replacement;
    }
    const Destination to{EditingContext::EditingRoom(), wallSide ? wallSide : EditingContext::EditingWallSide(), level,
                         is->IsWallFurniture() && !is->IsCeilingFurniture(), is->IsCeilingFurniture()};
    if (!to.IsKnown()) return nullptr;
    // Read before the removal, after which the old item's surface can no longer be found.
    const Point start = StartFor(*old, to);
    if (const auto* before = shown(old)) carried.emplace(*before);
    ReplaceFurnitureInProject(old, nullptr, level->GetLevel());
    // There is no successor in that place, so what stood on the old item settles without it.
    if (carried) carried->SettleOn(nullptr);
    const auto added = AddFurniture(replacement, to.room, to.face, level, start, to.isOnWall, to.isOnCeiling);
    // The old item has already been removed; rolling back the step undoes that when the new one
    // finds no place.
    if (!added) step.RollBack();
    return added;
}

// Takes the vertical scale that more than half of the comparable cabinets share. With scales of 1,
// 1.1 and 1.1 that is 1.1; with 1 and 1.1 there is no majority and nothing changes. A single old
// cabinet, as ReplaceFurniture passes it, always decides.
void ProjectHelper::TakeHeightInRow(Furniture& cabinet, std::vector<Ref<Furniture>> others) {
    const FurnitureInfo* is = CatalogItemOf(cabinet);
    // Only cabinets of the same row type and the same catalog height remain, as a scale means the
    // same height only for those.
    std::erase_if(others, [&](const Ref<Furniture>& other) {
        const FurnitureInfo* like = CatalogItemOf(*other);
        return !is || !like || is->height != like->height || !BelongInOneRow(*is, *like);
    });
    if (others.empty()) return;
    const auto middle = others.begin() + long(others.size() / 2);
    std::ranges::nth_element(others, middle, {}, [](const auto& other) { return other->Scale().y; });
    const float scale = (*middle)->Scale().y;
    const auto isAsHigh = [&](const auto& other) { return std::abs(other->Scale().y - scale) < .001f; };
    if (std::ranges::count_if(others, isAsHigh) * 2 > std::ssize(others))
        cabinet.SetScale({cabinet.Scale().x, scale, cabinet.Scale().z});
}

// Expects the new item at the old one's position while the old one is still in the level. It keeps
// edges that touch a wall in place and then clears the neighbours.
void ProjectHelper::KeepInPlace(Furniture& furniture, const Furniture& old, const Level& level) {
    const Vec3 change = FurnitureDimensions::SizeOf(furniture) - FurnitureDimensions::SizeOf(old);
    auto* surface = AbstractController::For<BasePlainController>(LevelFurniture::FindSurface(old, level));
    const AbstractRoomController* room = surface ? surface->ParentRoom() : nullptr;
    const FurnitureInfo& kind = *CatalogItemOf(furniture);
    // Without a change in size nothing has to move. Curtains and mouldings are not placed by this
    // search.
    if (!room || glm::length(change) < .001f || kind.IsCurtains() || kind.IsPlinthOrCeilingMolding()) return;
    auto* opening = dynamic_cast<Opening*>(&furniture);
    if (opening) FitToWall(*opening, static_cast<const WallSideController&>(*surface), *room);
    const PlaceSearch search(furniture, *room, &old);
    ItemPlacement place{surface, furniture.Position(), furniture.PlaneOffset(), furniture.Rotation()};
    if (place.IsOnFloor()) {
        const auto outline = room->Shape();
        const FurnitureArea area = RoomObstacles::AreaAt(old, place);
        const Quat turn = TurnAbout(kUp, area.rotation);
        const auto walls = RoomObstacles::In(*room, RoomObstacles::Walls);
        // Looks 5 cm beyond the middle of one of the old item's sides. The side is at a wall if
        // that point is outside the room, or if a small box set back by 2 cm meets a wall standing
        // inside the room.
        const auto isAtWall = [&](Vec3 side) {
            const Vec3 edge = area.position + turn * (side * (area.size / 2.f + .05f));
            const auto isIn = [&](const FurnitureArea& wall) {
                return FurnitureArea{Vec3(.05f), edge - turn * side * .02f, 0}.IntersectsWith(wall);
            };
            return !VectorUtils::PolygonContainsPoint(outline, {edge.x, edge.z}) || std::ranges::any_of(walls, isIn);
        };
        // For depth and width in turn the side at a wall is sought, the back and the right one
        // first. The middle then moves away from it by half the growth: a cabinet that becomes 0.2
        // m deeper comes forward by 0.1 m, and its back stays at the wall. A smaller item moves
        // towards the wall.
        for (const Vec3 back : {-kForward, kRight})
            if (const Vec3 side = isAtWall(back) ? back : -back; isAtWall(side))
                place = place.MovedBy(turn * (-side * change / 2.f));
    }
    // A narrower cabinet is meant to leave its gap and is handled by InRow, so the search beside
    // other things is skipped for it.
    const bool leavesGap = kind.IsSwappableFurniture() && change.x < -.001f;
    const ItemPlacement inside = search.Inside(place);
    const auto beside = place.IsOnWall() && !leavesGap ? search.Beside(inside) : std::nullopt;
    const auto free = beside ? beside : opening ? BesideOthers(*opening, old, inside) : InRow(furniture, old, inside);
    // Also overwrites the trial position that BesideOthers has set. Without a free place the item
    // stays inside the room, overlapping, and this is reported.
    furniture.SetPosition((free ? *free : inside).point);
    if (!free) NoFreePlace.Raise(furniture);
}

// The selection must not point to an item that leaves the level, so it is cleared first.
// Afterwards it goes to the replacement, or back to the old item if the swap failed. A null
// replacement removes the item and leaves nothing selected.
bool ProjectHelper::ReplaceFurnitureInProject(Ref<Furniture> old, const Ref<Furniture>& replacement, Level& level) {
    SelectionManager* selection = EditorHelper::Selection();
    const bool wasSelected = selection && old && (selection->Get() == old || selection->GetClicked() == old);
    if (wasSelected) selection->Set(nullptr);
    const bool isReplaced = LevelFurniture::Replace(old, replacement, level);
    if (wasSelected) selection->Set(isReplaced ? replacement : old);
    if (!isReplaced)
        ErrorHelper::LogError(
            Concat("Unable to find furniture ", IdOf(old.Get()), " in room to replace with ", IdOf(replacement.Get())));
    return isReplaced;
}

// ---- Duplicating -----------------------------------------------------------------------------------------------

Ref<Furniture> ProjectHelper::DuplicateFurniture(const Ref<Furniture>& furniture) {
    // The copy tries the closest relation to its original first, then ever looser ones, and is
    // added even if it has to overlap something.
    const auto* original = AbstractController::For<DraggableFurnitureController>(furniture.Get());
    BasePlainController* plain = original ? original->ParentPlain() : nullptr;
    if (!plain || !plain->ParentRoom() || !original->ParentLevel()) {
        ErrorHelper::LogError("furniture not duplicated:" + IdOf(furniture.Get()));
        return nullptr;
    }
    const Ref<Furniture> copy = Clone(*furniture);
    ItemPlacement place = original->DomainPlacement();
    const PlaceSearch search(*copy, *plain->ParentRoom());
    // Describes what the original stands on, so it is built from the original's controller; the
    // copy has none until Receive has added it.
    const Stacking stacking(*original);
    // The copy of what stands on a table stands there, too. A height that was typed where nothing is below is kept.
    std::optional<ItemPlacement> free;
    bool leavesTable = false;
    const auto* carrier = stacking.Carrier();
    // Tiles on the floor are as good as that.
    const bool isOnTiles = carrier && place.offset < PlanLook::RugHeight && RoomObstacles::IsPanel(carrier->Item()) &&
                           !RoomObstacles::IsPanel(*copy);
    // Holds only if something below lifts the item higher than its own offset. A shelf whose
    // height was merely typed fails this test and keeps that height in the searches below.
    if (!isOnTiles && place.IsOnFloor() && place.offset > 0 && stacking.OffsetAt(place) > stacking.OwnOffset(place)) {
        free = PlaceSearch(*copy, *plain->ParentRoom(), carrier ? &carrier->Item() : nullptr)
                   .OnCarrier(place, stacking.StandsAsWell(), false, true);
        leavesTable = !free;
        // The table is full, so the copy comes down to its own offset for the search on the floor.
        // The flag is kept for one more try on another table at the end.
        if (leavesTable) place.offset = stacking.OwnOffset(place);
    }
    // Each search runs only if the ones before it found nothing, so their order is their priority:
    // at a seat, beside a bed, along the wall, in line with the original, and at last anywhere
    // near.
    if (!free) free = SeatSearch::FindBeside(*original, *copy, *plain->ParentRoom());
    if (!free) free = search.BesideBed(place, kAtBed);
    if (!free) free = search.BesideAtWall(place);
    if (!free) free = search.InLine(place);
    if (!free) free = search.Near(place);
    const ItemPlacement there = free ? *free : search.Overlapping(place);
    // It still opens into this room, or out of it.
    const auto *from = dynamic_cast<WallSideController*>(plain),
               *to = dynamic_cast<WallSideController*>(there.plain.Get());
    const auto isTurned = [](const auto& face) { return face.IsFront() != face.IsExternalWallSide(); };
    // If the copy ends up in a face that is turned the other way, the same flag would mean the
    // opposite direction, so it is reversed.
    if (const auto opening = copy.As<Opening>(); opening && from && to && isTurned(*from) != isTurned(*to))
        opening->SetOpenOutside(!opening->OpenOutside());
    Receive(copy, there, *plain->ParentRoom());
    // Needs the copy's controller, which exists only after Receive. The height comes from what
    // lies below the copy at its new place, not below the original.
    if (const auto* shown = isOnTiles ? GetFurnitureController(*copy) : nullptr)
        copy->SetPlaneOffset(Stacking(*shown).OffsetBelow(shown->DomainPlacement()));
    HungBeside::MakeWayForNew(copy.As<Opening>());
    // All of that height are full, but another table may have room.
    if (auto* shown = leavesTable ? GetFurnitureController(*copy) : nullptr)
        if (const auto onOther = CarrierSearch::Find(*shown, *plain->ParentRoom())) {
            // The copy is moved from the floor to the other table. It has a proper place now, so
            // the report below is skipped.
            shown->PutAt(*onOther);
            return copy;
        }
    if (!free && NeedsRoom(*copy)) NoFreePlace.Raise(*copy);
    return copy;
}

}  // namespace app
