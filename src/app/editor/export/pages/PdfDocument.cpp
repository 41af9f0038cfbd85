/*
 * Builds a PDF with libharu, going below its usual calls for pictures and fonts. AddPage() takes
 * the packed rows out of a PNG, then draws the heading, the picture, its frame and the bar at the
 * foot, in that order. Save() turns the finished document into bytes. Errors of the writer gather
 * in the document and are looked at in Save(), so an added page is no promise of a file.
 */
#include "app/editor/export/pages/PdfDocument.h"

#include <hpdf.h>
#include <hpdf_pages.h>

#include "app/editor/export/pages/PdfLetters.h"
#include "document/core/ErrorHelper.h"
#include "document/core/Settings.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace app {

namespace {

constexpr float kFrameWidth = 3;
constexpr Color kBarColor = Color::Bytes(229, 52, 102);

// ---- The writer's own objects ----

HPDF_Dict Add(HPDF_Dict parent, const char* key) {
    const HPDF_Dict dictionary = HPDF_Dict_New(parent->mmgr);
    HPDF_Dict_Add(parent, key, dictionary);
    return dictionary;
}

HPDF_Array AddArray(HPDF_Dict parent, const char* key, const std::vector<float>& numbers = {}) {
    const HPDF_Array array = HPDF_Array_New(parent->mmgr);
    for (const float number : numbers) HPDF_Array_AddReal(array, number);
    HPDF_Dict_Add(parent, key, array);
    return array;
}

void Write(HPDF_Stream stream, std::string_view bytes) {
    HPDF_Stream_Write(stream, reinterpret_cast<const HPDF_BYTE*>(bytes.data()), HPDF_UINT(bytes.size()));
}

HPDF_Dict NewStream(HPDF_Doc document, std::string_view bytes, HPDF_UINT filter = HPDF_STREAM_FILTER_FLATE_DECODE) {
    // The stream is entered in the document's table of objects, which owns it from here on; others
    // only refer to it.
    const HPDF_Dict stream = HPDF_DictStream_New(document->mmgr, document->xref);
    if (!stream) throw std::bad_alloc();
    stream->filter = filter;
    Write(stream->stream, bytes);
    return stream;
}

// Upper case with leading zeros: 10 in two digits is "0A". Higher digits than asked for are
// dropped.
std::string Hex(unsigned value, int digits) {
    std::string text;
    while (digits-- > 0) text += "0123456789ABCDEF"[value >> (4 * digits) & 15];
    return text;
}

// ---- The picture ----

struct PackedPicture {
    int width = 0, height = 0;
    std::string rows;  // filtered and deflated
};

std::optional<PackedPicture> Unwrap(std::string_view png) {
    // Four bytes, the highest first. It checks no bounds, so callers make sure that the bytes are
    // there.
    const auto number = [&](size_t at) {
        uint32_t value = 0;
        for (size_t i = at; i < at + 4; i++) value = value << 8 | uint8_t(png[i]);
        return value;
    };
    // The length is given because the text holds zeros, at which it would otherwise end.
    constexpr std::string_view kPlainColors("\x08\x02\0\0\0", 5);  // 8 bits of red, green and blue, row by row
    // 33 bytes are the signature of 8 and the header chunk of 25, so the fixed places read below
    // exist.
    if (png.size() < 33 || !png.starts_with("\x89PNG") || png.substr(24, 5) != kPlainColors) return {};
    PackedPicture picture{int(number(16)), int(number(20))};
    // A chunk is its length, its kind, the data and a checksum, 12 bytes besides the data. The
    // header at 8 has 13 bytes of data, so the next chunk starts at 33.
    for (size_t at = 8; at + 12 <= png.size(); at += size_t(number(at)) + 12) {
        const std::string_view kind = png.substr(at + 4, 4);
        // The deflated data may be split over several chunks, which only together make one stream.
        if (kind == "IDAT") picture.rows += png.substr(at + 8, number(at));
        // Only a file that reaches its end chunk counts; one that breaks off gives nothing.
        if (kind == "IEND" && picture.width > 0 && picture.height > 0) return picture;
    }
    return {};
}

// A PDF knows PNG's packing, so nothing is unpacked and packed again.
HPDF_Image NewImage(HPDF_Doc document, const PackedPicture& picture) {
    const HPDF_Dict image = NewStream(document, picture.rows, HPDF_STREAM_FILTER_NONE);
    // The writer draws only dictionaries that carry this mark.
    image->header.obj_class |= HPDF_OSUBCLASS_XOBJECT;
    // Naming the filter in the usual way would make the writer apply it once more.
    image->write_fn = [](HPDF_Dict, HPDF_Stream out) { return HPDF_Stream_WriteStr(out, "/Filter /FlateDecode\n"); };
    HPDF_Dict_AddName(image, "Type", "XObject");
    HPDF_Dict_AddName(image, "Subtype", "Image");
    HPDF_Dict_AddName(image, "ColorSpace", "DeviceRGB");
    HPDF_Dict_AddNumber(image, "Width", picture.width);
    HPDF_Dict_AddNumber(image, "Height", picture.height);
    HPDF_Dict_AddNumber(image, "BitsPerComponent", 8);
    const HPDF_Dict packing = Add(image, "DecodeParms");
    // Tells readers that each row starts with a byte naming its PNG filter. Colors and Columns
    // give the row's length: 100 pixels take 1 + 300 bytes.
    HPDF_Dict_AddNumber(packing, "Predictor", 15);
    HPDF_Dict_AddNumber(packing, "Colors", 3);
    HPDF_Dict_AddNumber(packing, "Columns", picture.width);
    return image;
}

// ---- The heading ----

// What readers copy and search for.
std::string TextOfCodes(const std::vector<PdfLetter>& letters) {
    std::string map =
        "/CIDInit /ProcSet findresource begin\n12 dict begin\nbegincmap\n"
        "/CIDSystemInfo << /Registry (Adobe) /Ordering (UCS) /Supplement 0 >> def\n"
        "/CMapName /Adobe-Identity-UCS def\n/CMapType 2 def\n1 begincodespacerange\n<00> <FF>\nendcodespacerange\n";
    // Maps each code to its text in UTF-16, which may be several characters: an A in third place
    // gives <03> <0041>.
    for (size_t i = 0; i < letters.size(); i++) {
        map += "1 beginbfchar\n<" + Hex(unsigned(i + 1), 2) + "> <";
        for (const char16_t unit : ToUtf16(letters[i].text)) map += Hex(unit, 4);
        map += ">\nendbfchar\n";
    }
    return map + "endcmap\nCMapName currentdict /CMap defineresource pop\nend\nend\n";
}

// An embedded font of just these letters, with the codes 1, 2, 3, ...
HPDF_Dict NewFont(HPDF_Doc document, const std::vector<PdfLetter>& letters) {
    const HPDF_Dict font = HPDF_Dict_New(document->mmgr);
    HPDF_Xref_Add(document->xref, font);
    HPDF_Dict_AddName(font, "Type", "Font");
    HPDF_Dict_AddName(font, "Subtype", "Type3");
    HPDF_Dict_AddNumber(font, "FirstChar", 1);
    HPDF_Dict_AddNumber(font, "LastChar", int(letters.size()));
    constexpr float kEm = PdfLetter::kEm;
    AddArray(font, "FontBBox", {-kEm, -kEm / 2, 2 * kEm, 1.5f * kEm});
    // Scales letter units to font sizes: a width of 500 at size 18 becomes 9 points.
    AddArray(font, "FontMatrix", {1 / kEm, 0, 0, 1 / kEm, 0, 0});
    const HPDF_Array widths = AddArray(font, "Widths"), names = AddArray(Add(font, "Encoding"), "Differences");
    const HPDF_Dict drawings = Add(font, "CharProcs");
    // The names that follow belong to the codes from 1 on, so they must be added in the order of
    // the letters.
    HPDF_Array_AddNumber(names, 1);
    for (size_t i = 0; i < letters.size(); i++) {
        const std::string name = Concat("letter", i + 1);
        HPDF_Array_AddNumber(widths, letters[i].width);
        HPDF_Array_AddName(names, name.c_str());
        // A drawing has to open with its width, the same as in Widths; d0 leaves the colour to the
        // page.
        HPDF_Dict_Add(drawings, name.c_str(),
                      NewStream(document, Concat(letters[i].width, " 0 d0\n", letters[i].drawing)));
    }
    HPDF_Dict_Add(font, "ToUnicode", NewStream(document, TextOfCodes(letters)));
    return font;
}

void DrawHeading(HPDF_Doc document, HPDF_Page page, const std::string& heading) {
    std::vector<PdfLetter> letters = PdfLetter::Of(heading);
    if (letters.empty()) return;
    // Codes are single bytes and start at 1, so a longer heading is cut after 255 letters.
    letters.resize(std::min<size_t>(letters.size(), 255));
    float width = 0;  // in font sizes
    std::string codes;
    for (size_t i = 0; i < letters.size(); i++)
        width += float(letters[i].width) / PdfLetter::kEm, codes += Hex(unsigned(i + 1), 2);
    constexpr Vec2 kPage = PdfDocument::kPage;
    // A long heading shrinks to the room between the margins: 50 font sizes wide, it gets 742 / 50
    // = 14.84 points. A short one keeps 18.
    const float size = std::min(PdfDocument::kFontSize, (kPage.x - 2 * PdfDocument::kMargin) / width);
    const Vec2 start((kPage.x - width * size) / 2, kPage.y - PdfDocument::kMargin / 2 - PdfDocument::kFontSize / 2);
    const char* font = HPDF_Page_GetLocalFontName(page, NewFont(document, letters));
    if (!font) return;
    // Written straight into the page's content, as the writer's own text calls accept only fonts
    // that it has made itself.
    Write(static_cast<HPDF_PageAttr>(page->attr)->stream,
          Concat("BT /", font, " ", size, " Tf ", Round(start.x), " ", Round(start.y), " Td <", codes, "> Tj ET\n"));
}

// Along the foot of the page.
void DrawBar(HPDF_Page page) {
    HPDF_Page_SetRGBFill(page, kBarColor.r, kBarColor.g, kBarColor.b);
    HPDF_Page_SetRGBStroke(page, kBarColor.r, kBarColor.g, kBarColor.b);
    // The outline still has the line width that AddPage() set for the frame, so 1.5 points are
    // added on each side and the bar looks 7 high, not 4.
    HPDF_Page_Rectangle(page, 12, 12, PdfDocument::kPage.x - 24, 4);
    HPDF_Page_FillStroke(page);
}

}  // namespace

