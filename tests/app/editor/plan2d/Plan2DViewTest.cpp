/*
 * Drives the plan view as a user would, with drags, taps and the wheel, and reads the result from
 * the camera. Two helpers turn plan coordinates into pixels and back; most tests note a point,
 * act, wait until the camera has come to rest and look where the point is now. The first half is
 * about framing, zooming, gliding and panels that cover part of the screen. The rest is about what
 * the view shows and which room, wall or floor it stays with when the project changes.
 */
#include "app/editor/plan2d/Plan2DView.h"

#include "app/editor/OpenEditor.h"
#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/furniture_edit/AnimationHelper.h"
#include "app/editor/plan2d/PlanEdit.h"
#include "app/editor/plan2d/Wall2DController.h"
#include "engine/scene/Renderers.h"

namespace app {
namespace {

// Looks at the plan of rooms of 4 m x 4 m, beside each other from (0, 0) on.
class PlanViewTest : public test::EditorTest {
protected:
    // The view has to be registered before a project is opened, since the tests ask for it by name
    // in the parameters of Open.
    PlanViewTest() { AppScreen::RegisterView<Plan2DView>(); }

    void OpenPlan(int columns) { Open(PlanOfRooms(columns, 1), "ScreenView=Plan2DView"); }
    // The cast to a reference throws if another view is current, so a test can't go on with the
    // wrong one.
    static Plan2DView& View() { return dynamic_cast<Plan2DView&>(*BaseEditorView::Current()); }
    static Vec2 PixelsOf(Vec2 plan) { return Main::MainCamera().WorldToScreen({plan.x, 0, plan.y}); }
    // The reverse of PixelsOf. The height of the point is dropped, so the depth of 1 has no
    // influence as long as the camera looks straight down with parallel rays; it is of no use
    // while a wall is viewed.
    static Vec2 PlanAt(Vec2 pixels) {
        const Vec3 point = Main::MainCamera().ScreenToWorld({pixels, 1});
        return {point.x, point.z};
    }
    static Room& RoomNumber(int index) { return *FirstLevel().Rooms()[index]; }
};

TEST_F(PlanViewTest, ShowsAllOfThePlanOnEveryScreen) {
    OpenPlan(3);
    for (const Vec2 screen : {Vec2(1280, 800), Vec2(400, 860), Vec2(860, 400)}) {
        Camera::SetScreenSize(screen);
        driver.Seconds(2);
        // Opposite corners of three rooms of 4 m in a row. If both are on the screen, so is
        // everything between them.
        const Vec2 low = PixelsOf({0, 0}), high = PixelsOf({12, 4});
        EXPECT_GT(std::min(low.x, low.y), 0);
        EXPECT_LT(high.x, screen.x);
        EXPECT_LT(high.y, screen.y - 48) << "the bar is in the way";
        // The plan has another shape than the screen, so it can fill only one direction well. The
        // larger of the two shares has to exceed one half.
        EXPECT_GT(std::max((high.x - low.x) / screen.x, (high.y - low.y) / screen.y), .5f) << "too small";
    }
}

// Who works in a corner and then maximises the window goes on there.
TEST_F(PlanViewTest, AnotherSizeOfTheWindowLeavesThePlaceThatSomebodyChose) {
    OpenPlan(3);
    driver.Seconds(2);
    // Gives the plan point in the middle of the screen and the zoom once the camera has settled. A
    // smaller zoom value means that less of the plan is seen, but larger.
    const auto shownAfter = [&](Vec2 size) {
        Camera::SetScreenSize(size);
        driver.Seconds(2);
        return std::pair(PlanAt(size / 2.f), View().Zoom());
    };
    const auto [middle, whole] = shownAfter({1280, 800});
    driver.TapAt({640, 690});
    driver.Seconds(1);
    // After a mere tap the view still counts as untouched, so a window of half the width frames
    // the whole plan again and needs a larger zoom value.
    EXPECT_GT(shownAfter({640, 800}).second, whole * 1.2f) << "a tap moves nothing";
    shownAfter({1280, 800});
    for (const bool isDragged : {false, true}) {
        if (isDragged) driver.DragFrom({700, 300}, {900, 360});
        else driver.Wheel({0, 5}, PixelsOf({11, 3}));
        driver.Seconds(2);
        const auto [place, zoom] = shownAfter({1280, 800});
        // The wheel or the drag must really have left the framed place, or the comparisons below
        // would hold for a view that nobody had moved.
        ASSERT_GT(glm::distance(place, middle), .5f);
        for (const Vec2 size : {Vec2(1920, 1080), Vec2(640, 1080), Vec2(1280, 800)}) {
            const auto [now, zoomNow] = shownAfter(size);
            EXPECT_LT(glm::distance(now, place), .02f) << size.x;
            EXPECT_FLOAT_EQ(zoomNow, zoom) << size.x;
        }
        // Frames the whole plan again, so that the drag in the second pass doesn't start from
        // where the wheel had led.
        View().UpdateCameraZoomAndPosition();
    }
    driver.Wheel({0, 5}, PixelsOf({11, 3}));
    driver.Seconds(2);
    // Turning a tablet is not the same as resizing a window: here the chosen corner is given up
    // and the plan is framed anew, which shows in a zoom value that is large again.
    Device::SetKind(Device::Kind::Tablet);
    const float turned = shownAfter({800, 1280}).second;
    Device::SetKind(Device::Kind::Desktop);
    EXPECT_GT(turned, whole / 2) << "all of it is framed";
}

TEST_F(PlanViewTest, GoesWithTheFingerAndZoomsAroundThePointer) {
    OpenPlan(1);
    const Vec2 from(700, 300), to(500, 420);
    const Vec2 held = PlanAt(from);
    Input::MouseMove(from);
    Input::MouseDown(MouseButton::Left);
    driver.Frames();
    // Ten small steps with a frame after each make a drag that the view can follow, unlike a
    // single jump.
    for (int i = 1; i <= 10; i++) {
        Input::MouseMove(glm::mix(from, to, float(i) / 10));
        driver.Frames();
    }
    // The pointer rests for a second with the button still down. The speed of the drag has to be
    // forgotten by then, so that letting go starts no glide.
    driver.Seconds(1);
    EXPECT_LT(glm::distance(PlanAt(to), held), .02f);
    Input::MouseUp(MouseButton::Left);
    driver.Seconds(2);
    EXPECT_LT(glm::distance(PlanAt(to), held), .02f) << "who rests before lifting doesn't push it on";

    const Vec2 pointer(800, 500), under = PlanAt(pointer);
    const float zoom = View().Zoom();
    driver.Wheel({0, 3}, pointer);
    driver.Seconds(2);
    EXPECT_LT(View().Zoom(), zoom * .95f);
    EXPECT_LT(glm::distance(PlanAt(pointer), under), .02f);
    // Far more notches than needed, to run into both ends. Turning by a positive amount zooms in,
    // towards the smallest value.
    for (const auto& [notches, limit] :
         {std::pair(500.f, Plan2DView::ZoomMinValue), std::pair(-500.f, Plan2DView::ZoomMaxValue)}) {
        for (int i = 0; i < 60; i++) driver.Wheel({0, notches}, pointer);
        driver.Seconds(2);
        EXPECT_FLOAT_EQ(View().Zoom(), limit);
    }
}

TEST_F(PlanViewTest, NeitherAFlickNorTheWheelLosesThePlan) {
    OpenPlan(3);
    driver.Seconds(2);
    const Vec2 screen = Camera::ScreenSize();
    // The part of the screen that the plan's rectangle covers, as a share of width and height. It
    // turns negative once the plan is wholly outside, so the checks fail then too.
    const auto seen = [&] {  // of the picture, in each direction
        return (glm::min(PixelsOf({12, 4}), screen) - glm::max(PixelsOf({0, 0}), Vec2(0))) / screen;
    };
    for (const Vec2 to : {Vec2(1100, 700), Vec2(300, 150)}) {
        driver.DragFrom({700, 400}, to, 6), driver.Seconds(3);
        EXPECT_GT(seen().x, .4f);
        EXPECT_GT(seen().y, .25f);
        View().UpdateCameraZoomAndPosition(false);
    }
    // Both points are near the edge of the screen, off the plan. Zooming in keeps the place under
    // the pointer where it is, which would drive the plan out at the other side if nothing held
    // it.
    for (const Vec2 empty : {Vec2(1270, 60), Vec2(10, 790)}) {
        for (int i = 0; i < 20; i++) driver.Wheel({0, 3}, empty);
        driver.Seconds(2);
        EXPECT_GT(seen().x, .2f);
        EXPECT_GT(seen().y, .2f);
        View().UpdateCameraZoomAndPosition(false);
    }
}

// Its sheet is hardly seen, and has margins.
TEST_F(PlanViewTest, TheSheetFromWhichItWasTracedDoesNotStandForThePlan) {
    const auto project = PlanOfRooms(2, 1);
    const auto sheet = Make<Blueprint>(15.f, .01f, 8.4f);
    // The middle of two rooms, which cover 8 m x 4 m. The sheet is 15 m wide and so reaches 3.5 m
    // beyond them on the left and right.
    sheet->SetPosition({4, 2});
    project->building->Levels()[0]->SetBlueprint(sheet);
    Open(project, "ScreenView=Plan2DView");
    View().SetViewRoom(AbstractController::For<AbstractRoomController>(&RoomNumber(0)));
    View().UpdateCameraZoomAndPosition(false);
    const Vec2 screen = Camera::ScreenSize();
    for (const auto& [from, to] :
         {std::pair(Vec2(200, 700), Vec2(1200, 100)), std::pair(Vec2(1200, 100), Vec2(200, 700))}) {
        // Five flicks in the same direction go as far as the view allows. If the sheet set the
        // limit, its margin could fill the screen and the rooms be gone.
        for (int i = 0; i < 5; i++) driver.DragFrom(from, to, 6), driver.Seconds(1);
        const Vec2 corner = PixelsOf({0, 0}), other = PixelsOf({8, 4});
        // Sorts the two corners first, so the overlap with the screen is right whichever of them
        // is further left or higher up.
        const Vec2 seen = glm::min(glm::max(corner, other), screen) - glm::max(glm::min(corner, other), Vec2(0));
        EXPECT_GT(std::min(seen.x, seen.y), 50) << to.x;
    }
}

TEST_F(PlanViewTest, AllOfATurnedPictureCanBeReached) {
    const auto project = PlanOfRooms(1, 1);
    const auto sheet = Make<Blueprint>(16.f, .01f, 5.f);
    // Turned by 90 degrees, the side of 16 m runs along y and reaches 8 m from its middle. Without
    // the turn it would be 2.5 m, far short of the 7.5 m wanted here.
    sheet->SetRotation(90);
    project->building->Levels()[0]->SetBlueprint(sheet);
    Open(project, "ScreenView=Plan2DView");
    driver.Seconds(2);
    const Vec2 middle = Camera::ScreenSize() / 2.f;
    for (int i = 0; i < 12; i++) driver.Wheel({0, 3}, middle);
    driver.Seconds(2);
    // Stops as soon as the place is reached. The limit of 20 drags ends the loop if the view
    // refuses to go further.
    for (int i = 0; i < 20 && PlanAt(middle).y < 7.5f; i++)
        driver.DragFrom({400, 600}, {400, 300}, 60), driver.Seconds(1);
    EXPECT_GT(PlanAt(middle).y, 7.4f) << PlanAt(middle).y;
}

// There is the next room, or the picture from which the home is being traced.
TEST_F(PlanViewTest, TheWheelLeadsToWhatLiesBesideTheViewedRoom) {
    for (const int rooms : {3, 1}) {
        const auto project = PlanOfRooms(rooms, 1);
        if (rooms == 1) project->building->Levels()[0]->SetBlueprint(Make<Blueprint>(16.f, .01f, 12.f));
        Open(project, "ScreenView=Plan2DView");
        View().SetViewRoom(AbstractController::For<AbstractRoomController>(&RoomNumber(0)));
        View().UpdateCameraZoomAndPosition(false);
        // The viewed room ends at x = 4, so this point is 2 m beyond it: in the next room, or on
        // the sheet where there is only one room. Its pixel is taken before zooming, as the wheel
        // must leave the point there.
        const Vec2 beside(6, 2), pointer = PixelsOf(beside);
        for (int i = 0; i < 10; i++) driver.Wheel({0, 3}, pointer);
        driver.Seconds(2);
        EXPECT_LT(View().Zoom(), 1);
        EXPECT_LT(glm::distance(PlanAt(pointer), beside), .02f) << rooms;
        const Vec2 from(700, 300), to(650, 330), held = PlanAt(from);
        driver.DragFrom(from, to, 60), driver.Seconds(2);
        EXPECT_LT(glm::distance(PlanAt(to), held), .1f) << "the viewed room doesn't draw one back: " << rooms;
    }
}

TEST_F(PlanViewTest, AnotherFloorIsInSightHoweverHighAndSmallItIs) {
    const auto project = PlanOfRooms(4, 1);
    // Eight floors of a single room above one of four rooms, so the topmost has index 8 and covers
    // only the first 4 m of the 16 m below.
    for (int i = 0; i < 8; i++) project->building->Levels().Add(Ref<Level>(PlanOfRooms(1, 1)->building->Levels()[0]));
    Open(project, "ScreenView=Plan2DView");
    driver.Seconds(2);
    // Zooms in at the far end of the lowest floor, where the upper floors have nothing to show.
    for (int i = 0; i < 10; i++) driver.Wheel({0, 3}, PixelsOf({15.5f, 2}));
    driver.Seconds(2);
    const auto levels = Session().building->Levels().All<LevelController>();
    const Vec3 corner = View().position;
    for (const bool isGliding : {false, true}) {
        if (isGliding) {
            BaseEditorView::SetViewLevel(*levels[0]);
            // Back to the corner for the second pass, but not to the old height, which belongs to
            // the floor. Only .3 seconds pass before the next change of floor, so the camera is
            // still on its way then.
            View().position = {corner.x, View().position.y, corner.z};
            View().MoveCamera(), driver.Seconds(.3f);
        }
        BaseEditorView::SetViewLevel(*levels[8]);
        driver.Seconds(2);
        EXPECT_GT(PixelsOf({4, 4}).x, 100) << isGliding;
        // The camera has to rise with the floor. If it stayed below, the floor would be behind it
        // however well the sideways position fits.
        EXPECT_GT(Main::MainCamera().Owner().Position().y, levels[8]->GetAltitude() + 3) << isGliding;
    }
}

// The catalog is opened while a flick still moves the plan.
TEST_F(PlanViewTest, APanelEndsAGlideAndThePlanComesBackFromBesideIt) {
    Camera::SetScreenSize({412, 892});
    OpenPlan(1);
    driver.Seconds(2);
    const auto shown = [] {
        const Vec2 low = PixelsOf({0, 0}), high = PixelsOf({4, 4});
        return Rect{low.x, low.y, high.x - low.x, high.y - low.y};
    };
    // The second round finds out whether the first one left anything behind, such as a remembered
    // place or a glide that goes on.
    for (int time = 0; time < 2; time++) {
        driver.DragFrom({300, 110}, {300, 190});
        const Rect before = shown();
        // The drag must still be gliding when the panel opens, for that is what is tested. So
        // nothing waits between it and this line.
        ASSERT_FALSE(View().Stopped());
        // The panel takes the right part of the screen, 82 + 330 = 412, and leaves a strip of 82
        // pixels for the plan.
        View().MoveBeside({82, 0, 330, 892});
        driver.Seconds(2);
        EXPECT_LT(shown().width, before.width * .9f);
        View().MoveBack();
        driver.Seconds(2);
        // Compared with the moment when the panel was opened, not with where the flick would have
        // ended: the panel stops the glide for good.
        EXPECT_LT(glm::distance(shown().Center(), before.Center()), 1) << time;
        EXPECT_NEAR(shown().width, before.width, 1) << time;
    }
}

// Beside the catalog more of the plan is in sight than before it was opened.
TEST_F(PlanViewTest, WhatWasAddedBesideAPanelStaysInSight) {
    Camera::SetScreenSize({412, 892});
    OpenPlan(1);
    driver.Seconds(2);
    const auto item = Make<Furniture>(.6f, 1.f, .6f);
    RoomNumber(0).Floor()->Furniture().Add(item);
    item->SetPosition({2, 3.6f});
    // Plays the whole way of adding something: move the plan, open the panel, select the new item,
    // close the panel. It returns where the item's place was before and where it is afterwards.
    const auto addAfter = [&](Vec2 from, Vec2 to) {
        EditorHelper::Selection()->Set(nullptr);
        driver.DragFrom(from, to);
        driver.Seconds(2);
        const Vec2 before = PixelsOf({2, 3.6f});
        View().MoveBeside({147, 0, 265, 892});
        driver.Seconds(2);
        EditorHelper::Selection()->Set(item);
        View().MoveBack();
        driver.Seconds(2);
        return std::pair(before, PixelsOf({2, 3.6f}));
    };
    const auto [seen, same] = addAfter({300, 110}, {300, 150});
    EXPECT_LT(glm::distance(seen, same), 1) << "it was in sight";
    // Dragging down by 390 pixels pushes the item to the lower edge or beyond. The assert makes
    // sure of that; then the plan must come up far enough, and not move sideways.
    const auto [hidden, shown] = addAfter({300, 110}, {300, 500});
    ASSERT_GT(hidden.y, 840);
    EXPECT_LT(shown.y, 800);
    EXPECT_NEAR(shown.x, hidden.x, 1);
}

TEST_F(PlanViewTest, MovesOnlyAsFarAsItTakesToSeeWhatWasAdded) {
    Camera::SetScreenSize({412, 892});
    OpenPlan(1);
    driver.Seconds(2);
    const auto item = Make<Furniture>(.6f, 1.f, .6f);
    RoomNumber(0).Floor()->Furniture().Add(item);
    item->SetPosition({2, 3.6f});
    driver.Frames(2);
    for (const float way : {40.f, 400.f}) {
        driver.DragFrom({300, 110}, {300, 110 + way});
        driver.Seconds(2);
        const Vec2 before = PixelsOf({2, 3.6f});
        View().BringIntoSight(*AbstractController::For<AbstractController>(item.Get()));
        driver.Seconds(2);
        const Vec2 now = PixelsOf({2, 3.6f});
        // Both sides are conditions: after the short drag the item is still in sight and nothing
        // may move, after the long one something must.
        EXPECT_EQ(glm::distance(before, now) < 1, way < 100) << before.y;
        EXPECT_LT(now.y, 800);
        EXPECT_NEAR(now.x, before.x, 1);
    }
}

TEST_F(PlanViewTest, ATapLeadsIntoARoom) {
    OpenPlan(2);
    EXPECT_TRUE(BaseEditorView::ViewRoom()->IsLevel());
    // A floor with a colour of its own, so that the view has something to change when the room
    // steps back.
    RoomNumber(1).Floor()->SetMaterial(Make<MaterialData>(Color::Bytes(200, 180, 160)));
    driver.Frames(2);
    const auto floorOf = [](const Room& room) {
        return AbstractController::For<FloorController>(room.Floor().Get())->PlanMaterial();
    };
    const auto finish = floorOf(RoomNumber(1));
    // The middle of the first room. Until then the level as a whole is the viewed room, and
    // SetFloorplanActive leads back to that.
    driver.TapAt(PixelsOf({2, 2}));
    driver.Seconds(1);
    EXPECT_EQ(BaseEditorView::ViewRoom()->Domain(), &RoomNumber(0));
    EXPECT_NE(floorOf(RoomNumber(1)), finish) << "the other room steps back";
    View().SetFloorplanActive();
    driver.Seconds(2);
    EXPECT_TRUE(BaseEditorView::ViewRoom()->IsLevel());
}

TEST_F(PlanViewTest, NamesStandWhereNothingElseDoes) {
    OpenPlan(2);
    RoomNumber(0).SetRoomName("Studio");
    RoomNumber(1).SetRoomName("Store");
    // Names are placed anew after a committed change, so each one is wrapped in a transaction and
    // gets a few frames before the labels are read.
    const auto change = [&](const std::function<void()>& action) {
        Session().History().OpenTransaction();
        action();
        Session().History().CommitTransaction();
        driver.Frames(3);
    };
    change([] { RoomNumber(1).SetRoomName("Store room"); });
    EXPECT_TRUE(driver.Shows("Studio"));
    EXPECT_TRUE(driver.Shows("Store room"));
    // Turns the middle of the label on the screen into plan coordinates, so that it can be
    // compared with the rooms and with what stands in them.
    const auto placeOf = [&](const char* name) {
        return PlanAt(Rectangle::Of(driver.Find(name))->ScreenRect().Center());
    };
    EXPECT_LT(glm::distance(placeOf("Studio"), Vec2(2, 2)), .5f);

    const auto add = [](Vec2 size, Vec2 place) {
        auto item = Make<Furniture>(size.x, 1.f, size.y);
        item->SetPosition(place);
        RoomNumber(0).Floor()->Furniture().Add(item);
    };
    change([&] { add({1, 3}, {2, 2}); });
    ASSERT_TRUE(driver.Shows("Studio"));
    // The table is 1 m wide and covers x from 1.5 to 2.5, so a name that is centred within .5 m of
    // the middle would lie on it.
    EXPECT_GT(std::abs(placeOf("Studio").x - 2), .6f) << "it stands beside the table";
    // Within the 3.8 m between the walls this leaves a rim of .1 m, too little for a name, which
    // then has to vanish instead of covering something.
    change([&] { add({3.6f, 3.6f}, {2, 2}); });
    EXPECT_FALSE(driver.Shows("Studio")) << "nothing is free";
    EXPECT_TRUE(driver.Shows("Store room"));

    // Also before a copy has slid to its place.
    const auto table = Make<Furniture>(1.f, 1.f, 3.f);
    Session().History().OpenTransaction();
    table->SetPosition({6, 2});
    RoomNumber(1).Floor()->Furniture().Add(table);
    Session().History().CommitTransaction();
    auto* shown = AbstractController::For<DraggableFurnitureController>(table.Get());
    ASSERT_TRUE(shown);
    const Point end = table->Position();
    // The slide starts 1.4 m to the left of the final place, with no frame since the commit. The
    // name has to avoid where the table will stand, not where it is seen at first.
    StartRoutine(RoutineHost(), AnimationHelper::SlideFrom(shown, {end.X - 1.4f, end.Y}));
    driver.Seconds(1);
    EXPECT_GT(std::abs(placeOf("Store room").x - 6), .6f);
}

// A wall that moves redraws itself and those that it meets.
TEST_F(PlanViewTest, AChangeRedrawsItsNeighbours) {
    OpenPlan(10);
    // Collects the mesh that each wall shows now. A redrawn wall has another mesh, and since the
    // references keep the old ones alive, a new one can't turn up at an old address.
    const auto meshes = [] {
        std::vector<Ref<Mesh>> all;
        for (const Wall* wall : FirstLevel().Walls())
            all.push_back(AbstractController::For<Wall2DController>(wall)->Owner().Get<MeshRenderer>()->SharedMesh());
        return all;
    };
    const auto before = meshes();
    Session().History().OpenTransaction();
    FirstLevel().Walls()[0]->SetDepth(.3f);
    Session().History().CommitTransaction();
    driver.Frames(2);
    const auto after = meshes();
    int redrawn = 0;
    for (size_t i = 0; i < after.size(); i++) redrawn += after[i] != before[i];
    // The wall itself and one at each end make three; a fourth may meet it where two rooms join.
    // More would mean that walls are redrawn which the change doesn't touch.
    EXPECT_GE(redrawn, 3);
    EXPECT_LE(redrawn, 4);
}

TEST_F(PlanViewTest, ARoomIsRemovedWithTheWallsThatOnlyItHas) {
    OpenPlan(2);
    AbstractController::For<AbstractRoomController>(&RoomNumber(0))->Remove();
    EXPECT_EQ(FirstLevel().Rooms().Count(), 1);
    // Two rooms have seven walls, as they share one. Three belong to the first room alone and go;
    // the shared one stays and closes the second room.
    EXPECT_EQ(FirstLevel().Walls().Count(), 4);
    Session().History().Undo();
    EXPECT_EQ(FirstLevel().Rooms().Count(), 2);

    // One that stands within another one.
    const Vec2 corners[] = {{1, 1}, {3, 1}, {3, 3}, {1, 3}};
    // The remainder leads from the last corner back to the first. Only this fourth wall closes the
    // ring, which makes the third room.
    for (int i = 0; i < 4; i++)
        ASSERT_TRUE(PlanEdit::Try([&] {
            PlanEdit edit(*BaseEditorView::ViewLevel());
            const auto wall = ProjectHelper::CreateWall(corners[i], corners[(i + 1) % 4], 3, .1f, nullptr, true, true);
            FirstLevel().Walls().Add(wall);
            return edit.Apply({.wall = wall, .isDrawn = true});
        }));
    ASSERT_EQ(FirstLevel().Rooms().Count(), 3);
    AbstractController::For<AbstractRoomController>(&RoomNumber(2))->Remove();
    EXPECT_EQ(FirstLevel().Rooms().Count(), 2);
    // All four inner walls are gone and the seven of the two outer rooms remain, including those
    // of the room around it.
    EXPECT_EQ(FirstLevel().Walls().Count(), 7);
}

TEST_F(PlanViewTest, WhoViewsARoomStillViewsItWhenAnotherOneGoes) {
    OpenPlan(3);
    // Held by reference, because its index changes from 1 to 0 when the first room is removed.
    const Ref<Room> viewed = &RoomNumber(1);
    View().SetViewRoom(AbstractController::For<AbstractRoomController>(viewed.Get()));
    AbstractController::For<AbstractRoomController>(&RoomNumber(0))->Remove();
    driver.Frames(2);
    EXPECT_EQ(&BaseEditorView::ViewRoom()->GetRoom(), viewed.Get());
}

TEST_F(PlanViewTest, ShowsACeilingOrAWallFromTheFront) {
    auto project = PlanOfRooms(2);
    const Ref<AbstractPlain> ceiling = project->building->Levels()[0]->Rooms()[0]->Ceiling();
    OpenPlan(2);
    const auto show = [&](Ref<AbstractPlain> plain) {
        // The surface to show is handed over as a parameter of the screen, so it has to be set
        // before the view is switched, which is when it is read.
        App::CurrentScreen()->AddCustomParameter(Plan2DView::TargetPlainParamName, std::move(plain));
        App::CurrentScreen()->SetCurrentView<Plan2DView>(true);
        driver.Seconds(1);
    };
    show(RoomNumber(0).Ceiling());
    EXPECT_TRUE(EditorHelper::IsCeiling2D());
    EXPECT_LT(Main::MainCamera().Owner().Position().y, 0) << "from below";
    View().SetViewRoom(AbstractController::For<AbstractRoomController>(&RoomNumber(1)));
    // Another room was chosen while a ceiling was in view, so the view goes on to that room's
    // ceiling instead of returning to the floor.
    EXPECT_EQ(View().ActivePlain()->Domain(), RoomNumber(1).Ceiling()) << "the next room's ceiling";

    show(FirstLevel().Walls()[0]->Front());
    EXPECT_TRUE(EditorHelper::IsWall2D());
    // The camera looks level at a wall, so its direction has next to no vertical part.
    EXPECT_LT(std::abs(Main::MainCamera().Owner().Forward().y), .01f);
}

TEST_F(PlanViewTest, AnUndoOnAnotherFloorLeavesTheWallInView) {
    const auto project = PlanOfRooms(2), other = PlanOfRooms(2);
    const Ref<Level> upper = other->building->Levels()[0];
    // Taken out of its own project first, so that the level belongs to only one building when it
    // is added here.
    other->building->Levels().Remove(upper);
    project->building->Levels().Add(upper);
    Open(project, "ScreenView=Plan2DView");
    // Done after opening, so that it is in the history and the undo below has a change on the
    // upper floor to take back.
    upper->Walls()[0]->SetHeight(1);
    driver.Frames(2);
    const Ref<WallSide> face = FirstLevel().Walls()[0]->Front();
    App::CurrentScreen()->AddCustomParameter(Plan2DView::TargetPlainParamName, Ref<AbstractPlain>(face));
    App::CurrentScreen()->SetCurrentView<Plan2DView>(true);
    driver.Seconds(1);
    Session().History().Undo();
    EXPECT_NE(upper->Walls()[0]->Height(), 1);
    EXPECT_EQ(EditorHelper::ViewedWallSide(), face);
}

TEST_F(PlanViewTest, AHouseOpensOnTheFloorThatWasLeftAndIsNeverLeftInTheCellar) {
    const auto project = PlanOfRooms(2);
    auto& levels = project->building->Levels();
    for (int i = 0; i < 2; i++) {
        const auto other = PlanOfRooms(2);
        const Ref<Level> level = other->building->Levels()[0];
        other->building->Levels().Remove(level);
        levels.Add(level);
    }
    // The lowest of the three floors becomes the cellar, so the house must open on index 1
    // although index 0 comes first.
    levels[0]->SetIsLowerLevel(true);
    const Ref<Level> ground = levels[1], upper = levels[2];
    Open(project, "ScreenView=Plan2DView");
    EXPECT_EQ(EditorHelper::ViewedLevel(), ground);
    BaseEditorView::SetViewLevel(*AbstractController::For<LevelController>(upper.Get()));
    driver.Seconds(1);
    const auto stored = Session().CreateProject();
    // Marks the session as having nothing to save before it is replaced by the stored project.
    Session().SetIsModified(false);
    Open(stored);
    EXPECT_EQ(EditorHelper::ViewedLevel(), upper);
    levels.Remove(upper);
    // With the viewed floor gone the view has to choose another one. Both the cellar and the
    // ground floor are left, and it must take the latter.
    EXPECT_EQ(EditorHelper::ViewedLevel(), ground);
}

}  // namespace
}  // namespace app
