/*
 * Builds a titled strip with a flat tile gallery in it and binds that gallery to a list command.
 * The command gets its layout settings first, then the template is filled and given its height,
 * and finally the gallery and its controller are made. From then on the controller is the way back
 * to the command, and it also marks whether the strip still has to be disposed.
 */
#include "app/ui/gallery/UIHorizontalGalleryContainer.h"

#include "engine/canvas/Label.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Templates.h"

namespace app {

UIHorizontalGalleryContainer::UIHorizontalGalleryContainer(Ref<ListCommand> command, SceneObject& parent,
                                                           const document::Caption& title, float galleryHeight,
                                                           std::vector<std::vector<int>> rowsPattern, int spacing) {
    // Zero and negative values fall back to 10, which then serves the tiles, the start and the
    // header alike.
    if (spacing < 1) spacing = 10;
    command->SetRowsPattern(std::move(rowsPattern));
    command->SetCellMargin(spacing);
    command->SetStartPadding(spacing);

    SceneObject& object = *Templates::Instantiate("Galleries/horizontal-gallery-item", &parent);
    instance_ = Rectangle::Of(&object);
    object.Find("Title")->Get<Label>()->SetText(title.Text());
    object.Find("Head")->Get<HorizontalGroup>()->SetPadding({float(spacing), 0, float(spacing), 0});
    SceneObject& place = *object.Find("Gallery");
    Rectangle::Of(&place)->SetHeight(galleryHeight);
    place.GetOrAdd<LayoutElement>()->SetPreferredHeight(galleryHeight);
    Layout::Now();
    gallery_ = UIGalleryBase::Create<UITileGallery>(place, {.isVertical = false});
    controller_ = Make<GalleryController>(*gallery_, std::move(command));
}

ToolbarCanvasController& UIHorizontalGalleryContainer::RightToolbar() const {
    return ToolbarCanvasController::Create(*instance_->Owner().Find("Buttons"));
}

void UIHorizontalGalleryContainer::Dispose() {
    if (!controller_) return;
    // Held here because the controller, which leads to it, is disposed first; the scene object
    // goes last. A second call finds no controller and returns.
    const Ref<ListCommand> command = controller_->Command();
    std::exchange(controller_, nullptr)->Dispose();
    command->Dispose();
    if (instance_) instance_->Owner().Destroy();
}

}  // namespace app
