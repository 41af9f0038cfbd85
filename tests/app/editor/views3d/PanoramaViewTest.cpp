/*
 * Drives the 3D views like a user, with keys, fingers, the mouse and buttons, and checks where the
 * camera stands, what it shows and which room is viewed. A test opens a project in a view, acts,
 * lets the driver run frames or seconds until animations have ended, and then reads the camera
 * back or projects points onto the screen. The views, the main camera and the session are reached
 * through static calls, so what one view leaves behind is what the next one starts from, and
 * several tests check just that.
 */
#include "app/editor/catalog_ui/FurnitureAdding.h"
#include "app/editor/plan2d/PlanEdit.h"
#include "app/editor/plan2d/ViewSwitchCommands.h"
#include "app/editor/views3d/FirstPlace.h"
#include "app/editor/views3d/Views3D.h"
#include "document/model/Blueprint.h"
#include "engine/canvas/Rectangle.h"
#include "engine/physics/Physics.h"

using namespace app;

TEST_F(Views3D, TheViewedRoomAndTheCameraLastFromViewToView) {
    OpenIn("PanoramaView", PlanOfRooms(3));
    View().SetViewRoom(&RoomShown(2));
    driver.Seconds(1.2f);
    // Values that a fresh view wouldn't show by chance, so finding them again after the plan
    // proves that they were kept.
    View().SetFieldOfView(51.8f), View().SetHorizAngle(123);
    Switch("Plan2DView");
    EXPECT_EQ(BaseEditorView::ViewRoom(), &RoomShown(2));
    Switch("PanoramaView");
    EXPECT_EQ(BaseEditorView::ViewRoom(), &RoomShown(2));
    EXPECT_EQ(View().FieldOfView(), 51.8f);
    EXPECT_EQ(View().HorizAngle(), 123);
    EXPECT_FALSE(App::CurrentScreen()->parameters->contains("animate"));

    Switch("Plan2DView");
    // The choice of all rooms is made in the plan, so it has to travel to the 3D view as the
    // single room did.
    BaseEditorView::Current()->SetFloorplanActive();
    driver.Seconds(1.2f);
    Switch("PanoramaView");
    EXPECT_TRUE(BaseEditorView::ViewRoom()->IsLevel());

    // Left far from the defaults on purpose: neither the 200 degrees nor the .9 may reach the
    // project opened next.
    View().SetHorizAngle(200), View().SetZoomDistanceOffset(.9f);
    OpenIn("PanoramaView", PlanOfRooms(3));
    EXPECT_EQ(View().HorizAngle(), 0) << "another project starts afresh";
    EXPECT_LT(View().ZoomDistanceOffset(), .5f);
}

TEST_F(Views3D, TheFirstViewOfARoomIsFromWithinItsWalls) {
    for (const char* name :
         {"Square", "Rectangular", "Corner1", "Corner2", "Zshape", "Rounded1", "BayWindow1", "BayWindow2"}) {
        OpenIn("PanoramaView", PackagedHome(name));
        driver.Seconds(1.2f);
        // Rooms with corners and bays are among these, so standing inside the outline doesn't
        // follow from standing in the middle of its bounds.
        const auto outline = RoomShown().Shape();
        EXPECT_TRUE(VectorUtils::PolygonContainsPoint(outline, Place())) << name;
        for (size_t i = 0; i < outline.size(); i++) {
            const Vec2 start = outline[i], way = outline[(i + 1) % outline.size()] - start;
            // The nearest point of the wall is the projection onto it, held between its two ends.
            // Without the clamp a wall would count as endless, and its extension could pass close
            // to the camera in a room with corners.
            const float along = std::clamp(glm::dot(Place() - start, way) / glm::dot(way, way), 0.f, 1.f);
            EXPECT_GT(glm::distance(Place(), start + way * along), .3f) << name << " " << i;
        }
        // Of eleven looks across the picture, how many soon end at a wall.
        int close = 0;
        for (int i = 0; i <= 10; i++) {
            const Vec3 way =
                Main::MainCamera().ScreenRay(Vec2(float(i) / 10, .5f) * Main::MainCamera().PixelSize()).direction;
            // The height is dropped and the way normalized again, so the point lies 1.5 ahead on
            // the plan however much the camera is tilted.
            const Vec2 ahead = Place() + Normalized(Vec2(way.x, way.z)) * 1.5f;
            // Adds one for a point outside the outline. Two of the eleven may be, at the edges of
            // a picture for example.
            close += !VectorUtils::PolygonContainsPoint(outline, ahead);
        }
        EXPECT_LE(close, 2) << name << ": a wall is in the way";
    }
}

TEST_F(Views3D, TheFirstViewOfARoomIsWideWhateverTheCameraShowedBefore) {
    OpenIn("Plan2DView", PlanOfRooms());
    Main::MainCamera().fieldOfView = 60;  // as the program starts, or as another project left it
    Switch("PanoramaView");
    EXPECT_EQ(View().FieldOfView(), View().MaxFieldOfView());
}

