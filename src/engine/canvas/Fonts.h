#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/canvas/TextLayout.h"

typedef struct FT_FaceRec_* FT_Face;
typedef struct hb_font_t hb_font_t;

namespace engine {

// The packaged fonts: Inter, for each other script the Noto font named after it, and the icons. A font is a number, which
// stays the same while the program runs.
class Fonts {
public:
    // Parts of the font size, above and below the baseline; the same for every script, so that lines keep their places.
    static constexpr float kAscent = 0.96875f, kDescent = 0.2412f;
    // Shaping happens at this size, in pixels; what it answers counts 64ths of them.
    static constexpr int kShapingSize = 1000;

    // The one that draws a character; Inter when no font has it. What Inter lacks is taken from `neighbour` if possible.
    static uint16_t For(char32_t character, FontWeight weight, bool isItalic, uint16_t neighbour = 0);
    static bool Has(uint16_t font, char32_t character);
    // A file of the folder Fonts, without its extension.
    static uint16_t Named(const std::string& name);
    // Ready for shaping; nullptr when the file is missing or damaged.
    static FT_Face ForShaping(uint16_t font);
    // The same for HarfBuzz alone, which then remembers how each script is shaped.
    static hb_font_t* ForHarfBuzz(uint16_t font);

    static uint16_t Icons();
    // The glyph of an icon's name such as "home"; 0 when there is none.
    static uint32_t IconGlyph(std::string_view name);

    // How much of each pixel a glyph covers, the top row first.
    struct Bitmap {
        int left = 0, top = 0;  // from the origin on the baseline to the upper left pixel
        int width = 0, height = 0;
        std::vector<uint8_t> coverage;
    };
    // `shift`: how far right of a pixel's edge the origin stands, 0 to 1.
    static Bitmap Draw(uint16_t font, uint32_t glyph, float pixels, float shift);
};

}  // namespace engine
