/*
 * Turns each folder named in "List" into a stored design by filling a Call by hand, as if somebody
 * had uploaded it, and passing it to Projects. Each design has a transaction of its own, whose
 * last step notes the name in `ownDesigns`. So a failure leaves that name unnoted, and the loop
 * goes on with the next.
 */
#include "paths/OwnDesigns.h"

#include <ctime>

#include "paths/Accounts.h"
#include "paths/Projects.h"

namespace backend {

namespace {

// The time is written in UTC: 0 becomes "01/01/1970 00:00:00".
std::string AsUploaded(std::time_t time) {
    std::tm parts;
    char text[32];
    return {text, std::strftime(text, sizeof text, "%m/%d/%Y %H:%M:%S", gmtime_r(&time, &parts))};
}

void Publish(Service& service, const Path& design, int64_t updated) {
    const std::string name = design.filename();
    if (service.db.One("SELECT 1 FROM ownDesigns WHERE name = ?", {name})) return;
    Call upload(service);
    upload.fields = {{"type", "render"},
                     {"room", "all"},
                     {"updated", AsUploaded(updated)},
                     {"project", ReadFile(design / "project.xml").value_or("")},
                     {"export", ReadFile(design / "scene.xml").value_or("")}};
    // A missing fields.json is parsed as empty text, which throws and so skips the design, as does
    // a value that isn't a string. The two XML files merely become empty fields.
    const Json fields = Json::parse(ReadFile(design / "fields.json").value_or(""));
    for (const auto& [field, value] : fields.items()) upload.fields.emplace(field, value.get<std::string>());
    const std::string id = Projects::Create(upload, Accounts::Named(service.db, Accounts::kOwnName));
    Projects::CompletePhoto(service, id, design);
    // This update also fires the gallery's trigger, which puts the design on its shelves.
    service.db.Run("UPDATE projects SET public = 1 WHERE id = ?", {id});
    service.db.Run("INSERT INTO ownDesigns (name) VALUES (?)", {name});
}

}  // namespace

void PublishOwnDesigns(Service& service, const Path& folder) {
    service.db.Upgrade("ownDesigns", {"CREATE TABLE IF NOT EXISTS ownDesigns (name PRIMARY KEY)"});
    int64_t updated = Now();
    for (const std::string& name : Split(ReadFile(folder / "List").value_or(""), "\n", false)) {
        // The first name gets the start time less one second, the third less three, so sorting by
        // time keeps the order of "List".
        updated--;  // the gallery shows the newest first
        try {
            service.Transaction([&] { Publish(service, folder / name, updated); });
        } catch (...) {
            Log::Error("The design " + name + " can't be published");
        }
    }
}

}  // namespace backend
