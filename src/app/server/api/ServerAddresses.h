#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "document/retail/ShopAddresses.h"

namespace app {

// Where the services are: each a scheme and a host, without a slash at the end. A service whose address is empty is
// off: nothing is asked of it.
struct ServerAddresses {
    // One backend that is also share site, files host and models host, and that stands in for the sign-in providers.
    ServerAddresses(std::string backend = "");
    ServerAddresses(const char* backend) : ServerAddresses(std::string(backend)) {}
    // Those of resources/App/services.xml, each replaced by its environment variable where that is set. `server` is
    // what was said at the start: an address that takes the place of the backend's hosts, or "none".
    static ServerAddresses OfBuild(const std::optional<std::string>& server);
    // Those of this run.
    static ServerAddresses& Current();

    std::string backend, share, models, files;
    // Twins for where the hosts above can't be reached; see ServerDirectLinksController.
    std::string backendDirect, modelsDirect, filesDirect;
    std::string translation, ipLocation, videos;

    // A provider's sign-in page, and where it tells who signed in. Without them the backend answers in its place.
    std::string facebookSignIn, facebookGraph, facebookClientId;
    std::string googleSignIn, googleUserInfo, googleClientId, googleReturnScheme;
    bool hasAppleSignIn = false;  // the backend leads on to that provider's own page

    document::ShopAddresses shops;

    // Whole addresses of pages about the product, which open in the browser. What would lead to an empty one isn't
    // offered.
    struct Pages {
        std::string faq, releaseNotes, rating, chat, videoPlaylist;
        std::string instagram, facebook, youTube, pinterest;
        std::string supportMail;  // "name@host"
    } pages;

    std::vector<std::string> administratorIds;

    // Whether `url` is `host` or an address below it. Never for an empty host.
    static bool IsAt(std::string_view url, std::string_view host);
    // At the backend, the share site, the files host or the models host.
    bool IsOurs(std::string_view url) const;
    // Secrets travel only over https, or to this machine.
    static bool IsSafeForSecrets(const std::string& url);
};

}  // namespace app
