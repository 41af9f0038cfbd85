// The calls that change a project's record too.

#include <nlohmann/json.hpp>

#include "app/gallery/data/OnlineProjectData.h"
#include "app/gallery/data/OnlineProjectsStorage.h"
#include "app/server/account/SignInDialogController.h"
#include "app/server/account/UserProfile.h"
#include "app/server/api/ProjectsApi.h"
#include "app/social/api/SocialApi.h"
#include "app/social/api/SocialRequests.h"
#include "app/social/api/TextCensorship.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/AppAnalytics.h"
#include "document/storage/MyProjectsStorage.h"
#include "document/storage/ProjectStorage.h"
#include "engine/base/Log.h"

namespace app {

using namespace document;
using namespace social;

namespace {

using Published = std::function<void(bool success, int status)>;

// No value gives empty text, which stays distinct from "False".
std::string FlagText(std::optional<bool> flag) { return !flag ? "" : *flag ? "True" : "False"; }

// It goes on whether they arrive or not.
void UploadPlans(ProjectData& record, std::function<void()> then) {
    // A plan already held by the record is kept; only a missing one is read from its file.
    if (!record.screenshot2dFeet) record.screenshot2dFeet = record.LoadFile("screenshot2d_feet.jpg");
    if (!record.screenshot2dMeters) record.screenshot2dMeters = record.LoadFile("screenshot2d_meters.jpg");
    if (!record.screenshot2dFeet && !record.screenshot2dMeters) return then();
    // A plan in only one unit is enough, and the other goes as empty text. The same continuation
    // is given for both outcomes, so publishing starts after the upload has reported back.
    StartRoutine(ServerApi::Host(),
                 ProjectsApi::SendPlanScreenshotToServer(record.remoteId, {}, record.screenshot2dMeters.value_or(""),
                                                         record.screenshot2dFeet.value_or(""), then,
                                                         [then](const std::string&) { then(); }));
}

void NotePublished(const Ref<IProjectData>& project, bool isPublished) {
    OnlineProjectsStorage::ClearCache();  // its pages list what was public before
    // The same project can exist as an online entry and as a local record. Both flags have to
    // change, or the two would disagree about whether it is public.
    if (const auto online = project.As<OnlineProjectData>()) online->published = isPublished;
    auto record = project.As<ProjectData>();
    // An online entry leads to its local record through the id. Without one there is nothing to
    // save.
    if (!record) record = MyProjectsStorage::Instance().GetProjectById(project->Id());
    if (!record) return;
    record->published = isPublished;
    ProjectStorage::SaveMetadata(*record);
}

void LogRefusal(const IProjectData& project, int status, std::optional<bool> editable) {
    Log::Error("Unable to publish project. Check event action 'PublishErrorInfo' for details");
    // Gives for example "code:403, id:17, userId:5", and ", editable:True" after it when that
    // choice was made.
    const std::string label = Filled("code:{0}, id:{1}, userId:{2}",
                                     {std::to_string(status), project.RemoteId(), OwnerOf(project)->UserId()});
    AppAnalytics::LogEvent("SocialApi", "PublishErrorInfo",
                           label + (editable ? ", editable:" + FlagText(editable) : ""));
}

void SendPublication(const Ref<IProjectData>& project, bool publish, std::optional<bool> editable, Published callback) {
    Form fields;
    // Without a choice the field isn't sent at all, rather than sent as "False".
    if (editable) fields.Add("editable", FlagText(editable));
    const auto take = [=](bool success, int status) {
        // The records are updated before the callback runs, so the caller already sees the new
        // state. A failure without a positive status has no code to report and isn't logged as a
        // refusal.
        if (success) NotePublished(project, publish);
        else if (status > 0) LogRefusal(*project, status, editable);
        callback(success, status);
    };
    ServerApi::SendAuthorizedRequest(
        Address(publish ? "/projects/{0}/publish/" : "/projects/{0}/unpublish/", {project->RemoteId()}),
        WebRequestMethod::POST, take, fields);
}

void Append(const Ref<IProjectData>& project, const Ref<CommentInfo>& comment) {
    const auto online = project.As<OnlineProjectData>();
    // Only an online project carries a list of comments here; for others this does nothing.
    if (!online) return;
    online->comments.push_back(comment);
    online->UpdateCacheProject(*comment);
}

}  // namespace

void SocialApi::Publish(Project projectData, bool publish, std::optional<bool> editable, Published callback) {
    // Logged before the checks, so refused attempts are counted too.
    AppAnalytics::LogEvent("SocialApi", publish ? "PublishProject" : "UnPublishProject", FlagText(editable));
    const bool isOwn = OwnerOf(*projectData)->IsCurrentSigned();
    if (!isOwn && Settings::IsDebug()) Log::Error("Only own projects can be published/unpublished");
    if (!isOwn || projectData->RemoteId().empty()) return callback(false, 403);

    // Holds its own copies and references, because it may run only after the upload of the plans
    // has ended.
    const auto send = [=] { SendPublication(projectData, publish, editable, callback); };
    // Plans are uploaded only when a local record is being published. Unpublishing, or an online
    // entry, goes straight to the request.
    if (const auto record = projectData.As<ProjectData>(); record && publish) UploadPlans(*record, send);
    else send();
}

void SocialApi::SendComment(Project projectData, Ref<CommentInfo> comment, Done callback) {
    if (projectData->RemoteId().empty()) return callback(false);
    // This comes before the sign-in, so a comment with a bad word doesn't bring up that dialog.
    // The callback gets true although nothing was sent to the server.
    if (TextCensorship::HasBadWord(comment->text)) {
        AppAnalytics::LogEvent(UserProfile::Current().ServerUserId(), "BadComment", comment->text);
        Append(projectData, comment);
        return callback(true);
    }
    Form fields;
    // The text is taken now; a change to the comment while the person signs in doesn't reach the
    // request.
    fields.Add("text", comment->text);
    const auto take = [=](bool success, int status, const std::string& answer) {
        if (success) {
            // The id and the sender are set before Append, which passes the comment on to the
            // cached project.
            comment->id = JsonText(ParseJson(answer), "id");
            comment->SetSender(UserProfile::Current().UserTopInfo());  // who may have signed in only for this
            Append(projectData, comment);
        } else if (status == 404) {
            NotificationBox::Show("#ProjectIsGone", true);
        } else {
            Tell(false);
        }
        callback(success);
    };
    const auto send = [=](bool isSignedIn) {
        // Declining to sign in fails without a message, and the comment isn't added.
        if (!isSignedIn) return callback(false);
        ServerApi::SendAuthorizedRequest(Address("/projects/{0}/comments/", {projectData->RemoteId()}),
                                         WebRequestMethod::POST, take, fields);
    };
    SignInDialogController::CheckAuthorised(send, false, "#NotSignedInComment");
}

}  // namespace app
