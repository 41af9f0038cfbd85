// The catalog's first page of results, from 500 items and from 50,000. It opens only what it shows, so the number of
// items hardly matters, also for the first question after the start ("Cold"). The exception is a word that few items
// hold: the search then goes on to the end of the catalog, which takes milliseconds.

#include <benchmark/benchmark.h>

#include "GeneratedCatalog.h"
#include "document/catalog/FurnitureCatalog.h"
#include "engine/base/Log.h"
#include "engine/resources/Resources.h"

using namespace document;

namespace {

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
