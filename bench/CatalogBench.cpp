// The catalog's first page of results, from 500 items and from 50,000. It opens only what it shows, so the number of
// items hardly matters, also for the first question after the start ("Cold"). The exception is a word that few items
// hold: the search then goes on to the end of the catalog, which takes milliseconds.

#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>
#include <map>

#include "document/catalog/CatalogIndexWriter.h"
#include "document/catalog/FurnitureCatalog.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/resources/Resources.h"

using namespace document;

namespace {

const char* const kKinds[] = {"Sofa",  "Armchair", "Bookcase", "Wardrobe", "Desk",
                              "Bench", "Vase",     "Mirror",   "Stool",    "Clock"};
const char* const kLooks[] = {"Deep", "Round", "Slim", "Classic", "Woven", "Low", "Folding", "Tall", "Curved"};

// Folders of generated items, ten kinds of them, with their indexes. Kept for the whole run.
const Path& Generated(int count) {
    static auto* folders = new std::map<int, TemporaryFolder>();
    const auto [place, isNew] = folders->try_emplace(count);
    const Path& folder = place->second.Get();
    if (!isNew) return folder;
    std::string categories = "<Catalog><Category name='Other Rooms'/>";
    for (const char* kind : kKinds)
        categories += Concat("<Category name='", kind, "s' tags='", kind, "' thumbnailPhoto='", kind, "'/>");
    std::ofstream(folder / "Catalog.xml") << categories << "</Catalog>";
    std::filesystem::create_directories(folder / "SearchAliases");
    std::ofstream(folder / "SearchAliases/FurnitureSearchAliases.txt") << "closet;wardrobe\ncouch;sofa\n";
    std::ofstream(folder / "Config.xml") << "<Config WallFurniture='Mirror'/>";
    for (int i = 0; i < count; ++i) {
        const std::string id = Concat("g", 100000 + i), kind = kKinds[i % 10], look = kLooks[i / 10 % 9];
        const Path item = folder / "Models" / kind / id;
        std::filesystem::create_directories(item);
        std::ofstream(item / (id + ".xml"))
            << "<Item Tags='" << kind << "," << look << "' Caption='" << look << " " << kind << "' Model='Model/" << id
            << ".glb' Width='100' Height='80' Depth='60' Price='" << i % 900 << "' Added='20" << 10 + i % 13 << "-0"
            << 1 + i % 9 << "-11'><Description><en>Made of solid wood, number " << i
            << "</en></Description><Variations>"
            << "<Item Id='" << id << "' Caption='Oak' Color='#aa8866' For='1'/><Item Id='" << id
            << "-2' Caption='White' Color='#ffffff' For='1'/></Variations></Item>";
    }
    Resources::UnmountAll();
    Resources::Mount(folder);
    CatalogIndexWriter::Write(folder);
    return folder;
}

enum Question { Category, Tag, Word, MisspeltWord, RareWord, Everything };

Ref<SearchInfo> Asking(Question question) {
    const auto request = Make<SearchInfo>();
    if (question == Category) request->categoryName = "Sofas";
    if (question == Tag) request->tags = {"Woven"};
    if (question == Word) request->searchKeywords = {"sofa"};
    if (question == MisspeltWord) request->searchKeywords = {"wardrpbe"};
    if (question == RareWord) request->searchKeywords = {"g100077"};
    return request;
}

void FirstPage(benchmark::State& state, Question question, bool isCold) {
    const int count = int(state.range(0));
    Resources::UnmountAll();
    Resources::Mount(Generated(count));
    FurnitureCatalog::Reload();
    const LogCapture log;
    const auto show = [&] {
        auto pages = FurnitureCatalog::SearchFurnitureVariationsPaged(Asking(question));
        pages.Next();
        return pages.Value()->size();
    };
    size_t shown = show();
    for (auto _ : state) {
        state.PauseTiming();
        if (isCold) FurnitureCatalog::Reload();
        else FurnitureCatalog::CloseFiles();
        state.ResumeTiming();
        shown = show();
    }
    state.counters["shown"] = double(shown);
}

#define PAGE(question)                                                                                            \
    BENCHMARK_CAPTURE(FirstPage, question, question, false)->Arg(500)->Arg(50000)->Unit(benchmark::kMicrosecond); \
    BENCHMARK_CAPTURE(FirstPage, question##Cold, question, true)->Arg(500)->Arg(50000)->Unit(benchmark::kMicrosecond)
PAGE(Category);
PAGE(Tag);
PAGE(Word);
PAGE(MisspeltWord);
PAGE(RareWord);
PAGE(Everything);

}  // namespace

BENCHMARK_MAIN();
