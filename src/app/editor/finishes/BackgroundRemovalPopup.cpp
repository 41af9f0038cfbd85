/*
 * Tries the boldest filter on a photo and opens a sheet only if that finds a background; otherwise
 * the caller gets its photo back at once. In the sheet the list's selection drives the preview,
 * and Done crops the chosen picture, stores it and passes on the new path and size. The list is
 * shared with the gallery's controller, and both are disposed of together when the popup is
 * destroyed.
 */
#include "app/editor/finishes/BackgroundRemovalPopup.h"

#include <algorithm>

#include "app/ui/gallery/UITileGallery.h"
#include "app/ui/popups/CloseButtonToolbar.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/CacheProvider.h"
#include "document/core/Device.h"
#include "document/core/I18n.h"
#include "document/core/TextureUtils.h"
#include "document/storage/CustomImages.h"
#include "engine/base/Text.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Templates.h"

namespace app {

using namespace document;

void BackgroundRemovalPopup::Create(const std::string& texturePath, int oldTextureWidth, int oldTextureHeight,
                                    Apply onApply) {
    // The ending is compared in lower case, so "A.PNG" counts too. A path that the cache can't
    // answer leads to the same result as a PNG: no list, and the photo is applied as it is.
    const auto bytes = ToLower(texturePath).ends_with(".png") ? std::nullopt : CacheProvider::GetItem(texturePath);
    const auto list =
        bytes ? Make<BackgroundRemovalFiltersList>(TextureUtils::LoadFromBytes(*bytes, texturePath)) : nullptr;
    if (list && list->CheckFiltersIsWork()) Make<BackgroundRemovalPopup>(list, std::move(onApply));
    else if (onApply) onApply(texturePath, oldTextureWidth, oldTextureHeight);
}

void BackgroundRemovalPopup::Init() {
    BaseInfoPopup::Init();
    InitTitle(I18n::Translate("#BackgroundRemoval"));
    ContentContainer().Get<LinearGroup>()->SetPadding({.bottom = 16});
    const auto block = Templates::Instantiate("Dialogs/background-removal-dialog", &ContentContainer());
    preview_ = block->Find("preview-container");
    // Has to come before the gallery is built, so that no cells are made for options that are
    // about to go.
    filtersList_->SetWorkedFilters();
    Show();

    // SetPreview counts the squares from the backdrop's size, so the layout must be settled by
    // then.
    Layout::Now();
    auto* gallery = UIGalleryBase::Create<UITileGallery>(*block->Find("filters-container"), {.isVertical = false});
    gallery->centersFewItems = true;
    galleryController_ = Make<GalleryController>(*gallery, filtersList_);
    filtersList_->SelectionChanged.Subscribe(*block, [this] { SetPreview(); });
    // The selection was made before the subscription, so the first preview has to be asked for by
    // hand.
    SetPreview();
}

Toolbar& BackgroundRemovalPopup::InitializeToolbar() {
    Toolbar& toolbar =
        CreateCloseButtonToolbar(*Instance(), [this] { Dispose(); }, {.isLeft = true, .caption = "Close"});
    const auto done = Make<ToolbarButton>(Make<CustomActionCommand>([this] { OnDone(); }, Instance()->Name()), "Done");
    done->color = Colors::kAccent;
    toolbar.Right().AddButton(done);
    return toolbar;
}

void BackgroundRemovalPopup::UpdateSize() {
    constexpr float kBelowPreview = 188;
    fullscreenOnLandscape = Device::IsLandscapePhone();
    // The preview gets what the rest leaves: a content height of 446 gives 258, while one of 200
    // would give 12 and is raised to 60. It is null until Init has built the sheet.
    if (preview_) preview_->Get<LayoutElement>()->SetPreferredHeight(std::max(60.f, ContentHeight() - kBelowPreview));
    BaseInfoPopup::UpdateSize();
}

void BackgroundRemovalPopup::SetPreview() {
    const Ref<Texture> picture = filtersList_->GetSelectedTexture();
    Image& image = *preview_->Find("Image")->Get<Image>();
    image.SetSprite(picture ? Make<Sprite>(picture) : nullptr);
    image.Owner().SetActive(bool(picture));
    RawImage& backdrop = *preview_->Find("Background")->Get<RawImage>();
    backdrop.Owner().SetActive(TextureUtils::IsPng(picture));
    BackgroundRemovalGalleryItem::ShowSquares(backdrop);
}

void BackgroundRemovalPopup::OnDone() {
    // A second tap during closing would store the picture twice.
    if (IsClosing()) return;
    // Dispose may let go of the last reference, but onApply_ is still needed after it.
    const Ref<BackgroundRemovalPopup> self = this;
    // The choice is read before Dispose, because destroying the popup also disposes of the list.
    const Ref<Texture> cropped = TextureUtils::CropWhiteMargins(filtersList_->GetSelectedTexture(), 0, true);
    Dispose();
    if (!cropped) return;
    const std::string path = CustomImages::AddCustomTexture(*cropped);
    // An empty path means that the picture wasn't stored, so the user is told and the caller hears
    // nothing.
    if (path.empty()) NotificationBox::Show(I18n::Translate("#PictureNotKept"), true);
    else if (onApply_) onApply_(path, cropped->Width(), cropped->Height());
}

void BackgroundRemovalPopup::DestroyPopup() {
    const Ref<BackgroundRemovalPopup> self = this;
    if (galleryController_) {
        // The member is emptied before the call, so a repeated DestroyPopup doesn't dispose of the
        // controller and the list again.
        std::exchange(galleryController_, nullptr)->Dispose();
        filtersList_->Dispose();
    }
    BaseInfoPopup::DestroyPopup();
}

}  // namespace app
