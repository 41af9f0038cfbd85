/*
 * Starts the application, keeps its cameras and toolbars, and carries it through pause, resume and
 * quit. Created reads how the last run ended, then loads the settings and builds the scene;
 * Started shows the loading picture and begins App::Start. Each frame, Step may run the timers,
 * and LateStep notes input and counts frames. Pause and Quit share Stop, which marks an orderly
 * end; Resume takes that mark back. The static getters go through one weak instance, so those that
 * return references need Created to have run.
 */
#include "app/shell/Main.h"

#include "app/server/downloads/DownloadManager.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/FPSCounterScript.h"
#include "app/shell/FirstSteps.h"
#include "app/shell/TimersController.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/BigLoadingImage.h"
#include "document/core/AppAnalytics.h"
#include "document/core/AppSettingsController.h"
#include "document/core/AppTimer.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/core/RunAsync.h"
#include "document/core/Settings.h"
#include "document/storage/AutosaveStorage.h"
#include "engine/base/Clock.h"
#include "engine/base/Frame.h"
#include "engine/base/Text.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/EventSystem.h"
#include "engine/input/Input.h"
#include "engine/resources/Pictures.h"
#include "engine/resources/Resources.h"

namespace app {

namespace {

// True from Created or Resume until Stop. Found true at a start, it means that the run before
// never reached Stop.
constexpr Setting<bool> kIsRunning{"IsRunning"};

WeakRef<Main>& TheOne() {
    static auto* instance = new WeakRef<Main>();
    return *instance;
}

Camera* MakeCamera(const std::string& tag) {
    auto object = SceneObject::Create(tag);
    object->SetTag(tag);
    auto* camera = object->Add<Camera>();
    camera->background = Color::Bytes(246, 247, 249);
    camera->clear = Camera::Clear::Color;
    return camera;
}

}  // namespace

Main& Main::Create() { return *SceneObject::Create("Main")->Add<Main>(); }

Main* Main::Instance() { return TheOne().Get(); }
Camera& Main::MainCamera() { return *Instance()->mainCamera_; }
Camera& Main::StartupCamera() { return *Instance()->startupCamera_; }
Camera& Main::ActiveCamera() { return MainCamera().IsActive() ? MainCamera() : StartupCamera(); }
Toolbar& Main::TopToolbar() { return *Instance()->topToolbar_; }
Toolbar& Main::BottomToolbar() { return *Instance()->bottomToolbar_; }
bool Main::WasCrashed() { return Instance() && Instance()->wasCrashed_; }

int Main::Fps() { return Instance() ? Instance()->fps_ : 0; }

float Main::IdleTime() {
    const Main* main = Instance();
    // touchedAt_ begins at -1, so before the first input this is the frame clock's time plus one
    // second.
    return main ? float(Frame::Now() - main->touchedAt_) : 0;
}

void Main::Created() {
    TheOne() = this;
    // Read before it is set again two lines below; the other way round, each start would look like
    // one after a crash.
    wasCrashed_ = kIsRunning();
    if (wasCrashed_) AppAnalytics::LogEvent("Default", "Recovered after crash");
    kIsRunning.Set(true);

    if (!Resources::Has("Version")) ErrorHelper::LogError("ReadAssetError on start");
    I18n::TranslateUI();
    GuiUtils::Start();
    AppSettingsController::Load();
    AutosaveStorage::SetAside();

    topToolbar_ = &Toolbar::Create(Canvas::ToolbarLayer().Owner());
    bottomToolbar_ = &Toolbar::Create(Canvas::ToolbarLayer().Owner(), "BottomToolbar");
    bottomToolbar_->PutAtBottom();
    mainCamera_ = MakeCamera("MainCamera");
    // While this one is off, ActiveCamera gives the startup camera.
    mainCamera_->Owner().SetActive(false);
    startupCamera_ = MakeCamera("StartupCamera");

    Owner().Add<FPSCounterScript>();
    Owner().Add<DownloadManager>();

    AppTimer::ResumeTimer();
    // Also called once by hand below, because the threshold is needed before the resolution first
    // changes.
    const auto followScreen = [](Vec2) { EventSystem::SetDragThreshold(std::floor(Device::TapPositionTolerance())); };
    Device::ScreenResolutionChanged.Subscribe(*this, followScreen);
    followScreen({});
}

void Main::Started() {
    secondBeganAt_ = Frame::Now();
    ShowStartupLoadingScreen();
    StartRoutine(RoutineHost(), App::Start());
}

// Shown at once, without the waits between its steps.
void Main::ShowStartupLoadingScreen() {
    if (const auto picture = Pictures::Packaged("Gui/Startup/icon_marbelvine_retina"))
        BigLoadingImage::Show(picture, true, 4).RunToEnd();
}

void Main::Step() {
    Device::Update();
    // Chance picks the frames, so the gaps between them vary. Work that hangs on this has to
    // measure its own time.
    if (Random::Next(10) != 5) return;
    TimersController::ProcessTimers();
    FirstSteps::Stepped.Raise();
}

void Main::LateStep() {
    if (!Input::Touches().empty() || Input::IsHeld(MouseButton::Left) || !Input::KeysWentDown().empty() ||
        Input::Wheel() != Vec2())
        touchedAt_ = Frame::Now();
    frames_++;
    // The count isn't divided by the time it took: 29 frames within the second and one more at 1.5
    // s give 30. The frame that ends the second belongs to it, and the next count begins at 0.
    if (Frame::Now() - secondBeganAt_ > 1) fps_ = std::exchange(frames_, 0), secondBeganAt_ = Frame::Now();
}

void Main::AppSettingsIsLoaded(AppSettingsInfo& settings) {
    // The switches are changed in place and before AppLoaded is raised, so its subscribers come
    // after the edition's choices.
    if (Settings::App() == Settings::AppType::Kitchen) {
        settings.furnitureCatalogGridLayout = settings.furnitureCatalogPhotoIcons = false;
        settings.enableCategoryRecommendations = false;
        settings.inStockLabel = true;
    }
    // Read before it is overwritten, as the event needs the old value. Empty at the very first
    // start, it gives isNewVersion but not versionUpdated; a different, non-empty version gives
    // both.
    const std::string before = Settings::SavedAppVersion();
    const bool isNew = before != Settings::AppVersion;
    if (isNew) Settings::SavedAppVersion.Set(Settings::AppVersion);
    AppLoaded.Raise({.isNewVersion = isNew,
                     .isFirstRun = FirstSteps::isUserFirstRun || !Settings::OnboardingIsShowed(),
                     .versionUpdated = isNew && !before.empty()});
}

bool Main::IsPaused() { return Instance() && Instance()->isPaused_; }

void Main::Pause() {
    isPaused_ = true;
    Stop();
}

void Main::Resume() {
    // Without a Pause before it, nothing happens, so AppLoadedOrResumed isn't raised for a window
    // that was never paused.
    if (!std::exchange(isPaused_, false)) return;
    kIsRunning.Set(true);
    AppTimer::ResumeTimer();
    AppLoadedOrResumed.Raise();
}

void Main::Quit() { Stop(); }

void Main::Stop() {
    // The hook has to run first: its result says whether an autosave was just written, which must
    // then stay. Otherwise the storage is cleaned.
    if (!SaveWhenPaused()) AutosaveStorage::Clean();
    // From here on, a process that ends while paused doesn't count as crashed.
    kIsRunning.Set(false);
    Settings::SetDateTime(Settings::LastAppQuitTime.Key(), Clock::LocalNow());
    AppTimer::PauseTimer();
}

void Main::Destroyed() {
    // Cameras and toolbars live on objects that aren't children of this one, so they are destroyed
    // by hand. The weak references skip those that are gone already.
    for (const auto& camera : {mainCamera_, startupCamera_})
        if (camera) camera->Owner().Destroy();
    for (const auto& toolbar : {topToolbar_, bottomToolbar_})
        if (toolbar) toolbar->Owner().Destroy();
}

bool Main::DebugStartupProcessParams(const std::string& name, const std::string& value) {
    if (name != "debug") return false;
    // Values other than "1" or "true", in whatever case, turn debug mode off. The event below is
    // raised even when the mode stays as it was.
    Settings::SetIsDebug(value == "1" || EqualIgnoringCase(value, "true"));
    AppAnalytics::LogEvent("Default", "AppDebugLinkUsed");
    DebugModeChanged.Raise();
    return true;
}

}  // namespace app
