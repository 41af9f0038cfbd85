#pragma once

#include <functional>
#include <map>
#include <mutex>
#include <string>

#include "engine/base/Files.h"

namespace content {

using namespace engine;

// The package's folder, and a cache of everything that was ever made for it. A file is made only when neither holds it.
// Any thread may put files. The cache forgets what no package took from it for two months.
class Shelf {
public:
    Shelf(Path package, Path cache);

    // Makes the package hold `path` as `make` answers it. `key` says what it follows from: as long as it stays the
    // same, the file does. An empty answer is a failure, and the old file goes.
    void Put(const std::string& path, const std::string& key, const std::function<std::string()>& make);
    // Whether Put() would have to make it.
    bool Lacks(const std::string& path, const std::string& key) const;
    // Only into the cache; a later Put() finds it there.
    void Store(const std::string& path, const std::string& key, std::string_view bytes) const;

    // Deletes what nobody put this time and ends so.
    void Clear(std::string_view end);
    // Deletes everything that nobody put this time. Call it last.
    void Finish();

    int Made() const { return made_; }
    int Failed() const { return failed_; }
    int Count() const { return int(files_.size()); }

private:
    static std::string HashOf(const std::string& path, const std::string& key);

    Path package_, cache_, list_;
    std::map<std::string, std::string> before_, files_;  // hashes by path
    int made_ = 0, failed_ = 0;
    mutable std::mutex lock_;
};

}  // namespace content
