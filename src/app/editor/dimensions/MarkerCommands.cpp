/*
 * Carries out a length that was typed at a label by resizing or moving what the label belongs to.
 * The stretch beside an opening is tried out within an undo step, which is rolled back when the
 * stretch isn't reached; the distance of an item is checked before anything changes. Both tell the
 * user when they refuse, and take over the typed number only once the change has succeeded. The
 * unlock commands hold the opening rather than its controller, and look up its wall anew each time
 * they need it.
 */
#include "app/editor/dimensions/MarkerCommands.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "app/editor/furniture/HungBeside.h"
#include "app/editor/furniture/RoomObstacles.h"
#include "app/editor/furniture/drag/CarriedItems.h"
#include "app/editor/furniture/drag/DragSurfaces.h"
#include "app/editor/furniture/drag/Stacking.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/state/EditStep.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/ErrorHelper.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

namespace {

constexpr char kRefused[] = "#CannotChangeWallLength";
constexpr float kReached = 1e-3f;  // a length that is nearer to the typed one is that one

WallSideController* FaceOf(const WeakRef<OpeningFurnitureController>& opening) {
    return opening && !opening->IsDisposed() ? opening->ParentWallSide() : nullptr;
}

// Both areas are made 1.5 cm smaller and lose their spacing, so cabinets that stand side by side
// don't count as overlapping. Only a new overlap counts: a cabinet that already runs into its
// neighbour can still be moved.
bool RunsIntoCabinet(const DraggableFurnitureController& item, const ItemPlacement& wanted) {
    constexpr float kTouching = .015f;
    const auto isCabinet = [](const auto& each) { return each.Info() && each.Info()->IsSwappableFurniture(); };
    const auto areaAt = [](const DraggableFurnitureController& each, const ItemPlacement& place) {
        FurnitureArea area = RoomObstacles::AreaAt(each.Item(), place);
        area.size -= kTouching, area.spacing = {};
        return area;
    };
    const FurnitureArea now = areaAt(item, item.DomainPlacement()), then = areaAt(item, wanted);
    return isCabinet(item) &&
           std::ranges::any_of(LevelFurniture::FindAll(item.ParentLevel()->GetLevel()), [&](const auto& each) {
               const auto* other = AbstractController::For<DraggableFurnitureController>(each.Get());
               if (!other || other == &item || !isCabinet(*other)) return false;
               const FurnitureArea area = areaAt(*other, other->DomainPlacement());
               return then.IntersectsWith(area) && !now.IntersectsWith(area);
           });
}

// Where it comes, maybe on the next piece of its wall; none where it can't be. It stays on its surface and its table,
// and no door, window or kitchen cabinet runs into another one. What sticks out on another side doesn't count.
std::optional<ItemPlacement> Moved(const DraggableFurnitureController& item, Vec2 shift) {
    const AbstractRoomController* room = item.ParentPlain()->ParentRoom();
    ItemPlacement wanted = item.DomainPlacement();
    wanted.point = wanted.point + Point(shift);
    if (shift == Vec2(0) || !room) return wanted;
    // held is how far the surfaces push the item back from the wanted place. Only its part along
    // the shift refuses: for a move along x, a push of (-0.2, 0) gives 0.2 and is refused, one of
    // (0, 0.1) gives 0 and passes.
    const ItemPlacement bounded = DragSurfaces(item, *room).Bounded(item, wanted);
    const Vec2 held = Vec2(wanted.plain->ProjectTo2D(bounded.plain->ProjectTo3D(bounded.point)) - wanted.point);
    if (std::abs(glm::dot(held, Normalized(shift))) > kReached || RunsIntoCabinet(item, wanted)) return {};
    if (const Stacking stacking(item); stacking.IsCarried() && !stacking.StandsAsWell()(wanted)) return {};
    auto* face = dynamic_cast<WallSideController*>(item.ParentPlain());
    const auto opening = item.Domain().As<Opening>();
    if (!face || !opening) {
        // Each plain has its own 2D frame, so the point is converted by way of the world. It is
        // the wanted point that is carried over, not the bounded one.
        if (bounded.plain != wanted.plain)
            wanted.point = bounded.plain->ProjectTo2D(wanted.plain->ProjectTo3D(wanted.point)),
            wanted.plain = bounded.plain;
        return wanted;
    }
    const WallHole now = WallSideController::HoleOf(*opening);
    // A millimetre of play lets openings touch: a hole from 1.0 to 1.9 m, moved by 0.5, is free
    // beside one that starts at 2.4. An overlap from before the move doesn't stop it either.
    const bool isFree = std::ranges::none_of(face->Openings().All<OpeningFurnitureController>(), [&](const auto* each) {
        const WallHole other = WallSideController::HoleOf(each->GetOpening());
        const auto collides = [&](Vec2 by) {
            return now.left + by.x < other.right - kReached && now.right + by.x > other.left + kReached &&
                   now.foot + by.y < other.top - kReached && now.top + by.y > other.foot + kReached;
        };
        return each != &item && collides(shift) && !collides(Vec2(0));
    });
    return isFree ? std::optional(wanted) : std::nullopt;
}

// Of all the wall, for a length on it.
float LikelyMostOn(const WeakRef<OpeningFurnitureController>& opening, float otherwise) {
    const auto* face = FaceOf(opening);
    return face ? face->GetLength(IChangeLengthController::Length) : otherwise;
}

float WidthOf(const Opening& opening) {
    const WallHole hole = WallSideController::HoleOf(opening);
    return hole.right - hole.left;
}

// Stretches are counted from the left, so the number of openings before this one is the index of
// its left stretch. For the second of three openings that is 1, and 2 for its right one.
float StretchBeside(const WallFragmentsController& fragments, const Opening& opening, int side) {
    const OpeningRow row = fragments.Row();
    const auto isBefore = [&](const OpeningRow::Item& each) { return each.x < opening.Position().X; };
    return row.StretchLength(int(std::ranges::count_if(row.Openings(), isBefore)) + (side > 0));
}

}  // namespace

