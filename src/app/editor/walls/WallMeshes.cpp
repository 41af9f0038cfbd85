/*
 * Builds the meshes of faces, free surfaces, blocks, hole linings and profiled strips from plain
 * measures, and keeps nothing between two calls. A face is cut into upright columns at the edges
 * of its holes, each column into solid pieces, and the pieces are filled with triangles that share
 * corners along the upright lines. The other shapes are put together from flat surfaces with
 * corners of their own, so that their edges stay sharp. There the corners go clockwise as seen
 * from the visible side, and normals and triangles both follow from that order.
 */
#include "app/editor/walls/WallMeshes.h"

#include <algorithm>

#include "document/core/Triangulator.h"

namespace app {

namespace {

// A face reaches so much below the floor, so that no light shows between them.
constexpr float kBelowFloor = .001f;

// Of values closer together than 1e-5 the first stays, so that no column gets too narrow to have a
// middle. Sorting must come first, as the comparison takes b for the larger one.
void Sort(std::vector<float>& values) {
    std::sort(values.begin(), values.end());
    values.erase(std::unique(values.begin(), values.end(), [](float a, float b) { return b - a < 1e-5f; }),
                 values.end());
}

// A flat surface with corners of its own: clockwise as seen from where it is visible.
void AddSurface(Mesh& mesh, const std::vector<Vec3>& corners, const std::vector<Vec2>& uvs) {
    const auto first = uint32_t(mesh.positions.size());
    // The first three corners alone give the normal, so they must not lie in one line.
    const Vec3 normal = Normalized(glm::cross(corners[1] - corners[0], corners[2] - corners[0]));
    mesh.positions.insert(mesh.positions.end(), corners.begin(), corners.end());
    mesh.uvs.insert(mesh.uvs.end(), uvs.begin(), uvs.end());
    mesh.normals.insert(mesh.normals.end(), corners.size(), normal);
    // A fan around the first corner: four corners give (0, 1, 2) and (0, 2, 3). This fits convex
    // outlines.
    for (uint32_t i = 2; i < corners.size(); i++)
        mesh.parts[0].insert(mesh.parts[0].end(), {first, first + i - 1, first + i});
}

// Between each two of the upright lines `xs`: the heights where wall begins and ends, in turn.
std::vector<std::vector<float>> SolidColumns(const std::vector<float>& xs, std::vector<WallHole> holes, float height) {
    // The sweep below meets the holes from left to right and never looks back, which needs this
    // order.
    std::ranges::sort(holes, {}, &WallHole::left);
    std::vector<std::vector<float>> columns;
    std::vector<WallHole> open;  // from the lowest up
    auto next = holes.begin();
    for (size_t i = 1; i < xs.size(); i++) {
        // A column is judged at its middle, away from the edges of holes, so that edges merged by
        // Sort do no harm.
        const float middle = (xs[i - 1] + xs[i]) / 2;
        for (; next != holes.end() && next->left < middle; ++next)
            open.insert(std::ranges::upper_bound(open, next->foot, {}, &WallHole::foot), *next);
        std::erase_if(open, [=](const WallHole& hole) { return hole.right <= middle; });
        std::vector<float>& column = columns.emplace_back();
        float foot = -kBelowFloor;
        // With a height of 2.5 and a window from 1 to 2, the column becomes -.001, 1, 2, 2.5.
        // Where holes overlap, the highest top so far counts, so that no piece begins inside a
        // hole.
        for (const WallHole& hole : open) {
            if (hole.foot > foot + 1e-5f) column.insert(column.end(), {foot, hole.foot});
            foot = std::max(foot, hole.top);
        }
        if (height > foot + 1e-5f) column.insert(column.end(), {foot, height});
    }
    return columns;
}

// Fills what lies between two upright runs of the mesh's points, each given by its lowest and its highest.
void AddLadder(Mesh& mesh, uint32_t left, uint32_t leftTop, uint32_t right, uint32_t rightTop) {
    // Climbs on the side whose next point is lower and adds one triangle a step. Three points on
    // the left and two on the right give 2 + 1 = 3 triangles, and no point is passed over.
    while (left < leftTop || right < rightTop) {
        // A run that has reached its top has no next point, so this is asked before the heights
        // are compared.
        const bool isLeftNext =
            right == rightTop || (left < leftTop && mesh.positions[left + 1].y <= mesh.positions[right + 1].y);
        mesh.parts[0].insert(mesh.parts[0].end(), {left, (isLeftNext ? left : right) + 1, right});
        ++(isLeftNext ? left : right);
    }
}

}  // namespace

// Moves the left edge past one hole after another: on -2 to 2 a door from -.5 to .5 leaves -2 to
// -.5 and .5 to 2. Holes may overlap or stick out of the stretch, and rests up to 1e-4 are
// dropped.
std::vector<WallStretch> StretchesBeside(WallStretch whole, std::vector<WallHole> holes, float height) {
    std::erase_if(holes, [=](const WallHole& hole) { return hole.foot >= height || hole.top <= 0; });
    std::sort(holes.begin(), holes.end(), [](const WallHole& a, const WallHole& b) { return a.left < b.left; });
    std::vector<WallStretch> stretches;
    float left = whole.left;
    for (const WallHole& hole : holes) {
        if (hole.left > left + 1e-4f) stretches.push_back({left, std::min(hole.left, whole.right)});
        left = std::max(left, hole.right);
        if (left >= whole.right) return stretches;
    }
    if (whole.right > left + 1e-4f) stretches.push_back({left, whole.right});
    return stretches;
}

Ref<Mesh> WallMeshes::Face(WallStretch face, float height, const std::vector<WallHole>& holes, float textureX,
                           std::optional<WallStretch> picture) {
    auto mesh = Make<Mesh>();
    // Without width or height there is nothing to cut, and the mesh stays empty.
    if (face.right <= face.left || height <= 0) return mesh;
    std::vector<WallHole> cuts;
    std::vector<float> xs{face.left, face.right};
    for (WallHole hole : holes) {
        // A hole that begins at the floor goes down to the lower edge of the face, or a sliver 1
        // mm high would stay under a door.
        if (hole.foot < kBelowFloor) hole.foot = -kBelowFloor;
        hole = {std::max(hole.left, face.left), std::min(hole.right, face.right), hole.foot,
                std::min(hole.top, height)};
        if (hole.left >= hole.right || hole.foot >= hole.top) continue;
        cuts.push_back(hole);
        xs.insert(xs.end(), {hole.left, hole.right});
    }
    Sort(xs);
    // The column i lies between the lines i and i + 1, so there is one column fewer than lines.
    const auto columns = SolidColumns(xs, std::move(cuts), height);

    // Each upright line has the corners of the columns on both its sides, so that no triangle ends on another's edge.
    const auto place = [&](float x, float y) {
        return picture ? Vec2((x - picture->left) / (picture->right - picture->left), y / height)
                       : Vec2(textureX + x, y);
    };
    std::vector<float> before;
    for (size_t i = 0; i < xs.size(); i++) {
        std::vector<float> ys = i > 0 ? columns[i - 1] : std::vector<float>();
        if (i < columns.size()) ys.insert(ys.end(), columns[i].begin(), columns[i].end());
        std::ranges::sort(ys);
        // Both columns took the heights from the same holes, so an exact comparison finds the
        // doubles.
        ys.erase(std::unique(ys.begin(), ys.end()), ys.end());
        const auto first = uint32_t(mesh->positions.size());
        for (const float y : ys) {
            mesh->positions.emplace_back(xs[i], y, 0);
            mesh->uvs.push_back(place(xs[i], y));
        }
        for (size_t k = 0; i > 0 && k < columns[i - 1].size(); k += 2) {
            // The line holds the very heights of the column, so the lower bound is the point
            // itself.
            const auto at = [](const std::vector<float>& line, float y) {
                return uint32_t(std::ranges::lower_bound(line, y) - line.begin());
            };
            const float foot = columns[i - 1][k], top = columns[i - 1][k + 1];
            // The points of the line before were added just before `first`, so its lowest lies
            // that many places back.
            const uint32_t left = first - uint32_t(before.size());
            AddLadder(*mesh, left + at(before, foot), left + at(before, top), first + at(ys, foot),
                      first + at(ys, top));
        }
        before = std::move(ys);
    }
    // As z runs into the wall, the face looks against it.
    mesh->normals.assign(mesh->positions.size(), -kForward);
    mesh->Changed();
    return mesh;
}

Ref<Mesh> WallMeshes::Upright(const std::vector<Vec2>& line, float height, bool isStretched) {
    auto mesh = Make<Mesh>();
    float along = 0, length = 0;
    // The whole length has to be known before the first surface, as a stretched texture is divided
    // by it.
    for (size_t i = 1; i < line.size(); i++) length += glm::distance(line[i - 1], line[i]);
    const Vec2 repeat = isStretched ? Vec2(length, height) : Vec2(1);
    for (size_t i = 1; i < line.size(); i++) {
        const Vec2 a = line[i - 1], b = line[i];
        const float next = along + glm::distance(a, b);
        // So short a step gives no reliable normal. The texture does not advance over it either.
        if (next - along < 1e-5f) continue;
        AddSurface(*mesh, {{a.x, -kBelowFloor, a.y}, {a.x, height, a.y}, {b.x, height, b.y}, {b.x, -kBelowFloor, b.y}},
                   {Vec2(along, 0) / repeat, Vec2(along, height) / repeat, Vec2(next, height) / repeat,
                    Vec2(next, 0) / repeat});
        along = next;
    }
    mesh->Changed();
    return mesh;
}

Ref<Mesh> WallMeshes::Block(const std::vector<Vec2>& outline, float foot, float top) {
    auto mesh = Make<Mesh>();
    const auto triangles = document::Triangulate(outline);
    // Each triangle is used twice, the second time with two corners swapped, so that it is seen
    // from below.
    for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
        const Vec2 a = outline[size_t(triangles[i])], b = outline[size_t(triangles[i + 1])],
                   c = outline[size_t(triangles[i + 2])];
        AddSurface(*mesh, {{a.x, top, a.y}, {b.x, top, b.y}, {c.x, top, c.y}}, {a, b, c});
        AddSurface(*mesh, {{a.x, foot, a.y}, {c.x, foot, c.y}, {b.x, foot, b.y}}, {a, c, b});
    }
    // The last point is joined to the first. The corners go from b to a, which turns the side
    // outwards on a clockwise outline.
    for (size_t i = 0; i < outline.size(); i++) {
        const Vec2 a = outline[i], b = outline[(i + 1) % outline.size()];
        const float length = glm::distance(a, b);
        AddSurface(*mesh, {{b.x, foot, b.y}, {b.x, top, b.y}, {a.x, top, a.y}, {a.x, foot, a.y}},
                   {{0, foot}, {0, top}, {length, top}, {length, foot}});
    }
    mesh->Changed();
    return mesh;
}

