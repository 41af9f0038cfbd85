/*
 * Translates a text by the first source that can: the cache, the public service, then the backend.
 * A translation from the service is also sent to the backend, and what either of them gives is
 * cached. One flag is shared by all calls: when the service answers that it gets too many
 * requests, later calls go straight to the backend until Reset.
 */
#include "app/server/services/GoogleTranslateApi.h"

#include <nlohmann/json.hpp>

#include "app/server/api/ServerAddresses.h"
#include "app/server/api/ServerApi.h"
#include "document/core/CacheProvider.h"
#include "document/core/ErrorHelper.h"
#include "engine/base/Numbers.h"
#include "engine/base/PerRun.h"
#include "engine/base/Text.h"

namespace app {

using namespace document;

namespace {

constexpr int kTooManyRequests = 429;
PerRun<bool> useQuenderbyApi;

std::string BackendPath() { return ServerApi::BackendServerUrl() + "/accounts/translate"; }

// The answer's first element lists the translated pieces.
std::optional<std::string> ParseTranslation(const Json& answer) {
    // Reads the first text of each segment: [[["Guten Tag.","Hello."],["Danke.","Thanks."]]] gives
    // "Guten Tag. Danke." An answer of another shape gives none.
    if (!answer.is_array() || answer.empty() || !answer[0].is_array()) return {};
    std::vector<std::string> pieces;
    for (const Json& segment : answer[0])
        if (segment.is_array() && !segment.empty() && segment[0].is_string()) pieces.push_back(segment[0]);
    return Join(pieces, " ");
}

// The texts are taken by value, since this runs on its own and may outlast the translation that
// started it.
Routine PostTranslationToQuenderbyApi(std::string input, std::string to, std::string output) {
    Form form;
    form.Add("tl", to);
    form.Add("q", input);
    form.Add("r", output);
    const auto request = WebRequest::Post(BackendPath(), form);
    co_await request->Send();
    ErrorHelper::ProcessWebError(*request, "PostTranslationToQuenderbyApi Fail", {}, true);
}

}  // namespace

bool GoogleTranslateApi::Supported() { return !ServerAddresses::Current().translation.empty(); }

void GoogleTranslateApi::Translate(const std::string& input, const std::string& fromLanguageCode,
                                   const std::string& toLanguageCode, std::function<void(std::string)> callback) {
    StartRoutine(ServerApi::Host(), TranslateAsync(input, fromLanguageCode, toLanguageCode, std::move(callback)));
}

Routine GoogleTranslateApi::TranslateAsync(std::string input, std::string from, std::string to,
                                           std::function<void(std::string)> callback) {
    if (IsBlank(input)) co_return callback("");
    // The languages belong to the key: "Hi" from "auto" to "de" is kept as "Hiautode", apart from
    // its translation into French.
    const std::string key = input + from + to;
    if (CacheProvider::Exists(key, true))
        if (const auto known = CacheProvider::GetItem(key)) co_return callback(*known);

    std::optional<std::string> text;
    if (Supported() && !useQuenderbyApi) {
        const auto request = WebRequest::Get(Concat(ServerAddresses::Current().translation,
                                                    "/translate_a/single?client=gtx&sl=", UriEscaped(from),
                                                    "&tl=", UriEscaped(to), "&dt=t&q=", UriEscaped(input)));
        co_await request->Send();
        if (request->IsOk()) text = ParseTranslation(ParseJson(request->Answer()));
        // Set before the backend's turn below, so the call that meets the limit can still be
        // answered there.
        if (request->Status() == kTooManyRequests) useQuenderbyApi = true;
        // Started as a routine of its own, so the caller doesn't wait for the backend to take it.
        if (text && !text->empty() && ServerApi::HasBackend())
            StartRoutine(ServerApi::Host(), PostTranslationToQuenderbyApi(input, to, *text));
    }
    // After another failure of the service, such as a 500, the flag is still false; the backend
    // isn't asked and the caller gets the input.
    if (!text && (useQuenderbyApi || !Supported()) && ServerApi::HasBackend()) {
        const auto request = WebRequest::Get(BackendPath() + "?tl=" + UriEscaped(to) + "&q=" + UriEscaped(input));
        co_await request->Send();
        if (!ErrorHelper::ProcessWebError(*request, "Quenderby Translation API error.", {404}, true) &&
            !request->Answer().empty())
            text = MakeValidUtf8(request->Answer());
    }
    // The input that stands in for a missing translation isn't saved, so a later call tries again.
    if (text) CacheProvider::SaveItem(key, *text, true);
    callback(text.value_or(input));
}

void GoogleTranslateApi::Reset() { useQuenderbyApi = false; }

}  // namespace app
