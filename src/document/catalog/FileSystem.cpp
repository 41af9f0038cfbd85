/*
 * Reads the catalog's texts from the application package and works out where the data root lies on
 * the disk. The package object and the root for the current working folder are made once, at first
 * use, and never freed, so a later change of the working folder has no effect on RootPath().
 */
#include "document/catalog/FileSystem.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/resources/Resources.h"

namespace document {

std::vector<std::string> ResourceFileSystem::Files() const {
    std::vector<std::string> files = Split(Replaced(Resources::Read("Index").value_or(""), "\r", "\n"), "\n", false);
    if (files.empty()) Log::Error("The catalog's list of files, \"Index\", is missing or empty");
    return files;
}

std::optional<std::string> ResourceFileSystem::Read(const std::string& path) const {
    auto text = Resources::Read(path);
    if (!text) Log::Error("Unable to open " + path);
    return text;
}

bool ResourceFileSystem::Exists(const std::string& path) const { return Resources::Has(path, Resources::Kind::Text); }

const IFileSystem& FileSystemFactory::ResourceFileSystem() {
    static const auto* package = new class ResourceFileSystem();
    return *package;
}

std::string FileSystemFactory::RootPath() {
    static const auto* root = new std::string(RootPath(std::filesystem::current_path()));
    return *root;
}

std::string FileSystemFactory::RootPath(const Path& workingFolder) {
    const Path data = Path("Assets") / "Resources";
    Path base = workingFolder;
    if (std::find(base.begin(), base.end(), "Temp") != base.end()) {
        // Climbs one step before it looks, so "/work/Temp/run" tries "/work/Temp", then "/work".
        // When even the topmost folder has no data, the working folder is taken after all.
        do base = base.parent_path();
        while (base.has_relative_path() && !FolderExists(base / data));
        if (!FolderExists(base / data)) base = workingFolder;
    }
    return (base / data).generic_string();
}

}  // namespace document
