// What people wait for when a project opens or is saved: a home of 100 rooms, 400 walls and 2,000 items from the
// package's catalog. Opening may take five times as long as the bare XML parse of the same text.
#include <benchmark/benchmark.h>

#include "document/Document.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/model/Project.h"

using namespace document;

namespace {

// Builds one home in memory, saves it to text, and times a bare pugixml parse, Project::Open and
// Project::Save on it. The text is made on the first call to LargeProject and shared by the three
// benchmarks, so their figures speak of the same input. An empty text means that no catalog item
// was found, and each benchmark then skips with an error before its loop.
const std::string& LargeProject() {
    static const auto* text = [] {
        ConnectDocument();
        const auto project = Make<Project>(Make<Building>());
        project->initialCameraPosition = Make<CameraPosition>();  // each home that the program saves has one
        project->building->Levels().Add(Make<Level>());
        const Level& level = *project->building->Levels()[0];
        // Drops whatever rooms the level was made with, so that it holds just the 100 added below.
        level.Rooms().Clear();
        std::vector<Ref<FurnitureVariationInfo>> variations;
        for (const char* id : {"701", "721", "741", "781", "801", "861"})
            if (const auto item = FurnitureCatalog::GetFurnitureById(id))
                variations.push_back(item->GetVariations()[0]);
        // Without an item to place, the remainder by variations.size() further down would divide
        // by zero.
        if (variations.empty()) return new std::string();
        for (int i = 0; i < 100; ++i) {
            // Ten rooms to a row, each 4 by 4: room 37 is in column 7 of row 3, so its corner is
            // (28, 12).
            const Vec2 corner(float(i % 10) * 4, float(i / 10) * 4);
            // The order follows the outline, because each wall below runs from one corner to the
            // next.
            const Vec2 corners[] = {corner, corner + Vec2(0, 4), corner + Vec2(4), corner + Vec2(4, 0)};
            const auto room = Make<Room>();
            room->Floor()->SetShape({corners[0], corners[1], corners[2], corners[3]});
            room->Ceiling()->SetShape(room->Floor()->Shape());
            for (int k = 0; k < 20; ++k) {
                const auto item = variations[size_t(i + k) % variations.size()]->CreateFurniture();
                // The last of the 20 items is 19 * 0.17 = 3.23 from the corner, still within the
                // room's width of 4.
                item->SetPosition(corner + Vec2(float(k) * 0.17f, 1.3f));
                room->Floor()->Furniture().Add(item);
            }
            level.Rooms().Add(room);
            for (int k = 0; k < 4; ++k) {
                const auto wall = Make<Wall>();
                // The remainder closes the outline: wall 3 runs from corner 3 back to corner 0.
                // Neighbouring rooms each add a wall along the edge they share.
                wall->SetStartEnd(corners[k], corners[(k + 1) % 4]);
                level.Walls().Add(wall);
            }
        }
        return new std::string(project->Save());
    }();
    return *text;
}

void ParseXml(benchmark::State& state) {
    const std::string& text = LargeProject();
    if (text.empty()) return state.SkipWithError("the package isn't built");
    for (auto _ : state) {
        // A new document in each round, so the time includes freeing the parsed tree.
        pugi::xml_document document;
        benchmark::DoNotOptimize(document.load_buffer(text.data(), text.size()));
    }
    state.SetBytesProcessed(state.iterations() * int64_t(text.size()));
}
BENCHMARK(ParseXml)->Unit(benchmark::kMillisecond);

void OpenProject(benchmark::State& state) {
    const std::string& text = LargeProject();
    if (text.empty()) return state.SkipWithError("the package isn't built");
    for (auto _ : state) benchmark::DoNotOptimize(Project::Open(text));
    state.SetBytesProcessed(state.iterations() * int64_t(text.size()));
}
BENCHMARK(OpenProject)->Unit(benchmark::kMillisecond);

void SaveProject(benchmark::State& state) {
    if (LargeProject().empty()) return state.SkipWithError("the package isn't built");
    // Opened once, outside the loop, so that only the saving is timed.
    const auto project = Project::Open(LargeProject());
    for (auto _ : state) benchmark::DoNotOptimize(project->Save());
}
BENCHMARK(SaveProject)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
