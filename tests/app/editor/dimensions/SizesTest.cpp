/*
 * Types sizes for rooms, walls, windows, furniture and the picture under the plan, and checks what
 * becomes of the plan. A size goes in through the keypad, through a measure with a controller
 * attached to it, or straight through the command that the keypad would call. Many tests end by
 * counting undo steps; UndoesIn really takes them back, so steps of the preparation have to be
 * cleared before. Unit, settings and popups are shared beyond a test and are put back by the
 * fixture's destructor.
 */
#include "app/editor/dimensions/ContextResizeModeToolbar.h"
#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/dimensions/MarkerCommands.h"
#include "app/editor/dimensions/MarkerControllers.h"
#include "app/editor/dimensions/NumericKeypadPopup.h"
#include "app/editor/dimensions/ResizeObjectPopup.h"
#include "app/editor/dimensions/ShowSizePicker.h"
#include "app/editor/furnishing/FurnishedEditor.h"
#include "app/editor/plan2d/MarkerFacesController.h"
#include "app/editor/plan2d/RoomSizes.h"
#include "app/editor/plan2d/WallCorners.h"
#include "app/editor/plan2d/WallSizeCommands.h"
#include "app/editor/plan2d/WallSizes.h"
#include "app/editor/scene/EditorCanvas.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor_screen/EditorAppScreen.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/commands/HistoryCommands.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Distance.h"
#include "document/core/VectorUtils.h"
#include "engine/canvas/Canvas.h"
#include "engine/physics/Physics.h"

namespace app {
namespace {

class Sizes : public FurnishedEditor {
protected:
    Sizes() { Use("m"); }
    // Popups, unit and keypad setting outlive a test: one test switches the keypad off, others
    // choose feet. All of it is put back here, also after a failed assertion.
    ~Sizes() override {
        PopupsManager::DestroyAll();
        Use("m");
        AppSettingsController::ApplyStartupAppSettings("?appsettings&numericKeypad=true");
    }
    static void Use(const char* unit, int index = 0) { GuiUtils::SetUsedUnit(UnitsList::GetUnit(unit, index)); }
    static bool IsKeypadOpen() { return PopupsManager::IsShown<NumericKeypadPopup>(); }

    // Taps one name after another, with half a second between them for what a tap opens. A name
    // that isn't found ends this call, and the names after it are skipped.
    void Tap(std::initializer_list<const char*> names) {
        for (const char* name : names) {
            ASSERT_TRUE(driver.Tap(name));
            driver.Seconds(.5f);
        }
    }
    // Types into the field that has the focus, so another field has to be tapped or reached by Tab
    // before. An empty text just confirms.
    void Enter(const std::string& text) {
        ASSERT_TRUE(IsKeypadOpen());
        driver.Type(text);
        driver.Press(Key::Return);
        driver.Seconds(.5f);
    }
    void Select(const Ref<DomainObject>& object) { Session().selection->Set(object), driver.Frames(3); }
    // The commands are given no object, so the item has to be selected first. Width becomes
    // "input-0" and has the focus, height becomes "input-1".
    void OpenSizesOf(const Ref<Furniture>& item) {
        Select(item);
        const auto size = [](auto which, const char* title) { return Make<ChangeDimension>(which, false, title); };
        ShowSizePicker::Open(
            "Size",
            {{"", {size(IChangeLengthController::Length, "Width"), size(IChangeLengthController::Height, "Height")}}},
            {.showAR = true});
        driver.Seconds(.5f);
    }
    static void ExpectRoomInSight() {
        for (const Vec2 corner : RoomShown().Shape()) {
            // The camera gives pixels, and dividing by the canvas scale turns them into the units
            // of ScreenSize. Since y grows upwards, the menu's height is taken off the upper
            // limit.
            const Vec2 place = Vec2(Camera::Main()->WorldToScreen({corner.x, 0, corner.y})) / Canvas::Scale();
            EXPECT_GT(std::min(place.x, place.y), 0);
            EXPECT_LT(place.x, GuiUtils::ScreenSize().x);
            EXPECT_LT(place.y, GuiUtils::ScreenSize().y - float(GuiUtils::TopMenuHeight()));
        }
    }
    // True when that many steps take back all that was recorded.
    static bool UndoesIn(int steps) {
        // With one step asked for, two recorded steps fail because one remains, and none recorded
        // fails because steps stays at 1. With 0 this just checks that nothing was recorded.
        // Afterwards the plan is as it was before the steps taken back.
        for (; steps > 0 && Session().History().CanUndo(); steps--) Session().History().Undo();
        return steps == 0 && !Session().History().CanUndo();
    }

