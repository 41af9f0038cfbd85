#include "paths/Projects.h"

#include "paths/Accounts.h"
#include "paths/Paths.h"
#include "paths/Uploads.h"

namespace backend {

namespace {

constexpr char kTables[] = R"(
    CREATE TABLE IF NOT EXISTS projects (
        id TEXT PRIMARY KEY, owner TEXT REFERENCES accounts, type TEXT, created INTEGER, updated INTEGER,
        deleted INTEGER DEFAULT 0, public INTEGER DEFAULT 0, editable INTEGER DEFAULT 1, title DEFAULT '',
        edition DEFAULT '', roomTypes DEFAULT '', document DEFAULT '',
        image DEFAULT '', thumb DEFAULT '', floor DEFAULT '', floorThumb DEFAULT '', feet DEFAULT '', feetThumb DEFAULT '',
        rendering DEFAULT '', scene DEFAULT '', hd INTEGER DEFAULT 0, pano INTEGER DEFAULT 0, width DEFAULT 0,
        height DEFAULT 0);
    CREATE INDEX IF NOT EXISTS projectsOfOwner ON projects (owner, type))";

// "public" used to say what "linked" does: every order for a photo had it. So only the service's own designs stay
// listed.
void AddLinked(Database& db) {
    if (db.One("SELECT 1 FROM pragma_table_info('projects') WHERE name = 'linked'")) return;  // older than the versions
    db.Script(R"(
        ALTER TABLE projects ADD linked INTEGER DEFAULT 0;
        UPDATE projects SET linked = type = 'link' OR (type = 'render' AND public);
        UPDATE projects SET public = 0 WHERE owner NOT IN (SELECT id FROM accounts WHERE login = 'name marbelvine'))");
}

// Where it lies on the device that has sent it last.
void AddFolder(Database& db) { db.Script("ALTER TABLE projects ADD folder DEFAULT ''"); }
// What that device had sent before without an answer, see Origin.
void AddUnanswered(Database& db) { db.Script("ALTER TABLE projects ADD unanswered DEFAULT ''"); }

constexpr const char* kFileColumns[] = {"document", "scene",      "image", "thumb",
                                        "floor",    "floorThumb", "feet",  "feetThumb"};
constexpr int kThumbnailSide = 960;

const Refusal kNotThere{404, "There is no such project"};
const Refusal kOvertaken{409, "A later version has come first"};

// `column` is one of kFileColumns.
void SetFile(Service& service, const std::string& id, const std::string& column, const std::string& name) {
    service.files.Remove(service.db.One("SELECT * FROM projects WHERE id = ?", {id})->Text(column));
    service.db.Run("UPDATE projects SET " + column + " = ? WHERE id = ?", {name, id});
}

std::string TitleOf(const Call& call) {
    constexpr int kLongest = 200;  // characters: it goes to other people with every list
    return Characters(MakeValidUtf8(call.Field("title")), 0, kLongest);
}

int64_t UpdatedOf(const Call& call) { return ReadTime(call.Field("updated")).value_or(Now()); }

// Takes over the fields that the form has, and leaves the rest as it is.
void Store(Call& call, const std::string& id, int64_t updated) {
    if (!call.Field("project").empty()) {
        SetFile(call.service, id, "document", call.files.Add(call.Field("project"), ".xml"));
        call.db.Run(
            "UPDATE projects SET updated = ?, title = ?, edition = ?, roomTypes = ?, folder = ?, unanswered = ?, "
            "deleted = 0 WHERE id = ?",
            {updated, TitleOf(call), call.Field("room"), call.Field("roomTypes"), call.Field("folder"),
             call.Field("unanswered"), id});
    } else if (call.Has("roomTypes")) {
        call.db.Run("UPDATE projects SET roomTypes = ? WHERE id = ?", {call.Field("roomTypes"), id});
    }
    for (const auto [field, column] : {std::pair("screenshot", "image"), {"floor", "floor"}, {"feet", "feet"}})
        if (!call.Field(field).empty()) Projects::SetPicture(call.service, id, column, call.Field(field));
    call.service.ProjectStored.Raise(call, id);
}

// What a device says of where its version comes from.
struct Origin {
    std::string basedOn;     // the time of the last version that it got from here or has sent; empty: not said
    std::string unanswered;  // the times of its uploads since then whose answer was lost, with commas
    std::string folder;      // where it lies on that device

