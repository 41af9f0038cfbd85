/*
 * Fills toolbars, tabs and cards with buttons, partly to take pictures of them and partly to check
 * how they behave. The tests of looks go through all screens in a left-to-right and a
 * right-to-left language and leave it to SavePicture() to find texts that don't fit. The others
 * change commands, lists and titles after the buttons exist, let frames pass, and then read what
 * is shown. Several of them also settle ownership: removing a button or disposing of a bar or
 * strip ends the commands behind it.
 */
#include "app/ui/toolbars/Toolbar.h"

#include <gtest/gtest.h>

#include "app/ui/Screens.h"
#include "app/ui/toolbars/ButtonController.h"
#include "app/ui/toolbars/TabCanvasController.h"
#include "app/ui/toolbars/TabItem.h"
#include "app/ui/toolbars/ToolbarButtons.h"
#include "document/core/AppAnalytics.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Layout.h"
#include "engine/input/Input.h"

using namespace app;

namespace {

// For buttons that are only looked at: a command without an action.
Ref<Command> Nothing() { return Make<CustomActionCommand>(nullptr); }

Ref<ToolbarButton> Plain(const char* caption, const char* icon, const char* itemTemplate = "") {
    return Make<ToolbarButton>(Nothing(), caption, icon, itemTemplate);
}

struct TabList : ListCommand {};

// Lies in the background layer and fills it, so bars and cards added to the other layers are seen
// against this colour.
Rectangle& Ground(Color color) {
    auto* ground = Rectangle::Create("Ground", &Canvas::BackgroundLayer().Owner());
    ground->Fill();
    ground->Owner().Add<Image>()->SetColor(color);
    return *ground;
}

// Cards that wrap like words, between the bars.
SceneObject& Table() {
    auto* table = Rectangle::Create("Table", &Canvas::ToolbarLayer().Owner());
    if (Templates::IsMirrored()) table->Mirror();
    // Keeps clear of the device's side offsets and of the menu at the top, so the cards begin
    // below the top bar.
    table->Fill(float(Device::LeftOffset()), 0, float(Device::RightOffset()), float(GuiUtils::TopMenuHeight()));
    auto* flow = table->Owner().Add<FlowGroup>();
    flow->SetPadding({16, 16, 16, 16});
    flow->SetSpacing({16, 16});
    return table->Owner();
}

// A rounded panel whose buttons are arranged by Group, side by side or in rows. A width of 0 lets
// the content decide; a positive one is asked of the layout, and the buttons then stretch across
// it. The padding also serves as the gap between buttons. Buttons are added through the controller
// that is returned.
template <class Group>
ToolbarCanvasController& Card(SceneObject& table, float width, float padding) {
    auto* area = Rectangle::Create("Card", &table);
    if (Templates::IsMirrored()) area->Mirror();
    auto* group = area->Owner().Add<Group>();
    group->SetExpand(width > 0, false);
    group->SetPadding({padding, padding, padding, padding});
    group->SetSpacing(padding);
    if (width > 0) area->Owner().Add<LayoutElement>()->SetPreferredWidth(width);
    auto* ground = area->Owner().Add<Image>();
    ground->SetCornerRadius(14);
    ground->SetShadows(Image::BarShadow());
    return ToolbarCanvasController::Create(area->Owner());
}

}  // namespace

