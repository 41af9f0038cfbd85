/*
 * Takes a picture from the system's picker to a stored copy among the person's own pictures. Both
 * public functions end in Load, which hands the import one callback for a picture and one for
 * giving up. A picture is whitened if asked, converted, then stored, and its new path goes to the
 * caller. Both callbacks first test whether the project is still the awaited one.
 */
#include "app/editor/finishes/LoadCustomImage.h"

#include "app/editor/session/ProjectController.h"
#include "app/ui/commands/ImportTexture.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/catalog/CatalogServices.h"

namespace app {

using namespace document;

namespace {

void Load(ImageLoaded onLoadImage, std::function<void()> onCancel, int maxSize, bool isOpaque) {
    // The system's picker may stay open while the person leaves the project for another one.
    const bool hadProject = ProjectController::Instance();
    // The weak reference lets the project close while the picker is open. If none was open at the
    // start, none may be open now.
    const auto isAwaited = [hadProject, project = WeakRef(ProjectController::Instance())] {
        return hadProject ? project && project.Get() == ProjectController::Instance() : !ProjectController::Instance();
    };
    const auto cancel = [=] {
        if (onCancel && isAwaited()) onCancel();
    };
    const auto keep = [=](const Texture2DData& picked) {
        if (!isAwaited()) return;
        // This changes the picked texture itself, and has to precede the conversion, which depends
        // on transparency.
        if (isOpaque) TextureUtils::PutOnWhite(*picked.Texture);
        const Texture2DData picture = TextureUtils::ConvertToJpgIfNotTransparent(picked);
        const int width = picture.Texture->Width(), height = picture.Texture->Height();
        CatalogServices::Instance().addCustomPicture(picture.Texture, "", [=](const std::string& path) {
            // An empty path means that storing failed.
            if (!path.empty()) return onLoadImage(path, width, height, picture.Name);
            NotificationBox::Show(I18n::Translate("#PictureNotKept"), true);
            cancel();
        });
    };
    ImportTexture(keep, cancel, maxSize);
}

}  // namespace

void LoadCustomImage(ImageLoaded onLoadImage, std::function<void()> onCancel, int maxSize) {
    Load(std::move(onLoadImage), std::move(onCancel), maxSize, false);
}

void LoadCustomFinish(ImageLoaded onLoadImage) { Load(std::move(onLoadImage), nullptr, kCustomImageSize, true); }

}  // namespace app
