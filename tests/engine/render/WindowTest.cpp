/*
 * Tests how the window gets along with the desktop around it, mostly by playing the other side. A
 * second X connection stands in for another program, for the desktop's settings or for a window
 * manager, and SDL or the engine then has to notice what was done there. The two connections have
 * no common order, so that one is synced before the effect is looked for. The test of the large
 * window does without X and takes SDL's dummy driver.
 */
#include "engine/render/Window.h"

#include <gtest/gtest.h>

#include "engine/base/Frame.h"
#include "engine/input/WindowInput.h"
#include "engine/render/Graphics.h"

// Last, for X11 defines everyday words.
#include <SDL2/SDL.h>
#include <X11/XKBlib.h>
#include <X11/Xatom.h>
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
    // The sync before this has brought the request to the server, and closing the connection
    // destroys the asking window. SDL's answer thus goes to a window that is gone, an X error on
    // which Xlib's default handler ends the process.
    XCloseDisplay(other);

    // About 100 ms in all, for the request to arrive and the server's error to come back.
    for (int i = 0; i < 20; i++) SDL_PumpEvents(), SDL_Delay(5);
    EXPECT_TRUE(SDL_HasClipboardText());
}

// Small laptops, and large points on any screen. SDL's driver that shows nothing has one of 1024 x 768.
TEST(Window, OpensAsLargeAsTheScreenHasRoomFor) {
    // SDL reads this when its video starts, so it is set before the windows open and removed
    // after, or later windows could open without X.
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    const engine::Vec2 small = engine::Window::Open("test", 400, 300)->PixelSize(),
                       large = engine::Window::Open("test", 1280, 800)->PixelSize();
    unsetenv("SDL_VIDEODRIVER");
    EXPECT_EQ(small, engine::Vec2(400, 300));
    // 1280 is cut to the screen's 1024, and 800 to something from 701 to 767.
    EXPECT_EQ(large.x, 1024);
    EXPECT_LT(large.y, 768) << "its frame has a title";
    EXPECT_GT(large.y, 700);
}

TEST(Window, KnowsTheDesktopsPresentScale) {
    const auto window = engine::Window::Open("test", 200, 100);
    ASSERT_TRUE(window);
    Display* desktop = XOpenDisplay(nullptr);
    const char* found = XResourceManagerString(desktop);
    // Kept to be put back at the end, as the property belongs to the whole desktop and outlives
    // this test.
    const std::string before = found ? found : "";
    const auto set = [&](const std::string& settings) {
        XChangeProperty(desktop, DefaultRootWindow(desktop), XA_RESOURCE_MANAGER, XA_STRING, 8, PropModeReplace,
                        reinterpret_cast<const unsigned char*>(settings.data()), int(settings.size()));
        XSync(desktop, False);
    };
    for (const int scale : {1, 2}) {
        set("Xft.dpi:\t" + std::to_string(96 * scale) + "\n");
        // 96 dpi counts as scale 1 and 192 as 2. The window was open before either was set, so a
        // scale remembered from its opening would fail.
        EXPECT_EQ(window->PixelsPerPoint(), scale);
    }
    set(before);
    XCloseDisplay(desktop);
}

TEST(Window, LetsTheScreenLockWhenNobodyIsThere) {
    const auto window = engine::Window::Open("test", 200, 100);
    // SDL turns the screen saver off by default, so opening the window has to allow it again.
    EXPECT_TRUE(SDL_IsScreenSaverEnabled());
}

