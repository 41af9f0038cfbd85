/*
 * Decides what of a level a render needs. Without optimizing, the things' own flags answer; with
 * it, rays from the camera look for a free line to a few points of each thing, and the answers are
 * kept. FixMirrorReflections then marks furniture that a mirror may show, so it must run before
 * the answers are used. CanRender is wider than IsVisible: it also lets through surfaces of the
 * viewed room and inner faces of outer walls.
 */
#include "app/editor/export/RenderSceneVisibility.h"

#include <algorithm>

#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallPlinthController.h"
#include "app/editor/walls/WallSideController.h"
#include "document/catalog/FurnitureInfo.h"
#include "engine/physics/Colliders.h"
#include "engine/physics/Physics.h"

namespace app {

namespace {

// These random points come on top of the corners and the centre. More of them find narrow gaps
// more often, but cost up to one ray each.
constexpr int kSamples = 20;
constexpr float kRayLength = 150, kStepBack = .2f;  // metres

bool HasTag(const DraggableFurnitureController& item, std::initializer_list<std::string> tags) {
    return item.Info() && std::ranges::find_first_of(item.Info()->Tags(), tags) != item.Info()->Tags().end();
}

bool HasLights(const DraggableFurnitureController& item) {
    if (dynamic_cast<const OpeningFurnitureController*>(&item) &&
        (HasTag(item, {"Window", "Arch"}) || (HasTag(item, {"Door"}) && HasTag(item, {"WithGlass"}))))
        return true;
    return HasTag(item, {"TableLamp", "CeilingLamp", "WallSconces"});
}

// Of the viewed room, these shape its light wherever the camera looks.
bool NeedsNoRays(const AbstractController& controller) {
    // Wall sides are plains too, so they must be handled before the next test, which would accept
    // every one of them.
    if (const auto* face = dynamic_cast<const WallSideController*>(&controller))
        return face->IsExternalWallSide() && (face->IsFront() || face->IsBack());
    if (dynamic_cast<const BasePlainController*>(&controller)) return true;
    if (const auto* wall = dynamic_cast<const WallController*>(&controller)) return wall->IsExteriorWall();
    const auto* item = dynamic_cast<const DraggableFurnitureController*>(&controller);
    return item && HasLights(*item);
}

std::vector<BasePlainController*> PlainsOf(const AbstractRoomController& room) {
    std::vector<BasePlainController*> plains{room.Floor(), room.Ceiling()};
    for (const auto& side : room.WallSides()) plains.push_back(AbstractController::For<WallSideController>(side.Get()));
    // A side may have no controller, and the floor or ceiling may be absent; the callers use the
    // pointers without a check.
    std::erase(plains, nullptr);
    return plains;
}

// Seen from behind. A wall whose nearer face is cut away hides nothing.
bool IsSolid(const BasePlainController& plain) {
    const auto& finish = plain.Plain().Material();
    const auto* face = dynamic_cast<const WallSideController*>(&plain);
    // A ray that comes from behind a wall face meets the opposite face first, so that one decides.
    // Without an opposite face the wall hides nothing.
    const BasePlainController* nearer = face ? face->Opposite() : &plain;
    // No finish or no colour counts as opaque; any alpha other than 1 lets the ray pass.
    return nearer && nearer->IsShown() && (!finish || !finish->color || finish->color->a == 1);
}

}  // namespace

bool RenderSceneVisibility::IsVisible(AbstractController* controller) {
    if (!controller || controller->IsDisposed()) return false;
    if (!optimize_) return controller->Visible();
    // Comes before the other tests, so that a yes from FixMirrorReflections holds against the
    // rays.
    if (const auto known = known_.find(controller); known != known_.end()) return known->second;
    if (dynamic_cast<WallPlinthController*>(controller)) return controller->Visible();
    if (NeedsNoRays(*controller) && RoomSearch::GetRoomByController(controller) == BaseEditorView::ViewRoom())
        return controller->Visible();
    // Some points are random, so asking again could give another answer; the stored one keeps the
    // scene consistent and saves the rays. A thing that isn't shown costs none.
    return known_[controller] = controller->IsShown() && VisibleForVisitor(*controller, camera_.Owner());
}

bool RenderSceneVisibility::CanRender(AbstractController* controller) {
    if (!controller || controller->IsDisposed()) return false;
    if (!optimize_) return true;
    const AbstractRoomController* room = BaseEditorView::ViewRoom();
    // The floor, ceiling and wall sides of the viewed room pass even when the camera doesn't see
    // them.
    if (room && dynamic_cast<BasePlainController*>(controller) && std::ranges::count(PlainsOf(*room), controller))
        return true;
    const auto* face = dynamic_cast<WallSideController*>(controller);
    return IsVisible(controller) || (face && face->IsInnerSideOfExternalWall());
}

bool RenderSceneVisibility::IsVisible(const SceneObject& part) const {
    if (!optimize_ || !part.IsActive()) return part.IsActive();
    const auto colliders = part.GetAllBelow<Collider>(false);
    // Only the bounds are tested here, without rays, so a part behind a wall still counts. One
    // without colliders has no bounds to test and counts as visible.
    return colliders.empty() ||
           std::ranges::any_of(colliders, [&](const Collider* each) { return camera_.Sees(each->WorldBounds()); });
}

void RenderSceneVisibility::FixMirrorReflections(LevelController& level) {
    if (!optimize_) return;
    std::vector<DraggableFurnitureController*> items;
    std::vector<const SceneObject*> mirrors;
    for (const auto& item : ProjectHelper::FindAllFurniture(level.GetLevel()))
        if (auto* shown = AbstractController::For<DraggableFurnitureController>(item.Get())) items.push_back(shown);
    // The list of mirrors is complete before any answer is changed below, so a mirror item that is
    // seen only in another mirror doesn't become a viewpoint.
    for (auto* item : items)
        if (HasTag(*item, {"Mirror", "FloorMirror"}) && IsVisible(item)) mirrors.push_back(&item->Owner());
    for (const auto* room : level.Rooms().All<AbstractRoomController>())
        for (const auto* plain : PlainsOf(*room))
            if (const auto& finish = plain->Plain().Material(); finish && finish->IsMirror() && plain->Visible())
                mirrors.push_back(&plain->Owner());
    // The angle of reflection plays no part: a free line from the mirror's position to the item is
    // enough, which may let in more than the mirror really shows.
    for (auto* item : items)
        if (item->Visible() &&
            std::ranges::any_of(mirrors, [&](const SceneObject* mirror) { return VisibleForVisitor(*item, *mirror); }))
            known_[item] = true;
}

bool RenderSceneVisibility::VisibleForVisitor(const AbstractController& controller,
                                              const SceneObject& viewpoint) const {
    std::vector<Vec3> points;
    if (const auto* plain = dynamic_cast<const BasePlainController*>(&controller)) points = plain->Shape();
    else std::ranges::copy(controller.GetBoxVertices(), std::back_inserter(points));
    Box box;
    for (const Vec3 corner : points) box.Grow(corner);
    // Without points there is no centre to aim at and no room for samples.
    if (box.IsEmpty()) return false;
    points.push_back(box.Center());
    for (int i = 0; i < kSamples; i++)
        points.push_back(box.min + box.Size() * Vec3{Random::NextFloat(), Random::NextFloat(), Random::NextFloat()});
    // One point that is reached is enough, and the search stops there. A box with 8 corners takes
    // 8 + 1 + 20 = 29 rays at most.
    return std::ranges::any_of(points, [&](Vec3 point) { return Reaches(controller, viewpoint, point); });
}

bool RenderSceneVisibility::Reaches(const AbstractController& controller, const SceneObject& viewpoint,
                                    Vec3 point) const {
    const Vec3 from = viewpoint.Position(), behind = from - viewpoint.Rotation() * Vec3(0, 0, kStepBack);
    // A direction of length 0 can't be normalized.
    if (point == from) return true;
    const Ray ray{from, glm::normalize(point - from)};
    // Both sides must count as hits, since a wall is recognized below by being met from behind.
    // The first hit that decides ends the loop, so their order matters.
    for (const RayHit& hit : Physics::RayCast(ray, kRayLength, camera_.mask, Physics::Sides::Both)) {
        const auto* owner = hit.Object().GetAbove<AbstractController>();
        if (!owner) continue;
        if (owner == &controller) return true;
        const auto* plain = dynamic_cast<const BasePlainController*>(owner);
        // Only solid plains block, and furniture in between doesn't. The side is judged from .2 m
        // behind the viewpoint: looking along the normal from .1 in front of a plain gives -.1,
        // which counts as behind it.
        if (plain && IsSolid(*plain) && plain->Plane().DistanceTo(behind) < 0) return false;
        // A hit on something that hangs below the controller's object counts as the controller,
        // unless it has just blocked the ray as a solid plain.
        if (owner->Owner().IsBelow(controller.Owner())) return true;
    }
    // Nothing of the controller was hit within the ray's length. A controller without colliders
    // that the camera's mask lets through ends here too.
    return false;
}

}  // namespace app
