#pragma once

#include "app/social/notifications/Notification.h"
#include "document/core/Settings.h"

namespace app {

// The notifications of the last two weeks, and the ids of all that ever came, in the preferences. The changes of one
// frame are written together, in the next.
class NotificationStorage {
public:
    using List = std::vector<Ref<Notification>>;

    static constexpr int NotificationExpiresInDays = 14;
    // A JSON list of texts, each a notification; and ids joined by ",*,".
    static constexpr document::Setting<std::string> Notifications{"Notifications"},
        ProcessedNotifications{"ProcessedNotifications"};
    // After each save.
    static inline auto& NotificationsUpdated = *new Event<>();

    // Reads them, without those that have expired.
    static void Init();

    // The one that came last is the first.
    static const List& GetNotifications();
    static int NewNotificationsCount();
    static bool HasNewNotifications() { return NewNotificationsCount() > 0; }
    static bool IsAlreadyProcessed(const Notification& notification);

    // False, and nothing changes, for an id that has come before.
    static bool AddNotification(Ref<Notification> notification);
    // At a sign-out: only the application's own stay.
    static void ClearExceptQuenderbyNotifications();
    // One of them has changed.
    static void NotifyUpdated();
    static void Save();
};

}  // namespace app
