#pragma once

#include "app/ui/gallery/UIGalleryBase.h"

namespace app {

// Fills a small gallery with a dot for each slide of another one, and keeps the two in step: a tap on a dot shows its
// slide. The slides are a slide show or a gallery that scrolls. Whoever made the galleries disposes them, after this.
class SlidesNavigatorController final : public Object {
public:
    SlidesNavigatorController(UIGalleryBase& slidesNavigator, UIGalleryBase& slidesGallery, bool isBlack);
    void Dispose() { listening_.clear(); }

private:
    void MarkDots();
    // The slide of which most is seen; -1 when none is.
    int MainVisibleItem() const;

    WeakRef<UIGalleryBase> navigator_, slides_;
    std::vector<Subscription> listening_;
};

}  // namespace app
