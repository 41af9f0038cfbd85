/*
 * Keeps one text marker beside the selected item, and decides anew in each LateStep whether it is
 * due and where it goes. LabelledItem picks the item or none; without one, without a camera or
 * during a drag the marker is destroyed, to be created again later. Otherwise the text and the
 * points that matter are compared with those of the last placing, and only a difference leads to a
 * new search for a spot that IsCovered doesn't reject.
 */
#include "app/editor/plan2d/FurnitureSizesMarker.h"

#include "app/editor/context_menu/ContextToolbar.h"
#include "app/editor/furniture/FurnitureController.h"
#include "app/editor/furniture/WallFurnitureController.h"
#include "app/editor/furniture/drag/FurnitureDrag.h"
#include "app/editor/scene/EditorCanvas.h"
#include "app/shell/gestures/GestureSystem.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Distance.h"
#include "engine/canvas/Rectangle.h"

namespace app {

namespace {

constexpr float kGap = .3f, kAboveFloor = 10, kBeforeWall = .01f;  // metres
constexpr float kGapUnits = 34, kWidthUnits = 240;                 // beyond the item's handles; more than any text

DraggableFurnitureController* LabelledItem() {
    SelectionManager* selection = EditorHelper::Selection();
    const auto item = selection ? selection->ActiveController().As<DraggableFurnitureController>() : nullptr;
    if (!item || item->IsDisposed() || !item->ParentPlain() || item->Domain().As<Wall>() ||
        item->Domain().As<Blueprint>() || !AppSettingsController::AppSettingsData().showFurnitureSizesMarker)
        return nullptr;
    // What stands on the floor is labelled only in the plan and what hangs on a wall only in 3D;
    // an item of neither kind gets no label.
    const bool isLabelled = item.As<FurnitureController>() ? EditorHelper::IsFloor2D()
                                                           : item.As<WallFurnitureController>() && EditorHelper::Is3D();
    return isLabelled ? item.Get() : nullptr;
}

}  // namespace

void FurnitureSizesMarker::Start() {
    if (SceneObject* canvas = EditorCanvas::Get()) canvas->GetOrAdd<FurnitureSizesMarker>();
}

void FurnitureSizesMarker::Created() {
    FurnitureDrag::Started.Subscribe(*this, [this](auto&) { isDragged_ = true; });
    FurnitureDrag::Ended.Subscribe(*this, [this](auto&, bool) { isDragged_ = false; });
}

void FurnitureSizesMarker::LateStep() {
    const DraggableFurnitureController* item = LabelledItem();
    // The flag falls with the selection, so that a drag whose item vanishes without an end doesn't
    // hide the label of the next one.
    if (!item) isDragged_ = false;
    if (!item || isDragged_ || !Camera::Main()) {
        if (marker_) marker_->Owner().Destroy();
        return;
    }
    const BasePlainController& plain = *item->ParentPlain();
    const bool isOnFloor = EditorHelper::Is2D();
    const auto written = [&](IChangeLengthController::Dimension which) {
        return Distance(item->GetLength(which)).ToStringMeters({.full = true});
    };
    const std::string text =
        Distance::Times({written(IChangeLengthController::Length),
                         written(isOnFloor ? IChangeLengthController::Depth : IChangeLengthController::Height)});

    const Vec3 up = isOnFloor ? kForward : kUp, right = glm::cross(up, plain.Normal());
    const Vec3 middle =
        plain.ProjectToSurface(item->GetBoxCenter()) - plain.Normal() * (isOnFloor ? kAboveFloor : kBeforeWall);
    const float unit = DimensionMarker::Unit(middle);
    float half = 0;
    // Half the item's extent in the direction of the text, so that a turned item is cleared by its
    // outermost corner.
    for (const Vec3 corner : item->GetBoxVertices()) half = std::max(half, glm::dot(corner - middle, up));
    // The gap is the larger of .3 m and 34 units, whose size in metres is worked out at the
    // middle.
    const Vec3 step = up * (half + std::max(kGap, kGapUnits * unit)), along = right * kWidthUnits * unit / 2.f;

    // Whatever can change the outcome goes in here: the item's place and size, the scale, and the
    // other texts and knobs that the label has to avoid. A new obstacle in IsCovered needs its
    // point here too, or the label won't make way when it moves.
    std::vector<Vec3> points{middle, step, along};
    for (const DimensionMarker* other : DimensionMarker::All())
        if (other != marker_.Get() && other->GetKind() == DimensionMarker::Distance && other->Text().IsActive())
            points.push_back(other->Owner().Position());
    for (const SceneObject* knob : AbstractMarkers::ShownKnobs()) points.push_back(knob->Position());
    // The exchange has to run before the early return, so that each step remembers the menu's
    // state. Opening and closing both count as new.
    const bool isMenuNew = std::exchange(wasMenuShown_, ContextToolbar::IsShown()) != ContextToolbar::IsShown();
    if (marker_ && !isMenuNew && text == text_ && points == points_) return;
    text_ = text, points_ = std::move(points);

    // Like the item's other handles, which aren't in pictures that are taken of the view.
    if (!marker_) marker_ = DimensionMarker::Create(Owner(), DimensionMarker::Distance, Layers::UI);
    // If none could be created, the next step tries again, because the comparison above asks for a
    // marker first.
    if (!marker_) return;
    marker_->Owner().SetName("FurnitureSizes");
    marker_->ChangeLinesColor(Color(0, 0, 0, 0));
    marker_->SetCaption(text);
    // The sides take turns, moving outwards: 1 and -1 lie one step from the middle, 2 and -2
    // another 34 units further, up to 102 more at 4 and -4. The marker has to be placed before
    // each test, which reads its text's rectangle on the screen.
    for (const float place : {1, -1, 2, -2, 3, -3, 4, -4}) {
        const Vec3 offset = (step + up * kGapUnits * unit * (std::abs(place) - 1)) * glm::sign(place);
        marker_->Place(middle + offset - along, middle + offset + along, plain.Normal());
        if (!IsCovered()) break;
    }
    // If all eight places are covered it stays at the last one, with its text hidden.
    marker_->ShowText(!IsCovered());
}

// The lengths of walls make way by themselves.
bool FurnitureSizesMarker::IsCovered() const {
    const Rect text = marker_->TextOnScreen();
    // The menu is tested at ten points, five each along the two long edges of the text; knobs and
    // other distances are tested by their whole rectangles.
    for (const float across : {0.f, .25f, .5f, .75f, 1.f})
        for (const float y : {text.y, text.y + text.height})
            if (ContextToolbar::IsShown() && GestureSystem::IsOverScreenCanvas({text.x + text.width * across, y}))
                return true;
    for (const SceneObject* knob : AbstractMarkers::ShownKnobs())
        if (Rectangle::Of(knob)->ScreenRect().Overlaps(text)) return true;
    return std::ranges::any_of(DimensionMarker::All(), [&](const DimensionMarker* other) {
        return other != marker_.Get() && other->GetKind() == DimensionMarker::Distance && other->Text().IsActive() &&
               other->TextOnScreen().Overlaps(text);
    });
}

}  // namespace app
