/*
 * Carries the editor screen from opening to closing. Started launches the Open routine, which
 * loads the project, enters a view through OpenView and then waits for the furniture. From then on
 * Step turns keys into commands each frame, and OnBackKey leaves one mode or view at a time.
 * Dispose puts back what outlives the screen, such as the modes in EditorHelper and the toolbars
 * of Main, and closes the project. Open spans many frames, so it holds the screen weakly and
 * checks it after waiting.
 */
#include "app/editor_screen/EditorAppScreen.h"

#include "app/editor/catalog_ui/AddFurniture.h"
#include "app/editor/catalog_ui/DownloadDialogController.h"
#include "app/editor/context_menu/ContextToolbar.h"
#include "app/editor/furniture_edit/RemoveCommands.h"
#include "app/editor/layout_tips/LayoutTipButtons.h"
#include "app/editor/plan2d/BlueprintCommands.h"
#include "app/editor/plan2d/ModeCommands.h"
#include "app/editor/plan2d/ViewSwitchCommands.h"
#include "app/editor/plan2d/WallCommands.h"
#include "app/editor/scene/AbstractRoomController.h"
#include "app/editor/scene/EditorCanvas.h"
#include "app/editor/scene/SceneObjectFactory.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/views3d/PanoramaView.h"
#include "app/editor_screen/ViewCommands.h"
#include "app/shell/App.h"
#include "app/shell/FirstSteps.h"
#include "app/shell/Main.h"
#include "app/shell/gestures/GestureSystem.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/BigLoadingImage.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PopupsManager.h"
#include "document/core/AppAnalytics.h"
#include "document/core/ErrorHelper.h"
#include "document/core/Settings.h"
#include "document/storage/AutosaveStorage.h"
#include "document/storage/Backward.h"
#include "engine/base/Frame.h"
#include "engine/base/Text.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/EventSystem.h"
#include "engine/input/Input.h"

