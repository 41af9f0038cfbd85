#include "app/editor/walls/WallVisibility.h"

#include "app/editor/scene/LevelController.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditorHelper.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

constexpr float kBehindCamera = .2f;  // a face that the camera nearly touches counts as behind it
constexpr float kNear = 2;            // metres; nearer walls would fill the picture

bool IsSeen(const WallSideController* side, const Room& room, Vec3 camera, Vec3 eye) {
    if (!side || side->Plane().DistanceTo(eye) <= 0) return false;
    if (side->IsInActiveRoom()) return true;
    const auto& neighbours = side->ParentLevel()->Plan().Around(&side->Side());
    bool isBehind = !neighbours.empty();
    for (const auto& each : neighbours) {
        if (each.room == &room) return !each.isBehind;
        isBehind &= each.isBehind;
    }
    if (dynamic_cast<const Level*>(&room)) {
        // Of the house as a whole neither its outside is shown nor what would fill the picture.
        return !isBehind && glm::distance(side->Start3(), camera) > kNear &&
               glm::distance(side->Center3(), camera) > kNear && glm::distance(side->End3(), camera) > kNear;
    }
    // Nor another room's wall that stands before the viewed one.
    const Vec2 center = room.Center();
    return side->Plane().DistanceTo({center.x, camera.y, center.y}) > 0;
}

}  // namespace

WallFaces WallFaces::Of(const WallController& controller) {
    const Wall& wall = controller.GetWall();
    const Camera* view = Camera::Main();
    const LevelController* level = controller.ParentLevel();
    const Ref<Level> viewedLevel = EditorHelper::ViewedLevel();
    const Ref<Room> viewedRoom = EditorHelper::ViewedRoom();
    if (EditorHelper::CurrentView() != EditorHelper::View::Panorama || !view || !level || !viewedLevel || !viewedRoom)
        return {};

    const Vec3 camera = view->Owner().Position(), eye = camera - view->Owner().Forward() * kBehindCamera;
    const float foot = level->GetAltitude(), top = foot + wall.Height();
    // From above nothing hides a room.
    if (camera.y > (controller.IsExterior() ? foot + 1.5f * wall.Height() : top)) return {};
    const Room& room = &level->GetLevel() == viewedLevel.Get() ? *viewedRoom : level->GetLevel();
    WallFaces faces{IsSeen(controller.Front(), room, camera, eye), IsSeen(controller.Back(), room, camera, eye)};
    const auto isTurnedAway = [&](const WallSideController* side) {
        return !side || side->Plane().DistanceTo(eye) <= 0;
    };
    if (isTurnedAway(controller.Front()) && isTurnedAway(controller.Back()))
        faces.front = faces.back = true;  // inside the wall
    if (faces.IsCutAway()) faces.ends = false, faces.top = camera.y <= top;
    return faces;
}

}  // namespace app
