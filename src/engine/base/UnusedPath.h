#pragma once

#include "engine/base/Files.h"

namespace engine {

// `path` while nothing has that name; else the first free one of "name_2.png", "name_3.png", ...
inline Path UnusedPath(const Path& path) {
    Path unused = path;
    for (int number = 2; FileExists(unused) || FolderExists(unused); number++)
        unused.replace_filename(path.stem().string() + "_" + std::to_string(number) + path.extension().string());
    return unused;
}

}  // namespace engine
