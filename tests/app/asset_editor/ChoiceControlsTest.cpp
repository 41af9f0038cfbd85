/*
 * Exercises check boxes, drop-down lists and hover buttons by tapping them through the driver, on
 * a bare form made anew for each test. The boxes and lists get a getter and a setter: a tap has to
 * reach the setter, while a change made outside shows only after RefreshValue has read the getter
 * again. Either function may be null, and then the control keeps its own state.
 */
#include "app/asset_editor/dialog/ChoiceControls.h"

#include <gtest/gtest.h>

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Toggle.h"
#include "support/Driver.h"

namespace app {
namespace {

class ChoiceControls : public testing::Test {
protected:
    ChoiceControls() : form(Rectangle::Create("Form", &Canvas::PopupLayer().Owner())->Owner()) {
        Rectangle::Of(&form)->SetSize({400, 400});
        form.Add<Image>();
        form.Add<VerticalGroup>()->SetExpand(true, false);
    }
    Driver driver;
    SceneObject& form;
};

TEST_F(ChoiceControls, ABoxIsTickedAndFollowsItsValue) {
    bool value = false;
    auto& box = CheckboxController::Create(
        form, "Round", [&] { return value; }, [&](bool on) { value = on; });
    ASSERT_TRUE(driver.Tap("Round box"));
    EXPECT_TRUE(value);
    ASSERT_TRUE(driver.Tap("Round box"));
    EXPECT_FALSE(value);
    // The value changes without the box being told. RefreshValue has to tick the box silently, so
    // that the next tap unticks it; a box still unticked would be ticked and leave the value true.
    value = true;
    box.RefreshValue();
    EXPECT_TRUE(value);
    ASSERT_TRUE(driver.Tap("Round box"));
    EXPECT_FALSE(value);
}

TEST_F(ChoiceControls, WithoutAValueTheyKeepWhatWasChosen) {
    auto& box = CheckboxController::Create(form, "Round", nullptr, nullptr);
    auto& list = DropdownController::Create(form, "Legs", {"Three", "Four"}, nullptr, nullptr);
    ASSERT_TRUE(driver.Tap("Round box"));
    ASSERT_TRUE(driver.Tap("Three"));
    ASSERT_TRUE(driver.Tap("Four"));
    // With no getter to read, a refresh must not reset either control to its first state.
    box.RefreshValue(), list.RefreshValue();
    EXPECT_TRUE(box.Owner().GetBelow<Toggle>()->IsOn());
    EXPECT_TRUE(driver.Shows("Four"));
    EXPECT_FALSE(driver.Shows("Three"));
}

TEST_F(ChoiceControls, AListUnfoldsForAChoice) {
    // The index -1 matches no option, and the list then shows the first one, "Three".
    int value = -1, told = 0;
    auto& list = DropdownController::Create(
        form, "Legs", {"Three", "Four", "Six"}, [&] { return value; }, [&](int index) { value = index; });
    list.ValueChanged.Subscribe(list, [&](int) { told++; });
    EXPECT_TRUE(driver.Shows("Three"));
    EXPECT_FALSE(driver.Shows("Six"));
    ASSERT_TRUE(driver.Tap("Three"));
    driver.Keep("drop-down");
    ASSERT_TRUE(driver.Tap("Six"));
    EXPECT_EQ(value, 2);
    EXPECT_TRUE(driver.Shows("Six"));
    EXPECT_FALSE(driver.Shows("Three"));
    value = 1;
    list.RefreshValue();
    ASSERT_TRUE(driver.Tap("Chosen"));
    // "Four" is now the text of the list as well as an option, so the tap is aimed at the one
    // inside "Options".
    driver.TapAt(Rectangle::Of(driver.Find("Options")->Find("Four").Get())->ScreenRect().Center());
    EXPECT_EQ(told, 1) << "the same again is no choice";
    EXPECT_FALSE(driver.Shows("Six"));

    // Index 0 is already out of range for an empty list, and creating it must cope with that.
    DropdownController::Create(
        form, "Nothing", {}, [] { return 0; }, nullptr);
}

TEST_F(ChoiceControls, APencilIsSeenUnderTheMouse) {
    Rectangle* photo = Rectangle::Create("Photo", &form);
    photo->Owner().Add<LayoutElement>()->SetPreferredHeight(100);
    photo->Owner().Add<Image>();
    auto* pencil = Rectangle::Create("Pencil", &photo->Owner())->Owner().Add<Image>();
    int clicks = 0;
    photo->Owner().Add<HoverButton>()->Initialize(pencil, [&] { clicks++; });
    driver.Frames();
    EXPECT_FALSE(pencil->IsEnabled());
    ASSERT_TRUE(driver.Tap("Photo"));
    EXPECT_EQ(clicks, 1);
    EXPECT_TRUE(pencil->IsEnabled());
    // The tap left the pointer on the photo, so it has to be moved away before the pencil can
    // hide.
    EventSystem::Move(0, {1, 1});
    EXPECT_FALSE(pencil->IsEnabled());
}

}  // namespace
}  // namespace app
