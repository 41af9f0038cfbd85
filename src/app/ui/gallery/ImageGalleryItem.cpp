/*
 * Gets pictures into cells, at once or after a wait. Loading an item first fills its content,
 * which may set a texture, and for picture items each new texture goes on to UpdateImage as soon
 * as there is a cell. Pictures that arrive later hold the item only weakly and are dropped if it
 * is gone or unloaded. NavigatorItem needs no texture and just scales and colours its dot.
 */
#include "app/ui/gallery/ImageGalleryItem.h"

#include <algorithm>

#include "app/ui/GuiUtils.h"
#include "document/core/CacheProvider.h"
#include "document/core/ErrorHelper.h"
#include "document/core/RunAsync.h"
#include "document/core/TextureUtils.h"
#include "engine/base/Text.h"
#include "engine/canvas/Colors.h"
#include "engine/resources/Pictures.h"
#include "engine/resources/Resources.h"

namespace app {

// ---- ImageGalleryItem ----

void ImageGalleryItem::SetTexture(Ref<Texture> texture) {
    GalleryItem::SetTexture(std::move(texture));
    UpdateImage();
}

void ImageGalleryItem::Load(Rectangle* itemTemplate) {
    GalleryItem::Load(itemTemplate);
    // Needed for a texture set before there was a cell, as LoadContent may not set it again.
    UpdateImage();
}

void ImageGalleryItem::UpdateImage() {
    if (!ItemTemplate() || !GetTexture()) return;
    const auto images = ItemTemplate()->Owner().GetAllBelow<Image>();
    if (images.empty()) return;
    GuiUtils::SetIcon(*images.back(), GetTexture());
    // The height test guards the division; 400 x 200 gives a ratio of 2.
    if (auto* fitter = images.back()->Owner().Get<AspectFitter>(); fitter && GetTexture()->Height() > 0)
        fitter->SetRatio(float(GetTexture()->Width()) / float(GetTexture()->Height()));
}

void ImageGalleryItem::LoadImageFromCacheAsync(const std::string& url, std::function<void()> callback) {
    const bool isPackaged = Resources::Has(url, Resources::Kind::Texture);
    const auto show = [=, item = WeakRef(this)](const Ref<Texture>& texture) {
        if (!texture) {
            ErrorHelper::LogError("loaded item image is 'null', url:" + url);
            // Drops the cached entry, so that a later load does not meet the same failure. This
            // happens even if the item is gone by now; a packaged picture has no entry.
            if (!isPackaged) CacheProvider::RemoveItem(url);
        }
        if (!item || !item->IsLoaded()) return;
        item->SetTexture(texture);
        if (callback) callback();
    };
    if (isPackaged) StartRoutine(RoutineHost(), Pictures::PackagedAside(url, show));
    else TextureUtils::LoadTextureAsync(CacheProvider::GetItemPath(url), show);
}

void RenderGalleryItem::LoadContent() {
    ImageGalleryItem::LoadContent();
    if (!GetTexture()) SetTexture(TextureUtils::LoadFromAssets(path_));
}

// ---- BaseCustomGalleryItem ----

void BaseCustomGalleryItem::Init() {
    const std::string& path = iconPath_.empty() ? texturePath_ : iconPath_;
    // "icons/chair.png" gives the class name, an underscore and "chair.png". Without a slash,
    // rfind's npos plus 1 wraps to 0 and the whole path is used.
    id = ClassName(*this) + "_" + path.substr(path.rfind('/') + 1);
}

void BaseCustomGalleryItem::LoadContent() {
    GalleryItem::LoadContent();
    if (!GetTexture())
        Fetch(texturePath_, "OnDownloadCompleteAndLoadTexture error.", &BaseCustomGalleryItem::SetTexture);
    if (!icon_) Fetch(iconPath_, "OnDownloadCompleteAndLoadIcon error.", &BaseCustomGalleryItem::SetIcon);
}

void BaseCustomGalleryItem::Fetch(const std::string& path, const char* errorMessage,
                                  void (BaseCustomGalleryItem::*set)(Ref<Texture>)) {
    if (path.empty()) return;
    // Only web addresses are queued, in upper or lower case; other paths are loaded and set before
    // this returns.
    if (!ToLower(path).starts_with("http")) return (this->*set)(TextureUtils::Load(path));
    downloads_.push_back(Download(path, errorMessage, [item = WeakRef(this), set](const Ref<Texture>& texture) {
        // Calling through the member pointer still reaches a derived class's override of the
        // setter.
        if (texture && item && item->IsLoaded()) (item.Get()->*set)(texture);
    }));
}

void BaseCustomGalleryItem::Unload() {
    // The list is emptied before the cancelling starts, so a callback that leads back here finds
    // nothing to cancel twice.
    for (const Cancel& cancel : std::exchange(downloads_, {}))
        if (cancel) cancel();
    SetIcon(nullptr);
    GalleryItem::Unload();
}

// ---- NavigatorItem ----

void NavigatorItem::Load(Rectangle* itemTemplate) {
    GalleryItem::Load(itemTemplate);
    Show();
}

void NavigatorItem::SetSelectedDistance(int distance) {
    if (std::exchange(distance_, distance) != distance) Show();
}

void NavigatorItem::Show() {
    const auto dot = ItemTemplate() ? ItemTemplate()->Owner().Find("Image") : nullptr;
    if (!dot) return;
    // Distances 0 and 1 keep full size, 2 gives 0.95, and from 6 on it stays at 0.75.
    const float scale = 1 - 0.05f * float(std::clamp(distance_ - 1, 0, 5));
    dot->SetLocalScale({scale, scale, 1});
    const Color color = isBlack_ && distance_ != 0 ? Colors::kBlack : Colors::kWhite;
    dot->Get<Image>()->SetColor(color.WithAlpha(distance_ == 0 ? 1 : 0.5f));
}

}  // namespace app
