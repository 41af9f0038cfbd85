#pragma once

#include <functional>
#include <memory>
#include <unordered_map>

#include "app/editor/walls/WallJoint.h"
#include "document/model/Level.h"

namespace app {

// Knows which walls of a level touch each other, at the same cost in every home, and tells who has to be joined anew
// when one of them changes.
class WallMap {
public:
    // The one of that level, made with all its walls on the first call. It lasts as long as somebody holds it.
    static std::shared_ptr<WallMap> Of(Level& level, std::function<void(Wall&)> joinAnew);

    explicit WallMap(std::function<void(Wall&)> joinAnew) : joinAnew_(std::move(joinAnew)) {}
    // Nothing for a wall that it knows.
    void Add(Wall& wall);
    void Remove(Wall& wall);

    // Hidden walls touch nothing that one sees. What one measures ends at those that bound a room, as the
    // floor does.
    enum class Hidden { Ignored, Counted };

    // All ends that meet where the wall starts or ends, its own first.
    std::vector<WallEnd> JointOf(const Wall& wall, bool atStart, Hidden hidden = Hidden::Ignored) const;
    // Where a wall in its line is too short to hold the next corner, this one's face ends at that corner.
    WallFootprint FootprintOf(const Wall& wall, Hidden hidden = Hidden::Ignored) const;
    // Those that meet this one at one of its ends or along it.
    std::vector<Wall*> Touching(const Wall& wall) const;
    // Another wall ends at the point or passes it.
    bool IsMetAt(Vec2 point, const Wall& except) const;
    // That have an end at the point.
    std::vector<Wall*> EndingAt(Vec2 point, const Wall* except = nullptr) const;
    // Also those beyond a wall that is so short that a corner may leave nothing of its face.
    std::vector<Wall*> EndingNear(Vec2 point, const Wall& except) const;

private:
    using Cell = int64_t;
    struct Entry {
        std::vector<Cell> cells;
        Subscription changing, changed;
    };

    WallFootprint CutAtJoints(const Wall& wall, Hidden hidden) const {
        return {wall.Length(), JointOf(wall, true, hidden), JointOf(wall, false, hidden)};
    }
    void PassStub(const Wall& wall, bool atStart, const Wall& stub, Hidden hidden, WallFootprint& footprint) const;
    void Place(Wall& wall, Entry& entry);
    void Lift(Wall& wall, Entry& entry);
    void JoinNeighboursAnew(const Wall& wall) const;
    const std::vector<Wall*>& At(Vec2 point) const;

    std::function<void(Wall&)> joinAnew_;
    std::unordered_map<const Wall*, Entry> entries_;
    std::unordered_map<Cell, std::vector<Wall*>> cells_;
};

}  // namespace app
