/*
 * Lists the files of an unpacked archive once, picks the model among them and answers lookups from
 * that list. The importer's own file access comes through Reader to the same Find that serves the
 * pictures. Find notes a missing name that leads outside the folder, and RequireNothingOutside
 * throws later, when the caller asks.
 */
#include "converter/SourceFiles.h"

#include <algorithm>

#include "engine/base/Text.h"

namespace backend {

namespace {

class Reader final : public Assimp::DefaultIOSystem {
public:
    explicit Reader(SourceFiles& files) : files_(files) {}

    bool Exists(const char* name) const override { return !files_.Find(name).empty(); }
    // The mode asked for is ignored: files are opened for reading only.
    Assimp::IOStream* Open(const char* name, const char*) override {
        const Path file = files_.Find(name);
        return file.empty() ? nullptr : DefaultIOSystem::Open(file.c_str(), "rb");
    }

private:
    SourceFiles& files_;
};

bool HasExtension(const Path& file, std::initializer_list<std::string_view> extensions) {
    return std::ranges::count(extensions, ToLower(file.extension().string())) > 0;
}

}  // namespace

SourceFiles::SourceFiles(const Path& folder) : folder_(folder), files_(ListFiles(folder, true)) {
    // Some systems pack a hidden twin beside each file.
    std::erase_if(files_, [](const Path& file) { return file.filename().string().starts_with("._"); });
    // Files nearest the top come first, and those of equal depth keep their order. This decides
    // which model is taken and which of several files with the same name Find returns.
    std::ranges::stable_sort(files_, {}, [](const Path& file) { return std::distance(file.begin(), file.end()); });
    const auto model = std::ranges::find_if(files_, [](const Path& file) {
        return HasExtension(file, {".obj", ".fbx", ".3ds", ".dae", ".gltf", ".glb"});
    });
    if (model != files_.end()) model_ = *model;
    else if (std::ranges::any_of(files_, [](const Path& file) { return HasExtension(file, {".max"}); }))
        throw Unusable("A .max file can’t be converted here. Export the model as FBX, OBJ or glTF.");
    else throw Unusable("There is no model in it.");
}

Path SourceFiles::Find(const std::string& name) {
    // Names are relative to the model's folder: "..\tex\oak.png" in "source/a/chair.obj" becomes
    // "source/tex/oak.png".
    const Path named = (model_.parent_path() / Replaced(name, "\\", "/")).lexically_normal();
    if (std::ranges::count(files_, named) > 0) return named;
    const std::string own = named.filename().string();
    // Compares file names alone, also with escapes resolved, so "My%20Oak.png" finds "my oak.png".
    for (const Path& file : files_)
        if (const std::string other = file.filename().string();
            EqualIgnoringCase(other, own) || EqualIgnoringCase(other, UriUnescaped(own)))
            return file;
    // Reached only when nothing matched, so an outside path whose file name is in the archive does
    // no harm to the conversion.
    if (!named.string().starts_with(folder_.string() + "/")) outside_ = own;
    return {};
}

void SourceFiles::RequireNothingOutside() const {
    if (!outside_.empty()) throw Unusable("The model names a file outside its archive: " + outside_);
}

Assimp::IOSystem* SourceFiles::MakeReader() { return new Reader(*this); }

}  // namespace backend
