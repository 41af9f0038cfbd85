#pragma once

#include "engine/canvas/ScrollView.h"

namespace app {

using namespace engine;

// The scroll view of galleries. Like every one it hands the drags that it can't follow to the views around it; besides,
// it can take others along, tell of its drags, or be deaf to them.
class ScrollRectNested final : public ScrollView {
public:
    bool enableOtherScroll = true;  // the linked views get its drags too
    bool ignoreSwipe = false;       // drags begin and end, but move nothing
    Event<float> onDrag;            // pixels upwards, at every move of a drag

    void AddGallery(ScrollView& other) { linked_.emplace_back(&other); }

    void OnPointer(PointerAction action, PointerEvent& event) override {
        if (action == PointerAction::Drag) {
            if (ignoreSwipe) return;
            onDrag.Raise(event.delta.y);
        }
        if (enableOtherScroll && action != PointerAction::Wheel)
            for (const auto& other : std::vector(linked_))
                if (other) other->OnPointer(action, event);
        ScrollView::OnPointer(action, event);
    }
    void CopyTo(SceneObject& target) const override { CopySettings(*target.Add<ScrollRectNested>()); }

private:
    std::vector<WeakRef<ScrollView>> linked_;
};

}  // namespace app
