#include "app/editor/walls/WallVisibility.h"

#include <algorithm>

#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/Viewpoint.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditorHelper.h"
#include "document/model/RoomTypes.h"

namespace app {

namespace {

constexpr float kNear = 2;  // metres; nearer walls would fill the picture

// A face that the camera nearly touches counts as behind it.
bool FacesCamera(const WallSideController* side) {
    return side && Viewpoint::IsBefore(side->Plane(), Viewpoint::Behind);
}

bool IsSeen(const WallSideController* side, const Room& room) {
    if (side->InActiveRoom()) return true;
    const auto& neighbours = side->ParentLevel()->Plan().Around(&side->Side());
    bool isBehind = !neighbours.empty();
    for (const auto& each : neighbours) {
        if (each.room == &room) return !each.isBehind;
        isBehind &= each.isBehind;
    }
    if (dynamic_cast<const Level*>(&room)) {
        // Of the house as a whole neither its outside is shown nor what would fill the picture.
        return !isBehind && Viewpoint::IsFartherThan(kNear, side->Start3()) &&
               Viewpoint::IsFartherThan(kNear, side->Center3()) && Viewpoint::IsFartherThan(kNear, side->End3());
    }
    // Nor another room's wall that stands before the viewed one. But in a garden one looks at the house.
    const Vec2 center = room.Center();
    return side->Plane().DistanceTo({center.x, 0, center.y}) > 0 ||
           (room.RoomType() == document::RoomTypes::Outdoor &&
            std::ranges::count(side->ParentLevel()->Plan().Of(room).innerFaces, &side->Side(), &Ref<WallSide>::Get));
}

}  // namespace

WallFaces WallFaces::Of(const WallController& controller) {
    const Wall& wall = controller.GetWall();
    if (wall.IsHidden()) return {false, false, false, false};
    const LevelController* level = controller.ParentLevel();
    const auto* viewedLevel = AbstractController::For<LevelController>(EditorHelper::ViewedLevel().Get());
    const Ref<Room> viewedRoom = EditorHelper::ViewedRoom();
    if (EditorHelper::CurrentView() != EditorHelper::View::Panorama || !level || !viewedLevel || !viewedRoom) return {};

    const float top = level->GetAltitude() + wall.Height();
    const bool isExterior = controller.IsExteriorWall();
    // Under one room of several, the house stands whole.
    if (isExterior && level != viewedLevel && !viewedRoom.As<Level>() && viewedLevel->Rooms().Count() > 1) return {};
    // From above nothing hides a room.
    if (Viewpoint::IsAbove(isExterior ? viewedLevel->GetAltitude() + 1.5f * wall.Height() : top)) return {};
    const bool isFrontFacing = FacesCamera(controller.Front()), isBackFacing = FacesCamera(controller.Back());
    // In line with a wall one sees it edge on. Only from within it would fill the picture.
    const Vec3 middle(wall.Center().x, top - wall.Height() / 2, wall.Center().y);
    if (!isFrontFacing && !isBackFacing && Viewpoint::IsFartherThan(wall.Length() / 2 + 1, middle)) return {};
    const Room& room = level == viewedLevel ? *viewedRoom : level->GetLevel();
    WallFaces faces{isFrontFacing && IsSeen(controller.Front(), room), isBackFacing && IsSeen(controller.Back(), room)};
    if (faces.IsCutAway()) faces.ends = false, faces.top = !Viewpoint::IsAbove(top);
    return faces;
}

}  // namespace app
