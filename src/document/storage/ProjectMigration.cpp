#include "document/storage/ProjectMigration.h"

#include "document/catalog/FurnitureInfo.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/catalog/MaterialCatalog.h"
#include "document/core/ErrorHelper.h"
#include "document/core/VectorUtils.h"
#include "document/model/ModelSettings.h"
#include "document/model/RoomTypes.h"
#include "document/storage/Backward.h"

namespace document {

namespace {

const FurnitureInfo* ItemOf(const Furniture& furniture) {
    const auto* variation = dynamic_cast<FurnitureVariationInfo*>(furniture.Info<SerializableObjectBase>());
    return variation ? variation->item.Get() : nullptr;
}

std::string_view ModelId(const FurnitureInfo& item) { return std::string_view(item.id).substr(item.id.rfind('/') + 1); }

Ref<MaterialData> White() { return MaterialCatalog::FindMaterial(ModelSettings::DefaultWallAndCeilingMaterialData()); }

// Runs one repair on each level of a document up to `lastRevision`. The log knows it by its number.
void Repair(Project& project, int number, int lastRevision, const std::function<void(Level&)>& repair) {
    if (project.revision > lastRevision || !project.building) return;
    try {
        for (Level* level : project.building->Levels()) repair(*level);
    } catch (const std::exception& error) {
        ErrorHelper::LogError(Concat("Backward ", number, ": Error opening project: ", error.what()));
    }
}

// The items on the walls, without doors and windows. Without a room: of the whole level.
void EachWallItem(const Level& level, const Room* room, const std::function<void(Furniture&)>& visit) {
    for (const auto& side : level.GetAllWalls(room))
        for (Furniture* item : side->Furniture()) visit(*item);
}

// Arches were stretched by their size and their scale at once.
void FixStretched(Furniture& furniture, int revision) {
    const FurnitureInfo* item = ItemOf(furniture);
    if (!item || item->width == 0 || item->height == 0) return;
    if (ModelId(*item) != "583" && !(revision < 5 && item->IsArch())) return;
    const auto unite = [](float scale, float size, float catalogSize) {
        return (scale * size - (scale - 1) * (size - catalogSize)) / catalogSize;
    };
    Vec3 scale = furniture.Scale();
    scale.x = unite(scale.x, furniture.Width(), item->width);
    scale.y = unite(scale.y, furniture.Height(), item->height);
    furniture.SetWidth(item->width);
    furniture.SetHeight(item->height);
    furniture.SetScale(scale);
}

void FixUnderFloor(Furniture& furniture) {
    const FurnitureInfo* item = ItemOf(furniture);
    if (!item || furniture.Position().Y >= 0) return;
    const bool standsOnFloor = item->IsArch() || item->IsDoor() || item->IsFloorFurniture();
    furniture.SetPosition({furniture.Position().X, standsOnFloor ? 0 : 1.5f});
}

void FixPlainWalls(const Level& level, const MaterialData& white) {
    for (const auto& side : level.GetAllWalls()) {
        const auto& material = side->Material();
        if (!material || material->HasTexture() || !TextOf(material->bumpPath).empty()) continue;
        material->shaderName = white.shaderName;
        material->shininess = 1;
        material->bumpPath = white.bumpPath;
    }
}

void FixCamera(const Project& project) {
    const auto& camera = project.initialCameraPosition;
    if (!camera) return;
    constexpr float kOldAspect = 1.4883721f;
    if (project.revision <= 1)
        camera->fieldOfView = 2 * ToDegrees(std::atan(std::tan(ToRadians(camera->fieldOfView) / 2) * kOldAspect));
    if (project.revision <= 5) camera->verticalAngle *= 0.6f;
}

// What lies below the ground floor is a basement.
void FixBasements(DomainCollection<Level>& levels) {
    if (levels.IsEmpty() || levels[0]->IsLowerLevel()) return;
    const auto byIndex = ProjectMigration::GetLevelTitleByIndex;
    for (int ground = 0; ground < levels.Count(); ++ground) {
        const std::string& name = levels[ground]->LevelName();
        if ((name.empty() ? byIndex(ground) : name) != byIndex(0)) continue;
        for (int below = 0; below < ground; ++below) levels[below]->SetIsLowerLevel(true);
        return;
    }
}

}  // namespace

void ProjectMigration::BeforeScene(Project& project) {
    Repair(project, 1, 11, [&](Level& level) {
        Backward::WalkFurniture(level, [&](Furniture& item) { FixStretched(item, project.revision); });
        if (project.revision == 8) Backward::WalkFurniture(level, FixUnderFloor, false);
        if (project.revision > 6) return;
        if (const auto white = White()) FixPlainWalls(level, *white);
    });
}

bool ProjectMigration::FixFurnitureScale(Furniture& furniture, Quat initialRotation) {
    if (VectorUtils::Equal(furniture.Scale(), Vec3(1))) return false;
    furniture.SetScale(glm::abs(glm::inverse(initialRotation) * furniture.Scale()));
    return true;
}

bool ProjectMigration::AfterScene(Project& project) {
    if (project.initialViewName.empty()) project.initialViewName = "PanoramaView";
    bool hasChanged = false;
    const auto move = [&](Furniture& item, float height) {
        item.SetPosition({item.Position().X, height});
        hasChanged = true;
    };

    Repair(project, 3, 4, [&](Level& level) {
        for (const Room* room : level.Rooms()) {
            if (const auto& ceiling = room->Ceiling(); ceiling && !ceiling->Material()) ceiling->SetMaterial(White());
            for (const auto& wall : level.GetBoundingWalls(*room)) wall->SetDepth(ModelSettings::DefaultWallThickness());
            hasChanged = true;
        }
    });
    Repair(project, 4, 6, [&](Level& level) {
        if (project.roomType != RoomTypes::FloorPlan) return;
        for (Room* room : level.Rooms()) {
            std::vector<const Furniture*> items;
            const auto add = [&](const AbstractPlain* surface) {
                if (surface)
                    for (const Furniture* item : surface->Furniture()) items.push_back(item);
            };
            add(room->Floor().Get());
            add(room->Ceiling().Get());
            EachWallItem(level, room, [&](Furniture& item) { items.push_back(&item); });
            const std::string type = Backward::SuggestRoomType(items);
            if (!type.empty()) room->SetRoomType(type);
            hasChanged = true;
        }
    });
    Repair(project, 6, 7, [&](Level& level) {
        EachWallItem(level, nullptr, [&](Furniture& item) {
            hasChanged |= item.Rotation() != 0;
            item.SetRotation(0);
        });
    });
    FixCamera(project);
    Repair(project, 7, 8, [&](Level& level) {
        for (const Room* room : level.Rooms())
            EachWallItem(level, room, [&](Furniture& item) {
                const FurnitureInfo* info = ItemOf(item);
                if (info && (ModelId(*info).starts_with("1018") || ModelId(*info).starts_with("1496")))
                    move(item, item.Position().Y - item.Height() * item.Scale().y);
            });
    });
    Repair(project, 8, 10, [&](Level& level) {
        EachWallItem(level, nullptr, [&](Furniture& item) {
            const FurnitureInfo* info = ItemOf(item);
            if (info && info->IsRadiator() && item.Position().Y != 0) move(item, 0.15f);
        });
    });
    if (project.revision < 11 && project.building) {
        Backward::CorrectMagnetsIgnore(project);
        FixBasements(project.building->Levels());
    }
    return hasChanged;
}

}  // namespace document
