/*
 * Draws the eye to the controls for moving and switching views by pulsing their colour towards
 * blue. Joystick3DHint tints the stick and one of its pictures at each repaint, with its age as
 * the clock, while a routine of its own pulses the icon of the 2D/3D button at long intervals.
 * Both take the colour from Pulsed, which depends on time alone, and both set the plain colour
 * back when they end.
 */
#include "app/onboarding/hints/JoystickHints.h"

#include "app/editor/input/InputController.h"
#include "app/editor/plan2d/ViewSwitchCommands.h"
#include "app/shell/App.h"
#include "app/shell/FirstSteps.h"
#include "app/shell/Main.h"
#include "app/ui/GuiUtils.h"
#include "document/core/Settings.h"
#include "engine/base/Frame.h"

namespace app {

namespace {

// A blink lasts about one full pulse of 1.67 seconds, so the pictures change over when the tint is
// near their own colour.
constexpr float kBlinkSeconds = 1.65f, kPulseSeconds = 5, kSecondsBetweenPulses = 40;

// To blue and back, 0.6 times a second.
Color Pulsed(Color own, float seconds) {
    // The share runs as a triangle: 0 at the start, 1 (blue) at 0.83 seconds, 0 again at 1.67.
    // Alpha stays as it was.
    constexpr Color kBlue = Color::Bytes(19, 139, 239);
    const float share = 1 - std::abs(std::fmod(seconds * 1.2f, 2.f) - 1);
    return {std::lerp(own.r, kBlue.r, share), std::lerp(own.g, kBlue.g, share), std::lerp(own.b, kBlue.b, share),
            own.a};
}

SceneObject* Joystick() { return Main::Instance() ? Main::BottomToolbar().Owner().Find("Joystick").Get() : nullptr; }

void TintStick(Color color) {
    if (Joystick()) Joystick()->Find("Stick")->Get<Image>()->SetColor(color);
}

Routine AnimateButton(WeakRef<Image> icon) {
    const Color own = icon->GetColor();
    // The icon may vanish with its toolbar between two frames, so it is asked for again before
    // each tint.
    for (float timer = 0; timer < kPulseSeconds && icon; timer += Frame::Time()) {
        icon->SetColor(Pulsed(own, timer));
        co_await NextFrame();
    }
    if (icon) icon->SetColor(own);
}

Routine TryToAnimate() {
    while (FirstSteps::isUserFirstRun && !Settings::Room2d3dClicked()) {
        // The wait comes first, so nothing pulses in the first 40 seconds. The switch may be used
        // meanwhile, hence the second look at the setting below.
        co_await Seconds(kSecondsBetweenPulses);
        const auto button = Room3d2dAnimation::Get2D3DButton();
        if (button && button->ItemTemplate() && !Settings::Room2d3dClicked())
            co_await AnimateButton(button->ItemTemplate()->Owner().GetAllBelow<Image>().back());
    }
}

}  // namespace

// ---- Joystick3DHint ----------------------------------------------------------------------------------------------

void Joystick3DHint::SetContent(SceneObject& panel) {
    BalloonHint::SetContent(panel);
    GuiUtils::SetIcon(*panel.Find("Image1")->Get<Image>(), "icon_3d_editor/joystick/joystick_walk@2x.png", Color());
    GuiUtils::SetIcon(*panel.Find("Image2")->Get<Image>(), "icon_3d_editor/joystick/joystick_360@2x.png", Color());
}

// None while the joystick is missing or hidden, which also counts as a reason to close.
std::optional<Rect> Joystick3DHint::Target() const { return PlaceOf(Joystick()); }

void Joystick3DHint::GuiRepaint() {
    BalloonHint::GuiRepaint();
    if (!Panel()) return;
    // Stays true once set, so letting go of the joystick again doesn't keep the hint open.
    wasHeld_ |= InputController::IsJoystickHeld();
    const Color pulse = Pulsed(Color(), Age());
    TintStick(pulse);
    // At an age of 2 seconds, 2 / 1.65 gives 1, the second picture; at 3.4 it gives 2, which with
    // two pictures is the first again.
    const auto& pictures = Panel()->Find("Images")->Children();
    for (size_t i = 0; i < pictures.size(); i++)
        pictures[i]->Get<Image>()->SetColor(i == size_t(Age() / kBlinkSeconds) % pictures.size() ? pulse : Color());
}

void Joystick3DHint::EndHint() {
    // The stick belongs to the toolbar, not to the panel, and would keep its last tint after the
    // hint has gone.
    TintStick(Color());
    BalloonHint::EndHint();
}

// ---- Room3d2dAnimation -------------------------------------------------------------------------------------------

void Room3d2dAnimation::StartCheck() {
    if (AppScreen* screen = App::CurrentScreen()) StartRoutine(*screen, TryToAnimate());
}

Ref<ToolbarButton> Room3d2dAnimation::Get2D3DButton() {
    const auto toPlan = FindScreenButton<BackTo2D>();
    return toPlan ? toPlan : FindScreenButton<BackTo3D>();
}

}  // namespace app
