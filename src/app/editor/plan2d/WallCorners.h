#pragma once

#include <string>

#include "app/editor/plan2d/WallSiblings.h"

namespace app {

// What is added to a wall of the plan, or taken from it. Each is one step of the history; after a false nothing has
// changed. `touched`: where the wall was, in the world.
class WallCorners {
public:
    // Makes two walls of it, which meet at the point of its middle line that is nearest to the touch.
    static bool AddCorner(const Ref<Wall>& wall, Vec3 touched);
    // Fewer than three of the walls that meet there go on at their far ends.
    static bool CanRemoveCorner(const WallTip& corner);
    // The walls that meet there go. When two of them went on, a straight one takes their place and what hung on them.
    static bool RemoveCorner(const WallTip& corner);
    // Walls of one level. One that is left alone at one of its corners ends where its outer face did; two of which
    // one can't tell any more that they meet become one.
    static bool Remove(const std::vector<Ref<Wall>>& walls);
    static bool Remove(const Ref<Wall>& wall) { return Remove(std::vector{wall}); }
    // The ends at which, but for their finishes, one can't tell that two walls meet.
    static std::vector<WallTip> WithinWalls(const Level& level);
    // Makes one wall of two at each of these but for `kept`, if they look alike or one is a short piece.
    static void JoinPieces(const Level& level, const std::vector<WallTip>& kept);
    // A door or window of the catalog, in its second variation. None, logged, when it can't be added.
    static Ref<Furniture> AddFurnitureToWall(const Ref<Wall>& wall, Vec3 touched, const std::string& furnitureId);
    // The face that looks into the viewed room, else into the broader one indoors, else the front.
    static WallSideController* GetActiveWallSide(const WallController& wall);
};

}  // namespace app
