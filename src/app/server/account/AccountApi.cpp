/*
 * Carries changes of the account to the backend and merges what it answers into the profile on
 * this device. A change waits for the one Turn, and the two uploads then take a snapshot of what
 * they send and await the request. Their answer is taken in only while the same token is in use.
 * Comparing the profile with the snapshot shows what the user did during the request, and that is
 * laid over the answer. Signing out builds its last upload before it waits, and keeps a copy that
 * a later sign-in to the same account merges back.
 */
#include "app/server/account/AccountApi.h"

#include <algorithm>
#include <limits>

#include <nlohmann/json.hpp>

#include "app/server/account/SignInDialogController.h"
#include "app/server/account/UserProfile.h"
#include "app/server/assets/AssetInfoStorage.h"
#include "app/server/assets/ImportServiceApi.h"
#include "document/core/Device.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/core/MergedList.h"
#include "engine/base/Text.h"

namespace app {

using namespace document;

namespace {

// Set by NoteUnsentChanges and cleared by TakeProfile. LogOutDevice reads it to decide whether a
// last upload is needed.
constexpr Setting<bool> kHasUnsentChanges{"ProfileHasUnsentChanges"};

// The right to change the account, for as long as it lives. It is given up before a callback runs.
class Turn {
public:
    static inline bool isTaken = false;
    // Looks once a frame. The constructor doesn't check whether the turn is free, so a Turn has to
    // be made right after this wait, with no other co_await in between, or two routines could both
    // believe they hold it.
    static Routine Waiting() {
        while (isTaken) co_await NextFrame();
    }

    Turn() { isTaken = true; }
    ~Turn() { GiveUp(); }
    Turn(const Turn&) = delete;
    void GiveUp() {
        // The destructor runs after an explicit GiveUp too. By then another routine may hold the
        // turn, and the exchange keeps this one from releasing it a second time.
        if (std::exchange(isMine_, false)) isTaken = false;
    }

private:
    bool isMine_ = true;
};

// What the user can change while an upload is under way. The answer to that upload knows nothing of it.
struct Sent {
    // The initialisers read the current profile, so `Sent()` is always a snapshot of the moment it
    // is made. Comparing an older one with a fresh one tells whether anything changed since.
    std::string favorites = UserProfile::Current().favorites, aboutText = UserProfile::Current().aboutText;
    int skills = UserProfile::Current().skills, skillLevel = UserProfile::Current().skillLevel;
    std::string token = UserProfile::UserToken();

    // Somebody signed in or out meanwhile: the answer is about another account.
    bool IsOutdated() const { return token != UserProfile::UserToken(); }
    friend bool operator==(const Sent&, const Sent&) = default;
};

// Reads the profile and the token at the moment of the call and sends nothing yet. LogOutDevice
// relies on this to hold on to a request while it waits for its turn.
Ref<WebRequest> ProfileRequest() {
    const UserProfile& profile = UserProfile::Current();
    nlohmann::ordered_json body = {{"room", Settings::AppId()},
                                   {"appVersion", Settings::AppVersion},
                                   {"device", Device::UniqueIdentifier()},
                                   {"deviceBundle", Settings::BundleId()},
                                   {"devicePlatform", Device::IsMobile() ? "android" : ""},
                                   {"email", profile.email},
                                   {"password", profile.password},
                                   {"gml", profile.googleUserId},
                                   {"fbl", profile.facebookUserId},
                                   {"aid", profile.appleUserId},
                                   {"firstName", profile.firstName},
                                   {"lastName", profile.lastName},
                                   {"username", profile.fullName},
                                   {"lang", I18n::LanguageCodeUI()},
                                   {"favourites", profile.favorites},
                                   {"culture", I18n::CultureName()},
                                   {"skills", profile.skills},
                                   {"skillLevel", profile.skillLevel},
                                   {"about", profile.aboutText},
                                   {"lastAnswer", profile.lastAnswer}};
    if (const std::string token = UserProfile::DevicePushToken(); !token.empty()) body["deviceToken"] = token;
    // With `replace`, bytes that aren't valid UTF-8 go out as the replacement character. By
    // default dump would throw on them, and one bad character in a name would stop the whole
    // upload.
    const auto request = ServerApi::GetGzipJsonRequest(ServerApi::BackendUrl() + "/accounts/",
                                                       body.dump(-1, ' ', false, Json::error_handler_t::replace));
    ServerApi::Protect(*request);
    ServerApi::SetAuthorizationHeader(*request);
    return request;
}

// Null after a failure.
Json AnswerOf(const WebRequest& request, const std::string& message, bool silent) {
    // ProcessWebError returns true for a failed request. An answer that arrives but isn't a JSON
    // object counts as a failure as well, so callers need only test for an object.
    if (ErrorHelper::ProcessWebError(request, message, {}, silent)) return nullptr;
    Json answer = ParseJson(request.Answer());
    if (answer.is_object()) return answer;
    ErrorHelper::LogError(message + " The answer is unreadable.");
    return nullptr;
}

// Points that were earned meanwhile come on top of the account's.
void TakeSkills(const Json& answer, const Sent& sent) {
    UserProfile& profile = UserProfile::Current();
    // Both sides are turned into totals, because a level may have been passed during the request
    // and the points alone wouldn't compare. With a total of 500 when sent and 530 now, 30 were
    // earned; the account's values are taken and the 30 are counted on top.
    const int64_t earned = SkillValues::GetTotalSkills(profile.skillLevel, profile.skills) -
                           SkillValues::GetTotalSkills(sent.skillLevel, sent.skills);
    // A total that fell, or a gain that doesn't fit an int, leaves the points here as they are,
    // and the answer's points are ignored.
    if (earned < 0 || earned > std::numeric_limits<int>::max()) return;
    if (answer.contains("skills")) profile.skills = JsonInt(answer, "skills");
    if (answer.contains("skillLevel")) profile.skillLevel = JsonInt(answer, "skillLevel");
    if (earned > 0) profile.CountSkills(int(earned));
}

// What somebody signed out with before the backend had heard of it waits for its owner in a setting of their own.
struct Unsent {
    // `setting` is built from `id`, so `id` must stay declared first: members are initialised in
    // the order of their declaration.
    std::string id = UserProfile::Current().ServerUserId(), setting = "UnsentProfile." + id;

