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
    // Saves a copy of the open project beside it.
    static inline auto& SaveACopy = *new Hook<void()>();
    // Asks the person to sign in, with that title, unless they are.
    static inline auto& SignIn = *new Hook<void(const std::string& title)>();

    // Projects in step with the server.
    enum class SyncStatus { Pending, Ready, InProcess };
    static inline auto& Sync = *new Hook<SyncStatus()>();
    static inline auto& SyncProgress = *new Hook<std::string()>();  // what it does, in words
    static inline auto& StartSync = *new Hook<void()>();

    // The menu beside the selection.
    static inline auto& HideContextToolbar = *new Hook<void()>();
    static inline auto& IsContextToolbarShown = *new Hook<bool()>();
};

}  // namespace app
