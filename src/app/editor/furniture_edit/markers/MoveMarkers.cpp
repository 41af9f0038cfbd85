#include "app/editor/furniture_edit/markers/MoveMarkers.h"

#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/furniture_edit/markers/HandleFrame.h"
#include "app/editor/walls/WallLengths.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditorHelper.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

Vec2 LowerRightCorner(const HandleFrame& frame) {
    constexpr float kTolerance = 5;  // pixels
    const Vec2 middle = Camera::Main()->WorldToScreen(frame.center);
    for (const Vec2 corner : {Vec2(-1, 1), Vec2(1, 1), Vec2(-1, -1)}) {
        const Vec2 pixels = Camera::Main()->WorldToScreen(frame.At(corner));
        if (pixels.y - kTolerance <= middle.y && pixels.x + kTolerance >= middle.x) return corner;
    }
    return {1, -1};
}

// A finger takes the handles at the ends of a door or window also beside its wall. In halves of a handle.
constexpr float kOffEnds = .75f;

// In the plan, the lengths beside a door or window are written along one side of its wall, right below or beside it.
Vec2 CornerOffLengths(const HandleFrame& frame, const WallController& wall) {
    const auto* face = wall.ActiveRoomSide() ? wall.ActiveRoomSide() : wall.Front();
    const Vec2 along = wall.GetWall().Vector() * (WallLengths::IsForward(wall, face) ? 1.f : -1.f);
    const float side = glm::dot(frame.axes[1], Vec3(along.y, 0, -along.x)) > 0 ? -1 : 1;
    const Camera& camera = *Camera::Main();
    const Vec2 way = camera.WorldToScreen(frame.At({1, side})) - camera.WorldToScreen(frame.At({-1, side}));
    return {way.x > way.y ? 1 : -1, side};
}

}  // namespace

void MoveMarkers::UpdateInternal(BasePlainController& plain) {
    // A curtain goes with its window.
    if (item.Whole() || !item.IsSelected()) return marker_->SetLocalScale(Vec3(0));
    const HandleFrame frame = HandleFrame::On(item, plain);
    const auto* opening = EditorHelper::IsFloor2D() ? dynamic_cast<OpeningFurnitureController*>(&item) : nullptr;
    const auto* face = opening ? opening->ParentWallSide() : nullptr;
    const Vec2 corner = face ? CornerOffLengths(frame, *face->ParentWall()) : LowerRightCorner(frame);
    Vec3 outwards = frame.axes[0] * corner.x + frame.axes[1] * corner.y;
    if (face) outwards += frame.axes[1] * corner.y * kOffEnds;
    const Vec3 place = frame.At(corner) + outwards * GetMarkerSize(frame.At(corner)) / 2.f, seen = InFront(place, 1);
    // The marker itself stays on the item's surface: that is the point by which the item is held.
    marker_->SetPosition(place);
    marker_->SetRotation(Facing());
    marker_->SetLocalScale(Vec3(CameraScale(seen) * kUnit));
    marker_->Find("ImageContainer")->SetPosition(seen);
}

}  // namespace app
