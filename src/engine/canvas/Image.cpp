/*
 * Paints pictures, icons and plain rectangles for the canvas, with shadows, round corners and
 * outlines. Image::Paint settles colour, mirroring and the visible share first, then hands the
 * Painter its layers from back to front: shadows, the picture or fill, the outline. The helpers
 * above it work on plain rectangles and values, so one cut serves both the place on the canvas and
 * the part of the texture. Measure and PaintedArea answer for layout and for the space that the
 * drawing may touch.
 */
#include "engine/canvas/Image.h"

#include <algorithm>
#include <map>

#include "engine/canvas/Fonts.h"
#include "engine/canvas/Painter.h"

namespace engine {

namespace {

// The largest part of `area` with the sprite's proportions; its pivot says on which side it stands.
Rect Fitted(const Rect& area, const Sprite& sprite) {
    // An area of 200 by 100 and a sprite of 50 by 50 give the scale min(4, 2) = 2, so 100 by 100.
    // The 100 left over in width is shared out by the pivot: 0.5 puts 50 on each side. A sprite
    // without a size would divide by zero and takes the whole area.
    const Vec2 size = sprite.Size();
    if (size.x <= 0 || size.y <= 0) return area;
    const Vec2 fitted = size * std::min(area.width / size.x, area.height / size.y);
    const Vec2 corner = Vec2(area.x, area.y) + (area.Size() - fitted) * sprite.Pivot();
    return {corner.x, corner.y, fitted.x, fitted.y};
}

// The first `share` of a rectangle, from one of its sides.
Rect Part(const Rect& area, Image::Fill from, float share) {
    // With y growing upwards, a share of 0.25 from the right of a width of 200 keeps the last 50.
    // Clockwise has no rectangular part and gives back the whole.
    switch (from) {
        case Image::Fill::LeftToRight: return {area.x, area.y, area.width * share, area.height};
        case Image::Fill::RightToLeft:
            return {area.Right() - area.width * share, area.y, area.width * share, area.height};
        case Image::Fill::BottomToTop: return {area.x, area.y, area.width, area.height * share};
        case Image::Fill::TopToBottom:
            return {area.x, area.Top() - area.height * share, area.width, area.height * share};
        default: return area;
    }
}

// The values go in by position, so this relies on the order of the fields in Corners.
Corners Mirrored(const Corners& corners) {
    return {corners.radius, corners.topRight, corners.topLeft, corners.bottomRight, corners.bottomLeft};
}

Image::Fill Mirrored(Image::Fill fill) {
    return fill == Image::Fill::LeftToRight   ? Image::Fill::RightToLeft
           : fill == Image::Fill::RightToLeft ? Image::Fill::LeftToRight
                                              : fill;
}

// An arrow that points to where one came from or goes on points the other way; all other icons stay.
uint32_t MirroredIcon(uint32_t icon) {
    // Made on first use and kept for good. Each pair is entered in both directions, so one lookup
    // serves either arrow.
    static const auto* pairs = [] {
        auto* made = new std::map<uint32_t, uint32_t>();
        for (const auto& [left, right] : std::initializer_list<std::pair<const char*, const char*>>{
                 {"arrow_back", "arrow_forward"},
                 {"arrow_back_ios", "arrow_forward_ios"},
                 {"chevron_left", "chevron_right"},
                 {"keyboard_arrow_left", "keyboard_arrow_right"},
                 {"navigate_before", "navigate_next"},
                 {"undo", "redo"}}) {
            const uint32_t one = Fonts::IconGlyph(left), other = Fonts::IconGlyph(right);
            (*made)[one] = other, (*made)[other] = one;
        }
        return made;
    }();
    const auto found = pairs->find(icon);
    return found == pairs->end() ? icon : found->second;
}

}  // namespace

// A narrow shadow marks the edge and a wide, faint one gives depth. Negative offsets move them
// down.
std::vector<Shadow> Image::CardShadow() {
    return {{{0, -1}, 2, Color::Bytes(13, 26, 38, 18)}, {{0, -6}, 18, Color::Bytes(13, 26, 38, 15)}};
}

std::vector<Shadow> Image::BarShadow() {
    return {{{0, -2}, 6, Color::Bytes(13, 26, 38, 20)}, {{0, -10}, 28, Color::Bytes(13, 26, 38, 31)}};
}

Wanted Image::Measure(int axis) const {
    const auto& sprite = ShownSprite();
    // At 50 pixels per unit a sprite 100 pixels wide asks for 100 * 100 / 50 = 200; an icon's size
    // is taken as it is. A plain rectangle asks for 0.
    return {0, sprite ? sprite->Size()[axis] * (sprite->IsIcon() ? 1 : 100 / sprite->PixelsPerUnit()) : 0, 0};
}

Rect Image::PaintedArea() const {
    Rect area = Area().LocalRect();
    Vec2 min(area.x, area.y), max(area.Right(), area.Top());
    for (const Shadow& shadow : shadows_) {
        // Must cover all that Shade draws. For the wide card shadow, blur 18 reaches 28; with its
        // offset of -6 that makes 34 below the rectangle, 22 above and 28 at the sides.
        const Vec2 reach(1.5f * shadow.blur + 1);
        min = glm::min(min, Vec2(area.x, area.y) + shadow.offset - reach);
        max = glm::max(max, Vec2(area.Right(), area.Top()) + shadow.offset + reach);
    }
    return {min.x, min.y, max.x - min.x, max.y - min.y};
}

void Image::Paint(Painter& painter) const {
    Rect area = Area().LocalRect();
    const Color color = Drawn();
    const bool isMirrored = Area().IsMirrored();
    const Corners corners = isMirrored ? Mirrored(corners_) : corners_;
    const Fill from = isMirrored ? Mirrored(fill_) : fill_;
    // Shadows fade with the graphic's own alpha, and a clear one casts none. They follow the full
    // rectangle even when only a share is filled.
    if (color.a > 0)
        for (const Shadow& shadow : shadows_)
            painter.Shade(area, corners,
                          {shadow.offset, shadow.blur, shadow.color.WithAlpha(shadow.color.a * color.a)});

    const auto& sprite = ShownSprite();
    // Kept for the outline, since preserving the aspect may shrink `area` below.
    const Rect whole = area;
    const float share = kind_ == Kind::Filled ? std::clamp(fillAmount_, 0.f, 1.f) : 1;
    if (!sprite) {
        if (share > 0 && color.a > 0) painter.Fill(Part(area, from, share), corners, color);
    } else if (sprite->IsIcon()) {
        const Color tinted = color * sprite->Tint();
        if (share > 0) painter.Icon(isMirrored ? MirroredIcon(sprite->Icon()) : sprite->Icon(), area, tinted);
    } else if (sprite->GetTexture()) {
        if (preservesAspect_) area = Fitted(area, *sprite);
        const Vec2 size(sprite->GetTexture()->Width(), sprite->GetTexture()->Height());
        const Rect& pixels = sprite->Pixels();
        // From pixels to shares of the texture: 128 of 512 becomes 0.25.
        const Rect uv{pixels.x / size.x, pixels.y / size.y, pixels.width / size.x, pixels.height / size.y};
        // A full circle needs no pie and goes on to Picture, which also draws the corners.
        if (share < 1 && fill_ == Fill::Clockwise) painter.Pie(sprite->GetTexture(), area, uv, share, color);
        else if (share > 0)
            painter.Picture(sprite->GetTexture(), Part(area, from, share), Part(uv, from, share), corners, color);
    }
    // Only the state tint acts on the outline, so it stays visible around a graphic whose own
    // colour is clear.
    if (outlineWidth_ > 0 && outlineColor_.a > 0)
        painter.Outline(whole, corners, outlineWidth_, outlineColor_ * stateTint_);
}

void Image::CopyTo(SceneObject& target) const {
    // Fields are set directly, past the setters. The state tint is not carried over, and a new
    // field needs a line here or copies lose it.
    auto* copy = target.Add<Image>();
    CopyGraphic(*copy);
    copy->sprite_ = sprite_, copy->overrideSprite_ = overrideSprite_, copy->kind_ = kind_,
    copy->preservesAspect_ = preservesAspect_;
    copy->fill_ = fill_, copy->fillAmount_ = fillAmount_, copy->corners_ = corners_, copy->shadows_ = shadows_;
    copy->outlineWidth_ = outlineWidth_, copy->outlineColor_ = outlineColor_;
}

void RawImage::Paint(Painter& painter) const {
    if (!texture_ || texture_->IsEmpty()) return;
    // Mirroring swaps the corners only; the uv rectangle is passed on unchanged, so a photo keeps
    // its sides.
    painter.Picture(texture_, Area().LocalRect(), uv_, Area().IsMirrored() ? Mirrored(corners_) : corners_, Drawn());
}

void RawImage::CopyTo(SceneObject& target) const {
    auto* copy = target.Add<RawImage>();
    CopyGraphic(*copy);
    copy->texture_ = texture_, copy->uv_ = uv_, copy->corners_ = corners_;
}

void TransparencyGroup::CopyTo(SceneObject& target) const {
    auto* copy = target.Add<TransparencyGroup>();
    copy->alpha_ = alpha_, copy->takesTouches_ = takesTouches_;
}

}  // namespace engine
