// What a home costs. The costs and the shopping list of 2,000 items take at most 12 times as long as those of 200.
// The empty home tells how much of that the walls and floors take.
#include <benchmark/benchmark.h>

#include "app/editor/PlanOfRooms.h"
#include "app/editor/session/EditingContext.h"
#include "app/retail/costs/FurnitureShoppingList.h"
#include "app/retail/costs/RoomCostData.h"
#include "app/shell/Screens.h"
#include "app/start/Application.h"
#include "document/catalog/FurnitureCatalog.h"
#include "engine/base/Frame.h"
#include "engine/base/Log.h"

using namespace app;

namespace {

// Nine rooms, with chairs of several kinds.
struct Home {
    TemporaryFolder folder;
    LogCapture log;
    Application application{{.folder = folder.Get()}};

    explicit Home(int64_t items) {
        const auto project = PlanOfRooms(3, 3);
        const auto chairs = FurnitureCatalog::GetFurniture({"DiningChair"}, false);
        for (size_t i = 0; i < size_t(items); i++)
            project->building->Levels()[0]->Rooms()[int(i % 9)]->Floor()->Furniture().Add(
                chairs[i % chairs.size()]->GetVariations().at(0)->CreateFurniture());
        Screens::OpenInEditor(project, Screens::WayBack::Home, {{"ScreenView", std::string("Plan2DView")}});
        while (!EditingContext::EditingLevel()) Frame::Run();
    }
};

void Costs(benchmark::State& state) {
    const Home home(state.range(0));
    float total = 0;
    for (auto _ : state) total = RoomCostData(EditingContext::EditingLevel()).furnituresPrice;
    state.counters["dollars"] = total;
}

void ShoppingList(benchmark::State& state) {
    const Home home(state.range(0));
    float total = 0;
    for (auto _ : state) total = Make<FurnitureShoppingList>(*EditingContext::EditingLevel())->TotalPrice();
    state.counters["dollars"] = total;
}

BENCHMARK(Costs)->Arg(0)->Arg(200)->Arg(2000)->Iterations(300)->Unit(benchmark::kMillisecond);
BENCHMARK(ShoppingList)->Arg(0)->Arg(200)->Arg(2000)->Iterations(300)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
