/*
 * Turns the tree of rectangles of a canvas into vertices, indices and batches. Walk() goes down
 * the tree: Enter() finds how an element lies in the picture, its parts paint through the drawing
 * methods, then its clips narrow `visible_` and `clips_` for the children, and at the end the
 * former state is put back. A drawing method sets `quads_`, through Place() or by hand, and makes
 * polygons. These pass through Draw(), which cuts them to `visible_`, DrawRound(), which cuts them
 * to one round clip after another, and Emit(), which appends them. Since `quads_` is shared,
 * Quad() has to follow the Place() it belongs to.
 */
#include "engine/canvas/Painter.h"

#include <algorithm>
#include <cmath>

#include "engine/canvas/Fonts.h"
#include "engine/canvas/Image.h"
#include "engine/scene/Camera.h"

namespace engine {

namespace {

// Stands for "no limit". Walk() and Draw() compare `visible_` with exactly this value to skip the
// cutting, so a limit that is lifted must be set to it and not to some other huge rectangle.
constexpr Rect kEverywhere{-1e9f, -1e9f, 2e9f, 2e9f};

bool IsWithin(const Rect& inner, const Rect& outer) {
    return inner.x >= outer.x && inner.y >= outer.y && inner.Right() <= outer.Right() && inner.Top() <= outer.Top();
}

// Rectangles that don't meet give a width or height of 0, not a negative one; Walk() then leaves
// out the children.
Rect Common(const Rect& a, const Rect& b) {
    const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::max(0.f, std::min(a.Right(), b.Right()) - x), std::max(0.f, std::min(a.Top(), b.Top()) - y)};
}

// On whole pixels. Thin lines keep one thickness wherever they stand; all else keeps its edges, so that neighbours
// meet.
void Snap(float& from, float& size) {
    // At 10.3 with size 1.2, the thickness is 1 and the line starts at round(10.4) = 10. At 10.4
    // with size 5.3, the edges 10.4 and 15.7 go to 10 and 16, so the size is 6, and a neighbour
    // that starts at 15.7 goes to 16 as well.
    if (size < 2.5f) {
        const float thickness = std::max(1.f, std::round(size));
        from = std::round(from + (size - thickness) / 2), size = thickness;
    } else {
        const float end = std::round(from + size);
        from = std::round(from), size = end - from;
    }
}

// Red is in the lowest byte and alpha in the highest. Values outside of 0 to 1 are clamped first,
// as they would spill into the next byte.
uint32_t Packed(Color color) {
    const auto byte = [](float value) { return uint32_t(std::lround(std::clamp(value, 0.f, 1.f) * 255)); };
    return byte(color.r) | byte(color.g) << 8 | byte(color.b) << 16 | byte(color.a) << 24;
}

// Takes texels counted from the region's lower left and returns shares of the whole texture. With
// equal edges the result has no extent, so one point of the texture colours the whole quad.
Rect UvOf(const PixelAtlas::Region& region, float left, float bottom, float right, float top) {
    const float width = float(region.texture->Width()), height = float(region.texture->Height());
    return {(float(region.x) + left) / width, (float(region.y) + bottom) / height, (right - left) / width,
            (top - bottom) / height};
}

}  // namespace

// ---- Walking over the elements ---------------------------------------------------------------------------------

void Painter::Run() {
    visible_ = canvas_.IsInWorld() ? kEverywhere : Rect{0, 0, Camera::ScreenSize().x, Camera::ScreenSize().y};
    Walk(canvas_.Area());
}

// On the screen the world matrix is used as it is. In the world, positions are taken relative to a
// plane, so that the same flat drawing code serves both; Emit() brings them back.
void Painter::Enter(const SceneObject& object) {
    Mat4 matrix = object.WorldMatrix();
    fine_ = canvas_.IsInWorld() ? fine_ : Canvas::Scale();
    if (canvas_.IsInWorld()) {
        Mat4 placed = toPlane_ * matrix;
        // The first element lays the plane. A later one gets its own if its x or y axis leans out
        // of the current plane or if it stands before or behind it.
        if (!hasPlane_ || std::abs(placed[0].z) + std::abs(placed[1].z) > 1e-4f || std::abs(placed[3].z) > 1e-4f) {
            fine_ = canvas_.PixelsPerUnit(object);
            // One unit of the plane is one pixel: at 100 pixels per unit the plane is scaled by
            // 1/100, so `placed` scales by 100 and `scale_` equals `fine_`. Glyph() then draws
            // exactly.
            plane_ = matrix * Placement(Vec3(0), kNoTurn, Vec3(1 / fine_));
            toPlane_ = glm::inverse(plane_);
            // The limits so far are in the old plane's coordinates and mean nothing in the new
            // one. Walk() brings them back for the siblings.
            hasPlane_ = true, visible_ = kEverywhere, clips_.clear();
            placed = toPlane_ * matrix;
        }
        matrix = placed;
    }
    space_ = {Vec2(matrix[0]), Vec2(matrix[1]), Vec2(matrix[3])};
    // The root of the area's growth, so one number serves both axes: stretched by 2 and by 8, it
    // is 4. Mirroring makes the product negative, hence the absolute value.
    scale_ = std::sqrt(std::abs(space_.x.x * space_.y.y - space_.x.y * space_.y.x));
}

