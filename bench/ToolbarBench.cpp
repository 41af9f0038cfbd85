// What toolbars cost while nothing happens: they ask every command in every frame.
#include <benchmark/benchmark.h>

#include "app/ui/toolbars/Toolbar.h"
#include "engine/base/Frame.h"
#include "engine/canvas/Canvas.h"
#include "engine/scene/Camera.h"

using namespace app;

// Fills a toolbar with a given number of buttons and times frames in which nothing changes. Each
// button has its own command, whose visibility command answers true.
static void IdleFrameWithButtons(benchmark::State& state) {
    Camera::SetScreenSize({1280, 800});
    Toolbar& bar = Toolbar::Create(Canvas::ToolbarLayer().Owner());
    for (int i = 0; i < int(state.range(0)); ++i) {
        const auto command = Make<CustomActionCommand>(nullptr);
        command->visibilityCommand = Make<VisibilityCommand>([] { return true; });
        bar.Left().AddButton(Make<ToolbarButton>(command, "Size", "icon_3d_editor/edit_furniture/size"));
    }
    // Keeps the first frame with the new buttons out of the timing.
    Frame::Run();
    for (auto _ : state) Frame::Run();
    // Otherwise this bar would still be there in the run with the next number of buttons.
    SceneObject::DestroyAll();
}
BENCHMARK(IdleFrameWithButtons)->Arg(0)->Arg(30)->Arg(300)->Unit(benchmark::kMicrosecond);

BENCHMARK_MAIN();
