#pragma once

#include <string>
#include <vector>

#include "engine/base/Files.h"

namespace engine {

// Tells the desktop that links of a scheme ("name://...") are this program's, so that a browser starts it with the
// link as its last argument; SingleInstance hands the link on when it runs already.
struct LinkScheme {
    std::string scheme, programName;
    std::vector<std::string> command;  // the program's full path and its arguments

    // Writes "<scheme>.desktop" into the user's folder of applications, and makes it the scheme's handler. Nothing
    // happens while that file says the same. False when it couldn't be done; it is tried again the next time.
    bool Register(const Path& applicationsFolder) const;
};

}  // namespace engine
