#pragma once

#include "app/ui/popups/Background.h"
#include "app/ui/popups/CloseOnEscOrBackPopup.h"
#include "app/ui/popups/DialogParameters.h"

namespace app {

// Asks the person, or tells them something, before anything else can go on. The answer comes through the button's
// handler.
class MessageBox {
public:
    static void Show(DialogParameters parameters, bool forceVertcialLayout = false);
    // With one button, "OK".
    static void Show(document::Caption title, document::Caption message, std::function<void()> action = nullptr,
                     bool hidePopups = true);
    // Also true for an input box.
    static bool IsDialogShown();
};

// The box itself. It turns with the screen.
class MessageBoxCanvas : public Object {
public:
    // Without closing other popups first.
    static void Show(DialogParameters parameters, bool noCancelCallbackOnClose = false,
                     const std::string& templateName = "", bool isGreenButtons = false,
                     bool forceVertcialLayout = false);
    static bool IsShown();

protected:
    MessageBoxCanvas(DialogParameters parameters, std::string templateName)
        : parameters_(std::move(parameters)), templateName_(std::move(templateName)) {}
    template <class T, class... Args>
    friend Ref<T> engine::Make(Args&&... args);

    void Open();
    // Fills the panel beside title, text and buttons.
    virtual void Fill(SceneObject& /*panel*/) {}
    // Before the panel is made anew for another screen size.
    virtual void Keep(SceneObject& /*panel*/) {}
    // A click on a button, or none when the box is closed otherwise and there is no cancel button.
    virtual void Answer(const DialogButton* button);
    // Something in it needs the return key, which otherwise presses the active button.
    virtual bool TakesReturn() const { return false; }
    void Close();
    void Hide();
    // After the box is gone and the frame is drawn.
    static void ClickLater(const DialogButton& button, std::string text);

    DialogParameters parameters_;
    WeakRef<SceneObject> panel_;
    bool isActiveFirst_ = false;  // among the buttons, also before the cancel button

private:
    void Build();
    void BuildButtons(SceneObject& panel, bool isVertical);

    std::string templateName_;
    bool cancelsOnClose_ = true, isGreen_ = false;
    Ref<Background> background_;
    Ref<CloseOnEscOrBackPopup> backKey_;
};

}  // namespace app
