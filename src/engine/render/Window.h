#pragma once

#include <memory>
#include <string>
#include <utility>

#include "engine/base/Maths.h"

struct SDL_Window;

namespace engine {

// What the application shows itself in: a window, or a picture of the same kind in memory that nobody sees.
// Its size in pixels is Camera::ScreenSize(), up to date in every frame's Input phase.
class Window {
public:
    // The size is meant in points: a screen with small pixels gives more of them, and a small one only what it has.
    // Without a display the answer is none, after a logged error.
    static std::unique_ptr<Window> Open(const std::string& title, int width, int height);
    // Off-screen; works without a window manager, and needs a display only when something is drawn.
    static std::unique_ptr<Window> OffScreen(int width, int height);
    ~Window();
    // Whether anything can be drawn here at all.
    static bool HasDisplay();
    Window(const Window&) = delete;

    // For the input: SDL's events belong to it. None off-screen. Whoever reads events also sees the window close.
    SDL_Window* Sdl() const { return sdl_; }
    Vec2 PixelSize() const;
    // 1 on an ordinary screen, 2 where a point is two pixels wide.
    float PixelsPerPoint() const;
    // While it fills a screen: the most pixels that this screen can show side by side. Else 0.
    int FullScreenWidth() const;
    bool IsMinimised() const;
    // Which of SDL's modifiers (KMOD_...) Sticky Keys hold for the next key, though a hand has released them.
    int StuckModifiers() const;
    // Before all others, also when it was minimised.
    void BringToFront();

    // Asks the window for its size; a new one goes to Camera::SetScreenSize. Off-screen windows are resized by hand.
    void Update();
    void Resize(int width, int height);

    // Another window lay over a part of it and left its remains there.
    void NoteUncovered() { isUncovered_ = true; }
    // For the renderer: whether that happened since it last asked.
    bool TakeUncovered() { return std::exchange(isUncovered_, false); }
    // For the renderer: the system's own handle.
    void* NativeHandle() const;

private:
    Window() = default;

    SDL_Window* sdl_ = nullptr;
    Vec2 size_{0};
    bool isUncovered_ = false;
};

}  // namespace engine
