/*
 * Puts the keypad into a sheet and decides what its buttons do. Init adds the keypad first, then
 * the units and lock buttons, tabs and handlers that rely on it, and opens the sheet last. Done,
 * Reset and unlocking all end in Apply, which takes onCancel out of the options before applying;
 * the Closing handler calls it only if it is still there.
 */
#include "app/editor/dimensions/NumericKeypadPopup.h"

#include "app/editor/dimensions/MarkerCommands.h"
#include "app/editor/dimensions/NumericKeypadController.h"
#include "app/state/EditStep.h"
#include "app/ui/pickers/UnitsPopup.h"
#include "app/ui/popups/NotificationPrompt.h"
#include "document/core/Device.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/Templates.h"

namespace app {

NumericKeypadPopup::NumericKeypadPopup(SizeSheetOptions sheet, KeypadOptions options)
    : SizeSheet(std::move(sheet), {.width = 678}), options_(std::move(options)) {}

NumericKeypadPopup::~NumericKeypadPopup() = default;

void NumericKeypadPopup::Init() {
    SizeSheet::Init();
    const auto content = Templates::Instantiate(NumericKeypadController::kTemplate, &ContentContainer());
    // Gives up before keypad_ is set, so an empty keypad_ tells that the sheet never opened.
    if (!content || sheet.tabs.empty() || sheet.tabs[0].dims.empty()) return Dispose();
    keypad_ = content->Add<NumericKeypadController>(sheet.tabs, options_.showAR, options_.enableAR);
    Closing.Subscribe(*this, [this] {
        if (keypad_) keypad_->Destroy();
        // Emptied before the call, so that it runs once at most.
        if (const auto onCancel = std::exchange(options_.onCancel, nullptr)) onCancel();
    });

    AddUnitsButton(Make<CustomActionCommand>([this] { ChangeUnits(); }, "UnitsClicked"));
    if (options_.showLock) AddLockButton();
    std::vector<Caption> captions;
    for (const SizePickerTab& tab : sheet.tabs) captions.push_back(tab.title);
    AddTabs(captions, [this](int index) { keypad_->Values().ChangeTab(index); });

    keypad_->DoneButton().Clicked.Subscribe(*keypad_, [this] { Apply(options_.keepIfNoChanges); });
    keypad_->ResetButton().Clicked.Subscribe(*keypad_, [this] {
        // Lives to the end of the handler and so spans both the reset and its application.
        const EditStep step;
        keypad_->Values().Reset();
        Apply(false);
    });
    keypad_->CancelButton().Clicked.Subscribe(*keypad_, [this] { Dispose(); });
    Open(options_.showBlackout ? Behind::Dimmed : Behind::Covered);
}

void NumericKeypadPopup::AddLockButton() {
    const auto command = UnlockCommand::For(*sheet.tabs[0].dims[0], [this] { Apply(false); });
    // Without a command to unlock the first dimension there is no button.
    if (!command) return;
    const auto button = Make<ToolbarButton>(command, "Unlock", "other/unlock@3x.png", "", Colors::kAccent,
                                            Device::IsPortraitPhone() ? 8 : 0);
    button->color = Colors::kAccent;
    GetToolbar().Right().AddButton(button);
}

void NumericKeypadPopup::Apply(bool mayStay) {
    const Ref<NumericKeypadPopup> self = this;
    const Ref<NumericKeypadController> keypad = keypad_.Lock();
    if (!keypad) return;
    auto onCancel = std::exchange(options_.onCancel, nullptr);  // what is applied may close it already
    // If nothing was applied and the sheet may stay, onCancel is put back for a later closing.
    // With mayStay false it goes on to onAfterApply and closes in either case.
    if (!keypad->Values().Apply(options_.showLock) && mayStay) {
        options_.onCancel = std::move(onCancel);
        return NotificationPrompt::Show({.title = "#BlueprintSize", .hidePopups = false}, false, false, true);
    }
    if (options_.onAfterApply) options_.onAfterApply();
    Dispose();
}

void NumericKeypadPopup::ChangeUnits() {
    // IsOpen is asked first, so the flag isn't set, and left set, on a sheet that isn't open.
    if (!IsOpen() || std::exchange(isUnitsOpened_, true)) return;
    Make<UnitsPopup>(false, [self = WeakRef(this)] {
        if (self) self->isUnitsOpened_ = false;
    });
}

void NumericKeypadPopup::ItemResized() {
    if (keypad_) keypad_->Values().ReadValues();
}

}  // namespace app
