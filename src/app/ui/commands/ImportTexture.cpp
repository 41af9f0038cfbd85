/*
 * Lets the person pick a picture and ends in `picked` or, if there is none, in `cancelled` when
 * that is given. Read() checks, decodes, shrinks and turns the file; it returns an empty text on
 * success, else the key of the notice to show.
 */
#include "app/ui/commands/ImportTexture.h"

#include <filesystem>

#include "app/ui/popups/NotificationBox.h"
#include "document/core/I18n.h"
#include "document/core/ReadingOrder.h"
#include "engine/base/Files.h"
#include "engine/input/Input.h"
#include "engine/native/Native.h"
#include "engine/resources/Pictures.h"

namespace app {

using namespace document;

namespace {

// Gives the reason why there is none.
std::string Read(const Path& file, int maxSize, Texture2DData& read) {
    constexpr uintmax_t kLargestFile = 200 << 20;
    std::error_code error;
    const uintmax_t length = std::filesystem::file_size(file, error);  // fails for pipes and devices
    if (!error && length > kLargestFile) return "#PictureTooLarge";
    // A file whose length can't be told is not opened; its size stays 0 and it ends as unreadable.
    const auto bytes = error ? std::nullopt : ReadFile(file);
    const Vec2 size = bytes ? Pictures::SizeOf(*bytes) : Vec2(0);
    const float longer = std::max(size.x, size.y);
    // Judged before decoding, so that an oversized picture is never unpacked into memory.
    if (longer > Pictures::kLargestSide || size.x * size.y > Pictures::kMostPixels) return "#PictureTooLarge";

    const std::string name = file.filename().string();
    const auto picture = longer > 0 ? Pictures::Decode(*bytes, name) : nullptr;
    if (!picture || picture->IsEmpty()) return "#PictureUnreadable";
    if (longer > float(maxSize)) {
        // With `maxSize` 1000, 4000 by 3000 becomes 1000 by 750. At least 1 is kept, or a very
        // narrow side would round to 0.
        const auto scaled = [&](int side) { return std::max(1, Round(float(side) * float(maxSize) / longer)); };
        TextureUtils::Shrink(*picture, scaled(picture->Width()), scaled(picture->Height()));
    }
    Pictures::TurnUpright(*picture, *bytes);
    read = {picture, name};
    return "";
}

}  // namespace

void ImportTexture(std::function<void(const Texture2DData&)> picked, std::function<void()> cancelled, int maxSize) {
    const auto refuse = [cancelled](const std::string& why) {
        NotificationBox::Show(I18n::Translate(why), true);
        if (cancelled) cancelled();
    };
    // Captures copies, so the answer may come after this function has returned.
    const auto answered = [=](const std::optional<Path>& file) {
        Texture2DData picture;
        // Without a file the fault stays empty, which leads past `picked` to `cancelled`.
        if (const std::string fault = file ? Read(*file, maxSize, picture) : ""; !fault.empty()) refuse(fault);
        else if (file) picked(picture);
        else if (cancelled) cancelled();
    };
    Input::SkipSecondPress();  // it would ask once more
    if (!Native::Get().PickPicture(ToReadingOrder(I18n::Translate("#ChoosePhoto")), answered))
        refuse("#NoPicturePicker");
}

}  // namespace app
