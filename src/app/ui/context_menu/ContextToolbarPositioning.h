#pragma once

#include <vector>

#include "document/core/Alignment.h"
#include "engine/base/Maths.h"

namespace app {

using namespace engine;

// On which side of the selection a button stands in the ring.
using document::HorizontalAlign, document::VerticalAlign;

// Where the parts of the menu beside the selection go on the present screen. All rectangles are in interface units from
// the screen's upper left corner, y down. `captions`: the buttons have their names below them.
namespace ContextToolbarPositioning {

inline constexpr float ButtonSize = 40, ButtonPadding = 5, HorToolbarPadding = 10;

// The screen without what covers its edges.
Rect SafeScreen();

// ---- The ring: each button on its own, around something small ----
// Furniture that is too large for a ring, or too low on the screen.
bool NeedsBar(const Rect& object);
// What the ring stands around: the object without the parts beside which there is no room, and at least 50 x 50.
Rect RingRect(const Rect& object);
// Else the buttons gather at two corners.
bool IsEllipse(Vec2 ringSize);
// From the ring's middle, y up.
Vec2 GetEllipsePosition(HorizontalAlign align, VerticalAlign vAlign, Vec2 ringSize);
Rect PositionToEllipse(HorizontalAlign align, VerticalAlign vAlign, const Rect& ring, Vec2 button);
// One that is neither left nor right has no corner: it stands in the middle.
Rect PositionToCorners(HorizontalAlign align, VerticalAlign vAlign, const Rect& ring, Vec2 button, bool captions);

// ---- The bar: all buttons in one card ----
// On the wanted side of the object where there is room, else on the other one. `isClose`: 25 units nearer.
Rect PositionHorizontally(Vec2 bar, const Rect& object, bool prefersBelow, bool isClose);
Rect PositionVertically(Vec2 bar, const Rect& object, bool toTheRight, bool captions);

// ---- The row of further buttons ----
Rect PositionRowAtRing(Vec2 row, const Rect& ring, bool captions);
// On the side of a horizontal bar that faces away from the object.
Rect PositionRowAtBar(Vec2 row, const Rect& bar, bool isBarAbove);
Rect PositionRowAtScreenBottom(Vec2 row);

// The nearest place to `wanted` that lies on the safe screen and covers neither the object nor any of `taken`. Where
// there is none, the object may be covered.
Rect KeepClear(const Rect& wanted, const Rect& object, const std::vector<Rect>& taken);

}  // namespace ContextToolbarPositioning

}  // namespace app
