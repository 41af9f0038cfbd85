/*
 * Turns the lines of a text resource into named symbols and draws them at a requested size.
 * Reading checks the number of values per shape, and drawing relies on that when it indexes them.
 * The parsed list is shared by all callers and kept for the life of the process.
 */
#include "app/editor/scene/SymbolShapes.h"

#include <algorithm>
#include <map>

#include "app/editor/scene/PlanLook.h"
#include "document/core/ErrorHelper.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/resources/Resources.h"

namespace app {

namespace {

constexpr char kResource[] = "Gui/PlanView/symbols.txt";

// Counter-clockwise, in degrees.
void AddArc(std::vector<Vec2>& points, Vec2 center, Vec2 radius, float from, float to) {
    // So many that a large one is round from near.
    const float size = std::max(std::abs(radius.x), std::abs(radius.y)), step = size > .3f ? 3 : size > .1f ? 6 : 15;
    // Both ends are included, so there is one point more than steps: a quarter of radius .5 has 90
    // / 3 = 30 steps and 31 points. A tiny arc still gets two steps.
    const int steps = std::max(2, int(std::ceil(std::abs(to - from) / step)));
    for (int i = 0; i <= steps; i++) {
        const float angle = ToRadians(from + (to - from) * float(i) / float(steps));
        points.push_back(center + radius * Vec2(std::cos(angle), std::sin(angle)));
    }
}

// Expects `low` below `high` on both axes, and `round` at most half the shorter side. The corner
// centres are listed in the order of their quarters, from 0 to 90 degrees at the upper right, so
// that the arcs join into one outline.
std::vector<Vec2> RoundedBox(Vec2 low, Vec2 high, float round) {
    if (round <= 0) return {low, {high.x, low.y}, high, {low.x, high.y}};
    std::vector<Vec2> points;
    const Vec2 corners[] = {{high.x - round, high.y - round},
                            {low.x + round, high.y - round},
                            low + round,
                            {high.x - round, low.y + round}};
    for (int i = 0; i < 4; i++) AddArc(points, corners[i], Vec2(round), float(i * 90), float(i * 90 + 90));
    return points;
}

}  // namespace

std::vector<std::pair<std::string, SymbolShapes>> SymbolShapes::Read() {
    // How many numbers follow each word, for a symbol after its name. DrawOn reads the values by
    // index without asking again, so a new kind needs its count here and its branch there.
    static const std::map<std::string, size_t> kCounts = {{"symbol", 2}, {"box", 5}, {"circle", 3},
                                                          {"line", 4},   {"arc", 5}, {"sector", 5}};
    std::vector<std::pair<std::string, SymbolShapes>> symbols;
    for (const std::string& line : Split(Resources::Read(kResource, Resources::Kind::Any).value_or(""), "\n")) {
        const std::vector<std::string> words = Split(Trimmed(line), " ", false);
        if (words.empty() || words[0].starts_with('#')) continue;
        const bool isSymbol = words[0] == "symbol" && words.size() > 1;
        Shape shape{words[0], {}};
        // Text that is no number becomes 0 and still counts as a value.
        for (size_t i = isSymbol ? 2 : 1; i < words.size(); i++)
            shape.values.push_back(ParseFloat(words[i]).value_or(0));
        const auto count = kCounts.find(words[0]);
        // A shape before the first symbol is refused too, as there is nothing to add it to. A
        // refused line is logged and the reading goes on.
        if (count == kCounts.end() || shape.values.size() != count->second || (symbols.empty() && !isSymbol)) {
            document::ErrorHelper::LogError(Concat(kResource, ": this line says nothing: ", line));
        } else if (isSymbol) {
            symbols.emplace_back(words[1], SymbolShapes());
            symbols.back().second.size_ = {shape.values[0], shape.values[1]};
        } else {
            symbols.back().second.shapes_.push_back(std::move(shape));
        }
    }
    return symbols;
}

const SymbolShapes* SymbolShapes::Find(const std::string& name) {
    // Read at the first call and never freed, so the pointers handed out stay valid. Of two
    // symbols with the same name the first is found.
    static const auto* symbols = new auto(Read());
    const auto found =
        std::find_if(symbols->begin(), symbols->end(), [&](const auto& each) { return each.first == name; });
    return found == symbols->end() ? nullptr : &found->second;
}

void SymbolShapes::DrawOn(PlanDrawing& drawing, Vec2 size, const Colors& colors, float lineWidth) const {
    const Vec2 scale = size / size_;
    const float even = std::min(std::abs(scale.x), std::abs(scale.y));  // for what stays round
    // From the symbol's corner to its middle, then to the wanted size: in a symbol of 200 by 100
    // drawn at 1 by .5, the point (0, 0) lands at (-.5, -.25).
    const auto place = [&](float x, float y) { return (Vec2(x, y) - size_ / 2.f) * scale; };
    for (const Shape& shape : shapes_) {
        const auto& v = shape.values;
        std::vector<Vec2> points;
        if (shape.kind == "line") {
            drawing.Line({place(v[0], v[1]), place(v[2], v[3])}, colors.line, lineWidth);
        } else if (shape.kind == "box") {
            const Vec2 a = place(v[0], v[1]), b = place(v[0] + v[2], v[1] + v[3]);
            // A mirrored symbol swaps left and right, but RoundedBox needs them in order.
            const Vec2 low = glm::min(a, b), high = glm::max(a, b);
            points = RoundedBox(low, high, std::min(v[4] * even, std::min(high.x - low.x, high.y - low.y) / 2));
            drawing.Area(points, colors.fill);
            drawing.Line(points, colors.line, lineWidth, true);
        } else {
            // A table that is as large as its symbol is stretched with it; a hob's plate isn't.
            const bool isWhole = v[2] * 2 > std::min(size_.x, size_.y) * .9f;
            // In a symbol of 100 by 100, radius 50 is whole, as 100 > 90, and may become an
            // ellipse. Radius 20 isn't and takes the smaller scale on both axes. The sign keeps
            // arcs mirrored with the rest.
            const Vec2 radius = isWhole ? v[2] * scale : v[2] * even * glm::sign(scale);
            const bool isCircle = shape.kind == "circle";
            const float from = isCircle ? 0 : v[3], to = isCircle ? 360 : v[4];
            AddArc(points, place(v[0], v[1]), radius, from, to);
            const bool isClosed = to - from >= 360;
            // The last point of a full turn repeats the first.
            if (isClosed) points.pop_back();
            if (isCircle) drawing.Area(points, colors.fill);
            if (isCircle || shape.kind == "arc") drawing.Line(points, colors.line, lineWidth, isClosed);
            if (shape.kind != "sector") continue;
            // The middle closes the slice; a full turn needs none.
            if (!isClosed) points.push_back(place(v[0], v[1]));
            drawing.Area(points, PlanLook::Swept);
        }
    }
}

}  // namespace app
