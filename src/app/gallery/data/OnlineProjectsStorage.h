#pragma once

#include "app/gallery/data/OnlineProjectData.h"

namespace app {

// Fetches and reads the pages of the gallery, and keeps the latest ones, so that coming back needs no request.
//
// A page is hostile until read: a value that makes no sense gets its default, an entry that is no project is left out.
class OnlineProjectsStorage {
public:
    struct Page {
        std::vector<Ref<OnlineProjectData>> records;  // new ones each time
        int unreadable = 0;                           // entries that were left out
    };
    static constexpr size_t kFullPage = 20, kMostKeptPages = 8;
    // A page that isn't full is kept only that long: the gallery may be filling, as a new server's does.
    static constexpr double kShortPageSeconds = 10;

    // One of the two is called: for a page from the cache at once, else later. Pages that are sorted by time are never
    // kept.
    static void GetProjectsAsync(const std::string& downloadUrl, std::function<void(const Page&)> onSuccess,
                                 std::function<void(const std::string& error)> onError, bool forceNoCache = false);
    static void ClearCache();

    // None for what has no "image". The record writes the user's changes back into `project`, while that lives.
    static Ref<OnlineProjectData> CreateOnlineProjectData(std::shared_ptr<Json> project);
    // A city, with its state in the United States and its country elsewhere abroad.
    static std::string GetLocationText(const std::string& city, const std::string& regionName,
                                       const std::string& country, const std::string& countryCode);
};

}  // namespace app
