#pragma once

#include "engine/base/Maths.h"
#include "engine/scene/Texture.h"

namespace engine {

class Window;

// Draws the scene: every enabled camera once a frame, then the canvases of the screen. It keeps its own copy of what it
// draws and looks again only at what changed.
//
// Without it everything runs except drawing: Camera::Render() answers false, and pictures are absent.
class Graphics {
public:
    // Draws into `window` from now on, in each frame's Draw phase. False, after a logged error, without a display.
    static bool Start(Window& window);
    static void Stop();
    static bool IsRunning();

    // What the window shows after this frame: cameras and canvases. None without a renderer.
    static Ref<Texture> TakeScreenshot();
};

}  // namespace engine
