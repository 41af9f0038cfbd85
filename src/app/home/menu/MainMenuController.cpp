/*
 * Builds the side menu, slides it in and takes it down again. Show decides by the presence of a
 * project whether it is the home or the editor menu, then fills a column with groups whose order
 * of creation is their order on the screen. Whatever must be found again later is in the single
 * OpenMenu behind Now(): Hide lets go of its background and user block and destroys the panel, but
 * leaves the picture for a later Show. Rows whose state can change while the menu is open carry a
 * condition, and the rest is settled while building.
 */
#include "app/home/menu/MainMenuController.h"

#include "app/editor/export/FloorPlanCommands.h"
#include "app/editor/export/ScreenshotController.h"
#include "app/editor/export/ShowExportMenu.h"
#include "app/editor/export/pages/ExportCommands.h"
#include "app/editor/plan2d/AddLevel.h"
#include "app/editor/plan2d/BlueprintCommands.h"
#include "app/editor/plan2d/ModeCommands.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/views3d/RenderCommands.h"
#include "app/gallery/screens/GalleryNavigation.h"
#include "app/home/HomeAppScreen.h"
#include "app/home/ProjectCommands.h"
#include "app/home/articles/ArticlesList.h"
#include "app/home/menu/LanguagePopup.h"
#include "app/home/menu/MenuGroup.h"
#include "app/home/menu/Support.h"
#include "app/retail/costs/FurnitureShoppingListDialog.h"
#include "app/retail/costs/ShowStatisticsMenu.h"
#include "app/retail/ikea/IkeaStoreLocator.h"
#include "app/server/account/SignInCommand.h"
#include "app/server/account/SignInDialogController.h"
#include "app/server/account/UserProfile.h"
#include "app/shell/App.h"
#include "app/shell/FirstSteps.h"
#include "app/shell/Main.h"
#include "app/social/profile/UserInfoController.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/commands/HistoryCommands.h"
#include "app/ui/pickers/UnitsPopup.h"
#include "app/ui/popups/Background.h"
#include "app/ui/popups/PopupsManager.h"
#include "document/core/Distance.h"
#include "document/core/I18n.h"
#include "document/core/TextureUtils.h"
#include "engine/canvas/Animator.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Templates.h"
#include "engine/input/Input.h"

