/*
 * Packs a folder into a zip file and unpacks one, with libzip. Unpacking checks each entry's name,
 * size and content while writing it to a new folder beside the target, and moves the files over
 * only when the last entry has passed. Failures found on the way are logged through one helper and
 * end the call with false.
 */
#include "engine/resources/Archive.h"

#include <zip.h>

#include <fstream>
#include <memory>

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"

namespace engine {

namespace {

bool Fail(const Path& archive, const std::string& why) {
    Log::Error(Concat("The archive ", archive.string(), ": ", why));
    return false;
}

// A relative path that never climbs.
bool IsSafe(const Path& name) {
    // Compares whole parts, so "a..b" passes, while "a/../b" is refused even though it would stay
    // inside.
    for (const Path& part : name)
        if (part == "..") return false;
    return !name.empty() && name.is_relative() && name.string().find('\\') == std::string::npos;
}

}  // namespace

bool Archive::Pack(const Path& folder, const Path& archive) {
    int error = 0;
    zip_t* zip = zip_open(archive.c_str(), ZIP_CREATE | ZIP_TRUNCATE, &error);
    if (!zip) return Fail(archive, "it can't be written");
    bool isGood = FolderExists(folder);
    for (const Path& file : ListFiles(folder, true)) {
        zip_source_t* source = zip_source_file(zip, file.c_str(), 0, -1);
        const std::string name = file.lexically_relative(folder).generic_string();
        isGood &= source && zip_file_add(zip, name.c_str(), source, ZIP_FL_ENC_UTF_8) >= 0;
    }
    // libzip reads the added files only now, so they must still be there. When closing fails, the
    // archive is still open, hence the zip_discard below.
    if (isGood && zip_close(zip) == 0) return true;
    zip_discard(zip);
    return Fail(archive, "it can't be written");
}

bool Archive::Unpack(const Path& archive, const Path& folder, bool replaces, int64_t largestContent) {
    int error = 0;
    const std::unique_ptr<zip_t, void (*)(zip_t*)> zip(zip_open(archive.c_str(), ZIP_RDONLY | ZIP_CHECKCONS, &error),
                                                       zip_discard);
    if (!zip) return Fail(archive, "it is damaged");
    if (zip_get_num_entries(zip.get(), 0) > kMostEntries) return Fail(archive, "it is larger than allowed");

    // Beside the target first, so that a bad archive leaves nothing behind.
    const Path beside = folder.string() + "." + NewGuid();
    struct Cleaner {
        const Path& path;
        // Runs on every return: after a failure it takes the half-written files away, after
        // success the emptied folders.
        ~Cleaner() { DeleteFileOrFolder(path); }
    } cleaner{beside};
    std::vector<Path> names;
    int64_t size = 0;
    for (zip_int64_t i = 0; i < zip_get_num_entries(zip.get(), 0); i++) {
        zip_stat_t entry;
        if (zip_stat_index(zip.get(), zip_uint64_t(i), ZIP_FL_ENC_GUESS, &entry) != 0)
            return Fail(archive, "it is damaged");
        const Path name = entry.name;
        if (!IsSafe(name)) return Fail(archive, Concat("it wants to write to ", name.string()));
        if (name.filename().empty()) continue;  // a folder
        if (!replaces && FileExists(folder / name)) return Fail(archive, Concat(name.string(), " is there already"));
        size += int64_t(entry.size);
        // A declared size of 2^64 - 1 would count as -1 in the sum, so each entry is also compared
        // unsigned. Only then is memory taken for it.
        if (entry.size > uint64_t(largestContent) || size > largestContent)
            return Fail(archive, "it is larger than allowed");
        std::string bytes(entry.size, '\0');
        zip_file_t* file = zip_fopen_index(zip.get(), zip_uint64_t(i), 0);
        // The last read, at the end, checks what was read.
        char rest = 0;
        const bool isWhole = file && zip_fread(file, bytes.data(), bytes.size()) == zip_int64_t(bytes.size()) &&
                             zip_fread(file, &rest, 1) == 0;
        if (file) zip_fclose(file);
        if (!isWhole) return Fail(archive, Concat(name.string(), " is damaged"));
        std::ofstream unpacked;
        if (MakeFolder((beside / name).parent_path())) unpacked.open(beside / name, std::ios::binary);
        // A stream that was never opened fails here too, so this also catches a folder that
        // couldn't be made.
        if (!unpacked.write(bytes.data(), std::streamsize(bytes.size())).flush())
            return Fail(archive, "there is no room for it");
        names.push_back(name);
    }
    bool isMoved = MakeFolder(folder);
    // isMoved stays false after the first failure, and no later file is moved.
    for (const Path& name : names)
        isMoved = isMoved && MakeFolder((folder / name).parent_path()) && RenameFile(beside / name, folder / name);
    return isMoved;
}

}  // namespace engine
