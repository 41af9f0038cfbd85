#pragma once

#include "app/ui/toolbars/ToolbarCanvasController.h"
#include "engine/canvas/ScrollView.h"

namespace app {

// A row of buttons that is longer than its sheet. It scrolls by drags, and by an arrow at each end that has more.
class FilterStrip final : public Component {
public:
    static constexpr float kHeight = 85;

    // The last child of `parent`.
    static FilterStrip& Create(SceneObject& parent);
    ToolbarCanvasController& Buttons() const;
    void Reveal(const ToolbarButton& button);
    void RevealSelected();

    void Created() override;
    void LateStep() override;

private:
    // 0 where the row begins, 1 at its end.
    float Share() const;
    void ScrollBy(float step);

    WeakRef<ScrollView> scroll_;
    WeakRef<SceneObject> back_, forth_;
};

}  // namespace app
