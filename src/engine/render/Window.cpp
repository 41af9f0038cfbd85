#include "engine/render/Window.h"

#include <signal.h>

#include <algorithm>
#include <cstdlib>

#include "engine/base/Log.h"
#include "engine/scene/Camera.h"

// Last, for X11 defines everyday words.
#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h>
#include <X11/XKBlib.h>
#include <X11/Xlib.h>

namespace engine {

namespace {

// SDL closes the window when the system asks the program to end. Whoever closes its terminal asks for that too.
void CloseWithTerminal() {
    struct sigaction before {};
    if (sigaction(SIGHUP, nullptr, &before) == 0 && before.sa_handler == SIG_DFL)
        signal(SIGHUP, [](int) { raise(SIGTERM); });
}

// Else Xlib ends the program, as when a window has gone that asked for the clipboard.
void OutliveErrors() {
    XSetErrorHandler([](Display* display, XErrorEvent* error) {
        char text[200] = "";
        XGetErrorText(display, error->error_code, text, sizeof text);
        return Log::Warning("X11: " + std::string(text)), 0;
    });
}

}  // namespace

std::unique_ptr<Window> Window::Open(const std::string& title, int width, int height) {
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "x11");
    SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, "1");  // who composes Chinese sees it before it is typed
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // who comes back from another window clicks once
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
        Log::Error("No window: " + std::string(SDL_GetError()));
        return nullptr;
    }
    CloseWithTerminal(), OutliveErrors();
    std::unique_ptr<Window> window(new Window());
    window->sdl_ = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                                    SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI | SDL_WINDOW_HIDDEN);
    if (!window->sdl_) {
        Log::Error("No window: " + std::string(SDL_GetError()));
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        return nullptr;
    }
    // What a small screen has no room for would lie beyond its edge.
    constexpr float kTitle = 40;  // points, of the frame
    const float scale = window->PixelsPerPoint();
    width = Round(width * scale), height = Round(height * scale);
    if (SDL_Rect room; SDL_GetDisplayUsableBounds(SDL_GetWindowDisplayIndex(window->sdl_), &room) == 0)
        width = std::min(width, room.w), height = std::min(height, room.h - Round(kTitle * scale));
    window->Resize(width, height);
    SDL_SetWindowPosition(window->sdl_, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED);
    SDL_ShowWindow(window->sdl_);
    window->Update();
    return window;
}

std::unique_ptr<Window> Window::OffScreen(int width, int height) {
    std::unique_ptr<Window> window(new Window());
    window->Resize(width, height);
    return window;
}

bool Window::HasDisplay() {
    // Kept open: a virtual display starts anew when its last user leaves, and can't be reached meanwhile.
    static Display* display = nullptr;
    if (!display) display = XOpenDisplay(nullptr);
    return display != nullptr;
}

Window::~Window() {
    if (!sdl_) return;
    SDL_DestroyWindow(sdl_);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

Vec2 Window::PixelSize() const {
    if (!sdl_) return size_;
    int width = 0, height = 0;
    SDL_GetWindowSizeInPixels(sdl_, &width, &height);
    return {width, height};
}

// X11 counts in pixels; how large its points are is a setting of the desktop.
float Window::PixelsPerPoint() const {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!sdl_ || !SDL_GetWindowWMInfo(sdl_, &info) || info.subsystem != SDL_SYSWM_X11) return 1;
    // A connection only knows the settings from when it was opened.
    Display* desktop = XOpenDisplay(DisplayString(info.info.x11.display));
    if (!desktop) return 1;
    const char* dpi = XGetDefault(desktop, "Xft", "dpi");
    const float scale = dpi ? std::strtof(dpi, nullptr) / 96 : 1;
    XCloseDisplay(desktop);
    return scale >= 1 && scale <= 4 ? scale : 1;
}

int Window::FullScreenWidth() const {
    SDL_DisplayMode widest{};  // the modes are sorted by their width
    if (sdl_ && (SDL_GetWindowFlags(sdl_) & SDL_WINDOW_FULLSCREEN))
        SDL_GetDisplayMode(SDL_GetWindowDisplayIndex(sdl_), 0, &widest);
    return widest.w;
}

bool Window::IsMinimised() const { return sdl_ && (SDL_GetWindowFlags(sdl_) & SDL_WINDOW_MINIMIZED); }

void Window::BringToFront() {
    if (!sdl_) return;
    if (IsMinimised()) SDL_RestoreWindow(sdl_);
    SDL_RaiseWindow(sdl_);
}

void Window::Update() {
    if (const Vec2 size = PixelSize(); size != Camera::ScreenSize() && size.x > 0 && size.y > 0)
        Camera::SetScreenSize(size);
}

void Window::Resize(int width, int height) {
    size_ = {width, height};
    if (sdl_) SDL_SetWindowSize(sdl_, width, height);
    Update();
}

int Window::StuckModifiers() const {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    XkbStateRec state{};
    if (!sdl_ || !SDL_GetWindowWMInfo(sdl_, &info) || info.subsystem != SDL_SYSWM_X11 ||
        XkbGetState(info.info.x11.display, XkbUseCoreKbd, &state) != Success)
        return 0;
    const int stuck = state.latched_mods | state.locked_mods;
    return (stuck & ControlMask ? KMOD_CTRL : 0) | (stuck & ShiftMask ? KMOD_SHIFT : 0);
}

void* Window::NativeHandle() const {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    const bool isX11 = sdl_ && SDL_GetWindowWMInfo(sdl_, &info) && info.subsystem == SDL_SYSWM_X11;
    return isX11 ? reinterpret_cast<void*>(info.info.x11.window) : nullptr;
}

}  // namespace engine
