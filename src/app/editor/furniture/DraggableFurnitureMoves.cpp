// DraggableFurnitureController: being shown elsewhere, and put down there.
#include "app/editor/furniture/BesideBed.h"
#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/furniture/RoomObstacles.h"
#include "app/editor/furniture/drag/CarriedItems.h"
#include "app/editor/furniture/drag/DragSurfaces.h"
#include "app/editor/furniture/drag/FurnitureDrag.h"
#include "app/editor/furniture/drag/NearWalls.h"
#include "app/editor/furniture/drag/Neighbours.h"
#include "app/editor/furniture/drag/Stacking.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/SceneObjectFactory.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "document/catalog/FurnitureDimensions.h"
#include "document/core/AppSettingsController.h"
#include "document/core/VectorUtils.h"

namespace app {

namespace {

// Where something that was turned is out of the walls: a sofa is wider than deep, a picture may reach the next wall.
// In a corridor that could be far away: it stays. What stands on a table goes as far as that carries it.
ItemPlacement OutOfWalls(const DraggableFurnitureController& item, const AbstractRoomController& room,
                         const CarriedItems& carried) {
    // The sum is done in three steps: the bounded placement is found, the distance to it is
    // compared with the item's own reach, and only then is it decided who moves the item.
    const ItemPlacement place = item.DomainPlacement();
    const ItemPlacement out = DragSurfaces(item, room).Bounded(item, place);
    // The reach is the distance on the plain from the item's point to its farthest corner. With a
    // reach of 1.2 m, a way out of 1.22 m is longer than 1.21 m, so the item stays where it is.
    float reach = 0;
    for (const Vec3 corner : item.CornersAt(place))
        reach = std::max(reach, Point::Distance(place.plain->ProjectTo2D(corner), place.point));
    const Vec3 way = out.plain->ProjectTo3D(out.point) - place.plain->ProjectTo3D(place.point);
    if (glm::length(way) > reach + .01f) return place;
    const Stacking stacking(item, &carried);
    return stacking.IsCarried() ? stacking.MovedWhileHeld(place, way) : out;
}

// Its box as it looks along its wall.
FurnitureArea AreaOf(const DraggableFurnitureController& item) {
    const ItemPlacement place = item.DomainPlacement();
    // The corners are turned back by the heading before the box grows round them. Otherwise a
    // cabinet at 45 degrees would get a box larger than itself.
    const Quat turn = TurnAbout(kUp, place.Heading());
    Box box;
    for (const Vec3 corner : item.CornersAt(place)) box.Grow(glm::inverse(turn) * corner);
    const Vec3 middle = box.Center();
    // The position is the middle of the underside. It is turned forward again because the box was
    // measured in the turned-back axes.
    return {box.Size(), turn * Vec3(middle.x, box.min.y, middle.z), place.Heading()};
}

// Where a cabinet at a wall has become deeper, what stands across before it moves along its own wall: the next row in a
// corner. False if it can't.
bool MakeWayRoundCorner(const DraggableFurnitureController& cabinet) {
    const ItemPlacement place = cabinet.DomainPlacement();
    const AbstractRoomController* room = place.plain->ParentRoom();
    // True here means that there is nothing to clear: swapping is off, the kind doesn't take part
    // in it, or the cabinet neither hangs on a wall nor touches one.
    if (!room || !cabinet.Info() || !cabinet.Info()->IsSwappableFurniture() ||
        !AppSettingsController::AppSettingsData().enableCabinetSwapping ||
        !(place.IsOnWall() || NearWalls(*room).Touched(cabinet.GetBoxVertices(), place.Heading())))
        return true;
    for (const auto& each : ProjectHelper::FindAllFurniture(room)) {
        auto* other = AbstractController::For<DraggableFurnitureController>(each.Get());
        if (!other || other->Whole() || !other->Info() || !other->Info()->IsSwappableFurniture()) continue;
        const ItemPlacement there = other->DomainPlacement();
        // The cabinet's box is shrunk by the given length first, so that boxes which merely touch
        // don't count as overlapping. Both boxes are measured anew at each call.
        const auto isIn = [&](float loose) {
            FurnitureArea area = AreaOf(cabinet);
            area.size -= Vec3(loose);
            return area.IntersectsWith(AreaOf(*other));
        };
        // Only headings 45 to 135 degrees apart count as standing across. That also passes over
        // the cabinet itself, which is 0 degrees from its own heading.
        if (std::abs(AngleApart(there.Heading(), place.Heading()) - 90) > 45 || !isIn(.004f)) continue;
        const Vec3 size = FurnitureDimensions::SizeOf(*each);
        // It neither leaves its own corner nor goes past what stays.
        const auto free = other->Info()->IsCorner() ? there : other->InRow(there, size, size, CarriedItems(*other));
        const float way = free ? Point::Distance(free->point, there.point) : INFINITY;
        // Without a free place the way is infinite, so this returns before free is read. One that
        // can't move, such as a corner cabinet, may still overlap by up to about 3 cm.
        if (way > size.x || (way < .001f && isIn(.03f))) return false;
        other->ChangePlace([&] { other->PutAt(*free); });
    }
    return true;
}

}  // namespace

// Made at the first request and then kept. None for a disposed item or one without a plain, so
// callers must check.
Drag* DraggableFurnitureController::GetDrag() const {
    if (IsDisposed() || Whole() || !ParentPlain()) return nullptr;
    if (!drag_) drag_ = Make<FurnitureDrag>(const_cast<DraggableFurnitureController&>(*this));
    return drag_.Get();
}

// Read from the model at each call, so it is right straight after a change, whatever place is
// being shown.
ItemPlacement DraggableFurnitureController::DomainPlacement() const {
    return {ParentPlain(), Item().Position(), Item().PlaneOffset(), Item().Rotation()};
}

// A place set by ShowAt() goes before the model's. During a turn, the rotation shown last is
// applied about the pivot as well, so PutDown() takes over what the user sees.
ItemPlacement DraggableFurnitureController::ShownPlacement() const {
    const ItemPlacement place = shown_ && shown_->plain ? *shown_ : DomainPlacement();
    return turnedAlong_ && place.plain ? TurnedAbout(PivotAt(place), place, shownRotation_) : place;
}

// Nothing, or a place without a plain, ends the preview and shows the model's placement again. The
// model isn't written here.
void DraggableFurnitureController::ShowAt(std::optional<ItemPlacement> place) {
    shown_ = place && place->plain ? place : std::nullopt;
    if (!IsDisposed() && ParentPlain() && !Whole()) ShowPlacement(shown_ ? *shown_ : DomainPlacement());
}

// GetRotation() is overridden by subclasses, so the pose follows their idea of how the item lies
// on its plain. The tilt is the item's own, as a placement holds none.
DraggableFurnitureController::Pose DraggableFurnitureController::PoseAt(const ItemPlacement& place) const {
    return {GetPosition(place.point, *place.plain, place.offset),
            GetRotation(*place.plain, place.rotation, Item().Tilt())};
}

void DraggableFurnitureController::ShowPlacement(const ItemPlacement& place) {
    shownRotation_ = place.rotation;
    const Pose pose = PoseAt(place);
    // The nudge is added to the shown object only. PoseAt() leaves it out, so corners and
    // measurements worked out from a placement don't contain it.
    Owner().SetPosition(pose.position + nudge_);
    Owner().SetRotation(pose.rotation);
    if (turnedAlong_) turnedAlong_->Follow(*this);
}

// Writes the shown placement to the model. An item on a floor or ceiling first gets the plain of
// the room it is now over, with its point unchanged; one on a wall keeps its plain.
void DraggableFurnitureController::PutDown() {
    ItemPlacement place = ShownPlacement();
    if (!place.plain) return;
    if (!place.IsOnWall() && !Domain().As<Wall>()) {
        AbstractRoomController* room =
            RoomSearch::GetRoomByPosition(place.plain->ProjectTo3D(place.point), *ParentLevel());
        // A level's own ceiling is never seen.
        if (place.IsOnFloor()) place.plain = room->Floor();
        else if (!room->IsLevel()) place.plain = room->Ceiling();
    }
    PutAt(place);
}

// All is set before the item leaves its list: the history doesn't follow what no list holds.
void DraggableFurnitureController::PutAt(const ItemPlacement& place) {
    // These references keep the item and both plains alive while the item is in neither list.
    const Ref<Furniture> item(&Item());
    const Ref<AbstractPlain> from(&ParentPlain()->Plain()), to(&place.plain->Plain());
    // Values that have hardly changed aren't written, so putting an item down where it stood
    // leaves the model alone.
    if (!VectorUtils::Equal(item->Position(), place.point)) item->SetPosition(place.point);
    if (std::abs(item->PlaneOffset() - place.offset) > 1e-4f) item->SetPlaneOffset(place.offset);
    if (AngleApart(item->Rotation(), place.rotation) > 1e-3f) item->SetRotation(WrapDegrees(place.rotation));
    // On the same plain it is enough to end the preview. Otherwise only locals are used after the
    // removal, as the item may then be shown by another controller; callers find that one with
    // Now().
    if (from == to || !from->Furniture().Remove(item)) return ShowAt({});
    to->Furniture().Add(item);
}

// Off the walls the item turns about its own point. On a wall it turns about the middle between
// two corners of its box, which depends on the rotation in the placement.
Vec3 DraggableFurnitureController::PivotAt(const ItemPlacement& place) const {
    if (!place.IsOnWall()) return place.plain ? place.plain->ProjectTo3D(place.point) : Vec3(0);
    const auto box = CornersAt(place);
    return (box[0] + box[7]) / 2.f;
}

ItemPlacement DraggableFurnitureController::TurnedAbout(Vec3 pivot, ItemPlacement place, float degrees) const {
    place.rotation = degrees;
    // The pivot is worked out again with the new rotation, and the item is moved back by the
    // difference. If turning took it from 2.0 to 2.3, the item moves by -0.3.
    return place.MovedBy(pivot - PivotAt(place));
}

void DraggableFurnitureController::StartRotate() {
    // Emptied first, so that the new list is gathered while no turn is under way and the old one
    // is gone.
    turnedAlong_ = nullptr;
    turnedAlong_ = std::make_unique<CarriedItems>(*this);
}

void DraggableFurnitureController::RotateTo(float degrees, std::optional<Vec3> pivot) {
    // Read before the rotation is set, since the pivot has to be that of the old rotation. Without
    // a pivot the point stays and only the rotation changes.
    ItemPlacement place = DomainPlacement();
    if (!pivot && place.IsOnWall()) pivot = PivotAt(place);
    Item().SetRotation(degrees);
    if (pivot && place.plain) Item().SetPosition(TurnedAbout(*pivot, place, degrees).point);
}

// Finds the controller that shows the item after it may have changed lists, and selects the item
// again if that lost the selection. None if nothing shows it.
DraggableFurnitureController* DraggableFurnitureController::Now(const Ref<Furniture>& item, bool wasSelected) {
    auto* now = For<DraggableFurnitureController>(item.Get());
    if (now && wasSelected && !now->IsSelected()) EditorHelper::Selection()->Set(item);
    return now;
}

void DraggableFurnitureController::EndRotate() {
    // Taking the list out ends the turn for ShownPlacement(), and makes a second call do nothing.
    const auto carried = std::move(turnedAlong_);
    if (!carried) return;
    const Ref<Furniture> item(&Item());
    const bool wasSelected = IsSelected();
    if (BasePlainController* plain = ParentPlain(); plain && !Domain().As<Wall>()) {
        const AbstractRoomController* room = DomainPlacement().IsOnWall() ? plain->ParentRoom() : ParentLevel();
        if (room) PutAt(OutOfWalls(*this, *room, *carried));
    }
    const auto* now = Now(item, wasSelected);
    if (!now) return;
    // On a wall its top is another one now.
    if (now->DomainPlacement().IsOnWall()) return carried->SettleOn(now);
    carried->Follow(*now);
    carried->PutDown();
    CarriedItems::TakeRugsUp(*now);
}

// What stood clear of the walls does so afterwards, too: a deeper wardrobe keeps its back at the wall, a wider mirror
// doesn't reach into the next one.
bool DraggableFurnitureController::ChangeSize(const std::function<void()>& change) {
    // What stands on the item, whether it was clear of the walls, and its old sizes must all be
    // taken before change() runs, as they can't be found afterwards.
    CarriedItems carried(*this);
    const AbstractRoomController* room = !ParentPlain() || Whole()      ? nullptr
                                         : DomainPlacement().IsOnWall() ? ParentPlain()->ParentRoom()
                                                                        : ParentLevel();
    const auto clear = [&] { return OutOfWalls(*this, *room, carried); };
    // Clear means that OutOfWalls() would move it by less than 1 mm. One that already reached into
    // a wall isn't pushed out later.
    const bool wasClear = room && Point::Distance(clear().point, DomainPlacement().point) < .001f;
    const Ref<Furniture> item(&Item());
    const bool wasSelected = IsSelected();
    const Vec3 before = FurnitureDimensions::SizeOf(*item), was = room ? AreaOf(*this).size : Vec3(0);
    const FurnitureArea area = room ? RoomObstacles::AreaAt(*item, DomainPlacement()) : FurnitureArea();
    change();
    if (wasClear) PutAt(clear());
    auto* now = Now(item, wasSelected);
    if (!now) return true;
    const Vec3 growth = room ? AreaOf(*now).size - was : Vec3(0);
    // Only a depth grown by 1 mm or more needs way round the corner: from 0.58 to 0.62 m it does.
    // If that fails, the row along the wall isn't tried.
    bool hasRoom = growth.z < .001f || MakeWayRoundCorner(*now);
    if (hasRoom) {
        const ItemPlacement place = now->DomainPlacement();
        const auto inRow = room ? now->InRow(place, before, FurnitureDimensions::SizeOf(*item), carried) : place;
        if (inRow) now->PutAt(*inRow);
        // Without a place in the row the change still fits if neither width nor height has grown.
        hasRoom = inRow || (growth.x < .001f && growth.y < .001f);
    }
    carried.SettleOn(now);
    if (room) BesideBed::Follow(*now, area);
    return hasRoom;
}

// Finds where the item stands in its row at the given size, moving neighbours if needed. Where
// there is no wall or row the place comes back unchanged; nothing comes back only if the row can't
// make room.
std::optional<ItemPlacement> DraggableFurnitureController::InRow(const ItemPlacement& place, Vec3 before, Vec3 size,
                                                                 const CarriedItems& carried) const {
    const AbstractRoomController* room = ParentPlain() ? ParentPlain()->ParentRoom() : nullptr;
    if (!room || !Info() || !Info()->IsSwappableFurniture()) return place;
    const NearWalls walls(*room);
    BasePlainController* wall = place.IsOnWall() ? place.plain.Get() : walls.Touched(GetBoxVertices(), place.Heading());
    if (!wall) return place;
    Neighbours row(*this, *wall, walls, carried);
    if (!row.HasRowAt(*wall)) return place;
    const Rect area = row.OutlineOf(*this, place).area;
    // The outline on the wall is scaled from the item's present size to the wanted one. After
    // ChangeSize() both are equal, so the growth is 1.
    const Vec3 own = FurnitureDimensions::SizeOf(Item()), growth = size / own;
    const float width = area.width * growth.x, height = area.height * growth.y;
    // A narrower one stays beside its neighbour, so that the gap is in one piece. In one of its corners a corner
    // cabinet stands with its side to the wall.
    const bool isTurned =
        std::abs(glm::dot(PoseAt(place).rotation, DraggableFurnitureController::PoseAt(place).rotation)) < .9f;
    const int along = isTurned ? 2 : 0;
    const float was = area.width * before[along] / own[along];
    const int side = row.TouchedSideOf({area.Center().x - was / 2, area.y, was, area.height}, Info()->IsCorner());
    // Keeps the touched edge in place. From 0.8 to 0.6 m wide with a neighbour on side 1, the
    // middle moves by 0.1, and the edge is still 0.4 from the old middle.
    const float aside = float(side) * std::max(was - width, 0.f) / 2;
    const auto way = row.MakeRoomFor({area.Center().x + aside - width / 2, area.y, width, height});
    if (!way) return {};
    // Neighbours are put down only once room has been found for all.
    row.PutDown();
    // Subtracting the wall's projected origin leaves a pure direction along the wall.
    return place.MovedBy(wall->ProjectTo3D({aside + *way, 0}) - wall->ProjectTo3D({}));
}

// Only forgets what was turning along. The object is not redrawn here.
void DraggableFurnitureController::CancelRotate() { turnedAlong_ = nullptr; }

std::array<Vec3, 8> DraggableFurnitureController::CornersAt(const ItemPlacement& place) const {
    const Box own = GetDimensions();
    // A mirrored item has its box on the other side: a middle at x 0.1 goes to -0.1, while the
    // size stays positive.
    const Box box = Box::Around(own.Center() * Vec3(DomainScale().x < 0 ? -1 : 1, 1, 1), own.Size());
    const Pose pose = PoseAt(place);
    return SceneObjectFactory::GetBoxVertices(pose.position, pose.rotation, 0, box);
}

document::Size DraggableFurnitureController::GetSizeOnPlane(const BasePlainController& plain) const {
    if (IsDisposed()) return {};
    Box box;
    // Depth is dropped, so the box is the item's outline on the plain. A square of 1 m turned by
    // 45 degrees on the floor measures about 1.41 m each way.
    for (const Vec3 corner : GetBoxVertices()) box.Grow(Vec3(Vec2(plain.ProjectTo2D(corner)), 0));
    return Vec2(box.Size());
}

}  // namespace app
