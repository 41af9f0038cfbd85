#pragma once

#include "engine/base/Event.h"

namespace engine {
class WebRequest;
}

namespace document {

struct WebWatch {
    // Hears of every request that ErrorHelper::ProcessWebError judges. `isToBeTold`: it failed, unexpectedly, and isn't
    // silent. Who answers true tells the person in words of their own. Filled by the backend's client.
    static inline auto& Judged =
        *new engine::Hook<bool(const engine::WebRequest& request, bool isToBeTold)>("WebWatch::Judged");
};

}  // namespace document