void Painter::Walk(Rectangle& area) {
    const SceneObject& object = area.Owner();
    const Vec3 size = object.LocalScale();
    if (size.x == 0 || size.y == 0 || size.z == 0) return;  // a way to hide things
    // What children inherit is copied here and put back at the end. `layer_` isn't among it, since
    // it is set anew before an element's parts paint and no part paints after the children.
    const auto before = std::tuple(space_, scale_, fine_, alpha_, visible_, plane_, toPlane_, hasPlane_);
    const auto clips = clips_;
    Enter(object);
    layer_ = object.Layer();
    // All fading parts count before the first one paints, so their order doesn't matter. Opacities
    // multiply down the tree: .5 within .5 gives .25.
    for (const CanvasPart* part : area.Parts())
        if (part->Has(CanvasPart::Fades)) alpha_ *= part->Opacity();
    if (alpha_ > 0.002f) {
        for (const CanvasPart* part : area.Parts())
            if (part->Has(CanvasPart::Paints)) part->Paint(*this);
        // The element's own parts have painted by now, so its clips cut what its children draw and
        // not the element itself.
        for (const CanvasPart* part : area.Parts())
            if (part->Has(CanvasPart::Clips)) {
                const Rect pixels = Place(area.LocalRect());
                // Clips are kept in the coordinates that `quads_` leads to, the ones in which
                // Draw() gets its polygons. In a mirrored element the two corners change sides,
                // which the minimum and the absolute value even out.
                const Vec2 low = quads_({pixels.x, pixels.y}), high = quads_({pixels.Right(), pixels.Top()});
                const Rect clip{std::min(low.x, high.x), std::min(low.y, high.y), std::abs(high.x - low.x),
                                std::abs(high.y - low.y)};
                visible_ = Common(visible_, clip);
                const float radius =
                    std::round(std::min(part->ClipRadius() * scale_, std::min(clip.width, clip.height) / 2));
                // The whole rectangle is kept, not its common part with `visible_`, so that the
                // round corners stay where the element has them. Below one pixel the straight cut
                // is enough.
                if (radius >= 1) clips_.push_back({clip, radius});
            }
        // What can be seen, as a rectangle of the element's space.
        Rect seen = kEverywhere;
        const float turn = space_.x.x * space_.y.y - space_.x.y * space_.y.x;
        if (visible_ != kEverywhere && turn != 0) {
            // The box around all four corners. In a turned element it is larger than what is
            // visible, so some children may be walked in vain, but none in sight is left out.
            Vec2 min(1e9f), max(-1e9f);
            for (const Vec2 corner : {Vec2(visible_.x, visible_.y), Vec2(visible_.Right(), visible_.y),
                                      Vec2(visible_.x, visible_.Top()), Vec2(visible_.Right(), visible_.Top())}) {
                const Vec2 from = corner - space_.origin;
                // The inverse of `space_`. With axes (2, 0) and (0, 2) and the origin at (100,
                // 50), `turn` is 4, and the corner (300, 150) becomes (200 * 2 / 4, 100 * 2 / 4) =
                // (100, 50).
                const Vec2 point((from.x * space_.y.y - from.y * space_.y.x) / turn,
                                 (from.y * space_.x.x - from.x * space_.x.y) / turn);
                min = glm::min(min, point), max = glm::max(max, point);
            }
            seen = {min.x, min.y, max.x - min.x, max.y - min.y};
        }
        if (visible_.width > 0 && visible_.height > 0)
            area.ForEachChildIn(seen, [this](Rectangle& child) { Walk(child); });
    }
    std::tie(space_, scale_, fine_, alpha_, visible_, plane_, toPlane_, hasPlane_) = before;
    clips_ = clips;
}

