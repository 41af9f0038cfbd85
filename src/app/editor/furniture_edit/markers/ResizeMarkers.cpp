/*
 * Shows the handles for resizing and passes a drag of one on to a ResizeDrag. Each update works
 * out the frame or frames, then which handles the item allows, then thins them out, drops the
 * covered ones and places the rest. That order matters, as a handle's touch area depends on which
 * others are still shown. One drag runs at a time, and while it does its handle stays visible.
 * Disposing of the markers takes back a drag that hasn't ended.
 */
#include "app/editor/furniture_edit/markers/ResizeMarkers.h"

#include <algorithm>
#include <cmath>

#include "app/editor/context_menu/ContextToolbar.h"
#include "app/editor/input/HitTest.h"
#include "app/state/EditorHelper.h"
#include "document/core/Device.h"
#include "engine/base/Frame.h"
#include "engine/canvas/Canvas.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

constexpr Vec2 kDirections[] = {{0, 1}, {0, -1}, {-1, 0}, {1, 0}, {-1, 1}, {1, 1}, {-1, -1}, {1, -1}};
constexpr float kLargestArea = 40, kSmallestArea = 12.8f;  // for a touch, in the template's units
// Two handles on one edge of a cube each move so far onto their own side, metres.
constexpr float kOffEdge = .11f;

bool IsCorner(Vec2 direction) { return direction.x != 0 && direction.y != 0; }

// Something that is seen stands between it and the camera.
bool IsCovered(Vec3 point) {
    const Camera& camera = *Camera::Main();
    if (camera.isOrthographic) return false;
    const Vec3 eye = camera.Owner().Position();
    // The ray stops half a marker before the point, so the surface on which the handle sits
    // doesn't cover it.
    const float length = glm::distance(eye, point) - AbstractMarkers::GetMarkerSize(point) / 2;
    return std::ranges::any_of(
        Physics::RayCast({eye, Normalized(point - eye)}, length, camera.mask),
        [](const RayHit& hit) { return hit.Object().Name() != "reveal" && HitTest::Find(hit.Object()); });
}

}  // namespace

// The tenth of a second after the end still counts as dragging.
bool ResizeMarkers::IsDragging() const { return drag_ || (endedAt_ >= 0 && Frame::Now() < endedAt_ + .1); }

bool ResizeMarkers::ContainPoint(Vec2 pixels) const {
    return std::ranges::any_of(handles_, [&](const Handle& each) {
        return each.isShown && Rectangle::Of(each.object->Find("ClickedArea").Get())->ContainsScreenPoint(pixels);
    });
}

// ---- Which handles ---------------------------------------------------------------------------------------------

void ResizeMarkers::Create() {
    AddHandles(false);
    if (item.Info() && (item.Info()->IsCube() || item.Info()->IsSloppedCeiling())) AddHandles(true);
}

void ResizeMarkers::AddHandles(bool areExtra) {
    for (const Vec2 direction : kDirections) {
        SceneObject& object = Add("ResizeMarker");
        // The index is the place that the handle gets in the list right below, and OnDrag() finds
        // it by that. The list may grow, but its order must not change.
        object.Add<HandleDrag>([this, index = handles_.size()](PointerAction action, const PointerEvent& event) {
            OnDrag(index, action, event);
        });
        handles_.push_back({&object, direction, areExtra});
    }
}

void ResizeMarkers::Dispose() {
    // The drag is ended while the handles are still there, and taken back, since nobody let go of
    // it on purpose.
    EndDrag(false);
    handles_.clear();
    ItemMarkers::Dispose();
}

const BasePlainController* ResizeMarkers::NeighbourPlane() const {
    const BasePlainController* plain = item.NeighbourPlane();
    // Extra handles are added last, so the last one tells whether there are any. The list must not
    // be empty, which holds because Create() runs before the first update.
    const bool hasExtraHandles = handles_.back().isExtra && EditorHelper::Is3D() && item.ParentPlain();
    return hasExtraHandles && plain && !plain->IsDisposed() && plain != item.ParentPlain() ? plain : nullptr;
}

