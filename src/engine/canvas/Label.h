#pragma once

#include "engine/canvas/Image.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/TextLayout.h"

namespace engine {

// A text.
class Label : public Graphic {
public:
    Label();

    const std::string& Text() const { return text_; }
    // Shown as it stands, whatever it holds.
    void SetText(std::string text) { SetText(std::move(text), false); }
    // With <b> <i> <size=N> <color=#RRGGBB> <color=#RRGGBBAA>, each closed by </...>. Texts from outside go through
    // Literal() to become a part of it.
    void SetMarkup(std::string text) { SetText(std::move(text), true); }
    float FontSize() const { return style_.size; }
    void SetFontSize(float size) { SetStyle(style_.size, size); }
    FontWeight Weight() const { return style_.weight; }
    void SetWeight(FontWeight weight) { SetStyle(style_.weight, weight); }
    Align Alignment() const { return alignment_; }
    void SetAlignment(Align alignment) { SetStyle(alignment_, alignment); }
    // Off: the text stays on the lines that it has.
    void SetWraps(bool wraps) { SetStyle(style_.wraps, wraps); }
    // What happens to text that doesn't fit.
    TextOverflow Overflow() const { return style_.overflow; }
    void SetOverflow(TextOverflow overflow) { SetStyle(style_.overflow, overflow); }
    bool HasMarkup() const { return style_.hasMarkup; }
    void SetLineSpacing(float factor) { SetStyle(style_.lineSpacing, factor); }
    // The largest size between both at which the text fits; 0 and 0 turn it off.
    void SetBestFit(float smallest, float largest);
    bool IsBestFit() const { return largest_ > 0; }
    TextOrder Order() const { return style_.order; }
    void SetOrder(TextOrder order) { SetStyle(style_.order, order); }
    const TextStyle& Style() const { return style_; }

    // ---- Measures, in interface units ----
    // On one line for each that the text has.
    float PreferredWidth() const { return Unwrapped().x; }
    float PreferredWidth(std::string_view text) const { return Unwrapped(text).x; }
    // Wrapped at a width; at the present one when none is given.
    float PreferredHeight(float width = -1) const;
    int LineCount() const { return Laid().LineCount(); }
    // Some of the text isn't shown.
    bool IsCut() const { return Laid().IsCut(); }
    // What is drawn at present.
    const TextLayout& Laid() const;
    // Where it is drawn: the layout's upper left corner in this element's own space.
    Vec2 Origin() const;

    void CopyTo(SceneObject& target) const override;

private:
    template <class T>
    void SetStyle(T& field, T value) {
        if (field == value) return;
        field = value;
        TextChanged();
    }
    void SetText(std::string text, bool hasMarkup);
    void TextChanged();
    Wanted Measure(int axis) const override;
    void Paint(Painter& painter) const override;
    Rect PaintedArea() const override;
    TextStyle StyleFor(Vec2 size) const;
    Vec2 Unwrapped(std::string_view text) const;
    Vec2 Unwrapped() const;

    std::string text_;
    TextStyle style_;
    Align alignment_ = Align::TopLeft;
    float smallest_ = 0, largest_ = 0;
    mutable Vec2 unwrapped_{-1},
        wrapped_{-1};  // the text's size on the lines that it has; a width, and its height there
    mutable TextLayout laid_;
    mutable Vec2 laidFor_{-1};
};

}  // namespace engine