Ref<Mesh> WallMeshes::Reveal(const WallHole& hole, float depth) {
    auto mesh = Make<Mesh>();
    // The sill is the side after the last corner, so leaving it out takes just one turn less.
    const Vec2 corners[] = {
        {hole.left, hole.foot}, {hole.left, hole.top}, {hole.right, hole.top}, {hole.right, hole.foot}};
    for (int i = 0; i < (hole.foot < kBelowFloor ? 3 : 4); i++) {
        const Vec2 a = corners[i], b = corners[(i + 1) % 4];
        // Upright sides count their texture in heights, the lintel and the sill in x.
        const float from = i % 2 ? a.x : a.y, to = i % 2 ? b.x : b.y;
        AddSurface(*mesh, {{a, 0}, {b, 0}, {b, depth}, {a, depth}}, {{0, from}, {0, to}, {depth, to}, {depth, from}});
    }
    mesh->Changed();
    return mesh;
}

Ref<Mesh> WallMeshes::Strips(const std::vector<Strip>& strips, const std::vector<Vec2>& profile) {
    auto mesh = Make<Mesh>();
    const auto triangles = document::Triangulate(profile);
    for (const Strip& strip : strips) {
        // Points in front of the face have a negative z. With a slope of 1, one that stands out
        // .02 begins .02 later, as a mitre at a right angle needs.
        const auto at = [&](bool isRight, Vec2 point) {
            const float x = isRight ? strip.stretch.right - point.x * strip.rightSlope
                                    : strip.stretch.left + point.x * strip.leftSlope;
            return Vec3(x, point.y, -point.x);
        };
        float along = 0;
        // Nothing joins the last point to the first: that side lies against the wall.
        for (size_t i = 1; i < profile.size(); i++) {
            const Vec2 a = profile[i - 1], b = profile[i];
            const float next = along + glm::distance(a, b);
            const Vec3 corners[] = {at(false, a), at(false, b), at(true, b), at(true, a)};
            AddSurface(*mesh, {std::begin(corners), std::end(corners)},
                       {{corners[0].x, along}, {corners[1].x, next}, {corners[2].x, next}, {corners[3].x, along}});
            along = next;
        }
        // Closes both ends, the right one in reverse order so that it looks the other way.
        for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
            const Vec2 a = profile[size_t(triangles[i])], b = profile[size_t(triangles[i + 1])],
                       c = profile[size_t(triangles[i + 2])];
            AddSurface(*mesh, {at(false, a), at(false, b), at(false, c)}, {a, b, c});
            AddSurface(*mesh, {at(true, a), at(true, c), at(true, b)}, {a, c, b});
        }
    }
    mesh->Changed();
    return mesh;
}

