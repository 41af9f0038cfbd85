#pragma once

#include <functional>
#include <string>

#include "engine/scene/SceneObject.h"

namespace app {

using namespace engine;

// A row for choosing an angle in whole degrees: a title, a slider, and the angle as a text or in a field. It ends with
// its parent.
class RotationSliderController final : public Object {
public:
    // `onValueChanged` hears of every move of the slider, also of the first one to `initialValue`. With
    // `onInputValueEnd` the angle can be typed; it gets the field's text when that is done. `maxValue` 0: 359.
    RotationSliderController(SceneObject& parent, std::function<void(int)> onValueChanged, float initialValue,
                             std::function<void(const std::string&)> onInputValueEnd = nullptr, float maxValue = 0);

    SceneObject* Instance() const { return instance_.Get(); }
    // At first "Rotation".
    void SetTitle(const document::Caption& title);
    // Nobody is told.
    void SetValue(int degrees);

private:
    WeakRef<SceneObject> instance_;
};

}  // namespace app
