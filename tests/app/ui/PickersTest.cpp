/*
 * Turns the wheels of the length picker, goes through the units popup and types into the rotation
 * row, then checks both the text shown and the value handed back. Picked is the length being
 * changed and counts how often it is written. The Pickers fixture holds the screen, its driver and
 * the picker; Show gives the picker that length, and Chosen waits for a wheel to settle and reads
 * it. The used unit is shared by the whole program, so the fixture sets metres before each test
 * and again after it.
 */
#include "app/ui/Screens.h"
#include "app/ui/pickers/UnitsPopup.h"
#include "app/ui/widgets/RotationSliderController.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Slider.h"

namespace app {
namespace {

struct Picked final : IPickedLength {
    float Value() const override { return value; }
    void SetValue(float metres) override { value = metres, writes++; }
    float MaxValue() const override { return most; }
    bool OnlyInches() const override { return isSmall; }
    // A little under 5 cm, so that 5 cm passes whatever the rounding and 4 cm doesn't.
    float LeastPicked() const override { return .049f; }

    float value = 2.35f, most = 4.2f;
    bool isSmall = false;
    int writes = 0;
};

class Pickers : public testing::Test {
protected:
    Pickers() { Use("m"); }
    // Runs before the members go, so the popups are destroyed while their screen still exists.
    ~Pickers() override { PopupsManager::DestroyAll(), Use("m"); }
    static void Use(const char* unit, int index = 0) { GuiUtils::SetUsedUnit(UnitsList::GetUnit(unit, index)); }

    void Show() {
        // Later calls keep the picker and only give it the length again, as is needed after its
        // limits have changed.
        if (!picker) picker = ScrollablePickerController::Create(Canvas::PopupLayer().Owner());
        ASSERT_TRUE(picker->SetContent(length));
        driver.Frames(2);
    }
    Vec2 Middle(const char* wheel) { return Rectangle::Of(driver.Find(wheel))->ScreenRect().Center(); }
    // The text that stands in its middle.
    std::string Chosen(const char* wheel) {
        // A wheel may go on turning after a touch, and only a settled one has a label exactly in
        // its middle.
        driver.Seconds(2);
        for (const Label* label : driver.Find(wheel)->GetAllBelow<Label>())
            if (label->Area().AnchoredPosition().y == 0) return label->Text();
        return "between two values";
    }

