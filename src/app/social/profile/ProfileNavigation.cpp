/*
 * Puts a person and the name of a view into navigation parameters and sends the app to its home
 * screen with them. Somebody else without an account is turned away first, and the user's own
 * posts take a path of their own.
 */
#include "app/social/profile/ProfileNavigation.h"

#include "app/server/account/UserProfile.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Screens.h"
#include "engine/base/Log.h"

namespace app {

namespace {

Parameters ViewOf(const char* view, const Ref<UserTopInfo>& user) {
    return std::make_shared<Parameters::element_type>(
        Parameters::element_type{{"ScreenView", std::string(view)}, {"userTopInfo", user}});
}

}  // namespace

void NavigateUserProfile(const Ref<UserTopInfo>& user, const std::string& startTab, bool isRoot) {
    // The user passes even when signed out, as their own profile also shows the drafts.
    if (!user || !(user->loggedIn || user->IsCurrent())) return;
    if (user->loggedIn) Log::Debug("User ID - " + user->id);  // else it may be the device's
    const Parameters parameters = ViewOf("ProfileView", user);
    // lastView is left out when no view is open or isRoot rules out a way back.
    if (const AppScreen* screen = App::CurrentScreen(); !isRoot && screen && screen->CurrentView())
        (*parameters)["lastView"] = screen->CurrentViewName();
    if (!startTab.empty()) (*parameters)["currentTabId"] = startTab;
    App::Navigate(isRoot ? App::HomePage : Screens::Home, parameters);
}

void NavigateMyProfile(const std::string& startTab) {
    NavigateUserProfile(UserProfile::Current().UserTopInfo(), startTab);
}

void NavigateUserProfileStream(const Ref<UserTopInfo>& user) {
    if (!user) return;
    if (user->IsCurrent())
        App::Navigate("/HomeAppScreen?ScreenView=ProfileView/HomeAppScreen?ScreenView=PublishedProjectsView");
    else if (user->loggedIn) App::Navigate(Screens::Home, ViewOf("PublishedProjectsView", user));
}

}  // namespace app
