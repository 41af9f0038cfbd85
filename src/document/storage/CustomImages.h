#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {
class Texture;
}

namespace document {

// The user's own pictures. Documents name one as "[custom]" and its file name; its bytes lie in the caches under that
// text.
class CustomImages {
public:
    static constexpr std::string_view kPrefix = "[custom]";

    static bool IsCustomImagePath(std::string_view path) { return path.starts_with(kPrefix); }
    static std::string PathOf(std::string_view name) { return std::string(kPrefix) + std::string(name); }
    // Keeps a picture for good: as a PNG if it can be transparent, else as a JPEG. It is named after `id`, or anew
    // without one. Answers its path; an empty one when it couldn't be written.
    static std::string AddCustomTexture(const engine::Texture& picture, const std::string& id = "");
    // The file names that a document shows, each once, without the prefix.
    static std::vector<std::string> FindCustomImages(std::string_view projectXml);
    // A saved document needs it for good, not for two weeks. False when that failed.
    static bool MarkAsPermanent(std::string_view name);
};

}  // namespace document
