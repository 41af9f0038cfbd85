#pragma once

#include <functional>
#include <string>
#include <vector>

#include "app/shell/Parameters.h"
#include "document/core/RunAsync.h"
#include "engine/base/Event.h"
#include "engine/base/Routine.h"
#include "engine/scene/SceneObject.h"

namespace app {

using namespace document;

class AppScreen;

// What is counted from the application's start to its end.
struct AppSessionInfo {
    int skillsCount = 0;  // points earned
};

// Moves the person between screens. A screen has a path like "/HomeAppScreen/EditorAppScreen?room=3": names of screen
// classes, each with an optional query. The last one is shown; those before it are the way back. Paths that begin with
// "/" start anew, others are appended to the present one. Behind what a link names lies the home screen.
class App {
public:
    static constexpr float AnimationTime = 0.15f;
    static constexpr char HomePage[] = "/HomeAppScreen", NativeRootPath[] = "marbelvine://";
    // What web links into the application begin with.
    static std::string RootPath();
    // The site on which projects are shared; empty where there is none.
    static inline auto& ShareUrl = *new Hook<std::string()>("App::ShareUrl");

    // Saves an open project first. While another navigation runs, nothing happens.
    static void Navigate(std::string path, Parameters customParams = nullptr);
    static void NavigateBack();
    static bool CanNavigateBack();
    // As soon as the application is ready for it.
    static void ForceNavigate(std::string path);
    // Back as soon as it is ready: for screens that find that they can't be shown.
    static void ForceNavigateBack();
    // The home screen; at the first run, the welcome before it.
    static void NavigateHomePage();
    // A tab of the home screen was chosen: what its path held is forgotten.
    static void NavigateReset();
    static void Quit();

    // It comes back by the way back, or is offered for recovery, as it was when it was left: in the meantime nothing
    // else may take its place in that folder.
    static bool Holds(const std::string& projectFolder);

    static AppSessionInfo& Session();
    static const std::string& Path();
    static bool IsNavigating();
    static AppScreen* CurrentScreen();
    static inline auto& ScreenChanged = *new Event<>();

    // ---- Paths ----
    static bool IsRootPath(const std::string& path);
    using Query = std::vector<std::pair<std::string, std::string>>;
    static std::string AddParametersString(const std::string& page, const Query& parameters);
    // Empty for an empty text. Takes out what is meant for the whole application, such as "debug".
    static Parameters ParseParametersString(const std::string& text);
    // A web address in the form that Navigate understands; any other text as it is.
    static std::string FormatProjectUrl(const std::string& projectUrl);

    // ---- Waiting for a quiet moment: a screen is there, nothing moves, no finger touches it for that long ----
    static void CheckIsReadyForNavigate(std::function<void()> callback, float idleTime = 0);
    // And nothing floats above it, not even a hint.
    static bool IsReadyForPopups(float idleTime = 0);
    static void CheckIsReadyForPopups(std::function<void()> callback, float idleTime = 0);

    // The start's last step: a project that wasn't closed properly is offered, and the home page opens.
    static Routine Start();

    // ---- For those who build screens ----
    // Once at start-up, for each class that a path may name. Any web page can offer a link.
    template <class Screen>
    static void RegisterScreen(bool opensByLink = true) {
        Register(
            ClassName<Screen>(), [](SceneObject& host) -> AppScreen* { return host.Add<Screen>(); }, opensByLink);
    }
    static std::vector<std::string> ScreenNames();
    // Saves the open project when it needs it, then goes on. Filled by the editor's session.
    static inline auto& CheckModified =
        *new Hook<void(std::function<void()>)>("App::CheckModified", [](const std::function<void()>& then) { then(); });
    // Filled by the gallery. The list that the details screen shows for these parameters, which then hold it as
    // "command"; else none, perhaps with a text for the person.
    using ListFound = std::function<void(Ref<Object> list, std::string error)>;
    static inline auto& CreateProjectCommand =
        *new Hook<void(const Parameters&, ListFound)>("App::CreateProjectCommand");
    // For the editor's path with an "id": fetches that project of the server, and goes there itself.
    static inline auto& OpenOnlineProject = *new Hook<void(const std::string& id)>("App::OpenOnlineProject");
    static inline auto& QuitWished = *new Event<>();
    // The person has started the program while it ran: it stays, also if it was just about to end.
    static inline auto& StartedAgain = *new Event<>();

    // Back to the state before start-up, for tests.
    static void Reset();

private:
    using Factory = AppScreen* (*)(SceneObject& host);
    static void Register(std::string name, Factory factory, bool opensByLink);
    static void Open(std::string path, const Parameters& customParams, bool isBack);
    static void FindDetails(const std::string& path, const Parameters& parameters, bool isBack);
    static Routine DoNavigate(std::string name, Parameters parameters);
};

}  // namespace app
