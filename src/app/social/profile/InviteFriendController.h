#pragma once

#include "app/server/account/UserTopInfo.h"
#include "document/core/Settings.h"

namespace app {

// The friends whom the user has invited, for the reward that counts them.
class InviteFriendController {
public:
    static constexpr document::Setting<std::string> InvitedUsersId{"InvitedUsersId"};  // joined by ","

    static std::vector<std::string> GetInvitedFriends();
    // False for somebody without an id, or who is among them.
    static bool AddInvitedFriend(const UserTopInfo& user);
};

}  // namespace app