    // Another device may have sent a version within the same second.
    bool Is(const Row& stored) const {
        const auto isStored = [&](const std::string& time) { return ReadTime(time) == stored.Number("updated"); };
        return isStored(basedOn) ||
               (stored.Text("folder") == folder && std::ranges::any_of(Split(unanswered, ",", false), isStored));
    }
};

Origin OriginOf(const Call& call) { return {call.Field("basedOn"), call.Field("unanswered"), call.Field("folder")}; }

// The same once more, because the answer to the first was lost.
bool IsAgain(const Call& call, const Row& stored) {
    return UpdatedOf(call) == stored.Number("updated") &&
           call.files.Read(stored.Text("document")) == call.Field("project");
}

// For a photo; of one that is taken, the scene is gone.
bool IsSameOrder(const Call& call, const Row& stored) {
    const std::string scene = stored.Text("scene");
    return IsAgain(call, stored) && (scene.empty() || call.files.Read(scene) == call.Field("export")) &&
           stored.Flag("hd") == call.Flag("hdrender") && stored.Flag("pano") == call.Flag("pano") &&
           stored.Number("width") == call.Number("width") && stored.Number("height") == call.Number("height");
}

// The program was closed before it got an answer, and has sent a later version since. That came first. A backup that is
// put back can look like it; it gets an answer, and comes again.
bool IsOvertaken(const Call& call, const Row& stored) {
    const auto isNamedBy = [&](const std::string& unanswered) {
        return std::ranges::any_of(Split(unanswered, ",", false),
                                   [&](const std::string& time) { return ReadTime(time) == UpdatedOf(call); });
    };
    return isNamedBy(stored.Text("unanswered")) && !isNamedBy(call.Field("unanswered"));
}

// What was sent before and got no answer is the same project, also when that has been changed since. A copy may be as
// alike, but has a folder of its own.
Answer AddFor(Call& call, const std::string& owner) {
    if (call.Field("type") == "project" && !call.Field("folder").empty())
        for (const Row& row : call.db.All("SELECT * FROM projects WHERE owner = ? AND type = 'project' AND NOT deleted "
                                          "AND folder = ?",
                                          {owner, call.Field("folder")})) {
            const bool isAgain = IsAgain(call, row);
            if (!isAgain && IsOvertaken(call, row)) throw kOvertaken;
            if (!isAgain && !OriginOf(call).Is(row)) continue;
            if (!isAgain) Store(call, row.Text("id"), std::max(UpdatedOf(call), row.Number("updated") + 1));
            return Json{{"_id", row.Text("id")}};
        }
    if (call.Field("type") == "render" && !call.Field("updated").empty())
        for (const Row& row : call.db.All("SELECT * FROM projects WHERE owner = ? AND type = 'render' AND NOT deleted "
                                          "AND updated = ?",
                                          {owner, UpdatedOf(call)}))
            if (IsSameOrder(call, row)) return Json{{"_id", row.Text("id")}};
    return Json{{"_id", Projects::Create(call, owner)}};
}

Answer Add(Call& call) { return AddFor(call, Accounts::Owner(call)); }

// When the upload was made, as other devices are to see it: after the stored version if it comes from that, whatever
// the device's clock says. None when it was made without knowing of that version, and is a project of its own.
std::optional<int64_t> TimeAfter(const Call& call, const Row& stored) {
    const int64_t here = stored.Number("updated"), updated = UpdatedOf(call);
    const Origin origin = OriginOf(call);
    if (stored.Text("type") != "project") return {};
    if (stored.Flag("deleted")) return updated;
    if (IsAgain(call, stored)) return here;
    if (origin.Is(stored)) return std::max(updated, here + 1);
    if (origin.basedOn.empty() && updated > here) return updated;
    return {};
}

// Who deletes a version, or sends its picture, doesn't know what another device has made of it since.
bool IsAboutIt(const Origin& origin, const Row& stored) { return origin.basedOn.empty() || origin.Is(stored); }

// No upload takes away another one's changes. A stale one becomes a project of its own, a stale deletion does nothing;
// an upload to a deleted project brings that back.
Answer Change(Call& call) {
    const std::string id = call.Id(), owner = Accounts::Asking(call);
    const auto row = call.db.One("SELECT * FROM projects WHERE id = ? AND owner = ?", {id, owner});
    if (!row) throw kNotThere;
    if (call.Flag("deleted")) {
        if (IsAboutIt(OriginOf(call), *row)) Projects::Delete(call.service, id, UpdatedOf(call));
    } else if (call.Field("project").empty()) {
        if (row->Flag("deleted")) throw kNotThere;
        if (call.Flag("public") && row->Text("type") == "render")
            call.db.Run("UPDATE projects SET linked = 1 WHERE id = ?", {id});
        if (IsAboutIt(OriginOf(call), *row)) Store(call, id, row->Number("updated"));
    } else if (const auto time = TimeAfter(call, *row)) {
        Store(call, id, *time);
    } else {
        return AddFor(call, owner);
    }
    return Json{{"_id", id}};
}

// Takes note of the device's deletions, and lists the account's projects; of the deleted ones only those that the
// device still has.
Answer Sync(Call& call) {
    const std::string owner = Accounts::Owner(call);
    const auto list = call.Object().find("projects");
    if (list == call.Object().end() || !list->is_array()) throw Refusal{400, "There is no list of projects"};
    std::unordered_map<std::string, const Json*> known;
    for (const Json& entry : *list) known[TextOf(entry, "id")] = &entry;

    Json answer = Json::array();
    for (const Row& row :
         call.db.All("SELECT id, updated, title, deleted, folder FROM projects WHERE owner = ? AND type = 'project'",
                     {owner})) {
        const auto entry = known.find(row.Text("id"));
        bool isDeleted = row.Flag("deleted");
        if (isDeleted && entry == known.end()) continue;
        if (!isDeleted && entry != known.end() && entry->second->value("deleted", Json()) == true) {
            const int64_t time = ReadTime(TextOf(*entry->second, "updated")).value_or(0);
            isDeleted = time >= row.Number("updated") &&
                        IsAboutIt({TextOf(*entry->second, "basedOn"), TextOf(*entry->second, "unanswered"),
                                   TextOf(*entry->second, "folder")},
                                  row);
            if (isDeleted) Projects::Delete(call.service, row.Text("id"), time);
        }
        answer.push_back({{"id", row.Text("id")},
                          {"updated", TimeText(row.Number("updated"))},
                          {"title", row.Text("title")},
                          {"deleted", isDeleted}});
    }
    return answer;
}

Answer Document(Call& call) {
    const auto document = call.files.Read(Projects::Visible(call, call.Id()).Text("document"));
    if (!document) throw kNotThere;
    return {*document, "text/plain; charset=utf-8"};
}

Answer PictureAddress(Call& call, const char* column) {
    const std::string name = Projects::Visible(call, call.Id()).Text(column);
    if (name.empty()) throw Refusal{404, "The project has no picture"};
    return call.service.FileUrl(name);
}

}  // namespace

