// What people wait for in the interface: laying out, and scrolling a long list. The cost of a layout grows with what is
// laid out, that of a scrolled frame doesn't depend on the list's length.
#include <benchmark/benchmark.h>

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/Layout.h"
#include "engine/scene/Camera.h"

using namespace engine;

namespace {

// A column of rows, each with a picture and a text beside it.
Rectangle* MakeList(int rectangles) {
    Camera::SetScreenSize({1280, 800});
    Rectangle* view = Rectangle::Create("View", &Canvas::ToolbarLayer().Owner());
    view->Fill();
    view->Owner().Add<Mask>();
    Rectangle* content = Rectangle::Create("Content", &view->Owner());
    content->SetAnchors({0, 1}, {1, 1});
    content->SetPivot({.5f, 1});
    content->Owner().Add<VerticalGroup>()->SetExpand(true, false);
    content->Owner().Add<SizeFitter>()->SetFit(SizeFitter::Fit::Free, SizeFitter::Fit::Preferred);
    for (int i = 0; i < rectangles / 3; i++) {
        Rectangle* row = Rectangle::Create("Row", &content->Owner());
        row->Owner().Add<HorizontalGroup>()->SetPadding({12, 10, 12, 10});
        Rectangle* picture = Rectangle::Create("Picture", &row->Owner());
        picture->Owner().Add<Image>()->SetCornerRadius(10);
        picture->Owner().Add<LayoutElement>()->SetPreferredSize({40, 40});
        Rectangle::Create("Text", &row->Owner())->Owner().Add<Label>()->SetText("Sofa");
    }
    return content;
}

void LayOut(benchmark::State& state) {
    Rectangle* content = MakeList(int(state.range(0)));
    Layout::Now();
    float width = 600;
    for (auto _ : state) {
        // A new width reaches every rectangle.
        content->Parent()->SetWidth(width = width == 600 ? 700 : 600);
        Layout::Now();
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
    SceneObject::DestroyAll();
}

void Scroll(benchmark::State& state) {
    Rectangle* content = MakeList(int(state.range(0)) * 3);
    CanvasBatches::All();
    float at = 0;
    for (auto _ : state) {
        content->SetAnchoredPosition({0, at = at < 10000 ? at + 7 : 0});
        benchmark::DoNotOptimize(CanvasBatches::All());
    }
    SceneObject::DestroyAll();
}

}  // namespace

BENCHMARK(LayOut)->Name("Layout/rectangles")->Arg(1000)->Arg(10000)->Unit(benchmark::kMicrosecond);
BENCHMARK(Scroll)->Name("ScrolledFrame/cells")->Arg(1000)->Arg(10000)->Arg(100000)->Unit(benchmark::kMicrosecond);

BENCHMARK_MAIN();
