/*
 * Sorts the links that come from outside. Some are dropped at once, and one with an unexpected
 * path is only logged; the return of a sign-in goes to its provider, and the rest become a
 * navigation. Logs and usage events get the part before the query, while the provider reads the
 * whole path.
 */
#include "app/server/services/DeepLinkListener.h"

#include "app/server/account/SignInProviders.h"
#include "app/server/api/ServerAddresses.h"
#include "app/shell/App.h"
#include "document/core/AppAnalytics.h"
#include "document/core/AppSettingsController.h"
#include "document/core/ErrorHelper.h"
#include "engine/base/Text.h"

namespace app {

namespace {

SignInProvider::Values QueryOf(const std::string& link) {
    SignInProvider::Values values;
    const size_t start = link.find_first_of("?#");
    if (start == std::string::npos) return values;
    // Query and fragment are read as one list, and only the first "=" divides a pair:
    // "?a=1#b=x%20y=" gives a the value "1" and b the value "x y=".
    for (const std::string& pair : Split(Replaced(link.substr(start + 1), "#", "&"), "&", false))
        if (const size_t equals = pair.find('='); equals != std::string::npos)
            values[pair.substr(0, equals)] = UriUnescaped(pair.substr(equals + 1));
    return values;
}

}  // namespace

void DeepLinkListener::LinkActivated(const std::string& link) {
    const std::string& googleScheme = ServerAddresses::Current().googleReturnScheme;
    // Every text starts with an empty one, so without the check for an empty scheme each link
    // would be dropped.
    if (link.empty() || link.starts_with("fb") || (!googleScheme.empty() && link.starts_with(googleScheme))) return;

    const std::string path = App::FormatProjectUrl(link), place = path.substr(0, path.find_first_of("?#"));
    // Our own hosts may be mere numbers.
    if (!Contains(path, "marbelvine") && !path.starts_with('/') && !ServerAddresses::Current().IsOurs(path))
        return ErrorHelper::LogError("unexpected deep link path:" + place);
    AppAnalytics::LogEvent("Default", "Deeplink", place);

    const std::string_view root = App::NativeRootPath;
    const auto parts = Split(place.starts_with(root) ? place.substr(root.size()) : "", "/", false);
    if (const SignInProvider* provider = parts.size() == 1 ? SignInProvider::Named(parts[0]) : nullptr)
        return App::CheckIsReadyForNavigate(
            [provider, values = QueryOf(path)] { provider->ProcessManualLogin(values); });

    // A sign-in's return has left above, so it changes no settings.
    AppSettingsController::ApplyStartupAppSettings(link);
    App::ForceNavigate(path);
}

}  // namespace app
