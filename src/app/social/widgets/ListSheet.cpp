/*
 * Builds a bottom sheet around a gallery of full-width rows. Init instantiates the content
 * template and puts the gallery into the named part, UpdateSize fits the sheet to the screen, and
 * DestroyPopup disposes of the gallery before the popup goes.
 */
#include "app/social/widgets/ListSheet.h"

#include "app/ui/GuiUtils.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Templates.h"

namespace app {

namespace {

class RowsGallery final : public UIResizableTileGallery {
protected:
    float PlaceItems() override {
        // Widths come first, because a SheetRow derives its height from its width and the base
        // places the rows by their heights. The zero height is ignored by a SheetRow.
        for (const auto& row : Contents()) row->SetSize({Area().Width(), 0});
        const float length = UIResizableTileGallery::PlaceItems();
        for (const auto& row : Contents())
            row->rect = {0, row->rect.y, Area().Width(), row->rect.Size().y};  // headings too
        return length;
    }
};

}  // namespace

ListSheet::ListSheet(std::string contentTemplate, std::string listPart)
    : BottomSheetPopup({.itemTemplate = "Social/list-sheet"}),
      contentTemplate_(std::move(contentTemplate)),
      listPart_(std::move(listPart)) {}

void ListSheet::Init() {
    BottomSheetPopup::Init();
    const auto content = Templates::Instantiate(contentTemplate_, &ContentContainer());
    // The template must have a part of that name, as the result of Find is used at once.
    gallery_ = UIGalleryBase::Create<RowsGallery>(*content->Find(listPart_), {.hasHandle = true});
}

void ListSheet::UpdateSize() {
    if (!Instance()) return;
    const Vec2 screen = GuiUtils::ScreenSize(), wanted = PreferredSize();
    const float below = float(Device::BottomOffset());
    Instance()->Get<LinearGroup>()->SetPadding({.bottom = below});
    // With 600 wanted, 34 covered below, and a screen of 800 with 40 covered above, the height is
    // min(634, 736) = 634.
    Rectangle::Of(Instance())
        ->SetSizeDelta({Device::IsPortraitPhone() ? screen.x : std::min(wanted.x, screen.x),
                        std::min(wanted.y + below, screen.y - float(Device::TopOffset()) - 24)});
}

void ListSheet::DestroyPopup() {
    // There is no gallery if Init hasn't run.
    if (gallery_) gallery_->Dispose();
    BottomSheetPopup::DestroyPopup();
}

}  // namespace app
