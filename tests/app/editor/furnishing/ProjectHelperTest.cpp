/*
 * Exercises how furniture, doors, windows and walls find their places when they are added,
 * replaced, copied, resized or removed in small generated homes. A test opens a plan, puts some
 * items at exact places, lets ProjectHelper or RemoveFurniture act, and reads the result back from
 * positions, bounding boxes and planes. Edits run inside Change, and one Undo takes such an edit
 * back, which several tests use to try again from the same state. The viewed room or level, the
 * selection and the camera all steer where things go, so they are set before an item is added.
 * Three checks recur: an empty text from Tidiness::Since, Stacking for what rests on what, and a
 * count of NoFreePlace notices.
 */
#include "app/editor/PackagedHome.h"
#include "app/editor/RoomWithinRoom.h"
#include "app/editor/furnishing/FurnishedEditor.h"
#include "app/editor/furnishing/Tidiness.h"
#include "app/editor/furniture/PlaceSearch.h"
#include "app/editor/furniture/RoomObstacles.h"
#include "app/editor/furniture/drag/Stacking.h"
#include "app/editor/furniture_edit/RemoveCommands.h"
#include "app/editor/plan2d/ViewSwitchCommands.h"
#include "app/editor/plan2d/WallSizes.h"
#include "app/editor/session/EditingContext.h"
#include "app/editor/session/ResizeMode.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor/walls/WallController.h"
#include "document/catalog/FurnitureDimensions.h"
#include "document/catalog/SpecialVariations.h"

