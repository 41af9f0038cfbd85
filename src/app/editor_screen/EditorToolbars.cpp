/*
 * Fills the toolbars around the editor with the buttons for the present view. InitToolbars clears
 * the bars, sets their grounds, makes the two side strips if they are missing, and then lets the
 * helpers add buttons bar by bar, passing one Look along so that they agree on plan or 3D. What is
 * added depends on EditorHelper's state at the time of the call. Where two states can change
 * without a rebuild, buttons for both are added and their commands decide which one shows. The
 * undo and redo commands are kept on the screen, so buttons and keys share the same objects.
 */
#include "app/editor/catalog_ui/AddFurniture.h"
#include "app/editor/dimensions/RoomSizeCommands.h"
#include "app/editor/export/FloorPlanCommands.h"
#include "app/editor/export/ShowExportMenu.h"
#include "app/editor/layout_tips/LayoutTipButtons.h"
#include "app/editor/layout_tips/LayoutTipsCommands.h"
#include "app/editor/plan2d/BlueprintCommands.h"
#include "app/editor/plan2d/LevelCommands.h"
#include "app/editor/plan2d/MeasuringModeController.h"
#include "app/editor/plan2d/ModeCommands.h"
#include "app/editor/plan2d/WallCommands.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/views3d/RenderCommands.h"
#include "app/editor_screen/EditorAppScreen.h"
#include "app/editor_screen/ViewCommands.h"
#include "app/home/NavigationCommands.h"
#include "app/shell/App.h"
#include "app/shell/Main.h"
#include "app/ui/commands/HistoryCommands.h"
#include "app/ui/toolbars/ExtraToolbar.h"
#include "app/ui/toolbars/ToolbarButtons.h"
#include "document/core/Device.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Colors.h"

namespace app {

namespace {

// Over the plan dark on white, over a 3D view white without a ground. `icon` has a name for each: "undo_black" and
// "undo".
struct Look {
    // Taken from EditorHelper::Is2D() once for a whole rebuild. CreateRenderButtons, which runs
    // just in 3D, makes its own Look with false.
    bool is2D;

