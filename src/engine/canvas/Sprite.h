#pragma once

#include <string>
#include <string_view>

#include "engine/scene/Texture.h"

namespace engine {

// A picture for the interface: a part of a texture, or a glyph of the icon font, which is crisp at any size.
class Sprite : public Object {
public:
    // The whole texture.
    explicit Sprite(Ref<Texture> texture, Vec2 pivot = Vec2(.5f), float pixelsPerUnit = 100);
    Sprite(Ref<Texture> texture, Rect pixels, Vec2 pivot = Vec2(.5f), float pixelsPerUnit = 100);
    // A glyph of the icon font.
    Sprite(uint32_t icon, Color tint) : icon_(icon), tint_(tint) {}

    // An icon of resources/icons.xml, else a packaged picture; none when there is neither. Loaded once. "icon:home" is
    // the icon font's glyph of that name.
    static Ref<Sprite> Load(std::string_view resourcePath);
    // Lets go of the loaded ones that nobody else holds, with their pictures.
    static void ForgetUnused();

    const Ref<Texture>& GetTexture() const { return texture_; }
    const Rect& Pixels() const { return pixels_; }  // from the texture's lower left corner
    Vec2 Pivot() const { return pivot_; }
    float PixelsPerUnit() const { return pixelsPerUnit_; }

    bool IsIcon() const { return icon_ != 0; }
    uint32_t Icon() const { return icon_; }
    Color Tint() const { return tint_; }
    // Pixels, or 24 x 24 for an icon.
    Vec2 Size() const { return IsIcon() ? Vec2(24) : pixels_.Size(); }

private:
    Ref<Texture> texture_;
    Rect pixels_;
    Vec2 pivot_{.5f};
    float pixelsPerUnit_ = 100;
    uint32_t icon_ = 0;
    Color tint_;
};

}  // namespace engine
