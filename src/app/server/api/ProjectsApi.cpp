/*
 * Carries projects to the backend as forms and brings their pictures back. An order passes from
 * AddRenderToQueueEnumerator, which builds the record, through AddProjectDataToRenderQueue, which
 * uploads the custom images, to Send, which retries and writes the answer into the record. Changes
 * to a part of a project reach Send through SendPart, with a record made for the purpose. The
 * count of sign-outs is compared across waits, so that an order begun under one account doesn't go
 * on under another. A picture comes down in two steps, first its address and then its bytes.
 */
#include "app/server/api/ProjectsApi.h"

#include <nlohmann/json.hpp>

#include "app/server/account/UserProfile.h"
#include "app/server/api/ServerApi.h"
#include "app/server/api/ServerTime.h"
#include "app/server/downloads/ImagesApi.h"
#include "app/server/downloads/UrlHelper.h"
#include "document/core/AppAnalytics.h"
#include "document/core/Device.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/storage/CustomImages.h"
#include "engine/base/Clock.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/resources/Pictures.h"

namespace app {

namespace {

constexpr float kRetrySeconds = 1;

std::string NoConnectionText() { return I18n::Concat({"#RenderingError", " ", "#NoInternetError"}); }

// The cut at 2000 bytes can split a character, so the text is made valid after it and not before.
std::string Excerpt(const WebRequest& request) { return MakeValidUtf8(request.Answer().substr(0, 2000)); }

std::string RoomTypesOf(const ProjectData& data) {
    std::vector<std::string> types;
    if (!data.roomType.empty()) types.push_back(data.roomType);
    // Different first and last places of the tag mean at least two rooms; without any, both
    // searches give npos and are equal. The type "kitchen" with three rooms gives "kitchen,all".
    if (data.roomType != "all" && data.project.find("<Room ") != data.project.rfind("<Room ")) types.push_back("all");
    return Join(types, ",");
}

// Makes a fresh request for each try: a POST that creates a project when the id is empty,
// otherwise a PUT to that project.
Ref<WebRequest> Uploading(const std::string& id, const Form& form) {
    const std::string url = ServerApi::BackendUrl() + "/projects/" + (id.empty() ? "" : ServerApi::PathPart(id));
    const auto request = ServerApi::GetGzipFormRequest(url, id.empty() ? "POST" : "PUT", form);
    ServerApi::SetAuthorizationHeader(*request);
    return request;
}

// False when the server didn't confirm the upload; the record is then as it was.
bool ProcessRenderServerResponse(ProjectData& data, const WebRequest& request) {
    if (ErrorHelper::ProcessWebError(request, "Add Project To Render Queue error.")) return false;
    const Json answer = ParseJson(request.Answer());
    // Only a text counts as an id; JsonText alone would also make one out of a number.
    const std::string id = JsonMember(answer, "_id").is_string() ? JsonText(answer, "_id") : "";
    // A POST must bring the id of what it made. A PUT may leave it out, and the record then keeps
    // its remoteId.
    if (!answer.is_object() || (id.empty() && request.method == "POST")) {
        ErrorHelper::LogError(Concat("Wrong render server response: ", Excerpt(request), ", url:", request.url,
                                     ". Error: ", answer.is_object() ? "it has no id" : "it is no object"));
        return false;
    }
    if (!id.empty()) data.remoteId = id;
    data.renderingStatus = RenderingStatus::Pending;
    return true;
}

// `isWhole`: the form holds all of the project, or deletes it.
Routine Send(Ref<ProjectData> data, Form form, std::string id, bool isWhole, bool retryIfError,
             ProjectsApi::Success success, ProjectsApi::Failed failed) {
    // Stays false without a backend, so that `failed` is called then too.
    bool isDone = false;
    const int signOuts = UserProfile::SignOuts();
    if (ServerApi::HasBackend()) {
        auto request = Uploading(id, form);
        co_await request->Send();
        if (!request->IsOk() && retryIfError) {
            co_await Seconds(kRetrySeconds);
            // After a sign-out during the pause there is no second try, and the first, failed
            // request is the one judged below.
            if (signOuts == UserProfile::SignOuts()) co_await (request = Uploading(id, form))->Send();
        }
        // The id is another account's, or another server's: here there is nothing to delete, and nothing to replace.
        const bool isUnknown =
            isWhole && !id.empty() && request->Status() == 404 && signOuts == UserProfile::SignOuts();
        // The whole project is posted again without an id and gets a new one from the answer. For
        // a deletion the 404 itself counts as done, and the next line then skips the check of the
        // answer.
        if (isUnknown && !data->isDeleted) co_await (request = Uploading("", form))->Send();
        isDone = (isUnknown && data->isDeleted) || ProcessRenderServerResponse(*data, *request);
    }
    // Either callback may be null; SendPicture passes neither.
    if (isDone && success) success();
    if (!isDone && failed) failed(NoConnectionText());
}

// The record exists only to take in the answer. `isWhole` is false, so an unknown id is a failure;
// otherwise Send would post the fragment as a new project. The reference to the id needn't outlive
// this call, because Send takes its own copy.
Routine SendPart(const std::string& projectId, Form form, ProjectsApi::Success success, ProjectsApi::Failed failed) {
    const auto data = Make<ProjectData>();
    data->remoteId = projectId;
    return Send(data, std::move(form), projectId, false, true, std::move(success), std::move(failed));
}

// Before each step `*error` gets the text for that step's failure, so a bare co_return leaves the
// right one behind. It is cleared only on success or for a picture that may be missing. The
// pointer must stay valid until the routine ends.
Routine FetchImage(Ref<ProjectData> data, std::string size, bool mayBeMissing, std::string* error) {
    *error = "Unable to download photo: Invalid project id";
    if (data->remoteId.empty()) co_return;

    *error = "#ErrorUnableToFindPhoto";
    const auto address = ProjectsApi::GetAsOwner(ServerApi::GetProjectSnapshotUrl(data->remoteId, size));
    co_await address->Send();
    // The screenshot stays as it was here, so an empty error alone doesn't prove that a picture
    // was loaded.
    if (mayBeMissing && address->Status() == 404) co_return error->clear();
    // A notification outlives the project that it tells of.
    if (ErrorHelper::ProcessWebError(*address, "unable get project snapshot url", {404})) co_return;
    // The answer is the bare address as text, not JSON.
    if (!UrlHelper::IsUrl(address->Answer()))
        co_return ErrorHelper::LogError(
            Concat("invalid snapshot url, snapshot url: ", Excerpt(*address), ", www url: ", address->url));

    *error = "#ErrorUnableToDownloadPhoto";
    // Shared by this routine and the callback. The wait below ends when the downloader lets go of
    // the callback, even if it never called it; the request inside is then still null.
    const auto picture = std::make_shared<Ref<WebRequest>>();
    DownloadManager::Download(Trimmed(address->Answer()), [picture](Ref<WebRequest> request) { *picture = request; });
    while (picture.use_count() > 1) co_await EndOfFrame();
    if (!*picture || ErrorHelper::ProcessWebError(**picture, "unable load snapshot image")) co_return;
    // Checked before the record is touched, so that bytes which are no picture don't replace the
    // screenshot.
    if (Pictures::SizeOf((*picture)->Answer()).x <= 0) co_return ErrorHelper::LogError("unable load snapshot image");
    data->screenshot = (*picture)->Answer();
    // A thumbnail of the former picture must not stay beside the new one.
    data->thumbnail.reset();
    error->clear();
}

}  // namespace

// ---- Up ----

Form ProjectsApi::GetProjectSubmitData(const ProjectData& data, const ExportParameters& parameters) {
    Form form;
    // Empty texts are left out of the form, and so are false flags, which pass through here as
    // empty: the server sees a flag as "true" or not at all.
    const auto text = [&](const char* name, const std::string& value) {
        if (!value.empty()) form.Add(name, value);
    };
    const auto flag = [&](const char* name, bool isSet) { text(name, isSet ? "true" : ""); };
    text("project", data.project);
    form.Add("room", Settings::AppId());
    form.Add("device", Device::UniqueIdentifier());
    form.Add("bundleId", Settings::BundleId());
    form.Add("updated", ServerTime::Write(data.updated));
    if (parameters.basedOn) form.Add("basedOn", ServerTime::Write(parameters.basedOn));
    text("unanswered", parameters.unanswered);
    flag("deleted", data.isDeleted);
    text("roomTypes", RoomTypesOf(data));
    // A form that brings its own picture carries no push token.
    if (parameters.screenshotBytes.empty()) text("deviceToken", UserProfile::DevicePushToken());
    form.Add("platform", "firebase");
    // Indexed by the enum's value: the names must keep the order of ExportType, and a new type
    // needs one here.
    form.Add("type", std::array{"render", "link", "project"}[size_t(parameters.exportType)]);
    if (parameters.exportType == ExportType::Project) text("folder", Path(data.directoryPath).filename().string());
    if (parameters.exportType == ExportType::Render) {
        if (parameters.sceneXml.empty()) ErrorHelper::LogError("xmlText(SceneXml) - IsNullOrEmpty for Render");
        text("export", parameters.sceneXml);
    }
    text("title", data.title);
    // The custom address counts only when the scene goes by e-mail; if it is empty, the account's
    // own is used after all.
    const std::string custom = parameters.isSend3DsMaxProject ? UserProfile::ExportCustomEmail() : "";
    text("email", custom.empty() ? UserProfile::Current().email : custom);
    flag("public", parameters.isPublic);
    flag("3dsmax", parameters.isSend3DsMaxProject);
    flag("hdrender", parameters.renderQualityType != RenderQualityType::HD);
    flag("pano", parameters.isPanoramaRender);
    if (!parameters.screenshotBytes.empty()) form.AddFile("screenshot", parameters.screenshotBytes);
    // A size counts only as a pair: 1920 by 0 sends neither field.
    if (parameters.width > 0 && parameters.height > 0) {
        form.Add("width", ToText(parameters.width));
        form.Add("height", ToText(parameters.height));
    }
    for (const auto& [name, value] : parameters.roomMetadata) form.Add(name, value);
    return form;
}

Routine ProjectsApi::AddProjectToRenderQueue(Ref<ProjectData> data, Form form, ExportType type, Success success,
                                             Failed failed, bool retryIfError) {
    // Only a real callback is wrapped. A wrapper around an empty one would pass the null check in
    // Send and throw when called.
    if (type == ExportType::Link && failed)  // nobody has asked for a photo
        failed = [tell = std::move(failed)](const std::string&) {
            tell(I18n::Translate("#CheckInternetConnectionAndTryAgain"));
        };
    // Only the user's own copy goes out under its remoteId, as a PUT. A photo or a link is posted
    // without one, and the id in the answer then replaces the record's.
    return Send(data, std::move(form), type == ExportType::Project ? data->remoteId : "", true, retryIfError,
                std::move(success), std::move(failed));
}

Routine ProjectsApi::AddProjectDataToRenderQueue(Ref<ProjectData> data, ExportParameters parameters, Success success,
                                                 Failed failed) {
    std::string error;
    const int signOuts = UserProfile::SignOuts();
    // The callback writes into this routine's own `error`, which lives on while the upload is
    // awaited. Without a backend the upload is skipped, and Send reports the failure.
    if (ServerApi::HasBackend())
        co_await ImagesApi::UploadCustomImages(CustomImages::FindCustomImages(data->project),
                                               [&](const std::string& text, const ImagesApi::Urls&) { error = text; });
    if (!error.empty()) {
        ErrorHelper::LogError("UploadCustomImages failed on AddProjectDataToRenderQueue");
        const bool isLink = parameters.exportType == ExportType::Link;
        if (failed) failed(isLink ? I18n::Translate("#UnableToPublishImages") : error);
        co_return;
    }
    // The form takes the e-mail of whoever is current when it is built, so after a sign-out during
    // the upload the order would go out with somebody else's.
    if (signOuts != UserProfile::SignOuts()) co_return failed ? failed(I18n::Translate("#RenderingError")) : void();
    // From here only a photo order gets the second try in Send.
    co_await AddProjectToRenderQueue(data, GetProjectSubmitData(*data, parameters), parameters.exportType, success,
                                     failed, parameters.exportType == ExportType::Render);
}

// Both callbacks must be given: unlike Send, this calls them without a check.
Routine ProjectsApi::AddRenderToQueueEnumerator(Ref<IProjectSession> session, ExportParameters parameters,
                                                std::function<void(Ref<ProjectData>)> success, Failed failed,
                                                Ref<ProjectData> savedProjectData) {
    Ref<ProjectData> record = savedProjectData;
    if (session) {
        // Without a value the build is still running; a null record inside means that it failed.
        // The callbacks share ownership, so they may come even after this routine has ended.
        const auto built = std::make_shared<std::optional<Ref<ProjectData>>>();
        ProjectStorage::BuildProjectData(
            session, [built](Ref<ProjectData> data, ProjectStorage::Done) { *built = data; },
            [built](bool) { built->emplace(); }, false);
        while (!*built && session) co_await EndOfFrame();
        // With a session the saved record is no fallback: a failed build, or a session that went
        // away during the wait, leaves none, and the order fails below.
        record = built->value_or(nullptr);
        // The form sends this time as "updated".
        if (record) record->updated = Clock::UtcNow();
        if (record && !parameters.roomType.empty()) record->roomType = parameters.roomType;
    }
    AppAnalytics::LogEvent("ServerApi", "SentProjectToRender");
    if (!record) {
        ErrorHelper::LogError("Rendering project save error");
        co_return failed(I18n::Translate("#RenderingError") + " Save Error.");
    }
    // The record learns its quality and kind only once the server has confirmed the order. The
    // references stay valid because this routine waits for the sending below.
    const auto sent = [&] {
        record->renderQuality = parameters.renderQualityType;
        record->isPanoramaRender = parameters.isPanoramaRender;
        success(record);
    };
    co_await AddProjectDataToRenderQueue(record, parameters, sent, failed);
}

Routine ProjectsApi::SendPlanScreenshotToServer(std::string projectId, RoomFields info, std::string metricPlan,
                                                std::string imperialPlan, Success success, Failed failed) {
    Form form;
    for (const auto& [name, value] : info) form.Add(name, value);
    if (!metricPlan.empty()) form.AddFile("floor", std::move(metricPlan));
    if (!imperialPlan.empty()) form.AddFile("feet", std::move(imperialPlan));
    form.Add("device", Device::UniqueIdentifier());  // the owner, while nobody is signed in
    return SendPart(projectId, std::move(form), std::move(success), std::move(failed));
}

Routine ProjectsApi::SendPicture(std::string projectId, std::string picture, int64_t version) {
    Form form;
    // Written even when it is 0, unlike in GetProjectSubmitData.
    form.Add("basedOn", ServerTime::Write(version));
    form.AddFile("screenshot", std::move(picture));
    form.Add("device", Device::UniqueIdentifier());
    return SendPart(projectId, std::move(form), nullptr, nullptr);
}

Routine ProjectsApi::ChangeRoomType(std::string projectId, std::string roomTypes, Success success, Failed failed) {
    Form form;
    form.Add("force", "true");
    form.Add("roomTypes", std::move(roomTypes));
    form.Add("device", Device::UniqueIdentifier());
    return SendPart(projectId, std::move(form), std::move(success), std::move(failed));
}

Routine ProjectsApi::DeleteAsGuest(std::string projectId, Success success, Failed failed) {
    Form form;
    form.Add("deleted", "true");
    form.Add("device", Device::UniqueIdentifier());
    const auto data = Make<ProjectData>();
    // Send looks at the record, not at the form, to recognise a deletion. Without this a 404 would
    // make it post the form as a new project instead of calling `success`.
    data->isDeleted = true;
    return Send(data, std::move(form), std::move(projectId), true, false, std::move(success), std::move(failed));
}

// Asks for the photo's address first without naming any owner; if that works, the link is open
// already and nothing is changed. Otherwise the owner's PUT makes the photo public. Both callbacks
// are needed.
Routine ProjectsApi::AllowLink(std::string projectId, Success success, Failed failed) {
    // Who has signed out still has their photos here, and can't change them.
    const auto asStranger = WebRequest::Get(ServerApi::GetProjectSnapshotUrl(projectId, "url"));
    asStranger->patience = ServerApi::SecondsToAnswer;
    co_await asStranger->Send();
    if (asStranger->IsOk()) co_return success();
    Form form;
    form.Add("public", "true");
    form.Add("device", Device::UniqueIdentifier());
    const auto asOwner = Uploading(projectId, form);
    co_await asOwner->Send();
    // A 404 isn't success; it goes on to the choice of text below.
    if (!ErrorHelper::ProcessWebError(*asOwner, "unable to allow a link", {404})) co_return success();
    // Without an account nobody changes what one has ordered.
    const bool isSignedIn = UserProfile::Current().IsAuthenticated();
    failed(asOwner->Status() != 404 ? "#CheckInternetConnectionAndTryAgain"
           : isSignedIn             ? "#ErrorUnableToFindPhoto"
                                    : "#NotSignedIn");
}

// ---- Down ----

Ref<WebRequest> ProjectsApi::GetAsOwner(const std::string& url) {
    const auto request = WebRequest::Get(url);
    request->patience = ServerApi::SecondsToAnswer;
    // Without a backend the request comes back already finished with status 0, so callers can
    // judge it like any other failure. A guest is named by the device id in the query, so the
    // request's url then differs from the one given.
    if (!ServerApi::HasBackend()) request->Finish(0, "", {}, "There is no server");
    else if (UserProfile::Current().IsAuthenticated()) ServerApi::SetAuthorizationHeader(*request);
    else request->url = UrlHelper::AppendQueryToUrl(url, "device=" + UriEscaped(Device::UniqueIdentifier()));
    return request;
}

void ProjectsApi::DownloadProjectImage(Ref<ProjectData> data, const std::string& serverImageSize,
                                       std::function<void(const std::string&)> callback) {
    // Captures nothing on purpose: the lambda is gone while its coroutine still runs, and only
    // parameters are copied into the coroutine's frame. The routine for the status below is built
    // the same way.
    const auto fetch = [](Ref<ProjectData> data, std::string size, decltype(callback) done) -> Routine {
        std::string error;
        co_await FetchImage(data, size, false, &error);
        done(error);
    };
    StartRoutine(ServerApi::Host(), fetch(std::move(data), serverImageSize, std::move(callback)));
}

Routine ProjectsApi::DownloadProjectImageIfAny(Ref<ProjectData> data, std::string* error) {
    return FetchImage(std::move(data), "url", true, error);
}

void ProjectsApi::CheckRenderingIsComplete(const ProjectData& data, std::function<void()> onRenderingComplete,
                                           std::function<void()> onRenderingFailed) {
    const auto ask = [](Ref<WebRequest> request, Success complete, Success failed) -> Routine {
        co_await request->Send();
        if (ErrorHelper::ProcessWebError(*request, "GetProjectSnapshotStatusUrl error.", {404})) co_return;
        // "true" counts in any case, "failed" only as written. Any other answer calls nobody, and
        // the caller may ask again later.
        if (EqualIgnoringCase(request->Answer(), "true")) complete();
        else if (request->Answer() == "failed" && failed) failed();
    };
    StartRoutine(ServerApi::Host(), ask(GetAsOwner(ServerApi::GetProjectSnapshotStatusUrl(data.remoteId)),
                                        std::move(onRenderingComplete), std::move(onRenderingFailed)));
}

}  // namespace app
