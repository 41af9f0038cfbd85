#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Files.h"

namespace engine {

// The packaged resources, found by path without regard to letter case: "Langs/en", "langs\\en.xml" and
// "Assets/Resources/Langs/en" are one. The last extension may be left out; several kinds may share a path. A file that
// ends in ".bytes" keeps its inner extension as part of its name. What is missing is absent, without a word in the log.
class Resources {
public:
    enum class Kind { Any, Text, Texture, Model, Bytes, Font };

    // Adds a folder. Where two hold the same path, the one mounted last wins. Before the first call the folders under
    // "Assets" beside the program are mounted. Mounted again, a folder is seen as it is now.
    static void Mount(const Path& folder);
    // That one of them which no tool makes.
    static Path HandWrittenFolder() { return ProgramAssets() / "Resources"; }
    static Path ProgramAssets();
    static void UnmountAll();
    // Writes down in a folder which files it holds: from then on they are all that Mount finds there.
    static void WriteContents(const Path& folder);
    static void ForgetContents(const Path& folder);

    static std::optional<std::string> Read(std::string_view path, Kind kind = Kind::Text);
    static std::optional<Path> Find(std::string_view path, Kind kind = Kind::Any);
    static bool Has(std::string_view path, Kind kind = Kind::Any) { return Find(path, kind).has_value(); }
    // The paths below a folder as they are written on the disk, without extension, sorted.
    static std::vector<std::string> List(std::string_view folder, Kind kind = Kind::Any);

    // "/" as separator, no prefix, lower case; the extension stays.
    static std::string Normalized(std::string_view path);
};

}  // namespace engine
