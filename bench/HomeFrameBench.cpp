// A frame of a furnished home while the camera moves, beside the graphics library alone drawing the same meshes with
// the same effects. The ratio must stay below 1.25. Needs the package.
#include "BareScene.h"
#include "Turns.h"
#include "app/editor/RunningHome.h"
#include "engine/render/Graphics.h"
#include "engine/render/Window.h"

using namespace app;

namespace {

constexpr int kWidth = 640, kHeight = 360;

void Compare(benchmark::State& state, Vec3 from, Vec3 at) {
    RunningHome home("Tutorial");
    home.View(home.FirstLevel());
    Camera& camera = home.Eye();
    camera.target = Make<RenderTexture>(kWidth, kHeight);  // always drawn in full, however slow the machine is
    home.Look(from, at);

    const auto window = Window::OffScreen(kWidth, kHeight);
    if (!Graphics::Start(*window)) return state.SkipWithError("there is no display");
    home.Look(from, at);
    std::vector<MeshRenderer*> seen;
    for (const auto& root : SceneObject::Roots())
        for (MeshRenderer* each : root->GetAllBelow<MeshRenderer>(false))
            if (each->IsActive() && each->Shadows() != ShadowMode::Only && (camera.mask >> each->Owner().Layer() & 1))
                seen.push_back(each);
    {
        BareScene bare(seen, camera, kWidth, kHeight);
        TakeTurns(
            state, [&] { home.Look(from += Vec3(.001f, 0, 0), at), Gpu::Engine().flushAndWait(); },
            [&] { bare.Look(from, at), bare.Draw(); });
    }
    state.counters["meshes"] = double(seen.size());
    Graphics::Stop();
}

BENCHMARK_CAPTURE(Compare, FromAbove, Vec3(5, 9, -4), Vec3(5, 0, 4))->Iterations(25)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Compare, FromInside, Vec3(5.2f, 1.6f, 4), Vec3(1, .9f, 6))
    ->Iterations(25)
    ->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