TEST_F(Views3D, TheFirstViewOfAllRoomsIsFromAboveAsInThePlan) {
    // The asserts leave just this lambda, so the steps after a failed one still run.
    const auto expectAllInSight = [](const char* when) {
        ASSERT_TRUE(BaseEditorView::ViewRoom()->IsLevel()) << when;
        for (int i = 0; i < FirstLevel().Rooms().Count(); i++) {
            // The middle of the room on the floor, projected to the screen. A level whose rooms
            // are partly cut off still passes as long as their middles are seen.
            const Vec2 middle = FirstLevel().Rooms()[i]->Center(), place = OnScreen({middle.x, 0, middle.y});
            EXPECT_TRUE(Rect(0, 0, Camera::ScreenSize().x, Camera::ScreenSize().y).Contains(place)) << when << " " << i;
        }
        EXPECT_GT(Eye().Position().y, FirstLevel().Height()) << when;
        // Seen from above, the picture's upper edge points along z as it does in the plan. A
        // camera turned by 180 degrees would give about -1.
        EXPECT_GT(Eye().Up().z, .99f) << when << ": turned against the plan";
    };
    // Only the second has a door that leads out.
    for (const auto& project : {PlanOfRooms(2, 2), PackagedHome("Tutorial")}) {
        OpenIn("Plan2DView", project);
        Switch("PanoramaView");
        expectAllInSight("opened");
        Switch("Plan2DView");
        // The second way into the same view: a single room was looked at first, and then all rooms
        // were chosen in the plan.
        BaseEditorView::Current()->SetViewRoom(&RoomShown(1));
        BaseEditorView::Current()->SetFloorplanActive();
        driver.Seconds(1.2f);
        Switch("PanoramaView");
        expectAllInSight("back from a room");
        // The swipe may turn the camera but must not bring it down among the walls.
        Flick();
        driver.Seconds(4);
        EXPECT_GT(Eye().Position().y, FirstLevel().Height()) << "turned quickly";
    }
}

// It isn't seen there.
TEST_F(Views3D, APictureUnderThePlanLeavesTheFirstViewAsItIs) {
    std::vector<Vec3> places;
    // Two runs that differ in nothing but the picture, so any difference between the two places
    // comes from it.
    for (const bool isTraced : {false, true}) {
        const auto project = PlanOfRooms(2, 2);
        if (isTraced) project->building->Levels()[0]->SetBlueprint(Make<Blueprint>(60.f, 0.f, 60.f));
        OpenIn("Plan2DView", project);
        Switch("PanoramaView");
        places.push_back(Eye().Position());
    }
    EXPECT_LT(glm::distance(places[0], places[1]), .01f);
}

TEST_F(Views3D, AStoredViewOfARoomWithCornersComesBack) {
    OpenIn("PanoramaView", PackagedHome("Zshape"));
    driver.Seconds(1.2f);
    const Vec2 place = Place();
    const float angle = View().HorizAngle();
    const auto project = PackagedHome("Zshape");
    // The position is saved from the running view into a fresh copy of the same home, which is
    // then opened in its place. Place and angle were read before, because opening replaces the
    // view's state.
    project->initialCameraPosition = View().SavePosition();
    OpenIn("PanoramaView", project);
    driver.Seconds(1.2f);
    EXPECT_AT(Place(), place.x, place.y);
    EXPECT_NEAR(View().HorizAngle(), angle, .01f);
}

TEST_F(Views3D, TheFirstViewOfARoomShowsTheSofaThatWasJustPutThere) {
    OpenIn("Plan2DView", PackagedHome("Rectangular"));
    const auto sofa = Put("702", *RoomNumber().Floor(), {2.6f, .6f});  // beside the door
    driver.Seconds(1);
    Switch("PanoramaView");
    const Vec3 middle = AbstractController::For<DraggableFurnitureController>(sofa.Get())->GetBoxCenter();
    const Vec2 place = OnScreen(middle), screen = Main::MainCamera().PixelSize();
    EXPECT_TRUE(Rect(0, 0, screen.x, screen.y).Contains(place)) << place.x << " " << place.y;
    // A point behind the camera can also be projected into the screen's rectangle, so the depth is
    // checked too.
    EXPECT_GT(Main::MainCamera().WorldToScreen(middle).z, 0);
}

// It doesn't stand in them, where they would be hidden.
TEST_F(Views3D, TheFirstViewOfAKitchenShowsItsWallCabinets) {
    // Each of the four walls in turn, in a new project, since the first view may favour one
    // direction.
    for (const Vec3 direction : {kForward, -kForward, kRight, -kRight}) {
        OpenIn("Plan2DView", PlanOfRooms(1, 1, 3));
        std::vector<Ref<Furniture>> cabinets;
        for (const float x : {-.8f, 0.f, .8f}) cabinets.push_back(Put("842", Face(direction).Side(), {x, 1.3f}));
        driver.Seconds(1);
        Switch("PanoramaView");
        for (const auto& each : cabinets)
            EXPECT_TRUE(Shown(each).IsShownIn3D()) << direction.x << " " << direction.z << ", " << each->Position().X;
    }
}

TEST_F(Views3D, ACarIsSeenAlsoInAGarageWithoutRoomToStandBack) {
    OpenIn("Plan2DView", PackagedHome("Rectangular"));
    const auto car = Put("928", *RoomNumber().Floor(), {2.4f, 1.9f}, 90);
    driver.Seconds(1);
    Switch("PanoramaView");
    EXPECT_TRUE(AbstractController::For<DraggableFurnitureController>(car.Get())->IsShownIn3D());
}

TEST_F(Views3D, ANotchOfTheWheelIsAsLongWhateverTheFrame) {
    OpenIn("WalkView", PlanOfRooms());
    // A very short and a very long frame. A step multiplied by the frame's length would differ
    // more than tenfold between them.
    for (const float frame : {1 / 144.f, 1 / 10.f}) {
        StandAt({2, 2}, 0);
        // A frame of that length is run first, so that it is the current one when the wheel turns.
        Frame::Run(frame);
        Walk().OnPinch({.delta = 10});
        // From 2 to 2.2: a delta of 10 is .2 of the way forward, in both runs.
        EXPECT_NEAR(Place().y, 2.2f, .01f);
    }
    Switch("PanoramaView");
    int notches = 0;
    // The limit of 200 ends the loop should the zoom not move at all; the check below then fails
    // instead of hanging.
    for (; View().ZoomDistanceOffset() < PanoramaView::MaxZoomInFactor && notches < 200; notches++)
        View().OnPinch({.delta = 10}), Frame::Run(1 / 144.f);
    EXPECT_LT(notches, 60);
}

