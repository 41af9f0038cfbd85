/*
 * Finds packaged files by a path without regard to case, kind of slash or extension. Mount enters
 * the files of a folder into one sorted store, and Find, Read and List look only there, not on the
 * disk, for what exists. The first use of the store mounts the folders beside the program, so
 * anything mounted later comes after them and wins.
 */
#include "engine/resources/Resources.h"

#include <algorithm>
#include <array>
#include <map>

#include "engine/base/Text.h"

namespace engine {

namespace {

struct Entry {
    Path file;
    std::string name;  // as on the disk, without extension
    Resources::Kind kind;
};

// Several files may share a key, from different folders or of different kinds. Equal keys keep the
// order in which they were added, and Find relies on that.
struct Store {
    bool isMounted = false;
    std::multimap<std::string, Entry> entries;  // by normalized path without extension
};

Store& Mounted() {
    static auto* store = new Store();
    if (!store->isMounted) {
        // Set before the loop, because Mount calls this function again and would otherwise recurse
        // without end.
        store->isMounted = true;
        for (const Path& folder : ListFolders(Resources::ProgramAssets())) Resources::Mount(folder);
    }
    return *store;
}

Resources::Kind KindOf(const std::string& extension) {
    using Kind = Resources::Kind;
    static const std::map<std::string, Kind, std::less<>> kinds = {
        {".png", Kind::Texture}, {".jpg", Kind::Texture}, {".jpeg", Kind::Texture}, {".glb", Kind::Model},
        {".bytes", Kind::Bytes}, {".ttf", Kind::Font},    {".otf", Kind::Font},     {".ttc", Kind::Font}};
    const auto found = kinds.find(extension);
    return found == kinds.end() ? Kind::Text : found->second;
}

constexpr char kContents[] = "Contents";

// Relative to the folder. To list a large one takes many times as long as to read what it holds.
std::vector<std::string> NamesIn(const Path& folder) {
    // An existing list is taken as it stands, so a file added later stays unknown until the list
    // is rewritten or removed.
    if (const auto contents = ReadFile(folder / kContents)) return Split(*contents, "\n", false);
    std::vector<std::string> names;
    for (const Path& file : ListFiles(folder, true))
        names.push_back(file.native().substr((folder / "").native().size()));
    return names;
}

// A dot in a folder's name doesn't count: "v1.2/oak" stays whole, while "wood/oak.v2.png" becomes
// "wood/oak.v2".
std::string WithoutExtension(const std::string& path) {
    const size_t dot = path.rfind('.'), slash = path.rfind('/');
    return dot == std::string::npos || (slash != std::string::npos && dot < slash) ? path : path.substr(0, dot);
}

}  // namespace

// "Assets\Resources\Wood\Oak" becomes "wood/oak". Slashes and case come first, since the prefix is
// compared in its normalized form.
std::string Resources::Normalized(std::string_view path) {
    std::string normalized = ToLower(Replaced(path, "\\", "/"));
    if (normalized.starts_with("assets/resources/")) normalized.erase(0, 17);
    while (normalized.starts_with('/')) normalized.erase(0, 1);
    return normalized;
}

Path Resources::ProgramAssets() {
    std::error_code error;
    return std::filesystem::read_symlink("/proc/self/exe", error).parent_path() / "Assets";
}

void Resources::Mount(const Path& folder) {
    auto& entries = Mounted().entries;
    const std::string below = (folder / "").string();
    // Mounting a folder again replaces its entries and moves them to the end. The closing slash in
    // `below` keeps "/a/b" from matching "/a/bc".
    std::erase_if(entries, [&](const auto& entry) { return entry.second.file.native().starts_with(below); });
    for (const std::string& file : NamesIn(folder)) {
        const std::string name = WithoutExtension(file);
        entries.emplace(Normalized(name), Entry{below + file, name, KindOf(ToLower(file.substr(name.size())))});
    }
}

void Resources::WriteContents(const Path& folder) {
    // The old list must go first, or NamesIn would return it instead of looking at the folder.
    DeleteFileOrFolder(folder / kContents);
    WriteFile(folder / kContents, Join(NamesIn(folder), "\n"));
}

void Resources::ForgetContents(const Path& folder) { DeleteFileOrFolder(folder / kContents); }

// The store still counts as mounted, so the program's own folders don't come back by themselves.
void Resources::UnmountAll() {
    Store& store = Mounted();
    store.entries.clear();
}

std::optional<Path> Resources::Find(std::string_view path, Kind kind) {
    const auto& entries = Mounted().entries;
    const std::string whole = Normalized(path);
    // The whole path goes first, so "oak.v2" finds "oak.v2.png"; "oak.png" is found as "oak" on
    // the second try. Going backwards prefers what was mounted last.
    for (const std::string& key : {whole, WithoutExtension(whole)}) {
        const auto [begin, end] = entries.equal_range(key);
        for (auto each = end; each != begin;)
            if ((--each)->second.kind == kind || kind == Kind::Any) return each->second.file;
    }
    return {};
}

std::optional<std::string> Resources::Read(std::string_view path, Kind kind) {
    const auto file = Find(path, kind);
    return file ? ReadFile(*file) : std::nullopt;
}

// Includes subfolders, and everything when the folder is empty. The closing slash keeps "wood"
// from listing "woodwork/oak".
std::vector<std::string> Resources::List(std::string_view folder, Kind kind) {
    std::string prefix = Normalized(folder);
    if (!prefix.empty() && !prefix.ends_with('/')) prefix += '/';
    std::vector<std::string> names;
    const auto& entries = Mounted().entries;
    for (auto each = entries.lower_bound(prefix); each != entries.end() && each->first.starts_with(prefix); ++each)
        if (each->second.kind == kind || kind == Kind::Any) names.push_back(each->second.name);
    names.erase(std::unique(names.begin(), names.end()), names.end());
    return names;
}

}  // namespace engine
