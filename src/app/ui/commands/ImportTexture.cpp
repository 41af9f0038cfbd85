#include "app/ui/commands/ImportTexture.h"

#include <filesystem>

#include "app/ui/popups/NotificationBox.h"
#include "engine/base/Files.h"
#include "engine/native/Native.h"
#include "engine/resources/Pictures.h"

namespace app {

using namespace document;

void ImportTexture::Click() {
    const auto answered = [self = Ref(this)](const std::optional<Path>& file) {
        if (file) self->OnImage(*file);
        else if (self->cancelled_) self->cancelled_();
    };
    if (!Native::Get().PickPicture(I18n::Translate("#ChoosePhoto"), answered)) Refuse("#NoPicturePicker");
}

void ImportTexture::OnImage(const Path& file) const {
    constexpr uintmax_t kLargestFile = 200 << 20;
    std::error_code error;
    const uintmax_t length = std::filesystem::file_size(file, error);  // fails for pipes and devices
    if (!error && length > kLargestFile) return Refuse("#PictureTooLarge");
    const auto bytes = error ? std::nullopt : ReadFile(file);
    const Vec2 size = bytes ? Pictures::SizeOf(*bytes) : Vec2(0);
    const float longer = std::max(size.x, size.y);
    if (longer > Pictures::kLargestSide || size.x * size.y > Pictures::kMostPixels) return Refuse("#PictureTooLarge");

    const std::string name = file.filename().string();
    const auto picture = longer > 0 ? Pictures::Decode(*bytes, name) : nullptr;
    if (!picture || picture->IsEmpty()) return Refuse("#PictureUnreadable");
    if (longer > float(maxSize_)) {
        const auto scaled = [&](int side) { return std::max(1, Round(float(side) * float(maxSize_) / longer)); };
        TextureUtils::Shrink(*picture, scaled(picture->Width()), scaled(picture->Height()));
    }
    picked_({picture, name});
}

void ImportTexture::Refuse(const char* why) const {
    NotificationBox::Show(I18n::Translate(why), true);
    if (cancelled_) cancelled_();
}

}  // namespace app
