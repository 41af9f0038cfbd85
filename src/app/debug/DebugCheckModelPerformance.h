#pragma once

#include "app/debug/DebugCommands.h"

namespace app {

// Measures the frame rate with a dozen of each item in the room, and sends what it finds as feedback. It ends with the
// catalog, or with the project.
class DebugCheckModelPerformance final : public DebugCommand {
public:
    float frameTimeout = 2;  // seconds before the rate is read
    int count = 12;          // of each
    int reportCount = 50;    // items between two interim reports

    void Click() override;
    // From the first item whose id holds the text.
    static Routine Measure(Ref<DebugCheckModelPerformance> check, std::string start);
};

}  // namespace app
