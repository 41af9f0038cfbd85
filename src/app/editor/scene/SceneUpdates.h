#pragma once

#include <cstdint>
#include <vector>

#include "app/editor/scene/Viewpoint.h"
#include "engine/base/Event.h"
#include "engine/base/Object.h"

namespace app {

using namespace engine;

class AbstractController;
class SelectionManager;
struct SelectionChange;

// Tells the controllers when to look again, and only those that have a reason to. What one change costs doesn't depend
// on the size of the home.
class SceneUpdates {
public:
    // The plan has settled after a change, an undo or a redo: the controllers of what changed draw it anew, parents
    // before their children. The editor session calls it whenever the history's TransactionsFinished is raised, before
    // it tells anybody else.
    static void DomainUpdate();

    // Decides now what the present view shows; for tests. Otherwise the frame does, after the camera moved.
    static void UpdateVisibility();
    // The same for all, whether or not the view has changed.
    static void UpdateAllVisibility();
    // The same, in the next frame.
    static void UpdateAllVisibilityLater();
    // How often the plan has settled: what follows from it alone stays as it was until there is one more.
    static int Changes();

    // Controllers that wait for a redraw; for tests.
    static int DirtyCount();

private:
    friend class AbstractController;
    static void Add(AbstractController& controller);
    static void Remove(AbstractController& controller);
    static void SetDirty(AbstractController& controller);
    static void CheckVisibility(AbstractController& controller);
    static void AskAgainAfter(AbstractController& controller, Viewpoint::Way slack);
    static void RefreshMarkers(AbstractController& controller);
    struct State;
    static State& Get();
};

}  // namespace app