TEST_F(Views3D, AnUprightScreenShowsAllRoomsToo) {
    // The size is shared by the views, so it is kept here and put back at the end.
    const Vec2 size = Camera::ScreenSize();
    Camera::SetScreenSize({412, 892});
    const auto expectAllInSight = [](const char* when) {
        for (const Vec2 corner : BaseEditorView::ViewRoom()->Shape()) {
            // The upper ends of the corners: seen from above they are nearer to the camera and lie
            // further out in the picture than the floor does.
            const Vec2 place = OnScreen({corner.x, FirstLevel().Height(), corner.y});
            // The screen is 412 by 892, so this allows one pixel on each side.
            EXPECT_TRUE(Rect(-1, -1, 414, 894).Contains(place)) << when << " " << place.x << " " << place.y;
        }
    };
    for (const char* view : {"PanoramaView", "WalkView"}) {
        OpenIn(view, PackagedHome("Tutorial"));
        BaseEditorView::Current()->SetViewRoom(&RoomShown(1));
        driver.Seconds(2);
        BaseEditorView::Current()->SetFloorplanActive();
        driver.Seconds(2);
        // Compared as a string, because two char pointers would be compared by address.
        if (view == std::string("WalkView")) Switch("PanoramaView");
        ASSERT_TRUE(BaseEditorView::ViewRoom()->IsLevel());
        expectAllInSight(view);
    }
    Switch("Plan2DView");
    // Forgets how the view was left, so that what follows is a first view from the plan and not a
    // return.
    PanoramaView::Reset();
    Switch("PanoramaView");
    expectAllInSight("from the plan");
    Camera::SetScreenSize(size);
}

TEST_F(Views3D, AnUndoInAnotherRoomOrBehindOnesBackIsSeen) {
    for (const char* view : {"PanoramaView", "WalkView"}) {
        SCOPED_TRACE(view);
        OpenIn("PanoramaView", PlanOfRooms(2));
        BaseEditorView::Current()->SetViewRoom(&RoomShown(0)), driver.Seconds(1.2f);
        const auto chair = Put("421", *RoomNumber(0).Floor(), {1, 1});
        Session().selection->Set(chair);
        // Two steps, to 3 and then to 2. With the adding at 1 before them, the history holds three
        // places of the chair.
        for (const float x : {3.f, 2.f}) Change([&] { chair->SetPosition({x, 1}); });
        BaseEditorView::Current()->SetViewRoom(&RoomShown(1)), driver.Seconds(1.2f);
        if (view == std::string("WalkView")) {
            Switch(view);
            const Vec3 middle = RoomShown(1).Floor()->Center3();
            // Put in the middle of the other room, with the chair's room not in sight.
            StandAt({middle.x, middle.z}, 0);
        }
        ASSERT_EQ(BaseEditorView::ViewRoom(), &RoomShown(1));
        // In front of the camera and within the screen; walls between them aren't considered.
        const auto isSeen = [](Vec3 point) {
            const Vec3 place = Main::MainCamera().WorldToScreen(point);
            return place.z > 0 && Rect(0, 0, Camera::ScreenSize().x, Camera::ScreenSize().y).Contains(Vec2(place));
        };
        // Where the chair is after each undo: it stands at 2, the first step back brings it to 3,
        // and the second to 1.
        for (const Vec3 place : {Vec3(3, .5f, 1), Vec3(1, .5f, 1)}) {
            // Without this the test could pass with a camera that doesn't move.
            ASSERT_FALSE(isSeen(place));
            driver.Press(Key::Z, true), driver.Seconds(2.5f);
            EXPECT_TRUE(isSeen(place));
            EXPECT_EQ(ViewName(), view);
            EXPECT_EQ(BaseEditorView::ViewRoom(), &RoomShown(0));
            EXPECT_EQ(Session().selection->Get(), chair);
            // Turns away from the chair. In the second round its room is already the viewed one,
            // and the undo has to bring it into sight behind one's back.
            View().StartCameraAnimation([] { View().SetHorizAngle(45); }, .5f), driver.Seconds(1);
        }
    }
}

TEST_F(Views3D, TheRoomOfAnItemWhoseAddingIsUndoneIsShown) {
    for (const char* view : {"PanoramaView", "WalkView"}) {
        SCOPED_TRACE(view);
        OpenIn("PanoramaView", PlanOfRooms(2));
        const auto chair = Put("421", *RoomNumber(0).Floor(), {1, 1});
        BaseEditorView::Current()->SetViewRoom(&RoomShown(1)), driver.Seconds(1.2f);
        if (view == std::string("WalkView")) Switch(view);
        ASSERT_EQ(BaseEditorView::ViewRoom(), &RoomShown(1));
        // The adding is the last step of the history, so the undo removes the chair itself.
        driver.Press(Key::Z, true), driver.Seconds(2.5f);
        // The item has no controller any more. What is to be shown has to be known without it, and
        // the check below uses the place where it stood.
        EXPECT_FALSE(AbstractController::For<AbstractController>(chair.Get()));
        EXPECT_EQ(BaseEditorView::ViewRoom(), &RoomShown(0));
        EXPECT_EQ(ViewName(), view);
        const Vec3 place = Main::MainCamera().WorldToScreen({1, .5f, 1});
        EXPECT_TRUE(place.z > 0 && Rect(0, 0, Camera::ScreenSize().x, Camera::ScreenSize().y).Contains(Vec2(place)));
    }
}

