/*
 * Spreads the finish of one object over others of its kind: wall faces, cabinet styles, curtains,
 * plinths and mouldings. OnSelectionChanged() decides whether a command is offered, and Click()
 * looks at the objects again and returns before any change when something is missing. An EditStep
 * is opened only after those tests and lives to the end of the scope, so the changes made under it
 * are undone together. For walls, FacesLike() holds the rules about which faces belong together.
 */
#include "app/editor/finishes/ApplyMaterialToAll.h"

#include <algorithm>
#include <unordered_set>

#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/EditingContext.h"
#include "app/editor/styles/ModularFurnitureController.h"
#include "app/editor/walls/FreeEnds.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"
#include "app/shell/FirstSteps.h"
#include "app/state/EditStep.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

namespace {

void Offer(Command& command, bool isOffered) { command.SetEnabled(isOffered), command.SetVisible(isOffered); }

// Null both for what isn't furniture and for furniture without a catalog item, so the callers need
// one test for the two.
const FurnitureInfo* KindOf(const Ref<DomainObject>& object) {
    const auto item = object.As<Furniture>();
    return item ? CatalogItemOf(*item) : nullptr;
}

// ---- Which faces go with one ----

using Faces = std::vector<Ref<WallSide>>;

// A disposed controller counts as none, so callers only have to test for null.
WallSideController* ControllerOf(const Ref<WallSide>& face) {
    auto* controller = AbstractController::For<WallSideController>(face.Get());
    return controller && !controller->IsDisposed() ? controller : nullptr;
}

bool IsFacade(const WallSideController& face) {
    return face.ParentLevel()->Plan().Around(&face.Side()).size() == 1 && !face.IsInnerSide();
}

// A whole level also has faces that look outdoors, and ends of walls that lie buried where walls meet.
bool IsSeenIndoors(const WallSideController& face) {
    return face.IsInnerSide() || ((face.IsFront() || face.IsBack()) && !face.IsExternalWallSide());
}

// From wall to wall, as long as each has a face that is outdoors as the first one is, or indoors.
void AddChain(const WallSideController& first, Faces& faces) {
    // Walks the touching walls with a stack. The first wall isn't marked as visited, so it can
    // come back through a neighbour and have faces listed twice, which merely sets the same
    // material again.
    const WallMap& map = first.ParentWall()->Map();
    std::vector<Wall*> ahead = map.Touching(first.ParentWall()->GetWall());
    std::unordered_set<const Wall*> visited;
    while (!ahead.empty()) {
        const Wall* wall = ahead.back();
        ahead.pop_back();
        // A wall can be waiting more than once, put there by several neighbours. Skipping repeats
        // also ends the walk where walls form a ring.
        if (!visited.insert(wall).second) continue;
        // It ends at the walls of a room: their other faces look into other rooms.
        const auto* controller = AbstractController::For<WallController>(wall);
        if (!controller || !controller->IsSeparateWall()) continue;
        const size_t before = faces.size();
        for (const auto& face : controller->Sides())
            if (face && !face->IsDisposed() && face->IsExternalWallSide() == first.IsExternalWallSide())
                faces.push_back(&face->Side());
        // The walk continues only past a wall that gave a face. If A, B and C stand in a row and B
        // has no fitting face, C isn't reached through B.
        if (faces.size() > before) std::ranges::copy(map.Touching(*wall), std::back_inserter(ahead));
    }
}

// Tries the cases from the widest to the narrowest: a facade, no face at all, a face of the room,
// and a face outside the room's list. The order counts, because a facade must be recognised before
// the room is looked at.
Faces FacesLike(const Ref<WallSide>& side) {
    const WallSideController* active = ControllerOf(side);
    const auto where = [](Faces faces, const auto& fits) {
        // Faces without a live controller are dropped before `fits` is asked, so the predicates
        // can take a reference.
        std::erase_if(faces, [&](const auto& each) {
            const WallSideController* face = ControllerOf(each);
            return !face || !fits(*face);
        });
        return faces;
    };
    // A facade runs round the house, so the faces come from the whole level and not from one room.
    if (active && IsFacade(*active)) return where(active->ParentLevel()->WallSides(), IsFacade);

    const AbstractRoomController* room = active ? active->ParentRoom() : EditingContext::EditingRoom();
    Faces faces = room ? WithFreeEnds(room->WallSides()) : Faces();
    // With no face given, the edited room's indoor faces are meant. A face that was given but has
    // no live controller yields nothing, rather than painting a whole room by mistake.
    if (!active) return side ? Faces() : where(faces, IsSeenIndoors);

    if (std::ranges::find(faces, side) != faces.end()) {
        faces =
            where(faces, [&](const auto& each) { return each.IsExternalWallSide() == active->IsExternalWallSide(); });
    } else {
        // The face isn't among the room's, so its own wall is taken, with whichever sides exist
        // and whether or not they look outdoors.
        faces.clear();
        for (WallSide* each : active->ParentWall()->GetWall().Sides())
            if (each) faces.push_back(each);
    }
    // Added to either result: a separate wall within the room also passes its finish on to the
    // walls it leads to.
    if (active->ParentWall()->IsSeparateWall()) AddChain(*active, faces);
    return faces;
}

}  // namespace

// ---- Walls ----

