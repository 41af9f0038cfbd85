#pragma once

#include "app/gallery/data/OnlineProjectList.h"
#include "app/shell/ScreenView.h"
#include "app/ui/gallery/GalleryController.h"

namespace app {

class DesignFilterStrip;

// The gallery of designs under its presets and filters: the home screen's tab of ideas, or a screen of its own from
// which a new room begins.
//
// It is entered with "command" (an OnlineProjectList as Ref<Object>; else it makes one), "roomType", "roomSize",
// "areaFrom", "areaTo", "viewMode" and "scrollPos", and hands the same back. So the list lives on while the person
// looks at one of its designs, and they come back to where they were.
class OnlineProjectsView final : public ScreenView {
public:
    // Before the tab of ideas is entered afresh: no filter is set, and the tab's dot goes.
    static void ResetIdeas();

    void EnterView(const Parameters& parameters) override;
    void ExitView() override;
    void ScreenResolutionChanged() override;
    Parameters GetBackParameters() const override;

private:
    void FillToolbars();
    void ShowTitle() const;
    // How much of the screen's top isn't its own.
    float Top() const;
    void OpenSelected();

    bool isIdeasTab_ = false;
    bool leaveProjectList_ = true;
    Ref<OnlineProjectList> projectList_;
    WeakRef<UIGalleryBase> gallery_;
    Ref<GalleryController> controller_;
    WeakRef<DesignFilterStrip> strip_;
    std::vector<Subscription> listening_;
};

}  // namespace app
