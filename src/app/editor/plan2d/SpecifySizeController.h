#pragma once

#include "app/editor/plan2d/MeasuringModeController.h"

namespace app {

// Corrects the scale of the picture under the plan. It shows the segment whose real length was once typed, and lets
// the person drag its ends to another known length; SpecifySizeDone then asks for that.
class SpecifySizeController final : public MeasuringModeController {
public:
    // None unless this is the tool of the measuring mode.
    static SpecifySizeController* Instance();
    // A finger holds one of the ends: the plan stays where it is.
    static bool IsEndHeld();

    // With the viewed level's picture.
    static void SaveStartEndPoints(Vec3 start, Vec3 end);
    static bool HasSavedStartEndPoints();

    void LateStep() override;

private:
    void StartMeasuringProcess() override;
    void OnTouchBegan(Vec2 pixels);
    void OnDrag(Vec2 pixels);

    Ref<SceneObject> mark_;  // on the end that was touched last, which is the segment's `end`
    bool isHeld_ = false;
};

}  // namespace app
