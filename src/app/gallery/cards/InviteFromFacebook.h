#pragma once

#include "app/editor/export/share/ShareCommands.h"

namespace engine {
struct SignInAnswer;
}

namespace app {

// Invites friends, for a person who signed in with Facebook. Inviting anybody earns points. Where the device hasn't
// that service's dialog, the invitation's link is shared instead; nobody can be counted then.
class InviteFromFacebook final : public ShareBaseCommand {
public:
    static constexpr int kPoints = 5;

    // `callback` hears whether the dialog sent an invitation.
    explicit InviteFromFacebook(std::function<void(bool)> callback = nullptr) : callback_(std::move(callback)) {}
    bool Visible() const override;
    void Click() override;
    void OnFacebookCallback(const SignInAnswer& result);

private:
    std::function<void(bool)> callback_;
};

}  // namespace app
