/*
 * Times each drag from its beginning to its end, and turns a quick one that went far enough into
 * one of four unit directions.
 */
#include "app/ui/Swipe.h"

#include "document/core/Device.h"
#include "engine/base/Frame.h"
#include "engine/canvas/Button.h"

namespace app {

using namespace document;

void OnSwipe(SceneObject& element, std::function<void(Vec2 direction)> action) {
    auto* trigger = element.GetOrAdd<EventTrigger>();
    const auto start = std::make_shared<double>(0);
    trigger->On(PointerAction::BeginDrag).Subscribe(*trigger, [start](PointerEvent&) { *start = Frame::Now(); });
    trigger->On(PointerAction::Drag);  // else the drag would belong to somebody else
    trigger->On(PointerAction::EndDrag).Subscribe(*trigger, [start, action](PointerEvent& event) {
        const Vec2 way = event.position - event.pressPosition, size = glm::abs(way);
        // With a finger of 100 pixels the longer axis must cover 30.
        if (Frame::Now() - *start > 0.5 || std::max(size.x, size.y) < 0.3f * Device::FingerSizeInPixels()) return;
        // The longer axis decides: (-80, 30) gives (-1, 0), and equal lengths count as vertical.
        action(size.x > size.y ? Vec2(way.x > 0 ? 1 : -1, 0) : Vec2(0, way.y > 0 ? 1 : -1));
    });
}

}  // namespace app
