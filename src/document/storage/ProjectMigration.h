#pragma once

#include <string>

#include "document/model/Project.h"
#include "engine/base/Event.h"

namespace document {

// Brings the values of an older project to today's conventions, once it is read and its revision is known. The editor calls
// BeforeScene, builds the scene (which finds the rooms of documents up to revision 6), then calls AfterScene. An error ends
// only the repair that raised it, and is logged.
class ProjectMigration {
public:
    static void BeforeScene(Project& project);
    // True when anything changed: those changes are not the user's, so clear the history and the modified flag.
    static bool AfterScene(Project& project);

    // Up to revision 3 a scale follows the plan's axes, not the item's. `initialRotation`: the item's turn when its scene
    // object was made. True when it changed.
    static bool FixFurnitureScale(Furniture& furniture, Quat initialRotation);

    // How the level with that index is called while it has no name. Filled by the editor.
    static inline auto& GetLevelTitleByIndex = *new Hook<std::string(int index)>();
};

}  // namespace document
