#pragma once

#include "app/shell/ScreenView.h"
#include "app/social/profile/ProfileHeader.h"
#include "app/social/profile/TopUserGroupsController.h"
#include "app/social/rewards/RewardsList.h"
#include "app/ui/commands/ProjectList.h"
#include "app/ui/gallery/GalleryController.h"

namespace app {

// A person's profile on the home screen: their posts and, on the user's own, also drafts, rewards and rankings.
//
// Its parameters, all optional: "userTopInfo" (else the user), "currentTabId" (see ProfileTabs), "command" (a
// ProjectList of the posts, which becomes this view's), "scrollPos" (a float, for the rewards).
class ProfileView final : public ScreenView {
public:
    // The view that is shown, when it is one.
    static ProfileView* Current();
    // Rows of the grids, for this screen.
    static std::vector<std::vector<int>> CardRowsPattern();

    bool IsOtherUser() const { return header_ && !header_->User()->IsCurrent(); }
    void OnClickDraft();
    // The user's friends were followed after a sign-in.
    void UpdateFollowingOnLogin();

    void EnterView(const Parameters& parameters) override;
    void ExitView() override;
    void ScreenResolutionChanged() override;
    Parameters GetBackParameters() const override;
    // The head follows what is scrolled.
    void LateStep() override;

private:
    // A list with the gallery that shows it.
    struct Grid {
        Ref<ProjectList> list;
        WeakRef<UIGalleryBase> gallery;
        Ref<GalleryController> controller;
        bool isHandedOn = false;  // the list is the next screen's
    };

    void FillToolbars() const;
    void InitGrid(Grid& grid, Ref<ProjectList> list, const char* name);
    void RefreshGrid(const Grid& grid) const;
    static bool CanScroll(const Grid& grid);
    void OnChosen(Grid& grid);
    static void DisposeGrid(Grid& grid);
    void InitRewards();
    void OnTopUpdated() const;
    void OnTabClick(const std::string& tabId);
    float RewardsScroll() const;
    void RequestFullProfile();
    void FollowSignIn();

    Ref<SceneObject> root_, rewardsPage_;
    Ref<ProfileTabs> tabs_;
    Ref<ProfileHeader> header_;
    std::string currentTabId_;
    Grid posts_, drafts_;
    Ref<RewardsList> rewardsList_;
    Ref<GalleryController> rewardsController_;
    Ref<TopUserGroupsController> topList_;
    std::vector<Subscription> listening_;
};

}  // namespace app
