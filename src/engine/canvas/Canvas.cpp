/*
 * Keeps a list of the canvases alive, works out how many pixels an interface unit takes on each,
 * and hands their painted batches to the renderer. CanvasBatches::All() lays everything out first
 * and then asks each active canvas for its batches. A canvas repaints only after Redraw() or when
 * its pixels per unit have changed. The scale, the screen's canvas and the viewing camera are
 * shared by all functions here.
 */
#include "engine/canvas/Canvas.h"

#include <algorithm>

#include "engine/canvas/Layout.h"
#include "engine/canvas/Painter.h"
#include "engine/canvas/PixelAtlas.h"
#include "engine/scene/Camera.h"

namespace engine {

namespace {

float scale = 1;
WeakRef<Canvas> screen;
Camera* viewer = nullptr;

// Allocated once and never freed, so canvases destroyed while the program exits can still take
// themselves off the list.
std::vector<Canvas*>& All() {
    static auto* all = new std::vector<Canvas*>();
    return *all;
}

}  // namespace

Canvas& Canvas::Screen() {
    if (!screen) {
        Rectangle* area = Rectangle::Create("Canvas");
        screen = area->Owner().Add<Canvas>();
        // Needs `screen` to be set already: FollowScreen() returns at once without it.
        FollowScreen();
        for (const char* layer : {"BackgroundLayer", "ToolbarLayer", "PopupLayer"})
            Rectangle::Create(layer, &area->Owner())->Fill();
    }
    return *screen;
}

Rectangle& Canvas::Layer(std::string_view name) {
    for (Rectangle* layer : Screen().Area().Children())
        if (layer->Owner().Name() == name) return *layer;
    // Somebody destroyed or renamed it.
    Rectangle* layer = Rectangle::Create(std::string(name), &Screen().Owner());
    layer->Fill();
    return *layer;
}

Canvas* Canvas::CreateInWorld(std::string name, SceneObject* parent) {
    auto* canvas = Rectangle::Create(std::move(name), parent)->Owner().Add<Canvas>();
    canvas->isInWorld_ = true;
    return canvas;
}

void Canvas::Created() {
    // The base comes first because it finds the rectangle that Area() returns.
    CanvasPart::Created();
    Area().canvas_ = this;
    All().push_back(this);
    WatchMoves();
}

void Canvas::Destroyed() {
    Area().canvas_ = nullptr;
    std::erase(All(), this);
    CanvasPart::Destroyed();
}

float Canvas::Scale() { return scale; }

void Canvas::SetScale(float pixels) {
    if (pixels <= 0 || pixels == scale) return;
    scale = pixels;
    FollowScreen();
}

void Canvas::FollowScreen() {
    if (!screen) return;
    const Vec2 pixels = Camera::ScreenSize();
    Rectangle& area = screen->Area();
    if (area.Owner().LocalScale().x != scale) area.Owner().SetLocalScale({scale, scale, 1});
    area.SetAnchoredPosition(pixels / 2.f);
    // The object's scale undoes this division: 1920 by 1080 pixels at scale 2 give 960 by 540
    // units, which cover the whole window again.
    area.SetSizeDelta(pixels / scale);
}

// Remembers the previous camera, so scopes can nest as long as they end in reverse order.
Canvas::SeenBy::SeenBy(Camera& camera) : before_(std::exchange(viewer, &camera)) {}
Canvas::SeenBy::~SeenBy() { viewer = before_; }

Camera* Canvas::ViewCamera() {
    if (viewer) return viewer;
    if (Camera* main = Camera::Main()) return main;
    for (Camera* camera : Camera::All())
        if (camera->IsActive() && !camera->target) return camera;
    return nullptr;
}

std::vector<Canvas*> Canvas::Active() {
    std::vector<Canvas*> active;
    for (const bool isInWorld : {true, false})
        for (Canvas* canvas : All())
            if (canvas->isInWorld_ == isInWorld && canvas->IsActive()) active.push_back(canvas);
    return active;
}

float Canvas::PixelsPerUnit(const SceneObject& object) const {
    if (!isInWorld_) return scale;
    const Camera* camera = ViewCamera();
    if (!camera) return 1;
    // Never nearer than the near plane, so that an object at or behind the camera gives no zero or
    // negative divisor.
    const float distance = std::max(camera->nearClip, camera->WorldToScreen(object.Position()).z);
    const float visible = camera->isOrthographic ? 2 * camera->orthographicSize
                                                 : 2 * distance * std::tan(ToRadians(camera->fieldOfView) / 2);
    const float pixels = camera->PixelSize().y / visible * std::abs(object.WorldScale().x);
    // Steps of a quarter more, never too few: text is drawn anew only when the view changes much.
    return pixels > 0.001f && pixels < 1e6f ? std::pow(1.25f, std::ceil(std::log(pixels) / std::log(1.25f))) : 1;
}

const CanvasBatches& Canvas::Batches() {
    const float detail = isInWorld_ ? PixelsPerUnit(Owner()) : scale;
    // Stands before the early return, so that a repaint asked for here also reaches this canvas in
    // this call.
    if (PixelAtlas::MakeRoom())
        for (Canvas* canvas : All()) canvas->Redraw();
    if (!needsDrawing_ && detail == drawnAt_) return batches_;
    // Cleared before painting: a Redraw() that comes while the painter runs then counts for the
    // next call.
    needsDrawing_ = false, drawnAt_ = detail;
    batches_.vertices.clear(), batches_.indices.clear(), batches_.batches.clear();
    batches_.isInWorld = isInWorld_;
    static int versions = 0;  // never the same for two canvases
    batches_.version = ++versions;
    Painter(*this, batches_).Run();
    return batches_;
}

std::vector<const CanvasBatches*> CanvasBatches::All() {
    Layout::Now();
    std::vector<const CanvasBatches*> all;
    for (Canvas* canvas : Canvas::Active()) all.push_back(&canvas->Batches());
    return all;
}

}  // namespace engine
