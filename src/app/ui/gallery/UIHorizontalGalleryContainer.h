#pragma once

#include "app/ui/gallery/GalleryController.h"
#include "app/ui/gallery/UITileGallery.h"
#include "app/ui/toolbars/ToolbarCanvasController.h"

namespace app {

// A strip of tiles under a title, with room for buttons beside it.
class UIHorizontalGalleryContainer : public Object {
public:
    // The last child of `parent`. `spacing` is between the tiles and before the first.
    UIHorizontalGalleryContainer(Ref<ListCommand> command, SceneObject& parent, const document::Caption& title,
                                 float galleryHeight, std::vector<std::vector<int>> rowsPattern = {}, int spacing = 10);

    Rectangle& Instance() const { return *instance_; }
    UITileGallery& Gallery() const { return *gallery_; }
    ToolbarCanvasController& RightToolbar() const;
    // Also the list.
    void Dispose();

private:
    Ref<Rectangle> instance_;
    Ref<UITileGallery> gallery_;
    Ref<GalleryController> controller_;
};

}  // namespace app
