// What belongs to nobody: status, settings, stored files, feedback, and the translations that devices have shared.

#include "engine/base/Masking.h"
#include "engine/resources/Resources.h"
#include "paths/Paths.h"

namespace backend {

namespace {

Answer File(Call& call) {
    const std::string& name = call.Id("name");
    // The whole file is read into memory and then moved into the answer. Its content type comes
    // from the ending of the name alone; "plan.zip" goes out as application/octet-stream.
    auto bytes = call.files.Read(name);
    if (!bytes) throw Refusal{404, "There is no such file"};
    return {std::move(*bytes), name.ends_with(".jpg")   ? "image/jpeg"
                               : name.ends_with(".png") ? "image/png"
                                                        : "application/octet-stream"};
}

// Who runs the service changes the application's switches by a file in the data folder.
Answer Settings(Call& call) {
    // Read anew for each request, so an edited file counts from the next request on. The packaged
    // settings answer while the folder has no such file.
    auto settings = ReadFile(call.service.folder / "appsettings.xml");
    if (!settings) settings = Resources::Read("App/appsettings");
    if (!settings) throw Refusal{404, "There are no settings"};
    return {*settings, "text/xml"};
}

// They publish articles the same way: a JSON list, the newest first. A new service has none.
Answer Articles(Call& call) {
    constexpr int64_t kPage = 20;
    // A missing file counts as an empty list. With exceptions turned off, malformed JSON becomes a
    // discarded value, which is no array and so ends in the error below.
    const Json all = Json::parse(ReadFile(call.service.folder / "articles.json").value_or("[]"), nullptr, false);
    if (!all.is_array()) throw std::runtime_error("articles.json is no list");
    // Clamping keeps both iterators inside the list. Of 45 articles, skip 40 gives the range 40 to
    // 45, and skip 50 becomes 45 and gives an empty list.
    const int64_t count = int64_t(all.size()), first = std::clamp<int64_t>(call.Number("skip"), 0, count);
    return Json(all.begin() + first, all.begin() + std::min(first + kPage, count));
}

// And they invite people to help translate.
Answer TranslationInvitation(Call& call) {
    return {ReadFile(call.service.folder / "apptranslate.json").value_or("{}"), "application/json"};
}

Answer Feedback(Call& call) {
    if (call.Field("text").empty()) throw Refusal{400, "The text is missing"};
    // What is stored is the result of WithoutSecrets, not the text as it was sent.
    call.db.Run("INSERT INTO feedback (created, text) VALUES (?, ?)", {Now(), WithoutSecrets(call.Field("text"))});
    return "OK";
}

Answer Translate(Call& call) {
    // Language and text must both match exactly. They are the primary key, so there is at most one
    // row.
    const auto row = call.db.One("SELECT result FROM translations WHERE language = ? AND text = ?",
                                 {call.Field("tl"), call.Field("q")});
    if (!row) throw Refusal{404, "Nobody has translated that"};
    return row->Text("result");
}

Answer ShareTranslation(Call& call) {
    if (call.Field("r").empty()) throw Refusal{400, "The translation is missing"};
    // The first translation of a text into a language stays. A later, different one is ignored
    // because of the primary key, and its sender still gets "OK".
    call.db.Run("INSERT OR IGNORE INTO translations (language, text, result) VALUES (?, ?, ?)",
                {call.Field("tl"), call.Field("q"), call.Field("r")});
    return "OK";
}

}  // namespace

void AddSite(Service& service) {
    service.db.Upgrade("site", {R"(
        CREATE TABLE IF NOT EXISTS feedback (created, text);
        CREATE TABLE IF NOT EXISTS translations (language, text, result, PRIMARY KEY (language, text)))"});
    service.On("GET", "/status", [](Call&) -> Answer { return "OK"; });
    service.On("GET", "/files/:name", File);
    service.On("GET", "/assets/app/appsettings.xml", Settings);
    service.On("GET", "/assets/app/apptranslate.json", TranslationInvitation);
    service.On("GET", "/articles", Articles);
    service.On("POST", "/feedback", Feedback);
    service.On("GET", "/accounts/translate", Translate);
    service.On("POST", "/accounts/translate", ShareTranslation);
}

}  // namespace backend
