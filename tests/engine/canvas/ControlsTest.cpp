/*
 * Builds toggles, sliders, input fields, scroll views and animators on the toolbar layer and
 * drives them with simulated touches, keys and time. Handlers subscribed to the controls count or
 * record their events, so the tests see both the resulting state and how often a change was told.
 * Layout and values are mostly read back without running a frame, which shows that setters work at
 * once. Gliding and animation need Run, which advances frames of a sixtieth of a second. The
 * longer tests reuse one control, so each step starts from what the last one left.
 */
#include <gtest/gtest.h>

#include "engine/base/Frame.h"
#include "engine/canvas/Animator.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Toggle.h"
#include "engine/scene/Camera.h"

using namespace engine;

namespace {

// Fixes the screen at 800 by 600, so an area placed by default has its middle at {400, 300}. The
// touch positions in the tests count on that. Afterwards the event system is reset before the
// objects are destroyed.
class Controls : public testing::Test {
protected:
    void SetUp() override { Camera::SetScreenSize({800, 600}); }
    void TearDown() override {
        EventSystem::Reset();
        SceneObject::DestroyAll();
    }
    Rectangle* Area(const char* name, Rectangle* parent = &Canvas::ToolbarLayer()) {
        return Rectangle::Create(name, &parent->Owner());
    }
    // Runs at least one whole frame for any time above zero: Run(0.001f) still advances by 1/60 of
    // a second.
    static void Run(float seconds) {
        for (float time = 0; time < seconds; time += 1 / 60.f) Frame::Run(1 / 60.f);
    }
};

}  // namespace

TEST_F(Controls, OneToggleOfAGroupIsOn) {
    Rectangle* row = Area("row");
    auto* group = row->Owner().Add<ToggleGroup>();
    std::string log;
    Toggle* toggles[2];
    for (int i = 0; i < 2; i++) {
        // The toggles are never handed to the group. Being children of the row that carries it is
        // enough to join.
        toggles[i] = Area("toggle", row)->Owner().Add<Toggle>();
        toggles[i]->Changed.Subscribe(*toggles[i],
                                      [&log, i](bool on) { log += std::to_string(i) + (on ? "on " : "off "); });
    }
    toggles[0]->SetOn(true);
    toggles[0]->SetOn(true);
    toggles[1]->SetOn(true);
    EXPECT_EQ(log, "0on 0off 1on ") << "only real changes, the one that goes off first";
    toggles[1]->SetOn(false);
    EXPECT_EQ(group->Current(), toggles[1]) << "one has to stay on";
    group->SetAllowAllOff(true);
    toggles[1]->SetOn(false);
    EXPECT_EQ(group->Current(), nullptr);
}

TEST_F(Controls, SlidersFollowTheFinger) {
    Rectangle* area = Area("slider");
    area->SetSize({200, 40});
    area->Owner().Add<Image>();
    Rectangle* handle = Area("handle", area);
    handle->SetSize({20, 20});
    // The track runs from x 300 to 500 and covers the values 10 to 20, so one whole step is 20
    // pixels wide.
    auto* slider = area->Owner().Add<Slider>();
    slider->SetHandle(handle);
    slider->SetRange(10, 20);
    slider->SetWholeNumbers(true);
    std::vector<float> values;
    slider->Changed.Subscribe(*slider, [&](float value) { values.push_back(value); });
    EventSystem::Down(1, {400, 300});  // the middle of the track
    // These positions give 16, 17, 17.05 and a value far past the end. The third rounds to 17
    // again and tells nothing, and the last is held at 20.
    for (const float x : {420.f, 440.f, 441.f, 900.f}) EventSystem::Move(1, {x, 300});
    EventSystem::Up(1, {900, 300});
    // The slider is at 20 already, so this adds no entry to the values.
    slider->SetValue(20);
    EXPECT_EQ(values, (std::vector<float>{15, 16, 17, 20}));
    EXPECT_EQ(handle->Owner().Position().x, 500);
    // The value stays 20, and its end of the track is now the left one, at x 300.
    slider->SetDirection(Direction::RightToLeft);
    EXPECT_EQ(handle->Owner().Position().x, 300);
    slider->SetValueSilently(12);
    EXPECT_EQ(values.size(), 4u);
}

