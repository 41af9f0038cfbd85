#include "app/social/profile/InviteFriendController.h"

#include <algorithm>

#include "engine/base/Text.h"

namespace app {

std::vector<std::string> InviteFriendController::GetInvitedFriends() { return Split(InvitedUsersId(), ",", false); }

bool InviteFriendController::AddInvitedFriend(const UserTopInfo& user) {
    std::vector<std::string> ids = GetInvitedFriends();
    if (user.id.empty() || std::ranges::find(ids, user.id) != ids.end()) return false;
    ids.push_back(user.id);
    InvitedUsersId.Set(Join(ids, ","));
    return true;
}

}  // namespace app
