#pragma once

#include "app/server/account/UserTopInfo.h"
#include "app/shell/ScreenView.h"
#include "app/ui/gallery/GalleryController.h"

namespace app {

class OnlineProjectList;

// A person's posts, or a single one, as whole cards. It goes back by itself when there are none.
//
// Its parameters, all optional: "userTopInfo"; "command" (an OnlineProjectList, which becomes this view's; else that
// person's posts, or the user's); "id" (the index of the card to begin with); "showComment" ("True" opens the first
// card's comments); "scrollPos" (a float); "currentTabId" (passed on).
class PublishedProjectsView final : public ScreenView {
public:
    PublishedProjectsView();
    ~PublishedProjectsView() override;

    void EnterView(const Parameters& parameters) override;
    void ExitView() override;
    void ScreenResolutionChanged() override;
    Parameters GetBackParameters() const override;

private:
    void TakeList(const Parameters& parameters);
    void FillToolbars();
    void OnItemsChanged();
    void OnChosen();

    Ref<UserTopInfo> currentUser_;  // none unless it was given
    Ref<OnlineProjectList> projectList_;
    WeakRef<UIGalleryBase> gallery_;
    Ref<GalleryController> controller_;
    Ref<SceneObject> title_;
    std::string currentTabId_;
    mutable bool leaveProjectList_ = false;
    bool showsComments_ = false, isLeaving_ = false;
    std::vector<Subscription> listening_;
};

}  // namespace app
