#pragma once

#include "app/social/profile/FollowCommand.h"
#include "app/ui/commands/ListCommand.h"

namespace app {

// The tabs of a profile. Another person's has only their posts.
class ProfileTabs final : public ListCommand {
public:
    static constexpr char PublishedPhotosTabId[] = "PublishedPhotosGallery", AllPhotosTabId[] = "AllPhotosGallery",
                          RewardsTabId[] = "RewardsGallery";

    // `onClick` gets the id of a tab that takes another's place.
    ProfileTabs(std::function<void(const std::string& id)> onClick, bool isOtherUser)
        : onClick_(std::move(onClick)), isOtherUser_(isOtherUser) {}

    // Without a tab of that name the one at `defaultIndex`; none for -1.
    void SetTab(const std::string& tabName, int defaultIndex = -1);
    void Dispose() override;

protected:
    void Init() override;

private:
    std::function<void(const std::string&)> onClick_;
    bool isOtherUser_;
    std::string currentGalleryName_ = PublishedPhotosTabId;
    Subscription selection_;
};

// The menu of another person's profile: unfollow, share, report.
class ShowProfileMenu final : public Command {
public:
    ShowProfileMenu(Ref<UserTopInfo> userInfo, FollowCommand::Followed onFollowed)
        : userInfo_(std::move(userInfo)), onFollowed_(std::move(onFollowed)) {}
    bool Visible() const override { return Command::Visible() && userInfo_ && !userInfo_->IsCurrent(); }
    void Click() override;

private:
    Ref<UserTopInfo> userInfo_;
    FollowCommand::Followed onFollowed_;
};

}  // namespace app