// Five screens in two languages give ten pictures. Apart from them, the test fails when
// SavePicture() finds a text that is cut or larger than its place.
TEST(Toolbars, LookOverThePlan) {
    for (const Screen& screen : kScreens)
        for (const char* language : {"en", "ar"}) {
            // Comes first in each round: the code below asks for the kind of device and the
            // direction of writing while it builds, and the end of the round sets both back.
            OnScreen on(screen, language);
            Ground(Colors::kCanvas);
            Toolbar& top = Toolbar::Create(Canvas::ToolbarLayer().Owner());
            top.SetTitle(I18n::Translate("#RoomAllMany"));
            top.Left().AddButton(Plain("", "icon_3d_editor/close_grey@2x.png"));
            top.Right().AddButton(Plain("", "icon_3d_editor/undo_black@2x.png"));
            top.Right().AddButton(Plain("", "icon_3d_editor/redo_black@2x.png"));
            // Index 1 is the redo button, so the picture shows a disabled button next to an
            // enabled one.
            top.Right().ToolbarButtons()[1]->GetCommand()->SetEnabled(false);
            // Only tablets get a caption beside this icon; the other screens show the icon alone.
            top.Right().AddButton(Plain(Device::IsTablet() ? "#MakePhoto" : "", "icon_3d_editor/render_black@2x.png"));
            top.Right().AddButton(Plain("", "icon_3d_editor/more_black@2x.png"));

            Toolbar& bottom = Toolbar::Create(Canvas::ToolbarLayer().Owner(), "BottomToolbar");
            bottom.PutAtBottom();
            bottom.Left().AddButton(
                Plain("#Open3DPlan", "icon_3d_editor/icon/3d@2x.png", "Toolbar/toolbar-bottom-button"));
            bottom.Right().AddButton(Plain("", "icon_3d_editor/edit_room@2x.png", "Toolbar/toolbar-bottom-button"));
            bottom.Right().AddButton(Plain("Add", "icon_3d_editor/add_furniture_white", "Buttons/blue-button"));

            SceneObject& table = Table();
            auto& context = Card<HorizontalGroup>(table, 0, 4);
            // Only the first entry names its type; the others are converted to it.
            for (const auto& [caption, icon] : {std::pair("Size", "size"), {"Color", "color_new"}, {"Clone", "copy"}})
                context.AddButton(Make<ContextToolbarButton>(Nothing(), caption,
                                                             std::string("icon_3d_editor/edit_furniture/") + icon));
            context.AddButton(Make<ContextToolbarButton>(Nothing(), "Remove",
                                                         "icon_3d_editor/edit_furniture/delete_red",
                                                         "Buttons/ContextMenuRedButtonWithCaption"));
            auto& menu = Card<VerticalGroup>(table, 280, 0);
            // The list of buttons is empty only while the first row is being made, so that row
            // alone gets true for this argument.
            for (const auto& [row, icon] : {std::pair("Share", "menu_share"), {"Settings", "menu_info"}})
                menu.AddButton(Make<MainMenuToolbarButton>(Nothing(), row, std::string("icon_3d_editor/menu/") + icon,
                                                           menu.ToolbarButtons().empty(), true));
            auto& filters = Card<HorizontalGroup>(table, 0, 8);
            for (const auto& [row, icon] : {std::pair("Color", "custom_color"), {"Settings", "settings"}}) {
                const auto filter =
                    Make<MaterialFilterToolbarButton>(Nothing(), row, std::string("icon_3d_editor/textures/") + icon);
                filter->keepTemplateImageSize = true;
                filters.AddButton(filter);
            }
            // One filter is selected and the other isn't, so both states are in the picture.
            filters.ToolbarButtons()[0]->SetSelected(true);
            auto& accounts = Card<VerticalGroup>(table, 280, 12);
            accounts.AddButton(Make<GmailToolbarButton>(Nothing(), "Sign in", "icon_3d_editor/top/gmail"));
            accounts.AddButton(Make<FBToolbarButton>(Nothing(), "Sign in", "icon_3d_editor/top/fb", true));
            // The buttons get their places during these frames; before that, ScreenRect() below
            // would have no useful centre to point at.
            on.driver.Frames(2);
            // Only a desktop has a pointer that can rest on a button, so the other pictures show
            // none under it.
            if (Device::IsDesktop())
                Input::MouseMove(top.Left().ToolbarButtons()[0]->ItemTemplate()->ScreenRect().Center());
            on.driver.Seconds(0.5f);
            on.SavePicture("toolbars");
        }
}

