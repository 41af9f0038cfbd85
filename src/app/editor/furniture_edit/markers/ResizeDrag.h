#pragma once

#include <array>
#include <optional>
#include <vector>

#include "app/editor/furniture/HungBeside.h"
#include "app/editor/furniture/ItemPlacement.h"
#include "app/editor/furniture_edit/markers/HandleFrame.h"

namespace app {

// One drag of a handle: that side or corner of the item follows the finger, and the opposite one stays. A corner keeps
// the proportions; a curtain grows on both sides. The handle stops at the room's surfaces, that of a door or window
// also at the edge of its face, and a wall cabinet's edge catches at those of the others.
//
// Most items are only shown in the new size until it is kept. Doors, windows and panels change the wall they are on,
// so the plan follows each step, in a transaction that lasts as long as the drag.
class ResizeDrag {
public:
    static constexpr float LeastSize = .05f, MagnetsLength = .05f;  // metres

    // `pixels`: where the finger came down.
    ResizeDrag(DraggableFurnitureController& item, const HandleFrame& frame, Vec2 direction, Vec2 pixels);
    ResizeDrag(const ResizeDrag&) = delete;
    ~ResizeDrag();

    // Where the finger isn't over the frame's plane, the size stays.
    void MoveTo(Vec2 pixels);
    // As one undo step. What isn't kept is taken back.
    void End(bool keep);

private:
    // Along the handle's line, from the frame's middle.
    std::optional<float> Along(Vec2 pixels) const;
    float FreeWay() const;
    void CollectWallCabinetsMagnets();
    // The nearest size along that axis of the frame at which the moving edge meets a magnet, else the same.
    float Attracted(size_t axis, float size) const;
    void Show();

    WeakRef<DraggableFurnitureController> item_;
    HandleFrame frame_;
    Vec2 direction_;
    Vec3 line_;  // from the middle through the handle
    std::optional<float> start_;
    float freeWay_;
    Vec3 startSize_, size_, startBoxCenter_;
    ItemPlacement startPlace_, place_;
    std::array<std::vector<float>, 2> magnets_;  // on the face: X, Y
    bool writesEachStep_;
    HungBeside hung_;
};

}  // namespace app
