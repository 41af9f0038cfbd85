// What the import service has its two workers do: converter/main.cpp and thumbnailer/main.cpp say which files they find
// in their folder and which they leave.

#include "document/storage/CustomImages.h"
#include "paths/Tasks.h"
#include "paths/Uploads.h"

namespace backend {

namespace {

// Whatever the environment variable holds is taken as the program, unchecked; without the variable
// it is the one that Jobs::Program finds.
std::string Worker(const char* variable, const char* program) {
    const char* other = std::getenv(variable);
    return other ? other : Jobs::Program(program).string();
}

// Throws if the stored file can't be read, as well as if it can't be written, so no worker is
// given a folder that lacks a file it was meant to have.
void LayOut(Service& service, const std::string& file, const Path& path) {
    if (!WriteFile(path, service.files.Read(file).value())) throw std::runtime_error("The task can't be laid out");
}

// What the worker has to say to the person.
std::string MessageIn(const Path& folder) {
    // The cut is made in bytes and may split a character, which is why the text is made valid
    // after it and not before.
    return Trimmed(MakeValidUtf8(ReadFile(folder / "message.txt").value_or("").substr(0, 1000)));
}

void SetStatus(Service& service, const std::string& id, const std::string& status, const std::string& text) {
    service.db.Run("UPDATE tasks SET status = ?, error = ?, updated = ? WHERE id = ?", {status, text, Now(), id});
}

// ---- Converting ----

std::vector<std::string> PrepareConversion(Service& service, const std::string& id, const Path& folder) {
    // The folder gets the archive under a fixed name. The returned list is the program followed by
    // its argument, the task's id.
    LayOut(service, Tasks::Find(service.db, id).Text("source"), folder / "source.zip");
    SetStatus(service, id, "running", "");
    return {Worker("MARBELVINE_CONVERTER", "marbelvine-converter"), id};
}

void FinishConversion(Service& service, const std::string& id, const Path& folder) {
    // A worker that ended without leaving a model makes this throw, before anything of the task is
    // changed.
    const std::string bundle = ReadFile(folder / "model.glb").value();
    service.db.Run("UPDATE tasks SET bundle = ?, hash = ? WHERE id = ?",
                   {service.files.Add(bundle, ".glb"), Md5Hex(bundle), id});
    // Comes after the bundle is stored, since Record offers its address as soon as the column is
    // filled. A message from the worker is kept in "error" even though the conversion succeeded.
    SetStatus(service, id, "bundle_complete", MessageIn(folder));
}

void FailConversion(Service& service, const std::string& id, const Path& folder) {
    const std::string message = MessageIn(folder);
    SetStatus(
        service, id, "error",
        message.empty() ? "The conversion broke off or took too long. Is the model damaged, or very large?" : message);
}

// ---- Taking pictures ----

// None when a later order has taken this one's place.
std::optional<Row> Ordered(Service& service, const std::string& subject) {
    // The subject is "id:revision", as OrderPictures writes it. If job "x:3" runs after a further
    // order has raised the task to revision 4, the query finds no row and the job has nothing to
    // do.
    const auto parts = Split(subject, ":");
    return service.db.One("SELECT * FROM tasks WHERE id = ? AND revision = ?",
                          {parts.at(0), ParseInt64(parts.at(1)).value()});
}

// The sorting is part of the agreement with the thumbnailer: pictures come back numbered by their
// place in this list. With "a" and "c" wanted, 0.jpg is "a" and 1.jpg is "c".
std::vector<std::string> Wanted(Service& service, const std::string& id) {
    std::vector<std::string> variations;
    for (const Row& row :
         service.db.All("SELECT variation FROM thumbnails WHERE task = ? AND isWanted ORDER BY variation", {id}))
        variations.push_back(row.Text("variation"));
    return variations;
}

std::vector<std::string> PreparePictures(Service& service, const std::string& subject, const Path& folder) {
    const auto task = Ordered(service, subject);
    // The empty list names no program, as an outdated order needs no pictures.
    if (!task) return {};
    LayOut(service, task->Text("definition"), folder / "definition.xml");
    if (!task->Text("bundle").empty()) LayOut(service, task->Text("bundle"), folder / "model.glb");
    // The names come from the definition and become file names in the folder, so only plain ones
    // are laid out. An image that isn't plain or isn't in the table is left out, and the job goes
    // on.
    for (const std::string& name :
         document::CustomImages::FindCustomImages(ReadFile(folder / "definition.xml").value()))
        if (const auto image = service.db.One("SELECT file FROM images WHERE name = ?", {name});
            image && IsPlainName(name))
            LayOut(service, image->Text("file"), folder / "images" / name);
    const Json order = {{"variations", Wanted(service, task->Text("id"))}, {"shadow", task->Flag("wantsShadow")}};
    if (!WriteFile(folder / "order.json", Answer(order).body)) throw std::runtime_error("The order can't be laid out");
    return {Worker("MARBELVINE_THUMBNAILER", "marbelvine-thumbnailer")};
}

void FinishPictures(Service& service, const std::string& subject, const Path& folder) {
    const auto task = Ordered(service, subject);
    if (!task) return;
    const std::string id = task->Text("id");
    // The list is read a second time and must equal the one in order.json. It does, because new
    // variations are marked as wanted only by OrderPictures, which also raises the revision, and
    // then Ordered finds nothing.
    const auto variations = Wanted(service, id);
    for (size_t i = 0; i < variations.size(); ++i) {
        // There is none of a variation that has been removed since.
        Tasks::SetThumbnail(service, id, variations[i], "file", ReadFile(folder / Concat(i, ".jpg")).value_or(""));
        Tasks::SetThumbnail(service, id, variations[i], "temporary", "");
    }
    if (task->Flag("wantsShadow")) {
        const auto shadow = ReadFile(folder / "shadow.jpg");
        // The old shadow goes even if the worker has left no new one; the column is then empty.
        service.files.Remove(task->Text("shadow"));
        service.db.Run("UPDATE tasks SET shadow = ?, wantsShadow = 0 WHERE id = ?",
                       {shadow ? Uploads::AddPicture(service.files, *shadow) : "", id});
    }
    // Only now, since Wanted above reads these marks.
    service.db.Run("UPDATE thumbnails SET isWanted = 0 WHERE task = ?", {id});
    SetStatus(service, id, "complete", "");
}

void FailPictures(Service& service, const std::string& subject, const Path&) {
    // The marks of wanted pictures and shadow are left as they are, so the next order takes them
    // up again along with its own.
    if (const auto task = Ordered(service, subject))
        SetStatus(service, task->Text("id"), "error", "The pictures of the model couldn’t be taken.");
}

}  // namespace

void Tasks::AddJobs(Service& service) {
    // Binds the service as the first argument of each step, by reference, so it has to outlive the
    // jobs. What remains to be passed is the subject and, where there is one, the folder.
    const auto of = [&](auto step) { return std::bind_front(step, std::ref(service)); };
    service.jobs.AddKind(kConversion, {of(PrepareConversion), of(FinishConversion), of(FailConversion), 120});
    service.jobs.AddKind(kPictures, {of(PreparePictures), of(FinishPictures), of(FailPictures), 900});
}

}  // namespace backend
