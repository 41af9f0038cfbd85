#pragma once

#include "app/ui/gallery/GalleryItem.h"
#include "document/model/MaterialData.h"
#include "engine/canvas/Image.h"

namespace engine {
class Label;
}

namespace app {

using namespace document;

// The tile of one finish: a swatch of its colour, or of its texture at the real scale, with a caption and a mark while
// it is chosen. The picture is held only while the tile is near the view.
//
// Its template may have: a raw image or an image "image" for the swatch; a label below "text-container" or "text";
// "selected-mark", whose part "check" is tinted; "outline"; "InStock". What is missing is left out.
class MaterialListItem : public GalleryItem {
public:
    static constexpr Color DefaultSelectedMarkColor = Color::Bytes(217, 217, 224);

    MaterialListItem() = default;
    explicit MaterialListItem(Ref<MaterialData> material);

    const Ref<MaterialData>& GetMaterialData() const { return material_; }
    // Also takes its caption, and its collection as the tile's tag.
    void SetMaterialData(Ref<MaterialData> material);
    Color ThumbnailColor() const { return material_ ? material_->ThumbnailColor() : Color(); }
    // A plain colour that a white ground would swallow.
    bool IsWhite() const;

    Vec2 textureDim{50};  // so many centimetres of the surface are shown; 0: the whole picture
    Color selectedMarkColor = DefaultSelectedMarkColor;
    bool showCaption = true;  // also while it isn't chosen

    std::string ItemTemplateName() const override;
    Vec2 Size() const override { return size_; }
    void SetSize(Vec2 size) override { size_ = size; }
    void SetSelected(bool selected) override;
    void Load(Rectangle* itemTemplate) override;
    void LoadContent() override;

    // The part of the texture that the swatch shows, in shares of it.
    Rect TextureRect() const;
    // A finish's swatch in any image. One of the user's pictures that isn't here yet appears when it has come.
    static void SetImageMaterial(Image& image, const Ref<MaterialData>& material);

protected:
    virtual void SelectItem(bool isSelected);
    void ApplyTexture() const;
    void UpdateText(bool isShown) const;
    // The mark alone.
    void ShowMark(bool isSelected, Color color) const;
    // Of the cell; none while there is no cell.
    SceneObject* Part(std::string_view name) const;
    Graphic* Swatch() const;

private:
    Label* CaptionLabel() const;

    Ref<MaterialData> material_;
    Vec2 size_{180, 200};
};

}  // namespace app
