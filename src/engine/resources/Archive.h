#pragma once

#include "engine/base/Files.h"

namespace engine {

// Zip archives.
class Archive {
public:
    static constexpr int64_t kLargestContent = 2ll << 30;  // bytes, unpacked
    static constexpr int kMostEntries = 20000;

    // Packs all that is in a folder, without the folder itself.
    static bool Pack(const Path& folder, const Path& archive);
    // All of it or nothing: false, and told, when the archive is damaged, is larger than allowed or wants to write
    // outside `folder`; also when a file is there already, unless it may be replaced.
    static bool Unpack(const Path& archive, const Path& folder, bool replaces = false,
                       int64_t largestContent = kLargestContent);
};

}  // namespace engine
