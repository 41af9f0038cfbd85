/*
 * Turns the way of a finger into a new size and place for an item. The constructor notes the
 * starting state and how far the handle may go; MoveTo() reckons each step from that start, not
 * from the step before, so errors don't add up. Show() brings the step to the screen, either as a
 * temporary look or by writing it to the document. End() then keeps or undoes it, and which of the
 * two ways was taken decides how.
 */
#include "app/editor/furniture_edit/markers/ResizeDrag.h"

#include <algorithm>
#include <cmath>

#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/scene/SceneUpdates.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditStep.h"
#include "app/ui/popups/NotificationBox.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

constexpr float kSame = 1e-3f;  // metres

HistoryManager& History() { return ProjectController::Instance()->History(); }

WallSideController* FaceOf(const DraggableFurnitureController& item) {
    return dynamic_cast<WallSideController*>(item.ParentPlain());
}

// A way in the world, in the face's frame.
Vec2 WayOn(const WallSideController& face, Vec3 way) { return {glm::dot(way, face.Right()), way.y}; }

// How far a corner of an opening can be pulled from its middle until that would meet the next one.
float WayToOthers(const WallSideController& face, const Opening& opening, Vec2 from, Vec2 way) {
    // A hole as two spans, along the wall and upwards, each with its low end in x and its high end
    // in y.
    const auto spansOf = [](const Opening& each) {
        const WallHole hole = WallSideController::HoleOf(each);
        return std::array{Vec2(hole.left, hole.right), Vec2(hole.foot, hole.top)};
    };
    const auto own = spansOf(opening);
    float reach = INFINITY;
    for (const Opening* other : face.Side().Openings()) {
        const auto spans = spansOf(*other);
        float meets = 0;
        for (int i = 0; i < 2; i++) {
            const Vec2 a = own[size_t(i)], b = spans[size_t(i)];
            // Spans that share more than a millimetre set no limit on this axis; the other one
            // decides.
            if (std::min(a.y, b.y) - std::max(a.x, b.x) > kSame) continue;
            const bool isAhead = std::abs(way[i]) > kSame && (way[i] > 0) == (b.x > a.x);
            // Two holes touch only when they meet on both axes, so the later of the two counts. A
            // gap that lies behind the movement doesn't close, hence infinity. With the middle at
            // 2, a way of (1, 0) and the next hole starting at 3.5, this gives 1.5.
            meets = isAhead ? std::max(meets, ((way[i] > 0 ? b.x : b.y) - from[i]) / way[i]) : INFINITY;
        }
        if (meets > 0) reach = std::min(reach, meets);  // else they are in each other already
    }
    return reach;
}

}  // namespace

ResizeDrag::ResizeDrag(DraggableFurnitureController& item, const HandleFrame& frame, Vec2 direction, Vec2 pixels)
    : item_(&item),
      frame_(frame),
      direction_(direction),
      line_(Normalized(frame.Way(direction))),
      startSize_(item.GetDimensions().Size()),
      size_(startSize_),
      startBoxCenter_(HandleFrame::BoxCenterOf(item)),
      startPlace_(item.DomainPlacement()),
      place_(startPlace_),
      writesEachStep_(item.Domain().As<Opening>() || (item.Info() && item.Item().Info()->IsWallPanel())),
      hung_(item.Domain().As<Opening>()) {
    // An item is drawn a hair beside its place.
    if (!item.Whole()) frame_.center += item.DomainPosition() - item.Owner().Position();
    // Along() measures from the frame's middle, so this has to come after the middle is corrected.
    start_ = Along(pixels);
    freeWay_ = FreeWay();
    CollectWallCabinetsMagnets();
    History().CheckAndLogLastTransaction(true);
    if (writesEachStep_) History().OpenTransaction(false, true);
}

ResizeDrag::~ResizeDrag() = default;

std::optional<float> ResizeDrag::Along(Vec2 pixels) const {
    const Ray ray = Camera::Main()->ScreenRay(pixels);
    const auto hit = engine::Plane::Through(frame_.center, frame_.normal).Hit(ray);
    if (!hit) return {};
    return glm::dot(ray.At(*hit) - frame_.center, line_);
}

