#pragma once

#include "app/shell/AppScreen.h"
#include "app/ui/toolbars/TabCanvasController.h"
#include "app/ui/toolbars/TabItem.h"

namespace app {

// The tabs along the home screen's lower edge: one for each view that exists. The highlight follows the view that is
// shown, however one got there.
class HomeTabs final : public ListCommand {
public:
    bool Enabled() const override;
    void SetSelectedItem(Ref<GalleryItem> item) override;

protected:
    void Init() override;

private:
    void Follow(const std::string& view);
    void Select(const Ref<GalleryItem>& tab);
};

// The application's first screen: kinds of rooms, projects, room shapes.
class HomeAppScreen final : public AppScreen {
public:
    static bool IsCurrent();
    void Started() override;
    void Dispose() override;
    void OnScreenResolutionChanged() override;
    // Where there is no way back, from any tab to the first one.
    void OnBackKey() override;

private:
    Ref<HomeTabs> tabs_;
    Ref<TabCanvasController> tabStrip_;
    Ref<SceneObject> panel_;
};

}  // namespace app
