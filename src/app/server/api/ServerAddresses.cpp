/*
 * Gathers the addresses of the backend and of other services, and judges whether a URL belongs to
 * the app's own hosts. OfBuild reads each setting by name, from the environment before the
 * App/services resource; a server given by the caller replaces only the hosts. It returns a new
 * table and leaves Current as it is, so the caller has to store the result there.
 */
#include "app/server/api/ServerAddresses.h"

#include <cstdlib>

#include <pugixml.hpp>

#include "engine/base/PerRun.h"
#include "engine/base/Regex.h"
#include "engine/base/Text.h"
#include "engine/resources/Resources.h"

namespace app {

using namespace engine;

namespace {

// IsAt looks for the slash after the host, so a host that kept its own would match hardly any
// path.
std::string WithoutEndSlash(std::string address) {
    while (address.ends_with('/')) address.pop_back();
    return address;
}

}  // namespace

ServerAddresses::ServerAddresses(std::string address) {
    // One address serves all four hosts until OfBuild finds separate ones.
    backend = share = models = files = WithoutEndSlash(std::move(address));
}

ServerAddresses ServerAddresses::OfBuild(const std::optional<std::string>& server) {
    pugi::xml_document settings;
    settings.load_string(Resources::Read("App/services").value_or("").c_str());
    const auto read = [&](const std::string& name) {
        // Hyphens become underscores and letters capitals in the variable's name. A variable that
        // is set but empty still wins, and so blanks the setting.
        const char* variable = std::getenv(("MARBELVINE_" + ToUpper(Replaced(name, "-", "_"))).c_str());
        return WithoutEndSlash(Trimmed(variable ? variable : settings.document_element().child_value(name.c_str())));
    };

    // No value takes the build's own backend, "none" leaves the hosts empty, and anything else is
    // the address itself.
    ServerAddresses addresses(!server ? read("backend") : *server == "none" ? "" : *server);
    if (!server) {
        for (const auto& [name, host] :
             {std::pair{"share", &addresses.share}, {"models", &addresses.models}, {"files", &addresses.files}})
            if (const std::string own = read(name); !own.empty()) *host = own;
        addresses.backendDirect = read("backend-direct");
        addresses.modelsDirect = read("models-direct");
        addresses.filesDirect = read("files-direct");
    }
    addresses.translation = read("translation");
    addresses.ipLocation = read("ip-location");
    addresses.videos = read("videos");
    addresses.facebookSignIn = read("facebook-sign-in");
    addresses.facebookGraph = read("facebook-graph");
    addresses.facebookClientId = read("facebook-client-id");
    addresses.googleSignIn = read("google-sign-in");
    addresses.googleUserInfo = read("google-user-info");
    addresses.googleClientId = read("google-client-id");
    addresses.googleReturnScheme = read("google-return-scheme");
    addresses.hasAppleSignIn = read("apple-sign-in") == "true";
    addresses.shops = {.store = read("store"),
                       .search = read("store-search"),
                       .pageCleaner = read("page-cleaner"),
                       .hasAffiliateShop = read("affiliate-shop") == "true"};
    for (const std::string country : document::ShopAddresses::kNationalStores)
        addresses.shops.national[country] = read("store-" + country);
    addresses.pages = {.faq = read("faq-page"),
                       .releaseNotes = read("release-notes-page"),
                       .rating = read("rating-page"),
                       .chat = read("chat-page"),
                       .videoPlaylist = read("video-playlist-page"),
                       .instagram = read("instagram-page"),
                       .facebook = read("facebook-page"),
                       .youTube = read("youtube-page"),
                       .pinterest = read("pinterest-page"),
                       .supportMail = read("support-mail")};
    addresses.administratorIds = Split(Replaced(read("administrator-ids"), " ", ""), ",", false);
    return addresses;
}

ServerAddresses& ServerAddresses::Current() {
    static PerRun<ServerAddresses> addresses;
    return *addresses;
}

bool ServerAddresses::IsAt(std::string_view url, std::string_view host) {
    return !host.empty() && url.starts_with(host) &&
           (url.size() == host.size() || url[host.size()] == '/' || url[host.size()] == '?');
}

bool ServerAddresses::IsOurs(std::string_view url) const {
    return std::ranges::any_of(
        std::array{&backend, &share, &models, &files, &backendDirect, &modelsDirect, &filesDirect},
        [&](const std::string* host) { return IsAt(url, *host); });
}

bool ServerAddresses::IsSafeForSecrets(const std::string& url) {
    // Plain http is accepted only for this machine. The host must end at a port, slash, question
    // mark or the end of the text, so a longer name that begins with localhost fails.
    static const auto* safe =
        new Regex(R"((?i)^(https://|http://(localhost|127(\.[0-9]{1,3}){3}|\[::1\])(:[0-9]+)?([/?]|\z)))");
    return bool(safe->Find(url));
}

}  // namespace app
