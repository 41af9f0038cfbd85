#pragma once

#include "app/editor/finishes/MaterialListItem.h"
#include "engine/base/Routine.h"

// The kinds of tiles in the lists of finishes.
namespace app {

// A colour of a palette in the old look: a narrow strip that widens while it is chosen.
class ColorListItem final : public MaterialListItem {
public:
    static constexpr Vec2 ColorItemSize{27, 55};
    static constexpr float ColorItemMaxWidth = 40;

    explicit ColorListItem(Ref<MaterialData> material);
    void SetSelected(bool selected) override;
    void Load(Rectangle* itemTemplate) override;

private:
    void SelectItem(bool isSelected) override;
    static Routine Resize(WeakRef<Rectangle> strip, float width);

    float minWidth_ = 0;  // of the strip in its cell
    RunningRoutine selectItemAnimation_;
};

// A colour of a palette in the new look. It is named while it is chosen; glass and mirror always are.
class SmallColorListItem final : public MaterialListItem {
public:
    static constexpr Vec2 ColorItemSize{25, 25};

    explicit SmallColorListItem(Ref<MaterialData> material);

private:
    void SelectItem(bool isSelected) override;
};

// A chip that is one colour, and stands for the tag `name`.
class TextureListItem : public MaterialListItem {
public:
    TextureListItem(const std::string& name, Color color);
    void Load(Rectangle* itemTemplate) override;
};

class RoundTextureListItem final : public TextureListItem {
public:
    RoundTextureListItem(const std::string& name, Color color) : TextureListItem(name, color) {
        SetItemTemplateName("Galleries/round-texture-gallery-item");
    }
};

// A tile that leads on instead of showing a finish: an icon over a text.
class TextGalleryItem : public MaterialListItem {
public:
    // `icon` is a path below Gui/Icons.
    TextGalleryItem(document::Caption text, std::string icon);
    void Load(Rectangle* itemTemplate) override;
    void LoadContent() override;

private:
    std::string icon_;
};

// Leads to all colours and textures.
class CustomTexturesGalleryItem final : public TextGalleryItem {
public:
    using TextGalleryItem::TextGalleryItem;

    // None where the settings allow no colours of one's own.
    static Ref<CustomTexturesGalleryItem> GetMoreColorsGalleryItem(bool isSelected);
};

// A chip that is a word on grey.
class MaterialTextItem final : public MaterialListItem {
public:
    static constexpr Color ActiveColor = Color::Bytes(168, 173, 183), PassiveColor = Color::Bytes(207, 210, 216);

    // It stands for `tag`.
    MaterialTextItem(document::Caption text, const std::string& tag);
    void Load(Rectangle* itemTemplate) override;

private:
    void SelectItem(bool isSelected) override;
};

}  // namespace app
