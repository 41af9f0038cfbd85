/*
 * Builds a project in memory: walls from corner to corner, then the finishes, lamp, windows and
 * door of the level's room. The walls go in first, since the room and its wall sides are read back
 * from the level afterwards. Rectangle works out four corners, hands them to WithShape and adds
 * one item to the floor of the result. A catalog item that can't be found is left out without an
 * error.
 */
#include "app/editor/session/NewRoom.h"

#include "app/editor/furniture/ProjectHelper.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/catalog/MaterialCatalog.h"
#include "document/core/VectorUtils.h"
#include "document/model/ModelSettings.h"

namespace app {

namespace {

// None when the catalog lacks it: a room without is still a room.
Ref<Furniture> FromCatalog(const std::string& id, size_t variation) {
    const auto item = FurnitureCatalog::GetFurnitureById(id);
    const auto variations = item ? item->GetVariations() : FurnitureCatalog::Variations();
    // The test for empty comes first, as size() - 1 would wrap round at zero. A variation past the
    // end becomes the last one: 3 out of two gives index 1.
    return variations.empty() ? nullptr : variations[std::min(variation, variations.size() - 1)]->CreateFurniture();
}

void AddOpening(WallSide& side, const Ref<Furniture>& item, Vec2 place) {
    const auto opening = item.As<Opening>();
    if (!opening) return;
    opening->SetPosition(place);
    side.Openings().Add(opening);
}

void AddWindows(WallSide& side) {
    const int count = int(side.Length() / 2.4f);
    for (int i = 0; i < count; i++) {
        const auto window = FromCatalog(ModelSettings::DefaultWindowId, 1);
        if (!window) return;
        const float width = window->Width(), gap = (side.Length() - float(count) * width) / float(count + 1);
        // Gaps are equal between windows and at both ends, and places count from the wall's
        // middle: 6 m with two windows of 1.2 gives gaps of 1.2 and places -1.2 and 1.2.
        AddOpening(side, window, {(gap + width) * float(i + 1) - (width + side.Length()) / 2, .8f});
    }
}

}  // namespace

Ref<Project> NewRoom::WithShape(const RoomTypeInfo& type, const std::vector<Vec2>& shape, float height) {
    const auto level = Make<Level>(height);
    const auto finish = MaterialCatalog::FindMaterial(type.wallMaterial);
    for (size_t i = 0; i < shape.size(); i++)
        level->Walls().Add(
            ProjectHelper::CreateWall(shape[i], shape[(i + 1) % shape.size()], height, 0, finish.Get(), true, true));
    Room& room = *level->Rooms()[0];
    room.SetRoomType(type.type);
    room.Floor()->SetShape(shape);
    room.Ceiling()->SetShape(shape);
    room.Floor()->SetMaterial(MaterialCatalog::FindMaterial(RoomBuilderStorage::DefaultRoomTypeInfo().floorMaterial));
    room.Ceiling()->SetMaterial(
        MaterialCatalog::FindMaterial(RoomBuilderStorage::DefaultRoomTypeInfo().ceilingMaterial));
    if (const auto lamp = FromCatalog(ModelSettings::DefaultLampId, 0)) {
        // The ceiling takes x with the opposite sign: a floor centre of (1, 2) puts the lamp at
        // (-1, 2).
        lamp->SetPosition({-room.Floor()->Center().x, room.Floor()->Center().y});
        Project::CalculateCeilingLight(*lamp);
        room.Ceiling()->Furniture().Add(lamp);
    }
    const auto sides = level->GetRoomShape(room).wallSides;
    if (!sides.empty()) AddWindows(*sides[0]);
    // The door's edge is 1 m from the wall's end: length 6 and width 0.9 give -1.55 from the
    // middle.
    if (sides.size() > 2)
        if (const auto door = FromCatalog(ModelSettings::DefaultDoorId, 3))
            AddOpening(*sides[2], door, {(door->Width() - sides[2]->Length()) / 2 + 1, 0});

    auto project = Make<Project>(Make<Building>());
    project->building->Levels().Add(level);
    project->roomType = type.type;
    project->initialViewName = "Plan2DView";
    return project;
}

Ref<Project> NewRoom::Rectangle(const RoomTypeInfo& type, Vec2 size, float height) {
    const Vec2 half = size / 2.f;
    auto project = WithShape(type, {-half, {-half.x, half.y}, half, {half.x, -half.y}}, height);
    if (const auto item = FromCatalog("273", 1)) {
        item->SetRotation(180);
        // The corners run along the middle of the walls, so half a thickness more brings the item
        // to the inner faces.
        item->SetPosition(half - Vec2(item->Width(), item->Depth()) / 2.f - ModelSettings::DefaultWallThickness() / 2);
        project->building->Levels()[0]->Rooms()[0]->Floor()->Furniture().Add(item);
    }
    return project;
}

}  // namespace app
