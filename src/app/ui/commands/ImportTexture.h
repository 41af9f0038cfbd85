#pragma once

#include <functional>

#include "document/core/TextureUtils.h"

namespace app {

// Asks the person for a picture of theirs. A file that is broken, empty or too large gets a notice, and counts as none.
// The picture's longer side has at most `maxSize` pixels.
void ImportTexture(std::function<void(const document::Texture2DData&)> picked, std::function<void()> cancelled,
                   int maxSize);

}  // namespace app
