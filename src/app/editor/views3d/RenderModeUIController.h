#pragma once

#include "app/ui/toolbars/ToolbarButton.h"

namespace app {

// "Photo" and "Panorama" above the shutter. The chosen one slides to the middle; a tap or a stroke chooses the other.
class RenderModeUIController final : public Component {
public:
    // With the photo chosen. There is one at most.
    static void Create();
    static void Dispose();

    void Created() override;
    void LateStep() override;

private:
    void Choose(bool isPanorama);

    WeakRef<Rectangle> content_;
    WeakRef<Rectangle> buttons_[2];
    Ref<Command> commands_[2];
    std::optional<float> share_;  // of the way from the photo to the panorama
};

}  // namespace app