// With a height of .1 and a depth of .02 the front rises straight to .084, then leans back over
// (.015, .094) to (.007, .1).
std::vector<Vec2> WallMeshes::PlinthProfile(float height, float depth) {
    return {{0, 0},
            {depth, 0},
            {depth, height - depth * .8f},
            {depth * .75f, height - depth * .3f},
            {depth * .35f, height},
            {0, height}};
}

std::vector<Vec2> WallMeshes::MoldingProfile(float height, float depth, float top) {
    // A small step below a hollow quarter that reaches out to the ceiling.
    std::vector<Vec2> profile{{0, top - height}, {depth * .2f, top - height}, {depth * .2f, top - height * .8f}};
    constexpr int kSteps = 5;
    // Begins at 1, as the angle 0 would repeat the last point: .9 - .7 = .2 of the depth. At 90
    // degrees the curve ends at .9 of the depth, .15 of the height below the top, where the lip
    // follows.
    for (int i = 1; i <= kSteps; i++) {
        const float angle = kPi / 2 * float(i) / kSteps;
        profile.emplace_back(depth * (.9f - .7f * std::cos(angle)), top - height * (.8f - .65f * std::sin(angle)));
    }
    profile.insert(profile.end(), {{depth, top - height * .15f}, {depth, top}, {0, top}});
    return profile;
}

}  // namespace app
