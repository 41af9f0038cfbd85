/*
 * Once a frame, when Input polls, takes SDL's waiting events and hands them to Input in its own
 * terms: pixels from the bottom left, its own keys and buttons. Changes of the window itself go
 * out through Changed instead. Before the events are taken, SDL's text input is brought in line
 * with what has the focus; while it is off, TextOf makes text of plain key presses. Releases of
 * stuck modifiers wait in stuck_ from one frame to the next.
 */
#include "engine/input/WindowInput.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <optional>

#include "engine/base/Text.h"
#include "engine/canvas/EventSystem.h"
#include "engine/canvas/Rectangle.h"
#include "engine/input/Input.h"
#include "engine/render/Window.h"

namespace engine {

namespace {

std::optional<Key> ToKey(SDL_Keysym pressed) {
    const SDL_Keycode code = pressed.sym;
    // clang-format off
    static const std::pair<SDL_Keycode, Key> keys[] = {
        {SDLK_ESCAPE, Key::Escape},     {SDLK_AC_BACK, Key::Escape},     {SDLK_RETURN, Key::Return},
        {SDLK_TAB, Key::Tab},           {SDLK_SPACE, Key::Space},        {SDLK_BACKSPACE, Key::Backspace},
        {SDLK_DELETE, Key::Delete},     {SDLK_CLEAR, Key::Clear},        {SDLK_KP_CLEAR, Key::Clear},
        {SDLK_HOME, Key::Home},         {SDLK_END, Key::End},            {SDLK_PAGEUP, Key::PageUp},
        {SDLK_PAGEDOWN, Key::PageDown}, {SDLK_LEFT, Key::Left},          {SDLK_RIGHT, Key::Right},
        {SDLK_UP, Key::Up},             {SDLK_DOWN, Key::Down},          {SDLK_LSHIFT, Key::LeftShift},
        {SDLK_RSHIFT, Key::RightShift}, {SDLK_LCTRL, Key::LeftControl},  {SDLK_RCTRL, Key::RightControl},
        {SDLK_LALT, Key::LeftAlt},      {SDLK_RALT, Key::RightAlt},      {SDLK_LGUI, Key::LeftCommand},
        {SDLK_RGUI, Key::RightCommand}, {SDLK_KP_0, Key::Pad0},          {SDLK_KP_PERIOD, Key::PadPeriod},
        {SDLK_KP_ENTER, Key::PadEnter}};
    // clang-format on
    const auto after = [&](SDL_Keycode first, Key key) { return Key(int(key) + int(code - first)); };
    // Letters and digits count on from the first of their row, so Key must keep them in sequence:
    // SDLK_c is 2 after SDLK_a and gives Key::C.
    if (code >= SDLK_a && code <= SDLK_z) return after(SDLK_a, Key::A);
    if (code >= SDLK_0 && code <= SDLK_9) return after(SDLK_0, Key::Digit0);
    if (code >= SDLK_KP_1 && code <= SDLK_KP_9) return after(SDLK_KP_1, Key::Pad1);
    for (const auto& [sdl, key] : keys)
        if (sdl == code) return key;
    // Russian, Greek, Arabic and others have letters of their own there: then its place on the keyboard counts.
    constexpr SDL_Keycode kLastLatin = 0x24f;
    // The key in the place of S tells the layout: a Russian one gives 0x44b there, above 0x24f. So
    // a key that bears a punctuation mark in such a layout still goes by its place.
    const bool isForeign = std::max(code, SDL_GetKeyFromScancode(SDL_SCANCODE_S)) > kLastLatin;
    if (isForeign && !(code & SDLK_SCANCODE_MASK) && pressed.scancode >= SDL_SCANCODE_A &&
        pressed.scancode <= SDL_SCANCODE_Z)
        return Key(int(Key::A) + int(pressed.scancode - SDL_SCANCODE_A));
    return {};
}

// Input methods begin a frame after the tap on what is written in. Who types sooner is heard as well.
std::string TextOf(SDL_Keysym pressed) {
    const SDL_Keycode code = pressed.sym;
    // With text input on, the same press arrives as SDL_TEXTINPUT too and would be typed twice.
    // Together with Ctrl, Alt or the like it isn't plain text.
    if (SDL_IsTextInputActive() || (pressed.mod & (KMOD_CTRL | KMOD_ALT | KMOD_GUI | KMOD_MODE))) return "";
    if (code >= SDLK_KP_1 && code <= SDLK_KP_PERIOD && (pressed.mod & KMOD_NUM))
        return std::string(1, "1234567890."[code - SDLK_KP_1]);
    const bool isLetter = code >= SDLK_a && code <= SDLK_z, hasShift = pressed.mod & KMOD_SHIFT;
    // What Shift makes of a digit or a mark depends on the layout, which the key code doesn't
    // tell, so nothing is typed. Codes above 0xffff, such as those of arrows, don't fit one
    // char16_t.
    if (code < SDLK_SPACE || code == SDLK_DELETE || code > 0xffff || (hasShift && !isLetter)) return "";
    // Shift and Caps Lock cancel each other.
    const bool isCapital = isLetter && hasShift != bool(pressed.mod & KMOD_CAPS);
    return FromUtf16(std::u16string(1, char16_t(isCapital ? code - SDLK_a + 'A' : code)));
}

int ModifierOf(Key key) {
    if (key == Key::LeftControl || key == Key::RightControl) return KMOD_CTRL;
    return key == Key::LeftShift || key == Key::RightShift ? KMOD_SHIFT : 0;
}

std::optional<MouseButton> ToButton(int number) {
    switch (number) {
        case SDL_BUTTON_LEFT: return MouseButton::Left;
        case SDL_BUTTON_MIDDLE: return MouseButton::Middle;
        case SDL_BUTTON_RIGHT: return MouseButton::Right;
        default: return {};
    }
}

}  // namespace

// The subscription keeps `this`, so the object has to stay where it was made.
WindowInput::WindowInput(Window& window) : window_(window), polling_(Input::Polling().Subscribe([this] { Poll(); })) {}

// An input method for Chinese takes letters for itself, so it only works where somebody writes.
void WindowInput::FollowWriting() {
    const Ref<SceneObject> written = EventSystem::Focused();
    if (bool(written) != bool(SDL_IsTextInputActive())) written ? SDL_StartTextInput() : SDL_StopTextInput();
    const Rectangle* area = written ? Rectangle::Of(written.Get()) : nullptr;
    if (!area || area->ScreenRect() == writtenArea_) return;
    writtenArea_ = area->ScreenRect();
    int width = 1, height = 1;
    SDL_GetWindowSize(window_.Sdl(), &width, &height);
    // SDL wants window units, not pixels, counted from the top. With 1200 pixels on a height of
    // 600, scale.y is 0.5, and a top edge at 300 becomes (1200 - 300) * 0.5 = 450.
    const Vec2 size = window_.PixelSize(), scale = Vec2(width, height) / size;
    const SDL_Rect place{int(writtenArea_.x * scale.x), int((size.y - writtenArea_.Top()) * scale.y),
                         int(writtenArea_.width * scale.x), int(writtenArea_.height * scale.y)};
    SDL_SetTextInputRect(&place);  // what is being composed stands below
}

void WindowInput::Poll() {
    window_.Update();
    if (!window_.Sdl()) return;
    FollowWriting();
    int width = 1, height = 1;
    SDL_GetWindowSize(window_.Sdl(), &width, &height);
    const Vec2 size = window_.PixelSize();
    // SDL's mouse counts rows from the top, hence the 1: on 600 rows at equal scale, y 599 becomes
    // 0 and y 0 becomes 599. Fingers come as shares from 0 to 1 and need none.
    const auto pixels = [&](float x, float y) {
        return Vec2(x * size.x / float(width), size.y - 1 - y * size.y / float(height));
    };
    const auto fingerPixels = [&](const SDL_TouchFingerEvent& finger) {
        return Vec2(finger.x * size.x, (1 - finger.y) * size.y);
    };
    // SDL makes a mouse of the first finger as well.
    const bool hasFingers = Input::MouseIsFinger();
    // Without this, one tap would act both as a finger and as a button. Where fingers don't count,
    // the made-up mouse passes and the finger events are dropped.
    const auto isReal = [&](Uint32 mouse) { return !hasFingers || mouse != SDL_TOUCH_MOUSEID; };

    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        switch (event.type) {
            // LetGo goes before Raise, so that the lifting is already handed over when listeners
            // act.
            case SDL_QUIT: Input::LetGo(), Changed.Raise(Change::CloseWished); break;
            case SDL_WINDOWEVENT:
                switch (event.window.event) {
                    case SDL_WINDOWEVENT_EXPOSED: window_.NoteUncovered(); break;
                    case SDL_WINDOWEVENT_MINIMIZED: Input::LetGo(), Changed.Raise(Change::Hidden); break;
                    case SDL_WINDOWEVENT_MAXIMIZED:  // how a minimised window comes back that was large before
                    case SDL_WINDOWEVENT_RESTORED: Changed.Raise(Change::Shown); break;
                    case SDL_WINDOWEVENT_FOCUS_LOST:  // a button may go up where only others hear of it
                        Input::LetGo(), Changed.Raise(Change::FocusLost);
                        break;
                    case SDL_WINDOWEVENT_FOCUS_GAINED: Changed.Raise(Change::FocusGained); break;
                }
                break;
            case SDL_FINGERDOWN:
                if (hasFingers) Input::FingerDown(event.tfinger.fingerId, fingerPixels(event.tfinger));
                break;
            case SDL_FINGERMOTION:
                if (hasFingers) Input::FingerMove(event.tfinger.fingerId, fingerPixels(event.tfinger));
                break;
            case SDL_FINGERUP:
                if (hasFingers) Input::FingerUp(event.tfinger.fingerId, fingerPixels(event.tfinger));
                break;
            case SDL_MOUSEMOTION:
                if (isReal(event.motion.which)) Input::MouseMove(pixels(float(event.motion.x), float(event.motion.y)));
                break;
            case SDL_MOUSEBUTTONDOWN:
            case SDL_MOUSEBUTTONUP:
                if (const auto button = ToButton(event.button.button); button && isReal(event.button.which)) {
                    // A press carries its own place, which counts even if no motion event came
                    // before it.
                    Input::MouseMove(pixels(float(event.button.x), float(event.button.y)));
                    event.type == SDL_MOUSEBUTTONDOWN ? Input::MouseDown(*button) : Input::MouseUp(*button);
                }
                break;
            case SDL_MOUSEWHEEL: Input::MouseWheel({event.wheel.preciseX, event.wheel.preciseY}); break;
            case SDL_KEYDOWN:
                // One press can give both a key and text, and a key that ToKey doesn't know, such
                // as the comma, can still type.
                if (const auto key = ToKey(event.key.keysym)) Input::KeyDown(*key, event.key.repeat != 0);
                if (const std::string text = TextOf(event.key.keysym); !text.empty()) Input::Type(text);
                break;
            case SDL_KEYUP:
                if (const auto key = ToKey(event.key.keysym)) {
                    const int modifier = ModifierOf(*key);
                    // The release is held back while the window reports this modifier as stuck;
                    // ReleaseUnstuck sends it later.
                    if (modifier != 0 && (modifier & window_.StuckModifiers())) stuck_.emplace_back(*key, modifier);
                    else Input::KeyUp(*key);
                }
                break;
            case SDL_TEXTINPUT: Input::Type(event.text.text); break;
            default: break;
        }
    }
    ReleaseUnstuck();
}

// Who can't hold two keys at once has a modifier wait for the next one.
void WindowInput::ReleaseUnstuck() {
    const int stuck = stuck_.empty() ? 0 : window_.StuckModifiers();
    // Each entry leaves the list in the same step that sends its KeyUp, so a release goes out
    // once. If nothing is stuck any more, `stuck` is 0 and all go.
    std::erase_if(stuck_, [&](const auto& each) {
        if (each.second & stuck) return false;
        Input::KeyUp(each.first);
        return true;
    });
}

}  // namespace engine
