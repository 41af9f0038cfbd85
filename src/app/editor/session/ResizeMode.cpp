/*
 * Moves the camera and refreshes markers when the editor's resize mode is switched. Connect
 * subscribes Follow to the change; on entry Follow remembers the active item, pans to it if it is
 * small and starts Entering, which waits out the camera's animation before raising ToolbarWanted.
 * On exit the remembered item gets fresh markers and the event is raised with false.
 */
#include "app/editor/session/ResizeMode.h"

#include "app/editor/session/BaseEditorView.h"
#include "app/state/SelectionManager.h"
#include "document/core/Device.h"
#include "document/core/RunAsync.h"
#include "engine/base/Routine.h"

namespace app {

namespace {

constexpr float kSmallest = .8f;  // inches on the screen

Routine Entering(WeakRef<AbstractController> item) {
    while (BaseEditorView::Current() && BaseEditorView::Current()->isAnimationInProgress) co_await EndOfFrame();
    // The wait can last many frames, so the mode, the view and the item are checked anew.
    if (!EditorHelper::ResizeMode() || !BaseEditorView::Current() || !item || item->IsDisposed()) co_return;
    item->UpdateMarkers();
    ResizeMode::ToolbarWanted.Raise(true);
}

void Follow() {
    static auto* resized = new WeakRef<AbstractController>();
    if (!EditorHelper::ResizeMode()) {
        if (const auto item = std::exchange(*resized, nullptr); item && !item->IsDisposed()) item->UpdateMarkers();
        return ResizeMode::ToolbarWanted.Raise(false);
    }
    const auto item = EditorHelper::Selection()->ActiveController().As<AbstractController>();
    BaseEditorView* view = BaseEditorView::Current();
    if (!item || !view) return;
    *resized = item;
    const Rect bounds = item->GetScreenBounds(true, false);
    if (std::max(bounds.width, bounds.height) / Device::ScreenDpi() < kSmallest)
        view->PanToController(*item, item->Owner().Position(), false);
    StartRoutine(RoutineHost(), Entering(item));  // the view may have handed over to the walk view
}

}  // namespace

void ResizeMode::Connect() {
    static auto* following = new Subscription();
    *following = EditorHelper::ResizeModeChanged.Subscribe(Follow);
}

}  // namespace app
