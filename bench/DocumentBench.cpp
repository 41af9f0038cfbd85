// The document by itself, in homes of 40 walls and more. Finding the rooms costs about the same for each wall; moving
// one wall and undoing that cost the same in every home. Asking every room for its walls grows faster than the home.
#include <benchmark/benchmark.h>

#include "document/model/EventListener.h"

using namespace document;

namespace {

// Rooms of 4 x 4 m in rows, with a chair in each; `rows` * (2 * `rows` + 2) walls.
Ref<Building> Home(int rows) {
    const auto building = Make<Building>();
    const auto level = Make<Level>(3.f);
    building->Levels().Add(level);
    const auto wall = [&](Vec2 start, Vec2 end) {
        const auto added = Make<Wall>();
        added->SetStartEnd(start * 4.f, end * 4.f);
        level->Walls().Add(added);
    };
    for (int y = 0; y <= rows; ++y)
        for (int x = 0; x < rows; ++x) wall({x, y}, {x + 1, y}), wall({y, x}, {y, x + 1});
    for (int i = 0; i < rows * rows; ++i) {
        level->Rooms().Add(Make<Room>());
        level->Rooms()[i]->Floor()->Furniture().Add(Make<Furniture>(1.f, 1.f, 1.f));
    }
    return building;
}

void FindRooms(benchmark::State& state) {
    const auto home = Home(int(state.range(0)));
    const auto walls = home->Levels()[0]->Walls().FindAll([](const Wall&) { return true; });
    for (auto _ : state) benchmark::DoNotOptimize(Level::GetRoomShapes(walls));
    state.counters["walls"] = double(walls.size());
    state.counters["ns a wall"] = benchmark::Counter(
        double(walls.size()) * 1e-9, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}
BENCHMARK(FindRooms)->Arg(4)->Arg(14)->Arg(44);

// What every view asks after a change: the walls of each room.
void AskForTheWallsOfAllRooms(benchmark::State& state) {
    const auto home = Home(int(state.range(0)));
    Level& level = *home->Levels()[0];
    level.Rooms().Clear();
    for (const RoomShape& shape : Level::GetRoomShapes(level.Walls().FindAll([](const Wall&) { return true; }))) {
        level.Rooms().Add(Make<Room>());
        level.Rooms()[level.Rooms().Count() - 1]->Floor()->SetShape(shape.shape);
    }
    for (auto _ : state) {
        level.Walls()[0]->SetStartEnd(level.Walls()[0]->End(), level.Walls()[0]->Start());
        for (const Room* room : level.Rooms()) benchmark::DoNotOptimize(level.GetBoundingWalls(*room));
    }
}
BENCHMARK(AskForTheWallsOfAllRooms)->Arg(4)->Arg(14);

// The same cost in a home of 40 and of 400 walls.
void MoveWall(benchmark::State& state) {
    const auto home = Home(int(state.range(0)));
    const auto history = Make<HistoryManager>();
    const auto listener = Make<EventListener>(home, history);
    Wall& wall = *home->Levels()[0]->Walls()[5];
    const Vec2 start = wall.Start(), end = wall.End();
    float offset = 0;
    for (auto _ : state) {
        wall.SetStartEnd(start + offset, end + offset);
        offset = offset == 0 ? 1 : 0;
        if (offset == 0) history->Clear();
    }
}
BENCHMARK(MoveWall)->Arg(4)->Arg(14);

void UndoAndRedo(benchmark::State& state) {
    const auto home = Home(int(state.range(0)));
    const auto history = Make<HistoryManager>();
    const auto listener = Make<EventListener>(home, history);
    Wall& wall = *home->Levels()[0]->Walls()[5];
    wall.SetStartEnd(wall.Start() + 1.f, wall.End() + 1.f);
    for (auto _ : state) history->Undo(), history->Redo();
}
BENCHMARK(UndoAndRedo)->Arg(4)->Arg(14);

}  // namespace

BENCHMARK_MAIN();
