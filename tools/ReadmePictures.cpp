// tool_ReadmePictures PACKAGE FOLDER: the pictures of the README, as the application's window shows them. Needs a
// display.

#include <cstdio>

#include "Stage.h"
#include "app/editor/catalog_ui/AddFurniture.h"
#include "app/start/Application.h"
#include "document/core/Device.h"
#include "document/core/I18n.h"
#include "document/core/TextureUtils.h"
#include "engine/render/Graphics.h"
#include "engine/scene/Camera.h"

using namespace stage;

namespace {

// Takes one screenshot for each entry of kShots and writes it smaller into the given folder.
// Graphics and the window are shared by all shots, while Take sets the size and kind of device and
// starts a new application for each.
constexpr int kHeight = 800, kSavedHeight = 500;

constexpr struct Shot {
    const char *name, *home, *view;
    bool isPhone = false;  // with the catalog open
} kShots[] = {{"plan.jpg", "NewProjects/Tutorial/project.kveproj", "Plan2DView"},
              {"phone.jpg", "Designs/NightGardenBedroom/project.xml", "PanoramaView", true}};

void Take(const Shot& shot, Window& window, const Path& package, const Path& folder) {
    const int width = shot.isPhone ? 384 : 1280;
    // Window, camera, device and language are set before the application is made, so that it
    // starts with them.
    window.Resize(width, kHeight);
    Camera::SetScreenSize({width, kHeight});
    Device::SetKind(shot.isPhone ? Device::Kind::Phone : Device::Kind::Desktop);
    I18n::SetCultureName("en-GB");
    // Declared before the application, so the folder outlives it.
    const TemporaryFolder own;
    const Application application({.folder = own.Get(), .seed = 1});
    Frames(8);
    Open(package / shot.home, shot.view);
    if (shot.isPhone) Make<AddFurniture>()->Click();
    Frames(24);
    const Ref<Texture> picture = Graphics::TakeScreenshot();
    // Both sides shrink by the same factor: 1280 by 800 becomes 800 by 500, and 384 by 800 becomes
    // 240 by 500.
    if (picture) TextureUtils::Shrink(*picture, width * kSavedHeight / kHeight, kSavedHeight);
    Write(folder / shot.name, picture);
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "usage: %s PACKAGE FOLDER\n", arguments[0]);
        return 2;
    }
    const auto window = Window::OffScreen(1280, kHeight);
    if (!Graphics::Start(*window)) return 1;
    const bool isDone = Guarded("README pictures", [&] {
        for (const Shot& shot : kShots) Take(shot, *window, arguments[1], arguments[2]);
    });
    // Reached after a failed shot too, since the result is only returned below.
    Graphics::Stop();
    return isDone ? 0 : 1;
}
