/*
 * Starts and stops the graphics engine with its renderer, places entities, and frees what was put
 * aside for later. Start() has to succeed before the rest is used. Stop() empties the rubbish
 * first, because its entries are destroyed through the engine.
 */
#include "engine/render/Gpu.h"

#include <fcntl.h>
#include <unistd.h>

#include <cstdio>

#include <filament/Renderer.h>
#include <filament/TransformManager.h>
#include <utils/EntityManager.h>

#include "engine/base/Log.h"
#include "engine/render/Window.h"

namespace engine {

namespace {

// The library greets on the standard output, and can't be told not to. Its errors go another way.
filament::Engine* CreateQuietly() {
    // What was printed before must leave the buffer now, or it would vanish with the greeting.
    std::fflush(stdout);
    const int output = dup(STDOUT_FILENO), nowhere = open("/dev/null", O_WRONLY | O_CLOEXEC);
    dup2(nowhere, STDOUT_FILENO);
    auto* engine = filament::Engine::create(filament::Engine::Backend::OPENGL);
    // The greeting may still be buffered; it has to go before the real output returns.
    std::fflush(stdout);
    dup2(output, STDOUT_FILENO);
    close(output), close(nowhere);
    return engine;
}

}  // namespace

bool Gpu::Start() {
    if (!Window::HasDisplay()) {
        Log::Error("No pictures: there is no display");
        return false;
    }
    engine_ = CreateQuietly();
    if (!engine_) {
        Log::Error("No pictures: the graphics library can't start");
        return false;
    }
    renderer_ = engine_->createRenderer();
    return true;
}

void Gpu::Stop() {
    if (!engine_) return;
    EmptyRubbish();
    engine_->destroy(std::exchange(renderer_, nullptr));
    filament::Engine::destroy(&engine_);
}

void Gpu::Place(utils::Entity entity, const Mat4& place) {
    auto& transforms = engine_->getTransformManager();
    if (!transforms.hasComponent(entity)) transforms.create(entity);
    transforms.setTransform(transforms.getInstance(entity), Across(place));
}

void Gpu::EmptyRubbish() {
    // The list is taken out first, so whatever is added meanwhile waits for the next round and
    // can't upset the loop.
    for (const Rubbish& each : std::exchange(rubbish_, {})) each.destroy(each.what);
}

OwnEntity::OwnEntity() : entity_(utils::EntityManager::get().create()) {}

OwnEntity::~OwnEntity() {
    // This removes the components only; the entity's number is given back separately.
    Gpu::Engine().destroy(entity_);
    utils::EntityManager::get().destroy(entity_);
}

}  // namespace engine
