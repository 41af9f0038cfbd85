#pragma once

#include <optional>

#include "app/editor/input/ViewInputs.h"
#include "app/editor/plan2d/PlanGrid.h"
#include "app/editor/plan2d/RoomLabels.h"
#include "app/editor/session/BaseEditorView.h"

namespace app {

// The plan: a floor from above, or a ceiling or the face of a wall from the front. Its camera looks straight at that
// surface, is moved by one finger and zooms by two, or by the wheel, around the point between or under them.
class Plan2DView : public BaseEditorView {
public:
    // Ref<AbstractPlain>, the surface to show. Without it: the floor of the viewed room or level.
    static constexpr char TargetPlainParamName[] = "TargetPlain";
    static constexpr float Altitude = 20;  // of the camera above a floor, metres; more where rooms are higher
    static constexpr float ZoomMinValue = .5f, ZoomMaxValue = 100;  // half of what is seen from bottom to top, metres

    Plan2DView();

    EditorHelper::View Kind() const override { return EditorHelper::View::Plan; }
    BasePlainController* ActivePlain() override;
    WallSideController* ViewWallSide() override;
    bool Stopped() const override;
    // The layers that show its surface, switched on or off in `currentMask`.
    virtual uint32_t GetCullingMask(uint32_t currentMask);

    float Zoom() const { return zoom_.value; }
    // The camera isn't where NormalizeCamera() would put it.
    bool CanNormalize();
    // Goes to where `position`, `rotation` and the zoom say, in a second or at once.
    void MoveCamera(bool animate = true);

    void EnterView(const Parameters& parameters) override;
    void ExitView() override;
    void SetFloorplanActive() override;
    // All of the viewed room or level, or the item that was tapped.
    void NormalizeCamera() override { NormalizeCamera(nullptr); }
    void NormalizeCamera(const AbstractController* item);
    // Moves what is viewed out from under a panel that stands at a side of the screen; interface units.
    void MoveBeside(const Rect& panel);
    // Once the panel is gone: to where it was before, unless somebody has moved it since. What is selected now, as an
    // item that was dragged out of the panel, stays in sight.
    void MoveBack();
    void BringIntoSight(const AbstractController& item) override;
    void BringIntoSight(Vec3 point) override;
    void UpdateCameraZoomAndPosition(bool animate = false) override;
    float Fill() override;
    void Picture(const std::function<void(Vec2)>& take) override;
    void ScreenResolutionChanged() override;
    Ref<CameraPosition> SavePosition() override;
    void SetInitialCamera(const Ref<CameraPosition>& camera) override;
    void PanToController(IDomainController& tapped, Vec3 point, bool allowEnterRoom) override;
    void StartDrag(const TouchInfo& touch) override;
    void DoDrag(const TouchInfo& touch) override;
    void EndDrag() override;
    void OnPinch(const PinchEvent& event) override;
    void EndPinch(bool isAtRest) override;
    void TouchEnded() override;
    void Step() override;

protected:
    void OnViewRoomChanged(AbstractRoomController* before, AbstractRoomController* room) override;
    void OnViewLevelChanged(LevelController* before, LevelController* level) override;

private:
    // How far the camera stands from the surface.
    float Distance();
    Vec3 PannedPosition();
    void ApplyCamera();
    // To where a drag or a flick has brought it.
    void FollowHand();
    // Some of the plan, wherever the camera is.
    void KeepInSight();
    void SetZoom(float size);
    void ZoomAround(Vec2 pixels, float size);
    // What is to be seen, in the frame of the camera that looks at the surface: metres to the right and up.
    // `isWhole`: all of the plan, also when a single room of it is viewed.
    Rect Subject(const AbstractController* item, bool isWhole = false);
    // As large as it fits into that part of the screen, in its middle; interface units from the lower left.
    void Frame(const Rect& subject, const Rect& area);
    float FittingZoom();
    // Moves `position` as far as it takes for all of the item to be seen, and no further.
    void KeepInSight(const Rect& around);  // in the plan's own plane
    // Shows again what was seen before a small item was brought closer, unless the person has moved on.
    void LeaveResized();
    void UpdateMask();
    void UpdateGrid();
    Vec3 FindGridCorner();
    void UpdateLabels();
    void UpdateCorners();
    static Routine Gliding(WeakRef<Plan2DView> view);

    Camera* camera_ = nullptr;
    uint32_t maskBefore_ = 0;
    Ref<AbstractPlain> target_;
    std::unique_ptr<Plan2DInput> across_, along_;
    Inertia zoom_{.87f, ZoomMinValue, ZoomMaxValue, false};
    struct Place {
        Vec3 position;
        float zoom;
    };
    std::optional<Place> beforePanel_;  // while it stands beside one
    Place besidePanel_{};
    struct {
        Ref<DomainObject> item;
        Ref<Room> room;
        Place before, closer;
    } beforeResizing_;  // of an item that was too small on the screen
    bool IsAt(const Place& place) const;
    std::optional<Vec2> zoomCenter_;  // pixels; what lies there stays there
    bool isReleased_ = false;         // since the last frame
    bool isFramed_ = false;           // all of it, and nobody has moved or zoomed it since
    PlanGrid grid_;
    std::optional<Vec3> gridCorner_;  // none: the plan has changed
    RoomLabels labels_;
    float cornerSize_ = 0;
    std::vector<Subscription> subscriptions_;
};

}  // namespace app
