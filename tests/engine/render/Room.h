#pragma once

#include "engine/scene/Camera.h"
#include "engine/scene/Renderers.h"

namespace engine {

// A furnished room, built in code: what the pictures of these tests show.
class Room {
public:
    Room();
    ~Room();

    Camera& Eye() { return *eye_; }
    SceneObject& Root() { return *root_; }
    // An ordinary box with round edges; the texture repeats that many times a metre.
    struct Finish {
        Color color;
        float smoothness = 0.1f;
        Ref<Texture> texture;
        float repeat = 1;
    };
    Ref<SceneObject> AddBox(const std::string& name, Vec3 center, Vec3 size, const Finish& finish, float radius = 0,
                            float turn = 0);
    void Furnish();

    static Ref<Mesh> RoundedBox(Vec3 size, float radius);
    static Ref<Texture> Planks();
    static Ref<Texture> Weave();

private:
    Ref<SceneObject> root_;
    Camera* eye_;
};

}  // namespace engine
