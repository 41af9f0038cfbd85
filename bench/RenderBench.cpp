// A frame in which one of many objects moved, beside the graphics library alone doing the same.
#include <benchmark/benchmark.h>
#include <filament/Camera.h>
#include <filament/IndirectLight.h>
#include <filament/LightManager.h>
#include <filament/RenderableManager.h>
#include <filament/Renderer.h>
#include <filament/Scene.h>
#include <filament/TransformManager.h>
#include <filament/View.h>
#include <filament/Viewport.h>

#include "engine/base/Frame.h"
#include "engine/render/GpuMaterial.h"
#include "engine/render/GpuMesh.h"
#include "engine/render/Graphics.h"
#include "engine/render/Window.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Renderers.h"
#include "engine/render/FullScreen.h"

namespace engine {
namespace {

constexpr int kWidth = 640, kHeight = 360;

Vec3 PlaceOf(int index, int count) {
    const int side = int(std::ceil(std::sqrt(float(count))));
    return Vec3(index % side - side / 2, 0, index / side) * (20.f / float(side));
}

struct Scene {
    std::unique_ptr<Window> window = Window::OffScreen(kWidth, kHeight);
    std::vector<Ref<SceneObject>> objects;
    Ref<Mesh> cube = Mesh::Cube();
    Ref<Material> material = Make<Material>("StandardDoubleSide");

    explicit Scene(int count) {
        window->Resize(kWidth, kHeight);
        if (!Graphics::Start(*window)) std::exit(1);
        auto eye = SceneObject::Create("Eye");
        auto* camera = eye->Add<Camera>();
        camera->isSmooth = false;
        camera->target = Make<RenderTexture>(kWidth, kHeight);  // always drawn in full, however slow the machine is
        eye->SetPosition({0, 8, -8});
        eye->SetRotation(FromEuler(35, 0, 0));
        for (int i = 0; i < count; i++) {
            objects.push_back(SceneObject::Create("Box"));
            objects[size_t(i)]->SetPosition(PlaceOf(i, count));
            objects[size_t(i)]->SetLocalScale(Vec3(10.f / std::sqrt(float(count))));
            objects[size_t(i)]->Add<MeshRenderer>(cube, material);
        }
        Frame::Run();
    }
    ~Scene() {
        SceneObject::DestroyAll();
        Graphics::Stop();
    }
};

void Ours(benchmark::State& state) {
    Scene scene(int(state.range(0)));
    float height = 0;
    for (auto _ : state) {
        scene.objects[0]->SetPosition({0, height += .001f, 0});
        Frame::Run();
        Gpu::Engine().flushAndWait();
    }
}

// The same boxes once more, by hand: one view into the window, no second scene, no mirror.
void Bare(benchmark::State& state) {
    Scene ours(int(state.range(0)));
    filament::Engine& engine = Gpu::Engine();
    const size_t count = ours.objects.size();
    auto& mesh = Kept::Of<GpuMesh>(*ours.cube);
    auto& material = Kept::Of<GpuMaterial>(*ours.material);
    auto* scene = engine.createScene();
    auto* chain = engine.createSwapChain(uint32_t(kWidth), uint32_t(kHeight));
    auto& transforms = engine.getTransformManager();
    std::vector<std::unique_ptr<OwnEntity>> entities;
    for (size_t i = 0; i <= count; i++) entities.push_back(std::make_unique<OwnEntity>());
    for (size_t i = 0; i < count; i++) {
        filament::RenderableManager::Builder(1)
            .geometry(0, filament::RenderableManager::PrimitiveType::TRIANGLES, mesh.Vertices(), mesh.Indices())
            .material(0, material.Instance())
            .boundingBox(mesh.Bounds())
            .castShadows(true)
            .build(engine, *entities[i]);
        transforms.setTransform(transforms.getInstance(*entities[i]), Across(ours.objects[i]->WorldMatrix()));
        scene->addEntity(*entities[i]);
    }
    filament::LightManager::Builder(filament::LightManager::Type::DIRECTIONAL)
        .direction({.7f, -.6f, -.3f})
        .intensity(2)
        .castShadows(true)
        .shadowOptions({.mapSize = 2048})
        .build(engine, *entities[count]);
    scene->addEntity(*entities[count]);
    {
        OwnEntity eye;
        auto* camera = engine.createCamera(eye);
        camera->setExposure(1);
        camera->setProjection(60, double(kWidth) / kHeight, .1, 1000);
        camera->lookAt({0, 8, 8}, {0, 8 - .7f, 8 - 1});
        auto* view = engine.createView();
        view->setScene(scene);
        view->setCamera(camera);
        view->setViewport({0, 0, kWidth, kHeight});
        view->setPostProcessingEnabled(false);
        float height = 0;
        for (auto _ : state) {
            transforms.setTransform(transforms.getInstance(*entities[0]), filament::math::mat4f::translation(filament::math::float3{0, height += .001f, 0}));
            while (!Gpu::Renderer().beginFrame(chain)) {
            }
            Gpu::Renderer().render(view);
            Gpu::Renderer().endFrame();
            engine.flushAndWait();
        }
        engine.destroy(view);
    }
    entities.clear();
    engine.destroy(scene);
    engine.destroy(chain);
}

// The processor's time, for the drawing itself runs on it too where there is no graphics card.
BENCHMARK(Bare)->Arg(500)->Arg(5000)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
BENCHMARK(Ours)->Arg(500)->Arg(5000)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();

}  // namespace
}  // namespace engine

BENCHMARK_MAIN();
