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

namespace app {

namespace {

void EnableEditing(bool enable) {
    if (!ProjectController::Instance()) return;
    EditorHelper::Selection()->Set(nullptr);
    EditorHelper::SetEditRoomMode(enable);
    EditRoomModeSwitch::Switched.Raise();
}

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

void SwitchMeasuring(bool on) {
    if (!EditorHelper::Session()) return;
    Dialog::HideAllPopups();
    EditorHelper::SetIsMeasuringMode(on);
    AppScreen::ShowTitle(on ? "Measurements" : "");
}

Ref<Command> LeaveMeasuringCommand() {
    if (EditorHelper::fromChangeBlueprint) return Make<CancelAddBlueprint>();
    if (EditorHelper::openBlueprint) return Make<NavigateBackFromBlueprint>();
    return Make<MeasuringModeState>(false);
}

bool BlueprintMeasuringModeState::Visible() const {
    return MeasuringModeState::Visible() && !EditorHelper::DrawWallsMode() && EditorHelper::EditRoomMode() &&
           SpecifySizeController::HasSavedStartEndPoints();
}

void BlueprintMeasuringModeState::Click() {
    if (!ViewedBlueprint()) return;
    Dialog::HideAllPopups();
    ViewedBlueprint()->SetVisible(true);
    EditorHelper::specifyBlueprintSize = true;
    EditorHelper::SetIsMeasuringMode(true);
}

bool MeasuringModeSwitch::Visible() const {
    if (!Command::Visible() || EditorHelper::specifyBlueprintSize || !EditorHelper::IsMeasuringMode()) return false;
    const auto now = MeasuringModeController::IsActive();
    if (!isActive_) return now && EditorHelper::blueprintSizeChoosed;
    return (now == true) != *isActive_ && !EditorHelper::blueprintSizeChoosed;
}

std::string MeasuringModeSwitch::Caption() const {
    if (!isActive_) return EditorHelper::openBlueprint ? "" : "Clear";
    return *isActive_ ? "#AddStartingPoint" : "Done";
}

void MeasuringModeSwitch::Click() {
    if (!isActive_) EditorHelper::blueprintSizeChoosed = false;
    MeasuringModeController::SetIsActive(isActive_);
}

bool MeasureUndo::Visible() const {
    return Command::Visible() && EditorHelper::IsMeasuringMode() && !EditorHelper::openBlueprint &&
           !EditorHelper::specifyBlueprintSize;
}
bool MeasureUndo::Enabled() const { return Command::Enabled() && Visible() && MeasuringModeController::HasSegment(); }
void MeasureUndo::Click() { MeasuringModeController::RemoveLastSegment(); }

// ---- The picture's scale ---------------------------------------------------------------------------------------

bool FromMeasureToEditRoom::Visible() const {
    return Command::Visible() && EditorHelper::IsMeasuringMode() && EditorHelper::blueprintSizeChoosed;
}

void EditRoomsOverBlueprint() {
    if (!ProjectController::Instance()) return;
    SwitchMeasuring(false);
    SwitchRoomEditing(true);
    EditorHelper::openBlueprint = EditorHelper::blueprintSizeChoosed = false;
    if (std::exchange(EditorHelper::fromChangeBlueprint, false)) {
        EditorHelper::UpdateRoomSizeMarkers();
    } else {
        ProjectController::Instance()->SetIsModified(false);
        EditorHelper::SetDrawWallsMode(true);
    }
    FromMeasureToEditRoom::Clicked.Raise();
}

bool SpecifySizeDone::Visible() const {
    return Command::Visible() && EditorHelper::specifyBlueprintSize && EditorHelper::IsMeasuringMode();
}

void SpecifySizeDone::Click() {
    const SpecifySizeController* tool = SpecifySizeController::Instance();
    if (!tool || tool->GetDistance() < ChangeDimensionBase::kSame) return;
    const auto end = [] {
        EditorHelper::blueprintSizeChoosed = false;
        EditorHelper::SetIsMeasuringMode(false);
    };
    AskForBlueprintSize(Make<ChangeBlueprintDimension>(tool->GetDistance(), end, "Please select"), nullptr);
}

// ---- Editing rooms ---------------------------------------------------------------------------------------------

bool EditRoomModeVisibility::Visible() const {
    return Command::Visible() && EditorHelper::Is2D() && EditorHelper::EditRoomMode() == visible_;
}

void EditRoomModeSwitch::Init() {
    if (enable_) return;
    ProjectController::SelectionChanged.Subscribe(*this, [this](const SelectionChange& change) {
        if (IsDisposed() || !change.clicked.As<Floor>() || !EditorHelper::EditRoomModeStrict() ||
            EditorHelper::DrawWallsMode())
            return;
        const auto floor = EditorHelper::Selection()->ActiveController().As<FloorController>();
        if (BaseEditorView::ViewRoom()->IsLevel() || (floor && floor->ParentRoom()->IsLevel())) Click();
    });
}

bool EditRoomModeSwitch::Visible() const {
    return EditRoomModeVisibility::Visible() && !EditorHelper::EditRoomModeMixed() && EditorHelper::IsFloor2D();
}

void SwitchRoomEditing(bool on) {
    if (on) {
        EditorHelper::editRoomModeBackTo3D = EditorHelper::Is3D();
        if (EditorHelper::Is3D()) ShowPlan();
    } else {
        EditorHelper::SetDrawWallsMode(false);
        if (std::exchange(EditorHelper::editRoomModeBackTo3D, false)) Show3D();
    }
    Dialog::HideAllPopups();
    const auto enterRoom = Make<EnterRoom>();
    if (on && EditorHelper::IsFloor2D() && enterRoom->Visible()) {
        enterRoom->Click();
        StartRoutine(*App::CurrentScreen(), EditWhenCameraRests());
    } else {
        EnableEditing(on);
    }
    enterRoom->Dispose();
}

}  // namespace app
