// People's own pictures, under the names that their projects use. Such a name is random and is learnt only from a
// project that one may read. The first upload of a name holds for good.

#include "paths/Paths.h"
#include "paths/Uploads.h"

namespace backend {

namespace {

std::string AddressOf(Call& call, const std::string& name) {
    const auto row = call.db.One("SELECT file FROM images WHERE name = ?", {name});
    return row ? call.service.FileUrl(row->Text("file")) : "";
}

Answer Find(Call& call) {
    Json addresses = Json::object();
    for (const std::string& name : Split(call.Part("names"), ",", false)) addresses[name] = AddressOf(call, name);
    return addresses;
}

Answer Add(Call& call) {
    const std::string& name = call.Id("name");
    if (AddressOf(call, name).empty())
        call.db.Run("INSERT INTO images (name, file) VALUES (?, ?)",
                    {name, Uploads::AddPicture(call.files, call.Field("body"))});
    return Json{{name, AddressOf(call, name)}};
}

}  // namespace

void AddImages(Service& service) {
    service.db.Upgrade("images", {"CREATE TABLE IF NOT EXISTS images (name TEXT PRIMARY KEY, file)"});
    service.On("GET", "/images/:names", Find);
    service.On("POST", "/images/:name", Add);
}

}  // namespace backend
