#pragma once

#include "app/ui/widgets/UIRangeSlider.h"

namespace app {

// The two handles between which the area of the gallery's rooms lies, with their texts. It writes the filter when a
// handle is let go, and follows it otherwise. Square metres; the upper handle at its end means "or larger".
class RoomSizeSliderController final : public Component {
public:
    // The last child of `parent`.
    static RoomSizeSliderController& Create(SceneObject& parent);

    UIRangeSlider& Slider() const { return *Owner().GetBelow<UIRangeSlider>(); }
    // Shows the filter's range on the usual track of its kind of room. Unless `isReset`, the track grows to hold it.
    void LoadValue(bool isReset);
    // Into the filter, on a track that holds it.
    void ApplyValue(float min, float max);
    // Any size.
    void Reset();

private:
    void Listen();
    void ShowValue(float min, float max);
    void ShowTexts(float min, float max);
    bool IsAnySizeMaximum(float max) const;

    std::optional<Vec2> applied_;  // what it last wrote itself
    bool isHeld_ = false;
};

}  // namespace app
