/*
 * Shows a dialog with example photos, a sentence and up to two buttons. Show() fills the panel,
 * wires the buttons and sizes it, then puts a slide show over the list of pictures and a row of
 * dots below it. Closing goes through DestroyPopup(), which takes these parts down in reverse
 * order, while a chosen action waits for the end of the frame.
 */
#include "app/editor/views3d/HelpRenderPhoto.h"

#include "app/ui/GuiUtils.h"
#include "app/ui/gallery/ImageGalleryItem.h"
#include "app/ui/gallery/UISlideShow.h"
#include "app/ui/gallery/UITileGallery.h"
#include "document/core/Settings.h"
#include "document/model/RoomTypes.h"
#include "engine/resources/Resources.h"

namespace app {

namespace {

constexpr int kDotWidth = 10, kDotGap = 6;
constexpr float kSlideRadius = 14;

// Takes the action by value: the routine outlives the click handler that holds the original.
Routine RunAction(std::function<void()> action) {
    co_await EndOfFrame();
    action();
}

}  // namespace

void HelpRenderSlides::Init() {
    forceSelectionChanged = true;
    ItemList slides;
    const std::string first = roomType_.empty() ? RoomBuilderStorage::DefaultRoomTypeFilter() : roomType_;
    for (const RoomTypeInfo& room : RoomBuilderStorage::RoomTypesInfo()) {
        const std::string picture = Concat("Gui/Icons/icon_3d_editor/icon/render/", room.type, "@3x");
        // Kinds without a picture are skipped, so the list may be empty. The preferred kind goes
        // to the front and the others keep their order.
        if (Resources::Has(picture))
            slides.insert(room.type == first ? slides.begin() : slides.end(), Make<RenderGalleryItem>(picture));
    }
    SetItems(slides);
    if (!slides.empty()) SetSelectedItem(slides[0]);
}

void HelpRenderPhoto::Show(const std::string& roomType, const std::string& text, Choice cancel, Choice proceed) {
    Settings::HelpRenderPhotoShown.Set(true);
    const auto dialog = Make<HelpRenderPhoto>();
    SceneObject& panel = *dialog->Instance();
    dialog->InitBackgroundPanel(true, [self = dialog.Get()] { self->DestroyPopup(); });
    panel.Find("TextPanel")->Find("Text")->Get<Label>()->SetText(I18n::Translate(text));
    dialog->InitButton("CancelButton", cancel);
    dialog->InitButton("ContinueButton", proceed);
    dialog->SetPanelSizes();
    Device::ScreenResolutionChanged.Subscribe(panel, [self = dialog.Get()](Vec2) { self->SetPanelSizes(); });

    dialog->slides_ = Make<HelpRenderSlides>(roomType);
    auto* show = UIGalleryBase::Create<UISlideShow>(*panel.Find("Slides"));
    if (auto* ground = show->Owner().Get<Image>()) ground->SetCornerRadius(kSlideRadius);
    dialog->controller_ = Make<GalleryController>(*show, dialog->slides_);
    const auto row = panel.Find("Navigator");
    // One gap fewer than dots: five slides need 16 * 5 - 6 = 74.
    Rectangle::Of(row.Get())->SetWidth((kDotWidth + kDotGap) * float(dialog->slides_->Items().size()) - kDotGap);
    // The row gets its new width before the dots are created in it.
    Layout::Now();
    auto* dots = UIGalleryBase::Create<UIResizableTileGallery>(*row, {.isVertical = false, .scrolls = false});
    dots->colCellMargin = kDotGap;
    dialog->navigator_ = Make<SlidesNavigatorController>(*dots, *show, true);
}

void HelpRenderPhoto::InitButton(const char* name, const Choice& choice) {
    const auto button = Instance()->Find(name);
    // A choice without an action hides its button, which is how Show() leaves out the second one
    // by default.
    button->SetActive(bool(choice.action));
    if (!choice.action) return;
    button->Find("Text")->Get<Label>()->SetText(I18n::Translate(choice.text));
    button->Get<Button>()->Clicked.Subscribe(*button, [this, action = choice.action] {
        // Started before the popup goes, since the handler's own copy may go with it. The action
        // itself runs only after EndOfFrame().
        StartRoutine(RoutineHost(), RunAction(action));
        DestroyPopup();
    });
}

void HelpRenderPhoto::SetPanelSizes() {
    const bool isLandscape = Device::IsLandscape(), isLow = Device::IsLandscapePhone();
    const float width = GuiUtils::ScreenSize().x * (isLandscape ? .56f : .947f);
    // On a landscape screen 1000 wide, the panel is 560 wide and the slides 280 high with a wide
    // aspect ratio, otherwise about 380.
    const float height = width * (!isLandscape ? .935f : Device::IsWideAspectRatio() ? .5f : .678f);
    const auto part = [&](const char* name) { return Instance()->Find(name)->GetOrAdd<LayoutElement>(); };
    Rectangle::Of(Instance())->SetWidth(width);
    part("Slides")->SetPreferredHeight(height - (isLow ? float(Device::BottomOffset() + 10) : 0));
    auto* text = Instance()->Find("TextPanel")->Find("Text")->GetOrAdd<LayoutElement>();
    text->SetPreferredWidth(width * (isLandscape ? .8f : .64f));
    for (const char* gap : {"Separator1", "Separator2"}) part(gap)->SetPreferredHeight(isLow ? 18 : 28);
    const auto buttons = Instance()->Find("ButtonContainer");
    // This runs again at each change of resolution, and the direction may differ then. So the old
    // group is removed first, and the new one is there for the next run to find.
    buttons->Get<LinearGroup>()->Destroy();
    auto* group = isLow ? static_cast<LinearGroup*>(buttons->Add<HorizontalGroup>()) : buttons->Add<VerticalGroup>();
    group->SetSpacing(8);
    group->SetExpand(true, false);
    Layout::Now();
}

void HelpRenderPhoto::DestroyPopup() {
    // Holds the dialog until the base class is done. The navigator and the controller work on the
    // slides and go first; each field is emptied before its Dispose(), so a second call finds
    // nothing to do.
    const Ref<HelpRenderPhoto> self = this;
    if (navigator_) std::exchange(navigator_, nullptr)->Dispose();
    if (controller_) std::exchange(controller_, nullptr)->Dispose();
    if (slides_) std::exchange(slides_, nullptr)->Dispose();
    Popup::DestroyPopup();
}

}  // namespace app
