/*
 * Draws one article as a gallery item, either as a small card or across the whole screen while
 * DetailsPopup is shown. IsFullScreen is asked anew at each call, and both the template and the
 * size follow from its answer. Load fills in the texts, LoadContent fetches the picture, and
 * UpdateImage crops it to its place. The ticket in download_ links LoadContent with Unload:
 * non-zero means a request is under way.
 */
#include "app/home/articles/ArticleGalleryItem.h"

#include <algorithm>

#include "app/server/downloads/ImagesApi.h"
#include "app/social/widgets/SocialParts.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/DetailsPopup.h"
#include "engine/canvas/Layout.h"

namespace app {

bool ArticleGalleryItem::IsFullScreen() { return PopupsManager::IsShown<DetailsPopup>(); }

std::string ArticleGalleryItem::ItemTemplateName() const {
    return IsFullScreen() ? "Articles/article-fullscreen-item" : "Articles/article-item";
}

Vec2 ArticleGalleryItem::Size() const {
    return IsFullScreen() ? GuiUtils::ScreenSize() : Vec2(400, Device::IsPortraitPhone() ? 350 : 200);
}

void ArticleGalleryItem::Load(Rectangle* itemTemplate) {
    ImageGalleryItem::Load(itemTemplate);
    if (!itemTemplate) return;
    social::SetPlainText(itemTemplate->Owner(), "text", title);
    social::SetPlainText(itemTemplate->Owner(), "body", body);
    if (const auto page = itemTemplate->Owner().Find("page")) {
        constexpr float kLongestLine = 680, kMargin = 24;
        // Keeps lines within 680 units by widening the margins. A width of 1000 gives (1000 - 680)
        // / 2 = 160 a side, while 400 would give -140 and so falls back to 24.
        const float side = std::max(kMargin, (Size().x - kLongestLine) / 2);
        page->Get<LinearGroup>()->SetPadding({side, kMargin, side, 0});
    }
}

void ArticleGalleryItem::LoadContent() {
    ImageGalleryItem::LoadContent();
    if (GetTexture() || download_) return;
    // The reference is weak because the answer may come after the card is gone. The ticket is
    // cleared even without a texture, so that a later LoadContent can ask again.
    const auto show = [card = WeakRef(this)](const Ref<Texture>& texture) {
        if (card) card->download_ = 0;
        if (card && card->IsLoaded()) card->SetTexture(texture);
    };
    download_ = ImagesApi::DownloadAndCacheTexture(image, show, {.asap = true, .showError = true});
}

// It covers its place, undistorted.
void ArticleGalleryItem::UpdateImage() {
    const auto part = ItemTemplate() && GetTexture() ? ItemTemplate()->Owner().Find("image") : nullptr;
    if (!part) return;
    RawImage& picture = *part->Get<RawImage>();
    const Vec2 size = picture.Area().Size();
    const float place = size.x > 0 && size.y > 0 ? size.x / size.y : 1.6f;
    const float own = float(GetTexture()->Width()) / float(GetTexture()->Height());
    // The part of the picture that is seen, as shares of its width and height. With place 1.6 and
    // own 2, it is 0.8 of the width and the full height, and the rectangle below starts at 0.1 to
    // centre it.
    const Vec2 seen = place > own ? Vec2(1, own / place) : Vec2(place / own, 1);
    part->SetActive(true);
    picture.SetTexture(GetTexture());
    picture.SetUvRect({(1 - seen.x) / 2, (1 - seen.y) / 2, seen.x, seen.y});
}

void ArticleGalleryItem::Unload() {
    // The ticket is zeroed as it is handed over, or the next LoadContent would take the cancelled
    // download for a running one.
    DownloadManager::CancelDownload(std::exchange(download_, 0));
    ImageGalleryItem::Unload();
}

}  // namespace app
