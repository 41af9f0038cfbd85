#include "app/gallery/filters/TextureToolbarButton.h"

#include "app/ui/GuiUtils.h"
#include "engine/canvas/Layout.h"

namespace app {

namespace {

constexpr Color kSelectedColor{0, 0, 0, .45f};

// Clear above, dark below, so that the name can be read on any picture.
Ref<Sprite> Shade() {
    constexpr int kRows = 32;
    const auto texture = Make<Texture>(1, kRows);
    texture->hasAlpha = true;
    for (int y = 0; y < kRows; y++)
        texture->SetPixel(0, y, Color::Bytes(20, 28, 36).WithAlpha(.78f * (1 - glm::smoothstep(7.f, 22.f, float(y)))));
    return Make<Sprite>(texture);
}

}  // namespace

TextureToolbarButton::TextureToolbarButton(Ref<Command> command, Caption caption, std::string icon,
                                           std::string customIcon)
    : ToolbarButton(std::move(command), std::move(caption), std::move(icon), "Toolbar/texture-toolbar-button"),
      customIcon_(std::move(customIcon)) {}

Vec2 TextureToolbarButton::Size() const { return {Device::BottomOffset() < 1 ? 92 : 86, 80}; }

Image* TextureToolbarButton::GetIconImage() const { return ItemTemplate()->Owner().Find("image")->Get<Image>(); }

void TextureToolbarButton::Load(Rectangle* itemTemplate) {
    ToolbarButton::Load(itemTemplate);
    if (!itemTemplate) return;
    itemTemplate->Owner().Get<LayoutElement>()->SetPreferredSize(Size());
    GuiUtils::SetIcon(*itemTemplate->Owner().Find("custom-icon")->Get<Image>(), customIcon_, Color());
    ShowSelection();
}

void TextureToolbarButton::SetSelected(bool selected) {
    ToolbarButton::SetSelected(selected);
    if (ItemTemplate()) ShowSelection();
}

void TextureToolbarButton::ShowSelection() {
    SceneObject& button = ItemTemplate()->Owner();
    button.Find("selected-mark")->SetActive(IsSelected());
    button.Find("custom-icon")->SetActive(!IsSelected() && !customIcon_.empty());
    // A white icon needs the same dim ground as the tick.
    const bool isDimmed = IsSelected() || !customIcon_.empty();
    Image& cover = *button.Find("icon")->Get<Image>();
    cover.SetSprite(isDimmed ? nullptr : Shade());
    cover.SetColor(isDimmed ? kSelectedColor : Color());
    button.Get<Image>()->SetColor(IsSelected() ? Color::Bytes(90, 180, 255) : Color::Bytes(228, 232, 237));
}

}  // namespace app
