#pragma once

#include "engine/scene/SceneObject.h"

namespace app {

using namespace engine;

// The label that tells the height of the eyes while fingers change it.
class PersonHeightMarker {
public:
    // Beside that place of the screen; metres.
    void Show(Vec2 pixels, float personHeight);
    void Hide();

private:
    Ref<SceneObject> object_;
};

}  // namespace app
