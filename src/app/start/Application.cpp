#include "app/start/Application.h"

#include <chrono>
#include <optional>
#include <thread>

#include "app/editor/export/ExportFactory.h"
#include "app/editor/session/ProjectController.h"
#include "app/server/account/BrowserWait.h"
#include "app/server/api/ServerApi.h"
#include "app/server/sync/ProjectsSyncApi.h"
#include "app/shell/App.h"
#include "app/shell/Main.h"
#include "app/start/Connect.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "app/ui/popups/PopupsManager.h"
#include "document/Document.h"
#include "document/core/Device.h"
#include "document/core/RunAsync.h"
#include "document/core/Settings.h"
#include "document/storage/MyProjectsStorage.h"
#include "engine/base/Clock.h"
#include "engine/base/Frame.h"
#include "engine/base/PerRun.h"
#include "engine/base/UnfinishedWrites.h"
#include "engine/input/Input.h"
#include "engine/input/WindowInput.h"

namespace app {

namespace {

bool IsSending() { return ProjectsSyncApi::IsSending() || ExportFactory::IsOrdering(); }

Routine Sending() {
    while (IsSending()) co_await EndOfFrame();
}

}  // namespace

Application::Application(Surroundings surroundings)
    : hasOwnFolder_(!surroundings.folder.empty()),
      hasOwnNative_(surroundings.native),
      hasOwnClock_(surroundings.utcNow) {
    if (hasOwnFolder_) SetFolders(surroundings.folder / "data", surroundings.folder / "cache");
    if (hasOwnNative_) Native::Use(std::move(surroundings.native));
    if (hasOwnClock_) Clock::SetUtcNow(std::move(surroundings.utcNow));
    if (surroundings.seed) Random::SetSeed(*surroundings.seed);

    ConnectDocument();
    ConnectShell();
    ConnectServer(surroundings.server);
    ConnectEditor();
    ConnectFurnitureEdit();
    ConnectStyles();
    ConnectPlan();
    ConnectCatalog();
    ConnectRetail();
    ConnectRender();
    ConnectSync();
    ConnectHome();
    ConnectSocial();
    ConnectCards();
    ConnectGallery();
    ConnectAssets();
    ConnectDebug();

    DeleteUnfinishedWrites(DataFolder());
    MyProjectsStorage::Instance().Reload();
    Main::Create();
    ConnectOnboarding(surroundings.firstSteps);
    if (!surroundings.link.empty()) Native::LinkActivated.Raise(surroundings.link);
}

Application::~Application() {
    ProjectController::CloseProject();
    PopupsManager::DestroyAll();
    if (Main::Instance()) Main::Instance()->Owner().Destroy();
    BrowserWait::End();
    App::Reset();
    ServerApi::Reset();
    RoutineHost().Destroy();
    Frame::Run();
    EndRun();
    if (hasOwnFolder_) {  // the next one may be another device
        SetFolders({}, {});
        Settings::Reload();
    }
    if (hasOwnNative_) Native::Use(nullptr);
    if (hasOwnClock_) Clock::SetUtcNow({});
}

void Application::Run(Window& window) {
    Main& main = *Main::Instance();
    Input::SetMouseIsFinger(Device::IsMobile());
    // What was saved on the way out still goes up, as the person may go on with it on another device, and so does an
    // order for a photo. Who wishes to quit once more doesn't want to wait.
    constexpr double kLongestWait = 10;  // seconds
    std::optional<double> end;
    const auto quitting = App::QuitWished.Subscribe([&] {
        if (!end && IsSending()) PleaseWaitPopup::Show("quitting", Sending(), nullptr, true);
        end = end ? 0 : Clock::Steady() + kLongestWait;
    });
    const auto isClosing = std::make_shared<bool>(false);  // also while the project is being saved for that
    bool isStartedAgain = false;  // in this frame: if it was a long one, the wish to close is older
    const auto staying = App::StartedAgain.Subscribe([&] {
        end.reset();
        isStartedAgain = true;
        if (!MessageBox::IsDialogShown()) *isClosing = false;  // or the question how to close is still to be answered
    });
    WindowInput input(window);
    std::vector<WindowInput::Change> changes;
    const auto noting = input.Changed.Subscribe([&](WindowInput::Change change) { changes.push_back(change); });

    double before = Clock::Steady();
    while (!end || (IsSending() && Clock::Steady() < *end)) {
        const double now = Clock::Steady();
        Frame::Run(float(now - before));
        before = now;
        // After the frame in which a drag has ended, so that no half of it is stored.
        for (const auto change : std::exchange(changes, {})) {
            if (change == WindowInput::Change::CloseWished && !isStartedAgain) {
                *isClosing = true;
                App::CheckModified([isClosing] {
                    if (*isClosing) App::Quit();
                });
            }
            if (change == WindowInput::Change::Hidden) main.Pause();
            if (change == WindowInput::Change::Shown) main.Resume();
        }
        isStartedAgain = false;
        const double rest = 1.0 / Device::TargetFrameRate() - (Clock::Steady() - now);
        if (rest > 0) std::this_thread::sleep_for(std::chrono::duration<double>(rest));
    }
    main.Quit();
}

}  // namespace app
