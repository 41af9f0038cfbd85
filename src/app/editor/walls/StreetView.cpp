/*
 * Keeps one textured quad behind the windows of a face. Update decides whether there is a picture
 * at all, creates it when needed, sizes it around the windows and gives it its finish. It ends in
 * UpdateVisible, which can also run alone, as it touches only visibility and depth.
 */
#include "app/editor/walls/StreetView.h"

#include <algorithm>

#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/Viewpoint.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"
#include "document/furnishing/LevelFurniture.h"
#include "engine/physics/Colliders.h"
#include "engine/physics/Primitives.h"

namespace app {

namespace {

constexpr float kBehindWall = .12f, kOnWall = .01f, kMostMargin = 1.2f;  // metres

}  // namespace

bool StreetView::IsOwnView(const Furniture& opening) {
    const FurnitureInfo* item = CatalogItemOf(opening);
    return item && !item->IsNiche() && (item->IsArch() || (item->WithGlass() && !item->IsWindow()));
}

// Excluding IsOwnView keeps the two kinds apart: an arch that is also a gap shows only its own
// picture. An opening without a catalogue item is neither.
bool StreetView::IsGeneralView(const Furniture& opening) {
    const FurnitureInfo* item = CatalogItemOf(opening);
    return item && !item->IsNiche() && !IsOwnView(opening) && (item->IsWindow() || item->IsGap());
}

void StreetView::Update() {
    const WallSide& side = face_.Side();
    Box windows;
    for (const Opening* opening : side.Openings())
        if (StreetView::IsGeneralView(*opening)) {
            const WallHole hole = WallSideController::HoleOf(*opening);
            windows.Grow(Vec3(hole.left, hole.foot, 0)), windows.Grow(Vec3(hole.right, hole.top, 0));
        }
    if (!side.View() || windows.IsEmpty() || !face_.IsInnerSideOfExternalWall()) {
        if (picture_) picture_->Destroy();
        return;
    }
    if (!picture_) {
        picture_ = CreatePrimitive(Primitive::Quad, "WallSideView", &face_.Owner());
        picture_->Get<Collider>()->Destroy();
        picture_->Get<MeshRenderer>()->SetShadows(ShadowMode::Off);
        picture_->SetLayer(Layers::Wall3D);
    }
    // One looks through a window at an angle, too.
    const WallStretch wall = face_.Extent();
    // The smaller gap is added once to the width, so half of it lies on each side. Windows from
    // -0.5 to 1 on a wall from -2 to 2 leave gaps of 1.5 and 1: the picture becomes 2.5 wide, from
    // -1 to 1.5.
    const float beside = std::clamp(std::min(windows.min.x - wall.left, wall.right - windows.max.x), 0.f, kMostMargin);
    const float above = std::clamp(std::min(windows.min.y, side.Height() - windows.max.y), 0.f, kMostMargin);
    const Vec2 size = Vec2(windows.Size()) + Vec2(beside, above);
    picture_->SetLocalPosition(windows.Center());
    picture_->SetLocalScale(Vec3(size, 1));

    // A copy, because colour and shader are replaced below and the side's own finish must keep its
    // values.
    const auto finish = Clone(*side.View());
    finish->color = Color();
    finish->shaderName = "Unlit/Transparent Cutout";
    MaterialUtils::SetMaterial(*picture_, finish, nullptr, [&](Material& material) {
        MaterialUtils::ScaleMaterialByObject(material, *finish, size);
    });
    // The box of the windows is flat, so its centre has put the picture into the plane of the
    // face; this moves it to its depth.
    UpdateVisible();
}

void StreetView::UpdateVisible() {
    if (!picture_) return;
    picture_->SetActive(face_.Visible() && Viewpoint::IsBefore(face_.Plane()));
    const WallSide& side = face_.Side();
    const bool isFromAbove = Viewpoint::IsAbove(face_.ParentLevel()->GetAltitude() + side.Height());
    // With a thickness of 0.3 the depth is 0.42, or 0.31 when seen from above.
    const Vec3 place(Vec2(picture_->LocalPosition()), side.Thickness() + (isFromAbove ? kOnWall : kBehindWall));
    if (place != picture_->LocalPosition()) picture_->SetLocalPosition(place);
}

}  // namespace app
