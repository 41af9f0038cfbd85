/*
 * Keeps the models that people bring in, each as a task with its definition, bundle, shadow and
 * one thumbnail row per variation. A new task either queues the conversion of its archive or goes
 * straight to ordering pictures; a task with an archive can order them once it has a bundle. An
 * order stores the definition, marks what is wanted, raises the task's revision and queues a job
 * that carries this number. The steps in TaskJobs.cpp write their results and the status into the
 * same tables, and clients follow them by asking for the task's record.
 */
#include "paths/Tasks.h"

#include "document/catalog/AssetDefinition.h"
#include "document/core/ResourcesHelper.h"
#include "paths/Accounts.h"
#include "paths/Paths.h"
#include "paths/Uploads.h"

namespace backend {

namespace {

// In thumbnails, "file" is the lasting picture, "temporary" one that a client has sent to bridge
// the wait, and "isWanted" marks those still to be taken. "revision" counts the orders of
// pictures, which is how an outdated job is recognised.
constexpr char kTables[] = R"(
    CREATE TABLE IF NOT EXISTS tasks (
        id TEXT PRIMARY KEY, account REFERENCES accounts, status, error DEFAULT '', updated, source DEFAULT '',
        bundle DEFAULT '', hash DEFAULT '', definition DEFAULT '', shadow DEFAULT '', wantsShadow DEFAULT 0,
        revision INTEGER DEFAULT 0);
    CREATE INDEX IF NOT EXISTS tasksOfAccount ON tasks (account);
    CREATE TABLE IF NOT EXISTS thumbnails (
        task REFERENCES tasks, variation TEXT, file DEFAULT '', temporary DEFAULT '', isWanted DEFAULT 0,
        PRIMARY KEY (task, variation)))";

constexpr size_t kMostIds = 100, kMostVariations = 200;
// Stands in the form's "name" list among the ids of variations and asks for the shadow.
constexpr char kShadowKey[] = "shadow_key";

std::string TemporaryUrl(Service& service, const std::string& id, const std::string& variation) {
    return Concat(service.address, "/models/", id, "/temp_", UriEscaped(variation), ".jpg");
}

// The keys of "thumbs" contain neither "$" nor ".": the variation "oak.$1" is found under
// "oak%2E%241".
std::string KeyOf(const std::string& variation) { return Replaced(Replaced(variation, "$", "%24"), ".", "%2E"); }

Json Record(Service& service, const std::string& id, const std::string& asking) {
    const Row task = Tasks::Find(service.db, id);
    Json record = {{"id", id},
                   {"status", task.Text("status")},
                   {"error", task.Text("error")},
                   {"updated", TimeText(task.Number("updated"))},
                   {"definition", service.FileUrl(task.Text("definition"))},
                   {"shadow", service.FileUrl(task.Text("shadow"))},
                   {"thumbs", Json::object()}};
    // The uploaded archive is shown to the task's owner only; the rest of the record is the same
    // for whoever asks.
    if (task.Text("account") == asking) record["source"] = service.FileUrl(task.Text("source"));
    if (!task.Text("bundle").empty()) {
        const std::string bundle = Concat(service.address, "/models/", id, ".model.glb");
        record["bundle"] = bundle;
        record["bundles"][document::ResourcesHelper::GetBundlesPathPart()] = bundle;
        record["manifest"] = bundle + ".manifest";
    }
    for (const Row& row : service.db.All("SELECT * FROM thumbnails WHERE task = ?", {id})) {
        const std::string variation = row.Text("variation");
        // A picture that is wanted anew is out of date, so a temporary one goes before it. With a
        // file, a mark and a temporary picture the temporary one is shown; without a temporary one
        // the old file is; with neither the variation has no entry.
        const bool isFinal = !row.Text("file").empty() && !row.Flag("isWanted");
        if (!isFinal && !row.Text("temporary").empty())
            record["thumbs"][KeyOf(variation)] = TemporaryUrl(service, id, variation);
        else if (!row.Text("file").empty()) record["thumbs"][KeyOf(variation)] = service.FileUrl(row.Text("file"));
    }
    return record;
}

// Stores the form's definition; answers the ids of its variations.
std::vector<std::string> TakeDefinition(Call& call, const std::string& id) {
    // The document owns the nodes and `root` only points into it, so it must live as long as the
    // loop below.
    pugi::xml_document xml;
    const auto root = document::AssetDefinition::Parse(xml, call.Field("definition"), "An uploaded definition");
    std::vector<std::string> variations;
    for (const auto variation : root.child("Variations").children("Item"))
        variations.push_back(variation.attribute("Id").value());
    // Checked before the old definition is removed, so a refused form leaves the task with the one
    // it had.
    if (variations.empty() || variations.size() > kMostVariations) throw Refusal{400, "That is no definition"};
    call.files.Remove(Tasks::Find(call.db, id).Text("definition"));
    call.db.Run("UPDATE tasks SET definition = ?, updated = ? WHERE id = ?",
                {call.files.Add(call.Field("definition"), ".xml"), Now(), id});
    return variations;
}

// What an earlier order still waits for stays wanted: its job gives way to this one.
void OrderPictures(Call& call, const std::string& id) {
    const auto variations = TakeDefinition(call, id);
    // "name" lists what to take. Without it, everything is taken except what "thumbs" lists as
    // kept. For the variations a, b and c, "thumbs" of "a" orders b and c, while "name" of
    // "b,shadow_key" orders b and the shadow.
    const auto named = Split(call.Field("name"), ",", false), kept = Split(call.Field("thumbs"), ",", false);
    // The pictures are numbered by their place in "thumbs": thumb0 belongs to the first id there.
    // If one isn't sent, the stored picture stays.
    for (size_t i = 0; i < kept.size(); ++i)
        if (call.Has(Concat("thumb", i)))
            Tasks::SetThumbnail(call.service, id, kept[i], "file", call.Field(Concat("thumb", i)));
    // Going through the definition's own variations means that unknown ids in "name" order
    // nothing. On a conflict only the mark changes, so the earlier pictures can be shown
    // meanwhile.
    for (const std::string& variation : variations)
        if (call.Has("name") ? std::ranges::count(named, variation) : !std::ranges::count(kept, variation))
            call.db.Run(
                "INSERT INTO thumbnails (task, variation, isWanted) VALUES (?, ?, 1) ON CONFLICT DO UPDATE SET "
                "isWanted = 1",
                {id, variation});
    const Row task = Tasks::Find(call.db, id);
    if (call.Has("shadow")) {
        call.files.Remove(task.Text("shadow"));
        call.db.Run("UPDATE tasks SET shadow = ? WHERE id = ?",
                    {Uploads::AddPicture(call.files, call.Field("shadow")), id});
    }
    // Without "name", a shadow that was sent along needn't be taken.
    const bool wantsShadow = call.Has("name") ? std::ranges::count(named, kShadowKey) > 0 : !call.Has("shadow");
    const int64_t revision = task.Number("revision") + 1;
    call.db.Run("UPDATE tasks SET status = 'running', error = '', wantsShadow = ?, revision = ? WHERE id = ?",
                {wantsShadow || task.Flag("wantsShadow"), revision, id});
    // The job comes after the new revision is stored, because its steps compare the two and would
    // otherwise take this order for an outdated one.
    call.service.jobs.Add(Tasks::kPictures, Concat(id, ":", revision));
}

// With an archive to convert, or with the definition of an item whose model the package holds.
Answer Create(Call& call) {
    const std::string id = NewId(), owner = Accounts::Owner(call);
    // The row has to exist first: both ways below update it, and OrderPictures refuses an id that
    // it can't find.
    call.db.Run("INSERT INTO tasks (id, account, status, updated) VALUES (?, ?, 'new_task', ?)", {id, owner, Now()});
    if (call.Has("source")) {
        call.db.Run("UPDATE tasks SET source = ? WHERE id = ?", {call.files.Add(call.Field("source"), ".zip"), id});
        call.service.jobs.Add(Tasks::kConversion, id);
    } else {
        OrderPictures(call, id);
    }
    return Record(call.service, id, owner);
}

Answer Read(Call& call) {
    const std::string asking = Accounts::Asking(call);
    const auto ids = Split(call.Part("ids"), ",", false);
    if (ids.size() > kMostIds) throw Refusal{400, "Too many tasks are asked for"};
    Json tasks = Json::object();
    // Unknown ids are left out of the answer instead of failing the whole request. An id given
    // twice appears once, as the ids are the keys.
    for (const std::string& id : ids)
        if (call.db.One("SELECT 1 FROM tasks WHERE id = ?", {id})) tasks[id] = Record(call.service, id, asking);
    return tasks;
}

Answer Render(Call& call) {
    const Row task = Tasks::Owned(call, call.Id());
    // Only a task that began with an archive has to wait for its bundle. One without a source
    // takes its model from the package and passes.
    if (!task.Text("source").empty() && task.Text("bundle").empty()) throw Refusal{409, "The model isn't converted"};
    OrderPictures(call, call.Id());
    return Record(call.service, call.Id(), task.Text("account"));
}

// The status stays: somebody may still be waiting to see it.
Answer Define(Call& call) {
    const Row task = Tasks::Owned(call, call.Id());
    // Neither the revision nor the wanted pictures change, so a job already queued remains valid
    // and no new one is added.
    TakeDefinition(call, call.Id());
    return Record(call.service, call.Id(), task.Text("account"));
}

Answer AddTemporaryThumbnail(Call& call) {
    const Row task = Tasks::Owned(call, call.Id());
    const std::string& variation = call.Field("name");
    if (variation.empty() || call.Field("thumb").empty()) throw Refusal{400, "The picture or its name is missing"};
    Tasks::SetThumbnail(call.service, call.Id(), variation, "temporary", call.Field("thumb"));
    Json record = Record(call.service, call.Id(), task.Text("account"));
    // Record prefers a finished picture to a temporary one. The answer names the one just sent in
    // any case, so the sender can show it at once.
    record["thumbs"][KeyOf(variation)] = TemporaryUrl(call.service, call.Id(), variation);
    return record;
}

}  // namespace

