#pragma once

#include <string>

#include "document/core/Caption.h"
#include "engine/base/Event.h"
#include "engine/scene/SceneObject.h"

namespace app {

using namespace engine;

// What the interface kit asks of the rooms above it. They are filled at start-up.
struct AppHooks {
    // The class name of the view that is shown, else of the screen.
    static inline auto& CurrentViewName =
        *new Hook<std::string()>("AppHooks::CurrentViewName", [] { return std::string("Default"); });
    static inline auto& IsNavigating = *new Hook<bool()>("AppHooks::IsNavigating");
    // The screen with an online project's details.
    static inline auto& IsDetailsScreen = *new Hook<bool()>("AppHooks::IsDetailsScreen");
    // The toolbar at the screen's lower edge, or none.
    static inline auto& BottomToolbar = *new Hook<SceneObject*()>("AppHooks::BottomToolbar");
    static inline auto& HideSideMenu = *new Hook<void()>("AppHooks::HideSideMenu");
    // Harmless outside the editor.
    static inline auto& ShowEditorToolbars = *new Hook<void(bool show)>("AppHooks::ShowEditorToolbars");
    // Saves a copy of the open project beside it.
    static inline auto& SaveACopy = *new Hook<void()>("AppHooks::SaveACopy");
    // Asks the person to sign in, with that title, unless they are.
    static inline auto& SignIn = *new Hook<void(const document::Caption& title)>("AppHooks::SignIn");

    // Projects in step with the server.
    enum class SyncStatus { Pending, Ready, InProcess };
    static inline auto& Sync = *new Hook<SyncStatus()>("AppHooks::Sync");
    static inline auto& SyncProgress = *new Hook<std::string()>("AppHooks::SyncProgress");  // what it does, in words
    static inline auto& StartSync = *new Hook<void()>("AppHooks::StartSync");

    // The menu beside the selection.
    static inline auto& HideContextToolbar = *new Hook<void()>("AppHooks::HideContextToolbar");
    static inline auto& IsContextToolbarShown = *new Hook<bool()>("AppHooks::IsContextToolbarShown");
};

}  // namespace app
