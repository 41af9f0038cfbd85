#pragma once

#include <string>

#include "document/model/Project.h"
#include "engine/base/Event.h"

namespace document {

// Brings an older project to today's conventions, once it is read: its rooms, and many values that meant something
// else. What is up to date already stays as it is. The changes are not the user's, so run it before anybody records
// them.
class ProjectMigration {
public:
    // An error ends only the repair that raised it, and is logged. The project's revision is the current one
    // afterwards.
    static void Run(Project& project);

    // How the level with that index is called while it has no name. Filled by the editor.
    static inline auto& GetLevelTitleByIndex =
        *new Hook<std::string(int index)>("ProjectMigration::GetLevelTitleByIndex");
};

}  // namespace document
