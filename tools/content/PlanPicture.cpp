/*
 * Draws the plan of a project's first level as a square PNG. PictureOf finds the bounds of the
 * walls, fits a Sheet around them and paints from the bottom up: walls, floors and carpets,
 * openings, then furniture. Colours replace what is below them rather than blend, so the order of
 * the calls decides what is seen. All drawing is in metres and ends in Sheet's Fill, and Png comes
 * last because it shrinks the sheet itself.
 */
#include <algorithm>

#include "content/Home.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/TextureUtils.h"
#include "document/core/VectorUtils.h"

namespace content {

using namespace document;

namespace {

constexpr Color kWall = Color::Bytes(57, 67, 77), kFloor = Color::Bytes(244, 236, 223),
                kGlass = Color::Bytes(255, 255, 255), kLine = Color::Bytes(154, 165, 177),
                kGrid = Color::Bytes(208, 214, 221), kWood = Color::Bytes(239, 226, 206);
constexpr int kFiner = 4;  // drawn larger, then scaled down: smooth edges

// Polygons in metres on a square picture.
class Sheet {
public:
    // With size 256 and 10 metres, the texture is 1024 pixels wide, a metre takes 102.4 of them,
    // and a center of (5, 5) puts the origin at (0, 0).
    Sheet(int size, Vec2 center, float metres)
        : texture_(Make<Texture>(size * kFiner, size * kFiner)),
          scale_(float(size * kFiner) / metres),
          origin_(center - metres / 2) {
        Color ground = kWall;  // what edges fade into
        ground.a = 0;
        for (int y = 0; y < texture_->Height(); ++y)
            for (int x = 0; x < texture_->Width(); ++x) texture_->SetPixel(x, y, ground);
    }

    // Goes through the rows of pixels and fills between the 1st and 2nd crossing with the
    // polygon's edges, the 3rd and 4th, and so on. So polygons may have dents, and the last point
    // joins the first by itself.
    void Fill(const std::vector<Vec2>& polygon, Color color) {
        for (int y = 0; y < texture_->Height(); ++y) {
            std::vector<float> crossings;
            const float height = origin_.y + (float(y) + 0.5f) / scale_;
            for (size_t i = 0; i < polygon.size(); ++i) {
                const Vec2 a = polygon[i], b = polygon[(i + 1) % polygon.size()];
                // With <= on both ends, a corner that lies exactly on the row is counted once and
                // a level edge not at all. That keeps the crossings even in number and the
                // division away from 0.
                if ((a.y <= height) != (b.y <= height))
                    crossings.push_back((a.x + (height - a.y) / (b.y - a.y) * (b.x - a.x) - origin_.x) * scale_);
            }
            std::ranges::sort(crossings);
            // The right end is left out, so two shapes that share an edge don't paint the same
            // column. What lies beyond the sheet is cut off.
            for (size_t i = 1; i < crossings.size(); i += 2)
                for (int x = std::max(0, Round(crossings[i - 1])); x < std::min(texture_->Width(), Round(crossings[i]));
                     ++x)
                    texture_->SetPixel(x, y, color);
        }
    }
    void Line(Vec2 a, Vec2 b, float width, Color color) {
        const Vec2 along = Normalized(b - a) * (width / 2), across{-along.y, along.x};
        Fill({a - along - across, a - along + across, b + along + across, b + along - across}, color);
    }
    void Outline(const std::vector<Vec2>& polygon, float width, Color color) {
        for (size_t i = 0; i < polygon.size(); ++i) Line(polygon[i], polygon[(i + 1) % polygon.size()], width, color);
    }

