#include "engine/native/DesktopReminders.h"

#include <libnotify/notify.h>

#include <algorithm>
#include <thread>

#include "engine/base/Clock.h"
#include "engine/native/Native.h"

namespace engine {

namespace {

// On a thread of its own: a desktop without the service takes its time to say so. A summary is plain text.
void Show(const std::string& text) {
    if (!notify_is_initted() && !notify_init("Marbelvine")) return;
    std::thread([notification = notify_notification_new(text.c_str(), nullptr, nullptr)] {
        notify_notification_show(notification, nullptr);
        g_object_unref(notification);
    }).detach();
}

}  // namespace

std::string DesktopReminders::Schedule(int64_t ticks, const std::string& text) {
    waiting_.push_back({NewGuid(), text, Clock::ToUtc(ticks)});
    return waiting_.back().id;
}

void DesktopReminders::Cancel(const std::string& id) {
    std::erase_if(waiting_, [&](const Reminder& each) { return each.id == id; });
}

void DesktopReminders::ShowDue() {
    const auto next = std::ranges::min_element(waiting_, {}, &Reminder::utc);
    if (next == waiting_.end() || next->utc > Clock::UtcNow()) return;
    const Reminder due = *next;
    waiting_.erase(next);
    Show(due.text);
    Native::NotificationReceived.Raise(due.id, false);
}

}  // namespace engine
