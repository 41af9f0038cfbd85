#include "engine/render/Window.h"

#include <gtest/gtest.h>

// Last, for X11 defines everyday words.
#include <SDL2/SDL.h>
#include <X11/Xlib.h>

// A person pastes into another program and closes that, while this one is busy.
TEST(Window, OutlivesWhoAskedForTheClipboard) {
    const auto window = engine::Window::Open("test", 200, 100);
    ASSERT_TRUE(window);
    ASSERT_EQ(SDL_SetClipboardText("text"), 0);
    SDL_PumpEvents();

    Display* other = XOpenDisplay(nullptr);
    const ::Window asking = XCreateSimpleWindow(other, DefaultRootWindow(other), 0, 0, 9, 9, 0, 0, 0);
    const Atom text = XInternAtom(other, "UTF8_STRING", False);
    XConvertSelection(other, XInternAtom(other, "CLIPBOARD", False), text, text, asking, CurrentTime);
    XSync(other, False);
    XCloseDisplay(other);

    for (int i = 0; i < 20; i++) SDL_PumpEvents(), SDL_Delay(5);
    EXPECT_TRUE(SDL_HasClipboardText());
}
