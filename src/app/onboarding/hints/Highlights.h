#pragma once

#include "app/onboarding/hints/BalloonHint.h"
#include "engine/base/PerRun.h"

namespace app {

// At a wall of the plan, until the person has moved one.
class MoveWallBalloon final : public BalloonHint {
public:
    MoveWallBalloon() : BalloonHint("#MoveWallHint", BalloonSide::Right) {}
    // Interface units from the screen's lower left corner.
    std::optional<Vec2> position;

private:
    std::string HintTemplateName() const override { return "Hints/MoveWallBalloon"; }
    void SetContent(SceneObject& panel) override;
    bool SetPosition(Rectangle& panel) override;
    std::optional<Rect> Target() const override;
    BalloonSide Side() const override;
    bool CloseConditionsMatched() override;
};

// Two dots that pulse at a point, for as long as the inner item is active.
class BaseHighlightFlowItem : public BaseOnboardingFlowItem {
public:
    using BaseOnboardingFlowItem::BaseOnboardingFlowItem;
    void StartHint() override;
    void EndHint() override;
    void GuiRepaint() override;

protected:
    // Interface units from the screen's lower left corner; none hides them.
    virtual std::optional<Vec2> GetPosition() = 0;

private:
    WeakRef<SceneObject> dots_;
    double startedAt_ = 0;
};

// Pulsing dots on the wall that is easiest to move, with the balloon that says so, once the person is idle.
class HighlightPlanWallFlowItem final : public BaseHighlightFlowItem {
public:
    HighlightPlanWallFlowItem() : HighlightPlanWallFlowItem(Make<MoveWallBalloon>()) {}

    void StartHint() override;
    void EndHint() override;

private:
    explicit HighlightPlanWallFlowItem(const Ref<MoveWallBalloon>& balloon)
        : BaseHighlightFlowItem(balloon), moveWall_(balloon) {}
    std::optional<Vec2> GetPosition() override;
    static Routine StartingWhenIdle(WeakRef<HighlightPlanWallFlowItem> hint);

    Ref<MoveWallBalloon> moveWall_;
    RunningRoutine waiting_;
};

// A hand that drags the catalog's first tile towards the room, for as long as the inner item is active.
class HintCatalogImageFlowItem final : public BaseOnboardingFlowItem {
public:
    HintCatalogImageFlowItem(std::string imagePath, Ref<BaseOnboardingFlowItem> innerItem)
        : BaseOnboardingFlowItem(std::move(innerItem)), imagePath_(std::move(imagePath)) {}
    bool IsActive() override;
    void StartHint() override;
    void EndHint() override;
    void GuiRepaint() override;

private:
    std::string imagePath_;
    WeakRef<SceneObject> hand_;
    double startedAt_ = 0;
};

}  // namespace app
