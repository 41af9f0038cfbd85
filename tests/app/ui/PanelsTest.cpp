/*
 * Opens the view panel, bottom sheets, the search field and the long tap on simulated screens,
 * works them with the driver's taps, strokes and keys, and checks what is left and who was told.
 * Rooms gives the list that several tests put into the panel, and Place finds a named object on
 * the screen. OnScreen is made before anything is shown, since the driver belongs to it. The panel
 * is opened and hidden by static calls and moves as it does so, so the tests let simulated seconds
 * go by between opening it, touching it and looking again.
 */
#include <gtest/gtest.h>

#include "app/ui/Screens.h"
#include "app/ui/gallery/FilterListItem.h"
#include "app/ui/pickers/RoomTypesList.h"
#include "app/ui/popups/BottomSheetPopup.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/ViewPanelController.h"
#include "app/ui/toolbars/ExtraToolbar.h"
#include "app/ui/toolbars/ToolbarButtons.h"
#include "app/ui/widgets/SearchFieldController.h"
#include "app/ui/widgets/UILongTap.h"

using namespace app;

namespace {

// The captions are also what the driver finds the items by. Kitchen is the second, so choosing it
// gives index 1.
Ref<ListCommand> Rooms() {
    const auto list = Make<ListCommand>();
    ListCommand::ItemList items;
    for (const char* name : {"Bedroom", "Kitchen", "Bathroom", "Dining"})
        items.push_back(Make<FilterListItem>(name, "filter/dialog/3d"));
    list->SetItems(items);
    list->SetRowsPattern({{1}, {2}, {3}, {4}});
    return list;
}

// In this rectangle y grows upwards, so y is the lower edge and Top() the upper one.
Rect Place(const Driver& driver, const std::string& name) { return Rectangle::Of(driver.Find(name))->ScreenRect(); }

struct Levels final : Command, IIconCommand {
    std::string Icon() const override { return "filter/dialog/3d"; }
};

}  // namespace

TEST(Panels, FitEveryScreen) {
    for (const Screen& screen : kScreens)
        for (const char* language : {"en", "ar"}) {
            OnScreen on(screen, language);
            auto& extra = ExtraToolbar::CreateExtraToolbar(ExtraToolbar::Edge::Left);
            extra.Toolbar().AddButton(Make<ExtraToolbarButton>(Make<Levels>()));
            auto* place = Rectangle::Create("place", &Canvas::ToolbarLayer().Owner());
            place->Fill(80, 0, 80, float(Device::TopOffset()) + 8);
            const auto search = Make<SearchFieldController>(*place, nullptr, nullptr);
            ViewPanelController::ShowViewPanel({.title = I18n::Translate("#RoomTypeText"),
                                                .text = I18n::Translate("#ChangeRoom"),
                                                .closeEventId = "Close"},
                                               Rooms(), {.getExtraPanelHeight = [] { return 150.f; }});
            on.driver.Seconds(1);
            on.SavePicture("panels");
            const Rect strip = Place(on.driver, "ExtraToolbar");
            EXPECT_TRUE(strip.x >= screen.safe.x && strip.Right() <= screen.safe.Right()) << screen.name;
            // The strip is asked for at the left edge, but a mirrored language puts it on the
            // other side: on a screen 1000 wide its x must then be more than 500.
            EXPECT_EQ(strip.x > float(screen.width) / 2, Templates::IsMirrored());
            // ScreenRect is in pixels and the heights are in units, hence the division. The 150
            // asked for grow by the tabs and the offset at the bottom; a difference of 1 is let
            // pass.
            EXPECT_NEAR(Place(on.driver, "ViewPanel(Clone)").height / Device::DpiScale(),
                        float(150 + GuiUtils::TabsPanelHeight + Device::BottomOffset()), 1);
            // Static calls reach whatever panel is open, so this one is hidden before the next
            // round brings a new screen.
            ViewPanelController::HideViewPanel();
        }
}

