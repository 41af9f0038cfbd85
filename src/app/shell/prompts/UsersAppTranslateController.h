#pragma once

#include <string>

#include "document/core/Settings.h"

namespace app {

// Invites some of those who use a language to help translate into it. The backend says whom, when, and in which words.
class UsersAppTranslateController {
public:
    // They have answered, or the lot didn't fall on them.
    static constexpr document::Setting<bool> DontAskAppTranslate{"DontAskAppTranslate"};
    // No lot is drawn.
    static constexpr document::Setting<bool> AskAppTranslateLater{"AskAppTranslateLater"};

    static std::string JsonUrl();
    // Once a start.
    static void Load();
    static void ProcessJson(const std::string& json);
};

}  // namespace app
