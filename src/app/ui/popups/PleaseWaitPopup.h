#pragma once

#include <functional>

#include "engine/base/Routine.h"
#include "engine/scene/SceneObject.h"

namespace app {

using namespace engine;

// Tells that something takes its time. There is one for the whole application, above everything else.
class PleaseWaitPopup {
public:
    // A modal one also dims the screen, for at most 14 seconds.
    static void Begin(bool isModal = false, float fadeTimeInSeconds = 0.25f);
    // It stays while work that was shown with it goes on.
    static void End();
    static bool IsShown();

    // Does the work under it, then calls `complete`; after a failure it only goes away. While work of the same kind
    // goes on, nothing happens.
    static void Show(const std::string& kind, Routine worker, std::function<void()> complete = nullptr,
                     bool modalBox = false, float fadeTimeInSeconds = 0.25f);
    static void Show(std::function<void()> action, std::function<void()> complete = nullptr, bool modalBox = false);
};

// The small wheel that turns while a picture loads.
class LoadingImage {
public:
    // In the middle of `parent`; none without one.
    static Ref<SceneObject> Create(SceneObject* parent);
    static void Show(const Ref<SceneObject>& loadingIcon);
    static void Hide(const Ref<SceneObject>& loadingIcon, bool needDestroy = false);
};

}  // namespace app
