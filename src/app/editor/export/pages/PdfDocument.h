#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/base/Maths.h"

struct _HPDF_Doc_Rec;

namespace app {

using namespace engine;

// A document of A4 sheets on their sides, each with a heading over one framed picture. Lengths are points, from a
// sheet's lower left corner.
class PdfDocument {
public:
    static constexpr Vec2 kPage{842, 595};
    static constexpr float kMargin = 50, kFontSize = 18;

    PdfDocument();
    ~PdfDocument();
    PdfDocument(const PdfDocument&) = delete;

    // `heading` as I18n hands it out. `png` without an alpha channel, as Pictures::EncodePng() writes it: its data goes
    // in as it is. For anything else there is no page, and the answer is false.
    bool AddPage(const std::string& heading, std::string_view png);
    // The file; none without a page, or after an error, which is logged.
    std::optional<std::string> Save();

    // Where a picture of that many pixels stands.
    static Rect PlaceOf(Vec2 pixels);

private:
    _HPDF_Doc_Rec* document_;
    int pageCount_ = 0;
};

}  // namespace app
