#pragma once

#include <filament/Scene.h>
#include <filament/SwapChain.h>
#include <filament/View.h>

#include "engine/render/GpuCamera.h"
#include "engine/render/GpuCanvases.h"

namespace engine {

class Window;

// The window's picture: what the cameras show, in their order, and the interface over it.
class GpuScreen {
public:
    explicit GpuScreen(Window& window);

    // With `read`, the pixels that the window shows then.
    Ref<Texture> Draw(const std::vector<Camera*>& cameras, const GpuCanvases& canvases, bool read = false);

private:
    void FitWindow();
    void Compose(const std::vector<Camera*>& cameras, const GpuCanvases& canvases);

    Window& window_;
    int width_ = 0, height_ = 0;
    Own<filament::SwapChain> chain_;
    Own<filament::Scene> scene_;
    Own<filament::View> view_;
    OwnEntity eye_, everything_;
    filament::Camera* camera_;
    // The cameras' pictures.
    Own<filament::VertexBuffer> corners_;
    Own<filament::IndexBuffer> triangles_;
    std::vector<Own<filament::MaterialInstance>> pictures_, roughPictures_;
};

}  // namespace engine
