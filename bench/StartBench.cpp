// The way to the home screen: until the program has loaded its libraries and found its resources, and until the first
// screen shows all of its pictures. `main_ms` is what the thread that draws the interface works for that, without the
// drawing itself. Needs the package.
#include <benchmark/benchmark.h>
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>

#include <ctime>
#include <thread>

#include "app/shell/App.h"
#include "app/start/Application.h"
#include "engine/base/Files.h"
#include "engine/base/Frame.h"
#include "engine/canvas/Image.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Camera.h"

using namespace app;

namespace {

void Program(benchmark::State& state) {
    const std::string program = Resources::ProgramAssets().parent_path() / "marbelvine";
    posix_spawn_file_actions_t quiet;
    posix_spawn_file_actions_init(&quiet);
    posix_spawn_file_actions_addopen(&quiet, 1, "/dev/null", O_WRONLY, 0);
    for (auto _ : state) {
        char* arguments[] = {const_cast<char*>(program.c_str()), const_cast<char*>("--help"), nullptr};
        pid_t id;
        int status = 1;
        if (posix_spawn(&id, program.c_str(), &quiet, nullptr, arguments, environ) == 0) waitpid(id, &status, 0);
        if (status != 0) state.SkipWithError("the program doesn't start");
    }
    posix_spawn_file_actions_destroy(&quiet);
}
BENCHMARK(Program)->Iterations(20)->UseRealTime()->Unit(benchmark::kMillisecond);

bool AreAllPicturesThere() {
    size_t pictures = 0;
    for (const auto& root : SceneObject::Roots())
        for (const RawImage* image : root->GetAllBelow<RawImage>(false))
            if (image->Owner().Name() == "Picture") pictures++;
    return pictures >= 12;
}

void HomeScreen(benchmark::State& state) {
    Camera::SetScreenSize({1280, 800});
    double work = 0;
    const auto now = [] {
        timespec time;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
    };
    for (auto _ : state) {
        const TemporaryFolder folder;
        const double before = now();
        const Application application({.folder = folder.Get()});
        while (!AreAllPicturesThere()) {
            Frame::Run(1 / 60.f);
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        work += now() - before;
    }
    state.counters["main_ms"] = work / double(state.iterations());
}
BENCHMARK(HomeScreen)->Iterations(10)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
