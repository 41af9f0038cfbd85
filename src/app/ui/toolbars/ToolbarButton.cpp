/*
 * Makes a button from a template and keeps its look in line with a command. Instantiate creates
 * the object and calls Load, which finds the label and the image and draws everything once; from
 * then on UpdateState compares the command with what is shown and redraws only the differences.
 * SetCommand can come before or after loading, since UpdateState does nothing until there are both
 * a command and a template.
 */
#include "app/ui/toolbars/ToolbarButton.h"

#include "app/ui/GuiUtils.h"
#include "engine/base/Files.h"
#include "engine/base/Frame.h"
#include "engine/canvas/Templates.h"

namespace app {

ToolbarButton::ToolbarButton(Ref<Command> command, Caption caption, std::string icon, std::string itemTemplateName,
                             std::optional<Color> iconColor, int maxTextLength)
    : icon(std::move(icon)), iconColor(iconColor) {
    this->caption = maxTextLength > 0 ? GuiUtils::GetTruncatedTitle(caption.Text(), maxTextLength) : std::move(caption);
    SetItemTemplateName(itemTemplateName.empty() ? "Toolbar/ios-toolbar-button" : std::move(itemTemplateName));
    SetCommand(std::move(command));
}

// The three plain pointers look into the object that command_ owns, so they must change together
// with it. A null command makes every cast null and so clears them.
void ToolbarButton::SetCommand(Ref<Command> command) {
    command_ = std::move(command);
    captionCommand_ = dynamic_cast<const ICaptionCommand*>(command_.Get());
    iconCommand_ = dynamic_cast<const IIconCommand*>(command_.Get());
    selectableCommand_ = dynamic_cast<const ISelectableCommand*>(command_.Get());
}

Button* ToolbarButton::Instantiate(SceneObject& parent) {
    const auto object = Templates::Instantiate(ItemTemplateName(), &parent);
    if (!object) return nullptr;
    // A button without a caption is named after its icon file: "a/plus.png" gives "plus".
    object->SetName(caption.IsEmpty() ? Path(icon).stem().string() : caption.Name());
    Load(Rectangle::Of(object.Get()));
    return object->GetBelow<Button>();
}

Label* ToolbarButton::FindText() const { return ItemTemplate()->Owner().GetBelow<Label>(); }

Image* ToolbarButton::GetIconImage() const {
    const auto images = ItemTemplate()->Owner().GetAllBelow<Image>(false);
    // The root's own picture is the button's ground.
    return images.empty() || &images.back()->Owner() == &ItemTemplate()->Owner() ? nullptr : images.back();
}

void ToolbarButton::Load(Rectangle* itemTemplate) {
    GalleryItem::Load(itemTemplate);
    if (!itemTemplate) return;
    text_ = FindText(), icon_ = GetIconImage();
    // Remembered before UpdateText paints over it, so that a caption with no colour of its own can
    // return to it.
    if (text_) templateColor_ = text_->GetColor();
    UpdateIcon();
    UpdateText();
    // UpdateState reports only changes, so a button that was already disabled before this template
    // was loaded would otherwise look enabled.
    ShowEnabled();
    UpdateState();
}

void ToolbarButton::UpdateState() {
    if (!command_ || !ItemTemplate()) return;
    if (const bool isEnabled = command_->Enabled(); isEnabled != isEnabled_) {
        isEnabled_ = isEnabled;
        ShowEnabled();
    }
    if (selectableCommand_ && selectableCommand_->Selected() != IsSelected())
        SetSelected(selectableCommand_->Selected());
    // An empty caption from the command leaves the present one standing; the same goes for an
    // empty icon below.
    if (captionCommand_)
        if (Caption wanted = captionCommand_->Caption(); wanted != caption && !wanted.IsEmpty()) {
            caption = std::move(wanted);
            UpdateText();
        }
    if (!iconCommand_) return;
    if (std::string wanted = iconCommand_->Icon(); wanted != icon && !wanted.empty()) {
        icon = std::move(wanted);
        UpdateIcon();
    }
    const bool turns = iconCommand_->IconRotatingAnimation();
    // isTurning_ still holds the last call's answer, so when the turning stops the angle is set
    // back to 0 once and then left alone.
    if (icon_ && (turns || isTurning_)) {
        const double now = Frame::Now();
        // Only the fraction of the second counts, and it is taken before the cast to float so that
        // a large time doesn't cost precision: 12.25 gives -90 degrees.
        icon_->Owner().SetLocalEuler({0, 0, turns ? -360 * float(now - std::floor(now)) : 0});  // once a second
    }
    isTurning_ = turns;
}

void ToolbarButton::ShowEnabled() {
    SceneObject& object = ItemTemplate()->Owner();
    if (auto* button = object.GetBelow<Button>()) button->SetInteractable(isEnabled_);
    if (auto* group = object.Get<TransparencyGroup>()) group->SetAlpha(isEnabled_ ? 1 : 0.35f);
}

void ToolbarButton::UpdateText() {
    if (!text_) return;
    text_->SetText(caption.Text());
    text_->Owner().SetActive(!caption.IsEmpty());
    text_->SetColor(TextColor().value_or(templateColor_));
}

void ToolbarButton::UpdateIcon() {
    if (icon_) GuiUtils::SetIcon(*icon_, icon, IconTint());
}

void ToolbarButton::SetSelected(bool selected) {
    GalleryItem::SetSelected(selected);
    // The caption's colour may depend on the selection. The icon's does so here only through
    // selectedIconColor, so without that the icon needn't be set again.
    UpdateText();
    if (selectedIconColor) UpdateIcon();
}

void ToolbarButton::Dispose() {
    if (command_) command_->Dispose();
    SetCommand(nullptr);
    GalleryItem::Dispose();
}

void ToolbarButton::DisposeObject() {
    if (ItemTemplate()) ItemTemplate()->Owner().Destroy();
    Dispose();
}

}  // namespace app
