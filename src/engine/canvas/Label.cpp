/*
 * Lays out a string with its style and paints it, doing the work only when someone asks for a
 * result. Three caches hold what was found: the size without wrapping, the height at one width,
 * and the layout for one size of the element. The setters for text and style end in TextChanged(),
 * which empties all three and reports the change for drawing and for layout. Measure() answers the
 * layout pass with wishes, while Paint() uses the layout made for the size that the element really
 * has.
 */
#include "engine/canvas/Label.h"

#include <algorithm>

#include "engine/canvas/Painter.h"

namespace engine {

namespace {

// A translation that is a little too long for its place gets letters up to a fifth smaller, if that saves it from being
// cut or from a torn word.
TextLayout LayWhole(std::string_view text, TextStyle style, Vec2 size) {
    const auto isWhole = [](const TextLayout& laid) { return !laid.IsCut() && !laid.HasBrokenWord(); };
    const TextLayout full(text, style, size.x, size.y);
    if (isWhole(full)) return full;
    // Goes down in steps of half a unit: from 20 it tries 19.5 to 16, from 10 only 9.5 and 9, from
    // 9 nothing at all.
    for (const float smallest = std::max(style.size * .8f, 9.f); (style.size -= .5f) >= smallest;)
        if (TextLayout smaller(text, style, size.x, size.y); isWhole(smaller)) return smaller;
    return full;
}

}  // namespace

Label::Label() : Graphic(Measures) { color_ = Color::Bytes(40, 46, 51); }

void Label::SetText(std::string text, bool hasMarkup) {
    if (text_ == text && style_.hasMarkup == hasMarkup) return;
    text_ = std::move(text), style_.hasMarkup = hasMarkup;
    TextChanged();
}

void Label::TextChanged() {
    // No width or size in use equals -1, so each cache is filled again when it is next read.
    laidFor_ = unwrapped_ = wrapped_ = Vec2(-1);
    LookChanged(true);
    LayoutChanged();
}

void Label::SetBestFit(float smallest, float largest) {
    if (smallest_ == smallest && largest_ == largest) return;
    smallest_ = smallest, largest_ = largest;
    TextChanged();
}

Vec2 Label::Unwrapped(std::string_view text) const {
    TextStyle style = style_;
    style.wraps = false, style.overflow = TextOverflow::Show;
    if (IsBestFit()) style.size = largest_;
    return TextLayout(text, style).Size();
}

Vec2 Label::Unwrapped() const {
    if (unwrapped_.x < 0) unwrapped_ = Unwrapped(text_);
    return unwrapped_;
}

float Label::PreferredHeight(float width) const {
    if (width < 0) width = Area().Width();
    // The tolerance keeps a label that got exactly its preferred width on one line in spite of
    // rounding.
    if (!style_.wraps || Unwrapped().x <= width + 0.01f) return Unwrapped().y;
    if (wrapped_.x != width) {
        TextStyle style = style_;
        style.overflow = TextOverflow::Show;
        if (IsBestFit()) style.size = largest_;
        wrapped_ = {width, TextLayout(text_, style, width).Size().y};
    }
    return wrapped_.y;
}

TextStyle Label::StyleFor(Vec2 size) const {
    TextStyle style = style_;
    const float align = ShareOf(alignment_).x;
    style.align = Area().IsMirrored() ? 1 - align : align;
    if (!IsBestFit()) return style;
    style.overflow = TextOverflow::Show;
    // Halves the range of whole sizes: between 10 and 40 it tries 25, then 32 or 17. The smallest
    // size is returned untried when nothing larger fits. Overflow is set to Show meanwhile, as a
    // cut text would seem to fit.
    int fits = int(std::ceil(smallest_)), tooLarge = int(largest_) + 1;
    while (fits + 1 < tooLarge) {
        style.size = float((fits + tooLarge) / 2);
        const TextLayout tried(text_, style, size.x);
        const bool isFitting =
            tried.Size().x <= size.x + 0.5f && tried.Size().y <= size.y + 0.5f && !tried.HasBrokenWord();
        (isFitting ? fits : tooLarge) = int(style.size);
    }
    style.size = float(fits);
    style.overflow = style_.overflow;
    return style;
}

const TextLayout& Label::Laid() const {
    const Vec2 size = Area().Size();
    if (laidFor_ != size) {
        laidFor_ = size;
        // What people have written keeps its size.
        const bool mayShrink = !IsBestFit() && style_.order != TextOrder::Natural;
        laid_ = mayShrink ? LayWhole(text_, StyleFor(size), size) : TextLayout(text_, StyleFor(size), size.x, size.y);
    }
    return laid_;
}

Vec2 Label::Origin() const {
    const Rect area = Area().LocalRect();
    // The spare height is split by the alignment: a layout of 40 in an area of 100 starts 30 below
    // the top when centred.
    return {area.x, area.Top() - (area.height - Laid().Size().y) * ShareOf(alignment_).y};
}

Wanted Label::Measure(int axis) const { return {0, axis == 0 ? PreferredWidth() : PreferredHeight(), 0}; }

void Label::Paint(Painter& painter) const {
    const Color color = Drawn();
    if (!text_.empty() && color.a > 0) painter.Text(Laid(), Origin(), color);
}

Rect Label::PaintedArea() const {
    // Larger than needed rather than laid out only to find this.
    const Rect area = Area().LocalRect();
    // Counts every byte as one letter as wide as the font size: 20 letters of size 10 make 200.
    const float size = std::max(style_.size, largest_), letters = float(text_.size()) * size;
    const float aside = style_.wraps ? size : std::max(size, letters - area.width);
    const float below =
        style_.overflow == TextOverflow::Show ? size * 1.5f * (1 + letters / std::max(area.width, size)) : size;
    return {area.x - aside, area.y - below, area.width + 2 * aside, area.height + 2 * below};
}

void Label::CopyTo(SceneObject& target) const {
    auto* copy = target.Add<Label>();
    CopyGraphic(*copy);
    copy->text_ = text_, copy->style_ = style_, copy->alignment_ = alignment_;
    copy->smallest_ = smallest_, copy->largest_ = largest_;
}

}  // namespace engine
