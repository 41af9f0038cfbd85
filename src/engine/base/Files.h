#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Whole files and folders. Each failure is logged and answered; nothing throws.
namespace engine {

using Path = std::filesystem::path;

// Where the application keeps what must last, and what it can fetch again: the desktop's own places for them.
Path DataFolder();
Path CacheFolder();
// Tests bring their own. Empty paths bring back the desktop's.
void SetFolders(const Path& data, const Path& cache);

// None when it can't be read. A missing file is not logged.
std::optional<std::string> ReadFile(const Path& path);
// Replaces the file in one step: written beside it, flushed to the disk, then renamed over it. After a failure the old
// file is as it was. Makes missing folders. Nobody but the user can read a private one.
bool WriteFile(const Path& path, std::string_view bytes, bool isPrivate = false);

bool FileExists(const Path& path);
bool FolderExists(const Path& path);
// True when nothing of that name is left.
bool DeleteFileOrFolder(const Path& path);
bool RenameFile(const Path& from, const Path& to);
bool MakeFolder(const Path& path);
// Paths sorted by name; below all sub-folders when `deep`.
std::vector<Path> ListFiles(const Path& folder, bool deep = false);
std::vector<Path> ListFolders(const Path& folder);
int64_t FileSize(const Path& path);
// In 100 ns since 0001-01-01, UTC. 0 for no file.
int64_t LastWriteTicks(const Path& path);

// A new empty folder that is deleted at the end. For tests and work on many files.
class TemporaryFolder {
public:
    TemporaryFolder();
    ~TemporaryFolder();
    TemporaryFolder(const TemporaryFolder&) = delete;

    const Path& Get() const { return path_; }
    operator const Path&() const { return path_; }
    Path operator/(const Path& name) const { return path_ / name; }

private:
    Path path_;
};

}  // namespace engine