TEST(Window, TakesTheClickThatBringsItToTheFront) {
    const auto window = engine::Window::Open("test", 200, 100);
    ASSERT_TRUE(window);
    // Clicks from before are dropped, so that the one found at the end is the one sent here.
    SDL_PumpEvents(), SDL_FlushEvent(SDL_MOUSEBUTTONDOWN);
    Display* desktop = XOpenDisplay(nullptr);
    XEvent focus{}, press{};
    focus.type = FocusIn, press.type = ButtonPress;
    focus.xfocus.window = press.xbutton.window = ::Window(window->NativeHandle());
    focus.xfocus.detail = NotifyNonlinear, press.xbutton.button = Button1;
    // The focus goes first with the press right behind it, the order in which SDL by default
    // swallows the click. With no event mask, X delivers to the client that made the window.
    for (XEvent* each : {&focus, &press}) XSendEvent(desktop, each->xany.window, False, NoEventMask, each);
    XSync(desktop, False);
    SDL_PumpEvents();
    EXPECT_TRUE(SDL_HasEvent(SDL_MOUSEBUTTONDOWN));
    XCloseDisplay(desktop);
}

// Sticky Keys, for who can't hold two keys at once.
TEST(Window, AModifierThatWaitsForTheNextKeyCountsAsHeld) {
    using engine::Input, engine::Key;
    const auto window = engine::Window::Open("test", 200, 100);
    ASSERT_TRUE(window);
    const engine::WindowInput source(*window);
    Display* desktop = XOpenDisplay(nullptr);
    const auto latch = [&](bool isOn) {
        XkbLatchModifiers(desktop, XkbUseCoreKbd, ControlMask, isOn ? ControlMask : 0);
        XSync(desktop, False);
    };
    const auto push = [](Uint32 type, SDL_Keycode code) {
        SDL_Event event{.type = type};
        event.key.keysym.sym = code;
        SDL_PushEvent(&event);
    };
    for (const bool waits : {false, true}) {
        latch(waits);
        // These go straight into SDL's queue, and X never sees them; only the latch is set in X
        // itself.
        push(SDL_KEYDOWN, SDLK_LCTRL), push(SDL_KEYUP, SDLK_LCTRL);
        for (int i = 0; i < 3; i++) engine::Frame::Run();
        EXPECT_EQ(Input::IsHeld(Key::LeftControl), waits);
        // X didn't see the Z either and so won't use up the latch by itself; it is released by
        // hand. Control then goes up in the frame in which Z goes down. In the round without a
        // latch it was up long before, so WentUp is false.
        latch(false);
        push(SDL_KEYDOWN, SDLK_z), push(SDL_KEYUP, SDLK_z);
        engine::Frame::Run();
        EXPECT_TRUE(Input::WentDown(Key::Z));
        EXPECT_EQ(Input::WentUp(Key::LeftControl), waits) << "in the same frame, like that of a quick hand";
        engine::Frame::Run();
        EXPECT_FALSE(Input::IsHeld(Key::LeftControl));
    }
    XCloseDisplay(desktop);
}

TEST(Window, IsDrawnOnlyWhileItIsntMinimised) {
    const auto window = engine::Window::Open("test", 200, 100);
    ASSERT_TRUE(engine::Graphics::Start(*window));
    Display* desktop = XOpenDisplay(nullptr);
    const auto atom = [&](const char* name) { return XInternAtom(desktop, name, False); };
    for (const bool isMinimised : {false, true, false}) {
        // As a window manager would.
        const Atom hidden = atom("_NET_WM_STATE_HIDDEN");
        // The flag doubles as the number of atoms: one marks the window as hidden, none empties
        // the list.
        XChangeProperty(desktop, ::Window(window->NativeHandle()), atom("_NET_WM_STATE"), XA_ATOM, 32, PropModeReplace,
                        reinterpret_cast<const unsigned char*>(&hidden), isMinimised);
        XSync(desktop, False);
        SDL_PumpEvents();
        window->NoteUncovered();
        for (int i = 0; i < 20; i++) engine::Frame::Run();
        // A note still there after twenty frames tells that none was drawn. The third round checks
        // that drawing resumes.
        EXPECT_EQ(window->TakeUncovered(), isMinimised);
    }
    XCloseDisplay(desktop);
    engine::Graphics::Stop();
}
