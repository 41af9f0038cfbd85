#pragma once

#include "app/editor/catalog_ui/AddOrReplaceFurnitureList.h"

namespace app {

// The colours of one item, as swatches. To replace with, a choice acts as in any list of the catalog; as a preview the
// list only keeps the choice, and tells of it. They stand as the item's own file has them, its usual look first: the
// orders of the catalog compare different items.
class FurnitureVariationList final : public AddOrReplaceFurnitureList {
public:
    // With `showMoreColors` its last tile leads on to all finishes, or asks for a photo.
    FurnitureVariationList(Ref<FurnitureVariationInfo> variation, bool replace, bool showMoreColors = false);

    // Of whatever list is a preview.
    static inline auto& PreviewChanged = *new Event<>();

    // Of its value, else of the variation that it was made for.
    std::string UniqueId();
    Ref<FurnitureVariationInfo> Value() override {
        return previewed_ ? previewed_ : AddOrReplaceFurnitureList::Value();
    }
    void SetValue(Ref<FurnitureVariationInfo> value) override;
    void ExtendItems() override;
    void SetItems(ItemList items) override;
    Ref<GalleryItem> SelectedItem() override;
    void SetSelectedItem(Ref<GalleryItem> item) override;

protected:
    void Init() override;
    void LoadItems() override;
    Ref<Furniture> ReplaceFurniture(const Ref<Furniture>& old, const Ref<Furniture>& replacement) override;
    ItemList GetItems(Variations variations) override;
    Ref<FurnitureListItem> CreateGalleryItem(const Ref<FurnitureVariationInfo>& variation) override;

private:
    // A panel of a finish is in no search.
    bool IsPanel() const;

    Ref<FurnitureVariationInfo> previewed_;
    std::string firstUniqueId_;
    Ref<GalleryItem> lastTile_;
};

// The swatch of a variation's main finish, over its name.
class FurnitureVariationListItem final : public FurnitureListItem {
public:
    explicit FurnitureVariationListItem(Ref<FurnitureVariationInfo> variation);

    std::string ItemTemplateName() const override { return "Galleries/catalog-color-item"; }
    Vec2 Size() const override { return {76, 84}; }
    void SetSelected(bool selected) override;
    void Load(Rectangle* itemTemplate) override;
    void LoadContent() override;
};

// One large tile of what a variation list holds at present. Its click puts that in the middle of the screen.
class AddOrReplaceFurniturePreview final : public AddOrReplaceFurnitureList {
public:
    AddOrReplaceFurniturePreview(Ref<FurnitureVariationList> variations, bool showColorCaption);

    void Click() override;
    void Shown() override;
    void SetValue(Ref<FurnitureVariationInfo>) override {}
    void ExtendItems() override {}

protected:
    void Init() override;

private:
    void OnVariationChanged();

    Ref<FurnitureVariationList> variations_;
    bool showsColorCaption_;
};

}  // namespace app
