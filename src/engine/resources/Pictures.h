#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/base/Routine.h"
#include "engine/scene/Texture.h"

namespace engine {

// PNG and JPEG pictures, told apart by their content whatever a file is called.
class Pictures {
public:
    // Larger ones are refused before any memory is taken.
    static constexpr int kLargestSide = 16384;
    static constexpr int kMostPixels = 8192 * 8192;

    // What can't be read gives a texture of 0 x 0 and an error in the log, which names it `name`.
    static Ref<Texture> Decode(std::string_view bytes, std::string_view name);
    // The same on another core, while frames go on.
    static Routine DecodeAside(std::string bytes, std::string name, std::function<void(Ref<Texture>)> done);
    // Width and height alone, without reading the pixels; 0 x 0 when that can't be told.
    static Vec2 SizeOf(std::string_view bytes);
    // Turns or mirrors what was decoded from a camera's JPEG, by its note (Exif) on how the camera was held.
    static void TurnUpright(Texture& texture, std::string_view bytes);

    // Without the alpha channel when the texture has none. Empty for a texture without pixels.
    static std::string EncodePng(const Texture& texture);
    // `quality` from 1 to 100.
    static std::string EncodeJpeg(const Texture& texture, int quality = 95);

    // The packaged picture at that path, named after it. One texture serves everybody while somebody holds it, so don't
    // write to it. None when the package has no such picture.
    static Ref<Texture> Packaged(std::string_view path);
    // The same, decoded on another core; at once when somebody holds it.
    static Routine PackagedAside(std::string path, std::function<void(Ref<Texture>)> done);
};

}  // namespace engine
