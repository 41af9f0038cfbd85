#include "app/editor/export/share/SocialActions.h"

#include "app/editor/export/share/ExportFolder.h"
#include "document/core/Device.h"
#include "engine/base/Log.h"
#include "engine/native/Native.h"

namespace app {

namespace {

// False where that application can't be reached.
bool ShareWith(const char* application, const std::string& jpeg, const std::string& text) {
    if (!document::Device::IsMobile()) return false;
    std::vector<Path> files;
    if (!jpeg.empty()) {
        files = {CacheFolder() / "shared.jpg"};
        if (!WriteFile(files[0], jpeg)) return ExportFolder::ShowError(CacheFolder()), false;
    }
    return Native::Get().Share(text, files, application, [](bool) {});
}

}  // namespace

void FacebookAction::Run(const std::string& jpeg, const std::string& text, const std::function<void()>& action) {
    if (!ShareWith("com.facebook.katana", jpeg, text))
        Log::Info("Facebook is not supported on this platform. Message: " + text);
    if (action) action();
}

void InstagramAction::Run(const std::string& jpeg, const std::string& text, const std::function<void()>& action) {
    if (!ShareWith("com.instagram.android", jpeg, ""))
        Log::Info("Instagram is not supported on this platform. Message: " + text);
    if (action) action();
}

void TwitterAction::Run(const std::string& text, const std::function<void()>& action) {
    Native::Get().OpenAddress("https://twitter.com/intent/tweet?text=" + UriEscaped(text));
    if (action) action();
}

}  // namespace app
