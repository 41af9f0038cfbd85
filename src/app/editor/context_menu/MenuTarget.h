#pragma once

#include "app/ui/context_menu/ContextMenu.h"

namespace app {

class AbstractController;

// Where the menu of what this controller shows wants to stand in the present view.
ContextMenu::Target MenuTargetOf(AbstractController& controller);

// Surfaces that fill the view have it at the screen's edge that is nearest to the last touch.
bool IsMenuAtScreenEdge(AbstractController& controller);

}  // namespace app
