/*
 * Rewrites values of a project read from an older document until they mean what they mean today.
 * Run goes through the repairs in a fixed order and picks them by the last revision that needs
 * them. They change the levels in place and build on each other: rooms are found before outlying
 * corners are dropped, missing ceiling materials filled in and room types guessed. The revision in
 * the project is raised at the very end, as FixCamera still reads the old one from there.
 */
#include "document/storage/ProjectMigration.h"

#include "document/catalog/FurnitureInfo.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/catalog/MaterialCatalog.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/core/VectorUtils.h"
#include "document/model/ModelSettings.h"
#include "document/model/RoomTypes.h"
#include "document/storage/Backward.h"
#include "document/storage/OldWalls.h"

namespace document {

namespace {

// None for an item whose info is no variation, or whose variation has no catalogue item. The
// repairs here leave such an item alone.
const FurnitureInfo* ItemOf(const Furniture& furniture) {
    const auto* variation = dynamic_cast<FurnitureVariationInfo*>(furniture.Info<SerializableObjectBase>());
    return variation ? variation->item.Get() : nullptr;
}

// Takes what follows the last slash: "a/b/583" gives "583". Without a slash rfind gives npos, and
// adding 1 wraps to 0, so the whole id is taken.
std::string_view ModelId(const FurnitureInfo& item) { return std::string_view(item.id).substr(item.id.rfind('/') + 1); }

Ref<MaterialData> White() { return MaterialCatalog::FindMaterial(ModelSettings::DefaultWallAndCeilingMaterialData()); }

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
        // This equals scale + size / catalogSize - 1, so both stretches add up: scale 1.5 and size
        // 2 on a catalogue size of 1 give 2.5. The zero check above keeps the division valid.
        return (scale * size - (scale - 1) * (size - catalogSize)) / catalogSize;
    };
    Vec3 scale = furniture.Scale();
    // Both scales are worked out before the size is set back to the catalogue's, since they are
    // derived from the stretched size.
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
    // The factor belongs on the tangent of half the angle, not on the angle itself: 60 degrees
    // become about 81.
    if (project.revision <= 1)
        camera->fieldOfView = 2 * ToDegrees(std::atan(std::tan(ToRadians(camera->fieldOfView) / 2) * kOldAspect));
    if (project.revision <= 5) camera->verticalAngle *= 0.6f;
}

// What lies below the ground floor is a basement.
void FixBasements(DomainCollection<Level>& levels) {
    if (levels.IsEmpty() || levels[0]->IsLowerLevel()) return;
    const auto& byIndex = ProjectMigration::GetLevelTitleByIndex;
    for (int ground = 0; ground < levels.Count(); ++ground) {
        const std::string& name = levels[ground]->LevelName();
        // When these files were written, only English counted from a ground floor.
        const bool wasFirst = I18n::LanguageCodeUI() != "en" && name == I18n::Translate("#Floor1");
        // An unnamed level goes by the title of its index, so an unnamed lowest one is the ground
        // floor itself and nothing lies below it. If the third level is the first to bear that
        // title, the two before it become lower ones; if none does, all stay as they are.
        if (!wasFirst && (name.empty() ? byIndex(ground) : name) != byIndex(0)) continue;
        for (int below = 0; below < ground; ++below) levels[below]->SetIsLowerLevel(true);
        return;
    }
}

// Up to revision 3 a scale followed the axes of the plan, not those of the model.
void FixScaleAxes(Furniture& furniture) {
    const FurnitureInfo* item = ItemOf(furniture);
    // Turning back the model's rotation swaps the axes, and the absolute value drops the sign this
    // can bring: with a quarter turn about y, (2, 1, 3) becomes (3, 1, 2).
    if (item) furniture.SetScale(glm::abs(glm::inverse(FromEuler(item->rotation)) * furniture.Scale()));
}

void FixRoomTypes(const Level& level) {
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
    }
}

