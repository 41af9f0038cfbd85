/*
 * Runs the engine with a display that can't be opened. The window and the graphics each report one
 * error, and whatever should yield a picture then yields none, while objects and components work
 * on.
 */
#include <gtest/gtest.h>

#include <cstdlib>

#include "engine/base/Log.h"
#include "engine/render/Graphics.h"
#include "engine/render/Studio.h"
#include "engine/render/Window.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Renderers.h"

namespace engine {
namespace {

TEST(WithoutDisplay, PicturesAreAbsentAndAllElseRuns) {
    // Has to come before the first window, because X clients look the variable up when they
    // connect.
    setenv("DISPLAY", ":7654", 1);
    LogCapture log;
    EXPECT_EQ(Window::Open("Window", 80, 60), nullptr);
    EXPECT_EQ(log.Count(Log::Channel::Error), 1);
    const auto window = Window::OffScreen(80, 60);
    EXPECT_FALSE(Graphics::Start(*window));
    EXPECT_FALSE(Graphics::IsRunning());
    // The count adds up: one error from the window and one from the graphics.
    EXPECT_EQ(log.Count(Log::Channel::Error), 2);

    auto object = SceneObject::Create("Object");
    object->Add<MeshRenderer>(Mesh::Cube(), Make<Material>("Standard"));
    auto* camera = object->Add<Camera>();
    EXPECT_FALSE(camera->Render());
    EXPECT_EQ(camera->TakePicture(8, 8), nullptr);
    EXPECT_EQ(Studio().TakePicture(*object, 8, 8), nullptr);
    EXPECT_EQ(Graphics::TakeScreenshot(), nullptr);
    object->Destroy();
}

}  // namespace
}  // namespace engine
