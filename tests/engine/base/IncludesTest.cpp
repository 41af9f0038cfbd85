#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/base/Files.h"
#include "engine/base/Regex.h"
#include "engine/base/Text.h"

using namespace engine;

namespace {

// The floors of each folder, lowest first. What shares a floor may include each other.
const std::map<std::string, std::vector<std::string>> kFloors = {
    {"", {"engine", "document", "app", "main.cpp"}},
    {"document/", {"core Precompiled.h", "model", "catalog retail", "furnishing storage", "Document.h Document.cpp"}},
    {"app/",
     {"state Precompiled.h", "ui", "shell server", "editor retail", "editor_screen home gallery social",
      "onboarding asset_editor debug", "start"}},
    {"app/editor/",
     {"materials", "scene", "walls", "furniture", "session", "input", "context_menu", "styles", "finishes",
      "dimensions", "plan2d", "furniture_edit", "catalog_ui", "export", "layout_tips", "views3d",
      "RegisterControllers.cpp"}}};

// What still goes up within the editor and the document. Who mends one takes it out.
const std::set<std::string> kStillGoingUp = {
    // A low wall is handled like furniture.
    "app/editor/walls/WallController.h > app/editor/furniture/FurnitureController.h",
    "app/editor/furniture/ProjectHelperEdits.cpp > app/editor/session/EditingContext.h",
    "app/editor/session/ProjectController.h > app/editor/input/InputController.h",
    // The scale of a finish is typed on the keypad.
    "app/editor/finishes/MaterialCommands.cpp > app/editor/dimensions/ShowSizePicker.h",
    "app/editor/finishes/MaterialCommands.h > app/editor/dimensions/ChangeDimensionBase.h",
    // From all finishes back to the colours of an item.
    "app/editor/finishes/ReplaceColor.cpp > app/editor/catalog_ui/FurnitureColors.h",
    "app/editor/finishes/ReplaceColor.cpp > app/editor/catalog_ui/ReplaceRegionMaterial.h",
};

// Of the room in that folder to which a file belongs; none when it is elsewhere.
std::optional<int> FloorIn(const std::string& folder, const std::string& file) {
    static const auto rooms = [] {
        std::map<std::string, int> found;
        for (const auto& [parent, floors] : kFloors)
            for (int i = 0; i < int(floors.size()); i++)
                for (const std::string& room : Split(floors[size_t(i)], " ")) found[parent + room] = i;
        return found;
    }();
    const auto found =
        file.starts_with(folder) ? rooms.find(file.substr(0, file.find('/', folder.size()))) : rooms.end();
    return found == rooms.end() ? std::nullopt : std::optional(found->second);
}

bool GoesUp(const std::string& file, const std::string& name) {
    return std::ranges::any_of(kFloors, [&](const auto& each) {
        const auto from = FloorIn(each.first, file), to = FloorIn(each.first, name);
        return from && to && *to > *from;
    });
}

}  // namespace

// An include goes down or stays on its floor, never up. The renderer's library stays in its room.
TEST(Includes, NeverGoUp) {
    const Path source = SOURCE_FOLDER;
    const Regex include("^\\s*#include [\"<]([^\"<>]+)[\">]", Regex::MultiLine);
    std::set<std::string> goingUp;
    int files = 0;
    for (const Path& path : ListFiles(source, true)) {
        if (path.extension() != ".h" && path.extension() != ".cpp") continue;
        const std::string file = path.lexically_relative(source), text = ReadFile(path).value_or("");
        for (const auto& [folder, floors] : kFloors)
            EXPECT_TRUE(!file.starts_with(folder) || FloorIn(folder, file)) << file << " lies on no floor";
        ++files;
        for (const auto& match : include.FindAll(text)) {
            const std::string name = match.Group(1);
            if (GoesUp(file, name)) goingUp.insert(file + " > " + name);
            EXPECT_TRUE(!name.starts_with("filament/") || file.starts_with("engine/render/"))
                << file << " includes " << name;
        }
    }
    EXPECT_GT(files, 10);
    EXPECT_EQ(goingUp, kStillGoingUp);
}
