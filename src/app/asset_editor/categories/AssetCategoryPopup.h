#pragma once

#include "app/asset_editor/categories/AssetCategorySearchFilter.h"
#include "app/editor/finishes/MaterialsPopupBase.h"

namespace app {

// The sheet in which an asset's category is chosen: a search field over a row of categories. It owns the filter, and
// closes when the choice is final.
class AssetCategoryPopup final : public MaterialsPopupBase {
public:
    static void Show(const Ref<AssetCategorySearchFilter>& filter) { Make<AssetCategoryPopup>(filter); }

private:
    template <class T, class... Args>
    friend Ref<T> engine::Make(Args&&... args);
    explicit AssetCategoryPopup(Ref<AssetCategorySearchFilter> filter)
        : MaterialsPopupBase(false), filter_(std::move(filter)) {}

    void Init() override;
    Toolbar& InitializeToolbar() override;
    void SetSize() override;
    void RefreshSearchField();

    Ref<AssetCategorySearchFilter> filter_;
    WeakRef<SceneObject> search_;
};

}  // namespace app
