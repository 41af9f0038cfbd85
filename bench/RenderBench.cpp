// A frame in which one of many objects moved, beside the graphics library alone doing the same.
#include "BareScene.h"
#include "Turns.h"
#include "engine/base/Frame.h"
#include "engine/render/Graphics.h"
#include "engine/render/Window.h"
#include "engine/scene/Camera.h"

namespace engine {
namespace {

// Draws a grid of boxes off screen and times a frame after one of them moved, through Frame::Run
// and through a BareScene made from the same renderers and camera. Scene starts the graphics and
// fills the grid; Compare hands TakeTurns one function for each side. The first function raises
// the height that the second reads, so the engine's side has to go first in each turn.
constexpr int kWidth = 640, kHeight = 360;

Vec3 PlaceOf(int index, int count) {
    // The smallest square grid that holds them all: 500 boxes need a side of 23, with 20 / 23 =
    // 0.87 between neighbours.
    const int side = int(std::ceil(std::sqrt(float(count))));
    return Vec3(index % side - side / 2, 0, index / side) * (20.f / float(side));
}

struct Scene {
    std::unique_ptr<Window> window = Window::OffScreen(kWidth, kHeight);
    std::vector<Ref<SceneObject>> objects;
    Camera* camera = nullptr;
    Ref<Mesh> cube = Mesh::Cube();
    Ref<Material> material = Make<Material>("StandardDoubleSide");

    explicit Scene(int count) {
        window->Resize(kWidth, kHeight);
        if (!Graphics::Start(*window)) std::exit(1);
        auto eye = SceneObject::Create("Eye");
        camera = eye->Add<Camera>();
        camera->isSmooth = false;
        camera->target = Make<RenderTexture>(kWidth, kHeight);  // always drawn in full, however slow the machine is
        eye->SetPosition({0, 8, -8});
        eye->SetRotation(FromEuler(35, 0, 0));
        for (int i = 0; i < count; i++) {
            objects.push_back(SceneObject::Create("Box"));
            objects[size_t(i)]->SetPosition(PlaceOf(i, count));
            // About half the distance between neighbours, so the boxes don't touch: 0.45 for 500
            // of them.
            objects[size_t(i)]->SetLocalScale(Vec3(10.f / std::sqrt(float(count))));
            objects[size_t(i)]->Add<MeshRenderer>(cube, material);
        }
        Frame::Run();
    }
    ~Scene() {
        // The objects go before the graphics that draw them. The window is a member, so it is
        // released only after this body.
        SceneObject::DestroyAll();
        Graphics::Stop();
    }
};

void Compare(benchmark::State& state) {
    Scene scene(int(state.range(0)));
    std::vector<MeshRenderer*> boxes;
    for (const auto& object : scene.objects) boxes.push_back(object->Get<MeshRenderer>());
    BareScene bare(boxes, *scene.camera, kWidth, kHeight);
    // Falls by 0.7 over a distance of 1, which is the camera's tilt of 35 degrees above.
    bare.Look({0, 8, -8}, {0, 8 - .7f, -7});
    float height = 0;
    TakeTurns(
        state,
        [&] {
            scene.objects[0]->SetPosition({0, height += .001f, 0});
            Frame::Run();
            // Waits until the queued drawing is done; otherwise part of it would fall into the
            // other side's turn.
            Gpu::Engine().flushAndWait();
        },
        [&] {
            bare.Move(0, {0, height, 0}), bare.Draw();
        });
}

BENCHMARK(Compare)->Arg(500)->Arg(5000)->Iterations(30)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace engine

BENCHMARK_MAIN();
