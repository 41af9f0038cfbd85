/*
 * Enters a small popup object for a panel in the PopupsManager. DestroyPopup() runs the closing
 * action, while Unregister() withdraws the entry without running it.
 */
#include "app/ui/popups/CloseOnEscOrBackPopup.h"

#include "document/core/RunAsync.h"
#include "engine/base/Frame.h"
#include "engine/input/Input.h"

namespace app {

using namespace document;

Ref<CloseOnEscOrBackPopup> CloseOnEscOrBackPopup::Register(SceneObject& panel, Action onClose, bool isModal,
                                                           Action onEnter) {
    const auto popup = Make<CloseOnEscOrBackPopup>(panel, std::move(onClose), isModal, std::move(onEnter));
    RunAsync(
        [popup] {
            // The panel may have been closed or destroyed during the delay, and must not be
            // entered any more.
            if (popup->isClosed_ || !popup->panel_) return;
            PopupsManager::AddPopup(popup);
            if (popup->onEnter_)
                Frame::On(Frame::Phase::Step).Subscribe(*popup, [raw = popup.Get()] {
                    const bool isEntered = Input::WentDown(Key::Return) || Input::WentDown(Key::PadEnter);
                    // Return counts only while this is the active popup, so one opened above it
                    // doesn't confirm this panel.
                    if (isEntered && PopupsManager::GetActivePopup() == raw) raw->onEnter_();
                });
        },
        0.5f);
    return popup;
}

void CloseOnEscOrBackPopup::Unregister() {
    isClosed_ = true;
    PopupsManager::RemovePopup(*this);
}

void CloseOnEscOrBackPopup::DestroyPopup() {
    const Ref<CloseOnEscOrBackPopup> self = this;
    if (isClosed_) return;
    // Sets isClosed_ before the action runs, so an onClose_ that calls back into this object can't
    // start it twice.
    Unregister();
    if (panel_ && onClose_) onClose_();
}

}  // namespace app
