// One changed wall redraws itself and its neighbours: that must cost the same in a home of 4 walls and of 400.
#include <benchmark/benchmark.h>

#include "app/editor/OpenHome.h"
#include "app/editor/PlanOfRooms.h"
#include "app/editor/walls/WallMap.h"

using namespace app;

namespace {

void Change(benchmark::State& state, void (*change)(Wall&, int)) {
    OpenHome home(PlanOfRooms(int(state.range(0)), int(state.range(0))));
    Wall& wall = *home.FirstLevel().Walls()[home.FirstLevel().Walls().Count() / 2];
    int round = 0;
    for (auto _ : state) {
        change(wall, ++round);
        SceneUpdates::DomainUpdate();
        home.project->history->Clear();
    }
    state.counters["walls"] = home.FirstLevel().Walls().Count();
}
void MakeThicker(benchmark::State& state) {
    Change(state, [](Wall& wall, int round) { wall.SetDepth(round % 2 ? .3f : .2f); });
}
void Move(benchmark::State& state) {
    Change(state, [](Wall& wall, int round) { wall.SetPosition(wall.Position() + Vec2(round % 2 ? .1f : -.1f, 0)); });
}
void Paint(benchmark::State& state) {
    Change(state, [](Wall& wall, int round) {
        wall.Front()->SetMaterial(Make<MaterialData>(Color(1, 1, round % 2 ? 1.f : .5f)));
    });
}
BENCHMARK(MakeThicker)->Arg(1)->Arg(4)->Arg(14);
BENCHMARK(Move)->Arg(1)->Arg(4)->Arg(14);
BENCHMARK(Paint)->Arg(1)->Arg(4)->Arg(14);

// What a step of the camera costs: each wall decides whether it is in the way.
void MoveCamera(benchmark::State& state) {
    OpenHome home(PlanOfRooms(int(state.range(0)), int(state.range(0))));
    float x = 0;
    for (auto _ : state) {
        home.camera->Owner().SetPosition({x += .001f, 2, -5});
        EditorHelper::CameraMoved.Raise();
        SceneUpdates::UpdateVisibility();
    }
    state.counters["walls"] = home.FirstLevel().Walls().Count();
}
BENCHMARK(MoveCamera)->Arg(4)->Arg(14);

// The geometry alone: how a wall of the middle is joined to its neighbours.
void Join(benchmark::State& state) {
    const auto project = PlanOfRooms(int(state.range(0)), int(state.range(0)));
    const Level& level = *project->building->Levels()[0];
    WallMap map([](Wall&) {});
    for (Wall* wall : level.Walls()) map.Add(*wall);
    const Wall& wall = *level.Walls()[level.Walls().Count() / 2];
    for (auto _ : state) benchmark::DoNotOptimize(map.FootprintOf(wall));
}
BENCHMARK(Join)->Arg(1)->Arg(14);

}  // namespace

BENCHMARK_MAIN();