// ---- What parts draw -------------------------------------------------------------------------------------------

Rect Painter::Place(const Rect& area) {
    // Turned, mirrored or in the world, the rectangle is only scaled to pixels, and `quads_` turns
    // and moves it later with axes freed of that scale. Otherwise the result is final, and
    // `quads_` has to be reset, since an earlier call may have left a turn in it.
    if (canvas_.IsInWorld() || !space_.IsStraight()) {
        quads_ = {space_.x / scale_, space_.y / scale_, space_.origin};
        return {area.x * scale_, area.y * scale_, area.width * scale_, area.height * scale_};
    }
    quads_ = {};
    const Vec2 low = space_({area.x, area.y}), high = space_({area.Right(), area.Top()});
    Rect pixels{low.x, low.y, high.x - low.x, high.y - low.y};
    Snap(pixels.x, pixels.width);
    Snap(pixels.y, pixels.height);
    return pixels;
}

// The corners go around the rectangle. Cut() and Emit() rely on this order: one takes neighbours
// in the array for an edge, the other makes a fan of triangles.
void Painter::Quad(const Rect& pixels, const Ref<Texture>& texture, const Rect& uv, Color color) {
    if (pixels.width <= 0 || pixels.height <= 0 || !texture || color.a <= 0) return;
    Polygon polygon;
    polygon.count = 4;
    polygon.points[0] = {quads_({pixels.x, pixels.y}), {uv.x, uv.y}};
    polygon.points[1] = {quads_({pixels.x, pixels.Top()}), {uv.x, uv.Top()}};
    polygon.points[2] = {quads_({pixels.Right(), pixels.Top()}), {uv.Right(), uv.Top()}};
    polygon.points[3] = {quads_({pixels.Right(), pixels.y}), {uv.Right(), uv.y}};
    Draw(polygon, texture, color);
}

void Painter::Sliced(const Rect& pixels, const PixelAtlas::Region& region, int cell, float stretch, Color color) {
    if (!region.texture) return;
    // Two outer parts as wide as their cell, or as half of the rectangle, and one texel stretched between them.
    struct Cuts {
        float at[4], texel[4];
    };
    // For a radius of 8, the cell is 8 and the region 17 texels wide. At 100 with size 50 this
    // gives the places 100, 108, 142, 150 and the texels 0, 8, 9, 17.
    const auto cuts = [&](float from, float size, float texels) {
        const float side = float(cell) * stretch;
        // Unstretched, the seam has to lie on a whole pixel or the texels would blur: a size of 11
        // with a cell of 6 is parted into 5 and 6. Nothing is left between them then, and Quad()
        // drops the empty middle.
        const float first = std::min(side, stretch == 1 ? std::floor(size / 2) : size / 2),
                    last = std::min(side, size - first);
        return Cuts{{from, from + first, from + size - last, from + size},
                    {0, first / stretch, texels - last / stretch, texels}};
    };
    const Cuts x = cuts(pixels.x, pixels.width, float(region.width)),
               y = cuts(pixels.y, pixels.height, float(region.height));
    // The centre of the one texel between the two cells. Both edges of a middle piece read there,
    // so no neighbouring texel mixes in, however far it is stretched.
    const float middle = float(cell) + .5f;
    for (int row = 0; row < 3; row++)
        for (int column = 0; column < 3; column++) {
            const Rect uv = UvOf(region, column == 1 ? middle : x.texel[column], row == 1 ? middle : y.texel[row],
                                 column == 1 ? middle : x.texel[column + 1], row == 1 ? middle : y.texel[row + 1]);
            Quad({x.at[column], y.at[row], x.at[column + 1] - x.at[column], y.at[row + 1] - y.at[row]}, region.texture,
                 uv, color);
        }
}

// The radius is limited to half of the shorter side, so a very large one gives a round end. A
// corner below half a pixel isn't worth a shape of its own: a single quad takes the centre of the
// white region.
void Painter::Fill(const Rect& area, const Corners& corners, Color color) {
    const Rect pixels = Place(area);
    const float radius = std::min(corners.radius * scale_, std::min(pixels.width, pixels.height) / 2);
    if (radius < 0.5f) {
        const auto& white = PixelAtlas::White();
        return Quad(pixels, white.texture, UvOf(white, 1.5f, 1.5f, 1.5f, 1.5f), color);
    }
    // The order of the corners is the one by which DistanceToEdge() counts them: left before
    // right, bottom before top.
    const PixelAtlas::Shape shape{
        radius, 0, 0, {corners.bottomLeft, corners.bottomRight, corners.topLeft, corners.topRight}};
    Sliced(pixels, PixelAtlas::Of(shape), shape.Cell(), 1, color);
}

