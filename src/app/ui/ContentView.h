#pragma once

#include "engine/canvas/Layout.h"

namespace app {

using namespace engine;

// The window of a scroll view that is as high as its one child wants, up to a limit. What is more scrolls.
class ContentView final : public LayoutGroup {
public:
    void SetMaxHeight(float height) { SetLayout(maxHeight_, height); }
    // Such that `panel`, in which it stands, becomes no higher than that.
    void FitInto(Rectangle& panel, float height);

private:
    Wanted Measure(int axis) const override;
    void Arrange(int axis) override;

    float maxHeight_ = 1e6f;
};

}  // namespace app
