/*
 * Keeps at most one resize toolbar, known through a weak reference that doesn't hold it alive.
 * While it stands, a late step hides the editor's toolbars again in each frame.
 */
#include "app/editor/dimensions/ContextResizeModeToolbar.h"

#include "app/ui/AppHooks.h"
#include "app/ui/toolbars/Toolbar.h"
#include "app/ui/toolbars/ToolbarButtons.h"
#include "engine/base/Frame.h"
#include "engine/canvas/Canvas.h"

namespace app {

namespace {

WeakRef<Toolbar>& Shown() {
    static auto* toolbar = new WeakRef<Toolbar>();
    return *toolbar;
}

}  // namespace

bool ContextResizeModeToolbar::IsShown() { return bool(Shown()); }

void ContextResizeModeToolbar::Show(Ref<Command> changeSize) {
    Hide();
    Toolbar& toolbar = Toolbar::Create(Canvas::ToolbarLayer().Owner(), "ResizeToolbar");
    toolbar.PutAtBottom();
    toolbar.Middle().AddButton(
        Make<ToolbarButton>(std::move(changeSize), "Change Size", "", "Toolbar/toolbar-bottom-button"));
    Shown() = &toolbar;
    AppHooks::ShowEditorToolbars(false);
    // Every sheet that goes brings them back.
    Frame::On(Frame::Phase::Late).Subscribe(toolbar, [] { AppHooks::ShowEditorToolbars(false); });
}

void ContextResizeModeToolbar::Hide() {
    if (!IsShown()) return;
    Shown()->Dispose();
    // Comes after the disposal, since the late step is tied to the toolbar and would otherwise
    // hide them again.
    AppHooks::ShowEditorToolbars(true);
}

}  // namespace app
