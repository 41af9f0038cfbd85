/*
 * Turns picture paths into slides, each of which looks for its own picture: first as its base
 * class does, then in the cache or on the web, else among the files.
 */
#include "app/editor/catalog_ui/FurnitureImagesSlides.h"

#include "app/ui/gallery/TileParts.h"
#include "document/core/CacheProvider.h"
#include "document/core/TextureUtils.h"
#include "document/core/WebAddress.h"

namespace app {

using namespace document;

void FurnitureImageGalleryItem::LoadContent() {
    ImageGalleryItem::LoadContent();
    if (GetTexture()) return;
    // This load ends later, so whether the picture is missing can only be told in the callback.
    if (CacheProvider::Exists(path_) || IsWebAddress(path_))
        return LoadImageFromCacheAsync(path_, [this] {
            if (!GetTexture()) LogMissing(1);
        });
    // The default picture is the last candidate.
    SetTexture(TextureUtils::Load({path_, path_ + ".bytes", path_ + ".thumb.bytes", defaultPath_}, false));
    if (!GetTexture()) LogMissing(2);
}

void FurnitureImageGalleryItem::UpdateImage() {
    if (ItemTemplate()) ShowPicture(ItemTemplate()->Owner(), "Image", ProductIn(GetTexture()));
}

void FurnitureImageGalleryItem::LogMissing(int kind) const {
    ErrorHelper::LogError("furniture image not loaded (" + std::to_string(kind) + "), url:" + path_ + ", id:" + logId_);
}

void FurnitureImagesSlides::Init() {
    ListCommand::Init();
    forceSelectionChanged = true;
    ItemList slides;
    for (const std::string& path : paths_)
        if (!path.empty()) slides.push_back(Make<FurnitureImageGalleryItem>(path, defaultPath_, logId_));
    SetItems(slides);
    // With nothing but empty paths there is no slide, and nothing is selected.
    if (!slides.empty()) SetSelectedItem(slides[0]);
}

}  // namespace app
