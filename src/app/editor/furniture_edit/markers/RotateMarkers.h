#pragma once

#include <optional>

#include "app/editor/furniture_edit/ItemTurn.h"
#include "app/editor/furniture_edit/markers/ItemMarkers.h"
#include "document/model/Wall.h"

namespace app {

// In the plan, a knob before the item. Dragging it turns the item towards the finger, with a catch at the walls'
// directions and at every eighth of a turn. Letting go is one undo step; with a second finger down it is none.
class RotateMarkers final : public ItemMarkers {
public:
    explicit RotateMarkers(DraggableFurnitureController& item) : ItemMarkers(item, Rotate) {}
    bool IsDragging() const override { return turn_.has_value(); }

private:
    void Create() override;
    void UpdateInternal(BasePlainController& plain) override;
    void Dispose() override;
    void OnDrag(PointerAction action, Vec2 pixels);
    // Under a ceiling the knob is at the item's back.
    float Sense() const { return item.DomainPlacement().IsOnCeiling() ? -1 : 1; }
    float Rotation() const {
        return item.Domain().As<Wall>() && !turn_ ? item.Item().Rotation() : item.LocalRotationValue();
    }

    WeakRef<SceneObject> marker_;
    std::optional<ItemTurn> turn_;
};

}  // namespace app
