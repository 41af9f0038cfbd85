/*
 * Finds out which of the backend's two hosts answers, and rewrites file addresses to match. The
 * routine that Init starts stores its decision in a setting, which ProcessFilesUrl reads at each
 * call. Both check the country, so a stored decision has no effect elsewhere.
 */
#include "app/server/services/ServerDirectLinksController.h"

#include "app/server/api/ServerAddresses.h"
#include "app/server/api/ServerApi.h"
#include "document/core/AppAnalytics.h"
#include "document/core/I18n.h"
#include "engine/base/Text.h"

namespace app {

using namespace document;

namespace {

bool NeedCheckDirectLinks() { return I18n::CountryCode() == "RU"; }

Routine Check() {
    const ServerAddresses& addresses = ServerAddresses::Current();
    while (true) {
        // The usual host comes first; the direct one is tried only when that fails. When both
        // fail, the next round starts after 60 seconds.
        for (const bool isDirect : {false, true}) {
            const auto probe = WebRequest::Get((isDirect ? addresses.backendDirect : addresses.backend) + "/status");
            co_await probe->Send();
            if (!probe->IsOk()) continue;
            // Also stored when false, which undoes a direct choice from an earlier run.
            ServerDirectLinksController::UseDirectLinks.Set(isDirect);
            if (isDirect) AppAnalytics::LogEvent("Default", "UseDirectLinks", "true");
            co_return;
        }
        co_await Seconds(ServerDirectLinksController::CheckTimeoutSec);
    }
}

}  // namespace

void ServerDirectLinksController::Init() {
    if (NeedCheckDirectLinks() && !ServerAddresses::Current().backendDirect.empty())
        StartRoutine(ServerApi::Host(), Check());
}

std::string ServerDirectLinksController::ProcessFilesUrl(const std::string& url) {
    const ServerAddresses& addresses = ServerAddresses::Current();
    if (addresses.files.empty() || addresses.filesDirect.empty() || !NeedCheckDirectLinks() || !UseDirectLinks())
        return url;
    return Replaced(url, addresses.files, addresses.filesDirect);
}

}  // namespace app
