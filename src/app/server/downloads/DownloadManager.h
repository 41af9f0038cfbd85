#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "engine/net/WebRequest.h"
#include "engine/scene/Component.h"
#include "engine/scene/Texture.h"

namespace app {

using namespace engine;

// The one queue through which pictures and small files are fetched. One download starts in a frame and five run at
// once, so a screen may ask for hundreds of thumbnails. Urgent files go first, then urgent pictures, files, pictures.
// One answer serves all who still wait for that address.
//
// It is a component of the main object: nothing starts before it is there, and what waits is dropped with it.
class DownloadManager final : public Component {
public:
    static constexpr int MaxSimultaneousDownloads = 5;
    static constexpr int AttemptsCount = 2;     // for what is worth a second try
    static constexpr float RestartTimeout = 1;  // seconds between the two

    // The finished request, failed or not, for the receiver to judge. None for an empty address.
    using DownloadCallback = std::function<void(Ref<WebRequest> request)>;
    // The receiver's own texture; none after a failure.
    using TextureCallback = std::function<void(Ref<Texture> texture, Ref<WebRequest> request)>;
    // One receiver's place in the queue; 0 is none.
    using Ticket = uint64_t;

    static Ticket Download(const std::string& url, DownloadCallback callback, int attemptCount = 1);
    static Ticket DownloadAsap(const std::string& url, DownloadCallback callback, int attemptCount = 1);
    // From an address or a file. It is tried once.
    static Ticket DownloadTexture(const std::string& url, TextureCallback callback, bool asap = false,
                                  bool showError = false);

    // What waits is never called back; what already runs still is, but the person isn't told of its failure.
    static void CancelDownload(Ticket ticket);

    // These two know of what waits, not of what runs.
    static bool DownloadPending(const std::string& url);
    static bool IsCompleted();

    void Step() override;
    void Destroyed() override;

private:
    struct Downloadable;
    Routine FetchData(Downloadable entry);
    Routine FetchTexture(Downloadable entry);

    int running_ = 0;
};

}  // namespace app