TEST_F(Views3D, TheRoomOfWhatComesBackOrIsPaintedByAStepIsShown) {
    for (const char* view : {"PanoramaView", "WalkView"}) {
        SCOPED_TRACE(view);
        OpenIn("PanoramaView", PlanOfRooms(2));
        const auto floor = RoomNumber(0).Floor();
        // The bed is added before the steps that are taken back and stays where it is, so it can
        // be selected in each round.
        const auto chair = Put("421", *floor, {1, 1}), bed = Put("421", *RoomNumber(1).Floor(), {6, 1});
        Change([&] { floor->Furniture().Remove(chair); });
        Change([&] { floor->SetMaterial(Make<MaterialData>()); });
        const auto other = Put("421", *floor, {2, 1});
        Change([&] { other->SetPosition({2, 2}); });
        if (view == std::string("WalkView")) Switch(view);
        // Four undos take back the move of the other chair, its adding, the floor's material and
        // the removal of the first chair. Four redos then do the same steps forward. The adding of
        // the bed isn't reached.
        for (const bool isBack : {true, true, true, true, false, false, false, false}) {
            // Goes to the other room before each step, so that each one has to lead back to room 0
            // by itself.
            BaseEditorView::Current()->SetViewRoom(&RoomShown(1)), driver.Seconds(1.2f);
            Session().selection->Set(bed);
            ASSERT_EQ(BaseEditorView::ViewRoom(), &RoomShown(1));
            driver.Press(isBack ? Key::Z : Key::Y, true), driver.Seconds(2.5f);
            EXPECT_EQ(BaseEditorView::ViewRoom(), &RoomShown(0));
            EXPECT_NE(Session().selection->Get(), bed) << "Delete would take it unseen";
        }
    }
}

TEST_F(Views3D, InAPlanThatShowsOneRoomTheOtherOneComesIntoSightWithItsStep) {
    OpenIn("Plan2DView", PlanOfRooms(3));
    // Placed in the third room and removed again, so that the undo brings it back while the second
    // room is viewed.
    const auto chair = Put("421", *RoomNumber(2).Floor(), {11, 1});
    Change([&] { RoomNumber(2).Floor()->Furniture().Remove(chair); });
    BaseEditorView::Current()->SetViewRoom(&RoomShown(1)), driver.Seconds(1);
    const auto isSeen = [] {
        return Rect(0, 0, Camera::ScreenSize().x, Camera::ScreenSize().y).Contains(OnScreen({11, 0, 1}));
    };
    // Zooms in around a point of the second room until the chair's place has left the screen, with
    // at most 40 notches. The assert after it makes sure that this was reached.
    for (int i = 0; i < 40 && isSeen(); i++) driver.Wheel({0, 1}, OnScreen({5, 0, 2})), driver.Seconds(.2f);
    ASSERT_FALSE(isSeen());
    driver.Press(Key::Z, true), driver.Seconds(2);
    EXPECT_EQ(BaseEditorView::ViewRoom(), &RoomShown(2));
    EXPECT_TRUE(isSeen());
}

TEST_F(Views3D, FromARoomToAllRoomsAndDownIntoAnother) {
    OpenIn("PanoramaView", PlanOfRooms(2));
    ASSERT_FALSE(BaseEditorView::ViewRoom()->IsLevel());
    ASSERT_TRUE(driver.Tap(I18n::Translate("#RoomAllMany")));
    driver.Seconds(1.5f);
    EXPECT_TRUE(BaseEditorView::ViewRoom()->IsLevel());
    EXPECT_EQ(View().VertAngle(), 90);

    // The opposite side of that wall belongs to no room, so panning to it must leave all rooms in
    // view.
    View().PanToController(*Face(kForward, 1).Opposite(), Vec3(0), true);
    EXPECT_TRUE(BaseEditorView::ViewRoom()->IsLevel()) << "the outside of the house leads nowhere";
    Switch("PanoramaView");

    // Cabinets on two walls facing each other take away places that would otherwise do for
    // standing.
    for (const Vec3 way : {kForward, -kForward}) Put("842", Face(way, 1).Side(), {0, 1.6f});
    driver.TapAt(OnScreen(RoomShown(1).Floor()->Center3()));
    driver.Seconds(2);
    EXPECT_EQ(BaseEditorView::ViewRoom(), &RoomShown(1));
    DoubleTap(RoomShown(1).Floor()->Center3());
    EXPECT_EQ(ViewName(), "PanoramaView");
    // Eye height inside a room, no longer the height from which all rooms were seen.
    EXPECT_NEAR(Eye().Position().y, 1.65f, .01f);
    // Asks for the same room and eye height as the camera has, so the wall cabinets hanging there
    // count as obstacles.
    EXPECT_TRUE(FirstPlace(RoomShown(1), Eye().Position().y).IsFree(Place())) << "not behind the cabinet";
}

TEST_F(Views3D, UpstairsLookingUpLeadsNoneBelowTheFloor) {
    for (const float height : {2.5f, 2.6f, 2.743f, 3.f}) {
        const auto project = PlanOfRooms(2), other = PlanOfRooms(2);
        // Held by a reference of its own, since it is taken out of its project on the next line
        // and put on top of the first one after that.
        const Ref<Level> upper = other->building->Levels()[0];
        other->building->Levels().Remove(upper);
        // The lower level's height decides at what altitude the upper floor lies, so it is set
        // before the project is opened.
        project->building->Levels()[0]->SetHeight(height);
        project->building->Levels().Add(upper);
        OpenIn("PanoramaView", project);
        BaseEditorView::SetViewLevel(*Session().building->Levels().All<LevelController>()[1]);
        driver.Seconds(1.5f);
        for (const float tilt : {20.f, -20.f, -30.f, -45.f}) {
            // An offset of -1 is the far end from zooming in. Combined with a look upwards, the
            // orbit would carry the camera down through the floor.
            View().StartCameraAnimation([&] { View().SetVertAngle(tilt), View().SetZoomDistanceOffset(-1); }, .1f);
            driver.Seconds(.3f);
            // The eye has to stay at least 9 cm above the upper floor, whatever the height of the
            // rooms below.
            EXPECT_GT(Eye().Position().y, BaseEditorView::ViewLevel()->GetAltitude() + .09f)
                << tilt << " degrees, above rooms of " << height << " m";
        }
    }
}

