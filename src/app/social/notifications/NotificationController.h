#pragma once

#include "app/social/notifications/Notification.h"
#include "document/storage/IProjectData.h"

namespace app {

// Where every notification comes in: from the mailbox, a push message, the poll for photos or a reminder. It is stored,
// and shown at the screen's edge or opened at once. None, and one that has come before, is ignored.
class NotificationController {
public:
    // Once a start: the store, the reminders and both polls.
    static void Init();

    // ---- Coming in. `isLaunch`: the application has just come to the front ----
    // What the mailbox holds then is only stored, but for the photo of a project on this device.
    static void ProcessProfileNotification(const Ref<Notification>& notification, bool isLaunch);
    // With `isLaunch` the person has tapped it already.
    static void ProcessLocalNotification(const Ref<Notification>& notification, bool isLaunch);
    static void ProcessRemoteNotification(const Ref<Notification>& notification, bool isLaunch) {
        ProcessLocalNotification(notification, isLaunch);
    }
    // At least a second after the one before.
    static void ShowNotification(const Ref<Notification>& notification);
    // As soon as the application can navigate.
    static void ClickNotification(const Ref<Notification>& notification);
    static bool AlwaysShowNotification(const Notification& notification);

    // ---- What the user has looked at needs no telling any more ----
    static void OnProfileVisited(const Ref<UserTopInfo>& user);
    static void OnProjectViewed(const Ref<document::IProjectData>& project);
    static void OnProjectCommentsViewed(const Ref<document::IProjectData>& project);

    // ---- Push messages ----
    static bool HasPushPermissions();
    // Asks each time while there is no token; `action` runs afterwards in any case.
    static void RequestPushPermissions(std::function<void()> action = nullptr);
    // Before a photo is ordered, once a run, where messages can be pushed and aren't allowed yet. Then `action` runs.
    static void OfferPushForPhoto(std::function<void()> action);
    // The question was asked, or the token has come.
    static inline auto& PushPermissionsReceived = *new Event<>();

    // Both polls wait a whole period from now.
    static void ResetTimers();

private:
    static void AddDebugNotifications();
};

}  // namespace app
