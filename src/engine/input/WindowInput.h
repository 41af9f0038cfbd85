#pragma once

#include "engine/base/Event.h"
#include "engine/base/Maths.h"
#include "engine/input/Input.h"

namespace engine {

class Window;

// Brings what happens in a window to Input, each frame, while it lives. Touch screens work as fingers where the mouse
// is a finger too (phones, tablets), else they move the mouse.
class WindowInput {
public:
    enum class Change { CloseWished, Hidden, Shown, FocusLost, FocusGained };

    explicit WindowInput(Window& window);

    Event<Change> Changed;

private:
    void Poll();
    void FollowWriting();
    void ReleaseUnstuck();

    Window& window_;
    Rect writtenArea_;                        // on the screen
    std::vector<std::pair<Key, int>> stuck_;  // and SDL's modifier
    Subscription polling_;
};

}  // namespace engine
