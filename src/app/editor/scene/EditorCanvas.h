#pragma once

#include "engine/canvas/Canvas.h"

namespace app {

// The canvas that stands in the world of the open project, for measures and handles. Its units are metres.
class EditorCanvas {
public:
    // None outside the editor's screen, which creates and destroys it.
    static engine::SceneObject* Get() { return Current().Get(); }

    static void Create() {
        Destroy();
        Current() = &engine::Canvas::CreateInWorld("EditorCanvas")->Owner();
    }
    static void Destroy() {
        if (Current()) Current()->Destroy();
    }

private:
    static engine::WeakRef<engine::SceneObject>& Current() {
        static auto* canvas = new engine::WeakRef<engine::SceneObject>();
        return *canvas;
    }
};

}  // namespace app
