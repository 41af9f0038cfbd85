/*
 * Shapes the course of an animation between two values. A curve maps progress from 0 to 1 onto a
 * share of the way; In scales it to the wanted range, Out runs it mirrored from the far end, and
 * InOut joins the two at the middle. Linear, Clerp, Spring and Punch take no curve and work on
 * their own.
 */
#include "document/core/Easing.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Maths.h"

namespace document::Easing {

using engine::kPi;

namespace {

// Negative while `value` is below overshoot / (overshoot + 1), and exactly 1 at the end. With
// 1.70158 it dips to about -0.1 near 0.42.
float BackBy(float value, float overshoot) { return value * value * ((overshoot + 1) * value - overshoot); }

}  // namespace

float Quad(float value) { return value * value; }
float Cubic(float value) { return value * value * value; }
float Quart(float value) { return Quad(Quad(value)); }
float Quint(float value) { return value * value * (value * value) * value; }
float Sine(float value) { return 1 - std::cos(value * kPi / 2); }
float Expo(float value) { return std::exp2(10 * (value - 1)); }
float Circ(float value) { return 1 - std::sqrt(1 - value * value); }
float Back(float value) { return BackBy(value, 1.70158f); }
// Dips to about -0.2. InOut applies a curve to half the distance, so this is again a tenth of the
// whole way.
float WideBack(float value) { return BackBy(value, 1.70158f * 1.525f); }

float Bounce(float value) {
    const float left = (1 - value) * 2.75f;  // the last and highest bounce comes last
    // Parabolas that touch 0 where they meet. At 0.5 `left` is 1.375, which falls in the second: 1
    // - 0.015625 - 0.75 = 0.234375.
    for (const auto& [until, middle, height] : {std::array{1.f, 0.f, 0.f}, {2.f, 1.5f, 0.75f}, {2.5f, 2.25f, 0.9375f}})
        if (left < until) return 1 - Quad(left - middle) - height;
    return 1 - Quad(left - 2.625f) - 0.984375f;
}

float Elastic(float value) {
    // The formula leaves a small remainder at 0, so the ends are returned exactly.
    if (value == 0 || value == 1) return value;
    return -std::exp2(10 * (value - 1)) * std::sin((value - 1 - 0.075f) * 2 * kPi / 0.3f);
}

float In(Curve curve, float start, float end, float value) { return start + (end - start) * curve(value); }
float Out(Curve curve, float start, float end, float value) { return end - (end - start) * curve(1 - value); }
float InOut(Curve curve, float start, float end, float value) {
    const float middle = (start + end) / 2;
    return value < 0.5f ? In(curve, start, middle, 2 * value) : Out(curve, middle, end, 2 * value - 1);
}

float Linear(float start, float end, float value) { return start + (end - start) * std::clamp(value, 0.f, 1.f); }

float Clerp(float start, float end, float value) {
    // From 350 to 10 the end becomes 370, so halfway is 360: results can lie outside 0 to 360.
    if (end - start > 180) end -= 360;
    else if (end - start < -180) end += 360;
    return start + (end - start) * value;
}

float Spring(float start, float end, float value) {
    // Beyond 1 the power below would have a negative base and give NaN.
    const float u = std::clamp(value, 0.f, 1.f);
    const float share = std::sin(u * kPi * (0.2f + 2.5f * u * u * u)) * std::pow(1 - u, 2.2f) + u;
    return start + (end - start) * share * (1 + 1.2f * (1 - u));
}

float Punch(float amplitude, float value) {
    // At 1 the wave hasn't quite died away; the exact 0 keeps a remainder from staying behind.
    return value == 0 || value == 1 ? 0 : amplitude * std::exp2(-10 * value) * std::sin(value * 2 * kPi / 0.3f);
}

}  // namespace document::Easing
