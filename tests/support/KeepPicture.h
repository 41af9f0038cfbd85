#pragma once

#include <cstdlib>

#include "engine/base/Files.h"
#include "engine/resources/Pictures.h"

// For whoever wants to look: into the folder that the environment's PICTURES names, if it does.
inline void KeepPicture(const engine::Texture& picture, const std::string& name) {
    if (const char* folder = std::getenv("PICTURES"))
        engine::WriteFile(engine::Path(folder) / (name + ".png"), engine::Pictures::EncodePng(picture));
}
