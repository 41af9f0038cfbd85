/*
 * Builds the onboarding scripts as generators that yield one flow item at a time: mostly waits
 * first, then the hint itself, then often a pause. What a script tests between two yields is
 * judged when the runner comes back for the next item, so a later test sees what the person did
 * meanwhile. Flags in the settings or the session keep many of the hints from coming twice, and
 * they are set before the waits, so a script that is cut short has still used up its turn.
 */
#include "app/onboarding/flow/TutorialActions.h"

#include "app/editor/catalog_ui/FurnitureCatalogPopup.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/views3d/RenderCommands.h"
#include "app/onboarding/flow/OnboardingFlowController.h"
#include "app/onboarding/hints/BlueCircleHints.h"
#include "app/onboarding/hints/CatalogPromptHints.h"
#include "app/onboarding/hints/EditorBalloons.h"
#include "app/onboarding/hints/Highlights.h"
#include "app/onboarding/hints/JoystickHints.h"
#include "app/shell/prompts/RateAppController.h"
#include "app/state/EditorHelper.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/AppSettingsController.h"

namespace app {

// Separate timers of 1500 ms each, so WaitLong(3) is 4.5 seconds in three items; zero yields
// nothing.
Hints TutorialActions::WaitLong(int times) {
    for (int i = 0; i < times; i++) co_yield Make<TimerFlowItem>(LongTimeout);
}

// Call it last in a condition, behind the tests that may still refuse the hint, because asking
// alone uses up the one showing.
bool TutorialActions::IsFirstTime(const Setting<bool>& showed) {
    if (showed()) return false;
    showed.Set(true);
    return true;
}

// Hands on the viewed level without testing it, so callers check first that there is one.
bool TutorialActions::IsFurnished() {
    return ProjectHelper::FurnitureLimitReached(EditorHelper::ViewedLevel().Get(),
                                                RenderModeState::FurnitureAddedRichedToShowRenderHint());
}

// ---- In the plan -------------------------------------------------------------------------------------------------

Hints TutorialActions::CanMoveWall() {
    if (!IsFirstTime(Settings::MoveWallHintShowed)) co_return;
    co_yield WaitShort();
    // Read after the short wait, so it is the mode at that moment that counts. Outside of it no
    // wall is highlighted, though the flag is already set.
    if (EditorHelper::EditRoomMode()) {
        co_yield WaitMedium();
        co_yield Make<WaitPopupClosed>();
        co_yield Make<HighlightPlanWallFlowItem>();
        co_yield WaitShort();
    }
    // Who has gone on to 3D has let go of the wall.
    if (EditorHelper::Is2D()) co_yield Make<WaitTouchEndedFlowItem>(true);
}

Hints TutorialActions::AddEditRoomModeHint() {
    // The plan is tested first: in 3D the flag stays unset and the hint can still come later.
    if (!EditorHelper::Is2D() || !IsFirstTime(Settings::EditRoomModeHintShowed)) co_return;
    co_yield Make<WaitExitCameraViewFlowItem>(true);
    co_yield Make<WaitPopupClosed>();
    co_yield Make<EditRoomModeHint>();
    // A yield hands over a single item, so the items of a nested script have to be passed on one
    // by one.
    for (auto waits = WaitLong(3); waits.Next();) co_yield waits.Value();
}

Hints TutorialActions::EditRoomSizeHint(bool checkShowed) {
    // IsFirstTime stands on the left so that it runs in both cases: a showing with checkShowed
    // false also sets the flag, and a later checked call then stays silent.
    if (!IsFirstTime(Settings::Room2d3dHintShowed) && checkShowed) co_return;
    const bool isPlan = EditorHelper::Is2D();
    co_yield Make<WaitPopupClosed>();
    if (EditorHelper::Is2D() != isPlan) co_return;  // who has gone there meanwhile isn't sent back
    co_yield Make<EditRoomBlueCircleHintFlowItem>();
    co_yield WaitShort();
}

// ---- In 3D -------------------------------------------------------------------------------------------------------

Hints TutorialActions::EditRoomSizeOnlineProjectHint() {
    SessionInfo* session = EditorHelper::Session();
    // The exchange comes last and runs only when nothing before it has refused, so the session is
    // marked just when the hint is really due. This mark lives in the session, not in the
    // settings.
    if (!EditorHelper::Is3D() || !EditorHelper::IsNewOnlineProject() || session->roomShapeChanged ||
        std::exchange(session->changeOnlineProjectShapeHintShowed, true))
        co_return;
    co_yield Make<WaitPopupClosed>();
    // Inside this class the bare name means the method, so the hint's type needs its namespace.
    co_yield Make<app::EditRoomSizeOnlineProjectHint>();
    co_yield WaitShort();
}

Hints TutorialActions::AddJoystick3DHint() {
    if (!EditorHelper::Is3D() || !IsFirstTime(Settings::Joystick3DHintShowed)) co_return;
    co_yield Make<WaitExitCameraViewFlowItem>();
    co_yield Make<WaitPopupClosed>();
    co_yield Make<Joystick3DHint>();
    for (auto waits = WaitLong(3); waits.Next();) co_yield waits.Value();
}

Hints TutorialActions::Room3DTutorialHint() {
    // IsLoaded is tested before the session is read. Questions that are already there are kept, so
    // the script goes on with the selected one.
    if (!EditorHelper::IsLoaded() || EditorHelper::Session()->skipAllHints || Settings::DebugFurnitureMode()) co_return;
    FillTutorialItems();
    co_yield CurrentHint();
}

Hints TutorialActions::ShowCongratsAfterWizardFinished() {
    // False without a viewed level, which also keeps IsFurnished from being asked about none.
    const auto isBare = [] { return EditorHelper::ViewedLevel() && !IsFurnished(); };
    if (AppSettingsController::AppSettingsData().enableLayoutTips) {
        co_yield Make<WaitCustomCondition>(isBare);
        // Other hints have cut the wait short. They come first; the room isn't furnished for that.
        if (isBare()) {
            // A fresh run of the same script is queued and will wait again from the top. This one
            // has to end here, or the congratulations would come now and once more later.
            OnboardingFlowController::Normal().Append(ShowCongratsAfterWizardFinished());
            co_return;
        }
    }
    co_yield Make<WaitExitCameraViewFlowItem>();
    co_yield Make<WaitPopupClosed>();
    co_yield Make<WaitTouchEndedFlowItem>(false);
    NotificationBox::Show("#RoomFurnishedCongrats");
}

Hints TutorialActions::AddFurnitureHint(bool waitForExit2DView, bool force) {
    // With force the session isn't looked at; otherwise it may be missing, and is tested before
    // its flag is read.
    if (!force && !(EditorHelper::Session() && EditorHelper::Session()->needShowAddFurnitureHint)) co_return;
    if (waitForExit2DView) {
        co_yield Make<WaitExitCameraViewFlowItem>();
        co_yield Make<WaitPopupClosed>();
    }
    if (force) co_yield Make<TimerFlowItem>(LongTimeout);
    co_yield Make<EditAddFurnitureHintFlowItem>();
    // The rating script starts only when the item after the furniture hint is asked for, so its
    // conditions, such as the number of added pieces, are judged then.
    for (auto rating = AddRateHint(); rating.Next();) co_yield rating.Value();
}

Hints TutorialActions::AddCameraHints() {
    if (!EditorHelper::Is3D() || !IsFirstTime(Settings::CameraHintShowed)) co_return;
    co_yield Make<WaitExitCameraViewFlowItem>();
    co_yield Make<WaitPopupClosed>();
    co_yield Make<EditCameraDragHintFlowItem>(TwoFingerAction::DragVertically);
    co_yield Make<WaitTouchEndedFlowItem>(true);
}

Hints TutorialActions::AddRateHint() {
    // The count has to exceed 8, so nine added pieces are the least.
    if (!Settings::AddFurnitureHintShowed() || !Settings::MoveWallHintShowed() || !RateAppController::CanAskRate() ||
        Settings::AddedFurnitureCount() <= 8)
        co_return;
    // Six seconds in four timers.
    for (auto waits = WaitLong(4); waits.Next();) co_yield waits.Value();
    const auto ask = [] { RateAppController::ShowReviewNotification("ShowRateHint"); };
    co_yield Make<CommandFlowItem>(Make<CustomActionCommand>(ask, "ShowRateHint"));
}

// ---- Elsewhere ---------------------------------------------------------------------------------------------------

Hints TutorialActions::CanAddFurnitureInCatalog() {
    // No flag is kept here, so the hint can return whenever the script runs with the catalog open.
    if (!PopupsManager::IsShown<FurnitureCatalogPopup>()) co_return;
    co_yield Make<HintCatalogImageFlowItem>("onBoarding/hand_drag.png", Make<WaitTouchBeganFlowItem>());
    co_yield WaitShort();
}

Hints TutorialActions::FindIdeasHint() {
    if (IsFirstTime(Settings::FindIdeasHintShowed)) co_yield Make<app::FindIdeasHint>();
}

}  // namespace app
