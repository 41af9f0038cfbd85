#include "app/editor/walls/FreeEnds.h"

#include <algorithm>

#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"

namespace app {

std::vector<Ref<WallSide>> WithFreeEnds(std::vector<Ref<WallSide>> faces) {
    for (size_t i = 0, count = faces.size(); i < count; i++) {
        const auto* face = AbstractController::For<WallSideController>(faces[i].Get());
        if (!face || face->IsDisposed() || !face->IsFront()) continue;
        const Wall& wall = face->ParentWall()->GetWall();
        if (std::ranges::find(faces, wall.Back()) == faces.end()) continue;
        for (const auto& end : {wall.Left(), wall.Right()})
            if (end && std::ranges::find(faces, end) == faces.end()) faces.push_back(end);
    }
    return faces;
}

}  // namespace app
