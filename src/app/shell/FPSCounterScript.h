#pragma once

#include "engine/canvas/Label.h"

namespace app {

using namespace engine;

// In debug mode, writes the frames a second into the screen's lower left corner.
class FPSCounterScript final : public Component {
public:
    void Step() override;
    void Destroyed() override;

private:
    WeakRef<Label> label_;
};

}  // namespace app
