/*
 * Settles at construction where a size sheet is to stand, and at each click which kind it is,
 * since the settings are read then. The sheet receives copies of the title and tabs, so the
 * command can open another one later.
 */
#include "app/editor/dimensions/ShowSizePicker.h"

#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/dimensions/NumericKeypadPopup.h"
#include "app/editor/dimensions/ResizeObjectPopup.h"
#include "app/editor/furniture/DraggableFurnitureController.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Device.h"

namespace app {

void ShowSizePicker::Open(Caption title, std::vector<SizePickerTab> tabs, const SizePickerOptions& options) {
    Make<ShowSizePicker>(std::move(title), std::move(tabs), options)->Click();
}

ShowSizePicker::ShowSizePicker(Caption title, std::vector<SizePickerTab> tabs, const SizePickerOptions& options)
    : title_(std::move(title)),
      tabs_(std::move(tabs)),
      showAR_(options.showAR),
      enableAR_(options.enableAR),
      isBalloon_(Device::IsTablet()) {
    if (!Device::IsTablet() || !options.isBesideSelection) return;
    if (options.button) {
        target_ = options.button->ScreenRect();
        // ScreenRect counts y from the bottom, target_ from the top. On a screen 1000 high, a
        // button from 40 to 100 gets y = 900.
        target_->y = float(Device::Height()) - target_->Top();
    } else if (const AbstractController* selected = ActiveController()) {
        target_ = selected->GetScreenBounds();
    }
    // With neither a button nor a selection there is nothing to point at, so it is no balloon.
    isBalloon_ = target_.has_value();
}

void ShowSizePicker::Click() {
    // The list of open popups decides, as popup_ alone wouldn't tell whether its sheet is still
    // open.
    if (PopupsManager::Any([this](IPopup& open) { return popup_ == &open; })) return;
    const AppSettingsInfo& settings = AppSettingsController::AppSettingsData();
    SizeSheetOptions sheet{.title = title_, .tabs = tabs_, .isBalloon = isBalloon_, .target = target_};
    if (settings.enableResizeMarkers) sheet.item = dynamic_cast<DraggableFurnitureController*>(ActiveController());
    if (!settings.numericKeypad) {
        popup_ = Make<ResizeObjectPopup>(std::move(sheet));
        return;
    }
    // On a wide screen the keypad gives up the balloon; the wheels above keep it.
    sheet.isBalloon &= !Device::IsWideAspectRatio();
    popup_ = Make<NumericKeypadPopup>(std::move(sheet), KeypadOptions{.showAR = showAR_, .enableAR = enableAR_});
}

void ShowSizePicker::Dispose() {
    for (const SizePickerTab& tab : tabs_)
        for (const auto& dim : tab.dims)
            if (!dim->IsDisposed()) dim->Dispose();  // tabs may share one
    Command::Dispose();
}

}  // namespace app