TEST_F(Controls, InputFieldsEditText) {
    Rectangle* area = Area("field");
    auto* field = area->Owner().Add<InputField>();
    field->SetLabel(Area("label", area)->Owner().Add<Label>());
    int changes = 0, ends = 0;
    field->Changed.Subscribe(*field, [&](const std::string&) { ++changes; });
    field->EditEnded.Subscribe(*field, [&](const std::string&) { ++ends; });

    // Without focus the text is dropped. The count of changes further down would be off by one if
    // it reached the field.
    EventSystem::TypeText("nobody has the focus");
    field->Activate();
    EventSystem::TypeText("Größe שלום");
    EXPECT_EQ(field->Text(), "Größe שלום");
    // The second argument extends the selection and the third moves by words, so this removes the
    // whole last word but keeps the space before it.
    EventSystem::Press(EditKey::Backspace, false, true);
    EXPECT_EQ(field->Text(), "Größe ");
    EventSystem::Press(EditKey::Home);
    EventSystem::Press(EditKey::Delete);
    // Home and Delete have removed the "G". This selects up to the end of the word, without the
    // space after it.
    EventSystem::Press(EditKey::Right, true, true);
    EXPECT_EQ(field->SelectedText(), "röße");
    EventSystem::Press(EditKey::Cut);
    EventSystem::Press(EditKey::End);
    EventSystem::Press(EditKey::Paste);
    EXPECT_EQ(field->Text(), " röße");
    // Typing, the two deletions, cutting and pasting make five. Moving the caret or selecting
    // isn't a change.
    EXPECT_EQ(changes, 5);
    // In a field of one line Enter ends the editing, so the text typed next finds no focus.
    EventSystem::Press(EditKey::Enter);
    EventSystem::TypeText("late");
    EXPECT_EQ(field->Text(), " röße");
    EXPECT_EQ(ends, 1);
    field->SetText(" röße");
    EXPECT_EQ(changes, 5) << "an equal text is no change";

    struct Case {
        const char* what;
        std::function<void()> prepare;
        const char *typed, *text;
    };
    // Each case types into an emptied field. The decimal one drops the letter, the second point
    // and the minus that isn't in front, giving "-12.56". Wide and Arabic digits and their points
    // become plain ones for number keyboards, while ordinary text keeps them. The limit counts
    // characters, not bytes.
    for (const Case& c : {Case{"limit", [&] { field->SetCharacterLimit(3); }, "äöüß", "äöü"},
                          Case{"decimal", [&] { field->SetKeyboard(Keyboard::Decimal); }, "-1a2.5.6-", "-12.56"},
                          Case{"whole", [&] { field->SetKeyboard(Keyboard::Whole); }, "1.5", "15"},
                          Case{"wide", [&] { field->SetKeyboard(Keyboard::Decimal); }, "３。８０", "3.80"},
                          Case{"Arabic", [&] { field->SetKeyboard(Keyboard::Decimal); }, "٣٫٨", "3.8"},
                          Case{"text", [] {}, "３号", "３号"}, Case{"one line", [] {}, "a\nb", "ab"},
                          Case{"many lines", [&] { field->SetManyLines(true); }, "a\nb", "a\nb"},
                          Case{"read only", [&] { field->SetReadOnly(true); }, "x", ""}}) {
        field->SetText("");
        // Limit and keyboard are set back before each case prepares its own. Many lines and read
        // only are not, so those cases stand last and the code after the loop undoes them.
        field->SetCharacterLimit(0), field->SetKeyboard(Keyboard::Text);
        c.prepare();
        field->Activate();
        EventSystem::TypeText(c.typed);
        EXPECT_EQ(field->Text(), c.text) << c.what;
        field->Deactivate();
    }

    field->SetReadOnly(false);
    for (const bool selects : {false, true}) {
        field->SetManyLines(false), field->SetText("Den"), field->SetSelectsOnEntry(selects);
        // With selection on entry, typing replaces "Den" and Escape brings it back. Without it,
        // typing goes on after the old text and Escape keeps the result.
        field->Activate();
        EventSystem::TypeText("Attic");
        EventSystem::Press(EditKey::Escape);
        EXPECT_EQ(field->Text(), selects ? "Den" : "DenAttic") << "only a draft is kept";
    }
    field->SetSelectsOnEntry(false);
    for (const bool hasManyLines : {false, true}) {
        field->SetManyLines(hasManyLines), field->SetText("");
        field->Activate();
        InputField::WriteClipboard("red sofa\r\nfor two\t3\r\n");
        EventSystem::Press(EditKey::Paste);
        // A line break from the clipboard counts once even when it is two characters, and a tab
        // becomes a space. In one line, breaks turn into spaces and the last one is dropped.
        EXPECT_EQ(field->Text(), hasManyLines ? "red sofa\nfor two 3\n" : "red sofa for two 3");
        field->Deactivate();
    }

    field->SetManyLines(false), field->SetMasked(true), field->SetText("secret");
    // The label shows one dot for each character, while the field itself goes on holding the real
    // text.
    EXPECT_EQ(field->TextLabel()->Text(), "••••••");
    field->Activate();
    InputField::WriteClipboard("before");
    field->SelectAll();
    EventSystem::Press(EditKey::Copy);
    EXPECT_EQ(InputField::ReadClipboard(), "before") << "a hidden text isn't given away";
    // Switching the object off has to take the focus away too, or later typing would go to a field
    // nobody sees.
    area->Owner().SetActive(false);
    EXPECT_FALSE(field->IsFocused());
}

