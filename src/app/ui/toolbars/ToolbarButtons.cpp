/*
 * Variants of ToolbarButton that choose another template and adjust its parts. Their Load
 * overrides call the base first, which makes ItemTemplate() and the parts available, stop when
 * there is no template, and then show, hide or size what is special to them. Colours and texts
 * that are set in a constructor or before loading are picked up at that point.
 */
#include "app/ui/toolbars/ToolbarButtons.h"

#include "app/ui/RectTools.h"
#include "app/ui/TemplateParts.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Device.h"
#include "document/core/Settings.h"
#include "engine/base/Text.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Layout.h"

namespace app {

using namespace document;

namespace {

// Shows a part of the template that is there only for some.
SceneObject* Show(const ToolbarButton& button, const char* part, bool isShown) {
    // A template may lack the part; callers then get null and have to check for it.
    const auto object = button.ItemTemplate()->Owner().Find(part);
    if (object) object->SetActive(isShown);
    return object.Get();
}

// An empty text hides the hint, and the label keeps what it had.
void ShowHint(const ToolbarButton& button, const char* part, const std::string& text) {
    const SceneObject* object = Show(button, part, !text.empty());
    if (auto* label = object ? object->Get<Label>() : nullptr) label->SetText(text);
}

}  // namespace

// ---- Rounded ----

RoundedToolbarButton::RoundedToolbarButton(Ref<Command> command, Caption caption, std::string icon,
                                           std::string hintWhiteText, std::string hintGrayText)
    : ToolbarButton(std::move(command), std::move(caption), std::move(icon), "Toolbar/rounded-toolbar-button"),
      hintWhiteText(std::move(hintWhiteText)),
      hintGrayText(std::move(hintGrayText)) {}

void RoundedToolbarButton::Load(Rectangle* itemTemplate) {
    ToolbarButton::Load(itemTemplate);
    if (!itemTemplate) return;
    if (auto* ground = itemTemplate->Owner().Get<Image>()) ground->SetColor(imageColor);
    ShowHint(*this, "HintWhite", hintWhiteText);
    ShowHint(*this, "HintGray", hintGrayText);
    // The holder of both hints stays as long as one of them has a text.
    Show(*this, "Hints", !hintWhiteText.empty() || !hintGrayText.empty());
}

SingInToolbarButton::SingInToolbarButton(Ref<Command> command, Caption caption, std::string icon, Color ground,
                                         Color content)
    : RoundedToolbarButton(std::move(command), std::move(caption), std::move(icon)) {
    // Caption and icon share one colour. Plain assignments are enough here, since Load reads these
    // fields only later.
    imageColor = ground, color = iconColor = content;
}

// ---- Menu ----

Image* MainMenuToolbarButton::GetIconImage() const { return Part<Image>(ItemTemplate()->Owner(), "Image"); }

void MainMenuToolbarButton::Load(Rectangle* itemTemplate) {
    ToolbarButton::Load(itemTemplate);
    if (!itemTemplate) return;
    Show(*this, "LeftIcon", showsArrow_);
    Show(*this, "Line", showsLine_);
}

void HeadingMainMenuButton::Load(Rectangle* itemTemplate) {
    MainMenuToolbarButton::Load(itemTemplate);
    if (!itemTemplate) return;
    // The anchors are shares of the parent's width, counted from the other side when mirrored: 0
    // to 0.3 becomes 0.7 to 1. With both margins at 0 the button fills exactly that share.
    const bool isMirrored = itemTemplate->IsMirrored();
    itemTemplate->SetAnchors({isMirrored ? 1 - right_ : left_, 0}, {isMirrored ? 1 - left_ : right_, 0});
    SetLeft(*itemTemplate, 0), SetRight(*itemTemplate, 0);
}

void ContextToolbarButton::UpdateText() {
    ToolbarButton::UpdateText();
    Label* text = TextPart();
    if (!text) return;
    constexpr float kWidest = 80;  // of the text
    // Best fit is reset before measuring, so that an earlier shrinking doesn't carry over into the
    // new caption.
    text->SetBestFit(0, 0);
    // Only captions of 13 characters or more on a phone held upright are squeezed: one that wants
    // 110 gets 80, one that wants 60 keeps 60.
    const bool shrinks = CharacterCount(text->Text()) > 12 && Device::IsPortraitPhone();
    // A LayoutElement is added only to shrink. Otherwise one that is already there gets -1, which
    // takes back a width set for an earlier, longer caption.
    auto* element = shrinks ? text->Owner().GetOrAdd<LayoutElement>() : text->Owner().Get<LayoutElement>();
    if (element) element->SetPreferredWidth(shrinks ? std::min(kWidest, text->PreferredWidth()) : -1);
    if (shrinks) text->SetBestFit(7, std::min(15.f, text->FontSize()));
}

// ---- Layout tips ----

void LayoutTipsToolbarButton::Load(Rectangle* itemTemplate) {
    ToolbarButton::Load(itemTemplate);
    if (!itemTemplate) return;
    if (SceneObject* circle = Show(*this, "Background", true)) circle->GetOrAdd<Image>()->SetColor(TipColor());
}

Rect LayoutTipsToolbarButton::ItemRect() const {
    constexpr Vec2 kSize{40, 70};
    // The anchored position is taken as the middle of the area: (100, 200) gives a corner at (80,
    // 165).
    const Vec2 corner = ItemTemplate()->AnchoredPosition() - kSize / 2.f;
    return {corner.x, corner.y, kSize.x, kSize.y};
}

// ---- Finishes ----

MaterialFilterToolbarButton::MaterialFilterToolbarButton(Ref<Command> command, Caption caption, std::string icon,
                                                         float preferredWidth)
    : ToolbarButton(std::move(command), std::move(caption), std::move(icon), "Toolbar/popup-round-toolbar-button"),
      width_(preferredWidth),
      isOldStyle_(!AppSettingsController::AppSettingsData().newTexturesGallery) {
    // The base was given the round template; for the old style it is replaced here, before
    // anything is instantiated from it. Only the old style sets selectedIconColor, so in the new
    // one selecting a finish leaves the tint of its picture alone and shows in the caption and the
    // circle. The setting is read once, so existing buttons keep their style.
    selectedColor = Colors::kAccent;
    if (!isOldStyle_) return;
    SetItemTemplateName("Toolbar/popup-toolbar-button");
    color = iconColor = Settings::IconColor;
    selectedIconColor = selectedColor;
}

Image* MaterialFilterToolbarButton::GetIconImage() const { return Part<Image>(ItemTemplate()->Owner(), "Image"); }

void MaterialFilterToolbarButton::Load(Rectangle* itemTemplate) {
    ToolbarButton::Load(itemTemplate);
    if (!itemTemplate) return;
    // A finish fills the circle; a symbol stands in its middle.
    if (IconPart() && !keepTemplateImageSize && !isOldStyle_) IconPart()->Area().Fill();
    // A width of 0 or less leaves the template's own.
    if (auto* text = TextPart(); text && width_ > 0) text->Owner().GetOrAdd<LayoutElement>()->SetPreferredWidth(width_);
    // The button may have been selected before it had a template, when SetSelected could not show
    // the circle.
    Show(*this, "Circle", IsSelected());
}

void MaterialFilterToolbarButton::SetSelected(bool selected) {
    ToolbarButton::SetSelected(selected);
    if (ItemTemplate()) Show(*this, "Circle", selected);
}

}  // namespace app
