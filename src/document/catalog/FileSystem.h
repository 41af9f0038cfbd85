#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Files.h"

namespace document {

using namespace engine;

// Where the catalog's files are read. Paths are relative to the data root, with '/' and their extension.
class IFileSystem {
public:
    virtual ~IFileSystem() = default;
    // The definition files.
    virtual std::vector<std::string> Files() const = 0;
    // The whole file; none when it can't be read.
    virtual std::optional<std::string> Read(const std::string& path) const = 0;
    virtual bool Exists(const std::string& path) const = 0;
};

// The texts of the application package. A package can't list its folders, so the text "Index" names the files.
class ResourceFileSystem : public IFileSystem {
public:
    std::vector<std::string> Files() const override;
    // A missing file is logged.
    std::optional<std::string> Read(const std::string& path) const override;
    bool Exists(const std::string& path) const override;
};

// What serves the catalog: the package.
class FileSystemFactory {
public:
    static const IFileSystem& ResourceFileSystem();

    // The data root on the disk: "Assets/Resources" below the working folder. Below a folder named "Temp", that of the
    // nearest folder above it that has one.
    static std::string RootPath();
    static std::string RootPath(const Path& workingFolder);
};

}  // namespace document