void Painter::Outline(const Rect& area, const Corners& corners, float width, Color color) {
    const Rect pixels = Place(area);
    const float radius = std::min(corners.radius * scale_, std::min(pixels.width, pixels.height) / 2);
    // At least one pixel thick, or a thin outline would fade when the canvas is small. The line
    // grows inwards from the edge of `area`.
    const PixelAtlas::Shape shape{radius,
                                  std::max(1.f, width * scale_),
                                  0,
                                  {corners.bottomLeft, corners.bottomRight, corners.topLeft, corners.topRight}};
    Sliced(pixels, PixelAtlas::Of(shape), shape.Cell(), 1, color);
}

// The blur is twice the sigma. With 24 at scale 1, sigma is 12 and `stretch` 3, so the shape is
// drawn with a sigma of 4 and a margin of 12 texels, which cover 36 pixels: three sigmas again.
void Painter::Shade(const Rect& area, const Corners& corners, const Shadow& shadow) {
    const float sigma = shadow.blur * scale_ / 2;
    const Rect moved{area.x + shadow.offset.x, area.y + shadow.offset.y, area.width, area.height};
    if (sigma < 0.25f) return Fill(moved, corners, shadow.color);
    // Soft shapes need few pixels.
    const float stretch = std::max(1.f, sigma / 4);
    Rect pixels = Place(moved);
    const float radius = std::min(corners.radius * scale_, std::min(pixels.width, pixels.height) / 2);
    const PixelAtlas::Shape shape{radius / stretch,
                                  0,
                                  sigma / stretch,
                                  {corners.bottomLeft, corners.bottomRight, corners.topLeft, corners.topRight}};
    const float margin = float(shape.Margin()) * stretch;
    pixels = {pixels.x - margin, pixels.y - margin, pixels.width + 2 * margin, pixels.height + 2 * margin};
    // With exactly 1, Sliced() would round the halves of a small shadow to whole pixels; slightly
    // more keeps both halves equal.
    Sliced(pixels, PixelAtlas::Of(shape), shape.Cell(), stretch == 1 ? 1.0001f : stretch, shadow.color);
}

void Painter::Picture(const Ref<Texture>& texture, const Rect& area, const Rect& uv, const Corners& corners,
                      Color color) {
    const Rect pixels = Place(area);
    const float radius = std::round(std::min(corners.radius * scale_, std::min(pixels.width, pixels.height) / 2));
    if (radius < 1) return Quad(pixels, texture, uv, color);
    // Corners that stay square lie outside of what is drawn.
    const Vec2 low = quads_({pixels.x, pixels.y}), high = quads_({pixels.Right(), pixels.Top()});
    // A side moves out by the radius if both of its corners are square. With radius 8 and a square
    // bottom, the clip starts 8 pixels lower, and its lower arcs end where the picture begins.
    Rect round{low.x, low.y, high.x - low.x, high.y - low.y};
    if (!corners.bottomLeft && !corners.bottomRight) round.y -= radius, round.height += radius;
    if (!corners.topLeft && !corners.topRight) round.height += radius;
    if (!corners.bottomLeft && !corners.topLeft) round.x -= radius, round.width += radius;
    if (!corners.bottomRight && !corners.topRight) round.width += radius;
    // Quad() cuts and emits at once, so the clip can go right after it and touches nothing else.
    clips_.push_back({round, radius});
    Quad(pixels, texture, uv, color);
    clips_.pop_back();
}

