/*
 * Fills parts of a tile's template and crops product photos for it. The crop reads the photo's
 * pixels and hands back a sprite over a section of the same texture, so its result can go straight
 * to the picture filler, null included.
 */
#include "app/ui/gallery/TileParts.h"

namespace app {

void ShowPicture(const SceneObject& root, std::string_view name, const Ref<Sprite>& picture) {
    const auto part = root.Find(name);
    if (!part) return;
    part->SetActive(bool(picture));
    if (Image* image = part->Get<Image>()) image->SetSprite(picture);
}

void ShowLabel(Rectangle& cell, std::string_view name, const document::Caption& text, bool condition) {
    const auto part = condition ? cell.Owner().Find(name) : nullptr;
    // With a false condition the part isn't even looked up, so it stays as it was.
    if (!part) return;
    ShowText(*part, name, text.Text());
    // Only a tile that fills the panel's width has room for the large type.
    if (Label* label = part->GetBelow<Label>())
        label->SetFontSize(cell.Width() < 100 ? 10 : cell.Width() < 200 ? 11 : 14);
}

Ref<Sprite> ProductIn(const Ref<Texture>& photo) {
    if (!photo) return nullptr;
    constexpr int kWhite = 247;
    const int width = photo->Width(), height = photo->Height(), step = std::max(1, width / 128);
    // The scan below reads four bytes a pixel; a photo whose buffer has another size is shown
    // whole instead.
    if (photo->Pixels().size() != size_t(width) * size_t(height) * 4) return Make<Sprite>(photo);
    int left = width, right = 0, bottom = height, top = 0;
    const uint8_t* pixels = photo->Pixels().data();
    for (int y = 0; y < height; y += step)
        for (int x = 0; x < width; x += step) {
            const uint8_t* pixel = pixels + 4 * (size_t(y) * size_t(width) + size_t(x));
            if (pixel[3] == 0 || (pixel[0] >= kWhite && pixel[1] >= kWhite && pixel[2] >= kWhite)) continue;
            left = std::min(left, x), right = std::max(right, x), bottom = std::min(bottom, y), top = y;
        }
    // Nothing but white or transparent samples: `left` never came down from `width`, so the whole
    // photo is used.
    if (left > right) return Make<Sprite>(photo);
    // The margin makes up for what the coarse grid skips: 1024 pixels of width give a step of 8
    // and a margin of 48, so a product found from x = 200 is cut at 152.
    const int margin = 6 * step;
    const Vec2 from = glm::max(Vec2(left - margin, bottom - margin), Vec2(0));
    const Vec2 to = glm::min(Vec2(right + margin, top + margin), Vec2(width, height));
    return Make<Sprite>(photo, Rect{from.x, from.y, to.x - from.x, to.y - from.y});
}

}  // namespace app
