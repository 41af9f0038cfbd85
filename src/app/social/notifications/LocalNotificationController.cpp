/*
 * Keeps a stored map, from the system's notification ids to serialized records, in step with what
 * the system has scheduled. Planning cancels the ids in the old map, schedules the new records and
 * stores a new map. An arriving notification takes its entry out of the map, and its record goes
 * on to NotificationController. The map is read from the setting afresh each time, so the methods
 * share no copy in memory.
 */
#include "app/social/notifications/LocalNotificationController.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "app/server/api/ServerApi.h"
#include "app/social/notifications/NewDesignsAvailableNotification.h"
#include "app/social/notifications/NotificationController.h"
#include "document/core/AppAnalytics.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Device.h"
#include "document/core/ErrorHelper.h"
#include "document/core/JsonApi.h"
#include "document/core/ReadingOrder.h"
#include "engine/native/Native.h"

namespace app {

using namespace document;

namespace {

using Pending = std::map<std::string, std::string>;

// Unreadable text is no error here: the result of the parse is ignored, and the map starts out
// empty.
Pending ReadPending() {
    Pending pending;
    JsonApi::TryDeserialize(LocalNotificationController::NotificationInfos(), pending);
    return pending;
}

void WritePending(const Pending& pending) {
    if (pending != ReadPending()) LocalNotificationController::NotificationInfos.Set(JsonApi::Serialize(pending));
}

void LogReceived(const Notification& record) {
    // The page is logged if there is one. Otherwise a label "7" gives "Unknown::7", and no label
    // gives "Unknown".
    const std::string label = record.logEventLabel.value_or("");
    AppAnalytics::LogEvent(record.Type(), "ReceivedLocalPushNotification",
                           !record.page.empty() ? record.page
                           : label.empty()      ? "Unknown"
                                                : "Unknown::" + label);
}

// The host is checked again when the delay is over, so nothing is planned once it is gone.
void PlanAfter(float seconds) {
    AppSettingsController::RunAfterLoad(
        [run = WeakRef(&ServerApi::Host())] {
            if (run) NewDesignsAvailableNotification::Schedule();
        },
        seconds);
}

}  // namespace

void LocalNotificationController::Init() {
    Native::NotificationReceived.Subscribe(ServerApi::Host(), OnLocalNotificationReceived);
    NotificationController::PushPermissionsReceived.Subscribe(ServerApi::Host(), [] { PlanAfter(0); });
    // A desktop forgets them when the application ends.
    if (const List pending = LoadPendingLocalNotifications(); Device::IsDesktop() && !pending.empty())
        ScheduleLocalNotifications(pending);
    // Schedule does nothing while reminders are pending, so this can't double a series that was
    // restored above or planned on permission.
    PlanAfter(5);
}

bool LocalNotificationController::CanSchedule() {
    return ServerApi::HasBackend() && (Device::IsDesktop() || NotificationController::HasPushPermissions());
}

int64_t LocalNotificationController::GetNotificationDateTime(int daysAfter) {
    // The division drops the time of day: at 15:30, with daysAfter 1, this is tomorrow, and 20
    // hours are added to its midnight. With 0 the result may already have passed.
    const int64_t day = Clock::LocalNow() / Clock::kTicksPerDay + daysAfter;
    return day * Clock::kTicksPerDay + BestHourToPush * 3600 * Clock::kTicksPerSecond;
}

LocalNotificationController::List LocalNotificationController::LoadPendingLocalNotifications() {
    List list;
    // Unreadable and overdue records are left out of the list but stay in the setting, where a
    // reminder that has come due is still found when its event arrives.
    for (const auto& [id, text] : ReadPending())
        if (const auto record = Notification::Deserialize(text); record && record->date > Clock::LocalNow())
            list.push_back(record);
    std::ranges::sort(list, {}, [](const auto& record) { return record->date; });
    return list;
}

void LocalNotificationController::ScheduleLocalNotifications(const List& notifications) {
    // Returns before anything is cancelled, so a refused call leaves the earlier plan standing.
    if (!CanSchedule()) return;
    // The old ids are known from the setting alone, so this must come before WritePending replaces
    // it.
    for (const auto& [id, text] : ReadPending()) Native::Get().CancelNotification(id);
    Pending pending;
    for (const auto& record : notifications) {
        // Each reading adds the record's entries to its page.
        record->page = NewDesignsAvailableNotification::WithFirstQuery(record->page);
        // The id is set before Serialize, so the stored text carries the same id as its key.
        record->id = Native::Get().ScheduleNotification(record->date, ToReadingOrder(record->Text()));
        if (!record->id.empty()) pending[record->id] = record->Serialize();
    }
    WritePending(pending);
}

void LocalNotificationController::OnLocalNotificationReceived(const std::string& notificationId, bool isLaunch) {
    Pending pending = ReadPending();
    // The entry is gone from the setting before the record is processed, so a repeated event for
    // this id finds nothing and is logged below.
    const auto entry = pending.extract(notificationId);
    WritePending(pending);
    if (const auto record = entry ? Notification::Deserialize(entry.mapped()) : nullptr) {
        LogReceived(*record);
        return NotificationController::ProcessLocalNotification(record, isLaunch);
    }
    AppAnalytics::LogEvent("Unknown", "ReceivedLocalPushNotificationEmpty", notificationId);
    ErrorHelper::LogError("local notification not found, id:" + notificationId +
                          ", infosString:" + NotificationInfos());
}

}  // namespace app