void Painter::Pie(const Ref<Texture>& texture, const Rect& area, const Rect& uv, float share, Color color) {
    if (!texture || share <= 0) return;
    const Rect pixels = Place(area);
    Polygon whole;
    whole.count = 4;
    whole.points[0] = {{pixels.x, pixels.y}, {uv.x, uv.y}};
    whole.points[1] = {{pixels.x, pixels.Top()}, {uv.x, uv.Top()}};
    whole.points[2] = {{pixels.Right(), pixels.Top()}, {uv.Right(), uv.Top()}};
    whole.points[3] = {{pixels.Right(), pixels.y}, {uv.Right(), uv.y}};
    const Vec2 middle = pixels.Center();
    // Quarter by quarter, since only wedges below half a turn are what two straight cuts leave.
    for (int quarter = 0; quarter < 4; quarter++) {
        // With a share of .6, the wedges are 0 to .25, .25 to .5 and .5 to .6; the fourth would
        // end before it starts, which ends the loop. A share above 1 gives the whole picture.
        const float from = float(quarter) / 4, to = std::min(share, from + .25f);
        if (to <= from) break;
        const auto edge = [&](float at) { return Vec2(std::sin(at * 2 * kPi), std::cos(at * 2 * kPi)); };
        const Vec2 start = edge(from), end = edge(to);
        // These normals point into the wedge. For the first quarter, start (0, 1) gives (1, 0) and
        // end (1, 0) gives (0, 1), which keeps what is right of the middle and above it.
        const Vec2 afterStart(start.y, -start.x), beforeEnd(-end.y, end.x);
        Polygon wedge = whole.Cut(afterStart, glm::dot(afterStart, middle)).Cut(beforeEnd, glm::dot(beforeEnd, middle));
        // The cuts were made before any turn, where 12 o'clock is straight up, so the points are
        // moved to their final place afterwards.
        for (int i = 0; i < wedge.count; i++) wedge.points[i].position = quads_(wedge.points[i].position);
        Draw(wedge, texture, color);
    }
}

void Painter::Glyph(uint16_t font, uint32_t glyph, float size, Vec2 origin, Color color) {
    // Drawn once for the usual scale; while something grows or shrinks, a few steps are stretched between.
    const float grown = scale_ / fine_;
    const bool isExact = std::abs(grown - 1) < 0.002f && size * fine_ <= 256;
    float step = 1;
    // Takes the next power of 1.25 at or above `grown`: 1.4 gives 1.5625, and the glyph is shrunk
    // by .896. From .6 up to the usual scale, the usual drawing is shrunk, so that an animation
    // doesn't fill the atlas.
    if (!isExact && (grown > 1.002f || grown < 0.6f))
        step = std::pow(1.25f, std::ceil(std::log(grown) / std::log(1.25f)));
    const float drawn = std::clamp(size * fine_ * step, 1.f, 256.f), stretch = size * scale_ / drawn;

    const bool isStraight = !canvas_.IsInWorld() && space_.IsStraight();
    const Vec2 at = isStraight ? space_(origin) : origin * scale_;
    // There is no call of Place() here, so `quads_` is set by hand in the same two ways.
    quads_ = isStraight ? Space() : Space{space_.x / scale_, space_.y / scale_, space_.origin};
    int quarters = 0;
    // Quarters of a pixel keep the spacing of letters even. An x of 10.3 gives 41: pixel 10 and
    // the drawing moved by 1/4. The floor and the shift also hold left of 0: -.3 gives -1, which
    // is pixel -1 and 3/4.
    if (isStraight && isExact) quarters = int(std::floor(at.x * 4 + .5f));
    const PixelAtlas::Region& region = PixelAtlas::Glyph(font, glyph, drawn, quarters & 3);
    // Blanks have no pixels and so no texture.
    if (!region.texture) return;
    const Rect uv = UvOf(region, 0, 0, float(region.width), float(region.height));
    if (isStraight && isExact) {
        // The baseline goes to a whole pixel, so that texels and pixels fall together and the
        // letters stay sharp.
        Quad({float((quarters >> 2) + region.left), std::round(at.y) + float(region.bottom), float(region.width),
              float(region.height)},
             region.texture, uv, color);
    } else {
        Quad({at.x + float(region.left) * stretch, at.y + float(region.bottom) * stretch, float(region.width) * stretch,
              float(region.height) * stretch},
             region.texture, uv, color);
    }
}

void Painter::Icon(uint32_t glyph, const Rect& area, Color color) {
    // The icon font's square reaches from the baseline up.
    const float size = std::max(1.f, std::round(std::min(area.width, area.height) * scale_)) / scale_;
    Vec2 origin = area.Center() - Vec2(size / 2);
    // Moves the lower left corner to a whole pixel. The size is a whole number of pixels already,
    // so the other edges follow.
    if (space_.IsStraight()) origin += (glm::round(space_(origin)) - space_(origin)) / scale_;
    Glyph(Fonts::Icons(), glyph, size, origin, color);
}

