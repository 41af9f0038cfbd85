/*
 * Keeps one translucent dot for each given place when there are at least two, moving the dots it
 * already has and destroying those left over.
 */
#include "app/shell/gestures/FingerMarks.h"

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/Image.h"

namespace app {

void FingerMarks::Show(const std::vector<Vec2>& pixels) {
    constexpr float kSize = 28;
    // One place counts as none: with three dots there, two places remove one dot and a single
    // place removes all three.
    while (dots_.size() > (pixels.size() > 1 ? pixels.size() : 0)) {
        if (dots_.back()) dots_.back()->Destroy();
        dots_.pop_back();
    }
    if (pixels.size() < 2) return;
    dots_.resize(pixels.size());
    for (size_t i = 0; i < pixels.size(); i++) {
        // Empty for a newly added entry, and also when the dot's object was destroyed elsewhere,
        // as it is held weakly.
        if (!dots_[i]) {
            auto* area = Rectangle::Create("Finger", &Canvas::PopupLayer().Owner());
            area->SetAnchors({0, 0}, {0, 0});
            area->SetSizeDelta({kSize, kSize});
            auto* dot = area->Owner().Add<Image>();
            dot->SetColor(Colors::kAccent.WithAlpha(.4f));
            dot->SetCornerRadius(kSize / 2);
            dot->SetCatchesTouches(false);
            dots_[i] = &area->Owner();
        }
        Rectangle::Of(dots_[i].Get())->SetAnchoredPosition(pixels[i] / Canvas::Scale());
    }
}

}  // namespace app
