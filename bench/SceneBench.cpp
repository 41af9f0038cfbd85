// What people wait for when they open a large home and change it. Needs the package.
#include <benchmark/benchmark.h>

#include <algorithm>

#include "app/editor/FurnishedHome.h"
#include "app/editor/RunningHome.h"

using namespace app;

namespace {

// From the home screen until all models are in their places.
void Open(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        auto home = std::make_unique<RunningHome>();
        const auto project = FurnishedHome(5, 4);
        state.ResumeTiming();
        home->Open(project);
        state.PauseTiming();
        home = nullptr;
        state.ResumeTiming();
    }
    state.counters["items"] = 400;
}
BENCHMARK(Open)->Iterations(3)->Unit(benchmark::kMillisecond);

// A first change takes the save that has fallen due while the models came.
void OpenForChanges(RunningHome& home, int roomsAcross) {
    home.Open(FurnishedHome(roomsAcross, roomsAcross));
    home.Change([&] { home.FirstLevel().Rooms()[0]->SetRoomName("First"); });
}

// A frame in which no time passes, so that no other save falls due.
void Show() { Frame::Run(0); }

void ChangeAWall(benchmark::State& state) {
    RunningHome home;
    OpenForChanges(home, int(state.range(0)));
    float depth = .2f;
    for (auto _ : state) {
        home.FirstLevel().Walls()[0]->SetDepth(depth = .5f - depth);
        Show();
    }
    state.counters["walls"] = home.FirstLevel().Walls().Count();
}
BENCHMARK(ChangeAWall)->Arg(1)->Arg(4)->Arg(14)->ArgName("rooms across")->Unit(benchmark::kMicrosecond);

// As the plan's tools do while a corner is dragged: the walls that end there and the rooms around it follow, and
// everybody asks for the walls of a room.
void MoveACorner(benchmark::State& state) {
    RunningHome home;
    OpenForChanges(home, int(state.range(0)));
    const Room& room = *home.FirstLevel().Rooms()[0];
    const auto* controller = AbstractController::For<AbstractRoomController>(&room);
    Vec2 corner = room.Floor()->Shape()[0];
    const auto walls = home.FirstLevel().Walls().FindAll(
        [&](const Wall& wall) { return AlmostEqual(wall.Start(), corner) || AlmostEqual(wall.End(), corner); });
    const auto rooms = home.FirstLevel().Rooms().FindAll([&](const Room& each) {
        return std::ranges::any_of(each.Floor()->Shape(), [&](Vec2 p) { return AlmostEqual(p, corner); });
    });
    HistoryManager& history = ProjectController::Instance()->History();
    float step = .01f;
    for (auto _ : state) {
        const Vec2 before = std::exchange(corner, corner + Vec2(step = -step));
        history.OpenTransaction();
        for (const auto& wall : walls)
            AlmostEqual(wall->Start(), before) ? wall->SetStart(corner) : wall->SetEnd(corner);
        for (const auto& each : rooms) {
            std::vector<Vec2> outline = each->Floor()->Shape();
            for (Vec2& point : outline)
                if (AlmostEqual(point, before)) point = corner;
            each->Floor()->SetShape(outline);
        }
        history.CommitTransaction();
        benchmark::DoNotOptimize(controller->WallSides());
        Show();
    }
    state.counters["walls moved"] = double(walls.size());
}
BENCHMARK(MoveACorner)->Arg(1)->Arg(4)->Arg(14)->ArgName("rooms across")->Unit(benchmark::kMicrosecond);

void MoveAnItem(benchmark::State& state) {
    RunningHome home;
    OpenForChanges(home, int(state.range(0)));
    auto& items = home.FirstLevel().Rooms()[0]->Floor()->Furniture();
    float x = 1;
    for (auto _ : state) {
        items[0]->SetPosition({x = 3 - x, 1});
        Show();
    }
}
BENCHMARK(MoveAnItem)->Arg(1)->Arg(4)->Arg(14)->ArgName("rooms across")->Unit(benchmark::kMicrosecond);

void LookAround(benchmark::State& state) {
    RunningHome home;
    home.Open(FurnishedHome(5, 4));
    float x = 0;
    for (auto _ : state) home.Look({x += .01f, 12, -5}, {10, 0, 8});
}
BENCHMARK(LookAround)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
