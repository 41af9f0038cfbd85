#include "app/server/account/UserProfile.h"

#include <nlohmann/json.hpp>

#include "app/server/account/AccountApi.h"
#include "app/server/api/ServerAddresses.h"
#include "app/server/assets/AssetInfoStorage.h"
#include "app/server/assets/ImportServiceApi.h"
#include "app/server/assets/UserAssetEntityStorage.h"
#include "app/server/services/IpLocationController.h"
#include "app/shell/prompts/RateAppController.h"
#include "document/core/AppAnalytics.h"
#include "document/core/CacheProvider.h"
#include "document/core/Device.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "engine/base/Clock.h"
#include "engine/base/Masking.h"
#include "engine/base/PerRun.h"
#include "engine/base/Text.h"
#include "engine/resources/Preferences.h"

namespace app {

using namespace document;

namespace {

constexpr const char* kModelsItem = AssetInfoStorage::StoredListKey;
constexpr Setting<std::string> kDeviceToken{"DeviceToken"}, kTokenServer{"UserTokenServer"};

constexpr std::pair<const char*, std::string UserProfile::*> kTexts[] = {
    {"Email", &UserProfile::email},
    {"FacebookUserName", &UserProfile::fullName},
    {"FacebookFirstName", &UserProfile::firstName},
    {"FacebookLastName", &UserProfile::lastName},
    {"FacebookUserId", &UserProfile::facebookUserId},
    {"Favorites", &UserProfile::favorites},
    {"GoogleUserId", &UserProfile::googleUserId},
    {"AppleUserId", &UserProfile::appleUserId},
    {"AboutText", &UserProfile::aboutText},
    {"ToldFavorites", &UserProfile::toldFavorites},
    {"ToldAboutText", &UserProfile::toldAboutText},
    {"LastProfileAnswer", &UserProfile::lastAnswer},
    {"Followings", &UserProfile::followings},
    {"CustomAvatar", &UserProfile::customAvatarUrl}};
constexpr std::pair<const char*, std::string UserProfile::*> kSecrets[] = {
    {"Password", &UserProfile::password},
    {"FacebookAccessToken", &UserProfile::facebookAccessToken},
    {"SocialAvatarUrl", &UserProfile::socialAvatarUrl}};

struct Loaded {
    std::unique_ptr<UserProfile> profile;
    std::map<std::string, std::string> secrets;  // as they are stored: the keyring is too slow to ask each time
};

Loaded& Now() {
    static PerRun<Loaded> loaded;
    return *loaded;
}

std::string ReadSecret(const std::string& key) {
    std::optional<std::string> secret = Secrets::Get(key);
    if (Settings::HasKey(key)) {  // an earlier version kept it there
        if (!secret) secret = Settings::GetString(key);
        if (Secrets::Set(key, *secret)) Settings::ResetSetting(key);
    }
    return Now().secrets[key] = secret.value_or("");
}

void WriteSecret(const std::string& key, const std::string& secret) {
    if (Now().secrets[key] != secret && (secret.empty() ? Secrets::Delete(key) : Secrets::Set(key, secret)))
        Now().secrets[key] = secret;
}

// Each write goes to the disk, and the profile is saved whenever a point is earned.
void WriteText(const std::string& key, const std::string& text) {
    if (Settings::GetString(key) != text) Settings::SetString(key, text);
}
void WriteNumber(const std::string& key, int number, int fallback = 0) {
    if (Settings::GetInt(key, fallback) != number) Settings::SetInt(key, number);
}

Routine InNextFrame(std::function<void()> action) {
    co_await NextFrame();
    action();
}

AssetTable ReadAssets(const Json& models) {
    AssetTable table = ImportServiceApi::ParseAssets(models);
    if (!models.is_null()) AssetInfoStorage::AddTemporaryTo(table);
    return table;
}

Routine AssetsChanged(AssetTable changed) {
    co_await NextFrame();
    co_await UserAssetEntityStorage::DownloadUserAssets(changed, false);
    UserProfile::UserAssetsChanged.Raise();
}

}  // namespace

UserProfile& UserProfile::Current() {
    if (Now().profile) return *Now().profile;
    Now().profile.reset(new UserProfile());
    UserProfile& profile = *Now().profile;
    profile.Init();
    if (profile.IsAuthenticated() && profile.userToken_.empty()) {
        ErrorHelper::LogError("user IsAuthenticated, but UserToken IsNullOrEmpty(get Current)");
        SignOut();
    }
    return profile;
}

void UserProfile::Init() {
    for (const auto& [key, field] : kTexts) this->*field = Settings::GetString(key);
    for (const auto& [key, field] : kSecrets) this->*field = ReadSecret(key);
    if (password.empty()) password = GenerateRandomPassword();
    lastProfileUploadTime = Settings::GetDateTime("LastProfileUploadTime", 0, true);
    lastSkillsUploadTime = Settings::GetDateTime("LastSkillsUploadTime", 0, true);
    followersCount = Settings::GetInt("FollowersCount");
    skills = Settings::GetInt("Skills");
    skillLevel = Settings::GetInt("SkillLevel", 1);
    SetServerUserId(Settings::GetString("ServerUserId"));

    signInType_ = GetDefaultUserSignInType();
    for (const SignInType type : {SignInType::Facebook, SignInType::Google, SignInType::Apple, SignInType::None})
        if (Settings::GetString("UserSignInType") == NameOf(type)) signInType_ = type;
    userToken_ = ReadSecret("UserToken");
    if (Contains(userToken_, ": ")) {  // an error's text, once taken for a token
        SetUserToken("");
        SetUserSignInType(SignInType::None);
    }
    if (!userToken_.empty() && kTokenServer().empty()) SetUserToken(userToken_);  // an earlier version's
    UpdateModels(nullptr, true);
}

void UserProfile::Save() {
    for (const auto& [key, field] : kTexts) WriteText(key, this->*field);
    for (const auto& [key, field] : kSecrets) WriteSecret(key, this->*field);
    WriteText("LastProfileUploadTime", std::to_string(lastProfileUploadTime));
    WriteText("LastSkillsUploadTime", std::to_string(lastSkillsUploadTime));
    WriteText("Location", Location());
    WriteText("ServerUserId", serverUserId_);
    WriteNumber("FollowersCount", followersCount);
    WriteNumber("Skills", skills);
    WriteNumber("SkillLevel", skillLevel, 1);
    Updated.Raise();
}

void UserProfile::SaveChanges(bool force, std::function<void()> callback) {
    UserProfile& profile = Current();
    profile.Save();
    AccountApi::NoteUnsentChanges();
    const int64_t now = Clock::LocalNow();
    const bool isDue = now - profile.lastProfileUploadTime > ProfileUploadPeriodInSec * Clock::kTicksPerSecond;
    if (!ServerApi::HasBackend() || !(isDue || force)) return callback ? callback() : void();
    profile.lastProfileUploadTime = profile.lastSkillsUploadTime = now;
    StartRoutine(ServerApi::Host(), AccountApi::SubmitCurrentUserProfileChanges([callback](bool success) {
                     if (success) Current().Save();
                     if (callback) callback();
                 }));
}

// ---- Who it is ---------------------------------------------------------------------------------------------------

bool UserProfile::IsAdmin() const {
    const std::vector<std::string>& ids = ServerAddresses::Current().administratorIds;
    return (Settings::IsDebug() && Settings::IsDebugAdmin) || std::ranges::find(ids, UserId()) != ids.end();
}

std::string UserProfile::UserId() const {
    return !serverUserId_.empty() ? serverUserId_
           : IsFacebookUser()     ? facebookUserId
           : IsGoogleUser()       ? googleUserId
           : IsAppleUser()        ? appleUserId
                                  : Device::UniqueIdentifier();
}

std::string UserProfile::Tellable(const std::string& id) {
    return id == Device::UniqueIdentifier() ? Sha256Hex(id) : id;
}

void UserProfile::SetServerUserId(const std::string& id) {
    if (std::exchange(serverUserId_, id) == id || id.empty()) return;
    StartRoutine(ServerApi::Host(), InNextFrame([] { Current().OnUserIdChanged(); }));
}

void UserProfile::OnUserIdChanged() {
    AppAnalytics::UpdateUserId(Tellable(UserId()));
    UserIdChanged.Raise();
}

SignInType UserProfile::GetDefaultUserSignInType() const {
    return !facebookUserId.empty() ? SignInType::Facebook
           : !googleUserId.empty() ? SignInType::Google
           : !appleUserId.empty()  ? SignInType::Apple
                                   : SignInType::None;
}

void UserProfile::SetUserSignInType(SignInType type) { WriteText("UserSignInType", NameOf(signInType_ = type)); }

std::string UserProfile::UserToken() { return Current().userToken_; }

void UserProfile::SetUserToken(const std::string& token) {
    Current().toldFavorites = Current().toldAboutText = Current().lastAnswer = "";
    WriteSecret("UserToken", Current().userToken_ = token);
    if (!token.empty()) kTokenServer.Set(ServerApi::BackendServerUrl());
}

bool UserProfile::IsTokenOfThisBackend() { return kTokenServer() == ServerApi::BackendServerUrl(); }

std::string UserProfile::DevicePushToken() { return kDeviceToken(); }

void UserProfile::SetDevicePushToken(const std::string& token) {
    kDeviceToken.Set(token);
    if (!token.empty()) SaveChanges(false);
}

std::string UserProfile::GenerateRandomPassword() {
    return Replaced(Replaced(ToBase64(UnguessableBytes(16)), "=", ""), "+", "");
}

// ---- What others see ---------------------------------------------------------------------------------------------

Ref<UserTopInfo> UserProfile::UserTopInfo() const {
    const auto record = Make<app::UserTopInfo>();
    record->name = DisplayName();
    record->id = UserId();
    record->deviceId = Device::UniqueIdentifier();
    record->skills = skills;
    record->skillLevel = skillLevel;
    record->avatar = AvatarPath();
    record->location = Location();
    record->about = aboutText;
    record->loggedIn = IsAuthenticated();
    record->admin = IsAdmin();
    return record;
}

std::string UserProfile::DisplayName() const { return fullName.empty() ? I18n::Translate("#Me") : fullName; }

std::string UserProfile::City() const {
    return userTop && !userTop->city.empty() ? userTop->city : IpLocationController::City();
}

std::string UserProfile::Country() const {
    return userTop && !userTop->country.empty() ? userTop->country : IpLocationController::Country();
}

std::string UserProfile::Location() const {
    std::vector<std::string> parts = {City(), Country()};
    std::erase(parts, "");
    return Join(parts, ", ");
}

void UserProfile::SetAboutText(const std::string& about) {
    if (std::exchange(aboutText, about) == about) return;
    SaveChanges(true, [] { RateAppController::ShowReviewNotification("AboutText", 1); });
}

void UserProfile::SetFollowings(const std::string& ids) {
    followings = ids;
    SaveChanges(false);
}

void UserProfile::SetFollowers(const app::UserTopInfo::List& followers) {
    followersCount = int(followers.size());
    Save();
}

std::vector<std::string> UserProfile::FavoritesProjectsIds() const {
    return favorites.empty() ? std::vector<std::string>() : Split(favorites, ",");
}

void UserProfile::AddToFavorites(const std::string& id) {
    std::vector<std::string> ids = FavoritesProjectsIds();
    if (id.empty() || std::ranges::find(ids, id) != ids.end()) return;
    ids.insert(ids.begin(), id);
    favorites = Join(ids, ",");
    SaveChanges(false);
}

void UserProfile::RemoveFromFavorites(const std::string& id) {
    std::vector<std::string> ids = FavoritesProjectsIds();
    const auto found = std::ranges::find(ids, id);
    if (id.empty() || found == ids.end()) return;
    ids.erase(found);
    favorites = Join(ids, ",");
    SaveChanges(false);
}

void UserProfile::UpdateModels(const Json& given, bool fromCache) {
    Json models = given;
    if (fromCache) {
        const auto stored = CacheProvider::Exists(kModelsItem) ? CacheProvider::GetItem(kModelsItem) : std::nullopt;
        models = ParseJson(stored.value_or(""));
        if (stored && !models.is_array()) ErrorHelper::LogError("The stored list of the user's models is unreadable");
    }
    if (!models.is_array()) models = nullptr;

    // The records are shared, and reading the list writes into them.
    std::map<std::string, int64_t> editedBefore;
    for (const auto& [id, info] : assets) editedBefore[id] = info->lastEdited;
    if (!Guarded("The list of the user's models", [&] { assets = ReadAssets(models); })) return;
    AssetTable changed;
    for (const auto& [id, info] : assets)
        if (!editedBefore.contains(id) || info->lastEdited > editedBefore[id]) changed.Set(id, info);
    StartRoutine(ServerApi::Host(), AssetsChanged(std::move(changed)));

    if (models.is_null()) CacheProvider::RemoveItem(kModelsItem);
    else if (!fromCache) CacheProvider::SaveItem(kModelsItem, WriteJson(models), true);
}

}  // namespace app
