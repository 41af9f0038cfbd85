/*
 * Builds a bottom sheet from a template and wires its two buttons. Init() sets `info_`, in which
 * Picker() and Open() look up their objects, so a subclass calls it first, then fills its picker,
 * then calls Open().
 */
#include "app/ui/pickers/BaseUnitsPopup.h"

#include "engine/canvas/Templates.h"

namespace app {

using namespace document;

void BaseUnitsPopup::Init() {
    BottomSheetPopup::Init();
    info_ = Templates::Instantiate("Popup/units-popup", &ContentContainer());
}

Toolbar& BaseUnitsPopup::InitializeToolbar() {
    Toolbar& toolbar = Toolbar::Create(*Instance(), "TitleToolbar");
    toolbar.SetGround(Toolbar::Ground::None);
    toolbar.SetOffsets(false, false);
    return toolbar;
}

ScrollablePickerController& BaseUnitsPopup::Picker() {
    if (!picker_) {
        const auto place = info_->Find("Picker");
        place->SetActive(true);
        picker_ = ScrollablePickerController::Create(*place);
    }
    return *picker_;
}

void BaseUnitsPopup::Open(const Caption& applyTitle, const Caption& cancelTitle) {
    const auto bind = [this](const char* name, const Caption& title, void (BaseUnitsPopup::*action)()) {
        const auto object = info_->Find(name);
        object->GetBelow<Label>()->SetText(title.Text());
        object->Get<Button>()->Clicked.Subscribe(*this, [this, action] {
            // Held for the whole call, because the action may release the last other reference to
            // the popup. A click during closing is dropped, so nothing is applied twice.
            const Ref<BaseUnitsPopup> self = this;
            if (!IsClosing()) (this->*action)();
        });
    };
    bind("done-button", applyTitle, &BaseUnitsPopup::OnApply);
    bind("cancel-button", cancelTitle, &BaseUnitsPopup::Dispose);
    Show(Behind::Dimmed);
}

}  // namespace app
