#pragma once

#include "app/ui/popups/DialogParameters.h"
#include "engine/base/Event.h"
#include "engine/scene/SceneObject.h"

namespace app {

using namespace engine;

// The panel under the top bar that asks the questions about a room, one at a time, with a counter and arrows that leaf
// through them. There is one: the next question takes the place of the one before.
class ChatPrompt {
public:
    // The first two buttons stand in a row, a third below them. A single question has no counter and no arrows.
    static void Show(DialogParameters parameters, bool isSingle);
    // Out of sight until the next question.
    static void Hide();
    static void Dispose();
    // None while there is none, seen or not.
    static SceneObject* Instance();
    // Before another question comes, or the panel goes.
    static inline auto& Leaving = *new Event<>();

    static bool IsLastItem();
    // Once a frame. It is seen in 3D only, and gives way to photos, sheets and menus.
    static void OnUpdate();
};

}  // namespace app
