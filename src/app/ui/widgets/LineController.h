#pragma once

#include "app/ui/RectTools.h"
#include "engine/canvas/Image.h"

namespace app {

using namespace engine;

// A line along one side of a panel, that thick. Groups leave it there. The two shares shorten it at its beginning.
class LineController final : public Object {
public:
    LineController(SceneObject& parent, Side side, float size, float anchorX = 0, float anchorY = 0,
                   std::string name = "Line");

    void UpdateData(Side side, float size, float anchorX = 0, float anchorY = 0);
    // None once it has gone with its panel.
    Rectangle* Area() const { return area_.Get(); }
    void SetColor(Color color);
    void Dispose();

private:
    WeakRef<Rectangle> area_;
};

}  // namespace app
