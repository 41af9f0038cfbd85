#pragma once

#include <string>

#include "engine/scene/SceneObject.h"

namespace app {

// The side menu's ways to help and to the makers.
class Support {
public:
    // At the end of the menu's column, with the rows for which the build has an address.
    static void AddVersionAndSupportGroup(engine::SceneObject& column);
    static void AddJoinUsGroup(engine::SceneObject& column);

    static void OpenFaq();
    // A mail that names the device and, where there is a backend, a link to the open or the newest project.
    static void WriteMail();
    static std::string GetEmailBody(bool isEditor, const std::string& projectLink);
};

}  // namespace app
