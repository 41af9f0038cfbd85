// One finish for both faces of every wall, indoors and out, and the frame after it without its drawing. 420 walls may
// cost at most 12 times as much as 42, and hold the texture once. People do it now and then, so each time begins with
// an empty cache: else the small home would stay in that, and the large one wouldn't.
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
    Screens::OpenInEditor(PlanOfRooms(int(state.range(0)), int(state.range(1))), Screens::WayBack::Home,
                          {{"ScreenView", std::string("Plan2DView")}});
    for (int i = 0; i < 300; i++) Frame::Run();

    const Ref<MaterialData> papers[] = {MaterialCatalog::CreateMaterialById("paper-dots"),
                                        MaterialCatalog::CreateMaterialById("paper-leaves")};
    // Both pictures stay read: reading one would hide what the walls cost.
    const Ref<Texture> held[] = {Pictures::Packaged(*papers[0]->texturePath),
                                 Pictures::Packaged(*papers[1]->texturePath)};
    const Wall& outer = *BaseEditorView::ViewLevel()->GetLevel().Walls()[0];
    const bool isFrontOutside = AbstractController::For<WallSideController>(outer.Front().Get())->IsExternalWallSide();
    const Ref<WallSide> facade = isFrontOutside ? outer.Front() : outer.Back();
    int turn = 0;
    std::vector<char> others(128 << 20);
    for (auto _ : state) {
        state.PauseTiming();
        for (size_t i = 0; i < others.size(); i += 64) others[i]++;
        benchmark::ClobberMemory();
        state.ResumeTiming();
        const auto& paper = papers[++turn % 2];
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
BENCHMARK(PaintAllWalls)->Args({8, 2})->Args({14, 14})->Iterations(200)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
