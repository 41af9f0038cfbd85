#pragma once

#include <optional>
#include <vector>

#include "document/core/Point.h"

// Plan geometry. Angles are degrees; left and counter-clockwise are meant with x to the right and y up.
namespace document::VectorUtils {

inline constexpr float FloatEpsilon = 1e-4f;

// ---- Angles and turns ----
// -180 to 180: negative when the cross product of a and b points down.
float GetAngle(Vec3 a, Vec3 b);
inline float GetAngle(Vec2 a, Vec2 b) { return GetAngle(Vec3(a.x, 0, a.y), Vec3(b.x, 0, b.y)); }
// The way from one set of angles to the other, the short way round on each axis.
Vec3 GetRotationDelta(Vec3 start, Vec3 end);

// Clockwise.
Vec2 Rotate(Vec2 point, Vec2 center, float angle);
// Counter-clockwise about the origin.
std::vector<Vec2> Rotate(const std::vector<Vec2>& vertices, float angle);
// The extents of a box of extents `vector` that was turned.
Vec3 RotateAbsolute(Vec3 vector, Quat rotation);
inline Vec3 RotateAbsolute(Vec3 vector, Vec3 eulerAngles) { return RotateAbsolute(vector, FromEuler(eulerAngles)); }

// ---- Values ----
// To hundredths; halves go to the even neighbour.
float Round(float value);
inline Vec2 Round(Vec2 v) { return {Round(v.x), Round(v.y)}; }
inline Vec3 Round(Vec3 v) { return {Round(v.x), Round(v.y), Round(v.z)}; }

// In every component.
bool Equal(Vec2 a, Vec2 b, float epsilon = FloatEpsilon);
bool Equal(Vec3 a, Vec3 b, float epsilon = FloatEpsilon);
inline bool Equal(Point a, Point b) { return Equal(Vec2(a), Vec2(b)); }
// Point by point.
bool Equal(const std::vector<Vec2>& a, const std::vector<Vec2>& b);
// 1 for zero.
inline Vec2 Sign(Vec2 v) { return {v.x < 0 ? -1 : 1, v.y < 0 ? -1 : 1}; }
inline Vec3 Sign(Vec3 v) { return {v.x < 0 ? -1 : 1, v.y < 0 ? -1 : 1, v.z < 0 ? -1 : 1}; }

// ---- Polygons: the corners in order, the last one joined to the first ----
using Polygon = std::vector<Vec2>;

float GetPolygonArea(const Polygon& polygon);
enum class PolygonCenterFormula { CenterOfMass, Center };  // Center: of the box around it
Vec2 GetPolygonCenter(const Polygon& polygon, PolygonCenterFormula formula);
// The centre of the area; of the box when there is no area.
Vec2 GetPolygonCentroid(const Polygon& polygon);
Size GetPolygonSize(const Polygon& polygon);
// Of two rooms that share a wall, a point on it is in one.
bool PolygonContainsPoint(const Polygon& polygon, Vec2 point);
// All corners of a clockwise outline point outwards.
bool IsConvex(const Polygon& polygon);
// The corner where the two edges at `index` meet after each was moved by half its depth; there may be fewer depths than
// edges. For a clockwise outline `inside` moves them inwards.
Vec2 GetShapePoint(const Polygon& shape, const std::vector<float>& depths, int index, bool inside);

// ---- Lines and segments ----
// Where the endless lines through the points cross.
std::optional<Vec2> LineIntersectionPoint(Vec2 a1, Vec2 a2, Vec2 b1, Vec2 b2);
// Where the segments cross. The tolerances let one reach a little beyond its ends.
std::optional<Vec2> SegmentsIntersection(Vec2 a1, Vec2 a2, Vec2 b1, Vec2 b2, float epsilonA, float epsilonB);
std::optional<Vec3> SegmentsIntersection(Vec3 a1, Vec3 a2, Vec3 b1, Vec3 b2);
bool IsPointOnLine(Vec2 point, Vec2 a1, Vec2 a2);
bool IsPointOnSegment(Vec2 point, Vec2 a1, Vec2 a2);

}  // namespace document::VectorUtils
