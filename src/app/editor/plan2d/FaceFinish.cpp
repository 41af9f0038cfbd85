/*
 * Gives the faces of new walls the look of the room they stand in, and tells whether two walls
 * look the same. GiveToNew ranks the existing faces around each new one as Neighbours, FindLike
 * picks one of them in the same room, and a FaceFinish carries its material, plinth and molding
 * over. RoomOutlines has to know the rooms as they are with the new walls, since points beside the
 * walls are looked up in it.
 */
#include "app/editor/plan2d/FaceFinish.h"

#include <algorithm>
#include <tuple>

#include "app/editor/plan2d/RoomOutlines.h"
#include "app/editor/plan2d/WallSiblings.h"
#include "document/catalog/MaterialCatalog.h"
#include "document/core/VectorUtils.h"

namespace app {

namespace {

constexpr float kAside = .02f;  // metres from the middle line of a wall: in the room beside it

// Two missing materials are alike, a missing and a present one are not.
bool AreAlike(const Ref<MaterialData>& a, const Ref<MaterialData>& b) { return a && b ? a->Equals(*b) : !a == !b; }

// A hidden plinth counts as none, whatever its material.
bool AreAlike(const Ref<Plinth>& a, const Ref<Plinth>& b) {
    const bool isShown = a && !a->IsHidden();
    return isShown == (b && !b->IsHidden()) && (!isShown || AreAlike(a->Material(), b->Material()));
}

// Looks at the ends of both walls, so a T is found whichever wall has its end on the other.
bool Touch(const Wall& a, const Wall& b) {
    const auto isOn = [](Vec2 point, const Wall& wall) { return IsOn(point, wall.Start(), wall.End()); };
    return isOn(a.Start(), b) || isOn(a.End(), b) || isOn(b.Start(), a) || isOn(b.End(), a);
}

// A face that one sees from that point beside the new wall, and where it is nearest to it.
struct Neighbour {
    Neighbour(const Wall& wall, const Wall& added, Vec2 beside) : wall(&wall) {
        const Vec2 along = wall.Vector(), way = beside - wall.Start();
        // Keeps the place clear of the corners, where it could fall into another room. A wall of 3
        // m allows 0.02 to 2.98; one of 0.01 m has a margin of 0.005, so that the lower bound does
        // not exceed the upper one.
        const float margin = std::min(kAside, wall.Length() / 2), side = glm::dot(way, wall.Normal()) > 0 ? 1.f : -1.f;
        face = side > 0 ? wall.Front() : wall.Back();
        place = wall.Start() + along * std::clamp(glm::dot(way, along), margin, wall.Length() - margin) +
                wall.Normal() * side * kAside;
        const bool isMet = Touch(wall, added);
        isGoneOnFrom = isMet && AreParallel(wall, added);
        // False sorts before true, hence the negations: first walls in line that touch the new
        // one, then others that touch it, then the rest, each group by distance.
        order = {!isMet, !isGoneOnFrom, glm::distance(place, beside)};
    }

    const Wall* wall;
    Ref<WallSide> face;
    Vec2 place;
    bool isGoneOnFrom = false;
    std::tuple<bool, bool, float> order;
};

// One wall of a room may have a wallpaper of its own: what walls of two directions share is what the room looks like.
const WallSide* FindLike(const std::vector<Neighbour>& nearestFirst, const Ref<Room>& room, const RoomOutlines& rooms) {
    std::vector<const Neighbour*> seen;
    for (const Neighbour& each : nearestFirst) {
        if (!each.face || rooms.RoomBefore(each.place) != room) continue;
        // Walls in line sort first, so one of them in this room decides before any comparing.
        if (each.isGoneOnFrom) return each.face.Get();
        const FaceFinish finish(*each.face);
        for (const Neighbour* other : seen)
            if (!AreParallel(*each.wall, *other->wall) && finish.LooksLike(FaceFinish(*other->face)))
                return each.face.Get();
        seen.push_back(&each);
    }
    // When no two directions agree, the nearest face in the room is taken.
    return seen.empty() ? nullptr : seen.front()->face.Get();
}

}  // namespace

FaceFinish::FaceFinish(const WallSide& face)
    : material_(face.Material()), plinth_(face.Plinth()), molding_(face.CeilingMolding()) {}

// Each face gets copies of its own, so a later change to one leaves the others alone.
void FaceFinish::Give(WallSide& face) const {
    face.SetMaterial(Clone(material_)), face.SetPlinth(Clone(plinth_)), face.SetCeilingMolding(Clone(molding_));
}

bool FaceFinish::LooksLike(const FaceFinish& other) const {
    return AreAlike(material_, other.material_) && AreAlike(plinth_, other.plinth_) &&
           AreAlike(molding_, other.molding_);
}

bool FaceFinish::GoOn(const Wall& a, const Wall& b) {
    if (a.IsHidden() != b.IsHidden() || !a.Front() || !a.Back() || !b.Front() || !b.Back()) return false;
    // Walls drawn in opposite directions have their fronts on opposite sides, so the front of one
    // is then compared with the back of the other.
    const bool isSameWay = glm::dot(a.Vector(), b.Vector()) > 0;
    const auto isSame = [](const Ref<WallSide>& one, const Ref<WallSide>& other) {
        return FaceFinish(*one).LooksLike(FaceFinish(*other));
    };
    return isSame(a.Front(), isSameWay ? b.Front() : b.Back()) && isSame(a.Back(), isSameWay ? b.Back() : b.Front());
}

void FaceFinish::GiveToNew(const std::set<const WallSide*>& faces, const Level& level, const RoomOutlines& rooms) {
    for (const Wall* added : level.Walls())
        for (const bool isFront : {false, true}) {
            if (!faces.contains((isFront ? added->Front() : added->Back()).Raw())) continue;
            const Vec2 beside = added->Center() + added->Normal() * (isFront ? kAside : -kAside);
            std::vector<Neighbour> others;
            // Other new faces are left out as models, so the result does not depend on the order
            // in which they are filled.
            for (const Wall* wall : level.Walls())
                if (const Neighbour other(*wall, *added, beside);
                    !wall->IsHidden() && !faces.contains(other.face.Raw()))
                    others.push_back(other);
            std::ranges::sort(others, {}, &Neighbour::order);
            const WallSide* like = FindLike(others, rooms.RoomBefore(beside), rooms);
            // Without a model, or with a sky as its material, the face keeps what it has.
            if (!like || MaterialCatalog::IsSky(like->Material())) continue;
            // Both sides of a wall give their finish to its ends, the back first, so the front's
            // stays there if both have one.
            const FaceFinish finish(*like);
            // Its ends, too, which one sees where it ends freely.
            for (const auto& face : {isFront ? added->Front() : added->Back(), added->Left(), added->Right()})
                if (face) finish.Give(*face);
        }
}

}  // namespace app
