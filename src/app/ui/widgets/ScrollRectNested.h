#pragma once

#include <vector>

#include "engine/canvas/ScrollView.h"

namespace app {

using namespace engine;

// On the object of a scroll view: takes other scroll views along when that one is dragged, as a strip of filters goes
// with the list below it.
//
//     gallery->Scroll().Owner().Add<ScrollRectNested>()->AddGallery(strip->Scroll());
class ScrollRectNested final : public Component, public PointerHandler {
public:
    bool enableOtherScroll = true;
    Event<float> onDrag;  // pixels upwards, at every move of a drag

    void AddGallery(ScrollView& other) { linked_.emplace_back(&other); }

    bool Handles(PointerAction action) const override {
        return action == PointerAction::PotentialDrag || action == PointerAction::BeginDrag ||
               action == PointerAction::Drag || action == PointerAction::EndDrag;
    }
    void OnPointer(PointerAction action, PointerEvent& event) override {
        if (action == PointerAction::Drag) onDrag.Raise(event.delta.y);
        if (!enableOtherScroll && action != PointerAction::EndDrag) return;  // what has begun must end
        for (const auto& other : std::vector(linked_))
            if (other) other->OnPointer(action, event);
    }

private:
    std::vector<WeakRef<ScrollView>> linked_;
};

}  // namespace app
