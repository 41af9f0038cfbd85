/*
 * Connects the editor to the code that must not know it: EditorHelper, the services of the model
 * and the catalogue, and the application's hooks. The answers are lambdas that look up the session
 * and the view when they are called, so they stay right as projects open and close, and most give
 * an empty answer without a session. Traffic also goes the other way: the model asks through these
 * hooks to select an object or to show the storey that has changed.
 */
#include <algorithm>
#include <unordered_set>

#include "app/editor/context_menu/ContextToolbar.h"
#include "app/editor/plan2d/Plan2DView.h"
#include "app/editor/scene/Controllers.h"
#include "app/editor/scene/RoomLight.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/session/ResizeMode.h"
#include "app/editor/views3d/PanoramaView.h"
#include "app/editor/views3d/WalkView.h"
#include "app/editor/walls/WallSideController.h"
#include "app/editor_screen/EditorAppScreen.h"
#include "app/shell/App.h"
#include "app/shell/Main.h"
#include "app/start/Connect.h"
#include "app/state/Pictured.h"
#include "app/ui/AppHooks.h"
#include "document/catalog/CatalogServices.h"
#include "document/model/ModelServices.h"
#include "document/storage/ProjectMigration.h"

namespace app {

namespace {

// Null while no project is open, so callers test it first.
ProjectController* Session() { return ProjectController::Instance(); }

// A plain that is neither a wall side nor a ceiling counts as floor; None is left for having no
// plain at all.
EditorHelper::Plane PlaneOf(BasePlainController* plain) {
    if (!plain) return EditorHelper::Plane::None;
    if (dynamic_cast<WallSideController*>(plain)) return EditorHelper::Plane::Wall;
    return dynamic_cast<CeilingController*>(plain) ? EditorHelper::Plane::Ceiling : EditorHelper::Plane::Floor;
}

void FillEditorHelper() {
    EditorHelper::Session.Set([] { return Session() ? &Session()->info : nullptr; });
    EditorHelper::Selection.Set([] { return Session() ? Session()->selection.Get() : nullptr; });
    EditorHelper::OpenProject.Set([] { return Session() ? Session()->project : nullptr; });
    EditorHelper::IsLoaded.Set([] {
        const AppScreen* screen = App::CurrentScreen();
        // A screen that is being disposed of counts as not loaded, though the session may still be
        // there.
        return Session() && Session()->IsLoaded() && screen && !screen->IsDisposing();
    });

    const auto view = [] { return BaseEditorView::Current(); };
    EditorHelper::CurrentView.Set([view] {
        // While Pictured::now is set, it takes the place of what is on the screen. The plane, the
        // wall side and the room below follow the same rule; the storey doesn't.
        if (Pictured::now) return Pictured::now->view;
        return view() ? view()->Kind() : EditorHelper::View::None;
    });
    EditorHelper::CurrentPlane.Set(
        [view] { return Pictured::now ? Pictured::now->plane : PlaneOf(view() ? view()->ActivePlain() : nullptr); });
    EditorHelper::OverlappingRoom.Set(PanoramaView::OverlappingRoom);
    EditorHelper::ViewedWallSide.Set([view]() -> Ref<WallSide> {
        if (Pictured::now) return Pictured::now->side;
        auto* face = view() ? dynamic_cast<WallSideController*>(view()->ActivePlain()) : nullptr;
        return face ? &face->Side() : nullptr;
    });
    EditorHelper::ViewedLevel.Set([]() -> Ref<Level> {
        const LevelController* level = BaseEditorView::ViewLevel();
        return level ? &level->GetLevel() : nullptr;
    });
    EditorHelper::ViewedRoom.Set([]() -> Ref<Room> {
        if (Pictured::now) return Pictured::now->room;
        const AbstractRoomController* room = BaseEditorView::ViewRoom();
        return room ? &room->GetRoom() : nullptr;
    });
}

// `object` is one of these, or one of them is a part of it.
bool HasAny(const Object* object, const std::unordered_set<const Object*>& wanted) {
    // Null ends the search as not found, so callers may pass a level or a part that isn't there.
    if (!object || wanted.contains(object)) return object;
    if (const auto* collection = dynamic_cast<const DomainCollectionBase*>(object))
        return std::ranges::any_of(collection->Items(), [&](const auto& item) { return HasAny(item.Raw(), wanted); });
    const auto* whole = dynamic_cast<const DomainObject*>(object);
    return whole && std::ranges::any_of(whole->Properties(), [&](const Property& property) {
               // Only parts are followed, which keeps the search inside the object and away from
               // things it merely refers to. The test of isPart must come first, since std::get
               // throws if the property holds another type.
               return property.isPart && HasAny(std::get<Ref<Object>>(property.get(*whole)).Raw(), wanted);
           });
}

// What is undone on another storey would be lost unseen.
void ShowLevelOf(const std::unordered_set<const Object*>& changed) {
    // With a single storey there is nothing to switch to.
    if (!Session() || !Session()->building || Session()->project->building->Levels().Count() < 2) return;
    // There, one doesn't change the storey by hand either.
    if (EditorHelper::IsWall2D() || EditorHelper::blueprintStep != EditorHelper::BlueprintStep::None) return;
    const Ref<Level> viewed = EditorHelper::ViewedLevel();
    // If the storey in view has a share in the change, the view stays, even when others have
    // changed too.
    if (HasAny(viewed.Raw(), changed)) return;
    // Goes to the first storey, in the building's order, that contains a change and has a
    // controller. Something that is no longer part of any storey isn't found, and then the view
    // stays as it is.
    for (Level* level : Session()->project->building->Levels())
        if (auto* shown = AbstractController::For<LevelController>(level); shown && HasAny(level, changed))
            return BaseEditorView::SetViewLevel(*shown);
}

void FillDocument() {
    auto& model = ModelServices::Instance();
    model.isOpeningBlueprint.Set(EditorHelper::IsOpeningBlueprint);
    model.clickedObject.Set([] { return Session() ? Session()->selection->GetClicked() : nullptr; });
    // Returns whether the selection now stands as asked and can be seen. Null clears the selection
    // and counts as success.
    model.select.Set([](Ref<DomainObject> object) {
        if (!Session()) return false;
        // Outside the drawing of walls a room is treated like null: the selection is emptied and
        // the answer is true.
        if (object.As<Room>() && !EditorHelper::DrawWallsMode()) object = nullptr;  // it was, while walls were drawn
        // Must precede the test of visibility, which reads the active controller that belongs to
        // this selection.
        Session()->selection->Set(object);
        if (!object) return true;
        // On another storey, or on a wall beside the one that is shown, it is there, but nobody sees it.
        const auto shown = Session()->selection->ActiveController().As<AbstractController>();
        const auto level = EditorHelper::ViewedLevel();
        // With storey 1 in view, an object on storey 2 fails here, and the selection is emptied
        // again below. If either storey is unknown, that isn't held against the object; having no
        // controller is. On a flat wall view the controller must also be shown in 2D.
        if (shown && (!level || !shown->ParentLevel() || shown->ParentLevel()->Domain() == level) &&
            (!EditorHelper::IsWall2D() || shown->IsShownIn2D()))
            return true;
        Session()->selection->Set(nullptr);
        return false;
    });
    model.showChanged.Set(ShowLevelOf);

    auto& catalog = CatalogServices::Instance();
    // Asks the view directly and ignores Pictured::now, unlike EditorHelper::ViewedRoom. The
    // material is that of the first wall side, or null for a room without any.
    catalog.viewedRoom.Set([]() -> std::optional<CatalogServices::ViewedRoom> {
        const AbstractRoomController* room = BaseEditorView::ViewRoom();
        if (!room) return {};
        const auto faces = room->WallSides();
        return CatalogServices::ViewedRoom{room->GetRoom().RoomType(), room->IsLevel(), room->GetRoom().Height(),
                                           faces.empty() ? nullptr : faces[0]->Material()};
    });
    catalog.projectRoomType.Set([] { return Session() ? Session()->project->roomType : ""; });
    catalog.projectStyles.Set([] { return Session() ? Session()->project->styles : std::vector<RoomStyles>(); });
    ProjectMigration::GetLevelTitleByIndex.Set([](int index) { return BuildingController::GetLevelTitle(index, 0); });
}

}  // namespace

// Registers controllers, screens and views and then fills the hooks. Filling them needs no open
// project, because they look for the session only when they are called.
void ConnectEditor() {
    RegisterControllers();
    Daylight::OfScene() = RoomLight::OfHomes();
    GestureSystem::Start();
    ResizeMode::Connect();
    App::RegisterScreen<EditorAppScreen>();
    AppScreen::RegisterView<Plan2DView>();
    AppScreen::RegisterView<PanoramaView>();
    AppScreen::RegisterView<WalkView>();
    FillEditorHelper();
    FillDocument();
    App::CheckModified.Set(ProjectController::CheckModified);
    Main::SaveWhenPaused.Set(ProjectController::SaveWhenPaused);
    AppHooks::SaveACopy.Set(ProjectController::SaveACopy);
    AppHooks::HideContextToolbar.Set(ContextToolbar::Hide);
    AppHooks::IsContextToolbarShown.Set(ContextToolbar::IsShown);
    AppHooks::ShowEditorToolbars.Set([](bool show) {
        // Without a session the request is dropped and isn't remembered for the next project.
        if (Session()) EditorAppScreen::HideShowToolbars(show);
    });
}

}  // namespace app