    // The picker writes to this one, so it is declared before the screen and outlives it. driver
    // refers into on and has to come after it.
    Picked length;
    OnScreen on{kScreens[0], "en"};
    Driver& driver = on.driver;
    ScrollablePickerController* picker = nullptr;
    const char *const kLeft = "left-container", *const kRight = "right-container";
};

TEST_F(Pickers, WheelsFollowFingerMouseWheelAndTap) {
    Show();
    EXPECT_EQ(Chosen(kLeft) + " " + Chosen(kRight), "2 m 35 cm");
    const Vec2 at = Middle(kRight), row(0, 40 * Canvas::Scale());

    Input::FingerDown(1, at), driver.Frames();
    // Ten steps of .22 make 2.2 rows: 35 becomes 37.2, which settles at 37 after the release.
    // Until then nothing is written.
    for (int i = 1; i <= 10; i++) Input::FingerMove(1, at + row * .22f * float(i)), driver.Frames();
    driver.Seconds(.5f);
    EXPECT_EQ(length.writes, 0);
    Input::FingerUp(1, at + row * 2.2f);
    EXPECT_EQ(Chosen(kRight), "37 cm");
    EXPECT_FLOAT_EQ(length.value, 2.37f);

    driver.TapAt(at + row);
    EXPECT_EQ(Chosen(kRight), "36 cm");
    // From 36, 37 notches back pass 0 and end at 99.
    for (int i = 0; i < 37; i++) driver.Wheel({0, 1}, at);
    EXPECT_EQ(Chosen(kRight), "99 cm") << "after the first comes the last";
    // One write each for the stroke, the tap and the whole series of notches.
    EXPECT_EQ(length.writes, 3);

    driver.DragFrom(at, at + row * 2.f, 4);
    const std::string flung = Chosen(kRight);
    // Two rows on from 99 is 1, so more than 2 shows that the wheel ran on after the release.
    EXPECT_GT(std::stoi(flung), 2);
    EXPECT_FLOAT_EQ(length.value, 2 + float(std::stoi(flung)) / 100);
    EXPECT_EQ(driver.Find(kRight)->Children().size(), 6u);
}

TEST_F(Pickers, WheelsGoBackFromALengthThatCannotBe) {
    length.value = .06f;
    Show();
    // From 6 cm, six notches lead to 0 and two to 4, both under the least, so the wheel returns to
    // 06. One leads to 5, which is kept.
    for (const auto& [notches, shown] : {std::pair{6, "06 cm"}, {2, "06 cm"}, {1, "05 cm"}}) {
        driver.Wheel({0, notches}, Middle(kRight));
        EXPECT_EQ(Chosen(kRight), shown);
    }
    // Too much isn't undone but cut to the maximum of 4.2 m, which moves both wheels.
    driver.Wheel({0, -6}, Middle(kLeft));
    EXPECT_EQ(Chosen(kLeft) + " " + Chosen(kRight), "4 m 20 cm");
    EXPECT_FLOAT_EQ(length.value, 4.2f);
}

TEST_F(Pickers, WheelsFollowTheUnit) {
    length.value = 1;
    Show();
    Use("ft");
    // 1 m is about 39.4 inches, shown as 39: three feet and three inches. The picker follows the
    // unit without another Show.
    EXPECT_EQ(Chosen(kLeft) + Chosen(kRight), "3'03\"");
    Use("cm");
    length.value = length.most = .6f, length.isSmall = true;
    Show();
    EXPECT_FALSE(driver.Find(kLeft));
    driver.Wheel({0, -1}, Middle(kRight));
    // From the maximum of 60 cm, seven steps in all come round to the beginning and end at 7.
    driver.Wheel({0, -6}, Middle(kRight));
    EXPECT_EQ(Chosen(kRight), "07 cm");
}

TEST_F(Pickers, AFamilyTakesEffectAtOnceAndAPrecisionWhenItIsApplied) {
    Use("cm", 2);
    const auto tap = [&](const char* name) {
        driver.Seconds(.5f);
        EXPECT_TRUE(driver.Tap(name));
        driver.Seconds(.5f);
    };
    const auto command = Make<ChangeInchCm>(true);
    EXPECT_EQ(command->Caption().Text(), "Units: Millimetres");
    command->Click();
    tap("Custom");
    EXPECT_EQ(Chosen(kLeft), "2500 mm");
    driver.Wheel({0, 1}, Middle(kLeft));
    tap("Apply");
    EXPECT_EQ(GuiUtils::UsedUnit(), UnitsList::Centimeters()[1]);

    int closed = 0;
    Make<UnitsPopup>(false, [&] { closed++; });
    tap("Feet"), tap("Custom");
    EXPECT_EQ(closed, 0);
    driver.Wheel({0, -1}, Middle(kLeft));
    tap("Cancel");
    // The family stays changed although the popup was cancelled; only the turn of the precision
    // wheel is dropped.
    EXPECT_EQ(GuiUtils::UsedUnit(), UnitsList::Feets()[0]);
    EXPECT_EQ(closed, 1);
}

TEST_F(Pickers, AnAngleIsSlidOrTyped) {
    std::vector<int> heard;
    std::string ended;
    const auto row = Make<RotationSliderController>(
        Canvas::PopupLayer().Owner(), [&](int degrees) { heard.push_back(degrees); }, 45.f,
        [&](const std::string& text) { ended = text; });
    auto* input = row->Instance()->GetBelow<InputField>();
    for (const char* typed : {"400", "-20", "9", "", "90"}) input->SetText(typed);
    // The 45 is the value it began with. 400 is cut to 359, -20 to 0, and an empty text counts as
    // 0.
    EXPECT_EQ(heard, (std::vector{45, 359, 0, 9, 0, 90}));
    EXPECT_EQ(input->Text(), "90");
    driver.Frames(2);
    ASSERT_TRUE(driver.Tap("Input"));
    driver.Type("120");
    driver.Press(Key::Return);
    EXPECT_EQ(ended, "120");
    EXPECT_EQ(row->Instance()->GetBelow<Slider>()->Value(), 120);
    ASSERT_TRUE(driver.Tap("Input"));
    // The tap selected the old text, so one Backspace empties the field. The 0 that this counts as
    // mustn't be written into it, or typing would give 090.
    driver.Press(Key::Backspace), driver.Type("90");
    EXPECT_EQ(input->Text(), "90") << "after it was emptied";
    // Otherwise the last check would find this row's Input.
    row->Instance()->Destroy();

    Make<RotationSliderController>(Canvas::PopupLayer().Owner(), nullptr, 360.f, nullptr, 360.f);
    driver.Frames(2);
    EXPECT_TRUE(driver.Shows("360°"));
    EXPECT_FALSE(driver.Find("Input"));
}

}  // namespace
}  // namespace app