TEST(Toolbars, LookOfTabsAndOfBarsOverPictures) {
    for (const Screen& screen : kScreens)
        for (const char* language : {"en", "ar"}) {
            OnScreen on(screen, language);
            // A middle tone in place of a photo, against which the dark gradient and the white
            // buttons can both be judged.
            Ground(Color::Bytes(120, 112, 100));
            Toolbar& top = Toolbar::Create(Canvas::ToolbarLayer().Owner());
            top.SetGround(Toolbar::Ground::Gradient, Colors::kBlack.WithAlpha(.6f));
            top.Left().AddButton(Make<WhiteToolbarButton>(Nothing(), "", "icon_3d_editor/close_white@2x.png"));
            top.Middle().AddButton(Make<WhiteToolbarButton>(Nothing(), "#RoomAllMany", "icon_3d_editor/render"));
            top.Right().AddButton(Make<WhiteToolbarButton>(Nothing(), "", "icon_3d_editor/more_white@2x.png"));

            const auto list = Make<TabList>();
            list->SetItems({Make<TabItem>("rooms", "#Properties"), Make<TabItem>("photos", "#MyPhotosTab"),
                            Make<TabItem>("ideas", "#RoomAllMany", "icon_3d_editor/homepage_updated/home")});
            // Chosen before the tabs are created, so they have to start out with the list's
            // selection.
            list->SetSelectedItem(list->Items()[0]);
            const auto tabs = TabCanvasController::Create(list, top.Panel("MiddleBottomToolbar"));

            const auto home = Make<TabList>();
            home->SetItems(
                {Make<TabsPanelItem>("home", "#Properties", "icon_3d_editor/homepage_updated/home"),
                 Make<TabsPanelItem>("ideas", "#RoomAllMany", "icon_3d_editor/homepage_updated/design_ideas", true),
                 Make<TabsPanelItem>("me", "#MyPortfolio", "icon_3d_editor/homepage_updated/profile")});
            home->SetSelectedItem(home->Items()[0]);
            auto* bar = Rectangle::Create("Bar", &Canvas::ToolbarLayer().Owner());
            // Anchored along the whole lower edge: a width difference of 0 means as wide as the
            // layer, and the pivot at the bottom lets the height grow upwards.
            bar->SetAnchors({0, 0}, {1, 0});
            bar->SetPivot({.5f, 0});
            bar->SetSizeDelta({0, float(GuiUtils::BottomMenuHeight())});
            if (Templates::IsMirrored()) bar->Mirror();
            bar->Owner().Add<Image>();
            bar->Owner().Add<HorizontalGroup>()->SetAlignment(Align::Top);
            const auto panel = TabCanvasController::Create(home, bar->Owner());
            on.driver.Seconds(0.5f);
            on.SavePicture("tabs");
        }
}

namespace {

// A button that can change its mind about everything.
struct Moody final : Command, ICaptionCommand, IIconCommand, ISelectableCommand {
    // The fields are changed while the button is on screen, and the button has to notice without
    // being told.
    document::Caption caption = "Undo";
    std::string icon = "other/back";
    bool isSelected = false, isBusy = false;
    int clicks = 0;
    document::Caption Caption() const override { return caption; }
    std::string Icon() const override { return icon; }
    bool IconRotatingAnimation() const override { return isBusy; }
    bool Selected() const override { return isSelected; }
    void Click() override { ++clicks; }
};

// Keeps each event as one line, "category action label", for comparing.
struct Events final : AnalyticsService {
    std::vector<std::string> events;
    void LogEvent(const AnalyticsEventData& event) override {
        events.push_back(event.category + " " + event.action + " " + event.label);
    }
};

}  // namespace