    std::string Png() {
        // Changes the sheet's own texture, while scale_ still fits the large one. Nothing can be
        // drawn after this.
        TextureUtils::Shrink(*texture_, texture_->Width() / kFiner, texture_->Height() / kFiner);
        return TextureUtils::SaveAsPng(texture_);
    }

private:
    Ref<Texture> texture_;
    float scale_;
    Vec2 origin_;
};

std::vector<Vec2> RoundedBox(Vec2 center, Vec2 size, float turn, float radius) {
    // A radius that is too large is cut to half the shorter side, which makes a square a circle.
    radius = std::min({radius, size.x / 2, size.y / 2});
    std::vector<Vec2> corners;
    for (int i = 0; i < 4; ++i) {
        const Vec2 sign(i == 1 || i == 2 ? 1 : -1, i < 2 ? 1 : -1);
        for (int k = 0; k <= 10; ++k) {
            // Each corner is a quarter circle of 11 points. The first runs from 180 to 90 degrees,
            // the next from 90 to 0, so the 44 points go round in one direction.
            const float angle = ToRadians(180 - 90 * float(i) - 9 * float(k));
            corners.push_back(sign * (size / 2.f - radius) + Vec2(std::cos(angle), std::sin(angle)) * radius);
        }
    }
    // Turned around zero before it is moved, so the box turns about its own middle.
    for (Vec2& corner : corners) corner = VectorUtils::Rotate(corner, Vec2(0), turn) + center;
    return corners;
}

// Called twice for each room, as carpets lie below the doors' swings and other furniture above
// them. Things that are raised off their plane are left out.
void DrawFurniture(Sheet& sheet, const Room& room, bool carpets) {
    for (const Furniture* item : room.Floor()->Furniture()) {
        const FurnitureInfo& kind = *item->Info()->item;
        if (kind.IsCarpet() != carpets || item->PlaneOffset() > 0) continue;
        const auto has = [&](const char* tag) { return std::ranges::find(kind.Tags(), tag) != kind.Tags().end(); };
        // The 10 metres for round things only mean "as round as possible": RoundedBox cuts them
        // down, so a table of 1.2 by 1.2 gets a radius of 0.6.
        const auto box = RoundedBox(
            item->Position(), Vec2(item->Width() * item->Scale().x, item->Depth() * item->Scale().z), item->Rotation(),
            kind.IsRounded() ? 10
            : carpets        ? 0
                             : 0.08f);
        sheet.Fill(box, carpets ? Color::Bytes(250, 246, 239) : has("Table") || has("Storage") ? kWood : kGlass);
        sheet.Outline(box, 0.025f, kLine);
    }
}

void DrawOpening(Sheet& sheet, const Wall& wall, bool isFront, const Opening& opening) {
    // Positions on the front run against the wall's vector, so their sign is turned.
    const float along = isFront ? -opening.Position().X : opening.Position().X;
    // A negative scale must not swap the two ends.
    const float half = opening.Width() * std::abs(opening.Scale().x) / 2;
    const Vec2 center = wall.Center() + wall.Vector() * along, a = center - wall.Vector() * half,
               b = center + wall.Vector() * half;
    const bool isWindow = opening.Info()->item->IsWindow();
    if (isWindow) {
        // The glass is 6 cm thinner than the wall, which leaves 3 cm of the wall's colour along
        // both faces.
        sheet.Line(a + wall.Vector() * 0.03f, b - wall.Vector() * 0.03f, wall.Depth() - 0.06f, kGlass);
        sheet.Line(a, b, 0.025f, kWall);
        return;
    }
    // A little thicker than the wall, so that no trace of it is left along the faces. Openings
    // that are neither window nor door stay such a gap.
    sheet.Line(a, b, wall.Depth() + 0.01f, kFloor);
    if (!opening.Info()->item->IsDoor()) return;
    // The leaf stands open into the room.
    const Vec2 inwards = wall.Normal() * (isFront ? 1.f : -1.f), hinge = a + inwards * (wall.Depth() / 2);
    // A quarter circle around the hinge, from along the wall to straight into the room. Its radius
    // is the opening's whole width, as long as the leaf.
    std::vector<Vec2> swing{hinge};
    for (int i = 0; i <= 16; ++i) {
        const float angle = ToRadians(90 * float(i) / 16);
        swing.push_back(hinge + (wall.Vector() * std::cos(angle) + inwards * std::sin(angle)) * half * 2.f);
    }
    sheet.Fill(swing, Color::Bytes(251, 248, 242));
    // Starts at 2 to leave out the line from the hinge to the arc; only the arc is drawn.
    for (size_t i = 2; i < swing.size(); ++i) sheet.Line(swing[i - 1], swing[i], 0.025f, kLine);
    // The last point of the arc is where the open leaf ends.
    sheet.Line(hinge, swing.back(), 0.05f, kWall);
}

}  // namespace

// The project needs a building with at least one level.
std::string PictureOf(const Project& project, int size) {
    const Level& level = *project.building->Levels()[0];
    // Without walls, this is a field from -2 to 2. With walls, it starts inside out, so that the
    // first end sets both corners.
    Vec2 low(level.Walls().IsEmpty() ? -2.f : 1e9f), high(-low);
    for (const Wall* wall : level.Walls())
        for (const Vec2 end : {wall->Start(), wall->End()}) low = glm::min(low, end), high = glm::max(high, end);
    // The longer side decides, with 0.3 m to spare at either end: walls over 8 by 5 metres get a
    // sheet of 8.6.
    Sheet sheet(size, (low + high) / 2.f, std::max(high.x - low.x, high.y - low.y) + 0.6f);
    if (level.Walls().IsEmpty()) {
        // A plan that waits for its first wall.
        for (int i = -2; i <= 2; ++i) {
            sheet.Line({float(i), -2.1f}, {float(i), 2.1f}, 0.02f, kGrid);
            sheet.Line({-2.1f, float(i)}, {2.1f, float(i)}, 0.02f, kGrid);
        }
        return sheet.Png();
    }
    // All walls come before the first floor. In one loop, a room's walls could cover the floor of
    // a neighbour drawn before it.
    for (const Room* room : level.Rooms())
        sheet.Fill(room->GetSimilarShape(level.GetBoundingWalls(*room), false), kWall);
    for (const Room* room : level.Rooms()) {
        sheet.Fill(room->GetSimilarShape(level.GetBoundingWalls(*room), true), kFloor);
        DrawFurniture(sheet, *room, true);
    }
    for (const Wall* wall : level.Walls())
        for (const WallSide* side : {wall->Front().Get(), wall->Back().Get()})
            for (const Opening* opening : side->Openings())
                DrawOpening(sheet, *wall, side == wall->Front().Get(), *opening);
    // Last, so that furniture stays whole where a door swings over it.
    for (const Room* room : level.Rooms()) DrawFurniture(sheet, *room, false);
    return sheet.Png();
}

}  // namespace content
