#pragma once

#include <memory>
#include <optional>

#include "app/editor/catalog_ui/TileVariation.h"
#include "app/ui/gallery/ImageGalleryItem.h"

namespace app {

using namespace document;

// How the tiles of one list look.
struct DrawSettings {
    explicit DrawSettings(bool isPreview = false)
        : isPreview(isPreview), hasSizeCaption(!isPreview), hasColorCaption(isPreview), drawLine(!isPreview) {}

    bool isPreview;  // the one large tile of an item
    bool hasSizeCaption;
    bool hasColorCaption;  // in place of the item's name
    bool drawLine;
    bool horizontalLayout = false;  // a wide row
    bool outlineSelected = false;
    std::optional<Vec2> size;

    // The catalog's panel is open.
    static bool IsCatalog();
    // A gallery takes only the proportions from it.
    Vec2 Size() const { return size.value_or(Vec2(265, IsCatalog() ? 265 : isPreview ? 200 : 230)); }
};

// The tile of one variation: its picture, name, size and price, and labels such as "New". The picture is held only
// while the tile is near the view.
class FurnitureListItem : public ImageGalleryItem {
public:
    explicit FurnitureListItem(Ref<FurnitureVariationInfo> variation, DrawSettings settings = DrawSettings());

    TileVariation variation;
    DrawSettings drawSettings;
    std::string captionBold;  // what `caption` follows
    bool isPopular = false;   // among the first quarter of its list
    bool isRecommended = false;

    // It stands far down a long list: from now on it holds its variation only while it has a cell.
    void MarkFarDown();

    std::string ItemTemplateName() const override;
    Vec2 Size() const override;
    void SetSize(Vec2 size) override { size_ = size; }
    void SetSelected(bool selected) override;
    // A picture that belongs to no model is given its item's shape.
    void SetTexture(Ref<Texture> texture) override;
    void Load(Rectangle* itemTemplate) override;
    void LoadContent() override;
    void Unload() override;
    virtual std::string GetUIPriceText() const;

    // The maker's logo, or none.
    static Ref<Sprite> GetBrandTexture(const FurnitureVariationInfo& variation);

protected:
    void UpdateImage() override;

private:
    void UpdateTextFields(SceneObject& cell) const;
    void UpdateSizeImages(SceneObject& cell) const;
    void UpdateLabels(Rectangle& cell) const;
    void ShowSelected() const;
    void ShowAssetStatus(Rectangle& cell) const;
    void LetGoOfVariation();
    void FollowAssetChanges();
    void AssetChanged(const FurnitureInfo& item);

    bool isFarDown_ = false;
    mutable std::optional<Vec2> size_;
    Subscription assetChanges_;  // none while the variation is let go of: that is read as it then stands
};

}  // namespace app
