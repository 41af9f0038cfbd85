/*
 * Shows the keypad, the wheels and the pickers for units and fractions on each screen of kScreens,
 * in English and in Arabic, saves a picture of each and checks that it lies within the screen. The
 * lengths are fixed numbers without a document, so no editor is opened. The unit in use is shared
 * by all sheets and has to be set before a sheet is made.
 */
#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/dimensions/NumericKeypadPopup.h"
#include "app/editor/dimensions/ResizeObjectPopup.h"
#include "app/ui/Screens.h"
#include "app/ui/pickers/FractionPopup.h"
#include "app/ui/pickers/UnitsPopup.h"

namespace app {
namespace {

// A length that can be read but has no setter. The metres are captured by value, since the
// function lives on after this call.
Ref<ChangeDimensionBase> Length(const char* title, float metres) {
    return Make<ChangeCustomDimension>(
        nullptr, [metres] { return metres; }, title);
}

TEST(SizeSheets, FitEveryScreen) {
    for (const Screen& screen : kScreens)
        for (const char* language : {"en", "ar"}) {
            OnScreen on(screen, language);
            const auto look = [&](const Ref<IPopup>& popup, const char* family) {
                on.driver.Seconds(.5f);
                on.SavePicture(family);
                const Rect area = Rectangle::Of(popup->Instance())->ScreenRect();
                // One pixel of rounding is allowed at each edge.
                EXPECT_TRUE(area.x > -1 && area.y > -1 && area.Right() < float(screen.width + 1) &&
                            area.Top() < float(screen.height + 1))
                    << family << " on " << screen.name;
                // Sheets without this button skip the stricter check against the lower bound in
                // safe.
                if (const auto last = popup->Instance()->Find("done-button"))
                    EXPECT_GE(Rectangle::Of(last.Get())->ScreenRect().y, screen.safe.y)
                        << family << " on " << screen.name;
                popup->DestroyPopup();
                on.driver.Frames(2);
            };
            const SizePickerTab room{
                "#SideA", {Length("Room Width", 12.35f), Length("Room Length", 3.8f), Length("Ceiling Height", 2.7f)}};
            const SizePickerTab wall{"#SideA", {Length("Length", 2.35f), Length("Thickness", .2f)}};
            const SizeSheetOptions beside{.title = "Wall Size",
                                          .tabs = {wall},
                                          .isBalloon = Device::IsTablet(),
                                          .target = Rect{200, 150, 300, 100}};
            GuiUtils::SetUsedUnit(UnitsList::Meters()[0]);
            look(Make<NumericKeypadPopup>(beside, KeypadOptions{.showAR = true}), "keypad");
            look(Make<ResizeObjectPopup>(beside), "wheels");
            look(Make<UnitsPopup>(), "units");
            GuiUtils::SetUsedUnit(UnitsList::Feets()[6]);
            look(
                Make<NumericKeypadPopup>(SizeSheetOptions{.title = "Room Size", .tabs = {room, {"#SideB", room.dims}}}),
                "keypad-feet");
            look(Make<UnitsPopup>(true), "precision");
            look(Make<FractionPopup>("3/8", nullptr), "fraction");
            // The unit outlives the sheets, so later tests must not inherit feet.
            GuiUtils::SetUsedUnit(UnitsList::Meters()[0]);
        }
}

}  // namespace
}  // namespace app
