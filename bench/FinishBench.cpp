// One finish for both faces of every wall of a storey, indoors and out, and the frame after it without its drawing. 420
// walls may cost at most 12 times as much as 42, and hold the texture once. The 42 are one of ten such storeys, which
// take turns, so that both homes are as large: one of 42 walls alone would stay in the processor's cache.
#include <benchmark/benchmark.h>

#include <set>

#include "app/editor/PlanOfRooms.h"
#include "app/editor/finishes/ApplyMaterialToAll.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/walls/WallSideController.h"
#include "app/shell/Screens.h"
#include "app/start/Application.h"
#include "document/catalog/MaterialCatalog.h"
#include "engine/base/Files.h"
#include "engine/base/Frame.h"
#include "engine/resources/Pictures.h"

using namespace app;

namespace {

void PaintAllWalls(benchmark::State& state) {
    const TemporaryFolder folder;
    Camera::SetScreenSize({1280, 800});
    const Application application(Surroundings{.folder = folder.Get()});
    const auto project = PlanOfRooms(int(state.range(0)), int(state.range(1)));
    auto& levels = project->building->Levels();
    while (levels.Count() < state.range(2)) levels.Add(Clone(Ref<Level>(levels[0])));
    Screens::OpenInEditor(project, Screens::WayBack::Home, {{"ScreenView", std::string("Plan2DView")}});
    for (int i = 0; i < 300; i++) Frame::Run();

    const Ref<MaterialData> papers[] = {MaterialCatalog::CreateMaterialById("paper-dots"),
                                        MaterialCatalog::CreateMaterialById("paper-leaves")};
    // Both pictures stay read: reading one would hide what the walls cost.
    const Ref<Texture> held[] = {Pictures::Packaged(*papers[0]->texturePath),
                                 Pictures::Packaged(*papers[1]->texturePath)};
    int turn = 0;
    for (auto _ : state) {
        state.PauseTiming();
        const Level& level = *levels[turn % levels.Count()];
        BaseEditorView::SetViewLevel(*AbstractController::For<LevelController>(&level));
        for (int i = 0; i < 5; i++) Frame::Run();
        const Wall& outer = *level.Walls()[0];
        const bool isFrontOutside =
            AbstractController::For<WallSideController>(outer.Front().Get())->IsExternalWallSide();
        const Ref<WallSide> facade = isFrontOutside ? outer.Front() : outer.Back();
        const auto& paper = papers[turn++ / levels.Count() % 2];
        state.ResumeTiming();
        Make<ApplyMaterialToAllWalls>(paper)->Click();
        Make<ApplyMaterialToAllWalls>(paper, facade)->Click();
        Frame::Run();
    }

    std::set<const Texture*> textures;
    int painted = 0;
    for (const MeshRenderer* renderer : BaseEditorView::ViewLevel()->Owner().GetAllBelow<MeshRenderer>())
        for (const auto& material : renderer->SharedMaterials())
            if (material && material->MainTexture() && Contains(material->MainTexture()->name, "paper-"))
                textures.insert(material->MainTexture().Get()), painted++;
    state.counters["walls"] = BaseEditorView::ViewLevel()->GetLevel().Walls().Count();
    state.counters["painted"] = painted;
    state.counters["textures"] = double(textures.size());
    if (textures.size() != 1) state.SkipWithError("the texture isn't held once");
}
BENCHMARK(PaintAllWalls)->Args({8, 2, 10})->Args({14, 14, 1})->Iterations(200)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
