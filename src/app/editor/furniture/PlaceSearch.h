#pragma once

#include <array>
#include <functional>
#include <optional>
#include <vector>

#include "app/editor/furniture/ItemPlacement.h"
#include "app/editor/scene/AbstractRoomController.h"
#include "document/furnishing/FreePlace.h"

namespace app {

// Finds the place of an item that no finger puts down: of a new one, a copy, one in another's place. All of it is in a
// room, between the ends of its wall, and in nothing else; where there is a choice, it is in sight.
class PlaceSearch {
public:
    // `except` isn't in its way.
    PlaceSearch(const Furniture& item, const AbstractRoomController& room, const Furniture* except = nullptr);

    // The nearest free place, turned as it is wanted. On a wall that is full, or has room only out of sight or where a
    // door opens, it goes to another one, unless the plan shows only that. So does a window between two rooms, unless
    // that wall is meant. None when there is none.
    std::optional<ItemPlacement> Near(const ItemPlacement& wanted, bool isWallMeant = true) const;
    // The same for a door or window in that very face, if need be where another door opens.
    std::optional<ItemPlacement> InWall(const ItemPlacement& wanted) const;
    // The free place nearest to a point where it has its back to a wall and is seen as well as it is now; in 3D, if
    // need be, out of sight. Nothing stands right before what has a front, if there is such a place.
    std::optional<ItemPlacement> AgainstWall(const ItemPlacement& now, Point point) const;
    // For a nightstand: the same at the head of the nearest bed. None for anything else, or without a bed within
    // `reach` metres.
    std::optional<ItemPlacement> BesideBed(const ItemPlacement& now, float reach = INFINITY) const;
    // For the copy of what belongs to a wall, and stands at one: beside it in its row or at another wall, rather than
    // before the original. None for anything else, such as a lamp.
    std::optional<ItemPlacement> BesideAtWall(const ItemPlacement& original) const;
    // For the copy of a fence, a kitchen cabinet or a desk: where it goes on in its line and is seen. Where that is
    // full, a desk begins another row, and one can sit at it.
    std::optional<ItemPlacement> InLine(const ItemPlacement& original) const;
    // For what stands on a table or lies on a sofa, which is `except`: the nearest free place where `isCarried` says
    // so. If it `closesUp`, it would rather touch a neighbour than find none.
    std::optional<ItemPlacement> OnCarrier(const ItemPlacement& wanted,
                                           const std::function<bool(const ItemPlacement&)>& isCarried,
                                           bool staysInRow = false, bool closesUp = false) const;
    // It fits there, and no door opens there. It may touch others.
    bool IsFree(const ItemPlacement& place) const;
    // All of a small thing is seen, of a large one at least the middle.
    bool IsInSight(const ItemPlacement& place) const;
    // Whether an item may come to that thing out of sight: in 3D the camera turns to it, but through no wall.
    static bool CanTurnTo(const AbstractController& other, Vec3 inSight);
    // For what takes another's place on a wall: at most half a metre along it, so that it isn't in its neighbours.
    std::optional<ItemPlacement> Beside(const ItemPlacement& wanted) const;
    // The nearest place that is in a room or between the ends of its wall, whatever stands there.
    ItemPlacement Inside(const ItemPlacement& wanted) const;
    // For when there is none: rather in a lamp than in furniture, and a little beside what is there already, so that
    // one sees both.
    ItemPlacement Overlapping(const ItemPlacement& wanted) const;

private:
    // What is on the screen may still be below a bar along its edge; what is seen isn't.
    enum Sight { Unseen, MiddleOnScreen, MiddleSeen, AllOnScreen, AllSeen };
    static constexpr Sight kBestFirst[] = {AllSeen, AllOnScreen, MiddleSeen, MiddleOnScreen, Unseen};
    using BySight = std::array<std::optional<ItemPlacement>, AllSeen + 1>;
    std::vector<int> ObstaclesFor(const ItemPlacement& place) const;
    // For each sight the nearest place with at least that.
    BySight FindBySight(const ItemPlacement& wanted, const FreePlace::Areas& obstacles,
                        const std::function<bool(const ItemPlacement&)>& fits) const;
    std::optional<ItemPlacement> OnSurface(const ItemPlacement& wanted) const;
    // `isUsable`: somebody can stand or sit before it.
    std::optional<ItemPlacement> AgainstWall(const ItemPlacement& now, Point point, Sight least,
                                             bool isUsable = false) const;
    std::optional<ItemPlacement> Find(const ItemPlacement& wanted, const FreePlace::Areas& obstacles,
                                      const std::function<bool(const ItemPlacement&)>& fits, bool staysInRow = false,
                                      bool closesUp = false) const;
    Sight SightOf(const ItemPlacement& place) const;

    const Furniture& item_;
    const AbstractRoomController& room_;
    const Furniture* except_;
    float before_ = 0;  // metres that are kept free before a door or window
};

}  // namespace app
