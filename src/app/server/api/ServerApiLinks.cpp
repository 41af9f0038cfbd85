// The addresses of ServerApi, and its few calls that belong to no family.
#include "app/server/account/UserProfile.h"
#include "app/server/api/ServerApi.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Device.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/core/ReadingOrder.h"
#include "document/core/Settings.h"
#include "engine/base/Log.h"
#include "engine/base/Masking.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace app {

using namespace document;

// For example ".." becomes "%252E%252E", which a server decodes once to the harmless name
// "%2E%2E". Only these two exact texts are special; "a..b" takes the ordinary way.
std::string ServerApi::PathPart(const std::string& text) {
    // Escaped dots would still be taken for steps up the path; escaped twice they name nothing.
    return text == "." || text == ".." ? Replaced(text, ".", "%252E") : UriEscaped(text);
}

// Each pair is written with a leading "&", so that any of them can be missing without the others
// knowing. The orientation sorts only when panoramas aren't asked for, and a device that is
// neither portrait nor landscape adds nothing.
std::string ServerApi::GetProjectListUrl(const ProjectListQuery& query, int skip) {
    std::string pairs;
    if (query.showOnlyFollowing) pairs += "&following=1";
    if (query.showOnlyEditable) pairs += "&editable=true";
    if (query.useRecentlyDesign || query.showOnlyFollowing) pairs += "&sort=updated";
    if (query.showOnlyPano) pairs += "&pano=1";
    else if (Device::IsPortrait()) pairs += "&sort=portrait";
    else if (Device::IsLandscape()) pairs += "&sort=landscape";
    if (skip > 0) pairs += Concat("&skip=", skip);
    if (!query.roomType.empty()) pairs += "&roomType=" + UriEscaped(query.roomType);
    if (AppSettingsController::AppSettingsData().nearProjects) pairs += "&near=true";
    if (!I18n::LanguageCodeUI().empty()) pairs += "&lang=" + UriEscaped(I18n::LanguageCodeUI());
    // Removes the "&" of whichever pair came first: "list?&pano=1&skip=20" becomes
    // "list?pano=1&skip=20". `roomParams` is added as it is, so its values must be escaped
    // already.
    return Replaced(BackendUrl() + "/projects/list?" + pairs + query.roomParams, "?&", "?");
}

std::string ServerApi::GetProjectListUrlById(const std::string& ids) {
    // The commas are put back after escaping because they separate the ids: "12,15" turns into
    // "12%2C15" and then "12,15" again. A "%2C" that was already in the text is escaped to "%252C"
    // and isn't touched by this.
    return BackendUrl() + "/projects/list?ids=" + Replaced(UriEscaped(ids), "%2C", ",");
}

std::string ServerApi::GetNextApprovedProjectUrl() { return BackendUrl() + "/projects/?approved=true"; }

std::string ServerApi::GetNewsListUrl(int skip) {
    // The first page, and any negative `skip`, is asked for without a query.
    return BackendUrl() + "/articles" + (skip > 0 ? Concat("?skip=", skip) : "");
}

std::string ServerApi::GetSimilarProjectsUrl(float area, const std::string& shapeIndex,
                                             const std::optional<std::string>& roomType) {
    return Concat(BackendUrl(), "/projects/similar?area=", UriEscaped(ToGeneralText(area, 7)),
                  "&shapeIndex=", UriEscaped(shapeIndex),
                  roomType == "" ? "" : "&roomType=" + UriEscaped(roomType.value_or("")));
}

std::string ServerApi::GetProjectUrl(const std::string& projectId) {
    return BackendUrl() + "/projects/" + PathPart(projectId) + "/project";
}

std::string ServerApi::GetProjectSnapshotUrl(const std::string& projectId, const std::string& serverImageSize) {
    // `serverImageSize` isn't escaped, so it must be one of the fixed words and never outside
    // text; "url" gives a path ending in "/image.url".
    return BackendUrl() + "/projects/" + PathPart(projectId) + "/image." + serverImageSize;
}

std::string ServerApi::GetProjectSnapshotStatusUrl(const std::string& projectId) {
    return BackendUrl() + "/projects/" + PathPart(projectId) + "/rendering.complete";
}

// ---- Links -------------------------------------------------------------------------------------------------------

