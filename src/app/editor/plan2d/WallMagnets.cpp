#include "app/editor/plan2d/WallMagnets.h"

#include <algorithm>

#include "document/core/Device.h"
#include "document/core/VectorUtils.h"
#include "document/model/ModelSettings.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

bool Holds(const WallMagnets::Walls& walls, const Wall* wall) {
    return std::ranges::find(walls, wall, &Ref<Wall>::Get) != walls.end();
}

float Cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }

// How far out the free end has to go until a wall of the default thickness, drawn from the anchor, covers the corner
// of its nearer face.
Vec2 CoveredFrom(Vec2 anchor, const WallTip& free) {
    const float thickness = ModelSettings::DefaultWallThickness();
    const Vec2 end = free.Point(), outwards = free.Outwards(), toFace = free.wall->Normal() * free.wall->Depth() / 2.f;
    const Vec2 way = (glm::dot(anchor - end, toFace) < 0 ? end - toFace : end + toFace) - anchor;
    const float sine = thickness / 2 / glm::length(way);
    if (!(sine < 1)) return end;
    float further = 0;
    for (const float angle : {std::asin(sine), -std::asin(sine)}) {
        const Vec2 turned = VectorUtils::Rotate(Normalized(way), Vec2(0), ToDegrees(angle));
        const float area = Cross(turned, outwards);
        if (std::abs(area) < 1e-4f) continue;
        const float fromAnchor = Cross(end - anchor, outwards) / area, fromEnd = Cross(end - anchor, turned) / area;
        // Who goes on nearly in line makes no corner to cover.
        if (fromAnchor >= 0 && fromAnchor <= glm::length(way) + 1 && fromEnd <= thickness + free.wall->Depth())
            further = std::max(further, fromEnd);
    }
    return end + outwards * further;
}

}  // namespace

float WallMagnets::MagnetLength() {
    const Camera* camera = Camera::Main();
    if (!camera) return 0;
    return 2 * ModelSettings::DefaultWallThickness() * camera->orthographicSize / camera->PixelSize().y *
           Device::ScreenDpi();
}

WallMagnets::Pull WallMagnets::OnFirstPoint(Vec2 point) const {
    const Pull pull = ToCorners(nullptr, point, {});
    return pull.kind != Pull::None ? pull : ToWalls(nullptr, point, {});
}

WallMagnets::Pull WallMagnets::OnTip(const WallTip& tip, Vec2 point, Vec2 squared, const Walls& moving) const {
    Pull pull = ToCorners(&tip, point, moving);
    if (pull.kind == Pull::None) pull = ToWalls(&tip, point, moving);
    return pull.kind == Pull::None ? ToAlignment(tip, squared) : pull;
}

WallMagnets::Pull WallMagnets::ToCorners(const WallTip* tip, Vec2 point, const Walls& moving) const {
    float least = MagnetLength();
    std::optional<WallTip> nearest;
    for (Wall* wall : level_.Walls())
        for (const ClickZone end : {ClickZone::Start, ClickZone::End}) {
            const Vec2 corner = end == ClickZone::Start ? wall->Start() : wall->End();
            const float distance = std::hypot(corner.x - point.x, corner.y - point.y);
            if (distance < least && !Holds(moving, wall)) least = distance, nearest = WallTip{wall, end};
        }
    if (!nearest) return {.point = point};

    const float thickness = ModelSettings::DefaultWallThickness();
    const auto* controller = AbstractController::For<WallController>(nearest->wall.Get());
    const auto isFree = [&] {
        const auto isMoving = [&](const Wall* wall) { return Holds(moving, wall); };
        return controller &&
               std::ranges::all_of(controller->Map().EndingAt(nearest->Point(), nearest->wall.Get()), isMoving);
    };
    if (isDrawing_ && nearest->wall->Length() > thickness && isFree())
        nearest->MoveTo(tip ? CoveredFrom(tip->Other().Point(), *nearest)
                            : nearest->Point() - nearest->Outwards() * thickness / 2.f);
    return {Pull::Corner, nearest->Point(), nearest->wall};
}

WallMagnets::Pull WallMagnets::ToWalls(const WallTip* tip, Vec2 point, const Walls& moving) const {
    float least = MagnetLength();
    Pull pull{.point = point};
    for (Wall* wall : level_.Walls()) {
        const Vec2 start = wall->Start(), end = wall->End();
        if (point.x < std::min(start.x, end.x) - least || point.x > std::max(start.x, end.x) + least ||
            point.y < std::min(start.y, end.y) - least || point.y > std::max(start.y, end.y) + least)
            continue;
        // A wall isn't laid along the one that it comes from.
        if (Holds(moving, wall) || (tip && VectorUtils::IsPointOnLine(tip->Other().Point(), start, end))) continue;
        const float along = glm::dot(point - start, wall->Vector());
        const Vec2 foot = start + wall->Vector() * along;
        if (along < 0 || along > wall->Length() || glm::distance(point, foot) >= least) continue;
        least = glm::distance(point, foot);
        pull = {Pull::MiddleLine, foot, wall};
    }
    return pull;
}

WallMagnets::Pull WallMagnets::ToAlignment(const WallTip& tip, Vec2 point) const {
    WallAlignment alignment = WallAlignment::Of(level_, tip, point, MagnetLength());
    const auto place = alignment.Snap(*tip.wall, point, MagnetLength());
    return {place ? Pull::InLine : Pull::None, place.value_or(point), nullptr, std::move(alignment.lines)};
}

}  // namespace app
