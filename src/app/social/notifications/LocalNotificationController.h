#pragma once

#include "app/social/notifications/Notification.h"
#include "document/core/Settings.h"

namespace app {

// The application's own reminders. The system shows them (Native::ScheduleNotification); their records wait in the
// preferences under the system's ids, and go to the notification centre when they come up.
class LocalNotificationController {
public:
    using List = std::vector<Ref<Notification>>;

    static constexpr int BestHourToPush = 20;
    // A JSON object: by id, the text of each record.
    static constexpr document::Setting<std::string> NotificationInfos{"NotificationInfos"};

    // The reminders are planned five seconds later, and whenever the person has allowed them.
    static void Init();
    // A desktop needs nobody's permission.
    static bool CanSchedule();
    // Local ticks: the best hour, that many days from today.
    static int64_t GetNotificationDateTime(int daysAfter);

    // Those that are still to come, the next one first.
    static List LoadPendingLocalNotifications();
    // These take the place of all that were planned. Each gets its id; one that the system refuses is left out.
    static void ScheduleLocalNotifications(const List& notifications);

private:
    static void OnLocalNotificationReceived(const std::string& notificationId, bool isLaunch);
};

}  // namespace app
