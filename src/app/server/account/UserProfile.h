#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "app/server/account/AssetMetaInfo.h"
#include "app/server/account/SkillValues.h"
#include "app/server/account/UserTopInfo.h"
#include "app/server/api/ServerApi.h"
#include "document/core/Settings.h"

namespace app {

// The person who uses the application on this device, signed in or not. It is read from the preferences when it is
// first asked for; who changes a field calls Save(), or SaveChanges() to let the backend know as well. Password and
// tokens are kept in Secrets.
class UserProfile {
public:
    using Done = std::function<void(bool success)>;
    static constexpr int ProfileUploadPeriodInSec = 60, ProfileSkillsUploadPeriodInSec = 120;

    static UserProfile& Current();

    std::string email, fullName, firstName, lastName, aboutText;
    std::string password;  // of this installation, drawn at random
    std::string facebookUserId, googleUserId, appleUserId;
    std::string facebookAccessToken, googleAccessToken, appleIdentityToken;
    std::string socialAvatarUrl;  // the provider's; may hold its token
    std::string customAvatarUrl;  // the one that the user uploaded
    std::string favorites;        // ids joined by ",", the newest first
    std::string followings;       // ids joined by ","
    // As the backend's last answer to this sign-in had them. What differs was changed here.
    std::string toldFavorites, toldAboutText;
    std::string lastAnswer;  // its id
    int followersCount = 0;
    int skills = 0;  // points within the level
    int skillLevel = 1;
    AssetTable assets;                                            // the user's own models
    Ref<UserTopResponse> userTop;                                 // none before the first answer
    int64_t lastProfileUploadTime = 0, lastSkillsUploadTime = 0;  // local ticks

    // Saved or reset; new rankings were asked for, with or without success; an own avatar was uploaded or has come.
    static inline auto &Updated = *new Event<>(), &TopUpdated = *new Event<>(), &CustomAvatarLoaded = *new Event<>();
    // A frame after the backend's id became known or changed, and when a sign-out is complete.
    static inline auto& UserIdChanged = *new Event<>();
    static inline auto& UserAssetsChanged = *new Event<>();

    void Save();
    // Saves, and uploads when forced or when the last upload is a minute ago. `callback` runs when that is over.
    static void SaveChanges(bool force, std::function<void()> callback = nullptr);

    // ---- Who it is ----
    bool IsAuthenticated() const { return IsFacebookUser() || IsGoogleUser() || IsAppleUser(); }
    bool IsFacebookUser() const { return !facebookUserId.empty() && signInType_ == SignInType::Facebook; }
    bool IsGoogleUser() const { return !googleUserId.empty() && signInType_ == SignInType::Google; }
    bool IsAppleUser() const { return !appleUserId.empty() && signInType_ == SignInType::Apple; }
    bool IsCustomUser() const { return !customAvatarUrl.empty(); }
    bool IsAdmin() const;
    // The backend's id, else the provider's, else the device's.
    std::string UserId() const;
    // For links, addresses and usage events. The device's id opens its projects, so its hash stands for it there.
    static std::string Tellable(const std::string& id);
    const std::string& ServerUserId() const { return serverUserId_; }
    void SetServerUserId(const std::string& id);
    SignInType UserSignInType() const { return signInType_; }
    void SetUserSignInType(SignInType type);
    // The backend's token. Only ServerApi::SetAuthorizationHeader needs it.
    static std::string UserToken();
    static void SetUserToken(const std::string& token);
    // False when this run's backend isn't the one that gave it.
    static bool IsTokenOfThisBackend();
    static std::string DevicePushToken();
    static void SetDevicePushToken(const std::string& token);
    static constexpr document::Setting<std::string> ExportCustomEmail{"ExportCustomEmail"};

    // ---- What others see ----
    // A new record each time.
    Ref<app::UserTopInfo> UserTopInfo() const;
    std::string DisplayName() const;
    std::string City() const;
    std::string Country() const;
    std::string Location() const;
    void SetAboutText(const std::string& about);
    void SetFollowings(const std::string& ids);
    void SetFollowers(const app::UserTopInfo::List& followers);
    // Both, from the user's full profile as the backend has it.
    void TakeFollows(const UserInfo& full);

    std::vector<std::string> FavoritesProjectsIds() const;
    void AddToFavorites(const std::string& id);
    void RemoveFromFavorites(const std::string& id);

    // `models`: the list of the account's answer, or null.
    void UpdateModels(const Json& models, bool fromCache);

    // ---- Points and rankings (UserProfileSkills.cpp) ----
    int SkillPerLevel() const { return SkillValues::GetSkillPerLevel(skillLevel); }
    void AddSkills(int skillAmount, bool showPopup);
    // Without a word, and without an upload. True when they reach the next level.
    bool CountSkills(int amount);
    // A silent one grants its rewards without dialogs, and then follows the user's friends.
    void RefreshUserTop(bool silent);
    // From the second level on: every ten minutes, or once a day for who isn't signed in. It never ends.
    static Routine KeepUserTopFresh();

    // ---- Signing in and out, and the avatar (UserProfileSignIn.cpp) ----
    // Nothing happens for SignInType::None.
    static void SignIn(SignInType type, Done callback);
    // The provider has answered: the backend's token is fetched and the profile exchanged.
    static void ProcessAfterSignIn(bool success, SignInType signInType, Done callback);
    // Takes effect here at once; `callback` tells whether the backend has heard of it.
    static void SignOut(Done callback = nullptr);
    // In this run. What was asked for before the last one is nobody's: neither is its answer for whoever is signed in
    // now, nor is the rest of it to be sent as theirs.
    static int SignOuts() { return Current().signOuts_; }
    // The backend hasn't answered yet. The answer clears the profile once more: nobody signs in before it.
    static bool IsSigningOut() { return Current().signOutsUnderWay_ > 0; }
    void AppLoaded(bool versionUpdated);

    static std::string AvatarLocalPath();
    // Empty while there is no such file.
    std::string AvatarPath() const;
    void UploadCustomAvatar(const Ref<Texture>& texture, bool showNotifications);
    // The account's, by the backend's answer; empty for none. Another one than before is fetched.
    void TakeCustomAvatar(const std::string& url);

private:
    UserProfile() = default;
    void Init();
    SignInType GetDefaultUserSignInType() const;
    static std::string GenerateRandomPassword();
    void OnUserIdChanged();

    void AddSkillsDefaults();
    void SaveSkillsChanges();
    void FollowFriends();

    void Reset(bool saveChanges, std::function<void()> callback);
    void FetchCustomAvatar();
    void UpdateSocialAvatar();
    void ReloadAvatar();
    // Empty bytes delete it.
    void UpdateLocalAvatar(const std::string& bytes);

    std::string serverUserId_;
    SignInType signInType_ = SignInType::None;
    std::string userToken_;
    int signOuts_ = 0, signOutsUnderWay_ = 0;
};

}  // namespace app
