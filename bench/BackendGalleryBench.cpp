// What the backend takes for a filtered page of the gallery, out of ever more designs.

#include <benchmark/benchmark.h>

#include "engine/base/Clock.h"
#include "paths/Accounts.h"
#include "paths/Paths.h"

using namespace backend;

namespace {

// Five kinds of room, each of any size, colour and style.
void Publish(Service& service, int64_t count) {
    constexpr const char* kinds[] = {"livingroom", "bedroom", "kitchens", "bathroom", "kids"};
    // A fixed seed, so that the areas, colours and styles don't differ from run to run. The ids
    // do, as NewId has its own source.
    Random::SetSeed(1);
    for (int64_t i = 0; i < count; i++) {
        const std::string id = NewId();
        service.db.Run(
            "INSERT INTO projects (id, owner, type, created, updated, roomTypes, image) "
            "VALUES (?, ?, 'render', ?, ?, ?, 'photo.jpg')",
            {id, Accounts::Named(service.db, Concat("Person ", i / 10)), i, i, kinds[i % 5]});
        Call upload(service);
        // Pianos are in the first 100 designs, of which every fifth is a kitchen: 2, 7, up to 97.
        // That makes exactly the 20 that kRare expects, and they are the oldest, as `created` and
        // `updated` grow with i.
        upload.fields = {{"area", ToText(6 + Random::Next(30))},
                         {"colors", Random::Next(2) ? "Light,Gray" : "Dark,Blue"},
                         {"styles", Random::Next(2) ? "Contemporary" : "Traditional"},
                         {"furniture", i < 100 ? "Rugs,Pianos" : "Rugs,Pictures"}};
        // Area, colours, styles and furniture go in by this event, as the INSERT has no columns
        // for them. The design becomes public only afterwards.
        service.ProjectStored.Raise(upload, id);
        service.db.Run("UPDATE projects SET public = 1 WHERE id = ?", {id});
    }
}

Service& ServiceWith(int64_t count) {
    // The folder comes first, so that it is destroyed after the service that works in it.
    struct Filled {
        TemporaryFolder folder;
        Service service{folder};
    };
    // Kept for the whole run, so the queries share one filled service for each count. A std::map
    // doesn't move its entries, so the returned reference stays good when another count is added.
    static std::map<int64_t, Filled> services;
    const auto [entry, isNew] = services.try_emplace(count);
    Service& service = entry->second.service;
    // The paths come before the designs, so that any listener they add is there when Publish
    // raises ProjectStored. A single transaction spares a commit for each design.
    if (isNew) AddAllPaths(service), service.Transaction([&] { Publish(service, count); });
    return service;
}

void Page(benchmark::State& state, std::multimap<std::string, std::string> query, size_t found) {
    Service& service = ServiceWith(state.range());
    const auto isThatPage = [&] {
        Call call(service);
        call.method = "GET", call.path = "/projects/list", call.fields = query;
        // Splitting gives one piece more than there are ids: 21 for a page of 20, and 1 for an
        // empty page. This count is measured along with the call.
        return Split(service.Handle(call).body, "\"_id\"").size() == found + 1;
    };
    isThatPage();  // the index hears of what was published
    for (auto _ : state)
        if (!isThatPage()) return state.SkipWithError("not that page");
}

using Query = std::multimap<std::string, std::string>;
// Each design has rugs and none has a crib, so the furniture must be checked but rules nothing
// out.
const Query kFiltered{{"roomType", "kitchens"}, {"areaFrom", "10"},         {"areaTo", "30"},
                      {"colors", "Gray"},       {"styles", "Contemporary"}, {"furniture", "Rugs,-Crib"}};
const Query kNewest{{"roomType", "bedroom"}, {"colors", "Blue"}, {"sort", "updated"}};
const Query kNoSuchKind{{"roomType", "garage"}};
// The hard ones: the last kitchens on the shelf, a colour that none has, and common traits that never meet.
const Query kRare{{"roomType", "kitchens"}, {"furniture", "Pianos"}};
// Light comes only with Gray, and Blue only with Dark, so no design has both, though each is
// common. The expected 0 relies on a list of colours asking for all of them.
const Query kNoSuchMix{{"roomType", "kitchens"}, {"colors", "Light,Blue"}, {"styles", "Traditional"}};
const Query kNoSuchColor{{"roomType", "kitchens"}, {"colors", "Pink"}};
// The number after the query is how many designs the page must hold. Of 1000 designs 200 are
// kitchens, and about a quarter of those are both Gray and Contemporary, so even the small service
// fills this page.
BENCHMARK_CAPTURE(Page, Filtered, kFiltered, 20)->Arg(1000)->Arg(100000)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Page, Newest, kNewest, 20)->Arg(1000)->Arg(100000)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Page, NoSuchKind, kNoSuchKind, 0)->Arg(1000)->Arg(100000)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Page, Rare, kRare, 20)->Arg(1000)->Arg(100000)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Page, NoSuchMix, kNoSuchMix, 0)->Arg(1000)->Arg(100000)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Page, NoSuchColor, kNoSuchColor, 0)->Arg(1000)->Arg(100000)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
