#pragma once

#include "app/ui/commands/Command.h"

namespace app {

// Asks for an e-mail address, to which the backend sends the open project as a 3D scene.
class Export3dsMax final : public Command {
public:
    // A project is open, and the backend says that it sends scenes.
    static bool IsAvailable();
    void Click() override;
};

}  // namespace app
