/*
 * Decides at startup, by comparing version numbers, whether to offer the release notes, and
 * records the running version afterwards. The prompt itself waits until the app is ready for
 * popups, and its buttons log the choice.
 */
#include "app/shell/prompts/WhatsNewController.h"

#include "app/server/api/ServerAddresses.h"
#include "app/server/downloads/UrlHelper.h"
#include "app/shell/App.h"
#include "app/shell/Main.h"
#include "app/ui/popups/NotificationPrompt.h"
#include "document/core/AppAnalytics.h"
#include "engine/base/Numbers.h"

namespace app {

void WhatsNewController::OnAppLoaded(const AppLoadedEventArgs& start) {
    // A version that isn't a number becomes 0, too low for an offer.
    const int version = ParseInt(Settings::AppVersion).value_or(0);
    if (start.versionUpdated && !start.isFirstRun && version >= WhatsNewVersion &&
        LastShowedWhatsNewVersion() < WhatsNewVersion && !ServerAddresses::Current().pages.releaseNotes.empty())
        App::CheckIsReadyForPopups(AskWhatsNew);
    // This must follow the comparison above. Going from 1028 to 1030 gives an offer and stores
    // 1030, so 1031 brings none.
    if (LastShowedWhatsNewVersion() != version) LastShowedWhatsNewVersion.Set(version);
}

void WhatsNewController::AskWhatsNew() {
    const DialogButton decline("No, thanks", [] { AppAnalytics::LogEvent("Default", "WhatsNew_declined"); });
    const DialogButton learn("#WhatsNewLearnMore", [] {
        AppAnalytics::LogEvent("Default", "WhatsNew_showed");
        UrlHelper::OpenUrl(ServerAddresses::Current().pages.releaseNotes);
    });
    NotificationPrompt::Show(
        {.title = "#WhatsNewTitle", .buttons = {learn, decline}, .cancelButton = decline, .activeButton = 1});
}

}  // namespace app
