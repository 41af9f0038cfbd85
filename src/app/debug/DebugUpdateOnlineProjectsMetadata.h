#pragma once

#include "app/debug/DebugCommands.h"

namespace app {

// Opens one published design after the other, as the backend hands them out, and tells it anew what their rooms are
// like, if wanted with pictures of their plans in metres and in feet. It runs until none is left.
class DebugUpdateOnlineProjectsMetadata final : public DebugCommand {
public:
    explicit DebugUpdateOnlineProjectsMetadata(bool generateFloorplanScreenshot)
        : withPlans_(generateFloorplanScreenshot) {}
    void Click() override;
    static Routine Run(bool withPlans);

private:
    bool withPlans_;
};

}  // namespace app
