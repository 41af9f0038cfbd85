#pragma once

#include <string_view>

#include "engine/base/Files.h"

namespace engine {

// WriteFile fills a file beside its target first, "name.XXXXXX.unfinished". A killed process leaves it behind.
inline constexpr std::string_view kUnfinishedEnding = ".unfinished";

// Only where no other process writes.
inline void DeleteUnfinishedWrites(const Path& folder) {
    for (const Path& file : ListFiles(folder))
        if (file.extension() == kUnfinishedEnding) DeleteFileOrFolder(file);
}

}  // namespace engine
