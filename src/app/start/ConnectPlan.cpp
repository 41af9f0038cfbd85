#include "app/editor/plan2d/RealEstate2DView.h"
#include "app/editor/plan2d/WallCorners.h"
#include "app/editor/plan2d/WallDrag.h"
#include "app/editor/plan2d/WallSizes.h"
#include "app/editor/scene/LevelController.h"
#include "app/shell/AppScreen.h"
#include "app/start/Connect.h"

namespace app {

// Walls and rooms are changed by the plan's tools, whoever asks for it.
void ConnectPlan() {
    AppScreen::RegisterView<RealEstate2DView>();
    WallController::TrySetLength.Set(WallSizes::TrySetLength);
    WallController::TrySetDepth.Set(WallSizes::TrySetDepth);
    AbstractRoomController::TryMoveWall.Set(WallSizes::TryMoveWall);
    AbstractRoomController::RemoveWall.Set([](Ref<Wall> wall) { WallCorners::Remove(wall); });
    AbstractRoomController::WallDrawing.Set([](LevelController& level) -> Drag* { return &WallDrag::Of(level); });
}

}  // namespace app
