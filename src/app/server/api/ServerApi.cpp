/*
 * Carries calls to the backend and hands their outcome to callbacks. The usual path is to build a
 * WebRequest, give it a time limit, await Send in a routine and let ErrorHelper judge the result
 * before the callback runs. Calls for an account go through MakeAuthorizedRequest, which waits for
 * the sign-in and only then has SetAuthorizationHeader add the token; that in turn lets Protect
 * settle the address first. Base addresses are read from ServerAddresses::Current() when a url is
 * built, so a later switch of hosts doesn't touch a request that already exists, except where
 * Protect rewrites it.
 */
#include "app/server/api/ServerApi.h"

#include <nlohmann/json.hpp>

#include "app/server/account/SignInDialogController.h"
#include "app/server/account/UserProfile.h"
#include "app/server/api/ServerAddresses.h"
#include "app/server/downloads/UrlHelper.h"
#include "app/server/services/ServerDirectLinksController.h"
#include "document/core/Device.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace app {

using namespace document;

namespace {

class RequestHost : public Object {};

// The Ref is allocated once and never deleted, so no destructor runs for it while the process
// exits, when other statics may already be gone.
Ref<RequestHost>& TheHost() {
    static auto* host = new Ref<RequestHost>();
    return *host;
}

// Returns a reference to one of its arguments, so both must outlive the call's result; the callers
// below pass fields of ServerAddresses and copy at once. With an empty `direct` the switch has no
// effect and isn't even asked.
const std::string& Chosen(const std::string& standard, const std::string& direct) {
    return !direct.empty() && ServerDirectLinksController::UseDirectLinks() ? direct : standard;
}

// Enough of an answer to see what is wrong with it.
std::string Excerpt(const WebRequest& request) { return MakeValidUtf8(request.Answer().substr(0, 2000)); }

// What can stand behind "Bearer ": a page that some server sent in its place can't.
bool IsToken(const std::string& text) {
    // An empty text passes, because all_of holds for no characters, so the caller tests for
    // emptiness separately. A page such as "<html>" fails at its first character. The cast to
    // uint8_t matters: isalnum is undefined for a negative char, which any byte of a UTF-8
    // sequence can be.
    return text.size() <= 4096 && std::ranges::all_of(text, [](char c) {
               return std::isalnum(uint8_t(c)) || Contains("-._~+/=", std::string_view(&c, 1));
           });
}

// The parameters are taken by value since the routine goes on after its caller has returned;
// references would dangle at the first co_await. A failed request still reaches the callback, with
// success false and the request's status.
Routine Sending(Ref<WebRequest> request, std::string message, std::vector<int64_t> expected, bool silent,
                ServerApi::StatusCallback callback) {
    ServerApi::LimitTime(*request);
    co_await request->Send();
    const bool hasFailed = ErrorHelper::ProcessWebError(*request, message, expected, silent);
    if (callback) callback(!hasFailed, int(request->Status()));
}

}  // namespace

// The names stand in the order of the enumerators and the index isn't checked, so a new SignInType
// needs its name at the same place here.
std::string NameOf(SignInType type) { return std::array{"Facebook", "Google", "Apple", "None"}[size_t(type)]; }

bool ServerApi::HasBackend() { return !ServerAddresses::Current().backend.empty(); }
std::string ServerApi::BackendServerUrl() { return ServerAddresses::Current().backend; }
std::string ServerApi::FilesServerUrl() { return ServerAddresses::Current().files; }

std::string ServerApi::BackendUrl() {
    return Chosen(ServerAddresses::Current().backend, ServerAddresses::Current().backendDirect);
}
// The share site has no direct twin of its own, so with the switch on its links lead to the
// backend's twin.
std::string ServerApi::ShareUrl() {
    return Chosen(ServerAddresses::Current().share, ServerAddresses::Current().backendDirect);
}
std::string ServerApi::AssetBundlesUrl() {
    return Chosen(ServerAddresses::Current().models, ServerAddresses::Current().modelsDirect);
}

