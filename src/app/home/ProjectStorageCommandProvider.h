#pragma once

#include <functional>
#include <string>

#include "app/shell/Parameters.h"
#include "document/storage/ProjectData.h"

namespace app {

using namespace document;

// A project's details show it inside a list that one can leaf through. This finds the list for what a screen is opened
// with: the one that it came from ("command"), or the one that holds a project ("id").
class ProjectStorageCommandProvider {
public:
    // The list with the project selected, or none; then a text for the user, unless the list itself has told why.
    using Answer = std::function<void(Ref<Object> list, std::string error)>;

    // A list that is found by its id stays in the parameters as "command".
    static void CreateProjectCommand(const Parameters& parameters, Answer answer);
    static void CreateProjectCommand(const std::string& projectId, Answer answer);
};

}  // namespace app
