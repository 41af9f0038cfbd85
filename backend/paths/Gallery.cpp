// The lists of designs: by filters, and by ids.
//
// `rooms` holds what an upload said of its room. `shelves` has a row for each published photo under each heading by
// which a search can begin ("", its kinds of room, "#pano"), in both orders, so a page costs what it takes to find
// twenty. Triggers keep it true, whoever publishes, deletes or likes.
//
// Where few designs fit, or none, that would be a walk along the whole shelf. So an index in memory is asked first,
// and when it names only a few, just those are looked at.

#include <cmath>
#include <span>

#include "document/model/ServerRoomInfo.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "paths/Accounts.h"
#include "paths/Paths.h"
#include "paths/Projects.h"
#include "paths/Social.h"
#include "service/TraitIndex.h"

namespace backend {

namespace {

constexpr char kTables[] = R"(
    CREATE TABLE IF NOT EXISTS rooms (
        project TEXT PRIMARY KEY, area REAL DEFAULT 0, roomLength REAL DEFAULT 0, roomWidth REAL DEFAULT 0,
        budgetPerMeter REAL DEFAULT 0, colors DEFAULT 0, wallColors DEFAULT 0, floorColors DEFAULT 0, styles DEFAULT 0,
        floorMaterialType DEFAULT 0, furniture DEFAULT '', shapeIndex DEFAULT '', corners DEFAULT 0) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS shelves (
        project TEXT, shelf TEXT, updated INTEGER, likes INTEGER, PRIMARY KEY (project, shelf)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS handedOut (project TEXT PRIMARY KEY, owner TEXT) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS shelvesByTime ON shelves (shelf, updated, project);
    CREATE INDEX IF NOT EXISTS shelvesByLikes ON shelves (shelf, likes, updated, project);
    CREATE TRIGGER IF NOT EXISTS shelve AFTER UPDATE OF public, image, updated, roomTypes ON projects
    WHEN old.public OR new.public BEGIN
        DELETE FROM shelves WHERE project = new.id;
        INSERT INTO shelves (project, shelf, updated, likes)
            SELECT DISTINCT new.id, value, new.updated, (SELECT count(*) FROM likes WHERE project = new.id)
            FROM json_each('["",' || replace(json_quote(new.roomTypes), ',', '","') || iif(new.pano, ',"#pano"]', ']'))
            WHERE new.public AND new.type = 'render' AND new.image != '';
    END;
    CREATE TRIGGER IF NOT EXISTS shelveLiked AFTER INSERT ON likes BEGIN
        UPDATE shelves SET likes = likes + 1 WHERE project = new.project;
    END;
    CREATE TRIGGER IF NOT EXISTS shelveUnliked AFTER DELETE ON likes BEGIN
        UPDATE shelves SET likes = likes - 1 WHERE project = old.project;
    END;
    INSERT OR IGNORE INTO rooms (project) SELECT id FROM projects WHERE public;
    UPDATE projects SET updated = updated WHERE public)";

// Nobody meets again what they reported: in no list, not by its link, and not on its author's page.
constexpr char kNotReported[] =
    "NOT EXISTS (SELECT 1 FROM reports WHERE kind = 'project' AND subject = p.id AND reporter = ?)";

// The designs that the index has yet to hear of. What a failed request changed never gets here.
constexpr char kChanges[] = R"(
    CREATE TEMP TABLE changedDesigns (project TEXT PRIMARY KEY) WITHOUT ROWID;
    INSERT INTO changedDesigns (project) SELECT project FROM shelves WHERE shelf = '';
    CREATE TEMP TRIGGER designChanged AFTER UPDATE OF public, image, roomTypes, editable ON projects
    WHEN old.public OR new.public BEGIN
        INSERT OR IGNORE INTO changedDesigns (project) VALUES (new.id);
    END;
    CREATE TEMP TRIGGER roomChanged AFTER INSERT ON rooms
    WHEN (SELECT public FROM projects WHERE id = new.project) BEGIN
        INSERT OR IGNORE INTO changedDesigns (project) VALUES (new.project);
    END)";

constexpr int64_t kPageSize = 20;
constexpr size_t kFew = 500;  // designs: sorting them costs about what a page does
constexpr size_t kMostSearches = 50, kMostIds = 100, kMostCategories = 12, kMostRoomTypes = 32,
                 kMostCategoriesOfRoom = 500;
constexpr double kAnyArea = 1000;  // as an upper bound, square metres
constexpr const char* kStyleNames[] = {"Contemporary", "Other", "Traditional"};
constexpr const char* kSizes[] = {"area", "roomLength", "roomWidth", "budgetPerMeter"};

// ---- What is said of a room ----

double Amount(const Call& call, const std::string& field) {
    const double amount = ParseDouble(call.Field(field)).value_or(0);
    return std::isfinite(amount) ? amount : 0;
}

// One bit for each of `names` that the field lists, and one more for whatever else it does.
int64_t Bits(const Call& call, const std::string& field, std::span<const char* const> names) {
    int64_t bits = 0;
    for (const std::string& name : Split(call.Field(field), ",", false))
        bits |= int64_t(1) << (std::ranges::find(names, name) - names.begin());
    return bits;
}

void CheckKinds(const Call& call, const std::string& field, size_t most) {
    constexpr size_t kLongestKind = 100;
    const auto kinds = Split(call.Field(field), ",");
    const auto isLong = [](const std::string& kind) { return kind.size() > kLongestKind; };
    if (kinds.size() > most || std::ranges::any_of(kinds, isLong))
        throw Refusal{400, "Too many or too long kinds in " + field};
}

void NoteRoom(Call& call, const std::string& id) {
    CheckKinds(call, "roomTypes", kMostRoomTypes);
    CheckKinds(call, "furniture", kMostCategoriesOfRoom);
    if (!call.Has("area") && !call.Has("furniture"))
        return void(call.db.Run("INSERT OR IGNORE INTO rooms (project) VALUES (?)", {id}));
    const std::string& shape = call.Field("shapeIndex");
    call.db.Run(
        "INSERT OR REPLACE INTO rooms (project, area, roomLength, roomWidth, budgetPerMeter, colors, wallColors, "
        "floorColors, styles, floorMaterialType, furniture, shapeIndex, corners) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, "
        "?, ?, ?)",
        {id, Amount(call, "area"), Amount(call, "roomLength"), Amount(call, "roomWidth"),
         Amount(call, "budgetPerMeter"), Bits(call, "colors", document::kRoomColorNames),
         Bits(call, "wallColors", document::kRoomColorNames), Bits(call, "floorColors", document::kRoomColorNames),
         Bits(call, "styles", kStyleNames), Bits(call, "floorMaterialType", document::kRoomMaterialNames),
         "," + call.Field("furniture") + ",", shape, int64_t(std::ranges::count(shape, 'c'))});
}

// ---- The index ----

// The bit of an amount's class. Each class reaches a tenth further than the one before; the last one has no end.
uint64_t ClassOf(double amount) {
    return uint64_t(1) << int(std::min(std::log(std::max(amount, 1.)) / std::log(1.1), 63.));
}

// `design`: its rows of `projects` and `rooms`.
TraitIndex::Traits TraitsOf(const Row& design) {
    TraitIndex::Traits traits{{Concat("corners ", design.Number("corners"))}};
    for (const char* bits : {"pano", "editable", "colors", "wallColors", "floorColors", "styles", "floorMaterialType"})
        traits.push_back({bits, uint64_t(design.Number(bits))});
    for (const char* size : kSizes) traits.push_back({size, ClassOf(design.Real(size))});
    for (const std::string& kind : Split(design.Text("roomTypes"), ",", false)) traits.push_back({"kind " + kind});
    for (const std::string& name : Split(design.Text("furniture"), ",", false)) traits.push_back({"has " + name});
    return traits;
}

void CatchUp(Database& db, TraitIndex& index) {
    for (const Row& changed : db.All("DELETE FROM changedDesigns RETURNING project")) {
        const std::string id = changed.Text("project");
        const auto design = db.One(
            "SELECT r.*, pano, editable, roomTypes FROM shelves JOIN rooms r USING (project) "
            "JOIN projects ON id = project WHERE project = ? AND shelf = ''",
            {id});
        if (design) index.Put(id, TraitsOf(*design));
        else index.Remove(id);
    }
}

// ---- Searching ----

// A statement's conditions and their values. Its text comes from this file alone. The traits say the same to the index,
// sizes only roughly.
struct Search {
    std::string where;
    Values values;
    TraitIndex::Traits wanted, unwanted;

