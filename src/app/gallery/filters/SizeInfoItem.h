#pragma once

#include "app/editor/dimensions/ChangeDimensionBase.h"
#include "engine/scene/SceneObject.h"

namespace app {

class NumericKeypadPopup;

// The length or the width of the rooms that the gallery is filtered for, as the keypad edits it. 0 is any.
class RoomDimensionFilter final : public ChangeDimensionBase {
public:
    enum Side { kWidth, kLength };
    RoomDimensionFilter(Side side, document::Caption title) : ChangeDimensionBase(std::move(title)), side_(side) {}

    Event<> Changed;
    // What the filter holds.
    float Stored() const;
    // While that is 0: the side of a square of the middle area.
    float Value() const override;
    bool IsOnlySuggested() const override { return Stored() <= 0; }
    void SetValue(float value) override;
    float MaxValue() const override;
    int Dim() const override { return side_; }

private:
    Side side_;
};

// The row for a size among the filters; a tap opens the keypad.
class SizeInfoItem final : public Component {
public:
    // The last child of `parent`.
    static SizeInfoItem& Create(SceneObject& parent, Ref<RoomDimensionFilter> command);
    void Destroyed() override;

private:
    void UpdateSize();

    Ref<RoomDimensionFilter> command_;
    WeakRef<NumericKeypadPopup> keypad_;
};

}  // namespace app
