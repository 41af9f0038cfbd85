// The gallery's filters and presets, by way of the screen, against the real backend with the package's designs.

#include "app/gallery/Designs.h"
#include "app/gallery/filters/OnlineProjectPresetCommand.h"
#include "app/gallery/filters/OnlineProjectViewModeTabs.h"
#include "app/gallery/filters/OnlineProjectsFiltersDialog.h"
#include "app/gallery/screens/StartFromDesign.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/gallery/UIGalleryBase.h"
#include "document/core/AppSettingsController.h"
#include "document/core/I18n.h"
#include "engine/canvas/Canvas.h"

namespace app {
namespace {

// The tests share one backend with the package's designs, as they only read from it or sign in,
// while the application is started anew for each test. A test changes filters by tapping or
// through RoomBuilderState, then compares Found(), which waits for the list to settle, with the
// titles it expects.
class Filters : public Ideas {
protected:
    static void SetUpTestSuite() { designs_.emplace(); }
    static void TearDownTestSuite() { designs_.reset(); }
    void SetUp() override {
        Start(designs_->backend.Url());
        // The expected texts and numbers below are in metres, such as "From 18 m²".
        GuiUtils::SetUseInches(false);
    }
    // Device kind and language outlive the application, so they are put back for the test that
    // follows.
    void TearDown() override {
        Ideas::TearDown();
        Device::SetKind(Device::Kind::Desktop);
        I18n::SetLanguageCodeUI("en");
    }
    // Sheets slide.
    testing::AssertionResult Tap(const std::string& what) {
        // A name with a leading '#' is the key of a text and is translated first; anything else is
        // looked for as it stands.
        auto result = driver_->Tap(what.starts_with('#') ? I18n::Translate(what) : what);
        Frame::Run(), Frame::Run(.25f), Frame::Run(.25f), Frame::Run();
        return result;
    }
    // Turns the wheel over the middle of the sheet until the text shows, for at most 60 turns. One
    // more turn moves it further in from the edge before the tap. If the text never came, the tap
    // at the end reports it.
    testing::AssertionResult ScrollTo(const std::string& what) {
        const Vec2 middle = Rectangle::Of(driver_->Find("OnlineProjectsFiltersDialog"))->ScreenRect().Center();
        for (int turn = 0; turn < 60 && !driver_->Shows(what); turn++)
            driver_->Wheel({0, -1}, middle), Frame::Run(.25f);
        driver_->Wheel({0, -1}, middle);
        driver_->Seconds(.5f);
        return Tap(what);
    }
    // A filter in use is recognised by this blue on the label of its button.
    bool IsLit(const std::string& button) {
        return driver_->Find(button)->GetBelow<Label>()->GetColor() == Color::Bytes(20, 131, 224);
    }

