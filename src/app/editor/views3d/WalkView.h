#pragma once

#include "app/editor/views3d/NearRooms.h"
#include "app/editor/views3d/PanoramaView.h"
#include "engine/physics/Walker.h"

namespace app {

// The 3D view on foot: the camera is the eye of a person who walks by W A S D, the joystick, two fingers or the wheel,
// and turns by a drag. Walls and tall furniture stop the person; inner doors don't. The room that one looks into is the
// viewed one.
//
// A double tap leads to a point of the floor, or shows a wall or an item from the front (WalkPlaces.h). A second one on
// the same thing leads back, or through it when it is a door.
class WalkView final : public PanoramaView {
public:
    static constexpr float MetersBeforeFurniture = 1, MaxCharacterHeight = 1;
    static constexpr float RotSpeed = 34;  // degrees a second, with the joystick at its end

    // While it is there, the walk was begun by a tap in the circling view, and turning away leads back there. The first
    // step on one's own ends that.
    struct Autonavigation {
        Quat rotation = kNoTurn;              // of the camera on arrival
        float horizAngle = 0, vertAngle = 0;  // with which the circling view goes on
    };
    std::optional<Autonavigation> autonavigated;

    EditorHelper::View Kind() const override { return EditorHelper::View::Walk; }
    // One step, in metres: x to the right of the look, z along it.
    void MoveCamera(Vec3 relativeMove);
    // To a place of the viewed room, with a level look.
    void GlideTo(Vec3 place);
    // As near to that as one may stand in the viewed room without a lamp or a wardrobe before one's eyes.
    Vec3 ClearPlace(Vec3 place) const;
    // The walker passes it: doors, windows and hidden walls within the house.
    static bool HandleIgnoreCollision(const Collider& collider);

    float MaxFieldOfView() const override;
    void EnterView(const Parameters& parameters) override;
    void ExitView() override;
    void SetCamera(Vec3 position, Quat rotation) override;
    void SetInitialCamera(const Ref<CameraPosition>& camera) override;
    void NormalizeCamera() override;
    void PanToController(IDomainController& tapped, Vec3 point, bool allowEnterRoom) override;
    void DoDrag(const TouchInfo& touch) override;
    void OnPinch(const PinchEvent& event) override;
    void Step() override;

private:
    Pose GetCameraPositionAndRotation() const override;
    void InitInertiaInputs() override;
    void InitCameraViewAngles() override;
    bool AllowVAnchoring() const override;
    void OnJoystick() override;
    const char* JoystickIcon() const override { return "joystick_walk@2x"; }
    void JoystickStickClick() override;
    void FollowViewRoom() override {}  // the room follows the camera
    void OnViewLevelChanged(LevelController* before, LevelController* level) override;

    void StandInRoom();
    float AboveCeilings() const;
    void BeginInRoomAhead();
    std::vector<AbstractRoomController*> RoomsInPicture() const;
    void Walk(Vec3 way);
    void SetActiveRoomByCamera();
    bool IsWatchingDown() const;
    bool HasTurnedAway();
    // Where a double tap leads; none for what leads nowhere. It may also leave this view.
    std::optional<Pose> TargetOf(IDomainController& tapped, Vec3 point, bool allowEnterRoom);

    WeakRef<Walker> walker_;
    NearRooms rooms_;
    WeakRef<IDomainController> framed_;  // by the last double tap
    Pose beforeFraming_{Vec3(0), kNoTurn};
};

}  // namespace app
