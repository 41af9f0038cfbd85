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
constexpr float kReachOfFinger = 10.f / 96;    // the same for a finger, which misses by more
constexpr float kThickWall = .3f;              // metres
constexpr float kTouching = .05f;              // metres from a face
constexpr float kMostAside = .15f;             // metres beside a corner, for who comes to a face
constexpr float kSlant = .1f;                  // the sine of an angle by which a hand misses a straight way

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
    if (IsTracing()) return Device::InchesToMeters(Device::IsMobile() ? kReachOfFinger : kReachOverPicture);
    return 2 * ModelSettings::DefaultWallThickness() * camera->orthographicSize / camera->PixelSize().y *
           Device::ScreenDpi();
}

float WallMagnets::ReachOf(const Wall& wall, Vec2 point, Vec2 way, bool isCorner) const {
    const bool isInLine = std::abs(glm::dot(point - wall.Start(), wall.Normal())) < length_;
    const bool isAlong = std::abs(glm::dot(way, wall.Vector())) > kBeside * glm::length(way);
    // However far one has zoomed in, who comes to a wall's face means that wall.
    if (!isTracing_) return std::max(length_, isCorner ? 0 : wall.Depth() / 2 + kTouching);
    if (isAlong && !isInLine) return length_;
    // Outer walls are often thicker in the picture, and one stops at their face.
    if (!isCorner) return length_ * (Device::IsMobile() ? 1.5f : 2) + std::max(wall.Depth(), kThickWall) / 2;
    // Who goes on in its line hardly means a place between its corners. Across it, two ends touch by their edges.
    if (isAlong) return std::max(2 * length_, wall.Depth() / 2);
    // A finger that comes to a corner misses it both ways.
    return std::max(length_ * (Device::IsMobile() ? 1.5f : 1), wall.Depth() * .71f);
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
    const auto isFree = [&](const WallTip& end) {
        const auto* controller = AbstractController::For<WallController>(end.wall.Get());
        const auto isDrawn = [&](const Wall* wall) { return Holds(moving, wall); };
        return controller && std::ranges::all_of(controller->Map().EndingAt(end.Point(), end.wall.Get()), isDrawn);
    };
    // Over a picture, two strokes may both have missed the corner that they make. Who goes on beside a wall may mean a
    // step, but hardly beside a slanted one.
    const auto isMissed = [&](const WallTip& end, float distance) {
        if (!isDrawing_ || !isTracing_ || distance >= 2 * length_) return false;
        const bool isBeside = std::abs(glm::dot(way, end.wall->Vector())) > kBeside * glm::length(way);
        return isBeside ? !IsOrthogonal(*end.wall) : isFree(end);
    };
    float least = INFINITY;
    std::optional<WallTip> nearest;
    for (Wall* wall : level_.Walls())
        for (const ClickZone end : {ClickZone::Start, ClickZone::End}) {
            const Vec2 corner = end == ClickZone::Start ? wall->Start() : wall->End();
            const float distance = std::hypot(corner.x - point.x, corner.y - point.y);
            // However far one has zoomed in, who begins or ends a wall at the corner that one sees means it, and so
            // does who goes on where the hand was before the end was pulled into line.
            const float shown = std::max(1.42f * (wall->Depth() / 2 + kTouching), length_ + kTouching);
            const float seen = isDrawing_ && !isTracing_ ? shown : 0;
            if (distance >= least || Holds(moving, wall)) continue;
            if (distance < std::max(seen, ReachOf(*wall, point, way, true)) || isMissed({wall, end}, distance))
                least = distance, nearest = WallTip{wall, end};
        }
    if (!nearest) return {.point = point};
    // Who comes to a wall near its bend means that place, but for who comes straight towards the bend, or goes on in
    // the line of a wall that ends there. Two strokes may both have missed the bend.
    const auto endsThere = [&](const Wall& wall) {
        return AlmostEqual(wall.Start(), nearest->Point()) || AlmostEqual(wall.End(), nearest->Point());
    };
    const auto goesOn = [&](const Wall& wall) {
        return endsThere(wall) && std::abs(glm::dot(way, wall.Vector())) > kBeside * glm::length(way);
    };
    if (isTracing_ && !IsTowards(nearest->Point(), point, way) && least >= 1.5f * length_ && !isFree(*nearest) &&
        level_.Walls().FindAll(goesOn).empty())
        if (const auto beside = ToWalls(tip, point, way, moving).wall; beside && endsThere(*beside))
            return {.point = point};

    const float thickness = EditorHelper::DefaultThickness();
    if (isDrawing_ && !isTracing_ && nearest->wall->Length() > thickness && isFree(*nearest))
        nearest->MoveTo(tip ? CoveredFrom(tip->Other().Point(), *nearest)
                            : nearest->Point() - nearest->Outwards() * thickness / 2.f);
    return {Pull::Corner, nearest->Point(), nearest->wall};
}