TEST_F(Views3D, AnotherFloorsBunkBedIsShownAlsoWhereTheCameraStood) {
    const auto project = PlanOfRooms(1, 1, 3);
    project->building->Levels().Add(Clone(*project->building->Levels()[0]));
    OpenIn("PanoramaView", project);
    LevelController& upper = *Session().building->Levels().All<LevelController>()[1];
    // Put on the upper floor while the lower one is still viewed. The camera learns of the bed
    // only with the change of level, when its place may be where the bed now is.
    const auto bed = Put("804", *upper.GetLevel().Rooms()[0]->Floor(), {.75f, 1.35f}, 90);
    View().SetHorizAngle(90);
    BaseEditorView::SetViewLevel(upper);
    driver.Seconds(1.5f);
    EXPECT_TRUE(AbstractController::For<DraggableFurnitureController>(bed.Get())->IsShownIn3D());
}

TEST_F(Views3D, AnotherFloorShowsTheRoomAboveAlsoWhereTheCameraStandsBeyondTheWall) {
    const auto project = PlanOfRooms(3, 3, 3);
    project->building->Levels().Add(Clone(*project->building->Levels()[0]));
    OpenIn("PanoramaView", project);
    const auto levels = Session().building->Levels().All<LevelController>();
    // The upper level is a clone, so the same index means the room right above. (4.5, 4.5) lies in
    // the middle one of three by three rooms.
    const int middle = FirstLevel().Rooms().IndexOf(levels[0]->Plan().RoomAt({4.5f, 4.5f}).Get());
    BaseEditorView::Current()->SetViewRoom(&RoomShown(middle));
    driver.Seconds(1.5f);
    // Up and down again at each angle, so that a change of level starts from either storey,
    // wherever the orbit has put the camera.
    for (const float angle : {0.f, 45.f, 90.f, 180.f})
        for (const int storey : {1, 0}) {
            View().StartCameraAnimation([&] { View().SetHorizAngle(angle); }, .1f);
            driver.Seconds(.3f);
            BaseEditorView::SetViewLevel(*levels[size_t(storey)]);
            driver.Seconds(1.5f);
            // The room is compared and not the camera's place, which may lie beyond the room's
            // wall and over a neighbour.
            ASSERT_EQ(&BaseEditorView::ViewRoom()->GetRoom(), levels[size_t(storey)]->GetLevel().Rooms()[middle])
                << angle << " degrees, to storey " << storey;
        }
}

TEST_F(Views3D, AFloorThatComesBackHidesTheNextOnesWindows) {
    const auto project = PackagedHome("Tutorial"), other = PackagedHome("Tutorial");
    const Ref<Level> lower = project->building->Levels()[0], upper = other->building->Levels()[0];
    other->building->Levels().Remove(upper);
    project->building->Levels().Add(upper);
    OpenIn("PanoramaView", project);
    BaseEditorView::SetViewLevel(*AbstractController::For<LevelController>(upper.Get()));
    // The viewed upper level stays alone until the undo brings back this one beneath it.
    project->building->Levels().Remove(lower);
    driver.Seconds(1);
    View().StartCameraAnimation([&] { View().SetVertAngle(90), View().SetZoomDistanceOffset(-1); }, .1f);
    driver.Seconds(1);
    Session().History().Undo();
    driver.Frames(1);  // the camera may have nowhere to go, so that nothing asks again
    // The undo has to lead the view to the level that returned; the upper one is then the one to
    // be hidden.
    ASSERT_EQ(EditorHelper::ViewedLevel(), lower);
    int reveals = 0;
    for (const Wall* wall : upper->Walls())
        for (const auto& side : {wall->Front(), wall->Back()})
            for (const Opening* opening : side->Openings()) {
                const auto reveal = AbstractController::For<AbstractController>(opening)->Owner().Find("reveal");
                // An opening without such a part is passed over. The count at the end keeps the
                // test from passing when none was found.
                if (!reveal) continue;
                reveals++;
                // Not seen any more, but still casting its shadow.
                EXPECT_EQ(reveal->Get<MeshRenderer>()->Shadows(), ShadowMode::Only);
            }
    EXPECT_GT(reveals, 0);
}

TEST_F(Views3D, TheOldestProjectsCircleTheCenterOfMass) {
    for (const int revision : {2, 11}) {
        const auto project = PackagedHome("Corner2");
        // A stored position that holds hardly more than a height and a field of view, in a project
        // that claims this revision.
        project->revision = revision, project->initialCameraPosition = Make<CameraPosition>();
        project->initialCameraPosition->personHeight = 1.6f, project->initialCameraPosition->fieldOfView = 80;
        OpenIn("PanoramaView", project);
        // Zoomed in fully the camera stands on the point around which it turns, so its place tells
        // which center is used.
        View().StartCameraAnimation([] { View().SetZoomDistanceOffset(1); }, .1f);
        driver.Seconds(.3f);
        const OrbitRoom room(RoomShown().Shape(), 3);
        // The two centers have to lie apart in this room, or the check below couldn't tell them
        // from each other.
        ASSERT_GT(glm::distance(room.Center(), room.CenterOfMass()), .05f);
        const Vec2 center = revision == 2 ? room.CenterOfMass() : room.Center();
        EXPECT_AT(Place(), center.x, center.y);
    }
}

