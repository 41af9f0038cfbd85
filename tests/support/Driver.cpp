/*
 * Acts for a person in tests: finds elements by name or text, works out where they can be touched,
 * feeds mouse and keys into the input and runs frames so that the application responds. Looking
 * always starts from the active canvases, cut down to what is visible. Taps and drags by name
 * first make sure that the element isn't covered, then share one routine for the mouse. Scene,
 * input and screen size are global, so only one driver can be in use at a time.
 */
#include "support/Driver.h"

#include <algorithm>

#include "engine/base/Clock.h"
#include "engine/base/Frame.h"
#include "engine/base/Text.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/EventSystem.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/SoftwarePicture.h"
#include "engine/canvas/TextMarkup.h"
#include "engine/render/Graphics.h"
#include "engine/resources/Pictures.h"
#include "engine/scene/Camera.h"

using namespace engine;

namespace {

// Compares what a person reads: markup is taken out, while a label without any is used as it
// stands.
std::string TextOf(const Label& label) {
    return label.HasMarkup() ? FromCharacters(ReadMarkup(label.Text(), label.Style()).characters) : label.Text();
}

// What is left of a rectangle after the window and all masks above it have cut it; empty when it can't be seen.
Rect VisiblePart(const Rectangle& element) {
    // The overlap of both. Where they don't meet, the size would be negative and becomes 0: spans
    // 0 to 10 and 20 to 30 give low 20, high 10 and width 0.
    const auto cut = [](const Rect& a, const Rect& b) {
        const Vec2 low(std::max(a.x, b.x), std::max(a.y, b.y)),
            high(std::min(a.Right(), b.Right()), std::min(a.Top(), b.Top()));
        return Rect{low.x, low.y, std::max(high.x - low.x, 0.f), std::max(high.y - low.y, 0.f)};
    };
    const Vec2 screen = Camera::ScreenSize();
    Rect part = cut(element.ScreenRect(), {0, 0, screen.x, screen.y});
    // Starts with the element itself, so its own mask or transparency counts as well.
    for (const Rectangle* above = &element; above; above = above->Parent())
        for (const CanvasPart* each : above->Parts()) {
            if (!each->IsEnabled()) continue;
            if (dynamic_cast<const Mask*>(each)) part = cut(part, above->ScreenRect());
            // Such a group hides everything below it, however opaque the element itself may be.
            if (const auto* group = dynamic_cast<const TransparencyGroup*>(each); group && group->Alpha() < 0.01f)
                return {};
        }
    return part;
}

// A sliver of less than one pixel counts as unseen.
bool IsSeen(const Rect& part) { return part.width >= 1 && part.height >= 1; }

// In drawing order.
template <class Action>
void ForEachElement(const Action& action) {
    // Brings the layout up to date first; otherwise changes since the last frame would leave old
    // places.
    Layout::Now();
    for (const Canvas* canvas : Canvas::Active())
        canvas->Owner().ForEach(
            [&](SceneObject& object) {
                if (const auto* element = Rectangle::Of(&object)) action(object, *element);
            },
            false);
}

}  // namespace

Driver::Driver(int width, int height) {
    // Also done at the start, in case something before this driver left objects or pressed buttons
    // behind.
    SceneObject::DestroyAll();
    Input::Reset();
    Camera::SetScreenSize({width, height});
}

Driver::~Driver() {
    SceneObject::DestroyAll();
    Input::Reset();
}

// ---- Time ----

void Driver::Frames(int count) {
    for (int i = 0; i < count; i++) Frame::Run();
}

// Counts 60 frames to a second and rounds up: 0.51 gives 31. Even 0 runs one frame.
void Driver::Seconds(float seconds) { Frames(std::max(int(std::ceil(seconds * 60)), 1)); }

testing::AssertionResult Driver::WaitFor(const std::function<bool()>& condition) {
    // Real time, not the time of the frames, because work outside the frames may be what is
    // awaited.
    const double end = Clock::Steady() + 30;  // a busy machine needs more than ten
    while (!condition() && Clock::Steady() < end) Frame::Run();
    // Asks once more, so what the last frame brought about still counts. The condition must
    // therefore bear being called again after it held.
    return condition() ? testing::AssertionSuccess()
                       : testing::AssertionFailure() << "it didn't happen within half a minute";
}

// ---- Hands ----

testing::AssertionResult Driver::PlaceOf(const std::string& what, Vec2& pixels) const {
    const SceneObject* object = Find(what);
    if (!object) return testing::AssertionFailure() << "no \"" << what << "\" among: " << Join(Texts(), " | ");
    // The middle of the visible part, not of the whole element: one half hidden by a mask is
    // touched where it still shows. The place is set even if a later check fails.
    pixels = VisiblePart(*Rectangle::Of(object)).Center();
    const auto hits = EventSystem::HitsAt(pixels);
    if (hits.empty()) return testing::AssertionFailure() << "\"" << what << "\" takes no touches";
    const auto& front = hits[0].object;
    // The front-most hit may be a part of the element, such as the text on a button, or may
    // contain it, as when a label lets touches through to its button.
    if (front->IsBelow(*object) || object->IsBelow(*front)) return testing::AssertionSuccess();
    // A button's picture and its text may stand side by side.
    const SceneObject* handler = EventSystem::HandlerAtOrAbove(front.Get(), PointerAction::Down);
    if (handler && object->IsBelow(*handler)) return testing::AssertionSuccess();
    return testing::AssertionFailure() << "\"" << what << "\" is covered by \"" << front->Name() << "\"";
}

