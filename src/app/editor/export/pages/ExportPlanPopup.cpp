/*
 * Fills a bottom sheet with the groups of exportable pictures and a button whose caption counts
 * the ticked ones. A changed tick comes in through a subscription and renews the caption, while a
 * new screen size starts a routine that replaces the whole sheet. Dispose() and DestroyPopup()
 * both go through Release(), which lets go of subscriptions and groups before the base class takes
 * the sheet down.
 */
#include "app/editor/export/pages/ExportPlanPopup.h"

#include "app/editor/export/pages/ExportCommands.h"
#include "app/editor/export/pages/ExportPlanController.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/CloseButtonToolbar.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/toolbars/ButtonController.h"

namespace app {

namespace {

float Width() {
    const float screen = GuiUtils::ScreenSize().x;
    return Device::IsPortraitPhone() ? screen : std::min(screen, ExportPlanPopup::PreferredWidth);
}

}  // namespace

void ExportPlanPopup::Create() { Make<ExportPlanPopup>(); }

ExportPlanPopup::ExportPlanPopup()
    : BottomSheetPopup({.destroyLastPopup = true, .width = Width(), .itemTemplate = "Popup/ExportPlanPopup"}) {}

ExportPlanPopup::~ExportPlanPopup() = default;

Toolbar& ExportPlanPopup::InitializeToolbar() {
    return CreateCloseButtonToolbar(*Instance(), [this] { Dispose(); }, {.isLeft = true, .caption = "Done"});
}

void ExportPlanPopup::Init() {
    BottomSheetPopup::Init();
    InitTitle(I18n::Translate("#ExportProjectTitle"));
    const float covered = float(Device::TopOffset() + Device::BottomOffset());
    // What the gap, the bar and the device's covered edges leave of the screen: of 800 units with
    // 60 covered, 800 - 50 - 44 - 60 = 646.
    ContentContainer().Get<LayoutElement>()->SetPreferredHeight(GuiUtils::ScreenSize().y - TopOffset - MainMenuHeight -
                                                                covered);
    ButtonController::Create(*ContentContainer().Find("ExportAllButton"),
                             Make<CustomActionCommand>(ExportHelper::ShowExportAllMessageBox, "ExportAllMessageBox"));
    Show(Behind::Dimmed);
    // Has to exist before the first count, since OnExportSelectionChanged() reads groups_.
    groups_ = Make<ExportPlanController>(ContentContainer(), Width());
    OnExportSelectionChanged();
    listening_.push_back(ExportPlanGalleryItem::ExportChanged.Subscribe([this] { OnExportSelectionChanged(); }));
    listening_.push_back(Device::ScreenResolutionChanged.Subscribe([this](Vec2) {
        // Several changes in a row lead to one new sheet: the routine that already runs ends in
        // Create(), and only then is the width measured again.
        if (!rebuilding_.IsRunning()) rebuilding_ = StartRoutine(RoutineHost(), Rebuilding(this));
    }));
}

void ExportPlanPopup::OnExportSelectionChanged() {
    if (!Instance()) return;
    Label& label = *ContentContainer().Find("ExportAllButton")->GetBelow<Label>();
    label.SetText(I18n::Translate("#ExportPages", {ToText(groups_->GetCheckedCount())}));
}

// Not while a question or an export stands over it: the new sheet would take their place.
Routine ExportPlanPopup::Rebuilding(WeakRef<ExportPlanPopup> sheet) {
    const auto isOpen = [sheet] { return sheet && !sheet->IsClosing(); };
    do co_await NextFrame();
    while (isOpen() && (MessageBox::IsDialogShown() || PopupsManager::GetActivePopup().Get() != sheet.Get()));
    if (isOpen()) Create();
}

void ExportPlanPopup::Release() {
    listening_.clear();
    // The member is emptied first, so a second Release() finds nothing to dispose of.
    if (const auto groups = std::exchange(groups_, nullptr)) groups->Dispose();
}

void ExportPlanPopup::Dispose() {
    Release();
    BottomSheetPopup::Dispose();
}

void ExportPlanPopup::DestroyPopup() {
    Release();
    BottomSheetPopup::DestroyPopup();
}

}  // namespace app
