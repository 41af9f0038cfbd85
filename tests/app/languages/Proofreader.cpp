/*
 * Looks over the labels that can be seen on the active canvases and returns a sentence for each
 * flaw, or an empty list. Proofread settles the layout first, since all checks measure it, and
 * then asks FlawOf about each label alone. On the screen's canvas it also compares labels of one
 * panel with each other, and at last FindCrowding compares the buttons of each toolbar. Sizes are
 * judged in the units of the layout, and overlaps in pixels.
 */
#include "app/languages/Proofreader.h"

#include <algorithm>

#include "app/ui/toolbars/Toolbar.h"
#include "document/core/I18n.h"
#include "document/core/ReadingOrder.h"
#include "engine/base/Text.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/ScrollView.h"
#include "engine/scene/Camera.h"

using namespace engine;

namespace {

// The nearest one on the label's own object or on those above it, or null.
template <class Part>
const Part* Above(const Label& label) {
    for (const SceneObject* each = &label.Owner(); each; each = each->Parent())
        if (const Part* part = each->Get<Part>()) return part;
    return nullptr;
}

bool IsSeen(const Label& label) {
    // Each group is judged by itself, so one nearly transparent group anywhere above hides the
    // label.
    for (const SceneObject* each = &label.Owner(); each; each = each->Parent())
        if (const auto* group = each->Get<TransparencyGroup>(); group && group->Alpha() < .01f) return false;
    return label.IsEnabled() && !IsBlank(label.Text()) && label.Alpha() >= .01f;
}

// Where its letters are, in pixels.
Rect InkOf(const Label& label) {
    const TextLayout& laid = label.Laid();
    const Rect area = label.Area().ScreenRect(), own = label.Area().LocalRect();
    // The smallest left edge is asked of the lines, so there must be at least one; blank labels
    // are sorted out before. A unit at each side and two above and below are left off as empty
    // margin: a text of 100 by 20 at scale 2 gives 196 by 32 pixels.
    const float left = std::ranges::min(laid.Lines(), {}, &TextLayout::Line::left).left, scale = Canvas::Scale();
    const float bottom = label.Origin().y - laid.Size().y - own.y;
    return {area.x + (left + 1) * scale, area.y + (bottom + 2) * scale, (laid.Size().x - 2) * scale,
            (laid.Size().y - 4) * scale};
}

// The bar, sheet or box that it is part of; what scrolls is a panel of its own.
const SceneObject* PanelOf(const Label& label) {
    if (const auto* scroll = Above<ScrollView>(label)) return &scroll->Owner();
    // Climbs until the grandparent is the screen's canvas, so a panel is what lies two levels
    // below it.
    const SceneObject* panel = &label.Owner();
    while (panel->Parent()->Parent() && panel->Parent()->Parent() != &Canvas::Screen().Owner()) panel = panel->Parent();
    return panel;
}

// Prepared text must already hold the joined forms, U+FE80 to U+FEFC, and other text must hold the
// typed letters, U+0622 to U+064A. The lengthening stroke U+0640 counts as neither, since it looks
// the same in both.
bool IsDrawnBackwards(const Label& label) {
    const TextOrder order = label.Order() == TextOrder::Default ? TextLayout::DefaultOrder() : label.Order();
    return std::ranges::any_of(ToCharacters(label.Text()), [&](char32_t letter) {
        const bool isTyped = letter >= 0x622 && letter <= 0x64A && letter != 0x640,
                   isJoined = letter >= 0xFE80 && letter <= 0xFEFC;
        return order == TextOrder::Prepared ? isTyped : isJoined;
    });
}

// Tells only the first flaw it finds, wording before size, because a key or a missing glyph makes
// the measures meaningless.
std::string FlawOf(const Label& label) {
    const std::string text = document::ToReadingOrder(label.Text());
    const TextLayout& laid = label.Laid();
    const Vec2 place = label.Area().Size();
    if ((text.size() > 1 && text[0] == '#' && std::isalpha(uint8_t(text[1]))) || Contains(text, "{0}"))
        return "is a key";
    // Many keys are English words.
    if (std::isupper(uint8_t(text[0])) && std::islower(uint8_t(text[1])) &&
        document::I18n::Translate(text) != document::I18n::Drawn(text))
        return "isn't translated";
    // Index 0 is what a font draws for a character it doesn't have.
    if (std::ranges::count(laid.Glyphs(), 0u, &TextLayout::Glyph::index)) return "lacks a glyph";
    if (IsDrawnBackwards(label)) return "is drawn backwards";
    if (Above<Canvas>(label) != &Canvas::Screen()) return "";  // in the plan, a text makes its own place
    // A little slack is allowed for rounding: in a place 100 wide a text of 100.8 passes, and one
    // of 101.5 doesn't.
    if (laid.IsCut() || laid.Size().x > place.x + 1 || laid.Size().y > place.y + 2)
        return Concat("doesn't fit into ", int(place.x), " x ", int(place.y));
    if (laid.HasBrokenWord()) return Concat("is torn inside a word at ", int(place.x));
    const Rect ink = InkOf(label);
    const Vec2 screen = Camera::ScreenSize();
    // What scrolls may well lie outside until it is scrolled into view.
    if (!Above<ScrollView>(label) && (ink.x < 0 || ink.y < 0 || ink.Right() > screen.x || ink.Top() > screen.y))
        return "leaves the screen";
    return "";
}

std::string Quoted(const Label& label) {
    return Concat(label.Owner().Parent()->Name(), "/", label.Owner().Name(), " \"",
                  Replaced(document::ToReadingOrder(label.Text()), "\n", "|"), "\"");
}

// In a bar, no button lies on another one or on the joystick.
void FindCrowding(const SceneObject& bar, std::vector<std::string>& flaws) {
    std::vector<const SceneObject*> parts;
    for (const Button* button : bar.GetAllBelow<Button>(false)) parts.push_back(&button->Owner());
    if (const auto joystick = bar.Find("Joystick"); joystick && joystick->IsActive()) parts.push_back(joystick.Get());
    // A pixel is taken off each side, so that buttons may touch without lying on each other.
    const auto placeOf = [&](size_t index) {
        const Rect place = Rectangle::Of(parts[index])->ScreenRect();
        return Rect{place.x + 1, place.y + 1, place.width - 2, place.height - 2};
    };
    for (size_t one = 0; one < parts.size(); one++)
        for (size_t other = 0; other < one; other++)
            if (placeOf(one).Overlaps(placeOf(other)))
                flaws.push_back(parts[one]->Name() + " lies on " + parts[other]->Name());
}

}  // namespace

std::vector<std::string> Proofread() {
    // Places may be out of date after a change, so they are computed before anything is measured.
    Layout::Now();
    std::vector<std::string> flaws;
    for (const Canvas* canvas : Canvas::Active()) {
        std::vector<const Label*> read;
        for (const Label* label : canvas->Owner().GetAllBelow<Label>(false)) {
            if (!IsSeen(*label)) continue;
            if (const std::string flaw = FlawOf(*label); !flaw.empty()) flaws.push_back(Quoted(*label) + " " + flaw);
            if (canvas != &Canvas::Screen()) continue;
            // Compared only with labels read earlier, so a pair is told once. Different panels may
            // overlap, as a box lies over the screen behind it.
            for (const Label* other : read)
                if (InkOf(*other).Overlaps(InkOf(*label)) && PanelOf(*other) == PanelOf(*label))
                    flaws.push_back(Quoted(*label) + " lies on " + Quoted(*other));
            read.push_back(label);
        }
    }
    for (const auto* bar : Canvas::Screen().Owner().GetAllBelow<app::Toolbar>(false)) FindCrowding(bar->Owner(), flaws);
    return flaws;
}
