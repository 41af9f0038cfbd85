/*
 * Fills the screen with two lines of title and a gallery of picture styles. Init hides the
 * editor's toolbars, shows the popup, sizes its content to the screen and only then loads the
 * gallery into the panel. When the screen's resolution changes, nothing is resized: the popup is
 * destroyed and another is created with the same isShare. Dispose brings the toolbars back, while
 * DestroyPopup takes the gallery, its controller and the list apart.
 */
#include "app/editor/export/FloorPlanSnapshotPopup.h"

#include <algorithm>

#include "app/ui/AppHooks.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/gallery/UITileGallery.h"
#include "app/ui/popups/CloseButtonToolbar.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/Layout.h"

namespace app {

namespace {

// Interface units.
constexpr float kTextWidth = 400, kAbovePanel = 100, kWidestRow = 1020;
constexpr int kMargin = 15;

}  // namespace

void FloorPlanSnapshotPopup::Create(Ref<FloorPlanTypesList> list) {
    if (list) Make<FloorPlanSnapshotPopup>(std::move(list));
}

FloorPlanSnapshotPopup::FloorPlanSnapshotPopup(Ref<FloorPlanTypesList> list)
    : BottomSheetPopup({.isFullScreen = true, .destroyLastPopup = true, .itemTemplate = "Popup/floorplan-popup"}),
      list_(std::move(list)) {}

void FloorPlanSnapshotPopup::Init() {
    BottomSheetPopup::Init();
    AppHooks::HideContextToolbar();
    AppHooks::ShowEditorToolbars(false);
    Show();
    InitContent();
    screenChanges_ = Device::ScreenResolutionChanged.Subscribe([this](Vec2) {
        // Copied before DestroyPopup, which disposes the list it is read from. Create is static
        // and needs nothing of the old popup.
        const bool isShare = list_->IsShare();
        DestroyPopup();
        Create(Make<FloorPlanTypesList>(isShare));
    });
}

Toolbar& FloorPlanSnapshotPopup::InitializeToolbar() {
    Toolbar& bar = CreateCloseButtonToolbar(*Instance(), [this] { Dispose(); }, {.ground = Toolbar::Ground::Gradient});
    bar.SetGround(Toolbar::Ground::None);
    return bar;
}

void FloorPlanSnapshotPopup::InitContent() {
    const bool isVertical = FloorPlanGalleryItem::IsVertical();
    const Vec2 screen = GuiUtils::ScreenSize();
    Rectangle::Of(Instance())->SetHeight(screen.y);
    SceneObject& content = ContentContainer();
    Rectangle::Of(&content)->Fill(0, float(Device::TopOffset()), 0, float(Device::BottomOffset()));
    if (auto* column = content.Get<LinearGroup>(); Device::IsTablet() && !isVertical) {
        column->SetAlignment(Align::Center);
        column->SetSpacing(40);
    }
    // On a screen 360 units wide the lines get 360 - 2 * 15 = 330; from 430 on they stay at 400.
    for (const char* line : {"GalleryTitle", "GallerySubtitle"})
        content.Find(line)->Get<LayoutElement>()->SetPreferredWidth(std::min(screen.x - 2 * kMargin, kTextWidth));
    content.Find("GalleryTitle")->Get<Label>()->SetFontSize(Device::IsPhone() ? 22 : 26);

    // In a column the titles stay clear of the close button, too.
    const float height = screen.y - float(Device::TopOffset() + Device::BottomOffset()) - kAbovePanel;
    const Ref<SceneObject> panel = content.Find("GalleryPanel");
    auto* element = panel->Get<LayoutElement>();
    element->SetPreferredWidth(std::min(screen.x, kWidestRow));
    element->SetPreferredHeight(isVertical ? height - Toolbar::kHeight / 2
                                           : std::min(height, float(UIFloorPlanGallery::MaxItemHeight)));
    // Applies the sizes set above, so that the gallery is created in a panel that already has
    // them.
    Layout::Now();
    LoadGallery(*panel);
}

void FloorPlanSnapshotPopup::LoadGallery(SceneObject& panel) {
    const bool isVertical = FloorPlanGalleryItem::IsVertical();
    // The larger of both offsets counts, so the first tile starts equally far in whichever way the
    // phone is turned: with offsets of 44 and 0 the padding is 15 + 44 = 59.
    const int covered = Device::IsLandscapePhone() ? std::max(Device::LeftOffset(), Device::RightOffset()) : 0;
    list_->SetCellMargin(kMargin);
    list_->SetStartPadding(kMargin + covered);
    gallery_ = UIGalleryBase::Create<UIFloorPlanGallery>(panel, {.isVertical = isVertical, .scrolls = false});
    if (isVertical) gallery_->padding = 22;
    galleryController_ = Make<GalleryController>(*gallery_, list_);
}

// The subscription ends first, or a change of resolution could still open a new popup in place of
// the closing one. The toolbars return here and not in DestroyPopup, which also runs when the
// popup is merely replaced.
void FloorPlanSnapshotPopup::Dispose() {
    screenChanges_.End();
    AppHooks::ShowEditorToolbars(true);
    BottomSheetPopup::Dispose();
}

void FloorPlanSnapshotPopup::DestroyPopup() {
    screenChanges_.End();
    // The exchange leaves the member null, so a second call, or one before the gallery was loaded,
    // skips this part.
    if (const auto controller = std::exchange(galleryController_, nullptr)) {
        list_->Dispose();
        controller->Dispose();
        if (gallery_) gallery_->Dispose();
    }
    BottomSheetPopup::DestroyPopup();
}

}  // namespace app
