/*
 * Keeps accounts and the profiles that devices upload, and answers the requests that change them.
 * A handler first learns from Owner or SignedIn whose account it is, except for signing out, which
 * goes by the device alone. Logins begin with "device " or "name ", so both kinds of account share
 * one column without clashing. Uploads are merged into the stored row, and the row is read again
 * afterwards, so the answer tells what the account now holds and not what was sent.
 */
#include "paths/Accounts.h"

#include "document/core/MergedList.h"
#include "paths/Paths.h"
#include "paths/Uploads.h"

namespace backend {

namespace {

// A session remembers what its device was last told. What differs from that in an upload was changed on the device;
// all else may have been changed on another one since.
constexpr char kTables[] = R"(
    CREATE TABLE IF NOT EXISTS accounts (
        id TEXT PRIMARY KEY, login TEXT UNIQUE, signedIn, created, username DEFAULT '', firstName DEFAULT '',
        lastName DEFAULT '', about DEFAULT '', lang DEFAULT '', favourites DEFAULT '', avatar DEFAULT '',
        isAvatarOwn DEFAULT 0, skills INTEGER DEFAULT 0, skillLevel INTEGER DEFAULT 1);
    CREATE TABLE IF NOT EXISTS sessions (
        token TEXT PRIMARY KEY, account REFERENCES accounts, device TEXT, favourites DEFAULT '', about DEFAULT '');
    CREATE INDEX IF NOT EXISTS sessionsOfDevice ON sessions (device))";

// What the device had sent. Where the answer to that was lost, an upload is compared with it instead.
constexpr char kSent[] = R"(
    ALTER TABLE sessions ADD sentFavourites DEFAULT '';
    ALTER TABLE sessions ADD sentAbout DEFAULT '';
    UPDATE sessions SET sentFavourites = favourites, sentAbout = about)";

// The last answer's id. The device says which one it has got; an older one says nothing, and gets none.
constexpr char kAnswer[] = "ALTER TABLE sessions ADD answer DEFAULT ''";

// In characters. These go to other people, again with every comment and in every list.
constexpr int kLongestName = 200, kLongestAbout = 10'000, kLongestLanguage = 16;

std::string DeviceOf(Call& call) {
    // The body is read as JSON only when no such field was sent and it begins with a brace;
    // otherwise a form would be parsed as JSON.
    return call.Has("device") || !call.body.starts_with('{') ? call.Field("device") : TextOf(call.Object(), "device");
}

std::string WithLogin(Database& db, const std::string& login) {
    const auto row = db.One("SELECT id FROM accounts WHERE login = ?", {login});
    return row ? row->Text("id") : "";
}

// Gives the same login for the same device each time, which is how OfDevice finds the account that
// Owner made.
std::string DeviceLogin(const std::string& device) { return "device " + Sha256Hex(device); }

Row AccountRow(Database& db, const std::string& id) {
    auto row = db.One("SELECT * FROM accounts WHERE id = ?", {id});
    if (!row) throw Refusal{404, "There is no such account"};
    return std::move(*row);
}

// Drops the entries that aren't plain names and keeps the others in their order, so one bad entry
// doesn't cost the whole list.
std::string PlainNames(const std::string& list) {
    auto names = Split(list, ",", false);
    std::erase_if(names, std::not_fn(IsPlainName));
    return Join(names, ",");
}

// Points are only ever won, so the device that has more is right.
void TakeSkills(Call& call, const std::string& id) {
    constexpr int64_t kMost = 1'000'000'000;
    // Holds what a device claims between 0 and kMost before it is compared.
    const auto sent = [&](const char* key) { return std::clamp<int64_t>(NumberOf(call.Object(), key), 0, kMost); };
    // The pairs are compared level first: level 4 with 0 points replaces level 3 with 900, but not
    // the other way round. Both numbers come from the same device, and an upload that is behind
    // changes nothing.
    call.db.Run("UPDATE accounts SET skillLevel = ?1, skills = ?2 WHERE id = ?3 AND (skillLevel, skills) < (?1, ?2)",
                {sent("skillLevel"), sent("skills"), id});
}

