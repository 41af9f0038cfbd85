#pragma once

#include <unordered_map>
#include <vector>

#include "app/editor/walls/WallMeshes.h"
#include "document/model/Level.h"

namespace app {

using namespace document;

class BasePlainController;
class WallSideController;

// What hangs on the faces of one straight row of walls, such as cabinets, shelves and pictures, while the walls of the
// level change. A wall, a door or a fridge that comes nearer pushes it aside, and it pushes what it meets, as far as
// there is room.
//
// Places are metres along the row, to the right as seen from the room.
class HungRow {
public:
    // Where something was before the change, in the plan. Of what hangs, also how near its middle may come to the ends
    // of the row: what stuck out may go on doing so.
    struct Place {
        Vec2 middle;
        float toLeft = 0, toRight = 0;
    };
    using Places = std::unordered_map<const Furniture*, Place>;
    static Places PlacesOn(const Level& level);
    // With doors and windows; nothing on no face.
    static std::vector<Ref<Furniture>> ItemsOn(const AbstractPlain* face);
    // All but doors and windows, which go through to the other face.
    static bool Hangs(const Furniture& item);
    // What the walls that meet that row from the room leave of it, also where no corner is there yet.
    static std::vector<WallStretch> SpacesOn(const WallSideController& face);

    // The row of that face.
    HungRow(const WallSideController& face, const Places& before);
    // Who has to go elsewhere, and to which X on its face.
    struct Move {
        Ref<Furniture> item;
        const Wall* wall;  // that carries it
        float x;
    };
    std::vector<Move> Arrange();
    // What lies in a wall or in something else, and didn't before.
    std::vector<Ref<Furniture>> NoLongerFit() const;
    static bool NoLongerFits(const Ref<Furniture>& item, const Places& before);

private:
    struct Item {
        Ref<Furniture> item;
        const WallSideController* face;  // none for what stands on the floor
        Box box;                         // x along the row, z from the wall into the room
        float before, now;               // its middle
        float toLeft, toRight;
        WallStretch space{};  // between the walls beside it
        bool Hangs() const { return face && HungRow::Hangs(*item); }
        float Half() const { return box.Size().x / 2; }
    };
    bool IsAroundCorner(const WallSideController& face) const;
    void Add(const BasePlainController& surface, const Furniture& item, const Places& before);
    WallStretch SpaceFor(const Item& item) const;
    // Between their middles: no two come into each other, or further than they were. What doesn't meet stays in its
    // order, such as a hood above its hob, but sockets and tiles stay where they are.
    static float LeastApart(const Item& a, const Item& b);

    Vec2 origin_, right_, intoRoom_;
    bool hasMoved_ = false;  // out of its line
    std::vector<WallStretch> spaces_;
    std::vector<Item> items_;  // from left to right, as they were
};

}  // namespace app
