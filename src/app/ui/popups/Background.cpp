/*
 * Puts a panel over the popup layer and keeps it in a shared list from Show until Hide. The list
 * holds the objects strongly, while each holds its panel weakly, so a panel can go on its own and
 * the methods test for it. A Hide with a duration runs Fading, which ends in a Hide without one,
 * and that takes the entry out and destroys the panel.
 */
#include "app/ui/popups/Background.h"

#include "document/core/RunAsync.h"
#include "engine/canvas/Animator.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Templates.h"
#include "engine/input/Input.h"

namespace app {

using namespace document;

namespace {

constexpr float kOpeningSeconds = 0.4f;

// Those that are shown, in the order in which they came.
std::vector<Ref<Background>>& All() {
    // Never freed, so it can still be used while other statics are being destroyed at exit.
    static auto* backgrounds = new std::vector<Ref<Background>>();
    return *backgrounds;
}

}  // namespace

Background::Background(Color color) {
    EventSystem::SetFocused(nullptr);  // no one types behind it
    const auto panel = Templates::Instantiate("DialogBackground", &Canvas::PopupLayer().Owner());
    if (!panel) return;
    panel->SetName("DialogBackground");
    if (auto* image = panel->Get<Image>()) image->SetColor(color);
    panel_ = panel;
}

Ref<Background> Background::Show(float seconds, Color color) {
    const auto background = Make<Background>(color);
    All().push_back(background);
    Animator* animator = background->panel_ ? background->panel_->Get<Animator>() : nullptr;
    if (!animator) return background;
    animator->SetFade(0, 1);
    animator->SetDuration(seconds);
    if (seconds > 0) animator->ShowClosed(), animator->Open();
    else animator->ShowOpen();
    return background;
}

bool Background::Shown() {
    // Entries whose panel was destroyed elsewhere would otherwise count as shown for good.
    std::erase_if(All(), [](const auto& background) { return !background->panel_; });
    return !All().empty();
}

void Background::PutUnder(const SceneObject& panel) {
    if (!panel_ || panel_->Parent() != panel.Parent()) return;
    const int own = panel_->SiblingIndex(), index = panel.SiblingIndex();
    // Taking the panel out moves later siblings down by one. From 2 under one at 5 it goes to 4,
    // and from 7 it goes to 5 and pushes the other to 6.
    panel_->SetSiblingIndex(own < index ? index - 1 : index);
}

void Background::OnTap(std::function<void()> action) {
    Button* button = panel_ ? panel_->Get<Button>() : nullptr;
    if (!button) return;
    // Only the latest action counts.
    button->Clicked.Clear();
    // The tap that opened what lies on it may be the first of two, and so may be the one that closes it.
    button->Clicked.Subscribe(*button, [action = std::move(action), start = Frame::Now()] {
        // The time runs from the call of OnTap, not from Show.
        if (Frame::Now() - start <= kOpeningSeconds) return;
        Input::SkipSecondPress();
        action();
    });
}

void Background::Hide(float seconds) {
    if (seconds > 0 && panel_) {
        // What lay on it is gone before it has faded.
        if (auto* button = panel_->Get<Button>()) button->Clicked.Clear();
        StartRoutine(RoutineHost(), Fading(this, seconds));
        return;
    }
    // The list may hold the last reference, so this one keeps the object alive until the panel is
    // destroyed. A second call finds neither entry nor panel and does nothing.
    const Ref<Background> self = this;
    std::erase(All(), self);
    if (panel_) panel_->Destroy();
}

// The reference is taken by value, which keeps the object alive while the routine waits.
Routine Background::Fading(Ref<Background> background, float seconds) {
    if (auto* animator = background->panel_->Get<Animator>()) {
        animator->SetDeactivates(false);
        animator->SetDuration(seconds);
        animator->Close();
    }
    co_await Seconds(seconds);
    co_await EndOfFrame();
    co_await EndOfFrame();
    background->Hide();
}

void Background::EnableTimeout(float seconds) {
    // The timer isn't cancelled by an earlier Hide. It then holds the object until it fires, and
    // its own Hide has no effect.
    RunAsync([background = Ref(this)] { background->Hide(); }, seconds);
}

}  // namespace app
