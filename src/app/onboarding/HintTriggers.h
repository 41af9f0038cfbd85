#pragma once

#include "engine/scene/Component.h"

namespace app {

using namespace engine;

// Listens to what the editor and the screens tell, and calls for the hints that belong to it. Without this component
// no hint comes by itself.
class HintTriggers final : public Component {
public:
    void Created() override;
    void LateStep() override;
    void Destroyed() override;

private:
    void FollowScreens();
    void FollowPlan();
    void FollowFurniture();
    void FollowFinishes();
    void FollowPhotos();
};

}  // namespace app
