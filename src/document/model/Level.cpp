/*
 * Works out a storey's box, passes its height on, and ties each room to the walls around it. A
 * room stores only an outline, so its walls are looked up: the walls that are high enough go to
 * WallLoops, the loops are kept in known_, and the one whose corners match the outline is the
 * room's. Areas and the faces that look into a room build on that match, and have a fallback where
 * there is none.
 */
#include "document/model/Level.h"

#include <algorithm>
#include <limits>

#include "document/core/Device.h"
#include "document/core/VectorUtils.h"
#include "document/model/FloorOutline.h"
#include "document/model/ModelServices.h"
#include "document/model/WallLoops.h"

namespace document {

Level::Level(std::optional<float> ceilingHeight, float maxSize) : Room(ceilingHeight) {
    const float h = maxSize / 2;
    const Outline square{{-h, -h}, {-h, h}, {h, h}, {h, -h}};
    Ceiling()->SetShape(square);
    Floor()->SetShape(square);
    if (!ModelServices::Instance().isOpeningBlueprint()) rooms_->Add(Make<Room>(ceilingHeight));
}

// The picture's corners are read without another null check, so only a present blueprint may lead
// to true here.
Outline Level::Shape() const { return BoxAround(blueprint_ && blueprint_->Visible()); }

Outline Level::BoxAround(bool withPicture) const {
    constexpr float kMost = std::numeric_limits<float>::max();
    Vec2 min(kMost), max(-kMost);
    const auto add = [&](Vec2 point) { min = glm::min(min, point), max = glm::max(max, point); };
    for (const Room* room : *rooms_)
        for (const Vec2 point : room->Shape()) add(point);
    for (const Wall* wall : *walls_) add(wall->Start()), add(wall->End());
    if (withPicture)
        for (const Vec2 point : blueprint_->CornersInPlan()) add(point);

    Vec2 least(4);
    if (min.x == kMost) {
        min = max = Vec2(0);
        least = Device::IsPortrait() ? Vec2(6, 8) : Vec2(8, 6);
    }
    // Half of what is missing goes to each side, so the centre stays. A box of 3 by 5 metres gets
    // 0.5 left and right and nothing above and below; one without any points becomes 6 by 8 or 8
    // by 6 around the origin.
    const Vec2 pad = glm::max(Vec2(0), least - (max - min)) * .5f;
    min -= pad, max += pad;
    return {min, {min.x, max.y}, max, {max.x, min.y}};
}

void Level::SetHeight(float value) {
    // Read before the storey changes, to tell which walls were as high as it was. From 2.5 to 3, a
    // wall of 2.5 grows and one of 2 stays.
    const float before = Height();
    Room::SetHeight(value);
    for (Room* room : *rooms_) room->SetHeight(value);
    for (Wall* wall : *walls_)
        if (wall->Height() == before || wall->Height() > value) wall->SetHeight(value);
}

float RoomShape::Area() const {
    // Of a counter-clockwise loop: what it takes from the floor around it.
    float area = VectorUtils::GetPolygonArea(FloorOutline(shape, DepthsOf(walls)).Corners());
    for (const RoomShape& island : islands) area -= island.Area();
    return area;
}

std::vector<RoomShape> Level::GetRoomShapes(const std::vector<Ref<Wall>>& walls) { return WallLoops(walls).Find(); }

// Compares corner by corner at each possible starting point, but never in reverse, so an outline
// that runs the other way finds nothing. For a loop A B C D and the outline C D A B, the shift is
// 2. An empty outline matches nothing.
std::optional<RoomShape> Level::GetCurrentRoomShape(const std::vector<RoomShape>& shapes,
                                                    const std::vector<Vec2>& outline) {
    const size_t count = outline.size();
    for (const RoomShape& loop : shapes) {
        if (loop.shape.size() != count) continue;
        for (size_t shift = 0; shift < count; ++shift) {
            const auto isSame = [&](size_t corner) {
                return VectorUtils::Equal(loop.shape[(corner + shift) % count], outline[corner]);
            };
            size_t corner = 0;
            while (corner < count && isSame(corner)) ++corner;
            if (corner < count) continue;
            RoomShape turned = loop;
            // The three lists turn together, or the k-th wall would no longer run along the k-th
            // edge.
            const auto turn = [&](auto& list) { std::rotate(list.begin(), list.begin() + int(shift), list.end()); };
            turn(turned.shape), turn(turned.wallSides), turn(turned.walls);
            return turned;
        }
    }
    return {};
}

std::vector<Ref<Wall>> Level::GetFullHeightWalls(const Room& room) const {
    const float height = room.Height();
    return walls_->FindAll([&](const Wall& wall) { return wall.Height() >= height; });
}

// One entry is kept for each height and way of cutting, and is dropped once its walls, their sides
// or their ends differ. Anything else that WallLoops comes to depend on must join Source. The
// reference is good only until the next call, which may erase entries or move them.
const std::vector<RoomShape>& Level::LoopsAround(const Room& room, bool cutsWalls) const {
    const float height = room.Height();
    std::vector<Ref<Wall>> walls = GetFullHeightWalls(room);
    std::vector<KnownLoops::Source> sources;
    sources.reserve(walls.size());
    for (const auto& wall : walls) sources.push_back({wall, wall->Front(), wall->Back(), wall->Start(), wall->End()});

    std::erase_if(known_, [&](const KnownLoops& known) {
        return known.height == height && known.cutsWalls == cutsWalls && known.sources != sources;
    });
    for (const KnownLoops& known : known_)
        if (known.height == height && known.cutsWalls == cutsWalls) return known.loops;
    if (known_.size() > 8) known_.clear();  // heights that no room has any more
    known_.push_back({height, cutsWalls, std::move(sources), WallLoops(walls, cutsWalls).Find()});
    return known_.back().loops;
}

RoomShape Level::GetRoomShape(const Room& room) const {
    // A level's outline is a box around everything, not a loop of walls.
    if (dynamic_cast<const Level*>(&room)) return {};
    // Older plans hold outlines from before crossing walls were cut.
    for (const bool cutsWalls : {true, false})
        if (auto shape = GetCurrentRoomShape(LoopsAround(room, cutsWalls), room.Shape())) return std::move(*shape);
    return {};
}

std::vector<Ref<WallSide>> Level::GetAllWalls(const Room* room) const {
    std::vector<Ref<WallSide>> sides;
    if (!room || room == this) {
        for (const Wall* wall : *walls_)
            sides.insert(sides.end(), {wall->Front(), wall->Back(), wall->Left(), wall->Right()});
    } else if (!dynamic_cast<const Level*>(room)) {
        sides = GetRoomShape(*room).wallSides;
        // Without a matching loop, the first one found stands in, so the caller still gets faces
        // when there are any loops.
        if (const auto& loops = LoopsAround(*room); sides.empty() && !loops.empty()) sides = loops[0].wallSides;
    }
    return sides;
}

float Level::GetArea() const {
    float area = 0;
    for (const Room* room : *rooms_) {
        const RoomShape shape = GetRoomShape(*room);
        // A room without a matching loop counts with the area it computes itself.
        area += shape.walls.empty() ? room->GetArea({}) : shape.Area();
    }
    return area;
}

const PropertyList& Level::Properties() const {
    static const auto* list = new PropertyList(
        Room::Properties(), {Recorded<&Level::walls_>("Walls"), Recorded<&Level::rooms_>("Rooms"),
                             Recorded<&Level::blueprint_>("Blueprint"), Recorded<&Level::isLowerLevel_>("IsLowerLevel"),
                             Recorded<&Level::levelName_>("LevelName")});
    return *list;
}

}  // namespace document
