#pragma once

#include <functional>
#include <string>

#include "app/ui/commands/Command.h"

namespace app {

// Asks for a name, and adds a storey on top of the building or below it. It is a copy of the one beside it, with what
// is built in and without the furniture and the garden, and is viewed afterwards.
class AddLevel final : public Command {
public:
    static constexpr int MostLevels = 5;
    static bool IsAllowed();
    static void StaticClick(std::function<void()> onLevelAdded = nullptr);

    explicit AddLevel(std::function<void()> onLevelAdded = nullptr) : onLevelAdded_(std::move(onLevelAdded)) {}
    bool Visible() const override { return Command::Visible() && IsAllowed(); }
    void Click() override { StaticClick(onLevelAdded_); }

private:
    std::function<void()> onLevelAdded_;
};

}  // namespace app
