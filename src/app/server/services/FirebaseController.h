#pragma once

#include <functional>

namespace app {

// Messages that are pushed to the device, where the platform has such a service (Native::StartPush). A Linux desktop
// has none; the notifications are polled there.
class FirebaseController {
public:
    // Starts the service, once a run, and tells whether there is one.
    static void Init(std::function<void(bool isAvailable)> callback = nullptr);
    // On a phone or a tablet the system may now ask the person; `action` doesn't wait for their answer.
    static void RequestPermissions(std::function<void()> action = nullptr);
    static bool IsTokenAssigned();
    // Asks the device anew whether it gets messages.
    static void Reset();
};

}  // namespace app
