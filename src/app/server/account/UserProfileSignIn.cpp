// How UserProfile is signed in and out, and its avatar.
#include <nlohmann/json.hpp>

#include "app/server/account/AccountApi.h"
#include "app/server/account/AccountHooks.h"
#include "app/server/account/SignInProviders.h"
#include "app/server/account/UserProfile.h"
#include "app/server/api/Connection.h"
#include "app/server/downloads/DownloadManager.h"
#include "app/server/downloads/UrlHelper.h"
#include "app/server/sync/ProjectsSyncController.h"
#include "app/shell/App.h"
#include "app/shell/prompts/RateAppController.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/AppAnalytics.h"
#include "document/core/CacheProvider.h"
#include "document/core/ErrorHelper.h"
#include "document/core/TextureUtils.h"
#include "engine/base/Files.h"
#include "engine/base/Numbers.h"

namespace app {

using namespace document;

namespace {

// `downloaded` runs only when a picture has arrived. An address that isn't a URL and a failed
// download both end here without a call, so nothing that has to happen either way can be hung on
// it.
void DownloadAvatar(const std::string& url, bool showError, std::function<void(Ref<Texture>)> downloaded) {
    if (!UrlHelper::IsUrl(url)) return;  // an answer names no file of this device
    const auto take = [downloaded](Ref<Texture> picture, Ref<WebRequest>) {
        if (picture) downloaded(picture);
    };
    // The random parameter makes each request's address a new one, so a copy cached under the
    // plain address can't come back in place of the present picture.
    DownloadManager::DownloadTexture(UrlHelper::AppendRandomParamToUrl(url), take, false, showError);
}

// It may be see-through.
std::string AvatarBytes(const Ref<Texture>& picture) {
    // The painting is done on a clone because the caller still owns `picture` and may be showing
    // it. JPEG has no transparency, so the white has to be there before the encoding.
    const auto own = TextureUtils::GetClone(picture);
    TextureUtils::PutOnWhite(*own);
    return TextureUtils::SaveAsJpeg(own);
}

}  // namespace

// The provider is asked first, and its result goes on to ProcessAfterSignIn with the same
// callback. Without a connection the callback gets false at once; for SignInType::None it isn't
// called at all.
void UserProfile::SignIn(SignInType type, Done callback) {
    if (type == SignInType::None) return;
    if (!Connection::Require()) return callback ? callback(false) : void();
    SignInProvider::Of(type).LoadUserInfo(
        [type, callback](bool success) { ProcessAfterSignIn(success, type, callback); });
}

// The steps build on each other: the provider's success, then the backend's token, then the forced
// exchange of the profile, then avatar and rankings. The callback's true means that a token came
// and that the exchange is over; SaveChanges hands on no result, so it doesn't tell whether the
// upload succeeded.
void UserProfile::ProcessAfterSignIn(bool success, SignInType signInType, Done callback) {
    if (!callback) callback = [](bool) {};
    const std::string category = signInType == SignInType::None ? "Unidentified" : NameOf(signInType);
    AppAnalytics::LogEvent(category, success ? "LoginSuccess" : "LoginCancel", Current().email);
    if (!success) {
        // Who is signed in with one provider and turns back from another stays signed in.
        if (UserToken().empty()) Current().SetUserSignInType(SignInType::None);
        return callback(false);
    }
    const auto takeToken = [=](const std::string& token) {
        // Whoever goes on with a former sign-in, but in another account, has lost that one at the backend.
        const std::string former = UserToken().empty() ? "" : Current().ServerUserId();
        // `former` has to be read before this line, since it counts only while the old token is
        // still in place.
        SetUserToken(token);
        // The provider's id may be filled in already, but IsAuthenticated() also needs the
        // matching type. Setting None for an empty token therefore keeps the user signed out.
        Current().SetUserSignInType(token.empty() ? SignInType::None : signInType);
        if (token.empty()) {
            NotificationBox::Show("#SignInFailed", true);
            callback(false);
            return ErrorHelper::LogError("LoginSuccess, but user token IsNullOrEmpty, type:" + category);
        }
        // The id is compared only after the exchange, when the backend's answer may have changed
        // it. With a former id of "17", an id of "42" makes the projects forget what they had
        // under "17"; "17" again, or no former token, leaves them alone.
        SaveChanges(true, [callback, former] {
            if (!former.empty() && Current().ServerUserId() != former) ProjectsSyncController::ForgetServerIds(former);
            Current().UpdateSocialAvatar();
            Current().RefreshUserTop(true);
            callback(true);
        });
    };
    StartRoutine(ServerApi::Host(), ServerApi::SendAccessTokenRequest(signInType, takeToken));
}

// Reset runs twice in a sign-out: here at once, without an upload, and again with one when the
// backend has answered. A single sign-out thus raises signOuts_ by two, while signOutsUnderWay_
// goes from 0 to 1 and back.
void UserProfile::SignOut(Done callback) {
    AccountHooks::ClearNotifications();
    ++Current().signOutsUnderWay_;
    StartRoutine(ServerApi::Host(), AccountApi::LogOutDevice([callback](bool success) {
                     // Once more: an answer that was under way may have brought the account back.
                     Current().Reset(true, [callback, success] {
                         // Counted down only when the second Reset has finished its upload, so
                         // IsSigningOut() holds until then. Listeners hear of the changed id after
                         // that, and find the sign-out complete.
                         --Current().signOutsUnderWay_;
                         Current().OnUserIdChanged();
                         if (callback) callback(success);
                     });
                 }));
    Current().Reset(false, nullptr);
}

// Raising signOuts_ makes each request that noted the earlier number drop its answer. Both ways
// clear the same fields and save; only with `saveChanges` are the rewards reset, the empty profile
// uploaded and the rankings asked for. The password isn't in the list, as it belongs to the
// installation.
void UserProfile::Reset(bool saveChanges, std::function<void()> callback) {
    ++signOuts_;
    for (std::string* text : {&email, &fullName, &firstName, &lastName, &aboutText, &facebookUserId, &googleUserId,
                              &appleUserId, &facebookAccessToken, &googleAccessToken, &appleIdentityToken,
                              &socialAvatarUrl, &customAvatarUrl, &followings, &favorites, &serverUserId_})
        text->clear();
    followersCount = skills = App::Session().skillsCount = 0;
    skillLevel = 1;
    userTop = nullptr;  // with their friends
    SetUserToken("");
    SetUserSignInType(SignInType::None);
    UpdateLocalAvatar("");
    UpdateModels(nullptr, false);
    if (!saveChanges) {
        Save();  // the application may end before the backend has answered
        return callback ? callback() : void();
    }
    AccountHooks::ResetRewards();
    SaveChanges(true, std::move(callback));
    RefreshUserTop(true);
}

void UserProfile::AppLoaded(bool versionUpdated) {
    ReloadAvatar();
    AddSkillsDefaults();
    RefreshUserTop(false);
    if (versionUpdated) SaveChanges(true);
}

// ---- The avatar --------------------------------------------------------------------------------------------------

std::string UserProfile::AvatarLocalPath() { return DataFolder() / "Avatar.jpg"; }
std::string UserProfile::AvatarPath() const { return FileExists(AvatarLocalPath()) ? AvatarLocalPath() : ""; }

// The cache entry has the file's path as its key and must change together with the file, or a
// deleted or replaced picture could still be served from the cache.
void UserProfile::UpdateLocalAvatar(const std::string& bytes) {
    if (bytes.empty()) {
        DeleteFileOrFolder(AvatarLocalPath());
        CacheProvider::RemoveItem(AvatarLocalPath());
    } else {
        WriteFile(AvatarLocalPath(), bytes);
        CacheProvider::SaveItem(AvatarLocalPath(), bytes, false);
    }
}

void UserProfile::TakeCustomAvatar(const std::string& url) {
    // The new address is stored and the old one compared in a single step. From "a" to "a" nothing
    // happens; from "a" to "" the local file, if there is one, is uploaded again; from "a" or ""
    // to "b" the file is deleted and "b" fetched.
    if (std::exchange(customAvatarUrl, url) == url) return;
    // An account keeps its picture for good: this one has taken the place of one that the backend has lost.
    if (url.empty())
        return AvatarPath().empty() ? void() : UploadCustomAvatar(TextureUtils::LoadFromDisk(AvatarPath()), false);
    UpdateLocalAvatar("");  // while there is none, each start tries again
    FetchCustomAvatar();
}

void UserProfile::FetchCustomAvatar() {
    DownloadAvatar(customAvatarUrl, false, [this, url = customAvatarUrl](Ref<Texture> picture) {
        // The address may have changed during the download, through a newer avatar or a sign-out
        // that emptied it. The late picture must not overwrite what belongs to the present one.
        if (url != customAvatarUrl) return;
        UpdateLocalAvatar(AvatarBytes(picture));
        CustomAvatarLoaded.Raise();
    });
}

void UserProfile::UpdateSocialAvatar() {
    if (IsCustomUser()) return;
    DownloadAvatar(socialAvatarUrl, true, [this, asked = signOuts_](Ref<Texture> picture) {
        // Both conditions are tested again because the download takes time: the user may have
        // uploaded an own picture meanwhile, which takes precedence, or signed out, and then this
        // picture would be uploaded for the next account.
        if (asked != signOuts_ || IsCustomUser()) return;
        const std::string bytes = AvatarBytes(picture);
        AccountApi::UploadAvatar(bytes, true, nullptr);
        UpdateLocalAvatar(bytes);
    });
}

void UserProfile::ReloadAvatar() {
    if (!IsAuthenticated() || !ServerApi::HasBackend()) return;
    // An own picture is fetched only while its file is missing, which makes up for a download that
    // failed in an earlier run. A provider's picture is asked for again at each start.
    if (IsCustomUser()) return AvatarPath().empty() ? FetchCustomAvatar() : void();
    if (socialAvatarUrl.empty() && IsGoogleUser()) socialAvatarUrl = Settings::GetString("GoogleAvatarUrl");
    if (socialAvatarUrl.empty() && IsFacebookUser())
        socialAvatarUrl = FacebookController::AvatarPicture(facebookUserId, facebookAccessToken);
    UpdateSocialAvatar();
}

void UserProfile::UploadCustomAvatar(const Ref<Texture>& texture, bool showNotifications) {
    if (!texture) return;
    const std::string bytes = AvatarBytes(texture);
    // Address, file and event change only after the backend has given an address, so a failed
    // upload leaves the former avatar in place. An answer that comes after a sign-out is dropped
    // without a notification.
    AccountApi::UploadAvatar(bytes, false, [=, this, asked = signOuts_](bool success, int, const std::string& text) {
        if (asked != signOuts_) return;
        const Json answer = ParseJson(text);
        if (success && !answer.is_object()) ErrorHelper::LogError("The answer to an avatar is unreadable");
        const std::string url = JsonText(answer, "avatar");
        // The address decides here, not `success`: without one there is nothing that
        // customAvatarUrl could point to.
        if (url.empty()) {
            if (showNotifications) NotificationBox::Show("#CheckInternetConnectionAndTryAgain", true);
            return;
        }
        customAvatarUrl = url;
        UpdateLocalAvatar(bytes);
        Save();
        CustomAvatarLoaded.Raise();
        if (showNotifications) RateAppController::ShowReviewNotification("CustomAvatar", 1);
    });
}

}  // namespace app
