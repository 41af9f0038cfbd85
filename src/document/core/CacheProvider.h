#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/base/Files.h"
#include "engine/base/Fingerprints.h"

namespace document {

using namespace engine;

// A folder of files by key (an address, an id). What it holds is looked up once; another process's files show at the
// next start.
class CacheStorage {
public:
    // Files older than that many days are deleted now; -1: never.
    CacheStorage(Path folder, int daysBeforeExpires);

    // An empty key is never there.
    bool Exists(const std::string& key) const;
    std::optional<std::string> GetItem(const std::string& key) const;
    // Missing files are told when they are read.
    bool SaveItem(const std::string& key, std::string_view data);
    void RemoveItem(const std::string& key);
    void Clean();
    Path GetPathByKey(const std::string& key) const;

private:
    Path folder_;
    Fingerprints names_;  // of its files, which may be thousands
};

// What was fetched from the web stays here: for two weeks, or, when it is needed offline, for good.
class CacheProvider {
public:
    static bool Exists(const std::string& key, bool permanentOnly = false);
    static std::optional<std::string> GetItem(const std::string& key);
    static bool SaveItem(const std::string& key, std::string_view data, bool permanent);
    // The file that holds it; the key itself when there is none, so that a loader goes on to the address.
    static std::string GetItemPath(const std::string& key);
    static void RemoveItem(const std::string& key);
    static void Clean(bool temporaryOnly);
};

}  // namespace document
