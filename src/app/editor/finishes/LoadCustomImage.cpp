#include "app/editor/finishes/LoadCustomImage.h"

#include "app/ui/commands/ImportTexture.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/catalog/CatalogServices.h"

namespace app {

using namespace document;

void LoadCustomImage::Click() {
    const auto keep = [self = Ref(this)](const Texture2DData& picked) {
        const Texture2DData picture = TextureUtils::ConvertToJpgIfNotTransparent(picked);
        const int width = picture.Texture->Width(), height = picture.Texture->Height();
        CatalogServices::Instance().addCustomPicture(
            picture.Texture, "", [self, width, height, name = picture.Name](const std::string& path) {
                if (!path.empty()) return self->OnImageLoaded(path, width, height, name);
                NotificationBox::Show(I18n::Translate("#PictureNotKept"), true);
                if (self->onCancel_) self->onCancel_();
            });
    };
    Make<ImportTexture>(keep, onCancel_, maxSize)->Click();
}

void LoadCustomImage::OnImageLoaded(const std::string& path, int width, int height, const std::string& fileName) {
    if (onLoadImage_) onLoadImage_(path, width, height, fileName);
}

}  // namespace app
