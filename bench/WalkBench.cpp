// A step of the walker, without drawing: in a home of 144 rooms at most three times what it costs in one of 4.
#include <benchmark/benchmark.h>

#include "app/editor/PlanOfRooms.h"
#include "app/editor/views3d/WalkView.h"
#include "app/shell/Screens.h"
#include "app/start/Application.h"
#include "engine/base/Frame.h"
#include "engine/scene/Camera.h"

using namespace app;

namespace {

// Round and round in one room, along its walls for a part of the way.
void WalkerStep(benchmark::State& state) {
    const auto run = [](int frames) {
        for (int i = 0; i < frames; i++) Frame::Run(.05f);
    };
    Camera::SetScreenSize({1280, 800});
    const TemporaryFolder folder;
    const Application application(Surroundings{.folder = folder.Get()});
    run(30);
    Screens::OpenInEditor(PlanOfRooms(int(state.range(0)), int(state.range(0))), Screens::WayBack::Home,
                          {{"ScreenView", std::string("WalkView")}});
    run(60);
    auto* walk = dynamic_cast<WalkView*>(BaseEditorView::Current());
    if (!walk) return state.SkipWithError("the walk view didn't open");
    for (auto _ : state) {
        walk->SetHorizAngle(walk->HorizAngle() + .5f);
        walk->MoveCamera({0, 0, .02f});
    }
    state.counters["rooms"] = BaseEditorView::ViewLevel()->Rooms().Count();
}
BENCHMARK(WalkerStep)->Arg(2)->Arg(12);

}  // namespace

BENCHMARK_MAIN();
