// A home of 2,000 items in a window: until it is open, until another view of it is there, the picture that is kept with
// it, and a frame while the camera moves over the whole of it. Needs the package.
#include <benchmark/benchmark.h>

#include "app/editor/FurnishedHome.h"
#include "app/editor/RunningHome.h"
#include "app/editor/session/ProjectController.h"
#include "app/shell/AppScreen.h"
#include "engine/render/Gpu.h"
#include "engine/render/Graphics.h"

using namespace app;

namespace {

constexpr int kRoomsAcross = 5, kItemsInRoom = 80;

struct Shown {
    std::unique_ptr<Window> window = Window::OffScreen(1280, 800);
    std::optional<RunningHome> home;

    Shown() {
        window->Resize(1280, 800);
        Graphics::Start(*window);
        home.emplace();
    }
    ~Shown() {
        home.reset();
        Graphics::Stop();
    }
    static void Draw() { Frame::Run(0), Gpu::Engine().flushAndWait(); }
    static void See(const char* view) {
        App::CurrentScreen()->SetCurrentView(view);
        Draw();
    }
};

void Open(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        auto shown = std::make_unique<Shown>();
        const auto project = FurnishedHome(kRoomsAcross, kRoomsAcross, kItemsInRoom);
        state.ResumeTiming();
        shown->home->Open(project);
        state.PauseTiming();
        shown = nullptr;
        state.ResumeTiming();
    }
}
BENCHMARK(Open)->Iterations(2)->Unit(benchmark::kMillisecond);

void ChangeTheView(benchmark::State& state) {
    Shown shown;
    shown.home->Open(FurnishedHome(kRoomsAcross, kRoomsAcross, kItemsInRoom));
    Shown::See("Plan2DView"), Shown::See("PanoramaView");
    for (auto _ : state) Shown::See("Plan2DView"), Shown::See("PanoramaView");
}
BENCHMARK(ChangeTheView)->Iterations(5)->Unit(benchmark::kMillisecond);

// Of what is seen, as it is taken each time the home is saved.
void TakeItsPicture(benchmark::State& state) {
    Shown shown;
    shown.home->Open(FurnishedHome(kRoomsAcross, kRoomsAcross, kItemsInRoom));
    Shown::See("PanoramaView");
    for (auto _ : state) ProjectController::Instance()->TakeShot([](const auto&) {}, false);
}
BENCHMARK(TakeItsPicture)->Iterations(2)->Unit(benchmark::kMillisecond);

void FlyOver(benchmark::State& state) {
    Shown shown;
    shown.home->Open(FurnishedHome(kRoomsAcross, kRoomsAcross, kItemsInRoom));
    float x = 0;
    for (auto _ : state) RunningHome::Look({x += .01f, 20, -8}, {10, 0, 10}), Gpu::Engine().flushAndWait();
}
BENCHMARK(FlyOver)->Iterations(20)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