TEST_F(Views3D, AfterAFlickOrAPinchTheCameraComesToRest) {
    OpenIn("PanoramaView", PlanOfRooms());
    Flick();
    driver.Frames(3);
    EXPECT_FALSE(View().Stopped());
    driver.Seconds(4);
    EXPECT_TRUE(View().Stopped());

    // The fingers start 200 pixels apart and move 3 outwards each per frame, so after 15 frames
    // they are at 455 and 745, 290 apart.
    Input::FingerDown(1, {500, 400}), Input::FingerDown(2, {700, 400}), driver.Frames();
    for (int i = 1; i <= 15; i++)
        Input::FingerMove(1, {500 - 3 * i, 400}), Input::FingerMove(2, {700 + 3 * i, 400}), driver.Frames();
    // Read before the fingers are lifted. What changes after this is the glide alone.
    const float before = View().FieldOfView();
    Input::FingerUp(1, {455, 400}), Input::FingerUp(2, {745, 400});
    driver.Seconds(2);
    EXPECT_NE(View().FieldOfView(), before) << "it glides on";
    EXPECT_TRUE(View().Stopped());
}

TEST_F(Views3D, TheFingerThatStaysAfterAPinchTurnsNothingAtOnce) {
    for (const char* view : {"PanoramaView", "WalkView"}) {
        OpenIn(view, PlanOfRooms());
        Input::FingerDown(0, {500, 400}), Input::FingerDown(1, {600, 400}), driver.Frames();
        // One finger rests and the other goes from 600 to 825: a pinch whose middle wanders
        // although the resting finger did nothing.
        for (int i = 1; i <= 15; i++) Input::FingerMove(1, {600 + 15 * i, 400}), driver.Frames();
        const float before = View().HorizAngle();
        Input::FingerUp(1, {825, 400}), driver.Frames(3);
        // Two pixels by the finger that stayed. Were its move measured from the pinch's middle,
        // the camera would jump.
        Input::FingerMove(0, {502, 400}), driver.Frames(3);
        Input::FingerUp(0, {502, 400}), driver.Seconds(1);
        // The shorter way between two headings, with a wrap into 0 to 360: from 359 to 1 it is
        // -358 + 180 = -178, wrapped 182, less 180 gives 2 degrees and not -358.
        EXPECT_NEAR(WrapDegrees(View().HorizAngle() - before + 180) - 180, 0, 1) << view;
    }
}

TEST_F(Views3D, ASwipeThatBeginsWhileTheCameraGlidesTurnsItAfterwards) {
    for (const char* view : {"PanoramaView", "WalkView"}) {
        OpenIn(view, PlanOfRooms());
        // Two frames are run, so the glide is under way when the finger comes down.
        View().StartCameraAnimation([] { View().SetHorizAngle(45); }, .5f), driver.Frames(2);
        Input::FingerDown(0, {300, 400}), driver.Frames();
        float atRest = 0;
        for (int i = 1; i <= 80; i++) {
            Input::FingerMove(0, {300 + 4 * i, 400}), driver.Frames();
            // Noted when the glide should be over. The 35 steps that follow are 140 pixels of
            // swiping, and they have to turn the camera.
            if (i == 45) atRest = View().HorizAngle();
        }
        EXPECT_GT(std::abs(WrapDegrees(View().HorizAngle() - atRest + 180) - 180), 3) << view;
        Input::FingerUp(0, {620, 400}), driver.Seconds(1);
    }
}

TEST_F(Views3D, AFlickThatIsOverInAFrameTurnsTheCamera) {
    for (const char* view : {"PanoramaView", "WalkView"}) {
        OpenIn(view, PlanOfRooms());
        const float before = View().HorizAngle();
        // Down and 150 pixels along before a frame is run, and up again by the next. The movement
        // must not be lost because the views saw no frame between the two.
        Input::FingerDown(1, {300, 400}), Input::FingerMove(1, {450, 402}), driver.Frames();
        Input::FingerUp(1, {450, 402}), driver.Frames();
        EXPECT_GT(std::abs(WrapDegrees(View().HorizAngle() - before + 180) - 180), 5) << view;
    }
}

TEST_F(Views3D, ATurnedScreenShowsHalfwayBetweenTheSameHeightAndTheSameWidth) {
    Camera::SetScreenSize({540, 960});
    OpenIn("PanoramaView", PlanOfRooms());
    View().SetFieldOfView(60);
    Camera::SetScreenSize({960, 540});
    driver.Frames(5);
    // The same height would leave 60 degrees and the same width about 20.7. The tangents of the
    // half angles are .577 and .183; their geometric mean, .325, gives about 36 degrees.
    EXPECT_NEAR(View().FieldOfView(), 35.99f, .01f);
    Camera::SetScreenSize({540, 960});
    driver.Frames(5);
    EXPECT_NEAR(View().FieldOfView(), 60, .01f) << "turned back";

    Switch("Plan2DView");
    // The view isn't there to notice the turn, so it has to make up for it when it is shown again.
    Camera::SetScreenSize({960, 540});
    driver.Frames(5);
    Switch("PanoramaView");
    EXPECT_NEAR(View().FieldOfView(), 35.99f, .01f) << "turned while the plan was shown";
}