// Without an error handler the writer doesn't interrupt anything; it remembers the error for
// HPDF_GetError().
PdfDocument::PdfDocument() : document_(HPDF_New(nullptr, nullptr)) {
    if (!document_) throw std::bad_alloc();
    HPDF_SetCompressionMode(document_, HPDF_COMP_TEXT);
    HPDF_SetInfoAttr(document_, HPDF_INFO_CREATOR, document::Settings::AppName().c_str());
}

// Frees the pages, fonts and streams along with the document.
PdfDocument::~PdfDocument() { HPDF_Free(document_); }

Rect PdfDocument::PlaceOf(Vec2 pixels) {
    // The smaller ratio wins, so the picture keeps its shape and small ones are enlarged. 1484 x
    // 495 pixels in the room of 742 x 495 become 742 x 247.5, at 50 and 173.75. Neither side may
    // be 0.
    const Vec2 fit = (kPage - 2 * kMargin) / pixels, size = pixels * std::min(fit.x, fit.y);
    return {(kPage.x - size.x) / 2, (kPage.y - size.y) / 2, size.x, size.y};
}

bool PdfDocument::AddPage(const std::string& heading, std::string_view png) {
    // Read before the page is made, so that a refused picture leaves no empty sheet behind.
    const auto picture = Unwrap(png);
    if (!picture) return document::ErrorHelper::LogError("The picture of a PDF page can't be read"), false;
    const HPDF_Page page = HPDF_AddPage(document_);
    if (!page) return false;
    HPDF_Page_SetWidth(page, kPage.x), HPDF_Page_SetHeight(page, kPage.y);
    DrawHeading(document_, page, heading);
    const Rect place = PlaceOf({picture->width, picture->height});
    HPDF_Page_DrawImage(page, NewImage(document_, *picture), place.x, place.y, place.width, place.height);
    // Around the picture, so that it covers none of it.
    HPDF_Page_SetLineWidth(page, kFrameWidth);
    // A line is painted half to each side of its path, hence the path runs half a width outside.
    HPDF_Page_Rectangle(page, place.x - kFrameWidth / 2, place.y - kFrameWidth / 2, place.width + kFrameWidth,
                        place.height + kFrameWidth);
    HPDF_Page_Stroke(page);
    // Comes after the frame, since it changes the colours of the page.
    DrawBar(page);
    pageCount_++;
    return true;
}

std::optional<std::string> PdfDocument::Save() {
    if (pageCount_ == 0) return {};
    // Also finds errors from the drawing calls in AddPage(), whose answers aren't looked at there.
    if (HPDF_GetError(document_) != HPDF_OK || HPDF_SaveToStream(document_) != HPDF_OK) {
        document::ErrorHelper::LogError("The PDF writer failed with 0x" + Hex(unsigned(HPDF_GetError(document_)), 4));
        return {};
    }
    HPDF_UINT32 size = HPDF_GetStreamSize(document_);
    std::string bytes(size, '\0');
    // `size` goes in as the room and comes back as the bytes read; a short read gives no file.
    HPDF_ReadFromStream(document_, reinterpret_cast<HPDF_BYTE*>(bytes.data()), &size);
    return size == bytes.size() ? std::optional(std::move(bytes)) : std::nullopt;
}

}  // namespace app
