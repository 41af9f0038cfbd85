/*
 * Shows a question with buttons at the top of the screen and reports the caption of the one
 * clicked. The Show for DialogParameters turns its buttons into captions and finds the handler
 * again by caption. Open places the panel through TopNotice, while Fill sets the text, the close
 * button and the row of buttons. A click removes the prompt before the answer is given; closing it
 * in another way calls no handler here.
 */
#include "app/ui/popups/NotificationPrompt.h"

#include <algorithm>

#include "app/ui/GuiUtils.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/Layout.h"

namespace app {

void NotificationPrompt::Show(const std::string& caption, std::vector<std::string> buttons, bool cancellable,
                              Answer onClick, const PromptOptions& options) {
    Make<NotificationPrompt>(caption, std::move(buttons), cancellable, std::move(onClick), options)->Open();
}

void NotificationPrompt::Show(DialogParameters parameters, bool isGreenBackground, bool isGreenButtons, bool autoHide) {
    std::vector<std::string> captions;
    for (const DialogButton& button : parameters.buttons) captions.push_back(button.caption.Text());
    const bool isCancelAmongThem =
        parameters.cancelButton &&
        std::ranges::find(captions, parameters.cancelButton->caption.Text()) != captions.end();
    // A cancel button whose caption is among the buttons already offers a way out, so no close
    // button is needed. With Yes and No, cancel "No" gives none and cancel "Later" gives one; on a
    // green background any cancel button does.
    const bool isCancellable = parameters.cancelButton && (isGreenBackground || !isCancelAmongThem);
    const std::string caption = parameters.title.Text() +
                                (parameters.title.IsEmpty() || parameters.text.IsEmpty() ? "" : " ") +
                                parameters.text.Text();
    Show(caption, captions, isCancellable,
         [parameters](const std::string& clicked) {
             // The answer comes back as a caption, not an index, so the buttons of a prompt need
             // captions that differ. The cancel button is looked at first, so its handler wins
             // over that of a button with the same caption.
             if (parameters.cancelButton && parameters.cancelButton->caption.Text() == clicked)
                 return parameters.cancelButton->Click();
             for (const DialogButton& button : parameters.buttons)
                 if (button.caption.Text() == clicked) button.Click();
         },
         {.autoHide = autoHide,
          .isGreenBackground = isGreenBackground,
          .isGreenButtons = isGreenButtons,
          .activeButton = parameters.activeButton});
}

bool NotificationPrompt::IsShown() { return bool(Canvas::PopupLayer().Owner().Find("NotificationPrompt")); }

void NotificationPrompt::Open() {
    TopNotice::Open(Canvas::PopupLayer(), GetTemplateName(), "NotificationPrompt",
                    options_.autoHide ? options_.timeout : 0);
    // A prompt that can't be cancelled leaves the back key alone.
    if (Instance() && isCancellable_) backKey_ = CloseOnEscOrBackPopup::Register(*Instance(), [this] { Hide(); });
}

void NotificationPrompt::Fill(SceneObject& panel) {
    if (const auto title = panel.Find("Title"))
        if (auto* label = title->Get<Label>()) {
            label->SetText(caption_);
            // With a panel 500 wide on a screen of 400, the lines are balanced for 400 - 24 - 72 =
            // 304.
            GuiUtils::BalanceLines(*label,
                                   std::min(Rectangle::Of(&panel)->Width(), GuiUtils::ScreenSize().x - 24) - 72);
        }
    if (const auto close = panel.Find("Close")) {
        close->SetActive(isCancellable_);
        if (auto* button = close->Get<Button>()) button->Clicked.Subscribe(*button, [this] { Hide(); });
    }
    SubscribeButtons(panel);
}

void NotificationPrompt::SubscribeButtons(SceneObject& panel) {
    const auto first = panel.Find("Button");
    if (!first) return;
    const Color color = options_.isGreenButtons ? Colors::kSuccess : Colors::kAccent;
    for (size_t i = 0; i < buttons_.size(); ++i) {
        const auto object = first->Clone(first->Parent());
        // Counted from 1: an activeButton of 2 marks buttons_[1], and 0 marks none.
        const bool isActive = int(i) + 1 == options_.activeButton;
        auto* label = object->GetBelow<Label>();
        if (label) label->SetText(buttons_[i]);
        // On a green background the template's own colours stay.
        if (auto* ground = object->Get<Image>(); ground && !options_.isGreenBackground) {
            ground->SetColor(isActive ? color : Colors::kWhite);
            ground->SetOutline(isActive ? 0 : 1, color);
            if (label) label->SetColor(isActive ? Colors::kWhite : color);
        }
        if (auto* button = object->GetBelow<Button>())
            button->Clicked.Subscribe(*button, [this, caption = buttons_[i]] {
                // Removing the prompt may drop the last other reference to it, and onClick_ is
                // still read after that.
                const Ref<NotificationPrompt> self = this;
                Hiding();
                Remove();
                if (onClick_) onClick_(caption);
            });
    }
    // Destroyed after the loop, which clones it. With no captions it goes too, so no blank button
    // stays.
    first->Destroy();
}

}  // namespace app
