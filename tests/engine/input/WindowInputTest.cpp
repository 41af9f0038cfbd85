/*
 * Puts made-up events into SDL's own queue and checks what the window's input source makes of
 * them. The source isn't called directly: running a frame while it exists turns queued events into
 * input, or into a change its subscribers hear of. Two helpers fill in the fields a test needs and
 * leave the rest zero. SDL's queue and the input outlive a single step, so the long test resets
 * the input between its parts.
 */
#include "engine/input/WindowInput.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>
#include <signal.h>

#include "engine/base/Frame.h"
#include "engine/canvas/EventSystem.h"
#include "engine/input/Input.h"
#include "engine/render/Window.h"
#include "engine/scene/Camera.h"

using namespace engine;

namespace {

// SDL copies the event into its queue, so the address of a parameter is good enough.
void Push(SDL_Event event) { SDL_PushEvent(&event); }

SDL_Event Button(Uint32 type, Uint8 button, int x, int y, Uint32 mouse = 0) {
    SDL_Event event{.type = type};
    event.button.which = mouse, event.button.button = button, event.button.x = x, event.button.y = y;
    return event;
}

SDL_Event KeyEvent(Uint32 type, SDL_Keycode code, bool isRepeated = false) {
    SDL_Event event{.type = type};
    event.key.keysym.sym = code, event.key.repeat = isRepeated;
    return event;
}

}  // namespace

