#pragma once

#include <string>

#include "app/ui/toolbars/Toolbar.h"
#include "engine/scene/Camera.h"

namespace document {
struct AppSettingsInfo;
}

namespace app {

using namespace engine;

// What kind of start this one is.
struct AppLoadedEventArgs {
    bool isNewVersion;    // of the application; also at the very first start
    bool isFirstRun;      // the welcome is part of this start
    bool versionUpdated;  // another version ran here before
};

// The application itself: starts everything in order, runs what belongs to each frame, and reacts when the window is
// hidden, shown or closed. The screens are components of the same object.
class Main : public Component {
public:
    // Builds the scene that screens live in. A window isn't needed.
    static Main& Create();
    static Main* Instance();

    // The editor's camera; off until a project is open. The other one is on from the start.
    static Camera& MainCamera();
    static Camera& StartupCamera();
    static Camera& ActiveCamera();
    static Toolbar& TopToolbar();
    static Toolbar& BottomToolbar();

    // Whether the run before this one ended without saying so.
    static bool WasCrashed();
    // Seconds since a finger or a button was last down, a key was pressed or the wheel turned; 0 while one is.
    static float IdleTime();
    // Frames in the last whole second; 0 before the first one is over.
    static int Fps();

    // The feature switches of this run are there: the edition adapts them, then AppLoaded is raised. Once.
    static void AppSettingsIsLoaded(document::AppSettingsInfo& settings);
    static inline auto& AppLoaded = *new Event<const AppLoadedEventArgs&>();

    // ---- What the platform reports ----
    static bool IsPaused();
    void Pause();
    void Resume();
    void Quit();
    static inline auto& AppLoadedOrResumed = *new Event<>();
    // An open project with changes is kept in its autosave; false when there is none. Filled by the editor's session.
    static inline auto& SaveWhenPaused = *new Hook<bool()>("Main::SaveWhenPaused");

    // True for what concerns the whole application and not a screen.
    static bool DebugStartupProcessParams(const std::string& name, const std::string& value);
    // A link has turned debug mode on or off.
    static inline auto& DebugModeChanged = *new Event<>();

    void Created() override;
    void Started() override;
    void Step() override;
    void LateStep() override;
    void Destroyed() override;

private:
    void ShowStartupLoadingScreen();
    void Stop();

    WeakRef<Camera> mainCamera_, startupCamera_;
    WeakRef<Toolbar> topToolbar_, bottomToolbar_;
    bool wasCrashed_ = false, isPaused_ = false;
    double touchedAt_ = -1, secondBeganAt_ = 0;
    int frames_ = 0, fps_ = 0;
};

}  // namespace app
