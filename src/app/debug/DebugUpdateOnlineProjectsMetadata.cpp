/*
 * Asks the server for the next approved project, opens it in the editor and sends back the
 * metadata of the room then viewed, with two JPEGs of its plan if wanted. Click checks language
 * and screen size, clears popups and onboarding away and starts Run on the server's host; Run
 * awaits one Worker per project. All of them share the one open editor, so the projects must be
 * handled one after the other, and each step waits until the screen shows what the next one reads.
 */
#include "app/debug/DebugUpdateOnlineProjectsMetadata.h"

#include <nlohmann/json.hpp>

#include "app/asset_editor/model/Answer.h"
#include "app/editor/export/RoomMetadata.h"
#include "app/editor/plan2d/ViewSwitchCommands.h"
#include "app/editor/scene/FloorController.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/session/Screenshot.h"
#include "app/gallery/screens/OpenOnlineProject.h"
#include "app/onboarding/flow/OnboardingFlowController.h"
#include "app/server/api/ProjectsApi.h"
#include "app/server/api/ServerApi.h"
#include "app/shell/App.h"
#include "app/state/EditorHelper.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/AppSettingsController.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/core/TextureUtils.h"
#include "engine/base/Frame.h"

namespace app {

namespace {

// Failed requests in a row that end the run.
constexpr int kAttempts = 3;
constexpr double kSecondsToOpen = 10;  // once it is downloaded

// `jpeg` refers to a string of the routine that awaits this one, which has to live until then. It
// stays as it was if no picture comes.
Routine TakeShot(bool inInches, std::string& jpeg) {
    GuiUtils::SetUseInches(inInches);
    // The labels get a frame to change to the new units before the picture is taken.
    co_await NextFrame();
    const Answer<Ref<Texture>> picture;
    Screenshot::TakeShot(picture.Callback(), true);
    co_await picture.Wait();
    if (*picture) jpeg = TextureUtils::SaveAsJpeg(TextureUtils::CropWhiteMargins(*picture, 200, false));
}

// Gives the parts of the floor a plain unlit material, so that no finish or light shows in the
// picture. A level without a controller or a floor is left as it is.
Routine ShowBarePlan() {
    ShowPlan();
    co_await EndOfFrame();
    if (const auto* level = AbstractController::For<LevelController>(EditorHelper::ViewedLevel().Get());
        level && level->Floor())
        for (const auto& part : level->Floor()->Owner().Children())
            if (auto* ground = part->Get<MeshRenderer>()) ground->SetSharedMaterial(Make<Material>("Unlit/Color"));
    co_await Seconds(.3f);
    EditorHelper::UpdateRoomSizeMarkers();
    co_await EndOfFrame();
}

// Takes the id by value: a routine goes on after the call, when a reference could point to
// nothing.
Routine Worker(std::string projectId, bool withPlans) {
    bool hasScreenChanged = false;
    // Subscribed before the opening starts, or a change during it would be missed. IsLoaded alone
    // isn't enough below: it can still be true for the project before.
    const Subscription changes = App::ScreenChanged.Subscribe([&] { hasScreenChanged = true; });
    for (const auto opening = OpenOnlineProject::PerformOpen(projectId, ""); opening.IsRunning();) co_await NextFrame();
    // One that can't be opened must not get the metadata of the one before.
    for (const double end = Frame::Now() + kSecondsToOpen; !hasScreenChanged || !EditorHelper::IsLoaded();
         co_await NextFrame())
        if (Frame::Now() > end && !App::IsNavigating()) co_return Log::Error("Unable to open project " + projectId);
    co_await Seconds(.3f);

    std::string metric, imperial;
    if (withPlans) {
        co_await ShowBarePlan();
        co_await TakeShot(false, metric);
        co_await TakeShot(true, imperial);
    }
    // The project may have been closed while the pictures were taken. Without plans both strings
    // go out empty.
    if (!EditorHelper::IsLoaded()) co_return;
    Log::Info("Sending project to server: " + projectId);
    co_await ProjectsApi::SendPlanScreenshotToServer(
        projectId, RoomMetadata::OfViewedRoom().GetServerParams(), metric, imperial, [] { Log::Info("Success"); },
        [](const std::string& error) { NotificationBox::Show(Caption::Key(error), true); });
}

}  // namespace

void DebugUpdateOnlineProjectsMetadata::Click() {
    if (I18n::LanguageCode() != "en")
        return NotificationBox::Show("Please restart with English language to make screenshots", true);
    // Both sides must be large enough: 2048x1536 passes, the same screen held upright (1536x2048)
    // doesn't.
    if (Device::Width() < 2048 || Device::Height() < 1536)
        return NotificationBox::Show("Please switch to iPad3 (2048x1536) to make screenshots", true);
    AppSettingsController::ApplyStartupAppSettings("?appsettings&simpleUIOnFirstRun=false");
    OnboardingFlowController::Stop();
    Dialog::HideAllPopups();
    StartRoutine(ServerApi::Host(), Run(withPlans_));
}

Routine DebugUpdateOnlineProjectsMetadata::Run(bool withPlans) {
    // `count` goes on through the whole run, `failures` starts again after each request that
    // succeeds. With three attempts the first two failures each wait a second and ask again; the
    // third ends the run without the closing message.
    for (int count = 0, failures = 0;;) {
        const auto request = ProjectsApi::GetAsOwner(ServerApi::GetNextApprovedProjectUrl());
        co_await request->Send();
        if (ErrorHelper::ProcessWebError(*request, "Download projects error.")) {
            if (++failures == kAttempts) co_return;
            co_await Seconds(1);
            continue;
        }
        failures = 0;
        // An empty answer means that no project is left. This way out, like a missing id, still
        // leads to the closing message.
        if (request->Answer().empty()) break;
        const std::string id = JsonText(ParseJson(request->Answer()), "_id");
        if (id.empty()) {
            Log::Error("Unable to get projects from server: there is no id\nServer response: " + request->Answer() +
                       "\nServer error: " + request->Error());
            break;
        }
        Log::Info(Concat("Process project #", ++count, ": ", id));
        // A project that can't be opened just ends its Worker, and the loop asks for the next one.
        co_await Worker(id, withPlans);
    }
    MessageBox::Show("Generate 2D floorplans", "#RenderingCompleteMessageBox_Title");
}

}  // namespace app