namespace app {
namespace {

using ProjectHelperTest = FurnishedEditor;
// Ids for New, Put and Add. Being named arrays, each has a single address, so a test may compare a
// pointer that came from one of them with the constant itself, as the test about typed sizes does
// with kWindow. Literals written twice would give no such guarantee.
constexpr char kChair[] = "781", kOtherChair[] = "782", kWindow[] = "011", kDoor[] = "582", kOtherDoor[] = "583",
               kPicture[] = "083", kCurtains[] = "221", kLamp[] = "421", kSlope[] = "1495", kBeam[] = "634",
               kPassage[] = "593", kNiche[] = "594";

// Makes a tile area from a plain red material instead of from a catalogue id. The category decides
// for which kind of surface it is meant: the tests pass "WallRegion" for a wall and "FloorRegion"
// for a floor.
Ref<Furniture> Panel(const char* category) {
    return Make<MaterialRegionVariationInfo>(Make<MaterialData>(Color(1, 0, 0)), category)->CreateFurniture();
}

TEST_F(ProjectHelperTest, NewItemsFindFreePlacesInARoomUpstairsAndAwayFromTheOrigin) {
    const auto project = PlanOfRooms();
    // The upper level is the only level of a second plan, with two rooms in a row. The second of
    // these has its middle at x = 6 and lies over no room of the ground floor, so neither a wrong
    // level nor a forgotten offset from the origin would go unnoticed.
    project->building->Levels().Add(PlanOfRooms(2)->building->Levels()[0]);
    OpenPlan(project);
    auto& upstairs = *AbstractController::For<LevelController>(project->building->Levels()[1]);
    BaseEditorView::SetViewLevel(upstairs);
    auto* room = RoomSearch::GetRoomByPosition({6, 0, 2}, upstairs);
    BaseEditorView::Current()->SetViewRoom(room);
    // The view gets a few frames to take on the new level and room, because Add chooses its place
    // from what is in view.
    driver.Frames(3);

    // Both land in the middle of the room. The lamp is at x = -6 since a ceiling's own x axis runs
    // against that of the floor: a point of the plane at -6 is above 6 in the room.
    EXPECT_AT(Add(kChair)->Position(), 6, 2);
    EXPECT_AT(Add(kLamp)->Position(), -6, 2);
    for (int i = 0; i < 6; i++) Add(kChair);
    // OnFloor leaves the lamp out, so the seven are the first chair and the six that followed.
    const auto chairs = RoomObstacles::In(*room, RoomObstacles::OnFloor);
    ASSERT_EQ(chairs.size(), 7u);
    for (const auto& chair : chairs) {
        // Each chair is compared with the whole list, itself included, so exactly one hit means
        // that it overlaps no other.
        EXPECT_EQ(std::ranges::count_if(chairs, [&](const auto& other) { return other.IntersectsWith(chair); }), 1);
        EXPECT_LT(glm::distance(Vec2(chair.position.x, chair.position.z), Vec2(6, 2)), 1.9f);
    }

    // A wall of 3.8 m has room for one window in its middle, and for none beside it. The next ones go to other walls.
    int refusals = 0;
    // The subscription is declared after the counter it refers to, and is therefore destroyed
    // before it. The same order holds wherever notices are counted here; turned round, the handler
    // could outlive the integer it increments.
    const Subscription counting = ProjectHelper::NoFreePlace.Subscribe([&](Furniture&) { refusals++; });
    // Four windows fill the four walls, each in the middle (0 along the wall) with its sill at .8
    // m. The fifth Add below finds no wall left, and must tell so exactly once.
    for (int i = 0; i < 4; i++) EXPECT_AT(Add(kWindow)->Position(), 0, .8f);
    for (const auto& side : room->WallSides()) EXPECT_EQ(side->Openings().Count(), 1);
    EXPECT_EQ(refusals, 0);
    Add(kWindow);
    EXPECT_EQ(refusals, 1);
}

TEST_F(ProjectHelperTest, WhatIsAddedToAGardenStandsOutsideTheHouseWithinIt) {
    OpenPlan(PlanOfARoomWithinARoom());
    BaseEditorView::Current()->SetViewRoom(&RoomShown(0));
    driver.Frames(3);
    for (int i = 0; i < 3; i++) {
        const Vec3 place = Shown(Add(kChair)).GetBoxCenter();
        // A spot inside the house lies within the outline of the outer room as well, so a test of
        // the outline alone would pass for it. Asking which room is found there tells the garden
        // from the house.
        EXPECT_EQ(RoomSearch::GetRoomByPosition(place, *RoomShown().ParentLevel()), &RoomShown(0))
            << place.x << " " << place.z;
    }
}

TEST_F(ProjectHelperTest, NewTilesComeBehindTheKitchenThatOneFacesAndBesideEachOther) {
    Open3D();
    // The eye is at x = 2, halfway along the forward wall, and looks straight at it. That is why
    // the first tile is expected at 0 along this wall.
    Look({2, 1.5f, .5f}, {2, 1.5f, 4});
    WallSide& wall = Face(kForward).Side();
    // Six cabinets of .61 m stand from -1.525 to .61 * 5 - 1.525 = 1.525, a row of 3.66 m in a
    // wall of 3.8 m, with pictures above them. The wall is thus nearly full, and tiles may come
    // there only because they lie behind the furniture. The first pair fixes the type of the list,
    // so that the second can be written in braces.
    for (int i = 0; i < 6; i++)
        for (const auto& [id, foot] : {std::pair("h90-w61-d61-base-door", 0.f), {kPicture, 1.4f}})
            Put(id, wall, {.61f * float(i) - 1.525f, foot});
    std::vector<Ref<Furniture>> tiles;
    for (int i = 0; i < 2; i++) {
        tiles.push_back(Panel("WallRegion"));
        // Only the item is given: room, wall and position come from the view.
        Change([&] { ProjectHelper::AddFurniture(tiles.back()); });
        EXPECT_EQ(Shown(tiles.back()).ParentPlain(), &Face(kForward)) << i;
    }
    EXPECT_NEAR(tiles[0]->Position().X, 0, .01f);
    // Both tiles were put on the same wall, so their areas must differ there: the second may not
    // cover the first, though the spot in the middle is where the view points both times.
    EXPECT_FALSE(RoomObstacles::AreaAt(*tiles[0], Shown(tiles[0]).DomainPlacement())
                     .IntersectsWith(RoomObstacles::AreaAt(*tiles[1], Shown(tiles[1]).DomainPlacement())));
}

// The scale of the picture under the plan was mistyped.
TEST_F(ProjectHelperTest, WhatIsAddedFartherAwayThanHomesReachStaysThere) {
    OpenPlan();
    LevelController& level = *RoomShown().ParentLevel();
    Change([&] { level.GetLevel().SetBlueprint(Make<Blueprint>(500.f, 0.f, 500.f)); });
    const auto chair = New(kChair);
    SceneObject& eye = Main::MainCamera().Owner();
    // The camera moves by the same 150 m as the place asked for below, so the chair is added where
    // one looks.
    eye.SetPosition(eye.Position() - Vec3(0, 0, 150));
    // The place asked for is 150 m before the origin. The chair ends within a metre of
    // Furniture::kLeastY, so it stays at the far edge of what is allowed and does not jump back to
    // the room.
    Change([&] { ProjectHelper::AddFurniture(chair, &level, nullptr, &level, {0, -150}, false, false); });
    EXPECT_NEAR(chair->Position().Y, Furniture::kLeastY, 1);
}

// The slope is looked for in the ceiling of the room, because its position alone would not tell to
// which plane it belongs. Both levels are tried, since the upper one has no level above it. Each
// has a single room around (2, 2), so the same point finds the room on both.
TEST_F(ProjectHelperTest, InThePlanASlopedCeilingComesUnderTheCeilingAlsoOnTheTopFloor) {
    const auto project = PlanOfRooms();
    project->building->Levels().Add(PlanOfRooms()->building->Levels()[0]);
    OpenPlan(project);
    for (const auto& level : project->building->Levels()) {
        auto& shown = *AbstractController::For<LevelController>(level);
        BaseEditorView::SetViewLevel(shown);
        auto* room = RoomSearch::GetRoomByPosition({2, 0, 2}, shown);
        BaseEditorView::Current()->SetViewRoom(room);
        driver.Frames(3);
        Add(kSlope);
        EXPECT_EQ(room->GetRoom().Ceiling()->Furniture().Count(), 1) << shown.LevelIndex();
    }
}

TEST_F(ProjectHelperTest, NewDoorsAndWindowsComeIntoAWallWithNothingBeforeIt) {
    for (const char* id : {kDoor, kWindow})
        for (const float before : {0.f, .2f}) {
            OpenPlan();
            // Finds the wall by its opening, which works only while the plan has a single one. It
            // throws instead of returning null, so that a door that went nowhere ends the test
            // with a clear message.
            const auto wall = [&] {
                for (const auto& side : RoomShown().WallSides())
                    if (side->Openings().Count() > 0) return side;
                throw std::logic_error("no wall has an opening");
            };
            Add(id);
            const Ref<WallSide> usual = wall();
            // The first Add only shows which wall is preferred in an empty room. Undoing it
            // restores that room, and the cabinets then are the only difference between the two
            // attempts.
            Session().History().Undo();
            const auto& face = *AbstractController::For<WallSideController>(usual.Get());
            for (int i = -3; i < 3; i++) {
                // The normal points out of the room, so subtracting it leads inwards. Half the
                // depth of a cabinet, .305 m, puts its back to the wall, and "before" adds a gap
                // of 0 or .2 m. Along the wall the six middles run from -1.525 to 1.525, so no
                // stretch wide enough for a door stays bare.
                const Vec3 foot = face.ProjectTo3D({.305f + .61f * float(i), 0}) - face.Normal() * (.305f + before);
                Put("h90-w61-d61-base-door", *RoomNumber().Floor(), {foot.x, foot.z}, face.Angle());
            }
            Add(id);
            EXPECT_NE(wall(), usual) << id << " " << before;
        }
}

TEST_F(ProjectHelperTest, InACornerWithWindowsDoorsAndWindowsNeedNoSpaceBeforeThem) {
    // Opens a fresh plan with a window in the left and in the right wall, both near the forward
    // corners at z = 2.9. Only the coordinate along the wall is taken from the projection, so the
    // x of .1 does for both walls.
    const auto open = [&] {
        OpenPlan();
        for (const Vec3 way : {kRight, -kRight})
            Put(kWindow, Face(way).Side(), {Face(way).ProjectTo2D({.1f, 0, 2.9f}).X, .8f});
    };
    open();
    const float x = Face(kForward).ProjectTo2D({3.15f, 0, 3.9f}).X;
    const Ref<Furniture> window = Put(kWindow, Face(kForward).Side(), {x, .8f});
    Ref<Furniture> narrower;
    // The window is at x = 3.15, close to the corner and to the window round it. Were space before
    // those windows kept free, the narrower one would be pushed aside; it has to stay at the same
    // x.
    Change([&] { narrower = ProjectHelper::ReplaceFurniture(window, New("012")); });
    EXPECT_NEAR(narrower->Position().X, x, .001f);

    open();
    // The wall to be shown is handed to the screen first, and only then does the screen change to
    // the view that shows it. The second that follows leaves time for the change.
    App::CurrentScreen()->AddCustomParameter(Plan2DView::TargetPlainParamName,
                                             Ref<AbstractPlain>(&Face(kForward).Side()));
    App::CurrentScreen()->SetCurrentView<Plan2DView>(true);
    driver.Seconds(1);
    int refusals = 0;
    const Subscription counting = ProjectHelper::NoFreePlace.Subscribe([&](Furniture&) { refusals++; });
    // Three doors are asked for one after the other while one wall is in view. No notice may come,
    // so each of them found its place despite the windows in both corners.
    for (int i = 0; i < 3; i++) Add(kDoor);
    EXPECT_EQ(refusals, 0);
}

TEST_F(ProjectHelperTest, AWindowAndAPatioDoorReplaceEachOther) {
    OpenPlan();
    Ref<Furniture> placed = Put(kWindow, Face(kForward).Side(), {.2f, .8f});
    // The patio door reaches down to the floor, the window has its sill at .8 m. The place along
    // the wall is kept in both directions, while the height follows the new item. Since "placed"
    // takes the result each time, the second round replaces the patio door with a window again.
    for (const auto& [id, sill] : {std::pair("017", 0.f), {kWindow, .8f}}) {
        Change([&] { placed = ProjectHelper::ReplaceFurniture(placed, New(id)); });
        ASSERT_TRUE(placed);
        EXPECT_NEAR(placed->Position().X, .2f, .001f);
        EXPECT_NEAR(placed->Position().Y, sill, .001f);
        // One opening means that the old one went as the new one came.
        EXPECT_EQ(Face(kForward).Side().Openings().Count(), 1);
    }
}

TEST_F(ProjectHelperTest, ANewWindowLooksOutOfEachRoom) {
    OpenPlan(PlanOfRooms(2, 2));
    // In two rows of two rooms, every room has two walls to the outside and two to its neighbours.
    // The window must choose one of the former, in whichever corner of the house the room lies.
    for (size_t i = 0; i < 4; i++) {
        BaseEditorView::Current()->SetViewRoom(&RoomShown(i));
        driver.Frames(3);
        const auto window = Add(kWindow).As<Opening>();
        const auto* face = dynamic_cast<const WallSideController*>(Shown(window).ParentPlain());
        ASSERT_TRUE(face);
        EXPECT_TRUE(face->IsInnerSideOfExternalWall()) << i;
    }
}

TEST_F(ProjectHelperTest, InThePlanNewDoorsAndWindowsComeToBareWallsAndToRoomsWithoutThem) {
    for (const int rooms : {1, 2}) {
        OpenPlan(PlanOfRooms(rooms, 1, 8));
        // A home with one room opens with that room in view, one with several rooms with the whole
        // level in view. The two rounds therefore test both ways of choosing a wall: within a
        // given room, and among all rooms.
        ASSERT_EQ(BaseEditorView::ViewRoom()->IsLevel(), rooms > 1);
        for (const char* id : {kDoor, kWindow})
            for (int i = 0; i < rooms; i++) Add(id);
        for (int i = 0; i < rooms; i++) {
            int doors = 0, windows = 0;
            for (const auto& side : RoomShown(i).WallSides()) {
                const auto& face = *AbstractController::For<WallSideController>(side.Get());
                // No wall gets a second opening while others are bare, neither two windows nor a
                // window beside a door.
                EXPECT_LE(side->Openings().Count(), 1) << rooms;
                EXPECT_TRUE(face.WindowCount() == 0 || face.IsInnerSideOfExternalWall());
                doors += face.DoorCount(), windows += face.WindowCount();
            }
            // Doors are counted per room with "at least", since one in the wall between two rooms
            // can count for both. Windows go only into outer walls, which belong to one room, so
            // there it is exactly one.
            EXPECT_GE(doors, 1) << rooms << i;
            EXPECT_EQ(windows, 1) << rooms << i;
        }
    }
}

TEST_F(ProjectHelperTest, InThePlanANewDoorOrWindowComesToTheSelectedWallOrRoom) {
    OpenPlan(PlanOfRooms(2, 1, 4));
    for (const int room : {0, 1}) {
        // A block stands on either side of the wall at x = 4. Being .3 m wide, they cover 3.55 to
        // 3.85 and 4.15 to 4.45, which leaves 5 cm to the wall, and along it they reach from .5 to
        // 3.5. A door would avoid this wall unless somebody chose it.
        const auto cube = Put("1496", *RoomNumber(room).Floor(), {room ? 4.3f : 3.7f, 2});
        Change([&] { Shown(cube).SetUserDimensions({.3f, 2, 3}); });
    }
    // Reports where an item went and takes it away again, so that all kinds are tried in the same
    // home. The returned face belongs to the wall, not to the item, and outlasts the Undo. The
    // frames before and after let the view follow the selection and the change.
    const auto add = [&](const char* id) {
        driver.Frames(3);
        const auto item = Add(id).As<Opening>();
        const auto* face = dynamic_cast<const WallSideController*>(Shown(item).ParentPlain());
        if (!face) throw std::logic_error("it is in no wall");
        Session().History().Undo();
        driver.Frames(3);
        return face;
    };
    for (const int room : {0, 1})
        for (const char* id : {kDoor, kWindow, kPassage, kNiche}) {
            SCOPED_TRACE(Concat(room, id));
            // One of the house, and the one between the rooms, before which something stands.
            for (const Vec3 way : {kForward, room ? -kRight : kRight}) {
                WallController* wall = Face(way, room).ParentWall();
                // The selected wall decides, although a block stands before one of the two: the
                // shared one is on the right of room 0 and on the left of room 1.
                Session().selection->Set(&wall->GetWall(), wall);
                EXPECT_EQ(add(id)->ParentWall(), wall) << way.x;
            }
            Session().selection->Set(&RoomNumber(room), &RoomShown(room));
            const auto* face = add(id);
            // An opening in the shared wall may be attached to its other side. It still serves the
            // selected room, so the opposite face counts too.
            EXPECT_TRUE(face->ParentRoom() == &RoomShown(room) || face->Opposite()->ParentRoom() == &RoomShown(room));
        }
}

TEST_F(ProjectHelperTest, UpstairsTheFirstDoorDoesNotLeadIntoTheAir) {
    const auto plan = PlanOfRooms(2, 1, 4);
    plan->building->Levels().Add(Ref<Level>(PlanOfRooms(2, 1, 4)->building->Levels()[0]));
    OpenPlan(plan);
    for (const int level : {0, 1}) {
        // The selection goes before what is in view, as the previous test shows, so it is cleared
        // before each level. Otherwise the door of the first round might steer the second.
        Session().selection->Set(nullptr);
        BaseEditorView::SetViewLevel(
            *AbstractController::For<LevelController>(Session().project->building->Levels()[level]));
        driver.Seconds(.5f);
        const auto door = Add(kDoor).As<Opening>();
        const auto* face = dynamic_cast<const WallSideController*>(Shown(door).ParentPlain());
        ASSERT_TRUE(face);
        EXPECT_EQ(face->ParentLevel()->LevelIndex(), level);
        // On the ground floor the first door is the front door and belongs into an outer wall. One
        // level up such a door would open into the air, so there it goes between the rooms.
        EXPECT_EQ(face->IsInnerSideOfExternalWall(), level == 0);
    }
}

TEST_F(ProjectHelperTest, WithAllRoomsInViewNothingIsHungOnTheOutsideOfTheHouse) {
    for (const char* id : {kPicture, "1496"}) {
        OpenPlan(PackagedHome("Tutorial"));
        ASSERT_TRUE(BaseEditorView::ViewRoom()->IsLevel());
        const Vec3 middle = BoxOf(Add(id)).Center();
        // RoomAt finds nothing for a point outside the house. The middle of the bounding box is
        // used, since the position of a hanging item is in the coordinates of its wall and not in
        // those of the plan.
        EXPECT_TRUE(BaseEditorView::ViewLevel()->Plan().RoomAt({middle.x, middle.z})) << id;
    }
}

TEST_F(ProjectHelperTest, ASmallRoomHasPlaceForAWindowAndADoor) {
    // Finds a wall by the middle of its axis, to 10 cm. The points passed in have to describe the
    // walls as they are at that moment, not as they were when the plan was opened.
    const auto wallAt = [](Vec2 center) {
        for (Wall* wall : FirstLevel().Walls())
            if (glm::distance(wall->Center(), center) < .1f) return Ref(wall);
        throw std::logic_error("no wall has its middle there");
    };
    int refusals = 0;
    const Subscription counting = ProjectHelper::NoFreePlace.Subscribe([&](Furniture&) { refusals++; });
    for (const bool isDoorFirst : {false, true}) {
        OpenPlan();
        // The right wall moves from x = 4 to 1.2, which shortens the forward wall to 1.2 m and
        // brings its middle to .6. That is why the next line looks for it at (.6, 4), and why the
        // two moves cannot be swapped. The second brings it to z = 2, and a room of about 1 by 1.8
        // m remains.
        Change([&] { WallSizes::TryMoveWall(wallAt({4, 2}), {-2.8f, 0}); });
        Change([&] { WallSizes::TryMoveWall(wallAt({.6f, 4}), {0, -2}); });
        // Both orders are tried, since whatever comes first must leave enough wall for the other.
        for (const bool isDoor : {isDoorFirst, !isDoorFirst}) Add(isDoor ? kDoor : "013");
        EXPECT_EQ(refusals, 0) << isDoorFirst;
    }
}

TEST_F(ProjectHelperTest, ACarComesLengthwiseIntoANarrowGarage) {
    int refusals = 0;
    const Subscription counting = ProjectHelper::NoFreePlace.Subscribe([&](Furniture&) { refusals++; });
    for (const Vec2 longer : {Vec2(2, 0), Vec2(0, 2)}) {
        OpenPlan();
        // The same vector serves twice: from the middle of the room at (2, 2) it leads to the
        // middle of a wall, and it is also the way this wall is moved. With (2, 0) the wall at (4,
        // 2) goes to x = 6, and the garage becomes 6 by 4 m.
        const auto walls = FirstLevel().Walls().FindAll(
            [&](const Wall& wall) { return glm::distance(wall.Center(), Vec2(2) + longer) < .1f; });
        ASSERT_EQ(walls.size(), 1u);
        Change([&] { WallSizes::TryMoveWall(walls[0], longer); });
        const Vec3 size = BoxOf(Add("928")).Size();
        // The car's longer side has to follow the longer side of the room, so it is turned in one
        // of the two rounds.
        EXPECT_EQ(size.x > size.z, longer.x > 0);
    }
    EXPECT_EQ(refusals, 0);
}

TEST_F(ProjectHelperTest, ANewWindowLooksOutAlsoAboveABedsHeadRatherThanIntoTheNextRoom) {
    OpenPlan(PlanOfRooms(2));
    BaseEditorView::Current()->SetViewRoom(&RoomShown(0));
    driver.Frames(3);
    for (const auto& side : RoomShown(0).WallSides()) {
        const auto& face = *AbstractController::For<WallSideController>(side.Get());
        // Only the walls to the outside get their row of cabinets, so the wall to the next room is
        // the only bare one. A window before which something stands is still better than one
        // without a view.
        if (!face.IsInnerSideOfExternalWall()) continue;
        for (int i = -3; i < 3; i++) Put("h90-w61-d61-base-door", *side, {.305f + .61f * float(i), 0});
    }
    Add(kWindow);
    for (const auto& side : RoomShown(0).WallSides())
        if (side->Openings().Count() > 0)
            EXPECT_TRUE(AbstractController::For<WallSideController>(side.Get())->IsInnerSideOfExternalWall());
}

// Zoomed out far enough, one drawn wall makes it that large.
TEST_F(ProjectHelperTest, NewItemsComeAtOnceAlsoIntoARoomOfHalfAKilometre) {
    OpenPlan(PlanOfRooms(1, 1, 500));
    // The clock runs over both additions, since the second also has to search around the first.
    // Three seconds is a generous limit: it catches a search whose work grows with the area of the
    // room, not a slow machine.
    const auto start = std::chrono::steady_clock::now();
    const Ref<Furniture> chairs[] = {Add(kChair), Add(kChair)};
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(3));
    EXPECT_LT(Point::Distance(chairs[0]->Position(), chairs[1]->Position()), 2);
}

TEST_F(ProjectHelperTest, WhoLooksAtTheEndOfALongHomeGetsNewItemsThere) {
    OpenPlan(PlanOfRooms(20));
    // With the controller of the level as the room in view, all twenty rooms are shown. Nothing
    // but the camera then tells where one is looking.
    BaseEditorView::Current()->SetViewRoom(AbstractController::For<LevelController>(&FirstLevel()));
    Main::MainCamera().orthographicSize = 4;
    // The rooms are 4 m wide and end at x = 80. So 78 is the middle of the last one, and 82 is 2 m
    // beyond the house, where no room can be found under the camera.
    for (const float middle : {78.f, 82.f}) {  // the latter outdoors
        BaseEditorView::Current()->SetCamera({middle, 20, 2}, FromEuler(90, 0, 0));
        driver.Frames(3);
        for (const char* id : {kChair, kLamp}) {
            // The middle of the box is in the coordinates of the home. The position would not do
            // for the lamp, whose x is mirrored on the ceiling.
            const Vec3 place = Shown(Add(id)).GetBoxCenter();
            EXPECT_LT(std::abs(place.x - middle), 6.5f) << id << ", out of sight";
        }
    }
}

TEST_F(ProjectHelperTest, ANewWindowIsLikeTheOthersAndCurtainsGoOnAllOfThem) {
    OpenPlan();
    // Without a window curtains have nowhere to go, and the result is empty instead of an item
    // lying loose in the room.
    EXPECT_FALSE(Add(kCurtains));
    const auto first = Put(kWindow, Face(kRight).Side(), {0, .8f}).As<Opening>();
    const auto door = Put(kDoor, Face(-kRight).Side(), {0, 0}).As<Opening>();
    const auto curtain = Add(kCurtains);
    // Add returns the very curtain that hangs at the window now. The door gets none, although it
    // is an opening too.
    EXPECT_EQ(curtain, first->Curtain());
    EXPECT_FALSE(door->Curtain());
    Change([&] { Face(kRight).Side().SetView(Make<MaterialData>(Color(1, 0, 0))); });

    const auto second = New(kWindow).As<Opening>();
    Change([&] {
        ProjectHelper::AddFurniture(second, &RoomShown(), &Face(kForward), RoomShown().ParentLevel(), {}, true, false);
    });
    // The new window takes over what the first one has: a curtain, which is an object of its own
    // and not the shared one, and also the view that was set for the other wall. For this the
    // first window must have both before the second is added.
    ASSERT_TRUE(second->Curtain());
    EXPECT_NE(second->Curtain(), curtain);
    EXPECT_TRUE(Face(kForward).Side().View());

    const auto all = ProjectHelper::FindAllFurniture(&RoomShown());
    // In the list of all furniture a curtain comes right after its window. The list is kept in a
    // variable because the iterator points into it.
    EXPECT_EQ(*(std::ranges::find(all, first) + 1), curtain);
    EXPECT_EQ(ProjectHelper::FindFurnitureContainer(curtain.Get(), *RoomShown().ParentLevel()), &Face(kRight));
    // With null as the new item this removes the curtain, and the window gives it up. It returns
    // true, so having no successor does not count as a failure.
    EXPECT_TRUE(ProjectHelper::ReplaceFurnitureInProject(curtain, nullptr, FirstLevel()));
    EXPECT_FALSE(first->Curtain());
}

TEST_F(ProjectHelperTest, WithAllRoomsInViewANewWindowIsLikeTheOthersOfItsOwnRoom) {
    OpenPlan(PlanOfRooms(2));
    const auto first = Put(kWindow, Face(kForward).Side(), {0, .8f}).As<Opening>();
    Change([&] {
        first->SetCurtain(New(kCurtains));
        Face(kForward).Side().SetView(Make<MaterialData>(Color(1, 0, 0)));
    });
    // Only room 0 has a window with a curtain and a view. With the level given as the room, the
    // item to copy them from has to be chosen by the wall: the new window in room 0 gets both, the
    // one in room 1 neither.
    for (const int room : {0, 1}) {
        const auto window = New(kWindow).As<Opening>();
        auto& face = Face(-kForward, room);
        LevelController* level = RoomShown().ParentLevel();
        Change([&] { ProjectHelper::AddFurniture(window, level, &face, level, Point(0, 0), true, false); });
        EXPECT_EQ(bool(window->Curtain()), room == 0);
        EXPECT_EQ(bool(face.Side().View()), room == 0);
    }
}

TEST_F(ProjectHelperTest, AnotherWindowHasTheCurtainsOfTheFirstOneAlsoWhenItIsChosenFromOutside) {
    OpenPlan();
    for (const bool isOutside : {false, true}) {
        WallSide& inside = Face(kForward).Side();
        auto window = Put(kWindow, inside, {0, .8f}).As<Opening>();
        Change([&] { window->SetCurtain(New(kCurtains)); });
        // From outside, the same hole appears as an opening of the other face. Replacing this one
        // has to bring the curtain to the inner side, where the first window had it.
        if (isOutside) window = Ref(Face(kForward).OpeningBehind(*window));
        ASSERT_TRUE(ProjectHelper::ReplaceFurniture(window, New(kWindow)));
        driver.Frames(3);
        ASSERT_EQ(inside.Openings().Count(), 1);
        EXPECT_TRUE(inside.Openings()[0]->Curtain()) << isOutside;
        // Empties the wall, so that the next round again starts with a single window and the count
        // above holds.
        Change([&] { inside.Openings().Clear(); });
    }
}

TEST_F(ProjectHelperTest, AWindowsCopyHasCurtainsOnlyIfThatHas) {
    OpenPlan();
    const auto curtained = Put(kWindow, Face(kForward).Side(), {0, .8f}).As<Opening>(),
               bare = Put(kWindow, Face(-kForward).Side(), {0, .8f}).As<Opening>();
    Change([&] { curtained->SetCurtain(New(kCurtains)); });
    for (const auto& original : {curtained, bare})
        Change([&] {
            const auto copy = ProjectHelper::DuplicateFurniture(original).As<Opening>();
            // There is a window with curtains and one without in the same room. The copy has to
            // follow its own original, and not the other window as a newly added one would.
            EXPECT_EQ(bool(copy->Curtain()), original == curtained);
        });
}

TEST_F(ProjectHelperTest, AReplacementTakesThePlaceAndTheSelectionInOneStep) {
    OpenPlan();
    auto& floor = *RoomNumber().Floor();
    const auto old = Put(kChair, floor, {1, 3}, 30), other = Put(kChair, floor, {3, 1});
    Session().selection->Set(old);
    // This is not wrapped in Change: the replacement makes its own step in the history. The three
    // Undos further down take back exactly the three replacements.
    const auto chair = ProjectHelper::ReplaceFurniture(old, New(kOtherChair));
    EXPECT_AT(chair->Position(), 1, 3);
    EXPECT_EQ(chair->Rotation(), 30);
    // The old chair was first in the list. It was taken out, the other one moved up to index 0,
    // and the new one was appended at 1.
    EXPECT_EQ(floor.Furniture()[1], chair.Get());
    EXPECT_EQ(Session().selection->ActiveController().Get(), &Shown(chair));

    // To a wall and back.
    const auto picture = ProjectHelper::ReplaceFurniture(chair, New(kPicture), &Face(kForward));
    // On its way to the wall the item keeps its x of 1, measured in the room and not along the
    // wall.
    EXPECT_NEAR(Shown(picture).DomainPosition().x, 1, .01f);
    const auto again = ProjectHelper::ReplaceFurniture(picture, New(kChair));
    // Back from the wall there is no old depth to return to. The chair stands before the picture
    // at 3.6 m, with its back near the inner face of the wall at 3.9.
    EXPECT_AT(again->Position(), 1, 3.6f);
    for (int i = 0; i < 3; i++) Session().History().Undo();
    EXPECT_TRUE(floor.Furniture().Contains(old));

    // Curtains find no window: the chair stays.
    EXPECT_FALSE(ProjectHelper::ReplaceFurniture(other, New(kCurtains)));
    EXPECT_TRUE(floor.Furniture().Contains(other));
    // A replacement that fails must not leave its step open, or later edits would be added to it.
    EXPECT_TRUE(Session().History().TransactionClosed());
}

TEST_F(ProjectHelperTest, NightstandsMakeWayForAWiderBedOrThePersonIsTold) {
    OpenPlan();
    int refusals = 0;
    const Subscription counting = ProjectHelper::NoFreePlace.Subscribe([&](Furniture&) { refusals++; });
    Floor& floor = *RoomNumber().Floor();
    for (const bool hasRoom : {true, false}) {
        // With the bed at 2 there is space on both sides. At 1.07 the left nightstand has its
        // middle at .33 and, with half its width of about .22, ends some 1 cm before the inner
        // face of the wall at .1. It cannot move further away.
        const float x = hasRoom ? 2 : 1.07f;
        Change([&] { floor.Furniture().Clear(); });
        const auto bed = Put("803", floor, {x, 2.84f}, 180);
        const auto left = Put("746", floor, {x - .74f, 3.68f}, 180), right = Put("746", floor, {x + .74f, 3.68f}, 180);
        const auto lamp = Put("845", floor, {x + .74f, 3.68f}, 0, right->Height());
        ASSERT_EQ(Tidiness::Since({}, FirstLevel()), "");
        Change([&] { ProjectHelper::ReplaceFurniture(bed, New("801")); });
        EXPECT_EQ(refusals > 0, !hasRoom);
        EXPECT_EQ(Tidiness::Since({}, FirstLevel()) == "", hasRoom) << Tidiness::Since({}, FirstLevel());
        // Half of the wider bed is .86 and half of the nightstand .22, so its middle has to be
        // beyond x + 1.08 instead of x + .74. This holds also when the left one has no room and
        // the notice comes.
        EXPECT_GT(right->Position().X, x + .86f + .22f);
        // The lamp has its own position on the floor plane and is not part of the nightstand, so
        // it has to be moved along.
        EXPECT_TRUE(Stacking(Shown(lamp)).RestsOn(Shown(right)));
        // One step covers the bed and everything that made way for it.
        Session().History().Undo();
        EXPECT_AT(right->Position(), x + .74f, 3.68f);
    }
}

TEST_F(ProjectHelperTest, NightstandsStayBesideABedThatBecomesWiderAndNarrower) {
    OpenPlan();
    int refusals = 0;
    const Subscription counting = ProjectHelper::NoFreePlace.Subscribe([&](Furniture&) { refusals++; });
    Floor& floor = *RoomNumber().Floor();
    Ref<Furniture> bed = Put("803", floor, {2, 2.84f}, 180);
    const auto left = Put("746", floor, {2 - .74f, 3.68f}, 180), right = Put("746", floor, {2 + .74f, 3.68f}, 180);
    // The narrower bed comes between two wider ones. The nightstands have to follow it inwards as
    // well as outwards, and the gap of 2 cm may not grow from one round to the next.
    for (const char* id : {"801", "803", "801"}) {
        Change([&] { bed = ProjectHelper::ReplaceFurniture(bed, New(id)); });
        EXPECT_NEAR(BoxOf(bed).min.x - BoxOf(left).max.x, .02f, .003f) << id << ": as far apart as before";
        EXPECT_NEAR(BoxOf(right).min.x - BoxOf(bed).max.x, .02f, .003f) << id;
    }
    EXPECT_EQ(refusals, 0);

    // Painted, it has no more in its way than before.
    const auto bench = Put("746", floor, {2, BoxOf(bed).min.z - BoxOf(right).Size().z / 2 + .006f}, 180);
    Change([&] { bed = ProjectHelper::ReplaceFurniture(bed, New("801")); });
    EXPECT_EQ(refusals, 0);
}

TEST_F(ProjectHelperTest, AReplacementKeepsItsBackToTheWallAndAWindowKeepsWithinIts) {
    OpenPlan();
    const auto replace = [&](const Ref<Furniture>& old, const char* id) {
        Ref<Furniture> placed;
        Change([&] { placed = ProjectHelper::ReplaceFurniture(old, New(id)); });
        EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "") << id;
        return placed;
    };
    // With its back to the north, and beside the wall on the left.
    auto sofa = Put("706", *RoomNumber().Floor(), {1, 3.44f}, 180);
    // The models differ in depth. What is kept is the rear side at the wall, z = 3.9, and not the
    // middle, which would push a deeper sofa into the wall and leave a gap behind a flatter one.
    // Each round replaces the result of the one before, so errors would add up.
    for (const char* id : {"703", "706", "702"}) EXPECT_NEAR(BoxOf(sofa = replace(sofa, id)).max.z, 3.9f, .03f) << id;
    // With its back to a half wall.
    const auto half = ProjectHelper::CreateWall({.1f, 2.8f}, {2.9f, 2.8f}, 1.1f, .1f, nullptr, false, false);
    Change([&] { FirstLevel().Walls().Add(half), RoomNumber().Floor()->Furniture().Clear(); });
    sofa = Put("706", *RoomNumber().Floor(), {1.6f, 2.2f}, 180);
    for (const char* id : {"703", "706"}) EXPECT_NEAR(BoxOf(sofa = replace(sofa, id)).max.z, 2.74f, .03f) << id;
    // Without this, the next checks for tidiness would also depend on the half wall.
    Change([&] { FirstLevel().Walls().Remove(half); });

