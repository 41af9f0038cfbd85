#pragma once

#include <string>

namespace app {

// Takes the links that reach the application from outside: at its start, or from a second start while it runs.
struct DeepLinkListener {
    // The return of a sign-in goes to its provider and leaves the person where they are; any other link is followed as
    // soon as the application is ready. A link's query never reaches a log or a usage event.
    static void LinkActivated(const std::string& link);
};

}  // namespace app