bool ResizeMarkers::IsAvailable(const Handle& handle, const BasePlainController* neighbour) const {
    const Vec2 direction = handle.direction;
    if (handle.isExtra) {
        const bool isSloped = item.Info()->IsSloppedCeiling();
        // A cube has no corner handles on its second surface; a sloped ceiling has them, but none
        // at all when that surface is a floor.
        if (!neighbour || (isSloped && neighbour->Normal().y < 0) || (IsCorner(direction) && !isSloped)) return false;
        const Vec2 foot = extraFrame_.SideTowards(item.ParentPlain()->Normal());
        // The side of the second rectangle that touches the item's own surface can't be pulled,
        // nor can its corners. With the foot at (0, -1), directions with y = -1 go and those with
        // y of 0 or 1 stay.
        return foot != Vec2(0) && glm::dot(direction, foot) <= 0;
    }
    if (neighbour && glm::dot(direction, frame_.SideTowards(neighbour->Normal())) > 0) return false;
    if (item.Whole() && direction.y > 0) return false;  // a curtain hangs from its rail
    const auto sides = item.GetBaseResizeMarkers();
    // A corner needs both of its sides: (1, 1) is there only if (1, 0) and (0, 1) are.
    const auto has = [&](Vec2 side) { return side == Vec2(0) || std::ranges::count(sides, side) > 0; };
    return has({direction.x, 0}) && has({0, direction.y});
}

// On a small item there is no room for all.
void ResizeMarkers::ThinOut() {
    // With a marker size of .25 this is .2: an item less than .4 wide is narrow, and one under .2
    // both ways gets no handles.
    const float least = .8f * GetMarkerSize(frame_.center);
    const bool isNarrow = frame_.size.x < 2 * least, isLow = frame_.size.y < 2 * least;
    const bool areWanted = EditorHelper::ResizeMode() || (item.Domain().As<Opening>() && EditorHelper::IsFloor2D());
    if (!areWanted || (frame_.size.x < least && frame_.size.y < least))
        for (Handle& each : handles_) each.isShown = false;
    if (!isNarrow && !isLow) return;

    const FurnitureInfo* kind = item.Info();
    const bool keepsCorners = kind && kind->RequiresProportionalResize() && !kind->IsPrimitive() &&
                              std::ranges::count(item.GetBaseResizeMarkers(), Vec2(0, -1)) > 0;
    // Where the corners stay, their touch areas are pushed apart only along the tight axis; where
    // the sides stay, each goes outwards its own way.
    const Vec2 tight = keepsCorners ? Vec2(isNarrow, isLow) : Vec2(1);
    for (Handle& each : handles_) {
        if (each.isExtra) continue;
        const bool isBetweenCorners = (each.direction.x == 0 && isNarrow) || (each.direction.y == 0 && isLow);
        if (keepsCorners ? isBetweenCorners : IsCorner(each.direction)) each.isShown = false;
        each.spread = each.direction * tight;
    }
}

// ---- Where they are --------------------------------------------------------------------------------------------

void ResizeMarkers::UpdateInternal(BasePlainController& plain) {
    const BasePlainController* neighbour = NeighbourPlane();
    frame_ = HandleFrame::ForSize(item, plain);
    if (neighbour) extraFrame_ = HandleFrame::On(item, *neighbour);

    for (Handle& each : handles_) {
        each.isShown = IsAvailable(each, neighbour), each.spread = Vec2(0);
        each.place = FrameOf(each).At(each.direction);
        if (!neighbour || !item.Info()->IsCube()) continue;
        // A cube's two rectangles meet at an edge, where a handle of each would fall on the same
        // point. Each moves away from it onto its own side, by .11 at most and not beyond the
        // middle: on a cube of .1 by .05.
        const Vec3 inwards = (each.isExtra ? frame_ : extraFrame_).normal;
        if (each.direction == FrameOf(each).SideTowards(-inwards))
            each.place += inwards * std::min(kOffEdge, glm::length(FrameOf(each).Way(each.direction)));
    }
    ThinOut();
    // The ray is cast last, and only for handles that are still shown.
    for (Handle& each : handles_) each.isShown = each.isShown && !IsCovered(each.place);
    if (drag_) handles_[dragged_].isShown = true;
    for (const Handle& each : handles_) Place(each);
}

