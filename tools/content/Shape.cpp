/*
 * Edits a triangle surface in place and derives its picture coordinates and normals; each method
 * but Bounds() returns the shape itself, so calls can be chained. The two bends, Taper() and
 * Lean() only work out where a point goes and leave the rest to Warp(), which drops the normals.
 * Map(), MapAround() and Shade() build a new shape from the triangles' corners, copying a point
 * wherever its corners need different values, and then replace the old one. Indices from before
 * such a call are therefore no longer valid. ToMesh() takes the finished arrays over.
 */
#include "content/Shape.h"

#include <algorithm>
#include <map>
#include <unordered_map>

namespace content {

Box Shape::Bounds() const {
    Box box;
    for (const Vec3& point : points) box.Grow(point);
    return box;
}

// The other's indices are shifted by the number of points that were here before: after 8 points,
// its index 2 becomes 10. The arrays are joined as they are, so two filled shapes must both have
// uvs and normals or both lack them, else these no longer line up with the points.
Shape& Shape::Add(const Shape& other) {
    const auto first = uint32_t(points.size());
    const auto join = [](auto& to, const auto& from) { to.insert(to.end(), from.begin(), from.end()); };
    join(points, other.points);
    join(uvs, other.uvs);
    join(normals, other.normals);
    for (const uint32_t index : other.triangles) triangles.push_back(first + index);
    return *this;
}

Shape& Shape::Move(Vec3 by) {
    for (Vec3& point : points) point += by;
    return *this;
}

Shape& Shape::Turn(Vec3 degrees) {
    if (degrees == Vec3(0)) return *this;
    const Quat turn = FromEuler(degrees);
    for (Vec3& point : points) point = turn * point;
    for (Vec3& normal : normals) normal = turn * normal;
    return *this;
}

Shape& Shape::Mirror(int axis) {
    for (Vec3& point : points) point[axis] = -point[axis];
    for (Vec3& normal : normals) normal[axis] = -normal[axis];
    // A reflection reverses the order of the corners and so the visible side; swapping two of them
    // turns it back outwards.
    for (size_t i = 0; i < triangles.size(); i += 3) std::swap(triangles[i + 1], triangles[i + 2]);
    return *this;
}

Shape& Shape::Scale(Vec3 by) {
    for (Vec3& point : points) point *= by;
    // Normals are divided where points are multiplied, else they would lean off the surface. Twice
    // as wide, a slope with the normal (0.71, 0.71, 0) gets flatter, and its normal becomes (0.45,
    // 0.89, 0).
    for (Vec3& normal : normals) normal = glm::normalize(normal / by);
    return *this;
}

Shape& Shape::TwoSided() {
    Shape back = *this;
    for (Vec3& normal : back.normals) normal = -normal;
    for (size_t i = 0; i < back.triangles.size(); i += 3) std::swap(back.triangles[i + 1], back.triangles[i + 2]);
    return Add(back);
}

// The uvs stay with their points, so a picture laid out before follows the surface as it bends.
// The old normals no longer fit, and Shade() has to make new ones.
Shape& Shape::Warp(const std::function<Vec3(Vec3)>& place) {
    for (Vec3& point : points) point = place(point);
    normals.clear();
    return *this;
}

namespace {

// A strip of that length, bent by that angle in all: where the point `along` it ends up, and which way it looks there.
struct Bend {
    float radius, perUnit;
    // The line at out = 0 keeps its length: 100 long and bent by 90 degrees, it lies on a circle
    // of radius 63.7. Its point at 50 turns by 45 degrees and lands at (45, 18.6). A negative
    // angle makes both numbers negative, which bends it the other way.
    Bend(float length, float degrees) : radius(length / ToRadians(degrees)), perUnit(ToRadians(degrees) / length) {}
    Vec2 Place(float along, float out) const {
        const float angle = along * perUnit;
        return {(radius - out) * std::sin(angle), radius - (radius - out) * std::cos(angle)};
    }
};

}  // namespace

Shape& Shape::BendWidth(float degrees) {
    // Near zero degrees the radius would grow without limit, and at zero the sums would give no
    // number at all.
    if (std::abs(degrees) < 0.01f) return *this;
    const Bend bend(Bounds().Size().x, degrees);
    return Warp([&](Vec3 p) {
        const Vec2 q = bend.Place(p.x, p.z);
        return Vec3(q.x, p.y, q.y);
    });
}

Shape& Shape::BendHeight(float degrees) {
    // The height is measured from y = 0, not from the lowest point, so only what stands there
    // keeps its foot in place.
    if (std::abs(degrees) < 0.01f) return *this;
    const Bend bend(Bounds().Size().y, degrees);
    return Warp([&](Vec3 p) {
        const Vec2 q = bend.Place(p.y, p.z);
        return Vec3(p.x, q.x, q.y);
    });
}

Shape& Shape::Taper(float x, float z) {
    const Box box = Bounds();
    return Warp([&](Vec3 p) {
        // 0 at the lowest point and 1 at the highest; the lower limit avoids dividing by zero for
        // a flat shape. With x = 0.5, a point halfway up has its x multiplied by 0.75, measured
        // from x = 0 and not from the shape's own middle.
        const float t = (p.y - box.min.y) / std::max(0.001f, box.Size().y);
        return Vec3(p.x * (1 + (x - 1) * t), p.y, p.z * (1 + (z - 1) * t));
    });
}

Shape& Shape::Lean(float x, float z) {
    const Box box = Bounds();
    return Warp([&](Vec3 p) {
        const float t = (p.y - box.min.y) / std::max(0.001f, box.Size().y);
        return p + Vec3(x * t, 0, z * t);
    });
}

Shape& Shape::Map(int grain, uint32_t seed) {
    // A surface that is already laid out keeps its coordinates, whatever grain or seed is asked
    // for.
    if (!uvs.empty()) return *this;
    const Vec3 size = Bounds().Size();
    if (grain < 0) grain = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
    Dice dice(seed);
    const Vec2 start(dice.Between(0, 3), dice.Between(0, 3));

    Shape mapped;
    std::map<std::pair<uint32_t, int>, uint32_t> corners;  // a point has one place in the picture for each side
    for (size_t i = 0; i < triangles.size(); i += 3) {
        const uint32_t* t = &triangles[i];
        const Vec3 normal = glm::cross(points[t[1]] - points[t[0]], points[t[2]] - points[t[0]]), a = glm::abs(normal);
        // A slight favour for one axis, so that a row of narrow triangles at 45 degrees stays together.
        const int side = a.y * 1.02f >= a.x && a.y * 1.02f >= a.z ? 1 : a.x * 1.01f >= a.z ? 0 : 2;
        // On a side that the grain runs straight into, the next axis takes its place; v is the
        // axis that is left, as the three numbers add up to 3.
        const int u = side == grain ? (side + 1) % 3 : grain, v = 3 - side - u;
        for (int k = 0; k < 3; k++) {
            const auto [at, isNew] =
                corners.try_emplace({t[k], side * 2 + (normal[side] < 0)}, uint32_t(mapped.points.size()));
            if (isNew) {
                const Vec3& p = points[t[k]];
                mapped.points.push_back(p);
                // The sides continue each other, as if the picture were wrapped around the grain.
                const float around = p[v] + (side == grain ? 0 : normal[side] < 0 ? -p[side] : p[side]);
                // With the grain along x, the point (30, 10, 20) gets 20 + 10 from the top and 10
                // + 20 from the front, so both sides have (0.3, 0.3) plus the start there and the
                // picture runs on over that edge.
                mapped.uvs.push_back(Vec2(p[u], around) * 0.01f + start);
            }
            mapped.triangles.push_back(at->second);
        }
    }
    return *this = std::move(mapped);
}

Shape& Shape::MapAround(uint32_t seed) {
    if (!uvs.empty()) return *this;
    Dice dice(seed);
    const Vec2 start(dice.Between(0, 3), dice.Between(0, 3));
    const Vec3 size = Bounds().Size();
    // Half the average of width and depth, so an oval gets one radius all around.
    const float radius = (size.x + size.z) / 4;

    Shape mapped;
    std::map<std::pair<uint32_t, int>, uint32_t> corners;
    for (size_t i = 0; i < triangles.size(); i += 3) {
        const uint32_t* t = &triangles[i];
        const Vec3 normal = glm::cross(points[t[1]] - points[t[0]], points[t[2]] - points[t[0]]);
        // Faces within about 37 degrees of level, such as a lid, are laid out from above, as an
        // angle would squeeze the picture together towards the middle.
        const bool isFlat = std::abs(normal.y) > .8f * glm::length(normal);
        // Around from the back, where the picture begins and ends.
        const auto turn = [&](uint32_t at) { return std::atan2(points[at].x, points[at].z); };
        // A triangle across the back can have corners at 170 and -170 degrees. The second lies
        // more than half a turn below the largest, so it becomes 190, and the triangle spans 20
        // degrees of the picture instead of 340. Such a corner gets its own copy of the point.
        const float middle = std::max({turn(t[0]), turn(t[1]), turn(t[2])});
        for (int k = 0; k < 3; k++) {
            float angle = turn(t[k]);
            const bool isBehind = middle - angle > kPi;
            if (isBehind) angle += 2 * kPi;
            const auto [at, isNew] = corners.try_emplace({t[k], isFlat ? 2 : isBehind}, uint32_t(mapped.points.size()));
            if (isNew) {
                const Vec3& p = points[t[k]];
                mapped.points.push_back(p);
                mapped.uvs.push_back((isFlat ? Vec2(p.x, p.z) : Vec2(p.y, angle * radius)) * 0.01f + start);
            }
            mapped.triangles.push_back(at->second);
        }
    }
    return *this = std::move(mapped);
}

Shape& Shape::Shade(float crease) {
    // Triangles without an area have no direction to look in.
    std::vector<uint32_t> solid;
    for (size_t i = 0; i < triangles.size(); i += 3) {
        const Vec3 area = glm::cross(points[triangles[i + 1]] - points[triangles[i]],
                                     points[triangles[i + 2]] - points[triangles[i]]);
        if (glm::dot(area, area) > 1e-9f) solid.insert(solid.end(), {triangles[i], triangles[i + 1], triangles[i + 2]});
    }
    triangles = std::move(solid);

    // Finds corners by place instead of index, as Map() has split points that still need a common
    // normal. Places are rounded to 0.002 cm, and 21 bits for each axis reach about 20 metres
    // either way before they wrap around.
    const auto key = [](Vec3 p) {
        const auto cell = [](float v) { return uint64_t(int64_t(std::lround(v * 500)) + (1 << 20)) & 0x1fffff; };
        return cell(p.x) << 42 | cell(p.y) << 21 | cell(p.z);
    };
    struct Face {
        Vec3 direction, weighted;
    };
    std::vector<Face> faces(triangles.size());  // one for each corner
    std::unordered_map<uint64_t, std::vector<uint32_t>> around;
    for (size_t i = 0; i < triangles.size(); i += 3) {
        const Vec3 p[] = {points[triangles[i]], points[triangles[i + 1]], points[triangles[i + 2]]};
        const Vec3 area = glm::cross(p[1] - p[0], p[2] - p[0]), direction = glm::normalize(area);
        for (int k = 0; k < 3; k++) {
            const float angle = ToRadians(AngleBetween(p[(k + 1) % 3] - p[k], p[(k + 2) % 3] - p[k]));
            // The cross product's length grows with the triangle's area. The angle at the corner
            // is a second weight, so cutting a flat face into more triangles doesn't give it more
            // say.
            faces[i + k] = {direction, area * angle};
            around[key(p[k])].push_back(uint32_t(i + k));
        }
    }
    // Directions are compared by their cosine, so a larger one means a smaller angle: a crease of
    // 60 degrees joins faces whose directions have a dot product of at least 0.5.
    const float limit = std::cos(ToRadians(crease));
    Shape shaded;
    std::unordered_map<uint64_t, std::vector<uint32_t>> made;  // by old index
    for (size_t corner = 0; corner < triangles.size(); corner++) {
        const uint32_t index = triangles[corner];
        Vec3 sum(0);
        for (const uint32_t other : around[key(points[index])])
            if (glm::dot(faces[other].direction, faces[corner].direction) >= limit) sum += faces[other].weighted;
        const float length = glm::length(sum);
        const Vec3 normal = length > 0 ? sum / length : faces[corner].direction;
        // Corners of one old point share a new one while their normals differ by less than about
        // 0.8 degrees. At a sharp edge each side gets its own copy, with the same uv.
        auto& same = made[index];
        const auto found = std::find_if(same.begin(), same.end(),
                                        [&](uint32_t i) { return glm::dot(shaded.normals[i], normal) > 0.9999f; });
        if (found != same.end()) {
            shaded.triangles.push_back(*found);
            continue;
        }
        same.push_back(uint32_t(shaded.points.size()));
        shaded.triangles.push_back(same.back());
        shaded.points.push_back(points[index]);
        shaded.normals.push_back(normal);
        if (!uvs.empty()) shaded.uvs.push_back(uvs[index]);
    }
    return *this = std::move(shaded);
}

Ref<Mesh> ToMesh(const Shape& shape) {
    auto mesh = Make<Mesh>();
    // Only the points change from centimetres to metres; the uvs are in metres already.
    for (const Vec3& point : shape.points) mesh->positions.push_back(point * 0.01f);
    mesh->normals = shape.normals;
    mesh->uvs = shape.uvs;
    mesh->parts = {shape.triangles};
    mesh->Changed();
    return mesh;
}

}  // namespace content