    const auto window = Put(kWindow, Face(kForward).Side(), {1.2f, .8f}).As<Opening>();
    Change([&] { window->SetLocked(true), window->SetLockedRight(true); });
    // The same model again may change nothing about the size or the distances, so both locks stay.
    const auto same = replace(window, kWindow).As<Opening>();
    EXPECT_TRUE(same->Locked() && same->LockedRight()) << "as if another colour was chosen";
    for (const char* id : {"014", "013", "016"}) {
        const auto other = replace(Face(kForward).Side().Openings()[0], id);
        const WallHole hole = WallSideController::HoleOf(static_cast<const Opening&>(*other));
        // The wall has 3.8 m inside, thus the hole has to lie between -1.9 and 1.9, with 1 mm to
        // spare. From its place at 1.2 a wider window has to move towards the middle.
        EXPECT_GT(hole.left, -1.901f) << id;
        EXPECT_LT(hole.right, 1.901f) << id;
    }
}

TEST_F(ProjectHelperTest, OnlyTypedLengthsBesideADoorAreLockedAfterItIsCopied) {
    OpenPlan();
    WallSideController& face = Face(kForward);
    const auto door = Put(kDoor, face.Side(), {-1, 0}).As<Opening>();
    Change([&] {
        // Locks the width and the lengths on both sides; -1 is the left one and 1 the right one.
        door->SetLocked(true), face.Fragments().SetLock(*door, -1, true), face.Fragments().SetLock(*door, 1, true);
    });
    Ref<Opening> copy;
    Change([&] { copy = ProjectHelper::DuplicateFurniture(door).As<Opening>(); });
    ASSERT_GT(copy->Position().X, door->Position().X);
    EXPECT_TRUE(copy->Locked()) << "it has the width that was typed";
    // The copy stands on the right of the door, so it divides the length there. Neither part is
    // what was typed, and both lose the lock. The length on the left of the door is not touched
    // and keeps it.
    EXPECT_FALSE(copy->LockedLeft() || copy->LockedRight() || door->LockedRight());
    EXPECT_TRUE(door->LockedLeft()) << "that length is as it was";
}

TEST_F(ProjectHelperTest, AnotherDoorHasItsHingeAtTheSameEnd) {
    OpenPlan();
    Ref<Furniture> door = Put(kDoor, Face(kForward).Side(), {0, 0});
    for (const bool isMirrored : {true, false}) {
        // Each round turns the sign of x over. The door is mirrored in the first one, and the
        // second undoes that on the door that came out of it.
        Change([&] { door->SetScale(door->Scale() * Vec3(-1, 1, 1)); });
        for (const char* id : {kOtherDoor, kDoor}) {
            Change([&] { door = ProjectHelper::ReplaceFurniture(door, New(id)); });
            EXPECT_EQ(door->Scale().x < 0, isMirrored) << id;
        }
    }
}

