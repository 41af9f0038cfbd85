#pragma once

#include "document/core/Settings.h"

namespace app {

struct AppLoadedEventArgs;

// Offers the release notes, once, to those who come from a version before the one that they describe.
class WhatsNewController {
public:
    static constexpr int WhatsNewVersion = 1029;
    static constexpr document::Setting<int> LastShowedWhatsNewVersion{"LastShowedWhatsNewVersion"};

    static void OnAppLoaded(const AppLoadedEventArgs& start);
    static void AskWhatsNew();
};

}  // namespace app
