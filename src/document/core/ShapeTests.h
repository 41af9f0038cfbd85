#pragma once

#include "document/core/VectorUtils.h"

// Whether an outline can be that of a room. Left and counter-clockwise are meant with x to the right and y up.
namespace document::VectorUtils {

// Clockwise.
bool IsInsideOutShape(const Polygon& shape);
// Counter-clockwise, without doubled points, and no edge crosses another.
bool IsValidShape(const Polygon& shape);
// The segments cross or touch. Two on one line always pass.
bool IsLineIntersection(Vec2 a1, Vec2 a2, Vec2 b1, Vec2 b2);

}  // namespace document::VectorUtils
