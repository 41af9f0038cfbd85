/*
 * Exercises the tools of the 2D plan through the running editor: the measuring tape, removing
 * corners, closing open walls on the way to 3D, stepping between walls, managing levels, and where
 * texts and the loupe are placed. The tests open a small project, act on it by taps and drags in
 * metres, and read the outcome from the model, the markers and the undo history. OpenOutline is
 * also tested alone on bare lines. Many expected numbers come from a room of 4 x 4 m whose walls
 * leave 3.80 m between them.
 */
#include "app/editor/RoomWithinRoom.h"
#include "app/editor/export/PlanPicture.h"
#include "app/editor/measuring/MeasuredPlan.h"
#include "app/editor/plan2d/LevelsPopup.h"
#include "app/editor/plan2d/Magnifier.h"
#include "app/editor/plan2d/MeasuringModeController.h"
#include "app/editor/plan2d/ModeCommands.h"
#include "app/editor/plan2d/OpenOutline.h"
#include "app/editor/plan2d/PlanEdit.h"
#include "app/editor/plan2d/ViewSwitchCommands.h"
#include "app/editor/plan2d/Wall2DController.h"
#include "app/editor/plan2d/WallCommands.h"
#include "app/editor/scene/EditorCanvas.h"
#include "app/editor/session/EditingContext.h"
#include "app/editor/session/Screenshot.h"
#include "app/ui/popups/NotificationBox.h"
#include "engine/canvas/InputField.h"

