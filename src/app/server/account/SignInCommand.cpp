/*
 * Runs signing in and out as commands that are disabled until the answer comes. A sign-in that
 * succeeds goes on to Conclude, which starts the sync, welcomes the user and attaches a reward to
 * the notice.
 */
#include "app/server/account/SignInCommand.h"

#include "app/server/account/AccountHooks.h"
#include "app/server/account/UserProfile.h"
#include "app/shell/prompts/RateAppController.h"
#include "app/ui/AppHooks.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/core/I18n.h"
#include "document/core/RunAsync.h"
#include "engine/base/Text.h"

namespace app {

using namespace document;

bool SignInCommand::Visible() const {
    const UserProfile& profile = UserProfile::Current();
    const bool isSignedInSo = profile.IsAuthenticated() && profile.UserSignInType() == type_;
    return Command::Visible() && ServerApi::HasBackend() && type_ != SignInType::None && !isSignedInSo;
}

void SignInCommand::Click() {
    AccountHooks::ResetNotificationTimers();
    SetEnabled(false);
    // The captured reference keeps the command alive until the answer, however long the sign-in
    // takes.
    UserProfile::SignIn(type_, [self = Ref<SignInCommand>(this)](bool success) {
        PleaseWaitPopup::End();
        self->SetEnabled(true);
        if (self->callback_) self->callback_(success);
        Conclude(success);
    });
}

void SignInCommand::Conclude(bool success) {
    if (!success) return;
    AppHooks::StartSync();
    const std::string welcome = I18n::Translate("#WelcomeUser", {UserProfile::Current().firstName});
    // The reward may run much later, so it holds the host only weakly and does nothing once that
    // is gone.
    const auto reward = [host = WeakRef<Object>(&ServerApi::Host()), token = UserProfile::UserToken()] {
        if (!host || token != UserProfile::UserToken()) return;  // the points are for who was welcomed
        UserProfile::Current().AddSkills(SkillValues::SkillFbLogin, true);
        RateAppController::ShowReviewNotification("SignIn", 1);
    };
    // An empty first name can leave "Welcome, !", which becomes "Welcome!".
    NotificationBox::Show(Replaced(welcome, ", !", "!"), false, reward);
}

bool SignOutCommand::Visible() const { return Command::Visible() && UserProfile::Current().IsAuthenticated(); }

void SignOutCommand::Click() {
    SetEnabled(false);
    PleaseWaitPopup::Begin(true, 0.25f);
    Dialog::HideAllPopups();
    UserProfile::SignOut([self = Ref<SignOutCommand>(this)](bool success) {
        // Shared ownership again: the command must outlive both the sign-out and the deferred call
        // that enables it and closes the wait indicator.
        const auto end = [self, success] {
            self->SetEnabled(true);
            PleaseWaitPopup::End();
            if (self->callback_) self->callback_(success);
        };
        RunAsync(end, 0, true);
    });
}

}  // namespace app
