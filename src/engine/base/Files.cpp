/*
 * Wraps POSIX calls and std::filesystem so that errors come back as answers instead of exceptions.
 * What gets logged runs through Succeeded(); Failed() feeds it from errno for the POSIX calls.
 * WriteFile() makes a replacement last by a fixed order: write a neighbour, flush it, rename it,
 * flush the folder. The folders given to SetFolders() win over those worked out from the
 * environment. They are shared by the whole process without a lock, so set them before other
 * threads ask.
 */
#include "engine/base/Files.h"

#include <fcntl.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/base/UnfinishedWrites.h"

namespace engine {

namespace fs = std::filesystem;

namespace {

bool Succeeded(const std::error_code& error, const char* what, const Path& path) {
    if (!error) return true;
    Log::Error(std::string(what) + " " + path.string() + ": " + error.message());
    return false;
}

// Reads errno, so it has to come before any other call that might change it.
bool Failed(const char* what, const Path& path) {
    return Succeeded(std::error_code(errno, std::generic_category()), what, path);
}

// write() may take only part: of 10 bytes with 4 taken, the loop goes on with the last 6. An
// answer of 0 counts as failure, or the loop might never end.
bool WriteAll(int file, std::string_view bytes) {
    while (!bytes.empty()) {
        const ssize_t written = write(file, bytes.data(), bytes.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        bytes.remove_prefix(size_t(written));
    }
    return true;
}

Path& OwnFolder(bool isCache) {
    // Never deleted, so the folders can still be asked for while other statics are destroyed at
    // exit.
    static auto* folders = new Path[2];
    return folders[isCache];
}

// Where no variable tells it, the user's own folder is known all the same. What is temporary is gone after a restart.
const Path& HomeOfUser() {
    // Worked out at the first call and kept. The user's entry can be null, and its folder missing
    // or read-only; each of these leads to the temporary folder.
    static const auto* home = [] {
        const passwd* user = getpwuid(getuid());
        std::error_code error;
        return new Path(user && FolderExists(user->pw_dir) && access(user->pw_dir, W_OK) == 0
                            ? Path(user->pw_dir)
                            : fs::temp_directory_path(error));
    }();
    return *home;
}

Path HomeFolder(const char* variable, const char* otherwise) {
    // A relative value is treated as if it were unset, since it would mean another folder after
    // each change of the working directory. With only HOME=/home/me set, the data folder becomes
    // /home/me/.local/share/marbelvine.
    const auto absolute = [](const char* name) {
        const char* value = std::getenv(name);
        return value && *value == '/' ? Path(value) : Path();
    };
    Path folder = absolute(variable);
    if (folder.empty()) {
        const Path home = absolute("HOME");
        folder = (home.empty() ? HomeOfUser() : home) / otherwise;
    }
    return folder / "marbelvine";
}

// A rename survives a power cut only once the folder's own entries are on the disk. Failure is
// passed over, as the new name is already in place for running programs.
void FlushFolder(const Path& folder) {
    const int handle = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (handle < 0) return;
    fsync(handle);
    close(handle);
}

}  // namespace

Path DataFolder() { return OwnFolder(false).empty() ? HomeFolder("XDG_DATA_HOME", ".local/share") : OwnFolder(false); }

Path CacheFolder() { return OwnFolder(true).empty() ? HomeFolder("XDG_CACHE_HOME", ".cache") : OwnFolder(true); }

void SetFolders(const Path& data, const Path& cache) {
    OwnFolder(false) = data;
    OwnFolder(true) = cache;
}

std::optional<std::string> ReadFile(const Path& path) {
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) {
        // ENOTDIR means that a part of the path is a file, so what was asked for is as missing as
        // with ENOENT.
        if (errno != ENOENT && errno != ENOTDIR) Failed("Reading", path);
        return {};
    }
    std::string bytes;
    struct stat about {};
    // Only a hint that saves reallocations. The loop below reads to the real end, even if the file
    // has grown or reports a size of 0.
    if (fstat(file, &about) == 0 && S_ISREG(about.st_mode)) bytes.reserve(size_t(about.st_size));
    char buffer[65536];
    ssize_t count;
    // An interrupted read gives -1 and goes round again without appending. So after the loop,
    // count is 0 at the end of the file and negative only for a real error.
    while ((count = read(file, buffer, sizeof buffer)) > 0 || (count < 0 && errno == EINTR))
        if (count > 0) bytes.append(buffer, size_t(count));
    if (count < 0) Failed("Reading", path);
    close(file);
    if (count < 0) return {};
    return bytes;
}

bool WriteFile(const Path& path, std::string_view bytes, bool isPrivate) {
    const Path folder = path.has_parent_path() ? path.parent_path() : Path(".");
    if (!FolderExists(folder) && !MakeFolder(folder)) return false;
    // In the same folder, because rename() can't cross file systems. mkostemps() fills in the six
    // X in place and must be told how long the ending after them is.
    std::string beside = path.string() + ".XXXXXX" + std::string(kUnfinishedEnding);
    const int file = mkostemps(beside.data(), int(kUnfinishedEnding.size()), O_CLOEXEC);
    if (file < 0) return Failed("Writing", path);
    // mkostemps() makes files that only the user can read and write, which is already right for
    // private ones.
    if (!isPrivate) fchmod(file, 0644);
    bool isWritten = WriteAll(file, bytes) && fsync(file) == 0;
    // Kept because close() may overwrite the errno that explains a failed write.
    const int error = errno;
    // With &= the file is closed even when writing failed; && would skip the call and leak the
    // handle.
    isWritten &= close(file) == 0;
    if (!isWritten || rename(beside.c_str(), path.c_str()) != 0) {
        // After a failed rename errno is still the right one, so only a failed write puts its own
        // back.
        if (!isWritten && error) errno = error;
        Failed("Writing", path);
        unlink(beside.c_str());
        return false;
    }
    FlushFolder(folder);
    return true;
}

bool FileExists(const Path& path) {
    std::error_code error;
    return fs::is_regular_file(path, error);
}

bool FolderExists(const Path& path) {
    std::error_code error;
    return fs::is_directory(path, error);
}

// remove_all() reports no error for a path that doesn't exist, so deleting twice is a success.
bool DeleteFileOrFolder(const Path& path) {
    std::error_code error;
    fs::remove_all(path, error);
    return Succeeded(error, "Deleting", path);
}

bool RenameFile(const Path& from, const Path& to) {
    std::error_code error;
    fs::rename(from, to, error);
    if (!error) FlushFolder(to.parent_path());
    return Succeeded(error, "Renaming", from);
}

bool MakeFolder(const Path& path) {
    std::error_code error;
    // create_directories() answers false for a folder that was there already; only the error tells
    // whether it failed.
    fs::create_directories(path, error);
    return Succeeded(error, "Making", path);
}

namespace {

// An error ends the loop, and the paths found until then are still returned. A missing folder
// gives an empty list and no log line.
template <class Iterator>
std::vector<Path> List(const Path& folder, bool folders) {
    std::vector<Path> paths;
    std::error_code error;
    for (Iterator each(folder, error), end; !error && each != end; each.increment(error)) {
        // Separate from `error`, so that an entry whose kind can't be told is skipped and doesn't
        // end the listing.
        std::error_code unknown;
        if (folders ? each->is_directory(unknown) : each->is_regular_file(unknown)) paths.push_back(each->path());
    }
    if (error != std::errc::no_such_file_or_directory) Succeeded(error, "Listing", folder);
    // The file system hands out entries in no particular order.
    std::sort(paths.begin(), paths.end());
    return paths;
}

}  // namespace

std::vector<Path> ListFiles(const Path& folder, bool deep) {
    return deep ? List<fs::recursive_directory_iterator>(folder, false) : List<fs::directory_iterator>(folder, false);
}

std::vector<Path> ListFolders(const Path& folder) { return List<fs::directory_iterator>(folder, true); }

int64_t FileSize(const Path& path) {
    struct stat about {};
    return stat(path.c_str(), &about) == 0 ? about.st_size : 0;
}

int64_t LastWriteTicks(const Path& path) {
    struct stat about {};
    if (stat(path.c_str(), &about) != 0) return 0;
    // A tick is 100 ns, hence nanoseconds / 100: half a second, 500,000,000 ns, adds 5,000,000
    // ticks.
    return Clock::kTicksAt1970 + about.st_mtim.tv_sec * Clock::kTicksPerSecond + about.st_mtim.tv_nsec / 100;
}

TemporaryFolder::TemporaryFolder() {
    std::error_code error;
    std::string pattern = (fs::temp_directory_path(error) / "marbelvine-XXXXXX").string();
    // mkdtemp() writes the chosen name into the pattern, so path_ is taken from it afterwards.
    if (!mkdtemp(pattern.data())) Failed("Making", pattern);
    path_ = pattern;
}

TemporaryFolder::~TemporaryFolder() { DeleteFileOrFolder(path_); }

}  // namespace engine
