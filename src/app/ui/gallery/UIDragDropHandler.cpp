/*
 * Decides, for a pointer pressed on a gallery's cell, between scrolling the list and dragging the
 * item out. Drag events go on to the scroll view until the movement across the list is clear
 * enough; from then on a card with the item's picture follows the pointer. The scroll view still
 * gets the end of the drag, so what it began is closed in either case. Listeners hear of the item
 * only if the pointer had left the list by then.
 */
#include "app/ui/gallery/UIDragDropHandler.h"

#include <algorithm>

#include "document/core/Device.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"

namespace app {

bool UIDragDropHandler::Handles(PointerAction action) const {
    return action == PointerAction::PotentialDrag || action == PointerAction::BeginDrag ||
           action == PointerAction::Drag || action == PointerAction::EndDrag;
}

void UIDragDropHandler::OnPointer(PointerAction action, PointerEvent& event) {
    if (!scroll_) return;
    if (action == PointerAction::Drag) return Drag(event);
    scroll_->OnPointer(action, event);
    if (action != PointerAction::EndDrag || !picture_) return;
    const bool hasLeft = HasLeft(event);
    DropPicture();
    // Raised last, with the card already gone: nothing here is touched after the listeners have
    // run.
    if (hasLeft) DraggedOut.Raise(event.position);
}

void UIDragDropHandler::Drag(PointerEvent& event) {
    const Vec2 way = glm::abs(event.position - event.pressPosition);
    const auto [across, along] = scroll_->ScrollsVertically() ? std::pair(way.x, way.y) : std::pair(way.y, way.x);
    if (!picture_) {
        // Whoever scrolls doesn't keep quite straight, and right beside an upright list lies the room.
        const float finger = document::Device::FingerSizeInPixels();
        const Rect list = scroll_->Area().ScreenRect();
        const float aside = std::max(list.x - event.position.x, event.position.x - list.x - list.width);
        // With a finger of 60 pixels, 30 across and 120 along is a scroll inside an upright list
        // (30 < 40), but not half a finger beside it (30 < 20 fails). In a flat list the limit
        // stops at one finger, so 70 across takes the item up even after 300 along.
        const bool isScroll = scroll_->ScrollsVertically() ? across < along / (aside < finger / 2 ? 3 : 6)
                                                           : across < std::min(along / 3, finger);
        if (isScroll || across < (HasLeft(event) ? finger / 2 : finger))
            return scroll_->OnPointer(PointerAction::Drag, event);
        TakePicture();
    }
    picture_->SetPosition(Vec3(event.position, 0));
    if (HasLeft(event)) EventSystem::EndDrag();
}

void UIDragDropHandler::TakePicture() {
    // A small card with the picture, as large as it is seen in the cell.
    const auto texture = item_->GetTexture();
    const auto images = Owner().GetAllBelow<Image>();
    // The image that shows the item's own texture gives the card its size; without one the whole
    // cell does.
    const auto shown = std::ranges::find_if(images, [&](const Image* image) {
        return texture && image->ShownSprite() && image->ShownSprite()->GetTexture() == texture;
    });
    auto* card = Rectangle::Create("DragDropObject", &Canvas::Screen().Owner());
    card->SetSize((shown == images.end() ? *Rectangle::Of(&Owner()) : (*shown)->Area()).Size());
    auto* ground = card->Owner().Add<Image>();
    ground->SetCatchesTouches(false);
    ground->SetCornerRadius(12);
    ground->SetShadows(Image::BarShadow());
    picture_ = &card->Owner();
    if (!texture) return;
    auto* picture = Rectangle::Create("Picture", picture_.Get())->Owner().Add<Image>();
    picture->Area().Fill(6, 6, 6, 6);
    picture->SetCatchesTouches(false);
    picture->SetPreserveAspect(true);
    picture->SetSprite(Make<Sprite>(texture));
}

void UIDragDropHandler::DropPicture() {
    // Emptied before the object is destroyed, so the end of a drag and the end of the cell can
    // both come here.
    if (const auto picture = std::exchange(picture_, nullptr)) picture->Destroy();
}

bool UIDragDropHandler::HasLeft(const PointerEvent& event) const {
    const Vec2 way = glm::abs(event.position - event.pressPosition);
    const bool isAlong = scroll_->ScrollsVertically() && way.y > way.x;
    // A finger of 60 pixels leaves 102 above and below an upright list while the pointer has moved
    // mostly along it, otherwise 60.
    const float margin = document::Device::FingerSizeInPixels() * (isAlong ? 1.7f : 1);
    // Right beside an upright list lies the room, on a phone with a wall at the list's very edge.
    const float beside = scroll_->ScrollsVertically() ? 0 : margin;
    const Rect list = scroll_->Area().ScreenRect();
    return !Rect{list.x - beside, list.y - margin, list.width + 2 * beside, list.height + 2 * margin}.Contains(
        event.position);
}

}  // namespace app
