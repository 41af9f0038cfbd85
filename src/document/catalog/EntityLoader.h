#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "document/catalog/EntityStorage.h"
#include "document/catalog/FileSystem.h"

namespace document {

// Reads definition files into a storage, each at most once.
class EntityLoader {
public:
    EntityLoader(const IFileSystem& files, EntityStorage& storage);

    // Nothing for a file that was read before, failed before or isn't the catalog's.
    void UpdateFile(std::string_view path);
    // All files whose path begins with `prefix`.
    void UpdateDirectory(std::string_view prefix);

private:
    struct File {
        std::string path;
        bool isRead = false;
    };

    void Read(File& file);
    std::vector<File>::iterator Find(std::string_view path);

    const IFileSystem& fileSystem_;
    EntityStorage& storage_;
    std::vector<File> files_;  // sorted by path
};

}  // namespace document
