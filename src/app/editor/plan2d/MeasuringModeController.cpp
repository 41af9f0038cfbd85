/*
 * Runs the tape measure over the plan. FollowMode replaces the tool whenever the mode changes, and
 * the static methods reach it through Current(), so they have to cope with there being none. In
 * LateStep the middle of the screen is projected onto the viewed surface; when that point has
 * moved, the end of the open segment and the distances to the walls follow it. isActive_ and
 * segments_ belong together: true means that the last segment is still open, so there must be one.
 * The texts are sorted out last, once the markers have their places.
 */
#include "app/editor/plan2d/MeasuringModeController.h"

#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/plan2d/BlueprintCommands.h"
#include "app/editor/plan2d/LevelCommands.h"
#include "app/editor/plan2d/ModeCommands.h"
#include "app/editor/plan2d/SpecifySizeController.h"
#include "app/editor/scene/EditorCanvas.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/EditingContext.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/walls/WallController.h"
#include "app/ui/GuiUtils.h"
#include "document/core/I18n.h"
#include "engine/canvas/Templates.h"

namespace app {

namespace {

// Unit vectors, so that a distance along one of them is in metres. Their order is that of
// distances_, which ShowDistanceMarkers walks with the same index.
constexpr Vec3 kDirections[] = {{0, 0, 1}, {1, 0, 0}, {0, 0, -1}, {-1, 0, 0}};
// Metres.
constexpr float kNoLength = 1e-4f, kShortestShown = .1f, kBeforeCamera = 1;
constexpr float kHintWidth = 520, kLevelsButton = 60;  // interface units

// Allocated once and not freed, so that it can still be asked while statics are destroyed at exit.
// It is a weak reference: the object on the canvas owns the tool.
WeakRef<MeasuringModeController>& Current() {
    static auto* current = new WeakRef<MeasuringModeController>();
    return *current;
}

// Before everything else that the camera sees.
void Place(DimensionMarker& marker, Vec3 from, Vec3 to) {
    const SceneObject& eye = Camera::Main()->Owner();
    // Both ends are shifted by the same amount along the view, until the first lies kBeforeCamera
    // before the eye. With the eye 10 m above the floor and looking down, that is 1 - 10 = -9 m
    // along Forward, so 9 m up. In an orthographic view this doesn't change where they are seen.
    const Vec3 lift = eye.Forward() * (kBeforeCamera - glm::dot(from - eye.Position(), eye.Forward()));
    marker.Place(from + lift, to + lift, eye.Forward());
}

// To the nearest face of the room that looks at the point.
std::optional<float> DistanceToWall(const AbstractRoomController& room, Vec3 point, Vec3 direction) {
    // Cuts the ray with the plane of each face. The normals point out of the room, so a slope
    // above zero means that the ray runs towards the face. A wall that lies 1.5 m away along its
    // normal and is met at a slope of .5 is 3 m away along the ray.
    std::optional<float> nearest;
    for (const auto& side : room.WallSides()) {
        const auto* face = AbstractController::For<WallSideController>(side.Get());
        const float slope = face ? glm::dot(direction, face->Normal()) : 0;
        if (slope < 1e-4f) continue;
        const float distance = glm::dot(face->Center3() - point, face->Normal()) / slope;
        // A plane has no end, but a wall does: the cut counts only if it falls between the left
        // and the right end of the face. A negative distance would be a wall behind the point.
        const float x = face->ProjectTo2D(point + direction * distance).X;
        if (distance >= 0 && x >= face->Extent().left && x <= face->Extent().right)
            nearest = std::min(distance, nearest.value_or(distance));
    }
    // Stays empty when the ray meets no face, and then no marker is shown on that side.
    return nearest;
}

}  // namespace

// ---- Its life --------------------------------------------------------------------------------------------------

void MeasuringModeController::FollowMode() {
    // The old tool goes in any case, and its segments with it. Going from measuring to rescaling
    // therefore begins anew, with the other class.
    if (Current()) Current()->Owner().Destroy();
    EditorHelper::UpdateRoomSizeMarkers();  // floors let the picture through while it is scaled
    if (!EditorHelper::IsMeasuringMode()) EndRescaling();
    // Created subscribes to the project without asking whether there is one, so the tool may only
    // be made while a project is open.
    if (!EditorHelper::IsMeasuringMode() || !EditorCanvas::Get() || !ProjectController::Instance()) return;
    SceneObject& object = Rectangle::Create("MeasuringTool", EditorCanvas::Get())->Owner();
    if (EditorHelper::IsRescalingBlueprint()) Current() = object.Add<SpecifySizeController>();
    else Current() = object.Add<MeasuringModeController>();
}

MeasuringModeController* MeasuringModeController::Instance() { return Current().Get(); }

// Forgetting point_ makes the next LateStep take the point under the target for a new one. The
// distances are then measured again, though nobody has moved the plan: the walls around it may
// have changed.
void MeasuringModeController::Created() {
    ChangeBlueprintDimension::Scaled.Subscribe(*this, [this](float factor) { UpdateScale(factor); });
    ProjectController::Instance()->DomainUpdate.Subscribe(*this, [this] { point_.reset(); });
    BaseEditorView::ViewRoomChanged.Subscribe(*this, [this] { point_.reset(); });
    StartMeasuringProcess();
}

// The advice is made only until the session has seen a first segment begin; UpdateHints sets that
// mark. Being virtual, this step can be replaced by a derived tool.
void MeasuringModeController::StartMeasuringProcess() {
    target_ = Templates::Instantiate("Marker/MeasuringTarget", &Canvas::BackgroundLayer().Owner());
    if (!EditorHelper::Session()->measuringModeHintShowed) hints_ = CreateHintsInstance("");
    UpdateHints();
}

// Both were put on the background layer and not below this object, so they wouldn't go with it.
void MeasuringModeController::Destroyed() {
    for (const auto& part : {target_, hints_})
        if (part) part->Destroy();
}

// ---- Its states ------------------------------------------------------------------------------------------------

std::optional<bool> MeasuringModeController::IsActive() {
    if (!Instance()) return {};
    // A segment that has begun but is shorter than kNoLength counts as not active. The button that
    // freezes it is therefore offered only once the plan has moved and there is something to
    // freeze.
    return HasSegment() && Instance()->GetDistance() < kNoLength ? false : Instance()->isActive_;
}

void MeasuringModeController::SetIsActive(bool value) {
    const Ref<MeasuringModeController> tool = Instance();
    const auto point = PointAt(Camera::ScreenSize() / 2.f);
    // The exchange comes last: without a tool, or without a surface under the target, the state
    // stays as it was.
    if (!tool || !point || std::exchange(tool->isActive_, value) == value) return;
    if (value) tool->CreateMarker(*point, *point);
    tool->UpdateHints();
    // By now the state is frozen, so the length that is asked about doesn't change any more.
    if (!value && EditorHelper::IsOpeningBlueprint() && tool->GetDistance() >= kNoLength) tool->AskForRealLength();
}

bool MeasuringModeController::HasSegment() { return Instance() && !Instance()->segments_.empty(); }

void MeasuringModeController::RemoveLastSegment() {
    if (!HasSegment()) return;
    MeasuringModeController& tool = *Instance();
    tool.DropSegments(tool.segments_.size() - 1);
    // Even if the segment taken back was still open, the state doesn't stay true. LateStep would
    // otherwise drag an older, frozen segment along, or reach for the last one of an empty list.
    tool.isActive_ = tool.segments_.empty() ? std::nullopt : std::optional(false);
    tool.UpdateHints();
}

std::vector<Vec2> MeasuringModeController::GetPoints() {
    if (!HasSegment()) return {};
    const Segment& last = Instance()->segments_.back();
    return {Vec2(last.start.x, last.start.z) * 2.f, Vec2(last.end.x, last.end.z) * 2.f};
}

std::vector<SceneObject*> MeasuringModeController::Drawn() {
    std::vector<SceneObject*> drawn;
    if (!HasSegment()) return drawn;
    for (const Segment& each : Instance()->segments_)
        if (each.marker) drawn.push_back(&each.marker->Owner());
    return drawn;
}

float MeasuringModeController::GetDistance() const {
    return segments_.empty() ? 0 : glm::distance(segments_.back().start, segments_.back().end);
}

void MeasuringModeController::AskForRealLength() const {
    AskForBlueprintSize(Make<ChangeBlueprintDimension>(GetDistance(), EditRoomsOverBlueprint, "Please select"),
                        RemoveLastSegment);
}

void MeasuringModeController::UpdateScale(float factor) {
    if (segments_.empty()) return;
    Segment& last = segments_.back();
    const Vec2 middle = ViewedBlueprint()->Position();
    // Mixing with a factor above 1 goes beyond the end: from a middle of 2, an end at 5 and a
    // factor of 1.5 give 2 + 3 * 1.5 = 6.5. The height stays.
    for (Vec3* end : {&last.start, &last.end})
        end->x = glm::mix(middle.x, end->x, factor), end->z = glm::mix(middle.y, end->z, factor);
    UpdateMarker(last);
    SpecifySizeController::SaveStartEndPoints(last.start, last.end);
}

// ---- What is drawn ---------------------------------------------------------------------------------------------

std::optional<Vec3> MeasuringModeController::PointAt(Vec2 pixels) {
    const BasePlainController* plain = EditingContext::CurrentPlain();
    if (!plain || !Camera::Main()) return {};
    return plain->ProjectToSurface(Camera::Main()->ScreenToWorld({pixels, 1}));
}

void MeasuringModeController::LateStep() {
    if (!target_) return;
    const auto point = PointAt(Camera::ScreenSize() / 2.f);
    // When nothing lies under the target, the last point is kept. When the point is the same as
    // before, the search through the walls is spared.
    if (point && std::exchange(point_, point) != point) {
        if (isActive_ == true) {
            Segment& segment = segments_.back();
            segment.end = *point;
            if (EditorHelper::IsFloor2D()) segment.start.y = point->y;  // it may have begun on another storey
            UpdateMarker(segment);
        }
        ShowDistanceMarkers(*point);
    }
    // Also while the point rests: a zoom around the target moves the texts on the screen without
    // moving the point.
    KeepTextsApart();
}

void MeasuringModeController::CreateMarker(Vec3 start, Vec3 end) {
    DimensionMarker* marker = DimensionMarker::Create(Owner(), DimensionMarker::Size, Layers::SizeMarkersNew);
    if (marker) {
        marker->Owner().SetName(Concat("Marker", segments_.size()));
        // The marker's own lines are made invisible, since the tape from the template stands in
        // their place, first among the marker's children.
        marker->ChangeLinesColor(Color(0, 0, 0, 0));
        if (const auto tape = Templates::Instantiate("Marker/MeasuringMarker", &marker->Owner()))
            tape->SetLayer(Layers::SizeMarkersNew, true), tape->SetSiblingIndex(0);
    }
    // The segment is kept even if no marker could be made: the length is measured from its ends,
    // and isActive_ relies on it.
    segments_.push_back({start, end, marker});
    UpdateMarker(segments_.back());
}

void MeasuringModeController::UpdateMarker(const Segment& segment) const {
    if (!segment.marker) return;
    // Without a length there is no direction to lay the marker along, so it stays hidden until its
    // ends differ.
    segment.marker->Owner().SetActive(glm::distance(segment.start, segment.end) >= kNoLength);
    Place(*segment.marker, segment.start, segment.end);
}

void MeasuringModeController::DropSegments(size_t toKeep) {
    // Goes from the newest to the oldest, and destroys a marker while its segment still refers to
    // it.
    for (; segments_.size() > toKeep; segments_.pop_back())
        if (segments_.back().marker) segments_.back().marker->Owner().Destroy();
}

void MeasuringModeController::ShowDistanceMarkers(Vec3 point) {
    const Ref<Room> around =
        EditorHelper::IsFloor2D() ? BaseEditorView::ViewLevel()->Plan().RoomAt({point.x, point.z}) : nullptr;
    const auto* room = AbstractController::For<AbstractRoomController>(around.Get());
    for (size_t i = 0; i < distances_.size(); i++) {
        const auto distance = room ? DistanceToWall(*room, point, kDirections[i]) : std::nullopt;
        // An empty optional is less than any number, so a side without a wall is hidden as well,
        // and the distance is read below only when there is one.
        const bool isShown = distance > kShortestShown;
        // Made when it is first needed, and afterwards only switched on and off.
        auto& marker = distances_[i];
        if (!marker && isShown)
            marker = DimensionMarker::Create(Owner(), DimensionMarker::Distance, Layers::SizeMarkersNew);
        if (marker) marker->Owner().SetActive(isShown);
        if (marker && isShown) Place(*marker, point, point + kDirections[i] * *distance);
    }
}

// The newest segment's comes first. A picture without a scale has no lengths yet.
void MeasuringModeController::KeepTextsApart() const {
    const bool hasScale = !EditorHelper::IsOpeningBlueprint();
    std::vector<Rect> taken;
    // Who comes first keeps the place. A hidden text takes none: if the second gives way to the
    // first, a third that overlaps only the second is still shown.
    const auto show = [&](DimensionMarker* marker) {
        if (!marker || !marker->IsActive()) return;
        const Rect text = marker->TextOnScreen();
        const bool isSeen =
            hasScale && std::ranges::none_of(taken, [&](const Rect& each) { return each.Overlaps(text); });
        marker->ShowText(isSeen);
        if (isSeen) taken.push_back(text);
    };
    for (auto each = segments_.rbegin(); each != segments_.rend(); ++each) show(each->marker.Get());
    for (const auto& each : distances_) show(each.Get());
}

// ---- Hints -----------------------------------------------------------------------------------------------------

Ref<SceneObject> MeasuringModeController::CreateHintsInstance(const std::string& text) {
    const auto hint = Templates::Instantiate("Hints/MeasureModeHints", &Canvas::BackgroundLayer().Owner());
    if (!hint) return nullptr;
    // With a top bar of 50 units the hint hangs 60 below the edge, or 120 where the button for the
    // levels is shown as well.
    const float top = float(GuiUtils::TopMenuHeight() + 10) + (Make<Levels>()->Visible() ? kLevelsButton : 0);
    Rectangle::Of(hint.Get())->SetAnchoredPosition({0, -top});
    SetHintText(hint.Get(), text);
    return hint;
}

void MeasuringModeController::SetHintText(SceneObject* hint, const std::string& text) {
    if (!hint || text.empty()) return;
    Label& label = *hint->GetBelow<Label>();
    label.SetText(text);
    // The smallest of three widths: a label of 300 units gives 334, one of 600 is held at 520, and
    // on a screen of 400 units at 368.
    Rectangle::Of(hint)->SetWidth(std::min({label.PreferredWidth() + 34, kHintWidth, GuiUtils::ScreenSize().x - 32}));
}

void MeasuringModeController::HideShowHints(bool show) {
    if (Instance() && Instance()->hints_) Instance()->hints_->SetActive(show);
}

void MeasuringModeController::UpdateHints() {
    if (!hints_) return;
    // Once a segment is frozen the person knows how it goes, and the advice ends. While one is
    // open the hint names the button that freezes it; before that, how to begin.
    if (isActive_ == false) return hints_->Destroy();
    if (isActive_) EditorHelper::Session()->measuringModeHintShowed = true;
    SetHintText(hints_.Get(), isActive_ ? I18n::Translate("#MeasuringModeDoneHint", {I18n::Translate("Done")})
                              : EditorHelper::IsOpeningBlueprint()
                                  ? I18n::Translate("#MeasuringBlueprintStartHint")
                                  : I18n::Translate("#MeasuringModeStartHint", {I18n::Translate("#AddStartingPoint")}));
}

}  // namespace app
