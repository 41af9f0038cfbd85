/*
 * Turns failed requests and a missing backend into notices. Require tells whenever it is asked
 * without a backend; Judge hands an ended sign-in over first, then weighs the last notice against
 * the answers since.
 */
#include "app/server/api/Connection.h"

#include "app/server/account/EndedSignIn.h"
#include "app/server/api/ServerAddresses.h"
#include "app/server/api/ServerApi.h"
#include "app/ui/popups/NotificationBox.h"
#include "engine/base/Frame.h"
#include "engine/base/PerRun.h"

namespace app {

namespace {

PerRun<std::optional<double>> toldAt;
PerRun<bool> hasAnsweredSince;

void Tell(const char* key) {
    toldAt = Frame::Now();
    hasAnsweredSince = false;
    NotificationBox::Tell(key, nullptr, 6);
}

}  // namespace

bool Connection::Require() {
    if (!ServerApi::HasBackend()) Tell("#ServerUnavailable");
    return ServerApi::HasBackend();
}

bool Connection::Judge(const WebRequest& request, bool isToBeTold) {
    if (!ServerAddresses::Current().IsOurs(request.url)) return false;
    if (EndedSignIn::IsShownBy(request)) return EndedSignIn::Tell(), true;
    // After a notice at second 100 and a good answer at 200, a failure at 650 stays silent and one
    // at 701 is told.
    const bool isNews = !*toldAt || (hasAnsweredSince && Frame::Now() - **toldAt > kQuietSeconds);
    const bool mayTell = isNews && !NotificationBox::IsShown();  // it doesn't push aside what the person is reading
    if (request.IsOk()) hasAnsweredSince = true;
    else if (isToBeTold && mayTell) Tell(request.Status() / 100 == 4 ? "#ServerRefused" : "#ServerUnavailable");
    return true;
}

void Connection::ForgetTroubles() { toldAt->reset(); }

}  // namespace app
