#pragma once

#include "engine/canvas/Rectangle.h"
#include "engine/scene/Camera.h"

namespace app {

using namespace engine;

class AbstractController;

// A loupe beside the finger that drags an item so small that the finger hides it. A second camera, on the object
// "MagnifierCamera", draws the item's surroundings at the scale of the screen.
class Magnifier final : public Component {
public:
    // Nothing for a larger item, or when the finger isn't on it.
    static void Show(AbstractController& item);
    static void Hide();

    // Where its middle stands for a finger there: above it; near the top beside it, or on an upright screen below.
    // Interface units, y from the top.
    static Vec2 GetMagnifierObjectPosition(Vec2 finger);

    explicit Magnifier(AbstractController* item);
    ~Magnifier() override;
    void Created() override;
    void LateStep() override;
    void Destroyed() override;

private:
    void UpdatePosition();

    WeakRef<AbstractController> item_;
    WeakRef<Camera> camera_;
    Ref<SceneObject> popup_;
};

}  // namespace app
