#pragma once

#include <stdexcept>

#include "document/storage/ProjectStorage.h"
#include "engine/base/Text.h"
#include "engine/resources/Resources.h"

namespace app {

using namespace document;

// One of the homes that new projects start from: "Tutorial" is a furnished flat of five rooms, "Square" a room.
inline Ref<Project> PackagedHome(std::string_view name) {
    const auto text = Resources::Read(Concat("NewProjects/", name, "/project.kveproj"), Resources::Kind::Any);
    auto project = text ? ProjectStorage::OpenProjectFromXml(*text, std::string(name)) : nullptr;
    if (!project) throw std::runtime_error(Concat("The package has no home ", name));
    return project;
}

}  // namespace app
