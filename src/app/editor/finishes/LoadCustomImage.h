#pragma once

#include <functional>
#include <string>

namespace app {

// The path for a finish, the size in pixels as it was kept, and the name of the picked file.
using ImageLoaded = std::function<void(const std::string& path, int width, int height, const std::string& fileName)>;

constexpr int kCustomImageSize = 1024;

// Lets the person pick a picture, scales it down and keeps it among their own, so that it outlives its file. One that
// can't be read or kept gets a notice and counts as not picked. Its longer side has at most `maxSize` pixels.
// Nothing is called when they have left the project meanwhile, or opened one.
void LoadCustomImage(ImageLoaded onLoadImage, std::function<void()> onCancel = nullptr, int maxSize = kCustomImageSize);
// The same for a picture that covers something: it lies on white, as nothing would be seen through it.
void LoadCustomFinish(ImageLoaded onLoadImage);

}  // namespace app
