#pragma once

// The two things that the server is asked for again and again. The main loop's timers call CheckPendingNotifications;
// each poll keeps to its own period, and stays quiet without a backend.
namespace app {

// The mailbox: also at a start, on coming back to the front, and when somebody else is signed in.
class ProfileNotificationController {
public:
    static void Init();
    static int CheckPeriodInMinutes();
    static void CheckPendingNotifications();
    // One request at a time.
    static void CheckNotificationMailbox(bool isLaunch);
    // A whole period from now.
    static void ResetTimer();
};

// The photos that were ordered from this device. One that is ready is fetched and told; one that failed is dropped.
class RenderingNotificationController {
public:
    static constexpr double CheckForRendersPeriodEachMinutes = 0.5;

    static void Init();
    static void CheckPendingNotifications();
    static void ResetTimer();
};

}  // namespace app
