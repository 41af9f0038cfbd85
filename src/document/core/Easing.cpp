#include "document/core/Easing.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Maths.h"

namespace document::Easing {

using engine::kPi;

float Quint(float value) { return value * value * (value * value) * value; }
float Circ(float value) { return 1 - std::sqrt(1 - value * value); }

float In(Curve curve, float start, float end, float value) { return start + (end - start) * curve(value); }
float Out(Curve curve, float start, float end, float value) { return end - (end - start) * curve(1 - value); }
float InOut(Curve curve, float start, float end, float value) {
    const float middle = (start + end) / 2;
    return value < 0.5f ? In(curve, start, middle, 2 * value) : Out(curve, middle, end, 2 * value - 1);
}

float Spring(float start, float end, float value) {
    const float u = std::clamp(value, 0.f, 1.f);
    const float share = std::sin(u * kPi * (0.2f + 2.5f * u * u * u)) * std::pow(1 - u, 2.2f) + u;
    return start + (end - start) * share * (1 + 1.2f * (1 - u));
}

}  // namespace document::Easing