TEST_F(ProjectHelperTest, AnotherDoorOrWindowKeepsWhatWasTyped) {
    // Compares the edges of the hole rather than the position. The middle of an item moves as soon
    // as its width changes, while a typed distance is measured up to the edge.
    const auto holeOf = [](const Ref<Furniture>& item) { return WallSideController::HoleOf(*item.As<Opening>()); };
    for (const auto& [id, other, isWidthTyped] :
         {std::tuple(kDoor, kOtherDoor, true), {kWindow, "016", true}, {kWindow, "016", false}}) {
        SCOPED_TRACE(Concat(id, isWidthTyped ? "" : ", only its distance"));
        OpenPlan();
        // The comparison is one of pointers. It works because the list above holds the address of
        // kWindow itself. Windows get a sill of .8 m, and the factor 0 puts the door on the floor.
        Ref<Furniture> item = Put(id, Face(kForward).Side(), {-.5f, .8f * float(id == kWindow)});
        if (isWidthTyped)
            Change([&] {
                Shown(item).SetLength(.93f, IChangeLengthController::Length);
                Shown(item).SetLength(1.27f, IChangeLengthController::Height);
            });
        Change([&] { Face(kForward).Fragments().SetLock(*item.As<Opening>(), -1, true); });
        const WallHole before = holeOf(item);
        Change([&] { item = ProjectHelper::ReplaceFurniture(item, New(other)); });
        // The distance on the left is locked in all three cases, so the left edge stays put. The
        // right edge stays only when the width was typed too; otherwise the other model brings its
        // own width, and the edge must differ.
        EXPECT_NEAR(holeOf(item).left, before.left, .001f);
        EXPECT_EQ(std::abs(holeOf(item).right - before.right) < .001f, isWidthTyped);
        if (isWidthTyped) EXPECT_NEAR(holeOf(item).top, before.top, .001f);
        EXPECT_EQ(item.As<Opening>()->Locked(), isWidthTyped);
        EXPECT_TRUE(item.As<Opening>()->LockedLeft());
        EXPECT_FALSE(item.As<Opening>()->LockedRight());
    }
}

TEST_F(ProjectHelperTest, AnotherCornerSofaHasItsLongSeatOnTheSameSide) {
    OpenPlan();
    Ref<Furniture> sofa = Put("703", *RoomNumber().Floor(), {2, 2});
    // A negative x mirrors the sofa. It has to reach the new model as a sign only, as the sizes of
    // the two may differ.
    Change([&] { sofa->SetScale({-1, 1, 1}); });
    for (const char* id : {"732", "703"}) {
        Change([&] { sofa = ProjectHelper::ReplaceFurniture(sofa, New(id)); });
        EXPECT_LT(sofa->Scale().x, 0) << id;
    }
}

TEST_F(ProjectHelperTest, ADoorsCopyOpensIntoTheSameRoomAlsoInAnotherWall) {
    for (const bool opensHere : {true, false}) {
        OpenPlan();
        int turns = 0;
        Ref<Furniture> door = Put(kDoor, Face(kForward).Side(), {0, 0});
        // A door opens to the front or to the back of its wall, and which of these is this room
        // depends on the face it is on. It opens into the room when OpenOutside and IsFront
        // differ. For a front face and opensHere the setter gets true != true, which is false, and
        // false differs from true.
        Change([&] { door.As<Opening>()->SetOpenOutside(Face(kForward).IsFront() != opensHere); });
        for (int i = 0; i < 9; i++) {
            // Looks the face up anew on each call, because "door" is replaced with its copy in the
            // loop.
            const auto faceOf = [&] { return Shown(door).Owner().GetAbove<WallSideController>(); };
            const bool wasFront = faceOf()->IsFront();
            Change([&] { door = ProjectHelper::DuplicateFurniture(door); });
            // Counts how often a copy came to a face of the other kind. Without the check after
            // the loop, the test could pass with copies that all stay on one kind of wall, where
            // nothing has to be turned over.
            turns += faceOf()->IsFront() != wasFront;
            EXPECT_EQ(door.As<Opening>()->OpenOutside() != faceOf()->IsFront(), opensHere) << i;
        }
        EXPECT_GT(turns, 0);
    }
}

TEST_F(ProjectHelperTest, AWindowsCopyIsSeenAlsoWhereItsWallIsFull) {
    OpenPlan();
    ShowPlan(&Face(kForward).Plain());
    driver.Seconds(1);
    const auto window = Put(kWindow, Face(kForward).Side(), {0, .8f});
    // At two and a half times its width the window leaves no room for a second one in the wall
    // that is shown.
    Change([&] { window->SetScale({2.5f, 1, 1}); });
    int refusals = 0;
    const Subscription counting = ProjectHelper::NoFreePlace.Subscribe([&](Furniture&) { refusals++; });
    Ref<Furniture> copy;
    Change([&] { copy = ProjectHelper::DuplicateFurniture(window); });
    EXPECT_EQ(refusals, 1);
    // The copy is made despite the notice. It has to be more than 10 cm off, since exactly over
    // its original nobody would see that there are two.
    EXPECT_GT(Point::Distance(copy->Position(), window->Position()), .1f);
}

TEST_F(ProjectHelperTest, AWiderWindowComesBesideTheNextOneOrSaysThatThereIsNoRoom) {
    int refusals = 0;
    const Subscription counting = ProjectHelper::NoFreePlace.Subscribe([&](Furniture&) { refusals++; });
    const struct {
        float next;
        bool hasRoom;
    } cases[] = {{.4f, true}, {.1f, true}, {-.1f, false}};  // the second leaves 10 cm
    for (const auto [next, hasRoom] : cases) {
        OpenPlan();
        WallSide& side = Face(kForward).Side();
        const auto window = Put(kWindow, side, {-.7f, .8f});
        // Braces with auto make an initializer_list, whose elements live as long as the variable.
        // Further down, the first star leads to the reference and the second to the window.
        const auto others = {Put("012", side, {next, .8f}), Put("012", side, {1.5f, .8f})};
        const Ref<Furniture> wide = New("016");
        wide->SetScale({2, 1, 1});
        // The subscription lives through all three cases, so the count starts anew for each one,
        // after the windows were put there.
        refusals = 0;
        Change([&] { ProjectHelper::ReplaceFurniture(window, wide, nullptr, true); });
        EXPECT_EQ(refusals, hasRoom ? 0 : 1) << next;
        const WallHole own = WallSideController::HoleOf(static_cast<const Opening&>(*wide));
        EXPECT_GT(own.left, -1.901f) << next;
        const float end = WallSideController::HoleOf(static_cast<const Opening&>(**others.begin())).left;
        // The wide window may not leave the wall in any case. When there is no room between the
        // end of the wall and the next window, it reaches over that one, and the notice says so.
        EXPECT_EQ(own.right < end + .001f, hasRoom) << next;
    }
}

TEST_F(ProjectHelperTest, AWiderCabinetTakesItsRoomFromTheGapsOfItsRow) {
    constexpr char kBase[] = "h90-w61-d61-base-door", kWide[] = "h90-w76-d61-base-drawers", kKettle[] = "517";
    const struct {
        const char* what;
        std::vector<float> row;
        float middle;  // of the wide one, which takes the second's place
    } cases[] = {
        {"a gap beyond the next one", {.405f, 1.015f, 1.625f, 2.3f, 3.2f}, 1.09f},
        {"a gap only on the left", {1.155f, 1.765f, 2.375f, 2.985f, 3.595f}, 1.69f},
    };
    int told = 0;
    const Subscription full = ProjectHelper::NoFreePlace.Subscribe([&](Furniture&) { told++; });
    // The cabinets hang on the wall or stand on the floor, and the width comes from another model
    // or from a typed number. All four ways have to shift the row alike.
    for (const auto& [isOnWall, isTyped] : {std::pair(true, false), {false, false}, {true, true}, {false, true}})
        for (const auto& each : cases) {
            OpenPlan();
            std::vector<Ref<Furniture>> row;
            for (const float x : each.row)
                row.push_back(isOnWall ? Put(kBase, Face(kForward).Side(), {x - 2, 0})
                                       : Put(kBase, *RoomNumber().Floor(), {x, 3.59f}, 180));
            // The kettle stands on the third cabinet, which has to make way in the first case. It
            // must go along although only its neighbour was changed.
            const auto kettle = Put(kKettle, *RoomNumber().Floor(), {each.row[2], 3.6f}, 0, .9f);
            Ref<Furniture> wide = row[1];
            Change([&] {
                if (isTyped) Shown(wide).SetLength(.76f, IChangeLengthController::Length);
                else wide = ProjectHelper::ReplaceFurniture(wide, New(kWide));
            });
            const std::string what = Concat(each.what, isOnWall ? ", on the wall" : "", isTyped ? ", typed" : "");
            EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "") << what;
            EXPECT_NEAR(BoxOf(wide).Center().x, each.middle, .02f) << what;
            EXPECT_NEAR(BoxOf(kettle).Center().x, BoxOf(row[2]).Center().x, .05f) << what;
        }

    OpenPlan();
    std::vector<Ref<Furniture>> row;
    // Six cabinets take 3.66 of 3.8 m. The .14 m that are left are just about the .15 m that one
    // wider cabinet needs, so the first replacement passes without a notice and the second one
    // finds the row full.
    for (const float x : {.41f, 1.02f, 1.63f, 2.24f, 2.85f, 3.46f})
        row.push_back(Put(kBase, Face(kForward).Side(), {x - 2, 0}));
    Change([&] { ProjectHelper::ReplaceFurniture(row[4], New(kWide)); });
    EXPECT_EQ(told, 0);
    Change([&] { ProjectHelper::ReplaceFurniture(row[1], New(kWide)); });
    EXPECT_EQ(told, 1) << "in a full row somebody must move it";
    // A typed width that has no room is refused as a whole and the cabinet stays as it was,
    // whereas another model is placed all the same and a notice is sent.
    Change([&] { EXPECT_FALSE(Shown(row[2]).SetLength(.9f, IChangeLengthController::Length)); });
    EXPECT_NEAR(BoxOf(row[2]).Size().x, .61f, .01f) << "a typed width needs its room";
}

TEST_F(ProjectHelperTest, AWidePictureKeepsOutOfTheNeighboursOfItsWallWhereverThereIsRoom) {
    const auto pictureOf = [](float width) {
        const auto picture = New(kPicture);
        // The width wanted divided by the natural one is the scale, so the tests can give sizes in
        // metres for whatever model the catalogue has.
        picture->SetScale({width / FurnitureDimensions::SizeOf(*picture).x, 1, 1});
        return picture;
    };
    // In place of a small one: also over the next piece of the same wall.
    OpenPlan(PlanWithWallInPieces());
    // At 1.4 m the picture goes as far as the corner: 3.2 + .7 = 3.9. At 3.9 m it is wider than
    // the wall of 3.8 m and cannot keep within it, so it is centred at 2.
    const struct { float width, middle; } cases[] = {{1.4f, 3.2f}, {3.9f, 2}};
    for (const auto& [width, middle] : cases) {
        auto picture = Put(kPicture, ShortPiece().Side(), {0, 1.2f});
        Change([&] { picture = ProjectHelper::ReplaceFurniture(picture, pictureOf(width), nullptr, true); });
        EXPECT_NEAR(BoxOf(picture).Center().x, middle, .003f) << width;
        // The next picture has to find the wall empty again, or it would have to avoid this one.
        Change([&] { ShortPiece().Side().Furniture().Remove(picture); });
    }
    // A new one.
    const auto added = pictureOf(1.4f);
    // The short piece is named as the wall, but no position is given. The picture has to find one
    // that suits the whole run of pieces.
    Change([&] {
        ProjectHelper::AddFurniture(added, &RoomShown(), &ShortPiece(), RoomShown().ParentLevel(), {}, true, false);
    });
    EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
}

TEST_F(ProjectHelperTest, WhatStandsOnAReplacedThingGoesOntoTheNewOneElseOntoFreeFloor) {
    OpenPlan();
    auto& floor = *RoomNumber().Floor();
    const auto replace = [&](const Ref<Furniture>& old, const char* id) {
        Ref<Furniture> placed;
        Change([&] { placed = ProjectHelper::ReplaceFurniture(old, New(id)); });
        return placed;
    };
    // A chair stands below the edge of a table that a narrower one replaces.
    const auto chair = Put(kChair, floor, {2, 2.4f}, 180), table = Put("761", floor, {2, 2});
    const auto books = Put("101", floor, {2, 2.36f}, 0, .46f), vase = Put("102", floor, {2, 2.4f}, 0, table->Height()),
               other = Put("102", floor, {1.8f, 1.7f}, 0, table->Height());
    // Declared in one line, yet one after the other: the chair is replaced first and the table
    // second, while the new chair already stands at it.
    const auto otherChair = replace(chair, kOtherChair), narrow = replace(table, "765");
    EXPECT_TRUE(Stacking(Shown(books)).RestsOn(Shown(otherChair))) << books->PlaneOffset();
    for (const auto& each : {vase, other}) {
        // Two questions: whether the narrower table carries the vase, and whether the vase stands
        // firmly at its place. At z = 2.4 it stood near the edge of the old table, so it has to be
        // drawn inwards.
        const Stacking stacking(Shown(each));
        EXPECT_TRUE(stacking.RestsOn(Shown(narrow))) << each->PlaneOffset();
        EXPECT_TRUE(stacking.IsFirmAt(Shown(each).DomainPlacement())) << "it hangs over the edge";
    }

    // In another colour a shelf has its things on the same boards.
    const auto shelf = Put("869", floor, {3.4f, 3.4f}), inside = Put("101", floor, {3.4f, 3.4f}, 0, .94f);
    ASSERT_TRUE(Stacking(Shown(inside)).RestsOn(Shown(shelf)));
    const auto sameShelf = replace(shelf, "869");
    EXPECT_NEAR(inside->PlaneOffset(), .94f, .01f);
    Change([&] { Shown(sameShelf).ChangeSize([&] { Shown(sameShelf).SetUserDimensions({.8f, .9f, .34f}); }); });
    // The board was at .94 and is at half that height in the smaller shelf. The books go down with
    // their own board instead of staying in the air or dropping to the floor.
    EXPECT_NEAR(inside->PlaneOffset(), .47f, .01f);

    // Neither a plant nor a picture carries it.
    for (const auto& [id, x] : {std::pair("231", 1.f), {kPicture, 3.f}}) {
        const auto desk = Put("771", floor, {x, 1}), lamp = Put("846", floor, {x, 1}, 0, desk->Height());
        replace(desk, id);
        // The lamp comes down to the floor, to offset 0. The next line checks that it went where
        // nothing else stands, because the new item takes the place where the lamp was.
        EXPECT_EQ(lamp->PlaneOffset(), 0) << id;
        EXPECT_TRUE(PlaceSearch(*lamp, RoomShown(), lamp.Get()).IsFree(Shown(lamp).DomainPlacement())) << id;
    }

    // A tree takes the place of a plant also on a sideboard.
    const auto sideboard = Put("867", floor, {2, 3}), plant = Put("231", floor, {2, 3}, 0, sideboard->Height());
    // The plant stands on something itself, so its successor takes over the height too. Otherwise
    // the tree would stand on the floor, inside the sideboard.
    EXPECT_NEAR(replace(plant, "273")->PlaneOffset(), sideboard->Height(), .01f);
}