namespace app {
namespace {

using PlanTools = MeasuredPlan;

TEST_F(PlanTools, TheTapeMeasuresUnderTheTargetAndTakesSegmentsBack) {
    OpenPlan();
    Choose("Measure");
    LookAt({1, 1.5f});
    EXPECT_TRUE(driver.Shows("Measurements"));
    EXPECT_TRUE(driver.Shows("Drag the plan until the cross is where you want to begin, then tap “Add a point”"));
    // From {1, 1.5} it is .90 and 2.90 to the walls on either side, 1.40 and 2.40 to the other
    // two. The four 3.80 are the room's own lengths.
    EXPECT_EQ(Lengths(), "0.90 1.40 2.40 2.90 3.80 3.80 3.80 3.80") << "the distances to the four walls";

    Tap("Add a point");
    EXPECT_FALSE(driver.Find("Done")) << "it has no length yet";
    // From {1, 1.5} the way is 3 across and 4 up, which gives the 5.00 below. The target is
    // outside the room now, so no distances to walls are shown.
    LookAt({4, 5.5f});
    Tap("Done");
    LookAt({6, 0});
    Tap("Add a point");
    LookAt({6, 2});
    // The 2.00 belongs to the segment from {6, 0} that is still being measured.
    EXPECT_EQ(Lengths(), "2.00 3.80 3.80 3.80 3.80 5.00");

    MeasuringModeController::RemoveLastSegment();
    LookAt({7, 2}, 8);
    // Three states: false means that finished segments remain and none is begun, and an empty
    // value, as below, that there are none at all.
    EXPECT_EQ(MeasuringModeController::IsActive(), false);
    EXPECT_EQ(Lengths(), "3.80 3.80 3.80 3.80 5.00");
    EXPECT_AT(PlaceOf(MeasureNear({2.5f, 3.5f})), 2.5f, 3.5f);
    driver.Press(Key::Z, true), driver.Frames(2);
    EXPECT_EQ(MeasuringModeController::IsActive(), std::nullopt);
    EXPECT_FALSE(Make<MeasureUndo>()->Enabled());

    // A finger on a wall moves the plan, which stays where it is let go.
    LookAt({4, 1}, 2);
    // Taken before the drag, because the camera moves with the plan: afterwards {4, 1} has to be
    // where {5, 1} was.
    const Vec2 finger = Pixels({5, 1});
    Tap({4, 1}), Drag({4, 1}, {5, 1});
    EXPECT_FALSE(Session().History().CanUndo());
    EXPECT_LT(glm::distance(Pixels({4, 1}), finger), 2);
    Tap("Back");
    EXPECT_FALSE(MeasuringModeController::Instance());
    EXPECT_FALSE(driver.Find("Measurements"));
    SwitchMeasuring(true);
    driver.Frames(2);
    EXPECT_FALSE(driver.Find("MeasureModeHints(Clone)")) << "advice is given once";
    driver.Press(Key::Escape), driver.Seconds(1);
    EXPECT_TRUE(EditorHelper::IsFloor2D() && !EditorHelper::IsMeasuringMode()) << "it ends the tool, not the editor";
}

TEST_F(PlanTools, APhotoOfThePlanShowsWhatTheTapeHasMeasured) {
    OpenPlan();
    Choose("Measure");
    LookAt({1, 1.5f}, 1), Tap("Add a point");
    LookAt({3, 1.5f}), Tap("Done");
    // Within the room the target has distances to the walls around it, which must stay out of the
    // picture.
    LookAt({2, 3});
    std::string lengths;
    // Stands in for the drawing and collects the texts that a picture would contain: those on the
    // screenshot layer, inside the frame and in front of the camera.
    Camera::DrawPicture.Set([&](Camera& camera, int width, int height) {
        const Rect picture{0, 0, float(width), float(height)};
        for (const auto* marker : MeasuringModeController::Instance()->Owner().GetAllBelow<DimensionMarker>(false)) {
            const Vec3 place = camera.WorldToScreen(marker->Text().Owner().Position());
            if (marker->Text().Owner().Layer() == Layers::Screenshot && picture.Contains(place) && place.z > 0)
                lengths += marker->Text().Text();
        }
        return Make<Texture>(8, 8);
    });
    PlanPicture::TakeSheet(*BaseEditorView::ViewLevel(), PlanPicture::Style::RealEstate);
    // The real estate style leaves measurements out, so the same string can go on collecting for
    // the second style.
    EXPECT_EQ(lengths, "");
    PlanPicture::TakeSheet(*BaseEditorView::ViewLevel(), PlanPicture::Style::AsSeen);
    EXPECT_EQ(lengths, "2.00 m") << "without the distances around the target";
    // The handler refers to a local string, so it must go before the test ends.
    Camera::DrawPicture.Reset();
}

TEST_F(PlanTools, ACornerGoesWithItsWindowsButNotWithThoseOfAnotherWall) {
    OpenPlan();
    LevelController& level = *BaseEditorView::ViewLevel();
    // Adds the walls one after another, each as an edit of its own that has to succeed, and
    // returns them in the order of the ends.
    const auto draw = [&](const std::vector<std::pair<Vec2, Vec2>>& ends) {
        std::vector<Ref<Wall>> walls;
        for (const auto& [from, to] : ends) {
            const auto wall = walls.emplace_back(ProjectHelper::CreateWall(from, to, 3, .2f, nullptr, true, true));
            EXPECT_TRUE(PlanEdit::Try([&] {
                PlanEdit edit(level);
                level.GetLevel().Walls().Add(wall);
                return edit.Apply({.wall = wall, .isDrawn = true});
            }));
        }
        return walls;
    };
    // The command works on the selected wall and the end that is held, so both are set before the
    // click.
    const auto removeCornerAtEndOf = [&](const Ref<Wall>& wall) {
        Session().selection->Set(wall, AbstractController::For<Wall2DController>(wall.Get()));
        AbstractController::For<Wall2DController>(wall.Get())->HoldAt(ClickZone::End);
        Make<RemoveCorner>()->Click();
        driver.Seconds(.5f);
    };

    // The wall in its place would cover the first one.
    const auto beside = draw(
        {{{10, 4}, {11.6f, 4}}, {{10, 4}, {15.5f, 1.5f}}, {{15.5f, 1.5f}, {17.2f, 3.2f}}, {{17.2f, 3.2f}, {17.2f, 6}}});
    Put("011", *beside[0]->Front(), {0, 1});
    // Without the corner one wall would run from {10, 4} to {17.2, 3.2}. At x = 11.6 it would be
    // at about 3.82, just .18 m from the first wall, less than the .2 the walls are made with. So
    // the corner stays, and so does the window.
    removeCornerAtEndOf(beside[1]);
    EXPECT_EQ(beside[0]->Front()->Openings().Count(), 1);
    EXPECT_TRUE(level.GetLevel().Walls().Contains(beside[1]));
    EXPECT_TRUE(driver.Shows("There’s no room for it there"));
    // Waits until the message has gone, so that the next one is not mistaken for it.
    driver.Seconds(NotificationBox::kSeconds + 1);

    // This one is too short for the window that it gets.
    const auto narrow =
        draw({{{10, 9}, {10.14f, 10}}, {{10.14f, 10}, {10.28f, 9}}, {{10, 9}, {10, 7}}, {{10.28f, 9}, {10.28f, 7}}});
    Put("011", *narrow[0]->Front(), {0, 1});
    // The two walls of about 1 m become one from {10, 9} to {10.28, 9}. With .28 m it has no room
    // for the window, which is dropped with a message while the corner does go.
    removeCornerAtEndOf(narrow[0]);
    EXPECT_FALSE(level.GetLevel().Walls().Contains(narrow[0]));
    EXPECT_TRUE(driver.Shows("Some furniture no longer fits: Windows"));
}

TEST(OpenOutlineTest, TheLongestChainThatCanBeClosedIsClosed) {
    using Line = OpenOutline::Line;
    // Joins the points into walls and appends them to the ones given, which serve as obstacles.
    const auto chain = [](std::vector<Vec2> points, std::vector<Line> walls = {}) {
        for (size_t i = 1; i < points.size(); i++) walls.emplace_back(points[i - 1], points[i]);
        return OpenOutline::FindClosing(walls);
    };
    // Two walls are not closed, although a third would make a triangle.
    EXPECT_EQ(chain({{0, 0}, {0, 3}, {4, 3}}), std::nullopt);
    EXPECT_EQ(chain({{0, 0}, {0, 3}, {4, 3}, {4, 0}}), Line({0, 0}, {4, 0}));
    // The closing line would run along y = 0 and cross the obstacle at {2, 0}.
    EXPECT_EQ(chain({{0, 0}, {0, 3}, {4, 3}, {4, 0}}, {{{2, -1}, {2, 1}}}), std::nullopt) << "a wall is in the way";
    // Closing the whole chain from {0, 0} to {2, -2} would cross the obstacle at {1, -1}. Without
    // the last wall the line stays at y = 0, above the obstacle's end at -.5, so the shorter chain
    // is closed.
    EXPECT_EQ(chain({{0, 0}, {0, 3}, {4, 3}, {4, 0}, {2, -2}}, {{{1, -3}, {1, -.5f}}}), Line({0, 0}, {4, 0}));
}

TEST_F(PlanTools, GoingTo3DClosesOpenWallsOrSaysWhyNot) {
    // The chain is followed by the expected number of rooms and of hidden walls. The first gap is
    // closed by a hidden wall; the second, of .4 m, without one; a corner of two walls and a
    // straight row give no room.
    const struct {
        std::vector<Vec2> chain;
        int rooms, hidden;
    } cases[] = {{{{0, 0}, {0, 3}, {4, 3}, {4, 0}}, 1, 1},
                 {{{0, 0}, {0, 3}, {4, 3}, {4, 0}, {.4f, 0}}, 1, 0},
                 {{{0, 0}, {0, 3}, {4, 3}}, 0, 0},
                 {{{0, 0}, {1, 0}, {2, 0}, {3, 0}}, 0, 0}};
    const auto paint = Make<MaterialData>(Color(1, 0, 0));
    for (const auto& [chain, rooms, hidden] : cases) {
        const auto project = PlanOfRooms();
        Level& level = *project->building->Levels()[0];
        level.Rooms().Clear(), level.Walls().Clear();
        for (size_t i = 1; i < chain.size(); i++)
            level.Walls().Add(ProjectHelper::CreateWall(chain[i - 1], chain[i], 3, 0, paint.Get(), true, false));
        OpenPlan(project);
        Tap("3D view");
        // This includes the wall that was added to close the gap: it has to take over the paint of
        // the others.
        for (const Wall* wall : level.Walls())
            for (const WallSide* face : wall->Sides())
                EXPECT_TRUE(face->Material()->Equals(*paint) && !face->Plinth()->IsHidden());
        EXPECT_EQ(level.Rooms().Count(), rooms);
        EXPECT_EQ(EditorHelper::Is3D(), rooms > 0);
        EXPECT_EQ(NotificationBox::IsShown(), rooms == 0);
        EXPECT_EQ(std::ssize(level.Walls().FindAll([](const Wall& wall) { return wall.IsHidden(); })), hidden);
        // Closing the walls is a single step, and where no room came about there is no step at
        // all.
        if (rooms > 0) Session().History().Undo();
        EXPECT_FALSE(Session().History().CanUndo());
        // After the undo the drawn walls are left: one fewer than the points of the chain.
        EXPECT_EQ(level.Walls().Count(), std::ssize(chain) - 1);
        Session().SetIsModified(false);
        App::NavigateHomePage();
        // Long enough for the message to go as well; otherwise the one from the third case could
        // answer for the fourth.
        driver.Seconds(5);
    }
}

TEST_F(PlanTools, OneStepsFromWallToWallAndBackTo3D) {
    Open3D();
    ShowPlan(&Face({0, 0, 1}).Plain());
    driver.Seconds(1.2f);
    const auto looksTowards = [](Vec3 way) { return AlmostEqual(EditingContext::CurrentPlain()->Normal(), way); };
    // Two steps in a room of four walls lead to the opposite one. A third step and three back then
    // end at the first wall again.
    Tap("Next"), Tap("Next");
    EXPECT_TRUE(looksTowards({0, 0, -1}));
    Tap("Next"), Tap("Back"), Tap("Back"), Tap("Back");
    EXPECT_TRUE(looksTowards({0, 0, 1}));
    EXPECT_EQ(Session().info.recent3DView, "PanoramaView");
    Tap("Done");
    EXPECT_TRUE(EditorHelper::Is3D());
}

TEST_F(PlanTools, EditingRoomsFrom3DReturnsThere) {
    Open3D();
    SwitchRoomEditing(true);
    driver.Seconds(1.2f);
    EXPECT_TRUE(EditorHelper::EditRoomModeStrict());
    EXPECT_FALSE(driver.Find("3D view"));
    // A tap on the floor of the room being edited must not end the editing.
    Tap({2, 1});
    EXPECT_TRUE(EditorHelper::EditRoomModeStrict()) << "its own floor";
    Tap("Done");
    EXPECT_TRUE(EditorHelper::Is3D());
    // The way back is used up, so the next room editing that starts in the plan doesn't end in 3D.
    EXPECT_FALSE(*EditorHelper::editRoomModeBackTo3D);
}

TEST_F(PlanTools, LevelsAreSwitchedRenamedAndRemoved) {
    const auto project = PlanOfRooms();
    auto& levels = project->building->Levels();
    for (const char* name : {"Middle", "Top"}) {
        const Ref<Level> level = Clone(*PlanOfRooms()->building->Levels()[0]);
        level->SetLevelName(name);
        levels.Add(level);
    }
    OpenPlan(project);
    // The title on the button that opens the list; it is kept because the button is looked for
    // again when one level is left.
    const std::string lowest = BaseEditorView::ViewLevel()->Title();
    const auto remove = [&](const char* row) {
        driver.TapAt(Vec2(driver.Find(row)->Find("RemoveButton")->Position()));
        driver.Seconds(.7f);
        Tap("Delete");
    };
    Tap(lowest.c_str());
    // Rows are ordered like storeys, with the highest at the top.
    EXPECT_GT(driver.Find("level-2")->Position().y, driver.Find("level-0")->Position().y);
    Tap("Middle");
    EXPECT_FALSE(PopupsManager::IsShown<LevelsPopup>());
    EXPECT_EQ(BaseEditorView::ViewLevel()->LevelIndex(), 1);

    // The button now carries the name of the viewed level, so "Middle" opens the list. In
    // renaming, a tap on "Top" starts editing that row.
    Tap("Middle"), Tap("Rename"), Tap("Top");
    driver.Press(Key::A, true), driver.Type("Attic");
    driver.Press(Key::Return);
    auto* name = driver.Find("level-1")->Find("InputField")->Get<InputField>();
    // A blank name is not accepted: the field falls back to the level's title.
    name->Activate(), name->SetText(" "), name->Deactivate();
    EXPECT_EQ(name->Text(), AbstractController::For<LevelController>(levels[1])->Title());
    EXPECT_NE(name->Text(), " ");
    Tap("Done");
    EXPECT_EQ(levels[2]->LevelName(), "Attic");

    // The viewed level is removed, and "Attic" moves from index 2 to 1. That is why the second
    // removal names the same row.
    remove("level-1");
    EXPECT_EQ(BaseEditorView::ViewLevel()->Title(), "Attic");
    EXPECT_TRUE(PopupsManager::IsShown<LevelsPopup>());
    remove("level-1");
    EXPECT_EQ(levels.Count(), 1);
    EXPECT_FALSE(PopupsManager::IsShown<LevelsPopup>());
    EXPECT_FALSE(driver.Find(lowest)) << "one level needs no button";
    Session().History().Undo();
    EXPECT_EQ(levels.Count(), 2);
}

TEST_F(PlanTools, TheTapeCountsNoHeightBetweenStoreys) {
    const auto project = PlanOfRooms();
    project->building->Levels().Add(Clone(*project->building->Levels()[0]));
    OpenPlan(project);
    Choose("Measure");
    LookAt({1, 1}), Tap("Add a point");
    BaseEditorView::Current()->SetViewLevel(*AbstractController::For<LevelController>(project->building->Levels()[1]));
    driver.Seconds(1);
    LookAt({3, 1}), Tap("Done");
    // Just the 2 m from x = 1 to 3 count. With 3 m between the storeys a slanted length would be
    // about 3.6.
    EXPECT_NEAR(MeasureNear({2, 1}).Length(), 2, .01f);
}

TEST_F(PlanTools, ARoomsNameKeepsClearOfAWallInItsMiddle) {
    const auto project = PlanOfRooms();
    const auto wall = Make<Wall>(1.f, 3.f, .2f);
    // The wall runs through {2, 2}, the middle of the room, where the name would otherwise stand.
    wall->SetStartEnd({1, 2}, {3, 2});
    project->building->Levels()[0]->Walls().Add(wall);
    OpenPlan(project);
    driver.Frames(3);
    const Vec3 name = EditorCanvas::Get()->Find("RoomInfoMarker")->Position();
    // Clear means more than .2 m beside the wall's line, or .2 m beyond its ends, which lie 1 m
    // from the middle.
    EXPECT_TRUE(std::abs(name.z - 2) > .2f || std::abs(name.x - 2) > 1.2f) << "it is at " << name.x << " " << name.z;
}

TEST_F(PlanTools, ARoomsNameIsNotWrittenIntoASmallerOneWithinIt) {
    const auto project = PlanOfARoomWithinARoom();
    project->building->Levels()[0]->Rooms()[1]->SetRoomName("Store");
    OpenPlan(project);
    driver.Frames(3);
    int within = 0;
    for (const auto* label : EditorCanvas::Get()->GetAllBelow<Label>()) {
        const Vec3 place = label->Owner().Position();
        // The inner room lies between 1 and 3 both ways. Exactly one name may stand there, its
        // own, so the outer room's name has to be elsewhere.
        if (label->Owner().Name() != "Name" || place.x < 1 || place.x > 3 || place.z < 1 || place.z > 3) continue;
        within++;
        EXPECT_EQ(label->Text(), "Store");
    }
    EXPECT_EQ(within, 1);
}

TEST_F(PlanTools, ALevelsNameIsNoKeyOfAText) {
    const auto project = PlanOfRooms();
    project->building->Levels().Add(Clone(*project->building->Levels()[0]));
    project->building->Levels()[0]->SetLevelName("#1 floor");
    // Listens before the plan opens, as a name taken for a key would be reported while the texts
    // are set up.
    const LogCapture log;
    OpenPlan(project);
    EXPECT_TRUE(driver.Shows("#1 floor"));
    EXPECT_FALSE(log.Contains("translations"));
}

TEST_F(PlanTools, AnItemsSizesKeepClearOfItsKnobs) {
    OpenPlan();
    const auto chair = Put("781", *RoomNumber().Floor(), {2, 2});
    LookAt({2, 2}, 6);
    for (const float rotation : {0.f, 45.f, 180.f}) {
        // Unturned, the chair stands near the upper wall, otherwise near the lower one, so there
        // is little space on one side for the text.
        Change([&] { chair->SetRotation(rotation), chair->SetPosition({2, rotation == 0 ? 3.6f : .5f}); });
        Session().selection->Set(chair);
        driver.Seconds(1);
        const DimensionMarker& sizes = *EditorCanvas::Get()->Find("FurnitureSizes")->Get<DimensionMarker>();
        EXPECT_TRUE(sizes.Text().IsActive());
        ASSERT_EQ(AbstractMarkers::ShownKnobs().size(), 2u);
        for (const SceneObject* knob : AbstractMarkers::ShownKnobs())
            EXPECT_FALSE(Rectangle::Of(knob)->ScreenRect().Overlaps(sizes.TextOnScreen())) << rotation;
    }
}

TEST_F(PlanTools, WhatIsWrittenAboutTheSelectedItemHidesNoWallsLengthInAPicture) {
    OpenPlan();
    const auto chair = Put("781", *RoomNumber().Floor(), {2, 2});
    // Zoomed far out, the texts come so close together that some of the four lengths give way to
    // the chair's.
    LookAt({2, 2}, 17);
    const auto lengths = [] {
        return std::ranges::count(Measures(), DimensionMarker::Size, [](auto* each) { return each->GetKind(); });
    };
    Session().selection->Set(chair);
    driver.Seconds(1);
    EXPECT_LT(lengths(), 4);
    Screenshot::TakeViewPicture({64, 64}, Layers::Mask(Layers::UI));
    // The lengths shown for the picture are still there right after it; the next frame hides the
    // overlapping ones again.
    EXPECT_EQ(lengths(), 4);
    driver.Frames();
    EXPECT_LT(lengths(), 4) << "on the screen no text lies on another one";
}

TEST_F(PlanTools, ASelectedItemShowsItsSizesAndASmallOneALoupeWhileDragged) {
    OpenPlan();
    const auto chair = Put("781", *RoomNumber().Floor(), {2, 2});
    Change([&] {
        Shown(chair).SetLength(.5f, IChangeLengthController::Length),
            Shown(chair).SetLength(.6f, IChangeLengthController::Depth);
    });
    const auto sizes = [] {
        // An empty string means that no sizes are shown, as while the item is dragged.
        for (const DimensionMarker* each : DimensionMarker::All())
            if (each->Owner().Name() == "FurnitureSizes" && each->Text().IsActive()) return each->Text().Text();
        return std::string();
    };
    Tap({2, 2});
    EXPECT_EQ(sizes(),
              Distance(.5).ToStringMeters({.full = true}) + " x " + Distance(.6).ToStringMeters({.full = true}));
    // In a shared picture, where nothing is selected, they would be taken for the room's.
    EXPECT_EQ(EditorCanvas::Get()->Find("FurnitureSizes")->Layer(), Layers::UI);
    Pull({2, 2}, {2.5f, 2});
    EXPECT_EQ(sizes(), "");
    EXPECT_FALSE(driver.Find("Magnifier(Clone)")) << "it is larger than the finger";
    Lift();
    EXPECT_NE(sizes(), "");

    // From further away the same item is smaller than a finger, and now the loupe has to appear.
    LookAt({2, 2}, 14);
    driver.Seconds(1);
    const Vec2 from = Pixels(Vec2(chair->Position()));
    Input::MouseMove(from), Input::MouseDown(MouseButton::Left), driver.Frames();
    // Twenty steps of .05; the limit of 1.01 lets the last one through even if the sum comes out
    // slightly above 1.
    for (float share = .05f; share < 1.01f; share += .05f)
        Input::MouseMove(glm::mix(from, Pixels({1.5f, 1.5f}), share)), driver.Frames(2);
    const SceneObject* loupe = driver.Find("Magnifier(Clone)");
    ASSERT_TRUE(loupe);
    // The loupe stands straight above the finger, by more than a finger's size, so the hand
    // doesn't cover it.
    EXPECT_NEAR(loupe->Position().x, Pixels({1.5f, 1.5f}).x, 1);
    EXPECT_GT(loupe->Position().y, Pixels({1.5f, 1.5f}).y + Device::FingerSizeInPixels());
    Lift();
    EXPECT_FALSE(driver.Find("Magnifier(Clone)"));

    EXPECT_GT(Magnifier::GetMagnifierObjectPosition({10, 10}).x, 10) << "in the corner it is beside the finger";
    EXPECT_LT(Magnifier::GetMagnifierObjectPosition({900, 10}).x, 900);
}

}  // namespace
}  // namespace app
