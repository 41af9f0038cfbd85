/*
 * Works on vectors, rotations, colors, boxes and planes, with angles in degrees. Degenerate input
 * mostly gets a plain answer instead of a division by zero: a zero vector, no turn or an empty
 * optional. Normalized() decides what is too short to have a direction, and the rotations build on
 * it.
 */
#include "engine/base/Maths.h"

#include <algorithm>

namespace engine {

float WrapDegrees(float degrees) {
    // fmod() keeps the sign, so -90 stays -90 and becomes 270 below.
    const float wrapped = std::fmod(degrees, 360.f);
    if (wrapped >= 0) return wrapped;
    // A tiny negative angle plus 360 rounds to exactly 360, which must become 0 to stay below the
    // limit.
    return wrapped + 360 < 360 ? wrapped + 360 : 0;
}

Vec3 Normalized(Vec3 vector) {
    const float length = glm::length(vector);
    return length > 0.00001f ? vector / length : Vec3(0);
}

Vec2 Normalized(Vec2 vector) {
    const float length = glm::length(vector);
    return length > 0.00001f ? vector / length : Vec2(0);
}

// Compares squares, so the points may lie up to 0.00001 apart.
bool AlmostEqual(Vec3 a, Vec3 b) { return glm::dot(a - b, a - b) < 1e-10f; }
bool AlmostEqual(Vec2 a, Vec2 b) { return glm::dot(a - b, a - b) < 1e-10f; }
// The tolerance grows with the numbers: about 0.001 at 1000. The tiny floor lets 0 equal 0.
bool AlmostEqual(float a, float b) {
    return std::abs(a - b) <
           std::max(1e-6f * std::max(std::abs(a), std::abs(b)), 8 * std::numeric_limits<float>::denorm_min());
}

float AngleBetween(Vec3 a, Vec3 b) {
    const float lengths = std::sqrt(glm::dot(a, a) * glm::dot(b, b));
    // Rounding can push the cosine just past 1, where acos() gives NaN.
    return lengths < 1e-15f ? 0 : ToDegrees(std::acos(std::clamp(glm::dot(a, b) / lengths, -1.f, 1.f)));
}

Quat FromEuler(Vec3 degrees) {
    // The rightmost turn comes first: z, then x, then y.
    return TurnAbout(kUp, degrees.y) * TurnAbout(kRight, degrees.x) * TurnAbout(kForward, degrees.z);
}

Vec3 ToEuler(Quat rotation) {
    // R = Ry Rx Rz, so row 1 is (cx sz, cx cz, -sx) and column 2 is (sy cx, -sx, cy cx).
    const glm::mat3 m = glm::mat3_cast(glm::normalize(rotation));
    // glm stores columns first.
    const auto at = [&](int row, int column) { return m[column][row]; };
    const float sine = -at(1, 2), cosine = std::hypot(at(1, 0), at(1, 1));
    Vec3 angles;
    // With x at 90 or -90 degrees, y and z turn about the same line and can't be told apart. All
    // of it goes to y: (90, 30, 10) comes back as (90, 20, 0).
    if (cosine < 0.0005f) {
        angles = {std::copysign(90.f, sine), ToDegrees(std::atan2(-at(2, 0), at(0, 0))), 0};
    } else {
        angles.x = ToDegrees(std::atan2(sine, cosine));
        angles.y = ToDegrees(std::atan2(at(0, 2), at(2, 2)));
        angles.z = ToDegrees(std::atan2(at(1, 0), at(1, 1)));
    }
    return {WrapDegrees(angles.x), WrapDegrees(angles.y), WrapDegrees(angles.z)};
}

Quat TurnAbout(Vec3 axis, float degrees) {
    const float half = ToRadians(degrees) / 2, sine = std::sin(half);
    const Vec3 unit = Normalized(axis);
    return {std::cos(half), unit.x * sine, unit.y * sine, unit.z * sine};
}

Quat TurnBetween(Vec3 from, Vec3 to) {
    from = Normalized(from), to = Normalized(to);
    if (from == Vec3(0) || to == Vec3(0)) return kNoTurn;
    const float cosine = glm::dot(from, to);
    if (cosine < -0.999999f) {
        // Opposite directions have no cross product to turn about, so any axis at right angles
        // serves. kRight steps in where `from` is nearly vertical.
        const Vec3 side = std::abs(from.y) < 0.9f ? glm::cross(kUp, from) : glm::cross(kRight, from);
        return TurnAbout(side, 180);
    }
    const Vec3 axis = glm::cross(from, to);
    // Normalizing this halves the angle without trigonometry: at 90 degrees, (1, axis) shrinks to
    // a real part of 0.707, the cosine of 45.
    return glm::normalize(Quat(1 + cosine, axis.x, axis.y, axis.z));
}

Quat LookRotation(Vec3 forward, Vec3 up) {
    forward = Normalized(forward);
    if (forward == Vec3(0)) return kNoTurn;
    const Vec3 right = Normalized(glm::cross(up, forward));
    // `up` is zero or runs along `forward`, so it can't settle the roll.
    if (right == Vec3(0)) return TurnBetween(kForward, forward);
    return glm::normalize(glm::quat_cast(glm::mat3(right, glm::cross(forward, right), forward)));
}

Color Mix(Color from, Color to, float share) {
    // The share isn't clamped; beyond 0 to 1 it overshoots the two colors.
    const auto mix = [&](float a, float b) { return a + (b - a) * share; };
    return {mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b), mix(from.a, to.a)};
}

