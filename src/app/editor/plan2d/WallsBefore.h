#pragma once

#include "app/editor/plan2d/WallSiblings.h"
#include "app/editor/scene/LevelController.h"

namespace app {

// How the walls of a level stood before a size was typed. What that did to them can be taken back when the size turns
// out to be mistyped: so it is noted here, and nothing else of it is left.
class WallsBefore {
public:
    explicit WallsBefore(const LevelController& level);

    // Walls that now part others which were in one line.
    void NoteSteps() const;
    // Where something has moved away from a wall, that is one wall again.
    void JoinPieces() const;
    // The picture that is traced stays below most of the walls: it doesn't leave them for one room that is to have
    // another size than in the picture.
    void MovePicture() const;

private:
    // Two that go on in each other's line.
    using InLine = std::pair<Ref<Wall>, Ref<Wall>>;

    Level& level_;
    std::vector<InLine> lines_;
    std::vector<WallTip> corners_;  // that one doesn't see, but were there
    std::vector<std::pair<Ref<Wall>, Vec2>> centers_;
};

}  // namespace app
