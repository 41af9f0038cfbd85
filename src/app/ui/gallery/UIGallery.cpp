/*
 * Lines equal items up along one axis and centres them on the other. The base class calls in here
 * for the places and the cells; a draggable cell also gets a handler, whose event is passed on
 * with the item's index.
 */
#include "app/ui/gallery/UIGallery.h"

#include "app/ui/gallery/UIDragDropHandler.h"
#include "engine/canvas/Templates.h"

namespace app {

void UIGallery::ScrollToSelectedItem() {
    if (SelectionIndex() < 0 || SelectionIndex() >= int(Contents().size())) return;
    const GalleryItem& item = *Contents()[size_t(SelectionIndex())];
    SetScrollPos(StartOf(item) + (LengthOf(item) - ViewLength()) / 2);
}

// Needs at least one item. Sizes of 50 with a padding of 10 and 5 at both ends put three items at
// 5, 65 and 125 and give a length of 180.
float UIGallery::PlaceItems() {
    // All are as large as the first one's template says.
    const auto sample = Templates::Instantiate(Contents()[0]->ItemTemplateName(), &ContentRect().Owner());
    const Vec2 size = sample ? Rectangle::Of(sample.Get())->Size() : Vec2(0);
    if (sample) sample->Destroy();
    const int axis = Axis();
    Vec2 place((Area().Size() - size) / 2.f);
    place[axis] = float(startPadding);
    for (const auto& item : Contents()) {
        item->rect = {place.x, place.y, size.x, size.y};
        place[axis] += size[axis] + float(padding);
    }
    return place[axis] - float(padding) + float(endPadding);
}

Rectangle* UIGallery::CreateGalleryItemInstance(int index) {
    Rectangle* cell = UIGalleryBase::CreateGalleryItemInstance(index);
    if (cell && isDraggable) {
        auto* handler = cell->Owner().Add<UIDragDropHandler>(Scroll(), Contents()[size_t(index)]);
        // The index stays right because the base drops its cells unless a new list merely
        // continues the old one.
        handler->DraggedOut.Subscribe(*handler, [this, index](Vec2 pixels) { DragOut.Raise(pixels, index); });
    }
    return cell;
}

}  // namespace app