    // Takes an icon for each look and drops the one that doesn't fit, so the dark and the white
    // name must stay in this order at the callers.
    Ref<ToolbarButton> Top(Ref<Command> command, const Caption& caption, const char* dark, const char* white) const {
        if (is2D) return Make<ToolbarButton>(std::move(command), caption, dark, "Toolbar/ios-toolbar-button");
        return Make<WhiteToolbarButton>(std::move(command), caption, white);
    }
    // Unlike Top it takes one icon for both looks, so over a 3D view the icon is tinted white
    // instead of being swapped for another file.
    Ref<ToolbarButton> Bottom(Ref<Command> command, const Caption& caption, const char* icon) const {
        // Goes behind the button on the plan only; in 3D the narrow form comes from another item
        // template, set below.
        const char* card =
            Device::IsPortraitPhone() ? "Toolbar/toolbar-bottom-button-narrow" : "Toolbar/toolbar-bottom-button";
        if (is2D) return Make<ToolbarButton>(std::move(command), caption, icon, card);
        auto button = Make<WhiteToolbarButton>(std::move(command), caption, icon);
        if (Device::IsPortraitPhone()) button->SetItemTemplateName("Toolbar/ios-white-toolbar-button-narrow");
        button->iconColor = Colors::kWhite;
        return button;
    }
};

// The condition for showing it hangs on the command as a second command, so a change of room mode
// can show or hide the button while the bar stays as it is.
Ref<ToolbarButton> DrawWallButton(const Look& look) {
    const auto command = Make<DrawWall>();
    command->visibilityCommand = Make<EditRoomModeVisibility>(true);
    auto button = look.Bottom(command, "#DrawWallsBtn", "icon_3d_editor/draw_wall");
    button->selectedColor = button->selectedIconColor = Colors::kAccent;
    return button;
}

// On a narrow screen the corner has no room for it.
bool DrawWallToCenter() {
    // Both parts must hold. A portrait phone for which neither state is on keeps the button at the
    // left, and so does a tablet in either state.
    return (EditorHelper::EditRoomModeMixed() || EditorHelper::IsOpeningBlueprint()) && Device::IsPortraitPhone();
}

// They open the catalog on what suits the view.
void CreateAddFurnitureButtons(ToolbarCanvasController& toolbar) {
    const char* look = Device::IsPortraitPhone() ? "Buttons/blue-button-narrow" : "Buttons/blue-button";
    // Each button gets its own AddFurniture with the category to open and, unless null is passed,
    // a command that rules its visibility. On a portrait phone the caption is "Add", whatever the
    // caller gave.
    const auto add = [&](const char* category, const char* caption, Ref<Command> visibility) {
        const auto command = Make<AddFurniture>(category);
        command->visibilityCommand = std::move(visibility);
        toolbar.AddButton(Make<ToolbarButton>(command, Device::IsPortraitPhone() ? "Add" : caption,
                                              "icon_3d_editor/add_furniture_white", look));
    };
    // BackTo2D is passed for its visibility alone: the button goes by the same condition as the
    // one that leads back to the plan. A press still opens the catalog.
    if (!EditorHelper::Is2D()) return add("", "Add Furniture", Make<BackTo2D>());
    if (!EditorHelper::IsFloor2D()) return add(EditorHelper::IsCeiling2D() ? "Ceiling" : "", "Add Furniture", nullptr);
    // On the floor plan two buttons with opposite conditions are added, so one of them shows at a
    // time, and entering or leaving room mode swaps them without a rebuild. Keep the two
    // conditions exact opposites.
    add("", "Add Furniture", Make<VisibilityCommand>([] { return !EditorHelper::EditRoomMode(); }));
    add("EditRoomCategory", "Add", Make<VisibilityCommand>(EditorHelper::EditRoomMode));
}

// Used for the plan and, through CreateRenderButtons, for 3D. While measuring there is nothing to
// share from here, so no button is added.
void CreateShareButton(const Look& look) {
    if (EditorHelper::IsMeasuringMode()) return;
    AppScreen::RightToolbar().AddButton(
        look.Top(Make<ShowExportMenu>(), "", "other/share-black-with-shadow", "other/share-with-shadow"));
}

// The way into render mode, and its buttons.
void CreateRenderButtons() {
    const auto white = [](Ref<Command> command, const Caption& caption = "", const char* icon = "") {
        return Make<WhiteToolbarButton>(std::move(command), caption, icon);
    };
    // Added whatever the mode, like the RenderModeState(true) button further down; which of the
    // two shows is left to their commands.
    AppScreen::LeftToolbar().AddButton(white(Make<RenderModeState>(false), "Done"));
    // A portrait phone gets the brightness button at the right and without its caption, other
    // devices in the middle with it.
    const bool isNarrow = Device::IsPortraitPhone();
    (isNarrow ? AppScreen::RightToolbar() : AppScreen::MiddleToolbar())
        .AddButton(white(Make<AdjustBrightness>(), isNarrow ? "" : "Brightness", "icon_3d_editor/dark-light"));
    AppScreen::RightToolbar().AddButton(
        white(Make<RenderModeState>(true), Device::IsTablet() ? "#MakePhoto" : "", "icon_3d_editor/render"));
    CreateShareButton(Look{false});
    // One button for each quality, side by side. HD keeps the usual colour, the two higher ones
    // get their own.
    for (const auto quality : {RenderQualityType::HD, RenderQualityType::FullHD, RenderQualityType::UltraHD}) {
        const auto button = white(Make<RenderQualityState>(quality));
        if (quality != RenderQualityType::HD) button->color = Color::Bytes(236, 205, 78);
        AppScreen::RightToolbar().AddButton(button);
    }
    // Made directly rather than with Look::Bottom, since it has a card of its own and its icon
    // must not be tinted.
    AppScreen::BottomMiddleToolbar().AddButton(
        Make<ToolbarButton>(Make<MakePhoto>(), "", "icon_3d_editor/icon/render_button", "Buttons/MakePhoto"));
}

void InitLeftToolbar(const Look& look) {
    ToolbarCanvasController& bar = AppScreen::LeftToolbar();
    // Measuring on the plan has a single way out. The return keeps the buttons for closing the
    // editor and for leaving a room off the bar until measuring has ended.
    if (look.is2D && EditorHelper::IsMeasuringMode()) {
        // Both captions run the same command; only the wording and the icon depend on the step.
        if (EditorHelper::blueprintStep == EditorHelper::BlueprintStep::Changing)
            bar.AddButton(look.Top(LeaveMeasuringCommand(), "Cancel", "", ""));
        else bar.AddButton(look.Top(LeaveMeasuringCommand(), "Back", "icon_3d_editor/menu/menu_back", ""));
        return;
    }
    // Left out on wall and ceiling views, which are left by the "Done" button below. The two
    // buttons can stand in one place because CloseEditor hides where BackToAllRooms may show: both
    // ask whether this is one of several rooms, with opposite answers.
    if (!look.is2D || EditorHelper::IsFloor2D()) {
        bar.AddButton(look.Top(Make<CloseEditor>(), "", "icon_3d_editor/close_grey", "icon_3d_editor/close_white"));
        bar.AddButton(
            look.Top(Make<BackToAllRooms>(), "#RoomAllMany", "icon_3d_editor/back_grey", "icon_3d_editor/back_white"));
    }
    if (!look.is2D) return;
    // Two "Done" buttons, one out of a projection and one out of room mode. Their commands decide
    // which is seen.
    bar.AddButton(look.Top(Make<BackTo3DFromProjection>(), "Done", "", ""));
    bar.AddButton(look.Top(Make<EditRoomModeSwitch>(false), "Done", "", ""));
}

// Shared by the ordinary plan and by measuring, which builds its right bar without
// InitRightToolbar.
void CreatePlanPhotoButton(const Look& look) {
    AppScreen::RightToolbar().AddButton(
        look.Top(Make<MakePhoto2D>(), Device::IsTablet() ? "#MakePhoto" : "", "icon_3d_editor/render_black", ""));
}

// In place of all others at the lower edge, and of the undo button.
void InitMeasuringButtons(const Look& look, const Ref<Command>& undo) {
    constexpr char kUndo[] = "icon_3d_editor/undo_black", kDone[] = "icon_3d_editor/icon/measure/done";
    // A visitor is left with the way out that InitLeftToolbar has already added.
    if (EditorHelper::IsVisitRoomMode()) return;
    ToolbarCanvasController& middle = AppScreen::BottomMiddleToolbar();
    // The same command twice, with true to add points and with false to be done.
    middle.AddButton(look.Bottom(Make<MeasuringModeSwitch>(true), "", "icon_3d_editor/icon/measure/add_point"));
    middle.AddButton(look.Bottom(Make<MeasuringModeSwitch>(false), "", kDone));
    if (EditorHelper::IsRescalingBlueprint()) middle.AddButton(look.Bottom(Make<SpecifySizeDone>(), "Done", kDone));
    AppScreen::RightToolbar().AddButton(look.Top(undo, "", kUndo, ""));
    CreatePlanPhotoButton(look);
    if (EditorHelper::IsOpeningBlueprint())
        AppScreen::BottomLeftToolbar().AddButton(
            look.Bottom(Make<SelectBlueprintForRotate>(), "Rotate", "icon_3d_editor/edit_furniture/rotate_blue"));
}

// `undo` and `redo` are the objects that the screen keeps, not new ones, so a button and a key act
// on the same command.
void InitRightToolbar(const Look& look, const Ref<Command>& undo, const Ref<Command>& redo) {
    ToolbarCanvasController& bar = AppScreen::RightToolbar();
    bar.AddButton(look.Top(undo, "", "icon_3d_editor/undo_black", "icon_3d_editor/undo"));
    // Phones get no redo button, though InitToolbars makes the command there too, for the keys.
    if (Device::IsTablet()) bar.AddButton(look.Top(redo, "", "icon_3d_editor/redo_black", "icon_3d_editor/redo"));
    // The comma joins two calls into the one statement before `else`; a third call belongs in
    // braces.
    if (look.is2D) CreatePlanPhotoButton(look), CreateShareButton(look);
    else CreateRenderButtons();
    if (EditorHelper::IsWall2D()) {
        bar.AddButton(look.Top(Make<NextWall2D>(true), "BACK", "", ""));
        bar.AddButton(look.Top(Make<NextWall2D>(false), "NEXT", "", ""));
    }
    bar.AddButton(look.Top(Make<NavigateMainMenu>(), "", "icon_3d_editor/more_black", "icon_3d_editor/more_white"));
}

// After the switch between the plan and 3D.
void InitBottomToolbars(const Look& look) {
    auto &left = AppScreen::BottomLeftToolbar(), &middle = AppScreen::BottomMiddleToolbar(),
         &right = AppScreen::BottomRightToolbar();
    // These three change the floor itself, so wall and ceiling views go without them. They follow
    // the 2D and 3D buttons that InitToolbars has put at the left.
    if (EditorHelper::IsFloor2D()) {
        left.AddButton(look.Bottom(Make<WallThickness>(), "Wall Thickness", "icon_3d_editor/thickness"));
        (DrawWallToCenter() ? middle : left).AddButton(DrawWallButton(look));
        (Device::IsPortraitPhone() ? middle : right)
            .AddButton(look.Bottom(Make<EditRoomModeSwitch>(true), "#ChangeRoom", "icon_3d_editor/edit_room"));
    }
    // Offered on walls and ceilings as well as on the floor, and therefore outside the block
    // above.
    if (look.is2D)
        (Device::IsPortraitPhone() ? middle : left)
            .AddButton(look.Bottom(Make<ResizeRoom>(), "#SetRoomSize", "icon_3d_editor/set_room_size_2"));
    CreateAddFurnitureButtons(right);
}

}  // namespace

// The buttons show and hide themselves as their commands say.
void EditorAppScreen::InitToolbars() {
    // Being static, it may be called while another screen is up or while the editor is closing. In
    // both cases it must leave the bars alone.
    auto* screen = dynamic_cast<EditorAppScreen*>(App::CurrentScreen());
    if (!screen || screen->IsDisposing()) return;
    // Has to come before anything is added, or the buttons of the last view would stay beside the
    // new ones.
    DisposeToolbars();
    InitContextToolbar();
    const Look look{EditorHelper::Is2D()};
    const Color shade(0, 0, 0, .55f);  // so that white buttons can be read before any wall
    Main::TopToolbar().SetGround(look.is2D ? Toolbar::Ground::Plain : Toolbar::Ground::Gradient,
                                 look.is2D ? Color() : shade);
    Main::BottomToolbar().SetGround(look.is2D ? Toolbar::Ground::None : Toolbar::Ground::Gradient, shade);

    // The strips are held weakly: one that is still there from an earlier call is kept with its
    // buttons, one that has gone is made again. Without the test each rebuild would add another
    // strip.
    if (!screen->levels_) {
        screen->levels_ = &ExtraToolbar::CreateExtraToolbar(ExtraToolbar::Edge::Left);
        screen->levels_->Toolbar().AddButton(Make<ExtraToolbarButton>(Make<Levels>()));
    }
    if (!screen->tips_) {
        screen->tips_ = &ExtraToolbar::CreateExtraToolbar(ExtraToolbar::Edge::Right);
        screen->tips_->Toolbar().AddButton(Make<ExtraToolbarButton>(Make<ShowLayoutTips>()));
        screen->tips_->Toolbar().AddButton(Make<ExtraToolbarButton>(Make<MoreTips>()));
        screen->tips_->Toolbar().AddButton(Make<ExtraToolbarButton>(Make<HideShowLayoutTips>()));
    }

    // Comes before the test for measuring because that mode needs its way out as well.
    InitLeftToolbar(look);
    if (look.is2D && EditorHelper::IsMeasuringMode()) {
        // Measuring has its own undo and no redo, so whoever uses redo_ must expect null.
        screen->undo_ = Make<MeasureUndo>(), screen->redo_ = nullptr;
        return InitMeasuringButtons(look, screen->undo_);
    }

    // Both directions are added, and before the return for visitors, so that they too can switch
    // between plan and 3D.
    BottomLeftToolbar().AddButton(look.Bottom(Make<BackTo3D>(), "#Open3DPlan", "icon_3d_editor/icon/3d"));
    BottomLeftToolbar().AddButton(look.Bottom(Make<BackTo2D>(), "#Open2DPlan", "icon_3d_editor/icon/2d"));
    if (EditorHelper::IsVisitRoomMode()) return;  // a visitor only looks

    screen->undo_ = Make<Undo>(), screen->redo_ = Make<Redo>();
    InitRightToolbar(look, screen->undo_, screen->redo_);
    InitBottomToolbars(look);
}

// Switches whole bars off and on without touching their buttons, so no rebuild is needed
// afterwards. The strips are found by a search of the toolbar layer, which also reaches strips
// that InitToolbars didn't make.
void EditorAppScreen::HideShowToolbars(bool show) {
    Main::TopToolbar().Owner().SetActive(show);
    Main::BottomToolbar().Owner().SetActive(show);
    for (ExtraToolbar* strip : Canvas::ToolbarLayer().Owner().GetAllBelow<ExtraToolbar>())
        strip->Owner().SetActive(show);
    LayoutTipButtons::UpdateVisibility(show);
    MeasuringModeController::HideShowHints(show);
}

}  // namespace app
