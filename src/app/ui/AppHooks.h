#pragma once

#include <string>

#include "engine/base/Event.h"
#include "engine/scene/SceneObject.h"

namespace app {

using namespace engine;

// What the interface kit asks of the rooms above it. The shell fills these at start-up.
struct AppHooks {
    // The class name of the view that is shown, else of the screen.
    static inline auto& CurrentViewName = *new Hook<std::string()>([] { return std::string("Default"); });
    static inline auto& IsNavigating = *new Hook<bool()>();
    // The screen with an online project's details.
    static inline auto& IsDetailsScreen = *new Hook<bool()>();
    // The toolbar at the screen's lower edge, or none.
    static inline auto& BottomToolbar = *new Hook<SceneObject*()>();
    static inline auto& HideSideMenu = *new Hook<void()>();
    // Harmless outside the editor.
    static inline auto& ShowEditorToolbars = *new Hook<void(bool show)>();
    // The menu beside the selection.
    static inline auto& HideContextToolbar = *new Hook<void()>();
    static inline auto& IsContextToolbarShown = *new Hook<bool()>();
};

}  // namespace app