void Box::Grow(Vec3 point) { min = glm::min(min, point), max = glm::max(max, point); }

void Box::Grow(const Box& other) {
    if (!other.IsEmpty()) Grow(other.min), Grow(other.max);
}

bool Box::Overlaps(const Box& other) const {
    // Boxes that only touch overlap too.
    return glm::all(glm::lessThanEqual(min, other.max)) && glm::all(glm::lessThanEqual(other.min, max));
}

float Box::SquaredDistance(Vec3 point) const {
    // Zero for a point inside, since clamping leaves it where it is.
    const Vec3 away = point - glm::clamp(point, min, max);
    return glm::dot(away, away);
}

Box Box::Transformed(const Mat4& matrix) const {
    if (IsEmpty()) return *this;
    const Vec3 center = Vec3(matrix * Vec4(Center(), 1)), half = Extents();
    // Adding up absolute columns gives the upright box around the turned one without visiting
    // eight corners. Half sizes of 1, turned 45 degrees about y, reach 1.41, 1 and 1.41.
    const Vec3 reach =
        glm::abs(Vec3(matrix[0])) * half.x + glm::abs(Vec3(matrix[1])) * half.y + glm::abs(Vec3(matrix[2])) * half.z;
    return {center - reach, center + reach};
}

std::array<Vec3, 8> Box::Corners() const {
    // Four corners around the top, then those below them in the same order: i + 4 lies under i.
    return {Vec3{min.x, max.y, min.z}, {max.x, max.y, min.z}, {max.x, max.y, max.z}, {min.x, max.y, max.z},
            {min.x, min.y, min.z},     {max.x, min.y, min.z}, {max.x, min.y, max.z}, {min.x, min.y, max.z}};
}

Plane Plane::Through(Vec3 point, Vec3 normal) {
    const Vec3 unit = Normalized(normal);
    return {unit, -glm::dot(unit, point)};
}

std::optional<float> Plane::Hit(const Ray& ray) const {
    const float slope = glm::dot(normal, ray.direction);
    if (std::abs(slope) < 1e-9f) return {};
    const float along = -DistanceTo(ray.origin) / slope;
    // Planes behind the ray, or through its origin, aren't hit.
    if (along <= 0) return {};
    return along;
}

Mat4 Placement(Vec3 position, Quat rotation, Vec3 scale) {
    const glm::mat3 turn = glm::mat3_cast(rotation);
    // Scaling the columns of the turn means scale first, then turn, then move.
    return {Vec4(turn[0] * scale.x, 0), Vec4(turn[1] * scale.y, 0), Vec4(turn[2] * scale.z, 0), Vec4(position, 1)};
}

}  // namespace engine