TEST_F(Controls, ScrollViewsGlideAndComeBack) {
    Rectangle* area = Area("view");
    area->SetSize({400, 400});
    area->Owner().Add<Image>();
    Rectangle* content = Area("content", area);
    // The content hangs from the top edge and is 1000 taller than the view. Position 1 is
    // therefore y 0, position 0 is y 1000 and the middle is y 500.
    content->SetAnchors({0, 1}, {1, 1});
    content->SetPivot({.5f, 1});
    content->SetSize({400, 1400});
    auto* view = area->Owner().Add<ScrollView>();
    view->SetContent(content);
    int moves = 0;
    view->Scrolled.Subscribe(*view, [&](Vec2) { ++moves; });
    EXPECT_EQ(view->VerticalPosition(), 1);
    view->SetVerticalPosition(0.5f);
    EXPECT_EQ(content->AnchoredPosition().y, 500);
    EXPECT_EQ(moves, 1);

    EventSystem::Down(1, {400, 200});
    for (int i = 1; i <= 10; i++) {
        EventSystem::Move(1, {400, 200 + float(i) * 15});
        // A frame passes after each move, so the drag has a speed with which the content can glide
        // on after the finger lifts.
        Run(0.001f);
    }
    EventSystem::Up(1, {400, 350});
    const float lifted = content->AnchoredPosition().y;
    // Ten moves of 15 add 150 to the 500 from before, so the distance needed to begin the drag
    // isn't lost.
    EXPECT_EQ(lifted, 650);
    Run(3);
    EXPECT_GT(content->AnchoredPosition().y, lifted + 50) << "it glides on";
    EXPECT_EQ(view->Velocity(), Vec2(0));

    view->SetVerticalPosition(1);
    EventSystem::Down(1, {400, 400});
    // Pulls 200 down while the content is at its top. It follows by only a part of that and
    // returns once released.
    EventSystem::Move(1, {400, 200});
    EXPECT_LT(content->AnchoredPosition().y, -20) << "gives way at the end";
    EXPECT_GT(content->AnchoredPosition().y, -150) << "but not all the way";
    EventSystem::Up(1, {400, 200});
    Run(1);
    EXPECT_NEAR(content->AnchoredPosition().y, 0, 0.01);

    Rectangle* last = Area("last", content);
    last->SetAnchors({.5f, 0}, {.5f, 0});
    last->SetPivot({.5f, 0});
    // The element sits at the bottom edge of the content, so showing it means scrolling right to
    // the end.
    view->Reveal(*last);
    EXPECT_EQ(view->VerticalPosition(), 0);
    content->SetSize({400, 100});
    Run(1);
    EXPECT_NEAR(content->AnchoredPosition().y, 0, 0.01) << "a short content rests at its pivot's side";
}

TEST_F(Controls, ScrollPositionsHoldForWhatWasJustAdded) {
    Rectangle* area = Area("view");
    area->SetSize({400, 400});
    Rectangle* content = Area("content", area);
    content->SetAnchors({0, 1}, {1, 1});
    content->SetPivot({.5f, 1});
    content->Owner().Add<VerticalGroup>()->SetControl(true, false);
    content->Owner().Add<SizeFitter>()->SetFit(SizeFitter::Fit::Free, SizeFitter::Fit::Preferred);
    auto* view = area->Owner().Add<ScrollView>();
    view->SetContent(content);
    for (int i = 0; i < 10; i++) Area("row", content);
    view->SetVerticalPosition(0);
    // Ten rows of 100 less the view's 400 leave 600. No frame has run since the rows were added,
    // so setting the position has to bring the layout up to date first.
    EXPECT_EQ(content->AnchoredPosition().y, 600);
    for (int i = 0; i < 10; i++) Area("row", content);
    // With twenty rows the end is at 2000 - 400 = 1600. Holding the position to the old size,
    // before the new rows are laid out, would throw it back to 600.
    content->SetAnchoredPosition({0, 1600});
    Run(0.1f);
    EXPECT_EQ(content->AnchoredPosition().y, 1600);
}

TEST_F(Controls, AnimatorsOpenCloseAndDeactivate) {
    Rectangle* sheet = Area("sheet");
    auto* animator = sheet->Owner().Add<Animator>();
    std::string log;
    animator->Opened.Subscribe(*animator, [&] { log += "opened "; });
    // The object must already be inactive when Closed is told, so the handler writes another text
    // if it isn't.
    animator->Closed.Subscribe(*animator, [&] { log += sheet->Owner().IsActive() ? "closed too early " : "closed "; });
    animator->SetSlide({0, -300}, {0, 0});
    // Puts the sheet at its closed place at once, but leaves the object active and tells no
    // Closed. The log below would otherwise begin with "closed".
    animator->ShowClosed();
    EXPECT_EQ(sheet->AnchoredPosition(), Vec2(0, -300));
    EXPECT_TRUE(sheet->Owner().IsActive());
    animator->Toggle();
    Run(0.17f);
    EXPECT_NEAR(sheet->AnchoredPosition().y, -150, 25) << "halfway in the middle of the time";
    EXPECT_FALSE(animator->IsFullyShown());
    Run(0.3f);
    EXPECT_EQ(sheet->AnchoredPosition(), Vec2(0, 0));
    animator->Toggle();
    Run(0.5f);
    EXPECT_EQ(log, "opened closed ");
    // Closing has switched the object off, so opening must switch it on itself, before any frame
    // runs.
    animator->Open();
    EXPECT_TRUE(sheet->Owner().IsActive());
}
