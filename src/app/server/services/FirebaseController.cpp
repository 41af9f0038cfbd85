/*
 * Connects the device's push service with the account. Init starts the service and remembers
 * whether it is there; the subscriptions then pass tokens to the user's profile and messages to
 * the account's hooks. Whether a token is already stored decides which events are subscribed to,
 * and when.
 */
#include "app/server/services/FirebaseController.h"

#include "app/server/account/AccountHooks.h"
#include "app/server/account/UserProfile.h"
#include "document/core/AppAnalytics.h"
#include "document/core/Device.h"
#include "engine/base/Log.h"
#include "engine/base/PerRun.h"
#include "engine/native/Native.h"

namespace app {

using namespace document;

namespace {

using Payload = std::map<std::string, std::string>;

PerRun<std::optional<bool>> isAvailable;  // none before the start
PerRun<bool> isSubscribed;

void OnTokenReceived(const std::string& token) {
    if (token.empty()) return Log::Warning("TokenReceived is null");
    Log::Debug("Received Registration Token: ");
    // Has to be asked before the token is stored, or no token would ever look like the first.
    const bool isFirst = !FirebaseController::IsTokenAssigned();
    UserProfile::SetDevicePushToken(token);
    if (isFirst) AppAnalytics::LogEvent("Notification", "ReceivedPushPermissions");
}

void OnMessageReceived(const Payload& payload, bool isLaunch) {
    if (payload.empty()) return Log::Warning("Invalid remote push, :data:");
    // "type" or "page" wins over "id": a payload with "id" alone is a render, one with "type" and
    // "id" is a notification. What is neither, or what the hook doesn't take, ends in the warning.
    const bool isTyped = payload.contains("type") || payload.contains("page");
    const bool isRender = !isTyped && payload.contains("id");
    AppAnalytics::LogEvent("Notification", "ReceivedRemotePushNotification", isRender ? payload.at("id") : "Unknown");
    if (isRender) return AccountHooks::ProcessPushedRender(payload.at("id"), isLaunch);
    if (isTyped && AccountHooks::ProcessPushedNotification(payload, isLaunch)) return;
    std::string text = "Non processed remote push, data:";
    for (const auto& [key, value] : payload) text += " " + key + "=" + value;
    Log::Warning(text);
}

void SubscribeEvents(bool messagesOnly) {
    // One flag serves both kinds of subscription, so the first call decides whether tokens are
    // listened for, too.
    if (std::exchange(*isSubscribed, true)) return;
    if (!messagesOnly) Native::PushTokenReceived.Subscribe(ServerApi::Host(), OnTokenReceived);
    Native::PushReceived.Subscribe(ServerApi::Host(), OnMessageReceived);
}

}  // namespace

void FirebaseController::Init(std::function<void(bool)> callback) {
    // The outer star reaches the optional, the second one its value. A "no" is remembered as well,
    // so the service isn't started again for it.
    if (!*isAvailable) {
        isAvailable = Native::Get().StartPush();
        if (!**isAvailable) Log::Debug("Could not resolve all Firebase dependencies: no push service");
        else if (IsTokenAssigned()) SubscribeEvents(true);
    }
    if (callback) callback(**isAvailable);
}

void FirebaseController::RequestPermissions(std::function<void()> action) {
    // Init calls back before it returns, so the events are subscribed to before `action` runs.
    if (Device::IsMobile() && !IsTokenAssigned())
        Init([](bool isThere) {
            if (isThere) SubscribeEvents(false);
        });
    if (action) action();
}

bool FirebaseController::IsTokenAssigned() { return !UserProfile::DevicePushToken().empty(); }

// Nothing is started here; the next Init does that.
void FirebaseController::Reset() { isAvailable->reset(), isSubscribed = false; }

}  // namespace app
