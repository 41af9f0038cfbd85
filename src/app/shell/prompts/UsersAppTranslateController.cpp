/*
 * Fetches a JSON invitation and turns it into a prompt with three answers, if the person's
 * language, length of use and a random draw allow it. Load starts a routine that downloads the
 * text, waits until onboarding has been shown and the app is ready to navigate, and hands it to
 * ProcessJson. DontAskAppTranslate ties the runs together: a lost draw or a final answer sets it,
 * and Load reads it before making any request.
 */
#include "app/shell/prompts/UsersAppTranslateController.h"

#include <nlohmann/json.hpp>

#include "app/server/api/ServerApi.h"
#include "app/server/downloads/UrlHelper.h"
#include "app/shell/App.h"
#include "app/ui/popups/NotificationPrompt.h"
#include "document/core/AppAnalytics.h"
#include "document/core/AppTimer.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"

namespace app {

namespace {

Routine LoadData() {
    const auto request = WebRequest::Get(UsersAppTranslateController::JsonUrl());
    co_await request->Send();
    // Nobody has asked for this, so nobody is told that it failed.
    if (ErrorHelper::ProcessWebError(*request, "UsersAppTranslateControllerload error.", {}, true)) co_return;
    // An empty object stops here, before the wait. Text that parses to null isn't equal to it, so
    // it goes on to ProcessJson, which logs it.
    if (ParseJson(request->Answer()) == Json::object()) co_return;
    while (!Settings::OnboardingIsShowed()) co_await NextFrame();
    // The answer is copied into the callback, which may run after this routine and its request
    // have ended.
    App::CheckIsReadyForNavigate([text = request->Answer()] { UsersAppTranslateController::ProcessJson(text); });
}

float NumberOf(const Json& object, const char* key, float fallback) {
    return ParseFloat(JsonText(object, key)).value_or(fallback);
}

bool IsTimeFor(const Json& invitation) {
    // A missing number becomes -1 and fails the test, so an invitation without both limits reaches
    // nobody. With installDays 3, a first use 60 hours ago is 2.5 days and too recent.
    const float days = NumberOf(invitation, "installDays", -1), hours = NumberOf(invitation, "workingHours", -1);
    const int64_t firstUse = Settings::StartedUsing();
    return days >= 0 && hours >= 0 && double(Clock::LocalNow() - firstUse) / Clock::kTicksPerDay >= days &&
           double(AppTimer::TotalWorkTime()) / (3600 * Clock::kTicksPerSecond) >= hours;
}

}  // namespace

std::string UsersAppTranslateController::JsonUrl() { return ServerApi::BackendUrl() + "/assets/app/apptranslate.json"; }

void UsersAppTranslateController::Load() {
    if (!DontAskAppTranslate() && ServerApi::HasBackend()) StartRoutine(ServerApi::Host(), LoadData());
}

void UsersAppTranslateController::ProcessJson(const std::string& json) {
    const Json invitation = ParseJson(json);
    if (invitation.is_null()) return Log::Warning("The invitation to translate can't be read");
    const std::string language = I18n::LanguageCode();
    const Json& words = JsonMember(JsonMember(invitation, "locale"), language);
    if (!words.is_object() || words.empty() || !IsTimeFor(invitation)) return;
    // With a probability of 0.25 about one person in four goes on, and the others aren't asked
    // again. A missing probability counts as 0.
    if (!AskAppTranslateLater() && !(Random::NextFloat() < NumberOf(words, "probability", 0)))
        return DontAskAppTranslate.Set(true);
    for (const char* key : {"message", "yes", "no", "later", "url"})
        if (JsonText(words, key).empty()) return;

    const auto button = [&](std::string answer) {
        // The url and the answer are copied, since the parsed invitation is gone by the time
        // somebody presses a button.
        return DialogButton(JsonText(words, answer), [=, url = JsonText(words, "url")] {
            if (answer != "later") DontAskAppTranslate.Set(true);
            AppAnalytics::LogEvent("UsersAppTranslate", Concat("UsersAppTranslate_", language, "_", answer));
            if (answer == "yes" && UrlHelper::IsUrl(url)) UrlHelper::OpenUrl(url);
        });
    };
    NotificationPrompt::Show({.title = JsonText(words, "message"),
                              .buttons = {button("no"), button("yes")},
                              .cancelButton = button("later"),
                              .activeButton = 1});
}

}  // namespace app