IChangeLengthController* ChangeByMarkerWallLength::GetLengthController() const {
    return wall_ && !wall_->IsDisposed() ? wall_.Get() : nullptr;
}

// ---- Doors and windows -----------------------------------------------------------------------------------------

float ChangeByMarkerOpeningLength::Value() const { return opening_ ? WidthOf(opening_->GetOpening()) : 0; }

void ChangeByMarkerOpeningLength::SetValue(float metres) {
    if (FaceOf(opening_)) opening_->SetLength(metres, IChangeLengthController::Length);
}

float ChangeByMarkerOpeningLength::LikelyMost() const { return LikelyMostOn(opening_, MaxValue()); }
float ChangeByMarkerOpeningPos::LikelyMost() const {
    return LikelyMostOn(opening_, MaxValue()) - (opening_ ? WidthOf(opening_->GetOpening()) : 0);
}

void ChangeByMarkerOpeningPos::SetValue(float metres) {
    const float change = metres - segmentSize_;
    const Ref<WallSideController> face = FaceOf(opening_);
    if (!face) {
        if (std::abs(change) >= kSame) NotificationBox::Show(kRefused, true);  // nothing on this wall could move for it
        return;
    }
    const Ref<Opening> opening = &opening_->GetOpening();
    const KeptInSight room(face->ParentRoom());
    EditStep step;
    WallFragmentsController* fragments = &face->Fragments();
    const OpeningRow before = fragments->Row();
    const HungBeside hung(*face);
    // The goal is the stretch as the row measures it plus the change, so that the check after the
    // drag compares like with like, even where the label's number differs a little.
    const float wanted = StretchBeside(*fragments, *opening, shiftDir_) + change;
    fragments->SetLock(*opening, shiftDir_, false);
    // The opening moves against its side: 0.3 m more on its right (1) drags it by -0.3, on its
    // left (-1) by 0.3.
    fragments->DragOpening(*opening, -change * float(shiftDir_), shiftDir_);
    // The drag may leave the opening with other fragments, so they are looked up again, as they
    // are after the rollback.
    fragments = WallFragmentsController::Of(*opening);
    if (!fragments || std::abs(StretchBeside(*fragments, *opening, shiftDir_) - wanted) > kReached ||
        !fragments->Row().KeepsWidthsOf(before)) {
        if (fragments) fragments->KeepLocks();
        step.RollBack();
        if (const auto* now = WallFragmentsController::Of(*opening))
            now->TellRefused(*opening, -change * float(shiftDir_), 0, shiftDir_, kRefused);
        return;
    }
    fragments->ReleaseLocks();  // of an opening that had to give way
    fragments->SetLock(*opening, shiftDir_, true);
    segmentSize_ = metres;
    hung.MakeWay();
    EditorHelper::UpdateRoomSizeMarkers();
}

