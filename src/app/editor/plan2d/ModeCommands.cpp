/*
 * Carries out the commands that begin and end measuring and the editing of rooms. A button
 * compares the present mode with the one it leads to, so that of a pair only the one that changes
 * something is shown. Measuring goes through SwitchMeasuring and editing through
 * SwitchRoomEditing, which both close popups on the way; the tape's own buttons pass their clicks
 * on to the measuring tool. Editing may begin some frames after the click, when the camera first
 * has to reach a room.
 */
#include "app/editor/plan2d/ModeCommands.h"

#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/plan2d/BlueprintCommands.h"
#include "app/editor/plan2d/SpecifySizeController.h"
#include "app/editor/plan2d/ViewSwitchCommands.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/ui/popups/Dialog.h"
#include "engine/input/Input.h"

namespace app {

namespace {

void EnableEditing(bool enable) {
    if (!ProjectController::Instance()) return;
    // The selection is given up before the mode changes, and the event is raised last, so that its
    // listeners already find the new mode.
    EditorHelper::Selection()->Set(nullptr);
    EditorHelper::SetEditRoomMode(enable);
    EditRoomModeSwitch::Switched.Raise();
}

// The view is asked for anew after each frame, as it may have been left while the camera was on
// its way. Then editing doesn't begin.
Routine EditWhenCameraRests() {
    while (BaseEditorView::Current() && BaseEditorView::Current()->isAnimationInProgress) co_await NextFrame();
    if (BaseEditorView::Current()) EnableEditing(true);
}

}  // namespace

// ---- Measuring -------------------------------------------------------------------------------------------------

bool MeasuringModeState::Visible() const {
    return Command::Visible() && EditorHelper::Session() && EditorHelper::Is2D() &&
           EditorHelper::IsMeasuringMode() != state_;
}

void MeasuringModeState::Click() {
    Input::SkipSecondPress();  // the way out of the editor has the same place
    SwitchMeasuring(state_);
}

void SwitchMeasuring(bool on) {
    if (!EditorHelper::Session()) return;
    Dialog::HideAllPopups();
    EditorHelper::SetIsMeasuringMode(on);
    AppScreen::ShowTitle(on ? "Measurements" : "");
}

// The first case that applies decides: a picture that is being changed, then one that is being
// opened, and otherwise plain measuring, which is simply switched off.
Ref<Command> LeaveMeasuringCommand() {
    if (EditorHelper::blueprintStep == EditorHelper::BlueprintStep::Changing) return Make<CancelAddBlueprint>();
    if (EditorHelper::IsOpeningBlueprint()) return Make<NavigateBackFromBlueprint>();
    return Make<MeasuringModeState>(false);
}

bool BlueprintMeasuringModeState::Visible() const {
    return MeasuringModeState::Visible() && EditorHelper::IsFloor2D() && ViewedBlueprint();
}

void BlueprintMeasuringModeState::Click() { RescaleBlueprint(); }

bool MeasuringModeSwitch::Visible() const {
    // IsActive has three answers, and comparing with true puts idle and frozen together: in both,
    // the button that begins a segment is shown. Only an open segment that has a length brings up
    // the other one.
    return Command::Visible() && !EditorHelper::IsRescalingBlueprint() && EditorHelper::IsMeasuringMode() &&
           (MeasuringModeController::IsActive() == true) != isActive_;
}

void MeasuringModeSwitch::Click() { MeasuringModeController::SetIsActive(isActive_); }

bool MeasureUndo::Visible() const {
    return Command::Visible() && EditorHelper::IsMeasuringMode() &&
           EditorHelper::blueprintStep == EditorHelper::BlueprintStep::None;
}
bool MeasureUndo::Enabled() const { return Command::Enabled() && Visible() && MeasuringModeController::HasSegment(); }
void MeasureUndo::Click() { MeasuringModeController::RemoveLastSegment(); }

// ---- The picture's scale ---------------------------------------------------------------------------------------

bool SpecifySizeDone::Visible() const {
    return Command::Visible() && EditorHelper::IsRescalingBlueprint() && EditorHelper::IsMeasuringMode();
}

void SpecifySizeDone::Click() {
    const SpecifySizeController* tool = SpecifySizeController::Instance();
    // A segment too short to tell from none is ignored, and the mode goes on.
    if (!tool || tool->GetDistance() < ChangeDimensionBase::kSame) return;
    // Measuring isn't ended here but by this function, which is handed over with the command.
    const auto end = [] { EditorHelper::SetIsMeasuringMode(false); };
    AskForBlueprintSize(Make<ChangeBlueprintDimension>(tool->GetDistance(), end, "Please select"), nullptr);
}

// ---- Editing rooms ---------------------------------------------------------------------------------------------

bool EditRoomModeVisibility::Visible() const {
    return Command::Visible() && EditorHelper::Is2D() && EditorHelper::EditRoomMode() == visible_;
}

void EditRoomModeSwitch::Init() {
    // Only the button that ends the editing listens to the selection.
    if (enable_) return;
    ProjectController::SelectionChanged.Subscribe(*this, [this](const SelectionChange& change) {
        if (IsDisposed() || !change.clicked.As<Floor>() || !EditorHelper::EditRoomModeStrict() ||
            EditorHelper::DrawWallsMode())
            return;
        const auto floor = EditorHelper::Selection()->ActiveController().As<FloorController>();
        // While the whole level is viewed, the floor of a room ends the editing too. In a single
        // room only the level's own floor does, so that tapping the room's floor keeps the mode.
        if (BaseEditorView::ViewRoom()->IsLevel() || (floor && floor->ParentRoom()->IsLevel()))
            SwitchRoomEditing(false);
    });
}

bool EditRoomModeSwitch::Visible() const {
    return EditRoomModeVisibility::Visible() && !EditorHelper::EditRoomModeMixed() && EditorHelper::IsFloor2D();
}

void EditRoomModeSwitch::Click() {
    Input::SkipSecondPress();  // the way out of the editor has the same place
    SwitchRoomEditing(enable_);
}

void SwitchRoomEditing(bool on) {
    if (on) {
        // Must be noted before ShowPlan, after which the editor is no longer in 3D.
        EditorHelper::editRoomModeBackTo3D = EditorHelper::Is3D();
        if (EditorHelper::Is3D()) ShowPlan();
    } else {
        EditorHelper::SetDrawWallsMode(false);
        // The note is cleared as it is read, so the way back to 3D is taken once.
        if (std::exchange(*EditorHelper::editRoomModeBackTo3D, false)) Show3D();
    }
    Dialog::HideAllPopups();
    const auto enterRoom = Make<EnterRoom>();
    // Entering a room sets the camera in motion, so the mode waits until it rests. Where there is
    // no room to enter, it changes at once.
    if (on && EditorHelper::IsFloor2D() && enterRoom->Visible()) {
        enterRoom->Click();
        StartRoutine(*App::CurrentScreen(), EditWhenCameraRests());
    } else {
        EnableEditing(on);
    }
    enterRoom->Dispose();
}

}  // namespace app
