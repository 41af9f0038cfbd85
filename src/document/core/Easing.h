#pragma once

// How an animation gets from one value to another: `value` runs from 0 to 1.
//
//     size = Easing::InOut(Easing::Quint, from, to, seconds / duration);
namespace document::Easing {

// From 0 to 1, slow at first.
using Curve = float (*)(float value);
float Quint(float value);
float Circ(float value);

// Slow at the start, at the end, at both.
float In(Curve curve, float start, float end, float value);
float Out(Curve curve, float start, float end, float value);
float InOut(Curve curve, float start, float end, float value);

// Overshoots and settles.
float Spring(float start, float end, float value);

}  // namespace document::Easing
