/*
 * Makes furniture from a chosen photo: a picture, a rug or a standing figure. The photo arrives in
 * a callback, the item gets its proportions, and CustomFurniture places it. CustomPictureAdded is
 * raised after that, and not at all if nothing was placed.
 */
#include "app/editor/catalog_ui/AddCustomPicture.h"

#include "app/editor/catalog_ui/CustomFurniture.h"
#include "app/editor/catalog_ui/FurnitureCatalogController.h"
#include "app/editor/finishes/BackgroundRemovalPopup.h"
#include "app/editor/finishes/LoadCustomImage.h"
#include "app/server/downloads/ImagesApi.h"

namespace app {

void AddCustomPicture(const Ref<Furniture>& toReplace) {
    LoadCustomFinish([toReplace](const std::string& path, int width, int height, const std::string&) {
        // Divided as floats: 3000 by 2000 gives 1.5, where whole numbers would give 1. `toReplace`
        // is captured by value, as the callback can run after this function has returned.
        const auto picture = CustomFurniture::CreatePicture(path, float(width) / float(height));
        if (CustomFurniture::AddFurniture(picture, toReplace)) CustomPictureAdded.Raise();
    });
}

void AddCustomRug(const Ref<Furniture>& toReplace) {
    LoadCustomFinish([toReplace](const std::string& path, int width, int height, const std::string&) {
        const auto rug = CustomFurniture::CreateRug(path, float(width) / float(height));
        if (CustomFurniture::AddFurniture(rug, toReplace)) CustomPictureAdded.Raise();
    });
}

void AddCustomObjects2D(const Ref<Furniture>& toReplace) {
    // Written first but run last: the popup for the background calls it with the path and size
    // that it ends up with.
    const auto add = [toReplace](const std::string& path, int width, int height) {
        const auto figure = CustomFurniture::CreateFigure(path, float(width) / float(height));
        const auto placed = CustomFurniture::AddFurniture(figure, toReplace);
        if (!placed) return;
        FurnitureCatalogController::ExpandResizeFurniture(placed->Info(), false, false);
        CustomPictureAdded.Raise();
    };
    LoadCustomImage([add](const std::string& path, int width, int height, const std::string&) {
        // Sent before the background popup opens, so this is the photo as it was chosen.
        ImagesApi::UploadImported(path, "ImportCustomObject");
        BackgroundRemovalPopup::Create(path, width, height, add);
    });
}

}  // namespace app
