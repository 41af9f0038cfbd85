/*
 * Takes screenshots, uploads projects for links and orders photos, and brings the backend's reply
 * back to one callback. RunRenderSnapshot writes the scene and, after a question to the person
 * where one is due, StartRender runs OrderRender behind a wait notice. Links and photos then share
 * AddRenderToQueue, which sends through the Upload hook and waits for the answer. Only a photo is
 * afterwards saved as a pending record. The shared token from Orders tells whether an order is
 * still under way.
 */
#include "app/editor/export/ExportFactory.h"

#include "app/editor/export/Export3dsScene.h"
#include "app/editor/export/ExportPictureUtils.h"
#include "app/editor/export/RoomMetadata.h"
#include "app/editor/export/ScreenshotController.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/session/Screenshot.h"
#include "app/server/account/UserProfile.h"
#include "app/server/api/ProjectsApi.h"
#include "app/server/api/ServerApi.h"
#include "app/shell/LateAnswer.h"
#include "app/shell/Main.h"
#include "app/state/EditorHelper.h"
#include "app/ui/popups/InputBox.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/core/Device.h"
#include "document/core/Settings.h"
#include "document/storage/MyProjectsStorage.h"
#include "engine/base/Regex.h"

namespace app {

namespace {

using Queued = std::function<void(Ref<ProjectData>)>;

// Ends with the answer; none after a failure.
Routine AddRenderToQueue(ExportParameters parameters, Ref<ProjectData> record, Queued callback) {
    // Shared between the routine, which looks at it once a frame, and the answer, which may come
    // at a later time. It starts as false, as make_shared value-initialises it.
    const auto isAnswered = std::make_shared<bool>();
    ExportFactory::Upload(parameters, record, [=](Ref<ProjectData> uploaded, std::string error) {
        // Sets the flag and drops a second answer in one go, so `callback` runs only once even if
        // both success and failure are reported.
        if (std::exchange(*isAnswered, true)) return;
        // A record without a remote id counts as a failure, because links and pending photos are
        // found by that id. If no error text came with it, the general rendering error is shown.
        if (uploaded && !uploaded->remoteId.empty()) {
            callback(uploaded);
            return ExportFactory::Sent.Raise(uploaded->roomType);
        }
        if (error.empty()) error = "#RenderingError";
        Log::Warning(I18n::Translate(error));
        callback(nullptr);
        NotificationBox::Show(Caption::Key(error), true);
    });
    while (!*isAnswered) co_await NextFrame();
}

ProjectData::Bytes BytesOf(const Ref<Texture>& plan) {
    // Empty bytes tell OrderRender that there is no plan to store, so the record keeps what it
    // has.
    if (!plan) return {};
    return ExportPictureUtils::GetTextureBytes(plan, false, false);
}

bool SavePendingRealisticPhoto(const Ref<ProjectData>& record, bool isPanorama) {
    record->directoryPath = "";
    if (!MyProjectsStorage::Instance().SaveProjectData(record, false, true)) return false;
    // Reached only after the record was saved, so a failed save doesn't raise the count of photos
    // or panoramas.
    const auto& count = isPanorama ? Settings::RenderedPanoramaProjectCount : Settings::RenderedProjectCount;
    count.Set(count() + 1);
    if (Settings::IsDebug()) Log::Debug(ServerApi::GetSimpleShareUrl(record->remoteId) + "/export");
    return true;
}

const char* StartedText(const ExportParameters& parameters) {
    // Comes before the quality, which plays no part in the text for a 3ds Max project.
    if (parameters.isSend3DsMaxProject) return "#Send3DsMaxProjectStarted";
    switch (parameters.renderQualityType) {
        case RenderQualityType::UltraHD: return "#RenderingStartedUltraHd";
        case RenderQualityType::FullHD: return "#RenderingStartedFullHd";
        default: return "#RenderingStartedHd";
    }
}

Routine OrderRender(ExportParameters parameters, std::function<void(bool)> callback) {
    // The plan that belongs to the photo: when the answer comes, another storey may be viewed.
    ProjectData::Bytes feet, meters;
    if (parameters.exportType == ExportType::Render && !parameters.isSend3DsMaxProject)
        feet = BytesOf(ScreenshotController::GetArchitecturalScreenshotFeets()),
        meters = BytesOf(ScreenshotController::GetArchitecturalScreenshotMeters());
    const auto list = [=](Ref<ProjectData> record) {
        // No notice here: AddRenderToQueue shows the error itself after it has passed on the null
        // record.
        if (!record) return callback(false);
        if (feet) record->screenshot2dFeet = feet;
        if (meters) record->screenshot2dMeters = meters;
        // The server has the order by now, but if the record can't be saved here, the caller still
        // gets false and the person sees an error.
        const bool isListed = SavePendingRealisticPhoto(record, parameters.isPanoramaRender);
        callback(isListed);
        NotificationBox::Show(isListed ? StartedText(parameters) : "#RenderingError", !isListed);
    };
    // Without a record, Upload sends the open project.
    co_await AddRenderToQueue(parameters, nullptr, list);
}

void StartRender(const ExportParameters& parameters, std::function<void(bool)> callback) {
    static int count = 0;  // each is work of its own kind, so that none is dropped
    // Does nothing when called. It exists for the share of the Orders token it captures: as long
    // as a copy of this function is kept, IsOrdering stays true.
    const auto complete = [order = ExportFactory::Orders()] {};
    PleaseWaitPopup::Show(Concat("Upload", ++count), OrderRender(parameters, std::move(callback)), complete, true);
}

void AskEmail(std::function<void()> successAction, std::function<void()> cancelAction) {
    InputBoxParameters question;
    question.title = I18n::Concat({"Email", ":"});
    const std::string own = UserProfile::Current().email, other = UserProfile::ExportCustomEmail();
    // An address entered earlier is offered before the one of the account.
    question.inputValue = other.empty() ? own : other;
    question.validate = [](const std::string& text) { return ExportFactory::IsEmailValid(Trimmed(text)); };
    question.validationErrorMessage = "Email address is invalid";
    question.cancelButton = DialogButton("Cancel", cancelAction);
    question.buttons = {DialogButton("Send", [=](const std::string& text) {
        // The account's own address is stored as empty, which the lines above read as "use the
        // account's". If the account gets another address, that one is offered next time.
        UserProfile::ExportCustomEmail.Set(Trimmed(text) == own ? "" : Trimmed(text));
        successAction();
    })};
    question.activeButton = 1;
    InputBox::Show(std::move(question));
}

// Of the single room that the camera stands in; else empty.
std::string ViewedRoomType() {
    const AbstractRoomController* room = BaseEditorView::ViewRoom();
    // Without wall sides there is no height to compare with, so such a room is treated like no
    // room.
    if (!room || room->IsLevel() || room->WallSides().empty()) return "";
    // With the level at 3 and a wall side 2.7 high the top is 5.7: a camera at 6 looks from above
    // and gets no type, one at 4.5 is inside.
    const float top = room->ParentLevel()->GetAltitude() + room->WallSides()[0]->Height();
    return Main::MainCamera().Owner().Position().y > top ? "" : room->Info().type;
}

}  // namespace

void ExportFactory::SendToServer(ExportParameters parameters, Ref<ProjectData> record, Uploaded done) {
    // A given record is sent without a session. Room type and metadata describe the current view,
    // so they are filled in only when the open project is sent.
    const Ref<IProjectSession> session = record ? nullptr : ProjectController::Instance();
    if (session)
        parameters.roomType = ViewedRoomType(),
        parameters.roomMetadata = RoomMetadata::OfViewedRoom().GetServerParams();
    StartRoutine(ServerApi::Host(),
                 ProjectsApi::AddRenderToQueueEnumerator(
                     session, std::move(parameters), [done](Ref<ProjectData> sent) { done(sent, ""); },
                     [done](const std::string& error) { done(nullptr, error); }, record));
}

void ExportFactory::RunScreenshot(bool isPng, std::function<void(const std::string&)> complete) {
    // Ended in `encode`, which runs when the picture has been taken; the notice is closed before
    // the bytes are handed on.
    PleaseWaitPopup::Begin(true);
    const auto encode = [=](Ref<Texture> picture) {
        const std::string bytes = ExportPictureUtils::GetTextureBytes(picture, false, isPng);
        PleaseWaitPopup::End();
        if (complete) complete(bytes);  // first: it may change the view, which closes notices
        if (bytes.empty()) NotificationBox::Show("#RenderingError", true);
    };
    Screenshot::TakeShot(encode, false);
}

void ExportFactory::RunExportScreenshot(bool isPng, Linked complete) {
    const auto upload = [complete](const std::string& bytes) {
        // Empty bytes mean that the shot failed and RunScreenshot reports it, so the link is
        // answered as empty without an upload.
        bytes.empty() ? complete("") : RunExportScreenshot(bytes, complete, nullptr);
    };
    RunScreenshot(isPng, upload);
}

void ExportFactory::RunExportScreenshot(std::string screenshotBytes, Linked complete, Ref<ProjectData> data) {
    // Await is called while the lambda is being made, before the upload starts. If Take refuses
    // when the answer arrives, `complete` is not called.
    const auto take = [complete, answer = LateAnswer::Await()](const Ref<ProjectData>& record) {
        if (answer->Take()) complete(record ? record->remoteId : "");
    };
    StartRoutine(RoutineHost(),
                 AddRenderToQueue(
                     {.exportType = ExportType::Link, .isPublic = true, .screenshotBytes = std::move(screenshotBytes)},
                     data, take));
}

void ExportFactory::RunRenderSnapshot(ExportParameters parameters, std::function<void(bool)> callback) {
    // Replaced by an empty function, so that the paths below can call it without a test.
    if (!callback) callback = [](bool) {};
    const ProjectController* session = ProjectController::Instance();
    if (!session) return ErrorHelper::LogError("projectController is null in RenderSnapshot"), callback(false);
    if (parameters.exportType == ExportType::Render) try {
            // Only a plain photo leaves out what the camera can't see. A panorama looks in all
            // directions and a 3ds Max project is a whole scene, so both get everything.
            const bool isPhoto = !parameters.isSend3DsMaxProject && !parameters.isPanoramaRender;
            // value() throws on an empty result, so a project without a building ends in the same
            // handler as a failed walk.
            parameters.sceneXml = Export3dsScene::ExportAsXml(session, {parameters.brightness, false, isPhoto}).value();
        } catch (const std::exception& error) {
            Log::Exception(error, "Writing the render scene");
            callback(false);
            return NotificationBox::Show("#RenderingError", true);
        }
    // Returns before the size is set and before a notification is offered. Cancelling the email
    // question reports false.
    if (parameters.isSend3DsMaxProject)
        return AskEmail([=] { StartRender(parameters, callback); }, [=] { callback(false); });
    parameters.isPublic = true;
    std::tie(parameters.width, parameters.height) =
        GetRenderSize(parameters.renderQualityType, parameters.isPanoramaRender);
    // Nothing is sent until the hook calls the function it is given.
    OfferNotification([=] { StartRender(parameters, callback); });
}

const std::shared_ptr<const bool>& ExportFactory::Orders() {
    // Made on the first call and not destroyed at exit, so routines that end late can still give
    // back their share.
    static auto* orders = new std::shared_ptr<const bool>(std::make_shared<const bool>());
    return *orders;
}

// The static pointer itself is one share, so the count is 1 when idle and at least 2 during an
// order. Only a copy counts; holding the reference doesn't.
bool ExportFactory::IsOrdering() { return Orders().use_count() > 1; }

std::pair<int, int> ExportFactory::GetRenderSize(RenderQualityType quality, bool isPanorama) {
    // The longer side before doubling: 1920 for Full HD and Ultra HD, while HD takes 1136 on a
    // wide screen and 1024 on others.
    const float base = quality != RenderQualityType::HD ? 1920 : Device::IsWideAspectRatio() ? 1136 : 1024;
    // Snaps to a usual height when the division just misses it: 1920 / 1.78 is about 1078.7, less
    // than 3 from 1080, and becomes 1080. Ultra HD then doubles that to 3840 by 2160.
    float side = base / Device::AspectRatio();
    for (const float usual : {1080.f, 1200.f, 1536.f})
        if (std::abs(side - usual) < 3) side = usual;
    const float times = quality == RenderQualityType::UltraHD ? 2 : 1;
    const int longer = Round(base * times), shorter = Round(side * times);
    // Ignores the screen's shape and orientation: 1920 gives 1920 by 960.
    if (isPanorama) return {longer, longer / 2};
    return Device::IsPortrait() ? std::pair(shorter, longer) : std::pair(longer, shorter);
}

bool ExportFactory::IsEmailValid(const std::string& emailAddress) {
    const std::string atom = "[a-zA-Z0-9!#$%&'*+/=?^_`{|}~-]+", label = "[a-zA-Z0-9](?:[a-zA-Z0-9-]*[a-zA-Z0-9])?";
    return Regex(Concat("\\A", atom, "(?:\\.", atom, ")*@(?:", label, "\\.)+", label, "\\z")).Matches(emailAddress);
}

}  // namespace app
