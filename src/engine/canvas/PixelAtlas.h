#pragma once

#include <array>
#include <cstdint>

#include "engine/scene/Texture.h"

namespace engine {

// Glyphs, round corners and soft shadows, each drawn once for the pixel size at which it is needed, and kept together in a
// few textures: white, with the coverage as alpha.
class PixelAtlas {
public:
    struct Region {
        Ref<Texture> texture;
        int x = 0, y = 0, width = 0, height = 0;  // pixels from the texture's lower left corner
        int left = 0, bottom = 0;                 // from a glyph's origin to its lower left pixel
    };
    // A square whose middle row and column stretch to any size.
    struct Shape {
        float radius = 0;   // all in pixels
        float outline = 0;  // 0: filled
        float blur = 0;     // the gaussian's sigma
        std::array<bool, 4> corners{true, true, true, true};  // which are round: bottom left, bottom right, top left, top right
        int Margin() const;  // how far the blur reaches out
        int Cell() const;    // from the square's edge to its middle pixel
    };

    // `quarter`: how many quarters of a pixel the origin stands right of a pixel's edge.
    static const Region& Glyph(uint16_t font, uint32_t glyph, float pixels, int quarter);
    static const Region& Of(const Shape& shape);
    // Plain white.
    static const Region& White();

    // Starts anew when too much has gathered; everything has to be drawn again then.
    static bool MakeRoom();
};

}  // namespace engine
