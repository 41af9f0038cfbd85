// tool_PlanSymbols FOLDER PACKAGE: draws the symbols of the plan (FOLDER/symbols.txt) into PACKAGE/Gui/PlanView.
// Doors get a second picture in black and white.

#include <algorithm>
#include <cstdio>
#include <map>
#include <vector>

#include "engine/base/Files.h"
#include "engine/base/Maths.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/resources/Pictures.h"
#include "engine/scene/Texture.h"

using namespace engine;

namespace {

// Turns a short text into PNG pictures. Read makes symbols and their shapes from the lines, Draw
// asks DistanceTo how far each pixel's middle is from each shape, and Lay blends fill and line by
// that distance, which gives smooth edges. Shapes are kept in centimetres until Draw scales them.
// They are laid in the order of the text, so later ones cover earlier ones.
constexpr float kLine = 1.5f;  // centimetres
constexpr Color kGrey = Color::Bytes(128, 137, 147), kBlack = Color::Bytes(20, 20, 20), kSwept{1, 1, 1, .55f};

struct Shape {
    std::string kind;
    // By kind: box has corner, width, height and corner radius; circle has centre and radius; arc
    // and sector add the first and last angle in degrees; line has its two ends.
    std::vector<float> v;
};
struct Symbol {
    std::string name;
    Vec2 size;  // centimetres
    std::vector<Shape> shapes;
};

// How far a point is outside a shape; negative inside. Lines and arcs have no inside.
float DistanceTo(const Shape& shape, Vec2 p) {
    const auto& v = shape.v;
    const auto isBetween = [&](Vec2 offset) {  // the angles of an arc
        // Counted from the first angle, so an arc across zero needs a last angle above 360: from
        // 270 to 450, a point at 30 counts as 120 of 180. The last tenth of a degree lets in
        // points that rounding puts just before the start.
        const float angle = WrapDegrees(ToDegrees(std::atan2(offset.y, offset.x)) - v[3]);
        return angle <= v[4] - v[3] || angle > 359.9f;
    };
    if (shape.kind == "box") {
        const Vec2 half(v[2] / 2, v[3] / 2), edge = glm::abs(p - Vec2(v[0], v[1]) - half) - half + v[4];
        return glm::length(glm::max(edge, Vec2(0))) + std::min(std::max(edge.x, edge.y), 0.f) - v[4];
    }
    const Vec2 offset = p - Vec2(v[0], v[1]);
    if (shape.kind == "circle") return glm::length(offset) - v[2];
    if (shape.kind == "sector") return isBetween(offset) ? glm::length(offset) - v[2] : 1;
    if (shape.kind == "arc") return isBetween(offset) ? std::abs(glm::length(offset) - v[2]) : 1e3f;
    // The clamp holds the nearest point between the ends: for a line from 0,0 to 10,0, the point
    // 13,4 is measured from 10,0 and is 5 away.
    const Vec2 along = Vec2(v[2], v[3]) - Vec2(v[0], v[1]);
    return glm::length(offset - along * std::clamp(glm::dot(offset, along) / glm::dot(along, along), 0.f, 1.f));
}

void Lay(Color& below, Color above, float share) {
    const float alpha = above.a * std::clamp(share, 0.f, 1.f), sum = alpha + below.a * (1 - alpha);
    // Nothing on nothing stays as it is; mix would divide by zero.
    if (sum <= 0) return;
    const auto mix = [&](float a, float b) { return (a * alpha + b * below.a * (1 - alpha)) / sum; };
    below = {mix(above.r, below.r), mix(above.g, below.g), mix(above.b, below.b), sum};
}

std::string Draw(const Symbol& symbol, Color line) {
    // A symbol 100 wide gets the full 4 and 400 pixels, one 200 wide gets 2.56 and 512 pixels.
    const float scale = std::min(4.f, 512 / std::max(symbol.size.x, symbol.size.y));  // pixels for a centimetre
    const int width = Round(symbol.size.x * scale), height = Round(symbol.size.y * scale);
    std::vector<uint8_t> pixels;
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            Color color{1, 1, 1, 0};
            for (const Shape& shape : symbol.shapes) {
                const float distance = DistanceTo(shape, Vec2(float(x) + .5f, float(y) + .5f) / scale) * scale;
                const bool isSolid = shape.kind == "box" || shape.kind == "circle";
                // The share falls from 1 to 0 within half a pixel on both sides of the edge. The
                // fill goes first, so that the line stays visible on it. A sector has only its
                // fill.
                if (isSolid) Lay(color, Color(), .5f - distance);
                if (shape.kind == "sector") Lay(color, kSwept, .5f - distance);
                // The line of a solid shape lies within it, so that nothing is cut off at the picture's edge.
                else Lay(color, line, kLine * scale / 2 + .5f - std::abs(distance + (isSolid ? kLine * scale / 2 : 0)));
            }
            for (const float part : {color.r, color.g, color.b, color.a}) pixels.push_back(uint8_t(Round(part * 255)));
        }
    }
    const auto texture = Make<Texture>(width, height, std::move(pixels));
    texture->hasAlpha = true;
    return Pictures::EncodePng(*texture);
}

// One wrong line empties the whole result, so that no half-read set is drawn. Shapes belong to the
// last symbol above them.
std::vector<Symbol> Read(const std::string& text) {
    static const std::map<std::string, size_t> counts = {{"symbol", 2}, {"box", 5}, {"circle", 3},
                                                         {"line", 4},   {"arc", 5}, {"sector", 5}};
    std::vector<Symbol> symbols;
    for (const std::string& line : Split(text, "\n")) {
        std::vector<std::string> words = Split(Trimmed(line), " ", false);
        if (words.empty() || words[0].starts_with('#')) continue;
        Shape shape{words[0]};
        // A symbol's name stands before its numbers, so these start one word later.
        const bool isSymbol = words[0] == "symbol" && words.size() > 1;
        for (size_t i = isSymbol ? 2 : 1; i < words.size(); ++i) shape.v.push_back(ParseFloat(words[i]).value_or(0));
        const auto count = counts.find(words[0]);
        if (count == counts.end() || shape.v.size() != count->second || (symbols.empty() && !isSymbol)) {
            std::fprintf(stderr, "symbols.txt: this line says nothing: %s\n", line.c_str());
            return {};
        }
        if (isSymbol) symbols.push_back({words[1], {shape.v[0], shape.v[1]}, {}});
        else symbols.back().shapes.push_back(std::move(shape));
    }
    return symbols;
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "usage: %s RECIPES PACKAGE\n", arguments[0]);
        return 2;
    }
    const std::vector<Symbol> symbols = Read(ReadFile(Path(arguments[1]) / "symbols.txt").value_or(""));
    const Path folder = Path(arguments[2]) / "Gui" / "PlanView";
    // No symbols count as a failure, and a failed write doesn't keep the others from being tried.
    bool isWritten = !symbols.empty();
    for (const Symbol& symbol : symbols) {
        isWritten &= WriteFile(folder / (symbol.name + ".png"), Draw(symbol, kGrey));
        if (symbol.name.ends_with("door"))
            isWritten &= WriteFile(folder / (symbol.name + "_bw.png"), Draw(symbol, kBlack));
    }
    std::printf("Plan symbols: %zu\n", symbols.size());
    return isWritten ? 0 : 1;
}
