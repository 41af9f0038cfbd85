/*
 * Leads the person through two chains of dialogs, each step opened by the answer to the one
 * before. The rating asks whether they like the application, then offers the rating page or, if
 * they don't, a chat. The survey takes a score and a reason, and may go on to a question about a
 * bug or into the last step of the rating. wasRateShown joins the two: once set, it holds back
 * both for the rest of the run. Stored settings carry refusals and dates over to later runs. Begin
 * sets the time from which the survey's quiet period is counted.
 */
#include "app/shell/prompts/RateAppController.h"

#include "app/server/api/ServerAddresses.h"
#include "app/server/downloads/UrlHelper.h"
#include "app/shell/App.h"
#include "app/shell/Main.h"
#include "app/shell/prompts/SurveyPrompts.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/AppAnalytics.h"
#include "document/core/AppSettingsController.h"
#include "document/core/AppTimer.h"
#include "document/core/Device.h"
#include "document/core/I18n.h"
#include "document/core/ReadingOrder.h"
#include "document/core/WebAddress.h"
#include "engine/base/Clock.h"
#include "engine/base/Frame.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/PerRun.h"
#include "engine/base/Regex.h"
#include "engine/base/Text.h"

namespace app {

namespace {

// Names under which the dates are stored. With other names the dates already kept would no longer
// be found, and people would be asked again too soon.
constexpr char kAnsweredAt[] = "AskPreferencesDate", kSkippedAt[] = "AskPreferencesSkippedDate";
constexpr Setting<int> kCheckMinutes{"AskPreferencesCheckMinutes"};
constexpr int kPreferencesCheckValues[] = {30, 60, 180, 360};
constexpr int kDaysBetweenSurveys = 21, kQuietSecondsAfterStart = 600;

// isSurveyWaiting is never set back here, so the survey is queued at most once a run, even if it
// then isn't shown.
PerRun<bool> wasRateShown, wasSurveyShown, isSurveyWaiting;
PerRun<double> startedAt;

const ServerAddresses::Pages& Pages() { return ServerAddresses::Current().pages; }

// A button that is a usage event, and then does that.
DialogButton Logged(Caption caption, const std::string& category, const char* action,
                    std::function<void()> then = nullptr) {
    // The button keeps its own copy of the category, as it is pressed after the caller has
    // returned. Of the action only the pointer is copied, so pass a literal.
    return DialogButton(std::move(caption), [=] {
        AppAnalytics::LogEvent(category, action);
        if (then) then();
    });
}

void AskWhyNot(const std::string& category) {
    // Without a chat page the refusal is simply accepted, with no further dialog.
    if (Pages().chat.empty()) return;
    const auto chat = [] { UrlHelper::OpenUrl(UrlHelper::AppendQueryToUrl(Pages().chat, "ref=Welcome")); };
    NotificationPrompt::Show(
        {.title = "#RateOnboardingLeaveFeedback",
         .buttons = {DialogButton("No, thanks"), Logged("Ok, sure", category, "RateUs_whydislike", chat)},
         .cancelButton = DialogButton("No, thanks"),
         .activeButton = 1});
}

bool HasPassed(const char* key, int days) {
    // Counts elapsed time, not calendar days: with one day, a survey skipped at 18:00 stays away
    // until 18:00 the next day.
    return Clock::LocalNow() - Settings::GetDateTime(key, 0, true) >= days * Clock::kTicksPerDay;
}

// Closing the score or the reason leads here. It also holds back the rating for this run, so that
// nobody who waved one question away meets another.
void SkipSurvey() {
    wasRateShown = true;
    Settings::SetDateTime(kSkippedAt, Clock::LocalNow());
}

void Thank() {
    wasRateShown = true;
    NotificationBox::Show(I18n::Translate("#AskPreferencesGratitude", {Settings::AppName()}), false, nullptr, 3);
}

// Closing this question sets only the flag. No skip date is needed, since AskForReason has already
// stored the later-reaching answer date.
void AskForBug(const std::string& category) {
    const auto report = [category](const std::string& text) {
        Log::Info("SurveyResultBuggy: " + text);
        AppAnalytics::LogEvent(category, "SurveyResultBuggy", text);
        Thank();
    };
    AskPreferencesReason::Show(I18n::Translate("#AskPreferencesQuestion3"), report, [] { wasRateShown = true; });
}

void AskForReason(const std::string& category, int score) {
    // The score alone counts as an answer. Stored before the reason is asked, it keeps the survey
    // away for 21 days even if the next dialog is closed.
    Settings::SetDateTime(kAnsweredAt, Clock::LocalNow());
    const auto submit = [=](const std::string& text) {
        Log::Info(Concat("i: ", score, ", inputValue: ", text));
        // 44 characters are logged as an empty text, 45 in full; the score is logged either way,
        // doubled, so that 4 becomes 8.
        const bool isTelling = CharacterCount(text) >= RateAppController::MinSurveyResponseLength;
        AppAnalytics::LogEvent(category, "SurveyResult", isTelling ? text : "", score * 2);
        // Comes before the look at the score: even a 5 whose reason speaks of a bug leads to the
        // bug question, not to the rating.
        if (RateAppController::ContainsBugWord(text)) return AskForBug(category);
        if (score < 5 || Pages().rating.empty()) return Thank();
        // ShowOnlyOneReviewNotification doesn't set this flag itself.
        wasRateShown = true;
        RateAppController::ShowOnlyOneReviewNotification(category);
    };
    AskPreferencesReason::Show(I18n::Translate("#AskPreferencesQuestion2"), submit, SkipSurvey);
}

}  // namespace

// ---- The rating ----

bool RateAppController::CanAskRate() {
    // DontAskRate is stored and rules the rating out in later runs too, while wasRateShown does so
    // only in this one.
    return !Pages().rating.empty() && !DontAskRate() && !wasRateShown && !Main::WasCrashed();
}

void RateAppController::ShowReviewNotification(const std::string& category) {
    if (!CanAskRate()) return;
    // Set before the dialog opens, so a second call in the same run stops at CanAskRate whatever
    // the answer is.
    wasRateShown = true;
    AppAnalytics::LogEvent(category, "RateUs_showed");
    // The refusal is stored first, so it holds even when AskWhyNot shows nothing.
    const auto dislike = [category] { DontAskRate.Set(true), AskWhyNot(category); };
    // "Ask me later" is only logged. DontAskRate stays unset, and another run can ask again.
    NotificationPrompt::Show(
        {.title = I18n::Translate("#RateOnboardingTitle", {Settings::AppName()}),
         .buttons = {Logged("#RateOnboardingNotReally", category, "RateUs_dislike", dislike),
                     DialogButton(I18n::Concat({"Yes", "!"}), [category] { ShowOnlyOneReviewNotification(category); })},
         .cancelButton = Logged("Ask me later", category, "RateUs_close"),
         .activeButton = 2});
}

void RateAppController::ShowReviewNotification(const std::string& category, float timeoutInSeconds) {
    // Takes its values as parameters, not captures: a coroutine keeps its own copies of
    // parameters, but captures would be gone with the lambda while it still waits. CanAskRate is
    // asked after the wait, by the state of that moment.
    const auto later = [](std::string category, float seconds) -> Routine {
        co_await Seconds(seconds);
        ShowReviewNotification(category);
    };
    if (Main::Instance()) StartRoutine(*Main::Instance(), later(category, timeoutInSeconds));
}

void RateAppController::ShowOnlyOneReviewNotification(const std::string& category) {
    // Stored before the answer, so "No, thanks" also ends the asking for good.
    DontAskRate.Set(true);
    AppAnalytics::LogEvent(category, "RateUs_like");
    NotificationPrompt::Show(
        {.title = I18n::Translate("#RateOnboardingAskRate", {HostOf(Pages().rating)}),
         .buttons = {DialogButton("No, thanks"), Logged("Ok, sure", category, "RateUs_rated", AskRate)},
         .cancelButton = DialogButton("No, thanks"),
         .activeButton = 2});
}

void RateAppController::AskRate() {
    UrlHelper::OpenUrl(UrlHelper::AppendQueryToUrl(Pages().rating, "app=" + Settings::BundleId()));
}

// ---- The survey ----

int RateAppController::AskPreferencesTotalMinutes() {
    // A value of 0 or less means that none was drawn yet. The 4 is the length of
    // kPreferencesCheckValues and has to change with it.
    if (kCheckMinutes() <= 0) kCheckMinutes.Set(kPreferencesCheckValues[Random::Next(4)]);
    return kCheckMinutes();
}

bool RateAppController::CanShowAskPreferences() {
    // Both dates must allow it: 21 days since an answer and one day since a skip.
    return AppSettingsController::AppSettingsData().askPreferencesDialog && !wasRateShown && !wasSurveyShown &&
           !Main::WasCrashed() && HasPassed(kAnsweredAt, kDaysBetweenSurveys) && HasPassed(kSkippedAt, 1);
}

void RateAppController::ShowAskPreferencesIfAvailable() {
    // With Begin at second 5, a call at 605 still returns.
    if (Frame::Now() - startedAt <= kQuietSecondsAfterStart) return;
    if (!AppSettingsController::IsLoaded() || isSurveyWaiting || !CanShowAskPreferences()) return;
    const int minutes = AskPreferencesTotalMinutes();
    // The work time is in ticks: 30 minutes are 1800 seconds, times the ticks of a second.
    if (AppTimer::TotalWorkTime() < minutes * 60 * Clock::kTicksPerSecond) return;
    isSurveyWaiting = true;
    // The dialog may come later than this call, so ShowAskPreferencesDialog checks again whether
    // it may be shown. 30 minutes give the category "After30m".
    App::CheckIsReadyForPopups([minutes] { ShowAskPreferencesDialog(Concat("After", minutes, "m")); });
}

void RateAppController::ShowAskPreferencesDialog(const std::string& category) {
    if (!CanShowAskPreferences()) return;
    wasSurveyShown = true;
    // A score that can't be read becomes 0 and is treated like a low one.
    AskPreferencesScale::Show(
        I18n::Translate("#AskPreferencesQuestion1", {Settings::AppName()}),
        [category](const std::string& score) { AskForReason(category, ParseInt(score).value_or(0)); }, SkipSurvey);
}

bool RateAppController::ContainsBugWord(const std::string& source) {
    const std::string text = ToLower(source);
    // These scripts set no blanks between words, or none before a word's endings.
    const Regex unspaced(R"([\p{Han}\p{Hiragana}\p{Katakana}\p{Hangul}\p{Thai}])");
    // The three English words are looked for in every language. The blank at the end keeps the
    // last of them apart from the first translated one.
    const std::string words = "bug buggy bugs " + ToLower(ToReadingOrder(I18n::Translate("#BugKeys")));
    // Words in the scripts above match anywhere. Others need the text's edge, a digit, a blank,
    // "!" or a comma on both sides: "two bugs, sadly" matches, "debug" doesn't. \Q and \E keep
    // signs within a word from acting as a pattern.
    for (const std::string& word : Split(words, " ", false))
        if (unspaced.Matches(word) ? Contains(text, word)
                                   : Regex(R"((^|[0-9!,\s]+)\Q)" + word + R"(\E([0-9!,\s]+|$))").Matches(text))
            return true;
    return false;
}

void RateAppController::Begin() { startedAt = Frame::Now(); }

}  // namespace app