void ApplyMaterialToAllWalls::OnSelectionChanged() {
    Offer(*this, bool((face_ ? face_ : clickedObject).As<WallSide>()));
}

void ApplyMaterialToAllWalls::Click() {
    auto side = (face_ ? face_ : clickedObject).As<WallSide>();
    // The selection is a last resort, used when the command was made without a face and the click
    // hit no wall face.
    if (!side && !face_) side = selectedObject.As<WallSide>();
    // A given material wins, otherwise the face's own is taken. With neither, this is null and the
    // next line ends the command.
    const Ref<MaterialData> material = material_ || !side ? material_ : side->Material();
    if (!material || !EditorHelper::OpenProject()) return;
    const Faces faces = FacesLike(side);
    const EditStep step;
    for (const auto& face : faces) face->SetMaterial(material);
}

// ---- Cabinets ----

void ApplyMaterialToAllCabinets::OnSelectionChanged() {
    const FurnitureInfo* kind = KindOf(clickedObject);
    Offer(*this, kind && (kind->IsBaseCabinet() || kind->IsWallCabinet()));
}

void ApplyMaterialToAllCabinets::ApplyStyleToAll(BaseModularStyleController& style) {
    // A wall cabinet has no worktop: those of the others stay as they are.
    const auto selected = EditorHelper::Selection()->Get().As<Furniture>();
    // Null when nothing suitable is selected or the item has no part of this style; the style is
    // then left alone.
    const auto own = selected ? style.GetFurnitureMaterial(*selected) : nullptr;
    // The style gets a clone, so it doesn't share one material object with the selected item.
    if (own) style.Request([&] { style.SetMaterialData(Clone(own)); }, true);
}

void ApplyMaterialToAllCabinets::Click() {
    // The command is held until the popup runs this closure, and the kind and the styles are
    // looked up only then.
    PleaseWaitPopup::Show([self = Ref(this)] {
        const FurnitureInfo* kind = KindOf(self->clickedObject);
        ModularFurnitureController* styles = ModularFurnitureController::OfSession();
        if (!kind || !styles) return;
        const EditStep step;
        // The fronts follow the kind of cabinet: a click on a base cabinet leaves the style of the
        // wall cabinets as it is, and the other way round. Frames and worktops are tried for both.
        if (kind->IsBaseCabinet()) ApplyStyleToAll(styles->baseCabinets);
        else ApplyStyleToAll(styles->wallCabinets);
        ApplyStyleToAll(styles->frames);
        ApplyStyleToAll(styles->countertop);
    });
}

// ---- Curtains ----

void ApplyMaterialToAllCurtains::OnSelectionChanged() {
    Offer(*this, KindOf(clickedObject) && KindOf(clickedObject)->IsCurtains());
}

void ApplyMaterialToAllCurtains::Click() {
    const auto curtains = clickedObject.As<Furniture>();
    const AbstractRoomController* room = BaseEditorView::ViewRoom();
    // Without a live room in view, the whole level is taken instead.
    if (!room || room->IsDisposed()) room = BaseEditorView::ViewLevel();
    if (!KindOf(curtains) || !room) return;
    const EditStep step;
    // Only openings that already have curtains are changed; bare windows stay bare. The clicked
    // curtains are skipped, as they are the model, and each replacement is a new piece made from
    // their catalog entry.
    for (const auto& side : room->WallSides())
        for (Opening* opening : side->Openings())
            if (KindOf(opening) && KindOf(opening)->CanAddCurtains() && opening->Curtain() &&
                opening->Curtain() != curtains)
                ProjectHelper::ReplaceFurniture(opening->Curtain(), curtains->Info()->CreateFurniture());
}

// ---- Plinths and mouldings ----

void ApplyMaterialToPlinthOrCeilingMolding::OnSelectionChanged() {
    // Mouldings are of the type Plinth too, so this one cast covers both; Click() tells them apart
    // by the catalog item.
    Offer(*this, clickedObject.As<Plinth>() && !FirstSteps::IsAskingForFinish());
}

void ApplyMaterialToPlinthOrCeilingMolding::Click() {
    const auto clicked = clickedObject.As<Plinth>();
    const LevelController* level = BaseEditorView::ViewLevel();
    if (!KindOf(clicked) || !level) return;
    // Reads the same kind of strip from a face as was clicked, so a click on a moulding never
    // changes a plinth.
    const auto stripOf = [isPlinth = KindOf(clicked)->IsPlinth()](const WallSide& side) {
        return isPlinth ? side.Plinth() : side.CeilingMolding();
    };
    Faces faces = BaseEditorView::ViewRoom() ? WithFreeEnds(BaseEditorView::ViewRoom()->WallSides()) : Faces();
    // Adds the sides of the wall that carries the clicked strip, including those that look into
    // another room. Without a viewed room these are the only ones. A face listed twice just gets
    // the same material again.
    for (const Wall* wall : level->GetLevel().Walls())
        if (std::ranges::any_of(wall->Sides(), [&](const WallSide* side) { return side && stripOf(*side) == clicked; }))
            for (WallSide* side : wall->Sides())
                if (side) faces.push_back(side);

    const EditStep step;
    // A face may have no such strip, and is then passed over.
    for (const auto& face : faces)
        if (const auto strip = stripOf(*face)) strip->SetMaterial(clicked->Material());
}

}  // namespace app