    void And(const std::string& condition, const Values& bound = {}) {
        where += " AND " + condition;
        values.insert(values.end(), bound.begin(), bound.end());
    }
    void AnyOf(const std::string& column, int64_t bits) {
        if (!bits) return;
        And(column + " & ?", {bits});
        wanted.push_back({column, uint64_t(bits)});
    }
    // A bound of 0 is none.
    void Between(const std::string& column, double least, double most) {
        if (least > 0) And(column + " >= ?", {least});
        if (most > 0) And(column + " <= ?", {most});
        if (least > 0 || most > 0)
            wanted.push_back({column, ~(ClassOf(least) - 1) & (most > 0 ? ClassOf(most) * 2 - 1 : ~uint64_t(0))});
    }
};

Search SearchOf(const Call& call) {
    Search search;
    for (const char* flag : {"pano", "editable"}) search.AnyOf(flag, call.Flag(flag));
    if (call.Has("points")) {
        search.And("corners = ?", {call.Number("points")});
        search.wanted.push_back({Concat("corners ", call.Number("points"))});
    }
    for (const std::string size : kSizes) {
        const double most = Amount(call, size + "To");
        search.Between(size, Amount(call, size + "From"), size == "area" && most >= kAnyArea ? 0 : most);
    }
    // "Light, Blue, Green" is a light room that is blue or green.
    constexpr int64_t kLightness = 1 << int(document::RoomColors::Dark) | 1 << int(document::RoomColors::Light);
    for (const char* colors : {"colors", "wallColors", "floorColors"}) {
        const int64_t bits = Bits(call, colors, document::kRoomColorNames);
        search.AnyOf(colors, bits & kLightness);
        search.AnyOf(colors, bits & ~kLightness);
    }
    search.AnyOf("styles", Bits(call, "styles", kStyleNames));
    search.AnyOf("floorMaterialType", Bits(call, "floorMaterialType", document::kRoomMaterialNames));
    // It has each of them, and none of those with a "-".
    const auto categories = Split(call.Field("furniture"), ",", false);
    if (categories.size() > kMostCategories) throw Refusal{400, "Too many kinds of furniture"};
    for (const std::string& category : categories) {
        const bool isWanted = !category.starts_with('-');
        const std::string name = category.substr(isWanted ? 0 : 1);
        search.And("(instr(furniture, ?) > 0) = ?", {"," + name + ",", int64_t(isWanted)});
        (isWanted ? search.wanted : search.unwanted).push_back({"has " + name});
    }
    const std::string& roomType = call.Field("roomType");
    search.And("shelf = ?", {roomType.empty() && call.Flag("pano") ? "#pano" : roomType});
    if (!roomType.empty()) search.wanted.push_back({"kind " + roomType});
    return search;
}

// The newest first when asked so, else the best liked.
std::vector<Row> Find(Call& call, const std::string& asking, TraitIndex& index) {
    Search search = SearchOf(call);
    CatchUp(call.db, index);
    std::string from =
        "shelves s CROSS JOIN rooms r ON r.project = s.project CROSS JOIN projects p ON p.id = s.project";
    if (call.Flag("following")) {
        from =
            "follows CROSS JOIN projects p ON p.owner = followed CROSS JOIN shelves s ON s.project = p.id "
            "CROSS JOIN rooms r ON r.project = p.id";
        search.And("follower = ?", {asking});
    } else if (const auto few = index.Find(search.wanted, search.unwanted, kFew)) {
        from =
            "json_each(?) CROSS JOIN shelves s ON s.project = value CROSS JOIN rooms r ON r.project = s.project "
            "CROSS JOIN projects p ON p.id = s.project";
        search.values.insert(search.values.begin(), Json(*few).dump());
    }
    if (!asking.empty()) search.And(kNotReported, {asking});
    const bool isByTime = std::ranges::count(call.Fields("sort"), "updated") > 0;
    search.values.insert(search.values.end(), {kPageSize, std::max<int64_t>(call.Number("skip"), 0)});
    return call.db.All("SELECT p.*, area, roomLength, roomWidth FROM " + from + " WHERE 1" + search.where +
                           " ORDER BY " + (isByTime ? "" : "s.likes DESC, ") +
                           "s.updated DESC, s.project DESC LIMIT ? OFFSET ?",
                       search.values);
}

// In their order, without those that the caller may not see.
std::vector<Row> WithIds(Call& call, const std::string& asking) {
    const auto ids = Split(call.Field("ids"), ",", false);
    if (ids.size() > kMostIds) throw Refusal{400, "Too many ids"};
    std::vector<Row> rows;
    for (const std::string& id : ids) {
        auto row = call.db.One(
            "SELECT p.*, area, roomLength, roomWidth FROM projects p LEFT JOIN rooms ON project = id "
            "WHERE id = ? AND " +
                std::string(kNotReported),
            {id, asking});
        if (row && Projects::MaySee(*row, asking)) rows.push_back(std::move(*row));
    }
    return rows;
}

// ---- Answering ----

Json Record(Service& service, const Row& row, const std::string& asking) {
    const auto url = [&](const char* column) { return service.FileUrl(row.Text(column)); };
    Json record = {{"_id", row.Text("id")},
                   {"title", row.Text("title")},
                   {"projectType", row.Text("type")},
                   {"created", TimeText(row.Number("created"))},
                   {"updated", TimeText(row.Number("updated"))},
                   {"account", Social::Person(service, row.Text("owner"))},
                   {"image",
                    {{"url", url("image")},
                     {"big_thumb_url", url("thumb")},
                     {"floor_url", url("floor")},
                     {"floor_big_thumb_url", url("floorThumb")},
                     {"feet_url", url("feet")},
                     {"feet_big_thumb_url", url("feetThumb")}}},
                   {"info",
                    {{"area", row.Real("area")},
                     {"roomLength", row.Real("roomLength")},
                     {"roomWidth", row.Real("roomWidth")},
                     {"roomTypes", Split(row.Text("roomTypes"), ",", false)}}},
                   {"rendering",
                    {{"hd", row.Flag("hd")},
                     {"pano", row.Flag("pano")},
                     {"width", row.Number("width")},
                     {"height", row.Number("height")}}},
                   {"visibility", {{"public", row.Flag("public")}, {"editable", row.Flag("editable")}}}};
    Social::AddToProject(service, row.Text("id"), asking, record);
    return record;
}

Answer List(Call& call, TraitIndex& index) {
    const std::string asking = Accounts::Asking(call);
    Json page = Json::array();
    for (const Row& row : call.Has("ids") ? WithIds(call, asking) : Find(call, asking, index))
        page.push_back(Record(call.service, row, asking));
    return page;
}

// For each search, put as a list's query, whether it finds anything.
Answer Filled(Call& call, TraitIndex& index) {
    const auto searches = call.Fields("search");
    if (searches.size() > kMostSearches) throw Refusal{400, "Too many searches"};
    Json found = Json::array();
    for (const std::string& search : searches) {
        Call single(call.service);
        single.AddFields(search);
        found.push_back(!Find(single, "", index).empty());
    }
    return found;
}

// For the tool that describes designs anew: each of the asker's published ones once, then nothing; then another round
// can begin.
Answer NextApproved(Call& call) {
    const std::string owner = Accounts::Asking(call);
    const auto next = call.db.One(
        "SELECT id FROM projects WHERE owner = ? AND id IN (SELECT project FROM shelves) AND id NOT IN (SELECT project "
        "FROM handedOut)",
        {owner});
    if (!next) {
        call.db.Run("DELETE FROM handedOut WHERE owner = ?", {owner});
        return "";
    }
    call.db.Run("INSERT INTO handedOut (project, owner) VALUES (?, ?)", {next->Text("id"), owner});
    return Json{{"_id", next->Text("id")}};
}

}  // namespace

void AddGallery(Service& service) {
    service.db.Upgrade("gallery", {kTables});
    service.db.Script(kChanges);
    const auto index = std::make_shared<TraitIndex>();
    CatchUp(service.db, *index);
    service.ProjectStored.Add(NoteRoom);
    service.ProjectDeleted.Add(
        [&](const std::string& id) { service.db.Run("DELETE FROM rooms WHERE project = ?", {id}); });
    service.On("GET", "/projects/list", [index](Call& call) { return List(call, *index); });
    service.On("GET", "/projects/filled", [index](Call& call) { return Filled(call, *index); });
    service.On("GET", "/projects", NextApproved);
}

}  // namespace backend
