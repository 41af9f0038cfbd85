#pragma once

#include "app/social/profile/ProfileCommands.h"
#include "app/social/profile/UserInfoController.h"
#include "app/social/profile/UserSummaryController.h"
#include "app/ui/toolbars/TabCanvasController.h"

namespace app {

// What stands above a profile's galleries: the person's card with counters and about text, the button to follow them,
// and the tabs. It slides away with a gallery until only the tabs are left below the screen's bar.
class ProfileHeader final : public Object {
public:
    // It owns the tabs.
    ProfileHeader(SceneObject& parent, Ref<UserTopInfo> user, Ref<ProfileTabs> tabs)
        : parent_(&parent), user_(std::move(user)), tabs_(std::move(tabs)) {}

    const Ref<UserTopInfo>& User() const { return user_; }
    // The same person with their followers, and whom they follow.
    void TakeFullProfile(const Ref<UserInfo>& full);
    void SetRewardCount(int count) const { UpdateFollowToolbar("Rewards", count); }
    // For commands that follow or unfollow the person.
    FollowCommand::Followed FollowHandler();

    // Interface units from the screen's upper edge to the galleries.
    float GalleryTopOffset() const { return FullUserInfoHeight() + kTabsHeight; }
    // After the screen has changed.
    void UpdateLayout();
    // What is below it has been scrolled that far.
    void Slide(float scrolled);
    void Dispose();

protected:
    void Init() override;

private:
    static constexpr float kTabsHeight = 50;

    float UserInfoHeight() const { return user_->IsCurrent() ? 170 : 190; }
    float FullUserInfoHeight() const;
    // Elsewhere the button to follow takes their place.
    bool ShowsTabs() const;
    bool HasLists() const { return bool(user_.As<UserInfo>()); }
    void InitCounters();
    void UpdateCounters() const;
    void UpdateFollowToolbar(const char* name, int value) const;
    void InitFollowButtons();
    // Also when the lists are still on their way.
    void ShowList(bool isFollowers);

    WeakRef<SceneObject> parent_, panel_;
    Ref<UserTopInfo> user_;
    Ref<ProfileTabs> tabs_;
    Ref<TabCanvasController> tabStrip_;
    Ref<UserInfoController> card_;
    WeakRef<UserSummaryController> summary_;
    Subscription following_;
    std::function<void()> showAwaited_;  // the list that was tapped before it was there
    std::optional<float> scrolled_;
};

}  // namespace app
