#pragma once

#include "app/ui/gallery/GalleryItem.h"
#include "engine/canvas/ScrollView.h"

namespace app {

// Lets a gallery's item be dragged out by its cell.
//
// A pointer that moves along the list scrolls it. One that moves across it by a finger's width takes up the item's
// picture; once that has left the list, the drag ends here, and whoever listens goes on with it. Beside the list half a
// finger's width is enough.
class UIDragDropHandler : public Component, public PointerHandler {
public:
    // The pointer's place in pixels.
    Event<Vec2> DraggedOut;

    UIDragDropHandler(ScrollView& scroll, Ref<GalleryItem> item) : scroll_(&scroll), item_(std::move(item)) {}

    bool Handles(PointerAction action) const override;
    void OnPointer(PointerAction action, PointerEvent& event) override;
    void Destroyed() override { DropPicture(); }

private:
    void Drag(PointerEvent& event);
    void TakePicture();
    void DropPicture();
    // So far that nobody still means to scroll.
    bool HasLeft(const PointerEvent& event) const;

    WeakRef<ScrollView> scroll_;
    Ref<GalleryItem> item_;
    Ref<SceneObject> picture_;  // at the pointer
};

}  // namespace app
