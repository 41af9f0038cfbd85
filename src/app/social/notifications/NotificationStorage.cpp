/*
 * Keeps the notifications and the ids already processed in memory and writes both to the
 * preferences. Init must run before anything is added, as it replaces the state. A change sets
 * isDirty and starts one routine that saves in the next frame; Save can also be called directly,
 * which leaves that routine nothing to do.
 */
#include "app/social/notifications/NotificationStorage.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "app/server/api/ServerApi.h"
#include "document/core/JsonApi.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace app {

namespace {

// An id must not contain this, or it would be read back as two.
constexpr char kSeparator[] = ",*,";

struct State {
    NotificationStorage::List notifications;
    std::vector<std::string> processedIds;
    bool isDirty = false;
};
// Never deleted, so it isn't destroyed at exit while something may still use it.
auto& state = *new State();

std::vector<std::string> StoredTexts() {
    const std::string stored = NotificationStorage::Notifications();
    std::vector<std::string> texts;
    // Anything but a JSON array, such as a setting that was never written, counts as no
    // notifications and isn't logged.
    if (!ParseJson(stored).is_array()) return texts;
    if (const std::string error = document::JsonApi::TryDeserialize(stored, texts); !error.empty())
        Log::Error("Unable to parse JSON (Reason: " + error + "): " + stored);
    return texts;
}

Routine Saving() {
    co_await NextFrame();
    if (state.isDirty) NotificationStorage::Save();
}

}  // namespace

void NotificationStorage::Init() {
    state = {.notifications = {}, .processedIds = Split(ProcessedNotifications(), kSeparator, false)};
    const int64_t oldest = Clock::LocalNow() - NotificationExpiresInDays * Clock::kTicksPerDay;
    // Texts that give no notification are dropped along with the expired ones. Their ids stay
    // processed, so they don't come back as new.
    for (const std::string& text : StoredTexts())
        if (const auto notification = Notification::Deserialize(text); notification && notification->date >= oldest)
            state.notifications.push_back(notification);
}

const NotificationStorage::List& NotificationStorage::GetNotifications() { return state.notifications; }

int NotificationStorage::NewNotificationsCount() {
    return int(std::ranges::count_if(state.notifications, [](const auto& each) { return each->isNew; }));
}

bool NotificationStorage::IsAlreadyProcessed(const Notification& notification) {
    return std::ranges::find(state.processedIds, notification.id) != state.processedIds.end();
}

bool NotificationStorage::AddNotification(Ref<Notification> notification) {
    if (IsAlreadyProcessed(*notification)) return false;
    // A notification of the single kind makes room for a newer one that says the same, so the list
    // holds only the latest. `notification` must not be null.
    std::erase_if(state.notifications, [&](const Ref<Notification>& stored) {
        const auto* single = dynamic_cast<const ISingleNotification*>(stored.Get());
        return single && single->IsSame(*notification);
    });
    // Before the next line, which moves the notification away and leaves nothing to read the id
    // from.
    state.processedIds.push_back(notification->id);
    state.notifications.insert(state.notifications.begin(), std::move(notification));
    NotifyUpdated();
    return true;
}

void NotificationStorage::ClearExceptQuenderbyNotifications() {
    // The processed ids are kept. Save is called directly, so the removal is written at once.
    std::erase_if(state.notifications, [](const auto& each) { return !each->Sender()->IsQuenderby(); });
    Save();
}

void NotificationStorage::NotifyUpdated() {
    // Ten changes in one frame start one routine: only the first finds the flag false.
    if (!std::exchange(state.isDirty, true)) StartRoutine(ServerApi::Host(), Saving());
}

// The list first: after a crash between the two a notification is rather there twice than lost.
void NotificationStorage::Save() {
    // Cleared before the event below, so that a change made by a listener marks the state again
    // and gets its own save.
    state.isDirty = false;
    std::vector<std::string> texts;
    for (const auto& notification : state.notifications) texts.push_back(notification->Serialize());
    Notifications.Set(document::JsonApi::Serialize(texts));
    ProcessedNotifications.Set(Join(state.processedIds, kSeparator));
    NotificationsUpdated.Raise();
}

}  // namespace app
