#include "app/editor/furniture/RoomObstacles.h"

#include "app/editor/scene/LevelController.h"
#include "app/editor/walls/WallSideController.h"
#include "document/catalog/FurnitureInfo.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

namespace {

constexpr float kSlab = .2f;

FurnitureArea AreaOf(const Furniture& furniture) {
    const FurnitureInfo* item = CatalogItemOf(furniture);
    return item ? FurnitureArea::Of(*item) : FurnitureArea{{furniture.Width(), furniture.Height(), furniture.Depth()}};
}

// One walks through a door, and stands before a window.
FurnitureArea SpaceBefore(const Opening& opening, const WallSideController& face) {
    const FurnitureInfo* item = CatalogItemOf(opening);
    const Vec2 size = Vec2(opening.Width(), opening.Height()) * glm::abs(Vec2(opening.Scale()));
    const Vec3 foot = face.ProjectTo3D({opening.Position().X, WallSideController::HoleOf(opening).foot});
    if (!item || std::ranges::count(item->Tags(), "Window") == 0)
        return {{size.x - .1f, size.y, .4f}, foot, face.Angle()};
    const float sill = std::min(.3f, size.y / 2);
    return {{size.x + .3f, size.y - sill, 1.3f}, foot + kUp * sill, face.Angle()};
}

void AddFloor(FreePlace::Areas& areas, const Room& room, float altitude) {
    for (const Furniture* each : room.Floor()->Furniture()) {
        const FurnitureInfo* item = CatalogItemOf(*each);
        if (item && (item->IsCarpet() || Contains(item->path, "Carpet"))) continue;
        FurnitureArea& area = areas.emplace_back(AreaOf(*each));
        area.position = {each->Position().X, altitude, each->Position().Y};
        area.rotation = each->Rotation();
    }
}

}  // namespace

FurnitureArea RoomObstacles::OnWall(const Furniture& furniture, const WallSideController& face, Point point) {
    const FurnitureInfo* item = CatalogItemOf(furniture);
    FurnitureArea area = AreaOf(furniture);
    area.position = face.ProjectTo3D(point);
    area.rotation = face.Angle();
    if (item && item->IsOpening()) area.size.x += .1f;  // the space before a door is that much narrower than its hole
    if (item && item->IsGap()) area.position.y -= area.size.y / 2;
    return area;
}

FreePlace::Areas RoomObstacles::In(const AbstractRoomController& room, int kinds) {
    FreePlace::Areas areas;
    for (const auto& side : room.WallSides()) {
        const auto* face = AbstractController::For<WallSideController>(side.Get());
        if (face && kinds & Openings)
            for (const Opening* each : side->Openings()) areas.push_back(SpaceBefore(*each, *face));
        if (face && kinds & OnWalls)
            for (const Furniture* each : side->Furniture()) areas.push_back(OnWall(*each, *face, each->Position()));
    }
    if (kinds & OnFloor)
        for (const Room* each :
             room.IsLevel() ? LevelFurniture::RoomsOf(room.Domain<Level>()) : std::vector{&room.GetRoom()})
            AddFloor(areas, *each, room.ParentLevel()->GetAltitude());
    return areas;
}

FreePlace::Areas RoomObstacles::Around(const AbstractRoomController& room) {
    FreePlace::Areas areas;
    for (const auto& side : room.WallSides())
        if (const auto* face = AbstractController::For<WallSideController>(side.Get()))
            areas.push_back({{side->Length(), side->Height(), side->Thickness()},
                             face->ProjectTo3D({0, 0}) + face->Normal() * (side->Thickness() / 2),
                             face->Angle()});
    const Vec3 middle = room.Floor()->Center3(), size(room.Size().Width, kSlab, room.Size().Height);
    areas.push_back({size, middle - kUp * (kSlab / 2)});
    areas.push_back({size, middle + kUp * (room.GetRoom().Height() + kSlab / 2)});
    return areas;
}

FreePlace::Areas RoomObstacles::EndsOf(const WallSideController& face) {
    const WallStretch extent = face.Extent();
    const Vec3 size(1, std::max(face.Side().Height(), 1.f), kSlab);
    return {{size, face.ProjectTo3D({extent.left - kSlab / 2, 0}), face.Angle() + 90},
            {size, face.ProjectTo3D({extent.right + kSlab / 2, 0}), face.Angle() + 90}};
}

}  // namespace app
