/*
 * Drives single widgets with a simulated mouse and checks the values, events and objects that come
 * of it. The fixture puts a template in the middle of an 800 by 600 screen where a unit is a
 * pixel, so tests can give positions as numbers around (400, 300). Frames have to run between an
 * action and its check. Mirroring, device facts and the open panel are shared by the whole
 * program, so whoever sets one puts it back.
 */
#include <gtest/gtest.h>

#include "app/ui/widgets/ButtonWidget.h"
#include "app/ui/widgets/RichTextWidget.h"
#include "app/ui/widgets/TemplateParts.h"
#include "app/ui/widgets/UIRangeSlider.h"
#include "app/ui/widgets/UISimpleJoystick.h"
#include "app/ui/widgets/View.h"
#include "document/core/Device.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Templates.h"
#include "support/Driver.h"

using namespace app;

namespace {

class Widgets : public testing::Test {
protected:
    void SetUp() override {
        RegisterTemplateParts();
        document::Device::SetFacts({.dpi = 164 / 1.5f});  // a pixel for each unit
    }
    // The facts are static and would otherwise hold for the tests that come after.
    void TearDown() override { document::Device::SetFacts({}); }
    // In the middle of the screen.
    template <class T>
    T* Show(const char* name) {
        // Anchors, pivot and offset agree on the middle, so the widget's centre lies at (400, 300)
        // whatever its size. Frames run before it is returned, so that it is laid out.
        const auto made = Templates::Instantiate(name, &Canvas::PopupLayer().Owner());
        auto* area = Rectangle::Of(made.Get());
        area->SetAnchors(Vec2(0.5f), Vec2(0.5f));
        area->SetPivot(Vec2(0.5f));
        area->SetAnchoredPosition(Vec2(0));
        driver.Frames();
        return made->Get<T>();
    }
    Driver driver{800, 600};
};

}  // namespace

TEST_F(Widgets, TheHandlesOfARangeNeverMeet) {
    for (const bool isMirrored : {false, true}) {
        // Mirroring counts while the template is made, so it is on for that one call and off again
        // right after.
        Templates::SetMirrored(isMirrored);
        auto* range = Show<UIRangeSlider>("Widgets/range-slider");
        Templates::SetMirrored(false);
        range->useWholeNumbers = true;
        std::vector<std::pair<float, float>> told;
        int pressed = 0, released = 0;
        range->ValueChanged.Subscribe(*range, [&](float lower, float upper) { told.emplace_back(lower, upper); });
        range->Pressed.Subscribe(*range, [&] { ++pressed; });
        range->Released.Subscribe(*range, [&](float, float) { ++released; });
        range->SetMinMax(0, 100);
        // Given the wrong way round, the pair comes out as 0 and 20. After that 20 and 80 is set
        // twice but told once.
        range->SetValue(80, 20);
        range->SetValue(20, 80, false);
        range->SetValue(20, 80);
        EXPECT_EQ(told, (std::vector<std::pair<float, float>>{{0, 100}, {0, 20}, {20, 80}}));

        // The track is 252 long around the screen's middle.
        const auto at = [&](float value) { return Vec2(400 + (isMirrored ? -2.52f : 2.52f) * (value - 50), 300); };
        // at(20) is x = 400 - 2.52 * 30 = 324.4, or 475.6 when mirrored.
        driver.DragFrom(at(20), at(40));
        EXPECT_EQ(told.back(), std::pair(40.f, 80.f));
        driver.DragFrom(at(80), at(10), 70);
        EXPECT_EQ(told.back(), std::pair(40.f, 41.f)) << "it stops beside the other one";
        // The handles stand at 40 and 41 now. The lower one has no room towards 90, so the upper
        // one has to move.
        driver.DragFrom(at(41.5f), at(90));
        EXPECT_EQ(told.back(), std::pair(40.f, 90.f)) << "of two on one another, the one that can go there is taken";
        driver.TapAt(at(10));
        EXPECT_EQ(told.back(), std::pair(10.f, 90.f));
        EXPECT_EQ(pressed, 4);
        EXPECT_EQ(released, 4);
        range->Owner().Destroy();
    }
}

