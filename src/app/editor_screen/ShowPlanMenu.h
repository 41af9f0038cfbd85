#pragma once

#include "app/ui/commands/Command.h"

namespace app {

// The plan's "more" button: offers the tape measure, another storey, and what can be done with the picture under the
// plan.
class ShowPlanMenu final : public Command {
public:
    void Click() override;
};

}  // namespace app
