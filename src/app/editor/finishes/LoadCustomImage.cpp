#include "app/editor/finishes/LoadCustomImage.h"

#include "app/ui/commands/ImportTexture.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/catalog/CatalogServices.h"

namespace app {

using namespace document;

void LoadCustomImage(ImageLoaded onLoadImage, std::function<void()> onCancel, int maxSize) {
    const auto keep = [=](const Texture2DData& picked) {
        const Texture2DData picture = TextureUtils::ConvertToJpgIfNotTransparent(picked);
        const int width = picture.Texture->Width(), height = picture.Texture->Height();
        CatalogServices::Instance().addCustomPicture(picture.Texture, "", [=](const std::string& path) {
            if (!path.empty()) return onLoadImage(path, width, height, picture.Name);
            NotificationBox::Show(I18n::Translate("#PictureNotKept"), true);
            if (onCancel) onCancel();
        });
    };
    ImportTexture(keep, onCancel, maxSize);
}

}  // namespace app
