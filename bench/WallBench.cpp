// One changed wall redraws itself and its neighbours: that must cost the same in a home of 4 walls and of 400.
#include <benchmark/benchmark.h>

#include "app/editor/OpenHome.h"
#include "app/editor/PlanOfRooms.h"
#include "app/editor/walls/WallMap.h"
#include "document/model/OneStep.h"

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

// A photo that goes on over the whole front of a row of rooms: the work may grow with the front, but no faster.
void PaintFront(benchmark::State& state) {
    OpenHome home(PlanOfRooms(int(state.range(0)), 1));
    int round = 0;
    for (auto _ : state) {
        const auto photo = Make<MaterialData>(++round % 2 ? "one.jpg" : "other.jpg", 200.f, 100.f);
        photo->noTiling = true;
        {
            const OneStep step(*home.project->history);
            for (Wall* wall : home.FirstLevel().Walls())
                if (wall->Start().y == 0 && wall->End().y == 0)
                    for (const auto& face : {wall->Front(), wall->Back()}) face->SetMaterial(photo);
        }
        home.project->history->Clear();
    }
}
BENCHMARK(PaintFront)->Arg(7)->Arg(14)->Arg(56);

// What a step of the camera costs: walls decide whether they are in the way.
void MoveCamera(benchmark::State& state) {
    OpenHome home(PlanOfRooms(int(state.range(0)), int(state.range(0))));
    float x = 0;
    const auto step = [&] {
        home.camera->Owner().SetPosition({std::fmod(x += .001f, 16.f), 2, -5});
        EditorHelper::CameraMoved.Raise();
        SceneUpdates::UpdateVisibility();
    };
    step();
    for (auto _ : state) step();
    state.counters["walls"] = home.FirstLevel().Walls().Count();
}
BENCHMARK(MoveCamera)->Arg(4)->Arg(14);

// Once in 12 seconds around the middle of a room, or around the whole home and lower than its walls. In the latter
// case every wall is cut away and comes back in each round, so there the work grows with the home. Its time grows
// faster, for the walls of the large one don't stay in the processor's cache.
void CircleCamera(benchmark::State& state, bool isAround) {
    OpenHome home(PlanOfRooms(int(state.range(0)), int(state.range(0))));
    const Vec2 middle = isAround ? home.FirstLevel().Center() : Vec2(6, 6);
    const float radius = isAround ? middle.x * 2 : 1;
    if (!isAround) home.viewedRoom = LevelPlan(&home.FirstLevel()).RoomAt(middle);
    float turn = 0;
    const auto step = [&] {
        const Quat rotation = FromEuler(0, turn += .5f, 0);
        home.camera->Owner().SetRotation(rotation);
        home.camera->Owner().SetPosition(Vec3(middle.x, 2, middle.y) - rotation * kForward * radius);
        EditorHelper::CameraMoved.Raise();
        SceneUpdates::UpdateVisibility();
    };
    step();
    for (auto _ : state) step();
    state.counters["walls"] = home.FirstLevel().Walls().Count();
}
BENCHMARK_CAPTURE(CircleCamera, Around, true)->Arg(4)->Arg(14);
BENCHMARK_CAPTURE(CircleCamera, Inside, false)->Arg(4)->Arg(14);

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
