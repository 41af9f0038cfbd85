/*
 * Puts the cameras' pictures, their rims and the canvases together into the window. Draw() calls
 * FitWindow() first, since Compose() places pictures by the size it sets; Compose() then rebuilds
 * a single entity with one part for each thing to draw, and Draw() renders it and reads it back if
 * asked. The cameras must have drawn before, as only their finished pictures are used here.
 */
#include "engine/render/GpuScreen.h"

#include <backend/PixelBufferDescriptor.h>
#include <filament/Camera.h>
#include <filament/Renderer.h>
#include <filament/TextureSampler.h>
#include <filament/Viewport.h>

#include "engine/render/Window.h"

namespace engine {

namespace {

using filament::IndexBuffer;
using filament::RenderableManager;
using filament::VertexAttribute;
using filament::VertexBuffer;

// Counts quads, not cameras: one with rims takes two. The vertex and index buffers are made for
// this many, so add() leaves out what goes beyond. Canvases bring their own buffers and don't
// count.
constexpr uint32_t kMostPictures = 16;

}  // namespace

GpuScreen::GpuScreen(Window& window) : window_(window) {
    filament::Engine& engine = Gpu::Engine();
    scene_ = engine.createScene();
    camera_ = engine.createCamera(eye_);
    view_ = engine.createView();
    view_->setScene(scene_.Get());
    view_->setCamera(camera_);
    // Without post-processing there is no tone mapping, so the pictures keep the colours they come
    // with.
    view_->setPostProcessingEnabled(false);
    view_->setShadowingEnabled(false);
    // Seen wherever neither a camera nor a canvas covers the window.
    Gpu::Renderer().setClearOptions({.clearColor = {0, 0, 0, 1}, .clear = true});

    using Type = VertexBuffer::AttributeType;
    constexpr uint8_t kStride = sizeof(CanvasVertex);
    corners_ = VertexBuffer::Builder()
                   .vertexCount(kMostPictures * 4)
                   .bufferCount(1)
                   .attribute(VertexAttribute::POSITION, 0, Type::FLOAT3, offsetof(CanvasVertex, position), kStride)
                   .attribute(VertexAttribute::UV0, 0, Type::FLOAT2, offsetof(CanvasVertex, uv), kStride)
                   .attribute(VertexAttribute::COLOR, 0, Type::UBYTE4, offsetof(CanvasVertex, color), kStride)
                   .normalized(VertexAttribute::COLOR)
                   .build(engine);
    std::vector<uint16_t> triangles;
    // The indices are the same for any quads, so they are uploaded once. The second quad gets 4,
    // 5, 6 and 4, 6, 7, which relies on add() going round the corners in order.
    for (uint16_t first = 0; first < kMostPictures * 4; first += 4)
        for (const int corner : {0, 1, 2, 0, 2, 3}) triangles.push_back(uint16_t(first + corner));
    triangles_ = IndexBuffer::Builder()
                     .indexCount(uint32_t(triangles.size()))
                     .bufferType(IndexBuffer::IndexType::USHORT)
                     .build(engine);
    triangles_->setBuffer(engine, Handed<IndexBuffer::BufferDescriptor>(std::move(triangles)));
}

void GpuScreen::FitWindow() {
    const int width = int(window_.PixelSize().x), height = int(window_.PixelSize().y);
    if (chain_ && width == width_ && height == height_) return;
    width_ = width, height_ = height;
    // Without an SDL window the chain has a fixed size of its own and is made anew for each size.
    // A real window's chain belongs to its native handle and is made once.
    if (!window_.Sdl()) chain_ = Gpu::Engine().createSwapChain(uint32_t(width), uint32_t(height));
    else if (!chain_) chain_ = Gpu::Engine().createSwapChain(window_.NativeHandle());
    view_->setViewport({0, 0, uint32_t(width), uint32_t(height)});
    // One unit is one pixel, with the origin at the lower left, so Compose() can place corners in
    // pixels.
    camera_->setProjection(filament::Camera::Projection::ORTHO, 0, width, 0, height, -1, 1);
}

void GpuScreen::Compose(const std::vector<Camera*>& cameras, const GpuCanvases& canvases) {
    std::vector<GpuCanvases::Drawn> drawn;
    std::vector<CanvasVertex> corners;
    // `area` in shares of the rectangle between `from` and `from + size`.
    const auto add = [&](Vec2 from, Vec2 size, const Rect& area, filament::MaterialInstance* material) {
        if (drawn.size() == kMostPictures) return;
        // With a size of 800 x 600 and an area of (0.25, 0, 0.5, 1), x runs from 200 to 600 past
        // `from`, and the texture coordinate from 0.25 to 0.75. So a smaller area shows the
        // matching part of the picture, not a shrunken whole.
        for (const Vec2 corner : {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)}) {
            const Vec2 share = Vec2(area.x, area.y) + corner * area.Size();
            // All bits set is opaque white, which leaves the picture's colour as it is.
            corners.push_back({Vec3(from + share * size, 0), share, ~0u});
        }
        // The count of parts serves as the number of the quad, which holds because canvases are
        // added only after all quads. The third quad starts at index 12.
        drawn.push_back({corners_.Get(), triangles_.Get(), drawn.size() * 6, 6, material});
    };
    // Two materials for each place in the list, made when first needed and kept, so that a change
    // between rough and fine makes no new one. Another camera may take the place, so their
    // parameters are set each time.
    if (pictures_.size() < cameras.size()) pictures_.resize(cameras.size()), roughPictures_.resize(cameras.size());
    for (size_t i = 0; i < cameras.size(); i++) {
        const auto& camera = Kept::Of<GpuCamera>(*cameras[i]);
        const Exposure& shown = camera.Shown();
        // A smooth camera with a single sample so far goes through the Smooth shader instead.
        const bool isRough = cameras[i]->isSmooth && shown.Samples() == 1;
        auto& material = (isRough ? roughPictures_ : pictures_)[i];
        if (!material) {
            material = isRough ? Shaders::NewInstance(Shader::Smooth) : Shaders::NewUnlit(Shader::UnlitTransparent);
            if (!isRough) material->setParameter("multiplied", 1.f);
        }
        filament::Texture* picture = shown.Picture();
        const Vec2 size = camera.Size();
        // The texture may be larger than what was drawn: 800 pixels in one 1024 wide give a share
        // of 0.78125.
        const Vec2 place = Vec2(shown.Width(), shown.Height()) / Vec2(picture->getWidth(), picture->getHeight());
        material->setParameter("picture", picture,
                               filament::TextureSampler(filament::TextureSampler::MagFilter::LINEAR));
        material->setParameter("place", filament::math::float4(place.x, place.y, 0, 0));
        const Vec2 from = glm::floor(Vec2(cameras[i]->viewport.x, cameras[i]->viewport.y) * Vec2(width_, height_));
        add(from, size, {0, 0, 1, 1}, material.Get());
        // Added right after its picture, so that the rims lie over it but under the next camera's.
        if (camera.Outlines().Rims()) add(from, size, camera.Outlines().Area(), camera.Outlines().Rims());
    }
    if (!corners.empty())
        corners_->setBufferAt(Gpu::Engine(), 0, Handed<VertexBuffer::BufferDescriptor>(std::move(corners)));
    // Last, so that the interface covers all pictures.
    for (const auto& each : canvases.OnScreen()) drawn.push_back(each);

