#pragma once

#include "engine/canvas/Rectangle.h"

// One coordinate at a time, as layout code thinks. All in interface units.
namespace app {

using engine::Rectangle;

inline float GetPosX(const Rectangle& rect) { return rect.AnchoredPosition().x; }
inline float GetPosY(const Rectangle& rect) { return rect.AnchoredPosition().y; }
inline void SetPosX(Rectangle& rect, float x) { rect.SetAnchoredPosition({x, rect.AnchoredPosition().y}); }
inline void SetPosY(Rectangle& rect, float y) { rect.SetAnchoredPosition({rect.AnchoredPosition().x, y}); }

// The distance of each side from the same side of the anchor frame, inwards.
inline void SetLeft(Rectangle& rect, float distance) { rect.SetOffsetMin({distance, rect.OffsetMin().y}); }
inline void SetBottom(Rectangle& rect, float distance) { rect.SetOffsetMin({rect.OffsetMin().x, distance}); }
inline void SetRight(Rectangle& rect, float distance) { rect.SetOffsetMax({-distance, rect.OffsetMax().y}); }
inline void SetTop(Rectangle& rect, float distance) { rect.SetOffsetMax({rect.OffsetMax().x, -distance}); }

}  // namespace app
