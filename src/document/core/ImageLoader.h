#pragma once

#include <functional>
#include <string>

#include "engine/net/WebRequest.h"
#include "engine/scene/Texture.h"

namespace document {

using namespace engine;

// Pictures from addresses and files, over several frames.
class ImageLoader {
public:
    using Callback = std::function<void(Ref<Texture> texture, Ref<WebRequest> request)>;

    // Calls back exactly once, with no texture after a failure. One that is silent when the answer comes tells nobody
    // of missing pictures. One redirect is followed.
    static Routine LoadTextureAsyncInternal(std::string srcUrl, Callback callback,
                                            std::function<bool()> isSilent = nullptr, bool process302Status = true);
    // So long without a byte, and the transfer is dead, as those are that began in another network.
    static inline float SecondsOfSilence = 20;
    // Where an answer leads; empty when it isn't a 302.
    static std::string GetRedirectUrl(const WebRequest& request);
    // An address, also for a file path.
    static std::string GetCleanFileName(const std::string& name);
};

}  // namespace document
