// Documents that hold a single room, and what else older plans need.

#include <algorithm>

#include "document/core/ErrorHelper.h"
#include "document/core/VectorUtils.h"
#include "document/model/ModelServices.h"
#include "document/model/Project.h"
#include "document/model/RoomTypes.h"
#include "document/storage/Backward.h"
#include "document/storage/Elements.h"

namespace document {

namespace {

// A face's middle line: moved into the wall by half its thickness.
struct MiddleLine {
    // The direction runs from end to start, and its perpendicular gives the side to move to. A
    // face from (0, 0) to (4, 0) with thickness 0.2 has the direction (-1, 0), and its middle line
    // runs from (0, -0.1) to (4, -0.1).
    explicit MiddleLine(const WallSide& side) : direction(Normalized(side.Start() - side.End())) {
        const Vec2 inwards = Vec2(-direction.y, direction.x) * (side.Thickness() / 2);
        start = side.Start() + inwards;
        end = side.End() + inwards;
    }
    Vec2 direction, start, end;
};

Ref<Wall> MakeWall(const WallSide& side) {
    // Falls back to a bare wall when the service yields no wall for the default id.
    Ref<Wall> wall = ModelServices::Instance().createFurniture(ModelSettings::DefaultWallId).As<Wall>();
    if (!wall) wall = Make<Wall>();
    wall->SetDepth(side.Thickness() < 0.0001f ? ModelSettings::DefaultWallThickness() : side.Thickness());
    wall->SetHeight(side.Height());
    // For the outer walls these ends are provisional: JoinCorners moves them to the middle lines.
    wall->SetStartEnd(side.Start(), side.End());
    // Both faces get a clone each, so that they can be changed apart. The view, openings and
    // furniture go to the front alone, since the old face had only one side.
    for (WallSide* face : wall->Sides())
        if (side.Material()) face->SetMaterial(Clone(side.Material()));
    wall->Front()->SetView(side.View());
    for (Opening* opening : side.Openings()) wall->Front()->Openings().Add(opening);
    for (Furniture* item : side.Furniture()) wall->Front()->Furniture().Add(item);
    return wall;
}

// Each wall starts where its middle line meets the one before.
void JoinCorners(const std::vector<Ref<WallSide>>& sides, const std::vector<Ref<Wall>>& walls) {
    for (size_t i = 0; i < sides.size(); ++i) {
        // The first face follows the last, which closes the ring: with four faces, 0 is preceded
        // by 3.
        const size_t before = (i + sides.size() - 1) % sides.size();
        const MiddleLine line(*sides[i]), previous(*sides[before]);
        const auto corner = VectorUtils::LineIntersectionPoint(line.start, line.end, previous.start, previous.end);
        // Each turn sets the start of one wall and the end of the one before, so after the whole
        // ring both ends of each wall are set. Parallel lines have no corner, and each end then
        // stays on its own middle line. Only if the two directions also cancel out, as (1, 0) and
        // (-1, 0) do, is it logged.
        walls[i]->SetStart(corner.value_or(line.start));
        walls[before]->SetEnd(corner.value_or(previous.end));
        if (!corner && glm::length(line.direction + previous.direction) < 0.01f)
            ErrorHelper::LogError("A wall of an old room runs back onto the one before");
    }
}

bool IsSameFurniture(const Furniture& a, const Furniture& b) {
    // Two items without info never count as the same. Height is not compared.
    const auto *infoA = a.Info<SerializableObjectBase>(), *infoB = b.Info<SerializableObjectBase>();
    return infoA && infoB && infoA->Equals(*infoB) && VectorUtils::Equal(a.Position(), b.Position()) &&
           std::abs(a.Rotation() - b.Rotation()) < 0.0001f && std::abs(a.Depth() - b.Depth()) < 0.0001f &&
           std::abs(a.Width() - b.Width()) < 0.0001f;
}

// Interior walls were stored with their doors and windows on both sides, some of them twice.
void RemoveDuplicatedOpenings(WallSide& side) {
    auto& openings = side.Openings();
    // Goes backwards so that a removal does not shift the indices still to come, and the first of
    // several equal openings stays: A, B, A becomes A, B.
    for (int i = openings.Count() - 1; i > 0; --i)
        for (int kept = 0; kept < i; ++kept)
            if (IsSameFurniture(*openings[i], *openings[kept])) {
                openings.RemoveAt(i);
                // The opening at `i` is gone, so it must not be compared any further.
                break;
            }
}

}  // namespace

// Builds the outer walls from the room's faces, joins them into a ring, adds the interior walls,
// and lets the room read the rest from the same node. Throws when there is no room at any depth.
Ref<Level> Backward::CreateLevelFromRoom(pugi::xml_node document, Project& project) {
    const auto named = [](const char* name) {
        return [name](pugi::xml_node node) { return std::string_view(node.name()) == name; };
    };
    const auto room = document.find_node(named("Room"));
    if (!room) throw std::runtime_error("The document has no room");

    std::vector<Vec2> corners;
    for (const auto point : room.child("Shape").children("Vector2"))
        corners.push_back(DeserializeProperty(point, "", Vec2(0)));
    const auto faces = Make<DomainCollection<WallSide>>();
    elements::ReadItems<WallSide>(room, "Walls", "Wall", *faces, Bare());
    std::vector<Ref<WallSide>> sides;
    for (WallSide* face : *faces) sides.push_back(face);
    std::vector<Ref<Wall>> walls;
    // The outline takes precedence over the ends stored with a face. With four corners the last
    // face runs from corner 3 back to corner 0. Faces beyond the number of corners keep their own
    // ends.
    for (size_t i = 0; i < sides.size(); ++i) {
        if (i < corners.size()) {
            sides[i]->SetStart(corners[i]);
            sides[i]->SetEnd(corners[(i + 1) % corners.size()]);
        }
        walls.push_back(MakeWall(*sides[i]));
    }
    // Has to run before the interior walls are appended: it pairs both lists by index, and
    // interior walls are not part of the ring.
    JoinCorners(sides, walls);

    const auto interior = Make<DomainCollection<Wall>>();
    if (const auto floor = room.find_node(named("Floor")); floor.child("InteriorWallCollection"))
        elements::ReadItems<Wall>(floor, "InteriorWallCollection", "InteriorWall", *interior, Bare());
    for (Wall* wall : *interior) {
        RemoveDuplicatedOpenings(*wall->Front());
        RemoveDuplicatedOpenings(*wall->Back());
        walls.push_back(wall);
    }

    // A missing height reads as 0, and anything below 0.01 creates the level without a height of
    // its own.
    const float height = DeserializeProperty(room, "Height", 0.f);
    const auto level = Make<Level>(height >= 0.01f ? std::optional(height) : std::nullopt);
    if (level->Rooms().IsEmpty()) level->Rooms().Add(Make<Room>());
    Room& first = *level->Rooms()[0];
    first.Deserialize(room);
    // After Deserialize, so that a shape stored with the floor or ceiling wins and the room's
    // outline only fills a gap.
    if (first.Floor() && first.Floor()->Shape().empty()) first.Floor()->SetShape(corners);
    if (first.Ceiling() && first.Ceiling()->Shape().empty()) first.Ceiling()->SetShape(corners);
    // The type is not empty here, so no suggestion is needed, and it does not matter that the
    // walls join the level only afterwards.
    if (const std::string roomType = document.attribute("RoomType").value(); !roomType.empty())
        SetRoomTypeForFloorplan(project, *level, roomType);
    for (const auto& wall : walls) level->Walls().Add(wall);
    return level;
}

void Backward::WalkFurniture(const Level& level, const std::function<void(Furniture&)>& visit, bool floorsAndCeilings,
                             bool walls) {
    // Accepts null, as a room may lack a floor or ceiling. The visitor is called in the middle of
    // the loop over a collection, so it should change the item and not the collection.
    const auto walk = [&](const AbstractPlain* surface) {
        if (surface)
            for (Furniture* item : surface->Furniture()) visit(*item);
    };
    if (floorsAndCeilings)
        for (const Room* room : level.Rooms()) {
            walk(room->Floor().Get());
            walk(room->Ceiling().Get());
        }
    if (!walls) return;
    for (const auto& side : level.GetAllWalls()) {
        walk(side.Get());
        for (Opening* opening : side->Openings()) {
            visit(*opening);
            if (opening->Curtain()) visit(*opening->Curtain());
        }
        if (side->Plinth()) visit(*side->Plinth());
        if (side->CeilingMolding()) visit(*side->CeilingMolding());
    }
}

// ---- Room types ----

void Backward::SetRoomTypeForFloorplan(Project& project, Level& level, std::string roomType) {
    // The whole level is searched, walls included, and the pointers are needed only for the call.
    // The suggestion can be empty too, and passes the same check below as a given type.
    if (roomType.empty()) {
        std::vector<const Furniture*> furniture;
        WalkFurniture(level, [&](Furniture& item) { furniture.push_back(&item); });
        roomType = SuggestRoomType(furniture);
    }
    if (!RoomBuilderStorage::Has(roomType)) {
        ErrorHelper::LogError("Invalid roomType in room:" + roomType);
        roomType = RoomBuilderStorage::DefaultRoomTypeInfo().type;
    }
    // Only the first room takes the type. The project gets it even when the level has no rooms.
    if (!level.Rooms().IsEmpty()) level.Rooms()[0]->SetRoomType(roomType);
    project.roomType = roomType;
}

void Backward::FixRoomTypeForOnlineProject(Project& project, const std::vector<std::string>& serverRoomTypes,
                                           bool useProjectRoomType) {
    const bool isOpen = project.roomType.empty() || project.roomType == RoomTypes::FloorPlan;
    if (project.revision > 6 || serverRoomTypes.empty() || (!useProjectRoomType && !isOpen)) return;
    // "storage" and "open" say nothing useful about the room: {"open", "bedroom"} gives "bedroom".
    // If nothing else is left, the empty text below asks for a suggestion from the furniture.
    const auto type = std::find_if(serverRoomTypes.begin(), serverRoomTypes.end(),
                                   [](const std::string& each) { return each != "storage" && each != "open"; });
    if (project.building && !project.building->Levels().IsEmpty())
        SetRoomTypeForFloorplan(project, *project.building->Levels()[0], type == serverRoomTypes.end() ? "" : *type);
}

// ---- Overlapping walls ----

void Backward::CorrectMagnetsIgnore(Project& project) {
    using VectorUtils::IsPointOnLine, VectorUtils::IsPointOnSegment;
    // Expects the project to have a building.
    for (Level* level : project.building->Levels()) {
        // How many ends stand in each point before any is moved. The end that more walls share stays.
        std::vector<std::pair<Vec2, int>> counts;
        const auto find = [&](Vec2 point) {
            return std::find_if(counts.begin(), counts.end(),
                                [&](const auto& each) { return AlmostEqual(each.first, point); });
        };
        for (const Wall* wall : level->Walls())
            for (const Vec2 point : {wall->Start(), wall->End()}) {
                // Ends that almost coincide share one entry, so a corner of two walls counts 2.
                if (const auto found = find(point); found != counts.end()) ++found->second;
                else counts.emplace_back(point, 1);
            }
        const auto count = [&](Vec2 point) {
            const auto found = find(point);
            return found == counts.end() ? 0 : found->second;
        };

        for (Wall* wall : level->Walls()) {
            for (Wall* earlier : level->Walls()) {
                // Only walls earlier in the list are compared, so each pair is looked at once.
                if (earlier == wall) break;
                // Read afresh for each pair, because an earlier turn may have moved either wall.
                const Vec2 start = wall->Start(), end = wall->End(), start2 = earlier->Start(), end2 = earlier->End();
                // Both ends must lie on the endless line through the earlier wall, which rules out
                // walls that merely cross or touch at an angle.
                if (!IsPointOnLine(start, start2, end2) || !IsPointOnLine(end, start2, end2)) continue;
                const bool startsInside = IsPointOnSegment(start, start2, end2);
                const bool earlierStartsInside = IsPointOnSegment(start2, start, end);
                // Each wall must have an end within the other. A wall from 1 to 2 inside one from
                // 0 to 5 fails the second test, and both stay as they are.
                if (!startsInside && !IsPointOnSegment(end, start2, end2)) continue;
                if (!earlierStartsInside && !IsPointOnSegment(end2, start, end)) continue;
                // With the earlier wall from 0 to 5 and this one from 4 to 9, `own` is 4 and
                // `other` is 5. On equal counts the earlier wall is cut back to 4. If another wall
                // also ends at 5, this one starts at 5 instead.
                const Vec2 own = startsInside ? start : end, other = earlierStartsInside ? start2 : end2;
                if (count(own) >= count(other)) earlierStartsInside ? earlier->SetStart(own) : earlier->SetEnd(own);
                else startsInside ? wall->SetStart(other) : wall->SetEnd(other);
                // One correction for each wall: after the first overlap, no further earlier walls
                // are tried for it.
                break;
            }
        }
    }
}

}  // namespace document
