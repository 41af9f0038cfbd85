#pragma once

#include "app/server/account/UserTopInfo.h"

// The ways to a person's profile and to their posts. Nothing happens for somebody else who has no account. The
// parameter "userTopInfo" holds a Ref<UserTopInfo>.
namespace app {

// `startTab`: an id of ProfileTabs. With `isRoot` there is no way back.
void NavigateUserProfile(const Ref<UserTopInfo>& user, const std::string& startTab = "", bool isRoot = false);
void NavigateMyProfile(const std::string& startTab = "");
// The user's own posts lie above their profile, wherever they came from.
void NavigateUserProfileStream(const Ref<UserTopInfo>& user);

}  // namespace app
