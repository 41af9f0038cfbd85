#pragma once

#include <vector>

#include "engine/canvas/Canvas.h"
#include "engine/canvas/PixelAtlas.h"
#include "engine/canvas/TextLayout.h"

namespace engine {

struct Corners;
struct Shadow;

// Turns a canvas into batches. Parts draw with it in interface units of their own space; what comes later covers what
// came before.
class Painter {
public:
    Painter(const Canvas& canvas, CanvasBatches& batches) : canvas_(canvas), out_(batches) {}
    void Run();

    void Fill(const Rect& area, const Corners& corners, Color color);
    void Outline(const Rect& area, const Corners& corners, float width, Color color);
    void Shade(const Rect& area, const Corners& corners, const Shadow& shadow);
    // `uv`: the part of the texture, in shares of it.
    void Picture(const Ref<Texture>& texture, const Rect& area, const Rect& uv, const Corners& corners, Color color);
    // The piece of a picture between 12 o'clock and `share` of a whole turn, clockwise.
    void Pie(const Ref<Texture>& texture, const Rect& area, const Rect& uv, float share, Color color);
    void Icon(uint32_t glyph, const Rect& area, Color color);
    // `corner`: where the layout's upper left corner stands.
    void Text(const TextLayout& text, Vec2 corner, Color color);

private:
    struct Point {
        Vec2 position, uv;
        float alpha = 1;
    };
    struct Polygon {
        std::array<Point, 48> points;
        int count = 0;
        // Keeps what lies on the side to which `normal` points.
        Polygon Cut(Vec2 normal, float offset) const;
        Rect Bounds() const;
    };
    // How a space lies in the picture: pixels from its lower left.
    struct Space {
        Vec2 x{1, 0}, y{0, 1}, origin{0};
        Vec2 operator()(Vec2 point) const { return origin + x * point.x + y * point.y; }
        bool IsStraight() const { return x.y == 0 && y.x == 0 && x.x > 0 && y.y > 0; }
    };
    struct Clip {
        Rect area;
        float radius = 0;
    };

    void Walk(Rectangle& area);
    void Enter(const SceneObject& object);
    // The rectangle in pixels, on whole ones where it stands straight on the screen; Quad() takes it from there.
    Rect Place(const Rect& area);
    void Quad(const Rect& pixels, const Ref<Texture>& texture, const Rect& uv, Color color);
    // Draws a region with `cell` pixels at each side as they are, and its middle stretched.
    void Sliced(const Rect& pixels, const PixelAtlas::Region& region, int cell, float stretch, Color color);
    void Glyph(uint16_t font, uint32_t glyph, float size, Vec2 origin, Color color);
    void Draw(const Polygon& polygon, const Ref<Texture>& texture, Color color, size_t clip = 0);
    void DrawRound(const Polygon& polygon, const Ref<Texture>& texture, Color color, size_t clip);
    void Emit(const Polygon& polygon, const Ref<Texture>& texture, Color color);

    const Canvas& canvas_;
    CanvasBatches& out_;
    Space space_;      // of the element that is drawn now
    Space quads_;      // of what Place() returned
    float scale_ = 1;  // pixels for one unit of its space
    float fine_ = 1;   // pixels for one unit at which glyphs are drawn exactly
    float alpha_ = 1;
    int layer_ = 0;
    // In the world, the plane on which the picture lies.
    Mat4 plane_{1}, toPlane_{1};
    bool hasPlane_ = false;
    std::vector<Clip> clips_;
    Rect visible_;
};

}  // namespace engine
