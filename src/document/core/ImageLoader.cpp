/*
 * Fetches a picture by address or file path and hands it to a callback as a texture. The source is
 * first turned into an address and requested with automatic redirects off, so that a 302 is seen
 * here and followed by one nested call. Errors, redirects and decoding are handled in that order,
 * and each way out calls back once.
 */
#include "document/core/ImageLoader.h"

#include "document/core/ErrorHelper.h"
#include "document/core/WebAddress.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/resources/Pictures.h"

namespace document {

namespace {
constexpr char kUserAgent[] = "Dalvik/1.6.0 (Linux; U; Android 4.0.4; opensign_x86 Build/IMM76L)";
}  // namespace

std::string ImageLoader::GetCleanFileName(const std::string& name) {
    const std::string path = Replaced(name, "\\", "/");
    if (IsWebAddress(path) || path.starts_with("file:")) return path;
    return Replaced("file:///" + path, "////", "///");
}

std::string ImageLoader::GetRedirectUrl(const WebRequest& request) {
    const auto location = request.AnswerHeaders().find("LOCATION");
    if (request.Status() != 302 || location == request.AnswerHeaders().end()) return "";
    // Without a comma, find gives npos and substr keeps the whole text.
    return location->second.substr(0, location->second.find(','));
}

Routine ImageLoader::LoadTextureAsyncInternal(std::string srcUrl, Callback callback, std::function<bool()> isSilent,
                                              bool process302Status) {
    if (srcUrl.empty()) {
        ErrorHelper::LogError("srcUrl is null or empty in LoadTextureAsyncInternal");
        callback(nullptr, nullptr);
        co_return;
    }
    const std::string imageUrl = GetCleanFileName(srcUrl);
    const auto request = WebRequest::Get(imageUrl);
    request->headers["User-Agent"] = kUserAgent;
    request->followsRedirects = false;
    request->patience = SecondsOfSilence;
    co_await request->Send();

    const std::string message = Concat("LoadTextureAsyncInternal srcUrl:", srcUrl, ", imageUrl:", imageUrl);
    const bool silent = isSilent && isSilent();
    const auto expected = silent ? std::vector<int64_t>{400, 404} : std::vector<int64_t>{};
    if (ErrorHelper::ProcessWebError(*request, message, expected, silent)) {
        callback(nullptr, request);
        co_return;
    }
    // A redirect may carry a page that says so. It never leads to a file of this machine.
    if (const std::string target = GetRedirectUrl(*request); IsWebAddress(target) && process302Status) {
        // The false ends the recursion: a second 302 falls through and gives no texture. The
        // callback is moved away, so it must not be used here afterwards.
        co_await LoadTextureAsyncInternal(target, std::move(callback), std::move(isSilent), false);
        co_return;
    }
    // Stays null unless a 200 brings content that decodes.
    Ref<Texture> texture;
    if (request->Status() == 200 && !request->Answer().empty())
        co_await Pictures::DecodeAside(request->Answer(), imageUrl, [&](Ref<Texture> decoded) { texture = decoded; });
    callback(texture && !texture->IsEmpty() ? texture : nullptr, request);
}

}  // namespace document
