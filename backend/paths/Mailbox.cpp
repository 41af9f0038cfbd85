// What happened to an account's designs and photos in the last two weeks.

#include "paths/Accounts.h"
#include "paths/Paths.h"
#include "paths/Social.h"

namespace backend {

namespace {

// The key makes an event of one type, sender, subject and account a single row, on which the
// INSERT OR IGNORE in Post relies. The table keeps its rowid, by which List orders events of the
// same second.
constexpr char kTables[] = R"(
    CREATE TABLE IF NOT EXISTS notifications (
        account TEXT, type TEXT, sender TEXT, subject TEXT, project TEXT, created INTEGER,
        PRIMARY KEY (type, sender, subject, account));
    CREATE INDEX IF NOT EXISTS notificationsOfAccount ON notifications (account, created))";

// The device's own account as which the sender did it, before signing in.
constexpr char kGuest[] = "ALTER TABLE notifications ADD guest DEFAULT ''";

constexpr int64_t kKeptSeconds = 14 * 86400, kMostAtOnce = 200;

// The application handles an id once. It knows a finished photo by the project's id, whichever way it hears of it.
std::string IdOf(const Row& row) {
    if (row.Text("type") == "ProjectRendered") return row.Text("project");
    // When a guest's deed has been moved to the account that the guest joined, the guest's id
    // still goes into the hash. So the id stays what it was before the joining, and an application
    // that has handled it doesn't take it for a new event.
    const std::string sender = row.Text(row.Text("guest").empty() ? "sender" : "guest");
    return Md5Hex(Join({row.Text("type"), sender, row.Text("subject"), row.Text("account")}, " "));
}

// Oldest first. All values are texts.
Answer List(Call& call) {
    // Descending order makes the limit cut off the oldest: of 250 rows, the 200 newest remain. The
    // loop below then walks them backwards.
    const std::vector<Row> rows = call.db.All(
        "SELECT * FROM notifications WHERE account = ? AND created > ? ORDER BY created DESC, rowid DESC LIMIT ?",
        {Accounts::Asking(call), Now() - kKeptSeconds, kMostAtOnce});
    Json list = Json::array();
    for (auto row = rows.rbegin(); row != rows.rend(); ++row) {
        Json payload = {{"projectId", row->Text("project")}};
        // A finished photo is posted with an empty sender, so its payload has the project's id and
        // nothing of a person.
        if (!row->Text("sender").empty()) {
            const Json sender = Social::Person(call.service, row->Text("sender"));
            payload.update({{"userId", sender["id"]},
                            {"username", sender["username"]},
                            {"avatar", sender["avatar"]},
                            {"loggedIn", sender["loggedIn"] == true ? "True" : "False"}});
        }
        list.push_back({{"id", IdOf(*row)},
                        {"type", row->Text("type")},
                        {"created", TimeText(row->Number("created"))},
                        {"payload", std::move(payload)}});
    }
    return list;
}

}  // namespace

void Mailbox::Post(Database& db, const std::string& to, const std::string& type, const std::string& sender,
                   const std::string& subject, const std::string& project) {
    // Nobody is told of what they did themselves. A finished photo passes, as its sender is empty.
    if (to == sender) return;
    // This has to come before the insertion: an expired row with the same key would otherwise make
    // INSERT OR IGNORE drop the new event, while List no longer shows the old one. A row that
    // hasn't expired stays, with its first time.
    db.Run("DELETE FROM notifications WHERE account = ? AND created <= ?", {to, Now() - kKeptSeconds});
    db.Run(
        "INSERT OR IGNORE INTO notifications (account, type, sender, subject, project, created) VALUES (?, ?, ?, ?, ?, "
        "?)",
        {to, type, sender, subject, project, Now()});
}

void Mailbox::Withdraw(Database& db, const std::string& type, const std::string& sender, const std::string& subject) {
    // No account is named, so the event goes from whichever mailbox has it. Once it is gone, the
    // same event can be posted again as new.
    db.Run("DELETE FROM notifications WHERE type = ? AND sender = ? AND subject = ?", {type, sender, subject});
}

void AddMailbox(Service& service) {
    Database& db = service.db;
    db.Upgrade("notifications", {kTables, kGuest});
    service.PhotoTaken.Add([&](const std::string& id) {
        // The row is used unchecked, so the project must still exist when PhotoTaken is raised.
        const std::string owner = db.One("SELECT owner FROM projects WHERE id = ?", {id})->Text("owner");
        Mailbox::Post(db, owner, "ProjectRendered", "", id, id);
    });
    service.ProjectDeleted.Add(
        [&](const std::string& id) { db.Run("DELETE FROM notifications WHERE project = ?", {id}); });
    service.AccountJoined.Add([&](const std::string& former, const std::string& account) {
        // Where both accounts hold the same event, the row of the former one replaces the other,
        // as the key allows just one.
        db.Run("UPDATE OR REPLACE notifications SET account = ? WHERE account = ?", {account, former});
        // What one did as a guest was one's own, and is told once.
        db.Run("UPDATE OR IGNORE notifications SET sender = ?, guest = ?2 WHERE sender = ?2", {account, former});
        // Must follow the update above. That leaves a row under the former sender when the account
        // has already done the same, and this removes such duplicates. It also removes events in
        // which the account has now become both sender and receiver.
        db.Run("DELETE FROM notifications WHERE sender = ? OR (account = ?2 AND sender = ?2)", {former, account});
    });
    service.On("GET", "/notifications", List);
}

}  // namespace backend
