/*
 * Adds openings to walls and shows plinths and ceiling mouldings on their faces. Each command
 * finds its target when it is clicked, either the active controller or a face or room held weakly,
 * and returns if that is gone. The plinth commands change the WallSide of a face inside an
 * EditStep, so that one click over many faces is undone at once. Adding for one face and for a
 * room share EnablePlinths, while ApplyPlinthsToAllWalls gathers faces and copies the state of its
 * own.
 */
#include "app/editor/furniture_edit/WallFaceCommands.h"

#include <algorithm>

#include "app/editor/plan2d/Wall2DController.h"
#include "app/editor/plan2d/WallCorners.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/walls/FreeEnds.h"
#include "app/state/EditStep.h"
#include "app/ui/popups/Dialog.h"
#include "engine/input/Input.h"

namespace app {

namespace {

// A strip that exists but is hidden counts as lacking, like one that was not made yet.
bool IsShown(const Ref<Plinth>& strip) { return strip && !strip->IsHidden(); }

// Sides that have no controller are left out, so the result can be shorter than the input.
std::vector<WallSideController*> FacesOf(const std::vector<Ref<WallSide>>& sides) {
    std::vector<WallSideController*> faces;
    for (const auto& side : sides)
        if (auto* face = AbstractController::For<WallSideController>(side.Get())) faces.push_back(face);
    return faces;
}

// Those that are like `face` in being inside or outside, of all walls that one reaches from its wall by such walls.
std::vector<WallSideController*> JoinedFaces(const WallSideController& face) {
    std::vector<WallSideController*> faces;
    std::vector<Ref<Wall>> reached{&face.ParentWall()->GetWall()};
    // The list grows while it is walked, hence the index and the copied Ref: adding to it may move
    // its elements.
    for (size_t next = 0; next < reached.size(); next++) {
        const Ref<Wall> wall = reached[next];
        const size_t before = faces.size();
        for (const auto& each : AbstractController::For<WallController>(wall.Get())->Sides())
            if (each && each->IsExternalWallSide() == face.IsExternalWallSide()) faces.push_back(each.Get());
        // A wall without a like face ends the search there: in a row A, B, C, where B has none, C
        // is not reached through B.
        if (faces.size() == before) continue;
        for (const ClickZone end : {ClickZone::Start, ClickZone::End})
            for (const WallTip& other : WallTip{wall, end}.Siblings())
                if (std::ranges::find(reached, other.wall) == reached.end()) reached.push_back(other.wall);
    }
    // With no other wall reached even the faces of this one are dropped, and the caller is left
    // with what it finds around the room.
    if (reached.size() == 1) faces.clear();
    return faces;
}

}  // namespace

// ---- AddFurnitureToWall ----

void AddFurnitureToWall::OnSelectionChanged() {
    const auto wall = activeController.As<Wall2DController>();
    SetVisible(wall && !wall->IsCornerClicked());
}

void AddFurnitureToWall::Click() {
    const auto wall = activeController.As<Wall2DController>();
    if (!wall || wall->IsDisposed()) return;
    Input::SkipSecondPress();  // it would leave what is added now
    SelectionManager& selection = *EditorHelper::Selection();
    const auto added = WallCorners::AddFurnitureToWall(&wall->GetWall(), selection.lastTouchInPlan, furnitureId_);
    // The selection and the popups stay as they are.
    if (!added) return;  // a notice says so
    selection.Set(added);
    Dialog::HideAllPopups();
}

// ---- Plinths and mouldings ----

void AddPlinths::EnablePlinths(WallSideController& face) {
    WallSideController* behind = face.Opposite();
    // The face behind is taken along just when it is external, so the neighbouring room of an
    // inner wall is not changed.
    for (WallSideController* each : {&face, behind && behind->IsExternalWallSide() ? behind : nullptr})
        if (each) each->Side().TogglePlinth(true), each->Side().ToggleMolding(true);
}

// With one strip shown and the other lacking the command is still offered; once both are shown it
// goes away.
bool AddPlinths::Visible() const {
    const auto face = activeController.As<WallSideController>();
    return DomainCommand::Visible() && face && !face->IsDisposed() && EditorHelper::Is3D() &&
           !(IsShown(face->Side().Plinth()) && IsShown(face->Side().CeilingMolding())) &&
           !face->ParentWall()->GetWall().IsHidden() && !face->IsExternalWallSide();
}

void AddPlinths::Click() {
    const auto face = activeController.As<WallSideController>();
    if (!face || face->IsDisposed()) return;
    const Ref<WallSide> side = &face->Side();
    // Read before the change, as afterwards both strips are shown. A face that had a plinth gets
    // its moulding selected, one with neither gets its plinth selected.
    const bool hadPlinth = IsShown(side->Plinth());
    {
        // The block closes the step before the selection changes.
        const EditStep step;
        EnablePlinths(*face);
    }
    EditorHelper::Selection()->Set(hadPlinth ? side->CeilingMolding() : side->Plinth());
}

AddPlinthsToRoom::AddPlinthsToRoom(AbstractRoomController* room) : room_(room) {}
AddPlinthsToRoom::~AddPlinthsToRoom() = default;

void AddPlinthsToRoom::Click() {
    if (!room_ || room_->IsDisposed() || !ProjectController::Instance()) return;
    const EditStep step;
    for (WallSideController* face : FacesOf(room_->ContourWallSides())) AddPlinths::EnablePlinths(*face);
}

ApplyPlinthsToAllWalls::ApplyPlinthsToAllWalls(WallSideController* face) : face_(face) {}
ApplyPlinthsToAllWalls::~ApplyPlinthsToAllWalls() = default;

void ApplyPlinthsToAllWalls::OnSelectionChanged() {
    SetEnabled(clickedObject.As<WallSide>() != nullptr);
    SetVisible(Enabled());
}

void ApplyPlinthsToAllWalls::Click() {
    if (!face_ || face_->IsDisposed() || !ProjectController::Instance()) return;
    auto faces = face_->ParentWall()->IsSeparateWall() ? JoinedFaces(*face_) : std::vector<WallSideController*>();
    const AbstractRoomController* room = face_->IsExternalWallSide() ? face_->ParentLevel() : face_->ParentRoom();
    // The faces around count just if this face is among them; else those joined to a separate wall
    // are all that change.
    if (const auto around = FacesOf(WithFreeEnds(room->WallSides())); std::ranges::count(around, face_.Get()) > 0)
        for (WallSideController* each : around)
            if (each->IsExternalWallSide() == face_->IsExternalWallSide()) faces.push_back(each);

    const bool plinth = IsShown(face_->Side().Plinth()), molding = IsShown(face_->Side().CeilingMolding());
    const EditStep step;
    // A face can be in the list twice, which does no harm, as the wanted state is passed and not
    // flipped. Both being off is copied too, which takes the strips off the others.
    for (WallSideController* each : faces) each->Side().TogglePlinth(plinth), each->Side().ToggleMolding(molding);
}

}  // namespace app
