/*
 * Stands in for the editor around one project: it answers the static hooks of EditorHelper from
 * its own fields, sets up a camera and builds the scene. Finished transactions in the project's
 * history trigger a scene update. A test changes the project or the fields, calls Load to let
 * models arrive and Look to aim the camera. The hooks are global, so two of these can't usefully
 * live at once.
 */
#pragma once

#include "app/editor/PackagedHome.h"
#include "app/editor/scene/BuildingController.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/SceneObjectFactory.h"
#include "app/editor/scene/SceneUpdates.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "document/Document.h"
#include "document/model/EventListener.h"
#include "engine/base/Frame.h"
#include "engine/scene/Camera.h"

namespace app {

// What the editor's session and views do around an open project, in a test: the hooks answer, the scene stands, changes
// reach it. Everything is gone at the end.
class OpenHome {
public:
    explicit OpenHome(Ref<Project> opened) : project(std::move(opened)) {
        Connect();
        EditorHelper::OpenProject.Set([this] { return project; });
        EditorHelper::Selection.Set([this] { return selection.Get(); });
        EditorHelper::Session.Set([this] { return &session; });
        // False until the constructor has opened the building, so code that runs during the
        // opening sees a project not yet loaded.
        EditorHelper::IsLoaded.Set([this] { return bool(building); });
        EditorHelper::CurrentView.Set([this] { return view; });
        EditorHelper::ViewedLevel.Set([this] { return viewedLevel; });
        EditorHelper::ViewedRoom.Set([this] { return viewedRoom; });
        viewedLevel = project->building->Levels()[0];
        // A level is itself a room, so this views the storey as a whole. The project needs at
        // least one level.
        viewedRoom = viewedLevel;
        const auto eye = SceneObject::Create("Main camera");
        eye->SetTag("MainCamera");
        camera = eye->Add<Camera>();
        camera->mask = Layers::In3D;
        building = BuildingController::Open(*project);
        changes_ = project->history->TransactionsFinished.Subscribe([] { SceneUpdates::DomainUpdate(); });
        recorder_ = Make<EventListener>(project->building, project->history);
    }
    // The comma makes Connect run before the package is read; the call in the other constructor
    // would come after its argument.
    explicit OpenHome(std::string_view name) : OpenHome((Connect(), PackagedHome(name))) {}
    ~OpenHome() {
        // The scene is taken down while the hooks still answer; they are reset last.
        building->Dispose();
        camera->Owner().Destroy();
        EditorHelper::OpenProject.Reset(), EditorHelper::Selection.Reset(), EditorHelper::Session.Reset();
        EditorHelper::IsLoaded.Reset(), EditorHelper::CurrentView.Reset();
        EditorHelper::ViewedLevel.Reset(), EditorHelper::ViewedRoom.Reset();
    }
    // The hooks hold this object's address, which a copy would not take over.
    OpenHome(const OpenHome&) = delete;

    Level& FirstLevel() const { return *project->building->Levels()[0]; }
    // Until every model stands in its place.
    void Load() {
        // Gives up after 1000 frames rather than hang, so returning doesn't prove that everything
        // has loaded.
        for (int i = 0; i < 1000 && SceneObjectFactory::AllLoadingAssetObjectsCount() > 0; i++) Frame::Run();
        for (int i = 0; i < 3; i++) Frame::Run();
    }
    void Look(Vec3 from, Vec3 at, float fieldOfView = 60) {
        camera->Owner().SetPosition(from);
        // The two points must differ, or there is no direction to look in.
        camera->Owner().SetRotation(LookRotation(at - from));
        camera->fieldOfView = fieldOfView;
        // Raised by hand, because the camera is moved here directly and not by a view.
        EditorHelper::CameraMoved.Raise();
        Frame::Run();
    }

    // What happens once at start-up.
    static void Connect() {
        // A static local is initialised once per process, however many homes are opened.
        static const bool isReady = (ConnectDocument(), RegisterControllers(), true);
        (void)isReady;
    }

    Ref<Project> project;
    Ref<SelectionManager> selection = Make<SelectionManager>();
    SessionInfo session;
    EditorHelper::View view = EditorHelper::View::Panorama;
    Ref<Level> viewedLevel;
    Ref<Room> viewedRoom;
    Camera* camera = nullptr;
    Ref<BuildingController> building;

private:
    Subscription changes_;
    Ref<EventListener> recorder_;
};

}  // namespace app