// The id of the answer.
std::string TakeProfile(Call& call, const std::string& id) {
    const Json& profile = call.Object();
    // An id for the answer is made only when the device sends "lastAnswer", even an empty one.
    std::string favourites = PlainNames(TextOf(profile, "favourites")),
                about = Characters(TextOf(profile, "about"), 0, kLongestAbout),
                answer = profile.contains("lastAnswer") ? NewId() : "";
    // Without a token the account is the device's own, so there is nothing to merge and the upload
    // is stored as it came.
    if (!call.token.empty()) {
        const std::string token = Sha256Hex(call.token), device = TextOf(profile, "device");
        // The session is used without a check. Callers have to go through Owner first, which
        // refuses a token that has no session.
        const Row stored = AccountRow(call.db, id),
                  session = *call.db.One("SELECT * FROM sessions WHERE token = ?", {token});
        // The device names another answer than the last one, so that one never arrived. Say it
        // sent "a", was to be told "a,b" and now sends "a,c": compared with "a", only c is new,
        // while compared with "a,b" it would seem to have removed b.
        const bool isLost = !answer.empty() && TextOf(profile, "lastAnswer") != session.Text("answer");
        // Copied before the merge below overwrites both, since the session has to keep what was
        // really sent.
        const std::string sentFavourites = favourites, sentAbout = about;
        favourites = document::MergedList(stored.Text("favourites"),
                                          session.Text(isLost ? "sentFavourites" : "favourites"), favourites);
        // Text that is the same as last time wasn't edited on this device, so the stored one wins,
        // which another device may have changed. An edited text replaces it whole.
        if (about == session.Text(isLost ? "sentAbout" : "about")) about = stored.Text("about");
        // The merged values are what the answer will tell, so they are what the next upload is
        // compared with if that answer arrives.
        call.db.Run(
            "UPDATE sessions SET device = ?, favourites = ?, about = ?, sentFavourites = ?, sentAbout = ?, answer = ? "
            "WHERE token = ?",
            {Sha256Hex(device), favourites, about, sentFavourites, sentAbout, answer, token});
        // Somebody has signed in on a device that had an account of its own. Listeners hear of
        // both accounts, and the former one stays in the table without its points.
        if (const std::string former = Accounts::OfDevice(call.db, device); !former.empty()) {
            call.service.AccountJoined.Raise(former, id);
            // They come with this profile. Who signs out without a connection doesn't hand them to the next person.
            call.db.Run("UPDATE accounts SET skills = 0, skillLevel = 1 WHERE id = ?", {former});
        }
    }
    call.db.Run("UPDATE accounts SET favourites = ?, about = ?, lang = ? WHERE id = ?",
                {favourites, about, Characters(TextOf(profile, "lang"), 0, kLongestLanguage), id});
    // Kept apart from the update above, which overwrites, because points may only rise.
    TakeSkills(call, id);
    return answer;
}

Answer SubmitProfile(Call& call) {
    // The order matters: Owner checks the token and makes a missing account, and TakeProfile
    // relies on both.
    const std::string id = Accounts::Owner(call), answerId = TakeProfile(call, id);
    const Row row = AccountRow(call.db, id);
    Json answer = {
        {"id", id}, {"answer", answerId}, {"skills", row.Number("skills")}, {"skillLevel", row.Number("skillLevel")}};
    answer["favourites"] = row.Text("favourites");
    // An account that is only a device's gets no names or avatar in its answer. An avatar that
    // came from a provider is told as "".
    if (row.Flag("signedIn")) {
        for (const char* key : {"firstName", "lastName", "username", "about"}) answer[key] = row.Text(key);
        answer["avatar"] = row.Flag("isAvatarOwn") ? call.service.FileUrl(row.Text("avatar")) : "";
    }
    call.service.ProfileAnswered.Raise(id, answer);
    return answer;
}

Answer SubmitSkills(Call& call) {
    const std::string id = Accounts::Owner(call);
    TakeSkills(call, id);
    // Read after the update, so a device that is behind learns the higher values.
    const Row row = AccountRow(call.db, id);
    return Json{{"skills", row.Number("skills")}, {"skillLevel", row.Number("skillLevel")}};
}

// The device starts anew: what it earned has gone to the account.
Answer LogOutDevice(Call& call) {
    const std::string device = call.Field("device");
    if (device.empty()) throw Refusal{400, "No device is named"};
    // Goes by the device and not the token, so all sessions last used on this device end together.
    // The device's own account stays, but without points and favourites.
    call.db.Run("DELETE FROM sessions WHERE device = ?", {Sha256Hex(device)});
    call.db.Run("UPDATE accounts SET skills = 0, skillLevel = 1, favourites = '' WHERE login = ?",
                {DeviceLogin(device)});
    return "OK";
}

