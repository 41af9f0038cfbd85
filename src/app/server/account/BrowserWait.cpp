#include "app/server/account/BrowserWait.h"

#include "app/ui/popups/PleaseWaitPopup.h"

namespace app {

namespace {

Ref<BrowserWait>& Shown() {
    static auto* box = new Ref<BrowserWait>();
    return *box;
}

}  // namespace

BrowserWait::BrowserWait(Done callback)
    : MessageBoxCanvas({.title = "Sign in", .text = "#SignInGoesOnInBrowser", .cancelButton = DialogButton("Cancel")},
                       "BuyDialog/message-box"),
      callback_(std::move(callback)) {}

void BrowserWait::Begin(Done callback) {
    Cancel();
    PleaseWaitPopup::End();
    Shown() = Make<BrowserWait>(std::move(callback));
    Shown()->Open();
}

void BrowserWait::Cancel() {
    if (const Done callback = End()) callback(false);
}

BrowserWait::Done BrowserWait::End() {
    const auto box = std::exchange(Shown(), nullptr);
    if (!box) return nullptr;
    box->Hide();
    return std::move(box->callback_);
}

}  // namespace app
