#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Event.h"
#include "engine/scene/Camera.h"

namespace app {

using namespace engine;

// Takes pictures with a camera of its own, which leaves the editor's alone. Where nothing can be drawn, the picture is
// none.
class Screenshot {
public:
    // ---- What the editor shows, without the interface ----
    // Called once for each request, in their order, at the end of the frame.
    using Callback = std::function<void(Ref<Texture>)>;
    // `size` is pixels; a picture of another shape than the screen shows as much from left to right.
    // `accurate`: a copy of the screen instead.
    static void TakeShot(Callback callback, Vec2 size, bool accurate);
    static void TakeShot(Callback callback, bool accurate);
    // Within the call. A rough one is drawn only once. `part`: of what a plan shows from bottom to top.
    static Ref<Texture> TakeViewPicture(Vec2 size, uint32_t hiddenLayers = 0, bool isRough = false, float part = 1);
    // Before each of these: whatever moves only for the eye comes to its end, so that no picture shows it on its way.
    static inline auto& Taking = *new Event<>();

    // ---- Parts of the scene, within the call ----
    struct Framing {
        Vec3 center{0};
        float width = 1, height = 1;  // metres
        Vec3 normal{0, -1, 0};        // where the camera looks
        float scale = 100;            // pixels for a metre
        Vec3 up = kForward;
        bool orthographic = true;
        uint32_t tracedLayers = 0;  // what lies on these gets lines along its edges
        Color background{};

        glm::ivec2 Pixels() const;
    };
    // True leaves an object out, with all below it.
    using Rule = std::function<bool(const SceneObject&)>;
    // Of the objects and all below them those that lie on one of the `layers`, and whatever is on Layers::Screenshot.
    static Ref<Texture> ScreenshotSceneObjects(const std::vector<SceneObject*>& objects, const Framing& framing,
                                               const Rule& needBreak = {}, uint32_t layers = ~0u);
    // The camera as it stands for such a picture: for what must turn to it before.
    static Camera& Aim(const Framing& framing);
    // Appends the object and all below it, parents first.
    static void GetTransformsRecursively(SceneObject& object, const Rule& needBreak, std::vector<SceneObject*>& list);

    // ---- Templates ----
    // The template at that path, as large as fits. `text` replaces its first text.
    static Ref<Texture> TakeTemplateSnapshot(const std::string& path, int width, int height,
                                             const std::optional<std::string>& text = {},
                                             Color backgroundColor = {0, 0, 0, 0});

    // "ScreenshotCamera", made when it is first needed. Its camera is never enabled.
    static SceneObject& CameraObject();
    // What that camera sees as it stands.
    static Ref<Texture> TakeSnapshot(Color backgroundColor, int width, int height);
};

}  // namespace app
