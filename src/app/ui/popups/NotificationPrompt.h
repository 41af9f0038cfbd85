#pragma once

#include "app/ui/popups/CloseOnEscOrBackPopup.h"
#include "app/ui/popups/DialogParameters.h"
#include "app/ui/popups/TopNotice.h"

namespace app {

struct PromptOptions {
    bool autoHide = false;
    bool isGreenBackground = false, isGreenButtons = false;
    int activeButton = 0;  // from 1; 0: none stands out
    float timeout = 4;     // seconds, with autoHide
};

// Asks something at the screen's upper edge that needs no answer now.
class NotificationPrompt : public TopNotice {
public:
    using Answer = std::function<void(const std::string& caption)>;

    // `buttons` are captions; the pressed one comes back. A cancellable prompt has a close button, which answers
    // nothing.
    static void Show(const std::string& caption, std::vector<std::string> buttons, bool cancellable, Answer onClick,
                     const PromptOptions& options = {});
    // Title and text in one. Closing it clicks nothing.
    static void Show(DialogParameters parameters, bool isGreenBackground = false, bool isGreenButtons = false,
                     bool autoHide = false);
    static bool IsShown();

protected:
    NotificationPrompt(std::string caption, std::vector<std::string> buttons, bool cancellable, Answer onClick,
                       const PromptOptions& options)
        : caption_(std::move(caption)),
          buttons_(std::move(buttons)),
          isCancellable_(cancellable),
          onClick_(std::move(onClick)),
          options_(options) {}
    template <class T, class... Args>
    friend Ref<T> engine::Make(Args&&... args);

    void Open();
    virtual std::string GetTemplateName() const {
        return options_.isGreenBackground ? "NotificationPrompt" : "NotificationPromptWhite";
    }
    bool HidesOnSwipe() const override { return false; }
    void Fill(SceneObject& panel) override;
    // Makes the template's buttons work: one for each caption.
    virtual void SubscribeButtons(SceneObject& panel);

    std::string caption_;
    std::vector<std::string> buttons_;
    bool isCancellable_;
    Answer onClick_;
    PromptOptions options_;

private:
    void Hiding() override {
        if (backKey_) backKey_->Unregister();
    }

    Ref<CloseOnEscOrBackPopup> backKey_;
};

}  // namespace app
