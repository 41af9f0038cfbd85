#pragma once

#include <memory>
#include <optional>

#include "app/editor/input/ViewInputs.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/views3d/OrbitRoom.h"
#include "app/editor/views3d/PersonHeightMarker.h"
#include "app/editor/views3d/ViewJoystick.h"

namespace app {

// The 3D view. Its camera circles the viewed room, or the whole level, looks at its middle and tilts up to straight
// down. It zooms in two stages: first the field of view gets narrower, then the camera moves towards the middle, where
// it stands at eye height and turns on the spot, and through it.
//
// What the person left is there again when a 3D view is entered the next time. What fingers and the joystick do stands
// in PanoramaViewInput.cpp.
class PanoramaView : public BaseEditorView {
public:
    static constexpr float MinFieldOfView = 50, MaxZoomInFactor = 1.5f;
    struct Pose {
        Vec3 position;
        Quat rotation;
    };

    PanoramaView();

    EditorHelper::View Kind() const override { return EditorHelper::View::Panorama; }
    bool Stopped() const override;
    WallSideController* ViewWallSide() override;

    // ---- The camera's state: degrees and metres ----
    float HorizAngle() const;  // 0 looks along z; [0, 360)
    void SetHorizAngle(float degrees);
    float VertAngle() const;  // down is positive, -45 to 90
    void SetVertAngle(float degrees);
    float FieldOfView() const { return fieldOfView_; }  // vertical
    void SetFieldOfView(float degrees);
    virtual float MaxFieldOfView() const;
    // How much of the way to the middle the camera has gone; below 0 it is further away than usual.
    float ZoomDistanceOffset() const { return zoomOffset_; }
    void SetZoomDistanceOffset(float offset);
    static float MinZoomInFactor();
    // Of the eyes above the level's floor, and in the world.
    float PersonHeight() const { return personHeight_; }
    void SetPersonHeight(float height);
    float PersonHeightPosition() const;
    // Ends what glides on after a gesture.
    void HoldStill();

    // The room in which the camera stands while it looks at another one, or none: its furniture is in the way.
    static Ref<Room> OverlappingRoom();
    // The next time, the view starts as if it was never there.
    static void Reset();
    // Changes the camera's state, then glides from here to there. One that comes while another runs takes over from it.
    // At the end the view is as wide as it can be, or `fieldOfView`.
    void StartCameraAnimation(std::function<void()> change, float seconds, std::optional<float> fieldOfView = {});
    // A 360-degree picture is taken on foot, from the room's middle where that suits; false goes back to what was
    // framed.
    static void SwitchToPanoramaPhoto(bool enablePanorama);

    // ---- A view of the editor ----
    void EnterView(const Parameters& parameters) override;
    void ExitView() override;
    void ScreenResolutionChanged() override;
    void SetViewRoom(AbstractRoomController* room) override;
    void NormalizeCamera() override;
    void BringIntoSight(const AbstractController& item) override;
    void BringIntoSight(Vec3 point) override;
    Ref<CameraPosition> SavePosition() override;
    void SetInitialCamera(const Ref<CameraPosition>& camera) override;
    void PanToController(IDomainController& tapped, Vec3 point, bool allowEnterRoom) override;
    void StartDrag(const TouchInfo& touch) override;
    void DoDrag(const TouchInfo& touch) override;
    void EndDrag() override;
    void OnPinch(const PinchEvent& event) override;
    void EndPinch(bool isAtRest) override;
    void OnTap(const TouchInfo& touch) override;
    void Step() override;
    void FixedStep() override { OnJoystick(); }

protected:
    // The camera as it was left.
    struct Kept {
        bool isThere = false;
        Pose pose{Vec3(0), kNoTurn};
        float fieldOfView = 0, aspect = 1;  // of the screen then
        float zoomOffset = 0, personHeight = 0, horizontal = 0, vertical = 0;
        Vec3 aside{0};
        WeakRef<Room> room;
        float openAhead = 0;                              // within the room, see FirstPlace
        bool isOnFoot = false, startsCloser = false;      // the next fresh start, a little
        std::shared_ptr<const Kept> beforePanorama = {};  // see SwitchToPanoramaPhoto()
    };
    static Kept& Last();
    Kept Keep() const;
    // Since then a wall has come to stand there, or right before it.
    bool IsWalledUp(const Kept& kept) const;

