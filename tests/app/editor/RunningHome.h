#pragma once

#include <cstdlib>
#include <stdexcept>

#include "app/editor/PackagedHome.h"
#include "app/editor/scene/SceneObjectFactory.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/shell/App.h"
#include "app/shell/Main.h"
#include "app/shell/Screens.h"
#include "app/start/Application.h"
#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/base/Frame.h"

namespace app {

// The application, started as people start it, with a home in its 3D view: for pictures and benchmarks. The camera is
// the application's own, with its light and its effects; only where it stands is decided here.
class RunningHome {
public:
    RunningHome() {
        RunUntil([] { return App::CurrentScreen() != nullptr; }), RunFor(2);
    }
    explicit RunningHome(std::string_view name) : RunningHome() { Open(PackagedHome(name)); }

    void Open(const Ref<Project>& project) {
        RunUntil([] { return !App::IsNavigating(); });  // until then the application goes nowhere else
        Screens::OpenInEditor(project, Screens::WayBack::Home, {{"ScreenView", std::string("PanoramaView")}});
        RunUntil([] { return !App::IsNavigating() && BaseEditorView::Current(); }), RunFor(2);
        Load();
    }
    // Until every model stands in its place.
    static void Load() {
        RunUntil([] { return SceneObjectFactory::AllLoadingAssetObjectsCount() == 0; });
        // Reflections come a side at a time, while frames go on: who looks at pictures wants them, too.
        RunFor(std::getenv("PICTURES") ? 12 : .5f);
    }
    // One step of the history.
    static void Change(const std::function<void()>& change) {
        ProjectController::Instance()->History().OpenTransaction();
        change();
        ProjectController::Instance()->History().CommitTransaction();
        Load();
    }
    // One room, or all of the level.
    static void View(const Room& room) {
        BaseEditorView::Current()->SetViewRoom(AbstractController::For<AbstractRoomController>(&room));
        RunFor(2);
    }
    static void Look(Vec3 from, Vec3 at, float fieldOfView = 60) {
        BaseEditorView::Current()->SetCamera(from, LookRotation(at - from));
        Eye().fieldOfView = fieldOfView;
        Frame::Run();
    }

    static Camera& Eye() { return Main::MainCamera(); }
    static Level& FirstLevel() { return *ProjectController::Instance()->project->building->Levels()[0]; }

private:
    static void RunUntil(bool (*isThere)()) {
        for (const double end = Clock::Steady() + 300; !isThere(); Frame::Run(.2f))
            if (Clock::Steady() > end) throw std::runtime_error("The application didn't get there");
    }
    // In long frames: each may be drawn.
    static void RunFor(float seconds) {
        for (float passed = 0; passed < seconds; passed += .2f) Frame::Run(.2f);
    }

    TemporaryFolder folder_;
    Application application_{{.folder = folder_.Get()}};
};

}  // namespace app
