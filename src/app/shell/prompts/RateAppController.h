#pragma once

#include <string>

#include "document/core/Settings.h"

namespace app {

// Asks, rarely, what the person thinks of the application: for a rating in the store, and by a short survey. Each at
// most once a run, and neither in a run after a crash. `eventCategory` names the moment in usage events.
class RateAppController {
public:
    static constexpr document::Setting<bool> DontAskRate{"AppRateDialogShown"};
    static constexpr int MinSurveyResponseLength = 45;  // characters; a shorter reason isn't passed on

    // ---- The rating ----
    // Never where the build names no page for it.
    static bool CanAskRate();
    // At a moment when something went well: first whether they like it.
    static void ShowReviewNotification(const std::string& eventCategory);
    static void ShowReviewNotification(const std::string& eventCategory, float timeoutInSeconds);
    // For those who do. It doesn't ask CanAskRate.
    static void ShowOnlyOneReviewNotification(const std::string& eventCategory);
    // Opens the store's page.
    static void AskRate();

    // ---- The survey: a score, its reason, and what went wrong where the reason speaks of a bug ----
    // Once the application has been used long enough, at a quiet moment, and not in a run's first ten minutes.
    static void ShowAskPreferencesIfAvailable();
    static void ShowAskPreferencesDialog(const std::string& eventCategory);
    static bool CanShowAskPreferences();
    // Of use, before the first one; drawn once for an installation.
    static int AskPreferencesTotalMinutes();
    static bool ContainsBugWord(const std::string& source);

    // The application has started.
    static void Begin();
};

}  // namespace app