// How far the handle can go outwards.
float ResizeDrag::FreeWay() const {
    float reach = INFINITY;
    const WallSideController* own = FaceOf(*item_);
    if (own) {
        const Vec2 from(own->ProjectTo2D(frame_.center)), way = WayOn(*own, line_);
        const auto opening = item_->Domain().As<Opening>();
        // An opening has to stay on its own face, while other items may use the longer stretch
        // that ExtentInLine() gives.
        const WallStretch free = opening ? own->Extent() : own->ExtentInLine();
        const Vec2 low(free.left, 0), high(free.right, own->Side().Height());
        for (int i = 0; i < 2; i++)
            if (std::abs(way[i]) > kSame) reach = std::min(reach, ((way[i] > 0 ? high : low)[i] - from[i]) / way[i]);
        if (opening) reach = std::min(reach, WayToOthers(*own, *opening, from, way));
    }
    if (const AbstractRoomController* room = BaseEditorView::ViewRoom()) {
        std::vector<const BasePlainController*> surfaces{room->Floor(), room->Ceiling()};
        for (const auto& side : room->WallSides())
            surfaces.push_back(AbstractController::For<WallSideController>(side.Get()));
        for (const BasePlainController* surface : surfaces) {
            // Only surfaces that the line runs into can stop it; those it leaves behind or runs
            // along are passed over.
            if (!surface || surface == own || glm::dot(line_, surface->Normal()) < 1e-3f) continue;
            const float way = glm::dot(surface->ProjectTo3D({}) - frame_.center, surface->Normal()) /
                              glm::dot(line_, surface->Normal());
            const auto* face = dynamic_cast<const WallSideController*>(surface);
            // A wall's plane has no end, so it counts only where the line meets it within the
            // wall's own stretch.
            const float x = surface->ProjectTo2D(frame_.center + line_ * way).X;
            if (way > 0 && (!face || (x >= face->Extent().left && x <= face->Extent().right)))
                reach = std::min(reach, way);
        }
    }
    // Up to here all was measured from the middle; the handle itself already stands half the
    // rectangle further out. On a wall from 0 to 4, an item .8 wide with its middle at 1 can go 3
    // - .4 = 2.6 to the right. An item that already reaches too far gets 0.
    return std::max(reach - glm::length(frame_.Way(direction_)), 0.f);
}

void ResizeDrag::CollectWallCabinetsMagnets() {
    const WallSideController* face = FaceOf(*item_);
    if (!face || !item_->Info() || !item_->Info()->IsWallCabinet()) return;
    for (const auto* other : face->Furniture().All<DraggableFurnitureController>()) {
        if (other == item_.Get() || !other->Info() || !other->Info()->IsWallCabinet()) continue;
        for (const Vec3 corner : other->CornersAt(other->DomainPlacement())) {
            const Point point = face->ProjectTo2D(corner);
            magnets_[0].push_back(point.X), magnets_[1].push_back(point.Y);
        }
    }
}

float ResizeDrag::Attracted(size_t axis, float size) const {
    if (magnets_[0].empty()) return size;
    const WallSideController& face = *FaceOf(*item_);
    const Vec3 outwards = frame_.axes[axis] * direction_[int(axis)];
    const Vec2 way = WayOn(face, outwards);
    // The edge that stays, taken from the starting frame, so it doesn't wander during the drag.
    const Vec2 fixed(face.ProjectTo2D(frame_.center - outwards * frame_.size[int(axis)] / 2.f));
    float nearest = size, least = MagnetsLength;
    for (int i = 0; i < 2; i++) {
        // Only the axis of the face along which this edge moves has magnets for it.
        if (std::abs(way[i]) < .99f) continue;
        // The size at which the moving edge would lie on the magnet. With the fixed edge at 1, a
        // magnet at 1.62 and a size of .6, that is .62, only .02 away, so it is taken.
        for (const float magnet : magnets_[size_t(i)])
            if (const float there = (magnet - fixed[i]) / way[i]; there >= LeastSize && std::abs(there - size) < least)
                nearest = there, least = std::abs(there - size);
    }
    return nearest;
}

