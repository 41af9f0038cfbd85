#pragma once

#include <optional>
#include <span>
#include <vector>

#include "app/editor/scene/AbstractRoomController.h"

namespace app {

// Where one may stand in a room before having walked there: away from its walls, and from whatever reaches to the eyes,
// be it a wall within the room, a wardrobe or a lamp that hangs low. Points of the plan, metres.
class FirstPlace {
public:
    // `eyes`: their height in the world.
    FirstPlace(const AbstractRoomController& room, float eyes);

    bool IsFree(Vec2 place) const;
    // An item is there, or right beside it.
    bool IsBlocked(Vec2 place) const;
    // The nearest free one; `place` itself where there is none.
    Vec2 Near(Vec2 place) const;

    // Where most is seen in that direction, not far from there and with so many metres open ahead.
    std::optional<Vec2> BestPlace(Vec2 from, float angle, float width, float open) const;

    struct View {
        float angle;  // 0 looks along z
        Vec2 place;
        Vec2 circled;  // straight ahead
    };
    // From which most of the room is seen, and of what stands in it. It circles `middle`, but in a room with corners
    // that stand in the way another place. `usual` is taken where it is about as good. `width`: the angle that the
    // picture spans. None in a room that is too narrow.
    std::optional<View> BestView(Vec2 middle, float usual, float width) const;
    // How far one sees ahead on average before a wall ends it, metres. Next to nothing within a wall.
    float OpenAhead(Vec2 place, float angle) const;

private:
    struct Edge {
        Vec2 start, end;
    };
    // A window, or an item: how far it reaches from its place, how near one may be to see it, and as how many metres of
    // free sight it counts.
    struct Sight {
        Vec2 place;
        float reach, nearest, worth;
    };

    // What isn't hidden from a place: in which direction, what it adds to a view, and how far from the picture's middle
    // it does so, as a share of the width.
    struct Mark {
        float angle, worth, widest;
    };
    // What the views from one place share, whichever way they go.
    struct Around {
        std::vector<Mark> marks;
        std::vector<Edge> items;  // near enough to matter
    };

    std::vector<Vec2> FreePlaces() const;
    Around LookAround(Vec2 place) const;
    float SeenFrom(const View& view, float width, const Around& around) const;
    // Up to the first of them in that direction.
    static float FreeWay(Vec2 place, Vec2 way, std::span<const Edge> edges);
    std::span<const Edge> Walls() const { return std::span(edges_).first(wallEdges_); }
    void AddWallsWithin(const AbstractRoomController& room, float eyes);

    std::vector<Vec2> outline_, cornersInside_;  // the latter stand out into the room
    std::vector<std::vector<Vec2>> inTheWay_;    // walls first
    std::vector<std::vector<Vec2>> roomsWithin_;
    std::vector<Edge> edges_;  // of all these, the outline's first
    size_t wallEdges_ = 0;
    std::vector<Sight> sights_;
};

}  // namespace app
