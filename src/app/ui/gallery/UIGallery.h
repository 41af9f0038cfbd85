#pragma once

#include "app/ui/gallery/UIGalleryBase.h"

namespace app {

// One row or column of equal items. They can be dragged out, where their cells have a UIDragDropHandler.
class UIGallery : public UIGalleryBase {
public:
    // An item left the gallery: where the pointer is, in pixels, and which one.
    Event<Vec2, int> DragOut;
    bool isDraggable = false;

    // To the middle of the view.
    void ScrollToSelectedItem() override;

protected:
    float PlaceItems() override;
    Reach CellReach() const override { return {VisibilityFactor() + 1, 2 * VisibilityFactor() - 1}; }
    Rectangle* CreateGalleryItemInstance(int index) override;
};

}  // namespace app
