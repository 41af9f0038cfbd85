/*
 * Checks the meshes of walls by their area, their triangle count and the side they are seen from,
 * rather than by exact vertices. AreaOf and ExpectVisibleFrom read the first part of a mesh as
 * triples of indices into its positions. Faces, reveals and strips share these checks, while
 * StretchesBeside is compared directly.
 */
#include "app/editor/walls/WallMeshes.h"

#include <gtest/gtest.h>

namespace app {
namespace {

float AreaOf(const Mesh& mesh) {
    float area = 0;
    const auto& corners = mesh.parts[0];
    for (size_t i = 0; i + 2 < corners.size(); i += 3) {
        const Vec3 a = mesh.positions[corners[i]];
        area += glm::length(glm::cross(mesh.positions[corners[i + 1]] - a, mesh.positions[corners[i + 2]] - a)) / 2;
    }
    return area;
}

// Every triangle and its normal look to the side of the face where `front` says they should.
template <class Front>
void ExpectVisibleFrom(const Mesh& mesh, const Front& front) {
    const auto& corners = mesh.parts[0];
    ASSERT_FALSE(corners.empty());
    for (size_t i = 0; i + 2 < corners.size(); i += 3) {
        const Vec3 a = mesh.positions[corners[i]], b = mesh.positions[corners[i + 1]],
                   c = mesh.positions[corners[i + 2]];
        const Vec3 normal = Normalized(glm::cross(b - a, c - a));
        // A triangle without area has no side to look to.
        if (normal == Vec3(0)) continue;
        const Vec3 middle = (a + b + c) / 3.f;
        EXPECT_GT(glm::dot(normal, front(middle) - middle), 0) << middle.x << ", " << middle.y << ", " << middle.z;
        // Allows about 8 degrees between the stored normal and the triangle's own.
        EXPECT_GT(glm::dot(normal, mesh.normals[corners[i]]), .99f);
    }
}

TEST(WallMeshes, HolesAreCutOutOfTheFace) {
    const WallStretch face{-2, 2};
    // The face reaches a millimetre below the floor, hence 2.501. A door from 0 to 2 takes that
    // millimetre along, so 2.001 is missing, and no strip is left under it. Holes over each other
    // count their shared part once: 1.5 + 1 - .25 = 2.25.
    const float whole = 4 * 2.501f;
    const struct {
        const char* what;
        std::vector<WallHole> holes;
        size_t triangles;
        float area;
    } cases[] = {
        {"none", {}, 2, whole},
        {"window", {{-.5f, .5f, .8f, 2}}, 12, whole - 1.2f},
        {"door, without a sliver below it", {{-.5f, .5f, 0, 2}}, 8, whole - 2.001f},
        {"over the end", {{1.5f, 3, 0, 2.5f}}, 2, 3.5f * 2.501f},
        {"beyond the end", {{2.5f, 3, 1, 2}}, 2, whole},
        {"side by side", {{-1, 0, 1, 2}, {0, 1, 1, 2}}, 16, whole - 2},
        {"over each other", {{-1, .5f, 1, 2}, {0, 1, .5f, 1.5f}}, 22, whole - 2.25f},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        const auto mesh = WallMeshes::Face(face, 2.5f, each.holes);
        EXPECT_EQ(mesh->parts[0].size() / 3, each.triangles);
        EXPECT_NEAR(AreaOf(*mesh), each.area, 1e-4f);
        ExpectVisibleFrom(*mesh, [](Vec3 point) { return point - kForward; });
    }
}

TEST(WallMeshes, ThousandsOfHolesMakeASmallMesh) {
    std::vector<WallHole> holes;
    // No two holes share an edge in either direction, so a plain grid through all edges would have
    // some 6000 by 6000 cells. The limit of ten positions per hole rules that out.
    for (float i = 0; i < 3000; i++)
        holes.push_back({i * .001f, i * .001f + .0005f, .01f + i * .0008f, .0104f + i * .0008f});
    EXPECT_LT(WallMeshes::Face({-1, 4}, 2.5f, holes)->positions.size(), 10 * holes.size());
}

TEST(WallMeshes, TexturesHaveTheirRealSizeOrFillTheFace) {
    // Without a stretch, one unit of texture is one unit of wall, shifted by the 10. With one, the
    // same corners run from 0 to 1, whatever the size.
    const auto real = WallMeshes::Face({-2, 1}, 2.5f, {}, 10),
               stretched = WallMeshes::Face({-2, 1}, 2.5f, {}, 10, WallStretch{-2, 1});
    for (size_t i = 0; i < real->positions.size(); i++) {
        const Vec3 point = real->positions[i];
        EXPECT_EQ(real->uvs[i], Vec2(10 + point.x, point.y));
        EXPECT_LT(glm::distance(stretched->uvs[i], Vec2(point.x < 0 ? 0 : 1, point.y < 1 ? 0 : 1)), 1e-3f);
    }
}

TEST(WallMeshes, RevealsLookIntoTheHole) {
    // This point lies in the middle of both holes and halfway into their depth of .2, so every
    // side has to face it.
    const auto inside = [](Vec3) { return Vec3(0, 1, .1f); };
    const auto window = WallMeshes::Reveal({-.5f, .5f, .5f, 1.5f}, .2f),
               door = WallMeshes::Reveal({-.5f, .5f, 0, 2}, .2f);
    ExpectVisibleFrom(*window, inside);
    ExpectVisibleFrom(*door, inside);
    EXPECT_NEAR(AreaOf(*window), 4 * .2f, 1e-5f);
    EXPECT_NEAR(AreaOf(*door), 5 * .2f, 1e-5f);  // no sill upon the floor
}

TEST(WallMeshes, StretchesLieBesideTheDoors) {
    using Stretches = std::vector<WallStretch>;
    // The window starts at .8, above the limit of .1, and so interrupts nothing. The doors next
    // and door overlap and come in the wrong order, yet leave one gap from 0 to 1.5. atEnd runs
    // past the wall and leaves no empty stretch behind it.
    const WallHole door{0, 1, 0, 2}, window{-1, -.5f, .8f, 2}, next{.9f, 1.5f, 0, 2}, atEnd{1.5f, 2.5f, 0, 2};
    EXPECT_EQ(StretchesBeside({-2, 2}, {}, .1f), (Stretches{{-2, 2}}));
    EXPECT_EQ(StretchesBeside({-2, 2}, {door, window}, .1f), (Stretches{{-2, 0}, {1, 2}}));
    EXPECT_EQ(StretchesBeside({-2, 2}, {next, door}, .1f), (Stretches{{-2, 0}, {1.5f, 2}}));
    EXPECT_EQ(StretchesBeside({-2, 2}, {atEnd}, .1f), (Stretches{{-2, 1.5f}}));
}

TEST(WallMeshes, StripsAreClosedAndCutAtCorners) {
    const auto plinth = WallMeshes::Strips({{{-1, 1}, 1, -1}}, WallMeshes::PlinthProfile(.07f, .02f));
    // Looks outward from a point within the plinth, so that its ends are checked as well as its
    // long sides.
    ExpectVisibleFrom(*plinth, [](Vec3 point) { return point + (point - Vec3(0, .03f, -.008f)); });
    for (const Vec3 point : plinth->positions)
        EXPECT_NEAR(point.x, point.x < 0 ? -1 - point.z : 1 - point.z,
                    1e-5f);  // an inner corner on the left, an outer one on the right

    // The molding hangs from the given height: its top is at 2.5 and its bottom at 2.5 - .06 =
    // 2.44.
    const auto profile = WallMeshes::MoldingProfile(.06f, .05f, 2.5f);
    const auto molding = WallMeshes::Strips({{{-1, 1}}}, profile);
    EXPECT_FLOAT_EQ(molding->Bounds().max.y, 2.5f);
    EXPECT_NEAR(molding->Bounds().min.y, 2.44f, 1e-5f);
    EXPECT_NEAR(molding->Bounds().min.z, -.05f, 1e-5f);
}

}  // namespace
}  // namespace app
