/*
 * Takes the program from its arguments to its exit code: one instance, one window, the graphics,
 * then the application until it ends. Each step relies on those before it and leaves early if it
 * fails. A run can also be asked for a picture; it then succeeds only if that was taken. Wrong
 * arguments end with 2, other failures with 1.
 */
#include <cstdio>
#include <cstdlib>

#include "app/shell/App.h"
#include "app/start/Application.h"
#include "app/start/FirstPicture.h"
#include "document/catalog/AssetSettings.h"
#include "document/core/Device.h"
#include "document/core/RunAsync.h"
#include "document/core/Settings.h"
#include "document/core/StartValues.h"
#include "engine/native/LinkScheme.h"
#include "engine/native/SingleInstance.h"
#include "engine/render/Graphics.h"
#include "engine/resources/Preferences.h"
#include "engine/resources/Resources.h"

using namespace app;
using namespace document;

// Signing in returns from the browser by such a link. A backend that was started for this run ends with it: then a link
// has to go through what starts both.
static void RegisterLinks(const StartValues& start) {
    std::error_code error;
    // The link names the running program itself, wherever it is installed.
    LinkScheme links{"marbelvine", Settings::AppName(), {std::filesystem::read_symlink("/proc/self/exe", error)}};
    if (const char* starter = std::getenv("MARBELVINE_STARTER")) links.command = {starter};
    else if (start.server) links.command.push_back("--server=" + *start.server);
    // Without the program's own path nothing is registered.
    if (!error) links.Register(DataFolder().parent_path() / "applications");
}

int main(int count, char** arguments) {
    const StartValues start = StartValues::Apply({arguments + 1, arguments + count});
    if (start.wantsHelp) {
        std::fputs(Resources::Read("App/help").value_or("").c_str(), stdout);
        return 0;
    }
    if (!start.error.empty()) {
        std::fprintf(stderr, "%s (--help lists what is)\n", start.error.c_str());
        return 2;
    }
    SingleInstance instance(DataFolder(), start.link);
    if (!instance.IsFirst()) {
        std::fprintf(stderr, "%s is running already.\n", Settings::AppName().c_str());
        // Starting twice is no failure for a user, but whoever asked for a picture gets none from
        // this run.
        return start.picture.empty() ? 0 : 1;
    }
    Secrets::UseKeyring(true);
    if (start.isAuthoring) AssetSettings::SetAuthoringFolder(Resources::HandWrittenFolder());
    if (start.picture.empty()) RegisterLinks(start);

    const bool isPhone = Device::IsMobile() && Device::IsPhone();
    const auto window =
        isPhone ? Window::Open(Settings::AppName(), 412, 892) : Window::Open(Settings::AppName(), 1280, 800);
    if (!window) return 1;
    // The window may come to another screen, or fill this one.
    const auto tellFacts = [&, system = SystemFacts::Read()](Vec2) {
        // Two pixels a point make 192 dpi. The system's facts are read once, when the lambda is
        // made.
        Device::SetFacts(
            {.dpi = 96 * window->PixelsPerPoint(), .fullScreenWidth = window->FullScreenWidth(), .system = system});
    };
    // The subscription only reports later changes, so the first facts are told by hand.
    tellFacts({});
    const auto resizing = Device::ScreenResolutionChanged.Subscribe(tellFacts);
    const auto startingAgain = instance.StartedAgain.Subscribe([&](const std::string& link) {
        window->BringToFront();
        App::StartedAgain.Raise();
        if (!link.empty()) Native::LinkActivated.Raise(link);
    });
    if (!Graphics::Start(*window)) return 1;
    // An ordinary run counts as done from the start. The flag lies outside the block below because
    // the routine keeps a pointer to it.
    bool isDone = start.picture.empty();
    {
        // The block makes sure that the application is gone before Graphics::Stop().
        Application application({.native = MakeDesktopNative(),
                                 .link = start.link,
                                 .server = ServerAddresses::OfBuild(start.server),
                                 .firstSteps = !start.skipsFirstSteps && start.picture.empty()});
        // An author works in the developer's view of the catalog; nobody else is left in it.
        if (Settings::DebugFurnitureMode() != start.isAuthoring) Settings::DebugFurnitureMode.Set(start.isAuthoring);
        if (!start.picture.empty()) StartRoutine(RoutineHost(), TakeFirstPicture(start.picture, &isDone));
        application.Run(*window);
        // From here on another start shouldn't reach an application that is about to go.
        instance.StopListening();
    }
    Graphics::Stop();
    return isDone ? 0 : 1;
}