TEST_F(ProjectHelperTest, TheThingsOfAShelfComeOntoTheBoardsOfAnotherOne) {
    const struct {
        const char* id;
        std::vector<float> heights;              // of what was on three boards
    } cases[] = {{"868", {.46f, 1.61f, 1.99f}},  // the boards between are full of its own books
                 {"870", {.4f, .74f, 1.12f}},
                 {"879", {.24f, .98f, 1.72f}},
                 {"880", {.78f, .78f, .78f}}};  // nothing goes into drawers
    for (const auto& [id, heights] : cases) {
        SCOPED_TRACE(id);
        OpenPlan();
        auto& floor = *RoomNumber().Floor();
        const auto shelf = Put("869", floor, {2, 2});
        std::vector<Ref<Furniture>> things;
        // Three things on different boards of the same shelf, at the same spot in the plan. Only
        // the height tells them apart, so the new shelf has to find a board for each one. The
        // middle one differs from the others in kind.
        for (const float height : {.54f, .94f, 1.74f})
            things.push_back(Put(height > .9f && height < 1 ? "101" : "102", floor, {2.1f, 2}, 0, height));
        // The text of the project before the change is compared with that after one Undo. This
        // covers heights and positions that the other checks do not look at.
        const std::string before = Text();
        Ref<Furniture> other;
        Change([&] { other = ProjectHelper::ReplaceFurniture(shelf, New(id)); });
        for (size_t i = 0; i < 3; i++) {
            EXPECT_NEAR(things[i]->PlaneOffset(), heights[i], .02f) << i;
            EXPECT_TRUE(Stacking(Shown(things[i])).RestsOn(Shown(other))) << i;
        }
        EXPECT_AT(things[2]->Position(), 2.1f, 2) << "it has its place on top";
        EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
        Session().History().Undo();
        EXPECT_EQ(Text(), before);
    }

    // A tap counts as a cabinet's height, and what stands beside it is on top nevertheless.
    for (const char* id : {"h90-w61-d61-base-door", "869"}) {
        OpenPlan();
        auto& floor = *RoomNumber().Floor();
        const auto sink = Put("h90-w76-d61-base-sink", floor, {2, 2}), kettle = Put("517", floor, {1.75f, 2}, 0, .9f);
        ASSERT_TRUE(Stacking(Shown(kettle)).RestsOn(Shown(sink)));
        // The box of the sink is higher than 1 m, although its worktop is at .9. A kettle at .9 is
        // thus below the top of the box, and a rule that compares with the box only would take it
        // for something inside.
        ASSERT_GT(BoxOf(sink).max.y, 1);
        Change([&] { ProjectHelper::ReplaceFurniture(sink, New(id)); });
        // The first letter tells the cabinet from the shelf: the kettle stays on a worktop at .9,
        // or goes up to the top of the shelf at 1.74.
        EXPECT_NEAR(kettle->PlaneOffset(), id[0] == 'h' ? .9f : 1.74f, .02f);
    }
}

TEST_F(ProjectHelperTest, AKitchenWithOtherCabinetsKeepsWhatStandsOnItsWorktops) {
    OpenPlan();
    std::vector<Ref<Furniture>> cabinets, kettles;
    for (const Vec3 wall : {kForward, -kForward})
        for (float x = .6f; x < 3.5f; x += .62f) {
            auto& face = Face(wall);
            const Point place = face.ProjectTo2D({x, 0, 0});
            cabinets.push_back(Put("h90-w61-d61-base-door", face.Plain(), place));
            kettles.push_back(Put("517", *RoomNumber().Floor(), {x, wall.z > 0 ? 3.6f : .4f}, 0, .9f));
        }
    // More models than come in one frame.
    Change([&] {
        // All of them are exchanged in one change, so kettles have to be kept up while the
        // cabinets below them are on their way.
        for (const auto& each : cabinets) ProjectHelper::ReplaceFurniture(each, New("h90-w61-d61-base-drawers"));
    });
    for (const auto& each : kettles) EXPECT_NEAR(each->PlaneOffset(), .9f, .01f) << each->Position().ToString();
}

TEST_F(ProjectHelperTest, ACabinetThatReplacesAnotherOneKeepsTheSizesThatWereTyped) {
    const struct {
        const char *was, *is;
        Vec3 typed, kept;
    } cases[] = {{"h90-w61-d61-base-door", "h90-w61-d61-base-drawers", {.55f, .95f, .5f}, {.55f, .95f, .5f}},
                 {"h90-w61-d61-base-door", "h90-w76-d61-base-drawers", {.55f, .95f, .5f}, {.76f, .95f, .5f}},
                 {"h90-w61-d61-base-door", "h206-w61-d61-high-doors", {.55f, .95f, .61f}, {.55f, 2.06f, .61f}},
                 {"h76-w61-d38-wall-door", "h76-w30-d38-wall-door", {.61f, .8f, .35f}, {.3f, .8f, .35f}}};
    // A typed size is kept in each direction in which the two models are equal, and the new model
    // decides where they differ. In the second case .55 gives way to .76, because the widths in
    // the catalogue are .61 and .76, while the height of .95 and the depth of .5 stay.
    for (const auto& [was, is, typed, kept] : cases) {
        OpenPlan();
        // The second character tells wall cabinets, which begin with "h76", from base cabinets
        // with "h90" and hangs them at 1.4 m.
        auto cabinet = Put(was, Face(-kForward).Plain(), {0, was[1] == '7' ? 1.4f : 0});
        Change([&] { Shown(cabinet).SetUserDimensions(typed); });
        Change([&] { cabinet = ProjectHelper::ReplaceFurniture(cabinet, New(is)); });
        const Vec3 size = FurnitureDimensions::SizeOf(*cabinet);
        EXPECT_LT(glm::length(size - kept), .01f) << is << " " << size.x << " " << size.y << " " << size.z;
    }
}

TEST_F(ProjectHelperTest, WhatComesDownKeepsOutOfWhatStandsThere) {
    const struct {
        const char* what;
        std::vector<std::tuple<const char*, Point, float>> things;  // the first is removed, the last comes down
        float height;
        bool keepsPlace;
    } cases[] = {
        {"onto the floor", {{"761", {2, 2}, 0}, {"102", {2, 2}, 0}, {"102", {2, 2}, .75f}}, 0, false},
        {"onto a lower table",
         {{"761", {2, 2}, 0}, {"741", {2, 2}, 0}, {"102", {2, 2}, .4f}, {"102", {2, 2}, .75f}},
         .4f,
         false},
        {"from the boards of a shelf",
         {{"869", {2, 2}, 0}, {"102", {2.1f, 2}, .54f}, {"102", {2.1f, 2}, .94f}},
         0,
         false},
        {"onto a rug", {{"761", {2, 2}, 0}, {"029", {2, 2}, 0}, {"102", {2, 2}, .75f}}, 0, true},
        {"onto a chair", {{"761", {2, 2}, 0}, {"781", {2, 2.2f}, 0}, {"102", {2, 2.2f}, .75f}}, .49f, true},
        {"before a curved sofa", {{"741", {2, 2}, 0}, {"706", {2, 2.8f}, 0}, {"231", {2, 2.2f}, .4f}}, 0, true},
        {"beside the arm of a sofa", {{"765", {1, 2}, 0}, {"704", {2.48f, 2}, 0}, {"883", {.885f, 2}, .74f}}, 0, false},
        {"beside an armchair whose back is little higher than its sideboard was",
         {{"867", {1.2f, 2}, 0}, {"722", {2.4f, 2}, 0}, {"883", {1.505f, 2}, .76f}},
         0,
         false},
        {"beside a bed whose pillows it touched",
         {{"746", {1.74f, 1.6f}, 0}, {"802", {2.9f, 2.5f}, 0}, {"883", {1.895f, 1.595f}, .52f}},
         0,
         false},
        {"beside a basket into which it reached",
         {{"746", {1.74f, 1.6f}, 0}, {"353", {2.25f, 1.6f}, 0}, {"883", {1.895f, 1.595f}, .52f}},
         0,
         false},
        {"beside a side table that is little higher than the lamp",
         {{"761", {1.2f, 2}, 0}, {"745", {2.32f, 1.9f}, 0}, {"845", {2.02f, 2.01f}, .75f}},
         0,
         false},
        {"below the higher table under which it stood",
         {{"741", {2, 2}, 0}, {"761", {2, 2}, 0}, {"102", {2, 2}, .4f}},
         0,
         true},
        {"below a parasol", {{"746", {2, 2}, 0}, {"645", {2, 2.7f}, 0}, {"102", {2, 2}, .52f}}, 0, true},
        {"beside a parasol's base", {{"761", {2, 2}, 0}, {"645", {2, 2}, 0}, {"105", {2.3f, 2}, .75f}}, 0, false}};
    for (const auto& [what, things, height, keepsPlace] : cases) {
        SCOPED_TRACE(what);
        OpenPlan();
        std::vector<Ref<Furniture>> placed;
        // The curved sofa is the only one that is turned round, so that its front faces the table.
        // Its id is compared as text, not as an address, because it is a literal here and in the
        // list of cases.
        for (const auto& [id, place, offset] : things)
            placed.push_back(Put(id, *RoomNumber().Floor(), place, id == std::string("706") ? 180 : 0, offset));
        const Point before = placed.back()->Position();
        // Only the first item is removed. In the first case its vase drops from .75 to 0, where
        // another one stands at the same (2, 2), so it has to end beside that. Coming down and
        // stepping aside belong to the same change.
        Change([&] { RemoveFurniture::Remove(Shown(placed[0])); });
        EXPECT_NEAR(placed.back()->PlaneOffset(), height, .02f);
        const float way = Point::Distance(placed.back()->Position(), before);
        // Keeping the place means to the millimetre: what has nothing in its way may not be
        // shifted at all. What has to move stays within half a metre, so that one finds it again.
        EXPECT_EQ(way < .001f, keepsPlace) << way;
        EXPECT_LT(way, .5f);
        if (!keepsPlace) EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
    }
}

// On its narrow bench it reaches into the wall as far as it must to stay there.
TEST_F(ProjectHelperTest, ATelevisionThatWasTurnedComesDownBeforeTheWall) {
    OpenPlan();
    const auto bench = Put("881", *RoomNumber().Floor(), {2, .31f});
    // Turned by 45 degrees, its corners reach further back than when it stands straight. It is
    // less than half a metre from the wall, and on the floor it has to move forwards, though not
    // beyond .7.
    const auto television = Put("883", *RoomNumber().Floor(), {2, .4f}, 45, bench->Height());
    ASSERT_TRUE(Stacking(Shown(television)).RestsOn(Shown(bench)));
    Change([&] { RemoveFurniture::Remove(Shown(bench)); });
    EXPECT_NEAR(television->PlaneOffset(), 0, .005f);
    EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
    EXPECT_LT(television->Position().Y, .7f);
    Session().History().Undo();
    EXPECT_NEAR(television->PlaneOffset(), bench->Height(), .005f);

    // Nor into the chair that stands there.
    Put(kChair, *RoomNumber().Floor(), {2, 1.04f});
    // After the Undo the same bench is in the plan again, so it can be removed a second time. With
    // the chair in front, the way that the television took before is now closed.
    Change([&] { RemoveFurniture::Remove(Shown(bench)); });
    EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
}