namespace app {

namespace {

constexpr int kManyItems = 2000;  // more make slow devices slower

int CountFurniture(const Project& project) {
    int count = 0;
    for (const Level* level : project.building->Levels()) Backward::WalkFurniture(*level, [&](Furniture&) { count++; });
    return count;
}

void ShowFurnitureLoadingDialog() {
    // The lambdas keep the bare address of this session. The first only compares it, and turns
    // true as soon as another session, or none, is the current one.
    const Ref<ProjectController> session = ProjectController::Instance();
    StartRoutine(*session, DownloadDialogController::ProcessDownloading(
                               &Canvas::ToolbarLayer().Owner(), "FurnitureLoadedTime",
                               SceneObjectFactory::AllLoadingAssetObjectsCount,
                               [open = session.Get()] { return ProjectController::Instance() != open; },
                               [open = session.Get()] {
                                   open->info.allFurnitureDownloaded = true;
                                   EditorAppScreen::FurnitureLoaded.Raise();
                               }));
}

// Passes over null and disabled commands, so callers may hand in whatever they were given.
void Click(const Ref<Command>& command) {
    if (command && command->Enabled()) command->Click();
}

// The menu beside the selection and notices leave the keys to the plan.
bool IsPlanCovered() {
    return PopupsManager::Any([](IPopup& popup) { return !dynamic_cast<NotificationBox*>(&popup); }) ||
           Dialog::IsShownModal();
}

void RemoveSelection() {
    if (IsPlanCovered() || GestureSystem::TouchCount() > 0 || EditorHelper::IsVisitRoomMode()) return;
    // Made for this one key press, so that its visibility speaks for the present selection, and
    // disposed of by hand whether it ran or not.
    const auto remove = Make<RemoveItem>();
    if (remove->Visible()) remove->Click();
    remove->Dispose();
}

}  // namespace

// ---- Opening ---------------------------------------------------------------------------------------------------

void EditorAppScreen::Started() {
    // Both subscriptions stand before the routine starts, so view changes it causes already build
    // the toolbars.
    ViewChanged.Subscribe(*this, [](AppScreen&) { InitToolbars(); });
    EditorHelper::MeasuringModeChanged.Subscribe(*this, [] { InitToolbars(); });
    StartRoutine(*this, Open(this));
}

Routine EditorAppScreen::Open(WeakRef<EditorAppScreen> screen) {
    // A copy held by the routine itself, so reading the parameters doesn't depend on the screen
    // staying alive.
    const Parameters parameters = screen->parameters;
    const auto isSet = [&](const char* name) { return EqualIgnoringCase(GetText(parameters, name), "true"); };
    const auto project = GetValue<Ref<Project>>(parameters, "projectInfo");
    const bool isDirty = isSet("dirty");
    if (isSet("isFromBlueprint")) BeginWithBlueprint();
    co_await ProjectController::OpenProject(project,
                                            {.isNewProject = isSet("isNewProject"),
                                             .isNewOnlineProject = isSet("isNewOnlineProject"),
                                             .isVisitRoomMode = isSet("visitRoomMode"),
                                             .hasChanged = isSet("hasChanged")},
                                            isDirty);
    // The user may have left during the loading. Then nothing more is done, not even navigating
    // back, which would leave the wrong screen.
    if (!screen || screen->IsDisposing()) co_return;
    // The session is tested first because OpenView dereferences it. A failed load and a failed
    // view end alike: the loading picture goes and the screen is left.
    if (!ProjectController::Instance() || !screen->OpenView()) {
        BigLoadingImage::Hide();
        App::ForceNavigateBack();
        co_return;
    }
    // An empty project begins with its walls.
    if (EditorHelper::IsNewProject() && !isDirty && !EditorHelper::IsOpeningBlueprint() && !EditorHelper::HasRooms())
        Click(Make<DrawWall>());
    LayoutTipButtons::Create();
    Opened.Raise();
    ShowFurnitureLoadingDialog();
    if (Settings::DebugFurnitureMode()) {
        GuiUtils::SetUsedUnit(UnitsList::Centimeters()[0]);
        Make<AddFurniture>()->Click();
    }
    // Better a moment more of the picture than boxes that turn into furniture; but a large home is shown as it comes.
    const double patience = Frame::Now() + 3;
    // The screen is tested in each round, as it can close between two frames. If loading starts at
    // second 10, the picture goes in the first frame after second 13; the loop then keeps waiting
    // until nothing is loading.
    while (screen && SceneObjectFactory::AllLoadingAssetObjectsCount() > 0) {
        if (Frame::Now() > patience && BigLoadingImage::Enabled()) BigLoadingImage::Hide();
        co_await NextFrame();
    }
    BigLoadingImage::Hide();
}

// False when no view could be entered.
bool EditorAppScreen::OpenView() {
    ProjectController& session = *ProjectController::Instance();
    const Project& project = *session.project;
    // Exactly 2000 items give no warning yet. It is only a notice, and opening goes on.
    if (CountFurniture(project) > kManyItems) MessageBox::Show("WarningMsg", "#ForLargeProjects");
    EditorCanvas::Create();
    EditorHelper::SetIsMeasuringMode(EditorHelper::IsOpeningBlueprint());

    PanoramaView::Reset();
    BaseEditorView::SetViewLevel(project.initialCameraPosition);  // the view looks for its room there

    // A project may name a view that this application doesn't have.
    const std::string view = session.FixInitialViewName(project.initialViewName);
    // Set before the base class starts, so that the view to enter is named by then. A name this
    // screen doesn't know is replaced by PanoramaView.
    AddCustomParameter("ScreenView", HasView(view) ? view : "PanoramaView", true);
    // The start of the base class is put off until here; Started leaves it out, because no project
    // is loaded at that time.
    AppScreen::Started();
    // A second try with PanoramaView, for when the named view exists but could not be entered. If
    // that fails too, false makes Open navigate back.
    if (!BaseEditorView::Current()) {
        ErrorHelper::LogError("Invalid CurrentView, CurrentViewName:" + CurrentViewName());
        SetCurrentView("PanoramaView");
    }
    BaseEditorView* opened = BaseEditorView::Current();
    if (!opened) {
        MessageBox::Show("#ErrorNavigating404", "");
        return false;
    }
    opened->SetInitialCamera(project.initialCameraPosition);
    const AbstractRoomController* room = BaseEditorView::ViewRoom();
    // The only room of its level, with furniture listed in its info but none standing on its
    // floor. Such a project gets the hint about adding furniture even if the hint was shown
    // before.
    const bool isBare = room && !room->IsLevel() && !room->Info().furniture.empty() &&
                        EditorHelper::ViewedLevel()->Rooms().Count() == 1 &&
                        room->GetRoom().Floor()->Furniture().Count() == 0;
    session.info.needShowAddFurnitureHint = session.info.isNewProject || !Settings::AddFurnitureHintShowed() || isBare;
    session.cameraRevision = Project::kCurrentRevision;
    // Dispose switches this camera on again.
    Main::StartupCamera().Owner().SetActive(false);
    EditorHelper::SetRenderMode(false);
    // The online case is asked first, so a project that is both new and online is logged as
    // online.
    AppAnalytics::LogEvent(EditorHelper::IsNewOnlineProject() ? "NewOnlineProject"
                           : EditorHelper::IsNewProject()     ? "NewBlankProject"
                                                              : "ExistingProject",
                           "EditorProjectRoomType", project.roomType);
    return true;
}

// ---- Keys ------------------------------------------------------------------------------------------------------

// One step at a time: closing the project gives up all undo.
void EditorAppScreen::OnBackKey() {
    // The order is the rule here: modes that cover the view end first, then the selection goes,
    // then wall drawing, then the narrower views. The selection manager may be missing, so it is
    // tested as well.
    SelectionManager* selection = EditorHelper::Selection();
    if (EditorHelper::RenderMode()) return EditorHelper::SetRenderMode(false);
    if (EditorHelper::ResizeMode()) return EditorHelper::SetResizeMode(false);
    if (EditorHelper::IsMeasuringMode()) return Click(LeaveMeasuringCommand());
    if (selection && selection->Get()) return selection->Set(nullptr);
    if (EditorHelper::DrawWallsMode()) return EditorHelper::SetDrawWallsMode(false);
    for (const Ref<Command>& way : std::initializer_list<Ref<Command>>{
             Make<BackTo3DFromProjection>(), Make<EditRoomModeSwitch>(false), Make<BackToAllRooms>()}) {
        // Noted before the click, which may change what is visible. A way that is visible but
        // disabled still uses up the key press, so the editor doesn't close instead.
        const bool isOffered = way->Visible();
        if (isOffered) Click(way);
        way->Dispose();
        if (isOffered) return;
    }
    if (App::CanNavigateBack()) Make<CloseEditor>()->Click();
    else AppScreen::OnBackKey();
}

void EditorAppScreen::Step() {
    // Keys would take away what a finger is moving, or leave with its change half made. Only what comes out of the
    // catalog can go back there.
    if (GestureSystem::TouchCount() > 0) {
        if (const auto session = Ref(ProjectController::Instance()); session && IsBackPressed())
            session->input->CancelAdding();
        // Leaves out the base class's step too, so a back press during a touch doesn't reach it.
        return;
    }
    // The base class's step may close this screen, for instance on a back press. The weak
    // reference shows that before undo_ and redo_ are touched.
    const Ref<EditorAppScreen> self(this);
    AppScreen::Step();
    // A quick hand lets go of it in the same frame.
    const auto isHeld = [](Key left, Key right) {
        return Input::IsHeld(left) || Input::IsHeld(right) || Input::WentUp(left) || Input::WentUp(right);
    };
    // A focused input field keeps the keys for itself, Delete included.
    if (!self || EventSystem::Focused()) return;
    if (Input::WentDown(Key::Delete)) RemoveSelection();
    if (!isHeld(Key::LeftControl, Key::RightControl) || IsPlanCovered()) return;
    // Redo is asked first, since Shift with Z would otherwise match the plain Z below and undo.
    if (Input::WentDown(Key::Y) || (isHeld(Key::LeftShift, Key::RightShift) && Input::WentDown(Key::Z))) Click(redo_);
    else if (Input::WentDown(Key::Z)) Click(undo_);
}

// ---- Closing ---------------------------------------------------------------------------------------------------

void EditorAppScreen::Dispose() {
    // Makes a second call harmless, which matters because the project is closed further down.
    if (IsDisposing()) return;
    // The modes belong to EditorHelper and would carry over into the next project. Leaving
    // measuring mode can also build the toolbars again through the subscription in Started, so it
    // comes before they are disposed of.
    EditorHelper::SetIsMeasuringMode(false);
    ForgetBlueprintStep();
    EditorHelper::SetResizeMode(false);
    EditorHelper::SetRenderMode(false);
    EditorHelper::editRoomModeBackTo3D = false;
    FirstSteps::isUserFirstRun = false;
    ContextToolbar::Dispose();
    LayoutTipButtons::Dispose();
    if (levels_) levels_->Dispose();
    if (tips_) tips_->Dispose();
    // Has to be asked while the session still exists, before CloseProject. With unsaved changes
    // the autosave stays.
    const ProjectController* session = ProjectController::Instance();
    if (session && !session->IsModified()) AutosaveStorage::Clean();  // nothing is left to recover

    AppScreen::Dispose();
    EditorCanvas::Destroy();
    Main::StartupCamera().Owner().SetActive(true);
    ProjectController::CloseProject();
    // These toolbars belong to Main and serve the next screen as well, so their grounds and
    // visibility are set back.
    Main::TopToolbar().SetGround(Toolbar::Ground::Plain);
    Main::BottomToolbar().SetGround(Toolbar::Ground::None);
    HideShowToolbars(true);
}

}  // namespace app
