/*
 * Fills and places the large circles that point at one toolbar button. The shared base finds the
 * real button through AccentButton, lays a copy of its icon and caption over its place and passes
 * clicks on the copy back to it. All parts are placed relative to the circle's middle, which
 * itself follows from the button. The two hints below supply the button, the texts and the moment
 * to close.
 */
#include "app/onboarding/hints/BlueCircleHints.h"

#include "app/editor/plan2d/ViewSwitchCommands.h"
#include "app/editor/views3d/RenderCommands.h"
#include "app/onboarding/flow/OnboardingFlowController.h"
#include "app/onboarding/hints/JoystickHints.h"
#include "app/shell/gestures/GestureSystem.h"
#include "app/ui/GuiUtils.h"
#include "document/core/AppAnalytics.h"
#include "document/core/I18n.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Colors.h"
#include "engine/input/Input.h"

namespace app {

namespace {

// White. On a dense screen the circle is larger than round corners can be.
Ref<Texture> Disc() {
    constexpr int kSide = 768;
    std::vector<uint8_t> pixels(size_t(kSide) * kSide * 4, 255);
    for (int y = 0; y < kSide; y++)
        for (int x = 0; x < kSide; x++) {
            // Distance from the pixel's middle to the rim, so the edge fades over one pixel: up to
            // 382 from the centre is opaque, from 383 on is clear, and 382.5 gives an alpha of
            // 127. Only alpha changes.
            const float inside = kSide / 2.f - 1 - std::hypot(float(x - kSide / 2) + .5f, float(y - kSide / 2) + .5f);
            pixels[size_t(y * kSide + x) * 4 + 3] = uint8_t(255 * std::clamp(inside, 0.f, 1.f));
        }
    return Make<Texture>(kSide, kSide, std::move(pixels));
}

}  // namespace

// ---- RightTopBlueCircleHintFlowItem ------------------------------------------------------------------------------

void RightTopBlueCircleHintFlowItem::SetContent(SceneObject& panel) {
    panel.Get<RawImage>()->SetTexture(Disc());
    SetText(panel, "Title", HintTitle());
    SetText(panel, "Button", I18n::Translate(ButtonText()));
    panel.Find("Button")->Get<Button>()->Clicked.Subscribe(*this, [this] {
        Input::SkipSecondPress();  // it isn't meant for what lies behind
        OnButtonClick();
    });
    panel.Find("Accent")->Get<Button>()->Clicked.Subscribe(*this, [this] {
        // The button is looked up again at the click, and nothing happens if it has no place on
        // the screen by then.
        if (const auto button = AccentButton(); PlaceOf(button)) button->ItemTemplate()->Owner().Get<Button>()->Click();
    });
    // When the hint's own conditions for closing already hold, the tap isn't taken as the reason.
    GestureSystem::Tap.Subscribe(*this, [this](const TouchInfo&) {
        if (!CloseConditionsMatched()) CloseOnTap();
    });
}

bool RightTopBlueCircleHintFlowItem::SetPosition(Rectangle& panel) {
    const auto button = AccentButton();
    const auto place = PlaceOf(button);
    if (!place) return false;
    const auto part = [&](const char* name) { return Rectangle::Of(panel.Owner().Find(name).Get()); };
    const Vec2 screen = GuiUtils::ScreenSize(), accent = place->Center();
    // Signs that point from the button to the middle of the screen, so one layout serves all four
    // corners. On a screen of 800 by 600 a button at (770, 570) gives (-1, -1) and a circle around
    // (700, 520).
    const Vec2 inwards(accent.x < screen.x / 2 ? 1 : -1, accent.y < screen.y / 2 ? 1 : -1);
    const Vec2 center = accent + inwards * Vec2(70, 50);
    panel.SetAnchors(Vec2(0), Vec2(0));
    panel.SetAnchoredPosition(center);

    const float half = part("Content")->Width() / 2 + 16;
    // Keeps the content 16 units inside the screen. In the same example a content 300 wide has
    // half = 166, so its middle moves from 680 to 634, which is -66 from the circle's. On a screen
    // that is too narrow the left edge wins.
    const float middle = std::max(half, std::min(center.x + inwards.x * 20, screen.x - half));
    part("Content")->SetAnchoredPosition({middle - center.x, inwards.y * 70});

    part("AccentIcon")->SetWidth(ShowsAccentCaption() ? 24 : 36);
    part("AccentIcon")->SetHeight(part("AccentIcon")->Width());
    GuiUtils::SetIcon(*part("AccentIcon")->Owner().Get<Image>(), button->icon, Colors::kAccent);
    const Label* caption = button->ItemTemplate()->Owner().GetBelow<Label>(false);
    // A narrow button, up to 80 units, is shown by its icon alone, as is one whose label is
    // switched off.
    const bool hasCaption = ShowsAccentCaption() && place->width > 80 && caption && caption->IsEnabled();
    part("AccentText")->Owner().SetActive(hasCaption);
    if (hasCaption) SetText(panel.Owner(), "AccentText", caption->Text());
    // Its caption stands beside the icon, not below it: that may be wider than the button.
    const float reach = part("Accent")->Width() / 2 + 8;
    const float shown = std::max(reach, std::min(accent.x, screen.x - reach));
    // Subtracting the circle's middle puts the copy over the real button, apart from the shift
    // that keeps it on the screen.
    part("Accent")->SetAnchoredPosition(Vec2(shown, accent.y) - center);
    return true;
}

// ---- Plan and 3D -------------------------------------------------------------------------------------------------

Ref<ToolbarButton> EditRoomBlueCircleHintFlowItem::AccentButton() const { return Room3d2dAnimation::Get2D3DButton(); }

std::string EditRoomBlueCircleHintFlowItem::HintTitle() const {
    return I18n::Translate(EditorHelper::Is2D() ? "#Furnish3DHintTitle" : "#EditRoomHintTitle");
}

void EditRoomBlueCircleHintFlowItem::SetContent(SceneObject& panel) {
    // The view at the start, against which CloseConditionsMatched later compares.
    initialView_ = EditorHelper::CurrentView();
    RightTopBlueCircleHintFlowItem::SetContent(panel);
    // While the circle still grows over a button, neither of them gets a click there.
    GestureSystem::Tap.Subscribe(*this, [this](const TouchInfo& touch) {
        const auto hits = EventSystem::HitsAt(touch.position);
        // Only taps whose topmost hit belongs to this panel are passed on; otherwise the button
        // below gets its click itself, and would get a second one here.
        const bool isCovered = !hits.empty() && Panel() && hits.front().object->IsBelow(*Panel());
        if (Age() >= kAnimationSeconds || CloseConditionsMatched() || !isCovered) return;
        for (const auto& bar :
             {AppScreen::BottomLeftToolbar, AppScreen::BottomMiddleToolbar, AppScreen::BottomRightToolbar})
            for (const auto& button : bar().ToolbarButtons())
                if (const auto place = PlaceOf(button); place && place->Contains(touch.position / Canvas::Scale()))
                    return button->ItemTemplate()->Owner().Get<Button>()->Click();
    });
}

// Until the content is set there is no initial view, and only the second test counts: the hint
// goes when neither switch can be seen.
bool EditRoomBlueCircleHintFlowItem::CloseConditionsMatched() {
    return (initialView_ && initialView_ != EditorHelper::CurrentView()) ||
           (!BackTo2D::VisibleExternal() && !BackTo3D::VisibleExternal());
}

// The next editor hints are started from here, so this hint's end carries the chain on.
void EditRoomBlueCircleHintFlowItem::OnClosing() {
    Room3d2dAnimation::StartCheck();
    OnboardingFlowController::ShowNextEditorHints();
}

// ---- Photos ------------------------------------------------------------------------------------------------------

Ref<ToolbarButton> EditMakePhotoBlueCircleHintFlowItem::AccentButton() const {
    return AppScreen::RightToolbar().GetButton<RenderModeState>();
}

std::string EditMakePhotoBlueCircleHintFlowItem::HintTitle() const {
    return I18n::Concat({"#MakePhotoHint", " ", "#MakePhotoHint2"});
}

void EditMakePhotoBlueCircleHintFlowItem::OnButtonClick() {
    // Held in a local, so it can still be clicked after the hint has ended. Logging comes before
    // that end because it reads the hint's own class name.
    const auto command = Make<RenderModeState>(true);
    AppAnalytics::LogEvent(ClassName(*this), command->GetLogEventId());
    EndHint();
    command->Click();
}

}  // namespace app