TEST_F(ProjectHelperTest, BelowAShelfNothingRisesOntoItWhateverBecomesOfItsFurniture) {
    // Multiplies the sizes that the item has now, each direction by its own factor, so 1 leaves
    // one as it is. The item is returned so that this fits the same signature as a replacement.
    const auto resize = [](const Ref<Furniture>& item, Vec3 by) {
        const Vec3 size = Shown(item).GetUserDimensions() * by;
        Shown(item).ChangeSize([&] { Shown(item).SetUserDimensions(size); });
        return item;
    };
    const auto replace = [](const char* id) {
        // The inner function holds the id by value, as it is called long after replace() has
        // returned.
        return [id](const Ref<Furniture>& item) { return ProjectHelper::ReplaceFurniture(item, New(id)); };
    };
    const struct {
        const char* what;
        std::function<Ref<Furniture>(const Ref<Furniture>&)> change;
    } cases[] = {{"replaced by the same", replace("h90-w61-d61-base-door")},
                 {"replaced by another", replace("h90-w61-d61-base-hob")},
                 {"narrower",
                  [&](const auto& item) {
                      return resize(item, {.9f, 1, 1});
                  }},
                 {"lower",
                  [&](const auto& item) {
                      return resize(item, {1, .9f, 1});
                  }},
                 {"removed", [](const auto& item) { return RemoveFurniture::Remove(Shown(item)), nullptr; }}};
    for (const auto& [what, change] : cases) {
        SCOPED_TRACE(what);
        OpenPlan();
        auto& face = Face(-kForward);
        auto& floor = *RoomNumber().Floor();
        const auto shelf = Put("876", face.Plain(), face.ProjectTo2D({2, 1.4f, .1f}));
        const auto cabinet = Put("h90-w61-d61-base-door", face.Plain(), face.ProjectTo2D({2, 0, .1f}));
        // The hob lies on the cabinet and the pots on the hob, two steps of a stack below a shelf
        // at 1.4 m. When the cabinet changes, new supports are looked for, and the shelf right
        // above must not be taken for one.
        const auto hob = Put("501", floor, {2, .4f}, 0, .9f), pots = Put("520", floor, {1.9f, .28f}, 0, .91f);
        ASSERT_TRUE(Stacking(Shown(pots)).RestsOn(Shown(hob)));
        Change([&] { change(cabinet); });
        // Upper limits suffice: hob and pots may stay or come down, but may not rise towards the
        // shelf.
        EXPECT_LT(hob->PlaneOffset(), .92f);
        EXPECT_LT(pots->PlaneOffset(), .94f);
    }

    OpenPlan();
    auto& face = Face(-kForward);
    const auto shelf = Put("876", face.Plain(), face.ProjectTo2D({2, 1.2f, .1f}));
    const auto vase = Put("236", *RoomNumber().Floor(), {2, .2f});
    // The offset is asked for only after the vase is in the plan, because it depends on what is at
    // that place. Here this is the shelf.
    Change([&] { vase->SetPlaneOffset(Stacking(Shown(vase)).OffsetAt(Shown(vase).DomainPlacement())); });
    ASSERT_TRUE(Stacking(Shown(vase)).RestsOn(Shown(shelf)));
    Change([&] { resize(shelf, {1, .7f, 1}); });
    EXPECT_TRUE(Stacking(Shown(vase)).RestsOn(Shown(shelf))) << "also on a shelf that becomes lower";
}

TEST_F(ProjectHelperTest, ACabinetKeepsItsPlaceWhenItIsReplacedWithWhatStandsOnIt) {
    OpenPlan();
    auto& face = Face(-kForward);
    auto cabinet = Put("h90-w61-d61-base-door", face.Plain(), face.ProjectTo2D({2, 0, .1f}));
    // The kettle is 10 cm to the left of the cabinet's middle. It stands within the cabinet's
    // outline, and if it counted as something in the way, the hob would be pushed aside.
    Put("517", *RoomNumber().Floor(), {1.9f, .4f}, 0, .9f);
    const float middle = BoxOf(cabinet).Center().x;
    Change([&] { cabinet = ProjectHelper::ReplaceFurniture(cabinet, New("h90-w61-d61-base-hob")); });
    EXPECT_NEAR(BoxOf(cabinet).Center().x, middle, .01f);

    // A narrower one stays beside its neighbour.
    const auto next = Put("h90-w61-d61-base-door", face.Plain(), face.ProjectTo2D({2.61f, 0, .1f}));
    ASSERT_NEAR(BoxOf(next).min.x, BoxOf(cabinet).max.x, .01f);
    // Of two free ways to be narrower, the one without a gap is right: the edge at the neighbour
    // stays, and the space opens on the other side, where nothing stands.
    Change([&] { cabinet = ProjectHelper::ReplaceFurniture(cabinet, New("h90-w30-d61-base-door")); });
    EXPECT_LT(BoxOf(cabinet).Size().x, .4f);
    EXPECT_NEAR(BoxOf(next).min.x, BoxOf(cabinet).max.x, .01f);
    // One without neighbours stays in its corner.
    auto last = Put("h90-w61-d61-base-door", face.Plain(), face.ProjectTo2D({3.595f, 0, .1f}));
    Change([&] { last = ProjectHelper::ReplaceFurniture(last, New("h90-w30-d61-base-door")); });
    EXPECT_NEAR(BoxOf(last).max.x, 3.9f, .01f);
    // Also when several are tried.
    for (const char* tried : {"h90-w46-d61-base-door", "h90-w61-d61-base-door", "h90-w30-d61-base-door"}) {
        // Each model replaces the one tried before. If a narrow one were centred in the place of a
        // wide one, the cabinet would creep away from the corner with every try.
        Change([&] { last = ProjectHelper::ReplaceFurniture(last, New(tried)); });
        EXPECT_NEAR(BoxOf(last).max.x, 3.9f, .01f) << tried;
    }
    // A typed width follows the same rule as another model: the edge next to the neighbour holds
    // still.
    Change([&] { Shown(next).SetLength(.4f, IChangeLengthController::Length); });
    EXPECT_NEAR(BoxOf(next).min.x, BoxOf(cabinet).max.x, .01f);
}

// Partitions that meet a wall from behind cut it into pieces that nobody sees.
TEST_F(ProjectHelperTest, APictureThatIsWiderThanEachPieceOfAWallFindsItsPlaceThere) {
    const auto plan = PlanOfRooms();
    auto& walls = plan->building->Levels()[0]->Walls();
    // FindAll gives a separate list, so the pieces added in the loop are not visited and cut
    // again.
    for (const auto& wall : walls.FindAll([](const Wall&) { return true; })) {
        // Start and length are read before the wall is shortened. It then becomes the first
        // quarter itself, 1 m of a wall of 4 m, and three new walls continue its line.
        const Vec2 from = wall->Start(), piece = (wall->End() - from) / 4.f;
        wall->SetStartEnd(from, from + piece);
        for (int i = 1; i < 4; i++) {
            const auto next = Make<Wall>(1.f, 3.f, .2f);
            next->SetInfo(wall->Info<SerializableObjectBase>());
            next->SetStartEnd(from + piece * float(i), from + piece * float(i + 1));
            walls.Add(next);
        }
    }
    OpenPlan(plan);
    int refusals = 0;
    const Subscription counting = ProjectHelper::NoFreePlace.Subscribe([&](Furniture&) { refusals++; });
    for (int i = 0; i < 5; i++) {
        const auto picture = New(kPicture);
        // At 1.2 m the picture is wider than any piece of 1 m. It fits only if pieces in one line
        // count as one wall. With five pictures and four walls, two have to share one.
        picture->SetScale({1.2f / FurnitureDimensions::SizeOf(*picture).x, 1, 1});
        Change([&] { ProjectHelper::AddFurniture(picture); });
    }
    EXPECT_EQ(refusals, 0);
    EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
}

TEST_F(ProjectHelperTest, ADuplicateStandsBesideItsOriginalOnTheSameSurface) {
    OpenPlan(PlanOfRooms(2));
    // The second room is used, so that an offset from the origin matters. The point is 1.5 m from
    // its middle in both directions, which is near a corner.
    const Vec2 corner = RoomNumber(1).Center() + Vec2(1.5f);
    // The cases hold references to surfaces of the open plan and are therefore valid only while
    // that plan stays open. All of them are tried in the same home, and the earlier originals and
    // copies stay in it.
    const struct {
        const char* id;
        AbstractPlain& surface;
        Point place;
        float rotation, offset;
    } cases[] = {
        {kChair, *RoomNumber(1).Floor(), corner, 45, 0},
        {"102", *RoomNumber(1).Floor(), corner - Vec2(1.5f), 0, .74f},  // a vase on the table
        {kPicture, Face(kForward).Side(), {0, 1}, 0, 0},
        {kWindow, Face(kRight).Side(), {-1.2f, .8f}, 0, 0},
        {"h90-w61-d61-base-door", Face(-kRight).Side(), {1.6f, 0}, 0, 0},
        {kLamp, *RoomNumber(1).Ceiling(), RoomShown(1).Ceiling()->ProjectTo2D(RoomShown(1).Floor()->Center3()), 0, 0}};
    // The table has to be there before the loop, as the vase in the second case is put at its
    // height.
    Put("761", *RoomNumber(1).Floor(), corner - Vec2(1.5f));
    for (const auto& each : cases) {
        SCOPED_TRACE(each.id);
        const auto original = Put(each.id, each.surface, each.place, each.rotation, each.offset);
        Ref<Furniture> copy;
        Change([&] { copy = ProjectHelper::DuplicateFurniture(original); });
        EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
        EXPECT_LT(Point::Distance(copy->Position(), original->Position()), 1.7f);
        EXPECT_EQ(copy->Rotation(), each.rotation);
        EXPECT_NEAR(copy->PlaneOffset(), each.offset, .02f);
        // A surface keeps windows and doors apart from other furniture, so both lists are asked.
        // For an item that is no opening the cast gives null, and then the first list has to hold
        // it.
        EXPECT_TRUE(each.surface.Furniture().Contains(copy) || each.surface.Openings().Contains(copy.As<Opening>()));
        // The window is at -1.2, near one end of the wall. Its copy has to come to the other half
        // and not into the short rest beside it.
        if (copy.As<Opening>()) EXPECT_GE(copy->Position().X, 0);
    }
}

TEST_F(ProjectHelperTest, TheCopyOfWhatHasItsBackToAWallStandsBesideIt) {
    for (const char* id : {"861", "868"}) {  // a wardrobe and a bookcase, beside which is further than before it
        SCOPED_TRACE(id);
        OpenPlan();
        const auto original = Put(id, *RoomNumber().Floor(), {2, 2});
        const Vec3 size = FurnitureDimensions::SizeOf(*original);
        // The size is known only once the item exists, so it is moved into the corner afterwards:
        // .1 is the inner face of the walls, and half its size more is its middle.
        Change([&] { original->SetPosition({.1f + size.x / 2, .1f + size.z / 2}); });
        Ref<Furniture> copy;
        Change([&] { copy = ProjectHelper::DuplicateFurniture(original); });
        // The distance is exactly one width, so the two touch without a gap, and the same depth
        // and rotation make them one row.
        EXPECT_NEAR(copy->Position().X - original->Position().X, size.x, .01f);
        EXPECT_NEAR(copy->Position().Y, original->Position().Y, .001f);
        EXPECT_EQ(copy->Rotation(), original->Rotation());
        // The row is full: rather another wall than in the way of both.
        Change([&] { copy = ProjectHelper::DuplicateFurniture(copy); });
        Change([&] { copy = ProjectHelper::DuplicateFurniture(copy); });
        const Point at = copy->Position();
        const float back = size.z / 2 + .1f;
        // The smallest distance to the four axes of the walls is half the depth plus .1 when the
        // back is at a wall, whichever wall this is.
        EXPECT_NEAR(std::min({at.X, at.Y, 4 - at.X, 4 - at.Y}), back, .01f);
        EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
    }
    // A lamp beside a window has its copy right before it, not beyond the window.
    OpenPlan();
    Put(kWindow, Face(kForward).Side(), {Face(kForward).ProjectTo2D({1.4f, 0, 4}).X, .8f});
    const auto lamp = Put("841", *RoomNumber().Floor(), {.4f, 3.6f});
    Ref<Furniture> copy;
    Change([&] { copy = ProjectHelper::DuplicateFurniture(lamp); });
    EXPECT_LT(Point::Distance(copy->Position(), lamp->Position()), 1);
}

TEST_F(ProjectHelperTest, TheCopyOfAFenceGoesOnInItsLine) {
    OpenPlan(PlanOfRooms(2));
    for (const Vec2 way : {Vec2(1.8f, 0), Vec2(0, 1.8f)}) {
        // The fence is 1.8 m long and begins half of that before the middle of the room. Its copy
        // is then centred half of it behind the middle, and the two meet there end to end.
        const Vec2 place = RoomNumber(1).Center() - way / 2.f;
        const auto fence = Put("649", *RoomNumber(1).Floor(), place, way.x > 0 ? 0 : 90);
        Ref<Furniture> copy;
        Change([&] { copy = ProjectHelper::DuplicateFurniture(fence); });
        EXPECT_LT(Point::Distance(copy->Position(), place + way), .02f);
        // The first pair would stand across the line of the second, so the floor is cleared.
        Change([&] { RoomNumber(1).Floor()->Furniture().Clear(); });
    }
}

TEST_F(ProjectHelperTest, TheCopyOfACabinetInAnIslandStandsBesideIt) {
    OpenPlan(PlanOfRooms(2));
    for (const float rotation : {0.f, 90.f}) {
        const auto cabinet = Put("h90-w76-d61-base-doors", *RoomNumber(1).Floor(), RoomNumber(1).Center(), rotation);
        Ref<Furniture> copy;
        Change([&] { copy = ProjectHelper::DuplicateFurniture(cabinet); });
        EXPECT_EQ(copy->Rotation(), rotation);
        const Vec2 way = Vec2(copy->Position()) - Vec2(cabinet->Position());
        // Beside means along the cabinet's own width: x when it is not turned, and y when it is
        // turned by 90 degrees. Either side is right, hence the absolute value, but there may be
        // no shift in depth.
        EXPECT_NEAR(std::abs(rotation > 0 ? way.y : way.x), .76f, .01f);
        EXPECT_NEAR(rotation > 0 ? way.x : way.y, 0, .01f);
        Change([&] { RoomNumber(1).Floor()->Furniture().Clear(); });
    }
}

