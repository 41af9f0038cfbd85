/*
 * Fills the tiles of the welcome's full-screen show from slide records. The list makes an item of
 * each visible record: a plain slide, or a page when a command for going on is passed. Loading
 * puts the record's texts and picture into the parts of the item's template; a page then wires its
 * button and builds its answers as a slider or a nested gallery. The slider stores its answer in
 * the settings under the slide's logId, and the page's button reads it from there before it goes
 * on.
 */
#include "app/onboarding/welcome/OnboardingItems.h"

#include "app/ui/GuiUtils.h"
#include "app/ui/TemplateParts.h"
#include "app/ui/gallery/UITileGallery.h"
#include "document/core/AppAnalytics.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "document/core/TextureUtils.h"
#include "engine/base/Text.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Slider.h"
#include "engine/canvas/Templates.h"

namespace app {

// ---- A slide -----------------------------------------------------------------------------------------------------

OnboardingGalleryItem::OnboardingGalleryItem(OnboardingSlideInfo slideInfo)
    : BaseCustomGalleryItem(Device::IsPortrait() ? slideInfo.backgroundPortrait : slideInfo.background, ""),
      info_(std::move(slideInfo)) {}

std::string OnboardingGalleryItem::ItemTemplateName() const {
    return Settings::App() == Settings::AppType::All ? "BuyDialog/onboarding-item-new" : "BuyDialog/onboarding-item";
}

Vec2 OnboardingGalleryItem::Size() const { return GuiUtils::ScreenSize(); }

// Null as well while the item has no template.
SceneObject* OnboardingGalleryItem::Part(const char* name) const {
    return ItemTemplate() ? ItemTemplate()->Owner().Find(name).Get() : nullptr;
}

void OnboardingGalleryItem::Load(Rectangle* itemTemplate) {
    BaseCustomGalleryItem::Load(itemTemplate);
    const Ref<Texture> texture = GetTexture();
    // Without a usable texture the picture part stays as the template has it.
    if (SceneObject* picture = Part("foreground"); picture && texture && !texture->IsEmpty()) {
        GuiUtils::SetIcon(*picture->Get<Image>(), texture);
        // The casts keep the fraction: 1200 by 800 gives 1.5.
        picture->Get<AspectFitter>()->SetRatio(float(texture->Width()) / float(texture->Height()));
        // The slide's own alignment wins over the shift for landscape phones. With neither, the
        // template's pivot stays.
        if (info_.backgroundBottomAligned) Rectangle::Of(picture)->SetPivot({.5f, 0});
        else if (Device::IsLandscapePhone()) Rectangle::Of(picture)->SetPivot({.5f, .8f});  // the text covers the rest
        picture->SetActive(true);
    }
    ShowText(Part("text"), info_.title);
    // Every slide needs at least one entry in texts, since front() has no meaning on an empty
    // vector.
    ShowText(Part("subtitle"), info_.texts.front());
    // A screen 375 wide gives a card of 347; from 588 on it stays at 560.
    if (SceneObject* card = Part("card")) Rectangle::Of(card)->SetWidth(std::min(560.f, Size().x - 28));
    if (SceneObject* title = Part("text"); title && Device::IsPhone()) title->Get<Label>()->SetFontSize(20);
    SceneObject* row = Part("split-texts");
    if (!row) return;
    row->SetActive(!info_.splitTexts.empty() && !Device::IsLandscapePhone());
    // Goes by the labels, not by the texts: with three labels and two texts the third is emptied,
    // and texts beyond the labels are dropped.
    for (size_t i = 0; i < row->Children().size(); i++)
        ShowText(row->Children()[i].Get(), i < info_.splitTexts.size() ? info_.splitTexts[i] : "");
}

// ---- A page ------------------------------------------------------------------------------------------------------

std::string OnboardingPrefGalleryItem::ItemTemplateName() const {
    return info_.index == OnboardingSlideInfo::Start ? "Onboarding/onboarding-pref-start-item"
           : info_.index == OnboardingSlideInfo::End ? "Onboarding/onboarding-pref-end-item"
                                                     : "Onboarding/onboarding-pref-item";
}

// The base class has to run first, because it writes texts that are changed again below.
void OnboardingPrefGalleryItem::Load(Rectangle* itemTemplate) {
    OnboardingGalleryItem::Load(itemTemplate);
    if (!itemTemplate) return;
    // A template without button-next must have button-buy, which then gets the same handler. Only
    // button-next obeys showNextBtn.
    SceneObject* next = Part("button-next");
    if (next) next->SetActive(info_.showNextBtn);
    else next = Part("button-buy");
    // The page is held weakly, so a click that arrives after it is gone does nothing.
    next->Get<Button>()->Clicked.Subscribe(*next, [self = WeakRef(this)] {
        if (self) self->OnNextButtonClick();
    });
    if (SceneObject* place = Part("answers")) {
        // Blanks the subtitle that the base class has just written; done before that call, it
        // would be overwritten.
        if (Device::IsLandscapePhone()) ShowText(Part("subtitle"), "");
        ShowAnswers(*place);
    }
}

// The slide's index picks the kind of answers: Size gets the slider, those from RoomType up to but
// not including Size get tiles. With another index the place stays empty.
void OnboardingPrefGalleryItem::ShowAnswers(SceneObject& place) {
    if (info_.index == OnboardingSlideInfo::Size) {
        if (const auto widget = Templates::Instantiate("Onboarding/onboarding-slider-widget", &place))
            widget->Add<OnboardingRoomSliderController>(info_.galleryItems, info_.logId);
    } else if (info_.index >= OnboardingSlideInfo::RoomType && info_.index < OnboardingSlideInfo::Size) {
        const bool isLook = info_.index != OnboardingSlideInfo::RoomType;
        Layout::Now();
        // The list gets the same command as the page's button, so both go on in the same way. The
        // controller is kept for Unload to dispose.
        answers_ = Make<GalleryController>(
            *UIGalleryBase::Create<UITileGallery>(place),
            Make<OnboardingTypesList>(info_.galleryItems, isLook, nextSlideCmd_, info_.logId, 0));
    }
}

// The member is emptied before anything is disposed, so a second call finds no answers. The list
// goes before its controller, through which it is reached, and both before the base class unloads.
void OnboardingPrefGalleryItem::Unload() {
    if (const auto answers = std::exchange(answers_, nullptr)) {
        answers->Command()->Dispose();
        answers->Dispose();
    }
    OnboardingGalleryItem::Unload();
}

// Outside the slider page this only passes the click on. On the slider page, index 1 is the same
// default that the slider starts on, and with a single item nothing is stored in its place.
void OnboardingPrefGalleryItem::OnNextButtonClick() {
    if (info_.index == OnboardingSlideInfo::Size) {
        // Who leaves the slider alone means what it shows.
        if (Settings::GetString(info_.logId).empty() && info_.galleryItems.size() > 1)
            Settings::SetString(info_.logId, info_.galleryItems[1].text);
        // Read again after the default may have been stored, so the event carries that value too.
        AppAnalytics::LogEvent("OnboardingPrefAppScreen::slider", info_.logId, Settings::GetString(info_.logId));
    }
    nextSlideCmd_->Click();
}

// ---- The slider --------------------------------------------------------------------------------------------------

void OnboardingRoomSliderController::Created() {
    // Beyond this check size() - 1 can't wrap around.
    if (items_.empty()) return;
    Rectangle::Of(&Owner())->SetWidth(std::min(560.f, GuiUtils::ScreenSize().x - 32));
    const auto& labels = Owner().Find("text-container")->Children();
    for (size_t i = 0; i < labels.size(); i++) {
        // The template's labels set the limit: those without an item are hidden.
        labels[i]->SetActive(i < items_.size());
        if (i >= items_.size()) continue;
        // Only the label shows the translation. The untranslated key is what gets stored and
        // compared, so an answer is found again in another language.
        const std::string text = I18n::Translate(items_[i].text);
        ShowText(labels[i]->Find("Text").Get(), items_[i].textUpperCase ? ToUpper(text) : text);
        ShowText(labels[i]->Find("Subtext").Get(), items_[i].subtext);
    }
    // On the answer that was given before, else on the second.
    const auto given = std::ranges::find(items_, Settings::GetString(logId_), &OnboardingSlideGalleryItemData::text);
    Slider& slider = *Owner().GetBelow<Slider>();
    slider.SetRange(0, float(items_.size() - 1));
    // Set before the handler is subscribed, so the starting position isn't stored as an answer.
    slider.SetValueSilently(given == items_.end() ? 1 : float(given - items_.begin()));
    ShowPicture(size_t(slider.Value()));
    // The cast cuts off a fraction: 1.9 would choose item 1.
    slider.Changed.Subscribe(*this, [this](float value) {
        Settings::SetString(logId_, items_[size_t(value)].text);
        ShowPicture(size_t(value));
    });
}

// The index isn't checked; it has to be below the number of items.
void OnboardingRoomSliderController::ShowPicture(size_t index) const {
    GuiUtils::SetIcon(*Owner().Find("Image")->Get<Image>(), TextureUtils::Load(items_[index].iconPath));
}

// ---- The list ----------------------------------------------------------------------------------------------------

OnboardingItemList::OnboardingItemList(const std::vector<OnboardingSlideInfo>& slides,
                                       const Ref<Command>& nextSlideCmd) {
    // Hidden slides get no tile, so positions in the show count visible slides only.
    for (const auto& slide : slides) {
        if (!slide.visible) continue;
        // All pages share this one command.
        if (nextSlideCmd) tiles_.push_back(Make<OnboardingPrefGalleryItem>(slide, nextSlideCmd));
        else tiles_.push_back(Make<OnboardingGalleryItem>(slide));
    }
}

// The tiles are moved out of the member, so this can fill the list only once.
void OnboardingItemList::Init() {
    SetItems(std::move(tiles_));
    if (!Items().empty()) SetSelectedItem(Items().front());
}

}  // namespace app
