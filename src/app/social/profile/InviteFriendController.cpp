/*
 * Keeps invited ids in one comma-joined setting that is read and rewritten whole: with a,b stored,
 * adding b changes nothing and adding c stores a,b,c.
 */
#include "app/social/profile/InviteFriendController.h"

#include <algorithm>

#include "engine/base/Text.h"

namespace app {

using namespace document;

std::vector<std::string> InviteFriendController::GetInvitedFriends() { return Split(InvitedUsersId(), ",", false); }

void InviteFriendController::AddInvitedFriend(const std::string& id) {
    std::vector<std::string> ids = GetInvitedFriends();
    if (std::ranges::count(ids, id) > 0) return;
    ids.push_back(id);
    InvitedUsersId.Set(Join(ids, ","));
}

}  // namespace app
