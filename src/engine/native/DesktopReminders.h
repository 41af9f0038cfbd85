#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace engine {

// Notifications for a later time. A desktop keeps none for an application, so they wait here for as long as it runs.
class DesktopReminders {
public:
    // At a local time (see Clock). Answers with an id.
    std::string Schedule(int64_t ticks, const std::string& text);
    void Cancel(const std::string& id);
    // Once a frame: each whose time has come goes to the desktop's notifications, and to Native::NotificationReceived.
    void ShowDue();

private:
    struct Reminder {
        std::string id, text;
        int64_t utc;
    };
    std::vector<Reminder> waiting_;
};

}  // namespace engine
