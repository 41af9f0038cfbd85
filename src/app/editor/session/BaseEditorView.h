#pragma once

#include "app/editor/scene/BuildingController.h"
#include "app/editor/scene/LevelController.h"
#include "app/shell/ScreenView.h"
#include "app/shell/gestures/GestureSystem.h"
#include "app/state/EditorHelper.h"

namespace app {

class WallSideController;

// The base of the views of an open project: the plan and the 3D views. It is a component of the main camera's object,
// knows which level and room are viewed, and says when the camera moved. The level and the room stay when another view
// takes its place.
//
// A view overrides what it does differently; all but the pure ones call the base's. The screen builds its toolbars.
class BaseEditorView : public ScreenView {
public:
    // What the screen shows, or none.
    static BaseEditorView* Current();

    virtual EditorHelper::View Kind() const = 0;
    // The floor, ceiling or wall face that the plan shows; none in 3D.
    virtual BasePlainController* ActivePlain() { return nullptr; }
    // The face of a wall that it shows, or would show.
    virtual WallSideController* ViewWallSide();

    // ---- Which level and room ----
    // The one chosen last, else the lowest. None without a project.
    static LevelController* ViewLevel();
    static void SetViewLevel(LevelController& level);
    // The one that a stored camera names, if it is there.
    static void SetViewLevel(const Ref<CameraPosition>& camera);
    // The viewed room, or the level when all of it is viewed. A level with a single room always shows that.
    static AbstractRoomController* ViewRoom();
    virtual void SetViewRoom(AbstractRoomController* room);
    // All of the level.
    virtual void SetFloorplanActive();
    // The room can be seen from its middle: a camera may circle it.
    static bool IsPanoramaRecommended(const AbstractRoomController& room);
    // Another room or level is viewed.
    static inline auto& ViewRoomChanged = *new Event<>();

    // ---- The camera ----
    // Where the view has put it, or is moving it.
    Vec3 position{0};
    Quat rotation = kNoTurn;
    bool isAnimationInProgress = false;
    virtual void SetCamera(Vec3 position, Quat rotation);
    // Fits it to the screen.
    virtual void NormalizeCamera() {}
    // Moves the plan, or turns there in 3D, when that isn't seen.
    virtual void BringIntoSight(const AbstractController& /*item*/) {}
    virtual void BringIntoSight(Vec3 /*point*/) {}
    // What is shown has got another size: the plan shows all of it again.
    virtual void UpdateCameraZoomAndPosition(bool /*animate*/ = false) {}
    // Takes a picture for the project's card: of all of a plan, however it was moved or zoomed. `take` gets its size,
    // pixels around the middle of the screen.
    virtual void Picture(const std::function<void(Vec2 size)>& take);
    // Of the size at which what is viewed fits the screen.
    virtual float Fill() { return 1; }
    // To be stored with the project, and read from there; none for a new one.
    virtual Ref<CameraPosition> SavePosition() = 0;
    virtual void SetInitialCamera(const Ref<CameraPosition>& camera);
    // Shows what was tapped; with `allowEnterRoom` also the room behind a tapped door.
    virtual void PanToController(IDomainController& tapped, Vec3 point, bool allowEnterRoom) = 0;

    // ---- From InputController ----
    virtual void StartDrag(const TouchInfo& touch) = 0;
    virtual void DoDrag(const TouchInfo& touch) = 0;
    virtual void EndDrag() = 0;
    virtual void OnPinch(const PinchEvent& event) = 0;
    // One of the two fingers is lifted; they may have rested before.
    virtual void EndPinch(bool isAtRest) = 0;
    // A touch ended that was no drag.
    virtual void TouchEnded() {}
    virtual void OnTap(const TouchInfo&) {}

    // From another view of the editor: "activeRoom" is its room, or its level, and "animate" whether the camera glides.
    void TakeOver(const ScreenView& before, const Parameters& parameters) const override;
    void EnterView(const Parameters& parameters) override;
    void ExitView() override;
    void ScreenResolutionChanged() override;
    // The project as it is, with this view and its camera.
    Parameters GetBackParameters() const override;
    void Step() override;

protected:
    // `room` is none when nothing is viewed any more.
    virtual void OnViewRoomChanged(AbstractRoomController* before, AbstractRoomController* room);
    virtual void OnViewLevelChanged(LevelController* before, LevelController* level);
    // Where a view begins that was asked for `room`, or for none: a room of the viewed level, or none for all of it.
    virtual Ref<Room> InitViewRoom(AbstractRoomController* room);

private:
    Vec3 lastPosition_{0}, lastEuler_{0};
    Subscription levels_;
    WeakRef<LevelController> shownLevel_;
};

}  // namespace app