    // ---- What the walk view does differently ----
    // Where the camera's state puts it.
    virtual Pose GetCameraPositionAndRotation() const;
    virtual void InitInertiaInputs();
    virtual void InitCameraViewAngles();
    // The camera glides back to a level look.
    virtual bool AllowVAnchoring() const;
    virtual void OnJoystick();
    virtual const char* JoystickIcon() const { return "joystick_360@2x"; }
    virtual void JoystickStickClick();
    // Another room is viewed: the camera goes there.
    virtual void FollowViewRoom();

    void OnViewRoomChanged(AbstractRoomController* before, AbstractRoomController* room) override;
    void OnViewLevelChanged(LevelController* before, LevelController* level) override;
    Ref<Room> InitViewRoom(AbstractRoomController* room) override;

    void ApplyCamera(bool force);
    void CorrectPersonHeight(bool force);
    Vec3 OrbitCenter() const { return center_; }
    // Sideways turns, up and down zooms; each part from -1 to 1 for the joystick.
    void OnMovePanorama360(Vec2 movement);
    // Zooms by the field of view; at its end the camera moves by `onward` instead, see ZoomDistanceOffset().
    void OnPinchPanorama360(const PinchEvent& pinch, float onward);
    // By how many metres a pinch moves the camera forward.
    float WayOf(const PinchEvent& pinch) const;
    // Whether the finger turns the camera now.
    void AllowTurning();
    void StopTurning();
    // Gestures count less the further one has zoomed out.
    float ZoomFieldOfViewFactor() const;
    void RefreshWallItemMarkers();
    // At eye height just behind a door or an arch; none for anything else, and for a way out of the house.
    std::optional<Vec3> GetDoorEnterPosition(IDomainController& tapped) const;

    Inertia heightInertia_;
    std::unique_ptr<PanoramaViewHorizontalInput> turning_;
    std::unique_ptr<PanoramaViewVerticalInput> tilting_;
    bool isDragging_ = false;

private:
    void LookAtRoom();
    Pose GetDefaultCameraData() const;
    void BeginInside();
    Vec3 AsideIn(const CameraPosition& stored) const;
    // Of a field of view that was chosen for a screen of that aspect.
    float OnThisScreen(float fieldOfView, float aspect) const;
    void ShowAgain(const Kept& kept);
    float Radius() const { return room_.Radius(HorizAngle(), VertAngle()); }
    static Routine Gliding(WeakRef<PanoramaView> view, float seconds, std::optional<float> fieldOfView);
    static Routine ZoomingOut(WeakRef<PanoramaView> view, float from);

    void ShowAllRooms();
    // Degrees by which the fingers of a pinch moved apart, as the camera sees them.
    float SpreadOf(const PinchEvent::Fingers& fingers) const;
    void ZoomDistance(float step);
    float ZoomProgress() const;
    void WalkTo(IDomainController& tapped, Vec3 point, bool isAbove);

    Camera* camera_ = nullptr;
    OrbitRoom room_;
    Vec3 center_{0};
    // From the middle to what the camera circles in a room with corners that stand in the way. Who looks down sees all
    // of it around its middle.
    Vec3 aside_{0};
    float fieldOfView_ = 57, personHeight_ = 1.6f, zoomOffset_ = 0, lastTilt_ = 0;
    float aspect_ = 1;  // of the screen that the field of view was chosen for
    bool enablePersonHeightCorrection_ = true;
    Inertia zoomInertia_;
    std::function<void()> pendingAnimation_;
    std::optional<ViewJoystick> joystick_;
    PersonHeightMarker heightMarker_;
};

}  // namespace app
