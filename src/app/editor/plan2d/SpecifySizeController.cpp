/*
 * Lets a person pick up either end of a measured segment on the viewed level's picture and drag it
 * over the plan. Starting lays out the segment from the picture's saved points, or a default, and
 * then subscribes to the gestures. A touch decides which end is held, drags move that end, and the
 * late step keeps the target mark on it. The saved points live in the picture, not in this tool.
 */
#include "app/editor/plan2d/SpecifySizeController.h"

#include "app/editor/input/InputController.h"
#include "app/editor/plan2d/BlueprintCommands.h"
#include "app/editor/session/BaseEditorView.h"
#include "document/core/Device.h"
#include "document/core/I18n.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Templates.h"

namespace app {

namespace {

constexpr float kReach = .5f;  // metres, in x and in z

}  // namespace

SpecifySizeController* SpecifySizeController::Instance() {
    return dynamic_cast<SpecifySizeController*>(MeasuringModeController::Instance());
}

bool SpecifySizeController::IsEndHeld() { return Instance() && Instance()->isHeld_; }

void SpecifySizeController::SaveStartEndPoints(Vec3 start, Vec3 end) {
    const Ref<Blueprint> picture = ViewedBlueprint();
    if (!picture) return;
    picture->SetSizeSegmentStart(start), picture->SetSizeSegmentEnd(end);
    picture->SetSizeSegmentRotation({90, 0, 0});  // it faces the floor
    // From here on StartMeasuringProcess takes these points instead of its default.
    picture->SetSizeStructureInitialized(true);
}

bool SpecifySizeController::HasSavedStartEndPoints() {
    const Ref<Blueprint> picture = ViewedBlueprint();
    return picture && picture->SizeStructureInitialized();
}

void SpecifySizeController::StartMeasuringProcess() {
    const Ref<Blueprint> picture = ViewedBlueprint();
    if (!picture) return;
    // Until one was measured, half of the picture from side to side.
    const Vec3 middle(picture->Position().X, 0, picture->Position().Y),
        half(picture->Width() * picture->Scale().x / 4, 0, 0);
    // With a width of 8 and a scale of 1, `half` is 2, so the default runs from 2 left of the
    // middle to 2 right of it.
    const auto [start, end] = HasSavedStartEndPoints()
                                  ? std::pair(picture->SizeSegmentStart(), picture->SizeSegmentEnd())
                                  : std::pair(middle - half, middle + half);
    const auto onFloor = [](Vec3 point) { return Vec3(point.x, BaseEditorView::ViewLevel()->GetAltitude(), point.z); };
    isActive_ = false;
    CreateMarker(onFloor(start), onFloor(end));
    hints_ = CreateHintsInstance(I18n::Translate("#ResizeBlueprintStartHint", {I18n::Translate("Done")}));
    mark_ = Templates::Instantiate("Marker/MeasuringTarget", &Owner());
    // Without the mark no gesture is subscribed, so the touch handlers can use it unchecked.
    if (!mark_) return;
    mark_->SetLayer(Layers::SizeMarkersNew, true);
    mark_->SetActive(false);

    GestureSystem::TouchBegan.Subscribe(*this, [this](const TouchEvent& event) {
        if (event.touch.finger != 0) isHeld_ = false;  // two fingers zoom
        else if (InputController::AllowDragFrom(event.touch.position)) OnTouchBegan(event.touch.position);
    });
    // The squared length is compared: a movement shorter than about .03 doesn't count as a drag.
    GestureSystem::Drag.Subscribe(*this, [this](const TouchInfo& touch) {
        if (isHeld_ && glm::dot(touch.delta, touch.delta) >= .001f) OnDrag(touch.position);
    });
    GestureSystem::TouchEnded.Subscribe(*this, [this](const TouchEvent&) { isHeld_ = false; });
}

void SpecifySizeController::OnTouchBegan(Vec2 pixels) {
    const auto point = PointAt(pixels);
    if (!point) return;
    Segment& segment = segments_.back();
    const auto away = [&](Vec3 end) { return std::max(std::abs(end.x - point->x), std::abs(end.z - point->z)); };
    // The larger of the two offsets counts, so the reach is a square: .4 m off in both x and z
    // still hits, though that is .57 m away.
    isHeld_ = std::min(away(segment.start), away(segment.end)) < std::max(kReach, Device::TapPositionToleranceMeters());
    // OnDrag and LateStep only look at `end`, so the touched one has to become it. At equal
    // distance nothing is swapped.
    if (isHeld_ && away(segment.start) < away(segment.end)) std::swap(segment.start, segment.end);
    mark_->SetActive(isHeld_);
}

void SpecifySizeController::OnDrag(Vec2 pixels) {
    // Where the touch gives no point, the end stays where it was.
    segments_.back().end = PointAt(pixels).value_or(segments_.back().end);
    UpdateMarker(segments_.back());
}

void SpecifySizeController::LateStep() {
    if (!mark_ || !mark_->IsActive() || !segments_.back().marker) return;
    const Segment& segment = segments_.back();
    const SceneObject& line = segment.marker->Owner();
    const Vec3 place(segment.end.x, line.Position().y, segment.end.z), scale(DimensionMarker::Unit(place));
    if (AlmostEqual(mark_->Position(), place) && mark_->LocalScale() == scale) return;
    mark_->SetPosition(place), mark_->SetRotation(LookRotation(-kUp, kForward)), mark_->SetLocalScale(scale);
}

}  // namespace app