// A provider's picture ("social") doesn't replace one that the person chose.
Answer UploadAvatar(Call& call) {
    constexpr int kAvatarSide = 512;
    const std::string id = Accounts::SignedIn(call);
    const Row row = AccountRow(call.db, id);
    const bool isOwn = call.Has("avatar");
    std::string name = row.Text("avatar");
    // When a provider's picture is refused, the upload is ignored without an error and the answer
    // gives the address of the present one.
    if (isOwn || !row.Flag("isAvatarOwn")) {
        call.files.Remove(name);
        name = Uploads::AddSmallCopy(call.files, call.Field(isOwn ? "avatar" : "social"), kAvatarSide);
        call.db.Run("UPDATE accounts SET avatar = ?, isAvatarOwn = ? WHERE id = ?", {name, isOwn, id});
    }
    return Json{{"avatar", call.service.FileUrl(name)}};
}

}  // namespace

std::string Accounts::Asking(Call& call) {
    if (call.token.empty()) return OfDevice(call.db, DeviceOf(call));
    // Sessions are found by the token's hash, so the token itself doesn't go into the query.
    const auto session = call.db.One("SELECT account FROM sessions WHERE token = ?", {Sha256Hex(call.token)});
    if (!session) throw Refusal{401, "Sign in again"};
    return session->Text("account");
}

std::string Accounts::Owner(Call& call) {
    if (std::string id = Asking(call); !id.empty()) return id;
    const std::string device = DeviceOf(call), id = NewId();
    if (device.empty()) throw Refusal{401, "Neither an account nor a device is named"};
    // Made with signedIn 0. The login is UNIQUE, so a second account for the same device can't be
    // inserted.
    call.db.Run("INSERT INTO accounts (id, login, signedIn, created) VALUES (?, ?, 0, ?)",
                {id, DeviceLogin(device), Now()});
    return id;
}

std::string Accounts::SignedIn(Call& call) {
    // Asking alone would fall back on the device here and let somebody through who isn't signed
    // in.
    if (call.token.empty()) throw Refusal{401, "Sign in first"};
    return Asking(call);
}

std::string Accounts::OfDevice(Database& db, const std::string& device) { return WithLogin(db, DeviceLogin(device)); }

std::string Accounts::Named(Database& db, const std::string& given) {
    // Cut before the login is made from it, so names that agree in their first 200 characters,
    // apart from letter case, share one account.
    const std::string name = Characters(given, 0, kLongestName), login = "name " + ToLower(name);
    if (std::string id = WithLogin(db, login); !id.empty()) return id;
    // Split at the first blank: "Some Body Else" gives "Some" and "Body Else". Without a blank,
    // `first` is the whole name and the last name stays empty.
    const std::string id = NewId(), first = name.substr(0, name.find(' '));
    db.Run(
        "INSERT INTO accounts (id, login, signedIn, created, username, firstName, lastName) VALUES (?, ?, 1, ?, ?, ?, "
        "?)",
        {id, login, Now(), name, first, Trimmed(name.substr(first.size()))});
    return id;
}

Json Accounts::PublicRecord(Service& service, const std::string& id) {
    // Refuses an unknown id with 404. The login isn't passed on, since for a device it holds the
    // hash of its id.
    const Row row = AccountRow(service.db, id);
    return {{"id", id},
            {"accountId", id},
            {"username", row.Text("username")},
            {"avatar", service.FileUrl(row.Text("avatar"))},
            {"about", row.Text("about")},
            {"skills", row.Number("skills")},
            {"skillLevel", row.Number("skillLevel")},
            {"loggedIn", row.Flag("signedIn")}};
}

void AddAccounts(Service& service) {
    // The order counts: the later steps alter the table of sessions that the first one creates,
    // and kSent fills its new columns from the old ones.
    service.db.Upgrade("accounts", {kTables, kSent, kAnswer});
    service.On("POST", "/accounts", SubmitProfile);
    service.On("DELETE", "/accounts", LogOutDevice);
    service.On("POST", "/accounts/skills", SubmitSkills);
    service.On("POST", "/accounts/avatar", UploadAvatar);
}

}  // namespace backend
