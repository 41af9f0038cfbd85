#include "app/editor/catalog_ui/AddCustomPicture.h"

#include "app/editor/catalog_ui/CustomFurniture.h"

namespace app {

void AddCustomPicture::OnImageLoaded(const std::string& path, int width, int height, const std::string&) {
    CustomFurniture::AddFurniture(CustomFurniture::CreatePicture(path, float(width) / float(height)), toReplace_);
}

void AddCustomRug::OnImageLoaded(const std::string& path, int width, int height, const std::string&) {
    CustomFurniture::AddFurniture(CustomFurniture::CreateRug(path, float(width) / float(height)), toReplace_);
}

}  // namespace app
