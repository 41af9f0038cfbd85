/*
 * Steers the first run from its start to the first room. Begin chooses slides or questions by the
 * configured mode, and their screens end in NavigateOnboardingComplete. That marks the run as seen
 * and, under cover of the change to the home page, starts the last steps: push permission, signing
 * in, and a project of the answered room type. The answers travel through the settings, and
 * isUserFirstRun, which Begin sets, decides whether the last steps and AskForStyle do anything.
 */
#include "app/onboarding/welcome/Welcome.h"

#include "app/gallery/filters/RoomBuilderState.h"
#include "app/gallery/filters/RoomStylesList.h"
#include "app/home/ProjectCommands.h"
#include "app/onboarding/welcome/OnboardingController.h"
#include "app/server/account/SignInDialogController.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/FirstSteps.h"
#include "app/shell/Screens.h"
#include "app/social/notifications/NotificationController.h"
#include "document/core/AppAnalytics.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Device.h"
#include "document/core/RunAsync.h"
#include "document/core/Settings.h"
#include "engine/base/Clock.h"

namespace app {

namespace {

// When the screen that is coming has started, and is still covered.
Routine BeforeNextScreenShows(void (*action)()) {
    // Weak, because this screen may go away during the wait. A missing current screen counts as
    // not there yet, and the wait also ends when the navigation does.
    const WeakRef<AppScreen> left = App::CurrentScreen();
    while (App::IsNavigating() && (!App::CurrentScreen() || App::CurrentScreen() == left.Get())) co_await EndOfFrame();
    // One frame more, so the action doesn't run in the frame in which the change is noticed.
    co_await EndOfFrame();
    action();
}

}  // namespace

bool Welcome::Begin() {
    if (Settings::OnboardingIsShowed()) return false;
    Settings::SetStartedUsing(Clock::LocalNow());
    FirstSteps::isUserFirstRun = true;
    const OnboardingInfo& data = OnboardingController::OnboardingData();
    // Without slides the run is completed at once, and the questions are left out too, whatever
    // the mode.
    if (!data.slidesEnabled) {
        AppAnalytics::LogEvent("Onboarding", "WithoutSlides");
        NavigateOnboardingComplete();
        return true;
    }
    // Below 1 there are slides only, at 1 questions only, above 1 slides and then questions.
    const int mode = data.preferences;
    AppAnalytics::LogEvent("Onboarding", "OnboardingId", std::to_string(mode));
    AppAnalytics::LogEvent("Onboarding", mode == 1  ? "WithPreferencesOnly"
                                         : mode < 1 ? "WithSlides"
                                                    : "WithOldSlidesAndPreferences");
    App::Navigate(Concat("/", mode == 1 ? Screens::OnboardingPref : Screens::Onboarding));
    return true;
}

void Welcome::NavigateOnboardingComplete() {
    // A second press during the change is dropped, so the run can't be completed twice.
    if (App::IsNavigating()) return;
    App::Navigate(App::HomePage);
    // Tested after the navigation: a later call still leads home, but doesn't repeat the steps of
    // the first run.
    if (Settings::OnboardingIsShowed()) return;
    Settings::OnboardingIsShowed.Set(true);
    if (FirstSteps::isUserFirstRun) StartRoutine(RoutineHost(), BeforeNextScreenShows(OnOnboardingComplete));
}

void Welcome::OnOnboardingComplete() {
    if (!Device::IsDesktop()) NotificationController::RequestPushPermissions();
    // This app ends here, with neither the sign-in dialog nor a first room.
    if (Settings::App() == Settings::AppType::Kitchen) return;
    if (AppSettingsController::AppSettingsData().disableSignInDialogOnStart)
        return App::CheckIsReadyForNavigate(CreateNewRoomByOnboardingPreferences);
    AppAnalytics::LogEvent("Default", "SignInDialog", "Show");
    // The room waits for the dialog's callback and then takes the same way as without the dialog.
    SignInDialogController::Create(nullptr, "", [] {
        AppAnalytics::LogEvent("Default", "SignInDialog", "Hide");
        App::CheckIsReadyForNavigate(CreateNewRoomByOnboardingPreferences);
    });
}

void Welcome::CreateNewRoomByOnboardingPreferences() {
    // Below 1 no questions were asked, so there is no answer to act on.
    if (OnboardingController::OnboardingPreferences() < 1) return;
    const auto& types = RoomBuilderStorage::RoomTypesInfo();
    // The answer was stored as a translation key. One that is missing or matches no type creates
    // no project.
    const auto chosen =
        std::ranges::find(types, Settings::GetString("OnboardingWhichRoom"), &RoomTypeInfo::translationKey);
    if (chosen != types.end()) Make<NavigateCreateProject>(chosen->type)->Click();
}

bool Welcome::AskForStyle() {
    if (!FirstSteps::isUserFirstRun) return false;
    RoomBuilderState& room = RoomBuilderState::Current();
    // The size is used up here, so it shapes only one room. It is applied even when the style
    // isn't asked and the result is false. Any answer but small and large counts as medium.
    if (const std::string answer = Settings::GetString("OnboardingRoomSize"); !answer.empty()) {
        room.SetRoomSizeFilter(answer == "#SizeSmall" ? "small" : answer == "#SizeLarge" ? "large" : "medium");
        Settings::ResetSetting("OnboardingRoomSize");
    }
    const std::string type = room.RoomTypeFilter();
    // Asks only when the setting is on, the type has styles to offer and none has been chosen yet.
    if (!AppSettingsController::AppSettingsData().roomStylesType || !RoomStylesList::IsAvailableType(type) ||
        !room.Filter().Styles().empty())
        return false;
    App::Navigate(App::AddParametersString(Screens::Home, {{"ScreenView", "RoomStylesView"}, {"roomType", type}}));
    return true;
}

}  // namespace app