void Painter::Text(const TextLayout& text, Vec2 corner, Color color) {
    for (const TextLayout::Line& line : text.Lines()) {
        // Of a long text only the lines in sight cost anything. Letters may reach beyond their line.
        const float middle = space_({corner.x, corner.y - line.top - line.height / 2}).y,
                    reach = 2 * line.height * scale_;
        // Compares heights on the screen, which tells nothing about a turned text; there every
        // line is drawn.
        if (space_.IsStraight() && (middle + reach < visible_.y || middle - reach > visible_.Top())) continue;
        for (int i = line.firstGlyph; i < line.firstGlyph + line.glyphCount; i++) {
            const TextLayout::Glyph& glyph = text.Glyphs()[size_t(i)];
            // A glyph with its own colour still fades with the text.
            const Color own = glyph.color ? glyph.color->WithAlpha(glyph.color->a * color.a) : color;
            Glyph(glyph.font, glyph.index, glyph.size, {corner.x + glyph.x, corner.y - glyph.y}, own);
        }
    }
}

// ---- Clipping --------------------------------------------------------------------------------------------------

Painter::Polygon Painter::Polygon::Cut(Vec2 normal, float offset) const {
    // Goes around the polygon once and keeps the points with dot(normal, point) >= offset. A
    // straight cut gives a convex polygon at most one more corner; points beyond the room of the
    // array are dropped.
    Polygon kept;
    const auto add = [&](const Point& point) {
        if (kept.count < int(kept.points.size())) kept.points[kept.count++] = point;
    };
    for (int i = 0; i < count; i++) {
        const Point &a = points[i], &b = points[(i + 1) % count];
        const float from = glm::dot(normal, a.position) - offset, to = glm::dot(normal, b.position) - offset;
        if (from >= 0) add(a);
        // A point right on the line was added above and makes no crossing, or it would be there
        // twice. With distances 3 and -1 the crossing is at 3 / 4 of the edge; texture place and
        // alpha are mixed alike.
        if ((from > 0 && to < 0) || (from < 0 && to > 0)) {
            const float share = from / (from - to);
            add({glm::mix(a.position, b.position, share), glm::mix(a.uv, b.uv, share),
                 glm::mix(a.alpha, b.alpha, share)});
        }
    }
    // A point or a line has no area. Callers ask for a count of 0 alone.
    if (kept.count < 3) kept.count = 0;
    return kept;
}

Rect Painter::Polygon::Bounds() const {
    Vec2 min(1e9f), max(-1e9f);
    for (int i = 0; i < count; i++) min = glm::min(min, points[i].position), max = glm::max(max, points[i].position);
    return {min.x, min.y, max.x - min.x, max.y - min.y};
}

// The straight limit comes first because it is cheap: most of the work is saved for what is out of
// sight or wholly inside.
void Painter::Draw(const Polygon& polygon, const Ref<Texture>& texture, Color color, size_t clip) {
    if (polygon.count == 0) return;
    if (clip == 0 && visible_ != kEverywhere) {
        const Rect bounds = polygon.Bounds();
        if (!bounds.Overlaps(visible_)) return;
        if (!IsWithin(bounds, visible_)) {
            // The negative normals turn the comparison around: -x >= -right means x <= right.
            const Polygon cut = polygon.Cut({1, 0}, visible_.x)
                                    .Cut({-1, 0}, -visible_.Right())
                                    .Cut({0, 1}, visible_.y)
                                    .Cut({0, -1}, -visible_.Top());
            return DrawRound(cut, texture, color, 0);
        }
    }
    DrawRound(polygon, texture, color, clip);
}

