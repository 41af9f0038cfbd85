/*
 * Carries the furniture of another project's first room over into ours, as a list of proposals.
 * The rooms are lined up by one door of each: DoorsOf() gives its wall and direction, and the
 * differences turn the other room's plan and shift its walls against ours. Floor and ceiling items
 * are turned and stretched about the centre, wall items only stretched along their wall.
 */
#include "app/editor/layout_tips/RoomTemplateParser.h"

#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/VectorUtils.h"
#include "engine/base/Text.h"

namespace app {

namespace {

Ref<FurnitureInfo> KindOf(const Furniture& item) { return item.Info() ? item.Info()->item : nullptr; }

// A face with a door: which of the room's it is, and where it looks, in degrees from +x.
struct Door {
    int index = 0;
    float angle = 0;
};

std::vector<Door> DoorsOf(const RoomShape& contour) {
    const auto isDoor = [](const Opening& opening) {
        return KindOf(opening) && Contains(KindOf(opening)->id, "doors");
    };
    std::vector<Door> doors;
    for (size_t i = 0; i < contour.walls.size(); i++) {
        // A stored project may have a door on one of its wall's faces only.
        const Wall& wall = *contour.walls[i];
        if (wall.Front()->Openings().FindAll(isDoor).empty() && wall.Back()->Openings().FindAll(isDoor).empty())
            continue;
        // The normal on the side of this contour's own face: (0, 1) gives 90 degrees, its opposite
        // -90.
        const Vec2 normal = contour.wallSides[i] == wall.Front() ? wall.Normal() : -wall.Normal();
        doors.push_back({int(i), ToDegrees(std::atan2(normal.y, normal.x))});
    }
    // Parse() takes front() and back(), so the list mustn't be empty. A room without doors is
    // treated as having one in wall 0 at 0 degrees.
    if (doors.empty()) doors.emplace_back();
    return doors;
}

}  // namespace

std::vector<FurnitureTemplateInfo> RoomTemplateParser::Parse(const Project& project, const Level& level,
                                                             const Room& room) {
    const auto& levels = project.building->Levels();
    if (levels.Count() == 0 || levels[0]->Rooms().Count() == 0) return {};
    const Room& other = *levels[0]->Rooms()[0];
    const RoomShape ours = level.GetRoomShape(room), theirs = levels[0]->GetRoomShape(other);
    if (ours.wallSides.empty() || theirs.wallSides.empty()) return {};

    const Door ourDoor = DoorsOf(ours).back(), theirDoor = DoorsOf(theirs).front();
    const float angle = ourDoor.angle - theirDoor.angle;
    const std::vector<Vec2> turned = VectorUtils::Rotate(other.Shape(), angle);
    // Measured after the turn, so both sizes lie along our axes: 6 by 3 against a turned 4 by 3
    // gives (1.5, 1), and an item 2 from their centre in x lands 3 from ours.
    const Vec2 scale = Vec2(room.Size()) / Vec2(VectorUtils::GetPolygonSize(turned));
    const Vec2 center = VectorUtils::GetPolygonCenter(turned, VectorUtils::PolygonCenterFormula::CenterOfMass);

    std::vector<FurnitureTemplateInfo> result;
    // A ceiling is seen from below: its x runs the other way.
    const auto fill = [&](const AbstractPlain& from, const Ref<AbstractPlain>& to, Vec2 mirror) {
        for (const Furniture* item : from.Furniture()) {
            // Mirrored before the turn and once more when stored, so the turn and the contour test
            // both work in the floor's coordinates.
            const Vec2 point = VectorUtils::Rotate({Vec2(item->Position()) * mirror}, angle)[0];
            const Vec2 place = (point - center) * scale + room.CenterOfMass();
            // A room of another shape ends elsewhere.
            if (VectorUtils::PolygonContainsPoint(room.Shape(), place))
                result.push_back({KindOf(*item), to, place * mirror, item->Rotation() - angle, item->PlaneOffset()});
        }
    };
    fill(*other.Floor(), room.Floor(), {1, 1});
    fill(*other.Ceiling(), room.Ceiling(), {-1, 1});

    const int count = int(theirs.wallSides.size());
    for (int i = 0; i < int(ours.wallSides.size()); i++) {
        const auto& to = ours.wallSides[size_t(i)];
        // Door meets door and the rest follow in order. With 4 walls, their door at 1 and ours at
        // 3, i = 3 gives 1, while i = 0 gives -2, which the added count lifts to 2. If ours has
        // more walls, theirs are used again.
        const auto& from = theirs.wallSides[size_t(((theirDoor.index - ourDoor.index + i) % count + count) % count)];
        for (const Furniture* item : from->Furniture()) {
            const Point place(item->Position().X * to->Length() / from->Length(), item->Position().Y);
            result.push_back({KindOf(*item), to, place, item->Rotation()});
        }
    }
    // A wall face without length leads to a division by zero above. Any NaN or infinity survives
    // the addition, so one test covers all three numbers.
    std::erase_if(result, [](const auto& item) {
        return !item.furniture || !std::isfinite(item.position.X + item.position.Y + item.rotation);
    });
    return result;
}

}  // namespace app
