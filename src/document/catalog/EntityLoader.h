#pragma once

#include <optional>
#include <string>
#include <unordered_set>
#include <vector>

#include "document/catalog/EntityStorage.h"
#include "document/catalog/FileSystem.h"

namespace document {

// Reads definition files into a storage, each at most once.
class EntityLoader {
public:
    EntityLoader(const IFileSystem& files, EntityStorage& storage) : fileSystem_(files), storage_(storage) {}

    // Nothing for a file that was read before, failed before or isn't there.
    void UpdateFile(const std::string& path);
    // All files whose path begins with `prefix`.
    void UpdateDirectory(const std::string& prefix);
    // The next question for it reads it again.
    void Forget(const std::string& path) { read_.erase(path); }

private:
    const IFileSystem& fileSystem_;
    EntityStorage& storage_;
    std::unordered_set<std::string> read_;
    // Sorted. Listed when a folder is first asked for, since there may be many and most questions name a file.
    std::optional<std::vector<std::string>> files_;
};

}  // namespace document
