/*
 * Loads fonts by name, picks one that has a given character, and prepares faces for shaping and
 * for drawing glyphs. A font is known by its number, its place in a list that only grows, and the
 * other functions take that number. A face is shared between shaping and drawing, so its size is
 * set again whenever the two ask for different ones. Fonts and choices are kept for the life of
 * the program, without any locking.
 */
#include "engine/canvas/Fonts.h"

#include <hb-ft.h>
#include <hb.h>
#include <unicode/uchar.h>
#include <unicode/uscript.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <string>
#include <unordered_map>

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/resources/Resources.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace engine {

namespace {

struct Font {
    std::string name;
    // HarfBuzz reads from the same memory. The bytes must not be changed once the face is open.
    std::string bytes;  // FreeType reads from here as long as the face lives
    FT_Face face = nullptr;
    hb_font_t* shaping = nullptr;
    float size = 0;
};

struct Store {
    FT_Library library = nullptr;
    // Other tables store positions in this list, so entries must not be removed or reordered.
    std::vector<Font> fonts;
    std::map<std::string, uint16_t, std::less<>> byName;
    // The key is the character shifted left by one, with the lowest bit set for bold: U+4E2D in
    // bold is 0x9C5B.
    std::unordered_map<uint64_t, uint16_t> byCharacter;  // those that Inter lacks
};

Store& All() {
    static auto* store = [] {
        auto* made = new Store();
        FT_Init_FreeType(&made->library);
        return made;
    }();
    return *store;
}

FT_Face Sized(uint16_t number, float pixels) {
    Store& store = All();
    if (number >= store.fonts.size() || !store.fonts[number].face) return nullptr;
    Font& font = store.fonts[number];
    if (font.size != pixels) {
        // FreeType counts in 64ths of a point, and at 72 dots per inch a point is a pixel: 16
        // pixels become 1024.
        if (FT_Set_Char_Size(font.face, 0, FT_F26Dot6(std::lround(pixels * 64)), 72, 72) != 0) return nullptr;
        font.size = pixels;
    }
    return font.face;
}

std::string InterName(FontWeight weight, bool isItalic) {
    static const char* const kNames[] = {"Regular", "Medium", "SemiBold", "Bold"};
    // Italics come in two weights only: Regular and Medium share one, Semibold and Bold the other.
    if (isItalic) return weight < FontWeight::Semibold ? "Inter-Italic" : "Inter-BoldItalic";
    return std::string("Inter-") + kNames[int(weight)];
}

// Noto names its fonts after the scripts.
std::vector<std::string> NotoNames(char32_t character) {
    UErrorCode error = U_ZERO_ERROR;
    // The first of the scripts that share it: an Arabic question mark belongs to several.
    UScriptCode scripts[32];
    // A failed lookup, including more scripts than the array holds, is treated as the common
    // script.
    const bool isKnown = uscript_getScriptExtensions(UChar32(character), scripts, 32, &error) > 0 && U_SUCCESS(error);
    const UScriptCode script = isKnown ? scripts[0] : USCRIPT_COMMON;
    switch (script) {
        case USCRIPT_HAN:
        case USCRIPT_HIRAGANA:
        case USCRIPT_KATAKANA:
        case USCRIPT_HANGUL:
        case USCRIPT_BOPOMOFO: return {"NotoSansCJK"};
        case USCRIPT_COMMON:
        case USCRIPT_INHERITED:
            return {"NotoSans", "NotoSansSymbols", "NotoSansSymbols2", "NotoSansMath", "NotoSansCJK"};
        default: break;
    }
    std::string name = uscript_getName(script);
    // Script names of several words have underscores, the font names don't: "Old_Italic" leads to
    // "NotoSansOldItalic".
    std::erase(name, '_');
    return {"NotoSans" + name, "NotoSerif" + name, "NotoSans", "NotoSansCJK"};
}

}  // namespace

uint16_t Fonts::Named(const std::string& name) {
    Store& store = All();
    if (const auto found = store.byName.find(name); found != store.byName.end()) return found->second;
    const uint16_t number = uint16_t(store.fonts.size());
    // Entered before loading, so a font that is absent or damaged keeps a number without a face,
    // and its file isn't read again.
    store.byName[name] = number;
    Font& font = store.fonts.emplace_back();
    font.name = name;
    if (auto bytes = Resources::Read("Fonts/" + name, Resources::Kind::Font)) {
        font.bytes = std::move(*bytes);
        const auto* data = reinterpret_cast<const FT_Byte*>(font.bytes.data());
        if (FT_New_Memory_Face(store.library, data, FT_Long(font.bytes.size()), 0, &font.face) != 0 ||
            !FT_IS_SCALABLE(font.face)) {
            Log::Error("Fonts: " + name + " is damaged");
            if (font.face) FT_Done_Face(font.face);
            font.face = nullptr;
        }
    }
    return number;
}

// Tries Inter first, then the neighbour's font, then the choice remembered for this character, and
// only then searches the fallback fonts. If none has the character, Inter's number is returned all
// the same.
uint16_t Fonts::For(char32_t character, FontWeight weight, bool isItalic, uint16_t neighbour) {
    static uint16_t inter[2][4] = {{0xffff, 0xffff, 0xffff, 0xffff}, {0xffff, 0xffff, 0xffff, 0xffff}};
    uint16_t& main = inter[isItalic][int(weight)];
    if (main == 0xffff) main = Named(InterName(weight, isItalic));
    if (Has(main, character)) return main;
    // Number 0 counts as no neighbour. This choice isn't remembered, since it holds only next to
    // that neighbour.
    if (neighbour && neighbour != Icons() && Has(neighbour, character)) return neighbour;

    const bool isBold = weight >= FontWeight::Semibold;
    // Inter's number goes in first as the answer, so a character that no font has is searched for
    // only once. A search that succeeds overwrites it.
    const auto [entry, isNew] = All().byCharacter.try_emplace(uint64_t(character) << 1 | isBold, main);
    if (!isNew) return entry->second;
    for (const std::string& name : NotoNames(character))
        for (const char* suffix : {isBold ? "-Bold" : "-Regular", "-Regular"}) {
            // Bold Hebrew tries NotoSansHebrew-Bold, then NotoSansHebrew-Regular, then the serif
            // pair. For lighter weights both suffixes are equal, and the second round is a mere
            // lookup.
            const uint16_t font = Named(name + suffix);
            if (Has(font, character)) return All().byCharacter[uint64_t(character) << 1 | isBold] = font;
        }
    // Emoji, as outlines in the text's colour.
    if (const uint16_t font = Named("Symbola_hint"); Has(font, character))
        return All().byCharacter[uint64_t(character) << 1 | isBold] = font;
    return main;
}

bool Fonts::Has(uint16_t font, char32_t character) {
    const FT_Face face = font < All().fonts.size() ? All().fonts[font].face : nullptr;
    // Glyph 0 is the font's sign for a missing character.
    return face && FT_Get_Char_Index(face, character) != 0;
}

FT_Face Fonts::ForShaping(uint16_t font) { return Sized(font, kShapingSize); }

// Made on first use and kept; null if the font has no face. The number must come from Named(), as
// it isn't checked here.
hb_font_t* Fonts::ForHarfBuzz(uint16_t number) {
    Font& font = All().fonts[number];
    if (!font.shaping && font.face) {
        hb_blob_t* blob =
            hb_blob_create(font.bytes.data(), unsigned(font.bytes.size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr);
        hb_face_t* face = hb_face_create(blob, 0);
        font.shaping = hb_font_create(face);
        hb_font_set_scale(font.shaping, kShapingSize * 64, kShapingSize * 64);
        // Gives up only our own references: the HarfBuzz font holds its face, and that holds the
        // blob.
        hb_face_destroy(face);
        hb_blob_destroy(blob);
    }
    return font.shaping;
}

uint16_t Fonts::Icons() {
    static const uint16_t icons = Named("MaterialIcons-Regular");
    return icons;
}

uint32_t Fonts::IconGlyph(std::string_view name) {
    const FT_Face face = ForShaping(Icons());
    if (!face || name.empty()) return 0;
    // The font joins the letters of a name into its icon.
    hb_font_t* font = hb_ft_font_create_referenced(face);
    hb_buffer_t* buffer = hb_buffer_create();
    hb_buffer_add_utf8(buffer, name.data(), int(name.size()), 0, -1);
    hb_buffer_guess_segment_properties(buffer);
    hb_shape(font, buffer, nullptr, 0);
    unsigned count = 0;
    const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(buffer, &count);
    // A known name such as "home" joins into one glyph; an unknown one stays several and gives 0.
    // A single letter is always refused, because one glyph proves no joining there.
    const uint32_t glyph = count == 1 && name.size() > 1 ? glyphs[0].codepoint : 0;
    hb_buffer_destroy(buffer);
    hb_font_destroy(font);
    return glyph;
}

Fonts::Bitmap Fonts::Draw(uint16_t font, uint32_t glyph, float pixels, float shift) {
    Bitmap bitmap;
    // Returns an empty bitmap if the face is absent or any step fails.
    const FT_Face face = Sized(font, std::clamp(pixels, 1.f, 1000.f));
    if (!face || FT_Load_Glyph(face, glyph, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP) != 0) return bitmap;
    if (face->glyph->format != FT_GLYPH_FORMAT_OUTLINE) return bitmap;
    // Moves the outline by a fraction of a pixel before it is rendered: a shift of 0.25 is 16 of
    // FreeType's 64ths.
    FT_Outline_Translate(&face->glyph->outline, FT_Pos(std::lround(shift * 64)), 0);
    if (FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL) != 0) return bitmap;
    const FT_Bitmap& drawn = face->glyph->bitmap;
    bitmap = {face->glyph->bitmap_left, face->glyph->bitmap_top, int(drawn.width), int(drawn.rows), {}};
    bitmap.coverage.reserve(size_t(drawn.width) * drawn.rows);
    for (unsigned row = 0; row < drawn.rows; row++) {
        // Copied row by row because FreeType's rows may be padded: `pitch` is the step between
        // them, `width` the part that counts.
        const uint8_t* line = drawn.buffer + ptrdiff_t(row) * drawn.pitch;
        bitmap.coverage.insert(bitmap.coverage.end(), line, line + drawn.width);
    }
    return bitmap;
}

}  // namespace engine
