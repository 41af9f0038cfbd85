// Publishing, likes, comments and reports.

#include "paths/Social.h"

#include "paths/Accounts.h"
#include "paths/Paths.h"
#include "paths/Projects.h"

namespace backend {

namespace {

// The primary keys carry rules that the code below relies on: one like per account and project,
// one like per account and comment, and one report per person and subject. Repeated requests
// therefore needn't look for an earlier row first.
constexpr char kTables[] = R"(
    CREATE TABLE IF NOT EXISTS likes (project TEXT, account TEXT, created INTEGER, PRIMARY KEY (project, account));
    CREATE TABLE IF NOT EXISTS comments (id TEXT PRIMARY KEY, project TEXT, account TEXT, text, lang, created INTEGER);
    CREATE INDEX IF NOT EXISTS commentsOfProject ON comments (project);
    CREATE TABLE IF NOT EXISTS commentLikes (comment TEXT, account TEXT, PRIMARY KEY (comment, account));
    CREATE TABLE IF NOT EXISTS reports (
        kind TEXT, subject TEXT, reporter TEXT, reason, created INTEGER, PRIMARY KEY (kind, subject, reporter)))";

constexpr int kLongestComment = 10'000;  // characters

// Being allowed to see a project isn't enough here: one that passes Visible but has its public
// flag off is refused with 404 as well. Likes, new comments and reports of projects start with
// this check.
Row Published(Call& call) {
    Row project = Projects::Visible(call, call.Id());
    if (!project.Flag("public")) throw Refusal{404, "The project isn't published"};
    return project;
}

// ---- Publishing ----

Row OwnPhoto(Call& call) {
    Accounts::SignedIn(call);
    Row project = Projects::Owned(call, call.Id());
    if (project.Text("type") != "render") throw Refusal{403, "That is no photo"};
    return project;
}

// Also for one that is public already, whose "editable" changes.
Answer Publish(Call& call) {
    const Row photo = OwnPhoto(call);
    const std::string id = photo.Text("id"), owner = photo.Text("owner");
    // Refused before anything is written, so a photo without an image keeps its "editable" too.
    if (photo.Text("image").empty()) throw Refusal{409, "The photo isn't taken yet"};
    if (call.Has("editable")) call.db.Run("UPDATE projects SET editable = ? WHERE id = ?", {call.Flag("editable"), id});
    // Stopping here keeps "updated" as it was and posts nothing more to the followers when only
    // "editable" was sent.
    if (photo.Flag("public")) return "OK";
    call.db.Run("UPDATE projects SET public = 1, updated = ? WHERE id = ?", {Now(), id});
    // The photo's id is passed twice, as the subject of the message and as its project. Unpublish
    // withdraws by the same type, sender and subject, so the three must stay alike in both places.
    for (const Row& row : call.db.All("SELECT follower FROM follows WHERE followed = ?", {owner}))
        Mailbox::Post(call.db, row.Text("follower"), "FollowedUserPublishedNewProject", owner, id, id);
    return "OK";
}

// Its likes and comments wait for the next time. Those who know it from the gallery see it no longer, until its owner
// passes on its link.
Answer Unpublish(Call& call) {
    const Row photo = OwnPhoto(call);
    call.db.Run("UPDATE projects SET public = 0, linked = 0 WHERE id = ?", {call.Id()});
    // No recipient is named: type, sender and subject identify what was posted to all the
    // followers.
    Mailbox::Withdraw(call.db, "FollowedUserPublishedNewProject", photo.Text("owner"), call.Id());
    return "OK";
}

Answer ListPhotos(Call& call) {
    Json photos = Json::array();
    // Photos whose image is still empty are left out. The rowid decides between photos created at
    // the same time, so that their order doesn't change from one request to the next.
    for (const Row& row : call.db.All("SELECT id, public FROM projects WHERE owner = ? AND type = 'render' AND "
                                      "image != '' AND NOT deleted ORDER BY created DESC, rowid DESC",
                                      {Accounts::SignedIn(call)}))
        photos.push_back({{"id", row.Text("id")}, {"visibility", {{"public", row.Flag("public")}}}});
    return photos;
}

Answer DeletePhoto(Call& call) {
    Projects::Delete(call.service, OwnPhoto(call).Text("id"));
    return "OK";
}

// ---- Likes: a device may give them too ----

Answer Like(Call& call) {
    const Row project = Published(call);
    const std::string account = Accounts::Owner(call);
    // A second like leaves the first row and its time untouched. The message is posted again all
    // the same, and it is up to Mailbox::Post to tell the same deed once.
    call.db.Run("INSERT OR IGNORE INTO likes (project, account, created) VALUES (?, ?, ?)",
                {call.Id(), account, Now()});
    Mailbox::Post(call.db, project.Text("owner"), "ProjectLiked", account, call.Id(), call.Id());
    return "OK";
}

Answer Unlike(Call& call) {
    // Called for its refusal only. While a project is unpublished its likes can't be taken back,
    // just as none can be added.
    Published(call);
    const std::string account = Accounts::Owner(call);
    call.db.Run("DELETE FROM likes WHERE project = ? AND account = ?", {call.Id(), account});
    Mailbox::Withdraw(call.db, "ProjectLiked", account, call.Id());
    return "OK";
}

Answer ListLikers(Call& call) {
    Accounts::SignedIn(call);
    // Only the owner learns who the likers are; the others get the count from AddToProject. The
    // rowid puts the latest like first.
    Projects::Owned(call, call.Id());
    Json people = Json::array();
    for (const Row& row : call.db.All("SELECT account FROM likes WHERE project = ? ORDER BY rowid DESC", {call.Id()}))
        people.push_back(Social::Person(call.service, row.Text("account")));
    return people;
}

// ---- Comments ----

std::string CommentText(const Call& call) {
    // The text is repaired first, so that the checks below judge what will be stored. Length is
    // counted in characters, not bytes: 10,000 are accepted, 10,001 are refused with 413.
    std::string text = MakeValidUtf8(call.Field("text"));
    if (IsBlank(text)) throw Refusal{400, "The comment is empty"};
    if (CharacterCount(text) > kLongestComment) throw Refusal{413, "The comment is too long"};
    return text;
}

// That of the writer's interface. Readers of other languages aren't shown comments in these, so one in Latin letters
// mustn't pass for that.
std::string LanguageOf(Call& call, const std::string& account, const std::string& text) {
    static const std::set<std::string> withOwnScript{"ar", "he", "ja", "ko", "zh-hans", "zh-hant"};
    // The first range takes in Hebrew and Arabic letters, the second kana, Chinese characters and
    // Hangul. Emoji lie above both and don't count as such a script.
    const auto isOfSuchScript = [](char32_t letter) {
        return (letter >= 0x0590 && letter < 0x0900) || (letter >= 0x3040 && letter < 0xD800);
    };
    // The account must exist, since the row is used without a check; callers pass a signed-in
    // account or the writer of a stored comment.
    const std::string language = call.db.One("SELECT lang FROM accounts WHERE id = ?", {account})->Text("lang");
    // A single letter of such a script is enough to keep the language. From an account set to
    // "ja", "Nice!" is stored with "" and "Nice! 犬" with "ja". For "fr", which isn't in the set,
    // the text doesn't matter.
    return withOwnScript.contains(language) && std::ranges::none_of(ToCharacters(text), isOfSuchScript) ? "" : language;
}

Row CommentOf(Call& call) {
    Projects::Visible(call, call.Id());
    // The comment must belong to the project in the path. Otherwise an id could be reached through
    // some other project that the caller may see, and the check above would say nothing about it.
    auto row = call.db.One("SELECT * FROM comments WHERE id = ? AND project = ?", {call.Id("comment"), call.Id()});
    if (!row) throw Refusal{404, "There is no such comment"};
    return std::move(*row);
}

// This goes by Visible and not by Published, so a writer can still change or delete a comment on
// an unpublished project, provided that Visible lets them see it.
Row OwnComment(Call& call) {
    const std::string account = Accounts::SignedIn(call);
    Row comment = CommentOf(call);
    if (comment.Text("account") != account) throw Refusal{403, "That is somebody else's comment"};
    return comment;
}

Answer AddComment(Call& call) {
    const std::string account = Accounts::SignedIn(call), id = NewId();
    // The project and the text are both checked before the insert, so a refused comment leaves
    // neither a row nor a message.
    const Row project = Published(call);
    const std::string text = CommentText(call);
    call.db.Run("INSERT INTO comments (id, project, account, text, lang, created) VALUES (?, ?, ?, ?, ?, ?)",
                {id, call.Id(), account, text, LanguageOf(call, account, text), Now()});
    // The subject is the comment, not the project. Two comments by one person are thus two deeds,
    // whereas a repeated like of a project is the same one.
    Mailbox::Post(call.db, project.Text("owner"), "ProjectCommented", account, id, call.Id());
    return Json{{"id", id}};
}

Answer EditComment(Call& call) {
    const Row comment = OwnComment(call);
    const std::string text = CommentText(call);
    // The language is worked out again, because the new text may be in another script than the
    // old. The time of creation and the place in the list stay.
    call.db.Run("UPDATE comments SET text = ?, lang = ? WHERE id = ?",
                {text, LanguageOf(call, comment.Text("account"), text), comment.Text("id")});
    return "OK";
}

Answer DeleteComment(Call& call) {
    const Row comment = OwnComment(call);
    const std::string id = comment.Text("id");
    // The likers have to be read before their rows go, since each message is withdrawn by its
    // sender. Deleting first would leave these messages in the mailbox with nothing to find them
    // by.
    for (const Row& like : call.db.All("SELECT account FROM commentLikes WHERE comment = ?", {id}))
        Mailbox::Withdraw(call.db, "CommentLiked", like.Text("account"), id);
    Mailbox::Withdraw(call.db, "ProjectCommented", comment.Text("account"), id);
    call.db.Run("DELETE FROM commentLikes WHERE comment = ?", {id});
    call.db.Run("DELETE FROM comments WHERE id = ?", {id});
    return "OK";
}

Answer LikeComment(Call& call) {
    const std::string account = Accounts::SignedIn(call);
    const Row comment = CommentOf(call);
    call.db.Run("INSERT OR IGNORE INTO commentLikes (comment, account) VALUES (?, ?)", {comment.Text("id"), account});
    // A repeated like adds no row but comes here again, as in Like. The project goes along because
    // the subject is only the comment's id.
    Mailbox::Post(call.db, comment.Text("account"), "CommentLiked", account, comment.Text("id"), call.Id());
    return "OK";
}

void ForgetProject(Database& db, const std::string& id) {
    // The likes of comments go first: they don't name the project and are found through the
    // comments, which the next statement deletes.
    db.Run("DELETE FROM commentLikes WHERE comment IN (SELECT id FROM comments WHERE project = ?)", {id});
    db.Run("DELETE FROM comments WHERE project = ?", {id});
    db.Run("DELETE FROM likes WHERE project = ?", {id});
}

}  // namespace

