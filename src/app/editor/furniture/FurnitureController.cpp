#include "app/editor/furniture/FurnitureController.h"

#include <algorithm>

#include "app/state/EditorHelper.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

// Keeps its object turned towards the camera, upright.
class FacesCamera : public Component {
public:
    void Step() override {
        const Camera* camera = Camera::Main();
        if (!camera) return;
        const Vec3 way =
            camera->isOrthographic ? -camera->Owner().Forward() : camera->Owner().Position() - Owner().Position();
        if (std::abs(way.x) + std::abs(way.z) > 1e-4f) Owner().SetRotation(LookRotation({way.x, 0, way.z}));
    }
};

}  // namespace

void FurnitureController::Build(AbstractController* parent) {
    DraggableFurnitureController::Build(parent);
    const auto tags = Info() ? Info()->Tags() : std::vector<std::string>();
    isCutOut_ = std::find(tags.begin(), tags.end(), "Objects2D") != tags.end();
    if (isCutOut_) Owner().Add<FacesCamera>();
}

Quat FurnitureController::GetRotation(const BasePlainController&, float rotation, float tilt) const {
    Vec3 turn(0, rotation, 0);
    (Info() && Info()->SupportsTiltByAxisX() ? turn.x : turn.z) = tilt;
    if (TurnsWithPlane()) {
        const NativePlane native = GetNativePlane();
        if (native == NativePlane::Wall) turn.x = 270;  // on its back
        else if (native == NativePlane::Ceiling || Info()->IsSloppedCeiling()) turn.z = 180;
    }
    return FromEuler(turn);
}

bool FurnitureController::IsShownIn2D() const {
    return DraggableFurnitureController::IsShownIn2D() &&
           (!EditorHelper::EditRoomModeStrict() || (Info() && Info()->IsPrimitive()));
}

bool FurnitureController::NeedShowMarkers(AbstractMarkers::Kind kind) const {
    return kind == AbstractMarkers::Distance ? EditorHelper::Is2D()
                                             : DraggableFurnitureController::NeedShowMarkers(kind);
}

std::vector<Vec2> FurnitureController::GetBaseResizeMarkers() const {
    if (EditorHelper::IsOpeningBlueprint()) return {};
    const bool standsOnFoot = Info() && (Info()->IsFences() || Info()->IsWallFurniture()) && !Info()->IsPrimitive();
    if (standsOnFoot && !EditorHelper::Is2D()) return {{0, 1}, {-1, 0}, {1, 0}};
    return DraggableFurnitureController::GetBaseResizeMarkers();
}

}  // namespace app
