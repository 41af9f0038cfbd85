#include "app/editor/catalog_ui/AddCustomPicture.h"

#include "app/editor/catalog_ui/CustomFurniture.h"
#include "app/editor/catalog_ui/FurnitureCatalogController.h"
#include "app/editor/finishes/BackgroundRemovalPopup.h"
#include "app/server/downloads/ImagesApi.h"

namespace app {

void AddCustomPicture::OnImageLoaded(const std::string& path, int width, int height, const std::string&) {
    if (CustomFurniture::AddFurniture(CustomFurniture::CreatePicture(path, float(width) / float(height)), toReplace_))
        Added.Raise();
}

void AddCustomRug::OnImageLoaded(const std::string& path, int width, int height, const std::string&) {
    CustomFurniture::AddFurniture(CustomFurniture::CreateRug(path, float(width) / float(height)), toReplace_);
}

void AddCustomObjects2D::OnImageLoaded(const std::string& path, int width, int height, const std::string&) {
    ImagesApi::UploadImported(path, "ImportCustomObject");
    BackgroundRemovalPopup::Create(path, width, height,
                                   [self = Ref(this)](const auto&... chosen) { self->OnBackgroundRemoved(chosen...); });
}

void AddCustomObjects2D::OnBackgroundRemoved(const std::string& path, int width, int height) const {
    const auto figure = CustomFurniture::CreateFigure(path, float(width) / float(height));
    if (const auto placed = CustomFurniture::AddFurniture(figure, toReplace_))
        FurnitureCatalogController::ExpandResizeFurniture(placed->Info(), false, false);
}

}  // namespace app
