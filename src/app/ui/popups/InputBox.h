#pragma once

#include "app/ui/popups/DialogParameters.h"

namespace app {

enum class InputStyle { PlainTextInput, SecureTextInput, LoginAndPasswordInput, TextArea };

struct InputBoxParameters : DialogParameters {
    InputStyle inputStyle = InputStyle::PlainTextInput;
    document::Caption inputPlaceholder;  // seen while nothing is typed
    std::string inputValue;              // to begin with
    // Whether a text will do. Until one does, the person is told so and asked again.
    std::function<bool(const std::string&)> validate;
    document::Caption validationErrorMessage;
};

// Asks for a text. Every button but the cancel button gets what was typed.
class InputBox {
public:
    static void Show(InputBoxParameters parameters);
};

}  // namespace app
