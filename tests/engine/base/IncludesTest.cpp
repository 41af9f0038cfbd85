#include <gtest/gtest.h>

#include <map>
#include <string>

#include "engine/base/Files.h"
#include "engine/base/Regex.h"

using namespace engine;

// An include goes down or stays on its floor, never up; the renderer's library stays in its room.
TEST(Includes, NeverGoUp) {
    const Path source = SOURCE_FOLDER;
    const std::map<std::string, int> floors = {{"engine", 0}, {"document", 1}, {"app", 2}};
    const Regex include("^\\s*#include [\"<]([^\"<>]+)[\">]", Regex::MultiLine);
    int files = 0;
    for (const Path& file : ListFiles(source, true)) {
        const Path inner = file.lexically_relative(source);
        const auto floor = floors.find(inner.begin()->string());
        if (floor == floors.end()) continue;
        ++files;
        const std::string text = ReadFile(file).value_or("");
        for (const auto& match : include.FindAll(text)) {
            const std::string name = match.Group(1);
            const auto target = floors.find(Path(name).begin()->string());
            if (target != floors.end()) EXPECT_LE(target->second, floor->second) << inner << " includes " << name;
            if (name.starts_with("filament/"))
                EXPECT_TRUE(inner.string().starts_with("engine/render/")) << inner << " includes " << name;
        }
    }
    EXPECT_GT(files, 10);
}