// Two commands are changed in turn, and after a few frames the bar must show their new state.
TEST(Toolbars, FollowTheirCommands) {
    OnScreen on(kScreens[3], "en");
    Toolbar& bar = Toolbar::Create(Canvas::ToolbarLayer().Owner());
    const auto first = Make<Moody>(), second = Make<Moody>();
    for (const auto& command : {first, second}) bar.Right().AddButton(Make<ToolbarButton>(command));
    // A reference, so the positions read later are those of the bar at that time.
    const auto& buttons = bar.Right().ToolbarButtons();
    second->caption = "Redo";
    on.driver.Frames(2);
    EXPECT_EQ(on.driver.Texts(), (std::vector<std::string>{"Undo", "Redo"}));
    // The position counts visible buttons only: once the first one is hidden, the second becomes
    // First, though its index stays 1.
    EXPECT_EQ(buttons[1]->Position(), ToolbarButton::Positions::Last);

    first->SetVisible(false);
    second->isSelected = true;
    second->caption = "";  // keeps what it said
    on.driver.Frames(2);
    EXPECT_EQ(on.driver.Texts(), std::vector<std::string>{"Redo"});
    EXPECT_EQ(buttons[1]->Position(), ToolbarButton::Positions::First);
    EXPECT_TRUE(buttons[1]->IsSelected());

    const auto events = Make<Events>();
    AppAnalytics::AddService(events);
    // The id is what the analytics event carries as its label.
    buttons[1]->id = "label";
    // Of the three taps only this one may reach the command. Tap() is true each time, since it
    // tells that the text was found, not that the command ran.
    EXPECT_TRUE(on.driver.Tap("Redo"));
    bar.Right().SuspendInteraction(0.5f);
    EXPECT_TRUE(on.driver.Tap("Redo"));
    // Outlasts the suspension of 0.5 seconds, so the third tap is held back by the disabled
    // command alone.
    on.driver.Seconds(0.6f);
    second->SetEnabled(false);
    on.driver.Frames(2);
    EXPECT_TRUE(on.driver.Tap("Redo"));
    EXPECT_EQ(second->clicks, 1);
    // One event for the one click that counted, with the command's type as action and the button's
    // id as label.
    EXPECT_EQ(events->events, std::vector<std::string>{"Default Moody label"});

    // A different button object without a command: the one to remove is found by its caption, not
    // by identity. Its command is disposed of with it.
    bar.Right().RemoveButton(Make<ToolbarButton>(nullptr, "Redo"));
    EXPECT_TRUE(second->IsDisposed());
    first->SetVisible(true);
    on.driver.Frames(2);
    EXPECT_EQ(on.driver.Texts(), std::vector<std::string>{"Undo"});
    // Disposing of the bar ends the commands still in it, even those the test holds a reference
    // to.
    bar.Dispose();
    EXPECT_TRUE(first->IsDisposed());
    EXPECT_TRUE(on.driver.Texts().empty());
}

TEST(Toolbars, TitlesStandInTheMiddleAsLongAsThereIsRoom) {
    OnScreen on(kScreens[3], "en");
    Toolbar& bar = Toolbar::Create(Canvas::ToolbarLayer().Owner());
    bar.SetTitle("Kitchen");
    // Runs two frames first, because a new title or button moves the texts only at the next
    // layout.
    const auto place = [&] {
        on.driver.Frames(2);
        return bar.Title()->Area().ScreenRect();
    };
    // Half of the phone's 1170 pixels. The title has to return to the middle whenever the buttons
    // leave room for it.
    EXPECT_NEAR(place().Center().x, 585, 2);
    for (int i = 0; i < 4; ++i) bar.Right().AddButton(Plain("", "other/back"));
    // The order matters: place() runs the frames that lay out the new buttons, and only then is
    // the rectangle of the first one read.
    const Rect beside = place(), button = bar.Right().ToolbarButtons()[0]->ItemTemplate()->ScreenRect();
    EXPECT_LE(beside.Right(), button.x + 1);
    bar.SetTitle("A flat with a view of the river and three balconies");
    // However long the title is, it ends where the buttons begin, with one pixel allowed for
    // rounding.
    EXPECT_LE(place().Right(), button.x + 1);
    EXPECT_GE(place().x, 0);
    // SavePicture() objects to a cut text unless it ends in an ellipsis, so this also checks how
    // the title overflows.
    on.SavePicture("long");
    EXPECT_TRUE(bar.Title()->IsCut());
}