TEST_F(Views3D, APanoramaIsTakenFromTheMiddleOfTheRoom) {
    OpenIn("WalkView", PlanOfRooms());
    // Away from the middle and turned, so that both the way there and the way back can be seen.
    StandAt({1, 1}, 45);
    PanoramaView::SwitchToPanoramaPhoto(true);
    driver.Seconds(1.2f);
    EXPECT_AT(Place(), 2, 2);
    PanoramaView::SwitchToPanoramaPhoto(false);
    driver.Seconds(1.2f);
    EXPECT_AT(Place(), 1, 1);

    Switch("PanoramaView");
    // Four values unlike the defaults, as the photo is taken in another view and they must outlive
    // the switch there and back.
    View().SetHorizAngle(70), View().SetVertAngle(20), View().SetZoomDistanceOffset(.3f), View().SetFieldOfView(55);
    PanoramaView::SwitchToPanoramaPhoto(true);
    driver.Seconds(1.2f);
    EXPECT_EQ(ViewName(), "WalkView");
    PanoramaView::SwitchToPanoramaPhoto(false);
    ASSERT_EQ(ViewName(), "PanoramaView") << "back to what was framed";
    driver.Seconds(1.2f);
    // The angles come back by an animation and are compared with a tolerance; offset and field of
    // view must be exactly what was set.
    EXPECT_NEAR(View().HorizAngle(), 70, .1f);
    EXPECT_NEAR(View().VertAngle(), 20, .1f);
    EXPECT_EQ(View().ZoomDistanceOffset(), .3f);
    EXPECT_EQ(View().FieldOfView(), 55);
}

TEST_F(Views3D, FromAboveAllRoomsAPanoramaIsTakenFromTheMiddleOfOne) {
    OpenIn("Plan2DView", PlanOfRooms(2, 2));
    Switch("PanoramaView");
    // Makes sure that no single room is viewed when the photo is asked for, so that one has to be
    // picked.
    ASSERT_TRUE(BaseEditorView::ViewRoom()->IsLevel());
    PanoramaView::SwitchToPanoramaPhoto(true);
    driver.Seconds(1.2f);
    ASSERT_FALSE(BaseEditorView::ViewRoom()->IsLevel());
    // Read after the switch, because the test doesn't prescribe which of the four rooms is taken.
    const Vec2 middle = BaseEditorView::ViewRoom()->GetRoom().Center();
    EXPECT_AT(Place(), middle.x, middle.y);
}

TEST_F(Views3D, OneFirstStandsClearOfALampThatHangsLow) {
    const auto project = PlanOfRooms();
    OpenIn("WalkView", project);
    // Lowered, so that the lamp hangs within the way of someone standing in the middle.
    Change([] { RoomShown().GetRoom().SetHeight(2.3f); });
    Change([] { RoomShown().Ceiling()->AddDefaultLight(); });
    ASSERT_EQ(RoomNumber().Ceiling()->Furniture().Count(), 1);
    PanoramaView::SwitchToPanoramaPhoto(true);
    driver.Seconds(1.2f);
    // The middle is (2, 2). The camera has to step aside by more than .3 and yet stay within 1.2
    // of it.
    EXPECT_GT(glm::distance(Place(), Vec2(2)), .3f);
    EXPECT_LT(glm::distance(Place(), Vec2(2)), 1.2f);
}

TEST_F(Views3D, TheBackKeyLeadsFromAChangedProjectToItsListAndFromThereHome) {
    OpenIn("PanoramaView", PlanOfRooms());
    // A change, so that leaving the project has something to save.
    SetHeight(2);
    driver.Press(Key::Escape);
    // Waits for the project's controller to be gone as well as for the navigation, since saving
    // may take longer than a frame.
    ASSERT_TRUE(driver.WaitFor([] { return !ProjectController::Instance() && !App::IsNavigating(); }));
    EXPECT_EQ(ViewName(), "MyProjectsView");
    driver.Seconds(4);  // the key would first close the notice that it was saved
    driver.Press(Key::Escape);
    driver.Seconds(1);
    EXPECT_EQ(ViewName(), "RoomTypesView");
}

TEST_F(Views3D, ANewRoomIsClosedIntoItsListAlsoAfterALookAtThePhotos) {
    OpenIn("PanoramaView&isNewProject=true", PlanOfRooms());
    SetHeight(2);
    // Does a step, waits until a project is loaded or not, as expected, with no navigation left,
    // and then gives notices four seconds to go away.
    const auto go = [&](auto&& way, bool isOpen) {
        way();
        ASSERT_TRUE(driver.WaitFor([=] { return EditorHelper::IsLoaded() == isOpen && !App::IsNavigating(); }));
        driver.Seconds(4);
    };
    go([] { App::Navigate("HomeAppScreen?ScreenView=MyProjectsView&photos=true"); }, false);
    // Returns to the room that was left for the photos; the key after it must still lead to the
    // list and not back to them.
    go([] { App::NavigateBack(); }, true);
    go([&] { driver.Press(Key::Escape); }, false);
    EXPECT_EQ(ViewName(), "MyProjectsView");
}

TEST_F(Views3D, OneComesBackToWhereOneStoodUnlessAWallWasDrawnThere) {
    for (const char* view : {"PanoramaView", "WalkView"})
        for (const auto& [distance, comesBack] : {std::pair(0.f, false), {.5f, false}, {2.f, true}}) {
            OpenIn(view, PlanOfRooms());
            driver.Seconds(1.2f);
            const Vec2 before = Place(), ahead = Normalized(Vec2(Eye().Forward().x, Eye().Forward().z));
            // The look turned by a quarter and scaled to .6, so the wall crosses the line of sight
            // and reaches .6 to both sides.
            const Vec2 middle = before + ahead * distance, half = Vec2(ahead.y, -ahead.x) * .6f;
            Switch("Plan2DView");
            const auto wall = ProjectHelper::CreateWall(middle - half, middle + half, 3, .1f, nullptr, false, false);
            ASSERT_TRUE(PlanEdit::Try([&] {
                // The edit is begun before the wall is added and applied after it, with the wall
                // named as what changed.
                PlanEdit edit(*BaseEditorView::ViewLevel());
                FirstLevel().Walls().Add(wall);
                return edit.Apply({wall});
            }));
            Switch(view);
            EXPECT_EQ(glm::distance(Place(), before) < .01f, comesBack) << view << " " << distance;
            const Ray look = Main::MainCamera().ScreenRay(Main::MainCamera().PixelSize() / 2.f);
            // Whether one came back or was moved, nothing may stand within 1 of the camera in the
            // middle of the picture.
            EXPECT_TRUE(Physics::RayCast(look, 1, Layers::In3D).empty()) << view << " " << distance;
        }
}

