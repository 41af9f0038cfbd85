// Finding, counting and new walls. Adding, replacing and duplicating are in ProjectHelperEdits.cpp.
#include "app/editor/furniture/ProjectHelper.h"

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/scene/LevelController.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "document/core/ErrorHelper.h"
#include "document/furnishing/LevelFurniture.h"
#include "document/model/ModelServices.h"
#include "document/model/ModelSettings.h"

namespace app {

namespace {

// None without a selection manager, and none when what is selected is something other than
// furniture, such as a room: the cast then fails.
DraggableFurnitureController* SelectedItem() {
    SelectionManager* selection = EditorHelper::Selection();
    return selection ? dynamic_cast<DraggableFurnitureController*>(selection->ActiveController().Get()) : nullptr;
}

}  // namespace

std::vector<Ref<Furniture>> ProjectHelper::FindAllFurniture(const AbstractRoomController* room) {
    if (!room || room->IsDisposed()) return {};
    // The controller may stand for the whole level instead of one room; then the other overload
    // answers, which leaves out some lamps.
    if (room->IsLevel()) return FindAllFurniture(room->Domain<Level>());
    LevelFurniture::Items all;
    LevelFurniture::Append(all, room->GetRoom());
    for (const auto& side : room->WallSides()) LevelFurniture::Append(all, *side);
    return all;
}

std::vector<Ref<Furniture>> ProjectHelper::FindAllFurniture(const Level& level) {
    LevelFurniture::Items all = LevelFurniture::FindAll(level);
    const auto ceiling = level.Ceiling();
    // Drops what hangs on the level's own ceiling, not on a room's. A level without one keeps the
    // whole list.
    std::erase_if(all, [&](const auto& each) { return ceiling && ceiling->Furniture().IndexOf(each.Get()) >= 0; });
    return all;
}

// The selected item comes first and is compared by address; neither the viewed level nor the asset
// editor matters for it. Any other controller counts only on the viewed level, and not while
// ReplaceFurnitureInAssetEditor is set.
DraggableFurnitureController* ProjectHelper::GetFurnitureController(const Furniture& furniture) {
    if (auto* selected = SelectedItem(); selected && &selected->Item() == &furniture) return selected;
    auto* found = AbstractController::For<DraggableFurnitureController>(&furniture);
    const bool isInView =
        found && found->ParentLevel() && found->ParentLevel()->Domain() == EditorHelper::ViewedLevel();
    return isInView && !ReplaceFurnitureInAssetEditor ? found : nullptr;
}

// Compares addresses, so an equal copy of the variation doesn't match.
DraggableFurnitureController* ProjectHelper::GetFurnitureController(const FurnitureVariationInfo& variation) {
    auto* selected = SelectedItem();
    return selected && selected->Item().Info() == &variation ? selected : nullptr;
}

BasePlainController* ProjectHelper::FindFurnitureContainer(const Furniture* furniture, const LevelController& level) {
    // Walls belong to the level itself and lie on no surface. They leave here, before the search
    // below would log them as an error.
    if (!furniture || level.GetLevel().Walls().IndexOf(furniture) >= 0) return nullptr;
    const AbstractPlain* surface = LevelFurniture::FindSurface(*furniture, level.GetLevel());
    if (!surface)
        ErrorHelper::LogError(Concat("Unable to find furniture in room to return furniture container, id:",
                                     furniture->Info() ? furniture->Info()->UniqueId() : ""));
    return AbstractController::For<BasePlainController>(surface);
}

// Without a level the answer is 0, which FurnitureLimitReached() takes as a limit that is reached.
int ProjectHelper::AvailableFurnitureCount(const Level* level, int limit) {
    return level ? LevelFurniture::AvailableCount(*level, limit) : 0;
}

int ProjectHelper::AvailableFurnitureCount(const Level* level, const AbstractRoomController& room, int limit) {
    // A controller for all rooms has no single room to count in, so the whole level is counted.
    if (!level || room.IsLevel()) return AvailableFurnitureCount(level, limit);
    return LevelFurniture::AvailableCount(*level, room.GetRoom(), room.WallSides(), limit);
}

Ref<Wall> ProjectHelper::CreateWall(Vec2 start, Vec2 end, float height, float thickness, const MaterialData* material,
                                    bool plinth, bool molding) {
    Ref<Wall> wall = ModelServices::Instance().createFurniture(ModelSettings::DefaultWallId).As<Wall>();
    if (!wall) wall = Make<Wall>();  // the catalog has said that it lacks its wall
    wall->SetStartEnd(start, end);
    wall->SetHeight(height);
    // Less than a tenth of a millimetre counts as 0: 0.00005 becomes the default thickness, 0.1
    // stays.
    wall->SetDepth(thickness < 1e-4f ? EditorHelper::DefaultThickness() : thickness);
    for (WallSide* side : wall->Sides()) {
        // Each side gets its own clone, so that a later change to one face reaches neither the
        // other nor the caller's material. Without a material the sides keep what they came with.
        if (material) side->SetMaterial(Clone(*material));
        // Plinth and moulding are only taken off here. With `plinth` true the side stays as the
        // catalog's wall has it.
        if (!plinth) side->TogglePlinth(false);
        if (!molding) side->ToggleMolding(false);
    }
    return wall;
}

}  // namespace app
