#pragma once

#include "app/editor/plan2d/RoomItems.h"
#include "app/editor/plan2d/WallItems.h"
#include "app/editor/plan2d/WallSiblings.h"
#include "app/editor/scene/LevelController.h"

namespace app {

// How the walls of a level stood before a size was typed. What that did to them can be taken back when the size turns
// out to be mistyped: so it is noted here, and nothing else of it is left.
class WallsBefore {
public:
    explicit WallsBefore(LevelController& level);

    // Walls that now part others which were in one line.
    void NoteSteps() const;
    // Where something has moved away from a wall, that is one wall again.
    void JoinPieces() const;
    // On their way to their places, walls may have pushed what they don't reach now. `hasStayed`: they have come there
    // without any of it.
    void MoveFurniture(bool hasStayed = false);
    // The picture that is traced stays below most of the walls: it doesn't leave them for one room that is to have
    // another size than in the picture. False when it can't follow them so far.
    bool MovePicture() const;

private:
    // Two that go on in each other's line.
    using InLine = std::pair<Ref<Wall>, Ref<Wall>>;

    std::vector<RoomItems::Place> Rooms() const;  // as they are now

    LevelController& shown_;
    Level& level_;
    WallItems onWalls_;
    RoomItems items_;
    std::vector<std::pair<Ref<Furniture>, Vec3>> hung_;  // and where that was
    std::vector<InLine> lines_;
    std::vector<WallTip> corners_;  // within walls, that were there
    std::vector<std::pair<Ref<Wall>, Vec2>> centers_;
};

}  // namespace app
