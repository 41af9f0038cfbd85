/*
 * Drives the property sheets of a room and of a wall by simulated taps, keys and wheel turns, then
 * compares the labels on the sheet with the document behind it. The fixture selects an object,
 * creates its sheet and lets a second pass. Row and Value search whichever sheet is active at that
 * moment, so one must be open before they are called. Where a test changes the document behind an
 * open sheet, it lets some frames pass before it reads the sheet again.
 */
#include "app/editor/context_menu/ContextToolbar.h"
#include "app/editor/dimensions/RoomStatisticsPopup.h"
#include "app/editor/finishes/MaterialsPopupBase.h"
#include "app/editor/furnishing/FurnishedEditor.h"
#include "app/editor/furniture_edit/RoomInfoPopup.h"
#include "app/editor/furniture_edit/WallInfoPopup.h"
#include "app/editor/walls/WallController.h"
#include "app/ui/Screens.h"
#include "app/ui/popups/Dialog.h"
#include "document/model/Plinth.h"
#include "support/RecordingNative.h"

using namespace app;

namespace {

class Properties : public FurnishedEditor {
protected:
    // The expected texts are metric, such as "3.80 m", so inches are switched off before a test
    // body runs.
    Properties() { GuiUtils::SetUseInches(false); }

    // ASSERT_TRUE returns from this helper alone: after a missed tap the failure is recorded and
    // the calling test goes on.
    void Tap(const std::string& what) {
        ASSERT_TRUE(driver.Tap(what));
        driver.Seconds(1);
    }
    // Opens the sheet without the context toolbar. The selection takes the floor of the document
    // together with the shown floor, so the index must mean the same room in both.
    void OpenOfRoom(int index = 0) {
        Session().selection->Set(RoomNumber(index).Floor(), RoomShown(index).Floor());
        RoomInfoPopup::Create();
        driver.Seconds(1);
    }
    void OpenOfWall(WallSideController& face) {
        Session().selection->Set(face.Domain(), &face);
        WallInfoPopup::Create();
        driver.Seconds(1);
    }
    // Null when the open sheet has no such row, which tests use to check that a row is left out. A
    // PropertiesSheet must be active.
    static SceneObject* Row(const std::string& name) {
        return PopupsManager::GetActive<PropertiesSheet>()->Instance()->Find(name).Get();
    }
    // Unlike Row this needs a row that exists, since it goes straight on to the label below its
    // "ValueText".
    static std::string Value(const std::string& row) { return Row(row)->Find("ValueText")->GetBelow<Label>()->Text(); }
};

}  // namespace

TEST_F(Properties, OfARoomOpenFromItsMenuAndFollowTheKeypad) {
    OpenPlan();
    driver.TapAt(Camera::Main()->WorldToScreen({1, 0, 1}));
    driver.Seconds(1);
    // The button is found by the type of its command and tapped by its object's name, so the test
    // doesn't depend on a caption.
    Tap(ContextToolbar::Menu()->GetButton<RoomProperties>()->ItemTemplate()->Owner().Name());
    EXPECT_FALSE(ContextToolbar::IsShown());
    EXPECT_EQ(Value("Room Width"), "3.80 m");
    EXPECT_EQ(Value("#AreaWindow"), "-");
    const std::string walls = Value("#AreaWalls");

    // Lowering the ceiling has to change the wall area noted above: a face of 3.80 m has 11.4 m²
    // at 3 m, but 7.6 m² at 2 m.
    Tap("Ceiling Height");
    Tap("2-button");
    Tap("done-button");
    EXPECT_EQ(Value("Ceiling Height"), "2.00 m");
    EXPECT_NE(Value("#AreaWalls"), walls);
    Tap("Room Width");
    Tap("5-button");
    Tap("done-button");
    EXPECT_EQ(Value("Room Width"), "5.00 m");
    // 5.00 m of typed width times the unchanged 3.80 m gives 19.0 m².
    EXPECT_EQ(Value("#AreaFloor"), "19.0 m²");

    // Escape closes only what is uppermost.
    Tap("Ceiling Height");
    driver.Press(Key::Escape);
    driver.Seconds(1);
    EXPECT_TRUE(PopupsManager::GetActivePopup().As<RoomInfoPopup>());
    // A place beside the sheet: with the keypad already gone, this tap closes the sheet itself.
    driver.TapAt({30, 400});
    driver.Seconds(1);
    EXPECT_FALSE(Dialog::IsShown());
}

