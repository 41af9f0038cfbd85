#pragma once

#include "app/onboarding/hints/HintBlueCircleFlowItem.h"

namespace app {

// Where a balloon stands, seen from what it points at.
enum class BalloonSide { Above, Below, Left, Right };

// A speech bubble with a short text. It stands on the side that it prefers, or else on another where it is whole on the
// screen, and its arrow points at the target's middle.
class BalloonHint : public HintBlueCircleFlowItem {
public:
    struct Placement {
        Rect body;
        Vec2 arrow;  // on the body's edge
    };
    // Interface units, y up. `gap` lies between the two.
    static Placement Place(Vec2 size, const Rect& target, BalloonSide side, float gap, const Rect& screen);

protected:
    BalloonHint(std::string text, BalloonSide side) : text_(std::move(text)), side_(side) {}

    // None hides the balloon for now.
    virtual std::optional<Rect> Target() const = 0;
    virtual BalloonSide Side() const { return side_; }

    std::string HintTemplateName() const override { return "Hints/BlueBalloonHint"; }
    void SetContent(SceneObject& panel) override;
    bool SetPosition(Rectangle& panel) override;

private:
    std::string text_;  // a key
    BalloonSide side_;
};

// At a button of a sheet or a menu, for as long as that is there.
class ToolbarButtonBalloonHint final : public BalloonHint {
public:
    ToolbarButtonBalloonHint(std::string text, Ref<ToolbarButton> button, BalloonSide side, int timeoutInSeconds)
        : BalloonHint(std::move(text), side), button_(std::move(button)), timeout_(timeoutInSeconds) {}

private:
    std::string HintTemplateName() const override { return "Hints/BalloonHint"; }
    std::optional<Rect> Target() const override { return PlaceOf(button_); }
    bool IsWaitIdleState() const override { return false; }
    bool IsAboveDialogs() const override { return true; }
    bool CloseConditionsMatched() override { return !Target(); }
    int CloseTimeoutSeconds() const override { return timeout_; }

    Ref<ToolbarButton> button_;
    int timeout_;
};

}  // namespace app