// With SDL's driver that shows nothing, so it runs anywhere.
TEST(WindowInput, TurnsTheWindowsEventsIntoInput) {
    // Has to come before the window opens, since SDL chooses its video driver when video starts.
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    Input::Reset();
    const auto window = Window::Open("test", 400, 300);
    ASSERT_TRUE(window);
    WindowInput source(*window);
    Frame::Run();
    EXPECT_EQ(Camera::ScreenSize(), Vec2(400, 300));
    EXPECT_FALSE(SDL_IsTextInputActive()) << "an input method would take the letters";
    // Typed right after the tap on a field, before SDL knows of that.
    SDL_Event capital = KeyEvent(SDL_KEYDOWN, SDLK_b), shortcut = KeyEvent(SDL_KEYDOWN, SDLK_c);
    capital.key.keysym.mod = KMOD_LSHIFT, shortcut.key.keysym.mod = KMOD_LCTRL;
    // Without an input method the key presses themselves are turned into text: 4, then B because
    // of Shift. Control with C is a shortcut and Return no letter, so neither types anything.
    Push(KeyEvent(SDL_KEYDOWN, SDLK_4)), Push(capital), Push(shortcut), Push(KeyEvent(SDL_KEYDOWN, SDLK_RETURN));
    for (const SDL_Keycode pad : {SDLK_KP_9, SDLK_KP_PERIOD, SDLK_KP_0}) {
        SDL_Event pressed = KeyEvent(SDL_KEYDOWN, pad);
        // With Num Lock on, the number pad types 9, the period and 0.
        pressed.key.keysym.mod = KMOD_NUM;
        Push(pressed);
    }
    Frame::Run();
    EXPECT_EQ(Input::TypedText(), "4B9.0");
    Input::Reset();
    const auto field = SceneObject::Create("Field");
    // A focused field turns SDL's text input on with the next frame. From then on letters come as
    // text events, and the keys pressed below type nothing themselves.
    EventSystem::SetFocused(field.Get());
    Frame::Run();
    EXPECT_TRUE(SDL_IsTextInputActive());

    // Clears what opening the window may have left, so that the next answer comes from the pushed
    // event. Asking clears it again, as the second question shows.
    window->TakeUncovered();
    SDL_Event uncovered{.type = SDL_WINDOWEVENT};
    uncovered.window.event = SDL_WINDOWEVENT_EXPOSED;
    Push(uncovered);
    Frame::Run();
    EXPECT_TRUE(window->TakeUncovered());
    EXPECT_FALSE(window->TakeUncovered());

    // SDL counts rows from the top: row 0 of 300 becomes 300 - 1 - 0 = 299.
    Push(Button(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_MIDDLE, 10, 0));
    Push(KeyEvent(SDL_KEYDOWN, SDLK_z)), Push(KeyEvent(SDL_KEYDOWN, SDLK_KP_7)), Push(KeyEvent(SDL_KEYDOWN, SDLK_5));
    // The repeat adds no second Digit5 to the keys that went down.
    Push(KeyEvent(SDL_KEYDOWN, SDLK_5, true));
    Push(KeyEvent(SDL_KEYDOWN, SDLK_F5));              // unknown ones are left out
    SDL_Event russian = KeyEvent(SDL_KEYDOWN, 0x444);  // where others have A
    // The letter is none the input knows, so the key's place on the keyboard decides.
    russian.key.keysym.scancode = SDL_SCANCODE_A;
    Push(russian);
    SDL_Event text{.type = SDL_TEXTINPUT};
    SDL_strlcpy(text.text.text, "\xc3\xa9", sizeof text.text.text);
    Push(text);
    SDL_Event wheel{.type = SDL_MOUSEWHEEL};
    wheel.wheel.preciseY = 1.5f;
    Push(wheel);
    Frame::Run();
    EXPECT_EQ(Input::MousePosition(), Vec2(10, 299));  // counted from the bottom
    EXPECT_TRUE(Input::WentDown(MouseButton::Middle));
    EXPECT_EQ(Input::KeysWentDown(), (std::vector{Key::Z, Key::Pad7, Key::Digit5, Key::A}));
    EXPECT_EQ(Input::TypedText(), "\xc3\xa9");
    EXPECT_EQ(Input::Wheel(), Vec2(0, 1.5f));
    SDL_Event otherWindow{.type = SDL_WINDOWEVENT};
    otherWindow.window.event = SDL_WINDOWEVENT_FOCUS_LOST;
    Push(otherWindow);
    Frame::Run();
    EXPECT_FALSE(Input::IsHeld(MouseButton::Middle)) << "the other window hears of its release, not this one";

    // A finger counts once: as the mouse on a desktop, as a finger on a phone.
    for (const bool isPhone : {false, true}) {
        Input::Reset();
        Input::SetMouseIsFinger(isPhone);
        SDL_Event finger{.type = SDL_FINGERDOWN};
        finger.tfinger.fingerId = 77, finger.tfinger.x = 0.5f, finger.tfinger.y = 0.25f;
        Push(finger);
        // SDL reports a touch a second time as a mouse with this id, here at the same spot: 0.5 *
        // 400 = 200 and 0.25 * 300 = 75. The desktop takes this one and the phone the finger,
        // whose height from the bottom is 300 - 75 = 225.
        Push(Button(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_LEFT, 200, 75, SDL_TOUCH_MOUSEID));
        Frame::Run();
        EXPECT_EQ(Input::Touches().size(), size_t(isPhone));
        EXPECT_EQ(Input::IsHeld(MouseButton::Left), !isPhone);
        if (isPhone) EXPECT_EQ(Input::Touches()[0].position, Vec2(200, 225));
    }

    Input::Reset();
}

// A quit event and two signals all end up as the same wish to close.
TEST(WindowInput, ClosesWhenTheProgramIsToEnd) {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    const auto window = Window::Open("test", 400, 300);
    ASSERT_TRUE(window);
    WindowInput source(*window);
    int closed = 0;
    const auto closing = source.Changed.Subscribe(
        [&](WindowInput::Change change) { closed += change == WindowInput::Change::CloseWished; });
    Push({.type = SDL_QUIT});
    Frame::Run();
    EXPECT_EQ(closed, 1);
    // This signal would end the process by default. Here it has to become a change instead, which
    // is looked for after the next frame.
    raise(SIGTERM);
    Frame::Run();
    EXPECT_EQ(closed, 2);
    raise(SIGHUP);  // its terminal has been closed
    Frame::Run();
    EXPECT_EQ(closed, 3);
}
