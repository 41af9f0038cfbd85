/*
 * Stores pictures in the cache under their prefixed path, finds the names that a project's text
 * mentions, and turns cached pictures into lasting ones; FindCustomImages yields names in the form
 * that MarkAsPermanent takes.
 */
#include "document/storage/CustomImages.h"

#include <algorithm>

#include "document/core/CacheProvider.h"
#include "engine/base/Clock.h"
#include "engine/base/Regex.h"
#include "engine/resources/Pictures.h"

namespace document {

std::string CustomImages::AddCustomTexture(const Texture& picture, const std::string& id) {
    const std::string bytes = picture.hasAlpha ? Pictures::EncodePng(picture) : Pictures::EncodeJpeg(picture);
    // Folder and extension of the id are dropped, since the extension follows from the alpha
    // channel: an opaque "a/wood.png" is kept as wood.jpg.
    const std::string name = id.empty() ? NewGuid() : Path(id).stem().string();
    const std::string path = PathOf(name + (picture.hasAlpha ? ".png" : ".jpg"));
    return !bytes.empty() && CacheProvider::SaveItem(path, bytes, true) ? path : "";
}

std::vector<std::string> CustomImages::FindCustomImages(std::string_view projectXml) {
    // A name stands between quotes or tag signs and has a single dot, so a.b.jpg isn't found.
    static const auto* expression = new engine::Regex(R"([">]\[custom\]([^".]+\.(?:jpg|png))["<])");
    std::vector<std::string> names;
    for (const auto& match : expression->FindAll(projectXml))
        if (std::find(names.begin(), names.end(), match.Group(1)) == names.end()) names.push_back(match.Group(1));
    return names;
}

bool CustomImages::MarkAsPermanent(std::string_view name) {
    const std::string path = PathOf(name);
    // A picture that isn't in the cache at all counts as success, as there is nothing to keep.
    if (!CacheProvider::Exists(path) || CacheProvider::Exists(path, true)) return true;
    const auto bytes = CacheProvider::GetItem(path);
    return !bytes || CacheProvider::SaveItem(path, *bytes, true);
}

}  // namespace document
