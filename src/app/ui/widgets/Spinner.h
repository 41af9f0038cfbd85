#pragma once

#include "engine/base/Frame.h"
#include "engine/scene/Component.h"

namespace app {

using namespace engine;

// Turns its object, as wait indicators do.
class Spinner : public Component {
public:
    float speed = -300;  // degrees a second; positive ones turn against the clock

    void Step() override { Owner().SetLocalEuler({0, 0, Owner().LocalEuler().z + speed * Frame::Time()}); }
    void CopyTo(SceneObject& target) const override { target.Add<Spinner>()->speed = speed; }
};

}  // namespace app
