/*
 * Turns JSON into records of people, full profiles and rankings, and writes a person back as pairs
 * of text. Read keeps what an object holds and gives null for anything else, whereas Deserialize
 * falls back to the application's own record when there is no id. FixCurrent makes a record fit to
 * show, and puts the live data of UserProfile in place of a record that IsCurrent recognizes as
 * the user's. LoadAvatar chooses between built-in pictures and a download. The follow lists are
 * changed first and their events raised afterwards, so listeners see the new state.
 */
#include "app/server/account/UserTopInfo.h"

#include <nlohmann/json.hpp>

#include "app/server/account/PlainAvatars.h"
#include "app/server/account/UserProfile.h"
#include "app/server/downloads/ImagesApi.h"
#include "app/server/downloads/UrlHelper.h"
#include "document/core/Device.h"
#include "document/core/Settings.h"
#include "engine/base/Text.h"

namespace app {

using namespace document;

namespace {

// Keeps "no text" apart from "empty text": a missing key or a number gives nullopt, while "" stays
// "". FixCurrent relies on that difference for `name`.
std::optional<std::string> TextOnly(const Json& object, std::string_view key) {
    const Json& value = JsonMember(object, key);
    return value.is_string() ? std::optional(value.get<std::string>()) : std::nullopt;
}

// A missing or malformed list comes out empty, and entries that aren't objects are left out, so
// the result holds no null. People may hold lists of people themselves; the recursion through
// ReadFields ends where the JSON does.
UserTopInfo::List ReadPeople(const Json& object, std::string_view key) {
    UserTopInfo::List people;
    if (const Json& list = JsonMember(object, key); list.is_array())
        for (const Json& entry : list)
            if (const auto person = UserTopInfo::Read(entry)) people.push_back(person);
    return people;
}

}  // namespace

// Someone without an account is known by the device, and then id, device and name must all agree.
// Otherwise one of the user's own ids has to equal the record's id or account id. Empty own ids
// are passed over, since they would match every record that lacks an accountId.
bool UserTopInfo::IsCurrent() const {
    const UserProfile& user = UserProfile::Current();
    const std::string device = Device::UniqueIdentifier();
    if (id == device && deviceId == device && Name() == user.DisplayName()) return true;
    return std::ranges::any_of(
        std::array{&user.ServerUserId(), &user.facebookUserId, &user.googleUserId, &user.appleUserId},
        [&](const std::string* own) { return !own->empty() && (*own == id || *own == accountId); });
}

bool UserTopInfo::IsCurrentSigned() const { return IsCurrent() && UserProfile::Current().IsAuthenticated(); }
bool UserTopInfo::IsCurrentUnsigned() const { return IsCurrent() && !UserProfile::Current().IsAuthenticated(); }

// Each call makes a new record, so a caller may change what it gets without touching anyone
// else's.
Ref<UserTopInfo> UserTopInfo::QuenderbyUser() {
    const auto record = Make<UserTopInfo>();
    record->id = "quenderby";
    record->name = Settings::AppName();
    record->avatar = Settings::App() == Settings::AppType::All
                         ? "Assets/Resources/Gui/Icons2/quenderby-avatar@2x.png"
                         : "Assets/Resources/Gui/Icons2/quenderby-kitchen-avatar@2x.png";
    record->loggedIn = false;
    record->isQuenderby_ = true;
    return record;
}

// The order matters: the name is filled from the username first, because IsCurrent may compare
// names, and the later tests then look at whichever record was chosen. The given record itself is
// changed, unless it is null.
Ref<UserTopInfo> UserTopInfo::FixCurrent(Ref<UserTopInfo> record) {
    if (!record) return QuenderbyUser();
    if (IsBlank(record->Name()) && !record->username.empty()) record->name = record->username;
    if (record->IsCurrent()) record = UserProfile::Current().UserTopInfo();
    if (Contains(record->avatar, "/anonymous/")) record->loggedIn = false;
    // A name that is set but empty still counts as a name here. With "" and an avatar the record
    // stays; with a blank name and a blank avatar, or with no name at all, the application's
    // record takes its place.
    const bool hasName = record->name || !record->Name().empty();
    return hasName && !(IsBlank(record->Name()) && IsBlank(record->avatar)) ? record : QuenderbyUser();
}

Ref<UserTopInfo> UserTopInfo::Deserialize(const Json& dictionary) {
    const auto has = [&](const char* key) { return dictionary.contains(key); };
    const auto record = Make<UserTopInfo>();
    // The first key that is present decides, whatever it holds: with a null accountId and an id of
    // "7" the result is empty, and the application's record is returned.
    record->id = TextOnly(dictionary, has("accountId") ? "accountId" : has("userId") ? "userId" : "id").value_or("");
    if (record->id.empty()) return QuenderbyUser();
    // Here too the first key present decides. Without first and last name the joined text is a
    // single space, which is why FixCurrent tests with IsBlank and not for emptiness.
    record->name = has("username")   ? TextOnly(dictionary, "username")
                   : has("fullName") ? TextOnly(dictionary, "fullName")
                                     : JsonText(dictionary, "firstName") + " " + JsonText(dictionary, "lastName");
    record->deviceId = TextOnly(dictionary, "deviceId").value_or("");
    record->avatar = TextOnly(dictionary, "avatar").value_or("");
    record->loggedIn = JsonBool(dictionary, "loggedIn", true);
    record->skills = JsonInt(dictionary, "skills");
    record->skillLevel = JsonInt(dictionary, "skillLevel");
    return record;
}

// "userId" and "fullName" are among the keys that Deserialize accepts, so a key renamed here has
// to be renamed there. Points and level are written only above zero; the device's id and the
// accountId aren't written.
void UserTopInfo::Serialize(std::map<std::string, std::string>& dictionary) const {
    dictionary["userId"] = id;
    dictionary["fullName"] = Name();
    dictionary["avatar"] = avatar;
    dictionary["loggedIn"] = loggedIn ? "True" : "False";
    if (skills > 0) dictionary["skills"] = std::to_string(skills);
    if (skillLevel > 0) dictionary["skillLevel"] = std::to_string(skillLevel);
}

Ref<UserTopInfo> UserTopInfo::Read(const Json& json) {
    if (!json.is_object()) return nullptr;
    const auto record = Make<UserTopInfo>();
    record->ReadFields(json);
    return record;
}

// Shared with UserInfo::Read, which adds its own fields afterwards. A record that says nothing
// about loggedIn counts as signed in.
void UserTopInfo::ReadFields(const Json& json) {
    name = TextOnly(json, "name");
    username = JsonText(json, "username");
    id = JsonText(json, "id");
    accountId = JsonText(json, "accountId");
    skills = JsonInt(json, "skills");
    skillLevel = JsonInt(json, "skillLevel");
    avatar = JsonText(json, "avatar");
    location = JsonText(json, "location");
    about = JsonText(json, "about");
    loggedIn = JsonBool(json, "loggedIn", true);
    admin = JsonBool(json, "admin");
    following = ReadPeople(json, "following");
    followers = ReadPeople(json, "followers");
    deviceId = JsonText(json, "deviceId");
}

// For a built-in picture the callback may run before this method returns, for a download it can
// come later; callers must cope with both. A failed download gives the plain person, so the
// callback isn't left without a picture on that account.
void UserTopInfo::LoadAvatar(std::function<void(Ref<Texture>)> callback) const {
    if (!callback) return;
    // The designs that a new backend comes with belong to an account of that name, which nobody else can take.
    if (avatar == QuenderbyUser()->avatar || (avatar.empty() && Name() == "Marbelvine"))
        return callback(PlainAvatars::Application());
    // Other people's records name no file of this device, and one's own picture goes with signing out.
    if (!UrlHelper::IsUrl(avatar) && avatar != UserProfile::Current().AvatarPath())
        return callback(PlainAvatars::Person());
    ImagesApi::DownloadAndCacheTexture(
        avatar, [callback](Ref<Texture> picture) { callback(picture ? picture : PlainAvatars::Person()); },
        {.asap = true});
}

void UserTopInfo::UpdateFollowing(Ref<UserTopInfo> other) {
    UpdateFollowList(following, std::move(other));
    FollowingUpdated.Raise();
}

void UserTopInfo::UpdateFollower(Ref<UserTopInfo> other) {
    UpdateFollowList(followers, std::move(other));
    FollowerUpdated.Raise();
}

// Works as a switch: the first call with a person adds them, a second with the same id, avatar and
// username removes them. `other` must not be null, since the comparison reads from it, and it may
// be moved away only after the search is done.
void UserTopInfo::UpdateFollowList(List& list, Ref<UserTopInfo> other) {
    const auto found = std::ranges::find_if(list, [&](const Ref<UserTopInfo>& entry) {
        return entry->UserId() == other->UserId() && entry->avatar == other->avatar &&
               entry->username == other->username;
    });
    if (found == list.end()) list.push_back(std::move(other));
    else list.erase(found);
}

Ref<UserInfo> UserInfo::Read(const Json& json) {
    if (!json.is_object()) return nullptr;
    const auto record = Make<UserInfo>();
    record->ReadFields(json);
    record->firstName = JsonText(json, "firstName");
    record->lastName = JsonText(json, "lastName");
    record->email = JsonText(json, "email");
    if (const Json& projects = JsonMember(json, "projects"); projects.is_array())
        for (const Json& project : projects)
            if (project.is_object())
                record->projects.push_back({JsonText(project, "id"), JsonText(project, "name"),
                                            JsonText(project, "image"), JsonText(project, "thumb")});
    return record;
}

// Only something other than an object gives null. Each list is read by itself and is empty when
// missing, so whoever has a response can walk through `friends` without further checks.
Ref<UserTopResponse> UserTopResponse::Read(const Json& json) {
    if (!json.is_object()) return nullptr;
    const auto lists = Make<UserTopResponse>();
    lists->top = ReadPeople(json, "top");
    lists->countryTop = ReadPeople(json, "countryTop");
    lists->weekTop = ReadPeople(json, "weekTop");
    lists->friends = ReadPeople(json, "friends");
    lists->cityTop = ReadPeople(json, "cityTop");
    lists->topPosition = JsonInt(json, "topPosition");
    lists->countryTopPosition = JsonInt(json, "countryTopPosition");
    lists->weekTopPosition = JsonInt(json, "weekTopPosition");
    lists->cityTopPosition = JsonInt(json, "cityTopPosition");
    lists->friendsPosition = JsonInt(json, "friendsPosition");
    lists->country = JsonText(json, "country");
    lists->city = JsonText(json, "city");
    lists->topTotal = JsonInt(json, "topTotal");
    lists->weekTopTotal = JsonInt(json, "weekTopTotal");
    lists->countryTopTotal = JsonInt(json, "countryTopTotal");
    lists->cityTopTotal = JsonInt(json, "cityTopTotal");
    return lists;
}

}  // namespace app
