#pragma once

#include "app/ui/gallery/GalleryItem.h"

namespace app {

// A heading between the rows of a list.
class TitleGalleryItem final : public GalleryItem {
public:
    // `title` is a key. `useTopOffset`: rows stand above it.
    TitleGalleryItem(std::string title, bool useTopOffset) : title_(std::move(title)), useTopOffset_(useTopOffset) {}

    std::string ItemTemplateName() const override { return "Galleries/notification-title-gallery-item"; }
    Vec2 Size() const override { return {402, useTopOffset_ ? 32 : 22}; }
    void Load(Rectangle* itemTemplate) override;

private:
    std::string title_;
    bool useTopOffset_;
};

}  // namespace app
