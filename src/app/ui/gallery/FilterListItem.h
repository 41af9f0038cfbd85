#pragma once

#include "app/ui/gallery/ImageGalleryItem.h"

namespace app {

// A filter above a list: a round picture over its name, with a ring while it is chosen. Without the feature
// switch for the new lists of finishes: a plain symbol that takes the name's colour.
class FilterListItem : public ImageGalleryItem {
public:
    // `icon` is a path below Gui/Icons.
    FilterListItem(document::Caption text, std::string icon);
    const std::string& IconPath() const { return icon_; }
    std::string ItemTemplateName() const override;
    Vec2 Size() const override { return Vec2(65); }
    void SetSelected(bool selected) override;
    void Load(Rectangle* itemTemplate) override;

private:
    void ShowSelected();

    std::string icon_;
};

}  // namespace app
