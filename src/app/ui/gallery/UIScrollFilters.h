#pragma once

#include <algorithm>

#include "app/ui/gallery/UIGalleryBase.h"

namespace app {

// On a header above a gallery: its first child moves out of the way as the gallery is scrolled.
class UIScrollFilters : public CanvasPart {
public:
    UIScrollFilters() : CanvasPart(0) {}
    // It is seen at first wherever the gallery stands, and comes back with the first move back.
    bool followsMoves = false;

    void Link(UIGalleryBase& gallery) {
        gallery_ = &gallery;
        hiddenFrom_ = followsMoves ? gallery.ScrollPos() : 0;
        following_ = gallery.ScrollProgress.Subscribe([this] { Follow(); });
        Follow();
    }
    // Off: the header comes back and stays.
    void EnableScrollGallery(bool enable) {
        if (!gallery_) return;
        if (enable) return Link(*gallery_);
        following_.End();
        if (!Area().Children().empty()) PlaceContent(0);
    }

private:
    void Follow() {
        if (Area().Children().empty()) return;
        const Rectangle& content = *Area().Children()[0];
        const float scrolled = gallery_ ? gallery_->ScrollPos() : 0;
        if (followsMoves) hiddenFrom_ = std::clamp(hiddenFrom_, scrolled - content.Height(), scrolled);
        PlaceContent(std::min(scrolled - hiddenFrom_, content.Height()));
    }
    void PlaceContent(float height) {
        Rectangle& content = *Area().Children()[0];
        content.SetAnchoredPosition({content.AnchoredPosition().x, height});
    }

    WeakRef<UIGalleryBase> gallery_;
    Subscription following_;
    float hiddenFrom_ = 0;  // the gallery's position at which the header begins to move
};

}  // namespace app