void ResizeDrag::MoveTo(Vec2 pixels) {
    const auto along = Along(pixels);
    if (!along || !item_ || item_->IsDisposed() || !startPlace_.plain) return;
    // If the press didn't meet the frame's plane, the first point that does becomes the start, and
    // the size doesn't jump.
    if (!start_) start_ = along;
    float way = std::min(*along - *start_, freeWay_);
    if (std::abs(way) < .0005f) way = 0;  // a finger that goes across its line

    const Vec3 before = size_;
    Vec3 shift(0);  // of the box's middle
    for (size_t axis = 0; axis < 2; axis++) {
        if (direction_[int(axis)] == 0) continue;
        const Vec3 outwards = frame_.axes[axis] * direction_[int(axis)];
        const int index = frame_.sizes[axis];
        // Where the rectangle is lower than the box, the box has to grow more for the edge to keep
        // up with the finger: by .4 for a way of .3 at a ratio of 1.33. A curtain gains the way on
        // both sides of its width.
        const float factor = axis == 1 ? frame_.heightRatio : item_->Whole() ? 2 : 1;
        // The line's share on each axis is what keeps a corner's proportions. On a rectangle of
        // 1.2 by .9 the line is (.8, .6), so a way of .5 adds .4 and .3 and makes it 1.6 by 1.2.
        float size = Attracted(axis, std::max(startSize_[index] + way * glm::dot(line_, outwards) * factor, LeastSize));
        if (std::abs(outwards.y) > .7f) size = std::min(size, item_->ParentLevel()->GetLevel().Height());
        size_[index] = size;
        // Half the growth, so that the opposite side stays where it is.
        shift += outwards * (size - startSize_[index]) / 2.f;
    }
    if (size_ == before) return;
    const Vec3 growth = size_ / glm::max(startSize_, Vec3(1e-6f)) - 1.f;
    // The place is that of the item's origin, not of its box's middle, and the distance between
    // them grows with the size. An item with its origin at the foot that grows upwards from 1 to
    // 1.5 has its middle moved by .25, of which .5 * .5 = .25 is taken off again: it stays put.
    place_ = startPlace_.MovedBy(shift - item_->Owner().Rotation() * (startBoxCenter_ * growth));
    Show();
}

void ResizeDrag::Show() {
    if (auto* opening = dynamic_cast<OpeningFurnitureController*>(item_.Get())) {
        opening->Resize(place_.point, size_);
    } else if (writesEachStep_) {
        item_->Item().SetPosition(place_.point);
        item_->SetDimensions(size_);
    } else {
        item_->ShowAt(place_);
        return item_->SetTemporarySize(size_);
    }
    SceneUpdates::DomainUpdate();
    // The update before may have let go of the item, so it is asked for again.
    if (item_) item_->UpdateMarkers();
}

void ResizeDrag::End(bool keep) {
    if (!ProjectController::Instance()) return;
    const bool isThere = item_ && !item_->IsDisposed();
    if (writesEachStep_) {
        // Then there is nothing left to commit or cancel.
        if (History().TransactionClosed()) return;  // by an undo
        const bool isPanel = isThere && !item_->Domain().As<Opening>();
        // A panel's steps are cancelled even when they are kept, because the code further down
        // puts it in place once more as a single step. If the item is gone by now, keeping commits
        // what has been written.
        if (keep && isThere && !isPanel) hung_.MakeWay();
        if (keep && isThere && !isPanel) WallFragmentsController::FinalizeFragments(*item_->ParentLevel());
        else keep && !isPanel ? History().CommitTransaction() : History().CancelTransaction();
        if (!isPanel) return;  // one is put down as other things are: maybe on the next piece of its wall
    }
    if (!isThere) return;
    // The temporary look goes first in either case. For a drag that isn't kept this is all it
    // takes to bring the old size back.
    item_->SetTemporarySize({});
    item_->ShowAt({});
    if (keep && size_ != startSize_ && place_.plain) {
        EditStep step;
        const bool wasInMode = EditorHelper::ResizeMode();
        // ChangeSize() gets both changes as one action, place before size, and its answer decides
        // whether the step is rolled back.
        const bool hasRoom = item_->ChangeSize([&] {
            if (!item_->Whole()) item_->PutAt(place_);
            item_->SetDimensions(size_);
        });
        if (!hasRoom) step.RollBack(), NotificationBox::Show("#NoRoomThere", true);
        // On the next piece of its wall it was selected anew, which ends the mode.
        if (wasInMode && !EditorHelper::ResizeMode()) EditorHelper::SetResizeMode(true);
    }
    if (item_) item_->OnDomainUpdate();  // on the next piece of its wall it has another controller
}

}  // namespace app
