// What a frame of the plan costs besides drawing it, while a finger moves it, and a step of a wall that is dragged. The
// home has 4, or 420 walls and an item in every room.
#include <benchmark/benchmark.h>

#include "app/editor/PlanOfRooms.h"
#include "app/editor/plan2d/Plan2DView.h"
#include "app/editor/plan2d/PlanEdit.h"
#include "app/editor/session/ProjectController.h"
#include "app/shell/App.h"
#include "app/shell/Main.h"
#include "app/start/Application.h"
#include "engine/base/Files.h"
#include "engine/base/Frame.h"

using namespace app;

namespace {

// The application with the plan on its screen.
struct OpenPlan {
    TemporaryFolder folder;
    std::optional<Application> application;

    explicit OpenPlan(int side) {
        Camera::SetScreenSize({1280, 800});
        application.emplace(Surroundings{.folder = folder.Get()});
        auto parameters = std::make_shared<Parameters::element_type>();
        const auto project = PlanOfRooms(side, side);
        for (Room* room : project->building->Levels()[0]->Rooms()) {
            const auto item = Make<Furniture>(1.f, 1.f, 1.f);
            item->SetPosition(room->Center());
            room->Floor()->Furniture().Add(item);
        }
        (*parameters)["projectInfo"] = project;
        App::Navigate("/HomeAppScreen/EditorAppScreen?ScreenView=Plan2DView", parameters);
        for (int i = 0; i < 300; i++) Frame::Run();
    }
    static Plan2DView& View() { return dynamic_cast<Plan2DView&>(*BaseEditorView::Current()); }
    static Level& FirstLevel() { return *ProjectController::Instance()->project->building->Levels()[0]; }
};

void Rest(benchmark::State& state) {
    const OpenPlan plan(int(state.range(0)));
    for (auto _ : state) Frame::Run();
}
void Pan(benchmark::State& state) {
    const OpenPlan plan(int(state.range(0)));
    const Vec3 start = plan.View().position;
    float x = 0;
    for (auto _ : state) {
        plan.View().position = start + Vec3(std::sin(x += .01f), 0, 0);
        plan.View().MoveCamera(false);
        Frame::Run();
    }
}
void Zoom(benchmark::State& state) {
    const OpenPlan plan(int(state.range(0)));
    int frame = 0;
    for (auto _ : state) {
        plan.View().OnPinch({.delta = ++frame / 20 % 2 ? 10.f : -10.f});
        Frame::Run();
    }
}
void DragCorner(benchmark::State& state) {
    const OpenPlan plan(int(state.range(0)));
    Level& level = plan.FirstLevel();
    const Vec2 corner = level.Walls()[0]->End();
    const auto walls =
        level.Walls().FindAll([&](const Wall& wall) { return wall.Start() == corner || wall.End() == corner; });
    PlanEdit edit(*AbstractController::For<LevelController>(&level));
    float x = 0;
    for (auto _ : state) {
        const Vec2 place = corner + Vec2(std::sin(x += .1f) * .2f, .3f);
        for (const auto& wall : walls)
            glm::distance(wall->Start(), corner) < 1 ? wall->SetStart(place) : wall->SetEnd(place);
        benchmark::DoNotOptimize(edit.Preview({walls[0], ClickZone::End, {}, {walls.begin() + 1, walls.end()}}));
    }
}
BENCHMARK(Rest)->Arg(1)->Arg(14)->Unit(benchmark::kMicrosecond);
BENCHMARK(Pan)->Arg(1)->Arg(14)->Unit(benchmark::kMicrosecond);
BENCHMARK(Zoom)->Arg(1)->Arg(14)->Unit(benchmark::kMicrosecond);
BENCHMARK(DragCorner)->Arg(1)->Arg(14)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
