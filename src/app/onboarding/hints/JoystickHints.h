#pragma once

#include "app/onboarding/hints/BalloonHint.h"

namespace app {

// At the joystick, until it is touched: it walks, and it looks around. The two pictures for that light up in turn, and
// the stick with them.
class Joystick3DHint final : public BalloonHint {
public:
    Joystick3DHint() : BalloonHint("#PanoramaViewModeHint", BalloonSide::Above) {}
    void GuiRepaint() override;
    void EndHint() override;

private:
    std::string HintTemplateName() const override { return "Hints/BalloonWithImageHint"; }
    void SetContent(SceneObject& panel) override;
    std::optional<Rect> Target() const override;
    bool IsWaitIdleState() const override { return false; }
    bool CloseConditionsMatched() override { return wasHeld_ || !Target(); }
    int CloseTimeoutSeconds() const override { return 10; }

    bool wasHeld_ = false;
};

// During the first run, and until the switch between plan and 3D was used, its icon pulses now and then.
class Room3d2dAnimation {
public:
    // For as long as the present screen is there.
    static void StartCheck();
    static Ref<ToolbarButton> Get2D3DButton();
};

}  // namespace app
