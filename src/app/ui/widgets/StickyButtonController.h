#pragma once

#include "engine/canvas/ScrollView.h"

namespace app {

using namespace engine;

// Around a button on a scrolled page: while its place can't be seen, the button floats at the view's lower edge.
class StickyButtonController final : public CanvasPart {
public:
    // Seen only while the button floats, so that the page fades out behind it.
    PartBelow<Rectangle> gradient;

    StickyButtonController() : CanvasPart(0) {}
    void Started() override;
    void LateStep() override { Update(); }

private:
    void Update();

    static constexpr float kMargin = 20;
    float lift_ = 0;
};

}  // namespace app
