#pragma once

#include "document/model/Furniture.h"
#include "engine/scene/SceneObject.h"

namespace app {

using namespace document;

class WallSideController;

// The street that the windows of a face show: one picture behind an outer wall, a little larger than all of them
// together.
class StreetView {
public:
    // An opening of an outer wall that shows a picture of its own: an arch, or a door with glass.
    static bool IsOwnView(const Furniture& opening);
    // One that shows the street.
    static bool IsGeneralView(const Furniture& opening);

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
