#pragma once

#include "engine/base/Event.h"
#include "engine/base/PerRun.h"

namespace app {

using namespace engine;

// What the screens ask of the welcome, the hints and the tutorials, which live above them.
struct FirstSteps {
    // Shows the welcome in place of the home page; false when it has been seen.
    static inline auto& Welcome = *new Hook<bool()>("FirstSteps::Welcome");
    // This start began with the welcome, and the first project hasn't been closed yet.
    static inline PerRun<bool> isUserFirstRun;

    // A new room is begun. During the first run the person is asked for its style before its shape; else false.
    static inline auto& AskForStyle = *new Hook<bool()>("FirstSteps::AskForStyle");

    // A hint is on the screen: no popup should come over it.
    static inline auto& IsHintShown = *new Hook<bool()>("FirstSteps::IsHintShown");
    // The question at hand is about a finish.
    static inline auto& IsAskingForFinish = *new Hook<bool()>("FirstSteps::IsAskingForFinish");

    // The questions about the viewed room begin anew.
    static inline auto& RestartRoomWizard = *new Hook<void()>("FirstSteps::RestartRoomWizard");
    // There are videos: the build names a host for them.
    static inline auto& HasVideoTutorials = *new Hook<bool()>("FirstSteps::HasVideoTutorials");
    static inline auto& ShowVideoTutorials = *new Hook<void()>("FirstSteps::ShowVideoTutorials");

    // On about one frame in ten, after the timers.
    static inline auto& Stepped = *new Event<>();
    // The gallery of other people's designs was entered.
    static inline auto& FindIdeasShown = *new Event<>();
};

}  // namespace app