bool Projects::MaySee(const Row& project, const std::string& account) {
    return !project.Flag("deleted") &&
           (project.Flag("public") || project.Flag("linked") || project.Text("owner") == account);
}

Row Projects::Visible(Call& call, const std::string& id) {
    auto row = call.db.One("SELECT * FROM projects WHERE id = ?", {id});
    if (!row || !MaySee(*row, Accounts::Asking(call))) throw kNotThere;
    return std::move(*row);
}

Row Projects::Owned(Call& call, const std::string& id) {
    Row row = Visible(call, id);
    if (row.Text("owner") != Accounts::Asking(call)) throw Refusal{403, "That is somebody else's project"};
    return row;
}

std::string Projects::Create(Call& call, const std::string& owner) {
    const std::string id = NewId(), &type = call.Field("type");
    if (type != "project" && type != "link" && type != "render") throw Refusal{400, "That is no type of project"};
    if (call.Field("project").empty()) throw Refusal{400, "The project is missing"};
    // Every order for a photo says "public". That lets its link be passed on; publishing is a step of its own.
    const bool isLinked = type == "link" || (type == "render" && call.Flag("public"));
    call.db.Run(
        "INSERT INTO projects (id, owner, type, created, linked, hd, pano, width, height) "
        "VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)",
        {id, owner, type, Now(), isLinked, call.Flag("hdrender"), call.Flag("pano"), call.Number("width"),
         call.Number("height")});
    if (type == "render") {
        if (call.Field("export").empty()) throw Refusal{400, "The scene is missing"};
        call.db.Run("UPDATE projects SET rendering = 'pending', scene = ? WHERE id = ?",
                    {call.files.Add(call.Field("export"), ".xml"), id});
        call.service.jobs.Add("photo", id);
    }
    Store(call, id, UpdatedOf(call));
    return id;
}

void Projects::SetPicture(Service& service, const std::string& id, const std::string& column,
                          const std::string& bytes) {
    SetFile(service, id, column, Uploads::AddPicture(service.files, bytes));
    SetFile(service, id, column == "image" ? "thumb" : column + "Thumb",
            Uploads::AddSmallCopy(service.files, bytes, kThumbnailSide));
}

void Projects::Delete(Service& service, const std::string& id, int64_t time) {
    for (const char* column : kFileColumns) SetFile(service, id, column, "");
    service.db.Run("UPDATE projects SET deleted = 1, public = 0, title = '', updated = ? WHERE id = ?", {time, id});
    service.ProjectDeleted.Raise(id);
}

void AddProjects(Service& service) {
    service.db.Upgrade("projects", {kTables, AddLinked, AddFolder, AddUnanswered});
    service.AccountJoined.Add([&](const std::string& former, const std::string& account) {
        service.db.Run("UPDATE projects SET owner = ? WHERE owner = ?", {account, former});
    });
    service.On("POST", "/projects", Add);
    service.On("PUT", "/projects/:id", Change);
    service.On("POST", "/projects/sync", Sync);
    service.On("GET", "/projects/:id/project", Document);
    service.On("GET", "/projects/:id/image.url", [](Call& call) { return PictureAddress(call, "image"); });
    service.On("GET", "/projects/:id/image.big_thumb_url", [](Call& call) { return PictureAddress(call, "thumb"); });
}

}  // namespace backend
