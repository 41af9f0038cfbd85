// A frame of a furnished home while the camera moves, beside the graphics library alone drawing the same meshes. Needs the
// package.
#include <benchmark/benchmark.h>

#include "BareScene.h"
#include "app/editor/OpenHome.h"
#include "engine/render/Graphics.h"
#include "engine/render/Window.h"

using namespace app;

namespace {

constexpr int kWidth = 640, kHeight = 360;
constexpr Vec3 kFrom{5, 9, -4}, kAt{5, 0, 4};

class Home {
public:
    Home() {
        window_->Resize(kWidth, kHeight);
        if (!Graphics::Start(*window_)) std::exit(1);
        home_ = std::make_unique<OpenHome>("Tutorial");
        home_->Load();
        home_->camera->isSmooth = false, home_->camera->hasAmbientOcclusion = false;
        home_->camera->target = Make<RenderTexture>(kWidth, kHeight);  // always drawn in full
        home_->Look(kFrom, kAt);
    }
    ~Home() {
        home_ = nullptr;
        SceneObject::DestroyAll();
        Graphics::Stop();
    }
    OpenHome* operator->() const { return home_.get(); }

private:
    std::unique_ptr<Window> window_ = Window::OffScreen(kWidth, kHeight);
    std::unique_ptr<OpenHome> home_;
};

void Ours(benchmark::State& state) {
    Home home;
    float x = 0;
    for (auto _ : state) {
        home->Look(kFrom + Vec3(x += .001f, 0, 0), kAt);
        Gpu::Engine().flushAndWait();
    }
}

void Bare(benchmark::State& state) {
    Home home;
    std::vector<MeshRenderer*> seen;
    for (const auto& root : SceneObject::Roots())
        for (MeshRenderer* each : root->GetAllBelow<MeshRenderer>(false))
            if (each->IsActive() && each->Shadows() != ShadowMode::Only && (home->camera->mask >> each->Owner().Layer() & 1))
                seen.push_back(each);
    BareScene bare(seen, kWidth, kHeight);
    float x = 0;
    for (auto _ : state) {
        bare.Look(kFrom + Vec3(x += .001f, 0, 0), kAt);
        bare.Draw();
    }
    state.counters["meshes"] = double(seen.size());
}

BENCHMARK(Bare)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
BENCHMARK(Ours)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();

}  // namespace

BENCHMARK_MAIN();
