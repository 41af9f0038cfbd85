// tool_CategoryPhotos RESOURCES PACKAGE: gives each category of the catalog the picture of the first item that it
// lists, and each kind of room that of the furniture that it needs first. Run it when the package's indexes and
// thumbnails are made; a category without either keeps its icon.

#include <cstdio>

#include "document/catalog/CatalogServices.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/TextureUtils.h"
#include "document/model/RoomTypes.h"
#include "engine/resources/Pictures.h"
#include "engine/resources/Resources.h"

using namespace document;

namespace {

Ref<Texture> PictureOf(const CategoryInfo& category) {
    if (category.Tags().empty()) {
        for (const auto& below : FurnitureCategoriesStorage::GetSubcategories(category))
            if (auto picture = PictureOf(*below)) return picture;
        return {};
    }
    const auto request = Make<SearchInfo>(category);
    for (auto results = FurnitureCatalog::SearchFurnitureVariations(request); results.Next();)
        if (auto picture = Pictures::Packaged(results.Value()->thumbnail)) return picture;
    return {};
}

// A whole home is shown by its plan.
Ref<Texture> PictureOf(const RoomTypeInfo& type) {
    if (type.furniture.empty()) return Pictures::Packaged("NewProjects/Tutorial/screenshot@3x");
    const auto categories = FurnitureCategoriesStorage::GetAllCategories(false, true);
    for (const auto& furniture : type.furniture)
        for (const auto& category : categories)
            if (category->name == furniture.category)
                if (auto picture = PictureOf(*category)) return picture;
    return {};
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "usage: %s RESOURCES PACKAGE\n", arguments[0]);
        return 2;
    }
    const Path package = arguments[2];
    Resources::UnmountAll();
    Resources::Mount(arguments[1]);
    Resources::Mount(package);
    // For a whole storey no category stands in for another.
    CatalogServices::Instance().viewedRoom.Set(
        [] { return CatalogServices::ViewedRoom{.type = RoomTypes::FloorPlan}; });
    int made = 0;
    bool isWritten = true;
    for (const auto& category : FurnitureCategoriesStorage::GetAllCategories(false, true)) {
        const Ref<Texture> picture = category->thumbnailPhoto.empty() ? nullptr : PictureOf(*category);
        if (!picture) continue;
        isWritten &= WriteFile(package / "Gui/Icons2/FurnitureCatalog/Categories" / category->thumbnailPhoto,
                               Pictures::EncodeJpeg(*picture, 90));
        ++made;
    }
    for (const RoomTypeInfo& type : RoomTypes::Table())
        if (const auto picture = PictureOf(type))
            isWritten &=
                WriteFile(package / type.photoIcon, TextureUtils::IsPng(picture) ? Pictures::EncodePng(*picture)
                                                                                 : Pictures::EncodeJpeg(*picture, 90));
    std::printf("Category photos: %d\n", made);
    return isWritten ? 0 : 1;
}
