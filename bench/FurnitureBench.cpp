// A step of a dragged item in a room of 20, alone and in a home of 2,000; finding a free place among 10 and among 100;
// removing a cube from a wall on which 100 and 1,000 clocks hang 10 cm before it, beside the cube; taking a cube up
// from a wall in a home of 1 and of 196 rooms, which must grow no faster than the rooms do.
#include <benchmark/benchmark.h>

#include "app/editor/PlanOfRooms.h"
#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/PlaceSearch.h"
#include "app/editor/furniture_edit/RemoveCommands.h"
#include "app/editor/scene/Drag.h"
#include "app/editor/scene/SceneObjectFactory.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/shell/Main.h"
#include "app/shell/Screens.h"
#include "app/start/Application.h"
#include "document/catalog/FurnitureCatalog.h"
#include "engine/base/Files.h"
#include "engine/base/Frame.h"

using namespace app;

namespace {

// The plan of the first of side x side rooms. Each holds a lamp, then bedside tables in rows around its middle.
struct FurnishedHome {
    TemporaryFolder folder;
    std::optional<Application> application;
    Ref<Room> room;

    FurnishedHome(int side, int itemsPerRoom) {
        Camera::SetScreenSize({1280, 800});
        application.emplace(Surroundings{.folder = folder.Get()});
        const auto project = PlanOfRooms(side, side);
        const int columns = int(std::ceil(std::sqrt(float(itemsPerRoom))));
        for (Room* each : project->building->Levels()[0]->Rooms())
            for (int i = 0; i < itemsPerRoom; i++) {
                const auto item =
                    FurnitureCatalog::GetFurnitureById(i ? "746" : "845")->DefaultVariation()->CreateFurniture();
                item->SetPosition(each->Center() + (Vec2(i % columns, i / columns) - float(columns / 2)) * .3f);
                each->Floor()->Furniture().Add(item);
            }
        room = project->building->Levels()[0]->Rooms()[0];
        Screens::OpenInEditor(project, Screens::WayBack::Home, {{"ScreenView", std::string("Plan2DView")}});
        Settle();
        BaseEditorView::Current()->SetViewRoom(&Shown());
        Settle();
    }
    static void Settle() {
        for (int i = 0; i < 200 || SceneObjectFactory::AllLoadingAssetObjectsCount() > 0; i++) Frame::Run();
    }
    AbstractRoomController& Shown() const { return *AbstractController::For<AbstractRoomController>(room.Get()); }
};

// The lamp goes over the tables and down to the floor again; the frame is part of the step.
void DragStep(benchmark::State& state) {
    const FurnishedHome home(int(state.range(0)), 20);
    auto& lamp = *AbstractController::For<DraggableFurnitureController>(home.room->Floor()->Furniture()[0]);
    const auto pixelsOf = [](Vec3 world) { return Vec2(Main::MainCamera().WorldToScreen(world)); };
    lamp.SetIsSelected(true);
    lamp.GetDrag()->Start(pixelsOf(lamp.GetBoxCenter()), lamp.GetBoxCenter());
    float x = 0;
    for (auto _ : state) {
        lamp.GetDrag()->Move(
            {.position = pixelsOf(home.Shown().Floor()->Center3() + Vec3(std::sin(x += .05f) * 2, 0, 0))});
        Frame::Run();
    }
    lamp.GetDrag()->End({});
}

void FindFreePlace(benchmark::State& state) {
    const FurnishedHome home(1, int(state.range(0)));
    const auto& items = home.room->Floor()->Furniture();
    const Furniture& taken = *items[items.Count() * 55 / 100];
    const ItemPlacement place{home.Shown().Floor(), taken.Position()};
    for (auto _ : state) benchmark::DoNotOptimize(PlaceSearch(taken, home.Shown()).Near(place));
}

void RemoveFromWall(benchmark::State& state) {
    const FurnishedHome home(1, 0);
    WallSide& wall = *home.Shown().WallSides()[0];
    const auto add = [&](const char* id, Point place, float offset) {
        const auto item = FurnitureCatalog::GetFurnitureById(id)->DefaultVariation()->CreateFurniture();
        item->SetPosition(place), item->SetPlaneOffset(offset);
        wall.Furniture().Add(item);
        return item;
    };
    for (int i = 0; i < state.range(0); i++) add("093", Point(-1.7f + i % 40 * .05f, .2f + i / 40 * .08f), .1f);
    for (auto _ : state) {
        state.PauseTiming();
        const auto cube = add("1496", {1.4f, 1}, 0);
        FurnishedHome::Settle();
        state.ResumeTiming();
        RemoveFurniture::Remove(*AbstractController::For<AbstractController>(cube.Get()));
    }
}

// To any wall of the home.
void TakeUpFromWall(benchmark::State& state) {
    const FurnishedHome home(int(state.range(0)), 0);
    const auto cube = FurnitureCatalog::GetFurnitureById("1496")->DefaultVariation()->CreateFurniture();
    cube->SetPosition({0, 1});
    home.Shown().WallSides()[0]->Furniture().Add(cube);
    BaseEditorView::Current()->SetViewRoom(BaseEditorView::ViewLevel());
    FurnishedHome::Settle();
    auto& shown = *AbstractController::For<DraggableFurnitureController>(cube.Get());
    shown.SetIsSelected(true);
    const Vec2 place(Main::MainCamera().WorldToScreen(shown.GetBoxCenter()));
    for (auto _ : state) {
        shown.GetDrag()->Start(place, shown.GetBoxCenter());
        shown.GetDrag()->End({});
    }
}

BENCHMARK(DragStep)->Arg(1)->Arg(10)->Iterations(8000)->Unit(benchmark::kMicrosecond);
BENCHMARK(FindFreePlace)->Arg(10)->Arg(100)->Iterations(500)->Unit(benchmark::kMicrosecond);
BENCHMARK(RemoveFromWall)->Arg(100)->Arg(1000)->Iterations(10)->Unit(benchmark::kMicrosecond);
BENCHMARK(TakeUpFromWall)->Arg(1)->Arg(14)->Iterations(10)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
