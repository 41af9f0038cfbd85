#pragma once

#include <optional>

#include "engine/canvas/Rectangle.h"

namespace app {

using namespace engine;

// Makes a panel on the popup layer a balloon: it stands beside its target, whole on the screen, and points at it. It
// stays there when it grows or the screen turns. Without a target, or where no side has room, it stands over the
// middle of the bottom toolbar.
class WhiteBalloon final : public Component {
public:
    // Pixels, y from the top.
    explicit WhiteBalloon(std::optional<Rect> target) : target_(target) {}

    void Created() override;
    void LateStep() override { Place(); }
    void Place();

private:
    std::optional<Rect> target_;
    WeakRef<Rectangle> arrow_;
};

}  // namespace app