void ResizeMarkers::Place(const Handle& handle) const {
    SceneObject& object = *handle.object;
    // Hidden by scale and not by SetActive(), which belongs to the visibility of the surface.
    if (!handle.isShown) return object.SetLocalScale(Vec3(0));
    const HandleFrame& frame = FrameOf(handle);
    const Vec3 seen = InFront(handle.place, 2);
    object.SetPosition(seen);
    object.SetRotation(Facing());
    object.SetLocalScale(Vec3(CameraScale(seen) * kUnit));

    // The dot is as large as others of the interface, whatever the size of a finger is.
    const float unitInPixels = kUnit * Device::ScreenDpi() / 2;
    object.Find("Icon")->SetLocalScale(Vec3(Canvas::Scale() / unitInPixels));

    // Half the way to the nearest shown handle of the same rectangle, so that neighbouring areas
    // don't overlap until the smallest size is reached. At a camera scale of 1, handles .8 apart
    // get .4 / .01625 = 24.6 units; a handle on its own gets the full 40.
    float nearest = INFINITY;
    for (const Handle& other : handles_)
        if (other.isShown && other.isExtra == handle.isExtra && &other != &handle)
            nearest = std::min(nearest, glm::distance(other.place, handle.place));
    const float size = std::clamp(nearest / 2 / (CameraScale(handle.place) * kUnit), kSmallestArea, kLargestArea);
    const Vec3 spread =
        glm::inverse(object.Rotation()) * (frame.axes[0] * handle.spread.x + frame.axes[1] * handle.spread.y);
    Rectangle& area = *Rectangle::Of(object.Find("ClickedArea").Get());
    area.SetSize(Vec2(size));
    // Seen straight on, the area grows outwards only: at 40 units it moves by 13.6, which leaves
    // its inner edge 6.4 from the dot's middle, just as at the smallest size.
    area.SetAnchoredPosition(Vec2(spread) * (size - kSmallestArea) / 2.f);
}

// ---- Dragging one ----------------------------------------------------------------------------------------------

void ResizeMarkers::OnDrag(size_t index, PointerAction action, const PointerEvent& event) {
    if (action == PointerAction::BeginDrag && !drag_ && !HasOtherFinger(false)) {
        ContextToolbar::Hide();
        const Handle handle = handles_[dragged_ = index];
        drag_ = std::make_shared<ResizeDrag>(item, FrameOf(handle), handle.direction, event.pressPosition);
    }
    if (!drag_ || index != dragged_) return;
    // While a second finger is down the size doesn't follow, and a drag that ends that way is
    // taken back.
    const bool isEnd = action == PointerAction::EndDrag, isAlone = !HasOtherFinger(isEnd);
    // The copy keeps the drag alive during the call: a step updates the markers, and that may
    // dispose of them and clear drag_.
    if (const auto drag = drag_; isAlone) drag->MoveTo(event.position);
    if (isEnd) EndDrag(isAlone);
}

void ResizeMarkers::EndDrag(bool keep) {
    // Cleared first, because ending the drag can lead back here through an update; the second call
    // then finds nothing to do.
    const auto drag = std::exchange(drag_, nullptr);
    if (!drag) return;
    endedAt_ = Frame::Now();
    drag->End(keep);
}

}  // namespace app
