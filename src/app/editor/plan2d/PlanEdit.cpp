#include "app/editor/plan2d/PlanEdit.h"

#include <algorithm>

#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/plan2d/WallInPlanController.h"
#include "app/editor/plan2d/WallItems.h"
#include "app/editor/scene/MeshUtils.h"
#include "app/editor/scene/PlanLook.h"
#include "app/state/EditorHelper.h"
#include "document/core/RunAsync.h"
#include "document/core/VectorUtils.h"
#include "document/model/RoomTypes.h"

namespace app {

namespace {

constexpr float kLeastWall = .01f;  // metres

bool HasFreeEnd(const WallChange& change) {
    return change.moved == ClickZone::Center
               ? false
               : (change.moved == ClickZone::Start ? change.atStart : change.atEnd).empty();
}

// The finishes of both faces go on.
bool CanJoin(const Wall& a, const Wall& b) {
    const bool isSameWay = glm::dot(a.Vector(), b.Vector()) > 0;
    const auto isSame = [](const Ref<WallSide>& one, const Ref<WallSide>& other) {
        const auto &first = one->Material(), &second = other->Material();
        return first && second ? first->Equals(*second) : !first == !second;
    };
    return isSame(a.Front(), isSameWay ? b.Front() : b.Back()) && isSame(a.Back(), isSameWay ? b.Back() : b.Front());
}

}  // namespace

WallCrossings PlanEdit::FindCrossings(const WallChange& change) const {
    if (change.isRemoval) return {};
    std::vector<Ref<Wall>> moved{change.wall};
    const auto add = [&](const std::vector<Ref<Wall>>& walls) {
        for (const auto& wall : walls)
            if (std::find(moved.begin(), moved.end(), wall) == moved.end()) moved.push_back(wall);
    };
    if (change.moved != ClickZone::End) add(change.atStart);
    if (change.moved != ClickZone::Start) add(change.atEnd);
    return WallCrossings::Of(level_.GetLevel(), moved, HasFreeEnd(change));
}

// Only a wall with a free end may run into others.
bool PlanEdit::IsAllowed(const WallChange& change, const WallCrossings& crossings) const {
    if (change.isRemoval || HasFreeEnd(change)) return true;
    if (change.moved != ClickZone::Center) return crossings.IsEmpty();
    const auto isConcerned = [&](const auto& each) { return each.first == change.wall; };
    return !crossings.isOverlapping && std::none_of(crossings.cuts.begin(), crossings.cuts.end(), isConcerned) &&
           std::none_of(crossings.covered.begin(), crossings.covered.end(), isConcerned);
}

bool PlanEdit::Preview(const WallChange& change) {
    EndPreview();
    if (!IsAllowed(change, FindCrossings(change))) return Refuse(change);
    if (HasFreeEnd(change)) ShowNewRooms();
    else rooms_.Follow();
    return true;
}

bool PlanEdit::Apply(const WallChange& change) {
    EndPreview();
    const WallCrossings crossings = FindCrossings(change);
    if (!IsAllowed(change, crossings) || (change.isDrawn && change.wall->Length() < change.leastLength))
        return Refuse(change);

    const Ref<Project> project = EditorHelper::OpenProject();
    if (project) project->history->OpenTransaction();
    auto& walls = level_.GetLevel().Walls();
    WallItems items;
    for (const auto& [wall, points] : crossings.cuts) items.Remember(*wall);
    for (const auto& [wall, other] : crossings.covered) items.Remember(*wall), items.Remember(*other);
    const auto goingOn = change.isDrawn ? FindGoingOn(change) : std::vector<Ref<Wall>>();
    for (const auto& wall : goingOn) items.Remember(*wall);

    Cut(crossings);
    for (const auto& wall : goingOn) Join(*change.wall, wall);
    for (const auto& [wall, other] : crossings.covered) walls.Remove(wall);
    if (change.isRemoval) walls.Remove(change.wall);
    for (const auto& wall : walls.FindAll([](const Wall& each) { return each.Length() < kLeastWall; }))
        walls.Remove(wall);
    items.PutBack(level_.GetLevel());

    const std::string type = project && project->roomType != RoomTypes::FloorPlan ? project->roomType : "";
    const int roomsBefore = level_.GetLevel().Rooms().Count();
    const bool isValid = rooms_.Apply(type);
    if (SessionInfo* session = EditorHelper::Session()) {
        session->roomShapeChanged = true;
        for (int i = roomsBefore; i < level_.GetLevel().Rooms().Count(); i++) session->newRoomsIndexes.push_back(i);
    }
    if (project) project->history->CommitTransaction();
    RunAsync([] { EditorHelper::UpdateRoomSizeMarkers(); });
    return isValid || Refuse(change);
}

// ---- Walls -----------------------------------------------------------------------------------------------------

void PlanEdit::Cut(const WallCrossings& crossings) {
    auto& walls = level_.GetLevel().Walls();
    for (const auto& [wall, cuts] : crossings.cuts) {
        const Vec2 start = wall->Start();
        std::vector<Vec2> points = cuts;
        std::sort(points.begin(), points.end(),
                  [&](Vec2 a, Vec2 b) { return glm::distance(start, a) < glm::distance(start, b); });
        points.push_back(wall->End());
        wall->SetEnd(points[0]);
        for (size_t i = 0; i + 1 < points.size(); i++) {
            if (glm::distance(points[i], points[i + 1]) < kLeastWall) continue;
            const auto piece = Clone(*wall);
            for (WallSide* face : piece->Sides())
                if (face) face->Openings().Clear(), face->Furniture().Clear();
            piece->SetStartEnd(points[i], points[i + 1]);
            walls.Add(piece);
        }
    }
}

// The one wall at each end of a drawn wall that lies on its line, when nothing else meets there.
std::vector<Ref<Wall>> PlanEdit::FindGoingOn(const WallChange& change) const {
    const Wall& drawn = *change.wall;
    std::vector<Ref<Wall>> found;
    for (const Vec2 end : {drawn.Start(), drawn.End()}) {
        const auto there = level_.GetLevel().Walls().FindAll([&](const Wall& wall) {
            return &wall != &drawn && wall.Length() > kLeastWall && wall.Height() >= drawn.Height() &&
                   (AlmostEqual(wall.Start(), end) || AlmostEqual(wall.End(), end));
        });
        if (there.size() != 1 || std::abs(glm::dot(there[0]->Normal(), drawn.Vector())) > 1e-4f ||
            !CanJoin(drawn, *there[0]))
            continue;
        // Not one that comes back on it.
        const Vec2 other = AlmostEqual(there[0]->Start(), end) ? there[0]->End() : there[0]->Start();
        if (glm::dot(other - end, drawn.Center() - end) < 0) found.push_back(there[0]);
    }
    return found;
}

void PlanEdit::Join(Wall& drawn, const Ref<Wall>& other) {
    const bool isAtStart = AlmostEqual(other->Start(), drawn.Start()) || AlmostEqual(other->End(), drawn.Start());
    const Vec2 joint = isAtStart ? drawn.Start() : drawn.End();
    const Vec2 far = AlmostEqual(other->Start(), joint) ? other->End() : other->Start();
    drawn.SetStartEnd(isAtStart ? far : drawn.Start(), isAtStart ? drawn.End() : far);
    level_.GetLevel().Walls().Remove(other);
}

// ---- What is shown meanwhile -----------------------------------------------------------------------------------

bool PlanEdit::Refuse(const WallChange& change) {
    marked_ = {change.wall};
    if (change.moved == ClickZone::Start) marked_.insert(marked_.end(), change.atStart.begin(), change.atStart.end());
    if (change.moved == ClickZone::End) marked_.insert(marked_.end(), change.atEnd.begin(), change.atEnd.end());
    for (const auto& wall : marked_)
        if (auto* shown = AbstractController::For<WallInPlanController>(wall.Get())) shown->SetBad(true);
    return false;
}

void PlanEdit::ShowNewRooms() {
    Ref<Room> largest;
    for (Room* room : level_.GetLevel().Rooms())
        if (!largest || room->Size().Square() > largest->Size().Square()) largest = room;
    for (const auto& outline : rooms_.WithoutRoom()) {
        const auto floor = SceneObject::Create("TEMP_FLOOR", &level_.Owner());
        floor->SetLayer(Layers::Floor2D);
        floor
            ->Add<MeshRenderer>(MeshUtils::FromOutline(outline),
                                FloorController::PlanFinish(largest ? largest->Floor()->Material() : nullptr))
            ->SetShadows(ShadowMode::Off);
        floors_.push_back(floor);
    }
}

void PlanEdit::EndPreview() {
    for (const auto& floor : std::exchange(floors_, {}))
        if (floor) floor->Destroy();
    for (const auto& wall : std::exchange(marked_, {}))
        if (auto* shown = AbstractController::For<WallInPlanController>(wall.Get())) shown->SetBad(false);
}

}  // namespace app
