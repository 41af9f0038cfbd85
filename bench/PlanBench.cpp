// What a frame of the plan costs besides drawing it, while a finger moves it, and a step of a wall that is dragged. The
// home has 4, or 420 walls and an item in every room.
#include <benchmark/benchmark.h>

#include "app/editor/PlanOfRooms.h"
#include "app/editor/plan2d/Plan2DView.h"
#include "app/editor/plan2d/Wall2DController.h"
#include "app/editor/plan2d/WallDrag.h"
#include "app/editor/session/ProjectController.h"
#include "app/shell/Main.h"
#include "app/shell/Screens.h"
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
        const auto project = PlanOfRooms(side, side);
        for (Room* room : project->building->Levels()[0]->Rooms()) {
            const auto item = Make<Furniture>(1.f, 1.f, 1.f);
            item->SetPosition(room->Center());
            room->Floor()->Furniture().Add(item);
        }
        Screens::OpenInEditor(project, Screens::WayBack::Home, {{"ScreenView", std::string("Plan2DView")}});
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
// As a finger does it, with a frame after each step. The wall is drawn in the open beside the home, or it is one of the
// home's, taken by a corner or by its body.
void DragWall(benchmark::State& state, Vec2 from, bool isNew) {
    const OpenPlan plan(int(state.range(0)));
    // The same part of the plan is on the screen in both homes.
    Camera& camera = Main::MainCamera();
    while (plan.View().Zoom() > 6) plan.View().OnPinch({.delta = 50});
    for (int i = 0; i < 100; i++) Frame::Run();
    plan.View().position = {2, Plan2DView::Altitude, 2};
    plan.View().MoveCamera(false);
    const auto pixelsOf = [&](Vec2 point) { return Vec2(camera.WorldToScreen({point.x, 0, point.y})); };
    EditorHelper::SetEditRoomMode(true), EditorHelper::SetDrawWallsMode(isNew);
    if (!isNew) AbstractController::For<Wall2DController>(plan.FirstLevel().Walls()[0])->SetIsSelected(true);
    WallDrag& drag = WallDrag::Of(*BaseEditorView::ViewLevel());
    drag.Start(pixelsOf(from), Vec3(0));
    float x = 0;
    for (auto _ : state) {
        x += .1f;
        drag.Move(
            {.position = pixelsOf(from + Vec2(std::sin(x) * .5f - .7f, std::cos(x) * .3f - .7f)), .delta = Vec2(1)});
        Frame::Run();
    }
    if (!drag.Dragged()) state.SkipWithError("nothing was dragged");
    drag.End({.phase = TouchInfo::Phase::Canceled});
    EditorHelper::SetEditRoomMode(false);
}
BENCHMARK(Rest)->Arg(1)->Arg(14)->Unit(benchmark::kMicrosecond);
BENCHMARK(Pan)->Arg(1)->Arg(14)->Unit(benchmark::kMicrosecond);
BENCHMARK(Zoom)->Arg(1)->Arg(14)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(DragWall, Corner, Vec2(0, 0), false)->Arg(1)->Arg(14)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(DragWall, Body, Vec2(2, 0), false)->Arg(1)->Arg(14)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(DragWall, New, Vec2(-1, 1), true)->Arg(1)->Arg(14)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
