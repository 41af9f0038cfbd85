/*
 * Adds to a list of wall faces the left and right ends of walls whose front and back are both in
 * it.
 */
#include "app/editor/walls/FreeEnds.h"

#include <unordered_set>

#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"

namespace app {

std::vector<Ref<WallSide>> WithFreeEnds(std::vector<Ref<WallSide>> faces) {
    std::unordered_set<const WallSide*> known;
    for (const auto& face : faces) known.insert(face.Get());
    // The count is taken beforehand, so ends added on the way aren't gone through themselves.
    for (size_t i = 0, count = faces.size(); i < count; i++) {
        const auto* face = AbstractController::For<WallSideController>(faces[i].Get());
        if (!face || face->IsDisposed() || !face->IsFront()) continue;
        const Wall& wall = face->ParentWall()->GetWall();
        if (!known.contains(wall.Back().Get())) continue;
        // An end already in the list isn't added twice, as `insert` reports it as known.
        for (const auto& end : {wall.Left(), wall.Right()})
            if (end && known.insert(end.Get()).second) faces.push_back(end);
    }
    return faces;
}

}  // namespace app
