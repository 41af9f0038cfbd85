#pragma once

#include <optional>

#include "app/editor/input/ViewInputs.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/views3d/OrbitRoom.h"
#include "app/ui/widgets/UISimpleJoystick.h"

namespace app {

class OpeningController;

// The 3D view. Its camera circles the viewed room, or the whole level, looks at its middle and tilts up to straight down. It
// zooms in two stages: first the field of view gets narrower, then the camera moves towards the middle, where it stands at eye
// height and turns on the spot, and through it.
//
// What the person left is there again when the view is entered the next time.
class PanoramaView : public BaseEditorView {
public:
    static constexpr float MinFieldOfView = 50, MaxZoomInFactor = 1.5f;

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
    float MaxFieldOfView() const;
    // How much of the way to the middle the camera has gone; below 0 it is further away than usual.
    float ZoomDistanceOffset() const { return zoomOffset_; }
    void SetZoomDistanceOffset(float offset);
    static float MinZoomInFactor();
    // Of the eyes above the level's floor.
    float PersonHeight() const { return personHeight_; }
    void SetPersonHeight(float height);

    // The room can be seen from its middle.
    static bool IsPanoramaRecommended(const AbstractRoomController& room);
    // The room in which the camera stands while it looks at another one, or none: its furniture is in the way.
    static Ref<Room> OverlappingRoom();
    // The next time, the view starts as if it was never there.
    static void Reset();
    // Changes the camera's state, then glides from here to there. One that comes while another runs waits for it.
    void StartCameraAnimation(std::function<void()> change, float seconds);

    // ---- A view of the editor ----
    void EnterView(const Parameters& parameters) override;
    void ExitView() override;
    void ScreenResolutionChanged() override;
    void SetViewRoom(AbstractRoomController* room) override;
    void NormalizeCamera() override;
    Ref<CameraPosition> SavePosition() override;
    void SetInitialCamera(const Ref<CameraPosition>& camera) override;
    void PanToController(IDomainController& tapped, Vec3 point, bool allowEnterRoom) override;
    void StartDrag(const Touch& touch) override;
    void DoDrag(const Touch& touch) override;
    void EndDrag() override;
    void OnPinch(const PinchEvent& event) override;
    void OnTap(const Touch& touch) override;
    void Step() override;
    void FixedStep() override;

protected:
    void OnViewRoomChanged(AbstractRoomController* before, AbstractRoomController* room) override;
    void OnViewLevelChanged(LevelController* before, LevelController* level) override;
    int InitViewRoomIndex(AbstractRoomController* room) override;

private:
    struct Pose {
        Vec3 position;
        Quat rotation;
    };
    struct Kept;
    static Kept& Last();

    void LookAtRoom();
    void InitCameraViewAngles();
    void LookFromTheDoor();
    void StepInside();
    float Radius() const { return room_.Radius(HorizAngle(), VertAngle()); }
    Pose Placed() const;
    void ApplyCamera(bool force);
    void CorrectPersonHeight();
    static Routine Gliding(WeakRef<PanoramaView> view, float seconds);
    static Routine ZoomingOut(WeakRef<PanoramaView> view, float from);

    // Both zoom; the second one only moves the camera.
    void Zoom(const PinchEvent& pinch);
    void ZoomDistance(const PinchEvent& pinch);
    float ZoomProgress() const;
    // Gestures count less the further one has zoomed in.
    float GestureFactor() const;
    void Move(Vec2 movement);
    std::optional<Vec3> DoorEnterPosition(IDomainController& tapped) const;

    void ShowJoystick();
    void PlaceJoystick();

    Camera* camera_ = nullptr;
    OrbitRoom room_;
    Vec3 center_{0};
    float fieldOfView_ = 57, personHeight_ = 1.6f, zoomOffset_ = 0, lastTilt_ = 0;
    Inertia heightInertia_, zoomInertia_;
    std::unique_ptr<PanoramaViewHorizontalInput> turning_;
    std::unique_ptr<PanoramaViewVerticalInput> tilting_;
    bool isDragging_ = false;
    std::optional<std::pair<std::function<void()>, float>> pendingAnimation_;
    Ref<SceneObject> joystick_;
};

}  // namespace app
