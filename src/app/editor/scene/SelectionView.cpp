/*
 * Shows a timed outline on a scene object. Show replaces an earlier view, Step derives the
 * outline's colour or strength from the time since then, and the outline goes when its view is
 * destroyed.
 */
#include "app/editor/scene/SelectionView.h"

#include "document/core/Settings.h"
#include "engine/base/Frame.h"

namespace app {

namespace {

constexpr float kFade = .1f, kOnce = .3f, kFlash = .5f;  // seconds
constexpr Color kBright = Color::Bytes(255, 235, 4), kDark = Color::Bytes(150, 150, 0);

}  // namespace

void SelectionView::Show(SceneObject& object, SelectionType type) {
    Hide(object);
    auto* view = object.Add<SelectionView>();
    view->type_ = type;
    view->start_ = Frame::Now();
    view->outline_ = object.Add<engine::Outline>();
    view->outline_->color = document::Settings::SelectionColor;
    view->Step();
}

void SelectionView::Hide(SceneObject& object) {
    if (auto* view = object.Get<SelectionView>()) view->Destroy();
}

void SelectionView::Destroyed() {
    if (outline_) outline_->Destroy();
}

// When flashing, the weight of the mix is 0 at the start, 1 after .25 s and 0 again after .5 s.
void SelectionView::Step() {
    const float time = float(Frame::Now() - start_);
    if (type_ == SelectionType::Flashing)
        outline_->color = Mix(kBright, kDark, .5f - .5f * std::cos(time / kFlash * 2 * kPi));
    else if (type_ != SelectionType::ConstantWithoutFade) outline_->strength = std::min(time / kFade, 1.f);
    if (type_ != SelectionType::HighlightOnce || time <= kOnce) return;
    // Fades out: half strength at .35 s, and gone at about .4 s.
    outline_->strength = 1 - (time - kOnce) / kFade;
    if (outline_->strength <= 0) Destroy();
}

}  // namespace app
