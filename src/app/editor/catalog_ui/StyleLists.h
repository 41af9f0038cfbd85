#pragma once

#include "app/editor/catalog_ui/FurnitureList.h"
#include "app/editor/finishes/MaterialList.h"

// Lists that change a style of the open project: see editor/styles.
namespace app {

class BaseModularStyleController;

// Which style a list is for. It is looked up when it is needed, since a list may outlast its project.
struct StyleChoice {
    enum Kind { BaseCabinets, WallCabinets, Frames, Countertop, Sofa };

    Kind kind;
    bool applyToAll = false;              // all items of the viewed room, not only the selected one
    std::optional<Kind> additional = {};  // is given the same finish

    // None without a project.
    BaseModularStyleController* Style() const;
    Ref<MaterialData> Get() const;
    // As one undo step.
    void Set(const Ref<MaterialData>& finish, bool forceUseBuiltInVariation) const;
    bool HasCustomColor() const;
};

// The finishes in which the catalog has a style's modules. The tiles are made when it is first shown.
class ModularFurnitureVariationList : public MaterialList {
public:
    ModularFurnitureVariationList(StyleChoice style, bool showMoreColors, bool isLargeThumbnail = false)
        : style_(style), showMoreColors_(showMoreColors), isLargeThumbnail_(isLargeThumbnail) {}

    Ref<MaterialData> Value() override { return style_.Get(); }
    void SetValue(Ref<MaterialData> value) override;
    void SetSelectedItem(Ref<GalleryItem> item) override;
    void Shown() override;

protected:
    ItemList CreateTextureItems() override { return {}; }
    MaterialFilters::Kinds GetFilterItems() const override { return {}; }
    Ref<MaterialListItem> DomainToItem(const Ref<MaterialData>& value) override;

private:
    StyleChoice style_;
    bool showMoreColors_, isLargeThumbnail_;
};

// Worktops: stone, wood, tiles, colours, or a photo.
class CountertopVariationList final : public ModularFurnitureVariationList {
public:
    explicit CountertopVariationList(bool applyToAll)
        : ModularFurnitureVariationList({StyleChoice::Countertop, applyToAll}, false) {}
    document::Caption Caption() const override { return "#ChangeCountertop"; }

private:
    ItemList CreateTextureItems() override;
    MaterialFilters::Kinds GetFilterItems() const override;
    Ref<MaterialListItem> DomainToItem(const Ref<MaterialData>& value) override {
        return MaterialList::DomainToItem(value);
    }
};

// The fronts of cabinets, each shown on one with a single door; modern or traditional ones alone by its filter.
class ReplaceCabinetStyle final : public FurnitureList {
public:
    explicit ReplaceCabinetStyle(StyleChoice style) : style_(style) {}

    Ref<FurnitureVariationInfo> Value() override;
    void SetValue(Ref<FurnitureVariationInfo> value) override;
    void SetSelectedItem(Ref<GalleryItem> item) override;

private:
    void Init() override;
    Ref<FurnitureListItem> CreateGalleryItem(const Ref<FurnitureVariationInfo>& variation) override;
    Variations GetFurnitureVariations() const;

    StyleChoice style_;
    std::vector<std::pair<Ref<FurnitureVariationInfo>, Ref<MaterialData>>> furnitureMaterials_;
};

}  // namespace app
