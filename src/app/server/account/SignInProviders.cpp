#include "app/server/account/SignInProviders.h"

#include <nlohmann/json.hpp>

#include "app/server/account/BrowserWait.h"
#include "app/server/account/EndedSignIn.h"
#include "app/server/account/SignInCommand.h"
#include "app/server/account/UserProfile.h"
#include "app/server/api/ServerAddresses.h"
#include "app/shell/App.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/core/ErrorHelper.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/base/Masking.h"
#include "engine/base/Text.h"
#include "engine/native/Native.h"

namespace app {

namespace {

// Of the sign-in that was begun last. Only a hash of its mark is kept.
constexpr char kMarkKey[] = "SignInMark", kBegunKey[] = "SignInBegun";

std::string HashOf(const std::string& viewName, const std::string& mark) { return Sha256Hex(viewName + " " + mark); }

std::string NewMark(const std::string& viewName) {
    const std::string mark = Sha256Hex(UnguessableBytes(32));
    Settings::SetString(kMarkKey, HashOf(viewName, mark));
    Settings::SetDateTime(kBegunKey, Clock::UtcNow());
    return mark;
}

bool UseUpMark(const std::string& viewName, const std::string& mark) {
    if (Settings::GetString(kMarkKey) != HashOf(viewName, mark)) return false;
    Settings::ResetSetting(kMarkKey);
    return std::abs(Clock::UtcNow() - Settings::GetDateTime(kBegunKey, 0)) <=
           SignInProvider::kMinutesToReturn * 60 * Clock::kTicksPerSecond;
}

std::string ValueOf(const SignInProvider::Values& values, const std::string& name) {
    return values.contains(name) ? values.at(name) : "";
}

// What belongs to one account doesn't go into the next. Where the backend has lost the account, all that is left of it
// is here, and goes on with the same person.
Routine LeavingFormerAccount(std::string nextName) {
    const bool isSame = EndedSignIn::IsTold() && EqualIgnoringCase(UserProfile::Current().fullName, nextName);
    if (UserProfile::Current().IsAuthenticated() && !isSame) UserProfile::SignOut();
    while (UserProfile::IsSigningOut()) co_await NextFrame();
}

std::string HostOrStandIn(const std::string& host) {
    return host.empty() ? ServerApi::BackendServerUrl() + "/graph" : host;
}

// `values`: names and what they hold.
bool ProcessLoginErrors(std::initializer_list<std::pair<std::string, std::string>> values) {
    bool isWhole = true;
    for (const auto& [name, value] : values)
        if (value.empty()) ErrorHelper::LogError(name + " IsNullOrEmpty in RefreshMe"), isWhole = false;
    return isWhole;
}

}  // namespace

const SignInProvider& SignInProvider::Of(SignInType type) {
    static const FacebookController facebook;
    static const GoogleController google;
    static const AppleController apple;
    if (type == SignInType::Facebook) return facebook;
    if (type == SignInType::Google) return google;
    return apple;
}

const SignInProvider* SignInProvider::Named(const std::string& viewName) {
    for (const SignInType type : {SignInType::Facebook, SignInType::Google, SignInType::Apple})
        if (Of(type).ViewName() == viewName) return &Of(type);
    return nullptr;
}

std::string SignInProvider::ViewName() const { return ToLower(NameOf(type_)); }

void SignInProvider::LoadUserInfo(Done callback) const {
    BrowserWait::Cancel();
    std::string page = DesktopLoginUrl();
    if (page.empty())
        page = Concat(ServerApi::BackendServerUrl(), "/signin/", ViewName(),
                      "?redirect_uri=", UriEscaped(App::NativeRootPath + ViewName()));
    if (!ServerAddresses::IsSafeForSecrets(ServerApi::BackendServerUrl())) {
        NotificationBox::Show("#SignInNeedsHttps", true);
        return callback(false);
    }
    page += Concat(Contains(page, "?") ? "&" : "?", "state=", NewMark(ViewName()));
    if (page.starts_with(ServerApi::BackendServerUrl())) page += "&lang=" + I18n::LanguageCodeUI();
    BrowserWait::Begin(page, std::move(callback));
}

void SignInProvider::ProcessManualLogin(const Values& viewParams) const {
    if (!UseUpMark(ViewName(), ValueOf(viewParams, "state")))
        return Log::Warning("A sign-in link that answers no sign-in of this application is ignored.");
    const std::string grant = ValueOf(viewParams, grantName_);
    if (grant.empty()) return BrowserWait::Cancel();  // the person said no to the provider

    Done callback = BrowserWait::End();
    if (callback) {
        PleaseWaitPopup::Begin(true);
    } else {
        callback = [type = type_](bool success) {
            UserProfile::ProcessAfterSignIn(success, type, SignInCommand::Conclude);
        };
    }
    StartRoutine(ServerApi::Host(), RefreshMe(grant, viewParams, std::move(callback)));
}

Routine SignInProvider::RefreshMe(std::string grant, Values viewParams, Done callback) const {
    Json me;
    const std::string url = MeUrl(grant, viewParams);
    if (ServerAddresses::IsSafeForSecrets(url))
        co_await ServerApi::SendFormRequest(
            url, [&](const Json& answer) { me = answer; }, {}, true);
    // An answer that names nobody leaves the profile as it is.
    const bool isThere = !JsonText(me, "id").empty();
    if (isThere) co_await LeavingFormerAccount(JsonText(me, "name"));
    else NotificationBox::Show("#SignInFailed", true);
    callback(isThere && Take(me, grant, UserProfile::Current()));
}

// ---- Facebook ----------------------------------------------------------------------------------------------------

std::string FacebookController::AvatarPicture(const std::string& id, const std::string& accessToken) {
    const std::string& graph = ServerAddresses::Current().facebookGraph;
    if (!ServerAddresses::IsSafeForSecrets(graph)) return "";  // the backend's stand-in has no pictures either
    return graph + "/" + ServerApi::PathPart(id) + "/picture?type=large&access_token=" + UriEscaped(accessToken);
}

std::string FacebookController::DesktopLoginUrl() const {
    const ServerAddresses& addresses = ServerAddresses::Current();
    if (addresses.facebookSignIn.empty()) return "";
    return Concat(addresses.facebookSignIn, "/v4.0/dialog/oauth?client_id=", UriEscaped(addresses.facebookClientId),
                  "&redirect_uri=", UriEscaped(addresses.backend + "/facebook"),
                  "&scope=public_profile,email,user_friends");
}

std::string FacebookController::MeUrl(const std::string& grant, const Values&) const {
    return HostOrStandIn(ServerAddresses::Current().facebookGraph) +
           "/v4.0/me?fields=id,name,first_name,last_name,email&access_token=" + UriEscaped(grant);
}

bool FacebookController::Take(const Json& me, const std::string& grant, UserProfile& profile) const {
    if (const std::string email = JsonText(me, "email"); !email.empty() && !profile.email.empty())
        profile.email = Trimmed(email);
    profile.fullName = JsonText(me, "name");
    profile.firstName = JsonText(me, "first_name");
    profile.lastName = JsonText(me, "last_name");
    profile.facebookUserId = JsonText(me, "id");
    profile.facebookAccessToken = grant;
    profile.socialAvatarUrl = AvatarPicture(profile.facebookUserId, grant);
    return ProcessLoginErrors({{"FacebookAccessToken", grant}, {"FacebookUserId", profile.facebookUserId}});
}

// ---- Google ------------------------------------------------------------------------------------------------------

std::string GoogleController::DesktopLoginUrl() const {
    const ServerAddresses& addresses = ServerAddresses::Current();
    if (addresses.googleSignIn.empty()) return "";
    return Concat(addresses.googleSignIn, "/o/oauth2/v2/auth?client_id=", UriEscaped(addresses.googleClientId),
                  "&redirect_uri=", UriEscaped(addresses.backend + "/google"),
                  "&response_type=code&access_type=offline&scope=profile%20email");
}

std::string GoogleController::MeUrl(const std::string& grant, const Values&) const {
    return HostOrStandIn(ServerAddresses::Current().googleUserInfo) +
           "/oauth2/v2/userinfo?access_token=" + UriEscaped(grant);
}

bool GoogleController::Take(const Json& me, const std::string& grant, UserProfile& profile) const {
    profile.email = Trimmed(JsonText(me, "email"));
    profile.fullName = JsonText(me, "name");
    profile.firstName = JsonText(me, "given_name");
    profile.lastName = JsonText(me, "family_name");
    profile.googleUserId = JsonText(me, "id");
    profile.googleAccessToken = grant;
    profile.socialAvatarUrl = JsonText(me, "picture");
    return ProcessLoginErrors({{"GoogleAccessToken", grant}, {"GoogleUserId", profile.googleUserId}});
}

// ---- Apple -------------------------------------------------------------------------------------------------------

bool AppleController::IsSupported() { return ServerAddresses::Current().hasAppleSignIn; }

std::string AppleController::DesktopLoginUrl() const { return ServerApi::BackendServerUrl() + "/apple"; }

std::string AppleController::MeUrl(const std::string& grant, const Values& viewParams) const {
    return ServerApi::BackendServerUrl() + "/apple/me?code=" + UriEscaped(grant) +
           "&user=" + UriEscaped(ValueOf(viewParams, "user"));
}

bool AppleController::Take(const Json& me, const std::string&, UserProfile& profile) const {
    profile.email = Trimmed(JsonText(me, "email"));
    profile.fullName = JsonText(me, "name");
    profile.appleUserId = JsonText(me, "id");
    profile.appleIdentityToken = JsonText(me, "idToken");
    return ProcessLoginErrors(
        {{"AppleIdentityToken", profile.appleIdentityToken}, {"AppleUserId", profile.appleUserId}});
}

}  // namespace app
