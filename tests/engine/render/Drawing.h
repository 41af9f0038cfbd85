#pragma once

#include <gtest/gtest.h>

#include <memory>

#include "engine/base/Frame.h"
#include "engine/render/Graphics.h"
#include "engine/render/Window.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Renderers.h"

namespace engine {

// Its thread must not go on drawing while the program ends.
inline const testing::Environment* const kRendererIsStopped = [] {
    struct Stopping : testing::Environment {
        void TearDown() override { Graphics::Stop(); }
    };
    return testing::AddGlobalTestEnvironment(new Stopping);
}();

// A renderer for all tests of the program, with a window of 64 x 48 that nobody sees.
class Drawing : public testing::Test {
protected:
    static void SetUpTestSuite() {
        static auto* window = Window::OffScreen(64, 48).release();
        window->Resize(64, 48);
        if (!Graphics::IsRunning()) ASSERT_TRUE(Graphics::Start(*window));
        theWindow = window;
    }
    void TearDown() override {
        SceneObject::DestroyAll();
        Daylight::OfScene() = {};
    }

    // Looks from above: x to the right, z up, two metres high and wide enough for the picture.
    static Camera& PlanCamera() {
        auto object = SceneObject::Create("Plan camera");
        auto* camera = object->Add<Camera>();
        camera->isOrthographic = true, camera->orthographicSize = 1;
        camera->clear = Camera::Clear::Color, camera->background = {0, 0, 0, 1};
        object->SetPosition({0, 10, 0});
        object->SetRotation(FromEuler(90, 0, 0));
        return *camera;
    }
    // A flat square that is seen from above.
    static MeshRenderer& Tile(Vec3 center, float size, Ref<Material> material) {
        auto object = SceneObject::Create("Tile");
        object->SetPosition(center);
        object->SetRotation(FromEuler(90, 0, 0));
        object->SetLocalScale(Vec3(size));
        return *object->Add<MeshRenderer>(Mesh::Quad(), std::move(material));
    }
    static Ref<Material> Painted(const std::string& shader, Color color) {
        auto material = Make<Material>(shader);
        material->SetMainColor(color);
        return material;
    }
    // Whether the pixel at a share of the picture has that colour, within 1 of 255.
    static testing::AssertionResult Shows(const Texture& picture, float x, float y, Color expected) {
        const Color found = picture.PixelAt(int(x * float(picture.Width())), int(y * float(picture.Height())));
        const auto bytes = [](Color color) { return Vec4(color.r, color.g, color.b, color.a) * 255.f; };
        const Vec4 a = bytes(found), b = bytes(expected);
        if (glm::all(glm::lessThan(glm::abs(a - b), Vec4(1.01f)))) return testing::AssertionSuccess();
        return testing::AssertionFailure()
               << "(" << a.r << ", " << a.g << ", " << a.b << ", " << a.a << ") instead of (" << b.r << ", " << b.g
               << ", " << b.b << ", " << b.a << ") at " << x << ", " << y;
    }

    static inline Window* theWindow = nullptr;
};

}  // namespace engine