Object& ServerApi::Host() {
    if (!TheHost()) TheHost() = Make<RequestHost>();
    return *TheHost();
}

// Destroying the host is what ends the routines started on it. Routines that a caller starts on
// another object, as it may with SendJsonRequest, aren't bound to this one.
void ServerApi::Reset() { Host().Destroy(); }

// ---- Making requests ---------------------------------------------------------------------------------------------

Ref<WebRequest> ServerApi::GetGzipFormRequest(const std::string& url, const std::string& method,
                                              const std::optional<Form>& form) {
    const auto request = form ? WebRequest::Post(url, *form) : WebRequest::Get(url);
    request->method = method;
    // Only a form of texts is compressed; one with files goes out as Post built it. The body and
    // its Content-Encoding header must change together, or the server would read gzip bytes as
    // form fields. This happens before LimitTime, so that the limit is counted from the bytes that
    // really travel.
    if (form && !form->IsEmpty() && !form->HasFiles()) {
        request->body = Compress(request->body);
        request->headers["Content-Encoding"] = "gzip";
    }
    LimitTime(*request);
    return request;
}

Ref<WebRequest> ServerApi::GetGzipJsonRequest(const std::string& url, const std::string& jsonText) {
    const auto request = Make<WebRequest>("POST", url, Compress(jsonText));
    request->headers = {{"Content-Type", "application/json"}, {"Content-Encoding", "gzip"}};
    LimitTime(*request);
    return request;
}

void ServerApi::LimitTime(WebRequest& request) {
    constexpr float kBytesInASecond = 10'000;
    // A timeout that is already set stays, so a caller can choose its own before this runs, and
    // calling it twice changes nothing. A body of 50,000 bytes gets 30 + 50,000 / 10,000 = 35
    // seconds. The body must be final by now, since later growth isn't counted.
    if (request.timeout == 0) request.timeout = SecondsToAnswer + float(request.body.size()) / kBytesInASecond;
}

void ServerApi::SetAuthorizationHeader(WebRequest& request) {
    const std::string token = UserProfile::UserToken();
    if (token.empty()) return;
    // Protect comes first because it may change the url, and the check of the host below must see
    // the final one. If it has already finished the request, that failure is kept and no second
    // Finish follows. Without a token neither step happens and the request stays as it was.
    Protect(request);
    if (request.IsDone()) return;
    if (!ServerAddresses::Current().IsOurs(request.url)) request.Finish(0, "", {}, "The token isn't for that host");
    else if (!UserProfile::IsTokenOfThisBackend()) request.Finish(401, "");
    else request.headers["Authorization"] = "Bearer " + token;
}

void ServerApi::Protect(WebRequest& request) {
    const ServerAddresses& addresses = ServerAddresses::Current();
    if (!ServerAddresses::IsSafeForSecrets(request.url) && ServerAddresses::IsAt(request.url, addresses.backendDirect))
        request.url = addresses.backend + request.url.substr(addresses.backendDirect.size());
    if (!ServerAddresses::IsSafeForSecrets(request.url))
        request.Finish(0, "", {}, HasBackend() ? "Secrets are sent only over https" : "There is no server");
}

Json ServerApi::ParseGetResult(const WebRequest& request, bool success, JsonKind kind,
                               const std::string& errorMessage) {
    if (!success) return nullptr;
    Json result = ParseJson(request.Answer());
    // Null passes for every kind without a log entry, so callers have to expect it even after a
    // successful request. Only a real value of the wrong kind is logged, and then replaced by
    // null.
    if (result.is_null() || kind == JsonKind::Any || (kind == JsonKind::List ? result.is_array() : result.is_object()))
        return result;
    ErrorHelper::LogError(Concat(errorMessage, ": ", kind == JsonKind::List ? "a list" : "an object",
                                 " was expected\nResponse: ", Excerpt(request), "\nUrl: ", request.url));
    return nullptr;
}

// ---- Without a token ---------------------------------------------------------------------------------------------

