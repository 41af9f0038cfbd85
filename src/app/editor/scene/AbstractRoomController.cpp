#include "app/editor/scene/AbstractRoomController.h"

#include <algorithm>

#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/RoomLight.h"
#include "app/state/Pictured.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/Settings.h"
#include "document/core/VectorUtils.h"
#include "engine/scene/Renderers.h"

namespace app {

AbstractRoomController::AbstractRoomController() = default;
AbstractRoomController::~AbstractRoomController() = default;

void AbstractRoomController::Build(AbstractController* parent) {
    AbstractController::Build(parent);
    floor_ = Controllers::Create(Shown::Floor, GetRoom().Floor(), &Owner(), this).As<FloorController>();
    ceiling_ = Controllers::Create(Shown::Ceiling, GetRoom().Ceiling(), &Owner(), this).As<CeilingController>();
    if (ceiling_) {
        light_ = std::make_unique<RoomLight>(*this);
        lampChanges_ =
            ceiling_->Furniture().CollectionChanged.Subscribe([this](const CollectionChange&) { light_->Place(); });
    }
    floorChanges_ = GetRoom().Floor()->PropertyChanged.Subscribe([this](DomainObject&, const PropertyChange&) {
        SetDirty();
        RoomSizeChanged();
    });
}

void AbstractRoomController::DomainUpdate() {
    AbstractController::DomainUpdate();
    UpdateLightPosition();
}

void AbstractRoomController::UpdateLightPosition() {
    if (light_) light_->Place();
}

void AbstractRoomController::Dispose() {
    if (IsDisposed()) return;
    floorChanges_.End(), lampChanges_.End();
    light_ = nullptr;
    if (floor_) floor_->Dispose();
    if (ceiling_) ceiling_->Dispose();
    AbstractController::Dispose();
}

void AbstractRoomController::EnableDefaultLights(bool on) {
    if (light_) light_->SetOn(on);
}

void AbstractRoomController::UpdateMarkers() {
    if (light_) light_->SetOn(Domain() == EditorHelper::ViewedRoom());
}

void AbstractRoomController::ShowSelection() {
    AbstractController::ShowSelection();
    if (Pictured::now || EditorHelper::Is3D() || !ParentLevel() || ParentLevel()->GetLevel().Rooms().Count() < 2)
        return;
    auto* line = Owner().Get<LineRenderer>();
    if (!line) {
        line = Owner().Add<LineRenderer>();
        line->SetSharedMaterial(Make<Material>("Sprites/Default"));
        line->SetColors(Settings::SelectionColor, Settings::SelectionColor);
        line->SetWidth(.05f);
    }
    std::vector<Vec3> points;
    for (const Vec2 point : GetRoom().Floor()->Shape()) points.emplace_back(point.x, GetRoom().Height() + 1, point.y);
    line->SetPoints(std::move(points), true);
    line->SetEnabled(true);
}

void AbstractRoomController::HideSelection() {
    AbstractController::HideSelection();
    if (auto* line = Owner().Get<LineRenderer>()) line->SetEnabled(false);
}

Vec3 AbstractRoomController::GetScreenCenter() const { return floor_ ? floor_->Center3() : Owner().Position(); }

std::vector<Vec3> AbstractRoomController::GetScreenPoints(bool, bool) const {
    return floor_ ? floor_->ScreenPoints() : std::vector<Vec3>();
}

Drag* AbstractRoomController::GetDrag() const {
    return EditorHelper::DrawWallsMode() && ParentLevel() ? WallDrawing(*ParentLevel()) : nullptr;
}

std::vector<Ref<WallSide>> AbstractRoomController::ContourWallSides() const {
    auto sides = WallSides();
    sides.resize(std::min(sides.size(), GetRoom().Shape().size()));
    return sides;
}

// ---- Sizes -----------------------------------------------------------------------------------------------------

document::Size AbstractRoomController::Size() const { return VectorUtils::GetPolygonSize(Shape()); }

float AbstractRoomController::GetArea() const { return VectorUtils::GetPolygonArea(Shape()); }

float AbstractRoomController::WallWithOpeningArea() const {
// Of a level, those of its rooms; each once, also where a room stands within another one.
std::vector<BasePlainController*> AbstractRoomController::InnerFaces() const {
    std::vector<BasePlainController*> faces;
    if (IsLevel()) {
        for (const auto* room : ParentLevel()->Rooms().All<AbstractRoomController>())
            for (auto* face : room->InnerFaces()) faces.push_back(face);
        return faces;
    }
    const auto isOthers = [&](const auto& each) { return !each.isBehind && each.room != &GetRoom(); };
    for (const auto& side : WallSides())
        if (auto* face = For<BasePlainController>(side.Get()))
            if (std::ranges::none_of(ParentLevel()->Plan().Around(side.Raw()), isOthers)) faces.push_back(face);
    return faces;
}

    float area = 0;
    for (const auto* face : InnerFaces()) area += face->Area();
    return area;
}

float AbstractRoomController::OpeningArea(bool onlyWindows, bool onlyDoors) const {
    float area = 0;
    for (const auto* face : InnerFaces())
        for (const Opening* opening : face->Plain().Openings()) {
            const auto* variation = opening->Info();
            const FurnitureInfo* item = variation ? variation->item.Get() : nullptr;
            if ((onlyWindows && !(item && item->IsWindow())) || (onlyDoors && !(item && item->IsDoor()))) continue;
            const Vec3 scale = glm::abs(opening->Scale());
            area += opening->Width() * scale.x * opening->Height() * scale.y;
        }
    return area;
}

bool AbstractRoomController::WallsMaterialIsEqual() const {
    const auto sides = ContourWallSides();
    return std::all_of(sides.begin(), sides.end(),
                       [&](const auto& side) { return side->Material().Raw() == sides[0]->Material().Raw(); });
}

// ---- Changes ---------------------------------------------------------------------------------------------------

bool AbstractRoomController::TrySetSize(document::Size size) {
    const Ref<Project> project = EditorHelper::OpenProject();
    if (!project) return false;
    const Vec2 change = Vec2(size) - Vec2(Size());
    HistoryManager& history = *project->history;
    history.OpenTransaction();
    const int before = history.Mark();
    for (const int axis : {0, 1}) {
        if (std::abs(change[axis]) <= 1e-4f || TrySetSize(axis, change[axis])) continue;
        history.RollBack(before);
        history.CommitTransaction();
        return false;
    }
    history.CommitTransaction();
    return true;
}

// Moves the wall at one end of the axis, or else the one at the other end; what it passes over is pushed along.
bool AbstractRoomController::TrySetSize(int axis, float change) {
    constexpr float kNear = .05f;
    const auto walls = GetBoundingWalls();
    const auto low = [&](const Wall& wall) { return std::min(wall.Start()[axis], wall.End()[axis]); };
    const auto high = [&](const Wall& wall) { return std::max(wall.Start()[axis], wall.End()[axis]); };
    if (walls.empty()) return false;
    float min = low(*walls[0]), max = high(*walls[0]);
    for (const auto& wall : walls) min = std::min(min, low(*wall)), max = std::max(max, high(*wall));

    std::vector<Ref<Wall>> across, edges;
    for (const auto& wall : walls)
        if (high(*wall) - low(*wall) < kNear) across.push_back(wall);
    for (const auto& wall : across)
        if (low(*wall) < min + kNear || high(*wall) > max - kNear) edges.push_back(wall);
    if (edges.empty()) return false;

    // The longest ones move; of those rather an outer wall than one with a room behind it.
    float longest = 0;
    for (const auto& wall : edges) longest = std::max(longest, wall->Length());
    std::erase_if(edges, [&](const auto& wall) { return wall->Length() < longest - 1e-4f; });
    LevelPlan& plan = ParentLevel()->Plan();
    const auto isExterior = [&](const auto& wall) { return plan.IsExteriorWall(*wall); };
    if (std::any_of(edges.begin(), edges.end(), isExterior))
        std::erase_if(edges, [&](const auto& wall) { return !isExterior(wall); });

    HistoryManager& history = *EditorHelper::OpenProject()->history;
    for (const bool atMax : {false, true}) {
        std::vector<Ref<Wall>> group;
        for (const auto& wall : edges)
            if (atMax ? high(*wall) > max - kNear : low(*wall) < min + kNear) group.push_back(wall);
        if (group.empty()) continue;
        const float edge = group[0]->Start()[axis], target = atMax ? edge + change : edge - change;
        const int before = history.Mark();
        const bool isMoved = std::all_of(across.begin(), across.end(), [&](const Ref<Wall>& wall) {
            const float at = wall->Start()[axis];
            const bool isPassed = at >= std::min(edge, target) && at <= std::max(edge, target);
            if (!isPassed && std::find(group.begin(), group.end(), wall) == group.end()) return true;
            Vec2 offset(0);
            offset[axis] = target - at;
            return TryMoveWall(wall, offset);
        });
        if (isMoved) return true;
        history.RollBack(before);
    }
    return false;
}

void AbstractRoomController::Remove() {
    const Ref<Project> project = EditorHelper::OpenProject();
    if (!project || !ParentLevel()) return;
    project->history->OpenTransaction();
    LevelPlan& plan = ParentLevel()->Plan();
    const auto sides = WallSides();
    const auto alone = ParentLevel()->GetLevel().Walls().FindAll([&](const Wall& wall) {
        const auto isOwn = [&](const auto& side) { return side == wall.Front() || side == wall.Back(); };
        const auto isThis = [&](const auto& each) { return each.room == &GetRoom(); };
        return std::ranges::any_of(sides, isOwn) && std::ranges::all_of(plan.Around(wall.Front().Raw()), isThis);
    });
    // A room that stands within this one keeps what hangs in it.
    for (const auto* face : InnerFaces()) face->Plain().Furniture().Clear();
    GetRoom().Floor()->Furniture().Clear();
    GetRoom().Ceiling()->Furniture().Clear();
    for (const auto& wall : alone) RemoveWall(wall);
    project->history->CommitTransaction();
}

}  // namespace app
