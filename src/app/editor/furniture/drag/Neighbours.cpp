/*
 * Gathers what matters on one surface, as outlines in its frame, and answers from them during a
 * drag. PullX and PullY give the way to the nearest edge or middle; a CabinetRow works out how far
 * each cabinet has to shift. MakeWayFor and Leave change only these target shifts; repeated calls
 * of Slide bring the shown items there, and PutDown makes the targets final. Entries of `all_` and
 * of the row share their index, so whatever joins the row must be added to both in the same order.
 */
#include "app/editor/furniture/drag/Neighbours.h"

#include <algorithm>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/OpeningPlan.h"
#include "app/editor/furniture/RoomObstacles.h"
#include "app/editor/furniture/drag/CarriedItems.h"
#include "app/editor/furniture/drag/NearWalls.h"
#include "app/editor/scene/PlanLook.h"
#include "app/editor/walls/WallSideController.h"
#include "document/core/AppSettingsController.h"
#include "document/furnishing/FreePlace.h"

namespace app {

namespace {

constexpr float kAgainstWall = .2f, kSlideStep = .05f;
constexpr float kFlat = .15f;  // a picture, a radiator
constexpr float kAskew = 10;   // degrees

// Not symmetric on a ceiling: a dragged lamp heeds lamps only, another piece heeds all that counts
// as ceiling furniture. On a wall, openings neither pull nor are pulled sideways.
bool PullsAcross(const FurnitureInfo& other, const FurnitureInfo& dragged, bool isWall) {
    if (!isWall)
        return dragged.IsCeilingLamp() ? other.IsCeilingLamp()
                                       : dragged.IsCeilingFurniture() && other.IsCeilingFurniture();
    if (dragged.IsOpening() || other.IsOpening()) return false;
    return (dragged.IsWallFurniture() && other.IsWallFurniture()) ||
           (dragged.IsSwappableFurniture() && other.IsSwappableFurniture());
}

// Only like aligns with like in height, and so windows do it too, though PullsAcross leaves them
// out.
bool PullsUpOrDown(const FurnitureInfo& other, const FurnitureInfo& dragged) {
    return (dragged.IsWallCabinet() && other.IsWallCabinet()) || (dragged.IsRadiator() && other.IsRadiator()) ||
           (dragged.IsWindow() && other.IsWindow());
}

// What can't stand in a cabinet, nor a cabinet in it. Cubes may be built into anything.
bool IsSolid(const DraggableFurnitureController& item) {
    // Swappable furniture is solid however shallow it is; anything else has to be at least 15 cm
    // deep.
    return item.Info()->IsSwappableFurniture() ||
           (item.GetDimensions().Size().z >= kFlat && !item.Info()->IsPrimitive() && !item.Info()->IsOpening());
}

// No cabinet moves there by itself, such as before a door or into a washing machine.
bool IsInTheWay(const DraggableFurnitureController& item) {
    // A rug can be built over, and what stands on something higher than a rug doesn't block the
    // floor.
    return item.Info()->IsDoor() || OpeningPlan::IsPassage(item.Item()) ||
           (item.Info()->IsFloorFurniture() && IsSolid(item) && item.GetDimensions().Size().y > PlanLook::RugHeight &&
            item.DomainPlacement().offset <= PlanLook::RugHeight);
}

// Ways have a sign, but their lengths are compared. After .04, a way of -.03 takes over; one of
// .05 is never taken, since the reach itself is excluded, and of two equal ones the first stays.
void KeepNearest(std::optional<float>& nearest, float way) {
    if (std::abs(way) < std::abs(nearest.value_or(Neighbours::MagnetDistance))) nearest = way;
}

}  // namespace

Neighbours::Neighbours(const DraggableFurnitureController& dragged, BasePlainController& plain, const NearWalls& walls,
                       const CarriedItems& held)
    : plain_(&plain),
      held_(held),
      isWall_(plain.Normal().y == 0),
      isHanging_(dragged.DomainPlacement().IsOnWall()),
      isCabinet_(dragged.Info() && dragged.Info()->IsSwappableFurniture() && !dragged.Info()->IsOpening()) {
    // Without the info no kind is known: there is no row then, and nothing pulls.
    if (!dragged.Info()) return;
    const auto* face = dynamic_cast<const WallSideController*>(&plain);
    if (face) line_ = face->ExtentInLine();
    // Must come before the first Add, which enters items into the row only if there is one.
    // Cabinets get it only while swapping is enabled, other solid things always.
    if (face && (isCabinet_ ? AppSettingsController::AppSettingsData().enableCabinetSwapping : IsSolid(dragged)))
        row_.emplace(line_.left, line_.right);

    for (const auto* list :
         std::initializer_list<DomainCollectionBase*>{&plain.Plain().Furniture(), &plain.Plain().Openings()})
        for (const auto& each : list->Items())
            if (auto* other = AbstractController::For<DraggableFurnitureController>(each.Get())) Add(dragged, *other);
    if (const AbstractRoomController* room = face ? face->ParentRoom() : nullptr) {
        // Also what stands before the wall, but where the row would be.
        const float depth = row_ ? dragged.GetDimensions().Size().z - .02f : 0;
        // A cabinet .6 m deep looks .58 m into the room, so what merely touches its front isn't
        // counted.
        const auto addIfAgainst = [&](DraggableFurnitureController* other) {
            if (!other || !other->Info()) return;
            // Those that don't pull matter only to a cabinet that has to avoid them, and only
            // within 20 cm of the wall.
            const bool pulls = PullsAcross(*other->Info(), *dragged.Info(), true);
            if ((pulls || (isCabinet_ && IsInTheWay(*other))) &&
                std::ranges::any_of(walls.Within(other->CornersAt(other->DomainPlacement()),
                                                 pulls ? std::max(kAgainstWall, depth) : kAgainstWall),
                                    [&](auto& each) { return each.face == face || (row_ && IsInLine(*each.face)); }))
                Add(dragged, *other);
        };
        for (auto* other : room->Floor()->Furniture().All<DraggableFurnitureController>()) addIfAgainst(other);
        // A row that goes round a corner begins at the last cabinet or hood of the other wall.
        for (const auto& side : room->WallSides())
            if (row_ && side.Get() != &face->Side())
                for (const Furniture* each : side->Furniture())
                    if (auto* other = AbstractController::For<DraggableFurnitureController>(each);
                        other && other->Info() && IsSolid(*other))
                        addIfAgainst(other);
        // Nor does one go by itself to where the next wall's door opens.
        if (row_ && isCabinet_)
            for (const FurnitureArea& leaf : RoomObstacles::In(*room, RoomObstacles::Leaves)) AddLeaf(leaf, depth);
    }
    // Counted before the lines come, as they have no entry in the row; from this index on, ShiftOf
    // gives 0.
    rowCount_ = row_ ? all_.size() : 0;
    AddLines(dragged);
}

Neighbours::~Neighbours() {
    // An empty placement ends the temporary one, so the item shows at its domain placement again.
    // After PutDown that is the new place.
    for (const Neighbour& each : all_)
        if (each.item && each.shownShift != 0) each.item->ShowAt({});
}

void Neighbours::Add(const DraggableFurnitureController& dragged, DraggableFurnitureController& other) {
    if (&other == &dragged || !other.Info()) return;
    const FurnitureInfo &kind = *other.Info(), &own = *dragged.Info();
    const bool pullsX = PullsAcross(kind, own, isWall_);
    // Something on the floor can't be moved up or down along a wall; on a ceiling both directions
    // follow the same rule.
    const bool pullsY = isWall_ ? isHanging_ && PullsUpOrDown(kind, own) : pullsX;
    const bool isAvoided = !pullsX && !pullsY;
    // What neither pulls nor has to be avoided is left out altogether.
    if (isAvoided && !(row_ && isCabinet_ && IsInTheWay(other))) return;
    all_.push_back({&other, OutlineOf(other, other.DomainPlacement()), pullsX, pullsY});
    if (!row_) return;
    // Only cabinets of the same tier move, hanging ones for hanging ones and standing ones for
    // standing ones. Corner cabinets and those turned away from the wall keep their place.
    const bool givesWay = isCabinet_ && kind.IsSwappableFurniture() && kind.IsWallCabinet() == own.IsWallCabinet() &&
                          !kind.IsCorner() && HasBackToWall(other);
    row_->Add(all_.back().outline.area, isAvoided        ? CabinetRow::IsAvoided
                                        : givesWay       ? CabinetRow::GivesWay
                                        : IsSolid(other) ? CabinetRow::Stays
                                                         : CabinetRow::IsFlat);
}

void Neighbours::AddLeaf(const FurnitureArea& leaf, float depth) {
    const auto corners = leaf.Corners();
    const auto isInRow = [&](Vec3 corner) { return std::abs(plain_->Plane().DistanceTo(corner)) < depth; };
    // A leaf matters only if one of its corners comes as near to the wall as the row is deep.
    if (std::ranges::none_of(corners, isInRow)) return;
    // It has no item and pulls nothing; it merely blocks its stretch of the row.
    all_.push_back({nullptr, {FromTheFront(corners), {}}, false, false});
    row_->Add(all_.back().outline.area, CabinetRow::IsAvoided);
}

void Neighbours::AddLines(const DraggableFurnitureController& dragged) {
    const auto* face = dynamic_cast<const WallSideController*>(plain_.Get());
    if (!face) {
        // Ceiling furniture is also drawn to the ceiling's centre, in both directions.
        if (dragged.Info()->IsCeilingFurniture())
            all_.push_back({nullptr, {{}, plain_->ProjectTo2D(plain_->Center3())}, true, true});
        return;
    }
    // A line without height, so PullY uses it for the lower edge only.
    if (isHanging_ && dragged.Info()->IsWallCabinet())
        all_.push_back({nullptr, {{0, FreePlace::WallCabinetHeight, 0, 0}, {}}, false, true});
    // Either side of a corner cabinet may meet either end of this very face, not of the whole
    // line. The lines are that tall because PullX compares edges only where the heights overlap.
    if (isHanging_ && dragged.Info()->IsCorner())
        for (const float end : {face->Extent().left, face->Extent().right})
            all_.push_back({nullptr, {{end, 0, 0, 2 * face->Side().Height()}, {}}, true, false});
}

bool Neighbours::IsInLine(const BasePlainController& plain) const {
    if (&plain == plain_.Get()) return true;
    const Vec3 middle = plain.ProjectTo3D({});
    const float x = plain_->ProjectTo2D(middle).X;
    // Parallel within about .8 degrees, in the same plane within a millimetre, and with its middle
    // in the common stretch. A ceiling is in line with nothing but itself.
    return isWall_ && glm::dot(plain.Normal(), plain_->Normal()) > .9999f &&
           std::abs(plain_->Plane().DistanceTo(middle)) < .001f && x > line_.left && x < line_.right;
}

bool Neighbours::HasBackToWall(const DraggableFurnitureController& other) const {
    const ItemPlacement place = other.DomainPlacement();
    // A hanging one has its back to the wall by nature, so only the wall matters. One on the floor
    // must have a corner within 20 cm and look the same way within 10 degrees.
    if (place.IsOnWall()) return IsInLine(*place.plain);
    const auto isNear = [&](Vec3 corner) { return std::abs(plain_->Plane().DistanceTo(corner)) < kAgainstWall; };
    return std::ranges::any_of(other.CornersAt(place), isNear) &&
           AngleApart(place.Heading(), ItemPlacement{plain_}.Heading()) < kAskew;
}

// What has made way may belong to the next one now.
BasePlainController* Neighbours::FaceAt(const ItemPlacement& place) const {
    const AbstractRoomController* room = place.plain->ParentRoom();
    const Vec3 foot = place.plain->ProjectTo3D(place.point);
    if (!room || !place.IsOnWall()) return place.plain.Get();
    // Looks for the face in line whose own length contains the foot; if there is none, the item
    // stays with its present one.
    for (const auto& side : room->WallSides())
        if (auto* face = AbstractController::For<WallSideController>(side.Get());
            face && IsInLine(*face) && std::abs(face->ProjectTo2D(foot).X) <= side->Length() / 2)
            return face;
    return place.plain.Get();
}

Neighbours::Outline Neighbours::OutlineOf(const DraggableFurnitureController& item, const ItemPlacement& place) const {
    return {FromTheFront(item.CornersAt(place)), plain_->ProjectTo2D(place.plain->ProjectTo3D(place.point))};
}

Rect Neighbours::FromTheFront(const std::array<Vec3, 8>& corners) const {
    // The bounds of all eight corners without the depth, so a turned item takes up the width that
    // it covers as seen from the front.
    Box box;
    for (const Vec3 corner : corners) box.Grow(Vec3(Vec2(plain_->ProjectTo2D(corner)), 0));
    return {box.min.x, box.min.y, box.Size().x, box.Size().y};
}

// ---- Magnets ---------------------------------------------------------------------------------------------------

// On a wall things stand side by side; on a ceiling, and from the floor to what hangs above, their middles line up.
std::optional<float> Neighbours::PullX(const Outline& dragged) const {
    std::optional<float> nearest;
    for (size_t i = 0; i < all_.size(); i++) {
        if (!all_[i].pullsX) continue;
        const Rect &own = dragged.area, &other = all_[i].outline.area;
        // Edges meet only where both share some height. Shifts are those the row aims at, not the
        // ones shown, so the magnet doesn't waver while cabinets slide. A neighbour that ends at
        // 1.20 m pulls a left edge at 1.23 m by -.03.
        if (isWall_ && own.y < other.Top() && other.y < own.Top()) {
            KeepNearest(nearest, other.Right() + ShiftOf(i) - own.x);
            KeepNearest(nearest, other.x + ShiftOf(i) - own.Right());
        } else if (!isHanging_) {
            // Without shared height, or on a ceiling, the origins line up instead, but nothing
            // that hangs on a wall does so.
            KeepNearest(nearest, all_[i].outline.origin.X - dragged.origin.X);
        }
    }
    return nearest;
}

std::optional<float> Neighbours::PullY(const Outline& dragged) const {
    std::optional<float> nearest;
    for (const Neighbour& each : all_) {
        if (!each.pullsY) continue;
        const Rect &own = dragged.area, &other = each.outline.area;
        // On a wall the lower edges align, and the upper ones as well; on a ceiling the origins
        // do.
        KeepNearest(nearest, isWall_ ? other.y - own.y : each.outline.origin.Y - dragged.origin.Y);
        if (isWall_ && other.height > 0) KeepNearest(nearest, other.Top() - own.Top());
    }
    return nearest;
}

// ---- Cabinets --------------------------------------------------------------------------------------------------

float Neighbours::ShiftOf(size_t index) const { return index < rowCount_ ? row_->ShiftOf(index) : 0; }

void Neighbours::MakeWayFor(const Outline& dragged) {
    if (row_) row_->Follow(dragged.area);
}

void Neighbours::Leave() {
    if (row_) row_->Leave();
}

void Neighbours::Show(Neighbour& neighbour, float shift) {
    // Noted even if the item is gone, or Slide would never find this entry arrived.
    neighbour.shownShift = shift;
    if (!neighbour.item || !plain_) return;
    // Made at the first shift, before the item moves, so that what stands on it is gathered at the
    // old place.
    if (!neighbour.carried) neighbour.carried = std::make_unique<CarriedItems>(*neighbour.item, &held_);
    // The difference of two projected points turns a shift along the surface into a way in the
    // world.
    const Vec3 way = plain_->ProjectTo3D({shift, 0}) - plain_->ProjectTo3D({});
    // Starts from the domain placement each time, so that steps don't add up; a shift of 0 takes
    // the temporary placement away.
    neighbour.item->ShowAt(shift == 0 ? std::nullopt : std::optional(neighbour.item->DomainPlacement().MovedBy(way)));
    neighbour.carried->Follow(*neighbour.item);
}

bool Neighbours::Slide() {
    bool hasMoved = false;
    for (size_t i = 0; i < rowCount_; i++) {
        const float shown = all_[i].shownShift;
        // Comparing floats exactly works here, because the clamp ends on the target itself. For a
        // shift of .12 the calls show .05, .10 and .12, and the next one reports no movement.
        if (shown == ShiftOf(i)) continue;
        Show(all_[i], std::clamp(ShiftOf(i), shown - kSlideStep, shown + kSlideStep));
        hasMoved = true;
    }
    return hasMoved;
}

void Neighbours::PutDown() {
    for (size_t i = 0; i < rowCount_; i++) {
        // One that no longer has to shift isn't written, even if it is still shown on its way
        // back; the destructor returns it.
        if (ShiftOf(i) == 0 || !all_[i].item) continue;
        // Jumps the rest of the way and makes sure that `carried` exists, which is needed below.
        Show(all_[i], ShiftOf(i));
        const ItemPlacement place = all_[i].item->ShownPlacement();
        // Past the end of its face the item changes to the one that continues it, and its point
        // has to be expressed in that face's frame.
        if (BasePlainController* face = FaceAt(place); face != place.plain.Get())
            all_[i].item->PutAt(
                {face, face->ProjectTo2D(place.plain->ProjectTo3D(place.point)), place.offset, place.rotation});
        else all_[i].item->PutDown();
        // After its carrier, which has its final place by now.
        all_[i].carried->PutDown();
    }
}

}  // namespace app
