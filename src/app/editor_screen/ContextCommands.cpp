/*
 * Fills the menu beside the selection. InitContextToolbar creates the toolbar, then joins each
 * look from ContextButtons to a command of its own through Add, whose overload decides between a
 * placed button and one in the row. Gated ties an optional further condition to the command before
 * the button takes it over. A change of resolution builds the bars again and brings an open menu
 * back.
 */
#include "app/editor/catalog_ui/AddCurtains.h"
#include "app/editor/catalog_ui/FurnitureColors.h"
#include "app/editor/catalog_ui/SheetCommands.h"
#include "app/editor/context_menu/ContextToolbar.h"
#include "app/editor/finishes/ReplaceColor.h"
#include "app/editor/finishes/StreetViewPopup.h"
#include "app/editor/furniture_edit/ChangeRoomType.h"
#include "app/editor/furniture_edit/ItemCommands.h"
#include "app/editor/furniture_edit/RemoveCommands.h"
#include "app/editor/furniture_edit/RoomInfoPopup.h"
#include "app/editor/furniture_edit/RotateFurniture.h"
#include "app/editor/furniture_edit/WallFaceCommands.h"
#include "app/editor/furniture_edit/WallInfoPopup.h"
#include "app/editor/plan2d/ModeCommands.h"
#include "app/editor/plan2d/WallSizeCommands.h"
#include "app/editor_screen/ContextButtons.h"
#include "app/editor_screen/EditorAppScreen.h"
#include "app/editor_screen/ViewCommands.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "document/core/AppSettingsController.h"
#include "document/core/RunAsync.h"
#include "document/model/ModelSettings.h"

namespace app {

using namespace ContextButtons;

namespace {

using Gate = bool (*)();

Ref<ToolbarButton> Gated(Ref<Command> command, const char* caption, const char* icon, Gate gate) {
    // Has to happen before the command is moved into the button. Without a gate the command's
    // visibility stays as it was made.
    if (gate) command->visibilityCommand = Make<VisibilityCommand>(gate);
    return Make<ToolbarButton>(std::move(command), caption, icon);
}

void Add(const ContextButtons::Main& look, Ref<Command> command, Gate gate = nullptr) {
    ContextToolbar::Menu()->AddButton(Gated(std::move(command), look.caption, look.icon, gate), look.align, look.vAlign,
                                      look.showCaption);
}

void Add(const Row& look, Ref<Command> command, Gate gate = nullptr) {
    ContextToolbar::Menu()->AddToolbarButton(Gated(std::move(command), look.caption, look.icon, gate));
}

// Used by the Done button alone. Its gate, IsBlueprintActive, holds only when there is a selection
// manager, so that isn't checked here.
void Unselect() {
    EditorHelper::Selection()->Set(nullptr);
    ContextToolbar::Hide();
}

}  // namespace

// All bars are made anew; a menu that was open comes back once the view has found its place.
void EditorAppScreen::OnScreenResolutionChanged() {
    // Asked before InitToolbars, since afterwards the old menu can no longer tell.
    const bool hadMenu = ContextToolbar::IsShown();
    InitToolbars();
    if (hadMenu) RunAsync([] { ContextToolbar::Show(); });
}

// All commands of the menu beside the selection, for every kind of selection, in the order of their buttons. Each knows
// by itself what it is offered for.
void EditorAppScreen::InitContextToolbar() {
    // Comes first, because each Add below reaches the menu through ContextToolbar.
    ContextToolbar::Create();
    // The switches are read while building, so a changed one shows only when the menu is built
    // again.
    const AppSettingsInfo& switches = AppSettingsController::AppSettingsData();

    // ---- Sizes ----
    Add(kSize, Make<EditRoomModeSwitch>(true), IsFloorOfViewedRoomClicked);
    Add(kSize, Make<ResizeWall>(false));
    Add(kItemSize, Make<EnterResizeMode>());
    Add(kWallSizeInPlan, Make<ResizeWall>(true));

    // ---- Colours ----
    Add(kItemColor, Make<FurnitureColors>());
    // The four colour commands share one look and one place. Which of them appears depends on
    // their own visibility, so a new one must not be visible together with these.
    Add(kColor, Make<ReplaceColor<WallSide>>());
    Add(kColor, Make<ReplaceColor<Ceiling>>());
    Add(kColor, Make<ReplacePlinthOrCeilingMoldingColor>());
    Add(kColor, Make<ReplaceColor<Floor>>());

    // ---- Properties ----
    Add(kProperties, Make<RoomProperties>());
    Add(kProperties, Make<WallProperties>());
    // With the popup switched on, FurnitureProperties takes this place and the details move to the
    // row near the end; otherwise the details stand here and the row has no button for them.
    if (switches.enableFurniturePropertiesPopup) Add(kProperties, Make<FurnitureProperties>());
    else Add(kItemInfo, Make<FurnitureDetailsInfo>());

    // ---- What is added to a wall ----
    Add(kAddPlinths, Make<AddPlinths>());
    Add(kAddCorner, Make<SplitWall>());
    Add(kAddWindow, Make<AddFurnitureToWall>(ModelSettings::DefaultWindowId));
    Add(kAddDoor, Make<AddFurnitureToWall>(ModelSettings::DefaultDoorId));

    // ---- Turning and cloning ----
    Add(kRotate, Make<DoorDirection>());
    Add(kRotate, Make<RotateFurniture>());
    Add(kClone, Make<CloneFurniture>());

    // ---- Other views ----
    Add(kOpen2D, Make<Open2DView>());
    Add(kOpen3D, Make<BackTo3D>(), IsFloorClicked);

    // ---- Removing ----
    Add(kRemove, Make<RemoveItem>());

    // ---- The row ----
    Add(kEnterRoom, Make<EnterRoom>(), IsNoRoomActive);
    Add(kReplace, Make<ReplaceSimilarFurniture>());
    Add(kSelectView, Make<ReplaceStreetView>());
    Add(kCurtains, Make<AddCurtains>());
    Add(kFlip, Make<Flip>());
    // The same command as the first size button, but asked for differently: there a floor must
    // have been clicked, here a room must be the active controller.
    Add(kChangeRoom, Make<EditRoomModeSwitch>(true), IsRoomActive);
    // The gate is set on the outer command only; ChangeRoomType is handed to it as the inner one.
    Add(kRoomType, Make<NavigateSelectRoomType>(Make<ChangeRoomType>()), MayChooseRoomType);
    if (switches.enableFurniturePropertiesPopup)
        Add(switches.enableFurnitureInfoAsIcon ? kInfoAsIcon : kInfoAsText, Make<FurnitureDetailsInfo>());
    Add(kDone, Make<CustomActionCommand>(Unselect, "UnselectBlueprint"), IsBlueprintActive);
}

}  // namespace app
