/*
 * Moves a long title into the text and finds the button that an index means.
 */
#include "app/ui/popups/DialogParameters.h"

#include "document/core/Device.h"
#include "engine/base/Text.h"

namespace app {

using namespace document;

void DialogParameters::SplitTitle() {
    constexpr int kLongTitle = 60;
    const std::string whole = title.Text();
    if (!text.IsEmpty() || !Device::IsMobile() || CharacterCount(whole) <= kLongTitle) return;
    const auto parts = Split(whole, ".");
    const bool isTwo = parts.size() == 2 && CharacterCount(parts[0]) < kLongTitle;
    text = isTwo ? Trimmed(parts[1]) : whole;
    title = isTwo ? parts[0] : "";
}

const DialogButton* DialogParameters::ActiveButton() const {
    // With a cancel button, 0 becomes -1 and means that button, and 1 means buttons[0]. Without
    // one, 0 is buttons[0].
    const int index = activeButton - (cancelButton ? 1 : 0);
    if (index == -1 && cancelButton) return &*cancelButton;
    return index >= 0 && index < int(buttons.size()) ? &buttons[size_t(index)] : nullptr;
}

}  // namespace app
