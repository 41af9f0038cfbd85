#pragma once

#include <string>
#include <vector>

namespace app {

// One character of a line, drawn as the interface would draw it. The PDF writer can neither join letters nor embed the
// interface's fonts, so a heading brings its own outlines: every script that can be shown can be printed.
struct PdfLetter {
    static constexpr float kEm = 1000;  // units in the font's size

    std::string text;     // what it stands for, with its marks
    int width = 0;        // units to the next one
    std::string drawing;  // a PDF's path operators, from its left end on the baseline

    // From left to right. `line` as I18n hands it out.
    static std::vector<PdfLetter> Of(const std::string& line);
};

}  // namespace app