void Social::AddToProject(Service& service, const std::string& project, const std::string& asking, Json& json) {
    // An aggregate without GROUP BY gives one row even when nobody has liked the project, so the
    // result can be dereferenced. "own" is 1 if one of the likes is by `asking`, and NULL, not 0,
    // if there are no likes at all.
    const Row likes = *service.db.One("SELECT count(*) AS count, max(account = ?) AS own FROM likes WHERE project = ?",
                                      {asking, project});
    json["visibility"]["likesCount"] = likes.Number("count");
    json["visibility"]["liked"] = likes.Flag("own");

    Json comments = Json::array();
    // A comment disappears for the person who reported it and stays for everybody else. The inner
    // join also drops comments whose account has no row. The rowid gives the order in which they
    // were added.
    for (const Row& row : service.db.All(
             "SELECT c.*, username, avatar, (SELECT count(*) FROM commentLikes WHERE comment = c.id) AS likes, "
             "EXISTS (SELECT 1 FROM commentLikes WHERE comment = c.id AND account = ?) AS liked "
             "FROM comments c JOIN accounts a ON a.id = c.account WHERE project = ? AND NOT EXISTS "
             "(SELECT 1 FROM reports WHERE kind = 'comment' AND subject = c.id AND reporter = ?) ORDER BY c.rowid",
             {asking, project, asking}))
        comments.push_back({{"id", row.Text("id")},
                            {"accountId", row.Text("account")},
                            {"username", row.Text("username")},
                            {"avatar", service.FileUrl(row.Text("avatar"))},
                            {"text", row.Text("text")},
                            {"lang", row.Text("lang")},
                            {"likesCount", row.Number("likes")},
                            {"liked", row.Flag("liked")},
                            {"created", TimeText(row.Number("created"))}});
    json["comments"] = std::move(comments);
}

