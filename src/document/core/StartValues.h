#pragma once

#include <optional>
#include <string>
#include <vector>

namespace document {

// What may be said when the application is started; resources/App/help.txt lists it.
struct StartValues {
    std::string link;
    std::string picture;
    std::optional<std::string> server;  // an http or https address, or "none"
    bool wantsHelp = false, skipsFirstSteps = false, isAuthoring = false;
    std::string error;  // what can't be understood; empty when all is well

    // One was named: for this run it goes before the one that was chosen in the menu.
    static inline bool HasLanguage = false;

    // Takes the arguments without the program's name, and sets what they say.
    static StartValues Apply(const std::vector<std::string>& arguments);
};

}  // namespace document
