#pragma once

#include "app/ui/commands/DomainCommand.h"

namespace app {

// Offers curtains for the selected window, door or arch, where one sees its wall.
class AddCurtains final : public DomainCommand {
public:
    void Click() override;

private:
    void OnSelectionChanged() override;
};

}  // namespace app
