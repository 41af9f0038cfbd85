#pragma once

#include <optional>

#include "app/editor/furniture/HungBeside.h"
#include "app/editor/furniture/ItemPlacement.h"

namespace app {

class WallSideController;

// A door or window takes its hole along, so each step of its drag is written to the plan. Within the caller's
// transaction.
class OpeningMove {
public:
    // From where it is now.
    OpeningMove(Ref<Opening> opening, WallSideController& face);

    // On another face it gets a new controller.
    void To(const ItemPlacement& place);
    // Comes out of other doors and windows, if there is room. Back where it began, it leaves nothing to undo. Notes the
    // locked stretches of wall that have changed their lengths, for the level to ask about. A new one has only passed
    // where it began: false when it has no room here, and the caller takes it back.
    bool End(bool isNew);

    // The shortest way out of the other doors and windows of its face: beside them, or above and below them unless it
    // keeps its height. None where there is no room. `except` isn't in its way.
    static std::optional<Point> WayOutOfOthers(const Opening& opening, const WallSideController& face, bool keepsHeight,
                                               const Furniture* except = nullptr);
    // Somewhere along that face, at its height.
    static bool HasRoom(const Opening& opening, const WallSideController& face);

private:
    void ChangeFace(WallSideController& from, WallSideController& to, Point point);

    Ref<Opening> opening_;
    ItemPlacement start_, now_;
    int mark_;  // in the history, when it began
    HungBeside hung_;
};

}  // namespace app