TEST_F(Properties, OfAWallAmongAllRoomsAreThoseOfTheSideThatWasTapped) {
    OpenPlan(PlanOfRooms(2, 1));
    // Passing the level as the room to view shows all rooms, so the tap alone has to decide which
    // side is meant.
    BaseEditorView::Current()->SetViewRoom(BaseEditorView::ViewLevel());
    driver.Seconds(1);
    // Both entries are faces of the one wall between the rooms: room 0 has it on its right, room 1
    // on its left. Each face gets a paint with its own caption.
    for (const auto& [room, way, name] : {std::tuple(0, kRight, "RAL 1"), {1, -kRight, "RAL 2"}}) {
        const auto paint = Make<MaterialData>(Color(1, 0, 0));
        paint->caption = name;
        Change([&] { Face(way, room).Side().SetMaterial(paint); });
    }
    // The middle line of that wall is at x = 4 and the wall reaches 0.1 m to either side, so both
    // taps, 6 cm off the middle, hit the wall itself, each in the half of another room.
    for (const auto& [x, name] : {std::pair(3.94f, "RAL 1"), {4.06f, "RAL 2"}}) {
        driver.TapAt(PixelsOf({x, 0, 2}));
        driver.Seconds(1);
        Tap(ContextToolbar::Menu()->GetButton<WallProperties>()->ItemTemplate()->Owner().Name());
        EXPECT_EQ(Value("Color"), name);
        driver.Press(Key::Escape);
        driver.Seconds(1);
        // Otherwise the wall would still be selected when its other side is tapped.
        Session().selection->Set(nullptr);
    }
}

TEST_F(Properties, EscapeLeavesARoomTheNameThatItHad) {
    OpenPlan();
    // The order matters: Return stores "Den" in the first round, and Escape in the second must
    // leave just that name, so both rounds expect the same.
    for (const auto& [end, typed] : {std::pair(Key::Return, "Den"), {Key::Escape, "Attic"}}) {
        OpenOfRoom();
        PopupsManager::GetActive<RoomInfoPopup>()->Instance()->GetBelow<InputField>()->Activate();
        driver.Type(typed);
        driver.Press(end);
        driver.Seconds(1);
        EXPECT_EQ(RoomNumber().RoomName(), "Den");
        // Closes whatever the key has left open, so that the next round starts without a sheet.
        PopupsManager::DestroyAll();
    }
}

TEST_F(Properties, AreThoseOfTheSelectedRoomWhileTheWholeLevelIsViewed) {
    OpenPlan(PlanOfRooms(2));
    OpenOfRoom(1);
    ASSERT_TRUE(BaseEditorView::ViewRoom()->IsLevel());
    EXPECT_EQ(Value("Room Width"), "3.80 m");

    InputField& name = *Row("InputBlock")->GetBelow<InputField>();
    const auto type = [&](const std::string& text) {
        // Leaving the field is what ends the edit, so each call counts as one finished input.
        name.Activate(), name.SetText(text), name.Deactivate();
        driver.Frames(2);
    };
    // A name is cut to 35 characters, so five of these 40 are dropped.
    type(std::string(40, 'a'));
    EXPECT_EQ(RoomNumber(1).RoomName(), std::string(35, 'a'));
    type(" ");
    EXPECT_EQ(name.Text(), RoomShown(1).Info().Title());
    EXPECT_EQ(RoomShown(1).RoomName(), RoomShown(1).Info().Title());
    // The change to the blank name was one step of its own, so a single undo brings back the 35
    // letters.
    Session().History().Undo();
    EXPECT_EQ(RoomNumber(1).RoomName(), std::string(35, 'a'));
}

TEST_F(Properties, OfAWallHaveTheHeightOfItsOwnStorey) {
    Open3D();
    auto& levels = Session().project->building->Levels();
    // The upper storey, a copy of the lower one, is set to 2.5 m and then viewed. A sheet that
    // took its height from the viewed level would show 2.50 m for the wall below instead of 3.00
    // m.
    Change([&] { levels.Add(Clone(FirstLevel())), levels[1]->SetHeight(2.5f); });
    BaseEditorView::SetViewLevel(*AbstractController::For<LevelController>(levels[1]));
    driver.Seconds(1);
    OpenOfWall(Face({0, 0, 1}));
    EXPECT_EQ(Value("Ceiling Height"), "3.00 m");
    Tap("Ceiling Height"), Tap("2-button"), Tap("done-button");
    EXPECT_EQ(Value("Ceiling Height"), "2.00 m");
    EXPECT_EQ(levels[0]->Height(), 2);
    EXPECT_EQ(levels[1]->Height(), 2.5f);
}

TEST_F(Properties, DeleteTheirRoomAfterAQuestion) {
    OpenPlan(PlanOfRooms(2));
    OpenOfRoom(1);
    driver.Wheel({0, -20}, {640, 400});
    Tap("Delete");
    EXPECT_TRUE(driver.Shows("Delete this room?"));
    // The same caption a second time: the first tap hit the button of the sheet, this one answers
    // the question.
    Tap("Delete");
    EXPECT_EQ(FirstLevel().Rooms().Count(), 1);
    EXPECT_FALSE(Dialog::IsShown());
}

