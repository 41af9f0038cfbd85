#include "engine/render/Graphics.h"

#include <filament/Fence.h>

#include <algorithm>

#include "engine/base/Clock.h"
#include "engine/base/Frame.h"
#include "engine/base/Log.h"
#include "engine/canvas/Canvas.h"
#include "engine/input/Input.h"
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
            GpuCrowd::Show({&camera});
            return Kept::Of<GpuCamera>(camera).DrawNow();
        });
        Camera::DrawPicture.Set([this](Camera& camera, int width, int height) {
            const Canvas::SeenBy eye(camera);
            UpdateScene();
            GpuCrowd::Show({&camera});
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

    // Draws the window if it can be seen and looks different from before. While a slow picture is being drawn, hands
    // and all else go on; what they change comes together in the next one.
    void DrawFrame() {
        if (window_.IsMinimised()) return;
        constexpr double kPatience = .03;  // seconds
        const bool isQuick = !IsStillDrawing(0);
        if (!isQuick && IsStillDrawing(kPatience)) return;
        const bool mayRefine = MayRefine(isQuick);
        UpdateScene();
        bool hasChanged = DrawCameras(mayRefine);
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
        drawn_ = nullptr;
        DrawCameras(true);
        constexpr double kPatience = 60;  // seconds
        Lighting::UpdateProbe(kPatience);
        // After a change, new reflections too, the first one may be coarse, and wrong in small mirrors.
        const auto isRight = [](Camera* each) { return Kept::Of<GpuCamera>(*each).IsRight(); };
        for (size_t i = 0; i == 0 || (i <= GpuMirror::kMost && !std::ranges::all_of(shown_, isRight)); i++)
            DrawCameras(true);
        canvases_.UpdateOnScreen();
        return screen_.Draw(shown_, canvases_, true);
    }

private:
    void UpdateScene() {
        Kept::UpdateAll();
        Lighting::Update();
        canvases_.UpdateInWorld();
    }

    // For so many seconds more.
    bool IsStillDrawing(double patience) {
        using filament::Fence;
        if (!drawn_) return false;
        if (drawn_->wait(Fence::Mode::FLUSH, uint64_t(patience * 1e9)) == Fence::FenceStatus::TIMEOUT_EXPIRED)
            return true;
        drawn_ = nullptr;
        if (!isReflecting_) slowness_ = Clock::Steady() - beganAt_;
        return false;
    }

    // Not when they only hold a button: who turned the view looks at it, too.
    bool AreHandsMoving() {
        const std::pair hand(Input::MousePosition(), Input::IsAnythingHeld());
        return hand != std::exchange(hand_, hand) || std::ranges::any_of(Input::Touches(), [](const TouchInfo& each) {
                   return each.phase != TouchInfo::Phase::Stationary;
               });
    }

    // Making a picture finer waits while one follows the other, and where they are slow while hands are moving, so that
    // what they do next needn't wait for it. But not for ever: on a slow machine a hint that pulses leaves no pause.
    bool MayRefine(bool isQuick) {
        constexpr double kLongestWait = .3, kLongestRest = 1;  // seconds
        const double now = Clock::Steady();
        if (AreHandsMoving()) usedAt_ = now;
        return (isQuick || now - camerasDrawnAt_ > kLongestWait) && now - usedAt_ >= std::min(slowness_, kLongestRest);
    }

    bool DrawCameras(bool mayRefine) {
        std::vector<Camera*> cameras;
        std::copy_if(Camera::All().begin(), Camera::All().end(), std::back_inserter(cameras),
                     [](Camera* each) { return each->IsActive(); });
        // Those with a target first: others may show what they drew.
        std::stable_sort(cameras.begin(), cameras.end(), [](const Camera* a, const Camera* b) {
            return std::pair(!a->target, a->depth) < std::pair(!b->target, b->depth);
        });
        GpuCrowd::Show(cameras, slowness_);
        isReflecting_ = Lighting::UpdateProbe();  // before anything is drawn that it would have to wait for
        beganAt_ = Clock::Steady();
        const uint32_t changedLayers = SceneShape::TakeChangedLayers();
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
    double beganAt_ = 0, slowness_ = 0;  // the last picture: when, and how many seconds it took
    bool isReflecting_ = false;          // beside that picture
    double camerasDrawnAt_ = 0;
    std::pair<Vec2, bool> hand_{};  // the mouse, and whether anything is held
    double usedAt_ = 0;             // when hands did something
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
