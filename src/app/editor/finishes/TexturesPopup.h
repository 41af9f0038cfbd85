#pragma once

#include <functional>
#include <optional>

#include "app/editor/finishes/MaterialList.h"
#include "app/editor/finishes/MaterialsPopupBase.h"
#include "app/editor/styles/FurnitureMaterialHelper.h"

namespace app {

class FilterStrip;
class TagsFilter;

// The editor of a surface's finish: a strip of the kinds of finishes over a grid of those of the chosen kind. The strip
// begins with a button for a photo, and may end with one for the fields of the present finish.
//
// On an upright phone it is a sheet, elsewhere a panel at the right; it moves to the opposite edge where it would hide
// what is selected. Without the switch `newTexturesGallery` it is always a sheet, with one row of tiles.
//
//     const auto sheet = Make<TexturesPopup>(true);
//     sheet->AddApplyToAll(Make<ApplyMaterialToAllWalls>());
//     sheet->Show(list, true, false);
class TexturesPopup final : public MaterialsPopupBase {
public:
    // `onClose` runs once, when it is gone.
    explicit TexturesPopup(bool destroyActivePopup, std::function<void()> onClose = nullptr);
    ~TexturesPopup() override;

    // Opens on the kind that the surface wears, and owns the list. `category`: the part of an item that is meant.
    void Show(const Ref<MaterialList>& list, bool withSettingsButton, bool fromTop,
              std::optional<FurnitureMaterialCategory> category = {});
    void DestroyPopup() override;

private:
    void Init() override;
    Toolbar& InitializeToolbar() override;

    // ---- The strip. Its buttons stand for the chips of the list's filter ----
    void InitHeader();
    void InitStrip(bool withSettingsButton);
    // None when the list has no chips.
    Ref<GalleryItem> FindActiveChip() const;

    // ---- What is shown below it ----
    void ShowKind(const Ref<GalleryItem>& chip);
    void LoadGalleryTab(const Ref<ListCommand>& command, bool isTexture) override;
    // Answers the colours of the chosen family.
    Ref<ListCommand> CreateColorFiltersGallery();
    void LoadSettingsTab();
    void DisposeGallery() override;

    // ---- Place and size ----
    bool IsPanel() const;
    void Place();
    void SetSize() override;
    void UpdateSize() override;
    void OnScreenResolutionChanged();

    const bool isOldStyle_ = MaterialList::OldStyle();
    std::function<void()> onClose_;
    Ref<MaterialList> list_;
    Ref<TagsFilter> ofKind_, ofFamily_;  // the list's tiles, narrowed once and twice
    Ref<GalleryItem> lastChip_;
    std::optional<FurnitureMaterialCategory> category_;
    bool wantsTop_ = false;

    WeakRef<FilterStrip> strip_;
    WeakRef<SceneObject> header_, families_, fade_, settings_;
    Ref<GalleryController> familiesController_;
};

}  // namespace app
