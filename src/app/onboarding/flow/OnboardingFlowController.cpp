/*
 * Builds hint scripts from the state of project, session and settings, and hands them to two
 * runners. Normal plays what the view, the room and photos call for; Asap plays balloons in sheets
 * and menus. The functions that show or start a hint only queue it, and it appears when a later
 * Update reaches it. Queuing with Run ends the item at hand of that runner, which is why some
 * functions first look whether one is playing.
 */
#include "app/onboarding/flow/OnboardingFlowController.h"

#include "app/editor/catalog_ui/FurnitureCatalogPopup.h"
#include "app/editor/context_menu/ContextToolbar.h"
#include "app/editor/furniture_edit/ItemCommands.h"
#include "app/editor/views3d/RenderCommands.h"
#include "app/onboarding/flow/TutorialActions.h"
#include "app/onboarding/hints/BlueCircleHints.h"
#include "app/onboarding/hints/EditorBalloons.h"
#include "app/state/EditorHelper.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/AppSettingsController.h"
#include "document/model/RoomTypes.h"

namespace app {

namespace {

using Scripts = TutorialActions;

// Takes an lvalue because Add returns a reference, even on a temporary, which lives until the call
// is over. The script is moved from and is of no use to the caller afterwards.
void Run(HintScript& script) { OnboardingFlowController::Normal().Run(std::move(script)); }

void ShowCatalogHint(const Setting<bool>& showed) {
    // The popup is tested first, so a closed catalog never reaches the test that lets the hint
    // come once.
    if (!PopupsManager::IsShown<FurnitureCatalogPopup>() || !Scripts::IsFirstTime(showed)) return;
    OnboardingFlowController::Asap().Run(std::move(HintScript().Add(Scripts::CanAddFurnitureInCatalog())));
}

// The plan's menus aren't there any more when the plan is left, so nothing waits for that.
void ShowSurfaceHint(const char* text, Vec2 pixels) {
    // Run would end the item at hand, so a hint that is already playing keeps its place and this
    // one is dropped.
    if (OnboardingFlowController::Normal().ActiveItem() || EditorHelper::Is2D()) return;
    Run(HintScript().Add(Make<WallFloorBalloonHint>(text, pixels)));
}

void AddRoomEditingHints(HintScript& script, const Project& project) {
    if (!Settings::MoveWallHintShowed()) script.Add(Scripts::CanMoveWall());
    if (!Settings::DrawWallsHintShowed() && project.roomType == RoomTypes::FloorPlan)
        script.Add(Make<DrawWallsBalloonHint>());
    // Editing in the strict sense gets no size hint, and returns before the test for the first
    // time is made.
    if (EditorHelper::EditRoomModeStrict() || !Scripts::IsFirstTime(Settings::EditRoomSizeTutorialShowed)) return;
    // With true, the wait lasts until a finger is lifted, even when none is down at its start.
    script.Add(Scripts::WaitLong(3)).Add(Make<WaitTouchEndedFlowItem>(true)).Add(Scripts::EditRoomSizeHint(true));
}

void Add3DHints(HintScript& script) {
    script.Add(Scripts::EditRoomSizeOnlineProjectHint());
    // The first time brings the size hint without the others; joystick, room question and rating
    // come from the next call on. The setting is shared with AddRoomEditingHints, so the plan and
    // 3D don't both count as first.
    if (Scripts::IsFirstTime(Settings::EditRoomSizeTutorialShowed)) script.Add(Scripts::EditRoomSizeHint(false));
    else script.Add(Scripts::AddJoystick3DHint()).Add(Scripts::Room3DTutorialHint()).Add(Scripts::AddRateHint());
}

}  // namespace

// ---- Playing -----------------------------------------------------------------------------------------------------

HintRunner& OnboardingFlowController::Normal() {
    static auto* runner = new HintRunner();
    return *runner;
}

HintRunner& OnboardingFlowController::Asap() {
    static auto* runner = new HintRunner();
    return *runner;
}

Ref<BaseOnboardingFlowItem> OnboardingFlowController::CurrentActiveItem() {
    // When both runners play, the item of the sheet or menu is the current one.
    return Asap().ActiveItem() ? Asap().ActiveItem() : Normal().ActiveItem();
}

void OnboardingFlowController::Update() { Normal().Update(), Asap().Update(); }

void OnboardingFlowController::GuiRepaint() {
    // The list holds copies of the references, so an item stays alive even if its repaint makes a
    // runner drop it.
    for (const auto& item : {Asap().ActiveItem(), Normal().ActiveItem()})
        if (item) item->GuiRepaint();
}

void OnboardingFlowController::Stop() { Normal().Stop(), Asap().Stop(); }
void OnboardingFlowController::Clear() { Normal().Clear(), Asap().Clear(); }

// ---- In the editor -----------------------------------------------------------------------------------------------

void OnboardingFlowController::ShowNextEditorHints() {
    const Ref<Project> project = EditorHelper::OpenProject();
    if (!project || !EditorHelper::IsNewProject() || EditorHelper::IsVisitRoomMode()) return;
    // With this setting, a new online project gets hints only if its room is a kitchen.
    if (AppSettingsController::AppSettingsData().doNotStartWizardOnFloorplan && EditorHelper::IsNewOnlineProject() &&
        project->roomType != RoomTypes::Kitchen)
        return;
    // Nothing is remembered for later here; the end of loading has to bring another call.
    if (!EditorHelper::Session()->allFurnitureDownloaded) return;

    HintScript script;
    if (EditorHelper::Is3D()) {
        Add3DHints(script);
    } else if (!EditorHelper::HasRooms()) {
        // Without rooms there is nothing to resize, so drawing walls is the only hint for an empty
        // plan.
        if (!Settings::DrawWallsHintShowed()) script.Add(Make<DrawWallsBalloonHint>());
    } else if (EditorHelper::EditRoomMode()) {
        AddRoomEditingHints(script, *project);
    } else if (EditorHelper::IsFloor2D() && !Settings::EditRoomModeHintShowed()) {
        script.Add(Scripts::AddEditRoomModeHint());
    }
    // The pause is put in front only after the test, or the script would never be empty and Run
    // would end the item at hand for nothing. [DrawWalls] becomes [WaitMedium, DrawWalls].
    if (!script.actions.empty()) Run(script.Add(Scripts::WaitMedium(), true));
}

void OnboardingFlowController::ShowRoom3DHint(bool wait) {
    if (!EditorHelper::Is3D()) return;
    HintScript script;
    // The finger is waited for last, so a touch that closes the popup is over too. With false, it
    // doesn't hold up when no finger is down.
    if (wait) script.Add(Scripts::WaitMedium()).Add(Make<WaitPopupClosed>()).Add(Make<WaitTouchEndedFlowItem>(false));
    Run(script.Add(Scripts::Room3DTutorialHint()));
}

void OnboardingFlowController::ShowCongratsAfterWizard() {
    HintScript script;
    // The congratulations belong to 3D, but the hint about furniture is queued in every view.
    if (EditorHelper::Is3D()) script.Add(Scripts::ShowCongratsAfterWizardFinished());
    Run(script.Add(Scripts::AddFurnitureHint(false, true)));
}

void OnboardingFlowController::ShowWallHint(Vec2 pixels) { ShowSurfaceHint("#EditWallHint", pixels); }
void OnboardingFlowController::ShowFloorHint(Vec2 pixels) { ShowSurfaceHint("#EditFloorHint", pixels); }

// ---- In sheets and menus -----------------------------------------------------------------------------------------

void OnboardingFlowController::StartFurnitureAddInCatalog() {
    ShowCatalogHint(Settings::FurnitureAddInCatalogTutorialShowed);
}

void OnboardingFlowController::StartFurnitureAddPanelInCatalog() {
    ShowCatalogHint(Settings::FurnitureAddPanelInCatalogTutorialShowed);
}

void OnboardingFlowController::ShowCloneHint(const Ref<Furniture>& furniture) {
    const auto* variation = furniture ? furniture->Info() : nullptr;
    // The menu is tested here because its button is asked for below. These tests come before
    // IsFirstTime, so another kind of furniture doesn't use up the hint.
    if (!variation || !variation->item || !variation->item->IsNightstand() || !ContextToolbar::Menu()) return;
    if (!Scripts::IsFirstTime(Settings::CopyNightstandHintShowed)) return;
    ContextToolbar::Show();
    ShowToolbarButtonBalloonHint("#CloneNightstandHint", ContextToolbar::Menu()->GetButton<CloneFurniture>(),
                                 BalloonSide::Left, 6);  // away from the ring
}

void OnboardingFlowController::ShowToolbarButtonBalloonHint(std::string text, Ref<ToolbarButton> button,
                                                            BalloonSide side, int closeTimeoutInSeconds) {
    HintScript script;
    script.Add(Scripts::WaitShort());
    script.Add(Make<ToolbarButtonBalloonHint>(std::move(text), std::move(button), side, closeTimeoutInSeconds));
    // Ends a balloon that Asap is playing, but leaves the item of Normal alone.
    Asap().Run(std::move(script));
}

// ---- Photos ------------------------------------------------------------------------------------------------------

void OnboardingFlowController::ShowPhotoJoystickHint() {
    // Hints queued for the editor make way for the photo. A sequence already begun survives Stop,
    // and its remaining items come before this script.
    Stop();
    HintScript script;
    if (Scripts::IsFirstTime(Settings::JoystickHintHintShowed))
        script.Add(Make<WaitExitCameraViewFlowItem>()).Add(Scripts::AddCameraHints());
    Run(script.Add(Scripts::WaitShort()).Add(Make<EditMakePhotoBlueHintFlowItem>()));
}

void OnboardingFlowController::ShowMakePhotoHintWhenFurnitureAdded() {
    const SessionInfo* session = EditorHelper::Session();
    // Called at every step, so the plain tests stand first and IsFurnished is asked last.
    if (!session || Normal().ActiveItem() || Settings::MakePhotoHintShowed()) return;
    if (!Settings::AddFurnitureHintShowed() || session->needShowAddFurnitureHint) return;
    if (!EditorHelper::Is3D() || EditorHelper::RenderMode() || EditorHelper::SimplifiedUI()) return;
    // Two pieces added in this session are too few, three are enough. The count in the settings
    // must be above its limit; being equal to it doesn't do.
    if (session->addedFurnitureCount < 3 ||
        Settings::AddedFurnitureCount() <= RenderModeState::FurnitureAddedRichedToShowRenderHint() ||
        !Scripts::IsFurnished())
        return;
    // Marked before queuing, because Run leaves the runner without an active item until its next
    // Update, and the test above wouldn't stop a second call until then.
    Settings::MakePhotoHintShowed.Set(true);
    // Each wait is passed once and not asked again, so the long pause at the end doesn't start
    // over when a new popup opens.
    Run(HintScript()
            .Add(Scripts::WaitMedium())
            .Add(Make<WaitExitCameraViewFlowItem>())
            .Add(Make<WaitPopupClosed>())
            .Add(Make<WaitTouchEndedFlowItem>(true))
            .Add(Scripts::WaitLong())
            .Add(Make<EditMakePhotoBlueCircleHintFlowItem>()));
}

void OnboardingFlowController::ShowFindIdeasHint() { Run(HintScript().Add(Scripts::FindIdeasHint())); }

}  // namespace app
