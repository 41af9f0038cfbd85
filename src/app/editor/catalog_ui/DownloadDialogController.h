#pragma once

#include <functional>
#include <string>

#include "engine/base/Routine.h"
#include "engine/scene/SceneObject.h"

namespace app {

using namespace engine;

// The small banner under the top bar that tells how far models or pictures are loaded. It goes away with this object.
class DownloadDialogController {
public:
    static constexpr int StartPercents = 10;

    explicit DownloadDialogController(SceneObject& parent);
    DownloadDialogController(const DownloadDialogController&) = delete;
    ~DownloadDialogController();
    void UpdateProgressText(int percent);

    // Shows one until nothing is left to `count` or `stop` says so, then calls `complete`. A wait of two seconds or
    // more is a usage event, where it has an `actionName`.
    static Routine ProcessDownloading(WeakRef<SceneObject> parent, std::string actionName, std::function<int()> count,
                                      std::function<bool()> stop = nullptr, std::function<void()> complete = nullptr);

private:
    Ref<SceneObject> instance_;
};

}  // namespace app
