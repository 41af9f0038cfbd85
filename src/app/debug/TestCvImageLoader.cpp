/*
 * Lets one choose a photo, removes its background, writes the result as a PNG and shows both
 * pictures in the sheet. Init builds the sheet with the button that calls LoadImage, which passes
 * each texture to ShowPicture.
 */
#include "app/debug/TestCvImageLoader.h"

#include "app/ui/FileDialog.h"
#include "app/ui/toolbars/ToolbarButton.h"
#include "document/core/CustomFilters.h"
#include "document/core/TextureUtils.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Templates.h"

namespace app {

using namespace document;

void TestCvImageLoader::Init() {
    BottomSheetPopup::Init();
    InitTitle("Background removal");
    GetToolbar().Left().AddButton(
        Make<ToolbarButton>(Make<CustomActionCommand>([this] { LoadImage(); }, "LoadImage"), "#ChoosePhoto"));
    // Brings the parts that ShowPicture later finds by name, so it has to come before any photo is
    // loaded.
    Templates::Instantiate("Dialogs/background-removal-test", Instance());
    Show();
}

void TestCvImageLoader::LoadImage() {
    // The answer may come after the sheet is closed, so it is held weakly. In that case, or if the
    // file can't be read, nothing is written.
    FileDialog::Open("#ChoosePhoto", "Image Files", {"png", "jpg", "jpeg"}, [self = WeakRef(this)](const Path& file) {
        const auto photo = FileExists(file) ? TextureUtils::LoadFromDisk(file) : nullptr;
        if (!photo || !self || !self->Instance()) return;
        const auto result = TextureUtils::MatToTexture(CustomFilters::BR3(TextureUtils::TextureToMat(photo), 229, 3));
        WriteFile(ResultFile(), TextureUtils::SaveAsPng(result));
        self->ShowPicture("preImage", photo);
        self->ShowPicture("image", result);
    });
}

// At its own size where that fits.
void TestCvImageLoader::ShowPicture(const char* part, const Ref<Texture>& picture) const {
    SceneObject& image = *Instance()->Find(part);
    const Vec2 size(picture->Width(), picture->Height()), room = Rectangle::Of(image.Parent())->Size();
    image.Get<RawImage>()->SetTexture(picture);
    // A photo of 2000x1000 in a room of 1000x800 is scaled by min(1, .5, .8) = .5 to 1000x500.
    image.Get<Rectangle>()->SetSize(size * std::min({1.f, room.x / size.x, room.y / size.y}));
    image.SetActive(true);
}

}  // namespace app
