#pragma once

#include <unordered_map>

#include "engine/scene/Camera.h"

namespace app {

using namespace engine;

class AbstractController;
class LevelController;

// What belongs into one render scene. Without optimising, everything, as visible as it is in the editor. With it, what
// rays from the camera or from a mirror reach, and what bounds or lights the viewed room.
class RenderSceneVisibility {
public:
    RenderSceneVisibility(const Camera& camera, bool optimize) : camera_(camera), optimize_(optimize) {}

    // What isn't may still be written, for its shadow and its light.
    bool IsVisible(AbstractController* controller);
    // Whether it is written at all.
    bool CanRender(AbstractController* controller);
    bool IsVisible(const SceneObject& part) const;
    bool CanRender(const SceneObject& part) const { return !optimize_ || IsVisible(part); }
    // Before the level is written: what its mirrors show is visible.
    void FixMirrorReflections(LevelController& level);

private:
    bool VisibleForVisitor(const AbstractController& controller, const SceneObject& viewpoint) const;
    bool Reaches(const AbstractController& controller, const SceneObject& viewpoint, Vec3 point) const;

    const Camera& camera_;
    const bool optimize_;
    std::unordered_map<const AbstractController*, bool> known_;
};

}  // namespace app
