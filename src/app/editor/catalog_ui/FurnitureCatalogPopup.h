#pragma once

#include "app/shell/gestures/GestureSystem.h"
#include "app/ui/popups/Popup.h"
#include "app/ui/widgets/View.h"

namespace app {

class UIGalleryBase;

// What stands in the catalog's panel: a head with the title, the way back and the search, and room for one page.
class FurnitureCatalogMain final : public IViewPanel {
public:
    explicit FurnitureCatalogMain(Rectangle& panel);

    Rectangle& Instance() override { return *panel_; }
    Rectangle& Gallery() override { return *gallery_; }
    void ToggleSearch(bool isShown) override;
    void UpdatePanel(const std::string& title) override;
    // That of the page's items, or none.
    UIGalleryBase* GetUITileGallery() const;

private:
    WeakRef<Rectangle> panel_, gallery_;
};

// The catalog's panel, which slides in from the side where lines end. The editor's toolbars make room for it; a tap
// beside it closes it, a stroke towards its edge goes back one page. FurnitureCatalogController says what it shows.
class FurnitureCatalogPopup final : public Popup {
public:
    FurnitureCatalogPopup();

    // It has room for two items side by side.
    static bool IsWide();
    FurnitureCatalogMain& Main() { return *main_; }
    bool IsClosing() const { return isClosing_; }

    // Both slide it out; then it is destroyed.
    void Dispose() override;
    void HidePopup() override { Dispose(); }
    void DestroyPopup() override;
    void Leave() override;

protected:
    void Init() override;

private:
    Rectangle& Panel() const { return *Rectangle::Of(Instance()->Find("PopupRect").Get()); }
    void Place();
    void KeepPlanInSight();
    void GiveWay();
    void OnSwipe(const SwipeEvent& swipe) const;

    std::optional<FurnitureCatalogMain> main_;
    Ref<Background> beside_;
    bool isClosing_ = false, isGone_ = false;
};

}  // namespace app
