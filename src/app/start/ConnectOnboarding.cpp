/*
 * Registers the onboarding screens and answers, through hooks, what the shell and the editor ask
 * about the current hint. The questions about a hint look at the flow's active item at the time of
 * asking. Restarting the room wizard first settles on one room, then rebuilds the tutorial items
 * and starts the current hint.
 */
#include <algorithm>

#include "app/editor/input/HitTest.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/onboarding/HintTriggers.h"
#include "app/onboarding/flow/OnboardingFlowController.h"
#include "app/onboarding/flow/TutorialActions.h"
#include "app/onboarding/hints/CatalogPromptHints.h"
#include "app/onboarding/hints/ChatPrompt.h"
#include "app/onboarding/hints/Highlights.h"
#include "app/onboarding/video/VideoTutorials.h"
#include "app/onboarding/welcome/OnboardingScreens.h"
#include "app/onboarding/welcome/RoomStylesView.h"
#include "app/onboarding/welcome/Welcome.h"
#include "app/shell/App.h"
#include "app/shell/FirstSteps.h"
#include "app/shell/Main.h"
#include "app/start/Connect.h"
#include "app/state/EditorHelper.h"
#include "engine/base/Frame.h"

namespace app {

namespace {

// Empty when the active item is of another type, so callers test the result before using it.
template <class Hint>
Ref<Hint> Current() {
    return OnboardingFlowController::CurrentActiveItem().As<Hint>();
}

// The questions are about one room: where all are seen, about the largest.
void GoToARoom() {
    const AbstractRoomController* viewed = BaseEditorView::ViewRoom();
    if (!viewed || !viewed->IsLevel() || !BaseEditorView::Current()) return;
    const auto rooms = BaseEditorView::ViewLevel()->Rooms().All<AbstractRoomController>();
    // Ties go to the first room: with areas 12, 20 and 20 the second room is chosen. A level
    // without rooms gives end(), and the view stays as it is.
    const auto largest = std::ranges::max_element(rooms, {}, &AbstractRoomController::GetArea);
    if (largest != rooms.end()) BaseEditorView::Current()->SetViewRoom(*largest);
}

void RestartRoomWizard() {
    if (!EditorHelper::Session()) return;
    GoToARoom();
    // An earlier choice to skip all hints would otherwise stay set for the restarted wizard.
    EditorHelper::Session()->skipAllHints = false;
    TutorialActions::ClearItems();  // they may be another room's
    TutorialActions::FillTutorialItems(true);
    TutorialActions::StartCurrentHint();
}

}  // namespace

void ConnectOnboarding(bool withFirstSteps) {
    App::RegisterScreen<OnboardingAppScreen>(false);
    App::RegisterScreen<OnboardingPrefAppScreen>(false);
    AppScreen::RegisterView<RoomStylesView>();

    FirstSteps::Welcome.Set(Welcome::Begin);
    FirstSteps::AskForStyle.Set(Welcome::AskForStyle);
    FirstSteps::IsHintShown.Set([] {
        const auto hint = Current<HintBlueCircleFlowItem>();
        return hint && hint->Visible();
    });
    // Being active is enough here, while the hints asked about above and below must also be
    // visible.
    FirstSteps::IsAskingForFinish.Set([] { return bool(Current<MaterialChangePromptHint>()); });
    HitTest::AreWallsMeant.Set([] {
        const auto hint = Current<HighlightPlanWallFlowItem>();
        return hint && hint->Visible();
    });
    FirstSteps::RestartRoomWizard.Set(RestartRoomWizard);
    FirstSteps::HasVideoTutorials.Set(VideoTutorials::AreThere);
    FirstSteps::ShowVideoTutorials.Set([] { VideoTutorials::ShowVideoTutorials(false); });

    Main& main = *Main::Instance();
    App::ScreenChanged.Subscribe(main, TutorialActions::ClearItems);
    Frame::On(Frame::Phase::Late).Subscribe(main, ChatPrompt::OnUpdate);
    // Without first steps the onboarding is marked as shown, and no triggers are added.
    if (!withFirstSteps) Settings::OnboardingIsShowed.Set(true);
    else if (OnboardingController::OnboardingData().tutorialEnabled) main.Owner().Add<HintTriggers>();
}

}  // namespace app
