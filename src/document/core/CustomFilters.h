#pragma once

#include <algorithm>

#include "document/core/TextureUtils.h"

namespace document {

// A window of grey values, both ends included.
struct Threshold {
    Threshold() = default;
    Threshold(int a, int b) : min(uint8_t(std::min(a, b))), max(uint8_t(std::max(a, b))) {}

    // A mask for a picture of three channels: 255 where its grey lies in the window, else 0.
    ImageMatrix Set(const ImageMatrix& picture) const;

    uint8_t min = 128, max = 255;
};

// Filters for photographs. Each answers a new picture of the same size.
class CustomFilters {
public:
    // Takes a light background away from a picture of three channels: what is lighter than `threshold` (0 to 255), and
    // `border` pixels around it. Each pixel of the answer is the picture's own and opaque, or four zeros.
    static ImageMatrix BR3(const ImageMatrix& picture, int threshold, int border);
    // A mask without its outermost pixels. The picture's own edge takes none away.
    static ImageMatrix Erodion(const ImageMatrix& mask);
};

}  // namespace document