std::string ServerApi::GetShareUrl(const std::string& id) {
    // Without an id there is no project to link to, so the person gets an invitation to pass on
    // instead of a link that ends in "/project/".
    if (id.empty()) {
        ErrorHelper::LogError("id is IsNullOrEmpty in GetShareUrl");
        return GetInviteUrl("share", "#ShareLinkTitle");
    }
    const std::string& name = UserProfile::Current().firstName;
    const std::string title =
        name.empty() ? I18n::Translate("#ShareLinkTitle") : I18n::Translate("#ShareLinkPersonalizedTitle", {name});
    // The order counts: the title gets its reading order as text, then becomes Base64, and is
    // escaped last because Base64 can contain "+", "/" and "=", which mean something else in a
    // query.
    return GetSimpleShareUrl(id) + "?t=" + UriEscaped(ToBase64(ToReadingOrder(title))) +
           "&lang=" + I18n::LanguageCodeUI();
}

std::string ServerApi::GetSimpleShareUrl(const std::string& id) {
    return ShareUrl() + "/" + Settings::AppId() + "/project/" + PathPart(id);
}

std::string ServerApi::GetShareProfileUrl(const UserTopInfo& userInfo) {
    return ShareUrl() + "/all/profile/" + PathPart(UserProfile::Tellable(userInfo.UserId()));
}

// `inviteMessage` is a key for I18n, such as "#ShareLinkTitle", and is translated here; callers
// shouldn't pass a finished sentence. Unlike the title in GetShareUrl it travels as escaped text,
// not as Base64.
std::string ServerApi::GetInviteUrl(const std::string& inviteType, const std::string& inviteMessage) {
    return Concat(ShareUrl(), "/", Settings::AppId(), "/invite?lang=", I18n::LanguageCodeUI(),
                  "&id=", UserProfile::Tellable(Device::UniqueIdentifier()),
                  "&campaign=referral&type=", UriEscaped(inviteType),
                  "&t=", UriEscaped(ToReadingOrder(I18n::Translate(inviteMessage))));
}

// ---- People ------------------------------------------------------------------------------------------------------

void ServerApi::GetUserTopFullData(const std::string& userId, std::function<void(Ref<UserTopResponse>)> callback) {
    const std::string id = PathPart(UserProfile::Tellable(userId));
    // The choice depends on the id as it was given, so an empty one leads to "combinedTop" and
    // `id` goes unused. A failed request arrives as a null answer and is handed to Read like any
    // other; `callback` must not be empty.
    SendTopRequest(BackendUrl() + "/accounts/" + (userId.empty() ? "combinedTop" : id + "/top"),
                   [callback](const Json& answer) { callback(UserTopResponse::Read(answer)); });
}

void ServerApi::GetUserFullData(const std::string& userId, std::function<void(Ref<UserInfo>)> callback) {
    // Here the callback runs before the method returns, unlike after a request, so the caller must
    // be ready for it by then.
    if (userId.empty()) return callback(nullptr);
    const bool isKitchen = Settings::App() == Settings::AppType::Kitchen;
    SendTopRequest(
        BackendUrl() + "/accounts/" + PathPart(userId) + "/profile" + (isKitchen ? "?roomType=kitchens" : ""),
        [callback](const Json& answer) { callback(UserInfo::Read(answer)); });
}

// ---- Words for the makers ----------------------------------------------------------------------------------------

Routine ServerApi::SendFeedback(std::string feedback, std::function<void()> success,
                                std::function<void(const std::string&)> failed) {
    // An empty text ends the routine without either callback, so a caller that waits for one has
    // to check the text itself.
    if (feedback.empty()) co_return;
    Form form;
    form.Add("text", feedback + "\n\nDevice:\n" + Device::GetSystemInfo(false));
    const auto request = WebRequest::Post(BackendUrl() + "/feedback/", form);
    LimitTime(*request);
    co_await request->Send();
    if (ErrorHelper::ProcessWebError(*request, "Unable to send feedback.")) {
        if (failed) failed("Unable to send feedback. " + request->Error());
    } else if (success) {
        success();
    }
}

void ServerApi::SendErrorReport(const std::string& error, const std::string& stack, const std::string& data) {
    // Data made of line breaks alone counts as none: "\r\n\n" is only logged here, while a single
    // space is enough to go on.
    if (data.find_first_not_of("\r\n") == std::string::npos) return ErrorHelper::LogError(error);
    Log::Debug(error);
    // The order of the two tests matters: without a backend the exchange isn't reached and the
    // flag stays as it was. Otherwise it is set before anything is sent, so a second error during
    // the sending, or after a failed one, starts no further report.
    if (!HasBackend() || std::exchange(*DisableErrorReporting, true)) return;
    // The parts are joined before WithoutSecrets goes over them, so error, stack and data are all
    // covered. SendFeedback adds the device's details afterwards, and those don't pass through it.
    StartRoutine(Host(), SendFeedback(WithoutSecrets("Error:" + error + "\n\nStack:" + stack + "\n\nData:\n" + data)));
}

}  // namespace app
