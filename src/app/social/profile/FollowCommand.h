#pragma once

#include "app/server/account/UserTopInfo.h"
#include "app/ui/commands/Command.h"

namespace app {

// Follows somebody, or ends that. Of the two, the one that would change something is visible.
class FollowCommand final : public Command {
public:
    using Followed = std::function<void(bool success)>;

    FollowCommand(Ref<UserTopInfo> user, bool isFollow, Followed onFollowed = nullptr)
        : userInfo_(std::move(user)), isFollow_(isFollow), onFollowed_(std::move(onFollowed)) {}

    static bool IsVisible(const Ref<UserTopInfo>& user, bool isFollow);
    bool Visible() const override { return IsVisible(userInfo_, isFollow_); }
    // Not while its request is on its way.
    bool Enabled() const override { return isEnabled_; }
    void Click() override;

    // What to toggle in one of a profile's lists so that it holds `user` or doesn't; none when that is so already.
    static Ref<UserTopInfo> ToToggle(const UserTopInfo::List& list, const Ref<UserTopInfo>& user, bool isListed);

private:
    Ref<UserTopInfo> userInfo_;
    bool isFollow_, isEnabled_ = true;
    Followed onFollowed_;
};

// All of them at once, without a word.
void FollowFriends(const UserTopInfo::List& friends);

// Opens the dialog for signing in; hidden once somebody has.
class ChooseSignIn final : public Command {
public:
    bool Visible() const override;
    void Click() override;
};

}  // namespace app
