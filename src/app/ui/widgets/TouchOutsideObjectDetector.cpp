/*
 * Looks in each step for a press that has just begun and, when it lies outside the object's
 * rectangle, raises the event later through RunAsync.
 */
#include "app/ui/widgets/TouchOutsideObjectDetector.h"

#include "document/core/RunAsync.h"
#include "engine/canvas/Rectangle.h"
#include "engine/input/Input.h"

namespace app {

std::optional<Vec2> TouchOutsideObjectDetector::GetTouch() {
    for (const TouchInfo& touch : Input::Touches())
        if (touch.phase == TouchInfo::Phase::Began) return touch.position;
    if (Input::WentDown(MouseButton::Left)) return Input::MousePosition();
    return {};
}

void TouchOutsideObjectDetector::Step() {
    const auto touch = GetTouch();
    const Rectangle* area = touch ? Rectangle::Of(&Owner()) : nullptr;
    if (!area || area->ContainsScreenPoint(*touch)) return;
    // The detector may be gone when this runs, hence the weak reference.
    document::RunAsync([self = WeakRef<TouchOutsideObjectDetector>(this)] {
        if (self) self->onTouchOutside.Raise();
    });
}

}  // namespace app
