#pragma once

#include <array>
#include <cmath>
#include <limits>
#include <optional>

#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

// The world is left-handed: x right, y up, z forward; metres and degrees. A plan point (x, y) is (x, height, y).
// A turn by +90 about up takes forward to right.
namespace engine {

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using Quat = glm::quat;
using Mat4 = glm::mat4;

inline constexpr float kPi = 3.14159265358979f;
inline constexpr Vec3 kUp{0, 1, 0}, kForward{0, 0, 1}, kRight{1, 0, 0};
inline const Quat kNoTurn{1, 0, 0, 0};

constexpr float ToRadians(float degrees) { return degrees * (kPi / 180); }
constexpr float ToDegrees(float radians) { return radians * (180 / kPi); }

// The nearest whole number; halves go to the even neighbour.
inline int Round(float value) { return int(std::nearbyint(value)); }
inline int Round(double value) { return int(std::nearbyint(value)); }
// The angle in [0, 360).
float WrapDegrees(float degrees);
// The unit vector; zero for one no longer than 0.00001.
Vec3 Normalized(Vec3 vector);
Vec2 Normalized(Vec2 vector);
// Equality of values that went through arithmetic: squared distance below 1e-10.
bool AlmostEqual(Vec3 a, Vec3 b);
bool AlmostEqual(Vec2 a, Vec2 b);
// Relative to the larger value, about 1e-6.
bool AlmostEqual(float a, float b);
// 0 to 180 degrees.
float AngleBetween(Vec3 a, Vec3 b);

// Degrees, applied about z, then x, then y.
Quat FromEuler(Vec3 degrees);
inline Quat FromEuler(float x, float y, float z) { return FromEuler({x, y, z}); }
// Each in [0, 360). At a pitch of +-90 the whole turn comes back in y.
Vec3 ToEuler(Quat rotation);
Quat TurnAbout(Vec3 axis, float degrees);
// The shortest turn from one direction to another.
Quat TurnBetween(Vec3 from, Vec3 to);
// Forward goes to `forward`, up as near to `up` as it gets. With both parallel: the shortest turn from forward.
Quat LookRotation(Vec3 forward, Vec3 up = kUp);

struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    friend bool operator==(const Color&, const Color&) = default;
    Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    static constexpr Color Bytes(int r, int g, int b, int a = 255) {
        return {r / 255.f, g / 255.f, b / 255.f, a / 255.f};
    }
};
Color Mix(Color from, Color to, float share);
inline Color operator*(Color a, Color b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }

// Left and bottom edge are inside, right and top outside.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;

    friend bool operator==(const Rect&, const Rect&) = default;
    float Right() const { return x + width; }
    float Top() const { return y + height; }
    Vec2 Center() const { return {x + width / 2, y + height / 2}; }
    Vec2 Size() const { return {width, height}; }
    bool Contains(Vec2 point) const { return point.x >= x && point.x < Right() && point.y >= y && point.y < Top(); }
    bool Overlaps(const Rect& other) const {
        return x < other.Right() && other.x < Right() && y < other.Top() && other.y < Top();
    }
};

struct Ray {
    Vec3 origin{0};
    Vec3 direction{0, 0, 1};  // of length 1

    Vec3 At(float distance) const { return origin + direction * distance; }
};

// An axis-aligned box. One that was never grown is empty: it holds nothing and has no size.
struct Box {
    Vec3 min{std::numeric_limits<float>::max()}, max{std::numeric_limits<float>::lowest()};

    static Box Around(Vec3 center, Vec3 size) { return {center - size * .5f, center + size * .5f}; }
    friend bool operator==(const Box&, const Box&) = default;
    bool IsEmpty() const { return min.x > max.x; }
    Vec3 Center() const { return IsEmpty() ? Vec3(0) : (min + max) * .5f; }
    Vec3 Size() const { return IsEmpty() ? Vec3(0) : max - min; }
    Vec3 Extents() const { return Size() * .5f; }
    void Grow(Vec3 point);
    void Grow(const Box& other);
    bool Overlaps(const Box& other) const;
    // 0 for a point inside.
    float SquaredDistance(Vec3 point) const;
    // The box around this one's corners after `matrix`.
    Box Transformed(const Mat4& matrix) const;
    // 0 to 3 on top, 4 to 7 below them; each ring runs (min x, min z), (max x, min z), (max x, max z), (min x, max z).
    std::array<Vec3, 8> Corners() const;
};

// The points p with dot(normal, p) + distance = 0.
struct Plane {
    Vec3 normal{0, 1, 0};
    float distance = 0;

    static Plane Through(Vec3 point, Vec3 normal);
    // Positive on the normal's side.
    float DistanceTo(Vec3 point) const { return glm::dot(normal, point) + distance; }
    Vec3 Closest(Vec3 point) const { return point - normal * DistanceTo(point); }
    // None when the ray runs along the plane or away from it.
    std::optional<float> Hit(const Ray& ray) const;
};

Mat4 Placement(Vec3 position, Quat rotation, Vec3 scale);

}  // namespace engine