TEST_F(ProjectHelperTest, TheCopyOfADeskInTheOpenRoomStandsBesideItAndOneCanSitAtEach) {
    for (const float rotation : {0.f, 90.f}) {
        OpenPlan(PlanOfRooms(1, 1, 8));
        auto desk = Put("771", *RoomNumber().Floor(), RoomNumber().Center(), rotation);
        const Vec2 first = desk->Position();
        for (int count = 2; count <= 12; count++) {
            Change([&] { desk = ProjectHelper::DuplicateFurniture(desk); });
            const Vec2 way = Vec2(desk->Position()) - first;
            // Only the second desk is held to an exact place, 1.3 m beside the first. The later
            // ones may begin new rows, and for them it counts that they are not turned and that
            // the checks below hold.
            if (count == 2) EXPECT_AT(glm::abs(way), rotation > 0 ? 0 : 1.3f, rotation > 0 ? 1.3f : 0);
            EXPECT_EQ(desk->Rotation(), rotation) << count;
        }
        EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
        const auto desks = RoomObstacles::In(RoomShown(), RoomObstacles::OnFloor);
        ASSERT_EQ(desks.size(), 12u);
        for (const auto& each : desks) {
            // The seat is .65 m before the middle of the desk, in the direction in which the desk
            // faces, so the offset is turned with it.
            const Vec3 seat = each.position + TurnAbout(kUp, each.rotation) * Vec3(0, 0, .65f);
            const FurnitureArea person{{.4f, 1, .55f}, seat, each.rotation};
            EXPECT_TRUE(VectorUtils::PolygonContainsPoint(RoomShown().Shape(), {seat.x, seat.z}));
            EXPECT_TRUE(std::ranges::none_of(desks, [&](FurnitureArea other) {
                // The area is taken by value, so its spacing can be cleared without changing the
                // list. The spacing is what a desk keeps free around itself, and a person may well
                // sit in that. The desk's own area is among those checked.
                other.spacing = {};
                return other.IntersectsWith(person);
            }));
        }
    }
}

TEST_F(ProjectHelperTest, TheCopyOfAChairTakesTheNextSeatAtTheSameTable) {
    OpenPlan();
    const auto table = Put("761", *RoomNumber().Floor(), {2, 2}),
               alone = Put(kChair, *RoomNumber().Floor(), {.5f, 3.4f});
    auto chair = Put(kChair, *RoomNumber().Floor(), {2.1f, 1.25f});
    for (int i = 0; i < 5; i++) {
        Change([&] { chair = ProjectHelper::DuplicateFurniture(chair); });
        // Turning the way to the table back by the chair's rotation gives it as seen from the
        // chair: z is straight ahead, x to the side. A positive z therefore means that the chair
        // faces the table.
        const Vec3 way =
            TurnAbout(kUp, -chair->Rotation()) * (Shown(table).GetBoxCenter() - Shown(chair).GetBoxCenter());
        EXPECT_LT(std::abs(way.x), table->Width() / 2) << i;
        // Half the table and half the chair is the distance at which they just touch. With 1 cm
        // more as the limit, the chair has to be drawn up to the table, and may also stand partly
        // under it.
        EXPECT_TRUE(way.z > 0 && way.z < (table->Width() + chair->Depth()) / 2 + .01f) << i << ": " << way.z;
        EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "") << i;
    }
    // The same call without a table near the original: the copy has to stay with this one and may
    // not be drawn to the table in the middle.
    Change([&] { chair = ProjectHelper::DuplicateFurniture(alone); });
    EXPECT_LT(Point::Distance(chair->Position(), alone->Position()), .9f) << "beside one that stands at no table";
}

TEST_F(ProjectHelperTest, TheCopyOfAChairOnTilesTakesTheNextSeatAndStandsOnWhatIsThere) {
    constexpr float kThick = .005f;
    OpenPlan();
    const auto tiles = Panel("FloorRegion");
    tiles->SetPosition({2, 2});
    Change([&] { RoomNumber().Floor()->Furniture().Add(tiles); });
    // The tiles are 2.4 m deep around z = 2, so they cover .8 to 3.2. The chair and the table
    // stand on them, 5 mm above the floor, and this small height must not keep the chair from
    // finding its table.
    Change([&] { Shown(tiles).SetUserDimensions({3.8f, kThick, 2.4f}); });
    const auto table = Put("761", *RoomNumber().Floor(), {2, 2}, 0, kThick);
    auto chair = Put(kChair, *RoomNumber().Floor(), {2.1f, 1.25f}, 0, kThick);
    const auto alone = Put(kChair, *RoomNumber().Floor(), {.5f, 3}, 0, kThick);
    for (int i = 0; i < 3; i++) {
        Change([&] { chair = ProjectHelper::DuplicateFurniture(chair); });
        const Vec3 way =
            TurnAbout(kUp, -chair->Rotation()) * (Shown(table).GetBoxCenter() - Shown(chair).GetBoxCenter());
        EXPECT_LT(std::abs(way.x), table->Width() / 2) << i;
        EXPECT_TRUE(way.z > 0 && way.z < (table->Width() + chair->Depth()) / 2 + .01f) << i << ": " << way.z;
        EXPECT_NEAR(chair->PlaneOffset(), kThick, .001f) << i;
    }
    Change([&] { chair = ProjectHelper::DuplicateFurniture(alone); });
    // The copy may stand on the tiles or beyond them. Its height has to fit the place: 5 mm before
    // z = 3.2, and 0 behind it.
    EXPECT_NEAR(chair->PlaneOffset(), chair->Position().Y < 3.2f ? kThick : 0, .001f) << chair->Position().ToString();
}

TEST_F(ProjectHelperTest, TheCopyOfAChairAtAFullTableTakesASeatAtTheNextOneWhileThereIsAny) {
    OpenPlan(PlanOfRooms(1, 1, 8));
    const Ref<Furniture> tables[] = {Put("762", *RoomNumber().Floor(), {2, 2}),
                                     Put("762", *RoomNumber().Floor(), {5.5f, 5.5f})};
    for (const char* id : {kChair, "786"}) {  // the second one for an office, where this is a table for meetings
        SCOPED_TRACE(id);
        const auto first = Put(id, *RoomNumber().Floor(), {2, 1.2f});
        auto chair = first;
        // Refers to the variable "chair" and not to a certain chair, so it tells where the latest
        // copy is.
        const auto isAt = [&](int table) {
            return Point::Distance(chair->Position(), tables[table]->Position()) < 1.2f;
        };
        for (int count = 2; count <= 8; count++) {
            Change([&] { chair = ProjectHelper::DuplicateFurniture(chair); });
            // The first chair and three copies fill the four sides of the first table, thus counts
            // 2 to 4 belong there and 5 to 8 to the other one. The ninth finds no seat, and has to
            // stay near the one it was copied from.
            EXPECT_TRUE(isAt(count <= 4 ? 0 : 1)) << count;
        }
        const Point last = chair->Position();
        Change([&] { chair = ProjectHelper::DuplicateFurniture(chair); });
        EXPECT_LT(Point::Distance(chair->Position(), last), 1.2f) << "all are full";
        // Only chairs of the kind just tried are taken away, found by their catalogue item. The
        // tables stay for the second kind, which needs all eight seats free.
        Change([&] {
            for (const auto& each : ProjectHelper::FindAllFurniture(&RoomShown()))
                if (CatalogItemOf(*each) == CatalogItemOf(*first)) RoomNumber().Floor()->Furniture().Remove(each);
        });
    }
}

TEST_F(ProjectHelperTest, In3DACopyStandsBesideItsOriginalAlsoWhereOneDoesntLook) {
    Open3D();
    const auto wardrobe = Put("861", *RoomNumber().Floor(), {.85f, 3.6f}, 180);
    // One looks past the place on the right of the wardrobe. The copy is expected exactly there,
    // one width further, so the view may not decide about it as it does for new items.
    Look({1.2f, 1.6f, 1.2f}, {0, 1, 3.9f});
    Ref<Furniture> copy;
    Change([&] { copy = ProjectHelper::DuplicateFurniture(wardrobe); });
    EXPECT_AT(copy->Position(), .85f + FurnitureDimensions::SizeOf(*wardrobe).x, 3.6f);

    Open3D();
    const auto table = Put("761", *RoomNumber().Floor(), {2, 2});
    auto chair = Put(kChair, *RoomNumber().Floor(), {2.3f, 1.25f});
    Look({.3f, 1.65f, 2}, {2, .4f, 2.2f});
    for (int i = 0; i < 4; i++) {
        Change([&] { chair = ProjectHelper::DuplicateFurniture(chair); });
        // The eye is near the left wall and sees only some of the seats well. The copies have to
        // take the free ones at the table all the same, within 1.2 m of its middle.
        EXPECT_LT(Point::Distance(chair->Position(), table->Position()), 1.2f) << i << ": at the table";
    }
}

TEST_F(ProjectHelperTest, ACopyOfWhatStandsOnATableKeepsOutOfWhatItsOriginalTouches) {
    OpenPlan(PlanOfRooms(2));
    const auto chest = Put("880", *RoomNumber().Floor(), {2, 2});
    Put("809", *RoomNumber().Floor(), {2.6f, 2});  // over the right of the chest, by a hand that put it there
    const auto lamp = Put("845", *RoomNumber().Floor(), {1.98f, 2}, 0, .78f);
    Ref<Furniture> copy;
    Change([&] { copy = ProjectHelper::DuplicateFurniture(lamp); });
    EXPECT_TRUE(Stacking(Shown(copy)).RestsOn(Shown(chest)));
    // The right half of the chest is covered, so the only free place on it is on the left of the
    // lamp at 1.98. It has to be far enough for both to stand side by side.
    EXPECT_LT(copy->Position().X, 1.7f);

    // But the box of a corner sofa holds the table before its seats.
    const Vec2 middle = RoomNumber(1).Center();
    Put("703", *RoomNumber(1).Floor(), middle);
    const auto table = Put("744", *RoomNumber(1).Floor(), middle + Vec2(.5f, .5f));
    const auto vase = Put("102", *RoomNumber(1).Floor(), middle + Vec2(.5f, .5f), 0, .32f);
    Change([&] { copy = ProjectHelper::DuplicateFurniture(vase); });
    // The vase's copy may not take the sofa's outline for an obstacle: measured by boxes alone, no
    // place on the table would be free.
    EXPECT_TRUE(Stacking(Shown(copy)).RestsOn(Shown(table)));
}

TEST_F(ProjectHelperTest, TheCopyOfARugOnALargerOneLiesBesideItsOriginal) {
    OpenPlan();
    const auto large = Put("202", *RoomNumber().Floor(), {2, 2}), rug = New("205");
    // Makes the rug much smaller than the one below it, so that there is room for both copies on
    // it.
    rug->SetScale({.3f, 1, .5f});
    Change([&] { rug->SetPosition({2, 2}), RoomNumber().Floor()->Furniture().Add(rug); });
    // It has to be in the plan at its position before the offset is asked for. Only then does this
    // give the height of the rug below.
    Change([&] { rug->SetPlaneOffset(Stacking(Shown(rug)).OffsetAt(Shown(rug).DomainPlacement())); });
    ASSERT_TRUE(Stacking(Shown(rug)).RestsOn(Shown(large)));
    Ref<Furniture> copy;
    Change([&] { copy = ProjectHelper::DuplicateFurniture(rug); });
    EXPECT_TRUE(Stacking(Shown(copy)).RestsOn(Shown(large)));
    const Vec3 way = glm::abs(BoxOf(copy).Center() - BoxOf(rug).Center()), size = BoxOf(rug).Size();
    // Two equal boxes lie clear of each other as soon as they are a full size apart in one
    // direction. One of the two is enough, with 1 mm for rounding.
    EXPECT_TRUE(way.x > size.x - .001f || way.z > size.z - .001f) << copy->Position().ToString();
}

TEST_F(ProjectHelperTest, TheCopyOfALampStaysOnASmallTable) {
    // Some have room for both shades only where they touch, in either direction, the round one only for both feet.
    for (const auto& [id, turn] : {std::pair("741", 0.f), {"744", 90.f}, {"742", 0.f}}) {
        OpenPlan();
        const auto table = Put(id, *RoomNumber().Floor(), {2, 2}, turn),
                   lamp = Put("845", *RoomNumber().Floor(), {2, 2});
        // The lamp was put on the floor plane first and is lifted onto the table here. This way
        // the test needs no height for any of the three tables.
        Change([&] { lamp->SetPlaneOffset(Stacking(Shown(lamp)).OffsetAt(Shown(lamp).DomainPlacement())); });
        Ref<Furniture> copy;
        Change([&] { copy = ProjectHelper::DuplicateFurniture(lamp); });
        EXPECT_TRUE(Stacking(Shown(copy)).RestsOn(Shown(table))) << id << ", " << turn;
        EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
    }
}

TEST_F(ProjectHelperTest, TheCopyOfATelevisionStandsOnNoTableThatIsNarrowerThanItsFeetAreApart) {
    OpenPlan();
    Put("882", *RoomNumber().Floor(), {2, .4f});
    const auto table = Put("742", *RoomNumber().Floor(), {2, 2}),
               television = Put("883", *RoomNumber().Floor(), {2, .4f});
    Change(
        [&] { television->SetPlaneOffset(Stacking(Shown(television)).OffsetAt(Shown(television).DomainPlacement())); });
    Ref<Furniture> copy;
    Change([&] { copy = ProjectHelper::DuplicateFurniture(television); });
    // The round table stands free in the middle of the room and would attract a copy that looks
    // for a surface of this kind. As the feet would stand beyond its edge, the floor is right, at
    // offset 0.
    EXPECT_FALSE(Stacking(Shown(copy)).RestsOn(Shown(table)));
    EXPECT_NEAR(copy->PlaneOffset(), 0, .01f);
}

