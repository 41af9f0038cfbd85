#pragma once

#include "app/server/account/UserTopInfo.h"
#include "app/server/api/ServerApi.h"
#include "document/storage/IProjectData.h"
#include "engine/base/Text.h"

// What the files of SocialApi share.
namespace app::social {

// On the backend's main host, with each id as one step of the path for "{0}", "{1}". Empty when an id is.
inline std::string Address(const std::string& path, std::vector<std::string> ids = {}) {
    for (std::string& id : ids) {
        if (id.empty()) return "";
        id = ServerApi::PathPart(id);
    }
    return ServerApi::BackendServerUrl() + Filled(path, ids);
}

// As the account. Fails at once without an address.
inline void Send(WebRequestMethod method, const std::string& url, std::function<void(bool)> callback,
                 const Form& fields = {}) {
    if (url.empty()) return callback(false);
    ServerApi::SendAuthorizedRequest(
        url, method, [callback](bool success, int) { callback(success); }, fields);
}

// Never none.
inline Ref<UserTopInfo> OwnerOf(const document::IProjectData& project) {
    return UserTopInfo::FixCurrent(project.Owner().As<UserTopInfo>());
}

}  // namespace app::social
