#pragma once

#include <string>

#include "engine/scene/SceneObject.h"

namespace app {

using namespace engine;

// A flat picture that lies over an item in the drawn plan: a bed from above, the way that a door swings.
class PlanSymbol {
public:
    PlanSymbol() = default;
    PlanSymbol(const PlanSymbol&) = delete;
    ~PlanSymbol() { Hide(); }

    // False, and nothing is there, without such a picture.
    bool Show(SceneObject& owner, const std::string& picture, int layer, const char* name);
    void Hide();
    bool IsShown() const { return bool(object_); }
    SceneObject* Object() const { return object_.Get(); }

    // The middle of the picture, whose upper edge is the item's front. A negative width mirrors it.
    void Place(Vec3 position, Quat rotation, Vec2 size);
    // Width / height.
    float Aspect() const { return picturePixels_.x / picturePixels_.y; }

private:
    Ref<SceneObject> object_;
    std::string picture_;
    Vec2 picturePixels_{1};
};

}  // namespace app
