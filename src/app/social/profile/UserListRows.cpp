/*
 * Fills the rows of people in the lists of likes and followers. The base Load names the cell after
 * the user's id and hands it to the virtual UpdateData; each derived row calls the base version
 * first, for name and avatar, and then sets up its own buttons. In a follower row a tap goes
 * through Follow to a FollowCommand, whose answer updates the profile's `following` and then the
 * two buttons.
 */
#include "app/social/profile/UserListRows.h"

#include "app/social/profile/ProfileNavigation.h"
#include "app/social/widgets/SocialParts.h"
#include "document/core/AppAnalytics.h"

namespace app {

using namespace social;

void SocialListUserInfoController::Load(Rectangle* itemTemplate) {
    SheetRow::Load(itemTemplate);
    if (!itemTemplate) return;
    itemTemplate->Owner().SetName(id);
    UpdateData(itemTemplate->Owner());
}

void SocialListUserInfoController::UpdateData(const SceneObject& cell) {
    SetPlainText(cell, "Username", ShortName(*user_));
    ShowAvatar(Part<Image>(cell, "Avatar"), *user_);
    OpenProfileBy(cell, "AvatarMask");
    OpenProfileBy(cell, "Username");
}

void SocialListUserInfoController::OpenProfileBy(const SceneObject& cell, const char* button) const {
    // The tap holds the user and not the row, so it needs nothing of the row when it comes.
    OnTap(cell, button, [user = user_] { NavigateUserProfile(user); });
}

void LikeListUserInfoController::UpdateData(const SceneObject& cell) {
    SocialListUserInfoController::UpdateData(cell);
    OpenProfileBy(cell, "GoToButton");
    ShowPart(cell, "GoToButton", user_->IsCurrent() || user_->loggedIn);
}

void FollowerListUserInfoController::UpdateData(const SceneObject& cell) {
    SocialListUserInfoController::UpdateData(cell);
    OnTap(cell, "FollowButton", [this] { Follow(true); });
    OnTap(cell, "UnfollowButton", [this] { Follow(false); });
    UpdateButtonState();
}

// The profile hears of it also when the list was closed meanwhile.
void FollowerListUserInfoController::Follow(bool isFollow) {
    // A tap is dropped while the last command isn't enabled, and when the button for this
    // direction shouldn't be visible.
    if ((command_ && !command_->Enabled()) || !FollowCommand::IsVisible(user_, isFollow)) return;
    command_ = Make<FollowCommand>(
        user_, isFollow, [row = WeakRef(this), user = user_, profile = currentUserInfo_, isFollow](bool success) {
            if (success && profile && profile->IsCurrent())
                if (const auto entry = FollowCommand::ToToggle(profile->following, user, isFollow))
                    profile->UpdateFollowing(entry);
            if (row) row->UpdateButtonState();
        });
    command_->Click();
    document::AppAnalytics::LogEvent("SocialFollow", command_->GetLogEventId());
}

void FollowerListUserInfoController::UpdateButtonState() const {
    // The answer to a command can come while the row has no cell. Nothing is lost then, as
    // UpdateData calls this again for the next cell.
    if (!ItemTemplate()) return;
    ShowPart(ItemTemplate()->Owner(), "FollowButton", FollowCommand::IsVisible(user_, true));
    ShowPart(ItemTemplate()->Owner(), "UnfollowButton", FollowCommand::IsVisible(user_, false));
}

}  // namespace app
