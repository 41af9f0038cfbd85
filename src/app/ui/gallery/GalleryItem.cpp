/*
 * Gives items their default life cycle: Load remembers the cell and then calls LoadContent, Unload
 * drops the texture and the loaded mark, and Dispose unloads for good.
 */
#include "app/ui/gallery/GalleryItem.h"

#include "document/core/TextureUtils.h"
#include "engine/canvas/Button.h"

namespace app {

Vec2 GalleryItem::Size() const {
    const auto texture = GetTexture();
    return texture ? Vec2(texture->Width(), texture->Height()) : Vec2(1);
}

void GalleryItem::Load(Rectangle* itemTemplate) {
    itemTemplate_ = itemTemplate;
    LoadContent();
}

void GalleryItem::Unload() {
    // Goes through the virtual setter, so derived items notice the loss of their texture.
    SetTexture(nullptr);
    isLoaded_ = false;
}

void GalleryItem::Dispose() {
    Unload();
    isDisposed_ = true;
}

void GalleryItem::SuspendTransition(bool suspend) {
    if (!ItemTemplate()) return;
    for (Button* button : ItemTemplate()->Owner().GetAllBelow<Button>()) {
        button->SetEnabled(!suspend);
        button->SetTransition(suspend ? Control::Transition::None : Control::Transition::Tint);
    }
}

Color GalleryItem::GetAverageColor(Color fallback) {
    if (!GetTexture()) return fallback;
    // The first result is kept. A fallback returned for lack of a texture is not, so a later call
    // can still work out the colour.
    if (!averageColor_) averageColor_ = document::TextureUtils::GetTextureAverageColor(GetTexture(), fallback, true);
    return *averageColor_;
}

}  // namespace app
