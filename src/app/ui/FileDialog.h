#pragma once

#include <functional>

#include "engine/base/Files.h"
#include "engine/base/Routine.h"

namespace app {

using namespace engine;

// The system's dialog for one file, as the makers' tools use it.
class FileDialog {
public:
    // The texts are keys, the extensions without a dot. Nothing is called when the person cancels.
    static void Open(const std::string& title, const std::string& kind, const std::vector<std::string>& extensions,
                     std::function<void(const Path&)> chosen);

    // While it is set the interface keeps its scale, whatever size the window reports.
    static inline bool DebugIgnoreEditorResolutionChange = false;
    // Sets that while the method runs and to the end of the frame.
    static Routine DebugFixEditorResolutionChange(std::function<void()> method);
};

}  // namespace app