testing::AssertionResult Driver::Tap(const std::string& what) {
    Vec2 pixels;
    const auto result = PlaceOf(what, pixels);
    if (result) TapAt(pixels);
    return result;
}

testing::AssertionResult Driver::LongPress(const std::string& what, float seconds) {
    Vec2 pixels;
    const auto result = PlaceOf(what, pixels);
    if (!result) return result;
    Input::MouseMove(pixels);
    Input::MouseDown(MouseButton::Left);
    // The button stays down without a move while the frames pass, so only the time decides.
    Seconds(seconds);
    Input::MouseUp(MouseButton::Left);
    Frames(2);
    return result;
}

testing::AssertionResult Driver::Drag(const std::string& what, Vec2 by) {
    Vec2 pixels;
    const auto result = PlaceOf(what, pixels);
    if (result) DragFrom(pixels, pixels + by);
    return result;
}

testing::AssertionResult Driver::Drag(const std::string& what, const std::string& onto) {
    Vec2 from, to;
    // Both places are settled before the button goes down, so what the drag itself shifts doesn't
    // change the aim.
    if (const auto result = PlaceOf(what, from); !result) return result;
    const auto result = PlaceOf(onto, to);
    if (result) DragFrom(from, to);
    return result;
}

// A drag that goes nowhere, in a single step.
void Driver::TapAt(Vec2 pixels) { DragFrom(pixels, pixels, 1); }

// The press gets a frame of its own before the first move. Steps count from 1, so the last one
// lands exactly on the target: with 10 frames the mouse covers a tenth each time. With 0 it is
// released where it was pressed.
void Driver::DragFrom(Vec2 from, Vec2 to, int frames) {
    Input::MouseMove(from);
    Input::MouseDown(MouseButton::Left);
    Frames();
    for (int i = 1; i <= frames; i++) {
        Input::MouseMove(glm::mix(from, to, float(i) / float(frames)));
        Frames();
    }
    Input::MouseUp(MouseButton::Left);
    Frames(2);
}

void Driver::Wheel(Vec2 notches, Vec2 at) {
    Input::MouseMove(at);
    Input::MouseWheel(notches);
    Frames(2);
}

void Driver::Type(const std::string& text) {
    Input::Type(text);
    Frames(2);
}

void Driver::Press(Key key, bool withControl) {
    if (withControl) Input::KeyDown(Key::LeftControl);
    Input::KeyDown(key);
    // Goes down and up before a frame runs, so the application finds both in the same frame.
    Input::KeyUp(key);
    if (withControl) Input::KeyUp(Key::LeftControl);
    Frames(2);
}

// ---- Eyes ----

SceneObject* Driver::Find(const std::string& what) const {
    // Elements come in drawing order and later ones overwrite earlier ones, which leaves the
    // front-most. A fitting text wins over a fitting name, even one further in front.
    SceneObject *byName = nullptr, *byText = nullptr;
    ForEachElement([&](SceneObject& object, const Rectangle& element) {
        const auto* label = object.Get<Label>();
        const bool isNamed = object.Name() == what, isText = label && label->IsEnabled() && TextOf(*label) == what;
        if ((isNamed || isText) && IsSeen(VisiblePart(element))) (isText ? byText : byName) = &object;
    });
    return byText ? byText : byName;
}

std::vector<std::string> Driver::Texts() const {
    struct Line {
        Rect place;
        std::string text;
    };
    std::vector<Line> lines;
    ForEachElement([&](SceneObject& object, const Rectangle& element) {
        const auto* label = object.Get<Label>();
        if (!label || !label->IsEnabled() || label->Text().empty() || label->Alpha() < 0.01f) return;
        if (const Rect part = VisiblePart(element); IsSeen(part)) lines.push_back({part, TextOf(*label)});
    });
    // Higher tops come first, as y grows upwards, and equal tops go from left to right. Tops are
    // compared exactly, so a label a fraction higher makes a line of its own. A label that is
    // partly cut off counts with its visible part.
    std::ranges::sort(lines, [](const Line& a, const Line& b) {
        return a.place.Top() != b.place.Top() ? a.place.Top() > b.place.Top() : a.place.x < b.place.x;
    });
    std::vector<std::string> texts;
    for (Line& line : lines) texts.push_back(std::move(line.text));
    return texts;
}

testing::AssertionResult Driver::Shows(const std::string& text) const {
    const auto texts = Texts();
    // A part of a text is enough here, whereas finding an element takes the whole text.
    if (std::ranges::any_of(texts, [&](const std::string& each) { return Contains(each, text); }))
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << "no \"" << text << "\" among: " << Join(texts, " | ");
}

Ref<Texture> Driver::Picture() const {
    // Without a renderer the interface is drawn in software at the same size and copied pixel by
    // pixel.
    if (Graphics::IsRunning()) return Graphics::TakeScreenshot();
    const Vec2 size = Camera::ScreenSize();
    SoftwarePicture picture(int(size.x), int(size.y), {});
    picture.DrawAll();
    auto texture = Make<Texture>(int(size.x), int(size.y));
    texture->hasAlpha = false;
    for (int y = 0; y < texture->Height(); y++)
        for (int x = 0; x < texture->Width(); x++) texture->SetPixel(x, y, picture.At(x, y));
    return texture;
}

bool Driver::SavePicture(const Path& file) const {
    const auto picture = Picture();
    // No picture means false, and no file is written.
    return picture && WriteFile(file, Pictures::EncodePng(*picture));
}

void Driver::Keep(const std::string& name) const {
    if (const char* folder = std::getenv("PICTURES"))
        EXPECT_TRUE(SavePicture(Path(folder) / (name + ".png"))) << "no picture of " << name;
}