    // Taken out before it is rebuilt. With nothing to draw it stays out, and the frame shows only
    // the clear colour.
    scene_->remove(everything_);
    if (drawn.empty()) return;
    RenderableManager::Builder builder(drawn.size());
    // Blended parts are drawn by their blend order, so the place in the list decides what covers
    // what.
    for (size_t i = 0; i < drawn.size(); i++)
        builder
            .geometry(i, RenderableManager::PrimitiveType::TRIANGLES, drawn[i].vertices, drawn[i].indices,
                      drawn[i].first, drawn[i].count)
            .material(i, drawn[i].material)
            .blendOrder(i, uint16_t(i));
    builder.culling(false).castShadows(false).receiveShadows(false).build(Gpu::Engine(), everything_);
    scene_->addEntity(everything_);
}

Ref<Texture> GpuScreen::Draw(const std::vector<Camera*>& cameras, const GpuCanvases& canvases, bool read) {
    FitWindow();
    Compose(cameras, canvases);
    // beginFrame() may turn a frame down when the driver lags behind. This frame must not be lost,
    // so the loop lets the engine catch up and asks again.
    filament::Renderer& renderer = Gpu::Renderer();
    while (!renderer.beginFrame(chain_.Get())) Gpu::Engine().flushAndWait();
    renderer.render(view_.Get());
    Ref<Texture> picture;
    if (read) {
        namespace backend = filament::backend;
        picture = Make<Texture>(width_, height_);
        auto& pixels = picture->MutablePixels();
        // Has to come between render() and endFrame(). It only asks for the pixels: they arrive
        // later, so `picture` must keep its buffer until flushAndWait() returns.
        renderer.readPixels(0, 0, uint32_t(width_), uint32_t(height_),
                            backend::PixelBufferDescriptor(pixels.data(), pixels.size(), backend::PixelDataFormat::RGBA,
                                                           backend::PixelDataType::UBYTE));
    }
    renderer.endFrame();
    if (read) {
        Gpu::Engine().flushAndWait();
        FlipRows(picture->MutablePixels(), width_, height_);
        // Blending leaves all sorts of alpha behind, but a window is opaque. From index 3, every
        // fourth byte is alpha.
        for (size_t i = 3; i < picture->Pixels().size(); i += 4) picture->MutablePixels()[i] = 255;
        picture->hasAlpha = false, picture->hasMipmaps = false;
    }
    return picture;
}

}  // namespace engine
