#include <chrono>
#include <cstdio>
#include <thread>

#include "app/shell/App.h"
#include "app/shell/FirstPicture.h"
#include "app/shell/Main.h"
#include "app/shell/Screens.h"
#include "document/core/Device.h"
#include "document/core/Settings.h"
#include "document/core/StartValues.h"
#include "engine/base/Clock.h"
#include "engine/base/Frame.h"
#include "engine/input/Input.h"
#include "engine/input/WindowInput.h"
#include "engine/native/Native.h"
#include "engine/render/Graphics.h"
#include "engine/render/Window.h"
#include "engine/resources/Preferences.h"

using namespace app;

int main(int count, char** arguments) {
    const StartValues start = StartValues::Apply({arguments + 1, arguments + count});
    if (!start.error.empty()) {
        std::fprintf(stderr, "%s\n", start.error.c_str());
        return 2;
    }
    Native::Use(MakeDesktopNative());
    Secrets::UseKeyring(true);

    const bool isPhone = Device::IsMobile() && Device::IsPhone();
    const auto window = isPhone ? Window::Open(Settings::AppName(), 412, 892) : Window::Open(Settings::AppName(), 1280, 800);
    if (!window || !Graphics::Start(*window)) return 1;
    Device::SetFacts({.dpi = 96 * window->PixelsPerPoint()});
    Input::SetMouseIsFinger(Device::IsMobile());

    RegisterScreens();
    Main& main = Main::Create();
    bool isOpen = true;
    const auto quitting = App::QuitWished.Subscribe([&] { isOpen = false; });
    WindowInput input(*window);
    const auto changes = input.Changed.Subscribe([&](WindowInput::Change change) {
        if (change == WindowInput::Change::CloseWished) App::CheckModified([] { App::Quit(); });
        if (change == WindowInput::Change::Hidden) main.Pause();
        if (change == WindowInput::Change::Shown) main.Resume();
    });
    if (!start.link.empty()) App::ForceNavigate(App::FormatProjectUrl(start.link));

    if (!start.picture.empty()) StartRoutine(RoutineHost(), TakeFirstPicture(start.picture));

    double before = Clock::Steady();
    while (isOpen) {
        const double now = Clock::Steady();
        Frame::Run(float(now - before));
        before = now;
        const double rest = 1.0 / Device::TargetFrameRate() - (Clock::Steady() - now);
        if (rest > 0) std::this_thread::sleep_for(std::chrono::duration<double>(rest));
    }
    main.Quit();
    main.Owner().Destroy();
    Frame::Run();
    Graphics::Stop();
    return 0;
}
