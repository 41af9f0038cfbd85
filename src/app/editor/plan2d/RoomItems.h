#pragma once

#include <map>
#include <vector>

#include "app/editor/furniture/FitNotice.h"
#include "document/furnishing/FitInside.h"
#include "document/model/Level.h"

namespace app {

using namespace document;

// How far rooms have moved as a whole.
using RoomSlides = std::map<const Room*, Vec2>;

// What stands in the rooms of a level, or hangs from their ceilings, while its walls change. Afterwards each item
// belongs to the room in which it is, and none has come to stand in a wall: a wall pushes what was inside before it,
// and that pushes what it meets. What stands with its back to a wall follows it outwards. A room that has moved as a
// whole takes them along. What stands on furniture keeps to that. What fits nowhere reaches into the walls as little as
// can be. What then is in a wall or in each other's way is told by its name.
class RoomItems {
public:
    struct Place {
        Ref<Room> room;
        std::vector<Vec2> floor;  // between its walls
        bool isNew = false;
        // Found by itself: what walls cover of that, and how far it has moved as a whole.
        std::vector<FitInside::Polygon> within = {};
        Vec2 shift{0};
    };

    // Of its outline, along each axis in which both ends have moved alike.
    static Vec2 SlideOf(const std::vector<Vec2>& before, const std::vector<Vec2>& now);

    bool IsEmpty() const { return pickedUp_.empty(); }
    // The things of that room, while it still is as it was. Only what stands within its floor is kept inside.
    void PickUp(const Place& room);
    RoomSlides SlidesTo(const std::vector<Place>& rooms) const;
    // `rooms`: what there is now. What is in none of them belongs to the level. Picks up what stands where a wall now
    // does that encloses nothing. `onWalls`: what has moved with its wall, and how far; it pushes, too.
    void PutDown(std::vector<Place> rooms, Level& level,
                 const std::vector<std::pair<Ref<Furniture>, Vec3>>& onWalls = {});
    // The same after several changes in a row, of which some were only tried: walls that came and went have pushed
    // nothing. What hangs from ceilings, or stands on a shelf, stays where they have left it.
    void PutDownAnew(std::vector<Place> rooms, Level& level,
                     const std::vector<std::pair<Ref<Furniture>, Vec3>>& onWalls);

private:
    struct Item {
        Ref<Furniture> item;
        Ref<Room> room;
        bool isAbove;             // it hangs from the ceiling
        Vec2 before{0}, now{0};   // in the plan
        std::vector<Vec2> shape;  // corners around that; none: not known
        float bottom = 0, top = 0;
        float behind = INFINITY;                    // to the wall, for what stands with its back to one
        bool wasInside = false, wasInWall = false;  // the latter: of those within the room
        const Furniture* below = nullptr;           // on which it stands, maybe with an edge only
        const Item* table = nullptr;                // what carries it, if that is one of these
        const Place* home = nullptr;                // none: the level
    };
    void PickUp(const Place& room, const AbstractPlain& plain, bool isAbove);
    static FitInside FloorFor(const Item& item, const Place& place);
    static std::optional<Vec2> LeastOutside(const Item& item, const Place& place);
    static AbstractPlain& SurfaceOf(Room& room, bool isAbove);
    static const Place* PlaceOf(Vec2 point, const std::vector<Place>& rooms);
    static const Place* HomeOf(const Item& item, const std::vector<Place>& rooms);
    static std::optional<Item> OnWall(const Ref<Furniture>& item, Vec3 way);
    void PushOthers(Item& first);
    static float PushOf(const Item& pushing, const Item& next);
    // One could run into the other.
    static bool AreLevel(const Item& a, const Item& b);
    // How far they are in each other; nothing or less if they aren't.
    static float DepthIn(const Item& a, const Item& b, Vec2 Item::*when);
    // Though they are that far in each other.
    static bool AreBeside(const Item& a, const Item& b, float depth);
    const Item* TableOf(const Item& item) const;
    void FollowWall(Item& item);
    void KeepOnTable(Item& item);

    // `other`: none for a wall, else it is further in that than `depth`.
    static bool IsIn(const Ref<Furniture>& item, const Ref<Furniture>& other, float depth);
    void NoteIn(const Ref<Furniture>& item, const Ref<Furniture>& other, float depth = 0);
    // If it has come into that one.
    void NoteMet(const Item& item, const Item& other);

    std::vector<Item> items_;
    std::vector<FitNotice::Conflict> conflicts_;
    std::vector<Place> pickedUp_;
};

}  // namespace app
