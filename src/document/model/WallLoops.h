#pragma once

#include <vector>

#include "document/model/Level.h"

namespace document {

// Finds the loops that a set of walls forms: cuts the walls into pieces that meet only at their ends, orders the pieces
// around each joint, and follows each side of each piece around to itself.
class WallLoops {
public:
    // Without `cutsWalls` they meet only where they end.
    explicit WallLoops(const std::vector<Ref<Wall>>& walls, bool cutsWalls = true);

    std::vector<RoomShape> Find();

private:
    static constexpr double kTolerance = 1e-4;  // ends that are nearer meet

    struct Piece {
        int wall;
        Vec2 ends[2];
        int joints[2];
    };
    // One side of a piece, walked along it: forwards 2 * piece, backwards 2 * piece + 1.
    using Way = int;
    static int PieceOf(Way way) { return way / 2; }

    struct Line {
        glm::dvec2 start, along;
        double length;
    };

    void FindCrossings();
    void Cross(int a, int b);
    int JointAt(Vec2 point);
    void AddPieces(int wall);
    void LinkWays();
    RoomShape Follow(Way first);
    void PlaceIslands(std::vector<RoomShape>& loops, std::vector<RoomShape> outer) const;

    const std::vector<Ref<Wall>>& walls_;
    std::vector<Line> lines_;              // one a wall
    std::vector<std::vector<Vec2>> cuts_;  // where a wall is met between its ends
    std::vector<Piece> pieces_;
    std::vector<Vec2> joints_;
    std::vector<int> nearest_, nextNear_;  // a hash table of the joints by place
    std::vector<Way> next_;
    std::vector<Way> order_;  // in which the ways were linked, forward ones first
    std::vector<bool> isWalked_;
};

}  // namespace document
