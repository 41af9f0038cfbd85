#pragma once

#include "app/ui/commands/Command.h"

namespace app {

// The editor's share button: offers every way in which the open project can leave the application.
class ShowExportMenu final : public Command {
public:
    bool Visible() const override;
    void Click() override;

    // The account that is signed in looks after the service. Filled by the backend's client.
    static inline auto& IsAdmin = *new Hook<bool()>("ShowExportMenu::IsAdmin");
};

}  // namespace app
