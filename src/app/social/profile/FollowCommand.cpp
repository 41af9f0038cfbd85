/*
 * Sends follow and unfollow requests through SocialApi and decides when each may be offered. A
 * click locks the command until the answer comes, then passes the result to the owner's callback,
 * where ToToggle helps to bring a follower list into line.
 */
#include "app/social/profile/FollowCommand.h"

#include <algorithm>

#include "app/server/account/SignInDialogController.h"
#include "app/server/account/UserProfile.h"
#include "app/social/api/SocialApi.h"

namespace app {

bool FollowCommand::IsVisible(const Ref<UserTopInfo>& user, bool isFollow) {
    return user && SocialApi::IsFollowing(user) != isFollow && !(isFollow && user->IsCurrent()) && user->loggedIn;
}

void FollowCommand::Click() {
    // Testing and locking in one exchange keeps a second click from sending the request twice.
    if (!std::exchange(isEnabled_, false) || !userInfo_ || (isFollow_ && userInfo_->IsCurrent())) return;
    // The captured Ref keeps the command alive until the answer.
    SocialApi::FollowProfile(userInfo_, isFollow_, [self = Ref(this)](bool success) {
        self->isEnabled_ = true;
        if (!success) SocialApi::Tell(false);
        if (self->onFollowed_) self->onFollowed_(success);
    });
}

// By id: the user's own record has another avatar than the one that the server tells of them.
Ref<UserTopInfo> FollowCommand::ToToggle(const UserTopInfo::List& list, const Ref<UserTopInfo>& user, bool isListed) {
    // A user in the list but unwanted gives the list's own entry; one wanted but missing gives
    // `user`.
    const auto entry = std::ranges::find_if(list, [&](const auto& each) { return each->UserId() == user->UserId(); });
    if (entry == list.end()) return isListed ? user : nullptr;
    return isListed ? nullptr : *entry;
}

void FollowFriends(const UserTopInfo::List& friends) {
    for (const auto& user : friends)
        if (!SocialApi::IsFollowing(user) && !user->IsCurrent()) SocialApi::FollowProfile(user, true, [](bool) {});
}

bool ChooseSignIn::Visible() const {
    return Command::Visible() && ServerApi::HasBackend() && !UserProfile::Current().IsAuthenticated();
}
void ChooseSignIn::Click() { SignInDialogController::Create(); }

}  // namespace app
