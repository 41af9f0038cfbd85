#pragma once

#include "engine/canvas/Rectangle.h"

// One coordinate at a time, as layout code thinks. All in interface units.
namespace app {

using engine::Rectangle;

inline float GetPosY(const Rectangle& rect) { return rect.AnchoredPosition().y; }
inline void SetPosX(Rectangle& rect, float x) { rect.SetAnchoredPosition({x, rect.AnchoredPosition().y}); }
inline void SetPosY(Rectangle& rect, float y) { rect.SetAnchoredPosition({rect.AnchoredPosition().x, y}); }

// The distance of each side from the same side of the anchor frame, inwards.
inline void SetLeft(Rectangle& rect, float distance) { rect.SetOffsetMin({distance, rect.OffsetMin().y}); }
inline void SetBottom(Rectangle& rect, float distance) { rect.SetOffsetMin({rect.OffsetMin().x, distance}); }
inline void SetRight(Rectangle& rect, float distance) { rect.SetOffsetMax({-distance, rect.OffsetMax().y}); }
inline void SetTop(Rectangle& rect, float distance) { rect.SetOffsetMax({rect.OffsetMax().x, -distance}); }

enum class Side { Left, Right, Up, Bottom };
// Lays it along one side of its parent, that thick. The two shares shorten it at its beginning.
inline void SetAnchors(Rectangle& rect, Side side, float size, float anchorX = 0, float anchorY = 0) {
    const bool isUpright = side == Side::Left || side == Side::Right, isFar = side == Side::Right || side == Side::Up;
    const float edge = isFar ? 1 : 0;
    rect.SetAnchors(isUpright ? engine::Vec2(edge, anchorY) : engine::Vec2(anchorX, edge),
                    isUpright ? engine::Vec2(edge, 1) : engine::Vec2(1, edge));
    rect.SetPivot(isUpright ? engine::Vec2(edge, 0.5f) : engine::Vec2(0.5f, edge));
    rect.SetSizeDelta(isUpright ? engine::Vec2(size, 0) : engine::Vec2(0, size));
    rect.SetAnchoredPosition({0, 0});
}

}  // namespace app
