/*
 * Keeps the render mode state following the editor's mode, through a subscription that nothing
 * deletes.
 */
#include "app/editor/views3d/RenderCommands.h"
#include "app/start/Connect.h"
#include "app/state/EditorHelper.h"

namespace app {

void ConnectRender() {
    static auto* mode = new Subscription();
    *mode = EditorHelper::RenderModeChanged.Subscribe(RenderModeState::FollowMode);
}

}  // namespace app
