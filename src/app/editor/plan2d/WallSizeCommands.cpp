/*
 * Opens the size picker for the selected wall, splits a wall where it was touched, and turns
 * plinths or mouldings on or off around a room. The two wall commands decide at each change of
 * selection whether they are shown, and ResizeWall narrows that further whenever Visible is asked.
 * Each Click first checks for its wall or room and does nothing without one.
 */
#include "app/editor/plan2d/WallSizeCommands.h"

#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/dimensions/ShowSizePicker.h"
#include "app/editor/plan2d/MarkerFacesController.h"
#include "app/editor/plan2d/Wall2DController.h"
#include "app/editor/plan2d/WallCorners.h"
#include "app/editor/session/EditingContext.h"
#include "app/editor/walls/FreeEnds.h"
#include "app/editor/walls/WallLengths.h"
#include "app/state/EditStep.h"

namespace app {

// ---- Sizes -----------------------------------------------------------------------------------------------------

void ResizeWall::OnSelectionChanged() {
    const bool isWall = activeController.As<WallController>() ||
                        (EditorHelper::Is2D() && dynamic_cast<IWallInPlan*>(activeController.Get())) ||
                        (EditorHelper::Is3D() && activeController.As<WallSideController>());
    SetVisible(isWall && Enabled());
}

bool ResizeWall::Visible() const {
    // In 2D only the floor plan offers it; outside 2D the simplified UI hides it.
    if (EditorHelper::Is2D() ? !EditorHelper::IsFloor2D() : EditorHelper::SimplifiedUI()) return false;
    const auto* inPlan = dynamic_cast<const IWallInPlan*>(activeController.Get());
    if (inPlan && inPlan->HeldAt() != ClickZone::Center) return false;
    // Of the two buttons just one gets past this: with a WallSide selected in the floor plan the
    // one made with true, in all other cases the one made with false.
    if ((EditorHelper::IsFloor2D() && selectedObject.As<WallSide>()) != plan2DWallsOnly_) return false;
    const auto face = activeController.As<WallSideController>();
    if (!plan2DWallsOnly_ && face && face->ParentWall() && face->ParentWall()->GetWall().IsHidden()) return false;
    return DomainCommand::Visible();
}

void ResizeWall::Click() {
    const WallController* wall = WallController::FindIn(ActiveController());
    if (!wall) return;
    const auto length = Make<ChangeWallDimension>(IChangeLengthController::Length, false, "Length");
    const auto roomsSide = EditorHelper::IsFloor2D() ? MarkerFacesController::RoomsSideOf(*wall) : nullptr;
    // The length has to be the first entry, because the second tab replaces entry 0 of its copy.
    SizePickerTab sideA{"#SideA", {roomsSide ? roomsSide : Ref<ChangeDimensionBase>(length)}};
    // Outside 3D a full-height wall gets no height entry. Where there is one, it is the wall's own
    // height only if the wall itself is selected, else the room's ceiling height.
    if (EditorHelper::Is3D() || !wall->IsFullHeight()) {
        if (selectedObject.As<Wall>())
            sideA.dims.push_back(Make<ChangeWallDimension>(IChangeLengthController::Height, false, "Height"));
        else sideA.dims.push_back(Make<ChangeRoomDimension>(ChangeRoomDimension::CeilingHeight, "Height"));
    }
    sideA.dims.push_back(Make<ChangeWallDimension>(IChangeLengthController::Depth, true, "Thickness"));

    std::vector<SizePickerTab> tabs{sideA};
    if (length->HasSecondaryLength()) {
        // Both tabs share the same height and thickness commands and differ in the length alone.
        tabs.push_back({"#SideB", sideA.dims});
        tabs[1].dims[0] = Make<ChangeWallDimension>(IChangeLengthController::SecondaryLength, false, "Length");
    }
    ShowSizePicker::Open("Wall Size", std::move(tabs), {.isBesideSelection = true});
}

// ---- Corners ---------------------------------------------------------------------------------------------------

void SplitWall::OnSelectionChanged() {
    const auto wall = activeController.As<Wall2DController>();
    SetVisible(wall && !wall->IsCornerClicked() && wall->ParentWall().IsFullHeight());
}

void SplitWall::Click() {
    const auto* wall = dynamic_cast<Wall2DController*>(ActiveController());
    if (!wall) return;
    SelectionManager& selection = *EditorHelper::Selection();
    // The corner is added while this controller is still the active one; the selection is cleared
    // only after that.
    WallCorners::AddCorner(&wall->ParentWall().GetWall(), selection.lastTouchInPlan);
    selection.Set(nullptr);
}

// ---- Plinths ---------------------------------------------------------------------------------------------------

TogglePlinthsInRoom::TogglePlinthsInRoom(AbstractRoomController* room, bool flag, bool plinth)
    : room_(room), flag_(flag), plinth_(plinth) {}

TogglePlinthsInRoom::~TogglePlinthsInRoom() = default;

void TogglePlinthsInRoom::Click() {
    if (!room_) return;
    // Opened after the check, so a room that is gone leaves no step, and held until the loop ends,
    // so all sides change within one.
    const EditStep step;
    for (const auto& side : WithFreeEnds(room_->WallSides())) {
        if (side && plinth_) side->TogglePlinth(flag_);
        else if (side) side->ToggleMolding(flag_);
    }
}

void TogglePlinthsInRoom::StaticClick(bool flag, bool plinth) {
    Make<TogglePlinthsInRoom>(EditingContext::EditingRoom(), flag, plinth)->Click();
}

bool TogglePlinthsInRoom::HasPlinths(bool plinth) {
    return plinth ? EditingContext::EditingRoomPlinths() : EditingContext::EditingRoomMoldings();
}

}  // namespace app