Row Tasks::Find(Database& db, const std::string& id) {
    auto task = db.One("SELECT * FROM tasks WHERE id = ?", {id});
    if (!task) throw Refusal{404, "There is no such model"};
    return std::move(*task);
}

// An unknown id gives 404 and somebody else's gives 403. Callers may afterwards use the task's
// account as the one asking, which is why their records include the source.
Row Tasks::Owned(Call& call, const std::string& id) {
    Row task = Find(call.db, id);
    if (task.Text("account") != Accounts::Asking(call)) throw Refusal{403, "That is somebody else's model"};
    return task;
}

// Puts a picture in place of the one in `column`, or just clears it if `bytes` is empty. The
// column's name becomes part of the SQL text, so it must be a fixed "file" or "temporary" and
// never come from a request.
void Tasks::SetThumbnail(Service& service, const std::string& id, const std::string& variation,
                         const std::string& column, const std::string& bytes) {
    Database& db = service.db;
    // Makes sure that there is a row, since the next statement uses it without a check. An
    // existing row keeps its pictures and its mark.
    db.Run("INSERT OR IGNORE INTO thumbnails (task, variation) VALUES (?, ?)", {id, variation});
    service.files.Remove(
        db.One("SELECT * FROM thumbnails WHERE task = ? AND variation = ?", {id, variation})->Text(column));
    db.Run("UPDATE thumbnails SET " + column + " = ? WHERE task = ? AND variation = ?",
           {bytes.empty() ? "" : Uploads::AddPicture(service.files, bytes), id, variation});
}

void AddTasks(Service& service) {
    service.db.Upgrade("tasks", {kTables});
    Tasks::AddJobs(service);
    // A plain update is enough here, unlike for likes: the account isn't part of the primary key,
    // so tasks of two accounts can't collide when they are joined.
    service.AccountJoined.Add([&](const std::string& former, const std::string& account) {
        service.db.Run("UPDATE tasks SET account = ? WHERE account = ?", {account, former});
    });
    service.On("POST", "/tasks", Create);
    service.On("GET", "/tasks/:ids", Read);
    service.On("PUT", "/tasks/:id", Render);
    service.On("PUT", "/tasks/:id/definition", Define);
    service.On("PUT", "/tasks/:id/thumb", AddTemporaryThumbnail);
}

}  // namespace backend
