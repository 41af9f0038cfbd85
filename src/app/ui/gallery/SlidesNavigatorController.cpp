/*
 * Ties a row of dots to a gallery of slides, so that choosing in one selects in the other. Each
 * handler compares indices before it sets one, which ends the exchange once both agree. In a
 * UIGallery, scrolling also selects the slide that is seen most. The dots are made once, one for
 * each slide present at construction.
 */
#include "app/ui/gallery/SlidesNavigatorController.h"

#include "app/ui/gallery/ImageGalleryItem.h"
#include "app/ui/gallery/UIGallery.h"

namespace app {

SlidesNavigatorController::SlidesNavigatorController(UIGalleryBase& slidesNavigator, UIGalleryBase& slidesGallery,
                                                     bool isBlack)
    : navigator_(&slidesNavigator), slides_(&slidesGallery) {
    // Without the mask, dots that reach past the viewport are not cut off.
    if (auto* mask = navigator_->Scroll().Viewport().Owner().Get<Mask>()) mask->SetEnabled(false);
    UIGalleryBase::ItemList dots(slides_->Contents().size());
    for (auto& dot : dots) dot = Make<NavigatorItem>(isBlack);
    navigator_->SetContents(std::move(dots));
    navigator_->SetSelectionIndex(slides_->SelectionIndex());
    MarkDots();

    listening_.push_back(navigator_->SelectionChange.Subscribe([this](int, int index) {
        if (!slides_ || slides_->SelectionIndex() == index) return;
        slides_->SetSelectionIndex(index);
        // Tested again, since setting the index runs subscribers that may destroy the gallery.
        if (slides_) slides_->ScrollToSelectedItem();
    }));
    listening_.push_back(slides_->SelectionChange.Subscribe([this](int, int index) {
        if (navigator_ && navigator_->SelectionIndex() != index) navigator_->SetSelectionIndex(index);
        MarkDots();
    }));
    if (dynamic_cast<UIGallery*>(&slidesGallery))
        listening_.push_back(slides_->ScrollProgress.Subscribe([this] {
            if (const int index = MainVisibleItem(); index != slides_->SelectionIndex())
                slides_->SetSelectionIndex(index);
        }));
}

void SlidesNavigatorController::MarkDots() {
    if (!navigator_) return;
    int index = 0;
    for (const auto& item : navigator_->Contents()) {
        if (const auto dot = item.As<NavigatorItem>())
            dot->SetSelectedDistance(std::abs(index - navigator_->SelectionIndex()));
        index++;
    }
}

int SlidesNavigatorController::MainVisibleItem() const {
    const bool isVertical = slides_->IsVertical();
    // The bool serves as an index: 0 takes the width, 1 the height.
    const float view = slides_->Area().Size()[isVertical];
    int best = -1;
    float most = 0;
    for (const auto& [item, index, place] : slides_->VisibleItems()) {
        const float from = isVertical ? place.y : place.x, to = from + place.Size()[isVertical];
        // In a view of 300, a slide from -100 to 200 shows 200 and the next, from 200 to 500,
        // shows 100, so the first wins. Equal parts keep the earlier slide, and if nothing is seen
        // the answer stays -1.
        if (const float seen = to < view ? to : view - from; seen > most) most = seen, best = index;
    }
    return best;
}

}  // namespace app
