#pragma once

#include <algorithm>
#include <cmath>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/Maths.h"
#include "engine/base/Numbers.h"

namespace document {
using namespace engine;

// The same number, or both not a number.
inline bool IsSameFloat(float a, float b) { return a == b || (std::isnan(a) && std::isnan(b)); }

// A point of the plan, or of a surface's own 2D frame, in metres.
struct Point {
    float X = 0, Y = 0;

    constexpr Point() = default;
    constexpr Point(float x, float y) : X(x), Y(y) {}
    constexpr Point(Vec2 vector) : X(vector.x), Y(vector.y) {}
    constexpr operator Vec2() const { return {X, Y}; }

    friend bool operator==(Point a, Point b) { return IsSameFloat(a.X, b.X) && IsSameFloat(a.Y, b.Y); }
    friend Point operator+(Point a, Point b) { return {a.X + b.X, a.Y + b.Y}; }
    friend Point operator-(Point a, Point b) { return {a.X - b.X, a.Y - b.Y}; }
    friend Point operator*(float factor, Point point) { return {factor * point.X, factor * point.Y}; }

    float Magnitude() const { return std::sqrt(float(double(X) * X + double(Y) * Y)); }
    static float Distance(Point a, Point b) { return (a - b).Magnitude(); }
    std::string ToString() const { return Concat("(", X, ", ", Y, ")"); }
};

// A 2D extent in metres.
struct Size {
    float Width = 0, Height = 0;

    constexpr Size() = default;
    constexpr Size(float width, float height) : Width(width), Height(height) {}
    constexpr Size(Vec2 vector) : Width(vector.x), Height(vector.y) {}
    constexpr operator Vec2() const { return {Width, Height}; }

    float Max() const { return std::max(Width, Height); }
    float Min() const { return std::min(Width, Height); }
    float Square() const { return Width * Height; }
};

// The corners of a surface, in order, the last one joined to the first. The points never change in place, so copies
// share them; two outlines are equal only when they share their points.
class Outline {
public:
    Outline() = default;  // none: reads as no points
    Outline(std::vector<Vec2> points) : points_(std::make_shared<const std::vector<Vec2>>(std::move(points))) {}
    Outline(std::initializer_list<Vec2> points) : Outline(std::vector<Vec2>(points)) {}

    bool IsNone() const { return !points_; }
    const std::vector<Vec2>& Points() const {
        static const std::vector<Vec2> kNoPoints;
        return points_ ? *points_ : kNoPoints;
    }
    operator const std::vector<Vec2>&() const { return Points(); }
    auto begin() const { return Points().begin(); }
    auto end() const { return Points().end(); }
    size_t size() const { return Points().size(); }
    bool empty() const { return Points().empty(); }
    Vec2 operator[](size_t index) const { return Points()[index]; }

    friend bool operator==(const Outline& a, const Outline& b) = default;

private:
    std::shared_ptr<const std::vector<Vec2>> points_;
};

}  // namespace document
