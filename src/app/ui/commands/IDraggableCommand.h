#pragma once

#include "app/ui/gallery/GalleryItem.h"

namespace app {

// A list whose items can be dragged out of their gallery into the plan.
class IDraggableCommand {
public:
    virtual ~IDraggableCommand() = default;
    // Whether galleries let go of the items. The filter around a list says so; the list alone is only chosen from.
    virtual bool IsDraggable() const { return false; }
    // The item left the gallery at that pixel of the screen; the scene goes on with the drag.
    virtual void DragStart(const Ref<GalleryItem>& item, Vec2 pixels) = 0;
    virtual void DragCancel(const Ref<GalleryItem>& /*item*/) {}
};

}  // namespace app
