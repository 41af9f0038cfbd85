/*
 * Ties rewards, profiles and notifications to the events and hooks of the rest of the app, with
 * the event handlers bound to the server host. Notifications begin a frame later, in a routine. A
 * change of room in the editor starts a timed reminder, and the shared reminding routine is
 * stopped and replaced each time, so that one wait at most is running.
 */
#include <nlohmann/json.hpp>

#include "app/editor/export/ExportFactory.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/server/account/AccountHooks.h"
#include "app/server/account/UserProfile.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/TimersController.h"
#include "app/social/api/SocialApi.h"
#include "app/social/notifications/NewDesignsAvailableNotification.h"
#include "app/social/notifications/NotificationController.h"
#include "app/social/notifications/NotificationPolls.h"
#include "app/social/notifications/NotificationStorage.h"
#include "app/social/notifications/NotificationTypes.h"
#include "app/social/profile/ProfileNavigation.h"
#include "app/social/profile/ProfileView.h"
#include "app/social/profile/PublishedProjectsView.h"
#include "app/social/rewards/Rewards.h"
#include "app/social/rewards/TopReward.h"
#include "app/start/Connect.h"
#include "engine/base/PerRun.h"

namespace app {

namespace {

// Kept outside the functions so that the next room can stop the wait begun for the last one.
PerRun<RunningRoutine> reminding;

void ConnectRewards(Object& host) {
    ExportFactory::Sent.Subscribe(host,
                                  [](const std::string& type) { Rewards::Grant<RoomDesignerReward>(false, type); });
    AccountHooks::GrantReachedLevelReward.Set([] { Rewards::Grant<ReachedLevelReward>(false); });
    AccountHooks::GrantEarnedPointsReward.Set([] { Rewards::Grant<EarnedPointsReward>(false); });
    // The caller decides whether the top rewards come silently, while the other grants pass false.
    AccountHooks::GrantTopRewards.Set([](bool silent) {
        Rewards::Grant<CityTopReward>(silent);
        Rewards::Grant<CountryTopReward>(silent);
        Rewards::Grant<WeekTopReward>(silent);
        Rewards::Grant<WorldTopReward>(silent);
    });
    AccountHooks::ResetRewards.Set([] {
        for (const auto& reward : Rewards::All()) reward->Reset();
    });
}

void ConnectPeople(Object& host) {
    AppScreen::RegisterView<ProfileView>();
    AppScreen::RegisterView<PublishedProjectsView>();
    AppScreen::RegisterView<TopUsersView>();
    // Likes belong to a user, so those kept for the last id would be wrong for the next.
    UserProfile::UserIdChanged.Subscribe(host, SocialApi::ForgetLikes);
    AccountHooks::OpenProfile.Set([](Ref<UserInfo> user) { NavigateUserProfile(user, "", true); });
    AccountHooks::FollowFriends.Set([](const UserTopInfo::List& friends) {
        FollowFriends(friends);
        // Following comes first, and an open profile is refreshed after it; with none open there
        // is nothing to update.
        if (ProfileView* view = ProfileView::Current()) view->UpdateFollowingOnLogin();
    });
}

// In the first frame, when the texts and the projects are there.
Routine StartingNotifications() {
    co_await NextFrame();
    NotificationController::Init();
    TimersController::Due.Subscribe(ServerApi::Host(), [] {
        RenderingNotificationController::CheckPendingNotifications();
        ProfileNotificationController::CheckPendingNotifications();
    });
}

// Eight reminders are planned anew, and stored: for a room that the person stays in, not at every doorway.
Routine RemindingOfRoom() {
    co_await Seconds(20);
    // The editor may have been left during the wait; the room is read now, as the one viewed at
    // this moment.
    if (BaseEditorView::Current()) NewDesignsAvailableNotification::Schedule(BaseEditorView::ViewRoom());
}

void ConnectNotifications(Object& host) {
    ExportFactory::OfferNotification.Set(NotificationController::OfferPushForPhoto);
    AccountHooks::ResetNotificationTimers.Set(NotificationController::ResetTimers);
    AccountHooks::ClearNotifications.Set(NotificationStorage::ClearExceptQuenderbyNotifications);
    AccountHooks::ProcessPushedNotification.Set([](const std::map<std::string, std::string>& payload, bool isLaunch) {
        const auto notification = Notification::FromDictionary(payload);
        NotificationController::ProcessRemoteNotification(notification, isLaunch);
        // The payload's notification is handed on even if none came of it; the result tells the
        // caller which it was.
        return bool(notification);
    });
    AccountHooks::ProcessPushedRender.Set([](const std::string& remoteId, bool isLaunch) {
        NotificationController::ProcessRemoteNotification(ProjectRenderedNotification::Of(remoteId), isLaunch);
    });
    StartRoutine(host, StartingNotifications());
    const auto remindOfRoom = [&host] {
        // Each call begins the twenty seconds again: a room entered at 0 s and another at 15 s
        // give one plan, at 35 s, for the second.
        reminding->Stop();
        reminding = StartRoutine(host, RemindingOfRoom());
    };
    BaseEditorView::ViewRoomChanged.Subscribe(host, remindOfRoom);
    // A project's only room is in view from the start.
    AppScreen::ViewChanged.Subscribe(host, [remindOfRoom](AppScreen&) {
        // A change to a view outside the editor leaves a running wait alone; the routine checks
        // for an editor itself when the time is up.
        if (BaseEditorView::Current()) remindOfRoom();
    });
}

}  // namespace

void ConnectSocial() {
    ConnectRewards(ServerApi::Host());
    ConnectPeople(ServerApi::Host());
    ConnectNotifications(ServerApi::Host());
}

}  // namespace app
