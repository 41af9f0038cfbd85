#pragma once

#include "app/onboarding/hints/BalloonHint.h"
#include "app/shell/gestures/GestureSystem.h"
#include "app/state/IDomainController.h"

// The balloons that each speak of one button or one situation.
namespace app {

// At the menu of a selected wall or floor.
class WallFloorBalloonHint final : public BalloonHint {
public:
    WallFloorBalloonHint(std::string text, Vec2 pixels);

private:
    std::string HintTemplateName() const override { return "Hints/BalloonHint"; }
    std::optional<Rect> Target() const override;
    bool CloseConditionsMatched() override;

    Vec2 pixels_;
    WeakRef<IDomainController> activeController_;
};

// At the button for drawing walls, while they aren't drawn.
class DrawWallsBalloonHint final : public BalloonHint {
public:
    DrawWallsBalloonHint() : BalloonHint("#DrawWallHint", BalloonSide::Above) {}
    bool IsActive() override;
    void EndHint() override;

private:
    std::optional<Rect> Target() const override;
    bool CloseConditionsMatched() override;
    int CloseTimeoutSeconds() const override { return 3; }
};

// At the button for editing rooms.
class EditRoomModeHint final : public BalloonHint {
public:
    EditRoomModeHint() : BalloonHint("", BalloonSide::Above) {}

private:
    void SetContent(SceneObject& panel) override;
    std::optional<Rect> Target() const override;
    bool CloseConditionsMatched() override;
    int CloseTimeoutSeconds() const override { return 10; }
};

// At the catalog's button, until that was used.
class EditAddFurnitureHintFlowItem final : public BalloonHint {
public:
    EditAddFurnitureHintFlowItem() : BalloonHint("#AddFurnitureHint", BalloonSide::Above) {}
    bool IsActive() override;
    void EndHint() override;

private:
    std::optional<Rect> Target() const override;
    bool CloseConditionsMatched() override;
};

// At the shutter.
class EditMakePhotoBlueHintFlowItem final : public BalloonHint {
public:
    EditMakePhotoBlueHintFlowItem() : BalloonHint("#MakePhotoHint2", BalloonSide::Above) {}

private:
    std::optional<Rect> Target() const override;
    bool IsWaitIdleState() const override { return false; }
    bool CloseConditionsMatched() override;
    int CloseTimeoutSeconds() const override { return 10; }
};

// Under the top bar while a photo is framed: asks for a drag with two fingers, until that is done.
class EditCameraDragHintFlowItem final : public HintBlueCircleFlowItem {
public:
    explicit EditCameraDragHintFlowItem(TwoFingerAction dragAction) : dragAction_(dragAction) {}

private:
    std::string HintTemplateName() const override { return "Hints/CameraDragHint"; }
    void SetContent(SceneObject& panel) override;
    bool SetPosition(Rectangle& panel) override;
    bool IsWaitIdleState() const override { return false; }
    bool CloseConditionsMatched() override;

    TwoFingerAction dragAction_;
    bool isDone_ = false;
};

// At the title of the screen with other people's designs.
class FindIdeasHint final : public BalloonHint {
public:
    FindIdeasHint() : BalloonHint("#FindIdeasHint", BalloonSide::Below) {}

private:
    std::string HintTemplateName() const override { return "Hints/BlueBalloonWithButtonHint"; }
    void SetContent(SceneObject& panel) override;
    std::optional<Rect> Target() const override;
    bool IsWaitIdleState() const override { return false; }
    bool CloseConditionsMatched() override;
};

}  // namespace app
