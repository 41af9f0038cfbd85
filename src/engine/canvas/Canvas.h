#pragma once

#include "engine/canvas/CanvasPart.h"
#include "engine/render/CanvasBatches.h"

namespace engine {

class Camera;

// What rectangles are drawn on. There is one on the screen, and any number that stand in the world.
//
// On the screen's canvas a world unit is a pixel from the window's bottom left. It holds three layers, drawn in this
// order: "BackgroundLayer", "ToolbarLayer", "PopupLayer". A canvas in the world is drawn by every camera whose mask holds
// the layers of its elements, at whatever scale and turn its object has.
class Canvas : public CanvasPart {
public:
    // The object "Canvas", made with its layers on the first call.
    static Canvas& Screen();
    static Rectangle& BackgroundLayer() { return Layer("BackgroundLayer"); }
    static Rectangle& ToolbarLayer() { return Layer("ToolbarLayer"); }
    static Rectangle& PopupLayer() { return Layer("PopupLayer"); }
    static Canvas* CreateInWorld(std::string name, SceneObject* parent = nullptr);

    // Pixels for one interface unit on the screen's canvas.
    static float Scale();
    static void SetScale(float pixels);

    bool IsInWorld() const { return isInWorld_; }

    Canvas() : CanvasPart(0) {}
    void Created() override;
    void Destroyed() override;
    void Moved() override { Redraw(); }

    // ---- For parts and the renderer ----
    // The camera through which people see and touch canvases in the world.
    static Camera* ViewCamera();
    // While one lives, another camera takes that part: what it draws is as fine as its picture.
    class SeenBy {
    public:
        explicit SeenBy(Camera& camera);
        ~SeenBy();

    private:
        Camera* before_;
    };
    // Those that are active, in drawing order.
    static std::vector<Canvas*> Active();
    // Gives the screen's canvas the window's size.
    static void FollowScreen();
    // Pixels for one interface unit of something that stands there. In the world it follows the view, in steps.
    float PixelsPerUnit(const SceneObject& object) const;
    void Redraw() { needsDrawing_ = true; }
    const CanvasBatches& Batches();

private:
    static Rectangle& Layer(std::string_view name);

    bool isInWorld_ = false, needsDrawing_ = true;
    float drawnAt_ = 0;
    CanvasBatches batches_;
};

}  // namespace engine
