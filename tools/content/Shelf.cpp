/*
 * Brings a package folder up to date while doing as little work as it can. The constructor reads
 * which hash each path had last time; Put() then leaves a file as it is, copies it from the cache
 * or makes it, and notes its hash in files_. Finish() deletes what was not noted and writes the
 * list for the next run. Clear() and Finish() read files_ without the lock, so all calls of Put()
 * must have ended before.
 */
#include "content/Shelf.h"

#include <chrono>
#include <cstdio>
#include <filesystem>

#include "engine/base/Text.h"

namespace content {

namespace fs = std::filesystem;

Shelf::Shelf(Path package, Path cache)
    : package_(std::move(package)), cache_(std::move(cache)), list_(package_.string() + ".list") {
    // Each line is a hash, a blank and a path. Only the first blank divides them, so a path may
    // contain more. Without a list nothing counts as present, and files come from the cache or are
    // made.
    for (const std::string& line : Split(ReadFile(list_).value_or(""), "\n", false))
        if (const size_t blank = line.find(' '); blank != std::string::npos)
            before_[line.substr(blank + 1)] = line.substr(0, blank);
}

// The path is part of the hash, so two files with the same key don't share a cache entry. Finish()
// knows its own files by these 40 digits; a change of the length must be made there too.
std::string Shelf::HashOf(const std::string& path, const std::string& key) {
    return Sha256Hex(path + "\n" + key).substr(0, 40);
}

bool Shelf::Lacks(const std::string& path, const std::string& key) const {
    const std::string hash = HashOf(path, key);
    const auto old = before_.find(path);
    return !(old != before_.end() && old->second == hash && FileExists(package_ / path)) && !FileExists(cache_ / hash);
}

void Shelf::Store(const std::string& path, const std::string& key, std::string_view bytes) const {
    WriteFile(cache_ / HashOf(path, key), bytes);
}

// Reading, making and writing happen outside the lock, so threads can make files side by side;
// before_ doesn't change after the constructor. Only the results are noted under the lock.
void Shelf::Put(const std::string& path, const std::string& key, const std::function<std::string()>& make) {
    const std::string hash = HashOf(path, key);
    const auto old = before_.find(path);
    bool isThere = old != before_.end() && old->second == hash && FileExists(package_ / path), isMade = false;
    if (!isThere) {
        auto bytes = ReadFile(cache_ / hash);
        if (!bytes) {
            bytes = make(), isMade = true;
            // An empty answer isn't kept, so the next run tries again.
            if (!bytes->empty()) WriteFile(cache_ / hash, *bytes);
        }
        std::error_code none;
        fs::last_write_time(cache_ / hash, fs::file_time_type::clock::now(), none);  // still needed
        isThere = !bytes->empty() && WriteFile(package_ / path, *bytes);
    }
    const std::lock_guard guard(lock_);
    // The same path may be put again with the same key; with another one it counts as failed.
    const bool isDoubled = files_.contains(path) && files_[path] != hash;
    if (isDoubled) std::fprintf(stderr, "Two different files are called %s\n", path.c_str());
    if (isThere && !isDoubled) files_[path] = hash;
    else failed_++;
    if (isMade) made_++;
}

void Shelf::Clear(std::string_view end) {
    std::error_code none;
    for (const auto& [path, hash] : before_) {
        if (!path.ends_with(end) || files_.contains(path)) continue;
        // Removing a folder fails while something is left in it, which ends the loop; the
        // package's own folder stays.
        Path file = package_ / path;
        // With the folders that it leaves empty.
        while (file != package_ && fs::remove(file, none)) file = file.parent_path();
    }
}

void Shelf::Finish() {
    Clear("");
    std::string list;
    for (const auto& [path, hash] : files_) list += hash + " " + path + "\n";
    WriteFile(list_, list);

    // Whatever else lies in that folder is none of its own.
    std::error_code none;
    const auto longAgo = fs::file_time_type::clock::now() - std::chrono::hours(24 * 60);
    for (const auto& file : fs::directory_iterator(cache_, none)) {
        const std::string name = file.path().filename().string();
        const bool isOwn = name.size() == 40 && name.find_first_not_of("0123456789abcdef") == name.npos;
        if (isOwn && fs::last_write_time(file, none) < longAgo) fs::remove(file, none);
    }
}

}  // namespace content
