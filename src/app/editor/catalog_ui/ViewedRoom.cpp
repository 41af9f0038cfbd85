/*
 * Answers the catalog's questions from the controller of the room in view, which is looked up
 * afresh on each call. The room's furniture and the category names closed in it both feed the
 * recommendations. Those names live in a component beside the controller, so each room keeps its
 * own.
 */
#include "app/editor/catalog_ui/ViewedRoom.h"

#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/session/BaseEditorView.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/catalog/Recommendations.h"

namespace app {

namespace {

// Beside a room's controller, and gone with it.
class Skipped final : public Component {
public:
    std::vector<std::string> names;
};

}  // namespace

FurnitureCatalog::Variations ViewedRoom::Variations() {
    // One entry for each piece found, so equal pieces repeat. Pieces without info, plinths and
    // ceiling moldings are left out.
    FurnitureCatalog::Variations variations;
    if (const AbstractRoomController* room = BaseEditorView::ViewRoom())
        for (const auto& furniture : ProjectHelper::FindAllFurniture(room))
            if (const FurnitureVariationInfo* info = furniture->Info(); info && !info->item->IsPlinthOrCeilingMolding())
                variations.push_back(furniture->Info());
    return variations;
}

FurnitureCatalog::Categories ViewedRoom::GetRecommendedCategories() {
    const AbstractRoomController* room = BaseEditorView::ViewRoom();
    if (!room) return {};
    return Recommendations::GetRecommendedCategories(room->Info(), Variations(), SkippedCategories());
}

std::vector<std::string> ViewedRoom::SkippedCategories() {
    const AbstractRoomController* room = BaseEditorView::ViewRoom();
    // Asks with Get(), so that reading adds no component; SkipCategory() is what creates it.
    const Skipped* skipped = room ? room->Owner().Get<Skipped>() : nullptr;
    return skipped ? skipped->names : std::vector<std::string>();
}

void ViewedRoom::SkipCategory(const std::string& name) {
    if (const AbstractRoomController* room = BaseEditorView::ViewRoom())
        room->Owner().GetOrAdd<Skipped>()->names.push_back(name);
}

}  // namespace app
