#pragma once

#include <algorithm>

#include "app/ui/gallery/UIGalleryBase.h"

namespace app {

// On a header above a gallery: its first child moves out of the way as the gallery is scrolled.
class UIScrollFilters : public CanvasPart {
public:
    UIScrollFilters() : CanvasPart(0) {}
    void Init(UIGalleryBase& gallery) {
        gallery_ = &gallery;
        following_ = gallery.ScrollProgress.Subscribe([this] { Follow(); });
        Follow();
    }
    // Off: the header comes back and stays.
    void EnableScrollGallery(bool enable) {
        isEnabled_ = enable;
        Follow();
    }

private:
    void Follow() {
        if (Area().Children().empty()) return;
        Rectangle& content = *Area().Children()[0];
        const float scrolled = isEnabled_ && gallery_ ? gallery_->ScrollPos() : 0;
        content.SetAnchoredPosition({content.AnchoredPosition().x, std::min(scrolled, content.Height())});
    }

    WeakRef<UIGalleryBase> gallery_;
    Subscription following_;
    bool isEnabled_ = true;
};

}  // namespace app
