#include "app/ui/popups/DialogParameters.h"

#include "document/core/Device.h"
#include "document/core/I18n.h"
#include "engine/base/Text.h"

namespace app {

using namespace document;

void DialogParameters::Translate(bool allowTitleSplit) {
    if (disableTranslate) return;
    disableTranslate = true;
    const auto translate = [](std::string& each) {
        if (!each.empty()) each = I18n::Translate(each);
    };
    translate(title), translate(text);
    constexpr int kLongTitle = 60;
    if (allowTitleSplit && text.empty() && Device::IsMobile() && CharacterCount(title) > kLongTitle) {
        const auto parts = Split(title, ".");
        const bool isTwo = parts.size() == 2 && CharacterCount(parts[0]) < kLongTitle;
        text = isTwo ? Trimmed(parts[1]) : title;
        title = isTwo ? parts[0] : "";
    }
    if (cancelButton) translate(cancelButton->caption);
    for (DialogButton& button : buttons) translate(button.caption);
}

const DialogButton* DialogParameters::ActiveButton() const {
    const int index = activeButton - (cancelButton ? 1 : 0);
    if (index == -1 && cancelButton) return &*cancelButton;
    return index >= 0 && index < int(buttons.size()) ? &buttons[size_t(index)] : nullptr;
}

}  // namespace app