    // Optional, so that the backend starts in SetUpTestSuite and ends in TearDownTestSuite, not
    // before main and after it.
    static inline std::optional<PublishedDesigns> designs_;
};

TEST_F(Filters, EachPresetFindsWhatItSays) {
    // The titles stand in the order in which Found() sorts and joins them. A preset without an
    // entry here is still checked for its picture and its caption.
    const std::map<std::string, std::string> expected = {
        {"PanoramaRender", "Calm master bedroom; Grey loft; Oak kitchen with an island"},
        {"MasterBedrooms", "Night garden bedroom"},
        {"TeenBedrooms", "A teenager's corner"},
        {"GirlsBedrooms", "Room with a house bed"},
        {"LivingRooms", "Grey loft; Reading room with a fireplace; Sunny living room"},
        {"ModernLivingRooms", "Grey loft; Sunny living room"},
        {"GreyLivingRooms", "Grey loft"},
        {"ModernKitchens", "Oak kitchen with an island; Small white kitchen"},
        {"WhiteKitchens", "Small white kitchen"},
        {"GrayKitchens", "Grey farmhouse kitchen"},
        {"SmallKitchens", "Small white kitchen"},
        {"Nurseries", "Nursery in sage"},
        {"Kids", "Room for two"},
        {"Bathrooms", "Green shower room; Marble bathroom"},
        {"Garages", "Garage with a workbench"},
        {"HomeOffices", "Study with a view"},
        {"DiningRooms", "Dinner for six"},
        {"HomeCinema", "Films in the dark"},
        {"OutdoorSpaces", "Terrace in the green"},
        {"Halls", "Welcoming hall"},
        {"Closets", "Walk-in closet"},
        {"Laundries", "Bright laundry room"},
        {"Gym", "Gym at home"},
        {"Cafes", "Corner café"},
        {"Stores", "Little clothes shop"}};
    OpenIdeas();
    for (const OnlineProjectPreset& preset : OnlineProjectPreset::All()) {
        EXPECT_TRUE(GuiUtils::GetIconTexture(preset.picture)) << preset.name;
        // A caption that still begins with '#' is a key without a translation.
        EXPECT_NE(preset.caption.Text()[0], '#');
        if (!expected.contains(preset.name)) continue;
        Make<OnlineProjectPresetCommand>(preset, List())->Click();
        EXPECT_EQ(Found(), expected.at(preset.name)) << preset.name;
    }
}

// A preset's conditions go when another kind of room is chosen, but what the person chose stays.
// The size is tested both ways: "small" from a preset falls back to "any", while "small" set by
// hand survives the change of kind.
TEST_F(Filters, AnotherKindOfRoomIsSearchedForNothingThatAPresetAskedFor) {
    OpenIdeas();
    for (const OnlineProjectPreset& preset : OnlineProjectPreset::All())
        if (preset.name == "MasterBedrooms") Make<OnlineProjectPresetCommand>(preset, List())->Click();
    RoomBuilderState& state = RoomBuilderState::Current();
    state.SetRoomTypeFilter(document::RoomTypes::Kitchen);
    List()->ResetGallery();
    // The small white kitchen would be missing if a condition of the bedroom preset were still in
    // force.
    EXPECT_TRUE(Contains(Found(), "Small white kitchen")) << Found();

    for (const OnlineProjectPreset& preset : OnlineProjectPreset::All())
        if (preset.name == "SmallKitchens") Make<OnlineProjectPresetCommand>(preset, List())->Click();
    EXPECT_EQ(state.RoomSizeFilter(), "small");
    // Setting the value that is already there must not turn the preset's size into the person's
    // own choice, or it would survive the change to bedrooms below.
    state.SetRoomSizeFilter(state.RoomSizeFilter());  // as when one comes back from a design
    state.SetRoomTypeFilter(document::RoomTypes::Bedroom);
    EXPECT_EQ(state.RoomSizeFilter(), "any");
    // What the person has chosen stays.
    state.SetRoomSizeFilter("small");
    Filter().SetFurniture(std::vector<std::string>{"DoubleBed"});
    state.SetRoomTypeFilter(document::RoomTypes::Kitchen);
    EXPECT_EQ(state.RoomSizeFilter(), "small");
}

TEST_F(Filters, OnePresetIsTickedAtATimeAndASecondTapClearsIt) {
    // Climbs from the object with the caption to the nearest ancestor that holds the mark. The
    // result is false when there is no such ancestor or when its mark is inactive.
    const auto marked = [&](const std::string& key, const char* mark) {
        SceneObject* button = driver_->Find(I18n::Translate(key));
        while (button && !button->Find(mark)) button = button->Parent();
        return button && button->Find(mark)->IsActive();
    };
    const auto isTicked = [&](const char* preset) { return marked(preset, "selected-mark"); };
    const auto hasDot = [&] { return marked("#FindIdeasTab", "NotificationIcon"); };
    driver_->Frames(2);
    EXPECT_TRUE(hasDot());
    OpenIdeas();
    // The dot draws attention to a tab not yet visited, so opening it takes the dot away.
    EXPECT_FALSE(hasDot());
    EXPECT_EQ(List()->Items().size(), designs_->firstPage);

    ASSERT_TRUE(Tap("#LivingRooms"));
    ASSERT_TRUE(Tap("#ModernKitchens"));
    EXPECT_EQ(Found(), "Oak kitchen with an island; Small white kitchen");
    EXPECT_TRUE(isTicked("#ModernKitchens") && !isTicked("#LivingRooms") && !isTicked("#RecentDesign"));
    // The preset sets a kind of room and a style but no size, and the buttons of the filter bar
    // show just that.
    EXPECT_TRUE(IsLit("FilterStyle") && IsLit("NavigateSelectRoomType") && !IsLit("FilterSize"));

    // The second tap on a ticked preset drops its filters, so the gallery is back to a full first
    // page.
    ASSERT_TRUE(Tap("#ModernKitchens"));
    ASSERT_TRUE(Settles());
    EXPECT_EQ(List()->Items().size(), designs_->firstPage);
    EXPECT_FALSE(isTicked("#ModernKitchens") || IsLit("FilterStyle"));

    ASSERT_TRUE(Tap("#MyFriends"));
    EXPECT_EQ(Found(), "");
    EXPECT_TRUE(driver_->Shows("Sign in to see your friends’ designs"));
    ASSERT_TRUE(SignInAs(*driver_, designs_->backend, "Ada"));
    // Signing in reloads the friends' list without another tap: the invitation to sign in gives
    // way to the text for an empty result.
    EXPECT_TRUE(driver_->WaitFor([&] { return bool(driver_->Shows("No designs found")); }));
}

TEST_F(Filters, WhoSignsInKeepsTheDesignsThatAreForEverybody) {
    OpenIdeas();
    ASSERT_TRUE(Tap("#MyFriends"));
    EXPECT_EQ(Found(), "");
    ASSERT_TRUE(Tap("#LivingRooms"));
    ASSERT_NE(Found(), "");
    const auto cards = List()->Items();
    ASSERT_TRUE(SignInAs(*driver_, designs_->backend, "Ada"));  // as to comment on one
    driver_->Seconds(1);
    // The cards on the screen must stay when somebody signs in, since these designs don't depend
    // on the user. The friends' list further down does, and follows the signing out by itself.
    EXPECT_EQ(List()->Items(), cards);

    ASSERT_TRUE(Tap("#MyFriends"));
    EXPECT_EQ(Found(), "");
    UserProfile::SignOut();
    EXPECT_TRUE(driver_->WaitFor([&] { return bool(driver_->Shows("Sign in to see your friends’ designs")); }));
}

TEST_F(Filters, KindSizeStyleAndColourNarrowItDown) {
    OpenIdeas();
    // Choosing the same kind again changes no filter, and must still fill the gallery.
    for (int time = 0; time < 2; time++) {
        ASSERT_TRUE(Tap("NavigateSelectRoomType"));
        ASSERT_TRUE(Tap("Kitchen"));
        EXPECT_EQ(Found(), "Grey farmhouse kitchen; Oak kitchen with an island; Small white kitchen");
    }

    ASSERT_TRUE(Tap("FilterSize"));
    ASSERT_TRUE(Tap("Large room"));
    EXPECT_TRUE(driver_->Shows("From 18 m²"));
    ASSERT_TRUE(Tap("Done"));
    // Large begins at 18 m², which drops the small white kitchen from the three found before.
    EXPECT_EQ(Found(), "Grey farmhouse kitchen; Oak kitchen with an island");
    EXPECT_TRUE(IsLit("FilterSize"));

    ASSERT_TRUE(Tap("FilterStyle"));
    ASSERT_TRUE(Tap("Contemporary"));
    // Only one style holds at a time. Traditional takes the place of Contemporary, so a single
    // further tap on Traditional leaves no style at all.
    ASSERT_TRUE(Tap("Traditional"));
    EXPECT_EQ(Found(), "Grey farmhouse kitchen");
    driver_->Seconds(1);
    ASSERT_TRUE(Tap("Traditional"));
    EXPECT_TRUE(Filter().Styles().empty());
    ASSERT_TRUE(Tap("Done"));

    ASSERT_TRUE(Tap("FilterColor"));
    ASSERT_TRUE(Tap("Brown"));
    EXPECT_EQ(Found(), "Oak kitchen with an island");
    ASSERT_TRUE(Tap("Grey"));
    // Brown and Grey widen the result, as a design needs just one of them. Dark is a condition on
    // top, and none of these kitchens meets it.
    EXPECT_EQ(Found(), "Grey farmhouse kitchen; Oak kitchen with an island");
    ASSERT_TRUE(Tap("Dark"));
    EXPECT_EQ(Found(), "");
    ASSERT_TRUE(Tap("Clear"));
    // Clearing the colours leaves kind and size in force, so the two large kitchens return and not
    // the whole gallery.
    EXPECT_EQ(Found(), "Grey farmhouse kitchen; Oak kitchen with an island");
}

// Both rooms measure 3 by 5, once with the sides swapped, and must ask for the same. The shorter
// side becomes the width with a tenth of tolerance: 3 less 0.3 gives the 2.7 below.
TEST_F(Filters, EitherSideMayBeGivenAsTheLength) {
    RoomFilterInfo wide, deep;
    wide.SetLength(3), wide.SetWidth(5);
    deep.SetLength(5), deep.SetWidth(3);
    EXPECT_EQ(wide.GetUrlParamsString(), deep.GetUrlParamsString());
    EXPECT_TRUE(Contains(wide.GetUrlParamsString(), "&roomWidthFrom=2.7"))
        << "the backend's rooms are longer than wide";
}

TEST_F(Filters, SidesSetTheAreaAndTheSliderClearsThem) {
    OpenIdeas();
    RoomBuilderState::Current().SetRoomTypeFilter(RoomTypes::BabyAndKids);
    ASSERT_TRUE(Tap("FilterSize"));
    // The keypad proposes 4; that very number is typed.
    for (const char* side : {"Room length", "Room width"}) {
        ASSERT_TRUE(Tap(side));
        driver_->Type("4");
        ASSERT_TRUE(Tap("Apply"));
        driver_->Seconds(1.5f);
        EXPECT_TRUE(IsLit("FilterSize")) << "by one side alone";
    }
    // Two sides of 4 make an area of 16. A tenth either way gives 14.4 to 17.6 for the area and
    // 3.6 to 4.4 for each side. The labels below round the area to 14 and 18.
    EXPECT_EQ(Filter().GetUrlParamsString(),
              "&roomLength=4&roomWidth=4&areaFrom=14.4&areaTo=17.6&roomWidthFrom=3.6&roomWidthTo=4.4"
              "&roomLengthFrom=3.6&roomLengthTo=4.4");
    EXPECT_EQ(Found(), "Room with a house bed");
    EXPECT_TRUE(driver_->Shows("14 m²") && driver_->Shows("18 m²"));

    // Dragged well past the end, the lower knob stops at 0. Moving the slider drops the sides with
    // their ranges, while the upper bound keeps the 17.6 that came from them.
    ASSERT_TRUE(driver_->Drag("Lower", Vec2{-400, 0}));
    EXPECT_EQ(Filter().GetUrlParamsString(), "&areaFrom=0&areaTo=17.6");
    EXPECT_TRUE(driver_->Shows("Up to 18 m²"));
    ASSERT_TRUE(driver_->Drag("Upper", Vec2{400, 0}));
    // At its maximum the upper bound stands for no limit, so with 0 below the label says that any
    // size will do.
    EXPECT_EQ(Filter().AreaTo(), RoomFilterInfo::MaxAreaSize);
    EXPECT_TRUE(driver_->Shows("Any size"));
}

TEST_F(Filters, ANewKitchenHasItsPresetsWhateverWasTappedBefore) {
    OpenIdeas();
    ASSERT_TRUE(Tap("#GirlsBedrooms"));
    EXPECT_EQ(Found(), "Room with a house bed");
    // The first round asks for kitchens while a bedroom preset is still the last one tapped; the
    // second goes back to bedrooms after a kitchen preset. Each must offer the presets of its own
    // kind, and go on showing them after a tap.
    for (const auto& [kind, preset] : {std::pair{"kitchens", "#ModernKitchens"}, {"bedroom", "#GirlsBedrooms"}}) {
        App::Navigate(App::HomePage);
        ASSERT_TRUE(driver_->WaitFor([] { return !App::IsNavigating(); }));
        StartFromDesign(kind);
        ASSERT_TRUE(driver_->WaitFor([&] { return !App::IsNavigating() && driver_->Find(I18n::Translate(preset)); }));
        ASSERT_TRUE(Tap(preset));
        EXPECT_TRUE(driver_->Find(I18n::Translate(preset))) << "they stay";
    }
}

TEST_F(Filters, ClearingASizeLeavesTheUnit) {
    OpenIdeas();
    // The unit that is not the language's default is set on purpose. If clearing went back to the
    // default, the comparison below would notice.
    const bool isOther = !I18n::UseInchesDefault();
    GuiUtils::SetUseInches(isOther);
    for (const char* sheet : {"FilterSize", "FilterAll"}) {
        ASSERT_TRUE(Tap(sheet));
        ASSERT_TRUE(Tap("Clear"));
        EXPECT_EQ(GuiUtils::UseInches(), isOther);
        ASSERT_TRUE(Tap("Done"));
    }
}

TEST_F(Filters, TheWholeSheetHasOneFloorAtATimeAndClearsAllButPanoramas) {
    OpenIdeas();
    ASSERT_TRUE(Tap("FilterAll"));
    for (const char* row : {"#Editable", "#PanoOnly"}) {
        // The rows are found by name, but it is the switch inside that has to be hit, so the tap
        // goes to its middle.
        driver_->TapAt(Rectangle::Of(driver_->Find(row)->Find("Toggle").Get())->ScreenRect().Center());
        driver_->Seconds(.5f);
    }
    ASSERT_TRUE(ScrollTo("Wood"));
    EXPECT_EQ(Found(), "Calm master bedroom; Grey loft");
    // Tile replaces Wood. If both held as alternatives, the two designs with a wooden floor would
    // still be found.
    ASSERT_TRUE(Tap("Tile"));
    EXPECT_EQ(Found(), "Oak kitchen with an island");
    ASSERT_TRUE(ScrollTo("Bedroom"));
    // No bedroom has a tiled floor while being editable and a panorama as well.
    EXPECT_EQ(Found(), "");

    const SceneObject& bar = *driver_->Find("OnlineProjectsFiltersDialog")->Find("LeftToolbar");
    driver_->TapAt(bar.GetBelow<Button>()->Area().ScreenRect().Center());
    EXPECT_FALSE(Filter().ShowOnlyEditable());
    // The clearing button has lifted the kind, the floor and the editable switch, but panoramas
    // are still asked for: these are the three designs that the PanoramaRender preset finds.
    EXPECT_EQ(Found(), "Calm master bedroom; Grey loft; Oak kitchen with an island");
    ASSERT_TRUE(Tap("Apply"));
    EXPECT_FALSE(driver_->Find("OnlineProjectsFiltersDialog"));
}

TEST_F(Filters, FurnitureThatADesignHas) {
    OpenIdeas();
    RoomBuilderState::Current().SetRoomTypeFilter(RoomTypes::Livingroom);
    const std::string all = Found();
    const auto sheet = Make<OnlineProjectsFiltersDialog>(OnlineProjectsFiltersDialog::FilterType::All);
    driver_->Seconds(1);
    // The sheet opens without its furniture section, which AddFurnitureSection then puts in.
    EXPECT_FALSE(driver_->Find("Televisions"));
    sheet->AddFurnitureSection();
    ASSERT_TRUE(ScrollTo("Televisions"));
    EXPECT_EQ(Filter().Furniture(), std::vector<std::string>{"Televisions"});
    EXPECT_EQ(Found(), "Grey loft; Sunny living room");
    driver_->Keep("furniture-filter");
    ASSERT_TRUE(Tap("Sofas"));
    EXPECT_EQ(Filter().Furniture(), (std::vector<std::string>{"Televisions", "Sofas"}));
    ASSERT_TRUE(Tap("Televisions"));
    ASSERT_TRUE(Tap("Sofas"));
    // Taking away the last piece leaves no value at all instead of an empty list, and the result
    // is the same as before any furniture was chosen.
    EXPECT_FALSE(Filter().Furniture());
    EXPECT_EQ(Found(), all);
    // A tap on a piece that is listed with a minus puts the plain name in its place, and doesn't
    // add it beside the other.
    Filter().SetFurniture(std::vector<std::string>{"-Sofas"});
    ASSERT_TRUE(Tap("Sofas"));
    EXPECT_EQ(Filter().Furniture(), std::vector<std::string>{"Sofas"});

    RoomBuilderState::Current().SetRoomTypeFilter(RoomTypes::Kitchen);
    driver_->Frames(3);
    // The open sheet follows the kind of room: the pieces for a living room go and those for a
    // kitchen come, within a few frames.
    EXPECT_FALSE(driver_->Find("Televisions"));
    EXPECT_TRUE(driver_->Find("Hobs"));
}

TEST_F(Filters, TabsShowRoomsOrPlans) {
    OpenIdeas();
    const auto tabs = Make<OnlineProjectViewModeTabs>(List());
    EXPECT_EQ(tabs->SelectedItem()->id, "3d");
    tabs->SetSelectedItem(tabs->Items()[1]);
    EXPECT_TRUE(List()->Is2DViewMode());
    // A second set of tabs, made from the same list, must start on the mode that the list is in.
    EXPECT_EQ(Make<OnlineProjectViewModeTabs>(List())->SelectedItem()->id, "2d");
    tabs->SetSelectedItem(tabs->Items()[0]);
    EXPECT_FALSE(List()->Is2DViewMode());
    // Tabs without a list must put up with a selection of nothing.
    Make<OnlineProjectViewModeTabs>(nullptr)->SetSelectedItem(nullptr);
}

TEST_F(Filters, WithoutPresetsTabsChooseTheKindOfRoom) {
    // Applied before the tab of ideas is opened, so that the gallery is built with tabs in place
    // of presets.
    AppSettingsController::ApplyStartupAppSettings("marbelvine://?appsettings&enableOnlineFilterPreset=false");
    OpenIdeas();
    EXPECT_FALSE(driver_->Find("Recent designs"));
    ASSERT_TRUE(Tap("Bedrooms"));
    EXPECT_EQ(Found(), "A teenager's corner; Calm master bedroom; Night garden bedroom");
    // As with presets, a second tap on the chosen tab lifts the filter.
    ASSERT_TRUE(Tap("Bedrooms"));
    ASSERT_TRUE(Settles());
    EXPECT_EQ(List()->Items().size(), designs_->firstPage);
    ASSERT_TRUE(Tap("Other rooms"));
    ASSERT_TRUE(Tap("Kitchen"));
    EXPECT_EQ(Found(), "Grey farmhouse kitchen; Oak kitchen with an island; Small white kitchen");
}

TEST_F(Filters, ComingBackFromADesignFindsEverythingAsItWas) {
    OpenIdeas();
    Filter().SetFloorMaterialType(RoomMaterialTypes::Wood);
    const std::string found = Found();
    // Holding the list allows two checks further down: that coming back shows this very list and
    // not an equal one, and that going home disposes of it.
    const auto list = List();
    const auto gallery = [] { return Canvas::BackgroundLayer().Owner().GetBelow<UIGalleryBase>(); };
    gallery()->SetScrollPos(600);
    driver_->Frames(2);
    driver_->TapAt({200, 400});
    driver_->Seconds(1);
    // A fixed point in the scrolled gallery was tapped, so this makes sure that it hit a card and
    // that the design's page is open.
    ASSERT_TRUE(driver_->WaitFor([] { return Contains(App::Path(), "DetailsAppScreen") && !App::IsNavigating(); }));
    driver_->Seconds(.5f);
    App::NavigateBack();
    ASSERT_TRUE(driver_->WaitFor([] { return !App::IsNavigating(); }));
    EXPECT_EQ(Found(), found);
    EXPECT_EQ(List(), list);
    EXPECT_NEAR(gallery()->ScrollPos(), 600, 1);

    ASSERT_TRUE(Tap("Home"));
    EXPECT_TRUE(list->IsDisposed());
}

// For each case the device kind is set before the start and the language after it. The sheet must
// then lie within the screen, show no untranslated key, and still scroll and filter.
TEST_F(Filters, TheSheetFitsEveryDeviceAndArabic) {
    struct Case {
        const char *device, *language;
        int width, height;
    };
    for (const Case& each : {Case{"phone", "en", 590, 1100},
                             {"phone", "ar", 590, 1100},
                             {"phone", "en", 1100, 590},
                             {"tablet", "ar", 800, 1100}}) {
        SCOPED_TRACE(Concat(each.device, " ", each.language, " ", each.width));
        Device::SetKind(each.device);
        Start(designs_->backend.Url(), "", {each.width, each.height});
        I18n::SetLanguageCodeUI(each.language);
        App::Navigate(App::HomePage);  // anew, in that language
        ASSERT_TRUE(driver_->WaitFor([] { return !App::IsNavigating(); }));
        driver_->Frames(2);
        OpenIdeas();
        ASSERT_TRUE(Tap("FilterAll"));
        const Rect sheet = Rectangle::Of(driver_->Find("OnlineProjectsFiltersDialog"))->ScreenRect();
        EXPECT_TRUE(sheet.x > -1 && sheet.y > -1 && sheet.x + sheet.width < each.width + 1 &&
                    sheet.y + sheet.height < each.height);
        for (const std::string& text : driver_->Texts()) EXPECT_FALSE(text.starts_with('#')) << text;
        ASSERT_TRUE(ScrollTo(I18n::Translate("Carpet")));
        // Tapped by the button's name, as its caption differs between English and Arabic.
        ASSERT_TRUE(Tap("ApplyButton"));
        EXPECT_EQ(Found(), "Films in the dark; Room for two");
    }
}

}  // namespace
}  // namespace app
