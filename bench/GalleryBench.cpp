// A frame of a gallery that is scrolled, drawn into triangles and all: what it costs must not follow from its length.
#include <benchmark/benchmark.h>

#include "app/ui/gallery/UITileGallery.h"
#include "engine/base/Frame.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Label.h"
#include "engine/scene/Camera.h"

using namespace app;

namespace {

class Tile : public GalleryItem {
public:
    explicit Tile(int number) {
        caption = "Sofa " + std::to_string(number);
        SetItemTemplateName("Galleries/catalog-furniture-item");
    }
    Vec2 Size() const override { return {160, 172}; }
    // The base class loads the cell first; after that every label below the cell is given this
    // tile's caption, replacing whatever text was there before.
    void Load(Rectangle* cell) override {
        GalleryItem::Load(cell);
        for (Label* label : cell->Owner().GetAllBelow<Label>()) label->SetText(caption.Text());
    }
};

// `speed`: units a frame.
void Scroll(benchmark::State& state, float speed) {
    Camera::SetScreenSize({1280, 800});
    auto* gallery = UIGalleryBase::Create<UITileGallery>(Canvas::PopupLayer().Owner());
    gallery->rows = {{1}, {2}, {3}, {4}, {5}, {6}};
    UIGalleryBase::ItemList items;
    for (int i = 0; i < state.range(0); i++) items.push_back(Make<Tile>(i));
    gallery->SetContents(std::move(items));
    float position = 0;
    // The jump back to the top lets the loop run for any number of passes. The 800 is the height
    // of the screen set above.
    for (auto _ : state) {
        position += speed;
        if (position > gallery->FullGalleryLength() - 800) position = 0;
        gallery->SetScrollPos(position);
        Frame::Run();
        benchmark::DoNotOptimize(Canvas::Screen().Batches().indices.size());
    }
    gallery->Dispose();
    SceneObject::DestroyAll();
}

// At 10 units a frame a tile, 172 high, takes about 17 frames to pass; at 200 the list moves by
// more than a whole tile in each frame.
void Scrolling(benchmark::State& state) { Scroll(state, 10); }
void Flinging(benchmark::State& state) { Scroll(state, 200); }

void Filling(benchmark::State& state) {
    Camera::SetScreenSize({1280, 800});
    auto* gallery = UIGalleryBase::Create<UITileGallery>(Canvas::PopupLayer().Owner());
    UIGalleryBase::ItemList items;
    for (int i = 0; i < state.range(0); i++) items.push_back(Make<Tile>(i));
    for (auto _ : state) {
        // Emptying the gallery first makes each pass fill it from nothing. The time includes that
        // emptying and the copy of the list, which is needed again in the next pass, but not the
        // making of the tiles.
        gallery->SetContents({});
        gallery->SetContents(items);
    }
    gallery->Dispose();
    SceneObject::DestroyAll();
}

}  // namespace

BENCHMARK(Scrolling)->Arg(200)->Arg(10000)->Arg(100000)->Unit(benchmark::kMicrosecond);
BENCHMARK(Flinging)->Arg(200)->Arg(10000)->Arg(100000)->Unit(benchmark::kMicrosecond);
BENCHMARK(Filling)->Arg(10000)->Unit(benchmark::kMicrosecond);

BENCHMARK_MAIN();
