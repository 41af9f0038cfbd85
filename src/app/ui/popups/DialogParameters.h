#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "document/core/Caption.h"

namespace app {

struct DialogButton {
    // Gets the text that was typed, or the caption as it was read where there is nothing to type.
    using Handler = std::function<void(const std::string&)>;

    explicit DialogButton(document::Caption caption, Handler clicked = nullptr)
        : caption(std::move(caption)), clicked(std::move(clicked)) {}
    DialogButton(document::Caption caption, std::function<void()> clicked)
        : DialogButton(std::move(caption),
                       clicked ? Handler([clicked](const std::string&) { clicked(); }) : Handler()) {}

    document::Caption caption;
    Handler clicked;
    bool isDelete = false;  // red: it takes something away

    void Click(const std::string& text = "") const {
        if (clicked) clicked(text);
    }
};

// What a message box, an input box or a prompt says and offers.
struct DialogParameters {
    document::Caption title, text;
    std::vector<DialogButton> buttons;
    // Closing a box in another way counts as a click on it; a prompt just goes.
    std::optional<DialogButton> cancelButton;
    // Which one stands out and answers to Return, counted over the cancel button, if there is one, and the buttons.
    int activeButton = 0;
    bool hidePopups = true;   // open popups are closed first, but for modal ones
    bool isVertical = false;  // buttons one above the other

    // On a phone a long title goes on as the text.
    void SplitTitle();
    // None for an index that is out of range.
    const DialogButton* ActiveButton() const;
};

}  // namespace app
