#pragma once

#include "engine/scene/SceneObject.h"

namespace app {

using namespace engine;

class WallSideController;

// The street that the windows of a face show: one picture behind an outer wall, a little larger than all of them
// together.
class StreetView {
public:
    explicit StreetView(const WallSideController& face) : face_(face) {}

    // Only an outer wall's inner face has one, when somebody chose a picture for it.
    void Update();
    // From outside the house it is not to be seen. From above it lies on the wall, so that it doesn't float beside it.
    void UpdateVisible();

private:
    const WallSideController& face_;
    Ref<SceneObject> picture_;
};

}  // namespace app