TEST_F(Views3D, AClickThatWasMeantForTheViewBeforeDoesNotLeadBackThere) {
    OpenIn("Plan2DView", PlanOfRooms());
    driver.Seconds(1);
    // While the first picture is on its way; the next frame hears of it.
    bool clicks = false;
    const auto switched = BackTo3D::Switched.Subscribe([&] { clicks = true; });
    const auto polling = Input::Polling().Subscribe([&] {
        // Takes the flag and clears it in one go, so that a single click is sent, at the first
        // polling after the switch.
        if (!std::exchange(clicks, false)) return;
        Input::MouseDown(MouseButton::Left);
        Input::MouseUp(MouseButton::Left);
    });
    ASSERT_TRUE(driver.Tap("3D view"));
    driver.Frames(5);
    ASSERT_EQ(ViewName(), "PanoramaView");

    for (const auto& [button, view] : {std::pair("Plan", "Plan2DView"), {"3D view", "PanoramaView"}}) {
        driver.Seconds(.5f);
        ASSERT_TRUE(driver.Tap(button));
        // The second press comes after the tap has already switched the view and is held for two
        // frames. It lands on the new view, which may not take it for a wish to go back.
        Input::MouseDown(MouseButton::Left);  // a double click
        driver.Frames(2);
        Input::MouseUp(MouseButton::Left);
        driver.Frames(5);
        EXPECT_EQ(ViewName(), view);
    }
}
// On a phone, or zoomed in, most of a room is beside the screen.
TEST_F(Views3D, WhatIsAddedWhereNothingInSightIsFreeIsBroughtIntoSight) {
    const auto armchair = FurnitureCatalog::GetFurniture({"Armchair"}, false).at(0)->GetVariations().at(0);
    const Rect screen{0, 0, Camera::ScreenSize().x, Camera::ScreenSize().y};
    for (const char* name : {"PanoramaView", "WalkView"}) {
        OpenIn(name, PlanOfRooms());
        const Vec3 before = Eye().Forward();
        for (int i = 0; i < 7; i++) {
            // Set again before each adding, since bringing the last armchair into sight may have
            // changed it. As little of the room as possible is then shown.
            View().SetFieldOfView(PanoramaView::MinFieldOfView);
            driver.Seconds(.5f);
            FurnitureAdding::EmulateFurnitureAdd(Camera::ScreenSize() / 2.f, armchair, true);
            driver.Seconds(2);
            const auto item = Session().selection->Get().As<Furniture>();
            // The middle of the item's box and not its position, which may lie on the floor below
            // the picture.
            const Vec3 pixels = Main::MainCamera().WorldToScreen(Shown(item).GetBoxCenter());
            EXPECT_TRUE(pixels.z > 0 && screen.Contains(Vec2(pixels))) << "number " << i << " in " << name;
        }
        // A product below .9 is a turn of more than about 26 degrees: seven armchairs can't have
        // fitted into the first narrow look.
        EXPECT_LT(glm::dot(before, Eye().Forward()), .9f) << name;
    }
}

// After a lamp has been hung, or while the camera is still on its way.
TEST_F(Views3D, WhatIsAddedWhileOneLooksUpOrTheCameraGlidesIsSeenInTheEnd) {
    const auto armchair = FurnitureCatalog::GetFurniture({"Armchair"}, false).at(0)->GetVariations().at(0);
    // Adds at the middle of the screen and waits longer than the one second of a look, so that any
    // glide has ended before the armchair is searched in the picture.
    const auto seesAdded = [&] {
        FurnitureAdding::EmulateFurnitureAdd(Camera::ScreenSize() / 2.f, armchair, true);
        driver.Seconds(2.5f);
        const Vec3 pixels =
            Main::MainCamera().WorldToScreen(Shown(Session().selection->Get().As<Furniture>()).GetBoxCenter());
        return pixels.z > 0 && Rect{0, 0, Camera::ScreenSize().x, Camera::ScreenSize().y}.Contains(Vec2(pixels));
    };
    const auto look = [](float heading, float tilt) {
        View().StartCameraAnimation([=] { View().SetHorizAngle(heading), View().SetVertAngle(tilt); }, 1);
    };
    for (const char* name : {"PanoramaView", "WalkView"}) {
        OpenIn(name, PlanOfRooms());
        // Longer than the glide, so the camera is at rest and looks up when the armchair comes.
        look(30, -40), driver.Seconds(1.2f);
        EXPECT_TRUE(seesAdded()) << name;
        // Levelling the tilt suffices to show the floor ahead; a turn to the side as well would be
        // more than was needed.
        EXPECT_NEAR(View().HorizAngle(), 30, .1f) << "a level look was enough in " << name;
        // Just two frames into a glide of one second, so the armchair is added while the view it
        // was meant for is still changing.
        look(210, 0), driver.Frames(2);
        EXPECT_TRUE(seesAdded()) << name;
    }
}
