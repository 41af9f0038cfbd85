#pragma once

#include "app/ui/gallery/UITileGallery.h"
#include "app/ui/popups/BottomSheetPopup.h"

namespace app {

// A row of a ListSheet: as wide as the sheet, and as high as it says.
class SheetRow : public GalleryItem {
public:
    Vec2 Size() const final { return {width_, Height(width_)}; }
    void SetSize(Vec2 size) final { width_ = size.x; }

protected:
    virtual float Height(float width) const = 0;

private:
    float width_ = 0;
};

// The base of sheets that hold a list of any length: of people, comments, notifications. Only the rows in sight have
// cells.
class ListSheet : public BottomSheetPopup {
public:
    void DestroyPopup() override;

protected:
    // The list fills the part of that name in the template.
    ListSheet(std::string contentTemplate, std::string listPart);
    void Init() override;

    UIGalleryBase& Gallery() const { return *gallery_; }
    // Interface units, with its bar and without what covers the screen's edges. It is cut to the screen, and spans an
    // upright phone.
    virtual Vec2 PreferredSize() const = 0;
    void UpdateSize() override;

private:
    std::string contentTemplate_, listPart_;
    WeakRef<UIGalleryBase> gallery_;
};

}  // namespace app