// Wherever its tiles are large, too.
TEST(ViewPanel, ShowsTheNamesOfTheFirstRoomTypes) {
    struct Types final : RoomTypesList {
        Types() : RoomTypesList(Options()) {}
        void OnSelectionChanged(const RoomTypeInfo&) override {}
    };
    // A copy of the shared screens, so that the two added here are used by this test alone.
    std::vector<Screen> screens(std::begin(kScreens), std::end(kScreens));
    screens.push_back({"wide tablet", Device::Kind::Tablet, 1280, 800, 100, {0, 0, 1280, 800}});
    screens.push_back({"large desktop", Device::Kind::Desktop, 1920, 1080, 96, {0, 0, 1920, 1080}});
    for (const Screen& screen : screens) {
        OnScreen on(screen, "en");
        const auto list = Make<Types>();
        ViewPanelController::ShowViewPanel({.title = "Rooms"}, list, {});
        on.driver.Seconds(1);
        const auto first = list->Items()[0].As<GalleryItem>();
        // Stops the test if the first item has no template yet, as the next check goes through it
        // to the label.
        ASSERT_TRUE(first && first->ItemTemplate()) << screen.name;
        // The label's lower edge may not lie below that of the safe area. A label cut off at the
        // bottom would have a smaller y.
        EXPECT_GE(Rectangle::Of(&first->ItemTemplate()->Owner().GetBelow<Label>()->Owner())->ScreenRect().y,
                  screen.safe.y)
            << screen.name;
        ViewPanelController::HideViewPanel();
    }
}

TEST(ViewPanel, ClosesOnceHoweverItGoesAndDisposesOnlyWhatItMay) {
    OnScreen on(kScreens[0], "en");
    // The button's name ends with the closeEventId given below. The last way opens an empty panel
    // in place of the first and hides that too, so that in each case none is open at the check.
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"button", [&] { EXPECT_TRUE(on.driver.Tap("1-close@2x-CloseRooms")); }},
        {"background",
         [&] {
             // Near the upper edge of a screen 800 high, where the background is and not the
             // panel.
             on.driver.TapAt({640, 780});
         }},
        {"registry", Dialog::HideAllPopups},
        {"another", [] { ViewPanelController::ShowViewPanel({}, nullptr, {}), ViewPanelController::HideViewPanel(); }},
    };
    for (const auto& [name, close] : ways)
        for (const bool disposes : {false, true}) {
            SCOPED_TRACE(name);
            // Made anew for each case. The close action writes to it by reference, so it has to
            // have run before the case ends; the two frames after close() give it time.
            int closed = 0;
            const auto list = Rooms();
            const auto command = Make<Command>();
            ViewPanelController::ShowViewPanel(
                {.leftButtons = {Make<ToolbarButton>(command, "Delete")}, .closeEventId = "CloseRooms"}, list,
                {.showBg = true, .onCloseAction = [&] { closed++; }, .disposeCommands = disposes});
            on.driver.Seconds(1);
            ASSERT_TRUE(on.driver.Tap("Kitchen"));
            EXPECT_EQ(list->SelectedIndex(), 1);
            close();
            on.driver.Frames(2);
            EXPECT_FALSE(ViewPanelController::IsShown() || Dialog::IsShown());
            EXPECT_EQ(closed, 1);
            // The list and the button's command share one rule: with disposeCommands they go with
            // the panel, without it they are left for their owner.
            EXPECT_EQ(list->IsDisposed(), disposes);
            EXPECT_EQ(command->IsDisposed(), disposes);
        }
}

TEST(Panels, TheSecondOfTwoQuickPressesThatCloseOneReachesNothingBehind) {
    struct Open final : BottomSheetPopup {
        // Make runs Init, and Init ends with Show, so making the sheet is enough to open it.
        void Init() override { BottomSheetPopup::Init(), InitTitle("Finishes"), Show(Behind::Open); }
    };
    for (const char* press : {"Kitchen", "CloseButtonToolbar"}) {
        OnScreen on(kScreens[0], "en");
        int behind = 0;
        auto* ground = Rectangle::Create("ground", &Canvas::ToolbarLayer().Owner());
        ground->Fill(0, 0, 0, 0);
        ground->Owner().Add<Image>();
        // The ground fills the screen and counts the presses that get through to it.
        ground->Owner().Add<Button>()->Clicked.Subscribe(*ground, [&] { behind++; });
        const auto list = Rooms();
        if (press == std::string("Kitchen"))
            ViewPanelController::ShowViewPanel({.title = "Rooms"}, list, {.showBg = true});
        else Make<Open>();
        on.driver.Seconds(1);
        // This is how the first press closes the panel. In the sheet's case the list isn't shown,
        // so nothing comes of it.
        list->SelectionChanged.Subscribe(*list, ViewPanelController::HideViewPanel);
        const Rect bar = Place(on.driver, press);
        // An item is pressed in its middle, the sheet's bar 20 pixels inside its right end.
        const Vec2 choice(press == std::string("Kitchen") ? bar.Center().x : bar.Right() - 20, bar.Center().y);
        // The second press follows .2 seconds after the first, when the popup is no longer active
        // but must still keep the press from the ground.
        on.driver.TapAt(choice), on.driver.Seconds(.2f), on.driver.TapAt(choice);
        EXPECT_FALSE(PopupsManager::IsAnyActive()) << press;
        EXPECT_EQ(behind, 0) << press;
        on.driver.Seconds(1);
        // After another second the same point does reach the ground, which shows that the 0 above
        // wasn't for want of something to hit.
        on.driver.TapAt(choice);
        EXPECT_EQ(behind, 1) << press;
    }
}

