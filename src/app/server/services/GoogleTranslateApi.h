#pragma once

#include <functional>
#include <string>

#include "engine/base/Routine.h"

namespace app {

// Translates short texts: comments, titles, search words. It asks the public service and shares what it learns with the
// backend; once that service has had enough, or where there is none, it asks the backend. Translations are kept for
// good.
class GoogleTranslateApi {
public:
    // Whether a translation service is set for this build. The backend knows only what that one said before.
    static bool Supported();

    // `fromLanguageCode` may be "auto". Exactly one call, at once or later: with the input itself when no translation
    // came, and with an empty text for a blank input.
    static void Translate(const std::string& input, const std::string& fromLanguageCode,
                          const std::string& toLanguageCode, std::function<void(std::string)> callback);
    // The same for a routine to wait for.
    static engine::Routine TranslateAsync(std::string input, std::string fromLanguageCode, std::string toLanguageCode,
                                          std::function<void(std::string)> callback);
    // Asks the service itself again.
    static void Reset();
};

}  // namespace app
