/*
 * Keeps a sign-in in the browser tied to whoever asked for it, by holding their callback in an
 * open box. Begin shows the box and opens the page; End takes the box away and returns the
 * callback, and Cancel does the same but answers false. All of them go through one shared
 * reference.
 */
#include "app/server/account/BrowserWait.h"

#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "engine/native/Native.h"

namespace app {

namespace {

Ref<BrowserWait>& Shown() {
    static auto* box = new Ref<BrowserWait>();
    return *box;
}

void OpenPage(const std::string& page) {
    if (!Native::Get().OpenAddress(page)) NotificationBox::Show("#BrowserNotOpened", true);
}

void CopyPage(const std::string& page) {
    if (Native::Get().WriteClipboard(page)) NotificationBox::Show("#ShareLinkMessage");
}

}  // namespace

// Whether a page has opened is only for the person to see.
BrowserWait::BrowserWait(const std::string& page, Done callback)
    : MessageBoxCanvas({.title = "Sign in",
                        .text = "#SignInGoesOnInBrowser",
                        .buttons = {DialogButton("#OpenBrowserAgain", [page] { OpenPage(page); }),
                                    DialogButton("#CopyAddress", [page] { CopyPage(page); })},
                        .cancelButton = DialogButton("Cancel"),
                        .activeButton = 1,
                        .isVertical = true},
                       "BuyDialog/message-box"),
      callback_(std::move(callback)) {}

void BrowserWait::Begin(const std::string& page, Done callback) {
    // An earlier sign-in that still waits gets its false before the new box takes its place.
    Cancel();
    PleaseWaitPopup::End();
    Shown() = Make<BrowserWait>(page, std::move(callback));
    Shown()->Open();
    OpenPage(page);
}

void BrowserWait::Answer(const DialogButton* button) {
    if (button && button->clicked) button->Click();  // the box stays
    else Cancel();
}

void BrowserWait::Cancel() {
    if (const Done callback = End()) callback(false);
}

BrowserWait::Done BrowserWait::End() {
    // The reference is emptied first, so a second End or Cancel finds nothing and no callback is
    // handed out twice.
    const auto box = std::exchange(Shown(), nullptr);
    if (!box) return nullptr;
    box->Hide();
    return std::move(box->callback_);
}

}  // namespace app