bool WallMagnets::IsTowards(Vec2 corner, Vec2 point, Vec2 way) const {
    // Two strokes may both have missed the end of a slanted wall.
    const auto isSlantedThere = [&](const Wall& wall) {
        return !IsOrthogonal(wall) && (AlmostEqual(wall.Start(), corner) || AlmostEqual(wall.End(), corner));
    };
    const float reach = length_ * (level_.Walls().FindAll(isSlantedThere).empty() ? 1 : 1.5f);
    return std::abs(Cross(corner - point, Normalized(way))) < std::min(reach, kMostAside);
}

std::optional<WallMagnets::Step> WallMagnets::StepFrom(Vec2 end) const {
    std::vector<WallTip> tips, here;
    for (Wall* wall : level_.Walls())
        for (const WallTip& tip : {WallTip{wall, ClickZone::Start}, WallTip{wall, ClickZone::End}})
            (AlmostEqual(tip.Point(), end) ? here : tips).push_back(tip);
    if (!isTracing_ || here.size() != 1) return {};
    const WallTip& from = here[0];
    for (const WallTip& to : tips) {
        if (!AreParallel(*to.wall, *from.wall) || glm::dot(to.Outwards(), from.Outwards()) > 0) continue;
        const Vec2 step = to.Point() - end;
        const float along = std::abs(glm::dot(step, from.Outwards()));
        const float aside = std::abs(glm::dot(step, from.wall->Normal()));
        const float reach = (to.wall->Depth() + from.wall->Depth()) / 2 + length_;
        if (along < 2 * length_ && aside > PlanEdit::ShortestKept && aside < reach) return Step{from, to};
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
    if (!isTracing_ || !pull.wall || way == Vec2(0)) return pull;
    // Who comes straight towards its end, but only to its face, means that.
    const Vec2 start = pull.wall->Start(), end = pull.wall->End();
    const Vec2 corner = glm::distance(start, point) < glm::distance(end, point) ? start : end;
    const float reach = ReachOf(*pull.wall, point, way, false);
    if (IsTowards(corner, point, way) && glm::distance(corner, point) < reach) return {Pull::Corner, corner, pull.wall};
    // The place counts also where the wall runs aslant: who draws straight goes on to it, and not aside.
    const int across = std::abs(way.y) < std::abs(way.x);
    if (std::abs(way[across]) > kSlant * glm::length(way)) return pull;
    Vec2 ahead = point;
    ahead[1 - across] += 1;
    const auto crossing = VectorUtils::LineIntersectionPoint(point, ahead, start, end);
    if (crossing && VectorUtils::IsPointOnSegment(*crossing, start, end) && glm::distance(*crossing, point) < reach)
        pull.point = *crossing;
    return pull;
}

WallMagnets::Pull WallMagnets::ToAlignment(const WallTip& tip, Vec2 point) const {
    WallAlignment alignment = WallAlignment::Of(level_, tip, point, length_);
    const auto place = alignment.Snap(*tip.wall, point, length_);
    // In line with the face of a wall, it touches that, and means it.
    if (place && isDrawing_ && !isTracing_)
        if (Pull met = ToWalls(&tip, *place, *place - tip.Other().Point(), {tip.wall});
            met.wall && std::abs(glm::dot(tip.Outwards(), met.wall->Vector())) < kBeside &&
            glm::distance(met.point, *place) < met.wall->Depth() / 2 + kTouching)
            return met;
    return {place ? Pull::InLine : Pull::None, place.value_or(point), nullptr, std::move(alignment.lines)};
}

}  // namespace app