Json Social::Person(Service& service, const std::string& account) {
    Json person = Accounts::PublicRecord(service, account);
    if (person["loggedIn"] == false) person["username"] = "Guest";
    return person;
}

// Whether the subject exists isn't checked here, so callers look it up first. Reporting the same
// subject again replaces the earlier reason and time instead of adding a second report.
Answer Social::Report(Call& call, const std::string& kind, const std::string& id) {
    static const std::set<std::string> reasons{"", "Insult", "Violence", "Pornography", "Piracy", "Other"};
    const std::string reporter = Accounts::SignedIn(call);
    if (!reasons.contains(call.Field("reason"))) throw Refusal{400, "That is no reason"};
    call.db.Run("INSERT OR REPLACE INTO reports (kind, subject, reporter, reason, created) VALUES (?, ?, ?, ?, ?)",
                {kind, id, reporter, call.Field("reason"), Now()});
    return "OK";
}

void AddSocial(Service& service) {
    service.db.Upgrade("social", {kTables});
    service.ProjectDeleted.Add([&](const std::string& id) { ForgetProject(service.db, id); });
    service.AccountJoined.Add([&](const std::string& former, const std::string& account) {
        // A replaced row would go without the delete triggers, which count for the gallery.
        service.db.Run(
            "DELETE FROM likes WHERE account = ? AND project IN (SELECT project FROM likes WHERE account = ?)",
            {former, account});
        // Works only after the delete above, as two rows with the same project and account would
        // break the primary key. If the former account liked A and B and the new one B, the
        // former's like of B is deleted and that of A is renamed, which leaves one like on each.
        service.db.Run("UPDATE likes SET account = ? WHERE account = ?", {account, former});
    });

    service.On("POST", "/projects/:id/publish", Publish);
    service.On("POST", "/projects/:id/unpublish", Unpublish);
    service.On("GET", "/accounts/photos", ListPhotos);
    service.On("DELETE", "/accounts/photos/:id", DeletePhoto);

    service.On("POST", "/projects/:id/like", Like);
    service.On("POST", "/projects/:id/unlike", Unlike);
    service.On("GET", "/projects/:id/likes", ListLikers);

    service.On("POST", "/projects/:id/comments", AddComment);
    service.On("PUT", "/projects/:id/comments/:comment", EditComment);
    service.On("DELETE", "/projects/:id/comments/:comment", DeleteComment);
    service.On("POST", "/projects/:id/comments/:comment/like", LikeComment);

    // The argument is evaluated before Report runs, so an unpublished project is refused before
    // the reporter or the reason is looked at. The same goes for comments below.
    service.On("POST", "/projects/:id/report",
               [](Call& call) { return Social::Report(call, "project", Published(call).Text("id")); });
    service.On("POST", "/projects/:id/comments/:comment/report",
               [](Call& call) { return Social::Report(call, "comment", CommentOf(call).Text("id")); });
}

}  // namespace backend
