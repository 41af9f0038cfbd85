// What a sync takes on the device when nothing has changed: one request, and less than 20 µs for each project, however
// many there are. BackendSync measures the other side.

#include <benchmark/benchmark.h>

#include <nlohmann/json.hpp>

#include "app/server/account/UserProfile.h"
#include "app/server/sync/ProjectsSyncApi.h"
#include "app/server/sync/SyncLedger.h"
#include "app/start/Application.h"
#include "document/storage/MyProjectsStorage.h"
#include "engine/base/Clock.h"
#include "engine/base/Frame.h"
#include "engine/base/Numbers.h"

using namespace app;

namespace {

// Times ProjectsSyncApi::Sync while the server's list and the projects on the device agree. A
// handler on WebRequest::Answering takes the place of the network and is set before the
// Application exists, so that requests made at its start are answered too. The projects are stored
// and noted in the ledger first, and the user signs in only after 300 frames.
void SyncUnchanged(benchmark::State& state) {
    const TemporaryFolder folder;
    // Must be the same moment as the text in the list below, or the projects would no longer count
    // as unchanged.
    const int64_t updated = Clock::Join({2025, 1, 1});
    Json listed = Json::array();
    for (int i = 0; i < state.range(); i++)
        listed.push_back(
            {{"id", ToText(i)}, {"title", "Room"}, {"updated", "2025-01-01T00:00:00Z"}, {"deleted", false}});
    int requests = 0;
    WebRequest::Answering.Set([&, answer = listed.dump()](WebRequest& request) {
        requests++;
        request.url.ends_with("/sync") ? request.Finish(200, answer) : request.Finish(404, "");
        return true;
    });

    const Application application({.folder = folder.Get(), .server = std::string("http://127.0.0.1:1")});
    for (int i = 0; i < state.range(); i++) {
        const auto record = Make<ProjectData>();
        record->remoteId = ToText(i), record->project = "<Project/>", record->updated = updated;
        MyProjectsStorage::Instance().SaveProjectData(record, false, false);
        SyncLedger::Note(record->remoteId, updated);
    }
    for (int i = 0; i < 300; i++) Frame::Run();
    UserProfile::Current().googleUserId = "ada";
    UserProfile::Current().SetUserSignInType(SignInType::Google);

    for (auto _ : state) {
        // Forgets the requests of the start and of earlier rounds, so that the check below sees
        // this sync alone.
        requests = 0;
        bool success = false;
        // By hand: no frame is part of the figure.
        ProjectsSyncApi::Sync([](const std::string&) {}, [&](bool isDone) { success = isDone; }).RunToEnd();
        if (!success || requests != 1) state.SkipWithError("not one request that succeeded");
    }
    // The handler refers to local variables, so it must not outlive this function.
    WebRequest::Answering.Reset();
}
BENCHMARK(SyncUnchanged)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
