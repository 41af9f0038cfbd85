#pragma once

#include <set>

#include "document/model/Level.h"
#include "document/model/Wall.h"

namespace app {

using namespace document;

class RoomOutlines;

// What a face of a wall looks like: its finish, its skirting board and its ceiling moulding.
class FaceFinish {
public:
    explicit FaceFinish(const WallSide& face);

    void Give(WallSide& face) const;
    // One can't tell where one of them ends and the other begins.
    bool LooksLike(const FaceFinish& other) const;
    // So it is with both faces of two walls in line.
    static bool GoOn(const Wall& a, const Wall& b);

    // Each of these faces, which are new in their rooms, looks like the one that it goes on from there, or outdoors,
    // else like most there. Before the rooms follow.
    static void GiveToNew(const std::set<const WallSide*>& faces, const Level& level, const RoomOutlines& rooms);

private:
    Ref<MaterialData> material_;
    Ref<Plinth> plinth_, molding_;
};

}  // namespace app
