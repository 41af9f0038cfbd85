#include "engine/render/Graphics.h"

#include <filament/Fence.h>

#include <algorithm>

#include "engine/base/Clock.h"
#include "engine/base/Frame.h"
#include "engine/base/Log.h"
#include "engine/canvas/Canvas.h"
#include "engine/render/GpuCrowd.h"
#include "engine/render/GpuScreen.h"
#include "engine/render/GpuTexture.h"
#include "engine/render/Lighting.h"
#include "engine/render/Window.h"

namespace engine {

namespace {

void AddMirror(Renderer& renderer) {
    if (auto* mesh = dynamic_cast<MeshRenderer*>(&renderer))
        renderer.mirror.Set(std::make_unique<GpuMeshObject>(*mesh));
    if (auto* line = dynamic_cast<LineRenderer*>(&renderer)) renderer.mirror.Set(std::make_unique<GpuLine>(*line));
}

class Drawing {
public:
    explicit Drawing(Window& window) : window_(window), screen_(window) {
        subscriptions_.push_back(Frame::On(Frame::Phase::Input).Subscribe([this] { window_.Update(); }));
        subscriptions_.push_back(Frame::On(Frame::Phase::Draw).Subscribe([this] { DrawFrame(); }));
        Renderer::Appeared.Set(AddMirror);
        for (const auto& root : SceneObject::Roots())
            for (Renderer* renderer : root->GetAllBelow<Renderer>()) renderer->ActiveChanged();
        Camera::DrawNow.Set([this](Camera& camera) {
            const Canvas::SeenBy eye(camera);
            UpdateScene();
            GpuCrowd::Show({&camera}, true);
            return Kept::Of<GpuCamera>(camera).DrawNow();
        });
        Camera::DrawPicture.Set([this](Camera& camera, int width, int height) {
            const Canvas::SeenBy eye(camera);
            UpdateScene();
            GpuCrowd::Show({&camera}, true);
            return TakePicture(camera, width, height);
        });
        Camera::ReadBack.Set([](RenderTexture& texture) {
            auto& target = Kept::Of<GpuTexture>(texture);
            return Make<Texture>(texture.Width(), texture.Height(),
                                 ReadPixels(target.Target(), texture.Width(), texture.Height()));
        });
    }
    ~Drawing() {
        Renderer::Appeared.Reset();
        Camera::DrawNow.Reset(), Camera::DrawPicture.Reset(), Camera::ReadBack.Reset();
    }

    // Draws the window if it looks different from before.
    void DrawFrame() {
        UpdateScene();
        Lighting::UpdateProbe();
        bool hasChanged = DrawCameras();
        hasChanged |= canvases_.UpdateOnScreen();
        hasChanged |= GpuTexture::TakeChanged();
        hasChanged |= window_.TakeUncovered();
        hasChanged |= std::exchange(size_, window_.PixelSize()) != window_.PixelSize();
        if (!hasChanged) return;
        screen_.Draw(shown_, canvases_);
        drawn_ = Gpu::Engine().createFence();
    }

    Ref<Texture> TakeScreenshot() {
        UpdateScene();
        Lighting::UpdateProbe();
        drawn_ = nullptr;  // nobody waits for smooth motion now
        DrawCameras();
        DrawCameras();  // the first one may be coarse, after a change
        canvases_.UpdateOnScreen();
        return screen_.Draw(shown_, canvases_, true);
    }

private:
    void UpdateScene() {
        Kept::UpdateAll();
        Lighting::Update();
        canvases_.UpdateInWorld();
    }

    bool DrawCameras() {
        std::vector<Camera*> cameras;
        std::copy_if(Camera::All().begin(), Camera::All().end(), std::back_inserter(cameras),
                     [](Camera* each) { return each->IsActive(); });
        // Those with a target first: others may show what they drew.
        std::stable_sort(cameras.begin(), cameras.end(), [](const Camera* a, const Camera* b) {
            return std::pair(!a->target, a->depth) < std::pair(!b->target, b->depth);
        });
        GpuCrowd::Show(cameras);
        const uint32_t changedLayers = SceneShape::TakeChangedLayers();
        // Refining waits while the last frame is still being drawn, so that whoever moves something needn't. But not
        // for ever: on a slow machine a hint that pulses leaves no pause.
        using filament::Fence;
        constexpr double kLongestWait = .3;  // seconds
        const bool mayRefine = !drawn_ || Clock::Steady() - camerasDrawnAt_ > kLongestWait ||
                               drawn_->wait(Fence::Mode::FLUSH, 0) != Fence::FenceStatus::TIMEOUT_EXPIRED;
        bool hasDrawn = false;
        for (Camera* camera : cameras) hasDrawn |= Kept::Of<GpuCamera>(*camera).Draw(changedLayers, mayRefine);
        if (hasDrawn) camerasDrawnAt_ = Clock::Steady();
        std::erase_if(cameras, [](const Camera* camera) { return bool(camera->target); });
        hasDrawn |= cameras != shown_;
        shown_ = std::move(cameras);
        return hasDrawn;
    }

    Window& window_;
    GpuScreen screen_;
    GpuCanvases canvases_;
    std::vector<Camera*> shown_;
    Vec2 size_{0};
    Own<filament::Fence> drawn_;
    double camerasDrawnAt_ = 0;
    std::vector<Subscription> subscriptions_;
};

std::unique_ptr<Drawing> drawing;

}  // namespace

bool Graphics::Start(Window& window) {
    Stop();
    if (!Gpu::Start()) return false;
    drawing = std::make_unique<Drawing>(window);
    return true;
}

void Graphics::Stop() {
    if (!drawing) return;
    drawing.reset();
    Kept::ForgetAll();
    Exposure::ForgetAll();
    Lighting::ForgetAll();
    FullScreen::ForgetAll();
    Gpu::EmptyRubbish();
    SceneShape::ForgetScene();
    Shaders::ForgetAll();
    Gpu::Stop();
}

bool Graphics::IsRunning() { return drawing != nullptr; }

Ref<Texture> Graphics::TakeScreenshot() { return drawing ? drawing->TakeScreenshot() : nullptr; }

}  // namespace engine
