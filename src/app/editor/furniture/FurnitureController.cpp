/*
 * Shows standing furniture: how it is turned on its plain, which resize markers it has, and
 * whether it is seen. An item raised above its plain is hidden along with the hidden wall whose
 * shelf carries it, directly or through other items. That answer is searched for once per change
 * of the plan and kept, as both visibility checks ask for it.
 */
#include "app/editor/furniture/FurnitureController.h"

#include <algorithm>

#include "app/editor/furniture/RoomObstacles.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/SceneUpdates.h"
#include "app/state/EditorHelper.h"
#include "document/furnishing/LevelFurniture.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

constexpr float kUneven = .03f;  // metres

bool IsUpon(const FurnitureArea& carrier, Vec3 foot) {
    // The foot is turned into the carrier's own axes, so a plain comparison with half its width
    // and depth will do. For a bookcase 2 m high, heights from -0.03 to 2.03 m above its base
    // count, so its inner shelves do too.
    const Vec3 way = TurnAbout(kUp, -carrier.rotation) * (foot - carrier.position), half = carrier.size / 2.f;
    return std::abs(way.x) < half.x && std::abs(way.z) < half.z && way.y > -kUneven && way.y < carrier.size.y + kUneven;
}

// Keeps its object turned towards the camera, upright.
class FacesCamera : public Component {
public:
    void Step() override {
        const Camera* camera = Camera::Main();
        if (!camera) return;
        // An orthographic camera looks the same way everywhere, so its direction counts and not
        // its position.
        const Vec3 way =
            camera->isOrthographic ? -camera->Owner().Forward() : camera->Owner().Position() - Owner().Position();
        // Leaving out the height keeps the picture upright. Seen from straight above there is no
        // direction left, and it keeps its last rotation.
        if (std::abs(way.x) + std::abs(way.z) > 1e-4f) Owner().SetRotation(LookRotation({way.x, 0, way.z}));
    }
};

}  // namespace

void FurnitureController::Build(AbstractController* parent) {
    DraggableFurnitureController::Build(parent);
    const auto tags = Info() ? Info()->Tags() : std::vector<std::string>();
    isCutOut_ = std::find(tags.begin(), tags.end(), "Objects2D") != tags.end();
    // The component sets the rotation at every step, so IsRotatable() says no for such an item.
    if (isCutOut_) Owner().Add<FacesCamera>();
}

Quat FurnitureController::GetRotation(const BasePlainController&, float rotation, float tilt) const {
    Vec3 turn(0, rotation, 0);
    (Info() && Info()->SupportsTiltByAxisX() ? turn.x : turn.z) = tilt;
    if (TurnsWithPlane()) {
        const NativePlane native = GetNativePlane();
        // This replaces a tilt about the x axis, while one about the z axis remains.
        if (native == NativePlane::Wall) turn.x = 270;  // on its back
        else if (native == NativePlane::Ceiling || Info()->IsSloppedCeiling()) turn.z = 180;
    }
    return FromEuler(turn);
}

void FurnitureController::DomainUpdate() {
    DraggableFurnitureController::DomainUpdate();
    // The item may have been moved off the hidden shelf by this very update.
    if (isOnHiddenWall_) UpdateVisibleState();
}

bool FurnitureController::IsShownIn3D() const {
    return !IsOnHiddenWall() && DraggableFurnitureController::IsShownIn3D();
}

bool FurnitureController::IsShownIn2D() const {
    return !IsOnHiddenWall() && DraggableFurnitureController::IsShownIn2D() &&
           (!EditorHelper::EditRoomModeStrict() || (Info() && Info()->IsPrimitive()));
}

bool FurnitureController::IsOnHiddenWall() const {
    // What stands directly on its plain has no carrier to be hidden with.
    if (Item().PlaneOffset() <= 0 || !ParentPlain()) return false;
    const int now = SceneUpdates::Changes();
    // The number is stored before the search, so further questions about the same state of the
    // plan get the kept answer.
    if (std::exchange(knownSince_, now) != now) isOnHiddenWall_ = FindHiddenCarrier();
    return isOnHiddenWall_;
}

bool FurnitureController::FindHiddenCarrier() const {
    const Vec3 foot = DomainPosition();
    bool isAnyHidden = false, isOnHidden = false;
    const auto carries = [&](const Furniture& item) {
        const auto* shown = For<DraggableFurnitureController>(&item);
        return shown && shown->ParentPlain() && IsUpon(RoomObstacles::AreaAt(item, shown->DomainPlacement()), foot);
    };
    const auto isTable = [](const Furniture& item) {
        const FurnitureInfo* kind = CatalogItemOf(item);
        return kind && kind->IsTablePlaneFurniture();
    };
    // First the shelves and the like on the sides of hidden walls. If there are none, the items
    // below needn't be searched.
    for (const Wall* wall : ParentLevel()->GetLevel().Walls()) {
        if (!wall->IsHidden()) continue;
        for (const WallSide* face : wall->Sides())
            for (int i = 0; face && i < face->Furniture().Count(); i++) {
                const Furniture& item = *face->Furniture()[i];
                if (!isTable(item) || CatalogItemOf(item)->IsFloorFurniture()) continue;
                isAnyHidden = true, isOnHidden |= carries(item);
            }
    }
    if (!isAnyHidden) return false;
    for (const Furniture* item : ParentPlain()->Plain().Furniture()) {
        // Only items strictly lower are asked, so the recursion through IsOnHiddenWall() comes to
        // an end. A vase on a box on a hidden shelf is hidden because the box is.
        if (item->PlaneOffset() >= Item().PlaneOffset() || !carries(*item)) continue;
        const auto* lower = For<FurnitureController>(item);
        if (lower && lower->IsOnHiddenWall()) isOnHidden = true;
        else if (isTable(*item)) return false;  // a bookcase has come to the wall's place
    }
    return isOnHidden;
}

bool FurnitureController::NeedShowMarkers(AbstractMarkers::Kind kind) const {
    return kind == AbstractMarkers::Distance ? EditorHelper::Is2D()
                                             : DraggableFurnitureController::NeedShowMarkers(kind);
}

std::vector<Vec2> FurnitureController::GetBaseResizeMarkers() const {
    if (EditorHelper::IsOpeningBlueprint()) return {};
    const bool standsOnFoot = Info() && (Info()->IsFences() || Info()->IsWallFurniture()) && !Info()->IsPrimitive();
    // Outside the plan view such an item gets three markers, with none at (0, -1).
    if (standsOnFoot && !EditorHelper::Is2D()) return {{0, 1}, {-1, 0}, {1, 0}};
    return DraggableFurnitureController::GetBaseResizeMarkers();
}

}  // namespace app