namespace app {

namespace {

constexpr float kUserInfoBlockHeight = 110;

// The panel belongs to the canvas, so it is held weakly and reads as null once destroyed. The
// background and the user block are held strongly and are given up in Hide.
struct OpenMenu {
    WeakRef<SceneObject> panel;
    Ref<Background> background;
    Ref<UserInfoController> user;
    Ref<Texture> picture;  // outlives the menu
};

OpenMenu& Now() {
    // Never deleted, so that its references are not released among the static destructors at exit,
    // when what they depend on may be gone.
    static auto* menu = new OpenMenu();
    return *menu;
}

std::string Icon(const char* name) { return std::string("icon_3d_editor/") + name; }

// The condition stays with the command and can be asked again while the menu is open, unlike an
// `if` around the row, which decides once.
Ref<Command> While(std::function<bool()> isVisible, Ref<Command> command) {
    command->visibilityCommand = Make<VisibilityCommand>(std::move(isVisible));
    return command;
}

Ref<Command> Action(const char* eventId, std::function<void()> action) {
    return Make<CustomActionCommand>(std::move(action), eventId);
}

// ---- The panel ----

void Place(SceneObject& panel) {
    Rectangle& area = *panel.Get<Rectangle>();
    const float screen = GuiUtils::ScreenSize().x;
    // The offset on the side where the menu sits is added to the width and taken off again from
    // Main below. With an offset of 44 the panel is 375 + 44 = 419 wide and its content keeps 375,
    // unless the screen is narrower. A portrait phone gives the whole width.
    const float side = float(area.IsMirrored() ? Device::LeftOffset() : Device::RightOffset());
    area.SetWidth(Device::IsPortraitPhone() ? screen : std::min(screen, MainMenuController::PanelSizeDefault + side));
    // Slides by the panel's own width, so it has to follow SetWidth.
    panel.Get<Animator>()->SetSlide({area.Width(), 0}, {0, 0});
    panel.Find("Main")->Get<Rectangle>()->SetOffsets({area.IsMirrored() ? side : 0, float(Device::BottomOffset())},
                                                     {area.IsMirrored() ? 0 : -side, -float(Device::TopOffset())});
}

// "Bedroom, 14.2 m²". Two labels: each text is in drawing order already.
void ShowEditorTitle(SceneObject& header) {
    const AbstractRoomController* room = BaseEditorView::ViewRoom();
    // Without a room the labels keep what the template gave them.
    if (!room) return;
    // A plan without rooms has no room name to show, so the project's title stands in.
    const std::string name =
        EditorHelper::HasRooms() ? room->RoomName() : ProjectController::Instance()->project->title;
    header.Find("Title")->Get<Label>()->SetText(I18n::Concat({name, ","}));
    header.Find("Area")->Get<Label>()->SetText(Distance::FromMeters(room->GetArea()).ToAreaString());
}

// Scaled down here: its thin lines would break up.
void MakeScreenshotForMainMenu() {
    // May be null, in which case AddHeader shows no picture. At a scale of 2 the size passed on is
    // 375 * 2 = 750.
    Now().picture = TextureUtils::CreateReadableTexture(ScreenshotController::GetRealEstateScreenshot());
    if (Now().picture)
        ProjectStorage::ResizeIfNeed(*Now().picture, int(MainMenuController::PanelSizeDefault * Device::DpiScale()));
}

void AddHeader(SceneObject& parent, bool isHome) {
    const auto header = Templates::Instantiate("Toolbar/MenuHeader", &parent);
    // Put before whatever the parent already holds, as the groups are otherwise added at the end.
    header->SetSiblingIndex(0);
    if (isHome) header->Find("Title")->Get<Label>()->SetText(Settings::AppName());
    else {
        ShowEditorTitle(*header);
        // The area's text depends on the units, which can be changed from this very menu. The
        // header owns the subscription, and that is why a plain pointer to it will do.
        GuiUtils::UseInchesChanged.Subscribe(*header, [head = header.Get()] { ShowEditorTitle(*head); });
    }
    ToolbarCanvasController::Create(*header->Find("RightToolbar"))
        .AddButton(Make<ToolbarButton>(Action("CloseNavigateMainMenu", MainMenuController::Hide), "",
                                       Icon("edit_furniture/close")));
    // The picture may come from an earlier Show if this one was called with noShot.
    if (isHome || !Now().picture) return;
    const auto picture = Templates::Instantiate("Toolbar/ProjectImage", header.Get());
    picture->Find("Image")->Get<Image>()->SetSprite(Make<Sprite>(Now().picture));
}

// ---- In both ----

// Without a backend there is nothing to sign in to.
Ref<Command> SignIn() {
    // Checked while the menu is open, so the row goes away once the user has signed in.
    return While([] { return !UserProfile::Current().IsAuthenticated() && ServerApi::HasBackend(); },
                 Action("ChooseSignIn", [] { MainMenuController::Hide(), SignInDialogController::Create(); }));
}

void AddDebugGroup(SceneObject& column, bool isEditor) {
    // If nobody adds a row, the new group stays empty and MenuGroup keeps it out of sight.
    if (Settings::IsDebug()) MainMenuController::AddingDebugRows.Raise(MenuGroup::Create(column).Rows(), isEditor);
}

// ---- Over the editor ----

void AddHeadingButtons(SceneObject& column) {
    auto& row = ToolbarCanvasController::Create(*Templates::Instantiate("Toolbar/MenuHeadingButtonsGroup", &column));
    // The two numbers at the end of each button adjoin those of its neighbour: 0 to .33, .33 to
    // .67, .67 to 1. A change to one bound needs the same change next to it.
    row.AddButton(
        Make<HeadingMainMenuButton>(Make<ShowExportMenu>(), "#ExportProjectTitle", Icon("menu/menu_share"), 0, .33f));
    row.AddButton(Make<HeadingMainMenuButton>(Make<ShowStatisticsMenu>(), "#StatisticButton", Icon("menu/statistic"),
                                              .33f, .67f));
    row.AddButton(
        Make<HeadingMainMenuButton>(Make<ShowFurnitureShoppingList>(), "#ShoppingList", Icon("list_black"), .67f, 1));
}

void AddLevelsGroup(SceneObject& column) {
    MenuGroup& group = MenuGroup::Create(column).Add("#AddLevel", "other/add_room", Make<AddLevel>());
    // Adding a level is offered in 3D too, the blueprint rows are not.
    if (EditorHelper::Is3D()) return;
    // Showing and hiding are two commands that differ in their flag. The caption of the change row
    // is chosen here once, from whether there is a blueprint while the menu is being built.
    group.Add("#ShowBlueprint", Icon("eye"), Make<BlueprintVisibility>(true))
        .Add("#HideBlueprint", Icon("eye_close"), Make<BlueprintVisibility>(false))
        .Add(EditorHelper::HasBlueprint() ? "#ChangeBlueprint" : "#AddBlueprint", Icon("menu/change_blueprint"),
             Make<ChangeBlueprint>())
        .Add("#RemoveBlueprint", Icon("menu/remove_blueprint"), Make<RemoveBlueprint>())
        .Add("#ChangeBlueprintScale", Icon("icon/measure/ruler"), Make<BlueprintMeasuringModeState>());
}

void AddDebugExportGroup(SceneObject& column) {
    MenuGroup::Create(column)
        .Add("Export PDF", "", Make<ExportPdf>())
        .Add("Export wall elevation drawings", "", Make<ExportScreenshotAllWalls>(false))
        .Add("Export lighting and electrical layout", "", Make<ExportScreenshotAllWalls>(true))
        .Add("Export room layout", "", Make<ExportScreenshotFloor>())
        .Add("Export ceiling layout", "", Make<ExportScreenshotCeiling>())
        .Add("Export 3D floor plan", "", Make<ExportScreenshotFloorPlan>());
}

void AddUserBlock(SceneObject& column) {
    const auto block = Templates::Instantiate("Toolbar/MenuUserBlock", &column);
    // Kept in Now() because Hide has to dispose of it. The sign-in row below belongs to a group
    // inside the block, not to the column.
    Now().user = Make<UserInfoController>(*block, UserProfile::Current().UserTopInfo(), kUserInfoBlockHeight);
    ToolbarCanvasController::Create(*block->Find("RightToolbar"))
        .AddButton(Make<ToolbarButton>(Make<SignOutCommand>(), "", Icon("menu/logout")));
    MenuGroup::Create(*block).Add("Sign in", "other/sign_in", SignIn());
}

void AddEditorGroups(SceneObject& column) {
    // Read once for the whole column. The two are tested separately, and `!is2D` is not taken to
    // mean 3D: a view that is neither gets the last group but not the 3D ones.
    const bool is2D = EditorHelper::Is2D(), is3D = EditorHelper::Is3D();
    AddHeader(column, false);
    AddHeadingButtons(column);
    // A phone gets the tools in any mode because Redo is there. Units is added here in 2D and
    // further down otherwise, so there is one such row in either case.
    if (is2D || Device::IsPhone()) {
        MenuGroup& tools = MenuGroup::Create(column);
        if (Device::IsPhone()) tools.Add("Redo", Icon("redo_black"), Make<Redo>());
        tools.Add("Measure", Icon("icon/measure/ruler"), Make<MeasuringModeState>(true));
        if (is2D) tools.Add("Units", Icon("menu/menu_size"), Make<ChangeInchCm>(true));
    }
    if (is3D)
        MenuGroup::Create(column)
            .Add("#HQImage", Icon("render_black"), Make<RenderModeState>(true))
            .Add("#GoToMyPhotos", Icon("menu/menu_my_photos"), "NavigateMyPhotos", NavigateMyPhotos, true);
    AddLevelsGroup(column);
    MenuGroup::Create(column).Add("#SaveACopyProject", Icon("menu/menu_copy"), Make<SaveACopyProject>());
    // The menu is closed before the wizard starts, since a row does not close it by itself.
    if (is3D)
        MenuGroup::Create(column).Add("#RestartRoomWizard", Icon("menu/magic_wand"), "Tutorial",
                                      [] { MainMenuController::Hide(), FirstSteps::RestartRoomWizard(); });
    if (!is2D)
        MenuGroup::Create(column)
            .Add("Units", Icon("menu/menu_size"), Make<ChangeInchCm>(true))
            .Add("#ChooseIkeaStore", Icon("homepage_updated/shop"),
                 While(IkeaStoreLocator::CanChooseIkeaStore,
                       Action("ChooseIkeaStore", [] { IkeaStoreLocator::ChooseIkeaStore(nullptr, true); })));
    AddUserBlock(column);
    Support::AddVersionAndSupportGroup(column);
    Support::AddJoinUsGroup(column);
    if (Settings::IsDebug()) AddDebugExportGroup(column);
    AddDebugGroup(column, true);
}

// ---- Over the home screen ----

void AddHomeGroups(SceneObject& column) {
    // The profile's top info is dereferenced for the share address, which is why this is inside
    // the test for a signed-in user.
    if (const UserProfile& user = UserProfile::Current(); user.IsAuthenticated()) {
        const ShareProfileCommand::Profile profile{user.UserId(), user.DisplayName(),
                                                   ServerApi::GetShareProfileUrl(*user.UserTopInfo())};
        if (ShareProfileCommand::IsVisible(profile))
            MenuGroup::Create(column).Add("Share", Icon("menu/menu_share"), Make<ShareProfileCommand>(profile));
    }
    // Doesn't wait for the answer. The articles row below asks HasArticles for itself, so it can
    // turn up in the open menu once the page has arrived.
    ArticlesList::LookForArticles();
    MenuGroup::Create(column)
        .Add("Units", Icon("menu/menu_size"), Make<ChangeInchCm>(true))
        .Add(I18n::Concat({"Language", ":", " ", LanguagePopup::CurrentName()}), "other/language", "ChangeLanguage",
             [] { Make<LanguagePopup>(); })
        .Add("#ArticlesBottomTab", "other/articles",
             While(ArticlesList::HasArticles, Action("Articles", NavigateArticles)), true);
    Support::AddVersionAndSupportGroup(column);
    MenuGroup::Create(column)
        .Add("Sign in", "other/sign_in", SignIn())
        .Add("Sign out", Icon("menu/logout"), Make<SignOutCommand>());
    Support::AddJoinUsGroup(column);
    AddDebugGroup(column, false);
}

}  // namespace

void MainMenuController::Show(bool showBg, bool noShot) {
    // Clears away a menu that is still open, as Now() has room for one.
    Hide();
    const bool isHome = !ProjectController::Instance();
    // Has to come before the header is built, which reads the picture from Now(). With noShot the
    // last one is left in place.
    if (!isHome && !noShot) MakeScreenshotForMainMenu();
    if (showBg) {
        Now().background = Background::Show(AnimationDuration);
        Now().background->OnTap(Hide);
    }
    const auto panel = Templates::Instantiate("MainMenu", &Canvas::PopupLayer().Owner());
    Now().panel = panel;
    SceneObject& column = *panel->Find("Groups");
    // At home the header goes into Main, beside the groups' column. Over the editor it is the
    // first child of the column itself.
    if (isHome) AddHeader(*panel->Find("Main"), true), AddHomeGroups(column);
    else AddEditorGroups(column);

    Place(*panel);
    // A new screen size changes the width and with it the slide, so the panel is placed again and
    // set straight to its open position, without an animation.
    Device::ScreenResolutionChanged.Subscribe(*panel, [panel = panel.Get()](Vec2) {
        Place(*panel);
        panel->Get<Animator>()->ShowOpen();
    });
    // The order matters: the layout is settled first, then the panel is put at the closed end of
    // its slide, and from there it opens. Without the middle step the movement would start
    // wherever the template had left it.
    Layout::Now(*panel->Get<Rectangle>());
    panel->Get<Animator>()->ShowClosed();
    panel->Get<Animator>()->Open();
}

void MainMenuController::Hide() {
    // Each field is emptied before its object is told to go, so a call of Hide from within finds
    // nothing left to do. Both are handled before the panel is tested, so they are cleaned up even
    // if the canvas has already destroyed it.
    if (const auto background = std::exchange(Now().background, nullptr)) background->Hide();
    if (const auto user = std::exchange(Now().user, nullptr)) user->Dispose();
    if (!Now().panel) return;
    Input::SkipSecondPress();  // the button that opens it has the place of the one that closes it
    Now().panel->Destroy();
}

bool MainMenuController::IsVisible() { return bool(Now().panel); }

}  // namespace app
