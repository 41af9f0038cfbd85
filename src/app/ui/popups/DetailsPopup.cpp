/*
 * Shows the items of a list as slides in a full-screen sheet, sized to the height the bars leave.
 * Init makes and sizes the place and shows the sheet before the slide show and its controller are
 * built in it. DestroyPopup takes this back, and controller_ tells it whether there is still
 * something to undo.
 */
#include "app/ui/popups/DetailsPopup.h"

#include "app/ui/AppHooks.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/gallery/UISlideShow.h"
#include "app/ui/popups/CloseButtonToolbar.h"

namespace app {

Ref<DetailsPopup> DetailsPopup::Create(Ref<ListCommand> list) {
    return list ? Make<DetailsPopup>(std::move(list)) : nullptr;
}

DetailsPopup::DetailsPopup(Ref<ListCommand> list)
    : BottomSheetPopup({.isFullScreen = true, .destroyLastPopup = true}), list_(std::move(list)) {}

void DetailsPopup::Init() {
    BottomSheetPopup::Init();
    // Hidden while the slides are open; DestroyPopup brings it back.
    if (SceneObject* toolbar = AppHooks::BottomToolbar()) toolbar->SetActive(false);
    ContentContainer().Get<LayoutGroup>()->SetPadding({});
    Instance()->Find("View")->Get<ScrollView>()->Destroy();  // the slides fit
    place_ = Rectangle::Create("Slides", &ContentContainer());
    FitSlides();
    Device::ScreenResolutionChanged.Subscribe(*this, [this](Vec2) { FitSlides(); });
    Show();

    auto* slides = UIGalleryBase::Create<UISlideShow>(place_->Owner());
    slides->isScrollDisabled = list_->Items().size() == 1;
    slides->saveItems = true;
    controller_ = Make<GalleryController>(*slides, list_);
}

Toolbar& DetailsPopup::InitializeToolbar() {
    Toolbar& toolbar = CreateCloseButtonToolbar(*Instance(), [this] { Dispose(); }, {.isLeft = true});
    toolbar.SetOffsets(false, true);
    return toolbar;
}

void DetailsPopup::FitSlides() {
    // The reference is weak, so a change of resolution after the rectangle has gone does nothing.
    if (!place_) return;
    const float bars = Toolbar::kHeight + float(Device::TopOffset() + Device::BottomOffset());
    place_->Owner().GetOrAdd<LayoutElement>()->SetPreferredHeight(GuiUtils::ScreenSize().y - bars);
}

void DetailsPopup::DestroyPopup() {
    const Ref<DetailsPopup> self = this;
    // The exchange empties controller_, so a second call neither disposes it again nor touches the
    // bottom toolbar.
    if (const auto controller = std::exchange(controller_, nullptr)) {
        controller->Dispose();
        if (SceneObject* toolbar = AppHooks::BottomToolbar()) toolbar->SetActive(true);
    }
    BottomSheetPopup::DestroyPopup();
}

}  // namespace app
