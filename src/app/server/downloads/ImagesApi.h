#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "app/server/downloads/DownloadManager.h"

namespace app {

// Pictures between the caches on the disk and the web: the user's own ones, which travel with their projects, and any
// other by its address. document/storage/CustomImages.h names, keeps and finds the user's own.
class ImagesApi {
public:
    using Names = std::vector<std::string>;           // file names, without "[custom]"
    using Urls = std::map<std::string, std::string>;  // by name; empty where the backend has none

    // ---- The user's own pictures ----
    // Brings them into the cache, and tells the path of each one that is there. A name may also be a web address. Ends
    // when the last one has come or failed.
    static Routine DownloadCustomImages(Names names, bool fromOpen, bool permanent,
                                        std::function<void(const std::string& path)> callback = nullptr);
    // Downloads that the project which was opened last still waits for.
    static int AllLoadingImagesCount();
    // For a finish whose picture isn't here: `done` comes once, with or without it.
    static void FetchPicture(const std::string& path, std::function<void()> done);
    static Routine DownloadImagesUrl(Names names, std::function<void(const Urls&)> callback);

    // Sends those that the backend lacks. `error` is for the person, and empty when all went well; `uploaded` has what
    // this call sent.
    using Uploaded = std::function<void(const std::string& error, const Urls& uploaded)>;
    static Routine UploadCustomImages(Names names, Uploaded callback);
    // A picture that the person has just imported goes to the backend, where the settings want that. `event` names the
    // usage event that then tells where it lies. A failure isn't shown.
    static void UploadImported(const std::string& path, const std::string& event);
    // Tells its address; an empty one after a failure.
    static Routine UploadTextureRoutine(std::string name, std::string bytes,
                                        std::function<void(const std::string& url)> callback);

    // ---- Any picture ----
    struct Options {
        bool cacheOnly = false;  // only to have it cached: no callback when it is already
        bool asap = false;
        bool showError = false;
    };
    // From the web through the two weeks' cache; a text without ":" is a file or packaged. None after a failure. The
    // ticket is for DownloadManager::CancelDownload.
    static DownloadManager::Ticket DownloadAndCacheTexture(const std::string& textureUrl,
                                                           std::function<void(Ref<Texture>)> callback, Options options);
    static DownloadManager::Ticket DownloadAndCacheTexture(const std::string& textureUrl,
                                                           std::function<void(Ref<Texture>)> callback) {
        return DownloadAndCacheTexture(textureUrl, std::move(callback), Options());
    }

    // ---- Shops' pictures and carpets that can't be used; remembered for this run ----
    // In debug mode only; the backend is told.
    static void AddProductToBlackList(const std::string& id, const std::string& name, const std::string& pageUrl,
                                      const std::string& reason);
    static bool ProductInBlackList(const std::string& id);
};

}  // namespace app
