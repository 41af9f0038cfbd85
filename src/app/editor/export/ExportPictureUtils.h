#pragma once

#include <string>

#include "engine/scene/Texture.h"

namespace app {

using namespace engine;

// Every picture that leaves the application becomes a file here.
class ExportPictureUtils {
public:
    // PNG or JPEG; empty for none. A panorama says that it is one, so that galleries let people look around in it.
    static std::string GetTextureBytes(const Ref<Texture>& srcTexture, bool isPanorama, bool isPng);
};

}  // namespace app