// A document that held one room gets a room for each loop of its walls. They look like the old one and share its
// furniture.
void FindRooms(Level& level) {
    // The loops are looked for in the redrawn walls, whose ends have been snapped together and cut
    // where they meet.
    OldWalls::Redraw(level);
    const auto loops = Level::GetRoomShapes(level.GetFullHeightWalls(level));
    if (loops.empty() || level.Rooms().IsEmpty()) return;
    // The reference keeps the old room alive after its removal, since the new ones copy from it
    // and take over its furniture.
    const Ref<Room> before = level.Rooms()[0];
    level.Rooms().RemoveAt(0);
    for (const RoomShape& loop : loops) {
        const auto room = Make<Room>(before->Height());
        room->SetRoomType(before->RoomType());
        room->SetRoomName(before->RoomName());
        room->Floor()->SetShape(loop.shape);
        room->Ceiling()->SetShape(room->Floor()->Shape());
        // Each room gets a clone, so that repainting one doesn't repaint the others.
        room->Floor()->SetMaterial(Clone(before->Floor()->Material()));
        room->Ceiling()->SetMaterial(Clone(before->Ceiling()->Material()));
        level.Rooms().Add(room);
    }
    const auto roomAt = [&](Vec2 point) -> const Room& {
        for (const Room* room : level.Rooms())
            if (VectorUtils::PolygonContainsPoint(room->Shape(), point)) return *room;
        // What lies in none of the rooms goes to the level's own floor or ceiling.
        return level;
    };
    for (Furniture* item : before->Floor()->Furniture()) roomAt(item->Position()).Floor()->Furniture().Add(item);
    // A ceiling's X runs against the plan's, so it is negated for the search: an item at -2 hangs
    // over 2 in the plan. The stored position stays.
    for (Furniture* item : before->Ceiling()->Furniture())
        roomAt({-item->Position().X, item->Position().Y}).Ceiling()->Furniture().Add(item);
}

// What lies far outside the walls can't be seen, let alone be reached: it comes back.
void FixOutliers(Level& level) {
    // The rooms' outlines are among what is in doubt; they count only where there are no walls.
    std::vector<Vec2> extent;
    for (const Wall* wall : level.Walls()) extent.insert(extent.end(), {wall->Start(), wall->End()});
    if (extent.empty()) extent = level.Shape();
    if (level.Blueprint())
        for (const Vec2 corner : level.Blueprint()->CornersInPlan()) extent.push_back(corner);
    Vec2 low = extent[0], high = low;
    for (const Vec2 point : extent) low = glm::min(low, point), high = glm::max(high, point);
    // The full extent, but at least 6, is laid to each side of the centre. Walls from 0 to 10 give
    // a box from -5 to 15, walls from 0 to 4 one from -4 to 8.
    const Vec2 center = (low + high) / 2.f, half = glm::max(high - low, Vec2(6));
    low = center - half, high = center + half;
    const auto isOutside = [&](Vec2 point) { return glm::clamp(point, low, high) != point; };

    // A garden needs no outline.
    constexpr float kGarden = 30;
    const auto pullIn = [&](const Floor& floor) {
        for (Furniture* item : floor.Furniture()) {
            const Vec2 place(item->Position()), near = glm::clamp(place, low, high);
            // Up to 30 outside the box an item stays where it is. With a box that ends at 15, one
            // at 40 stays and one at 50 moves to 15.
            if (glm::distance(place, near) > kGarden) item->SetPosition(near);
        }
    };
    pullIn(*level.Floor());
    for (const Room* room : level.Rooms()) {
        pullIn(*room->Floor());
        std::vector<Vec2> shape = room->Floor()->Shape();
        if (std::erase_if(shape, isOutside) == 0) continue;
        room->Floor()->SetShape(shape);
        room->Ceiling()->SetShape(room->Floor()->Shape());
    }
    for (const auto& side : level.GetAllWalls())
        for (Opening* opening : side->Openings()) {
            const float width = opening->Width() * std::abs(opening->Scale().x);
            const Point place = opening->Position();
            // Positions count from the middle of the side, so this spares an opening that still
            // touches the wall. On a side of length 4 a door 1 wide may lie up to 2.55 from the
            // middle; beyond that it moves to 1.5.
            if (std::abs(place.X) <= (side->Length() + width) / 2 + 0.05f) continue;
            // The bound isn't let below 0: an opening wider than its wall goes to the middle, and
            // std::clamp needs a lower bound that isn't above the upper one.
            const float end = std::max(side->Length() - width, 0.f) / 2;
            opening->SetPosition({std::clamp(place.X, -end, end), place.Y});
        }
}