    // A bare measure: what a tap on it edits is decided by the controller that the test adds to
    // its owner.
    static DimensionMarker& Measure(Vec3 from, Vec3 to, Vec3 normal = {0, -1, 0}) {
        auto* marker = DimensionMarker::Create(*EditorCanvas::Get(), DimensionMarker::Size, Layers::SizeMarkersNew);
        marker->Place(from, to, normal);
        return *marker;
    }
    // Beside the face, between two places on it.
    static DimensionMarker& Measure(const WallSideController& face, float from, float to) {
        // The height of 5 m is above the walls of 3 m, so seen from above no wall covers the
        // measure.
        return Measure(face.ProjectTo3D({from, 5}) - face.Normal() * .4f,
                       face.ProjectTo3D({to, 5}) - face.Normal() * .4f);
    }
    // The frames let a measure and a controller that were just added come to life before the tap.
    // It hits the position of the measure's own object.
    void Tap(const DimensionMarker& marker) {
        driver.Frames(2);
        driver.TapAt(Vec2(Main::MainCamera().WorldToScreen(marker.Owner().Position())));
        driver.Seconds(.5f);
    }
    void TapPlan(Vec2 point) {
        driver.TapAt(Vec2(Main::MainCamera().WorldToScreen({point.x, 0, point.y})));
        driver.Seconds(1);
    }
    // Looked up anew at each call, since a wall that leaves the plan and comes back is shown by
    // another controller. In the plan this wall lies along z = 4.
    static WallSideController& North() { return Face({0, 0, 1}); }
    // x counts along the face from its middle, so 0 leaves equal stretches on both sides. The
    // history is cleared so that UndoesIn doesn't count the placing.
    Ref<Opening> PutWindow(float x) {
        const auto window = Put("011", North().Side(), {x, 1}).As<Opening>();
        Session().History().Clear();
        return window;
    }
    Ref<Furniture> PutChair() {
        const auto chair = Put(kChair, *RoomNumber().Floor(), {2, 2});
        Session().History().Clear();
        return chair;
    }
    static constexpr char kChair[] = "781";
};

TEST_F(Sizes, ARoomGetsItsTypedSizesInOneStep) {
    OpenPlan();
    // The width is entered with the keys on the screen, the next two fields with the keyboard. Tab
    // goes from the second field to the ceiling height.
    Tap({"Room size", "5-button", "point-button", "2-button", "input-1"});
    EXPECT_FALSE(driver.Find("3D view")) << "the toolbars make room";
    driver.Type("3.15");
    driver.Press(Key::Tab);
    // A comma serves as the decimal sign too: this is 2.6 m.
    Enter("2,6");
    EXPECT_AT(Vec2(RoomShown().Size()), 5.2f, 3.15f);
    EXPECT_FLOAT_EQ(FirstLevel().Height(), 2.6f);
    EXPECT_TRUE(driver.Shows("3D view"));
    // Width, length and ceiling height were three fields, but they are confirmed together and so
    // make one step.
    EXPECT_TRUE(UndoesIn(1));
    EXPECT_AT(Vec2(RoomShown().Size()), 3.8f, 3.8f);
}

TEST_F(Sizes, WhatIsTypedAfterTwoQuickTapsOnAFieldOrCtrlAReplacesItsText) {
    OpenPlan();
    Tap({"Room size"});
    for (const char* field : {"input-0", "input-1"}) {  // the first one has the keys already
        // These taps go straight to the driver, without the half second of the helper, so that
        // they count as a double tap. Both texts then mean 315 cm, that is 3.15 m.
        for (int tap = 0; tap < 2; tap++) ASSERT_TRUE(driver.Tap(field));
        driver.Type(field == std::string("input-0") ? "３１５ ｃｍ" : "315 ס\"מ");  // as Japanese and Hebrew are typed
        driver.Seconds(.5f);
    }
    // The focus is still in the second field, so its 315 cm are replaced by 2.9 while the first
    // field keeps 3.15 m.
    driver.Press(Key::A, true);
    Enter("2.9");
    EXPECT_AT(Vec2(RoomShown().Size()), 3.15f, 2.9f);
}

TEST_F(Sizes, ARoomThatWasTypedLargerStaysInSight) {
    OpenPlan();
    Tap({"Room size", "input-1"});
    Enter("9");
    driver.Seconds(1.5f);
    // Size is that of the plan: its Height is the room's extent in depth, not that of the ceiling.
    ASSERT_NEAR(RoomShown().Size().Height, 9, .001f);
    ExpectRoomInSight();
    // Also by the length of a wall.
    ChangeByMarkerWallLength("", North().ParentWall()).SetValue(20);
    driver.Seconds(1.5f);
    ASSERT_NEAR(RoomShown().Size().Width, 20, .001f);
    ExpectRoomInSight();
    // Of two lengths the second one comes while the view is on its way.
    Tap({"Room size"});
    driver.Type("25");
    driver.Press(Key::Tab);
    Enter("30");
    driver.Seconds(1.5f);
    EXPECT_AT(Vec2(RoomShown().Size()), 25, 30);
    ExpectRoomInSight();
}

TEST_F(Sizes, ARoomThatWasTypedMuchSmallerFillsTheScreenAgain) {
    OpenPlan();
    Tap({"Room size"});
    driver.Type("1.2");
    driver.Press(Key::Tab);
    Enter("1.6");
    driver.Seconds(1.5f);
    EXPECT_AT(Vec2(RoomShown().Size()), 1.2f, 1.6f);
    ExpectRoomInSight();
    const float zoom = Camera::Main()->orthographicSize;
    const Vec3 place = Camera::Main()->Owner().Position();
    // Fitting the view once more must move nothing, which shows that the camera had already come
    // to rest where a fresh fit puts it.
    BaseEditorView::Current()->UpdateCameraZoomAndPosition();
    EXPECT_NEAR(Camera::Main()->orthographicSize, zoom, .01f);
    EXPECT_LT(glm::distance(Camera::Main()->Owner().Position(), place), .01f);
}

TEST_F(Sizes, ARoomThatGetsSmallerByDegreesFillsTheScreenAgain) {
    // A narrow upright screen, set before the plan opens so that the first view is already made
    // for it.
    Camera::SetScreenSize({412, 892});
    OpenPlan();
    driver.Seconds(1.5f);
    // No single step is large, but together they halve the room. A view that followed large
    // changes alone would let it dwindle on the screen.
    for (const char* size : {"3", "2.4", "1.9", "1.5"}) {
        Tap({"Room size"});
        driver.Type(size);
        driver.Press(Key::Tab);
        Enter(size);
        driver.Seconds(1.5f);
        ExpectRoomInSight();
        EXPECT_GT(BaseEditorView::Current()->Fill(), .7f) << size;
    }
    // Going back enlarges the room step by step, and the view has to follow an undo as it follows
    // typing.
    while (Session().History().CanUndo()) {
        Make<Undo>()->Click();
        driver.Seconds(1.5f);
        ExpectRoomInSight();
    }
    // Also when it was pushed to the screen's edge.
    driver.DragFrom({200, 110}, {165, 110});
    driver.Seconds(1.5f);
    Tap({"Room size"});
    Enter("9");
    driver.Seconds(1.5f);
    ExpectRoomInSight();
}

TEST_F(Sizes, WhoSeesTheWholeHouseGoesOnSeeingItWhateverIsTypedForARoom) {
    OpenPlan(PlanOfRooms(3));
    driver.Seconds(1.5f);
    BaseEditorView::Current()->SetViewRoom(&RoomShown());
    driver.Seconds(1.5f);
    driver.Wheel({0, -3}, Camera::ScreenSize() / 2.f);
    driver.Seconds(1.5f);
    const float zoom = Camera::Main()->orthographicSize;
    // A precondition: the viewed room takes up little of the screen because the user has zoomed
    // out. From here on the zoom is compared exactly, so even a slight new fit would fail.
    ASSERT_LT(BaseEditorView::Current()->Fill(), .7f);
    for (const char* size : {"3.5", "3.2", "2.9", "2.6"}) {
        Tap({"Room size"});
        Enter(size);
        driver.Seconds(1.5f);
        EXPECT_EQ(Camera::Main()->orthographicSize, zoom) << size;
    }
}

TEST_F(Sizes, WhoTypesTheHeightOfOneRoomLearnsThatItIsThatOfTheStorey) {
    for (const int rooms : {1, 2}) {
        OpenPlan(PlanOfRooms(rooms));
        BaseEditorView::Current()->SetViewRoom(&RoomShown());
        driver.Seconds(1.5f);
        Tap({"Room size", "input-2"});
        Enter("2.6");
        EXPECT_FLOAT_EQ(FirstLevel().Height(), 2.6f);
        // The height belongs to the level. With one room there is no other that changes along, so
        // the notice is expected in the second round alone.
        EXPECT_EQ(driver.Shows("All rooms on this floor now have this ceiling height"), rooms == 2);
    }
}

// Of a corridor between rooms whose sizes were typed, too.
TEST_F(Sizes, CentimetresTypedAsMetresAreCorrectedTogether) {
    const auto plan = PlanOfRooms();
    Level& level = *plan->building->Levels()[0];
    // Kept as a pattern for the new walls, since the next line empties the list that holds it.
    const Ref<Wall> like = level.Walls()[0];
    level.Walls().Clear(), level.Rooms().Clear();
    const auto add = [&](float depth, std::initializer_list<Vec2> corners) {
        // Each pair of neighbouring corners becomes a wall of its own: three corners give two
        // walls that meet in the middle one.
        for (const Vec2* corner = corners.begin(); corner + 1 != corners.end(); corner++) {
            const auto wall = Clone(*like);
            wall->SetStartEnd(corner[0], corner[1]), wall->SetDepth(depth);
            level.Walls().Add(wall);
        }
    };
    // The outer ring also has corners where inner walls meet it, such as (0, 3) and (0, 4), so
    // that walls join at their ends.
    add(.25f, {{0, 0}, {0, 3}, {0, 4}, {0, 8}, {4, 8}, {6, 8}, {10, 8}, {10, 3}, {10, 0}, {5, 0}, {0, 0}});
    add(.1f, {{0, 3}, {5, 3}, {6, 3}, {10, 3}}), add(.1f, {{0, 4}, {4, 4}, {6, 4}, {6, 8}});
    add(.1f, {{6, 3}, {6, 4}}), add(.1f, {{5, 0}, {5, 3}}), add(.1f, {{4, 4}, {4, 8}});
    AddRooms(level);
    OpenPlan(plan);
    driver.Seconds(1.5f);
    const auto shown = [](const Room& room) { return AbstractController::For<AbstractRoomController>(&room); };
    Ref<Room> against;
    for (Room* room : FirstLevel().Rooms())
        for (const int axis : {0, 1}) {
            // Rounded to whole centimetres, as somebody would type it. After this loop each room
            // holds typed sizes in both directions, which is what the corridor has to get along
            // with.
            const float size = Vec2(shown(*room)->Size())[axis];
            ASSERT_TRUE(RoomSizes::TryType(*room, axis, std::round(size * 100) / 100, against));
        }
    Session().History().Clear();
    // The corridor lies between the walls at z = 3 and z = 4. Half the depth of the walls at its
    // ends leaves 6 - 0.125 - 0.05 = 5.825 m by 1 - 0.1 = 0.9 m, so 5.82 and 0.9 are nearly what
    // it has.
    const Ref<Room> corridor = BaseEditorView::ViewLevel()->Plan().RoomAt({2, 3.5f});
    BaseEditorView::Current()->SetViewRoom(shown(*corridor));
    driver.Seconds(1.5f);
    // The first round types centimetres into fields of metres, the second one the same sizes in
    // metres. Both fields change before Return, so neither is judged beside the other's wrong
    // value.
    for (const auto& [width, length] : {std::pair("582", "90"), {"5.82", "0.9"}}) {
        Tap({"Room size"});
        driver.Type(width);
        driver.Press(Key::Tab);
        Enter(length);
    }
    EXPECT_AT(Vec2(shown(*corridor)->Size()), 5.82f, .9f);
    EXPECT_FALSE(NotificationBox::IsShown());
}

// Of an outer wall the front may be the outside.
TEST_F(Sizes, AmongAllRoomsTheHouseStaysInSightWhicheverWallIsTyped) {
    for (const Vec3 normal : {Vec3(0, 0, 1), Vec3(1, 0, 0), Vec3(0, 0, -1), Vec3(-1, 0, 0)})
        for (const bool isTurned : {false, true}) {
            const auto plan = PlanOfRooms(2);
            // Swapping start and end swaps front and back, so each of the four walls is tried with
            // its front inside and with its front outside.
            for (Wall* wall : plan->building->Levels()[0]->Walls())
                if (isTurned) wall->SetStartEnd(wall->End(), wall->Start());
            OpenPlan(plan);
            driver.Seconds(1.5f);
            ASSERT_TRUE(BaseEditorView::ViewRoom()->IsLevel());
            ChangeByMarkerWallLength("", Face(normal).ParentWall()).SetValue(19);
            driver.Seconds(1.5f);
            // A Fill of 1 means that the house just reaches the limits of the view; one hundredth
            // is left for rounding.
            EXPECT_LE(BaseEditorView::Current()->Fill(), 1.01f) << normal.x << ", " << normal.z << isTurned;
        }
}

// It is as wide as the screen allows before.
TEST_F(Sizes, ALongRoomThatWasTypedDeeperStaysInSight) {
    OpenPlan();
    Tap({"Room size"});
    Enter("8.4");
    driver.Seconds(1.5f);
    ExpectRoomInSight();
    Tap({"Room size", "input-1"});
    Enter("7.9");
    driver.Seconds(1.5f);
    EXPECT_AT(Vec2(RoomShown().Size()), 8.4f, 7.9f);
    ExpectRoomInSight();
}

// Its length follows along the slanted wall, and nobody has typed that.
TEST_F(Sizes, OnlyWhatWasTypedIsSet) {
    const auto plan = PlanOfRooms(2);
    Level& level = *plan->building->Levels()[0];
    // Moves the far wall onto a slope: (0, 4) stays, (4, 4) becomes (4, 4.5) and (8, 4) becomes
    // (8, 5). Floors and ceilings go through the same function, so that the outlines still match
    // their walls.
    const auto slant = [](Vec2 point) { return point.y > 3 ? Vec2(point.x, 4 + point.x / 8) : point; };
    for (Wall* wall : level.Walls()) wall->SetStartEnd(slant(wall->Start()), slant(wall->End()));
    for (Room* room : level.Rooms()) {
        std::vector<Vec2> outline = room->Shape();
        std::ranges::transform(outline, outline.begin(), slant);
        room->Floor()->SetShape(outline), room->Ceiling()->SetShape(outline);
    }
    OpenPlan(plan);
    TapPlan({1, 1});
    Tap({"Room size"});
    Enter("3.4");
    // A 0 means that nothing was typed in that direction.
    EXPECT_AT(RoomNumber().TypedSize(), 3.4f, 0);
}

// One room goes around the other on three sides: wherever walls stand, the inner one is never as wide as the outer one.
TEST_F(Sizes, WhatStandsAgainstATypedSizeIsTold) {
    OpenPlan(PlanOfRooms(3, 2));
    // Finds a wall by its exact centre, which works as long as no size has moved it. When there is
    // none, at() throws and the test fails here.
    const auto wallAt = [](Vec2 center) {
        return FirstLevel().Walls().FindAll([=](const Wall& each) { return each.Center() == center; }).at(0);
    };
    // Of six cells of 4 m, five are joined into one room shaped like a U, around the cell at (6,
    // 6). That is why two rooms are left.
    for (const Vec2 center : {Vec2(4, 2), {8, 2}, {2, 4}, {10, 4}}) ASSERT_TRUE(WallCorners::Remove(wallAt(center)));
    ASSERT_EQ(FirstLevel().Rooms().Count(), 2);
    const auto roomAt = [](Vec2 place) {
        const Ref<Room> room = BaseEditorView::ViewLevel()->Plan().RoomAt(place);
        return AbstractController::For<AbstractRoomController>(room.Get());
    };
    AbstractRoomController *inner = roomAt({6, 6}), *outer = roomAt({6, 2});
    const auto setLength = [&](float x, float metres) {
        AbstractController::For<WallController>(wallAt({x, 8}).Get())
            ->SetLength(metres, IChangeLengthController::Length);
    };
    // The typed width is the one the outer room has already: 12 m less two halves of 0.2 m. Typing
    // it is what makes it hold. The lengths typed next do the same for the walls to the left and
    // right of the inner room.
    ChangeRoomDimension(ChangeRoomDimension::Width, "", outer).SetValue(11.8f);
    for (const float x : {2.f, 10.f}) setLength(x, 3.8f);  // beside the inner one
    // The same wish comes once as the width of the inner room and once as the length of its wall,
    // and has to be refused with the same notice.
    for (const bool isRoom : {true, false}) {
        if (isRoom) ChangeRoomDimension(ChangeRoomDimension::Width, "", inner).SetValue(12);
        else setLength(6, 12);
        driver.Seconds(.5f);
        // The room named is the outer one: 11.8 by 7.8 m are 92 m², less 4.2 by 4 m for the inner
        // room and its walls, which leaves about 75 m².
        EXPECT_TRUE(driver.Shows("This would change the size you typed for “Room, 75 m²”")) << isRoom;
        EXPECT_NEAR(inner->Size().Width, 3.8f, 1e-3f);
        // Waits until the notice has gone, so that the next round can't pass on the old one.
        driver.Seconds(NotificationBox::kSeconds + 1);
    }
}

// Also where the wall is several, since other rooms lie behind it.
TEST_F(Sizes, ARoomKeepsTheLengthTypedAtItsSide) {
    OpenPlan(PlanOfRooms(3, 2));
    // Joins the three near rooms into one. The three rooms behind it stay, so its far side at z =
    // 4 consists of three walls.
    for (const Ref<Wall>& wall : FirstLevel().Walls().FindAll(
             [](const Wall& each) { return each.Center() == Vec2(4, 2) || each.Center() == Vec2(8, 2); }))
        ASSERT_TRUE(WallCorners::Remove(wall));
    AbstractRoomController* wide = RoomSearch::GetRoomByPosition({6, 0, 2}, *BaseEditorView::ViewLevel());
    std::vector<WallSideController*> side;
    // Picks the faces of the wide room whose wall has its centre on the line z = 4.
    for (const auto& each : wide->WallSides())
        if (auto* face = AbstractController::For<WallSideController>(each.Get());
            std::abs(face->ParentWall()->GetWall().Center().y - 4) < .01f)
            side.push_back(face);
    ASSERT_EQ(side.size(), 3u);
    ChangeRoomDimension(ChangeRoomDimension::Width, "", wide).SetValue(11.6f);
    // Where the measure is drawn doesn't matter for the result: the faces handed to its controller
    // are what gets sized.
    DimensionMarker& marker = Measure({5, 0, 2}, {7, 0, 2});
    marker.Owner().Add<MarkerFacesController>(side);
    Tap(marker);
    Enter("11.5");
    EXPECT_NEAR(wide->Size().Width, 11.5f, 1e-3f);
    // Removed so that the next measure, at the same place, is the one that gets the tap.
    marker.Owner().Destroy();

    // A part of it can't be shorter than all but its last wall.
    DimensionMarker& part = Measure({5, 0, 2}, {7, 0, 2});
    // The first two of the three faces. The last of them takes up the change, so 0.5 m, less than
    // the first wall alone, can't be reached.
    part.Owner().Add<MarkerFacesController>(std::vector{side[0], side[1]});
    const int steps = Session().History().Count();
    Tap(part);
    Enter("0.5");
    EXPECT_TRUE(driver.Shows("The wall can’t have this length"));
    EXPECT_EQ(Session().History().Count(), steps);
}

// As if it had been typed rightly at once. The rooms behind hold the house's width.
TEST_F(Sizes, ASizeThatWasMistypedAtAWallIsCorrected) {
    OpenPlan(PlanOfRooms(2, 2));
    // Types the width that each of the two far rooms has already, which makes it hold and with it
    // the width of the house.
    for (const float x : {2.f, 6.f}) {
        auto* behind = RoomSearch::GetRoomByPosition({x, 0, 6}, *BaseEditorView::ViewLevel());
        ChangeRoomDimension(ChangeRoomDimension::Width, "", behind).SetValue(3.8f);
    }
    const auto wall = FirstLevel().Walls().FindAll([](const Wall& each) { return each.Center() == Vec2(2, 0); }).at(0);
    const auto& shown = *AbstractController::For<WallController>(wall.Get());
    // An outer wall has one face outside; the measure belongs to the other one, inside the room.
    auto* face = shown.Front()->IsExternalWallSide() ? shown.Back() : shown.Front();
    DimensionMarker& marker = Measure({5, 0, 2}, {7, 0, 2});
    marker.Owner().Add<MarkerFacesController>(std::vector{face}, true);
    const auto type = [&](const char* text) {
        Tap(marker);
        Enter(text);
    };
    const auto ends = [] {
        std::vector<Vec2> places;
        for (const Wall* each : FirstLevel().Walls()) places.insert(places.end(), {each->Start(), each->End()});
        return places;
    };
    // First the right length at once: the wall ends after it are the pattern. After the undo the
    // detour over 6.6 m has to lead to exactly the same points, compared without tolerance.
    type("3.7");
    const std::vector<Vec2> wanted = ends();
    Session().History().Undo();
    type("6.6"), type("3.7");
    EXPECT_EQ(ends(), wanted);
    EXPECT_FLOAT_EQ(face->Side().TypedLength(), 3.7f);
}

// Two rooms lie behind this one. It had that width before the mistake, from "Room size" or another wall.
TEST_F(Sizes, ASizeThatIsCorrectedAtAWallHoldsThere) {
    for (const bool isAtWall : {false, true}) {
        OpenPlan(PlanOfRooms(2, 2));
        // Takes the wall whose centre is closest, since typed lengths have shifted the centres
        // from their round numbers by the time it is called again.
        const auto nearest = [](Vec2 place) {
            const auto distance = [=](const Ref<Wall>& each) { return glm::distance(each->Center(), place); };
            return std::ranges::min(FirstLevel().Walls().FindAll([](const Wall&) { return true; }), {}, distance);
        };
        // Joins the two rooms on the left into one that is as deep as the house, so that two rooms
        // lie beside it on the right.
        ASSERT_TRUE(WallCorners::Remove(nearest({2, 4})));
        const auto faceAt = [&](Vec2 place) {
            const auto& wall = *AbstractController::For<WallController>(nearest(place).Get());
            return wall.Front()->IsExternalWallSide() ? wall.Back() : wall.Front();
        };
        auto* face = faceAt({2, 8});
        // Uses a fresh measure for each input and removes it afterwards, so that the next tap
        // can't hit an old one.
        const auto type = [&](WallSideController* at, const char* text) {
            DimensionMarker& marker = Measure({5, 0, 2}, {7, 0, 2});
            marker.Owner().Add<MarkerFacesController>(std::vector{at}, true);
            Tap(marker);
            Enter(text);
            marker.Owner().Destroy();
        };
        auto* room = RoomSearch::GetRoomByPosition({2, 0, 4}, *BaseEditorView::ViewLevel());
        if (isAtWall) type(faceAt({2, 0}), "3.7");
        else ChangeRoomDimension(ChangeRoomDimension::Width, "", room).SetValue(3.7f);
        type(face, "6.6"), type(face, "3.7");
        // Thickening the wall on the right from 0.2 to 0.4 m pushes its face 0.1 m into the room.
        // A length that didn't hold would drop from 3.7 to 3.6 m.
        EXPECT_TRUE(WallSizes::TrySetDepth(nearest({4, 6}), .4f));
        EXPECT_NEAR(face->GetLength(IChangeLengthController::Length), 3.7f, 1e-3f) << isAtWall;
    }
}

// It is shorter than the room, which is L-shaped, so it isn't the room's length that holds.
TEST_F(Sizes, ASideOfSeveralWallsKeepsItsTypedLength) {
    OpenPlan(PlanOfRooms(2, 3));
    // The first two removals join the three rooms on the left, the third one adds the last room on
    // the right. What remains is an L whose inner side at x = 4 runs along two walls, with a room
    // behind each.
    for (const Vec2 center : {Vec2(2, 4), Vec2(2, 8), Vec2(4, 10)})
        ASSERT_TRUE(WallCorners::Remove(
            FirstLevel().Walls().FindAll([&](const Wall& each) { return each.Center() == center; })[0]));
    const auto roomAt = [](Vec3 place) { return RoomSearch::GetRoomByPosition(place, *BaseEditorView::ViewLevel()); };
    std::vector<WallSideController*> side;
    // Both ends of a wall have to lie at x = 4, which leaves out the walls that merely touch that
    // line.
    for (const auto& each : roomAt({2, 0, 2})->WallSides())
        if (auto* face = AbstractController::For<WallSideController>(each.Get());
            std::abs(face->ParentWall()->GetWall().Start().x - 4) +
                std::abs(face->ParentWall()->GetWall().End().x - 4) <
            .01f)
            side.push_back(face);
    ASSERT_EQ(side.size(), 2u);
    const auto length = [&] {
        return side[0]->GetLength(IChangeLengthController::Length) +
               side[1]->GetLength(IChangeLengthController::Length);
    };
    DimensionMarker& marker = Measure({4, 0, 1}, {4, 0, 7});
    marker.Owner().Add<MarkerFacesController>(side);
    for (const auto& [text, metres] : {std::pair("8.3", 8.3f), {"8.1", 8.1f}}) {
        Tap(marker);
        Enter(text);
        EXPECT_NEAR(length(), metres, 1e-3f);
    }
    // Resizing the room behind moves the point where the two walls of the side meet. One gets
    // shorter and the other longer, but their sum has to stay 8.1 m.
    for (const float metres : {3.5f, 4.1f}) {
        ChangeRoomDimension(ChangeRoomDimension::Length, "", roomAt({6, 0, 2})).SetValue(metres);
        EXPECT_NEAR(roomAt({6, 0, 2})->Size().Height, metres, 1e-3f);
        EXPECT_NEAR(length(), 8.1f, 1e-3f);
    }
    const auto atItsEnd = FirstLevel().Walls().FindAll(
        [](const Wall& each) { return std::abs(each.Center().x - 2) < .1f && std::abs(each.Center().y) < 1; });
    // A thicker wall at the end of the side would eat into its length if the typed one didn't
    // hold.
    ASSERT_TRUE(WallSizes::TrySetDepth(atItsEnd[0], .3f));
    EXPECT_NEAR(length(), 8.1f, 1e-3f);
}

TEST_F(Sizes, ATypedLengthHoldsThoughTheWallHadItBefore) {
    OpenPlan(PlanOfRooms(2, 1));
    const auto wallAt = [](Vec2 center) {
        const auto found = FirstLevel().Walls().FindAll([&](const Wall& each) { return each.Center() == center; });
        return AbstractController::For<WallController>(found[0].Get());
    };
    WallController *first = wallAt({2, 0}), *second = wallAt({6, 0});
    // This wall measures 3.8 m already, so typing it moves nothing, but it has to be remembered as
    // typed. Otherwise the second wall could take its 3.5 m at the cost of the first.
    ChangeByMarkerWallLength("Length", first).SetValue(3.8f);
    ChangeByMarkerWallLength("Length", second).SetValue(3.5f);
    EXPECT_NEAR(first->GetLength(IChangeLengthController::Length), 3.8f, 1e-3f);
    EXPECT_NEAR(second->GetLength(IChangeLengthController::Length), 3.5f, 1e-3f);
}

TEST_F(Sizes, AWallGetsTheLengthTypedOnItsMeasure) {
    OpenPlan();
    const Ref<WallController> wall = North().ParentWall();
    DimensionMarker& marker = Measure(North(), -1.9f, 1.9f);
    marker.Owner().Add<MarkerWallController>(wall.Get());
    Tap(marker);
    // The frame marks the measure being edited, and has to go when the keypad closes.
    EXPECT_TRUE(marker.Owner().Find("textFrame")->IsActive());
    Enter("4.37");
    EXPECT_FALSE(marker.Owner().Find("textFrame")->IsActive());
    EXPECT_NEAR(North().ParentWall()->GetLength(IChangeLengthController::Length), 4.37f, 1e-4);
    EXPECT_TRUE(UndoesIn(1));

    // In this mode the same tap on the same measure must not open anything.
    Session().info.isVisitRoomMode = true;
    Tap(marker);
    EXPECT_FALSE(IsKeypadOpen());
}

TEST_F(Sizes, TheSecondOfTwoQuickTapsOnALengthIsNotForTheKeypadThatComesThere) {
    OpenPlan();
    Tap({"Room size"});
    // Opens the keypad once just to learn where its "8" lies, then lays the measure under that
    // very place.
    const Vec2 key = Rectangle::Of(driver.Find("8-button"))->ScreenRect().Center();
    driver.Press(Key::Escape), driver.Seconds(1);
    const Vec3 below = Main::MainCamera().ScreenToWorld({key.x, key.y, 0});
    DimensionMarker& marker = Measure({below.x - 1, 0, below.z}, {below.x + 1, 0, below.z});
    marker.Owner().Add<MarkerWallController>(North().ParentWall());
    driver.Frames(2);
    // The first tap opens the keypad and the second, 0.2 s later, falls where the "8" is now. If
    // it counted, the field would no longer read 3.80.
    driver.TapAt(key), driver.Seconds(.2f), driver.TapAt(key), driver.Seconds(.5f);
    ASSERT_TRUE(IsKeypadOpen());
    EXPECT_EQ(driver.Find("input-0")->GetBelow<Label>()->Text(), "3.80");
}

TEST_F(Sizes, TheWallButtonOffersAHeightOnlyWhereItCanBeSeen) {
    OpenPlan();
    TapPlan({1, 4});
    Tap({"Size"});
    EXPECT_TRUE(driver.Shows("Thickness:"));
    EXPECT_FALSE(driver.Find("Height:"));
    Tap({"input-1"});
    Enter("0.35");
    EXPECT_FLOAT_EQ(North().ParentWall()->GetWall().Depth(), .35f);

    // Now the walls of the room differ.
    const auto all = Make<ChangeRoomDimension>(ChangeRoomDimension::WallThickness, "");
    // 0 stands for walls of different thickness: one has 0.35 m now, the others still 0.2 m.
    EXPECT_EQ(all->Value(), 0);
    all->SetValue(.3f);
    EXPECT_TRUE(NotificationBox::IsShown());
    // The thickness for all was refused and left no step, so the one taken back here is the 0.35 m
    // from before. The walls are then alike again, and the same 0.3 m is accepted.
    EXPECT_TRUE(UndoesIn(1));
    all->SetValue(.3f);
    EXPECT_FLOAT_EQ(all->Value(), .3f);
    EXPECT_TRUE(UndoesIn(1));
}

TEST_F(Sizes, APartitionMayBeAsThinInItsSheetAsInThatOfItsRoom) {
    OpenPlan();
    TapPlan({1, 4});
    Tap({"Size"});
    Tap({"input-1"});
    Enter("0.08");
    EXPECT_FLOAT_EQ(North().ParentWall()->GetWall().Depth(), .08f);
    const auto ofRoom = Make<ChangeRoomDimension>(ChangeRoomDimension::WallThickness, "");
    // A limit of its own for the room would let one sheet refuse what the other accepts.
    EXPECT_EQ(ofRoom->MinValue(), North().GetMinLength(IChangeLengthController::Depth));
}

TEST_F(Sizes, AWallGetsACornerWhereItWasTouched) {
    OpenPlan();
    TapPlan({0, 4});
    EXPECT_FALSE(driver.Find("Add corner") || driver.Find("Size")) << "not at a corner";
    // Now well away from the corners: at x = 2.5 on the wall along z = 0.
    TapPlan({2.5f, 0});
    driver.Wheel({0, 2}, Camera::ScreenSize() / 2.f), driver.Seconds(.5f);  // to see it better
    Tap({"Add corner"});
    ASSERT_EQ(FirstLevel().Walls().Count(), 5);
    // The place comes from a tap on whole pixels, so 2 cm of tolerance are allowed. One wall ends
    // at the new corner and its other half starts there, hence a single match below.
    const auto endsThere = [](const Wall& wall) { return glm::distance(wall.End(), Vec2(2.5f, 0)) < .02f; };
    EXPECT_EQ(FirstLevel().Walls().FindAll(endsThere).size(), 1u);
    EXPECT_FALSE(Session().selection->Get());
    EXPECT_TRUE(UndoesIn(1));
}

TEST_F(Sizes, AWallGrowsForAWindowThatIsWiderThanIt) {
    OpenPlan();
    const auto item = PutWindow(0);
    // The same 4.5 m on a wall of 3.8 m goes in two ways: typed on the measure it lengthens the
    // wall, typed in the sheet it is cut to 3.8 m.
    for (const bool isOnLabel : {true, false}) {
        auto* window = &static_cast<OpeningFurnitureController&>(Shown(item));
        if (isOnLabel) Make<ChangeByMarkerOpeningLength>("", window)->SetValue(4.5f);
        else OpenSizesOf(item), Enter("4.5");
        // The sheet takes no width beyond the wall's.
        EXPECT_NEAR(North().Fragments().Row().Openings()[0].length, isOnLabel ? 4.5f : 3.8f, 1e-3);
        EXPECT_FALSE(North().Fragments().Row().IsBroken());
        EXPECT_TRUE(UndoesIn(1));
    }

    auto* window = North().Openings().All<OpeningFurnitureController>()[0];
    // The stretch to the right of the window shall be 5 m. That is more than the whole wall, so
    // the wall has to grow here as well.
    Make<ChangeByMarkerOpeningPos>("", window, North().Fragments().Row().StretchLength(1), 1)->SetValue(5);
    EXPECT_NEAR(North().Fragments().Row().StretchLength(1), 5, 1e-3);
    EXPECT_TRUE(UndoesIn(1));
}

TEST_F(Sizes, AWallGrowsForNoCentimetresThatWereTypedInAFieldOfMetres) {
    OpenPlan();
    const auto item = PutWindow(0);
    const auto shown = [&] { return &static_cast<OpeningFurnitureController&>(Shown(item)); };
    const auto row = [&] { return North().Fragments().Row(); };
    const auto type = [&](Ref<ChangeDimensionBase> length, const char* typed) {
        ShowSizePicker::Open("Size", {{"", {std::move(length)}}});
        driver.Seconds(.5f);
        Enter(typed);
    };
    // As metres this would be longer than the wall, so 10 is read as 10 cm. In the same way 40
    // becomes 0.4 m and 380 becomes 3.8 m, just the length of the wall.
    type(Make<ChangeByMarkerOpeningPos>("", shown(), row().StretchLength(1), 1), "10");
    EXPECT_NEAR(row().StretchLength(1), .1f, 1e-3);
    type(Make<ChangeByMarkerOpeningLength>("", shown()), "40");
    EXPECT_NEAR(row().Openings()[0].length, .4f, 1e-3);
    type(Make<ChangeByMarkerOpeningLength>("", shown()), "380");
    EXPECT_NEAR(row().Openings()[0].length, 3.8f, 1e-3);
    // A window as wide as its wall leaves no stretch to edit, so it goes back to 0.4 m first. The
    // 0 typed next is a real length, not a missing one.
    Session().History().Undo();
    type(Make<ChangeByMarkerOpeningPos>("", shown(), row().StretchLength(1), 1), "0");
    EXPECT_NEAR(row().StretchLength(1), 0, 1e-3);
    EXPECT_NEAR(North().GetLength(IChangeLengthController::Length), 3.8f, 1e-3);
}

// What is tried for its new length may take the wall out of the plan and put it back.
TEST_F(Sizes, AWindowGetsItsTypedPlaceAlsoWhenItsWallIsShownAnewMeanwhile) {
    OpenPlan();
    const auto window = PutWindow(0);
    // Replaces the way a wall gets its length. Taking the wall out and adding it again gives it
    // another controller in the middle of the command. Lengths from 9 m on are refused after that,
    // so success and refusal are both tried.
    WallController::TrySetLength.Set([](Ref<Wall> wall, float length, bool isPrimary, auto* against) {
        auto& walls = FirstLevel().Walls();
        walls.Remove(wall), walls.Add(wall);
        return length < 9 && WallSizes::TryTypeLength(wall, length, isPrimary, against);
    });
    const auto shown = [&] { return &static_cast<OpeningFurnitureController&>(Shown(window)); };
    // Both commands are made from the controller shown at the moment, which the replaced function
    // then outdates while they run.
    const auto typed = [&](float beside) -> std::vector<Ref<ChangeDimensionBase>> {
        return {Make<ChangeByMarkerOpeningPos>("", shown(), beside, 1), Make<ChangeByMarkerOpeningLength>("", shown())};
    };
    for (const float metres : {4.5f, 9.f})
        for (const size_t i : {0, 1}) {
            SCOPED_TRACE(Concat(metres, " ", i));
            const float beside = North().Fragments().Row().StretchLength(1);
            typed(beside)[i]->SetValue(metres);
            EXPECT_EQ(NotificationBox::IsShown(), metres == 9);
            EXPECT_FALSE(North().Fragments().Row().IsBroken());
            // The row lists left stretch, window and right stretch, so the window's width is at 1
            // and the stretch that was typed at 2.
            if (metres < 9) EXPECT_NEAR(North().Fragments().Row().Lengths()[i ? 1 : 2], metres, 1e-3);
            // The condition serves as the count: one step for an accepted length, none for a
            // refused one.
            EXPECT_TRUE(UndoesIn(metres < 9));
            driver.Seconds(NotificationBox::kSeconds + 1);
        }
}

TEST_F(Sizes, BothTypedSizesOfAWallAreSetAlsoWhenItIsShownAnewMeanwhile) {
    OpenPlan();
    TapPlan({1, 4});
    const Ref<DomainObject> clicked = Session().selection->GetClicked();
    // The wall of the document stays the same object throughout; what changes is the controller
    // that shows it.
    const Ref<Wall> wall = &North().ParentWall()->GetWall();
    float first = 1;
    // Called for the first field, before the thickness is set. By then the wall has been taken out
    // and added again, so the second command has to find its new controller.
    const auto set = [&](float metres) {
        auto& walls = FirstLevel().Walls();
        walls.Remove(wall), walls.Add(wall);
        first = metres;
    };
    const auto depth = Make<ChangeWallDimension>(IChangeLengthController::Depth, true, "Thickness");
    ShowSizePicker::Open("Wall Size", {{"",
                                        {Make<ChangeCustomDimension>(
                                             set, [&] { return first; }, "Length"),
                                         depth}}});
    driver.Seconds(.5f);
    driver.Type("5");
    Tap({"input-1"});
    Enter("0.35");
    EXPECT_EQ(first, 5);
    EXPECT_FLOAT_EQ(wall->Depth(), .35f);
    // Taking the wall out must not cost the user the selection.
    EXPECT_EQ(Session().selection->GetClicked(), clicked);
    EXPECT_TRUE(UndoesIn(1));
}

TEST_F(Sizes, TheSheetOfAWindowGivesItNoMoreThanItsOwnPieceOfWall) {
    OpenPlan(PlanWithWallInPieces());
    // The window stands in a piece of 2.9 m, so the typed 3.5 m are cut to that, although the
    // whole side measures 3.8 m.
    OpenSizesOf(PutWindow(0)), Enter("3.5");
    EXPECT_NEAR(North().Fragments().Row().Openings()[0].length, 2.9f, 1e-3);
    EXPECT_NEAR(RoomShown().Size().Width, 3.8f, 1e-3);
}

TEST_F(Sizes, UnitsAndFractionsAreChosenFromTheKeypad) {
    OpenPlan();
    Tap({"Room size", "Units", "Feet", "Custom"});
    driver.Wheel({0, -3}, Rectangle::Of(driver.Find("left-container"))->ScreenRect().Center());
    // The 2 in these names is the third size, the ceiling height, which now has separate fields
    // for feet, inches and fraction.
    Tap({"done-button", "input-feet-2", "9-button", "input-inches-2", "2-button", "input-fraction-2"});
    // The fraction picker lies above the keypad, and Escape must close that alone.
    driver.Press(Key::Escape);
    driver.Seconds(.5f);
    ASSERT_TRUE(IsKeypadOpen()) << "only what is uppermost closes";
    EXPECT_FALSE(driver.Find("3D view"));
    Tap({"input-fraction-2"});
    const Vec2 wheel = Rectangle::Of(driver.Find("left-container"))->ScreenRect().Center();
    // Three steps from 0 in eighths give the 3/8 expected below. The first "done-button" then
    // closes the picker and the second one the keypad.
    driver.Wheel({0, -3}, wheel);  // from 0
    Tap({"done-button", "done-button"});
    EXPECT_EQ(Distance(FirstLevel().Height()).ToStringMeters(), "9' 2 3/8\"");
    // 3.8 m is about 149.6 inches and no whole number of eighths. Fields that weren't edited must
    // therefore not write their rounded text back to the room.
    EXPECT_AT(Vec2(RoomShown().Size()), 3.8f, 3.8f);
    EXPECT_TRUE(UndoesIn(1));
}

TEST_F(Sizes, ALengthThatWasTypedInTheWrongUnitIsTypedAnew) {
    OpenPlan();
    Use("ft");
    // The 4 is typed while feet are in use. After the change to metres the 5 has to replace it;
    // appended to it, the width would become 45.
    Tap({"Room size", "4-button", "Units", "Metres", "Close", "5-button", "done-button"});
    EXPECT_NEAR(RoomShown().Size().Width, 5, 1e-3);
}

TEST_F(Sizes, CancelEscapeAndATapBesideChangeNothing) {
    OpenPlan();
    const std::function<void()> ways[] = {[&] { driver.Tap("Cancel"); }, [&] { driver.Press(Key::Escape); },
                                          [&] {
                                              driver.TapAt({100, 700});
                                          }};
    for (const auto& close : ways) {
        Tap({"Room size", "7-button"});
        close();
        driver.Seconds(1);
        EXPECT_FALSE(IsKeypadOpen());
        EXPECT_FALSE(EventSystem::Focused()) << "the editor has its keys back";
        // With 0 steps this checks that the history is still empty.
        EXPECT_TRUE(UndoesIn(0));
    }
    // Here the picker for units lies above the keypad when everything is closed at once. No part
    // of the keypad may stay behind.
    Tap({"Room size", "Units"});
    PopupsManager::DestroyAll();
    driver.Frames(3);
    EXPECT_FALSE(driver.Find("num-group"));
}

TEST_F(Sizes, AnItemIsResizedInProportionAndResetToTheCatalogsSize) {
    OpenPlan();
    const auto chair = PutChair();
    const Vec3 size = Shown(chair).GetUserDimensions();
    OpenSizesOf(chair);
    // There is nothing to reset while the item still has the size of the catalog.
    EXPECT_FALSE(driver.Find("Reset"));
    Tap({"Keep proportions", "input-1"});
    Enter("0.5");
    EXPECT_NEAR(Shown(chair).GetUserDimensions().y, .5f, 1e-4);
    // The typed height sets the factor 0.5 / size.y, and the width has to follow by the same
    // factor.
    EXPECT_NEAR(Shown(chair).GetUserDimensions().x, size.x * .5f / size.y, 1e-3);
    OpenSizesOf(chair);
    Tap({"Reset"});
    EXPECT_LT(glm::distance(Shown(chair).GetUserDimensions(), size), 1e-3);
    EXPECT_TRUE(UndoesIn(2));
}

TEST_F(Sizes, TheHeightOfACabinetIsThatOfItsWorktopWhateverStandsOnIt) {
    OpenPlan();
    for (const char* id :
         {"h90-w61-d61-base-door", "h90-w76-d61-base-sink", "h90-w61-d61-base-hob", "h90-w61-d61-base-oven"}) {
        const auto cabinet = Put(id, *RoomNumber().Floor(), {2, 2});
        Change([&] { EXPECT_TRUE(Shown(cabinet).SetLength(.94f, IChangeLengthController::Height)); });
        driver.Seconds(1);
        // Just inside the front right corner of the cabinet. The ray falls from 2 m there and
        // meets the worktop beside a sink, hob or tap, which may be higher or lower than it.
        const Vec3 frontCorner = {2 + cabinet->Width() / 2 - .01f, 2, 2 + .29f};
        const auto worktop = Physics::Nearest({frontCorner, -kUp});
        ASSERT_TRUE(worktop) << id;
        EXPECT_NEAR(worktop->point.y, .94f, .002f) << id;
        // The next cabinet goes to the same place, so this one has to be gone.
        Change([&] { RoomNumber().Floor()->Furniture().Clear(); });
    }
}

TEST_F(Sizes, ATypedWidthThatNoWallHasEndsAtItsCorners) {
    OpenPlan();
    for (const char* id : {"331", "h76-w61-d38-wall-door"}) {
        const auto item = Put(id, North().Side(), {1, 1.5f});
        OpenSizesOf(item);
        Enter("9");
        // The side walls have their inner faces at x = 0.1 and x = 3.9, so the typed 9 m are cut
        // to the 3.8 m between them.
        EXPECT_NEAR(BoxOf(item).min.x, .1f, .003f) << id;
        EXPECT_NEAR(BoxOf(item).max.x, 3.9f, .003f) << id;
        Change([&] { North().Side().Furniture().Remove(item); });
    }
}

TEST_F(Sizes, FurnitureGetsItsTypedWidthAlsoWhereTheRoomIsTooNarrowForThat) {
    OpenPlan();
    const auto chair = PutChair();
    OpenSizesOf(chair);
    // The room is 3.8 m wide inside. Furniture on the floor gets the width all the same, and a
    // notice tells that it no longer fits.
    Enter("4.5");
    EXPECT_NEAR(Shown(chair).GetUserDimensions().x, 4.5f, 1e-3);
    EXPECT_TRUE(driver.Shows("Some furniture no longer fits"));
    // Where it stood at a wall, it does so again.
    for (const char* mistyped : {"4.5", "9"}) {
        // Puts the chair into a corner: its right edge at the face x = 3.9 and its back at the
        // face z = 0.1.
        Change([&] { chair->SetPosition({3.9f - chair->Width() / 2, .1f + chair->Depth() / 2}); });
        // First the mistaken width, then the right one. Growing pushes the chair beyond the walls,
        // and after the correction it has to touch its wall again rather than stay where the
        // mistake had left it.
        for (const char* width : {mistyped, "0.6"}) OpenSizesOf(chair), Enter(width);
        EXPECT_NEAR(Shown(chair).GetUserDimensions().x, .6f, 1e-3);
        EXPECT_GT(BoxOf(chair).min.x, .095f) << mistyped;
        EXPECT_LT(BoxOf(chair).max.x, 3.905f) << mistyped;
        EXPECT_NEAR(BoxOf(chair).min.z, .1f, .005f) << mistyped;
    }
}

TEST_F(Sizes, WithoutTheKeypadWheelsEditEachLengthAtOnce) {
    OpenPlan();
    // Without the keypad the same call opens the wheels. The destructor of the fixture switches it
    // on again.
    AppSettingsController::ApplyStartupAppSettings("?appsettings&numericKeypad=false");
    const auto chair = PutChair();
    OpenSizesOf(chair);
    const float height = Shown(chair).GetLength(IChangeLengthController::Height);
    Tap({"Height"});
    // Five steps of the wheel are 5 cm. They take effect at once, without a confirming button, and
    // still make a single step of the history.
    driver.Wheel({0, -5}, Rectangle::Of(driver.Find("right-container"))->ScreenRect().Center());
    driver.Seconds(.5f);
    EXPECT_NEAR(Shown(chair).GetLength(IChangeLengthController::Height), height + .05f, .006);
    EXPECT_TRUE(UndoesIn(1));
    // Selecting something else has to close the sheet, whose lengths belong to the chair.
    Select(FirstLevel().Walls()[0]);
    EXPECT_FALSE(PopupsManager::IsShown<ResizeObjectPopup>());
}

TEST_F(Sizes, AStretchMovesItsWindowAndStaysLockedUntilItIsUnlocked) {
    OpenPlan();
    const auto window = PutWindow(0);
    for (const int side : {-1, 1}) {
        const auto stretch = [&] { return North().Fragments().Row().StretchLength(side > 0); };
        // The face runs from -1.9 to 1.9, so the measure starts at one end of the wall and reaches
        // inwards to the window.
        DimensionMarker& marker = Measure(North(), 1.9f * side, (1.9f - stretch()) * side);
        marker.Owner().Add<MarkerWallFragmentController>(&North(), stretch());
        Tap(marker);
        Enter("0.6");
        EXPECT_NEAR(stretch(), .6f, 1e-4);
        // The typed stretch is locked now, and its icon has to show that.
        marker.Owner().Get<MarkerBaseController>()->ShowIcon();
        EXPECT_TRUE(marker.Owner().Find("Icon")->IsActive());
        marker.Owner().Destroy();

        DimensionMarker& again = Measure(North(), 1.9f * side, 1.3f * side);
        again.Owner().Add<MarkerWallFragmentController>(&North(), stretch());
        Tap(again);
        driver.Type("0.8");
        // "Unlock" confirms the typed 0.8 as well, so the window moves and the stretch is free
        // afterwards. With the 0.6 from before that makes two steps.
        Tap({"Unlock"});
        EXPECT_NEAR(stretch(), .8f, 1e-4);
        EXPECT_FALSE(North().Fragments().IsLocked(*window, side));
        EXPECT_TRUE(UndoesIn(2));
        again.Owner().Destroy();
    }
}

TEST_F(Sizes, AWindowGetsItsTypedWidth) {
    OpenPlan();
    const auto window = PutWindow(.5f);
    DimensionMarker& marker = Measure(North(), 0, 1);
    marker.Owner().Add<MarkerOpeningController>(&static_cast<OpeningFurnitureController&>(Shown(window)));
    Tap(marker);
    Enter("1.45");
    EXPECT_NEAR(North().Fragments().Row().Openings()[0].length, 1.45f, 1e-4);
    // Typing a width locks it, and "Unlock" with nothing typed releases it in a step of its own.
    EXPECT_TRUE(window->Locked());
    Tap(marker);
    Tap({"Unlock"});
    EXPECT_FALSE(window->Locked());
    EXPECT_TRUE(UndoesIn(2));
}

TEST_F(Sizes, ARefusedLengthSaysSoAndChangesNothing) {
    OpenPlan();
    // The history has to be empty before the call, since UndoesIn(0) checks that nothing was
    // recorded. The pause at the end lets the notice go, so that the next case has to bring its
    // own.
    const auto refuses = [&](const Ref<ChangeDimensionBase>& length, float metres) {
        const float before = length->Value();
        length->SetValue(metres);
        EXPECT_TRUE(NotificationBox::IsShown()) << ClassName(length);
        EXPECT_NEAR(length->Value(), before, 1e-5) << ClassName(length);
        EXPECT_TRUE(UndoesIn(0)) << ClassName(length);
        driver.Seconds(NotificationBox::kSeconds + 1);
    };
    refuses(Make<ChangeByMarkerOpeningPos>("", nullptr, 2.f, 1), 1);

    // The wall would have to grow, and with it a room whose size was typed.
    auto* window = &static_cast<OpeningFurnitureController&>(Shown(PutWindow(0)));
    // Just the width counts as typed, as 0 leaves the other direction open. That keeps the wall at
    // 3.8 m in the three cases below.
    RoomNumber().SetTypedSize({3.8f, 0}), Session().History().Clear();
    refuses(Make<ChangeByMarkerOpeningLength>("", window), 4.5f);
    Select(&window->GetOpening());
    refuses(Make<ChangeDimension>(IChangeLengthController::Length, false, ""), 4.5f);
    refuses(Make<ChangeByMarkerOpeningPos>("", window, North().Fragments().Row().StretchLength(1), 1), 5);
    // Takes the typed width away again, so that it isn't what refuses the later cases.
    RoomNumber().SetTypedSize({0, 0}), Session().History().Clear();

    // The window would stand in the air.
    const auto height = Make<ChangeRoomDimension>(ChangeRoomDimension::CeilingHeight, "");
    height->SetValue(1.5f), driver.Seconds(.5f);
    EXPECT_TRUE(driver.Shows("Doors or windows here are higher than that"));
    refuses(height, 1.5f);

    // No deeper than its wall, and no wider than its row has room.
    const auto other = Put("594", Face({1, 0, 0}).Side(), {0, 1});
    Ref<Furniture> cabinet;
    // The row starts at the wall's end: -1.595 less half of 0.61 is -1.9. Six cabinets take 3.66
    // of 3.8 m and leave 0.14 m, but a width of 0.9 m would need 0.29 m more.
    for (int i = 0; i < 6; i++)
        cabinet = Put("h90-w61-d61-base-door", Face({-1, 0, 0}).Side(), {-1.595f + .61f * float(i), 0});
    for (const auto& [item, which] :
         {std::pair(other, IChangeLengthController::Depth), {cabinet, IChangeLengthController::Length}}) {
        Select(item), Session().History().Clear();
        refuses(Make<ChangeDimension>(which, false, ""), .9f);
    }
    // The last one's other sizes don't grow alone.
    OpenSizesOf(cabinet);
    // With the proportions kept, the height would follow the width. As the width is refused, the
    // height must not change either.
    Tap({"Keep proportions"});
    Enter("0.9");
    EXPECT_TRUE(NotificationBox::IsShown());
    EXPECT_TRUE(UndoesIn(0));
    driver.Seconds(NotificationBox::kSeconds + 1);

    // Below the floor, above the ceiling.
    for (const auto& item : {Put("421", *RoomNumber().Ceiling(), {2, 2}), PutChair()}) {
        Select(item), Session().History().Clear();
        refuses(Make<ChangeDimension>(IChangeLengthController::PlaneOffset, false, ""), 2.9f);
    }

    // It can't move, and would be a slit.
    window->GetOpening().SetLockedLeft(true), Session().History().Clear();
    const float width = Make<ChangeByMarkerOpeningLength>("", window)->Value();
    const float beside = North().Fragments().Row().StretchLength(1);
    refuses(Make<ChangeByMarkerOpeningPos>("", window, beside, 1), beside + width - .2f);
    Make<ChangeByMarkerOpeningPos>("", window, beside, 1)->SetValue(beside + width - .4f);
    EXPECT_NEAR(Make<ChangeByMarkerOpeningLength>("", window)->Value(), .4f, 1e-3f);
    EXPECT_TRUE(UndoesIn(1));

    // The plan moves the wall, and then finds that it can't.
    WallController::TrySetLength.Set([](Ref<Wall> wall, float, bool, auto*) { return wall->SetHeight(1), false; });
    refuses(Make<ChangeByMarkerWallLength>("", North().ParentWall()), 6);
    refuses(Make<ChangeByMarkerOpeningLength>("", window), 9);
    refuses(Make<ChangeByMarkerOpeningPos>("", window, North().Fragments().Row().StretchLength(1), 1), 9);
    // The locks that a typed length brings must not outlive its refusal. The left one isn't
    // checked, since the test has set it itself.
    EXPECT_FALSE(window->GetOpening().Locked() || window->GetOpening().LockedRight());
}

// Their measures may be hidden where the wall is shown small.
TEST_F(Sizes, ARefusedLengthTellsWhichTypedOnesBesideItStandAgainstIt) {
    OpenPlan();
    const auto window = PutWindow(0);
    auto* shown = &static_cast<OpeningFurnitureController&>(Shown(window));
    // The window stands in the middle of the wall, so each stretch is half of what it leaves of
    // the 3.8 m.
    const float width = ChangeByMarkerOpeningLength("", shown).Value(), beside = (3.8f - width) / 2;
    // Two things hold now: the room's typed width keeps the wall from growing, and the left
    // stretch keeps the window from moving left.
    Change([&] { RoomNumber().SetTypedSize({3.8f, 0}), window->SetLockedLeft(true); });
    const auto refuses = [&](const Ref<ChangeDimensionBase>& length, float metres, const std::string& notice) {
        length->SetValue(metres);
        driver.Seconds(.5f);
        EXPECT_TRUE(driver.Shows(notice));
        driver.Seconds(NotificationBox::kSeconds + 1);
    };
    const auto stretch = Distance(beside).ToStringMeters({.full = true});
    const auto held = [](const std::string& by) {
        return "This would change the size you typed for “Wall, " + by + "”";
    };
    // Growing on the right would narrow the window to 0.2 m or shift it into the locked left
    // stretch, so the notice has to name the length of that stretch.
    refuses(Make<ChangeByMarkerOpeningPos>("", shown, beside, 1), beside + width - .2f, held(stretch));
    refuses(Make<ChangeByMarkerOpeningPos>("", shown, beside, 1), 3.7f, "The wall can’t have this length");
    // With both sides locked, a narrower window would have to lengthen one of them, so both
    // lengths are named. They are equal, hence the same text twice.
    Change([&] { window->SetLockedRight(true); });
    refuses(Make<ChangeByMarkerOpeningLength>("", shown), width - .2f, held(stretch + ", " + stretch));
}

TEST_F(Sizes, ADistanceMovesTheItemTowardsItsMeasure) {
    OpenPlan();
    const auto chair = PutChair();
    Select(chair);
    // From the chair's edge to the inner face of the wall at z = 3.9.
    const float edge = 2 + Shown(chair).GetDimensions().Size().z / 2, gap = 3.9f - edge;
    DimensionMarker& marker = Measure({2, 2, edge}, {2, 2, 3.9f});
    // The vector is the direction of the distance in the plan: along z, towards that wall.
    auto* distance = marker.Owner().Add<MarkerFurnitureController>(Vec2(0, 1));
    distance->UpdateMarker(gap);
    ASSERT_TRUE(distance->IsClickable());
    distance->ShowPopup();
    driver.Seconds(.5f);
    Enter("0.25");
    // Typing a shorter distance moves the chair towards the wall by the difference, here gap -
    // 0.25.
    EXPECT_AT(chair->Position(), 2, 2 + gap - .25f);
    EXPECT_FALSE(distance->IsClickable()) << "now its text lies on the chair";
    EXPECT_TRUE(UndoesIn(1));
}

TEST_F(Sizes, NoTypedDistanceTakesALampOffItsTable) {
    OpenPlan();
    const auto table = Put("761", *RoomNumber().Floor(), {2, 2});
    // The last argument lifts the lamp to the top of the table.
    const auto lamp = Put("845", *RoomNumber().Floor(), {2, 2}, 0, BoxOf(table).max.y);
    Select(lamp), Session().History().Clear();
    const float gap = 3.9f - BoxOf(lamp).max.x;
    // At 0.1 m from the wall the lamp would have left the table, so that is refused and it stays
    // put. The second value moves it by just 20 cm, which keeps it on the table. That value is
    // above 1 m, by which the next lines tell the two apart.
    for (const float metres : {.1f, gap - .2f}) {
        ChangeByMarkerFurniturePos("", gap, {3.5f, 1, 2}, Vec2(1, 0)).SetValue(metres);
        const bool isOnTable = metres > 1;
        EXPECT_EQ(NotificationBox::IsShown(), !isOnTable);
        EXPECT_NEAR(3.9f - BoxOf(lamp).max.x, isOnTable ? metres : gap, .003f);
        EXPECT_TRUE(UndoesIn(isOnTable));
        driver.Seconds(NotificationBox::kSeconds + 1);
    }
}

TEST_F(Sizes, In3DTheDistanceBesideAWindowIsTheGapAlongItsWall) {
    Open3D();
    const auto window = PutWindow(-1), other = PutWindow(1);
    Select(window);
    const OpeningRow row = North().Fragments().Row();
    for (const int side : {-1, 1}) {
        // The measure is drawn just 0.1 m long, beside the window. The controller has to replace
        // that by the real gap along the wall: to the wall's end on the left, to the other window
        // on the right.
        DimensionMarker& marker = Measure(North().ProjectTo3D({-1.f + .7f * side, 1.3f}),
                                          North().ProjectTo3D({-1.f + .8f * side, 1.3f}), North().Normal());
        marker.Owner().Add<MarkerFurnitureController>()->UpdateMarker(.1f);
        EXPECT_NEAR(marker.Length(), row.StretchLength(side > 0), 1e-4);
    }
}

TEST_F(Sizes, AMeasureHasOneSizeAndStandsUprightForAnyCamera) {
    OpenPlan();
    Camera& camera = *SceneObject::Create("Other")->Add<Camera>();
    camera.isOrthographic = true;
    for (int degrees = 0; degrees < 360; degrees += 45) {
        const Vec3 way = FromEuler(0, float(degrees), 0) * Vec3(3, 0, 0);
        DimensionMarker& marker = Measure(-way, way);
        EXPECT_EQ(marker.Text().Text(), "6.00 m");
        // Once looking straight down and once straight up, where a text laid out for the view from
        // above would appear mirrored.
        for (const float pitch : {90.f, -90.f}) {
            camera.Owner().SetRotation(FromEuler(pitch, 90, 0));
            camera.Owner().SetPosition(-camera.Owner().Forward() * 10.f);
            // The zoom differs from round to round, from 4 to 11, and the height of the text in
            // pixels has to stay the same.
            camera.orthographicSize = 4 + float(degrees) / 45;
            // The corners are read while this object lives, since the measures are laid out for
            // the given camera and the scale 2. The scale gives the height of 2 * 22 = 44 pixels
            // below.
            const DimensionMarker::SeenBy seen(camera, 2);
            const auto corners = marker.TextCorners();
            const auto at = [&](int corner) { return Vec2(camera.WorldToScreen(corners[size_t(corner)])); };
            const Vec2 up = at(1) - at(0), right = at(3) - at(0);
            EXPECT_NEAR(glm::length(up), 2 * 22, .1);
            // The text reads from left to right, or upwards where its line is upright on the
            // screen.
            EXPECT_TRUE(right.x > .1f || (right.x > -.1f && right.y > 0)) << degrees;
            // The cross product of right and up is positive for a text seen from its front and
            // negative for a mirrored one.
            EXPECT_GT(right.x * up.y - right.y * up.x, 0) << "mirrored at " << degrees;
        }
    }
    // A measure of 5 cm has no room for its own text.
    EXPECT_FALSE(Measure({0, 0, 0}, {.05f, 0, 0}).TextFits());
    camera.Owner().Destroy();
}

// Else its picture stays as rough as it is while something moves, and measures can hardly be read.
TEST_F(Sizes, NothingInAStillPlanAsksToBeDrawnAnew) {
    struct Watcher final : Component {
        void Created() override { WatchMoves(); }
        void Step() override { Owner().WorldMatrix(); }
        void Moved() override { moves++; }
        int moves = 0;
    };
    OpenPlan();
    Measure({0, 1, 0}, {3, 1, 0});
    Watcher& grid = *SceneObject::FindInScene("objGrid")->Add<Watcher>();
    Canvas& canvas = *EditorCanvas::Get()->Get<Canvas>();
    driver.Frames(2);
    const auto drawn = canvas.Batches().version;
    // The frames before this let the new measure and the watcher settle. What they cause isn't
    // counted; any movement or redrawing in the next five frames is.
    grid.moves = 0;
    driver.Frames(5);
    EXPECT_EQ(canvas.Batches().version, drawn);
    EXPECT_EQ(grid.moves, 0);
}

TEST_F(Sizes, ThePictureUnderThePlanIsScaledByOneKnownLength) {
    OpenPlan();
    const auto picture = Make<Blueprint>(4.f, 0.f, 3.f);
    Change([&] { FirstLevel().SetBlueprint(picture); });
    Session().History().Clear();
    int calls = 0;
    const auto real = Make<ChangeBlueprintDimension>(
        2.f, [&] { calls++; }, "Length");
    Make<NumericKeypadPopup>(SizeSheetOptions{.tabs = {{"", {real}}}}, KeypadOptions{.keepIfNoChanges = true});
    driver.Seconds(.5f);
    // An empty input asks for the length and leaves the keypad open, which the next Enter relies
    // on.
    Enter("");
    EXPECT_TRUE(driver.Shows("Enter the real length"));
    Enter("3");
    // The line counts as 2 m in the plan and is 3 m in reality, so the picture grows by 3 / 2 =
    // 1.5 along x and z. Its y stays 1, as it lies flat.
    EXPECT_EQ(picture->Scale(), Vec3(1.5f, 1, 1.5f));
    // The callback runs for the accepted length but not for the empty input before it.
    EXPECT_EQ(calls, 1);
    EXPECT_TRUE(UndoesIn(1));
}

TEST_F(Sizes, PlinthsAllAroundAreOneStep) {
    OpenPlan();
    const bool had = TogglePlinthsInRoom::HasPlinths(true), hadMoldings = TogglePlinthsInRoom::HasPlinths(false);
    TogglePlinthsInRoom::StaticClick(!had, true);
    EXPECT_EQ(TogglePlinthsInRoom::HasPlinths(true), !had);
    // The second argument of StaticClick chooses plinths, so moldings, asked for with false, must
    // stay as they were.
    EXPECT_EQ(TogglePlinthsInRoom::HasPlinths(false), hadMoldings);
    EXPECT_TRUE(UndoesIn(1));
    EXPECT_EQ(TogglePlinthsInRoom::HasPlinths(true), had);
}

TEST_F(Sizes, TheResizeToolbarStandsInForTheOthersAlsoAfterASheet) {
    OpenPlan();
    const auto chair = PutChair();
    // Shown twice in a row, so that the single Hide below has to be enough to bring the other
    // toolbars back.
    for (int i = 0; i < 2; i++) ContextResizeModeToolbar::Show(Make<CustomActionCommand>([&] { OpenSizesOf(chair); }));
    OpenSizesOf(chair);
    Tap({"Cancel"});
    // Closing the sheet has to lead back to the resize toolbar, not to the toolbars that it
    // replaces.
    EXPECT_TRUE(driver.Shows("Change size"));
    EXPECT_FALSE(driver.Find("3D view"));
    ContextResizeModeToolbar::Hide();
    driver.Frames(2);
    EXPECT_FALSE(driver.Find("Change size"));
    EXPECT_TRUE(driver.Shows("3D view"));
}

}  // namespace
}  // namespace app
