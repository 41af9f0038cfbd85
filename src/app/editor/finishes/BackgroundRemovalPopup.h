#pragma once

#include "app/editor/finishes/BackgroundRemovalFiltersList.h"
#include "app/ui/gallery/GalleryController.h"
#include "app/ui/popups/BaseInfoPopup.h"

namespace app {

// Offers one of the user's photos with its light background taken away, in up to four ways.
class BackgroundRemovalPopup final : public BaseInfoPopup {
public:
    // The path of a picture of the user's, and its size in pixels.
    using Apply = std::function<void(const std::string& path, int width, int height)>;

    // `onApply` gets the chosen picture, cropped and stored anew; at once the photo itself when that is a PNG or has no
    // such background. It isn't called when the sheet is closed without a choice.
    static void Create(const std::string& texturePath, int oldTextureWidth, int oldTextureHeight, Apply onApply);

    BackgroundRemovalPopup(Ref<BackgroundRemovalFiltersList> filtersList, Apply onApply)
        : filtersList_(std::move(filtersList)), onApply_(std::move(onApply)) {}
    void DestroyPopup() override;

private:
    void Init() override;
    Toolbar& InitializeToolbar() override;
    float PreferredWidth() const override { return 600; }
    float PreferredHeight() const override { return 446; }
    void UpdateSize() override;
    void SetPreview();
    void OnDone();

    Ref<BackgroundRemovalFiltersList> filtersList_;
    Apply onApply_;
    WeakRef<SceneObject> preview_;
    Ref<GalleryController> galleryController_;
};

}  // namespace app