TEST_F(ProjectHelperTest, TheCopyOfATelevisionOnASofasBackHangsOverNoArm) {
    OpenPlan();
    Put("704", *RoomNumber().Floor(), {.9f, 2.57f}, 270);
    // The height is given as a number, because the television stands on the back of the sofa and
    // not on its highest part. Turned by 90 degrees, it lies along the back, and a copy further
    // along could meet an arm.
    const auto television = Put("883", *RoomNumber().Floor(), {1.11f, 2.22f}, 90, .697f);
    Change([&] { ProjectHelper::DuplicateFurniture(television); });
    EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
}

TEST_F(ProjectHelperTest, LampsHangClearOfWardrobesAndWardrobesStandClearOfLamps) {
    OpenPlan();
    const auto lamp = Add(kLamp);
    Put("861", *RoomNumber().Floor(), {2.95f, 2});
    // First a lamp has to avoid a wardrobe that stands there, then a wardrobe has to avoid both
    // lamps. Things of the ceiling and of the floor are obstacles for each other where their
    // heights meet.
    Change([&] { ProjectHelper::DuplicateFurniture(lamp); });
    Add("861");
    EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
}

TEST_F(ProjectHelperTest, ASlopedCeilingTakesUpItsBoxHoweverItIsTurnedOnAWall) {
    Open3D();
    for (const float turn : {0.f, 90.f, 180.f}) {
        const auto slope = Put(kSlope, Face(kForward).Side(), {0, 1.5f}, turn);
        const Box seen = BoxOf(slope);
        Box taken;
        // The area used for the search of places is turned into a box again by taking in its
        // corners. It has to match the box of the visible model. Adding up the distances of both
        // ends leaves no way for one error to hide another.
        for (const Vec3 corner : RoomObstacles::AreaAt(*slope, Shown(slope).DomainPlacement()).Corners())
            taken.Grow(corner);
        EXPECT_LT(glm::distance(taken.min, seen.min) + glm::distance(taken.max, seen.max), .01f) << turn;
    }
}

TEST_F(ProjectHelperTest, NewWindowsComeBehindNoSlopedCeilingButBehindBeamsAndLamps) {
    OpenPlan();
    const auto wall = [&] {
        Add(kWindow);
        for (const auto& side : RoomShown().WallSides())
            if (side->Openings().Count() > 0) {
                // The window is taken out before the wall is returned, so the calls do not
                // influence each other. The loop ends with the return, so the changed list of
                // openings is not read any further.
                Session().History().Undo();
                return side;
            }
        throw std::logic_error("no wall has an opening");
    };
    const Ref<WallSide> usual = wall();
    const auto& face = *AbstractController::For<WallSideController>(usual.Get());
    AbstractPlain& ceiling = *RoomNumber().Ceiling();
    const auto put = [&](const char* id, Vec3 size) {
        // Starts at the foot of the middle of the wall and goes half the item's depth into the
        // room, so that the item touches the wall with its back.
        const Vec3 foot = face.ProjectTo3D({0, 0}) - face.Normal() * (size.z / 2);
        // The ceiling is seen from below: x changes its sign, and so does the angle.
        const auto item = Put(id, ceiling, {-foot.x, foot.z}, -face.Angle());
        Change([&] { Shown(item).SetUserDimensions(size); });
        return item;
    };
    for (const char* id : {kBeam, kLamp}) {
        const auto item = put(id, {.3f, 1.5f, .3f});
        EXPECT_EQ(wall(), usual) << id;
        // A beam or a lamp covers only .3 m of the wall and leaves the choice as it was. It is
        // removed so that the slope is the only obstacle in the last attempt.
        Change([&] { ceiling.Furniture().Remove(item); });
    }
    // The slope is as wide as the whole wall and comes down 1.5 m from the ceiling, so there is no
    // part of this wall where a window would be free of it.
    put(kSlope, {3.8f, 1.5f, 1});
    EXPECT_NE(wall(), usual);
}

TEST_F(ProjectHelperTest, BelowTheRidgeOfTwoSlopedCeilingsAWardrobeHasRoom) {
    OpenPlan();
    for (const Vec3 way : {kRight, -kRight}) {
        // Each slope is 1.9 m deep and has its middle .95 m from x = 2. One covers .1 to 2 and the
        // other 2 to 3.9, so they meet above the middle and leave no part of the room without a
        // slope.
        const Vec3 foot = Vec3(2, 0, 2) + way * .95f;
        const auto slope = Put(kSlope, *RoomNumber().Ceiling(), {-foot.x, foot.z}, -Face(way).Angle());
        Change([&] { Shown(slope).SetUserDimensions({3.8f, 1.6f, 1.9f}); });
    }
    int refusals = 0;
    const Subscription counting = ProjectHelper::NoFreePlace.Subscribe([&](Furniture&) { refusals++; });
    const Box wardrobe = BoxOf(Add("861"));
    EXPECT_EQ(refusals, 0);
    // The boxes of the slopes fill the room's upper part completely. A place is found only if
    // their real height above each point counts, and that is greatest at the ridge.
    EXPECT_NEAR(wardrobe.Center().x, 2, .2f);
}

TEST_F(ProjectHelperTest, WhatHangsOnAWallCountsOnlyInOneSmallRoom) {
    OpenPlan();
    Put(kChair, *RoomNumber().Floor(), {2, 2}), Put(kPicture, Face(kForward).Side(), {0, 1}), Add(kLamp);
    // With a limit of 2 there is still room for 1, so just one of the chair, the picture and the
    // lamp counts in a room of this size.
    EXPECT_EQ(ProjectHelper::AvailableFurnitureCount(&FirstLevel(), 2), 1);
    EXPECT_EQ(ProjectHelper::AvailableFurnitureCount(&FirstLevel(), RoomShown(), 2), 1);
    // The floor shrinks to 3 by 2 m, and nothing is added. That the limit is reached now comes
    // from the size alone: at least two of the three items count.
    RoomNumber().Floor()->SetShape({{0, 0}, {0, 2}, {3, 2}, {3, 0}});
    EXPECT_TRUE(ProjectHelper::FurnitureLimitReached(&FirstLevel(), 2));
}

TEST_F(ProjectHelperTest, ANewWallComesFromTheCatalogInTheSessionsThickness) {
    OpenPlan();
    Session().info.customWallThickness = .33f;
    const auto red = Make<MaterialData>(Color(1, 0, 0));
    // A thickness of 0 stands for the one of the session, .33 here. The test with the half wall
    // passes .1 instead and gets a wall of its own thickness.
    const auto wall = ProjectHelper::CreateWall({0, 0}, {2, 0}, 2.5f, 0, red.Get(), false, true);
    EXPECT_TRUE(wall->Info());
    EXPECT_EQ(wall->Depth(), .33f);
    // The material is given for one side only, so the two sides have to differ.
    EXPECT_NE(wall->Front()->Material(), wall->Back()->Material());
    EXPECT_TRUE(wall->Front()->Plinth()->IsHidden());
    EXPECT_FALSE(wall->Front()->CeilingMolding()->IsHidden());
}

TEST_F(ProjectHelperTest, OfParallelWallsOneEditsThatWhichOneLooksAt) {
    Open3D(PackagedHome("Corner1"));
    for (const auto& side : RoomShown().WallSides()) {
        auto& face = *AbstractController::For<WallSideController>(side.Get());
        for (const float share : {-.4f, 0.f, .4f}) {
            // Three points on each wall: the middle and two at a tenth of its length from the
            // ends. Near the ends another wall of the same direction can be close by.
            const Vec3 place = face.Center3() + face.Right() * (face.Side().Length() * share);
            // The normal points out of the room, so the eye is 1 m inside, right before the point
            // it looks at.
            Look(place - face.Normal(), place);
            EXPECT_EQ(EditingContext::EditingWallSide(), &face) << place.x << " " << place.z;
        }
    }
}

TEST_F(ProjectHelperTest, EditsGoWhereTheSelectionIsElseWhereOneLooks) {
    Open3D();
    Look({3.5f, 1.6f, .5f}, {3, 1.6f, 4});
    EXPECT_EQ(EditingContext::GetWallInFrontCamera(&RoomShown()), &Face(kForward));
    // The camera still looks at the forward wall, but the selected picture hangs on the right one.
    // The selection wins, and its room is the one to be edited.
    Session().selection->Set(Put(kPicture, Face(kRight).Side(), {0, 1}));
    EXPECT_EQ(EditingContext::EditingWallSide(), &Face(kRight));
    EXPECT_EQ(EditingContext::EditingRoom(), &RoomShown());
    EXPECT_TRUE(EditingContext::EditingRoomPlinths());
    // Only the plinths are switched off. The answer for the mouldings has to remain true, so the
    // two cannot be derived from each other.
    for (const auto& side : RoomShown().WallSides()) side->TogglePlinth(false);
    EXPECT_FALSE(EditingContext::EditingRoomPlinths());
    EXPECT_TRUE(EditingContext::EditingRoomMoldings());
}

TEST_F(ProjectHelperTest, InThePlanADoorBetweenTwoRoomsBelongsToTheViewedOne) {
    OpenPlan(PlanOfRooms(2));
    auto& level = *BaseEditorView::ViewLevel();
    // Finds the index of the left room by a point in it, since the order in which the rooms are
    // listed is not taken for granted.
    const int left = FirstLevel().Rooms().IndexOf(&RoomSearch::GetRoomByPosition({2, 0, 2}, level)->GetRoom());
    const auto door = Put(kDoor, Face(kRight, left).Side(), {0, 0});
    for (const int room : {0, 1}) {
        BaseEditorView::Current()->SetViewRoom(&RoomShown(room));
        // The door stays in the same wall and only the viewed room changes, so the answer cannot
        // come from the side on which the door was put.
        EXPECT_EQ(RoomSearch::GetRoomByController(&Shown(door)), &RoomShown(room));
    }
}

TEST_F(ProjectHelperTest, ResizingBringsASmallItemNearerBeforeItsToolbarShows) {
    OpenPlan(PlanOfRooms(3));
    const auto vase = Put("102", *RoomNumber().Floor(), RoomNumber().Center());
    Session().selection->Set(vase);
    // Taken before the mode begins: the later widths are compared with this one, both for coming
    // nearer and for going back.
    const float before = Shown(vase).GetScreenBounds(false, false).width;
    std::vector<bool> told;
    const Subscription following =
        ResizeMode::ToolbarWanted.Subscribe([&](bool isWanted) { told.push_back(isWanted); });
    EditorHelper::SetResizeMode(true);
    // Nothing is told at once, because the view first has to move. A toolbar shown now would stand
    // at a place that the item is about to leave.
    EXPECT_TRUE(told.empty());
    driver.Seconds(2);
    EXPECT_GT(Shown(vase).GetScreenBounds(false, false).width, before * 1.3f) << "its room fills the screen";
    EXPECT_EQ(told, std::vector{true});
    Session().selection->Set(nullptr);
    // Ending the mode is told immediately, without waiting for the way back. The list as a whole
    // also shows that neither message came twice.
    EXPECT_EQ(told, (std::vector{true, false}));
    driver.Seconds(2);
    EXPECT_NEAR(Shown(vase).GetScreenBounds(false, false).width, before, .5f) << "all of the plan is there again";
}

TEST_F(ProjectHelperTest, AfterResizingNothingMovesAwayUnderTheFinger) {
    OpenPlan(PlanOfRooms(3));
    const auto vase = Put("102", *RoomNumber().Floor(), RoomNumber().Center());
    // The second vase is 1 m beside the first and serves as the mark: how it moves on the screen
    // is how the plan moves.
    const auto next = Put("102", *RoomNumber().Floor(), RoomNumber().Center() + Vec2(1, 0));
    for (const bool isDragged : {false, true}) {
        Session().selection->Set(vase);
        EditorHelper::SetResizeMode(true);
        driver.Seconds(2);
        const Rect before = Shown(next).GetScreenBounds(false, false);
        // When one drags, the plan follows the finger by 60, and this is the only movement
        // expected. A tap on the second vase moves nothing.
        const Vec2 way(isDragged ? 60 : 0, 0);
        if (isDragged) driver.DragFrom({700, 200}, Vec2(700, 200) + way, 60);
        else Session().selection->Set(next);
        driver.Seconds(2);
        const Rect now = Shown(next).GetScreenBounds(false, false);
        EXPECT_FALSE(EditorHelper::ResizeMode());
        // The mode is over, but the plan keeps its magnification. In the test before this one
        // nothing was selected at the end, and there the view went back.
        EXPECT_NEAR(now.width, before.width, .5f);
        EXPECT_LT(glm::distance(now.Center(), before.Center() + way), 20);
    }
}

}  // namespace

TEST_F(ProjectHelperTest, InALowStoreyDoorsFitAndEveryPillarReachesTheCeiling) {
    OpenPlan();
    // The level becomes 2 m high before anything is added, so that the items are made for this
    // height from the start.
    Change([&] { AbstractController::For<LevelController>(&FirstLevel())->SetHeight(2); });
    const auto door = Add(kDoor).As<Opening>();
    ASSERT_TRUE(door && Shown(door).ParentPlain());
    EXPECT_LE(FurnitureDimensions::SizeOf(*door).y, 2.0001f);
    for (const char* pillar : {"631", "632", "633"})
        EXPECT_NEAR(FurnitureDimensions::SizeOf(*New(pillar)).y, 2, .001f) << pillar;
    auto placed = Add("631");
    // The block of .5 m comes between two pillars. It may not inherit the 2 m of the one before
    // it, and the pillar after it has to reach the ceiling again instead of keeping .5.
    for (const auto& [id, height] : {std::pair("632", 2.f), {"1496", .5f}, {"631", 2.f}}) {
        Change([&] { placed = ProjectHelper::ReplaceFurniture(placed, New(id)); });
        EXPECT_NEAR(FurnitureDimensions::SizeOf(*placed).y, height, .001f) << id;
    }
}

}  // namespace app
