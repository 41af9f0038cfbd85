/*
 * Lays out a small interface on a 400 by 300 screen, works it through the driver by name or shown
 * text, and checks what the widgets noticed. Two helpers place the elements and their labels. The
 * steps build on each other: the button, the field and the click count stay in place when the
 * popup is laid over them.
 */
#include "support/Driver.h"

#include "engine/canvas/Canvas.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Slider.h"

using namespace engine;

namespace {

// With anchors and pivot at zero, position and size count from one corner of the parent: {10, 200}
// and {100, 40} cover x 10 to 110 and y 200 to 240.
Rectangle* Add(const char* name, Rectangle& parent, Vec2 position, Vec2 size) {
    auto* element = Rectangle::Create(name, &parent.Owner());
    element->SetAnchors(Vec2(0), Vec2(0));
    element->SetPivot(Vec2(0));
    element->SetAnchoredPosition(position);
    element->SetSize(size);
    return element;
}

Label* AddText(const char* text, Rectangle& parent) {
    auto* element = Rectangle::Create("Text", &parent.Owner());
    element->Fill();
    auto* label = element->Owner().Add<Label>();
    label->SetMarkup(text);
    return label;
}

}  // namespace

// What a person can't see or reach, the driver can't tap either.
TEST(Driver, UsesTheInterfaceLikeAPerson) {
    Driver driver(400, 300);
    auto& layer = Canvas::BackgroundLayer();
    auto* save = Add("SaveButton", layer, {10, 200}, {100, 40});
    save->Owner().Add<Image>();
    auto* button = save->Owner().Add<Button>();
    AddText("<b>Save</b>", *save);
    int clicks = 0;
    button->Clicked.Subscribe(*button, [&] { clicks++; });
    EXPECT_TRUE(driver.Tap("Save"));
    EXPECT_TRUE(driver.Tap("SaveButton"));
    EXPECT_EQ(clicks, 2);
    EXPECT_FALSE(driver.Tap("Open"));

    auto* field = Add("Name", layer, {10, 100}, {200, 40});
    field->Owner().Add<Image>();
    auto* input = field->Owner().Add<InputField>();
    input->SetLabel(AddText("", *field));
    EXPECT_TRUE(driver.Tap("Name"));
    driver.Type("Kitchen!");
    driver.Press(Key::Backspace);
    EXPECT_EQ(input->Text(), "Kitchen");
    // The markup is gone from what the driver reads: the label was given <b>Save</b>.
    EXPECT_EQ(driver.Texts(), (std::vector<std::string>{"Save", "Kitchen"}));

    const auto picture = driver.Picture();
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->Width(), 400);

    // Covers y 150 to 300 over the full width, so it lies on the button at y 200 to 240.
    auto* popup = Add("Popup", Canvas::PopupLayer(), {0, 150}, {400, 150});
    popup->Owner().Add<Image>();
    const auto covered = driver.Tap("Save");
    EXPECT_FALSE(covered);
    EXPECT_STREQ(covered.message(), "\"Save\" is covered by \"Popup\"");
    save->Owner().SetActive(false);
    EXPECT_FALSE(driver.Shows("Save"));
    // The tap on the covered button must not have clicked through the popup.
    EXPECT_EQ(clicks, 2);
}
