#pragma once

#include "app/editor/finishes/MaterialsPopupBase.h"

namespace app {

class TabCanvasController;
class ViewSelectorCommand;

// The sheet for an item's colours, its parts or a kitchen's style: a title, tabs where there are several lists, the
// list's filters, and its tiles. Where it would cover what is selected, it hangs from the top.
//
//     const auto sheet = Make<MaterialsPopup>(true);
//     sheet->AddApplyToAll(Make<ApplyMaterialToAllCabinets>());
//     sheet->Show(list);
class MaterialsPopup final : public MaterialsPopupBase {
public:
    // `closeCallback` runs once, when it begins to close.
    explicit MaterialsPopup(bool destroyActivePopup, std::function<void()> closeCallback = nullptr);
    ~MaterialsPopup() override;

    // Each of their views holds a list. The sheet then owns them.
    void AddTabs(Ref<ViewSelectorCommand> tabs);
    void Show(const Ref<ListCommand>& list);

    void Dispose() override;
    void DestroyPopup() override;

private:
    void ShowList(const Ref<ListCommand>& list);
    void InitFilter(const Ref<ListCommand>& filter);
    void DisposeFilter();

    std::function<void()> closeCallback_;
    Ref<ViewSelectorCommand> tabs_;
    Ref<TabCanvasController> strip_;
    Ref<SceneObject> filterContainer_;
    Ref<GalleryController> chips_;
    Subscription filtering_;
};

}  // namespace app