TEST_F(Properties, OfAWallSwitchItsPartsInOneStepEach) {
    Open3D();
    WallSideController& face = Face({0, 0, 1});
    OpenOfWall(face);
    // A plinth that exists but is hidden counts as none.
    const auto hasPlinth = [&] { return face.Side().Plinth() && !face.Side().Plinth()->IsHidden(); };
    const bool hadPlinth = hasPlinth();
    Tap("#AddPlinths");
    EXPECT_NE(hasPlinth(), hadPlinth);
    Tap("#Hidden");
    EXPECT_TRUE(face.ParentWall()->GetWall().IsHidden());
    // Undo runs backwards: the first step shows the wall again and leaves the plinth switched, the
    // second one switches the plinth back.
    Session().History().Undo();
    EXPECT_NE(hasPlinth(), hadPlinth);
    Session().History().Undo();
    EXPECT_EQ(hasPlinth(), hadPlinth);
    EXPECT_EQ(Value("Ceiling Height"), "3.00 m");
    EXPECT_EQ(Value("#AreaWalls"), "11.4 m²") << "of 3.80 m, though its middle line is longer";

    OpenOfWall(*face.Opposite());
    EXPECT_FALSE(Row("#AddPlinths")) << "outside";
    EXPECT_TRUE(driver.Shows(I18n::Translate("#ApplyToAllShort")));
    App::CurrentScreen()->SetCurrentView("Plan2DView");
    driver.Seconds(1);
    OpenOfWall(face);
    EXPECT_FALSE(Row("Ceiling Height")) << "in the plan";
}

TEST_F(Properties, LeadOnlyToWebPagesOfAFinish) {
    OpenPlan();
    OpenOfRoom();
    for (const auto& [address, isOffered] : {std::pair("https://example.org/oak", true),
                                             {"file:///etc/passwd", false},
                                             {"mailto:a@example.org", false},
                                             {"", false}}) {
        // The red part comes from the length of the address: 23, 18, 20 and 0 characters give four
        // different colours.
        const auto finish =
            Make<MaterialData>(Color(float(std::string_view(address).size()) / 30, 0, 0));  // another one each time
        finish->url = address;
        RoomNumber().Floor()->SetMaterial(finish);
        driver.Frames(3);
        ASSERT_EQ(bool(Row("#Flooring")->Parent()->Find("ButtonRow")), isOffered) << address;
        if (!isOffered) continue;
        // Takes the place of the platform's calls, so that opening the page is noted in a list
        // which the test can compare.
        auto& native = RecordingNative::Use();
        Tap(I18n::Translate("#ViewFullProductDetails"));
        EXPECT_EQ(native.calls, std::vector<std::string>{"Open https://example.org/oak"});
        Native::Use(nullptr);
    }
}

TEST_F(Properties, OfARoomLeadToTheProductThatAllItsWallsWear) {
    OpenPlan();
    const auto finish = Make<MaterialData>(Color(1, 0, 0));
    finish->url = "https://example.org/paint";
    // Each side gets its own copy, so the sheet has to recognise equal finishes that aren't the
    // same object.
    for (const auto& side : RoomShown().WallSides()) side->SetMaterial(Clone(finish));
    OpenOfRoom();
    const auto isOffered = [] { return bool(Row("Wall Color")->Parent()->Find("ButtonRow")); };
    EXPECT_TRUE(isOffered());
    RoomShown().WallSides().back()->SetMaterial(Make<MaterialData>(Color(0, 1, 0)));
    driver.Frames(3);
    EXPECT_FALSE(isOffered());
    // One of its walls has made way for another since the sheet was opened.
    const Ref<Wall> first =
        &AbstractController::For<WallSideController>(RoomShown().WallSides()[0].Get())->ParentWall()->GetWall();
    // The reference in first keeps the wall alive after Remove, so it can still be cloned. The tap
    // below then has to work with sides that weren't there when the sheet was opened.
    Change([&] {
        FirstLevel().Walls().Remove(first);
        FirstLevel().Walls().Add(Clone(first));
    });
    Tap("Wall Color");
    EXPECT_TRUE(PopupsManager::IsShown<MaterialsPopupBase>());
}

TEST_F(Properties, FitOnEveryScreen) {
    for (const Screen& screen : {kScreens[0], kScreens[3], kScreens[4]})
        for (const char* language : {"en", "ar"}) {
            // The order matters: the running editor ends first, then screen and language are set,
            // and only then does the editor start and lay itself out for them. It ends again below
            // while they still apply.
            Kill();
            const OnScreen on(screen, language);
            Start();
            OpenPlan();
            const std::pair<const char*, std::function<void()>> sheets[] = {
                {"room", [&] { OpenOfRoom(); }},
                {"wall",
                 [&] {
                     OpenOfWall(Face({0, 0, 1}));
                 }},
                {"statistics", [&] { RoomStatisticsPopup::Create(), driver.Seconds(1); }}};
            for (const auto& [name, open] : sheets) {
                open();
                on.SavePicture(name);
                const Rect sheet = Rectangle::Of(PopupsManager::GetActivePopup()->Instance())->ScreenRect();
                // One pixel may be lost to rounding at the left edge. The upper edge has to stay
                // within the bounds that the screen gives in safe.
                EXPECT_TRUE(sheet.x >= -1 && sheet.Top() <= screen.safe.Top()) << name << " on " << screen.name;
            }
            Kill();
        }
}