TEST_F(Widgets, TheJoystickWritesItsAxesWhileItIsHeld) {
    auto* joystick = Show<UISimpleJoystick>("Joystick");
    int clicks = 0;
    joystick->StickClick.Subscribe(*joystick, [&] { ++clicks; });
    const auto axes = [] { return Vec2(Input::Axis("Horizontal"), Input::Axis("Vertical")); };
    // Press and move fall into different frames, so the pull starts from the middle. 50 units are
    // a full push: (40, -30) gives 0.8 and -0.6, and 80 to the side is held at 1.
    const auto hold = [&](Vec2 to) {
        Input::MouseMove({400, 300});
        Input::MouseDown(MouseButton::Left);
        driver.Frames();
        Input::MouseMove(to);
        driver.Frames();
    };
    const auto release = [&] {
        Input::MouseUp(MouseButton::Left);
        driver.Frames(2);
        EXPECT_EQ(axes(), Vec2(0));
        EXPECT_FALSE(joystick->IsActive());
    };
    hold({440, 270});
    EXPECT_TRUE(joystick->IsActive());
    EXPECT_NEAR(axes().x, 0.8, 0.001);
    EXPECT_NEAR(axes().y, -0.6, 0.001);
    release();
    hold({480, 300});
    EXPECT_NEAR(axes().x, 1, 0.001);
    release();
    EXPECT_EQ(clicks, 0);
    hold({415, 300});
    EXPECT_EQ(axes(), Vec2(0)) << "so short a way is still a tap";
    release();
    driver.TapAt({400, 300});
    EXPECT_EQ(clicks, 2);
    // The same 15 units that were a tap a moment ago write 15 / 50 = 0.3 after half a second, and
    // letting go is then no click. With 6 units the wait changes nothing: the axes stay 0 and the
    // release is the third click.
    hold({415, 300});
    driver.Seconds(.5f);
    EXPECT_NEAR(axes().x, .3, .001) << "who goes on holding it means it";
    release();
    hold({406, 300});
    driver.Seconds(.5f);
    EXPECT_EQ(axes(), Vec2(0)) << "a finger that rests on it";
    release();
    EXPECT_EQ(clicks, 3);
    joystick->Owner().SetActive(false);
    EXPECT_FALSE(Input::HasAxis("Horizontal"));
}

TEST_F(Widgets, AreMadeWhenShownAndGoneWhenHidden) {
    auto* panel = Rectangle::Create("Panel", &Canvas::PopupLayer().Owner());
    panel->SetSize({300, 200});
    int clicks = 0;
    const auto command = Make<CustomActionCommand>([&] { ++clicks; });
    const auto text = Make<RichTextWidget>("<b>Sofa</b>, grey");
    text->widgets.push_back(Make<ButtonWidget>("OK", command));
    // Hide destroys what Show made but leaves the command alone, so the second round can use the
    // same widgets. Dispose is what ends the command, through the text and its button.
    for (int round = 1; round <= 2; round++) {
        text->Show(*panel);
        text->Show(*panel);
        driver.Frames();
        EXPECT_EQ(panel->Children().size(), 1u) << "shown twice, it is still one";
        EXPECT_TRUE(driver.Shows("Sofa, grey"));
        EXPECT_TRUE(driver.Tap("OK"));
        EXPECT_EQ(clicks, round);
        text->Hide();
        EXPECT_TRUE(panel->Children().empty());
        EXPECT_FALSE(command->IsDisposed());
    }
    text->Dispose();
    EXPECT_TRUE(command->IsDisposed());
}

TEST_F(Widgets, AViewNeedsAnOpenPanel) {
    struct Panel : IViewPanel {
        Rectangle& Instance() override { return *whole; }
        Rectangle& Gallery() override { return *room; }
        void ToggleSearch(bool isShown) override { hasSearch = isShown; }
        void UpdatePanel(const std::string& text) override { title = text; }
        Rectangle* whole = Rectangle::Create("Catalog", &Canvas::PopupLayer().Owner());
        Rectangle* room = Rectangle::Create("Room", &whole->Owner());
        bool hasSearch = true;
        std::string title;
    } panel;
    const auto view = Make<View>("Sofas", false);
    view->widgets.push_back(Make<RichTextWidget>("All sofas"));
    view->Show(*panel.whole);
    EXPECT_FALSE(view->Instance());
    view->Hide();
    View::OpenPanel.Set([&] { return &panel; });
    view->Show(*panel.whole);
    EXPECT_EQ(panel.title, "Sofas");
    EXPECT_FALSE(panel.hasSearch);
    EXPECT_EQ(panel.room->Children().size(), 1u);
    view->Hide();
    EXPECT_TRUE(panel.room->Children().empty());
    EXPECT_FALSE(panel.whole->IsDestroyed());
    // The function refers to the local panel, so it must not outlive this test.
    View::OpenPanel.Reset();
}