// Each call deals with one clip and hands the pieces on to the next; past the last one they are
// emitted. The pieces share edges but don't overlap, since a translucent colour would be darker
// where it is drawn twice.
void Painter::DrawRound(const Polygon& polygon, const Ref<Texture>& texture, Color color, size_t clip) {
    if (polygon.count == 0) return;
    if (clip == clips_.size()) return Emit(polygon, texture, color);
    const auto& [area, radius] = clips_[clip];
    const auto next = [&](const Polygon& rest) { DrawRound(rest, texture, color, clip + 1); };
    const Rect bounds = polygon.Bounds();
    const float left = area.x + radius, right = area.Right() - radius, bottom = area.y + radius,
                top = area.Top() - radius;
    // Only the four corner squares need more than what `visible_` has cut already.
    if ((bounds.x >= left && bounds.Right() <= right) || (bounds.y >= bottom && bounds.Top() <= top))
        return next(polygon);
    // The band between the lower and the upper corners, in full width. For 100 by 40 with radius 8
    // it is 24 high; the rows above and below have a middle 84 wide and two corners of 8 by 8.
    next(polygon.Cut({0, 1}, bottom).Cut({0, -1}, -top));
    for (const int up : {-1, 1}) {
        const Polygon row = polygon.Cut({0, float(up)}, up < 0 ? -bottom : top);
        if (row.count == 0) continue;
        next(row.Cut({1, 0}, left).Cut({-1, 0}, -right));
        for (const int aside : {-1, 1}) {
            const Polygon corner = row.Cut({float(aside), 0}, aside < 0 ? -left : right);
            if (corner.count == 0) continue;
            const Vec2 center(aside < 0 ? left : right, up < 0 ? bottom : top);
            // Straight pieces so short that nobody sees them; the outermost pixel fades.
            const int steps = std::clamp(int(std::ceil(1.5f * std::sqrt(radius))), 3, 14);
            // Half the angle of one step. Radius 8 takes 5 steps of 18 degrees, so this is 9. The
            // fading pixel lies around the true edge, from 7.5 to 8.5.
            const float half = kPi / 4 / float(steps), inner = radius - .5f, outer = radius + .5f;
            // Mirrored by `aside` and `up`, so one loop serves all four corners: 0 points sideways
            // and a quarter turn points up or down.
            const auto direction = [&](float angle) {
                return Vec2(std::cos(angle) * float(aside), std::sin(angle) * float(up));
            };
            Polygon full = corner;
            for (int i = 0; i < steps; i++) {
                const Vec2 normal = -direction(float(2 * i + 1) * half);
                // The cosine puts the straight line between two points of the inner circle, not
                // along its outside. `full` loses one such slice at each step.
                const float edge = glm::dot(normal, center) - inner * std::cos(half);
                full = full.Cut(normal, edge);
                Vec2 begin = direction(float(2 * i) * half), end = direction(float(2 * i + 2) * half);
                // Two rays from the centre bound the step, so that neighbouring rims don't
                // overlap. Mirroring once reverses the sense of rotation, mirroring twice restores
                // it, hence the product.
                begin = Vec2(-begin.y, begin.x) * float(aside * up), end = Vec2(end.y, -end.x) * float(aside * up);
                Polygon rim = corner.Cut(-normal, -edge).Cut(normal, glm::dot(normal, center) - outer * std::cos(half));
                rim = rim.Cut(begin, glm::dot(begin, center)).Cut(end, glm::dot(end, center));
                // Alpha is 1 up to the inner radius and 0 at the outer one. It is multiplied, so
                // that the rims of nested clips add up.
                for (int p = 0; p < rim.count; p++)
                    rim.points[p].alpha *= std::clamp(outer - glm::length(rim.points[p].position - center), 0.f, 1.f);
                next(rim);
            }
            next(full);
        }
    }
}

void Painter::Emit(const Polygon& polygon, const Ref<Texture>& texture, Color color) {
    // Only the last batch can be continued. Joining an earlier one with the same texture would
    // move this polygon under what was drawn between.
    if (out_.batches.empty() || out_.batches.back().texture.Raw() != texture.Raw() ||
        out_.batches.back().layer != layer_)
        out_.batches.push_back({texture, layer_, uint32_t(out_.indices.size()), 0});
    const auto first = uint32_t(out_.vertices.size());
    for (int i = 0; i < polygon.count; i++) {
        const Point& point = polygon.points[i];
        // From the plane back into the world; on the screen the pixels are the positions.
        const Vec3 position = hasPlane_ ? Vec3(plane_ * Vec4(point.position, 0, 1)) : Vec3(point.position, 0);
        out_.vertices.push_back({position, point.uv, Packed(color.WithAlpha(color.a * alpha_ * point.alpha))});
    }
    // A fan around the first point, which suits convex polygons: four points give the triangles 0
    // 1 2 and 0 2 3.
    for (int i = 2; i < polygon.count; i++)
        out_.indices.insert(out_.indices.end(), {first, first + uint32_t(i) - 1, first + uint32_t(i)});
    out_.batches.back().indexCount = uint32_t(out_.indices.size()) - out_.batches.back().firstIndex;
}

}  // namespace engine
