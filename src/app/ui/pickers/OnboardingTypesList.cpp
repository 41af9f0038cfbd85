/*
 * Shows the answers to one question as picture tiles and passes the chosen one on. Init sets the
 * paddings, builds the tiles from galleryItemsData_ and only then listens for a change of
 * selection. SetSelectedItem writes the tile's id to Settings under logEventId_ before the base
 * list learns of it, and OnSelectionChanged then clicks the next command. whiteStripe_ is fixed at
 * construction and decides the class of the tiles, the side paddings and the rows.
 */
#include "app/ui/pickers/OnboardingTypesList.h"

#include "app/ui/AppHooks.h"
#include "app/ui/GuiUtils.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "document/core/TextureUtils.h"
#include "engine/base/Text.h"
#include "engine/canvas/Layout.h"
#include "engine/resources/Resources.h"

namespace app {

// ---- Tiles -------------------------------------------------------------------------------------------------------

OnboardingRoomTypeGalleryItem::OnboardingRoomTypeGalleryItem(std::string iconPath,
                                                             const std::string& untranslatedCaption, bool textUpperCase)
    : iconPath(std::move(iconPath)) {
    // The id comes from the key, not from its translation, so a stored answer stays the same in
    // every language. LoadGallery replaces it when the choice has an id of its own.
    id = untranslatedCaption.empty() ? "NoId" : untranslatedCaption;
    const std::string text = I18n::Translate(untranslatedCaption);
    caption = textUpperCase ? ToUpper(text) : text;
}

// Null while the tile has no template, which lets UpdateImage and UpdateCheckmark be called before
// Load.
SceneObject* OnboardingRoomTypeGalleryItem::Part(const char* name) const {
    return ItemTemplate() ? ItemTemplate()->Owner().Find(name).Get() : nullptr;
}

void OnboardingRoomTypeGalleryItem::LoadContent() {
    ImageGalleryItem::LoadContent();
    // A texture that is already there is kept.
    if (iconPath.empty() || GetTexture()) return;
    // A ".bytes" path is read as raw data and decoded here, the others go to the loader by path.
    // When the read fails, no texture is set.
    if (!iconPath.ends_with(".bytes")) return SetTexture(TextureUtils::Load(iconPath));
    if (const auto bytes = Resources::Read(iconPath, Resources::Kind::Any))
        SetTexture(TextureUtils::LoadFromBytes(*bytes, iconPath));
}

void OnboardingRoomTypeGalleryItem::Load(Rectangle* itemTemplate) {
    ImageGalleryItem::Load(itemTemplate);
    SceneObject* text = Part("Text");
    if (!text) return;
    const bool isLarge =
        Device::IsTablet() && !Device::IsWideAspectRatio() && AppHooks::CurrentViewName() != "OnlineProjectsView";
    text->Get<Label>()->SetText(caption.Text());
    // The text shrinks to 9 at the least. It may grow to 24 on a large layout with a template
    // wider than 130, otherwise to 15.
    text->Get<Label>()->SetBestFit(9, isLarge && itemTemplate->Width() > 130 ? 24 : 15);
    // The tile may have been chosen before it had a template, so the tick is set again here.
    UpdateCheckmark(IsSelected());
}

void OnboardingRoomTypeGalleryItem::UpdateImage() {
    SceneObject* picture = Part("Background");
    const Ref<Texture> texture = GetTexture();
    // An empty texture must not get as far as the ratio, which divides by its height.
    if (!picture || !texture || texture->IsEmpty()) return;
    GuiUtils::SetIcon(*picture->Get<Image>(), texture);
    picture->Get<AspectFitter>()->SetRatio(float(texture->Width()) / float(texture->Height()));
    picture->SetActive(true);
}

void OnboardingRoomTypeGalleryItem::UpdateCheckmark(bool show) {
    if (!Part("Checkmark")) return;
    Part("Checkmark")->SetActive(show);
    const Color tint = show ? Color::Bytes(150, 150, 150) : Color();
    Part("Background")->Get<Image>()->SetColor(tint);
    // A photo's white ground goes on beside it.
    if (!iconPath.ends_with(".png")) Part("ImagePanel")->Get<Image>()->SetColor(tint);
}

// ---- The list ----------------------------------------------------------------------------------------------------

OnboardingTypesList::OnboardingTypesList(std::vector<OnboardingSlideGalleryItemData> galleryItems, bool whiteStripe,
                                         Ref<Command> nextCmd, std::string logEventId, int startPadding)
    : galleryItemsData_(std::move(galleryItems)),
      whiteStripe_(whiteStripe),
      nextCmd_(std::move(nextCmd)),
      logEventId_(std::move(logEventId)),
      firstPadding_(startPadding) {}

void OnboardingTypesList::Init() {
    ProjectList::Init();
    UpdatePaddings(firstPadding_);
    forceSelectionChanged = true;
    LoadGallery();
    // Subscribed after the tiles are set, so that filling the list can't click the next command.
    SelectionChanged.Subscribe(*this, [this] { OnSelectionChanged(); });
}

void OnboardingTypesList::LoadGallery() {
    ItemList tiles;
    for (const auto& choice : galleryItemsData_) {
        if (whiteStripe_)
            tiles.push_back(Make<OnboardingRedesignGalleryItem>(choice.iconPath, choice.text, choice.textUpperCase));
        else tiles.push_back(Make<OnboardingRoomTypeGalleryItem>(choice.iconPath, choice.text, choice.textUpperCase));
        // This id is what SetSelectedItem stores: with id "a" and text "#B", the preference
        // becomes "a".
        if (!choice.id.empty()) tiles.back()->id = choice.id;
    }
    SetItems(std::move(tiles));
}

void OnboardingTypesList::UpdatePaddings(int startPadding) {
    const bool isLow = Device::IsLandscapePhone();
    SetStartPadding(startPadding >= 1 ? startPadding : isLow ? 10 : 20);
    // These values hold for tablets and upright phones. On a landscape phone the next two lines
    // replace them: at a height of 750 the sides become 120 with the stripe and 70 without, at 900
    // on a screen that isn't wide 170 and 150.
    int sides = !Device::IsTablet() ? 15 : whiteStripe_ && Device::IsPortrait() ? 100 : 80;
    if (isLow && (Device::Height() < 800 || Device::IsWideAspectRatio())) sides = whiteStripe_ ? 120 : 70;
    else if (isLow) sides = whiteStripe_ ? 170 : 150;
    SetRowsPadding(sides);
    SetCellMargin(Device::IsTablet() ? 20 : isLow ? 8 : 10);
}

std::vector<std::vector<int>> OnboardingTypesList::RowsPattern() const {
    if (whiteStripe_ && Device::IsPortrait()) return {{1}, {2}};
    if (!whiteStripe_ && Device::IsLandscape()) return {{1}, {2}, {3}, {4}, {5}};
    return {{1}, {2}, {3}};
}

void OnboardingTypesList::SetSelectedItem(Ref<GalleryItem> item) {
    // Taking the selection away (a null item) leaves the stored answer as it was. Storing comes
    // first, so whatever the new selection sets off already finds the answer in Settings.
    if (item && !logEventId_.empty()) Settings::SetString(logEventId_, item->id);
    BaseSelectedItemSet(std::move(item));
}

void OnboardingTypesList::OnSelectionChanged() {
    // The command is asked for at each change, because a subclass may override GetOpenCommand.
    // Losing the selection clicks nothing.
    if (const auto next = GetOpenCommand(); next && SelectedItem()) next->Click();
}

std::string OnboardingTypesList::GetLogEventId() const {
    return logEventId_.empty() ? ProjectList::GetLogEventId() : logEventId_;
}

}  // namespace app
