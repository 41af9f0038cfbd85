#include "app/editor/furniture_edit/markers/DistanceMarkers.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "app/editor/dimensions/MarkerControllers.h"
#include "app/editor/furniture/MarkersHelper.h"
#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/input/HitTest.h"
#include "app/editor/scene/EditorCanvas.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallPlinthController.h"
#include "app/state/EditorHelper.h"
#include "engine/physics/Physics.h"

namespace app {

namespace {

constexpr float kShortestShown = .1f, kTopOffset = .025f;  // metres

const WallSideController* AsFace(const AbstractController* controller) {
    return dynamic_cast<const WallSideController*>(controller);
}

bool IsPanel(const DraggableFurnitureController& item) {
    const FurnitureVariationInfo* is = item.Item().Info();
    return is && (is->IsWallPanel() || is->IsFloorPanel());
}

// What is swept along a measure to find what is in its way: a thin slab that stands on the surface and reaches a metre
// into the room, from the middle of a wall. Boxes can't be turned, so before an oblique wall a row of small ones does.
std::vector<Box> ProbesAt(Vec3 point, const BasePlainController& plain) {
    const Vec3 normal = plain.Normal(), along = glm::abs(normal), thin(.02f);
    const float behind = AsFace(&plain) ? AsFace(&plain)->Side().Thickness() / 2 : 0;
    if (std::max({along.x, along.y, along.z}) > .9999f)
        return {Box::Around(point - normal * (.5f - behind), along + thin)};
    std::vector<Box> probes;
    for (const float before : {-behind / 2, .02f, .06f, .15f, .3f, .55f, .85f})
        probes.push_back(Box::Around(point - normal * before, thin));
    return probes;
}

// As the pieces of a wall that others meet from behind.
bool IsInOnePlane(const WallSideController& face, const WallSideController& other) {
    return AlmostEqual(face.Normal(), other.Normal()) &&
           std::abs(glm::dot(face.Center3() - other.Center3(), face.Normal())) < .001f;
}

// What a part of the scene stands for when it is in the way of a measure from `item` on `plain`; else none.
const AbstractController* ObstacleOf(SceneObject& part, const DraggableFurnitureController& item,
                                     const BasePlainController& plain) {
    if (part.IsBelow(item.Owner()) || part.Name().starts_with("Arch41_")) return nullptr;
    if (const auto* strip = part.GetAbove<WallPlinthController>()) return EditorHelper::IsWall2D() ? strip : nullptr;
    AbstractController* found = HitTest::Find(part, true);
    if (!found || found == &plain) return nullptr;
    const WallSideController* face = AsFace(&plain);
    if (const WallController* wall = WallController::FindIn(found))
        return face && (face->ParentWall() == wall || wall->IsFullHeight()) ? nullptr : found;
    const auto* other = dynamic_cast<const DraggableFurnitureController*>(found);
    if (!other) return found;
    if (EditorHelper::IsWall2D() && !other->IsShownIn2D()) return nullptr;  // it stands too far before the wall
    if (other->Info() && (other->Info()->IsCurtains() || other->Info()->IsCarpet())) return nullptr;
    // A cabinet hangs so high above the worktop, with or without tiles between them.
    if (IsPanel(*other) && !IsPanel(item)) return nullptr;
    // In 3D the gap along its wall is written beside a door or window, also behind a fridge.
    if (EditorHelper::Is3D() && item.Domain().As<Opening>() && other->DomainPlacement().IsOnFloor()) return nullptr;
    const WallSideController* its = AsFace(other->ParentPlain());
    return face && its && !IsInOnePlane(*face, *its) ? nullptr : found;
}

// The real top or bottom of what hangs on a wall, above or below its middle: a lamp doesn't fill its box.
std::optional<Vec3> GetPointOnSurface(const DraggableFurnitureController& item, const BasePlainController& plain,
                                      Vec3 way) {
    if (!AsFace(&plain) || std::abs(way.y) < .5f || item.Domain().As<Opening>()) return {};
    const float reach = item.GetSizeOnPlane(plain).Height / 2 + .1f;
    for (const RayHit& hit : Physics::RayCast({item.GetBoxCenter() + way * reach, -way}, reach, Layers::In3D))
        if (hit.Object().IsBelow(item.Owner())) return plain.ProjectToSurface(hit.point);
    return {};
}

// How far one comes before the outline ends.
float WayWithin(const VectorUtils::Polygon& outline, Vec2 from, Vec2 to) {
    float way = glm::distance(from, to);
    if (!VectorUtils::PolygonContainsPoint(outline, from)) return way;
    for (size_t i = 0; i < outline.size(); i++)
        if (const auto end = VectorUtils::SegmentsIntersection(from, to, outline[i], outline[(i + 1) % outline.size()],
                                                               1e-4f, 1e-4f))
            way = std::min(way, glm::distance(from, *end));
    return way;
}

}  // namespace

DistanceMarkers::DistanceMarkers(DraggableFurnitureController& item) : ItemMarkers(item, Distance) {}
DistanceMarkers::~DistanceMarkers() = default;

MarkerFurnitureController* DistanceMarkers::Controller(size_t direction) const {
    return markers_[direction] ? markers_[direction]->Owner().Get<MarkerFurnitureController>() : nullptr;
}

const DraggableFurnitureController& DistanceMarkers::Measured() const {
    const auto* window = dynamic_cast<const OpeningFurnitureController*>(item.Whole());
    if (window) return *window;
    return item;
}

void DistanceMarkers::Create() {
    for (auto& marker : markers_) {
        marker = DimensionMarker::Create(*EditorCanvas::Get(), DimensionMarker::Distance, Layers::UI);
        Add(marker->Owner()).SetAsFirstSibling();  // below the handles
    }
}

void DistanceMarkers::UpdateInternal(BasePlainController& plain) {
    const DraggableFurnitureController& measured = Measured();
    const AbstractRoomController& room =
        *RoomSearch::GetRoomByPosition(measured.GetBoxCenter(), *measured.ParentLevel());
    // A floor reaches below its walls; at a door or in a doorway, too, a distance ends where they do.
    const auto walls = AsFace(&plain) || room.IsLevel() ? VectorUtils::Polygon() : room.Shape();
    for (size_t i = 0; i < markers_.size(); i++) {
        const Vec3 way = Normalized(plain.ProjectTo3D(Directions[i]) - plain.ProjectTo3D({}));
        Draw(*markers_[i], plain, way, Measure(plain, way, room, walls));
    }
}

std::optional<DistanceMarkers::Line> DistanceMarkers::Measure(const BasePlainController& plain, Vec3 way,
                                                              const AbstractRoomController& room,
                                                              const VectorUtils::Polygon& walls) const {
    const DraggableFurnitureController& measured = Measured();
    const Vec3 middle = MarkersHelper::GetObjectCenterOnPlane(measured, plain), origin = plain.ProjectToSurface(middle);
    const Vec3 furthest = origin + way * (std::max(room.GetRoom().Height(), room.Size().Max()) + 1);
    auto from = GetPointOnSurface(measured, plain, way);
    if (!from) from = MarkersHelper::GetObjectsIntersectionOnPlane(origin, furthest, measured, plain);
    if (!from || glm::distance(*from, origin) < .001f) return {};

    const float own = glm::dot(*from - origin, way);
    float reach = glm::distance(origin, *MarkersHelper::CorrectByMarkersPlainShape(origin, furthest, plain));
    if (!walls.empty()) reach = std::min(reach, WayWithin(walls, {origin.x, origin.z}, {furthest.x, furthest.z}));
    // Along a wall, to the corner that one sees, whatever walls stand before it.
    if (const WallSideController* face = AsFace(&plain); face && std::abs(way.y) < .5f) {
        const float x = face->ProjectTo2D(origin).X;
        const bool isOnOnePiece = EditorHelper::IsWall2D() || measured.Domain().As<Opening>();
        const WallStretch ends = isOnOnePiece ? face->ExtentToCorner() : face->ExtentInLine(WallMap::Hidden::Counted);
        reach = glm::dot(way, face->Right()) > 0 ? ends.right - x : x - ends.left;
    }
    const AbstractController* nearest = nullptr;
    std::set<const AbstractController*> around;  // a sideboard before a socket: its feet are no end
    for (const Box& probe : ProbesAt(middle, plain))
        for (const RayHit& hit : Physics::BoxCast(probe, way, reach, Layers::In3D)) {
            const float distance = hit.distance + .01f;  // the probe's own half
            const AbstractController* obstacle =
                distance >= reach ? nullptr : ObstacleOf(hit.Object(), measured, plain);
            const auto* other = dynamic_cast<const DraggableFurnitureController*>(obstacle);
            if (hit.distance < 1e-4f && other) around.insert(other);
            if (hit.distance < 1e-4f || around.contains(obstacle)) continue;
            // What stands on it, or hangs before tiles.
            const bool isOnIt = other && distance < own && (other->ShownPlacement().offset > 0 || IsPanel(measured));
            if (obstacle && !isOnIt) reach = distance, nearest = obstacle;
        }

    const bool endsNowhere = !nearest && !AsFace(&plain) && room.IsLevel();  // as beside a house
    if (endsNowhere || reach - own <= kShortestShown) return {};
    // Between the true places.
    const auto* other = dynamic_cast<const DraggableFurnitureController*>(nearest);
    const auto nudge = [&](const DraggableFurnitureController& each) { return glm::dot(each.Nudge(), way); };
    return Line{origin + way * (own - nudge(measured)), origin + way * (reach - (other ? nudge(*other) : 0))};
}

void DistanceMarkers::Draw(DimensionMarker& marker, const BasePlainController& plain, Vec3 way,
                           std::optional<Line> line) const {
    for (const auto& part : marker.Owner().Children())
        if (part->Name() == "LineMain" || part->Name() == "SizeMarker") part->SetActive(line.has_value());
    if (line) {
        const auto seen = [&](Vec3 point) {
            return EditorHelper::Is2D() ? InFront(point, 0) : point - plain.Normal() * kTopOffset;
        };
        marker.Place(seen(line->from), seen(line->to), plain.Normal());
        // The knob for turning sits on the line before the item: on a short one the text steps aside.
        const Vec3 front = item.Owner().Forward() * (EditorHelper::IsCeiling2D() ? -1.f : 1.f);
        const bool isUnderKnob = item.NeedShowMarkers(Rotate) && glm::dot(front, way) > .8f &&
                                 marker.Length() / 2 < 2.3f * GetMarkerSize(line->from);
        const float aside = std::abs(way.x) > .5f ? 28 : 48;  // interface units
        Rectangle::Of(marker.Owner().Find("SizeMarker").Get())->SetAnchoredPosition({0, isUnderKnob ? aside : 0});
        // From far away the texts meet: the one drawn first stays.
        for (size_t i = 0; markers_[i].Get() != &marker; i++)
            if (markers_[i] && markers_[i]->Text().IsActive() &&
                markers_[i]->TextOnScreen().Overlaps(marker.TextOnScreen()))
                marker.ShowText(false);
    }

    // Typing moves the item on its own surface. A cabinet in the floor plan can only go along its wall.
    const BasePlainController* own = Measured().ParentPlain();
    const Vec2 direction = own ? Vec2(own->ProjectTo2D(own->ProjectTo3D({}) + way)) : Vec2(0);
    const bool canBeTyped = item.IsSelected() && !item.Domain().As<Wall>() &&
                            std::max(std::abs(direction.x), std::abs(direction.y)) > .999f;
    auto* controller = marker.Owner().Get<MarkerFurnitureController>();
    if (!canBeTyped) {
        if (controller) controller->UpdateColor(true), controller->Destroy();
        return;
    }
    if (!controller) controller = marker.Owner().Add<MarkerFurnitureController>();
    controller->SetDirection(glm::round(direction));
    line ? controller->UpdateMarker(marker.Length()) : controller->SetLength(0);
}

}  // namespace app
