#pragma once

#include <filesystem>
#include <fstream>
#include <map>
#include <string>

#include "document/catalog/CatalogIndexWriter.h"
#include "document/catalog/FurnitureCatalog.h"
#include "engine/resources/Resources.h"

namespace document {

// A catalog of a few files, with its indexes, in place of the packaged one while it lives.
class TestCatalog {
public:
    explicit TestCatalog(const std::map<std::string, std::string>& files) {
        for (const auto& [path, text] : files) Replace(path, text);
        Resources::UnmountAll();
        Resources::Mount(folder_);
        CatalogIndexWriter::Write(folder_);
        Resources::Mount(folder_);
        FurnitureCatalog::Reload();
    }
    ~TestCatalog() {
        Resources::UnmountAll();
        FurnitureCatalog::Reload();
    }

    // Changes a file behind the indexes' back.
    void Replace(const std::string& path, const std::string& text) {
        std::filesystem::create_directories((folder_ / path).parent_path());
        std::ofstream(folder_ / path) << text;
    }
    std::string Read(const std::string& path) const { return ReadFile(folder_ / path).value_or(""); }

private:
    TemporaryFolder folder_;
};

}  // namespace document
