#pragma once

#include <utility>
#include <vector>

#include "app/editor/plan2d/WallSiblings.h"

namespace app {

using namespace document;

// Where walls that were moved or drawn now meet others between their ends.
struct WallCrossings {
    // Points within a wall at which it has to be cut, for each wall that has any.
    std::vector<std::pair<Ref<Wall>, std::vector<Vec2>>> cuts;
    // Walls that lie on top of another one, and that one.
    std::vector<std::pair<Ref<Wall>, Ref<Wall>>> covered;
    // A free end that lies within the thickness or the reach of a moved wall, and its place on that middle line.
    struct EndBelow {
        WallTip tip;
        Ref<Wall> wall;
        Vec2 point;
    };
    std::vector<EndBelow> endsBelow;
    // The first of the moved walls lay partly on another one.
    bool isOverlapping = false;

    bool IsCovered(const Wall* wall) const;
    // Nothing is in the way.
    bool IsEmpty() const { return cuts.empty() && covered.empty() && !isOverlapping; }

    // Compares the walls that moved with the others, those as high as the level. A moved wall that lies partly on
    // another is shortened to end where that one does. `isEndFree`: the first wall's moved end is joined to nothing,
    // and reaches for what is near. `reach`: from how far free ends come to the first wall's middle line.
    static WallCrossings Of(const std::vector<Ref<Wall>>& moved, const std::vector<Ref<Wall>>& others, bool isEndFree,
                            float reach = 0);
    // They meet: the ends come to the middle line, and the wall is to be cut there.
    void JoinEndsBelow();

private:
    enum class Meeting { None, Touching, OtherIsCovered, IsCovered };
    Meeting Overlap(Wall& wall, const Wall& other);
    void FindEndsBelow(const Ref<Wall>& wall, const Ref<Wall>& other, float reach);
    void CutAt(const Ref<Wall>& wall, Vec2 point);
};

}  // namespace app
