#pragma once

#include <functional>
#include <string>

#include "app/ui/toolbars/ToolbarCanvasController.h"

namespace app {

// The bar along the upper edge of a screen, a panel or a sheet: buttons at both ends, and between them a title or more
// buttons. Rows for tabs and filters can follow below. The same, without a ground, stands at a screen's lower edge.
//
// Its panels are objects named "LeftToolbar", "MiddleToolbar", "RightToolbar", "MiddleBottomToolbar" and
// "FiltersToolbar".
class Toolbar final : public Component {
public:
    static constexpr float kHeight = 56;  // of the first row, without what covers the screen's edge

    // The last child of `parent`, across its upper edge.
    static Toolbar& Create(SceneObject& parent, const std::string& name = "Toolbar");

    ToolbarCanvasController& Left() const { return Buttons("LeftToolbar"); }
    ToolbarCanvasController& Middle() const { return Buttons("MiddleToolbar"); }
    ToolbarCanvasController& Right() const { return Buttons("RightToolbar"); }
    ToolbarCanvasController& MiddleBottom() const { return Buttons("MiddleBottomToolbar"); }
    ToolbarCanvasController& Filters() const { return Buttons("FiltersToolbar"); }
    SceneObject& Panel(const std::string& name) const;

    // Already translated. An empty one is hidden.
    void SetTitle(const std::string& title);
    Label* Title() const;
    // A small line below the title; an empty one takes it away.
    void SetSubtitle(const std::string& subtitle);

    enum class Ground {
        Plain,     // white, with a line below
        Gradient,  // fades out, for white buttons over a picture
        None
    };
    static Ref<Sprite> Gradient();  // white; opaque at the top
    void SetGround(Ground ground, Color color = {1, 1, 1, 1});

    // Along the screen's lower edge instead, without a ground, that far above what covers it.
    void PutAtBottom(float extraOffset = 12);
    // On: it keeps clear of notches and rounded corners at these sides.
    void SetOffsets(bool top, bool sides);

    // Disposes all its buttons with their commands, then itself.
    void Dispose();

    void Created() override;

private:
    ToolbarCanvasController& Buttons(const std::string& panel) const {
        return ToolbarCanvasController::Create(Panel(panel));
    }
    void UpdateOffsets();

    bool isAtBottom_ = false, usesTop_ = true, usesSides_ = true;
    float extraOffset_ = 0;
};

}  // namespace app
