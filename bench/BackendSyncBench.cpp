// What the backend takes for the sync of an account with 100 projects, beside ever more projects of others.

#include <benchmark/benchmark.h>

#include "paths/Accounts.h"
#include "paths/Paths.h"

using namespace backend;

namespace {

void SyncBesideOthers(benchmark::State& state) {
    const TemporaryFolder folder;
    Service service(folder);
    AddAllPaths(service);
    Json projects = Json::array();
    service.Transaction([&] {
        const auto add = [&](const std::string& name) {
            const std::string id = NewId();
            service.db.Run("INSERT INTO projects (id, owner, type, updated) VALUES (?, ?, 'project', 0)",
                           {id, Accounts::Named(service.db, name)});
            return id;
        };
        for (int64_t i = 0; i < state.range(); i++) {
            add(Concat("Other ", i / 10));
            // With 1000 others the step is 10, with 100000 it is 1000, so Ada gets 100 projects
            // either way. The count must be a multiple of 100, and not 0, for that. The time sent
            // is the 0 that was stored, so neither side is newer.
            if (i % (state.range() / 100) == 0)
                projects.push_back({{"id", add("Ada")}, {"updated", "01/01/1970 00:00:00"}});
        }
        // The table holds the hash of the token, while the call below brings the token itself.
        service.db.Run("INSERT INTO sessions (token, account) VALUES (?, ?)",
                       {Sha256Hex("token"), Accounts::Named(service.db, "Ada")});
    });
    const std::string body = Json{{"projects", projects}}.dump();
    for (auto _ : state) {
        Call call(service);
        call.method = "POST", call.path = "/projects/sync", call.token = "token", call.body = body;
        // Counts on one "{" for each project in the answer and none around them; a refusal or a
        // project of others would change the number.
        if (std::ranges::count(service.Handle(call).body, '{') != 100)
            return state.SkipWithError("not the account's projects");
    }
}
BENCHMARK(SyncBesideOthers)->Arg(1000)->Arg(100000)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
