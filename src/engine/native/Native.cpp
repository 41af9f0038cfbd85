/*
 * Holds the one Native in use and the parts of its work that are alike on all platforms: checking
 * addresses, asking for a single picture and naming saved ones. These end in the virtual methods
 * Open, PickFiles and PicturesFolder, which a platform overrides.
 */
#include "engine/native/Native.h"

#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/base/UnusedPath.h"

namespace engine {

namespace {

std::unique_ptr<Native>& Used() {
    // Made at the first call and never deleted, so it can still be reached while other statics are
    // destroyed at exit.
    static auto* used = new std::unique_ptr<Native>(new Native());
    return *used;
}

// A file name that stays in its folder.
std::string Safe(std::string name) {
    // "../a" becomes "_..-a". A leading "/" would otherwise make the path's `/=` throw away the
    // folder before it. Bytes of UTF-8 beyond ASCII stay as they are.
    for (char& c : name)
        if (c == '/' || c == '\\' || (c >= 0 && c < 32)) c = '-';
    return name.empty() || name.starts_with('.') ? "_" + name : name;
}

}  // namespace

Native& Native::Get() { return *Used(); }
// The former one is destroyed here, so references from an earlier Get() end with it.
void Native::Use(std::unique_ptr<Native> native) { Used() = native ? std::move(native) : std::make_unique<Native>(); }

bool Native::OpenAddress(const std::string& address) {
    const std::string start = ToLower(address.substr(0, 8));
    const bool isAllowed =
        start.starts_with("http://") || start.starts_with("https://") || start.starts_with("mailto:");
    if (isAllowed) return Open(address);
    Log::Error(Concat("Not an address to open: ", address));
    return false;
}

bool Native::PickPicture(const std::string& title, std::function<void(std::optional<Path>)> picked) {
    const FileQuestion question{title, {{title, {"*.png", "*.jpg", "*.jpeg", "*.PNG", "*.JPG", "*.JPEG"}}}};
    return PickFiles(question, [picked = std::move(picked)](const std::vector<Path>& files) {
        picked(files.empty() ? std::nullopt : std::optional(files[0]));
    });
}

std::optional<Path> Native::SavePicture(const std::vector<std::string>& album, const std::string& name,
                                        std::string_view bytes) {
    Path folder = PicturesFolder();
    // An empty folder would make the path relative, and the picture would land in the working
    // directory.
    if (folder.empty()) return {};
    for (const std::string& part : album) folder /= Safe(part);
    const Path file = UnusedPath(folder / Safe(name));
    return WriteFile(file, bytes) ? std::optional(file) : std::nullopt;
}

}  // namespace engine
