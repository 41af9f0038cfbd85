// Each account's list of its models, and the files of models: the converted ones, and those of the package.

#include "document/core/ResourcesHelper.h"
#include "engine/resources/Resources.h"
#include "paths/Accounts.h"
#include "paths/Paths.h"
#include "paths/Tasks.h"

namespace backend {

namespace {

// ---- The list ----

Answer Submit(Call& call, const std::string& id) {
    constexpr size_t kLongestStatus = 40;
    const std::string account = Accounts::SignedIn(call);
    const std::string& status = call.Field("status");
    Tasks::Owned(call, id);
    // The length is counted in bytes: a status of 40 passes, one of 41 is refused.
    if (!IsPlainName(status) || status.size() > kLongestStatus) throw Refusal{400, "That is no status"};
    // On a repeated id, the status and the time change, but the account and the rowid stay. So the
    // model keeps its place in the list, which AddList orders by rowid.
    call.db.Run(
        "INSERT INTO models (id, account, status, updated) VALUES (?1, ?2, ?3, ?4) ON CONFLICT DO UPDATE SET status = "
        "?3, updated = ?4",
        {id, account, status, Now()});
    return "OK";
}

// Its task stays, for the projects in which it stands.
Answer Remove(Call& call) {
    // The account is part of the condition, so somebody else's model gets the same 404 as one that
    // doesn't exist.
    if (!call.db.Run("DELETE FROM models WHERE id = ? AND account = ?", {call.Id(), Accounts::SignedIn(call)}))
        throw Refusal{404, "There is no such model"};
    return "OK";
}

void AddList(Service& service, const std::string& account, Json& answer) {
    // Without a sign-in the answer gets no "models" at all, whereas a signed-in account that has
    // none gets an empty array.
    if (!service.db.Count("SELECT signedIn FROM accounts WHERE id = ?", {account})) return;
    Json& models = answer["models"] = Json::array();
    for (const Row& row : service.db.All("SELECT * FROM models WHERE account = ? ORDER BY rowid", {account}))
        models.push_back(
            {{"id", row.Text("id")}, {"status", row.Text("status")}, {"updated", TimeText(row.Number("updated"))}});
}

// ---- The files ----

constexpr char kModelType[] = "model/gltf-binary";

// The application reads the sixth line.
Answer Manifest(const std::string& hash) {
    // "Hash:" is that sixth line, so nothing may be added or removed above it.
    return "Version: 0\nCRC: 0\nHashes:\n  File:\n    Kind: md5\n    Hash: " + hash + "\n";
}

// An empty `file` means that there is none, and ends in the same 404 as a file that can't be read.
// The callers count on this and pass "" for whatever they don't find.
Answer Stored(Call& call, const std::string& file, const char* type) {
    auto bytes = file.empty() ? std::nullopt : call.files.Read(file);
    if (!bytes) throw Refusal{404, "There is no such file"};
    return {std::move(*bytes), type};
}

// `kind` is what follows the id in the file's name.
Answer OfTask(Call& call, const std::string& id, const std::string& kind) {
    // The source archive is looked up through Tasks::Owned, the converted model and its manifest
    // through Tasks::Find.
    if (kind == ".model.zip") return Stored(call, Tasks::Owned(call, id).Text("source"), "application/zip");
    const Row task = Tasks::Find(call.db, id);
    if (kind == ".model.glb.manifest" && !task.Text("hash").empty()) return Manifest(task.Text("hash"));
    // A manifest whose task has no hash yet comes here too, as does an unknown kind; both pass ""
    // and so end in 404.
    return Stored(call, kind == ".model.glb" ? task.Text("bundle") : "", kModelType);
}

Answer Converted(Call& call) {
    const std::string& name = call.Id("name");
    // The id ends at the first dot: "abc.model.glb.manifest" gives "abc" and
    // ".model.glb.manifest". Without a dot the whole name is the id and the kind is empty, which
    // OfTask answers with 404.
    const std::string id = name.substr(0, name.find('.'));
    return OfTask(call, id, name.substr(id.size()));
}

Answer TemporaryThumbnail(Call& call) {
    // The file's name is built from each row and compared as a whole, so variation 2 answers to
    // "temp_2.jpg" and to no other spelling.
    const auto row = call.db.One("SELECT * FROM thumbnails WHERE task = ? AND 'temp_' || variation || '.jpg' = ?",
                                 {call.Id(), call.Part("name")});
    // A device that hasn't heard of the final one yet gets that.
    return Stored(call, !row ? "" : row->Text(row->Text("temporary").empty() ? "file" : "temporary"), "image/jpeg");
}

// The models host: a model by the id of its item.
Answer ById(Call& call) {
    const std::string& name = call.Id("name");
    const std::string id = name.substr(0, name.find('.')), kind = name.substr(id.size());
    // The package comes first, and a task is asked only when no packaged model fits. The slash
    // before the id makes it match a whole folder name: "lamp" finds ".../lamp/Model/lamp" but not
    // ".../biglamp/Model/biglamp".
    if (kind == ".glb" || kind == ".glb.manifest")
        for (const std::string& path : Resources::List("Models", Resources::Kind::Model))
            if (path.ends_with(Concat("/", id, "/Model/", id))) {
                std::string bytes = Resources::Read(path, Resources::Kind::Model).value();
                // The hash is taken from the very bytes that ".glb" answers with, so the manifest
                // and the model agree.
                return kind == ".glb" ? Answer(std::move(bytes), kModelType) : Manifest(Md5Hex(bytes));
            }
    // Names on this host lack the ".model" part, so ".glb" becomes the ".model.glb" that OfTask
    // knows.
    return OfTask(call, id, ".model" + kind);
}

}  // namespace

void AddModels(Service& service) {
    service.db.Upgrade("models", {R"(
        CREATE TABLE IF NOT EXISTS models (id TEXT PRIMARY KEY REFERENCES tasks, account REFERENCES accounts, status, updated);
        CREATE INDEX IF NOT EXISTS modelsOfAccount ON models (account))"});
    // std::bind_front stores copies of its arguments; std::ref makes it hold a reference to the
    // one service instead.
    service.ProfileAnswered.Add(std::bind_front(AddList, std::ref(service)));
    service.On("POST", "/accounts/models", [](Call& call) { return Submit(call, call.Field("id")); });
    service.On("PUT", "/accounts/models/:id", [](Call& call) { return Submit(call, call.Id()); });
    service.On("DELETE", "/accounts/models/:id", Remove);
    service.On("GET", "/models/:name", Converted);
    service.On("GET", "/models/:id/:name", TemporaryThumbnail);
    service.On("GET", "/" + document::ResourcesHelper::GetBundlesPathPart() + "/:name", ById);
}

}  // namespace backend
