#pragma once

// How an animation gets from one value to another: `value` runs from 0 to 1.
//
//     size = Easing::InOut(Easing::Quint, from, to, seconds / duration);
namespace document::Easing {

// From 0 to 1, slow at first.
using Curve = float (*)(float value);
float Quad(float value);
float Cubic(float value);
float Quart(float value);
float Quint(float value);
float Sine(float value);
float Expo(float value);
float Circ(float value);
float Bounce(float value);
float Back(float value);      // first a little the other way
float WideBack(float value);  // farther: for InOut
float Elastic(float value);

// Slow at the start, at the end, at both.
float In(Curve curve, float start, float end, float value);
float Out(Curve curve, float start, float end, float value);
float InOut(Curve curve, float start, float end, float value);

float Linear(float start, float end, float value);
// Degrees, the short way round.
float Clerp(float start, float end, float value);
// Overshoots and settles.
float Spring(float start, float end, float value);
// Out and back to 0, dying away.
float Punch(float amplitude, float value);

}  // namespace document::Easing
