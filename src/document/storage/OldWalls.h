#pragma once

#include "document/model/Level.h"

namespace document {

// In a document that held a single room, partitions end wherever they looked right: on a wall's face, or a little
// beside a corner. This draws all walls again, one after the other, as a person would today: their ends snap to what is
// near, a wall that lies almost along another is straightened and gives way to it, and walls are cut where they meet.
// What hangs on them stays where it is in the room.
class OldWalls {
public:
    static void Redraw(Level& level);

private:
    explicit OldWalls(Level& level) : level_(level) {}

    // False when it stays as it is.
    bool Snap(Wall& wall) const;
    Vec2 Snapped(Vec2 point, const Wall& wall) const;
    void Straighten(Wall& wall) const;
    // Of walls on one line. False when nothing is left of it.
    bool GiveWay(const Ref<Wall>& wall);
    void CutAtCrossings(const Ref<Wall>& wall);
    void Cut(Wall& wall, std::vector<Vec2> points);

    Level& level_;
};

}  // namespace document
