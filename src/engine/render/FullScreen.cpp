/*
 * Fills a render target with one oversized triangle drawn by a given material, and makes textures
 * that can be drawn into. The buffers, scene and view are shared by all such draws: the first use
 * makes them, and they stay until ForgetAll(). Draw() puts the triangle into that scene, renders
 * it at once and takes it apart again.
 */
#include "engine/render/FullScreen.h"

#include <filament/Camera.h>
#include <filament/IndexBuffer.h>
#include <filament/RenderableManager.h>
#include <filament/Renderer.h>
#include <filament/Scene.h>
#include <filament/VertexBuffer.h>
#include <filament/View.h>
#include <filament/Viewport.h>

#include <memory>

namespace engine {

namespace {

using filament::IndexBuffer;
using filament::RenderableManager;
using filament::Texture;
using filament::VertexAttribute;
using filament::VertexBuffer;

struct Parts {
    Own<VertexBuffer> vertices;
    Own<IndexBuffer> indices;
    OwnEntity triangle, eye;
    Own<filament::Scene> scene;
    Own<filament::View> view;

    Parts() {
        filament::Engine& engine = Gpu::Engine();
        vertices = VertexBuffer::Builder()
                       .vertexCount(3)
                       .bufferCount(1)
                       .attribute(VertexAttribute::POSITION, 0, VertexBuffer::AttributeType::FLOAT4)
                       .build(engine);
        // In clip space the triangle reaches from -1 to 3 on both axes. Its long side passes
        // through (1, 1), so the square from -1 to 1 is covered without a seam.
        vertices->setBufferAt(
            engine, 0,
            Handed<VertexBuffer::BufferDescriptor>(std::vector<Vec4>{{-1, -1, 1, 1}, {3, -1, 1, 1}, {-1, 3, 1, 1}}));
        indices = IndexBuffer::Builder().indexCount(3).bufferType(IndexBuffer::IndexType::USHORT).build(engine);
        indices->setBuffer(engine, Handed<IndexBuffer::BufferDescriptor>(std::vector<uint16_t>{0, 1, 2}));
        scene = engine.createScene();
        view = engine.createView();
        view->setScene(scene.Get());
        view->setCamera(engine.createCamera(eye));
        // Otherwise tone mapping and the like would change the colours that the material writes.
        view->setPostProcessingEnabled(false);
        view->setShadowingEnabled(false);
    }
};

std::unique_ptr<Parts> parts;

// Needs a running engine, for the first call makes everything.
Parts& Ready() {
    if (!parts) parts = std::make_unique<Parts>();
    return *parts;
}

}  // namespace

void FullScreen::Build(const OwnEntity& entity, filament::MaterialInstance* material) {
    // There is no bounding box, which the library accepts only with culling and shadows off. All
    // eight layer bits are set, so the triangle doesn't depend on which layers a view shows.
    RenderableManager::Builder(1)
        .geometry(0, RenderableManager::PrimitiveType::TRIANGLES, Ready().vertices.Get(), Ready().indices.Get())
        .material(0, material)
        .culling(false)
        .castShadows(false)
        .receiveShadows(false)
        .priority(0)
        .layerMask(0xff, 0xff)
        .build(Gpu::Engine(), entity);
}

void FullScreen::Draw(filament::MaterialInstance* material, filament::RenderTarget* target, int width, int height) {
    Parts& ready = Ready();
    Build(ready.triangle, material);
    ready.scene->addEntity(ready.triangle);
    ready.view->setRenderTarget(target);
    ready.view->setViewport({0, 0, uint32_t(width), uint32_t(height)});
    // This kind of rendering must happen outside the renderer's beginFrame() and endFrame().
    Gpu::Renderer().renderStandaloneView(ready.view.Get());
    // The component refers to the material. Once it is gone, the caller may free the material, and
    // the next Draw() can build on the same entity.
    Gpu::Engine().getRenderableManager().destroy(ready.triangle);
}

void FullScreen::ForgetAll() { parts.reset(); }

TargetTexture::TargetTexture(int width, int height, Texture::InternalFormat format, bool hasDepth) {
    const auto make = [&](Texture::InternalFormat kind, Texture::Usage usage) {
        return Texture::Builder()
            .width(uint32_t(width))
            .height(uint32_t(height))
            .levels(1)
            .format(kind)
            .usage(usage)
            .build(Gpu::Engine());
    };
    picture_ = make(format, Texture::Usage::COLOR_ATTACHMENT | Texture::Usage::SAMPLEABLE);
    filament::RenderTarget::Builder builder;
    builder.texture(filament::RenderTarget::COLOR, picture_.Get());
    if (hasDepth) {
        // Without SAMPLEABLE, depth serves only while drawing; no shader can read it later.
        depth_ = make(Texture::InternalFormat::DEPTH24, Texture::Usage::DEPTH_ATTACHMENT);
        builder.texture(filament::RenderTarget::DEPTH, depth_.Get());
    }
    target_ = builder.build(Gpu::Engine());
}

}  // namespace engine
