#include <gtest/gtest.h>

#include <map>
#include <optional>
#include <string>

#include "engine/base/Files.h"
#include "engine/base/Regex.h"

using namespace engine;

namespace {

const std::map<std::string, int> kFloors = {{"engine/", -1},        {"document/", 0},         {"app/state/", 1},
                                            {"app/ui/", 2},         {"app/shell/", 3},        {"app/server/", 3},
                                            {"app/editor/", 4},     {"app/retail/", 4},       {"app/home/", 5},
                                            {"app/gallery/", 5},    {"app/social/", 5},       {"app/editor_screen/", 5},
                                            {"app/onboarding/", 6}, {"app/asset_editor/", 6}, {"app/debug/", 6},
                                            {"app/start/", 7},      {"main.cpp", 8}};

std::optional<int> FloorOf(const std::string& file) {
    for (const auto& [folder, floor] : kFloors)
        if (file.starts_with(folder)) return floor;
    return {};
}

}  // namespace

// An include goes down or stays on its floor, never up. The renderer's library stays in its room, and what shows the
// plan knows none of the views that look at it.
TEST(Includes, NeverGoUp) {
    const Path source = SOURCE_FOLDER;
    const Regex include("^\\s*#include [\"<]([^\"<>]+)[\">]", Regex::MultiLine);
    const Regex shows("^app/editor/(scene|walls|furniture|materials)/"), looks("^app/editor/(plan2d|views3d)/");
    int files = 0;
    for (const Path& path : ListFiles(source, true)) {
        if (path.extension() != ".h" && path.extension() != ".cpp") continue;
        const std::string file = path.lexically_relative(source), text = ReadFile(path).value_or("");
        const auto floor = FloorOf(file == "app/Precompiled.h" ? "app/state/" : file);
        ASSERT_TRUE(floor) << file << " lies on no floor";
        ++files;
        for (const auto& match : include.FindAll(text)) {
            const std::string name = match.Group(1);
            const bool goesUp = FloorOf(name).value_or(*floor) > *floor;
            const bool leavesRenderer = name.starts_with("filament/") && !file.starts_with("engine/render/");
            const bool knowsView = !shows.FindAll(file).empty() && !looks.FindAll(name).empty();
            EXPECT_FALSE(goesUp || leavesRenderer || knowsView) << file << " includes " << name;
        }
    }
    EXPECT_GT(files, 10);
}
