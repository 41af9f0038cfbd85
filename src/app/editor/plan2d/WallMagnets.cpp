#include "app/editor/plan2d/WallMagnets.h"

#include <algorithm>

#include "app/editor/plan2d/PlanEdit.h"
#include "app/state/EditorHelper.h"
#include "document/core/Device.h"
#include "document/core/VectorUtils.h"
#include "document/model/ModelSettings.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

bool Holds(const WallMagnets::Walls& walls, const Wall* wall) {
    return std::ranges::find(walls, wall, &Ref<Wall>::Get) != walls.end();
}

constexpr float kReachOverPicture = 5.f / 96;  // inches: five pixels of a desktop
constexpr float kBeside = .966f;               // the cosine of 15 degrees

float Cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }

// How far out the free end has to go until a wall as thick as new ones, drawn from the anchor, covers the corner of its
// nearer face.
Vec2 CoveredFrom(Vec2 anchor, const WallTip& free) {
    const float thickness = EditorHelper::DefaultThickness();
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

bool WallMagnets::IsTracing() {
    const Ref<Level> level = EditorHelper::ViewedLevel();
    return level && level->Blueprint() && level->Blueprint()->Visible();
}

float WallMagnets::MagnetLength() {
    const Camera* camera = Camera::Main();
    if (!camera) return 0;
    if (IsTracing()) return Device::InchesToMeters(kReachOverPicture);
    return 2 * ModelSettings::DefaultWallThickness() * camera->orthographicSize / camera->PixelSize().y *
           Device::ScreenDpi();
}

float WallMagnets::ReachOf(const Wall& wall, Vec2 point, Vec2 way, bool isCorner) {
    const bool isInLine = std::abs(glm::dot(point - wall.Start(), wall.Normal())) < MagnetLength();
    const bool isBeside = !isInLine && std::abs(glm::dot(way, wall.Vector())) > kBeside * glm::length(way);
    if (!IsTracing() || isBeside) return MagnetLength();
    return isCorner ? std::max(MagnetLength(), wall.Depth() / 2) : MagnetLength() + wall.Depth() / 2;
}

WallMagnets::Pull WallMagnets::OnFirstPoint(Vec2 point, Vec2 way, const Walls& moving) const {
    const Pull pull = ToCorners(nullptr, point, way, moving);
    return pull.kind != Pull::None ? pull : ToWalls(nullptr, point, way, moving);
}

WallMagnets::Pull WallMagnets::OnTip(const WallTip& tip, Vec2 point, Vec2 squared, const Walls& moving) const {
    const Vec2 way = point - tip.Other().Point();
    Pull pull = ToCorners(&tip, point, way, moving);
    if (pull.kind == Pull::None) pull = ToWalls(&tip, point, way, moving);
    return pull.kind == Pull::None ? ToAlignment(tip, squared) : pull;
}

WallMagnets::Pull WallMagnets::ToCorners(const WallTip* tip, Vec2 point, Vec2 way, const Walls& moving) const {
    float least = INFINITY;
    std::optional<WallTip> nearest;
    for (Wall* wall : level_.Walls())
        for (const ClickZone end : {ClickZone::Start, ClickZone::End}) {
            const Vec2 corner = end == ClickZone::Start ? wall->Start() : wall->End();
            const float distance = std::hypot(corner.x - point.x, corner.y - point.y);
            if (distance < std::min(least, ReachOf(*wall, point, way, true)) && !Holds(moving, wall))
                least = distance, nearest = WallTip{wall, end};
        }
    if (!nearest) return {.point = point};
    if (isDrawing_ && IsTracing()) nearest = AcrossStep(*nearest, tip ? way : -way, moving);

    const float thickness = EditorHelper::DefaultThickness();
    const auto* controller = AbstractController::For<WallController>(nearest->wall.Get());
    const auto isFree = [&] {
        const auto isMoving = [&](const Wall* wall) { return Holds(moving, wall); };
        return controller &&
               std::ranges::all_of(controller->Map().EndingAt(nearest->Point(), nearest->wall.Get()), isMoving);
    };
    if (isDrawing_ && !IsTracing() && nearest->wall->Length() > thickness && isFree())
        nearest->MoveTo(tip ? CoveredFrom(tip->Other().Point(), *nearest)
                            : nearest->Point() - nearest->Outwards() * thickness / 2.f);
    return {Pull::Corner, nearest->Point(), nearest->wall};
}

std::vector<WallTip> WallMagnets::TouchingAside(const WallTip& end, float along) const {
    std::vector<WallTip> tips;
    for (Wall* wall : level_.Walls())
        for (const WallTip& tip : {WallTip{wall, ClickZone::Start}, WallTip{wall, ClickZone::End}}) {
            if (!AreParallel(*wall, *end.wall)) continue;
            const Vec2 step = tip.Point() - end.Point();
            const float away = std::abs(glm::dot(step, end.wall->Normal()));
            const float reach = (wall->Depth() + end.wall->Depth()) / 2 + MagnetLength();
            if (away > PlanEdit::ShortestKept && away < reach && std::abs(glm::dot(step, end.Outwards())) < along)
                tips.push_back(tip);
        }
    return tips;
}

WallTip WallMagnets::AcrossStep(const WallTip& corner, Vec2 way, const Walls& moving) const {
    for (const WallTip& beyond : TouchingAside(corner, 1e-4f)) {
        const Vec2 step = beyond.Point() - corner.Point();
        const bool isOnWay =
            glm::dot(way, step) > 0 && std::abs(Cross(way, step)) < 2 * MagnetLength() * glm::length(step);
        if (isOnWay && !Holds(moving, beyond.wall.Get())) return beyond;
    }
    return corner;
}

std::optional<WallMagnets::Step> WallMagnets::StepFrom(Vec2 end) const {
    std::vector<WallTip> here;
    for (Wall* wall : level_.Walls())
        for (const WallTip& tip : {WallTip{wall, ClickZone::Start}, WallTip{wall, ClickZone::End}})
            if (AlmostEqual(tip.Point(), end)) here.push_back(tip);
    if (!IsTracing() || here.size() != 1) return {};
    for (const WallTip& tip : TouchingAside(here[0], 2 * MagnetLength())) {
        // Nearer than that, the hand meant one line.
        const bool isAside = std::abs(glm::dot(tip.Point() - end, tip.wall->Normal())) > MagnetLength();
        if (isAside && glm::dot(tip.Outwards(), here[0].Outwards()) < 0) return Step{here[0], tip};
    }
    return {};
}

WallMagnets::Pull WallMagnets::ToWalls(const WallTip* tip, Vec2 point, Vec2 way, const Walls& moving) const {
    float least = INFINITY;
    Pull pull{.point = point};
    for (Wall* wall : level_.Walls()) {
        const Vec2 start = wall->Start(), end = wall->End();
        const float reach = std::min(least, ReachOf(*wall, point, way, false));
        if (point.x < std::min(start.x, end.x) - reach || point.x > std::max(start.x, end.x) + reach ||
            point.y < std::min(start.y, end.y) - reach || point.y > std::max(start.y, end.y) + reach)
            continue;
        // A wall isn't laid along the one that it comes from.
        if (Holds(moving, wall) || (tip && VectorUtils::IsPointOnLine(tip->Other().Point(), start, end))) continue;
        const float along = glm::dot(point - start, wall->Vector());
        const Vec2 foot = start + wall->Vector() * along;
        if (along < 0 || along > wall->Length() || glm::distance(point, foot) >= reach) continue;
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
