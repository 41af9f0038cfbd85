#pragma once

#include "app/ui/toolbars/ToolbarCanvasController.h"

namespace app {

// A few buttons that float at the left or right edge of the editor, below its top bar. They are ExtraToolbarButtons.
// For people who read from the right the edges change places.
class ExtraToolbar final : public Component {
public:
    enum class Edge { Left, Right };
    static constexpr float kTop = 68, kSide = 12;  // interface units from what covers the screen's edges

    // On the toolbar layer.
    static ExtraToolbar& CreateExtraToolbar(Edge edge);

    ToolbarCanvasController& Toolbar() const { return ToolbarCanvasController::Create(Owner()); }
    void UpdatePosition();
    // With its buttons and their commands.
    void Dispose();

private:
    bool isLeftAligned_ = true;
};

}  // namespace app
