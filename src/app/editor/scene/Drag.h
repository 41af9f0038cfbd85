#pragma once

#include "engine/input/Input.h"

namespace app {

using namespace engine;

// How something in the scene is moved by a finger: what AbstractController::GetDrag() gives. InputController calls it,
// from the finger's first real movement until it is lifted. The history's transaction is the drag's own matter.
class Drag {
public:
    virtual ~Drag() = default;
    // `point`: of the object, in the world, under the finger.
    virtual void Start(Vec2 pixels, Vec3 point) = 0;
    virtual void Move(const TouchInfo& touch) = 0;
    virtual void End(const TouchInfo& touch) = 0;
    // Before Start(): the item is new, and isn't under the finger yet.
    virtual void TakeFromCatalog() {}
    // It was added in a transaction that is still open: the drag's end closes that.
    virtual void CommitTransactionOnEndDrag() {}
};

}  // namespace app
