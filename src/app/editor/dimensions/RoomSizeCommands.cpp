/*
 * Opens the size picker for the lengths of a room or of new walls. Each command hands over its own
 * toolbar button, so that on tablets the sheet can point at it. The two are never visible
 * together, as one needs the mode for drawing walls and the other refuses it.
 */
#include "app/editor/dimensions/RoomSizeCommands.h"

#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/dimensions/ShowSizePicker.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/shell/AppScreen.h"
#include "app/ui/toolbars/ToolbarCanvasController.h"

namespace app {

namespace {

template <class T>
SizePickerOptions BesideButtonOf() {
    // Without such a button the options hold null, and on tablets ShowSizePicker then takes the
    // bounds of the selection.
    const Ref<ToolbarButton> button = AppScreen::BottomLeftToolbar().GetButton<T>();
    return {.isBesideSelection = true, .button = button ? button->ItemTemplate() : nullptr};
}

}  // namespace

bool ResizeRoom::Visible() const {
    if (!Command::Visible() || !EditorHelper::EditRoomMode() || EditorHelper::DrawWallsMode()) return false;
    const AbstractRoomController* room = BaseEditorView::ViewRoom();
    return room && !room->IsLevel();
}

void ResizeRoom::ShowPicker() {
    const SizePickerTab sizes{
        .dims = {Make<ChangeRoomDimension>(ChangeRoomDimension::Width, "Room Width"),
                 Make<ChangeRoomDimension>(ChangeRoomDimension::Length, "Room Length"),
                 Make<ChangeRoomDimension>(ChangeRoomDimension::CeilingHeight, "Ceiling Height")}};
    ShowSizePicker::Open("Room Size", {sizes}, BesideButtonOf<ResizeRoom>());
}

bool WallThickness::Visible() const { return Command::Visible() && EditorHelper::DrawWallsMode(); }

void WallThickness::Click() {
    ShowSizePicker::Open("Wall Thickness", {{"", {Make<ChangeDefaultWallThickness>("Thickness")}}},
                         BesideButtonOf<WallThickness>());
}

}  // namespace app
