/*
 * Recognises a 401 that concerns the present token and puts up a notice, which leads to a question
 * with the ways to sign in or out. One record of the last token and time is shared: Tell writes
 * it, IsTold and the question compare it with the token now in use.
 */
#include "app/server/account/EndedSignIn.h"

#include "app/server/account/SignInCommand.h"
#include "app/server/account/SignInDialogController.h"
#include "app/server/account/UserProfile.h"
#include "app/server/api/Connection.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/NotificationBox.h"
#include "engine/base/Frame.h"
#include "engine/base/PerRun.h"
#include "engine/base/Text.h"

namespace app {

namespace {

struct Told {
    std::string token;
    double at = 0;
};

Told& Last() {
    static PerRun<Told> told;
    return *told;
}

void Ask() {
    if (UserProfile::UserToken() != Last().token) return;  // they have seen to it
    DialogParameters question{.title = "Sign in",
                              .text = "#SignInEndedText",
                              .buttons = SignInDialogController::ProviderButtons(nullptr),
                              .cancelButton = DialogButton("#NotNow"),
                              .activeButton = 1};
    question.hidePopups = false;  // a sheet may hold what was typed
    question.buttons.emplace_back("Sign out", [] { Make<SignOutCommand>()->Click(); });
    MessageBox::Show(std::move(question), true);
}

}  // namespace

bool EndedSignIn::IsShownBy(const WebRequest& request) {
    if (request.Status() != 401 || !UserProfile::Current().IsAuthenticated()) return false;
    // A late 401 to a request sent with an earlier token says nothing about the present one, so
    // the header must carry exactly the token in use.
    const auto sent = request.headers.find("Authorization");
    return sent == request.headers.end() ? !UserProfile::IsTokenOfThisBackend()
                                         : sent->second == "Bearer " + UserProfile::UserToken();
}

bool EndedSignIn::IsTold() { return Last().at > 0 && Last().token == UserProfile::UserToken(); }

void EndedSignIn::Tell() {
    if (Last().token == UserProfile::UserToken() && Frame::Now() - Last().at <= Connection::kQuietSeconds) return;
    // Recorded before the notice is shown, since Ask drops the question if the token has changed
    // by the time it is tapped.
    Last() = {UserProfile::UserToken(), Frame::Now()};
    NotificationButton::Show("#SignInEnded", "", Ask, false);
}

}  // namespace app
