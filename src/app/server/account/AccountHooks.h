#pragma once

#include <map>
#include <string>

#include "app/server/account/UserTopInfo.h"

namespace app {

// What the account asks of the rooms above it. They are filled at start-up.
struct AccountHooks {
    // ---- Rewards ----
    static inline auto& GrantReachedLevelReward = *new Hook<void()>("AccountHooks::GrantReachedLevelReward");
    static inline auto& GrantEarnedPointsReward = *new Hook<void()>("AccountHooks::GrantEarnedPointsReward");
    // New rankings have come: those for the city, the country, the week and the world, in this order.
    static inline auto& GrantTopRewards = *new Hook<void(bool silent)>("AccountHooks::GrantTopRewards");
    // Forgets the stored progress of every reward.
    static inline auto& ResetRewards = *new Hook<void()>("AccountHooks::ResetRewards");

    // ---- People and notifications ----
    // After a sign-in: follows these, who may be none, and lets an open profile show it.
    static inline auto& FollowFriends =
        *new Hook<void(const UserTopInfo::List& friends)>("AccountHooks::FollowFriends");
    static inline auto& ResetNotificationTimers = *new Hook<void()>("AccountHooks::ResetNotificationTimers");
    // All but the application's own.
    static inline auto& ClearNotifications = *new Hook<void()>("AccountHooks::ClearNotifications");
    // A pushed message with a "type" or a "page"; false when it makes no notification. `isLaunch`: it was tapped.
    static inline auto& ProcessPushedNotification =
        *new Hook<bool(const std::map<std::string, std::string>& payload, bool isLaunch)>(
            "AccountHooks::ProcessPushedNotification");
    // A pushed message says that the render of that project is finished.
    static inline auto& ProcessPushedRender =
        *new Hook<void(const std::string& remoteId, bool isLaunch)>("AccountHooks::ProcessPushedRender");
    // A link to that person's profile was followed.
    static inline auto& OpenProfile = *new Hook<void(Ref<UserInfo> user)>("AccountHooks::OpenProfile");
};

}  // namespace app
