#pragma once

#include "app/server/api/ServerApi.h"
#include "app/ui/commands/Command.h"

namespace app {

// Signs in with one provider. Shown while the person isn't signed in with that one.
class SignInCommand final : public Command {
public:
    explicit SignInCommand(SignInType type, std::function<void(bool success)> callback = nullptr)
        : type_(type), callback_(std::move(callback)) {}

    bool Visible() const override;
    void Click() override;

    // The end of every sign-in, also of one for which no command waits any more: the projects are synchronised, and
    // the person is welcomed.
    static void Conclude(bool success);

private:
    SignInType type_;
    std::function<void(bool)> callback_;
};

// Shown while somebody is signed in.
class SignOutCommand final : public Command {
public:
    explicit SignOutCommand(std::function<void(bool success)> callback = nullptr) : callback_(std::move(callback)) {}

    bool Visible() const override;
    void Click() override;

private:
    std::function<void(bool)> callback_;
};

}  // namespace app
