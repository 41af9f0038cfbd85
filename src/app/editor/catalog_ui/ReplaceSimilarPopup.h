#pragma once

#include "app/editor/catalog_ui/FurnitureInfoDatasource.h"
#include "app/editor/catalog_ui/FurnitureList.h"
#include "app/ui/gallery/GalleryController.h"
#include "app/ui/popups/BottomSheetPopup.h"
#include "app/ui/toolbars/TabCanvasController.h"

namespace app {

// One row of items like the selected one: each tap replaces it, and the sheet stays for the next try. It hangs from the
// top where that leaves the item in sight. Doors and windows have tabs.
class ReplaceSimilarPopup final : public BottomSheetPopup {
public:
    // Without a list: that of the selected item's category, on that tab where it has one of this number. Nothing opens
    // when there is none.
    static void Create(int activeTabIndex = -1, Ref<FurnitureList> list = nullptr);

    void DestroyPopup() override;

private:
    template <class T, class... Args>
    friend Ref<T> engine::Make(Args&&... args);
    ReplaceSimilarPopup(FurnitureInfoDatasource source, Ref<ViewSelectorCommand> tabs, Ref<FurnitureList> list);
    void Init() override;
    bool ShowFromTop() const;
    void AddTabs();
    void LoadGallery();
    void InitFilter(const Ref<ListCommand>& filter);
    void Unload();

    FurnitureInfoDatasource source_;
    Ref<ViewSelectorCommand> tabs_;  // they own their lists
    Ref<FurnitureList> list_;
    Ref<TabCanvasController> strip_, filterTabs_;
    Ref<GalleryController> tiles_, chips_;
    Ref<SceneObject> rows_;
    Subscription filtering_;
};

}  // namespace app
