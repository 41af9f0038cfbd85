#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "app/server/api/Json.h"
#include "engine/base/PerRun.h"
#include "engine/net/WebRequest.h"

namespace app {

using namespace engine;

class UserInfo;
class UserTopInfo;
class UserTopResponse;

enum class WebRequestMethod { GET, POST, PUT, DELETE };
enum class SignInType { Facebook, Google, Apple, None };
// "Facebook", "Google", "Apple" or "None".
std::string NameOf(SignInType type);

// What an answer must be to count as one.
enum class JsonKind { List, Object, Any };

// What a page of the gallery is asked for with.
struct ProjectListQuery {
    bool showOnlyFollowing = false, showOnlyEditable = false, useRecentlyDesign = false, showOnlyPano = false;
    std::string roomType;
    std::string roomParams;  // the room's metadata as query pairs, each beginning with "&"
};

// The one way to the backend. A family of calls (accounts, projects, comments, ...) is a class of its own that builds
// an address on BackendUrl(), with every outside text UriEscaped, and sends it in one of the ways below.
//
//     ServerApi::GetAnonymousRequest(ServerApi::BackendUrl() + "/notifications", JsonKind::List,
//                                    [](const Json& list) { if (!list.is_null()) Show(list); }, "No notifications");
//
// Every callback runs exactly once, on the main thread, whatever the server does; by then what asked may be gone, so
// it holds a WeakRef. Failures are logged here, and the person is told once (see Connection). Nothing is retried.
class ServerApi {
public:
    using JsonCallback = std::function<void(const Json& result)>;  // null: no result
    using StatusCallback = std::function<void(bool success, int status)>;
    using AnswerCallback = std::function<void(bool success, int status, const std::string& answer)>;

    // ---- Base addresses, without a slash at the end; empty without a backend ----
    // Without one every call fails with the status 0. What runs in the background asks this first and stays quiet.
    static bool HasBackend();
    // These three follow the switch to the direct hosts.
    static std::string BackendUrl();
    static std::string ShareUrl();
    static std::string AssetBundlesUrl();
    // These don't.
    static std::string BackendServerUrl();
    static std::string FilesServerUrl();

    // The host for routines that talk to the server: they end with the application.
    static Object& Host();

    // ---- Without a token ----
    // A POST of the form, or a GET without one; `method` replaces either. An empty or unreadable answer is no result.
    static Routine SendFormRequest(std::string url, JsonCallback callback, std::optional<Form> form = {},
                                   bool silent = false, std::string method = "");
    // The statuses 404, 400 and 429 are only noted.
    static void GetJsonRequest(const std::string& url, JsonKind kind,
                               std::function<void(const Json& result, const WebRequest& request)> action,
                               const std::string& errorMessage, bool silent = false);
    // A GET in the interface's language.
    static void SendTopRequest(const std::string& url, JsonCallback callback);

    // ---- As the account when somebody is signed in, else as this device ----
    static void GetAnonymousRequest(const std::string& url, JsonKind kind, JsonCallback action,
                                    const std::string& errorMessage);
    // A POST without fields.
    static void SendAnonymousRequest(const std::string& url, StatusCallback onSuccess);
    // A POST of compressed JSON, with the token when there is one.
    static Routine SendJsonRequest(std::string url, std::string jsonText, JsonCallback callback);

    // ---- As the account. Who isn't signed in is asked to; if they don't, the call fails with the status 0 ----
    static void GetAuthorizedRequest(const std::string& url, JsonKind kind, JsonCallback callback,
                                     const std::string& errorMessage);
    // Only POST and PUT send the fields. The answer is empty after a failure and for DELETE.
    static void SendAuthorizedRequest(const std::string& url, WebRequestMethod method, AnswerCallback onSuccess,
                                      const Form& fields = {});
    static void SendAuthorizedRequest(const std::string& url, WebRequestMethod method, StatusCallback onSuccess,
                                      const Form& fields = {});
    static void MakeAuthorizedRequest(Ref<WebRequest> request, StatusCallback onSuccess);

    // ---- For calls that send by themselves: co_await request->Send(), then ErrorHelper::ProcessWebError ----
    static std::string Compress(std::string_view bytes) { return Gzip(bytes); }
    // Unsent. A form of texts alone is compressed.
    static Ref<WebRequest> GetGzipFormRequest(const std::string& url, const std::string& method,
                                              const std::optional<Form>& form);
    // An unsent POST.
    static Ref<WebRequest> GetGzipJsonRequest(const std::string& url, const std::string& jsonText);
    // Adds the token, when there is one, and protects it. Only the backend that gave it gets it: at another one the
    // request fails with the status 401, without being sent.
    static void SetAuthorizationHeader(WebRequest& request);
    // For a request that holds a secret: it goes to the backend's main host instead of the direct one, and where it
    // would still travel in the clear it fails without being sent.
    static void Protect(WebRequest& request);
    // For a request whose answer is small: a server that takes it and stays silent holds nobody up for longer than
    // SecondsToAnswer, and the time that the body needs on a slow line. All the ways above have that limit.
    static void LimitTime(WebRequest& request);
    static inline float SecondsToAnswer = 30;  // of the clock, not of frames
    // Null after a failure; an answer of another kind is logged as `errorMessage`.
    static Json ParseGetResult(const WebRequest& request, bool success, JsonKind kind, const std::string& errorMessage);

    // Gives the provider's token in the profile for the backend's own; empty after a failure.
    static Routine SendAccessTokenRequest(SignInType type, std::function<void(const std::string& token)> callback);

    // ---- Addresses at the backend. Ids are escaped here ----
    static std::string GetProjectListUrl(const ProjectListQuery& query, int skip);
    static std::string GetProjectListUrlById(const std::string& ids);  // joined by ","
    static std::string GetNextApprovedProjectUrl();
    static std::string GetNewsListUrl(int skip);
    // Square metres. An empty type isn't asked for.
    static std::string GetSimilarProjectsUrl(float area, const std::string& shapeIndex,
                                             const std::optional<std::string>& roomType);
    static std::string GetProjectUrl(const std::string& projectId);
    // `serverImageSize`: "url" or "big_thumb_url". The answer is the picture's address.
    static std::string GetProjectSnapshotUrl(const std::string& projectId, const std::string& serverImageSize);
    static std::string GetProjectSnapshotStatusUrl(const std::string& projectId);
    // An outside text as one part of a path: escaped, and never "." or "..".
    static std::string PathPart(const std::string& text);

    // ---- Links that people pass on ----
    static std::string GetShareUrl(const std::string& id);
    static std::string GetSimpleShareUrl(const std::string& id);
    static std::string GetShareProfileUrl(const UserTopInfo& userInfo);
    static std::string GetInviteUrl(const std::string& inviteType, const std::string& inviteMessage);

    // ---- People; none after a failure ----
    // For an empty id, the lists that are nobody's.
    static void GetUserTopFullData(const std::string& userId, std::function<void(Ref<UserTopResponse>)> callback);
    static void GetUserFullData(const std::string& userId, std::function<void(Ref<UserInfo>)> callback);

    // ---- Words for the makers ----
    // Goes with the device's report. Nothing happens for an empty text.
    static Routine SendFeedback(std::string feedback, std::function<void()> success = nullptr,
                                std::function<void(const std::string& error)> failed = nullptr);
    // At most one a run is sent, and none without data.
    static void SendErrorReport(const std::string& error, const std::string& stack, const std::string& data);
    static inline PerRun<bool> DisableErrorReporting;

    // The application ends: what is under way is dropped, without its callback.
    static void Reset();
};

}  // namespace app