// ---- Distances -------------------------------------------------------------------------------------------------

float ChangeByMarkerFurniturePos::MaxValue() const {
    // The distance may run along either side of the room or up a wall, so the largest of the three
    // measures is the limit.
    const AbstractRoomController* room = BaseEditorView::ViewRoom();
    return room ? std::max({room->Size().Width, room->Size().Height, room->GetRoom().Height()})
                : ChangeDimensionBase::MaxValue();
}

void ChangeByMarkerFurniturePos::SetValue(float metres) {
    auto* item = dynamic_cast<DraggableFurnitureController*>(ActiveController());
    if (item && item->Info() && item->Info()->IsCurtains()) {
        auto* window = dynamic_cast<OpeningFurnitureController*>(item->Whole());
        // Without a window item becomes null, and the method ends below with nothing changed.
        if (!window) ErrorHelper::LogError("Unhandled case, type:" + ClassName(*item));
        item = window;
    }
    const BasePlainController* plain = item ? item->ParentPlain() : nullptr;
    if (!plain) return;
    const Point toMarker = plain->ProjectTo2D(markerPos_) - plain->ProjectTo2D(item->GetBoxCenter());
    const Vec2 shift = CalcShift(Vec2(toMarker), metres);
    const auto place = Moved(*item, shift);
    // Refused before the step is opened, so there is nothing to roll back.
    if (!place) return NotificationBox::Show("#NoRoomThere", true);
    const EditStep step;
    const HungBeside hung(item->Domain().As<Opening>());
    // The controller may be another one after ChangePlace(), so the furniture is held to find the
    // one that shows it then.
    const Ref<Furniture> furniture(&item->Item());
    item->ChangePlace([&] { item->PutAt(*place); });
    length_ = metres;
    hung.MakeWay();
    if (const auto* now = AbstractController::For<DraggableFurnitureController>(furniture.Get()))
        CarriedItems::TakeRugsUp(*now);
}

// Towards the label by as much as the distance shrinks.
Vec2 ChangeByMarkerFurniturePos::CalcShift(Vec2 toMarker, float metres) const {
    // At zero the sign of x is turned: with the label at 0.1, a typed 0.5 moves the item by 0.5
    // and not by -0.5. y stays as it is.
    if (std::abs(length_) < 1e-6f) toMarker.x = -toMarker.x;
    const bool isAlongX = direction_ ? direction_->y == 0 : std::abs(toMarker.x) > std::abs(toMarker.y);
    const int axis = isAlongX ? 0 : 1;
    Vec2 shift(0);
    // With the label on the positive side, 2 m cut to 1.5 gives a shift of 0.5, and 2 m raised to
    // 2.5 gives -0.5. A coordinate that is NaN gives no shift.
    if (!std::isnan(toMarker[axis])) shift[axis] = toMarker[axis] >= 0 ? length_ - metres : metres - length_;
    return shift;
}

// ---- Locks -----------------------------------------------------------------------------------------------------

Ref<UnlockCommand> UnlockCommand::For(const ChangeDimensionBase& dimension, std::function<void()> onApply) {
    if (const auto* stretch = dynamic_cast<const ChangeByMarkerOpeningPos*>(&dimension))
        return Make<UnlockWallFragmentController>(*stretch, std::move(onApply));
    if (const auto* width = dynamic_cast<const ChangeByMarkerOpeningLength*>(&dimension))
        return Make<UnlockOpeningController>(*width, std::move(onApply));
    return nullptr;
}

// onApply_ has to come first: setting the length locks it, which would undo an earlier release.
// The opening's wall is checked only after that, since the change may affect it, and the Unlock()
// of a stretch relies on this check.
void UnlockCommand::Click() {
    const EditStep step;
    if (onApply_) onApply_();
    if (!opening_ || !WallFragmentsController::Of(*opening_)) return;
    Unlock();
    EditorHelper::UpdateRoomSizeMarkers();
}

void UnlockOpeningController::Unlock() { opening_->SetLocked(false); }

bool UnlockWallFragmentController::IsLocked() const {
    const auto* fragments = opening_ ? WallFragmentsController::Of(*opening_) : nullptr;
    return fragments && fragments->IsLocked(*opening_, direction_);
}

void UnlockWallFragmentController::Unlock() {
    WallFragmentsController::Of(*opening_)->SetLock(*opening_, direction_, false);
}

}  // namespace app
