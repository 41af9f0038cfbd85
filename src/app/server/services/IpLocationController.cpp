/*
 * Fetches the device's location once and reads single fields from it. Load asks the service only
 * while nothing is stored, and LoadUrl stores the answer as raw text. The getters go through
 * TextOf, which keeps the parsed form beside the text it came from.
 */
#include "app/server/services/IpLocationController.h"

#include <nlohmann/json.hpp>

#include "app/server/api/ServerAddresses.h"
#include "app/server/api/ServerApi.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "engine/base/Log.h"
#include "engine/base/Regex.h"
#include "engine/base/Text.h"

namespace app {

using namespace document;

namespace {

Routine LoadUrl(std::string url) {
    const auto request = WebRequest::Get(url);
    request->largestAnswer = 64 << 10;
    co_await request->Send();
    // Nothing is stored after a failure, so the next Load asks again.
    if (ErrorHelper::ProcessWebError(*request, "IpLocation load error.")) co_return;
    // A hotel's log-in page would else be the location for ever.
    if (ParseJson(request->Answer()).is_object()) IpLocationController::LocationString.Set(request->Answer());
    else Log::Warning("IpLocation load error. The answer is unreadable.");
}

std::string TextOf(const char* key) {
    static auto* read = new std::pair<std::string, Json>();
    // Parses only when the setting's text has changed. The pair starts with an empty text, so an
    // empty setting isn't parsed at all.
    if (std::string stored = IpLocationController::LocationString(); stored != read->first) {
        *read = {stored, ParseJson(stored)};
        if (!stored.empty() && read->second.is_null()) Log::Warning("The stored location is unreadable.");
    }
    return JsonMember(read->second, key).is_string() ? JsonText(read->second, key) : "";
}

}  // namespace

void IpLocationController::Load() {
    const std::string& service = ServerAddresses::Current().ipLocation;
    // The language counts only for this one request; a stored answer stays as it is when the
    // language changes later.
    if (!service.empty() && LocationString().empty())
        StartRoutine(ServerApi::Host(), LoadUrl(service + "/json?lang=" + UriEscaped(I18n::LanguageCodeUI())));
}

std::string IpLocationController::City() {
    std::string city = TextOf("city");
    // "Frankfurt (Oder)" becomes "Frankfurt".
    if (Contains(city, "(")) city = Trimmed(Regex(R"( \([^()]*\))").Replace(city, ""));
    return city == "Moscow" && I18n::LanguageCodeUI() == "ru" ? "Москва" : city;
}

std::string IpLocationController::Country() { return TextOf("country"); }
std::string IpLocationController::CountryCode() { return ToUpper(TextOf("countryCode")); }

}  // namespace app
