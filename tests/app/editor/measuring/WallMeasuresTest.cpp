/*
 * Checks the lengths written on a floor plan: which walls, rooms and windows get one, what it
 * reads, and what typing a new value does to the house. A test opens a plan through the fixture,
 * edits it or changes the view, lets frames run so that the labels catch up, and compares
 * Lengths(), the readings in ascending order, or one marker found by a point near it. A few tests
 * hand SizeMarkerData straight to WallMeasures instead. Generated plans put walls .2 thick on a 4
 * m grid, which is why an untouched room reads 3.80. The builder's plan hangs on
 * EditorHelper::isDesignProject2D, a switch shared by the whole program.
 */
#include "app/editor/PackagedHome.h"
#include "app/editor/measuring/MeasuredPlan.h"
#include "app/editor/plan2d/PlanEdit.h"
#include "app/editor/plan2d/RoomSizes.h"
#include "app/editor/plan2d/Wall2DController.h"
#include "app/editor/plan2d/WallSizes.h"
#include "app/editor/scene/EditorCanvas.h"
#include "app/editor/scene/PlanLook.h"
#include "app/ui/popups/NotificationBox.h"
#include "engine/canvas/Canvas.h"

namespace app {
namespace {

// Adds to the plan fixture the steps that these tests repeat: selecting a wall, placing a window
// of known length, and building an L-shaped house with thick outer walls.
class WallMeasuresTest : public MeasuredPlan {
protected:
    // Selects the whole wall that the face belongs to, not the face. The frames afterwards let the
    // markers for the selection appear before a test reads them.
    void SelectWall(const WallSideController& face) {
        Wall& wall = face.ParentWall()->GetWall();
        Session().selection->Set(&wall, AbstractController::For<Wall2DController>(&wall));
        driver.Frames(3);
    }
    // Places the window at x along the face, counted from the middle of the face, so -1 on a 3.8 m
    // side puts its centre .9 from the corner. The length is then set to 1, so that expected
    // stretches follow from simple sums and not from the size in the catalogue.
    Ref<Furniture> PutWindow(WallSideController& face, float x) {
        const auto window = Put("011", face.Side(), {x, 1});
        Change([&] { Shown(window).SetLength(1, IChangeLengthController::Length); });
        return window;
    }
    // With walls as thick as those of a house, and their faces in line where the plan has them so: where the upper room
    // ends, the outer walls and the inner ones part by short pieces.
    void OpenAngledHouse() {
        OpenPlan(PlanOfRooms(2, 2));
        LevelPlan& plan = AbstractController::For<LevelController>(&FirstLevel())->Plan();
        // The room has to go before the depths are set: only then do the two walls of the angle
        // count as exterior and get .3 instead of .1.
        Change([&] { AbstractController::For<AbstractRoomController>(plan.RoomAt({6, 6}).Get())->Remove(); });
        Change([&] {
            for (Wall* wall : FirstLevel().Walls()) wall->SetDepth(plan.IsExteriorWall(*wall) ? .3f : .1f);
        });
        Ref<Room> against;
        // Only the first element names its type, and the braced ones after it convert to that
        // pair. Each room is found by a point inside it and sized on one axis at a time, every
        // step a change of its own.
        for (const auto& [place, size] :
             {std::pair(Vec2(2, 6), Vec2(4, 4.05f)), {{2, 2}, {4, 3.15f}}, {{6, 2}, {3.9f, 3.15f}}})
            for (const int axis : {0, 1})
                Change([&] { ASSERT_TRUE(RoomSizes::TrySet(*plan.RoomAt(place), axis, size[axis], against)); });
        driver.Frames(3);
    }
};

// Two rooms side by side have six outer stretches: two along the front, two along the back and one
// at each end. The wall between the rooms gets no label until a single room is viewed, which then
// shows its own four sides.
TEST_F(WallMeasuresTest, AllRoomsShowTheOuterWallsAndOneRoomItsOwn) {
    OpenPlan(PlanOfRooms(2, 1));
    EXPECT_EQ(Lengths(), "3.80 3.80 3.80 3.80 3.80 3.80");
    // The rectangle is the outline of the house: centre lines of 8 by 4 plus half a wall, .1, all
    // round.
    for (const DimensionMarker* each : Measures())
        EXPECT_FALSE((Rect{-.1f, -.1f, 8.2f, 4.2f}.Contains(PlaceOf(*each)))) << "they stand outside";

    BaseEditorView::Current()->SetViewRoom(&RoomShown(0));
    driver.Frames(3);
    EXPECT_EQ(Lengths(), "3.80 3.80 3.80 3.80");
    // A change of unit has to reach labels that already stand, without opening the plan again.
    Use("cm");
    driver.Frames(2);
    EXPECT_EQ(Measures()[0]->Text().Text(), "380 cm");

    App::CurrentScreen()->SetCurrentView("PanoramaView");
    driver.Frames(3);
    EXPECT_EQ(Lengths(), "");
}

TEST_F(WallMeasuresTest, AStepOfAFewCentimetresHasNoText) {
    OpenPlan(PlanOfRooms(2, 1));
    Change([&] {
        // Room 1 gets its 3.8 as a typed size before room 0 is made deeper. The single 3.94
        // expected below shows that it keeps it.
        RoomNumber(1).SetTypedSize({3.8f, 3.8f});
        Ref<Room> against;
        ASSERT_TRUE(RoomSizes::TrySet(RoomNumber(0), 1, 3.94f, against));
    });
    driver.Frames(3);
    // The marker for the step does exist, with a length under .1. Lengths() still has only six
    // entries, so the step adds no reading.
    ASSERT_TRUE(std::ranges::any_of(DimensionMarker::All(), [](auto* each) { return each->Length() < .1f; }));
    EXPECT_EQ(Lengths(), "3.80 3.80 3.80 3.80 3.80 3.94");
}

// The front steps back at a thick wall that goes on into the house as a thin one, with one face in line: the side of
// the room behind it begins within that wall.
TEST_F(WallMeasuresTest, AnOuterWallReadsAsItsRoomDoes) {
    OpenPlan(PlanOfRooms(2, 2));
    const auto roomAt = [](Vec2 place) -> AbstractRoomController& {
        const Ref<Room> room = AbstractController::For<LevelController>(&FirstLevel())->Plan().RoomAt(place);
        return *AbstractController::For<AbstractRoomController>(room.Get());
    };
    Change([&] { roomAt({6, 6}).Remove(); });
    Change([&] {
        // Walls are looked up by their centre, so the move of the thick wall comes last: after it,
        // nothing would be found at {4, 6} and taking the first match would fail.
        const auto wallAt = [](Vec2 center) {
            return FirstLevel().Walls().FindAll(
                [=](const Wall& each) { return VectorUtils::Equal(each.Center(), center); })[0];
        };
        ASSERT_TRUE(WallSizes::TrySetDepth(wallAt({4, 2}), .1f));
        ASSERT_TRUE(WallSizes::TrySetDepth(wallAt({4, 6}), .3f));
        // The thin wall spans x from 3.95 to 4.05. Moved by .1, the thick one spans 3.95 to 4.25,
        // so the faces at 3.95 are in line and the other two are .2 apart. The label must start at
        // 4.05, where the room's side does, and not at 4.25.
        ASSERT_TRUE(WallSizes::TryMoveWall(wallAt({4, 6}), {.1f, 0}));
    });
    driver.Frames(3);
    EXPECT_NEAR(MeasureNear({6, 4.5f}).Length(), Vec2(roomAt({6, 2}).Size()).x, 5e-4f);
    Retype({6, 4.5f}, "4");
    EXPECT_NEAR(MeasureNear({6, 4.5f}).Length(), 4, 5e-4f);
    EXPECT_NEAR(Vec2(roomAt({6, 2}).Size()).x, 4, 5e-4f);
}

TEST_F(WallMeasuresTest, AnOuterWallReadsWhatWasTypedAlsoAfterAThickness) {
    OpenPlan(PackagedHome("Tutorial"));
    BaseEditorView::Current()->SetViewRoom(BaseEditorView::ViewLevel());
    driver.Seconds(1);
    // Both points lie outside the house at its left, each beside the outer wall of its room, so
    // that the nearest marker is that room's.
    const Vec2 living{-.5f, 5.4f}, bedroom{-.5f, 1.7f};
    const float before = MeasureNear(bedroom).Length();
    Retype(living, "4.2");
    EXPECT_NEAR(MeasureNear(bedroom).Length(), before, 5e-4f) << "the house grows";
    Retype(bedroom, "2.95");
    // The typed lengths have to survive a wall between the rooms that grows thick and then thin
    // again, so both labels are read after each thickness.
    for (const auto& [typed, length] : {std::pair("", 4.2f), {"4.3", 4.3f}}) {
        if (*typed) Retype(living, typed);
        for (const float depth : {.24f, .12f}) {
            Change([&] {
                // Picks the one wall that runs along x between the two rooms. The count is
                // asserted before the first match is used. An ASSERT inside a lambda leaves only
                // that lambda, which must therefore return nothing.
                const auto between = FirstLevel().Walls().FindAll([](const Wall& wall) {
                    return std::abs(wall.Vector().x) > .99f && wall.Center().x < 4 && wall.Center().y > 2 &&
                           wall.Center().y < 5;
                });
                ASSERT_EQ(between.size(), 1u);
                ASSERT_TRUE(WallSizes::TrySetDepth(between[0], depth));
            });
            driver.Frames(3);
            EXPECT_NEAR(MeasureNear(living).Length(), length, 5e-4f) << depth;
            EXPECT_NEAR(MeasureNear(bedroom).Length(), 2.95f, 5e-4f) << depth;
        }
    }
}

TEST_F(WallMeasuresTest, TheOuterWallsOfAnAngledHouseReadWhatWasTyped) {
    OpenAngledHouse();
    // The L shape has eight outer stretches, and each typed size occurs on two of them: 4.00 and
    // 3.90 across, 3.15 and 4.05 in depth.
    EXPECT_EQ(Lengths(), "3.15 3.15 3.90 3.90 4.00 4.00 4.05 4.05");
    // The sheet of a wall has the same.
    std::vector<std::pair<Ref<Wall>, float>> shown;
    // Lengths are gathered before the first tap, because a tap selects a wall and a selection
    // changes which markers there are. Each marker is paired with the wall whose centre is nearest
    // to it.
    for (const DimensionMarker* each : Measures()) {
        const auto distance = [&](const Ref<Wall>& wall) { return glm::distance(wall->Center(), PlaceOf(*each)); };
        shown.emplace_back(
            std::ranges::min(FirstLevel().Walls().FindAll([](const Wall&) { return true; }), {}, distance),
            each->Length());
    }
    for (const auto& [wall, length] : shown) {
        Tap(wall->Center());
        Tap("Size");
        std::vector<std::string> texts;
        for (const Label* each : Canvas::PopupLayer().Owner().GetAllBelow<Label>(false)) texts.push_back(each->Text());
        // The value is the label that comes right after the title "Length:". Its text is rounded
        // to two decimals, hence the tolerance of .005.
        const auto title = std::ranges::find(texts, "Length:");
        ASSERT_NE(title, texts.end());
        EXPECT_NEAR(std::stof(title[1]), length, .005f);
        // The sheet has to be gone before the next wall is tapped.
        PopupsManager::DestroyAll();
        driver.Seconds(1);
    }
    Session().selection->Set(nullptr);

    // The switch is set before the markers are updated, and the frames run before they are read.
    EditorHelper::isDesignProject2D = true;  // a builder's plan
    EditorHelper::UpdateRoomSizeMarkers();
    driver.Frames(3);
    for (const DimensionMarker* each : Measures())
        EXPECT_TRUE(std::ranges::any_of(std::array{3.15f, 3.9f, 4.f, 4.05f}, [&](float typed) {
            return std::abs(each->Length() - typed) < 5e-4f;
        })) << each->Length();
}

TEST_F(WallMeasuresTest, DistancesOfAWindowBeginInTheCornerThatOneSees) {
    for (const int axis : {0, 1}) {
        // Opened afresh for each axis, since the round before has moved the window and enlarged a
        // room.
        OpenAngledHouse();
        // Beside one of the two walls that meet in the angle.
        const auto at = [=](float along) { return axis == 0 ? Vec2(along, 4.4f) : Vec2(4.4f, along); };
        const auto isIt = [&](const Wall& each) { return glm::distance(each.Center(), at(6)) < .5f; };
        const auto* wall = AbstractController::For<WallController>(FirstLevel().Walls().FindAll(isIt)[0].Get());
        // Of the wall's two faces only the inner one belongs to the room, and its corners are the
        // ones that the distances must count from.
        WallSideController& face = wall->Front()->IsInnerSide() ? *wall->Front() : *wall->Back();
        PutWindow(face, 0);
        SelectWall(face);
        LookAt(at(6));
        const auto beside = [&] { return MeasureNear(at(4.3f)).Length(); };
        const auto beyond = [&] { return MeasureNear(at(7.5f)).Length(); };
        const float side = axis == 0 ? 3.9f : 4.05f;
        // The distance on either side and the window's 1 m must add up to the visible side of the
        // room, 3.9 or 4.05.
        EXPECT_NEAR(beside() + 1 + beyond(), side, .001f);

        // The first value is accepted and the second refused, so the window stands at .9 after
        // both. What is left beyond it is the side less .9 and 1, for example 3.9 - 1.9 = 2.
        for (const char* typed : {"0.9", "0.1"}) {
            Retype(at(4.3f), typed);
            EXPECT_NEAR(beside(), .9f, .001f) << "there is no room for it within the thick wall";
            EXPECT_NEAR(beyond(), side - 1.9f, .001f);
        }
        Ref<Room> against;
        // The .3 that the room gains all goes to the far stretch: 3.9 + .3 - 1.9 = 2.3, which is
        // the side less 1.6.
        Change([&] { ASSERT_TRUE(RoomSizes::TrySet(face.ParentRoom()->GetRoom(), axis, side + .3f, against)); });
        driver.Frames(3);
        EXPECT_NEAR(beside(), .9f, .001f) << "what was typed stays";
        EXPECT_NEAR(beyond(), side - 1.6f, .001f);
    }
}

TEST_F(WallMeasuresTest, ASelectedWallShowsTheStretchesBetweenItsWindows) {
    OpenPlan();
    WallSideController& north = Face({0, 0, 1});
    const auto window = PutWindow(north, -1);
    PutWindow(north, .7f);
    Session().selection->Set(nullptr);
    driver.Frames(3);
    EXPECT_EQ(Lengths(), "3.80 3.80 3.80 3.80");

    SelectWall(north);
    // The inner side runs from x = .1 to 3.9. The windows cover .5 to 1.5 and 2.2 to 3.2, which
    // leaves .4, .7 and .7 beside their two lengths of 1. The four sides of the room stay as they
    // were.
    EXPECT_EQ(Lengths(), "0.40 0.70 0.70 1.00 1.00 3.80 3.80 3.80 3.80");
    EXPECT_NEAR(MeasureNear({.3f, 4.3f}).Length(), .4f, .001f);
    EXPECT_NEAR(MeasureNear({2, 6}).Length(), 3.8f, .001f) << "the total stands beyond them";

    LookAt({2, 3.5f});
    // Typing a stretch beside a window moves the window and keeps its length: .4 to .6 shifts it
    // by .2, from -1 to -.8, and the stretch on its other side shrinks from .7 to .5.
    Retype({.3f, 4.3f}, "0.6");
    EXPECT_NEAR(window->Position().X, -.8f, .001f);
    EXPECT_EQ(Lengths(), "0.50 0.60 0.70 1.00 1.00 3.80 3.80 3.80 3.80");
    // This label is that of the window itself, which now spans .7 to 1.7, so typing changes the
    // window's length.
    Retype({1.2f, 4.3f}, "0.8");
    EXPECT_NEAR(Shown(window).GetLength(IChangeLengthController::Length), .8f, .001f);
}

TEST_F(WallMeasuresTest, WallsInOneLineShareALabelThatReadsWhatWasTyped) {
    OpenPlan();
    for (const float x : {1.f, 3.f})
        Change([&] {
            for (const auto& wall :
                 FirstLevel().Walls().FindAll([](const Wall& each) { return each.Center().y > 3.9f; }))
                if ((wall->Start().x - x) * (wall->End().x - x) < 0)
                    ASSERT_TRUE(PlanEdit(*BaseEditorView::ViewLevel()).Split(wall, {x, 4}));
        });
    // The back wall is now three pieces, and the other three walls are whole. The label over them
    // still stands at the middle of the full side.
    ASSERT_EQ(FirstLevel().Walls().Count(), 6);
    EXPECT_EQ(Lengths(), "3.80 3.80 3.80 3.80");
    EXPECT_NEAR(PlaceOf(MeasureNear({2, 5})).x, 2, .001f);

    // With the history emptied, a single undo that leaves nothing more to undo proves that the
    // retyping was one entry, however many walls it touched.
    Session().History().Clear();
    Retype({2, 5}, "4.25");
    EXPECT_EQ(MeasureNear({2, 5}).Text().Text(), "4.25 m");
    Session().History().Undo();
    driver.Frames(3);
    EXPECT_FALSE(Session().History().CanUndo());
    EXPECT_EQ(Lengths(), "3.80 3.80 3.80 3.80");

    // As if it was one wall.
    Retype({2, 5}, "0.5");
    EXPECT_EQ(Lengths(), "0.50 0.50 3.80 3.80");
    // At .5 the three pieces have become one wall, which leaves four in all. The undo has to bring
    // back the old lengths in one step as well.
    EXPECT_EQ(FirstLevel().Walls().Count(), 4);
    Session().History().Undo();
    driver.Frames(3);
    EXPECT_FALSE(Session().History().CanUndo());
    EXPECT_EQ(Lengths(), "3.80 3.80 3.80 3.80");
}

// The deeper room's wall goes on in a piece that lies wholly within its corner.
TEST_F(WallMeasuresTest, ARoomSlightlyDeeperThanTheNextIsMeasuredFromFaceToFace) {
    OpenPlan(PlanOfRooms(2, 1));
    BaseEditorView::Current()->SetViewRoom(&RoomShown(0));
    // The steps of .02 and .15 are both less than the wall's thickness of .2, so the room must
    // read its own depth from face to face.
    for (const auto& [depth, lengths] : {std::pair(3.82f, "3.80 3.80 3.82 3.82"), {3.95f, "3.80 3.80 3.95 3.95"}}) {
        Ref<Room> against;
        Change([&] { ASSERT_TRUE(RoomSizes::TrySet(RoomNumber(0), 1, depth, against)); });
        EXPECT_EQ(Lengths(), lengths);
        // Takes the room back to 3.80, so that the second depth does not build on the first.
        Session().History().Undo();
        driver.Frames(3);
    }
}

TEST_F(WallMeasuresTest, ABuildersPlanHasTheWholeSideOfARoomDeeperThanTheNext) {
    OpenPlan(PlanOfRooms(2, 1));
    Change([&] {
        RoomNumber(1).SetTypedSize({3.8f, 3.8f});
        Ref<Room> against;
        ASSERT_TRUE(RoomSizes::TrySet(RoomNumber(0), 1, 5, against));
    });
    EditorHelper::isDesignProject2D = true;
    EditorHelper::UpdateRoomSizeMarkers();
    driver.Frames(3);
    EXPECT_EQ(MeasureNear({3.8f, 1.4f}).Text().Text(), "5.00 m") << "not to the middle of the next room's wall";
    // Finds the part of the shared wall that goes on past the shallower room. It is about 5 - 3.8
    // = 1.2 long, so the limit of 2 keeps out the part between the rooms.
    const auto beyond = FirstLevel().Walls().FindAll(
        [](const Wall& each) { return std::abs(each.Center().x - 4) < .1f && each.Length() < 2; });
    ASSERT_EQ(beyond.size(), 1u);
    // A window in that part must not break up the side: the whole 5.00 is still there on both
    // sides of the room.
    Put("011", AbstractController::For<WallController>(beyond[0].Get())->Front()->Side(), {0, 1});
    EXPECT_EQ(std::ranges::count_if(Measures(), [](auto* each) { return each->Text().Text() == "5.00 m"; }), 2)
        << "one on each side of the room";
}

TEST_F(WallMeasuresTest, ABuildersPlanMeasuresARoomDeeperThanBothNeighboursOnce) {
    for (const bool isTurned : {false, true}) {
        const auto plan = PlanOfRooms(3, 1);
        // In the second round the wall between the last two rooms runs from its end to its start.
        // The result has to be the same, so it may not depend on the direction in which a wall was
        // drawn.
        for (const auto& wall : plan->building->Levels()[0]->Walls().FindAll(
                 [=](const Wall& each) { return isTurned && each.Center() == Vec2(8, 2); }))
            wall->SetStartEnd(wall->End(), wall->Start());
        OpenPlan(plan);
        Change([&] {
            for (const int room : {0, 2}) RoomNumber(room).SetTypedSize({3.8f, 3.8f});
            Ref<Room> against;
            ASSERT_TRUE(RoomSizes::TrySet(RoomNumber(1), 1, 5, against));
        });
        EditorHelper::isDesignProject2D = true;
        EditorHelper::UpdateRoomSizeMarkers();
        driver.Frames(3);
        // Eight outer stretches of 3.80, one 1.10 for the step on each side, and the depth of the
        // middle room a single time although it has two such sides.
        EXPECT_EQ(Lengths(), "1.10 1.10 3.80 3.80 3.80 3.80 3.80 3.80 3.80 3.80 5.00") << isTurned;
        // The next round has to open its plan with the switch off again.
        EditorHelper::isDesignProject2D = false;
    }
}

TEST_F(WallMeasuresTest, ABuildersPlanHasShortPiecesOfWallAcrossTheirLine) {
    OpenPlan();
    const auto window = PutWindow(Face(kForward), 0);
    const float width = Face(kForward).Fragments().Row().Openings()[0].length;
    // Half of the inner side is 1.9, so the opening ends .3 before the corner. With a width of 1
    // the centre would be at 1.1 and the edge at 1.6. The width is read from the hole in the wall,
    // as that is what the stretch is measured to.
    Change([&] { window->SetPosition({1.9f - .3f - width / 2, 1}); });
    LookAt({2, 2}, 5);
    EditorHelper::isDesignProject2D = true;
    EditorHelper::UpdateRoomSizeMarkers();
    driver.Frames(3);
    EXPECT_TRUE(Lengths().starts_with("0.30 ")) << Lengths();
    for (const DimensionMarker* each : Measures())
        EXPECT_EQ(std::abs(glm::dot(each->Text().Owner().Right(), each->Owner().Right())) < .01f, each->Length() < .5f)
            << each->Length();
}

// One of the two walls at the hall's far side has a door.
TEST_F(WallMeasuresTest, ABuildersPlanOfARoomHasTheWholeOfASideInPieces) {
    OpenPlan(PackagedHome("Tutorial"));
    for (const Room* room : FirstLevel().Rooms())
        if (room->RoomType() == RoomTypes::Hall)
            BaseEditorView::Current()->SetViewRoom(AbstractController::For<AbstractRoomController>(room));
    driver.Seconds(1);
    EditorHelper::isDesignProject2D = true;
    EditorHelper::UpdateRoomSizeMarkers();
    driver.Frames(3);
    EXPECT_TRUE(Lengths().ends_with(" 2.28 2.28 3.24 3.24")) << Lengths();
}

TEST_F(WallMeasuresTest, TheyFollowADraggedWall) {
    OpenPlan();
    Tap({4, 2});
    // The wall is still held after the pull, so the first check sees the labels during the drag
    // and the second sees that letting go changes nothing.
    Pull({4, 1}, {5, 1});
    EXPECT_EQ(Lengths(), "3.80 3.80 4.80 4.80");
    Lift();
    EXPECT_EQ(Lengths(), "3.80 3.80 4.80 4.80");
}

TEST_F(WallMeasuresTest, NoTextCoversAnotherOrStandsOnItsHeadAtAnyZoom) {
    OpenPlan(PlanOfRooms(3, 2));
    WallSideController& north = Face({0, 0, 1});
    // The windows are 1 m long and 1.1 apart, which leaves gaps of .1 between them, where texts
    // are most likely to collide.
    for (const float x : {-1.2f, -.1f, 1.f}) PutWindow(north, x);
    BaseEditorView::Current()->SetViewRoom(&RoomShown(0));
    driver.Frames(3);
    SelectWall(north);
    std::vector<size_t> counts;
    for (const float zoom : {.6f, 2.f, 5.f, 12.f, 40.f, 95.f}) {
        LookAt({6, 4}, zoom);
        std::vector<Rect> texts;
        for (const DimensionMarker* each : Measures()) {
            const auto corners = each->TextCorners();
            Box box;
            for (const Vec3 corner : corners) box.Grow(corner);
            const Vec3 right = each->Text().Owner().Right();
            // Text may run along x or a quarter turn from it, but not the opposite way, which
            // would put it on its head. Being square to the axes, it is also exactly covered by
            // its box.
            EXPECT_TRUE(right.x > .99f || right.z > .99f) << zoom;
            // Each text is compared with those before it, which covers every pair once. Boxes that
            // only touch do not count as overlapping.
            for (const Rect& other : texts)
                EXPECT_FALSE(box.min.x < other.x + other.width && other.x < box.max.x &&
                             box.min.z < other.y + other.height && other.y < box.max.z)
                    << zoom;
            texts.push_back({box.min.x, box.min.z, box.Size().x, box.Size().z});
        }
        for (const Label* name : EditorCanvas::Get()->GetAllBelow<Label>())
            if (name->IsActive() && name->Owner().Name() == "Name")
                for (const Rect& text : texts)
                    EXPECT_FALSE(text.Contains(Vec2(name->Owner().Position().x, name->Owner().Position().z))) << zoom;
        counts.push_back(texts.size());
    }
    // As the view widens, texts have to give way for lack of room, but some must remain even at
    // the widest.
    EXPECT_GE(counts.front(), 10u) << "from near all are there";
    EXPECT_LT(counts.back(), counts.front());
    EXPECT_GT(counts.back(), 0u);
}

TEST_F(WallMeasuresTest, APictureGetsThemFromAnyViewWithoutRepeats) {
    Open3D(PlanOfRooms(3, 3));
    const auto eye = SceneObject::Create("Picture camera");
    eye->SetPosition({6, 20, 6}), eye->SetRotation(FromEuler(90, 0, 0));
    Camera& camera = *eye->Add<Camera>();
    camera.isOrthographic = true, camera.orthographicSize = 8;
    EditorHelper::isDesignProject2D = true;
    {
        // The markers for the picture are read while this object lives. The block ends its life
        // before the check that none are left.
        const MarkersController::SeenBy seen(camera, 2, 2000, Layers::Screenshot);
        // Twelve outside, and the width and depth of the one room that has no outer wall.
        EXPECT_GE(Measures().size(), 14u);
        EXPECT_LE(Measures().size(), 18u);
        EXPECT_EQ(Measures()[0]->Text().Owner().Layer(), Layers::Screenshot);
        // The camera sees 2 * 8 = 16 m of height, and 2000 / 2 is 1000, so the scale is .016.
        EXPECT_NEAR(Measures()[0]->Owner().LocalScale().x, 16.f / 1000, 1e-5f);
    }
    EditorHelper::isDesignProject2D = false;
    driver.Frames(2);
    EXPECT_EQ(Lengths(), "");
    eye->Destroy();
}

// Doors on both sides put each total further out.
TEST_F(WallMeasuresTest, AHallBetweenRoomsIsMeasuredOnce) {
    OpenPlan(PlanOfRooms(2, 1));
    const SizeMarkerData one{.start = {0, 0},
                             .end = {8, 0},
                             .normal = {0, 1},
                             .length = 8,
                             .isHigh = true,
                             .isFloorplanInner = true,
                             .faces = {&Face(kRight)}};
    SizeMarkerData other = one;
    // The same 8 m seen from the hall's other side: 1.3 away, drawn in the opposite direction and
    // facing back. The two must still count as repeats.
    other.start = {8, 1.3f}, other.end = {0, 1.3f}, other.normal = {0, -1};
    WallMeasures::List measures{one, other};
    WallMeasures::RemoveInnerDubles(measures);
    EXPECT_EQ(measures.size(), 1u);
}

// A balcony's thin wall meets the house there: the picture's line passes over it, and so does what is written on it.
TEST_F(WallMeasuresTest, ALengthInAPictureCountsTheThinWallWithinIt) {
    OpenPlan();
    const SizeMarkerData one{
        .start = {0, 0}, .end = {.4f, 0}, .normal = {0, 1}, .length = .4f, .faces = {&Face(kForward)}};
    SizeMarkerData other = one;
    // Leaves a gap of .05 after the first piece. The joined length runs from 0 to .92 and includes
    // the gap, where the two lengths alone would add up to .87.
    other.kind = SizeMarkerData::Stretch, other.start = {.45f, 0}, other.end = {.92f, 0}, other.length = .47f;
    const WallMeasures::List joined = WallMeasures::Joined({one, other}, true);
    ASSERT_EQ(joined.size(), 1u);
    EXPECT_NEAR(joined[0].length, .92f, 1e-4f);
}

TEST_F(WallMeasuresTest, ThinPartitionsPartTheLengthsOfTheirRooms) {
    OpenPlan(PlanOfRooms(2, 1));
    Change([&] {
        for (const auto& wall : FirstLevel().Walls().FindAll([](const Wall& each) { return each.Center().x == 4; }))
            wall->SetDepth(.07f);
    });
    driver.Frames(3);
    // Each room gains from the thinner wall: 4 - .1 - .035 = 3.865, shown as 3.86. Thin as it is,
    // the partition still parts front and back into two lengths each, in the builder's plan too.
    EXPECT_EQ(Lengths(), "3.80 3.80 3.86 3.86 3.86 3.86");
    EditorHelper::isDesignProject2D = true;
    EditorHelper::UpdateRoomSizeMarkers();
    driver.Frames(3);
    EXPECT_EQ(Lengths(), "3.80 3.80 3.86 3.86 3.86 3.86");
}

// A thick wall goes on as a thin one, with one face in line.
TEST_F(WallMeasuresTest, ALengthOfWallsInLineIsDrawnAlongThem) {
    OpenPlan();
    for (const float aside : {.07f, -.07f}) {
        const SizeMarkerData one{.start = {0, 0}, .end = {3, 0}, .normal = {0, 1}, .faces = {&Face(kForward)}};
        SizeMarkerData other = one;
        other.start = {3, aside}, other.end = {6, aside};
        const WallMeasures::List joined = WallMeasures::Joined({one, other}, false);
        ASSERT_EQ(joined.size(), 1u);
        // Both ends get the same height, so the line is straight, and it follows whichever piece
        // lies further out along the normal: .07 when the second is in front, 0 when it is behind.
        EXPECT_FLOAT_EQ(joined[0].start.y, std::max(aside, 0.f));
        EXPECT_FLOAT_EQ(joined[0].end.y, std::max(aside, 0.f));
    }
}

TEST_F(WallMeasuresTest, TheRealEstatePlanHasLengthsOnlyForArchitectsAndSelectsNothing) {
    OpenPlan();
    // Tells whether the main camera's mask has the layer, so whether it draws it at all, apart
    // from which markers exist.
    const auto draws = [](int layer) { return bool(Main::MainCamera().mask & Layers::Mask(layer)); };
    App::CurrentScreen()->SetCurrentView("RealEstate2DView");
    driver.Seconds(1.5f);
    EXPECT_EQ(Lengths(), "");
    EXPECT_FALSE(draws(Layers::SizeMarkersNew));
    EXPECT_TRUE(draws(Layers::WireFurniture));
    EXPECT_EQ(RoomShown().Floor()->PlanMaterial()->MainColor(), PlanLook::PlainFloor);
    // A drag across the floor must not select the room or anything else in this view.
    Drag({2, 2}, {3, 3});
    EXPECT_FALSE(Session().selection->Get());

    EditorHelper::isDesignProject2D = true;
    EditorHelper::UpdateRoomSizeMarkers();
    driver.Frames(2);
    EXPECT_TRUE(draws(Layers::SizeMarkersNew));
    EXPECT_EQ(Lengths(), "3.80 3.80 3.80 3.80");
}

}  // namespace
}  // namespace app
