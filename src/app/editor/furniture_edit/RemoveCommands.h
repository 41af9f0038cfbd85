#pragma once

#include <limits>
#include <vector>

#include "app/editor/furniture/FurnitureCommand.h"

namespace app {

class AbstractController;

// The one "Remove": of a corner, a wall, an item or a room, whichever is selected.
class RemoveItem final : public Command {
public:
    bool Visible() const override { return Enabled() && CurrentCommand().Visible(); }
    bool Enabled() const override { return CurrentCommand().Enabled(); }
    void Click() override;
    std::string GetLogEventId() const override { return CurrentCommand().GetLogEventId(); }
    void Dispose() override;

private:
    void Init() override;
    // The first that is enabled.
    Command& CurrentCommand() const;

    std::vector<Ref<Command>> commands_;
};

// The item leaves the plan at once, as one undo step, and is still seen going; what rested on it comes to its surface.
// A plinth or moulding is only switched off.
class RemoveFurniture final : public FurnitureCommand {
public:
    // Somebody removed an item that has a price.
    static inline auto& PricedItemRemoved = *new Event<>();

    // At once, and unseen.
    static void Remove(AbstractController& target);

    // Without a controller it removes what is selected.
    explicit RemoveFurniture(Ref<IDomainController> controller = nullptr, bool hideDialogs = true,
                             bool resetSelection = true)
        : controller_(std::move(controller)), hideDialogs_(hideDialogs), resetSelection_(resetSelection) {}

    void Click() override;

private:
    static void RemoveSeen(AbstractController& target);

    Ref<IDomainController> controller_;
    bool hideDialogs_, resetSelection_;
    double clickedAt_ = -std::numeric_limits<double>::infinity();
};

}  // namespace app
