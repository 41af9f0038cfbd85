#pragma once

#include <optional>
#include <vector>

#include "engine/base/Maths.h"

namespace document {

using namespace engine;

// Where something may lie so that all of it is within an outline: a sofa in a room, a picture on a wall. The answers
// depend on nothing but the question, so what is dragged along a wall can't tremble. Metres.
class FitInside {
public:
    using Polygon = std::vector<Vec2>;
    // `outline`: a simple polygon, either way round. `shape`: points around the thing's own origin; their hull counts.
    // `holes`: convex ones, such as walls that stand free.
    FitInside(Polygon outline, const std::vector<Vec2>& shape, std::vector<Polygon> holes = {});

    // With its origin there, it reaches no further beyond the outline than the tolerance.
    bool Fits(Vec2 place, float tolerance = .0005f) const;
    // The nearest such place; none when it fits nowhere.
    std::optional<Vec2> Nearest(Vec2 wanted) const;

    // From where to where a shape reaches along an axis of length one.
    static std::pair<float, float> SpanAlong(const Polygon& shape, Vec2 axis);

private:
    Polygon outline_, hull_;      // both counter-clockwise
    std::vector<Polygon> holes_;  // clockwise, so that what is free is on the left of every edge
};

}  // namespace document