// Here, since it gives the item a finish of its own, and later that would count as the user's change.
void FixPrimitives(Level& level) {
    const auto fix = [](Furniture& item) {
        if (const FurnitureInfo* info = ItemOf(item); info && (info->IsCube() || info->IsSloppedCeiling()))
            Backward::FixCustomMaterials(item);
    };
    Backward::WalkFurniture(level, fix);
    for (Furniture* item : level.Floor()->Furniture()) fix(*item);
}

// A document chooses among the editor's views, not among all that the application has.
void FixViewName(Project& project) {
    for (const char* name : {"Plan2DView", "RealEstate2DView", "WalkView"})
        if (project.initialViewName == name) return;
    project.initialViewName = "PanoramaView";
}

}  // namespace

void ProjectMigration::Run(Project& project) {
    const int revision = project.revision;
    if (!project.building) return;
    if (project.building->Levels().IsEmpty()) project.building->Levels().Add(Make<Level>());
    // An error also leaves the levels after the failing one without this repair, while the next
    // repair runs all the same. The number serves the log alone.
    const auto repair = [&](int number, int lastRevision, const std::function<void(Level&)>& work) {
        if (revision > lastRevision) return;
        try {
            for (Level* level : project.building->Levels()) work(*level);
        } catch (const std::exception& error) {
            ErrorHelper::LogError(Concat("Backward ", number, ": Error opening project: ", error.what()));
        }
    };
    const auto move = [](Furniture& item, float height) { item.SetPosition({item.Position().X, height}); };

    repair(1, 11, [&](Level& level) {
        Backward::WalkFurniture(level, [&](Furniture& item) { FixStretched(item, revision); });
        if (revision == 8) Backward::WalkFurniture(level, FixUnderFloor, false);
        if (revision > 6) return;
        if (const auto white = White()) FixPlainWalls(level, *white);
    });
    // Since then it keeps what hung in a room that lost a wall, until the room has it again.
    repair(0, 10, [](Level& level) { level.Ceiling()->Furniture().Clear(); });
    repair(0, 6, FindRooms);
    repair(0, 11, FixOutliers);
    repair(0, 11, FixPrimitives);
    FixViewName(project);
    repair(2, 3, [](Level& level) { Backward::WalkFurniture(level, FixScaleAxes); });
    repair(3, 4, [](Level& level) {
        for (const Room* room : level.Rooms()) {
            if (const auto& ceiling = room->Ceiling(); ceiling && !ceiling->Material()) ceiling->SetMaterial(White());
            for (const auto& wall : level.GetBoundingWalls(*room))
                wall->SetDepth(ModelSettings::DefaultWallThickness());
        }
    });
    if (project.roomType == RoomTypes::FloorPlan) repair(4, 6, FixRoomTypes);
    repair(6, 7, [](Level& level) { EachWallItem(level, nullptr, [](Furniture& item) { item.SetRotation(0); }); });
    FixCamera(project);
    repair(7, 8, [&](Level& level) {
        for (const Room* room : level.Rooms())
            EachWallItem(level, room, [&](Furniture& item) {
                const FurnitureInfo* info = ItemOf(item);
                // These models move down by their scaled height: at 2, with height 0.5 and scale
                // 2, one comes to 1.
                if (info && (ModelId(*info).starts_with("1018") || ModelId(*info).starts_with("1496")))
                    move(item, item.Position().Y - item.Height() * item.Scale().y);
            });
    });
    repair(8, 10, [&](Level& level) {
        EachWallItem(level, nullptr, [&](Furniture& item) {
            const FurnitureInfo* info = ItemOf(item);
            if (info && info->IsRadiator() && item.Position().Y != 0) move(item, 0.15f);
        });
    });
    if (revision < 11) {
        Backward::CorrectMagnetsIgnore(project);
        FixBasements(project.building->Levels());
    }
    project.revision = Project::kCurrentRevision;
}

}  // namespace document