TEST(Sheet, FromTheTopClosesByAStrokeUp) {
    struct Hanging final : BottomSheetPopup {
        void Init() override {
            BottomSheetPopup::Init();
            InitTitle("Finishes");
            SetFromTop(true);
            Show();
        }
    };
    OnScreen on(kScreens[0], "en");
    Make<Hanging>();
    on.driver.Seconds(1);
    // The screen is 800 high, so the sheet hangs from its upper edge.
    EXPECT_FLOAT_EQ(Place(on.driver, "Hanging").Top(), 800);
    // 155 pixels down, away from the edge it hangs from, leave it open. The 44 pixels up further
    // below are enough to close it.
    on.driver.DragFrom({600, 755}, {600, 600});
    on.driver.Seconds(1);
    EXPECT_TRUE(PopupsManager::IsAnyActive());
    on.driver.DragFrom({600, 755}, {600, 799});
    on.driver.Seconds(1);
    EXPECT_FALSE(PopupsManager::IsAnyActive());
}

TEST(SearchField, SearchesAndClears) {
    OnScreen on(kScreens[0], "en");
    std::string heard;
    const auto field = Make<SearchFieldController>(
        Canvas::ToolbarLayer(), [&](const std::string& text) { heard += "[" + text + "]"; }, [&] { heard += "clean"; });
    // There is nothing to clear yet, so the handler must stay silent: the text compared below
    // begins with a search, not with "clean".
    field->Clean();
    EXPECT_FALSE(on.driver.Find("CleanButton"));
    on.driver.TapAt({600, 780});
    on.driver.Type("sofa");
    on.driver.Press(Key::Return);
    EXPECT_TRUE(on.driver.Tap("SearchButton"));
    EXPECT_TRUE(on.driver.Tap("CleanButton"));
    // One search comes from Return and one from the button. Typing alone starts none.
    EXPECT_EQ(heard, "[sofa][sofa]clean");
    EXPECT_EQ(field->SearchInputField().Text(), "");
    EXPECT_FALSE(on.driver.Find("CleanButton"));
}

TEST(LongTap, RunsItsCommandOnlyWhenHeldLongEnough) {
    OnScreen on(kScreens[0], "en");
    SceneObject& card = Rectangle::Create("card", &Canvas::ToolbarLayer().Owner())->Owner();
    card.Add<Image>();
    std::string heard;
    // The visibility command reads this by reference, so changing it later is enough to forbid the
    // long tap.
    bool isAllowed = true;
    card.Add<Button>()->Clicked.Subscribe(card, [&] { heard += "click "; });
    auto* tap = card.Add<UILongTap>();
    tap->command = Make<CustomActionCommand>([&] { heard += "long "; });
    tap->visibility = Make<VisibilityCommand>([&] { return isAllowed; });
    // Hands over what was heard and empties it, so that each hold is judged by itself. The second
    // after it lets in anything that comes late.
    const auto hold = [&](float seconds) {
        EXPECT_TRUE(on.driver.LongPress("card", seconds));
        on.driver.Seconds(1);
        return std::exchange(heard, "");
    };
    // The time needed lies between .6 and 1 second. A hold that is long enough runs the command
    // first and is still a click; a short or forbidden one is only a click.
    EXPECT_EQ(hold(1), "long click ");
    EXPECT_EQ(hold(.6f), "click ");
    isAllowed = false;
    EXPECT_EQ(hold(1), "click ");
}