    void Keep() const {
        const UserProfile& profile = UserProfile::Current();
        if (id.empty()) return;
        // The told values go along as the common starting point. Without them Take couldn't tell
        // what the user had changed from what the account already held.
        Settings::SetString(setting, WriteJson({{"favourites", profile.favorites},
                                                {"toldFavourites", profile.toldFavorites},
                                                {"about", profile.aboutText},
                                                {"toldAbout", profile.toldAboutText}}));
    }
    void Take() const {
        const Json kept = ParseJson(Settings::GetString(setting));
        if (!kept.is_object()) return;
        // Who left it was never told of their account. It isn't for whoever comes next.
        if (UserProfile::UserToken().empty()) return Forget();
        UserProfile& profile = UserProfile::Current();
        // A three-way merge: the account's list now, the list as the backend had last told it
        // before the sign-out, and the list as the user left it.
        profile.favorites =
            MergedList(profile.favorites, JsonText(kept, "toldFavourites"), JsonText(kept, "favourites"));
        // Texts aren't merged. The kept one wins only if the account still has the text it was
        // based on: with "A" told and "B" kept, an account at "A" gets "B", while one that has
        // moved on to "C" keeps "C".
        if (profile.aboutText == JsonText(kept, "toldAbout")) profile.aboutText = JsonText(kept, "about");
        UserProfile::SaveChanges(false);
        Forget();
    }
    void Forget() const { Settings::ResetSetting(setting); }
};

void TakeProfile(const Json& answer, const Sent& sent) {
    UserProfile& profile = UserProfile::Current();
    const auto take = [&](const char* key, std::string& field) {
        if (answer.contains(key)) field = JsonText(answer, key);
    };
    // Equal snapshots mean that nothing was changed during the request. This must come before the
    // fields below are overwritten, since the answer itself could make them differ. If they do
    // differ, the flag stays for the next upload.
    if (sent == Sent()) kHasUnsentChanges.Set(false);
    take("email", profile.email);
    take("gml", profile.googleUserId);
    take("aid", profile.appleUserId);
    take("fbl", profile.facebookUserId);
    // The id has to be in place before `Unsent()` is made at the end, because it names the setting
    // that is looked up there.
    if (answer.contains("id")) profile.SetServerUserId(JsonText(answer, "id"));
    if (answer.contains("avatar")) profile.TakeCustomAvatar(JsonText(answer, "avatar"));
    take("firstName", profile.firstName);
    take("lastName", profile.lastName);
    take("username", profile.fullName);
    take("answer", profile.lastAnswer);
    // The told fields record what the backend holds, apart from the user's own edits. Unsent
    // stores them at a sign-out as the base of its merge.
    take("favourites", profile.toldFavorites);
    take("about", profile.toldAboutText);
    // What comes from other devices is never dropped: the next upload would count as its removal.
    if (answer.contains("favourites"))
        profile.favorites = MergedList(JsonText(answer, "favourites"), sent.favorites, profile.favorites);
    // An about text that was edited during the request stays; the answer only knows the one
    // before.
    if (profile.aboutText == sent.aboutText) take("about", profile.aboutText);
    TakeSkills(answer, sent);
    Unsent().Take();
}

// By id. None for what the account is just being told: the answer may know of it, or not.
using ModelStates = std::map<std::string, std::optional<AssetStatus>>;
// A missing status never equals a real one, so TakeModels lets the record here win for a model
// that was being submitted when the question was sent.
ModelStates ModelsNow() {
    ModelStates states;
    for (const auto& [id, info] : UserProfile::Current().assets)
        states[id] = ImportServiceApi::IsSubmitting(id) ? std::nullopt : std::optional(info->status);
    return states;
}

// What was imported, changed or deleted here since the question stays so: a model that isn't listed is never finished.
void TakeModels(const Json& answer, const ModelStates& sent) {
    if (!answer.contains("models")) return;
    UserProfile& profile = UserProfile::Current();
    Json models = answer["models"];
    if (models.is_array()) {
        const auto idOf = [](const Json& model) { return JsonText(model, "id"); };
        auto& list = models.get_ref<Json::array_t&>();
        // A model that was known when the question was sent but is gone now was deleted here
        // meanwhile. Left in the list, it would come back.
        std::erase_if(
            list, [&](const Json& model) { return sent.contains(idOf(model)) && !profile.assets.Has(idOf(model)); });
        for (const auto& [id, info] : profile.assets) {
            const auto before = sent.find(id);
            // An unchanged status means the answer is at least as good as the record here, so it
            // stands. If a model went from BundleAwaited to BundleReady during the request, its
            // entry is rewritten below with the status and time from here, or added when the
            // answer lacks it.
            if (AssetInfoStorage::IsTemporary(id) || (before != sent.end() && before->second == info->status)) continue;
            auto entry = std::ranges::find(list, id, idOf);
            if (entry == list.end()) entry = list.emplace(entry);
            *entry = {{"id", id}, {"status", NameOf(info->status)}, {"updated", ToRoundTripText(info->lastEdited)}};
        }
    }
    profile.UpdateModels(models, false);
}

Routine Posting(std::string url, Form fields, ServerApi::AnswerCallback callback) {
    co_await Turn::Waiting();
    // Whoever signed out during the wait isn't asked to sign in again: that sign-in would wait for this turn.
    if (!UserProfile::Current().IsAuthenticated()) co_return callback(false, 0, "");
    // The routine ends as soon as the request is handed over, so the callback shares ownership and
    // holds the turn until the answer. It is a shared pointer because a Turn can't be copied.
    // Should the callback be dropped uncalled, the destructor frees the turn.
    const auto turn = std::make_shared<Turn>();
    ServerApi::SendAuthorizedRequest(
        url, WebRequestMethod::POST,
        [turn, callback](bool success, int status, const std::string& answer) {
            turn->GiveUp();
            callback(success, status, answer);
        },
        fields);
}

// Signing in changes the account too, so it comes before the turn is taken.
void PostAsAccount(const std::string& url, const Form& fields, ServerApi::AnswerCallback callback) {
    // An empty callback becomes one that does nothing, so the paths below can call it without a
    // check.
    if (!callback) callback = [](bool, int, const std::string&) {};
    SignInDialogController::CheckAuthorised([=](bool isSignedIn) {
        if (isSignedIn) StartRoutine(ServerApi::Host(), Posting(url, fields, callback));
        else callback(false, 0, "");
    });
}

Routine AskingForNotifications(ServerApi::JsonCallback callback) {
    // Waits for changes under way but takes no turn itself, so it doesn't hold up those that
    // follow.
    co_await Turn::Waiting();
    const auto keepObjects = [callback](const Json& answer) {
        // Null stays null, so the caller can tell it from an empty list. The loop below makes no
        // step over a null value.
        Json objects = answer.is_null() ? Json() : Json::array();
        for (const Json& entry : answer)
            if (entry.is_object()) objects.push_back(entry);
        callback(objects);
    };
    ServerApi::GetAnonymousRequest(ServerApi::BackendServerUrl() + "/notifications", JsonKind::List, keepObjects,
                                   "Get profile notifications error");
}

}  // namespace

void AccountApi::NoteUnsentChanges() {
    if (!kHasUnsentChanges()) kHasUnsentChanges.Set(true);
}

Routine AccountApi::SubmitCurrentUserProfileChanges(Done callback) {
    co_await Turn::Waiting();
    Turn turn;
    // The snapshot, the model states and the request are made with no co_await between them, so
    // all three describe the same moment.
    const Sent sent;
    const ModelStates models = ModelsNow();
    const auto request = ProfileRequest();
    co_await request->Send();
    const Json answer = AnswerOf(*request, "Unable to update user profile.", false);
    const bool success = answer.is_object() && !sent.IsOutdated();
    if (success) TakeProfile(answer, sent), TakeModels(answer, models);
    turn.GiveUp();
    // Set whatever the answer was. From here on SubmitCurrentUserSkillsChanges sends the points
    // alone, until LogOutDevice clears it.
    AccountSubmitIsRequested.Set(true);
    callback(success);
}

Routine AccountApi::SubmitCurrentUserSkillsChanges(Done callback) {
    co_await Turn::Waiting();
    // Asked after the wait, as the change before may have been the full upload. No turn is taken
    // yet: the routine called here waits for one itself and would wait forever for ours.
    if (!AccountSubmitIsRequested()) co_return co_await SubmitCurrentUserProfileChanges(callback);
    Turn turn;
    const Sent sent;
    // The body uses the snapshot's values, because TakeSkills measures what was earned meanwhile
    // against exactly these.
    const Json body = {
        {"device", Device::UniqueIdentifier()}, {"skills", sent.skills}, {"skillLevel", sent.skillLevel}};
    const auto request = Make<WebRequest>("POST", ServerApi::BackendUrl() + "/accounts/skills", WriteJson(body));
    request->headers["Content-Type"] = "application/json";
    ServerApi::SetAuthorizationHeader(*request);
    ServerApi::LimitTime(*request);
    co_await request->Send();
    const Json answer = AnswerOf(*request, "Unable to update user skills.", true);
    const bool success = answer.is_object() && !sent.IsOutdated();
    if (success) TakeSkills(answer, sent);
    turn.GiveUp();
    callback(success);
}

Routine AccountApi::LogOutDevice(Done callback) {
    const bool isAhead = kHasUnsentChanges() && !UserProfile::UserToken().empty();
    // Built before the first co_await, with the token of whoever is leaving. During the wait the
    // profile and the token may already be cleared or belong to somebody else.
    const Ref<WebRequest> lastUpload = isAhead ? ProfileRequest() : nullptr;
    const Unsent unsent;
    // Kept before anything is sent, so the changes outlast an upload that fails or never gets its
    // turn. They are forgotten once it has succeeded.
    if (lastUpload) unsent.Keep();
    co_await Turn::Waiting();
    Turn turn;
    if (lastUpload) {
        co_await lastUpload->Send();
        // Where the sign-in had ended before, it waits for the next one.
        if (!ErrorHelper::ProcessWebError(*lastUpload, "Unable to update user profile.", {401})) unsent.Forget();
    }
    Form form;
    form.Add("device", Device::UniqueIdentifier());
    const auto request = ServerApi::GetGzipFormRequest(ServerApi::BackendUrl() + "/accounts/", "DELETE", form);
    co_await request->Send();
    const bool hasFailed = ErrorHelper::ProcessWebError(*request, "LogOutDevice");
    turn.GiveUp();
    // Cleared even when the request failed, so the next change of points sends the whole profile
    // first.
    AccountSubmitIsRequested.Set(false);
    // The callback may be empty here, while the two uploads call theirs unchecked.
    if (callback) callback(!hasFailed);
}

void AccountApi::UploadAvatar(const std::string& body, bool isSocialAvatar, ServerApi::AnswerCallback callback) {
    Form form;
    form.AddFile(isSocialAvatar ? "social" : "avatar", body);
    PostAsAccount(ServerApi::BackendUrl() + "/accounts/avatar/", form, std::move(callback));
}

void AccountApi::RequestProfileNotifications(ServerApi::JsonCallback callback) {
    // Without a backend the callback gets null at once, before this call returns.
    if (!ServerApi::HasBackend()) return callback(nullptr);
    StartRoutine(ServerApi::Host(), AskingForNotifications(std::move(callback)));
}

}  // namespace app
