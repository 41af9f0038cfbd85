#pragma once

#include "document/core/Settings.h"

namespace app {

// The friends whom the user has invited, for the reward that counts them.
class InviteFriendController {
public:
    static constexpr document::Setting<std::string> InvitedUsersId{"InvitedUsersId"};  // joined by ","

    static std::vector<std::string> GetInvitedFriends();
    // Each counts once.
    static void AddInvitedFriend(const std::string& id);
};

}  // namespace app
