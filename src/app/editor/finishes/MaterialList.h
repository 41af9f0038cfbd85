#pragma once

#include "app/editor/finishes/MaterialFilters.h"
#include "app/editor/finishes/MaterialListItem.h"
#include "app/ui/commands/DomainCommand.h"

namespace document {
class UsageStatsStorage;
}

namespace app {

// The base of all lists of finishes. The tile of what the clicked object wears is the selected one, and choosing
// another one puts its finish on the object, in one undo step. Its `filter` is a strip of the kinds of finishes.
//
// A derived class says which tiles and chips there are, and may read and write the finish elsewhere.
class MaterialList : public DomainListCommand<MaterialListItem, Ref<MaterialData>> {
public:
    static constexpr Vec2 LargeItemSize{130, 50}, LargeCatalogSize{200, 220};
    // Of the tiles that ask for a photo, by what becomes of it.
    static constexpr char CUSTOM_IMAGE_ITEM_ID[] = "CUSTOM_IMAGE", CUSTOM_TEXTURE_ITEM_ID[] = "CUSTOM_TEXTURE",
                          CUSTOM_RUG_ITEM_ID[] = "CUSTOM_RUG", CUSTOM_OBJECTS2D_ITEM_ID[] = "CUSTOM_OBJECTS2D";
    static constexpr char CUSTOM_FURNITURE_ITEM_ID[] = "CUSTOM_FURNITURE";  // asks for a model instead

    // The switch `newTexturesGallery` is off.
    static bool OldStyle();
    // The palette for walls in the catalog.
    static std::string WallColorsPath();
    // The tile that asks for a photo.
    static Ref<MaterialListItem> CreateCustomImageItem(const std::string& id = CUSTOM_IMAGE_ITEM_ID);

    // For hints and praise: a finish was put on a surface or a style.
    static inline auto& Chosen = *new Event<MaterialList&>();

    // The sheet's title.
    virtual document::Caption Caption() const { return "Change Color"; }
    // What it acts on: the object that it was made for until the selection changes, else the clicked one.
    virtual Ref<DomainObject> Target() const { return domain_ ? domain_ : ClickedObject(); }

    // The record itself goes into the plan; nothing of the finish before is kept. None changes nothing.
    Ref<MaterialData> Value() override;
    void SetValue(Ref<MaterialData> value) override;
    // What a change of size, turn or tint begins with.
    virtual Ref<MaterialData> EditedValue() { return Value(); }
    // Sets a finish that isn't one of the tiles; the selection follows.
    void Apply(Ref<MaterialData> value);
    void SetSelectedItem(Ref<GalleryItem> item) override;

    // Asks for a photo, puts it on a metre wide, then asks for its real size. Under the filter for photo wallpapers it
    // covers the surface once instead.
    void LoadCustomImage();
    virtual Ref<MaterialData> GetCustomMaterialData(const std::string& path, int textureWidth, int textureHeight) const;
    void ShowScaleDialog();

    // Keeps the tiles of one kind, and does without a strip.
    void ShowOnly(MaterialFilters::Kind kind);

    std::string GetLogEventCategory() const override;

protected:
    using Materials = std::vector<Ref<MaterialData>>;
    using Paths = std::vector<std::string>;

    // With `usage`, what is used most comes first.
    explicit MaterialList(Ref<DomainObject> domain = nullptr, UsageStatsStorage* usage = nullptr)
        : domain_(std::move(domain)), usage_(usage) {}
    void Init() override;

    virtual ItemList CreateTextureItems() = 0;
    // None: the list has no strip.
    virtual MaterialFilters::Kinds GetFilterItems() const { return MaterialFilters::ForCeiling(); }
    // Whether the list is enabled and visible.
    virtual bool IsOffered() const { return bool(Target()); }

    void OnSelectionChanged() override;
    // By anything but the choice of a tile, such as an undo. The selected tile follows.
    virtual void OnPlanChanged();
    Ref<MaterialListItem> DomainToItem(const Ref<MaterialData>& value) override;
    Ref<MaterialData> ItemToDomain(const Ref<MaterialListItem>& tile) override;

    // ---- Tiles for the folders of the catalog. An unknown folder has none ----
    // Sorted together. With `lookForDuplicates` only the first finish of each texture's file name is taken.
    ItemList GetItemsMulti(const Paths& paths, bool lookForDuplicates) const;
    ItemList GetItems(const std::string& path) const { return GetItemsMulti({path}, false); }
    // Appends them, with this as their only tag.
    void AddItemsWithTag(ItemList& items, const std::string& tag, const Paths& paths,
                         bool lookForDuplicates = false) const;
    // Appends the wall colours in their own order, each tagged with its family.
    void AddPalette(ItemList& items) const;
    // Those for the edited room first; then mirror and glass, new ones, popular ones, those in stock.
    void Sort(Materials& materials) const;

    // ---- The sets. With `onlyExtra`, without the base set ----
    ItemList BaseCreateTextureItems() const;
    ItemList CreateFloorTextureItems(bool onlyExtra) const;
    ItemList CreateWallTextureItems(bool onlyExtra) const;
    ItemList CreateCeilingTextureItems(bool onlyExtra) const;

private:
    void AddWoodTextures(ItemList& items) const;

    Ref<DomainObject> domain_;
    UsageStatsStorage* usage_;
    bool isMade_ = false, isChoosing_ = false;
};

}  // namespace app
