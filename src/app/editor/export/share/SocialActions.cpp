/*
 * Hands a picture or a text to one chosen application through the native share call, or opens a
 * compose page in the browser. A picture goes by way of a file in the cache folder. When the
 * application can't be reached this is logged, and the caller's `action` runs all the same.
 */
#include "app/editor/export/share/SocialActions.h"

#include "app/editor/export/share/ExportFolder.h"
#include "document/core/Device.h"
#include "engine/base/Log.h"
#include "engine/native/Native.h"

namespace app {

namespace {

// Android package names, used both to ask for the application and to address it.
constexpr char kFacebook[] = "com.facebook.katana", kInstagram[] = "com.instagram.android";

bool IsThere(const char* application) { return document::Device::IsMobile() && Native::Get().CanShare(application); }

// False where that application can't be reached.
bool ShareWith(const char* application, const std::string& jpeg, const std::string& text) {
    if (!IsThere(application)) return false;
    std::vector<Path> files;
    if (!jpeg.empty()) {
        // The same path that ShareImageBase::SharePicture() uses for a JPEG, so the two replace
        // each other's file.
        files = {CacheFolder() / "shared.jpg"};
        if (!WriteFile(files[0], jpeg)) return ExportFolder::ShowError(CacheFolder()), false;
    }
    return Native::Get().Share(text, files, application, [](bool) {});
}

}  // namespace

bool FacebookAction::IsPossible() { return IsThere(kFacebook); }

void FacebookAction::Run(const std::string& jpeg, const std::string& text, const std::function<void()>& action) {
    if (!ShareWith(kFacebook, jpeg, text)) Log::Info("Facebook is not supported on this platform. Message: " + text);
    if (action) action();
}

bool InstagramAction::IsPossible() { return IsThere(kInstagram); }

void InstagramAction::Run(const std::string& jpeg, const std::string& text, const std::function<void()>& action) {
    // The text appears only in the log; the application gets an empty one.
    if (!ShareWith(kInstagram, jpeg, "")) Log::Info("Instagram is not supported on this platform. Message: " + text);
    if (action) action();
}

void TwitterAction::Run(const std::string& text, const std::function<void()>& action) {
    // Escaping keeps characters such as & or # from ending the parameter early: "a&b" is sent as
    // "a%26b".
    Native::Get().OpenAddress("https://twitter.com/intent/tweet?text=" + UriEscaped(text));
    if (action) action();
}

}  // namespace app
