#pragma once

#include "engine/base/Event.h"

namespace app {

using namespace engine;

// What the editor does when EditorHelper::ResizeMode() is switched: an item that is too small on the screen for its
// handles is brought nearer, and its markers are made anew.
class ResizeMode {
public:
    // Once, at start-up.
    static void Connect();
    // For the mode's toolbar: true once the camera has arrived, false when the mode ends.
    static inline auto& ToolbarWanted = *new Event<bool>();
};

}  // namespace app
