#pragma once

#include "app/editor/furniture_edit/markers/ItemMarkers.h"

namespace app {

// One handle beside the item's lower right corner on the screen, to drag the item without covering it. It is known by
// its name: a touch on it counts as one on the item.
class MoveMarkers final : public ItemMarkers {
public:
    static constexpr const char* MarkerName = "MoveMarker";
    explicit MoveMarkers(DraggableFurnitureController& item) : ItemMarkers(item, Move) {}

private:
    void Create() override { marker_ = &Add(MarkerName); }
    void UpdateInternal(BasePlainController& plain) override;

    WeakRef<SceneObject> marker_;
};

}  // namespace app
