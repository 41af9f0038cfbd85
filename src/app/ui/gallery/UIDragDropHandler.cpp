#include "app/ui/gallery/UIDragDropHandler.h"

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
    if (hasLeft) DraggedOut.Raise(event.position);
}

void UIDragDropHandler::Drag(PointerEvent& event) {
    const Vec2 way = glm::abs(event.position - event.pressPosition);
    const float across = scroll_->ScrollsVertically() ? way.x : way.y;
    if (!picture_) {
        if (across < document::Device::FingerSizeInPixels()) return scroll_->OnPointer(PointerAction::Drag, event);
        TakePicture();
    }
    picture_->SetPosition(Vec3(event.position, 0));
    if (HasLeft(event)) EventSystem::EndDrag();
}

void UIDragDropHandler::TakePicture() {
    picture_ = SceneObject::Create("DragDropObject", &Canvas::Screen().Owner());
    auto* image = picture_->Add<Image>();
    image->SetCatchesTouches(false);
    image->SetPreserveAspect(true);
    const auto texture = item_->GetTexture();
    image->SetSprite(texture ? Make<Sprite>(texture) : nullptr);
    image->SetEnabled(bool(texture));
    // As large as it is seen in the cell.
    image->Area().SetSize(Rectangle::Of(&Owner())->Size());
    for (const Image* part : Owner().GetAllBelow<Image>())
        if (part->ShownSprite() && part->ShownSprite()->GetTexture() == texture)
            image->Area().SetSize(part->Area().Size());
}

void UIDragDropHandler::DropPicture() {
    if (const auto picture = std::exchange(picture_, nullptr)) picture->Destroy();
}

bool UIDragDropHandler::HasLeft(const PointerEvent& event) const {
    const Vec2 way = glm::abs(event.position - event.pressPosition);
    const bool isAlong = scroll_->ScrollsVertically() && way.y > way.x;
    const float margin = document::Device::FingerSizeInPixels() * (isAlong ? 1.7f : 1);
    const Rect list = scroll_->Area().ScreenRect();
    return !Rect{list.x - margin, list.y - margin, list.width + 2 * margin, list.height + 2 * margin}.Contains(
        event.position);
}

}  // namespace app
