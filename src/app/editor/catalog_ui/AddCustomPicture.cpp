#include "app/editor/catalog_ui/AddCustomPicture.h"

#include "app/editor/catalog_ui/CustomFurniture.h"
#include "app/editor/catalog_ui/FurnitureCatalogController.h"
#include "app/editor/finishes/BackgroundRemovalPopup.h"
#include "app/editor/finishes/LoadCustomImage.h"
#include "app/server/downloads/ImagesApi.h"

namespace app {

void AddCustomPicture(const Ref<Furniture>& toReplace) {
    LoadCustomImage([toReplace](const std::string& path, int width, int height, const std::string&) {
        const auto picture = CustomFurniture::CreatePicture(path, float(width) / float(height));
        if (CustomFurniture::AddFurniture(picture, toReplace)) CustomPictureAdded.Raise();
    });
}

void AddCustomRug(const Ref<Furniture>& toReplace) {
    LoadCustomImage([toReplace](const std::string& path, int width, int height, const std::string&) {
        CustomFurniture::AddFurniture(CustomFurniture::CreateRug(path, float(width) / float(height)), toReplace);
    });
}

void AddCustomObjects2D(const Ref<Furniture>& toReplace) {
    const auto add = [toReplace](const std::string& path, int width, int height) {
        const auto figure = CustomFurniture::CreateFigure(path, float(width) / float(height));
        if (const auto placed = CustomFurniture::AddFurniture(figure, toReplace))
            FurnitureCatalogController::ExpandResizeFurniture(placed->Info(), false, false);
    };
    LoadCustomImage([add](const std::string& path, int width, int height, const std::string&) {
        ImagesApi::UploadImported(path, "ImportCustomObject");
        BackgroundRemovalPopup::Create(path, width, height, add);
    });
}

}  // namespace app