TEST(Tabs, ChooseTheListsItem) {
    OnScreen on(kScreens[0], "en");
    Toolbar& bar = Toolbar::Create(Canvas::ToolbarLayer().Owner());
    const auto list = Make<TabList>();
    list->SetItems({Make<TabItem>("1", "Size"), Make<TabItem>("2", "Color")});
    const auto strip = TabCanvasController::Create(list, bar.Panel("MiddleBottomToolbar"));
    on.driver.Frames(2);
    const auto isActive = [&](int index) { return list->Items()[size_t(index)].As<TabItem>()->IsActive(); };
    // Without a selection in the list no tab is active, not even the first.
    EXPECT_FALSE(isActive(0) || isActive(1));
    // Captions are translated: "Color" appears as "Colour" in this language, and the driver looks
    // for what is shown.
    EXPECT_TRUE(on.driver.Tap("Colour"));
    EXPECT_EQ(strip->SelectedIndex(), 1);
    EXPECT_TRUE(!isActive(0) && isActive(1));
    // The other direction: a selection made in the list moves the active tab at once, without a
    // frame.
    list->SetSelectedItem(list->Items()[0]);
    EXPECT_TRUE(isActive(0) && !isActive(1));
    // New items replace the tabs of an existing strip; the old ones must leave no text behind.
    list->SetItems({Make<TabItem>("3", "Height")});
    on.driver.Frames(2);
    EXPECT_EQ(on.driver.Texts(), std::vector<std::string>{"Height"});
    strip->Dispose();
    // The strip owns its list, unlike DetailsPopup, which leaves it alone.
    EXPECT_TRUE(list->IsDisposed());
}

TEST(ButtonControllers, ShowAHiddenButtonAgain) {
    OnScreen on(kScreens[0], "en");
    const auto command = Make<Moody>();
    const auto object = Templates::Instantiate("Toolbar/ios-toolbar-button", &Canvas::ToolbarLayer().Owner());
    // The controller isn't kept here; it has to live as long as the object it was created on.
    ButtonController::Create(*object, command);
    // The third step is the point: while the button is hidden, something must still watch the
    // command, or it could never come back.
    for (const bool isVisible : {true, false, true}) {
        command->SetVisible(isVisible);
        on.driver.Frames(2);
        EXPECT_EQ(on.driver.Texts().size(), isVisible ? 1u : 0u);
    }
    EXPECT_TRUE(on.driver.Tap("Undo"));
    EXPECT_EQ(command->clicks, 1);
    object->Destroy();
    // Destroying the object by itself, without a toolbar around it, also ends the command.
    EXPECT_TRUE(command->IsDisposed());
}

// Screen 3 is the upright phone and 1 the tablet. Thirteen characters shrink on the phone and
// twelve don't, which pins the limit between them; on the tablet thirteen keep their size.
TEST(ContextToolbarButtons, ShrinkLongNamesOnAnUprightPhone) {
    for (const auto& [screen, caption, shrinks] :
         {std::tuple(3, "Thirteen char", true), {3, "Twelve chars", false}, {1, "Thirteen char", false}}) {
        // The screen has to be set before the button is made, since the outcome depends on the
        // device.
        const OnScreen on(kScreens[screen], "en");
        const auto button = Make<ContextToolbarButton>(Nothing(), caption);
        button->Instantiate(Canvas::PopupLayer().Owner());
        EXPECT_EQ(button->ItemTemplate()->Owner().GetBelow<Label>()->IsBestFit(), shrinks) << caption;
    }
}
