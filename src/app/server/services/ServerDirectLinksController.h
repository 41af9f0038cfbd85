#pragma once

#include <string>

#include "document/core/Settings.h"

namespace app {

// In one country the backend's hosts may be out of reach while their direct twins answer. Devices there find out which
// to use; the decision stays until the next start's check has ended. Secrets never take the direct way where it is
// plain http (ServerApi::Protect).
class ServerDirectLinksController {
public:
    static constexpr float CheckTimeoutSec = 60;  // between two checks while neither answers
    static constexpr document::Setting<bool> UseDirectLinks{"UseDirectLinks"};

    // Once at start-up.
    static void Init();
    // The address at which a file of the files host is to be fetched; any other as it is.
    static std::string ProcessFilesUrl(const std::string& url);
};

}  // namespace app