Routine ServerApi::SendFormRequest(std::string url, JsonCallback callback, std::optional<Form> form, bool silent,
                                   std::string method) {
    const auto request = form ? WebRequest::Post(url, *form) : WebRequest::Get(url);
    if (!method.empty()) request->method = method;
    LimitTime(*request);
    co_await request->Send();
    // Stays null unless an answer is parsed, and the callback gets it either way. An empty answer
    // and a literal "null" are logged as errors; text that isn't JSON gives only a warning.
    Json result;
    if (!ErrorHelper::ProcessWebError(*request, "SendFormRequest Fail", {404}, silent)) {
        result = ParseJson(request->Answer());
        if (request->Answer().empty())
            ErrorHelper::LogError(Concat("SendFormRequest(", form ? "Post" : "Get", ") response is empty, url:", url));
        else if (Trimmed(request->Answer()) == "null")
            ErrorHelper::LogError(
                Concat("Json parsed result is null, url:'", url, "', responseText:'", request->Answer(), "'"));
        else if (result.is_null()) Log::Warning("SendFormRequest response is no JSON, url:" + url);
    }
    if (callback) callback(result);
}

void ServerApi::GetJsonRequest(const std::string& url, JsonKind kind,
                               std::function<void(const Json&, const WebRequest&)> action,
                               const std::string& errorMessage, bool silent) {
    const auto request = WebRequest::Get(url);
    // The callback holds the request by its Ref, so the answer, status and url can still be read
    // when it runs.
    StartRoutine(Host(), Sending(request, "GetAnonymousRequest error", {404, 400, 429}, silent, [=](bool success, int) {
                     if (action) action(ParseGetResult(*request, success, kind, errorMessage), *request);
                 }));
}

void ServerApi::SendTopRequest(const std::string& url, JsonCallback callback) {
    const std::string& language = I18n::LanguageCodeUI();
    StartRoutine(Host(), SendFormRequest(
                             language.empty() ? url : UrlHelper::AppendQueryToUrl(url, "lang=" + UriEscaped(language)),
                             std::move(callback)));
}

Routine ServerApi::SendAccessTokenRequest(SignInType type, std::function<void(const std::string&)> callback) {
    const UserProfile& profile = UserProfile::Current();
    // Every type but Facebook and Google takes the Apple branch, None included. The pair copies
    // the profile's token, so a later change of the profile doesn't affect this call.
    const auto& [provider, providerToken] =
        type == SignInType::Facebook ? std::pair("facebook", profile.facebookAccessToken)
        : type == SignInType::Google ? std::pair("google", profile.googleAccessToken)
                                     : std::pair("apple", profile.appleIdentityToken);
    if (providerToken.empty()) {
        ErrorHelper::LogError("Social AccessToken IsNullOrEmpty, signInType:" + NameOf(type));
        callback("");
        co_return;
    }
    Form form;
    form.Add("access_token", providerToken);
    const auto request = WebRequest::Post(BackendUrl() + "/accounts/login/" + provider, form);
    // The form holds the provider's token, so the request needs Protect although it carries no
    // Authorization header. `callback` is called without a check here and must not be empty.
    Protect(*request);
    LimitTime(*request);
    co_await request->Send();
    std::string token;
    if (!ErrorHelper::ProcessWebError(*request, "SendAccessTokenRequest Fail", {404})) {
        token = Trimmed(request->Answer());
        if (!IsToken(token)) token.clear();
        if (token.empty()) ErrorHelper::LogError("SendAccessTokenRequest return empty token, url:" + request->url);
    }
    callback(token);
}

// ---- As the account or the device --------------------------------------------------------------------------------

void ServerApi::GetAnonymousRequest(const std::string& url, JsonKind kind, JsonCallback action,
                                    const std::string& errorMessage) {
    // With an account the token says who asks, so the device's id is left out of the url. Without
    // one the id goes along as a query pair, escaped.
    if (UserProfile::Current().IsAuthenticated()) return GetAuthorizedRequest(url, kind, action, errorMessage);
    GetJsonRequest(
        UrlHelper::AppendQueryToUrl(url, "device=" + UriEscaped(Device::UniqueIdentifier())), kind,
        [action](const Json& result, const WebRequest&) {
            if (action) action(result);
        },
        errorMessage);
}

