/*
 * Hangs curtains chosen from the catalog in the selected opening, or puts them in place of
 * selected curtains, and copies those of one opening to others like it. An opening is first passed
 * through InViewedRoom, so that reading and writing concern the same side of the wall. Hanging
 * finds the present curtains, Value reports their variation, and SetValue hangs new ones and then
 * selects them.
 */
#include "app/editor/catalog_ui/ReplaceCurtains.h"

#include "app/editor/catalog_ui/FurnitureCatalogController.h"
#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditStep.h"
#include "app/state/SelectionManager.h"
#include "document/furnishing/LevelFurniture.h"
#include "engine/base/Lists.h"

namespace app {

namespace {

const FurnitureInfo* KindOf(const Ref<Furniture>& item) { return item ? CatalogItemOf(*item) : nullptr; }

// In the plan a door belongs to the side to which it opens; its curtains hang in the viewed room. Those of a window in
// another room, seen through a doorway, stay in that.
Opening& InViewedRoom(Opening& opening) {
    const auto* room = BaseEditorView::ViewRoom();
    const auto* shown = AbstractController::For<OpeningFurnitureController>(&opening);
    const WallSideController* face = shown ? shown->ParentWallSide() : nullptr;
    const WallSideController* behind = face ? face->Opposite() : nullptr;
    // The opening is exchanged only if a single room is viewed, its own face isn't in that room
    // and the one behind is. A door kept on the hall's side thus gives way to its counterpart in
    // the bedroom when the bedroom is viewed.
    if (!room || room->IsLevel() || !behind || Holds(room->WallSides(), Ref(&face->Side())) ||
        !Holds(room->WallSides(), Ref(&behind->Side())))
        return opening;
    Opening* other = face->OpeningBehind(opening);
    return other ? *other : opening;
}

}  // namespace

// ---- ReplaceCurtains ----

ReplaceCurtains::ReplaceCurtains()
    : AddOrReplaceFurnitureList(Make<SearchInfo>(*Make<CategoryInfo>("Curtains"), SearchInfo::Words{"Curtains"})) {
    canFilterByPlain = false;
}

void ReplaceCurtains::OnSelectionChanged() {
    AddOrReplaceFurnitureList::OnSelectionChanged();
    const bool isOffered = KindOf(furniture) && KindOf(furniture)->CanAddCurtains();
    SetEnabled(isOffered), SetVisible(isOffered);
}

Ref<Furniture> ReplaceCurtains::Hanging() {
    const Ref<Furniture> active = GetActiveFurniture();
    // An opening answers with its curtain, which may be none; any other active item is returned
    // itself, as selected curtains are.
    const auto opening = active.As<Opening>();
    return opening ? InViewedRoom(*opening).Curtain() : active;
}

Ref<FurnitureVariationInfo> ReplaceCurtains::Value() {
    const Ref<Furniture> curtains = Hanging();
    return curtains ? curtains->Info() : nullptr;
}

void ReplaceCurtains::SetValue(Ref<FurnitureVariationInfo> value) {
    if (!value) return;
    // Without replaceSimilar a choice just opens the details and changes nothing in the project.
    if (!replaceSimilar) return FurnitureCatalogController::Instance().ExpandFurnitureDetails(value);
    if (!KindOf(furniture) || !EditorHelper::ViewedLevel()) return;

    Ref<Furniture> curtains = value->CreateFurniture();
    // Curtains of the same kind take over the size and the distance of the old ones, while another
    // kind keeps its own. The first test keeps two missing kinds from passing as equal.
    if (const auto old = Hanging(); KindOf(old) && KindOf(old) == KindOf(curtains)) {  // only its colour is another one
        curtains->SetScale(old->Scale());
        curtains->SetPlaneOffset(old->PlaneOffset());
    }
    if (const auto opening = furniture.As<Opening>()) {
        InViewedRoom(*opening).SetCurtain(curtains);
    } else if (KindOf(furniture)->IsCurtains()) {
        ProjectHelper::ReplaceFurnitureInProject(furniture, curtains, *EditorHelper::ViewedLevel());
    } else {
        ErrorHelper::LogError(Concat("Invalid furniture in ", ClassName(*this), ", path:", KindOf(furniture)->path));
        // Leaves the selection below empty instead of selecting curtains that hang nowhere.
        curtains = nullptr;
    }
    EditorHelper::Selection()->Set(curtains);
    Hung.Raise();
}

// ---- ReplaceAllCurtains ----

void ReplaceAllCurtains::Click() {
    const AbstractRoomController* room = BaseEditorView::ViewRoom();
    Ref<Opening> current = selectedObject.As<Opening>();
    if (!room || !KindOf(current)) return;
    current = Ref(&InViewedRoom(*current));
    // May be none, and then the loop takes the curtains off the other openings.
    const Ref<Furniture> curtain = current->Curtain();

    // Lives until the end of the method and so spans the changes to all openings.
    const EditStep step;
    for (const auto& side : room->WallSides()) {
        // A whole level also has faces that look outdoors.
        if (const auto* face = AbstractController::For<WallSideController>(side.Get());
            room->IsLevel() && face && RoomSearch::IsOutdoors(*face))
            continue;
        // Doors and arches copy to doors and arches, windows to the rest that can have curtains.
        // Each opening gets its own clone, since one item can't hang in two places.
        for (Opening* opening : side->Openings())
            if (const FurnitureInfo* kind = KindOf(opening); kind && opening != current.Get() &&
                                                             kind->CanAddCurtains() &&
                                                             kind->IsDoorOrArch() == KindOf(current)->IsDoorOrArch())
                opening->SetCurtain(curtain ? Clone(*curtain) : nullptr);
    }
    // This is the opening on the viewed room's side, which may not be the one that was selected
    // before.
    EditorHelper::Selection()->Set(current);
}

}  // namespace app
