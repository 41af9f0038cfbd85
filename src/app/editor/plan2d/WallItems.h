#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "app/editor/furniture/FitNotice.h"
#include "app/editor/plan2d/HungRow.h"
#include "app/editor/plan2d/RoomItems.h"
#include "app/editor/plan2d/WallCrossings.h"

namespace app {

class CarriedItems;

// Doors, windows and whatever else hangs on the walls of a level, while these change: everything stays where it is in
// the room. Make it before they do.
//
// An item's place counts from its wall's middle, so it has to be set anew whenever an end moves (Follow), and it needs
// another wall when its own is cut, covered or taken in (Leave, then HandOver).
class WallItems {
public:
    explicit WallItems(const Level& level);
    ~WallItems();

    // These walls have other ends or another thickness. A wall that moves as a whole takes its items along. An end that
    // comes too near pushes them before it, and a locked stretch beside a door or window keeps its length. All is
    // worked out from how things were at first, so an end that goes back lets go again. Where these walls are to be
    // cut, things make way as if they were.
    // Cabinets and the like go along with a room that slides as a whole, also where their wall stays.
    void Follow(const std::vector<Ref<Wall>>& changed, const WallCrossings& crossings, RoomSlides slides = {});

    // After that, and for good: what no longer hangs within its wall goes to the one that is there.
    void LeaveBeyond();

    // `heir` will stand where the wall, or a part of it, now stands. Say so before the wall changes.
    void Leave(const Ref<Wall>& wall, const Ref<Wall>& heir);
    // Each item of such a wall goes to the nearest of its heirs, or of theirs, that isn't `gone`; best to one on which
    // there is room.
    void HandOver(const std::vector<Ref<Wall>>& gone);

    // What stands on the shelves of a wall goes along with them: call this before that wall changes.
    void PickUpFromShelves(const Wall& wall);
    // What hangs on those walls, or stands at them, and how far it has gone with them.
    std::vector<std::pair<Ref<Furniture>, Vec3>> Moved() const;

    // Whether all walls are long enough for their doors and windows, but for those that will leave them.
    bool HaveRoom(const std::vector<Ref<Wall>>& leaving) const;
    // Once all walls have their corners: doors and windows that reach beyond what these walls, and those that meet
    // them, now show between these move inwards, or become narrower. False when one of the walls is too short for its
    // own; only an heir, that got more than it can hold, gives them up.
    bool KeepWithin(std::vector<Ref<Wall>> walls, const Wall* heir);
    // Once the rooms have followed, with all that stands in them: what else hangs there makes way. Names the doors and
    // windows that have lost some of their width, and whatever came to hang in something else.
    void Settle();

    // All of that after several changes in a row, of which some were only tried: walls that came and went have pushed
    // nothing. What hangs on another wall now stays where they have left it. After a false, take this back.
    bool FollowAnew(RoomSlides slides);

private:
    struct Hung {
        Ref<Furniture> item;
        float x;
        Vec3 scale;
    };
    struct Face {
        WallStretch extent{};
        std::vector<Hung> items;
        bool isPiece = false;  // of a longer wall of its room
    };
    struct Before {
        Ref<Wall> wall;
        Vec2 start, end;
        std::array<Face, 2> faces;                  // front, back
        std::array<std::vector<Ref<Wall>>, 2> met;  // at its start and end
        bool isConcerned = false;
        Ref<Wall> heir;  // too short for its items, it leaves them to this one

        Vec2 Center() const { return (start + end) / 2.f; }
        Vec2 Vector() const { return Normalized(end - start); }
    };
    void Note(const Wall& wall);  // it is concerned
    static bool HasItsItems(const Before& before);
    void Follow(const Before& before, const WallCrossings& crossings) const;
    // Only to where the wall will be cut by one that met it at that end, if its doors and windows fit in there.
    static WallStretch ExtentOf(const WallSideController& face, const Before& before, const WallCrossings& crossings);
    static Ref<Wall> HeirOf(const Before& before, const std::vector<Ref<Wall>>& changed);
    static bool IsCrowded(const Before& before);
    void Stay(const Before& before) const;
    Vec2 SlideOf(const WallSideController& face) const;
    // Its doors and windows, between the walls that now meet it and its heir.
    static void KeepBetweenWalls(const Before& before);
    void Arrange(const Wall& wall);

    struct Leaving {
        Ref<Wall> wall;
        Vec2 center, vector;
        std::vector<Ref<Wall>> heirs;
    };
    struct Parcel;
    void CollectHeirs(const Ref<Wall>& wall, std::vector<Ref<Wall>>& heirs) const;
    static void Deliver(const Parcel& parcel);

    const Level& level_;
    std::unordered_map<const Wall*, Before> before_;  // only walls that carry something
    std::vector<Before*> concerned_;
    std::vector<Leaving> leaving_;
    std::vector<FitNotice::Conflict> openings_;  // that they have become narrower
    std::shared_ptr<const HungRow::Places> places_;
    std::vector<Ref<Wall>> near_;  // the change
    RoomSlides slides_;

    struct Shelf {
        Ref<Furniture> item;
        Vec3 place;
        std::unique_ptr<CarriedItems> carried;
    };
    void PutBackOnShelves();
    std::vector<Shelf> shelves_;
};

}  // namespace app