void ServerApi::SendAnonymousRequest(const std::string& url, StatusCallback onSuccess) {
    if (UserProfile::Current().IsAuthenticated()) return SendAuthorizedRequest(url, WebRequestMethod::POST, onSuccess);
    Form form;
    form.Add("device", Device::UniqueIdentifier());
    StartRoutine(Host(), Sending(WebRequest::Post(url, form), "AnonymousRequest Fail", {404}, false, onSuccess));
}

Routine ServerApi::SendJsonRequest(std::string url, std::string jsonText, JsonCallback callback) {
    const auto request = GetGzipJsonRequest(url, jsonText);
    // This may already finish the request, for instance with 401 when the token belongs to another
    // backend. The code below then treats it like any other failure, and the callback gets null.
    SetAuthorizationHeader(*request);
    co_await request->Send();
    Json result;
    if (!ErrorHelper::ProcessWebError(*request, "SendJsonRequest Fail", {404})) {
        result = ParseJson(request->Answer());
        if (request->Answer().empty()) ErrorHelper::LogError("SendJsonRequest response is empty, url:" + url);
        else if (result.is_null()) Log::Warning("SendJsonRequest response is no JSON, url:" + url);
    }
    if (callback) callback(result);
}

// ---- As the account ----------------------------------------------------------------------------------------------

void ServerApi::GetAuthorizedRequest(const std::string& url, JsonKind kind, JsonCallback callback,
                                     const std::string& errorMessage) {
    const auto request = WebRequest::Get(url);
    MakeAuthorizedRequest(request, [=](bool success, int) {
        if (callback) callback(ParseGetResult(*request, success, kind, errorMessage));
    });
}

void ServerApi::SendAuthorizedRequest(const std::string& url, WebRequestMethod method, AnswerCallback onSuccess,
                                      const Form& fields) {
    const bool hasBody = method == WebRequestMethod::POST || method == WebRequestMethod::PUT;
    const auto request = hasBody ? WebRequest::Post(url, fields) : WebRequest::Get(url);
    // The order must match WebRequestMethod, whose value is the index; at() throws for a value
    // outside it. A DELETE starts as a Get and only has its method replaced, which is why its
    // fields are dropped.
    request->method = std::array{"GET", "POST", "PUT", "DELETE"}.at(size_t(method));
    MakeAuthorizedRequest(request, [=](bool success, int status) {
        if (onSuccess)
            onSuccess(success, status, success && method != WebRequestMethod::DELETE ? request->Answer() : "");
    });
}

void ServerApi::SendAuthorizedRequest(const std::string& url, WebRequestMethod method, StatusCallback onSuccess,
                                      const Form& fields) {
    const auto withoutAnswer = [onSuccess](bool success, int status, const std::string&) {
        if (onSuccess) onSuccess(success, status);
    };
    // The lambda takes three arguments and so converts only to AnswerCallback. That picks the
    // other overload; passing `onSuccess` itself would call this one again without end.
    SendAuthorizedRequest(url, method, withoutAnswer, fields);
}

void ServerApi::MakeAuthorizedRequest(Ref<WebRequest> request, StatusCallback onSuccess) {
    SignInDialogController::CheckAuthorised([=](bool isSignedIn) {
        // Signed in without a token is a broken state: it is signed out and handled like a
        // refusal, so the callback gets false and 0 and nothing is sent. The token is added only
        // after this check, since before the sign-in there may have been none.
        if (isSignedIn && UserProfile::UserToken().empty()) {
            ErrorHelper::LogError("user IsAuthenticated, but UserToken IsNullOrEmpty(MakeAuthorizedRequest)");
            UserProfile::SignOut();
            isSignedIn = false;
        }
        if (!isSignedIn) return onSuccess ? onSuccess(false, 0) : void();
        SetAuthorizationHeader(*request);
        StartRoutine(Host(), Sending(request, "AuthorizedRequest Fail", {404}, false, onSuccess));
    });
}

}  // namespace app
