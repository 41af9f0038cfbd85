/*
 * Runs a sideways scrolling row of buttons with an arrow at either end. The buttons belong to a
 * toolbar controller on the scrolled content, and LateStep sets the arrows from the current
 * position, however that came about. Share and ScrollBy convert for mirrored layouts, so the other
 * code can count from the beginning of the row.
 */
#include "app/editor/finishes/FilterStrip.h"

#include <algorithm>
#include <cmath>

#include "engine/canvas/Layout.h"
#include "engine/canvas/Templates.h"

namespace app {

FilterStrip& FilterStrip::Create(SceneObject& parent) {
    return *Templates::Instantiate("Scroll/ScrollContainer", &parent)->Add<FilterStrip>();
}

void FilterStrip::Created() {
    Component::Created();
    scroll_ = Owner().GetBelow<ScrollView>();
    scroll_->SetPassesOnDrags(false);  // nor the wheel
    back_ = Owner().Find("LeftButton"), forth_ = Owner().Find("RightButton");
    back_->Get<Button>()->Clicked.Subscribe(*this, [this] { ScrollBy(-.2f); });
    forth_->Get<Button>()->Clicked.Subscribe(*this, [this] { ScrollBy(.2f); });
}

ToolbarCanvasController& FilterStrip::Buttons() const {
    return ToolbarCanvasController::Create(scroll_->Content()->Owner());
}

void FilterStrip::Reveal(const ToolbarButton& button) {
    Layout::Now();
    // With its neighbours, so that no arrow lies on it.
    const auto& buttons = Buttons().ToolbarButtons();
    // The clamp below handles the ends: for the first of five buttons the neighbours 1 and -1
    // become 1 and 0.
    const int index = int(std::ranges::find(buttons, &button, &Ref<ToolbarButton>::Get) - buttons.begin());
    for (const int each : {index + 1, index - 1})
        scroll_->Reveal(*buttons[size_t(std::clamp(each, 0, int(buttons.size()) - 1))]->ItemTemplate());
}

void FilterStrip::RevealSelected() {
    for (const auto& button : Buttons().ToolbarButtons()) {
        // The state is brought up to date first, as the selection is read from it.
        button->UpdateState();
        if (button->IsSelected()) Reveal(*button);
    }
}

float FilterStrip::Share() const {
    return scroll_->Area().IsMirrored() ? 1 - scroll_->HorizontalPosition() : scroll_->HorizontalPosition();
}

void FilterStrip::ScrollBy(float step) {
    // Snaps to tenths, so that taps land on even stops: .33 and a step of .2 give .53 and thus .5.
    // Beyond the ends, 1.1 becomes 1.
    const float share = std::clamp(std::nearbyint((Share() + step) * 10) / 10, 0.f, 1.f);
    // A glide still under way would otherwise carry the row on from the new position.
    scroll_->Stop();
    scroll_->SetHorizontalPosition(scroll_->Area().IsMirrored() ? 1 - share : share);
}

void FilterStrip::LateStep() {
    const bool scrolls = scroll_->Content()->Width() > scroll_->Viewport().Width();
    // The small margins allow for rounding, as a position may stop just short of 0 or 1. A row
    // that fits shows neither arrow.
    back_->SetActive(scrolls && Share() > .0001f);
    forth_->SetActive(scrolls && Share() < .9999f);
}

}  // namespace app
