/*
 * Builds a plan of rooms and fills each with a centred grid of furniture from the catalog, giving
 * tests a project whose size they choose.
 */
#pragma once

#include <vector>

#include "app/editor/PlanOfRooms.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureVariationInfo.h"

namespace app {

// So many items in each room, of as many kinds as a home has. Needs the package.
inline Ref<Project> FurnishedHome(int columns, int rows, int itemsInRoom = 20) {
    const auto project = PlanOfRooms(columns, rows);
    const auto items = [] {
        std::vector<Ref<FurnitureInfo>> all;
        for (const char* tag : {"Sofa", "Armchair", "Chair", "Table", "Lamp", "Plant", "Bed", "Storage", "Carpet"})
            for (const auto& item : FurnitureCatalog::GetFurniture({tag}, false))
                if (item->IsFloorFurniture() && item->IsAsset()) all.push_back(item);
        return all;
    }();
    // The depth rounds up: 20 items make 5 by 4, 21 make 10 by 3.
    const int across = itemsInRoom > 20 ? 10 : 5, deep = (itemsInRoom + across - 1) / across;
    // Runs on from room to room, so each continues with the kinds where the last one stopped, and
    // wraps at the end of the list.
    size_t next = 0;
    for (Room* room : project->building->Levels()[0]->Rooms()) {
        room->Floor()->SetMaterial(
            Make<MaterialData>("Textures/floor/wood/floor-oak", 240.f, 120.f, "Textures/floor/wood/floor-oak_relief"));
        for (int i = 0; i < itemsInRoom && !items.empty(); i++) {
            const auto item = items[next++ % items.size()]->DefaultVariation()->CreateFurniture();
            const Vec2 place(float(i % across) - float(across - 1) / 2, float(i / across) - float(deep - 1) / 2);
            // In a grid of 5 by 4 the first place is (-2, -1.5); times 3.5 / 5 that is 1.4 m and
            // 1.05 m from the centre, within the walls of a 4 m room.
            item->SetPosition(room->Center() + place * (3.5f / float(std::max(across, deep))));
            room->Floor()->Furniture().Add(item);
        }
    }
    return project;
}

}  // namespace app
