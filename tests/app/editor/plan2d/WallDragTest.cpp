/*
 * Plays mouse and touch strokes on the floor plan of a running editor and checks what becomes of
 * walls, rooms and furniture. Plan points in metres are turned into pixels by the current camera,
 * events are queued, and frames are run so that the program can react. The outcome is then read
 * from the document, the plan's colours, the undo history and the texts on screen. Comparing the
 * project's text before a step and after its undo shows that nothing else was left changed. Modes,
 * units and hooks live outside the fixture, so whatever a test switches there has to be put back
 * or set anew by the next one.
 */
#include "app/editor/plan2d/WallDrag.h"

#include <random>
#include <set>

#include "app/editor/PackagedHome.h"
#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/dimensions/DimensionMarker.h"
#include "app/editor/dimensions/MarkerCommands.h"
#include "app/editor/furnishing/FurnishedEditor.h"
#include "app/editor/furnishing/Tidiness.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/furniture/RoomObstacles.h"
#include "app/editor/input/HitTest.h"
#include "app/editor/plan2d/PlanEdit.h"
#include "app/editor/plan2d/RoomSizes.h"
#include "app/editor/plan2d/Wall2DController.h"
#include "app/editor/plan2d/WallCommands.h"
#include "app/editor/plan2d/WallCorners.h"
#include "app/editor/plan2d/WallMagnets.h"
#include "app/editor/plan2d/WallSizes.h"
#include "app/editor/scene/CeilingController.h"
#include "app/editor/scene/PlanLook.h"
#include "app/editor/session/EditingContext.h"
#include "app/editor/session/RoomBuilder.h"
#include "app/editor/session/Screenshot.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/commands/HistoryCommands.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/catalog/MaterialCatalog.h"
#include "document/core/VectorUtils.h"
#include "support/Wished.h"

namespace app {
namespace {

// Tests work on plans whose rooms measure 4 by 4 m from wall middle to wall middle, the first one
// starting at the origin. With walls 20 cm thick that leaves 3.8 m inside, and the faces of the
// first room lie at .1 and 3.9. Most expected numbers below follow from this.
class WallDragTest : public FurnishedEditor {
protected:
    // The mode is kept statically and would outlive the fixture, so that the next test would begin
    // in it.
    ~WallDragTest() override { EditorHelper::SetEditRoomMode(false); }

    // Opens a new project each time, so a loop that calls it starts every round from the same
    // plan, and walls fetched before belong to the old one. With n columns there are 3n + 1 walls,
    // because neighbours share one: 4 for one room, 7 for two.
    void EditRooms(int columns = 1) {
        OpenPlan(PlanOfRooms(columns, 1));
        EditorHelper::SetEditRoomMode(true);
        driver.Seconds(.5f);
    }
    // From above, `zoom` metres from the view's middle to its upper edge.
    void LookAt(Vec2 middle, float zoom) {
        // Turned by 90 degrees the camera looks straight down, so a plan point (x, y) is the world
        // point (x, 0, y). The 20 m of height don't alter the scale, which comes from the
        // orthographic size alone.
        BaseEditorView::Current()->SetCamera({middle.x, 20, middle.y}, FromEuler(90, 0, 0));
        // It is half the height of the view: with a zoom of 6, the screen shows 12 m from its
        // lower to its upper edge. Tests that need the size of a pixel divide that doubled number
        // by the height in pixels.
        Main::MainCamera().orthographicSize = zoom;
        driver.Seconds(.2f);
    }
    // The mode is switched on before the camera is placed, so that whatever the switch does to the
    // view is overridden by the wished one.
    void DrawAround(Vec2 middle, float zoom) {
        EditRooms();
        EditorHelper::SetDrawWallsMode(true);
        LookAt(middle, zoom);
    }
    // Walls and rooms are taken out before the project is opened, so the editor never shows them
    // and the history holds no step for it. Without a picture, strokes count as lengths inside the
    // room; with one, as places to be traced.
    void DrawInEmptyPlan(Vec2 middle, float zoom, const Ref<Blueprint>& picture = nullptr) {
        const auto project = PlanOfRooms();
        const Ref<Level> level = project->building->Levels()[0];
        level->Walls().Clear(), level->Rooms().Clear();
        level->SetBlueprint(picture);
        OpenPlan(project);
        EditorHelper::SetDrawWallsMode(true);
        // The view gets a second to settle in the new mode before the camera is set. Otherwise a
        // movement still under way could carry it off again, and pixels computed afterwards would
        // miss their points.
        driver.Seconds(1);
        LookAt(middle, zoom);
    }
    // The zoom of 6 is relied on by callers: they take a pixel to be 12 m divided by the height of
    // the screen.
    void TraceAround(Vec2 middle) { DrawInEmptyPlan(middle, 6, Make<Blueprint>(20.f, 0.f, 16.f)); }
    // Its upper right corner is cut. What is drawn next is a partition.
    void TraceHouseWithSlantedWall() {
        TraceAround({5, 4});
        // The outline lies .15 inside of round numbers, half of this thickness. As traced walls
        // have their middles where they are drawn, the outer faces come to lie at 0, 7 and 10, and
        // the inner one of the upper wall at .3.
        EditorHelper::Session()->customWallThickness = .3f;
        // The first point is repeated at the end, which closes the outline with five strokes. The
        // bend where the straight upper wall turns into the slanted one is at {6.85, .15}; the
        // tests with partitions aim at it.
        const std::vector<Vec2> outline{{.15f, .15f}, {6.85f, .15f}, {9.85f, 1.65f},
                                        {9.85f, 7},   {.15f, 7},     {.15f, .15f}};
        for (size_t i = 1; i < outline.size(); i++) Drag(outline[i - 1], outline[i]);
        EditorHelper::Session()->customWallThickness = .12f;
    }
    // Reads the camera at the time of the call. After the view has moved or zoomed, the same plan
    // point has other pixels, so a kept result shows where a point used to be, which several tests
    // use on purpose to detect movement.
    static Vec2 Pixels(Vec2 plan) { return Main::MainCamera().WorldToScreen({plan.x, 0, plan.y}); }
    // The pause parts this tap from the next press, which otherwise might be taken for the second
    // half of a double click, and gives menus and selection time to follow.
    void Tap(Vec2 plan) { driver.TapAt(Pixels(plan)), driver.Seconds(.6f); }
    // The finger stays down.
    void Pull(Vec2 from, std::initializer_list<Vec2> through) {
        // The pointer is moved there before the button goes down, so that no way from its former
        // place is counted as part of the stroke.
        Input::MouseMove(Pixels(from));
        Input::MouseDown(MouseButton::Left);
        driver.Frames();
        for (const Vec2 to : through) {
            // The first steps are small, as a hand starts: on a way of 1 m they are at 2, 5 and 10
            // cm, then at half and at the end. A frame after each lets the editor see the start of
            // the drag and not just one leap.
            for (const float share : {.02f, .05f, .1f, .5f, 1.f})
                Input::MouseMove(Pixels(glm::mix(from, to, share))), driver.Frames();
            // The next leg goes on from where this one ended, so several points make one stroke
            // with bends and a single press.
            from = to;
        }
    }
    // Counterpart of Pull. What is to be seen during a drag, such as guides, labels or warning
    // colours, has to be checked before this is called, since the release finishes the step.
    void Lift() { Input::MouseUp(MouseButton::Left), driver.Seconds(.6f); }
    void Drag(Vec2 from, Vec2 to) { Pull(from, {to}), Lift(); }

    // Gives null when nothing is selected or when the selection is shown by another kind of
    // controller, so a comparison simply fails instead of crashing.
    static Wall2DController* Selected() { return Session().selection->ActiveController().As<Wall2DController>().Get(); }
    // Finds a wall by its middle, within 15 cm, and returns the first match. A wall that is moved,
    // split or merged gets another middle: tests therefore fetch it before a drag and keep the
    // reference, or look for it at its new middle to prove where it went.
    static Ref<Wall> WallAt(Vec2 center) {
        for (Wall* wall : FirstLevel().Walls())
            if (glm::distance(wall->Center(), center) < .15f) return wall;
        // Throwing instead of returning null ends the test at the wrong plan and spares the
        // callers, which use the result at once, a check. One test turns this into its assertion
        // by expecting no throw.
        throw std::logic_error("no wall has its middle there");
    }
    // The reference is valid while the wall is shown. It is looked up anew for each use, because a
    // wall may be given another controller when the plan is rebuilt.
    static Wall2DController& InPlan(const Ref<Wall>& wall) {
        return *AbstractController::For<Wall2DController>(wall.Get());
    }
    // The first vertex stands for the whole wall, as its colour is stored per vertex in the mesh.
    // Tests compare it with the colours of PlanLook to see whether the wall is shown as selected,
    // impossible or ordinary.
    static Color ColorOf(const Ref<Wall>& wall) {
        return InPlan(wall).Owner().Get<MeshRenderer>()->SharedMesh()->colors.at(0);
    }
    // Guides are told from the other dimension markers by the name of their object, so this
    // depends on that name staying as it is.
    static auto Guides() {
        return std::ranges::count(DimensionMarker::All(), "DistanceMarker",
                                  [](auto* each) { return each->Owner().Name(); });
    }
    // Looks for the middle of a length label that a press would really hit. It returns a plan
    // point, which goes through Pixels again when it is used, so it stays right only as long as
    // labels don't move relative to the plan.
    static Vec2 LengthLabel() {
        for (const DimensionMarker* marker : DimensionMarker::All()) {
            const Vec3 middle = marker->ClickArea().Owner().Position();
            // Three things must hold: the click area is active, the marker shows a size, and the
            // interface is hit at that pixel. The last one leaves out labels that exist but can't
            // be reached there.
            if (marker->ClickArea().Owner().IsActive() && marker->GetKind() == DimensionMarker::Size &&
                GestureSystem::IsOverInterface(Pixels({middle.x, middle.z})))
                return {middle.x, middle.z};
        }
        throw std::logic_error("no length can be tapped");
    }
    // The nouns are always plural, hence "1 rooms" in the expectations. One string for both
    // numbers makes a failure tell at once whether a wall was left over or a room didn't close.
    static std::string Count() {
        return Concat(FirstLevel().Rooms().Count(), " rooms, ", FirstLevel().Walls().Count(), " walls");
    }
};

TEST_F(WallDragTest, WhatIsDrawnIsUndoneWithoutMovingThePlan) {
    DrawInEmptyPlan({2, 2}, 6);
    // Brings the view to the place that the editor itself would choose, before the reference
    // pixels are taken. Otherwise the first change could fit the view anew, and that would count
    // as movement.
    BaseEditorView::Current()->UpdateCameraZoomAndPosition();
    driver.Seconds(1);
    // Two points are needed: a shift moves both, but a zoom around the origin would leave the
    // first in place and show only at the second, one metre aside.
    const Vec2 origin = Pixels({0, 0}), aside = Pixels({1, 0});
    // A closed rectangle of 3 by 2 m, stroke by stroke. The next three strokes hang a second room
    // below it, which shares the wall from {0, 1} to {3, 1}, so that undoing passes through open,
    // closed and neighbouring rooms.
    const std::vector<Vec2> way{{0, 3}, {3, 3}, {3, 1}, {0, 1}, {0, 3}};
    for (size_t i = 1; i < way.size(); i++) Drag(way[i - 1], way[i]);
    Drag({0, 1}, {0, -1}), Drag({0, -1}, {3, -1}), Drag({3, -1}, {3, 1});
    ASSERT_EQ(FirstLevel().Rooms().Count(), 2);
    // Waits a second, so that a glide of the camera would have run its course, and then allows a
    // tenth of a pixel for both points together. The label and the number of walls tell at which
    // step it failed.
    const auto expectRest = [&](const char* what) {
        driver.Seconds(1);
        EXPECT_LT(glm::distance(Pixels({0, 0}), origin) + glm::distance(Pixels({1, 0}), aside), .1f)
            << what << FirstLevel().Walls().Count();
    };
    // From here the history is walked down to its start and up to its end, with the check after
    // each step, since a jump could come from any one of them and be made good by the next.
    expectRest("drawn ");
    while (Session().History().CanUndo()) Make<Undo>()->Click(), expectRest("undone ");
    while (Session().History().CanRedo()) Make<Redo>()->Click(), expectRest("redone ");
}

TEST_F(WallDragTest, WhatIsBuiltInAGardenOrBesideItHasWallsAndARoof) {
    // A garden's ceiling and walls carry the sky as their material. That is what a new wall or
    // room must not take over from it, and the assertion below makes sure that the garden really
    // starts out that way.
    OpenPlan(RoomBuilder::Build({.shape = {{0, 0}, {0, 3}, {3, 3}, {3, 0}}, .roomType = RoomTypes::Outdoor}));
    const auto isSky = [](const AbstractPlain& plain) { return MaterialCatalog::IsSky(plain.Material()); };
    ASSERT_TRUE(isSky(*RoomNumber().Ceiling()));
    EditorHelper::SetDrawWallsMode(true);
    driver.Seconds(1);
    LookAt({0, 1.5f}, 5);
    // Three strokes to the left of the garden; its own wall at x = 0 is the fourth side. The room
    // gets number 1, as it is the second on the level.
    Drag({0, 3}, {-2, 3}), Drag({-2, 3}, {-2, 0}), Drag({-2, 0}, {0, 0});
    ASSERT_EQ(FirstLevel().Rooms().Count(), 2);
    EXPECT_FALSE(isSky(*RoomNumber(1).Ceiling()));
    // This includes the face of the shared wall on the new room's side, which had been an outer
    // face of the garden before.
    for (const auto& face : FirstLevel().GetAllWalls(&RoomNumber(1))) EXPECT_FALSE(isSky(*face));
    // This wall stands free inside the garden and bounds no new room. Both of its sides look at
    // the garden, so they are the ones most likely to be given its material.
    Drag({1, 2}, {2, 2});
    for (const WallSide* face : WallAt({1.5f, 2})->Sides()) EXPECT_FALSE(isSky(*face));
}

// It is meant: no typed size may bring the room back into line.
TEST_F(WallDragTest, AStepThatIsDraggedOnceMoreStays) {
    // One room above the other, so the left and right walls of the upper one, with their middles
    // at y = 6, can be moved without those of the lower room.
    OpenPlan(PlanOfRooms(1, 2));
    EditorHelper::SetEditRoomMode(true);
    LookAt({2, 6}, 2.5f);
    // The left wall goes from 0 to .1 and on to .16, the right one by .16 as well. So the upper
    // room is as wide as before but set off sideways, with a step on each side: 7 walls become 9.
    Drag({0, 6}, {.1f, 6}), Drag({.1f, 6}, {.16f, 6}), Drag({4, 6}, {4.16f, 6});
    Ref<Room> against;
    // Typing 3.8 m, which is the width that both rooms have already, gives the editor an occasion
    // to close the steps. References to both rooms are taken before the loop, so a change to the
    // list during it does no harm.
    for (const Ref<Room>& room : {Ref<Room>(FirstLevel().Rooms()[0]), Ref<Room>(FirstLevel().Rooms()[1])})
        ASSERT_TRUE(RoomSizes::TrySet(*room, 0, 3.8f, against));
    ASSERT_EQ(Count(), "2 rooms, 9 walls");
    // Thickness is a second typed size that rebuilds the corners; the number of walls shows that
    // the steps outlast it, too.
    ASSERT_TRUE(WallSizes::TrySetDepth(WallAt({2, 0}), .3f));
    EXPECT_EQ(Count(), "2 rooms, 9 walls");
}

TEST_F(WallDragTest, APinchWhoseFirstFingerSlipsOnlyZooms) {
    // The size of a phone held upright, which leaves little room around the plan, so the first
    // finger comes down on something that could be dragged.
    Camera::SetScreenSize({412, 892});
    // It outlives the rounds and is null during the first two, since they come before any round
    // that puts an item. Their order matters: otherwise an item of an earlier project would be
    // selected.
    Ref<Furniture> chair;
    const auto draw = [&] { DrawInEmptyPlan({2, 2}, 6), BaseEditorView::Current()->UpdateCameraZoomAndPosition(); };
    const auto wall = [&] { EditRooms(); };
    const auto item = [&] { OpenPlan(), chair = Put("781", *RoomNumber().Floor(), {2, 2}); };
    // A drag would let it down.
    const auto lamp = [&] { OpenPlan(), chair = Put("845", *RoomNumber().Floor(), {2, 2}, 0, .5f); };
    const auto window = [&] { OpenPlan(), chair = Put("011", Face(kRight).Side(), {0, .9f}); };
    using Case = std::tuple<const char*, std::function<void()>, Vec2>;
    for (const auto& [what, prepare, first] :
         {Case{"a new wall", draw, {1, 5.5f}}, Case{"a wall", wall, {2, 4.05f}}, Case{"an item", item, {2, 2}},
          Case{"a lamp in the air", lamp, {2, 2}}, Case{"a window", window, {4, 2}}}) {
        prepare();
        // Opening and furnishing have left steps in the history. Once it is cleared, a single
        // entry at the end proves that the pinch has changed something.
        Session().History().Clear();
        if (chair) Session().selection->Set(chair);
        driver.Seconds(1);
        const std::string before = Text();
        const float zoom = Main::MainCamera().orthographicSize;
        // The second finger comes down 160 pixels away on the far side, so that the first finger's
        // movement leads away from it.
        const Vec2 a = Pixels(first), b = a + Vec2(40, 160);
        Input::FingerDown(1, a), driver.Frames();
        // The first finger slides 40 pixels in four frames while it is alone, enough for a drag to
        // begin. What that has started must be taken back when the second finger arrives.
        for (int i = 1; i <= 4; i++) Input::FingerMove(1, a - Vec2(0, 10 * i)), driver.Frames();
        Input::FingerDown(2, b), driver.Frames();
        // From there both move apart. Their distance along the screen's height grows from 200
        // pixels to 400, so the view should show about half as much; the check asks for a tenth
        // less at least.
        for (int i = 1; i <= 20; i++)
            Input::FingerMove(1, a - Vec2(0, 40 + 5 * i)), Input::FingerMove(2, b + Vec2(0, 5 * i)), driver.Frames();
        Input::FingerUp(1, a - Vec2(0, 140)), driver.Frames(), Input::FingerUp(2, b + Vec2(0, 100));
        driver.Seconds(1);
        EXPECT_TRUE(Text() == before) << what;
        // Equal text isn't enough: a step that was stored and then reversed would leave the same
        // text but an entry that the user has to undo.
        EXPECT_FALSE(Session().History().CanUndo()) << what;
        EXPECT_LT(Main::MainCamera().orthographicSize, zoom * .9f) << what;
    }
}

TEST_F(WallDragTest, DrawYourOwnLeadsToAFlat) {
    // The way is taken through the buttons and not by setting the mode, so that the test covers
    // what they set up, such as the kind of room that the first closed outline becomes.
    ASSERT_TRUE(driver.Tap("New bathroom"));
    driver.Seconds(1);
    ASSERT_TRUE(driver.Tap("Draw your own"));
    ASSERT_TRUE(driver.WaitFor([] { return EditorHelper::DrawWallsMode() && !App::IsNavigating(); }));
    driver.Seconds(2);

    // With an unsteady hand.
    Drag({-3, -2}, {2, -1.8f});
    // Each stroke misses the former one's end by some centimetres and isn't quite level: the first
    // rises by 20 cm over 5 m. The ends are to be joined and the walls put straight all the same.
    Drag({2.03f, -2.02f}, {1.95f, 1.5f});
    // Kept down, because the guide exists only during the stroke. It shows that the end at x =
    // -2.94 was brought in line with the start at x = -3.
    Pull({2.1f, 1.52f}, {{-2.94f, 1.63f}});
    EXPECT_EQ(Guides(), 1) << "a line to where the first wall begins";
    Lift();
    EXPECT_EQ(Count(), "0 rooms, 3 walls");
    Pull({-3, 1.6f}, {{-3.04f, -1.97f}});
    // While the last stroke would close the outline, a floor is shown in advance. It has to be
    // looked for before the finger is lifted and the real room takes its place.
    EXPECT_TRUE(BaseEditorView::ViewLevel()->Owner().Find("TEMP_FLOOR"));
    Lift();
    ASSERT_EQ(Count(), "1 rooms, 4 walls");
    // Locked as well as straight: a length that somebody drew is kept when other sizes are typed
    // later.
    for (const Wall* wall : FirstLevel().Walls())
        EXPECT_TRUE(IsOrthogonal(*wall) && wall->Locked()) << Point(wall->Vector()).ToString();
    // The first stroke went from x = -3 to 2. The 5 m are therefore expected between the inner
    // faces and not between the middles of the walls.
    EXPECT_NEAR(RoomShown().Size().Width, 5, .01f) << "inside, a wall is as long as it was drawn";
    // The kind was chosen by the button at the start, long before there was a room. Floor and
    // ceiling light show that the new room was furnished as one of that kind and not just named
    // so.
    EXPECT_EQ(RoomNumber().RoomType(), "bathroom");
    EXPECT_TRUE(RoomNumber().Floor()->Material()->Equals(
        *MaterialCatalog::FindMaterial(RoomBuilderStorage::GetRoomTypeInfo("bathroom").floorMaterial)));
    EXPECT_EQ(RoomNumber().Ceiling()->Furniture().Count(), 1);

    // From wall to wall: with a mouse that is quicker than the frames, and with a finger.
    Input::MouseMove(Pixels({0, -1.95f})), Input::MouseDown(MouseButton::Left), Input::MouseMove(Pixels({0, -1}));
    // Press and first movement came in before any frame was run, so the start of the stroke must
    // be taken from the place of the press and not from where the pointer is by now.
    driver.Frames(2);
    Input::MouseMove(Pixels({.04f, 1.56f})), driver.Frames(2);
    Lift();
    // This stroke leads from the partition just drawn to the right wall, so it also shows that a
    // new wall can be built on at once.
    Input::FingerDown(1, Pixels({.03f, 0}));
    for (const float x : {.03f, .2f, 1.f, 2.06f}) Input::FingerMove(1, Pixels({x, .02f})), driver.Frames(2);
    Input::FingerUp(1, Pixels({2.06f, .02f})), driver.Seconds(.6f);
    // The first partition splits the two walls it touches, 4 + 2 + 1 = 7. The second one does the
    // same to the partition and the right wall, 7 + 2 + 1 = 10.
    EXPECT_EQ(Count(), "3 rooms, 10 walls");
    EXPECT_TRUE(BaseEditorView::ViewRoom()->IsLevel()) << "what is added next may be meant for any of them";
    Session().History().Undo();
    EXPECT_EQ(Count(), "2 rooms, 7 walls");
    // Ten centimetres in the middle of a room, away from other walls. It must leave neither a wall
    // nor a message.
    Drag({1, 1}, {1.1f, 1});
    EXPECT_EQ(Count(), "2 rooms, 7 walls") << "too short to be meant";

    EXPECT_TRUE(EditorHelper::DrawWallsMode());
    ASSERT_TRUE(driver.Tap("Draw walls"));
    EXPECT_FALSE(EditorHelper::DrawWallsMode());
    // The mode was switched off and is switched on again, because the lines below check the other
    // way out of it, which goes through the selection.
    ASSERT_TRUE(driver.Tap("Draw walls"));
    Session().selection->Set(nullptr);
    EXPECT_FALSE(EditorHelper::DrawWallsMode()) << "who lets go of the room has stopped";
}

TEST_F(WallDragTest, APictureOfThePlanShowsNoWallAsSelectedAndNoDots) {
    EditRooms();
    Tap({0, 2});
    // Counts the different meshes among the corner dots, not the dots. Two means that some look
    // unlike the rest, as they do while a wall is selected; none means that no dot is there to be
    // drawn.
    const auto looksOfDots = [] {
        std::set<Mesh*> looks;
        for (Wall* wall : FirstLevel().Walls())
            for (const auto* dot : InPlan(wall).Owner().GetAllBelow<MeshRenderer>(false))
                if (dot->Owner().Name() == "Wall2DCorner") looks.insert(dot->SharedMesh().Get());
        return looks.size();
    };
    Color pictured;
    size_t picturedDots = 0;
    // The callback runs in the middle of taking the picture and is the only moment at which its
    // look can be seen. It writes to the variables above and must end before them, which their
    // order of declaration ensures.
    const auto taking = Screenshot::Taking.Subscribe([&] {
        pictured = ColorOf(WallAt({0, 2})), picturedDots = looksOfDots();
    });
    EXPECT_EQ(ColorOf(WallAt({0, 2})), PlanLook::Active);
    EXPECT_EQ(looksOfDots(), 2u);
    Screenshot::TakeViewPicture({40, 30});
    EXPECT_EQ(pictured, PlanLook::Wall);
    EXPECT_EQ(picturedDots, 0u);
    // The selection's look is restored for the screen only by the frames after the picture, so the
    // check has to wait for them.
    driver.Frames(2);
    EXPECT_EQ(ColorOf(WallAt({0, 2})), PlanLook::Active);
    EXPECT_EQ(looksOfDots(), 2u);
    const Ref<Wall> next = WallAt({2, 0});
    Session().selection->Set(nullptr), driver.Frames(2);
    Screenshot::TakeViewPicture({40, 30});
    // No frame has run since the picture. If the look from before it were simply put back in the
    // next frame, the wall selected in between would lose its colour.
    Session().selection->Set(next, &InPlan(next)), driver.Frames(2);
    EXPECT_EQ(ColorOf(next), PlanLook::Active) << "it was selected right after the picture";
}

TEST_F(WallDragTest, AWallIsTakenBesideItAndAtItsCorners) {
    EditRooms();
    // Two walls that are hard to hit: one is 2 cm thick, the other is hidden. Both must be caught
    // by the reach around them and not by what is drawn.
    WallAt({2, 0})->SetDepth(.02f), WallAt({0, 2})->SetIsHidden(true);
    int selections = 0;
    const auto counting =
        Session().selection->SelectionChanged.Subscribe([&](const SelectionChange&) { selections++; });
    // Along the lower wall, 35 cm from the corner still takes the wall and 15 cm takes its start,
    // so the border of the corner's zone lies between those at this zoom. The fourth tap is
    // outside the house, off the corner in both directions.
    const struct {
        Vec2 tap, wall;
        ClickZone zone;
    } cases[] = {{{2, .03f}, {2, 0}, ClickZone::Center},
                 {{.35f, 0}, {2, 0}, ClickZone::Center},
                 {{.15f, 0}, {2, 0}, ClickZone::Start},
                 {{4.15f, -.15f}, {2, 0}, ClickZone::End},
                 {{0, 2}, {0, 2}, ClickZone::Center}};
    for (const auto& each : cases) {
        SCOPED_TRACE(Point(each.tap).ToString());
        // Taps are counted anew for each case, because going from one zone to another of the same
        // wall must be reported too, though the selected wall remains the same.
        selections = 0;
        Tap(each.tap);
        ASSERT_EQ(Selected(), &InPlan(WallAt(each.wall)));
        EXPECT_EQ(Selected()->HeldAt(), each.zone);
        EXPECT_GT(selections, 0);
        // Wall and corner are shown in turn: a wall held by its middle is coloured and has no dot
        // at the held point, a wall held by an end shows the dot and keeps its colour.
        EXPECT_EQ(ColorOf(WallAt(each.wall)) == PlanLook::Active, each.zone == ClickZone::Center);
        const auto isDotThere = [&](const auto& dot) {
            // A dot that has been switched off stays among the children, so its being there says
            // nothing; it must also be active and lie within a millimetre of the held point.
            return dot->IsActive() &&
                   glm::distance(Vec2(dot->Position().x, dot->Position().z), Selected()->HeldPoint()) < .001f;
        };
        EXPECT_EQ(std::ranges::any_of(Selected()->Owner().Children(), isDotThere), each.zone != ClickZone::Center);
    }
}

TEST_F(WallDragTest, WhatIsSelectedIsDraggedByWhatStandsOnIt) {
    // From afar the items are a few pixels wide and lie within a wall's reach, near by they are
    // clearly apart from it. A selected item has to win in both views.
    for (const float zoom : {25.f, 3.f}) {
        EditRooms(2);
        Tap({1, 1});
        // The table stands close to the left wall and carries another item, the cabinet stands at
        // the upper wall below a wall cabinet. So at each grip there are a wall and a second item
        // that could be taken instead.
        const auto table = Put("746", *RoomNumber().Floor(), {.4f, 2});
        Put("846", *RoomNumber().Floor(), {.4f, 2}, 0, table->Height());
        const auto cabinet = Put("h90-w61-d61-base-door", *RoomNumber().Floor(), {2, 3.6f});
        Put("h76-w61-d38-wall-door", Face(kForward).Side(), {0, 1.4f});
        LookAt({4, 2}, zoom);
        const auto wall = WallAt({0, 2}), top = WallAt({2, 4});
        const struct {
            Ref<Furniture> item;
            Vec2 at;
        } cases[] = {{table, {.4f, 2}}, {cabinet, {2, 3.75f}}};
        for (const auto& [item, at] : cases) {
            Session().selection->Set(item);
            driver.Seconds(.3f);
            // A way without points is a press that rests. After .8 seconds it asks anew what lies
            // below the finger, and what stands on top, or above, is chosen instead of the
            // selected item.
            Pull(at, {}), driver.Seconds(.8f), Lift();
            if (zoom < 25) EXPECT_NE(Session().selection->Get(), item) << "a slow press means what it touches";
            // The slow press may have changed the selection, so it is set again. The quick drag
            // below is only then about an item that was selected beforehand.
            Session().selection->Set(item);
            driver.Seconds(.3f);
            // The grip isn't the item's middle, so the way is measured from box to box. The wide
            // tolerance of 20 cm leaves room for alignment; the point is that the item moves and
            // both walls stay.
            const float before = BoxOf(item).Center().x;
            Drag(at, at + Vec2(.8f, 0));
            EXPECT_AT(wall->Center(), 0, 2) << zoom;
            EXPECT_AT(top->Center(), 2, 4) << zoom;
            EXPECT_NEAR(BoxOf(item).Center().x - before, .8f, .2f) << zoom << " at " << at.x;
        }
    }
}

TEST_F(WallDragTest, WhoDragsSelectedFurnitureRightAfterZoomingMovesNoWall) {
    EditRooms(2);
    Tap({1, 1});
    // A flat thing on the upper wall, seen from above as a thin strip on it. Wall and picture are
    // nearly at the same pixels, which makes the grip ambiguous.
    const auto picture = Put("085", Face(kForward).Side(), {0, 1.1f});
    const auto wall = WallAt({2, 4});
    LookAt({4, 2}, 8);
    Session().selection->Set(picture);
    driver.Seconds(.5f);
    const Vec3 at = BoxOf(picture).Center();
    // Zooming around the picture's own place keeps it under the pointer. What can be grabbed
    // depends on the zoom, so anything remembered from before the wheel was turned would now be
    // wrong.
    for (int i = 0; i < 5; i++) driver.Wheel({0, -1}, Pixels({at.x, at.z})), driver.Frames(2);
    while (!BaseEditorView::Current()->Stopped()) driver.Frames();
    driver.Frames(3);
    // Upwards or downwards on the plan is across the wall, the one direction in which a wall
    // grabbed by mistake would follow.
    Drag({at.x, at.z}, {at.x, at.z - 1});
    EXPECT_AT(wall->Center(), 2, 4);
}

TEST_F(WallDragTest, AWallGoesOnWithTheHandAfterTheWheelWasTurned) {
    EditRooms(2);
    // Fetched before the drag. At the end its middle is at {6, 2}, where looking for it by its old
    // place would throw.
    const auto wall = WallAt({4, 2});
    Tap({4, 2});
    Pull({4, 2}, {{4.5f, 2}});
    // The wheel turns while the button is held. The same plan point then has another pixel, so the
    // way of the hand must be counted in plan metres and not in pixels since the press.
    driver.Wheel({0, -1}, Pixels({4.5f, 2}));
    driver.Frames(10);
    // Computed with the new zoom. Without a correction in the drag, the wall would end beside x =
    // 6 by as much as the scale has changed.
    Input::MouseMove(Pixels({5.5f, 2})), driver.Frames();
    Input::MouseMove(Pixels({6, 2})), driver.Frames();
    Lift();
    EXPECT_AT(wall->Center(), 6, 2);
}

// From afar, by a finger that comes down on its own side or on the next room's, also on what stands there.
TEST_F(WallDragTest, AWallOfTheViewedRoomIsDraggedFromBothSides) {
    for (const bool isFurnished : {false, true})
        for (const float beside : {-.2f, 0.f, .2f}) {
            // Opened anew for each of the six rounds, as the wall is moved by a metre in each of
            // them.
            EditRooms(2);
            Tap({1, 1});
            ASSERT_EQ(BaseEditorView::ViewRoom(), &RoomShown(0));
            if (isFurnished) {  // a chair, and a cabinet on the wall itself
                Put("781", *RoomNumber(1).Floor(), {4.4f, 2});
                Put("h90-w61-d61-base-door", Face(kRight).Side(), {0, 0});
            }
            // 30 m from edge to edge: the 20 cm beside the wall are only a few pixels then, less
            // than one can aim with a finger.
            LookAt({4, 2}, 15);
            Session().selection->Set(nullptr);
            const auto wall = WallAt({4, 2});
            // Both ends are shifted by the same amount, so the way is exactly 1 m and the wall
            // must come to 5 and not to 5.2 or 4.8, wherever it was taken.
            Drag({4 + beside, 2}, {5 + beside, 2});
            EXPECT_AT(wall->Center(), 5, 2) << beside << isFurnished;
        }
}

TEST_F(WallDragTest, AWallThatIsDraggedDuringASlowFrameMoves) {
    EditRooms(2);
    const auto right = WallAt({8, 2});
    // Press, way and release are all queued before a single frame runs. The editor has to replay
    // them in order, as the last state alone is a released button at another place.
    Input::MouseMove(Pixels({8, 2})), Input::MouseDown(MouseButton::Left);
    for (const float x : {8.1f, 8.5f, 9.f}) Input::MouseMove(Pixels({x, 2}));
    Input::MouseUp(MouseButton::Left);
    // This one frame lasts .7 seconds, which is long enough to look like a resting finger if time
    // were taken from the frame and not from the events.
    Frame::Run(.7f);
    driver.Seconds(1);
    EXPECT_AT(right->Center(), 9, 2);
}

TEST_F(WallDragTest, ADragIsOneStepOrNothing) {
    EditRooms(2);
    // Positions on this face are counted from its middle and against the plan's x axis, so -1 on
    // the wall around x = 6 is x = 7. The way to x = 6 below pushes the window aside.
    const auto window = Put("011", *WallAt({6, 0})->Front(), {-1, 1});
    const auto right = WallAt({8, 2});
    const std::string before = Text();
    Tap({8, 2});
    Pull({8, 2}, {{6, 2.6f}, {8.4f, 2.5f}});
    // From the wall at 4 to 8.4 are 4.4 m, inside 4.2 by 3.8 m, or 15.96 m², which is 171.8 ft².
    // So the label follows during the drag, before the step is stored.
    EXPECT_TRUE(driver.Shows("172 ft²")) << "the label follows";
    Lift();
    EXPECT_AT(right->Center(), 8.4f, 2);
    // The wall's middle has gone from 6 to 6.2, so a window that is back at x = 7 now has the
    // position -.8. A window left where it was pushed to would have another one.
    EXPECT_NEAR(window->Position().X, -.8f, .002f) << "what was pushed on the way is back";
    Session().History().Undo();
    EXPECT_EQ(Text(), before);

    // A corner across another wall.
    Tap({8, 4});
    // Pulled to {2, 2}, the corner drags the right wall across the one at x = 4. That plan can't
    // exist, so it is shown in a warning colour, and letting go brings the former one back.
    Pull({8, 4}, {{2, 2}});
    EXPECT_EQ(ColorOf(right), PlanLook::Bad);
    Lift();
    EXPECT_EQ(Text(), before);
    EXPECT_NE(ColorOf(right), PlanLook::Bad);

    // A step out of its line that is too small: it falls back.
    const int steps = Session().History().Count();
    // A dragged piece would form a step of 5 cm. It is dropped completely: neither the text nor
    // the number of steps in the history may change.
    Drag({2, 0}, {2, .05f});
    EXPECT_EQ(Session().History().Count(), steps);
    EXPECT_EQ(Text(), before);

    // The project is saved on the way, as when the window is hidden. Then the wall comes back, or can't be there.
    for (const Vec2 last : {Vec2(8, 4), Vec2(2, 2.1f)}) {
        // Two ends for the same disturbed drag: back at the corner's own place, and at another
        // point where it can't be.
        Tap({8, 4});
        Pull({8, 4}, {{2, 2}});
        // Closes the open transaction in the middle of the drag, as saving does. The drag then
        // goes on without it, and must neither store an impossible plan nor fail to end.
        Session().History().CheckAndLogLastTransaction(false);
        for (const float share : {.1f, .5f, 1.f})
            Input::MouseMove(Pixels(glm::mix(Vec2(2), last, share))), driver.Frames();
        Lift();
        EXPECT_AT(right->Center(), 8, 2);
        EXPECT_EQ(Count(), "2 rooms, 7 walls");
        while (Session().History().Count() > steps) Session().History().Undo();
    }

    // The window goes, and the project is stored after this frame.
    Tap({8, 2});
    Pull({8, 2}, {{7, 2}});
    // While the finger is down, the changes are in an open transaction. This is the state that
    // losing the window has to end; the frame after it does so, with no release of the button.
    EXPECT_FALSE(Session().History().TransactionClosed());
    Input::LetGo();
    driver.Frames();
    EXPECT_TRUE(Session().History().TransactionClosed());
    Session().History().Undo();
    EXPECT_EQ(Text(), before);

    Tap({8, 2});
    Pull({8, 2}, {});
    // Movement, release and loss of the window reach the same frame. The drag begins and ends
    // within it, and still no transaction may stay open.
    Input::MouseMove(Pixels({7, 2})), Input::MouseUp(MouseButton::Left), Input::LetGo();
    driver.Frames();
    EXPECT_TRUE(Session().History().TransactionClosed()) << "also when it had only begun";
    while (Text() != before && Session().History().Count() > 0) Session().History().Undo();

    // An undo takes the wall from under the finger.
    Tap({8, 2});
    Pull({8, 2}, {{7, 2}});
    // The undo arrives while the drag's own transaction is open. The drag has lost its ground, so
    // further movement must do nothing and the release must not store anything.
    Session().History().Undo();
    Input::MouseMove(Pixels({6, 2})), driver.Frames();
    Lift();
    EXPECT_EQ(Text(), before);
    EXPECT_TRUE(Session().History().TransactionClosed());
}

TEST_F(WallDragTest, AWallThatIsDrawnOverOthersIsNoStep) {
    EditRooms(2);
    EditorHelper::SetDrawWallsMode(true);
    driver.Seconds(.5f);
    const std::string before = Text();
    const int steps = Session().History().Count();
    // These run along pieces of walls, along whole ones, and over two in a row, as {0, 0} to {8,
    // 0} does. In each case the place is already taken by walls, so nothing new could come of
    // them.
    const std::pair<Vec2, Vec2> ways[] = {{{1, 0}, {3, 0}}, {{0, 0}, {0, 4}}, {{0, 0}, {4, 0}}, {{4, 4}, {4, 0}},
                                          {{4, 1}, {4, 4}}, {{0, 0}, {8, 0}}, {{2, 0}, {6, 0}}};
    for (const auto& [from, to] : ways) {
        SCOPED_TRACE(Concat(Point(from).ToString(), " to ", Point(to).ToString()));
        Drag(from, to);
        EXPECT_EQ(Session().History().Count(), steps);
        // It isn't a failure either: somebody who traces an existing wall once more should see no
        // message.
        EXPECT_FALSE(driver.Shows("There’s no room for it there"));
        EXPECT_EQ(Text(), before);
    }
}

TEST_F(WallDragTest, ASecondFingerLeavesNoHalfOfADrag) {
    EditRooms(2);
    const std::string before = Text();
    Tap({8, 4});
    Input::FingerDown(1, Pixels({8, 4}));
    // The way follows y = 2 + x / 4, from the corner {8, 4} to {2, 2.5}, which again takes the
    // wall across its neighbour. The first steps are small, so that the drag has time to begin.
    for (const float x : {8.f, 7.9f, 7.8f, 6.f, 2.f}) Input::FingerMove(1, Pixels({x, 2 + x / 4})), driver.Frames(2);
    // Makes sure that the plan was really changed by the preview. Without it, the comparison at
    // the end would also hold if the drag had never started.
    ASSERT_NE(Text(), before);
    Input::FingerDown(2, Pixels({1, 1})), driver.Frames(3);
    Input::FingerUp(2, Pixels({1, 1})), driver.Frames(5);
    Input::FingerUp(1, Pixels({2, 2.5f})), driver.Seconds(.5f);
    EXPECT_EQ(Text(), before);
    // The warning colour belongs to the drag, too. It must go when the second finger ends that,
    // and not only when the plan is drawn anew.
    EXPECT_EQ(ColorOf(WallAt({8, 2})), PlanLook::Wall);
}

TEST_F(WallDragTest, ALockedLengthInTheWayIsAskedAbout) {
    EditRooms();
    const auto window = Put("011", *WallAt({2, 0})->Front(), {0, 1}).As<Opening>();
    // The locked window sits in the middle of the lower wall, around x = 2. The right wall is
    // pulled to x = .8 and can't get there without touching what is locked.
    Change([&] { window->SetLocked(true); });
    const std::string before = Text();
    // Cancel comes first because it leaves the plan as it was, and the second round can start from
    // the same wall at {4, 2}.
    for (const char* answer : {"Cancel", "Continue"}) {
        Tap({4, 2});
        Drag({4, 2}, {.8f, 2});
        ASSERT_TRUE(driver.Tap(answer));
        driver.Seconds(1);
        EXPECT_TRUE(Session().History().TransactionClosed());
        // One line for both answers: after Cancel the text is the old one and the window is still
        // locked, after Continue both have changed.
        EXPECT_EQ(window->Locked(), Text() == before);
    }
    EXPECT_FALSE(window->Locked());
    // A single undo brings back the wall as well as the lock, so giving up the lock belongs to the
    // drag's own step.
    Session().History().Undo();
    EXPECT_EQ(Text(), before);
}

// Its pieces had lengths of their own, which nothing measures any more.
TEST_F(WallDragTest, TheOuterWallOfTwoTypedRoomsIsPulledAsOneOnceTheyAreJoined) {
    EditRooms(2);
    // Both pieces of the lower wall get 3.8 m typed, their present length. The numbers change
    // nothing now, but they could hold the pieces apart later.
    for (const float x : {2.f, 6.f}) ASSERT_TRUE(WallSizes::TryTypeLength(WallAt({x, 0}), 3.8f, true));
    // Without the wall between them, the pieces above and below become one each: 7 walls less the
    // one removed and two merged are 4.
    Change([] { WallCorners::Remove(WallAt({4, 2})); });
    EXPECT_EQ(Count(), "1 rooms, 4 walls");
    Tap({2, 0});
    Drag({2, 0}, {2, -1});
    // A single wall from x = 0 to 8 has its middle at x = 4. If only the left piece had been
    // pulled down, no wall would have its middle there.
    EXPECT_NO_THROW(WallAt({4, -1}));
}

TEST_F(WallDragTest, AWallThatADragTookAwayComesBackAsItWas) {
    EditRooms(2);
    // The lower left wall goes down by 1 m, which makes a step from {4, -1} to {4, 0} with its
    // middle at {4, -.5}. The lock on that short wall is a property that an undo could lose.
    Change([] { WallSizes::TryMoveWall(WallAt({2, 0}), {0, -1}), WallAt({4, -.5f})->SetLocked(true); });
    driver.Seconds(.5f);
    const std::string before = Text();
    Tap({2, -1});
    // Back in line with its neighbour, so the step has no length any more and vanishes: 8 walls
    // become 7. The undo has to create it again, with its lock.
    Drag({2, -1}, {2, 0});
    ASSERT_EQ(Count(), "2 rooms, 7 walls");
    Session().History().Undo();
    EXPECT_EQ(Text(), before);
}

TEST_F(WallDragTest, MagnetsPullInTheirOrder) {
    EditRooms();
    // The wall stands free below the room, its end at {5, -2}. Pulling that end to chosen points
    // tests the magnets alone, without a gesture.
    const auto wall = ProjectHelper::CreateWall({7, -2}, {5, -2}, 3, .2f, nullptr, true, true);
    FirstLevel().Walls().Add(wall);
    const WallMagnets magnets(FirstLevel(), false);
    // Taken from the reach itself, so the points stay within it at whatever zoom the test runs.
    // Six tenths are clearly inside, though not so near that the result would be right without any
    // pull.
    const float near = WallMagnets::MagnetLength() * .6f;
    const auto pull = [&](Vec2 point) { return magnets.OnTip({wall, ClickZone::End}, point, point, {wall}); };
    // Here both the corner and the wall that ends there are within reach. The corner wins, and
    // exactly so: a mere pull to the wall's line would keep the x coordinate off by the distance.
    EXPECT_EQ(pull({4 - near, 0}).point, Vec2(4, 0));
    EXPECT_AT(pull({2, near}).point, 2, 0);
    // A metre from the room there is nothing to pull, and the point must come back unaltered.
    EXPECT_EQ(pull({2, -1}).point, Vec2(2, -1));
    // Its face in line with that of the room's wall.
    const auto inLine = pull({4.1f + near, -2});
    // The room's right wall has its middle at x = 4 and its face at 4.1. The weaker pull to a line
    // works two metres away from the wall, and gives a line to show why the point was moved.
    EXPECT_AT(inLine.point, 4.1f, -2);
    ASSERT_EQ(inLine.lines.size(), 1u);
    EXPECT_AT(inLine.lines[0].from, 4, -.1f);
}

TEST_F(WallDragTest, WallsAndRoomsAreRemovedAfterAQuestion) {
    EditRooms(2);
    const auto wall = Make<RemoveWallSegment>();
    const auto corner = Make<RemoveCorner>();
    const auto room = Make<RemoveRoom>();
    // The three commands are asked together, so each case also checks which of them are hidden and
    // not just that the right one is offered.
    const auto offered = [&] { return std::tuple(wall->Visible(), corner->Visible(), room->Visible()); };
    // The command only opens a question; nothing changes before one of its buttons is tapped. The
    // long pauses let the box come and go, as one that is closing could cover the next tap.
    const auto answer = [&](const Ref<Command>& command, const char* button) {
        command->Click(), driver.Seconds(1);
        ASSERT_TRUE(driver.Tap(button));
        driver.Seconds(2);
    };
    // At {4, 0} three walls meet. Such a corner can't be removed without deciding about the wall
    // between the rooms; {0, 0} joins just two, which can become one.
    Tap({4, 0});
    EXPECT_EQ(offered(), std::tuple(false, false, false));
    Tap({0, 0});
    EXPECT_EQ(offered(), std::tuple(false, true, false));
    Tap({4, 2});
    EXPECT_EQ(offered(), std::tuple(true, false, false));
    // Stands in the upper left wall, away from what is removed. It is there to compare a door
    // added by hand with the look that the catalog lists first.
    const auto door = WallCorners::AddFurnitureToWall(WallAt({2, 4}), {1.5f, 0, 4}, "582");
    ASSERT_TRUE(door);
    EXPECT_NEAR(Shown(door).Owner().Position().x, 1.5f, .01f);
    EXPECT_EQ(door->Info(), FurnitureCatalog::GetFurnitureById("582")->GetVariations()[0].Get())
        << "it looks like those of a new room";
    answer(wall, "Only hide it");
    EXPECT_TRUE(WallAt({4, 2})->IsHidden());
    wall->Click();
    // Removing the wall between the rooms makes one room of them, and the walls above and below
    // merge: 4 are left. The hidden wall needs no question, as it was answered with hiding before.
    EXPECT_EQ(Count(), "1 rooms, 4 walls") << "a hidden one goes at once";
    Session().History().Undo();

    // The undo has brought back two rooms. The floor is selected together with its controller, as
    // a click on the room would do, so that the command for rooms has something to act on.
    Session().selection->Set(RoomNumber(1).Floor(), RoomShown(1).Floor());
    EXPECT_EQ(offered(), std::tuple(false, false, true));
    answer(room, "Delete");
    // The same numbers as before, but for another reason: the right room goes with the three walls
    // that only it has, and the wall at x = 4 stays for the left one.
    EXPECT_EQ(Count(), "1 rooms, 4 walls");
}

TEST_F(WallDragTest, TheLineAroundTheRoomFollowsAnUndo) {
    EditRooms(2);
    Tap({2, 1});
    EditorHelper::SetDrawWallsMode(true);
    // Divides the viewed room while its line is shown. The line must shrink to a part and grow
    // again with the undo, though no one selects the room anew.
    Drag({0, 2}, {4, 2});
    ASSERT_EQ(Count(), "3 rooms, 10 walls");
    Session().History().Undo();
    driver.Frames(2);
    const auto& room = *EditingContext::EditingRoom();
    const auto* line = room.Owner().Get<LineRenderer>();
    ASSERT_TRUE(line && line->IsEnabled());
    std::vector<Vec2> marked;
    for (const Vec3 point : line->Points()) marked.emplace_back(point.x, point.z);
    // 4 by 4 m, so the points run along the middles of the walls. Half a room, left over from
    // before the undo, would give 8.
    EXPECT_FLOAT_EQ(VectorUtils::GetPolygonArea(marked), 16);

    // It belongs to the drawing of walls.
    Session().History().Redo();
    EditorHelper::SetDrawWallsMode(false);
    Session().selection->Set(nullptr);
    // The undo changes the room once more, now with the mode switched off and nothing selected.
    // Following the room must not switch the line on again.
    Session().History().Undo();
    driver.Frames(2);
    EXPECT_FALSE(line->IsEnabled());
}

// In a narrow hall each door opens into the space before the next one.
TEST_F(WallDragTest, ADoorComesIntoTheChosenWall) {
    EditRooms();
    EditorHelper::SetDrawWallsMode(true);
    // Cuts a narrow hall off the room, 1.3 m wide from middle to middle. Tapping at x = .6
    // afterwards makes it the viewed room, into which doors are meant to open.
    Drag({1.3f, 0}, {1.3f, 4});
    EditorHelper::SetDrawWallsMode(false);
    Tap({.6f, 2});
    ASSERT_TRUE(WallCorners::AddFurnitureToWall(WallAt({1.3f, 2}), {1.3f, 0, 3.9f}, "582"));
    // The second door goes into the hall's short upper wall, right beside the first one at the end
    // of the long wall. Its leaf has to share the space in the corner.
    const auto door = WallCorners::AddFurnitureToWall(WallAt({.65f, 4}), {.65f, 0, 4}, "582");
    ASSERT_TRUE(door);
    // The door has to be in the chosen wall at y = 4, give or take half of its thickness, and not
    // in a neighbouring wall with more space.
    EXPECT_NEAR(Shown(door).Owner().Position().z, 4, .11f);
    EXPECT_FALSE(WallCorners::AddFurnitureToWall(WallAt({.65f, 4}), {.65f, 0, 4}, "582")) << "it is full";
}

TEST_F(WallDragTest, ADoorOpensIntoTheRoomToWhichItIsAdded) {
    EditRooms(2);
    // Doors are shown by the space that their leaves need when they open. If a room has such an
    // obstacle, a door opens into it.
    const auto opensInto = [](int room) { return !RoomObstacles::In(RoomShown(room), RoomObstacles::Leaves).empty(); };
    for (const int room : {0, 1}) {
        Tap({room ? 6 : 2, 2});
        ASSERT_TRUE(WallCorners::AddFurnitureToWall(WallAt({4, 2}), {4, 0, 2}, "582"));
        // Both halves are needed, since a door that kept both rooms free or blocked both would
        // pass only one of them.
        EXPECT_TRUE(opensInto(room) && !opensInto(1 - room)) << room;
        Session().History().Undo();
    }
}

// The hall leads around the room's corner, and its walls may be drawn either way.
TEST_F(WallDragTest, WithAllRoomsInViewADoorOpensIntoTheRoomAndNotIntoTheHall) {
    for (const bool isForward : {true, false}) {
        EditRooms();
        EditorHelper::SetDrawWallsMode(true);
        // The two strokes cut an L-shaped hall off along the left and upper walls and leave a
        // rectangle at the lower right. Drawn the other way, the walls have front and back
        // exchanged, which must not decide about the door.
        const Vec2 first(1.3f, 0), corner(1.3f, 2.7f), last(4, 2.7f);
        if (isForward) Drag(first, corner), Drag(corner, last);
        else Drag(last, corner), Drag(corner, first);
        EditorHelper::SetDrawWallsMode(false);
        ASSERT_EQ(FirstLevel().Rooms().Count(), 2);
        // A precondition: with a single room in view that room would settle the side, as in the
        // test before, and nothing would be learnt here.
        ASSERT_TRUE(BaseEditorView::ViewRoom()->IsLevel());
        ASSERT_TRUE(WallCorners::AddFurnitureToWall(WallAt({1.3f, 1.35f}), {1.3f, 0, 1.35f}, "582"));
        // The point lies in the rectangular remainder. Looking the room up by place is needed
        // because its number depends on the order in which rooms were made.
        const Ref<Room> room = BaseEditorView::ViewLevel()->Plan().RoomAt({3, 1});
        const auto& shown = *AbstractController::For<AbstractRoomController>(room.Get());
        EXPECT_FALSE(RoomObstacles::In(shown, RoomObstacles::Leaves).empty()) << isForward;
    }
}

TEST_F(WallDragTest, ADoorToTheNextRoomLeavesTheOthersFree) {
    EditRooms(2);
    Tap({6, 2});
    // All three ask for the same place in the middle of the wall, so the second and third can only
    // succeed if a free place is sought beside the earlier doors.
    const auto add = [] { return bool(WallCorners::AddFurnitureToWall(WallAt({4, 2}), {4, 0, 2}, "582")); };
    for (int i = 0; i < 3; i++) EXPECT_TRUE(add());
    Tap({4, .4f});
    // The fourth one is asked for through the button, because only that way tells the user why
    // nothing was added.
    ASSERT_TRUE(driver.Tap("Add door"));
    driver.Seconds(.6f);
    EXPECT_TRUE(driver.Shows("There’s no room for it there")) << "it would lie over another one";
}

// Also while a hint asks to drag its wall.
TEST_F(WallDragTest, ATappedDoorLeadsIntoItsRoomAndIsSelected) {
    OpenPlan(PlanOfRooms(2, 1));
    const auto door = Put("011", *WallAt({2, 0})->Front(), {0, 1});
    for (const bool areWallsMeant : {true, false}) {
        // This hook makes the hit test prefer walls. In the first round it says yes, and the tap
        // must still reach the door that lies on the wall.
        HitTest::AreWallsMeant.Set([=] { return areWallsMeant; });
        BaseEditorView::Current()->SetFloorplanActive(), driver.Seconds(1);
        Session().selection->Set(nullptr);
        driver.TapAt(Camera::Main()->WorldToScreen({2, 0, 0})), driver.Seconds(1);
        EXPECT_FALSE(BaseEditorView::ViewRoom()->IsLevel());
        EXPECT_EQ(Session().selection->Get(), door) << areWallsMeant;
    }
    // The hook is static and would make later tests prefer walls as well.
    HitTest::AreWallsMeant.Reset();
    // A change of the viewed room has to drop a selection that can't be seen there; the door is in
    // the wall of the other room.
    BaseEditorView::Current()->SetViewRoom(&RoomShown(1)), driver.Seconds(1);
    EXPECT_FALSE(Session().selection->Get()) << "it isn't in that room";
}

TEST_F(WallDragTest, ADoubleClickOnAddDoorLeavesThePlanWhereItIsAndTheDoorSelected) {
    EditRooms();
    driver.Wheel({0, 5}, Pixels({2, 2})), driver.Seconds(1);
    // Taken after the zoom has come to rest. It is compared exactly at the end, so not even a
    // small shift is allowed.
    const Vec2 place = Pixels({4, 2});
    Tap({4, 2}), driver.Seconds(1);
    ASSERT_TRUE(driver.Tap("Add door"));
    // The second click of the double click lands where the button was a moment ago. By then it
    // could hit the plan, zoom in or select something else than the new door.
    driver.TapAt(Input::MousePosition()), driver.Seconds(1);
    EXPECT_EQ(Pixels({4, 2}), place);
    EXPECT_TRUE(Session().selection->Get().As<Opening>());
}

// The button goes down, and the hand is on its way at once, as quick as people are.
TEST_F(WallDragTest, AnyWallFollowsAQuickHandAndASlowOne) {
    EditRooms();
    // Plays a drag of a given duration at a given frame rate. Frames are run by hand, as the
    // helper's fixed steps would always look like the same quick computer.
    const auto drag = [&](Vec2 from, Vec2 to, float seconds, float frame) {
        const Vec2 start = Pixels(from), end = Pixels(to);
        Input::MouseMove(start), Input::MouseDown(MouseButton::Left);
        for (float time = frame / 2; time < seconds; time += frame) {
            const float share = time / seconds;
            Frame::Run(frame);
            // The curve starts and ends slowly: after a quarter of the time the hand has gone .16
            // of the way, after half of it .5. With .15 seconds and frames of 1/15 there are only
            // two such positions before the last one.
            Input::MouseMove(glm::mix(start, end, share * share * (3 - 2 * share)));
        }
        // The loop stops before the time is up, so the end is set separately; otherwise the wall
        // would be compared with a place that the hand never reached.
        Input::MouseMove(end), Frame::Run(frame);
        Lift();
    };
    for (const float seconds : {.15f, .4f, 1.f})
        for (const float frame : {1 / 60.f, 1 / 15.f}) {
            SCOPED_TRACE(Concat(seconds, " s in frames of ", frame));
            // The wall must be taken without having been selected. After the first round it would
            // be, and the later rounds would test something easier.
            Session().selection->Set(nullptr);
            driver.Seconds(1);
            const auto wall = WallAt({4, 2});
            drag({4, 2}, {5.5f, 2}, seconds, frame);
            EXPECT_AT(wall->Center(), 5.5f, 2);
            Session().History().Undo();
            driver.Seconds(1);
        }
}

// It is as quick right away, and goes on in the frame in which the button went down.
TEST_F(WallDragTest, AWallFollowsAHandThatDoesNotRestFirst) {
    EditRooms();
    for (const float frame : {1 / 60.f, 1 / 24.f, 1 / 15.f}) {
        Session().selection->Set(nullptr);
        driver.Seconds(1);
        const auto wall = WallAt({4, 2});
        // Given in pixels: 200 of them within a tenth of a second. At 1/15 of a second per frame
        // there are two movements, at two thirds of the way and at its end.
        const Vec2 start = Pixels({4, 2}), way(200, 0);
        Input::MouseMove(start), Input::MouseDown(MouseButton::Left);
        // Starts at a full frame, not at zero, so the pointer has already moved when the first
        // frame sees the button down. There is no frame at rest by which to recognize the press.
        for (float time = frame; time < .1f + frame; time += frame) {
            Input::MouseMove(start + way * std::min(time / .1f, 1.f));
            Frame::Run(frame);
        }
        Lift();
        // The exact end isn't asked for, only that the wall has gone along for a good part of the
        // way.
        EXPECT_GT(wall->Center().x, 4.5f) << frame;
        Session().History().Undo();
    }
}

TEST_F(WallDragTest, WhoIsAskedToDragAWallMayMissAThickOneByALittle) {
    const auto plan = PlanOfRooms(2, 1);
    // With .4 m the faces are at 3.8 and 4.2. A reach that is measured from the middle of the wall
    // would end inside of it or just at the face.
    for (Wall* wall : plan->building->Levels()[0]->Walls()) wall->SetDepth(.4f);
    OpenPlan(plan);
    EditorHelper::SetEditRoomMode(true);
    HitTest::AreWallsMeant.Set([] { return true; });
    driver.Seconds(.5f);
    const auto wall = WallAt({4, 2});
    // The length of one pixel in metres, from the picture of a metre on the screen. So the three
    // pixels of the miss are the same whatever the zoom.
    const float pixel = 1 / glm::distance(Pixels({0, 0}), Pixels({1, 0}));
    Drag({4.2f + 3 * pixel, 2}, {5, 2});
    HitTest::AreWallsMeant.Reset();
    EXPECT_GT(wall->Center().x, 4.5f);
}

// Also where the room's menu comes to lie below the finger.
TEST_F(WallDragTest, ATapAnywhereOnARoomLeadsToIt) {
    OpenPlan(PackagedHome("Tutorial"));
    driver.Seconds(1);
    // Counts the taps that have led to a room. Points that hit furniture or a wall are skipped
    // below, and without the count the test would pass if all of them were.
    int taps = 0;
    for (const float y : {4.2f, 4.7f, 5.2f, 5.7f, 6.2f, 6.7f, 7.f})
        for (const float x : {6.3f, 7.7f, 8.8f}) {
            // Each point is tapped with the whole flat in view and nothing selected, as the menu
            // of a room from the round before would cover part of the plan.
            BaseEditorView::Current()->SetViewRoom(BaseEditorView::ViewLevel());
            Session().selection->Set(nullptr);
            driver.Seconds(1);
            Tap({x, y}), driver.Seconds(1);
            const auto room = Session().selection->Get().As<Room>();
            if (!room) continue;
            taps++;
            EXPECT_EQ(&BaseEditorView::Current()->ViewRoom()->GetRoom(), room.Get()) << x << " " << y;
        }
    // More than half of the 21 points have to be real taps on rooms.
    EXPECT_GT(taps, 10);
}

// Over a picture the place counts, without one the length inside, however thick new walls are.
TEST_F(WallDragTest, WallsLieWhereTheyAreTracedAndAFaceIsAsLongAsDrawn) {
    const std::vector<Vec2> corners{{0, 0}, {5, 0}, {5, 3.5f}, {0, 3.5f}};
    for (const float thickness : {.3f, .12f})
        for (const bool isTraced : {true, false}) {
            SCOPED_TRACE(Concat(thickness, " ", isTraced));
            DrawInEmptyPlan({2.5f, 2}, 6, isTraced ? Make<Blueprint>(20.f, 0.f, 16.f) : nullptr);
            EditorHelper::Session()->customWallThickness = thickness;
            // The remainder leads from the last corner back to the first, so the fourth stroke
            // closes the outline.
            for (size_t i = 0; i < 4; i++) Drag(corners[i], corners[(i + 1) % 4]);
            ASSERT_EQ(Count(), "1 rooms, 4 walls");
            // Without a picture the 5 m are the distance between the faces, for both thicknesses.
            // So the walls are put outside of the drawn lines by half their thickness.
            if (!isTraced) EXPECT_NEAR(RoomShown().Size().Width, 5, .01f);
            for (size_t i = 0; isTraced && i < 4; i++) {
                // With a picture the middles of the walls must be on the drawn lines. The middle
                // of each side is enough to find the wall and to compare its place.
                const Vec2 middle = (corners[i] + corners[(i + 1) % 4]) / 2.f;
                EXPECT_AT(WallAt(middle)->Center(), middle.x, middle.y);
            }
        }
}

// Traced by a hand that misses by a few pixels, then measured room by room.
TEST_F(WallDragTest, ATracedFlatIsRightToTheMillimetre) {
    using Line = std::pair<Vec2, Vec2>;
    // Nine strokes as in a drawing of a flat: the outline with its upper right corner cut off,
    // then the inner walls, which end at others and not at corners.
    const std::vector<Line> picture{{{0, 0}, {9, 0}}, {{9, 0}, {9, 5}}, {{9, 5}, {7, 7}},
                                    {{7, 7}, {0, 7}}, {{0, 7}, {0, 0}}, {{4, 0}, {4, 7}},
                                    {{0, 4}, {4, 4}}, {{4, 3}, {9, 3}}, {{6.5f, 0}, {6.5f, 3}}};
    struct Measure {
        Vec2 inside;
        int axis;
        float length;
    };
    // Sizes inside the rooms, taken off the picture less 20 cm of wall. The room around {5, 1}
    // lies between x = 4 and 6.5 and y = 0 and 3, so it gets 2.3 by 2.8 m. Both axes of the five
    // rooms make ten measures.
    std::vector<Measure> measures;
    for (const auto& [inside, size] : {std::pair(Vec2(2, 2), Vec2(3.8f, 3.8f)),
                                       {{2, 6}, {3.8f, 2.8f}},
                                       {{5, 1}, {2.3f, 2.8f}},
                                       {{8, 1}, {2.3f, 2.8f}},
                                       {{5, 5}, {4.8f, 3.8f}}})
        for (const int axis : {0, 1}) measures.push_back({inside, axis, size[axis]});

    GuiUtils::SetUsedUnit(UnitsList::GetUnit("m", 0));  // new walls are 20 cm thick
    // A fixed start value, so the same misses come on each run and a failure can be repeated.
    std::mt19937 chance(3);
    for (int round = 0; round < 5; round++) {
        SCOPED_TRACE(round);
        TraceAround({4.5f, 3.5f});
        const float pixel = 12 / Main::MainCamera().PixelSize().y;
        // Up to three pixels off, along both axes, and separately for each end. Two strokes that
        // share a corner in the picture therefore don't meet exactly in the drawing.
        const auto missed = [&](Vec2 point) {
            return point + Vec2(int(chance() % 7) - 3, int(chance() % 7) - 3) * pixel;
        };
        for (const auto& [from, to] : picture) Drag(missed(from), missed(to));
        ASSERT_EQ(Count(), "5 rooms, 17 walls");

        // The sizes are typed in another order in each round. Each one moves walls that a former
        // one has set, and the result must not depend on the order.
        std::ranges::shuffle(measures, chance);
        // Rooms are looked up by a point that stays inside of them, just before they are used, as
        // typing a size rebuilds parts of the plan.
        const auto roomAt = [&](Vec2 inside) -> Room& { return *BaseEditorView::ViewLevel()->Plan().RoomAt(inside); };
        const Vec3 camera = Main::MainCamera().Owner().Position();
        for (const auto& [inside, axis, length] : measures) {
            auto* room = AbstractController::For<AbstractRoomController>(&roomAt(inside));
            const auto which = axis == 0 ? ChangeRoomDimension::Width : ChangeRoomDimension::Length;
            Make<ChangeRoomDimension>(which, "", room)->SetValue(length);
        }
        driver.Seconds(1);
        EXPECT_TRUE(AlmostEqual(Main::MainCamera().Owner().Position(), camera)) << "the next room stays in sight";
        // Checked only after the last one was typed, so a size that a later one has spoilt is
        // found. Half a millimetre is allowed.
        for (const auto& [inside, axis, length] : measures)
            EXPECT_NEAR(Vec2(AbstractController::For<AbstractRoomController>(&roomAt(inside))->Size())[axis], length,
                        5e-4f)
                << Point(inside).ToString() << " " << axis;
        EXPECT_EQ(Count(), "5 rooms, 17 walls");
        int slanted = 0;
        for (const Wall* wall : FirstLevel().Walls()) {
            slanted += !IsOrthogonal(*wall);
            // A short wall would be the rest of a miss, where two strokes were joined by a step
            // instead of one corner.
            EXPECT_GT(wall->Length(), .9f) << "a step";
            for (const Vec2 end : {wall->Start(), wall->End()})
                EXPECT_TRUE(std::ranges::any_of(picture, [&](const Line& line) {
                    const Vec2 along = Normalized(line.second - line.first), way = end - line.first;
                    // The cross product with a direction of length one is the distance to the
                    // line. Each end must lie within 10 cm of one of the drawn lines, so sizes
                    // were not reached by pushing walls elsewhere.
                    return std::abs(along.x * way.y - along.y * way.x) < .1f;
                })) << Point(end).ToString();
        }
        EXPECT_EQ(slanted, 1);
    }
}

// As one sees its end, at the inner face of the outer walls or a little below, and beside a bend that was missed, too.
TEST_F(WallDragTest, APartitionThatIsTracedUpToABendBeginsThere) {
    GuiUtils::SetUsedUnit(UnitsList::GetUnit("m", 0));
    // The bend is at {6.85, .15} and the inner face of the upper wall at y = .3, so the
    // partition's end is drawn 3 or 9 cm below the face and up to 10 cm to either side.
    for (const Vec2 from : {Vec2(-.04f, .33f), {0, .33f}, {.04f, .33f}, {-.1f, .39f}, {.1f, .39f}})
        for (const bool isUp : {false, true}) {
            SCOPED_TRACE(Concat(Point(from).ToString(), isUp ? " up" : " down"));
            TraceHouseWithSlantedWall();
            // At 6.85 the foot is at the inner face of the lower wall, which has its middle at 7.
            // The sideways miss is the same at both ends, so the stroke itself is straight.
            const Vec2 top{6.85f + from.x, from.y}, foot{6.85f + from.x, 6.85f};
            if (isUp) Drag(foot, top);
            else Drag(top, foot);
            // Five outer walls, the partition, and one more because the lower wall is split at its
            // foot. If the partition had missed the bend, the upper or slanted wall would be split
            // as well and there would be 8.
            ASSERT_EQ(Count(), "2 rooms, 7 walls");
            int meeting = 0;
            for (const Wall* wall : FirstLevel().Walls())
                for (const Vec2 end : {wall->Start(), wall->End()}) meeting += glm::distance(end, {6.85f, .15f}) < .02f;
            // The straight wall, the slanted one and the partition, each with one end within 2 cm
            // of the bend.
            EXPECT_EQ(meeting, 3);
        }
}

TEST_F(WallDragTest, APartitionThatIsTracedToASlantedWallStandsWhereItWasDrawn) {
    GuiUtils::SetUsedUnit(UnitsList::GetUnit("m", 0));
    for (const bool isUp : {false, true}) {
        SCOPED_TRACE(isUp);
        TraceHouseWithSlantedWall();
        // The slanted wall rises by half, so at x = 8.35 its middle is at y = .9. Its face is .15
        // m off across the wall, which is .17 straight down: 1.07.
        const Vec2 top{8.35f, 1.07f}, foot{8.35f, 6.85f};  // at the faces
        if (isUp) Drag(foot, top);
        else Drag(top, foot);
        // One more than at the bend, because here the partition splits both walls that it touches.
        ASSERT_EQ(Count(), "2 rooms, 8 walls");
        // Between .9 and 7 the middle is at 3.95. Finding the wall there shows that its end was
        // carried on straight to the slanted wall's middle and not pulled along it to the bend.
        EXPECT_NEAR(WallAt({8.35f, 3.95f})->Center().x, 8.35f, .01f);
    }
}

TEST_F(WallDragTest, AShortQuickDragIsNoTap) {
    EditRooms();
    const auto wall = WallAt({4, 2});
    // The width of 20 pixels in metres, as twice the orthographic size fills the height of the
    // screen. Such a short way is near the border between a tap and a drag.
    const float pixels = 20 * 2 * Main::MainCamera().orthographicSize / Main::MainCamera().PixelSize().y;
    Drag({4, 2}, {4 + pixels, 2}), driver.Seconds(1);
    EXPECT_GT(wall->Center().x, 4);
    // The menu would appear for a tap. It is asked for again after a real tap below, to prove that
    // the text can be found at all.
    EXPECT_FALSE(driver.Shows("Add door")) << "its menu";
    Tap(wall->Center()), driver.Seconds(1);
    EXPECT_TRUE(driver.Shows("Add door"));
}

// The slanted wall that meets them there comes last.
TEST_F(WallDragTest, APartitionThatGoesOnAsAnOuterWallStaysThin) {
    TraceAround({5, 4});
    // Draws a chain of strokes of one thickness. The thickness is read when a wall is drawn, so it
    // is set before the strokes.
    const auto trace = [this](float thickness, std::initializer_list<Vec2> way) {
        EditorHelper::Session()->customWallThickness = thickness;
        for (const Vec2* to = way.begin() + 1; to != way.end(); to++) Drag(to[-1], *to);
    };
    // The outline stays open between {10, 5} and {6, 8}. The thin partition ends at {7.5, 5},
    // which no other wall touches yet.
    trace(.3f, {{6, 8}, {0, 8}, {0, 0}, {10, 0}, {10, 5}}), trace(.1f, {{0, 5}, {7.5f, 5}});
    // The outer wall now arrives in the partition's line from the other side, and the slanted one
    // leaves from the same point. Until that comes, the two look like a single straight wall that
    // could be merged.
    trace(.3f, {{10, 5}, {7.5f, 5}, {6, 8}});
    EXPECT_EQ(Count(), "2 rooms, 8 walls");
    // Both lie at y = 5 and are told apart by their middles: 3.75 for the thin one from x = 0, and
    // 8.75 for the thick one up to x = 10.
    EXPECT_FLOAT_EQ(WallAt({3.75f, 5})->Depth(), .1f);
    EXPECT_FLOAT_EQ(WallAt({8.75f, 5})->Depth(), .3f);
}

// However near one looks, a corner is taken by its dot, and the wall beside that.
TEST_F(WallDragTest, AWallOfASmallRoomIsTakenCloseToItsCorner) {
    EditRooms();
    // The screen shows only 2 m here, so the corner's dot covers far less of the plan than usual.
    LookAt({3.5f, 3.5f}, 1);
    const auto wall = WallAt({4, 2});
    // Taken 15 cm from the corner. In the usual view that distance still belongs to the corner;
    // here it has to take the wall, which then moves as a whole to x = 3.8.
    Drag({4, 3.85f}, {3.8f, 3.85f});
    EXPECT_AT(wall->Center(), 3.8f, 2);
}

// In the rooms that new projects start from: the first piece of a bow, and a bay's front that is nearly all windows.
TEST_F(WallDragTest, EachPieceOfABowAndABayFollowsTheHandAndTheStraightWallsStay) {
    struct Case {
        const char* home;
        Vec2 middle, to;
        float aside = 0;  // from the middle, where one takes it
    };
    // The pieces are slanted or short, with others joined at both ends, and are pulled outwards as
    // well as inwards. The last one is taken 75 cm beside its middle.
    for (const Case& each : {Case{"Rounded1", {4.38f, 3.924f}, {4.5f, 4.4f}},
                             {"Rounded1", {4.38f, 3.924f}, {4.3f, 3.5f}},
                             {"Rounded1", {4.38f, .076f}, {4.5f, -.4f}},
                             {"BayWindow1", {3, 5}, {3.05f, 5.6f}},
                             {"BayWindow1", {3, 5}, {3, 4.6f}},
                             {"BayWindow2", {2.5f, 5}, {2.5f, 5.5f}, -.75f}}) {
        SCOPED_TRACE(Concat(each.home, " ", each.middle.x, ", ", each.middle.y, " to ", each.to.y));
        OpenPlan(PackagedHome(each.home));
        EditorHelper::SetEditRoomMode(true);
        driver.Seconds(1);
        // Straight walls are counted before and after, so that one which was tilted by following
        // the dragged piece is noticed without naming it.
        const auto straight = [] {
            int count = 0;
            for (const Wall* wall : FirstLevel().Walls()) count += IsOrthogonal(*wall);
            return count;
        };
        const int count = straight();
        const auto wall = WallAt(each.middle);
        const Vec2 aside(each.aside, 0);
        // Start and end are both shifted, so the way stays that of the middle. Only its y is
        // compared, as the piece may slide sideways when its neighbours are fitted.
        Drag(each.middle + aside, each.to + aside);
        EXPECT_FALSE(NotificationBox::IsShown());
        EXPECT_NEAR(wall->Center().y, each.to.y, .1f);
        EXPECT_EQ(straight(), count);
    }
}

// Beside it one could have taken the wall.
TEST_F(WallDragTest, AWideDoorOfASmallRoomIsDraggedToAnotherWall) {
    EditRooms();
    // Makes the room only 1.6 m wide from middle to middle, so that the door fills most of the
    // upper wall.
    Drag({4, 2}, {1.6f, 2});
    const auto wall = WallAt({.8f, 4});
    ASSERT_TRUE(WallCorners::AddFurnitureToWall(wall, {.55f, 0, 4}, "582"));
    Session().selection->Set(nullptr), driver.Seconds(1);
    // The press is on the door close to a corner, where the wall's and the corner's reach overlap
    // with it. The wall must stay, and the door goes over to the left one.
    Drag({.6f, 4}, {0, 2});
    EXPECT_AT(wall->Center(), .8f, 4);
    EXPECT_EQ(wall->Front()->Openings().Count(), 0);
    EXPECT_EQ(WallAt({0, 2})->Front()->Openings().Count(), 1);
}

// Whichever way the second stroke goes.
TEST_F(WallDragTest, ASlantedWallIsTracedInTwoStrokes) {
    for (const bool isBack : {false, true}) {
        TraceAround({4, 4});
        // The strokes end 5 cm apart, and the bend between them is tiny. They are meant as one
        // line from {0, 8} to {1.2, 0}, and that is 8.09 m long.
        Drag({0, 8}, {.64f, 4.05f});
        if (isBack) Drag({1.2f, 0}, {.62f, 4});
        else Drag({.62f, 4}, {1.2f, 0});
        ASSERT_EQ(FirstLevel().Walls().Count(), 1) << isBack;
        EXPECT_NEAR(FirstLevel().Walls()[0]->Length(), 8.09f, .02f);
    }
}

// The hand follows the picture, while the end of a stroke was put straight beside it; a finger misses a corner by more.
TEST_F(WallDragTest, ASlantedFrontIsClosedWhereOneStrokeOfItWasPutStraight) {
    struct Case {
        Device::Kind kind;
        std::vector<Vec2> front;  // from the first wall to the last one
        // Where the closing stroke starts. On the tablet it is 25 cm beside the end of the front,
        // a miss that is allowed to a finger but not to a mouse.
        Vec2 last;
        const char* drawn;
    };
    for (const Case& each :
         {Case{Device::Kind::Desktop,
               {{9.3f, 0}, {9.17f, 2.4f}, {9.12f, 2.4f}, {8.7f, 8}},
               {8.7f, 8},
               "1 rooms, 5 walls"},
          {Device::Kind::Tablet, {{10, 0}, {8.5f, 4}, {8.6f, 4.1f}, {7, 8}}, {6.75f, 8.03f}, "1 rooms, 4 walls"}}) {
        // The kind of device decides how far a miss may go, so it is set before anything is drawn.
        Device::SetKind(each.kind);
        TraceAround({5, 4});
        Drag({0, 8}, {0, 0});
        Drag({0, 0}, each.front[0]);
        // Steps by two because the points come in pairs, the start and end of a stroke. The end of
        // one and the start of the next differ by some centimetres.
        for (size_t i = 1; i < each.front.size(); i += 2) Drag(each.front[i - 1], each.front[i]);
        Drag(each.last, {0, 8});
        EXPECT_EQ(Count(), each.drawn) << int(each.kind);
    }
    // The setting is static; later tests count on the mouse.
    Device::SetKind(Device::Kind::Desktop);
}

// An inner wall stops where the picture's outer wall begins, which is thicker than the drawn one.
TEST_F(WallDragTest, ATracedInnerWallMeetsTheOuterOneThatIsThickerInThePicture) {
    TraceAround({3, 2});
    const float pixel = 12 / Main::MainCamera().PixelSize().y;
    const std::vector<Vec2> corners{{0, 0}, {6, 0}, {6, 4}, {0, 4}};
    for (size_t i = 0; i < 4; i++) Drag(corners[i], corners[(i + 1) % 4]);
    // The lower wall's middle is at y = 4. The stroke ends 10 cm and another 8 pixels before it,
    // so it reaches neither the middle nor, maybe, the drawn wall itself.
    Drag({3, 0}, {3, 4 - .1f - 8 * pixel});
    EXPECT_EQ(FirstLevel().Rooms().Count(), 2);
}

TEST_F(WallDragTest, LengthsBesideHiddenWallsAreThoseOfTheRoom) {
    OpenPlan(PlanOfRooms(2));
    GuiUtils::SetUsedUnit(UnitsList::GetUnit("m", 0));
    // Kept as a reference, because the typed sizes below move the wall's middle away from {4, 2}.
    const Ref<Wall> between = WallAt({4, 2});
    // Hides the other three walls of the right room, so its lengths can't be read at visible
    // walls.
    for (const Vec2 place : {Vec2(6, 0), {8, 2}, {6, 4}}) WallAt(place)->SetIsHidden(true);
    ASSERT_TRUE(WallCorners::AddFurnitureToWall(between, {4, 0, 2}, "582"));
    Ref<Room> against;
    // Number 1 is the right room, axis 0 its width and axis 1 its depth. Sizes unlike those of the
    // left room are needed to see which room a label belongs to.
    ASSERT_TRUE(RoomSizes::TryType(RoomNumber(1), 0, 3.5f, against) &&
                RoomSizes::TryType(RoomNumber(1), 1, 3.2f, against));
    // Collects the texts with a unit of metres. Equal ones are kept, as each length is expected
    // twice and a missing label would otherwise go unnoticed.
    const auto lengths = [&] {
        driver.Seconds(1);
        std::multiset<std::string> all;
        for (const std::string& text : driver.Texts())
            if (text.ends_with(" m")) all.insert(text);
        return all;
    };
    EXPECT_EQ(lengths(), (std::multiset<std::string>{"3.20 m", "3.20 m", "3.50 m", "3.50 m", "3.80 m", "3.80 m"}));
    // The point is at 15 percent of the wall's length: beside the door in its middle, and far
    // enough from the corner.
    Tap(between->Start() * .85f + between->End() * .15f);
    const auto all = lengths();
    // Space, door and space: .85 + .90 + 1.45 make up the 3.20 m that were typed for the room,
    // though the walls at the corners are hidden.
    EXPECT_TRUE(all.contains("0.85 m") && all.contains("0.90 m") && all.contains("1.45 m")) << "beside the door";
    EXPECT_TRUE(AbstractController::For<WallController>(between.Get())->SetLength(3.4f, WallController::Length));
    EXPECT_NEAR(Vec2(RoomShown(1).Size()).y, 3.4f, .001f);
}

TEST_F(WallDragTest, BesideAHiddenWallDoorsAndWindowsKeepApart) {
    OpenPlan();
    Change([] { WallAt({0, 2})->SetIsHidden(true); });
    WallSide& north = Face(kForward).Side();
    const auto door = Put("582", north, {-.5f, 0}).As<Opening>(), window = Put("011", north, {.9f, 1}).As<Opening>();
    Tap({1.5f, 4}), Drag({1.5f, 4}, {-.4f, 4});
    // Takes the length of the last stretch, from the window to the corner, and asks for 2.5 m
    // there. The window would have to pass over the door for it.
    const float toCorner = Face(kForward).Fragments().Row().StretchLength(2);
    ChangeByMarkerOpeningPos("", &static_cast<OpeningFurnitureController&>(Shown(window)), toCorner, 1).SetValue(2.5f);
    // Compares the edges of the holes: the window's left edge must not come before the door's
    // right one, up to a millimetre of rounding.
    EXPECT_GT(WallSideController::HoleOf(*window).left, WallSideController::HoleOf(*door).right - .001f);
}

TEST_F(WallDragTest, AHiddenWallThatBoundsNoRoomPartsNoLength) {
    OpenPlan(PlanOfRooms(2));
    GuiUtils::SetUsedUnit(UnitsList::GetUnit("m", 0));
    Change([] {
        // A wall across the right room at y = 2, added by hand to get two short pieces of the wall
        // at x = 4.
        const auto across = Make<Wall>(1.f, 3.f, .2f);
        across->SetStartEnd({4, 2}, {8, 2});
        // Made before the wall is added, so that the edit knows the plan as it was and can tell
        // what is new.
        PlanEdit edit(*RoomShown().ParentLevel());
        FirstLevel().Walls().Add(across);
        ASSERT_TRUE(edit.Apply({.wall = across, .moved = ClickZone::Center}));
        // The new wall has cut the one between the rooms at {4, 2}, so its pieces have their
        // middles at y = 1 and 3.
        for (const Vec2 place : {Vec2(4, 1), {4, 3}, {6, 2}}) WallAt(place)->SetIsHidden(true);
    });
    // Removing the upper piece and the wall across joins everything to one room. The lower piece
    // stays, hidden, with the same room on both sides.
    for (const Vec2 place : {Vec2(4, 3), {6, 2}}) Change([&] { ASSERT_TRUE(WallCorners::Remove(WallAt(place))); });
    // Six are the two pieces of the lower wall, the upper, left and right ones, and the hidden
    // stub.
    ASSERT_EQ(Count(), "1 rooms, 6 walls");
    driver.Seconds(1);
    // Inside, the whole width is 8 m less 20 cm. It has to appear twice, for the upper wall and
    // for the lower one, although the stub divides the latter.
    EXPECT_EQ(std::ranges::count(driver.Texts(), "7.80 m"), 2);
}

TEST_F(WallDragTest, AHiddenPictureComesBackForDrawingAndLeavesWhatCanBeRedone) {
    TraceAround({4, 4});
    Drag({0, 0}, {6, 0});
    EditorHelper::SetDrawWallsMode(false);
    const Ref<Blueprint> picture = FirstLevel().Blueprint();
    // Hidden outside of any step in the history. The change of height that follows is one, and
    // undoing it leaves something to redo.
    picture->SetVisible(false);
    Change([] { FirstLevel().Walls()[0]->SetHeight(1); });
    Session().History().Undo();
    // The mode shows the picture again. Were that stored as a step of its own, the redo below
    // would be lost.
    EditorHelper::SetDrawWallsMode(true);
    EXPECT_TRUE(picture->Visible());
    Session().History().Redo();
    EXPECT_EQ(FirstLevel().Walls()[0]->Height(), 1);
    EXPECT_TRUE(picture->Visible());
}

// The bend is nearer than the walls are thick, but 8 pixels or more away: that is no slip.
TEST_F(WallDragTest, ATracedInnerWallStaysBesideABendOfTheOuterOne) {
    // Eight centimetres above and below the bend at {7, 4}. The end must not be pulled there, as
    // that would tilt the wall or shift it.
    for (const float y : {3.92f, 4.08f}) {
        DrawInEmptyPlan({4, 4}, 5, Make<Blueprint>(20.f, 0.f, 16.f));
        const std::vector<Vec2> corners{{0, 0}, {7, 0}, {7, 4}, {6, 8}, {0, 8}};
        for (size_t i = 0; i < 5; i++) Drag(corners[i], corners[(i + 1) % 5]);
        // Closer than while the outline was drawn: the same 8 cm are more pixels now, and it is
        // the pixels that tell a purpose from a slip.
        LookAt({4, 4}, 3);
        Drag({0, y}, {7, y});
        EXPECT_EQ(FirstLevel().Rooms().Count(), 2);
        // Both ends are compared, since the middle alone would be nearly right even with one end
        // pulled to the bend.
        EXPECT_NEAR(WallAt({3.5f, y})->Start().y, y, .005f);
        EXPECT_NEAR(WallAt({3.5f, y})->End().y, y, .005f);
    }
}

// Each end of a stroke may miss its corner, by 4 pixels both ways; walls are thinner than in the picture.
TEST_F(WallDragTest, ATracedOutlineIsClosedWhereTwoStrokesMissTheirCorner) {
    GuiUtils::SetUsedUnit(UnitsList::GetUnit("m", 0));
    // The right side consists of three slanted pieces with slight bends, at which a missed corner
    // is hardest to tell from a wall that goes on.
    const std::vector<Vec2> corners{{0, 0}, {9.6f, 0}, {9, 3}, {8.6f, 5}, {8, 8}, {0, 8}};
    std::mt19937 chance(5);
    for (int round = 0; round < 12; round++) {
        SCOPED_TRACE(round);
        DrawInEmptyPlan({5, 4}, 7.5f, Make<Blueprint>(20.f, 0.f, 16.f));
        Session().info.customWallThickness = .12f;
        // With a zoom of 7.5 the screen is 15 m high.
        const float pixel = 15 / Main::MainCamera().PixelSize().y;
        const auto missed = [&](Vec2 point) {
            return point + Vec2(int(chance() % 9) - 4, int(chance() % 9) - 4) * pixel;
        };
        // Each round starts at the next corner, so that each of the six gets its turn as the place
        // where the outline is closed.
        for (size_t i = 0; i < corners.size(); i++)
            Drag(missed(corners[(round + i) % corners.size()]), missed(corners[(round + i + 1) % corners.size()]));
        // At y = 4 the slanted piece from {9, 3} to {8.6, 5} is at x = 8.8. The partition ends 15
        // cm before it, where a thicker wall in the picture would have its face. Two rooms show
        // that the outline was closed and divided.
        Drag(missed({0, 4}), missed({8.8f - .15f, 4}));
        EXPECT_EQ(FirstLevel().Rooms().Count(), 2);
    }
}

// A finger misses by more than a mouse: here by up to 1.6 mm.
TEST_F(WallDragTest, AFlatIsTracedWithAFinger) {
    const std::vector<std::pair<Vec2, Vec2>> picture{{{0, 0}, {9, 0}}, {{9, 0}, {9, 8}},   {{9, 8}, {0, 8}},
                                                     {{0, 8}, {0, 0}}, {{0, 4}, {9, 4}},   {{9, 5.5f}, {0, 5.5f}},
                                                     {{6, 0}, {6, 4}}, {{5, 5.5f}, {5, 8}}};
    std::mt19937 chance(7);
    for (const auto kind : {Device::Kind::Tablet, Device::Kind::Phone})
        for (int round = 0; round < 5; round++) {
            SCOPED_TRACE(Concat(int(kind), ", ", round));
            // Set before the plan is opened and before the step is measured, as both the reach of
            // the magnets and the size of an inch depend on it.
            Device::SetKind(kind);
            TraceAround({4.5f, 4});
            const float step = Device::InchesToMeters(.01f);
            // Up to six hundredths of an inch on the screen, along each axis. So the miss is one
            // of the hand and grows with the resolution of the device, unlike the pixels used for
            // the mouse.
            const auto missed = [&](Vec2 point) {
                return point + Vec2(int(chance() % 13) - 6, int(chance() % 13) - 6) * step;
            };
            for (const auto& [from, to] : picture) Drag(missed(from), missed(to));
            // Two rooms below the wall at y = 4, a corridor up to 5.5, and two more above. Seven
            // of the strokes' ends meet the side of another wall.
            EXPECT_EQ(FirstLevel().Rooms().Count(), 5);
            for (const Wall* wall : FirstLevel().Walls()) EXPECT_TRUE(IsOrthogonal(*wall));
        }
    Device::SetKind(Device::Kind::Desktop);
}

// Inner walls come to a corner that the outline's strokes have missed already: a step beside it is wrong.
TEST_F(WallDragTest, AFingerTracesWallsToACornerOfTwoOthers) {
    // An L-shaped outline whose inward corner is at {5, 4}. Two of its strokes meet there, then
    // both inner walls arrive at the same point.
    const std::vector<std::pair<Vec2, Vec2>> picture{{{0, 0}, {9, 0}}, {{9, 0}, {9, 4}}, {{9, 4}, {5, 4}},
                                                     {{5, 4}, {5, 8}}, {{5, 8}, {0, 8}}, {{0, 8}, {0, 0}},
                                                     {{5, 4}, {0, 4}}, {{5, 0}, {5, 4}}};
    Device::SetKind(Device::Kind::Phone);
    std::mt19937 chance(11);
    for (int round = 0; round < 10; round++) {
        SCOPED_TRACE(round);
        TraceAround({4.5f, 4});
        const float step = Device::InchesToMeters(.01f);
        const auto missed = [&](Vec2 point) {
            // Up to seven steps off along each axis, a little more than in the test before.
            return point + Vec2(int(chance() % 15) - 7, int(chance() % 15) - 7) * step;
        };
        for (const auto& [from, to] : picture) Drag(missed(from), missed(to));
        // Eight pieces of outline and two inner walls. A step beside the common corner would add a
        // wall to these.
        EXPECT_EQ(Count(), "3 rooms, 10 walls");
    }
    Device::SetKind(Device::Kind::Desktop);
}

// From the side of a wall to a corner that the hand has put some pixels beside the line.
TEST_F(WallDragTest, AWallToACornerIsStraight) {
    EditRooms();
    // Cleared after opening, with the editor showing the plan already, so the walls drawn below
    // are the first of an empty level.
    FirstLevel().Walls().Clear(), FirstLevel().Rooms().Clear();
    EditorHelper::SetDrawWallsMode(true);
    FirstLevel().SetBlueprint(Make<Blueprint>(20.f, 0.f, 16.f));
    // The right side bends at y = 2.03, and the partition is drawn at y = 2. It has to end at that
    // corner and still be level.
    const std::vector<Vec2> outline{{0, 0}, {4, 0}, {4, 2.03f}, {3, 4}, {0, 4}};
    for (size_t i = 0; i < outline.size(); i++) Drag(outline[i], outline[(i + 1) % outline.size()]);
    Drag({0, 2}, {4, 2});
    EXPECT_EQ(FirstLevel().Rooms().Count(), 2);
    int slanted = 0;
    for (const Wall* wall : FirstLevel().Walls()) slanted += !IsOrthogonal(*wall);
    // The only slanted wall is the one from {4, 2.03} to {3, 4}. A second one would be the
    // partition, tilted by the 3 cm.
    EXPECT_EQ(slanted, 1);
}

// The program stands still while somebody draws on.
TEST_F(WallDragTest, WallsThatAreDrawnDuringOneSlowFrameAllCome) {
    for (const bool isFinger : {false, true}) {
        TraceAround({4, 2});
        // The same strokes are played once as a mouse and once as a finger, as the two are told
        // from other gestures in different ways.
        Input::SetMouseIsFinger(isFinger);
        const std::vector<Vec2> corners{{0, 0}, {6, 0}, {6, 4}, {0, 4}, {0, 0}};
        for (size_t i = 1; i < corners.size(); i++) {
            Input::MouseMove(Pixels(corners[i - 1]));
            Input::MouseDown(MouseButton::Left);
            // Only the first stroke gets frames, so drawing has begun when the program stops. The
            // remaining movements and the next three strokes come in together, before the pause
            // below runs any frame.
            if (i == 1) driver.Frames(), Input::MouseMove(Pixels(corners[0]) + Vec2(1, 0)), driver.Frames();
            for (const float share : {.02f, .1f, .5f, 1.f})
                Input::MouseMove(Pixels(glm::mix(corners[i - 1], corners[i], share)));
            Input::MouseUp(MouseButton::Left);
        }
        driver.Seconds(2);
        // Had a stroke been lost or two been joined to one, the outline would not close.
        EXPECT_EQ(Count(), "1 rooms, 4 walls") << isFinger;
        Input::SetMouseIsFinger(false);
    }
}

// The hand goes straight, but meets a corner some pixels beside its way. Who aims aside gets a slanted wall.
TEST_F(WallDragTest, AWallDrawnStraightStaysSoAtACornerBesideIt) {
    using Line = std::pair<Vec2, Vec2>;
    struct Case {
        const char* what;
        // Tells whether the picture stays. It changes how far a stroke may be straightened and
        // whether places or lengths count.
        bool isTraced;
        std::vector<Line> lines;
        int rooms, slanted;
    };
    // In the first case the second stroke runs 13 cm beside the first wall's line and must stay
    // level. In the last two the hand drops by 97 cm and by 27 cm over 3 m, which is meant as a
    // slant.
    const std::vector<Case> cases{
        {"from the open, in line", false, {{{0, 0}, {4, 0}}, {{7, -.13f}, {4, -.13f}}}, 0, 0},
        {"from the open, at a corner", true, {{{4, 0}, {4, 4}}, {{7, .06f}, {4, .06f}}}, 0, 0},
        {"from a wall's end",
         false,
         {{{4, 0}, {0, 0}}, {{0, 0}, {0, 4}}, {{0, 4}, {7, 4}}, {{7, 4}, {7, -.13f}}, {{7, -.13f}, {4, -.13f}}},
         1,
         0},
        {"beside another one, nearer than magnets reach",
         true,
         {{{0, 0}, {4, 0}}, {{7, -.07f}, {4.09f, -.07f}}, {{7, -.07f}, {7, 4}}, {{7, 4}, {0, 4}}, {{0, 4}, {0, 0}}},
         1,
         0},
        {"to the middle of a step",
         true,
         {{{0, 0}, {4, 0}},
          {{7, -.25f}, {4, -.25f}},
          {{7, -.25f}, {7, 4}},
          {{7, 4}, {0, 4}},
          {{0, 4}, {0, 0}},
          {{3.95f, 4}, {4, -.125f}}},
         2,
         0},
        {"from the end of one that would turn round",
         false,
         {{{0, 0}, {4, 0}}, {{10, -.1f}, {7, -.1f}}, {{7, -.1f}, {7, -.4f}}, {{7, -.4f}, {4, -.27f}}},
         0,
         1},
        {"aside", false, {{{0, 0}, {4, 0}}, {{7, -1}, {4, -.03f}}}, 0, 1},
        {"aside over a picture", true, {{{0, 0}, {4, 0}}, {{7, -.3f}, {4, -.03f}}}, 0, 1},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.what);
        TraceAround({4, 2});
        // Each case starts with the picture, so both kinds share the same view, and it is taken
        // away where it isn't wanted.
        if (!each.isTraced) FirstLevel().SetBlueprint(nullptr);
        for (const auto& [from, to] : each.lines) Drag(from, to);
        // The number of rooms shows whether the walls have met; the slanted ones show whether
        // meeting was bought with a tilt. Either alone could be right by accident.
        EXPECT_EQ(FirstLevel().Rooms().Count(), each.rooms);
        int slanted = 0;
        for (const Wall* wall : FirstLevel().Walls()) slanted += !IsOrthogonal(*wall);
        EXPECT_EQ(slanted, each.slanted);
    }
}

// Down from the upper room, and a little beside that wall's line.
TEST_F(WallDragTest, AWallThatIsCarriedOnStaysStraight) {
    for (const float to : {3.2f, 3.7f})
        for (const float aside : {-.12f, -.02f, .04f, .13f}) {
            SCOPED_TRACE(Concat("to ", to, ", aside ", aside));
            OpenPlan(PlanOfRooms(2, 2));
            EditorHelper::SetDrawWallsMode(true);
            driver.Seconds(.5f);
            // Leaves the two lower rooms, and above them a space where the new wall takes the
            // place of the removed one.
            FirstLevel().Walls().Remove(WallAt({4, 6}));
            // An unusual thickness, so it can be seen at the end whether the wall below was kept
            // or replaced by a piece of the new one.
            WallAt({4, 2})->SetDepth(.127f);
            driver.Seconds(.5f);
            // The stroke goes past the crossing at y = 4 into the wall below, by 80 or 30 cm. This
            // part lies over a wall that exists and must add nothing.
            Drag({4 + aside, 6}, {4 + aside, to});
            for (const Wall* wall : FirstLevel().Walls()) EXPECT_TRUE(IsOrthogonal(*wall));
            // Two by two rooms have 12 walls. One was removed and one drawn, so a rest below the
            // crossing would make 13.
            EXPECT_EQ(FirstLevel().Walls().Count(), 12);
            EXPECT_NEAR(WallAt({4, 2})->Depth(), .127f, .001f);
        }
}

TEST_F(WallDragTest, AWallDrawnStraightToASlantedOneLiesWhereItWasDrawn) {
    EditRooms();
    EditorHelper::SetDrawWallsMode(true);
    // At y = 1.5 this wall has risen by 1 m of its 3, so it is a third of the way along: x = .05 +
    // 1.3 = 1.35.
    Drag({.05f, .5f}, {3.95f, 3.5f});
    ASSERT_EQ(FirstLevel().Rooms().Count(), 2);
    // The first end stops 10 cm before the slanted wall, the second goes 15 cm beyond it. Both
    // have to end at the wall without changing their height.
    for (const float to : {1.45f, 1.2f}) {  // the slanted one is at 1.35
        Drag({3.95f, 1.5f}, {to, 1.5f});
        EXPECT_EQ(FirstLevel().Rooms().Count(), 3);
        int there = 0;
        // Counts level walls at y = 1.5. The bound on x leaves out the pieces of the room's right
        // wall, which has its middle at x = 4.
        for (const Wall* wall : FirstLevel().Walls())
            there += IsOrthogonal(*wall) && std::abs(wall->Center().y - 1.5f) < .01f && wall->Center().x < 3.9f;
        EXPECT_EQ(there, 1) << to;
        Session().History().Undo();
    }
}

// At either end.
TEST_F(WallDragTest, AWallThatSeemsToTouchAnotherOneMeetsIt) {
    for (const bool isFirst : {false, true})
        for (int gap = 0; gap < 40; gap += 3) {
            EditRooms();
            EditorHelper::SetDrawWallsMode(true);
            // From the face of the left wall at x = .1 up to 49 cm, in steps of 3 cm. The far end
            // stands at the right wall's face in each round.
            const Vec2 near{.1f + .01f * float(gap), 2}, far{3.9f, 2};
            isFirst ? Drag(near, far) : Drag(far, near);
            // Stays at 4 if no such wall is found. The conditions below pick the drawn wall by its
            // height, its direction and a length under that of the room's own walls.
            float left = 4;
            for (const Wall* wall : FirstLevel().Walls())
                if (std::abs(wall->Center().y - 2) < .1f && wall->Length() < 3.99f && std::abs(wall->Vector().x) > .9f)
                    left = std::min(wall->Start().x, wall->End().x);
            // If the room wasn't divided, the wall must end visibly apart from the other, at least
            // 5 cm from its face. A gap that is too narrow to be seen but keeps the rooms one is
            // what must not occur.
            if (FirstLevel().Rooms().Count() == 1) EXPECT_GT(left, .15f) << gap << isFirst;
        }
}

TEST_F(WallDragTest, AWallDrawnFromFaceToFaceDividesTheRoomAtAnyZoom) {
    for (const float zoom : {5.f, 1.8f, 1.3f}) {
        DrawAround({2, 2}, zoom);
        // Starts and ends 1 cm inside the faces at .1 and 3.9. The closer one looks, the more
        // pixels that is, and the less a reach in pixels would cover it.
        Drag({.11f, 2}, {3.89f, 2});
        EXPECT_EQ(FirstLevel().Rooms().Count(), 2) << zoom;
    }
}

// From the corner that one sees, and with a hand that isn't quite steady.
TEST_F(WallDragTest, ARoomThatIsDrawnFlushWithTheHouseCloses) {
    for (const float zoom : {4.4f, 4.f, 2.5f})
        for (const float slip : {-.02f, 0.f, .02f}) {
            DrawAround({4.5f, 2}, zoom);
            // Starts at the outer corner of the house, 10 cm outside of the corner where the
            // walls' middles meet. So the strokes follow faces that one sees, while the plan is
            // joined at the middles.
            Drag({4.1f + slip, -.1f}, {6, -.1f}), Drag({6, -.1f}, {6, 4.1f}), Drag({6, 4.1f}, {4.1f, 4.1f + slip});
            EXPECT_EQ(FirstLevel().Rooms().Count(), 2) << zoom << " " << slip;
        }
}

// Whichever way the last wall is drawn.
TEST_F(WallDragTest, AWallFromTheHouseToAFreeEndIsStraight) {
    for (const float zoom : {5.f, 4.f, 2.5f}) {
        DrawAround({4.5f, 2}, zoom);
        // The last stroke begins at the house and ends at the free end. In the test above it went
        // the other way, where the free end was its start and was already fixed.
        Drag({4.1f, -.1f}, {6, -.1f}), Drag({6, -.1f}, {6, 4.1f}), Drag({4.1f, 4.1f}, {6, 4.1f});
        EXPECT_EQ(FirstLevel().Rooms().Count(), 2) << zoom;
        for (const Wall* wall : FirstLevel().Walls()) EXPECT_TRUE(IsOrthogonal(*wall)) << zoom;
    }
}

// It begins on the side of one wall and meets the free end of another: that one's face stays as long as it was drawn.
TEST_F(WallDragTest, AWallToAFreeEndLeavesTheOtherOneAsLongAsDrawn) {
    for (const bool isBack : {false, true}) {
        DrawAround({2, 2}, 4);
        // A stub from the lower wall's face up to y = 1.8, so its visible face is 1.7 m long.
        Drag({2, .1f}, {2, 1.8f});
        isBack ? Drag({2, 1.8f}, {.1f, 1.8f}) : Drag({.1f, 1.8f}, {2, 1.8f});
        EXPECT_EQ(FirstLevel().Rooms().Count(), 2);
        // The stroke along y = 1.8 is the near face of the new wall, whose middle is 10 cm further
        // at 1.9. With the middle at 1.8 the stub's face would have lost those 10 cm.
        EXPECT_NEAR(WallAt({1, 1.9f})->Start().y, 1.9f, .005f) << isBack;
    }
}

// The last wall of a room with a bay.
TEST_F(WallDragTest, AWallDrawnStraightFromASlantedOneToACornerIsStraight) {
    DrawInEmptyPlan({1, 1}, 3);
    // The third stroke comes from the slanted wall's end and goes to a corner that lies 2 cm below
    // y = 0. Both its ends are fixed by others, and one has to give way for it to be level.
    Drag({0, -.02f}, {0, 3}), Drag({1.6f, -.8f}, {1, 0}), Drag({1, 0}, {0, -.01f});
    ASSERT_EQ(Count(), "0 rooms, 3 walls");
    // Walls are kept in the order in which they were drawn, so number 2 is the third stroke.
    const Wall& last = *FirstLevel().Walls()[2];
    EXPECT_TRUE(IsOrthogonal(last)) << Point(last.Vector()).ToString();
}

// From either side, lengthwise and across.
TEST_F(WallDragTest, TheWallsBesideASlantedBayAreInOneLine) {
    for (const float thickness : {0.f, .3f})
        for (const int side : {-1, 1})
            for (const int along : {0, 1}) {
                SCOPED_TRACE(Concat("thickness ", thickness, ", side ", side, ", axis ", along));
                DrawInEmptyPlan({0, 0}, 6);
                // Zero is tried beside a set thickness; the line has to be kept in both cases.
                EditorHelper::Session()->customWallThickness = thickness;
                // A straight piece, a bay of three pieces, and a straight piece in line with the
                // first. The bay isn't symmetrical, so small errors at its corners don't cancel
                // each other.
                std::vector<Vec2> corners{{-4, 0}, {-1.8f, 0}, {-.9f, -1.1f}, {1, -1.1f}, {1.7f, 0}, {4, 0}};
                // Mirrors the shape, or exchanges its axes, so that one list of points serves for
                // four positions.
                for (Vec2& corner : corners) corner = along ? Vec2(corner.y, corner.x * side) : corner * Vec2(side, 1);
                for (size_t i = 1; i < corners.size(); i++) Drag(corners[i - 1], corners[i]);
                ASSERT_EQ(Count(), "0 rooms, 5 walls");
                const Wall &first = *FirstLevel().Walls()[0], &last = *FirstLevel().Walls()[4];
                EXPECT_TRUE(IsOrthogonal(first) && IsOrthogonal(last));
                // The index picks the coordinate across the walls: y when they run along x, and x
                // when they run along y. Equal to a millimetre, the two are in one line.
                EXPECT_NEAR(first.Center()[!along], last.Center()[!along], .001f);
            }
}

// A house, a room beside it and a wall within, by an unsteady hand, near and far. ACTIONS=500 draws as many; SEED is
// the first one.
TEST_F(WallDragTest, HomesThatAreDrawnByHandClose) {
    // Without the two variables it plays seeds 1 to 12. Each seed makes a whole home on its own,
    // so a failure can be replayed by its number alone.
    const auto first = unsigned(Wished("SEED").value_or(1)), count = unsigned(Wished("ACTIONS").value_or(12));
    for (unsigned seed = first; seed < first + count; seed++) {
        std::mt19937 chance(seed);
        const auto among = [&](float low, float high) { return std::uniform_real_distribution(low, high)(chance); };
        const auto either = [&] { return among(0, 1) < .5f; };
        // Bound to the seed and not drawn by chance, so that twelve in a row use each zoom three
        // times.
        const float zoom = std::array{6.f, 4.f, 2.5f, 1.6f}[seed % 4];
        SCOPED_TRACE(Concat("SEED=", seed, ", zoom ", zoom));
        const auto draw = [&](Vec2 from, Vec2 to) {
            for (Vec2* end : {&from, &to})
                *end += Vec2(among(-5, 5), among(-5, 5)) * 2.f * zoom / Camera::ScreenSize().y;
            Drag(from, to);
        };
        const auto drawEitherWay = [&](Vec2 from, Vec2 to) { either() ? draw(from, to) : draw(to, from); };

        DrawInEmptyPlan({0, 0}, zoom);
        // Sizes are shares of the zoom, which keeps the house within the view: with a zoom of 4 it
        // is 2 to 3 m wide.
        const float width = among(.5f, .75f) * zoom, depth = among(.35f, .55f) * zoom;
        std::vector<Vec2> corners{{-width, -depth}, {0, -depth}, {0, depth}, {-width, depth}};
        if (either()) std::ranges::reverse(corners);
        // The limit of 3.9 is cut down to a whole number from 0 to 3, so the outline may begin at
        // any corner, in either direction.
        std::ranges::rotate(corners, corners.begin() + int(among(0, 3.9f)));
        for (size_t i = 0; i < 4; i++) draw(corners[i], corners[(i + 1) % 4]);
        ASSERT_EQ(Count(), "1 rooms, 4 walls");

        // One aims at the walls that one sees, at their middles or faces.
        Vec2 low(INFINITY), high(-INFINITY);
        // The walls are measured after they were put straight, as a person would aim at what is on
        // the screen and not at the points first meant.
        for (const Wall* wall : FirstLevel().Walls())
            for (const Vec2 end : {wall->Start(), wall->End()}) low = glm::min(low, end), high = glm::max(high, end);
        const float face = either() ? .1f : 0, right = .7f * zoom;
        // The room beside the house is either flush with it or half as deep, so its walls arrive
        // at corners in some homes and at the side of a wall in others.
        const float top = either() ? low.y : low.y / 2, bottom = either() ? high.y : high.y / 2;
        drawEitherWay({high.x + face, top}, {right, top});
        draw({right, top}, {right, bottom});
        drawEitherWay({high.x + face, bottom}, {right, bottom});
        EXPECT_EQ(FirstLevel().Rooms().Count(), 2);
        // Level across the house at y = 0, between its upper and lower wall. It begins and ends at
        // middles or at faces, as chosen above.
        drawEitherWay({low.x + face, 0}, {high.x - face, 0});
        EXPECT_EQ(FirstLevel().Rooms().Count(), 3);
        // In a home of straight strokes, a slanted wall means that a pull has moved one end and
        // not the other.
        for (const Wall* wall : FirstLevel().Walls()) EXPECT_TRUE(IsOrthogonal(*wall));
    }
}

TEST_F(WallDragTest, AWallDrawnStraightLeavesTheOneThatItMeetsAsLongAsTyped) {
    GuiUtils::SetUsedUnit(UnitsList::GetUnit("m", 0));
    TraceAround({2, 2});
    // The picture goes but the view stays, so from here on strokes are lengths between faces.
    FirstLevel().SetBlueprint(nullptr);
    Drag({0, 0}, {4, 0}), Drag({4, 0}, {4, 3}), Drag({4, 3}, {.1f, 3});
    // The stroke at y = 3 is the wall's inner face and its middle lies at 3.1. The controller is
    // kept, because it is asked for the length again at the end.
    const Ref<WallController> top(&InPlan(WallAt({2, 3.1f})).ParentWall());
    top->SetLength(3.9f, IChangeLengthController::Length);
    // This last stroke closes the room and is 5 cm off the vertical. Putting it straight by moving
    // its upper end would change the typed 3.9 m.
    Drag({.1f, 3.1f}, {.05f, 0});
    ASSERT_EQ(Count(), "1 rooms, 4 walls");
    EXPECT_NEAR(top->ActiveRoomSide()->GetLength(IChangeLengthController::Length), 3.9f, .01f);
}

TEST_F(WallDragTest, ATracedWallGoesOnWhereTheHandLeftAGap) {
    EditRooms();
    FirstLevel().Walls().Clear(), FirstLevel().Rooms().Clear();
    FirstLevel().SetBlueprint(Make<Blueprint>(20.f, 0.f, 16.f));
    EditorHelper::SetDrawWallsMode(true);
    EditorHelper::Session()->customWallThickness = .3f;
    // Three tenths beyond the reach of the magnets, so these alone can't close the gap. It must be
    // less than half the walls' thickness, where the two pieces already look like one.
    const float gap = WallMagnets::MagnetLength() * 1.3f;
    ASSERT_LT(gap, .15f);
    Drag({0, 0}, {2, 0}), Drag({2 + gap, 0}, {4, 0}), Drag({4, 0}, {4, 4}), Drag({4, 4}, {0, 4}), Drag({0, 4}, {0, 0});
    // A gap that remained, or a joint between the two halves of the upper stroke, would leave more
    // than four walls.
    EXPECT_EQ(Count(), "1 rooms, 4 walls");
}

// The hand misses by some pixels, and a wall between two rooms may come before those that it ends at.
TEST_F(WallDragTest, RoomsAreTracedInAnyOrder) {
    GuiUtils::SetUsedUnit(UnitsList::GetUnit("m", 0));
    // The dividing wall comes first in the first round, when neither of the walls it ends at
    // exists. The misses are part of the list and go up to 12 cm.
    std::vector<std::pair<Vec2, Vec2>> lines{{{.03f, 4}, {4.88f, 4.04f}},
                                             {{0, 0}, {0, 7}},
                                             {{5.03f, 7}, {4.99f, .09f}},
                                             {{0, .02f}, {4.96f, 0}},
                                             {{.02f, 7}, {5, 7.02f}}};
    std::mt19937 chance(1);
    for (int round = 0; round < 10; round++) {
        SCOPED_TRACE(round);
        TraceAround({2.5f, 3.5f});
        for (const auto& [from, to] : lines) Drag(from, to);
        // The two side walls are split by the dividing one: 2 above and below, 4 at the sides and
        // itself make 7, whatever the order.
        EXPECT_EQ(Count(), "2 rooms, 7 walls");
        for (const Wall* wall : FirstLevel().Walls()) EXPECT_TRUE(IsOrthogonal(*wall));
        // Shuffled at the end of a round, so the first one plays the order as it is written.
        std::ranges::shuffle(lines, chance);
    }
}

// As far away as the end would have been pulled, had it been drawn last.
TEST_F(WallDragTest, AWallDrawnBesideAnEndMeetsIt) {
    EditRooms();
    FirstLevel().SetBlueprint(Make<Blueprint>(20.f, 0.f, 16.f));
    EditorHelper::SetDrawWallsMode(true);
    EditorHelper::Session()->customWallThickness = .2f;
    // Seven tenths of the reach: near enough to be pulled, but more than 2 cm, so the ends don't
    // meet by themselves.
    const float gap = WallMagnets::MagnetLength() * .7f;
    ASSERT_GT(gap, .02f);
    // The later wall at y = 2 has its lower face at 1.9, and the stub ends before that by the gap.
    Drag({1, 0}, {1, 1.9f - gap});
    const std::string before = Text();
    Drag({0, 2}, {4, 2});
    // The stub was made longer and now divides the lower half. One undo takes back the wall
    // together with the stub's new length.
    EXPECT_EQ(Count(), "3 rooms, 10 walls");
    Session().History().Undo();
    EXPECT_EQ(Text(), before);

    // The stub runs from y = 0 to 1.9 less the gap, so half of that is its middle.
    const auto stub = WallAt({1, .95f - gap / 2});
    // The length of its face, which begins at the lower wall's face at .1. With it typed, the stub
    // may no longer be stretched, so it stays free and the lower half remains one room.
    Change([&] { stub->Front()->SetTypedLength(1.8f - gap); });
    Drag({0, 2}, {4, 2});
    EXPECT_EQ(Count(), "2 rooms, 9 walls") << "its length was typed";
}

// Seen from afar, a finger's width is a passage, or a piece of wall that is worth keeping.
TEST_F(WallDragTest, AWallDrawnFromAfarLeavesEndsThatArePlainlyFree) {
    EditRooms();
    EditorHelper::SetDrawWallsMode(true);
    // One stub ends half a metre before the line at y = 2, the other goes half a metre beyond it.
    Drag({1, 0}, {1, 1.5f});
    Drag({3, 0}, {3, 2.5f});
    // Five times further away, the magnets reach more than those 50 cm. By reach alone, the first
    // stub would be stretched and the rest of the second cut off.
    Main::MainCamera().orthographicSize *= 5;
    ASSERT_GT(WallMagnets::MagnetLength(), .5f);
    Drag({0, 2}, {4, 2});
    // The second stub is cut into two pieces where the new wall crosses it and closes a room
    // below; the first closes none. Both keep their drawn lengths.
    EXPECT_EQ(Count(), "3 rooms, 13 walls");
    EXPECT_NEAR(WallAt({1, .75f})->Length(), 1.5f, .01f);
    EXPECT_NEAR(WallAt({3, 2.25f})->Length(), .5f, .01f);
}

TEST_F(WallDragTest, AWallThatIsDraggedOverAnEndMeetsIt) {
    EditRooms(2);
    EditorHelper::SetDrawWallsMode(true);
    // Ends free at x = 3, a metre before the wall between the rooms.
    Drag({0, 2}, {3, 2});
    EditorHelper::SetDrawWallsMode(false);
    ASSERT_EQ(Count(), "2 rooms, 9 walls");
    const std::string before = Text();
    Tap({4, 1});
    // Comes to rest 6 cm beside that end. The wall must be pulled onto it, which divides the left
    // room and splits the dragged wall.
    Drag({4, 1}, {3.06f, 1});
    EXPECT_EQ(Count(), "3 rooms, 10 walls");
    Session().History().Undo();
    EXPECT_EQ(Text(), before);
}

TEST_F(WallDragTest, NothingStaysBehindAWallThatPassesCornersOfItsNeighbours) {
    for (const bool isTyped : {false, true})
        for (const float width : {7.f, 2.f}) {
            SCOPED_TRACE(Concat(isTyped ? "typed " : "dragged to ", width));
            EditRooms(3);
            // Three rooms in a row become a single one, 12 by 4 m.
            for (const Vec2 between : {Vec2(4, 2), Vec2(8, 2)}) WallCorners::Remove(WallAt(between));
            // Puts corners without a bend into the upper and lower walls, first at x = 8 and then
            // at x = 4. The second search uses 4 as the middle, as the piece from 0 to 8 is what
            // the first split left.
            for (const float y : {0.f, 4.f})
                for (const auto& [center, corner] : {std::pair(6.f, 8.f), {4.f, 4.f}})
                    ASSERT_TRUE(WallCorners::AddCorner(WallAt({center, y}), {corner, 0, y}));
            WallCorners::AddFurnitureToWall(WallAt({10, 4}), {10, 0, 4}, "011");
            const std::string before = Text();
            const auto outer = WallAt({12, 2});
            Ref<Room> against;
            // Seven metres pass the corners at x = 8, two metres those at 4 as well. Typing and
            // dragging take different ways to the same plan.
            if (isTyped) Change([&] { EXPECT_TRUE(RoomSizes::TrySet(RoomNumber(0), 0, width, against)); });
            else Tap({12, 2}), Drag({12, 2}, {width, 2});
            size_t windows = 0;
            for (const Wall* wall : FirstLevel().Walls()) {
                // Nothing may lie to the right of the moved wall: pieces whose two ends were
                // passed have no length left and must be gone.
                EXPECT_LE(std::max(wall->Start().x, wall->End().x), outer->Start().x + .001f);
                // The window stood at x = 10 in a piece that vanishes. It has to go over to a wall
                // that is left, once and not twice.
                windows += size_t(wall->Front()->Openings().Count());
            }
            EXPECT_EQ(windows, 1);
            EXPECT_EQ(FirstLevel().Rooms().Count(), 1);
            Session().History().Undo();
            EXPECT_EQ(Text(), before);
        }
}

// Unless a stored plan already lies there.
TEST_F(WallDragTest, NoWallIsDrawnWhereFurnitureCantFollow) {
    for (const bool isBuilt : {false, true})
        for (const float y : {-120.f, -80.f}) {
            DrawInEmptyPlan({0, y}, 6);
            if (isBuilt) {
                // Added directly, as a plan from a file would bring it, and thus without asking
                // whether a wall may be there.
                FirstLevel().Walls().Add(
                    ProjectHelper::CreateWall({-3, y - 2}, {3, y - 2}, 3, .2f, nullptr, true, true));
                driver.Frames();
            }
            Drag({-3, y}, {3, y});
            // On the empty level the stroke counts only at -80. With a wall already there it
            // counts at both places, so the expected numbers are 0, 1 and twice 2.
            EXPECT_EQ(FirstLevel().Walls().Count(), isBuilt + (isBuilt || y > -100)) << y;
        }
}

TEST_F(WallDragTest, AWallCanBeginOnAMeasure) {
    TraceAround({2, 2});
    Drag({0, 0}, {4, 0});
    const Vec2 label = LengthLabel();
    // The press is on a label of the interface, which would usually take it. The movement shows
    // that a wall is meant.
    Drag(label, label + Vec2(0, 2));
    EXPECT_EQ(FirstLevel().Walls().Count(), 2);
    EXPECT_FALSE(driver.Shows("Change length")) << "nobody has tapped it";
    // The label still works for taps, so the stroke has not simply switched it off.
    Tap(label);
    EXPECT_TRUE(driver.Shows("Change length"));
    EXPECT_TRUE(EditorHelper::DrawWallsMode());
}

TEST_F(WallDragTest, ThePlanFollowsADragThatASlowFrameEnds) {
    EditRooms();
    const Vec2 from = Pixels({2, 2}), way(100, 0);
    // A short frame, a slow one and one of 3 seconds. Movement and release arrive within it, and
    // the way must not get lost or be carried on for the whole time.
    for (const float seconds : {.1f, .7f, 3.f}) {
        const Vec2 before = Pixels({2, 2});
        Input::MouseMove(from), Input::MouseDown(MouseButton::Left), driver.Frames();
        Input::MouseMove(from + way / 2.f), driver.Frames(2);
        Input::MouseMove(from + way), Input::MouseUp(MouseButton::Left);
        Frame::Run(seconds);
        driver.Seconds(2);
        const Vec2 after = Pixels({2, 2});
        // The button was released after 100 pixels, and the plan must have gone at least that far,
        // up to one pixel.
        EXPECT_GT(after.x - before.x, 99) << seconds;
        // The pointer still rests where it was released, so this drag leads the same way back and
        // also brings the view to where the next round starts.
        Input::MouseDown(MouseButton::Left), driver.Frames();
        Input::MouseMove(from), driver.Seconds(.5f);
        EXPECT_NEAR(after.x - Pixels({2, 2}).x, 100, 1) << "it was shown where it has come to rest";
        Lift();
    }
}

TEST_F(WallDragTest, ThePlanCanBeTakenByAMeasure) {
    EditRooms();
    const Vec2 label = LengthLabel();
    const std::string before = Text();
    const Vec3 camera = Main::MainCamera().Owner().Position();
    // One metre along both axes. The view moves instead of a wall, as this label is taken outside
    // of the drawing mode.
    Drag(label, label + Vec2(1, 1));
    EXPECT_GT(glm::distance(Main::MainCamera().Owner().Position(), camera), 1);
    EXPECT_EQ(Text(), before);
    EXPECT_FALSE(driver.Shows("Change length"));

    // Either finger may be the one on the label. Each of them goes down and up at the same place,
    // which would be a tap if it came alone.
    for (const auto& [first, second] : {std::pair(label, Vec2(2, 2)), std::pair(Vec2(2, 2), label)}) {
        Input::FingerDown(1, Pixels(first)), driver.Frames();
        Input::FingerDown(2, Pixels(second)), driver.Frames();
        Input::FingerUp(1, Pixels(first)), Input::FingerUp(2, Pixels(second)), driver.Seconds(.6f);
        EXPECT_FALSE(driver.Shows("Change length")) << "two fingers zoom";
    }

    const Vec3 moved = Main::MainCamera().Owner().Position();
    Input::MouseMove(Pixels(label)), Input::MouseDown(MouseButton::Left), driver.Frames();
    // Eight pixels in four steps, small enough for an unsteady tap. The camera must not have moved
    // at all, so it is compared exactly.
    for (int i = 1; i <= 4; i++) Input::MouseMove(Pixels(label) + Vec2(2 * i, 0)), driver.Frames();
    Lift();
    EXPECT_TRUE(driver.Shows("Change length")) << "a tap in which the hand slips";
    EXPECT_EQ(Main::MainCamera().Owner().Position(), moved);
}

TEST_F(WallDragTest, TwoFingersLeaveNothingBehind) {
    EditRooms();
    // Brings two fingers 45 pixels closer each, may let one grip again, rests, and lifts them one
    // after the other. It returns how much the view still grows after the release.
    const auto pinch = [&](Vec2 first, Vec2 second, float seconds, int grips = 1) {
        const Vec2 from = Pixels(first), to = Pixels(second), way = glm::normalize(to - from) * 3.f;
        Input::FingerDown(1, from), Input::FingerDown(2, to), driver.Frames();
        for (; grips > 0; grips--) {
            for (float i = 1; i <= 15; i++)
                Input::FingerMove(1, from + way * i), Input::FingerMove(2, to - way * i), driver.Frames();
            // After the last grip both fingers stay down, as the release below belongs to the
            // measurement.
            if (grips == 1) break;
            // Only the first finger is lifted and comes back to where it began, while the other
            // one stays down. This is how one zooms further than the hand reaches.
            Input::FingerUp(1, from + way * 15.f), driver.Frames(9);
            Input::FingerDown(1, from), driver.Frames(3);
        }
        driver.Seconds(seconds);
        // Read before the fingers go up, so the difference holds only the movement that goes on by
        // itself.
        const float size = Main::MainCamera().orthographicSize;
        Input::FingerUp(1, from + way * 15.f), driver.Frames(2);
        Input::FingerUp(2, to - way * 15.f), driver.Seconds(1.5f);
        return Main::MainCamera().orthographicSize - size;
    };
    for (const auto& [first, second] : {std::pair(Vec2(1, 2), Vec2(3, 2)), std::pair(LengthLabel(), Vec2(2, 2)),
                                        std::pair(Vec2(2, 2), LengthLabel())}) {
        Session().selection->Set(nullptr);
        EXPECT_GT(pinch(first, second, 0), 0) << "it glides on";
        // After a second of rest there is no speed left to carry on, so the size has to stay
        // exactly the same.
        EXPECT_EQ(pinch(first, second, 1), 0) << "fingers that rest have arrived";
        pinch(first, second, 0, 2);
        EXPECT_FALSE(Session().selection->ActiveController());
        EXPECT_TRUE(BaseEditorView::Current()->Stopped());
        // The pinches have zoomed out; the view is fitted again, so the labels are where the next
        // pair of fingers expects them.
        BaseEditorView::Current()->UpdateCameraZoomAndPosition();
        driver.Seconds(.5f);
    }
    const std::string before = Text();
    // If a finger of the pinches were still counted as down, this drag would be taken for a
    // gesture of two.
    Drag({4, 2}, {4.5f, 2});
    EXPECT_NE(Text(), before) << "the next finger takes a wall";
}

TEST_F(WallDragTest, ThePlanGoesAsFarAsTheFingersHoweverTheyCameDown) {
    EditRooms();
    const Vec2 first(500, 300), second(700, 500), again(600, 350), step(6, 0);
    // Watches each single step: the fingers move 6 pixels per frame, so 24 or more would be a leap
    // from one finger's place to the other's.
    const auto steps = GestureSystem::Drag.Subscribe(
        [&](const TouchInfo& touch) { EXPECT_LT(glm::length(touch.delta), 4 * glm::length(step)); });
    const auto drag = [&](std::initializer_list<std::pair<int, Vec2>> fingers) {
        const float before = Pixels({2, 2}).x;
        // Fifteen steps of 6 pixels are 90 for each finger, and the plan should go as far, give or
        // take 20.
        for (float i = 1; i <= 15; i++) {
            for (const auto& [finger, from] : fingers) Input::FingerMove(finger, from + step * i);
            driver.Frames();
        }
        driver.Seconds(.3f);
        // Read while the fingers are still down, so no gliding after the release is counted.
        const float way = Pixels({2, 2}).x - before;
        for (const auto& [finger, from] : fingers) Input::FingerUp(finger, from + step * 15.f);
        return way;
    };
    // The first finger lets go and comes down at another place, 100 pixels off. The plan must
    // count from there and not jump by that distance.
    Input::FingerDown(1, first), driver.Frames(), Input::FingerDown(2, second), driver.Frames();
    Input::FingerUp(1, first), driver.Frames(5), Input::FingerDown(1, again), driver.Frames(2);
    EXPECT_NEAR(drag({{1, again}, {2, second}}), 90, 20) << "one of them has gripped again";
    driver.Seconds(2);
    Input::FingerDown(1, first), driver.Frames(), Input::FingerDown(2, second), driver.Frames();
    Input::FingerUp(1, first), driver.Frames(5);
    // One finger is lifted and the other comes down within the same frame, so at no frame's end is
    // the screen without a finger.
    Input::FingerUp(2, second), Input::FingerDown(1, again), driver.Frames();
    EXPECT_NEAR(drag({{1, again}}), 90, 20) << "the other one has just been lifted";
}

TEST_F(WallDragTest, AWallTakesABenchAlongWithItsTelevisionHoweverThatIsTurned) {
    for (const float rotation : {0.f, 45.f})
        for (const float way : {.75f, 1.8f}) {
            EditRooms();
            AbstractPlain& floor = *FirstLevel().Rooms()[0]->Floor();
            const auto bench = Put("882", floor, {2, .31f});
            // Turned by 45 degrees the television takes more depth, so it is put further from the
            // wall at the start. Its height above the floor is the bench's, which makes it stand
            // on that.
            const auto television = Put("883", floor, {2, rotation == 0 ? .31f : .56f}, rotation, bench->Height());
            driver.WaitFor([] { return SceneObjectFactory::AllLoadingAssetObjectsCount() == 0; });
            const auto distance = [&] { return television->Position().Y - bench->Position().Y; };
            const float before = distance();
            Drag({1, 0}, {1, way});
            // Bench and wall keep the distance of .31 m that they had with the wall at 0. So the
            // bench is pushed by exactly the wall's way.
            EXPECT_NEAR(bench->Position().Y, .31f + way, .03f);
            EXPECT_NEAR(distance(), before, .01f) << rotation << ", " << way;
        }
}

TEST_F(WallDragTest, AWallTakesWhatStandsOnFurnitureAlongWithThatInWhateverOrderItCame) {
    // Items are gone through in some order when they are pushed. Putting the television last or
    // before the others shows that what it stands on counts, and not its place in the list.
    for (const bool isTelevisionLast : {false, true}) {
        EditRooms();
        AbstractPlain& floor = *FirstLevel().Rooms()[0]->Floor();
        const auto bench = Put("882", floor, {2, .31f});
        Ref<Furniture> television;
        const auto putTelevision = [&] { television = Put("883", floor, {2, .31f}, 0, bench->Height()); };
        if (!isTelevisionLast) putTelevision();
        const auto table = Put("741", floor, {2, 1.05f}), vase = Put("103", floor, {2, 1.05f}, 0, table->Height());
        if (isTelevisionLast) putTelevision();
        driver.WaitFor([] { return SceneObjectFactory::AllLoadingAssetObjectsCount() == 0; });
        const float before = vase->Position().Y - table->Position().Y;
        Drag({1, 0}, {1, 1.2f});
        // The wall pushes the bench and the bench pushes the table, which starts at 1.05. The vase
        // is moved only because it stands on the table.
        EXPECT_GT(table->Position().Y, 1.3f);
        EXPECT_NEAR(vase->Position().Y - table->Position().Y, before, .01f) << isTelevisionLast;
        EXPECT_NEAR(television->Position().Y, bench->Position().Y, .01f) << isTelevisionLast;
    }
}

// The room is 3.8 m deep and the bench .42 m; turned by 30 degrees the television takes .82 m.
TEST_F(WallDragTest, WhatStandsOnFurnitureKeepsToThatAlsoWhereItDoesNotFit) {
    // Place of the bench, turn of the television, way of the wall, and by how much the television
    // then stands aside of the bench's middle.
    const struct {
        const char* what;
        float bench, rotation, way, aside;
        bool isNamed;
    } cases[] = {{"it fits", 1, 0, 3.2f, 0, false},
                 {"it fits nearer to the bench's edge", 1, 30, 2.9f, .2f, false},
                 {"the wall reaches it before the bench", 1, 30, .6f, .107f, false},
                 {"the room isn't deep enough", 1, 30, 3.2f, 0, true},
                 {"a corner reached into the wall, and has space now", .31f, 30, 1.5f, .2f, false},
                 {"a corner reached into the wall, and would reach into the next", .31f, 30, 3.2f, 0, true},
                 {"a corner reached into the wall, as it does now", .31f, 60, 1.5f, 0, false}};
    for (const auto& [what, place, rotation, way, aside, isNamed] : cases) {
        SCOPED_TRACE(what);
        EditRooms();
        AbstractPlain& floor = *FirstLevel().Rooms()[0]->Floor();
        // Three things on top of each other, put at the same point; each height is the sum of what
        // is below.
        const auto bench = Put("882", floor, {2, place}),
                   television = Put("883", floor, {2, place}, rotation, bench->Height()),
                   vase = Put("103", floor, {2, place}, 0, bench->Height() + television->Height());
        const std::string before = Text();
        Drag({1, 0}, {1, way});
        // Half the bench and half the wall are .21 + .1 = .31. With a way of .6 the wall gets to
        // .91 at most and the bench at 1 stays, with 3.2 it stands at 3.51.
        EXPECT_NEAR(bench->Position().Y, std::max(place, way + .31f), .01f);
        // The turned television needs .41 m from the wall's face. After 2.9 that is 2.9 + .1 + .41
        // = 3.41, while the bench is at 3.21: .2 aside. After 3.2 only .6 m are left for its .82,
        // so it keeps to the bench and is named.
        EXPECT_NEAR(television->Position().Y - bench->Position().Y, aside, .02f);
        EXPECT_NEAR(vase->Position().Y, television->Position().Y, .02f);
        EXPECT_EQ(driver.Shows("Some furniture no longer fits: Televisions"), isNamed);
        Session().History().Undo();
        EXPECT_EQ(Text(), before);
    }
}

TEST_F(WallDragTest, KitchenCabinetsPushWhatStandsBeforeThem) {
    EditRooms();
    auto& face = Face(-kForward);
    const auto cabinet = Put("h90-w61-d61-base-door", face.Side(), {0, 0});
    const auto table = Put("741", *FirstLevel().Rooms()[0]->Floor(), {2, 2});
    const std::string before = Text();
    // Cabinet and table start apart, so their touching at the end is due to the push.
    ASSERT_LT(BoxOf(cabinet).max.z, BoxOf(table).min.z);
    Drag({1, 0}, {1, 1.5f});
    EXPECT_NEAR(BoxOf(cabinet).max.z, BoxOf(table).min.z, .01f);
    EXPECT_FALSE(driver.Shows("Some furniture no longer fits"));
    Session().History().Undo();
    EXPECT_EQ(Text(), before);
    // After the undo the same wall goes twice as far. Less than a metre remains to the wall
    // opposite, and cabinet and table together need more.
    Drag({1, 0}, {1, 3.1f});
    EXPECT_TRUE(driver.Shows("Some furniture no longer fits: Coffee Tables"));
}

TEST_F(WallDragTest, CabinetsAndTablesThatEndInTheFacingCabinetsAreNamed) {
    constexpr char kCabinet[] = "h90-w61-d61-base-door";
    for (const bool isTable : {true, false}) {
        EditRooms();
        Put(kCabinet, Face(kForward).Side(), {0, 0});
        if (isTable) Put("741", *RoomNumber().Floor(), {2, 2});
        else Put(kCabinet, Face(-kForward).Side(), {0, 0});
        // Messages from opening and furnishing have to be gone, as the check below looks for a
        // text on the screen.
        driver.Seconds(5);
        // The cabinets on the lower wall are carried up to what stands at the upper one. What is
        // pushed into it is named: the table in between, or the cabinet itself.
        Drag({1, 0}, {1, 2.8f});
        EXPECT_TRUE(driver.Shows(isTable ? "no longer fits: Coffee Tables" : "no longer fits: Base cabinet"));
    }
}

TEST_F(WallDragTest, AWallPushesTheCabinetsBelowAWindowAlong) {
    EditRooms();
    AbstractPlain& wall = Face(-kForward).Side();
    Put("011", wall, {0, .8f});  // the worktop is at .9
    // The two are .61 apart, one cabinet's width, and so touch from the start. They are put below
    // the window, whose sill is lower than the worktop.
    const auto first = Put("h90-w61-d61-base-door", wall, {1.595f, 0}),
               next = Put("h90-w61-d61-base-door", wall, {.985f, 0});
    Drag({0, 3}, {.8f, 3});
    // The left wall's face comes to .8 + .1 = .9. The first cabinet starts there and the next one
    // where that ends, so the window doesn't count as an obstacle.
    EXPECT_NEAR(BoxOf(first).min.x, .9f, .01f);
    EXPECT_NEAR(BoxOf(next).min.x, BoxOf(first).max.x, .01f);
    EXPECT_FALSE(driver.Shows("no longer fits"));
}

TEST_F(WallDragTest, CabinetsPushThoseAroundTheCornerAlongTheirWall) {
    constexpr char kCabinet[] = "h90-w61-d61-base-door";
    EditRooms();
    // One cabinet stands in the corner on the left wall, the other around it on the lower wall.
    // The first moves out of its wall's depth and pushes the second sideways.
    const auto corner = Put(kCabinet, Face(-kRight).Side(), {-1.595f, 0});
    const auto next = Put(kCabinet, Face(-kForward).Side(), {.985f, 0});
    const std::string before = Text();
    Drag({0, 3.4f}, {.6f, 3.4f});
    EXPECT_NEAR(BoxOf(corner).max.x, BoxOf(next).min.x, .01f);
    EXPECT_FALSE(driver.Shows("no longer fits"));
    Session().History().Undo();
    EXPECT_EQ(Text(), before);
    // The row on the lower wall now has an end: when the wall comes closer, its cabinet is caught
    // between both corners.
    Put(kCabinet, Face(kRight).Side(), {1.595f, 0});  // in the other corner; it stays
    Drag({0, 3.4f}, {2.3f, 3.4f});
    EXPECT_TRUE(driver.Shows("no longer fits: Base cabinet"));
}

// Where cabinets are wider, the row ends a little in itself from the start.
TEST_F(WallDragTest, AWallPushesAKitchenFromAnotherCountryAlongAsAWhole) {
    const std::string design = *Resources::Read("Designs/IslandKitchen/project.xml");
    for (const char* culture : {"en-US", "de-DE"}) {
        SCOPED_TRACE(culture);
        // Sizes of cabinets depend on the country at the time of opening. It is set back at once,
        // so the texts compared below are English in both rounds.
        I18n::SetCultureName(culture);
        OpenPlan(ProjectStorage::OpenProjectFromXml(design, ""));
        I18n::SetCultureName("en-US");
        std::vector<std::pair<Ref<Furniture>, float>> row;
        // Notes where each base cabinet stood, to compare the way of each with that of the others.
        for (Furniture* each : RoomNumber().Floor()->Furniture())
            if (CatalogItemOf(*each)->IsBaseCabinet()) row.emplace_back(each, each->Position().X);
        Ref<Room> against;
        Change([&] { EXPECT_TRUE(RoomSizes::TryType(RoomNumber(), 0, 4.2f, against)); });
        driver.Seconds(.6f);
        EXPECT_EQ(row.size(), 6);
        // The same .57 m for all six, within 3 cm. A row that overlaps a little from the start
        // must not be pulled apart cabinet by cabinet.
        for (const auto& [cabinet, x] : row) EXPECT_NEAR(cabinet->Position().X, x + .57f, .03f);
        EXPECT_TRUE(driver.Shows("no longer fits: High cabinet with an oven"));
    }
}

TEST_F(WallDragTest, AWallThatComesIntoOneKitchenLeavesTheRowInTheNextOne) {
    constexpr char kCabinet[] = "h90-w61-d61-base-door";
    for (const int pushed : {0, 1}) {
        EditRooms(2);
        // The direction in which the wall moves: to the left into room 0, or to the right into
        // room 1. All places below are mirrored around x = 4 by it.
        const float way = pushed == 0 ? -1.f : 1.f;
        // Takes a point of the plan and projects it onto the face, as faces count their positions
        // from their own middle and in their own direction.
        const auto put = [&](Vec3 direction, int room, Vec2 place) {
            WallSideController& face = Face(direction, room);
            return Put(kCabinet, face.Side(), {face.ProjectTo2D({place.x, 0, place.y}).X, 0});
        };
        put(kForward, pushed, {4 + .405f * way, 3.9f});
        // Stands on the other side of the moving wall, in the room that becomes larger. With the
        // row beside it, it could be taken for something that the wall drags along.
        put(kRight * way, 1 - pushed, {4 - .1f * way, 3.595f});
        const auto next = put(kForward, 1 - pushed, {4 - 1.015f * way, 3.9f});
        const float before = BoxOf(next).min.x;
        Drag({4, 1}, {4 + .53f * way, 1});
        EXPECT_NEAR(BoxOf(next).min.x, before, .005f) << pushed;
    }
}

TEST_F(WallDragTest, WhatStandsInARowIsPushedAsFarAsAllBeforeItNeed) {
    EditRooms();
    AbstractPlain& floor = *FirstLevel().Rooms()[0]->Floor();
    // Put in the order bench, table, chair, though the chair stands between the others. Who pushes
    // whom has to come from the places.
    const auto bench = Put("882", floor, {2, .31f}), table = Put("741", floor, {2, 2}),
               chair = Put("785", floor, {2, 1});
    Drag({1, 0}, {1, 1.7f});
    // The table is reached by the chair, which is reached by the bench. Each pair has to touch
    // without overlapping.
    EXPECT_NEAR(BoxOf(bench).max.z, BoxOf(chair).min.z, .01f);
    EXPECT_NEAR(BoxOf(chair).max.z, BoxOf(table).min.z, .01f);
    EXPECT_FALSE(driver.Shows("Some furniture no longer fits"));
}

TEST_F(WallDragTest, AWallTakesAlongWhatStandsOnItsShelves) {
    // The wall at x = 4 is moved away from the shelf's room and into it. The third way pulls the
    // corner {4, 4}, which turns the wall, so the things on the shelf have to turn with it.
    const std::pair<Vec2, Vec2> ways[] = {{{4, 1}, {4.5f, 1}}, {{4, 1}, {3.4f, 1}}, {{4, 4}, {4.7f, 4}}};
    for (const auto& [from, to] : ways) {
        SCOPED_TRACE(Concat(Point(from).ToString(), " to ", Point(to).ToString()));
        EditRooms(2);
        AbstractPlain& floor = *RoomNumber().Floor();
        auto& face = Face({1, 0, 0});
        const auto shelf = Put("875", face.Plain(), {0, 1.4f});
        const Box box = BoxOf(shelf);
        // The height is that of the shelf's upper edge. Nothing else ties these things to the
        // shelf; they belong to the floor, as the count further down confirms.
        const auto vase = Put("102", floor, {box.Center().x, 2.2f}, 0, box.max.y),
                   plant = Put("236", floor, {box.max.x - .07f, 1.8f}, 0, box.max.y);  // with leaves in the wall
        const std::string before = Text();
        // Measures from the shelf in the directions of the wall, across and along it. In plan
        // coordinates the distance would change when the wall turns.
        const auto onShelf = [&](const Ref<Furniture>& item) {
            const Vec3 way = Shown(item).Pivot() - Shown(shelf).Pivot();
            return Vec2(glm::dot(way, face.Normal()), glm::dot(way, glm::cross(face.Normal(), kUp)));
        };
        const Vec2 ofVase = onShelf(vase), ofPlant = onShelf(plant);
        // A corner is only dragged once it was tapped, while a wall can be taken right away.
        if (from.y == 4) Tap(from);
        Drag(from, to);
        EXPECT_NE(Text(), before);
        EXPECT_AT(onShelf(vase), ofVase.x, ofVase.y);
        EXPECT_LT(glm::distance(onShelf(plant), ofPlant), .03f) << "the wall may push its leaves";
        EXPECT_EQ(floor.Furniture().Count(), 2);
        Session().History().Undo();
        EXPECT_EQ(Text(), before);
    }
}

// Its street, its corners and its lengths depend on them.
TEST_F(WallDragTest, TheOnlyRoomHasAllItsWallsAgainWhenOneComesBack) {
    for (const bool isSeenIn3D : {false, true}) {
        OpenPlan();
        const std::string before = Text();
        // With the only outline open there is no room left, and the undo must restore the walls'
        // relation to it and not just the text.
        ASSERT_TRUE(WallCorners::Remove(&Face(kRight).ParentWall()->GetWall()));
        // The undo is tried from the 3D view, too, where the plan isn't shown while the walls come
        // back.
        if (isSeenIn3D) driver.Tap("3D view"), driver.Seconds(2);
        while (Session().History().CanUndo()) Session().History().Undo();
        EXPECT_EQ(Text(), before);
        for (const Vec3 way : {kRight, -kRight, kForward, -kForward})
            EXPECT_TRUE(Face(way).IsInnerSideOfExternalWall()) << way.x << ", " << way.z;
    }
}

TEST_F(WallDragTest, WhatStandsOnAShelfComesDownWhenThatGoesWithItsWall) {
    EditRooms(2);
    auto& face = Face({1, 0, 0});
    const auto shelf = Put("875", face.Plain(), {0, 1.4f});
    const Box box = BoxOf(shelf);
    const auto vase = Put("102", *RoomNumber().Floor(), {box.Center().x, 2.2f}, 0, box.max.y);
    const std::string before = Text();
    ASSERT_TRUE(WallCorners::Remove(&face.ParentWall()->GetWall()));
    // An offset of 0 is the floor. Without the shelf the vase would hang in the air at its old
    // height.
    EXPECT_EQ(vase->PlaneOffset(), 0);
    Session().History().Undo();
    EXPECT_EQ(Text(), before);
}

// The room was mistyped, which has pushed the table.
TEST_F(WallDragTest, WhatWasPutOntoATableGoesBackWithIt) {
    EditRooms();
    const Ref<Room> room = &RoomNumber();
    const auto table = Put("741", *room->Floor(), {1, 2});
    // Types the width of the room, as somebody would who corrects a number. The pause lets the
    // editor finish the step before the next one.
    const auto type = [&](float metres) {
        Ref<Room> against;
        EXPECT_TRUE(RoomSizes::TryType(*room, 0, metres, against));
        driver.Seconds(.2f);
    };
    const Vec2 before = table->Position();
    // Two metres push the table by more than half a metre, and its former place is remembered for
    // the case that space returns.
    type(2);
    EXPECT_GT(glm::distance(Vec2(table->Position()), before), .5f);
    // Put at the table's pushed place, so the vase itself has never been at the place to which
    // both return.
    const auto vase = Put("102", *room->Floor(), table->Position() + Vec2(.2f, 0), 0, table->Height());
    // Not the original 3.8 m, yet enough for the table's old place. It has to go home although
    // this is no undo.
    type(3.6f);
    EXPECT_AT(table->Position(), before.x, before.y);
    EXPECT_AT(vase->Position(), before.x + .2f, before.y);
}

// On its new piece of wall the shelf's model comes some frames later, when there is much to load.
TEST_F(WallDragTest, WhatStandsOnAShelfStaysThereWhenItsWallGetsACorner) {
    // The corner comes once on either side of the shelf, which hangs around y = 2. So the shelf
    // changes over to the new piece in one case and stays in the other.
    for (const float corner : {1.f, 3.f}) {
        EditRooms();
        auto& face = Face({1, 0, 0});
        float x = -1.5f;
        // Five more items whose models need loading, from -1 to 1 along the wall, delay the
        // shelf's own.
        for (const char* id : {"083", "093", "876", "884", "085"}) Put(id, face.Plain(), {x += .5f, 2.2f});
        const auto shelf = Put("875", face.Plain(), {0, 1.2f});
        const Box box = BoxOf(shelf);
        const auto vase = Put("102", *RoomNumber().Floor(), {box.Center().x, box.Center().z}, 0, box.max.y);
        const Point before = vase->Position();
        PlanEdit edit(*AbstractController::For<LevelController>(&FirstLevel()));
        ASSERT_TRUE(edit.Split(&face.ParentWall()->GetWall(), {4, corner}));
        // The vase is checked when the last model is there. While the shelf has none, the vase
        // could be thought to hang in the air and be let down.
        driver.WaitFor([] { return SceneObjectFactory::AllLoadingAssetObjectsCount() == 0; });
        EXPECT_AT(vase->Position(), before.X, before.Y);
    }
}

// The corner cuts through the space before it.
TEST_F(WallDragTest, AShelfStaysBesideAStepThatIsMadeAtIt) {
    for (const auto& [from, to] : {std::pair(Vec2(4, 3), Vec2(4.7f, 3)), {{4, 3}, {3.4f, 3}}, {{4, 1}, {3.4f, 1}}}) {
        SCOPED_TRACE(Concat(Point(from).ToString(), " to ", Point(to).ToString()));
        EditRooms();
        auto& face = Face({1, 0, 0});
        const auto shelf = Put("875", face.Plain(), {0, 1.2f});
        const Box box = BoxOf(shelf);
        const auto vase = Put("102", *RoomNumber().Floor(), {box.Center().x, box.Center().z}, 0, box.max.y);
        const Vec3 way = Shown(vase).Pivot() - Shown(shelf).Pivot();
        PlanEdit edit(*AbstractController::For<LevelController>(&FirstLevel()));
        // Splits the right wall at y = 1.8, just beside the shelf, into pieces that can be dragged
        // apart.
        ASSERT_TRUE(edit.Split(&face.ParentWall()->GetWall(), {4, 1.8f}));
        driver.Seconds(1);
        // Taken after the split, so the undo is compared with the plan that has the corner.
        const std::string before = Text();
        Drag(from, to);
        // The step has its faces at 1.7 and 1.9. When the upper piece goes inwards, the shelf may
        // begin at its outer edge at 1.7, otherwise it has to stay clear of the step at 1.9; 1 cm
        // is allowed.
        EXPECT_GT(BoxOf(shelf).min.z, from.y > 2 && to.x < 4 ? 1.69f : 1.89f);
        // The vase keeps its distance to the shelf in all three directions, so it went along with
        // it by whatever it was shifted.
        EXPECT_LT(glm::distance(Shown(vase).Pivot() - Shown(shelf).Pivot(), way), .01f);
        Session().History().Undo();
        EXPECT_EQ(Text(), before);
    }
}

TEST_F(WallDragTest, FurnitureThatNoLongerFitsIsNamedAndStandsInTheMiddleOfWhatIsLeft) {
    EditRooms();
    const auto table = Put("741", *FirstLevel().Rooms()[0]->Floor(), {2.2f, 1});
    const std::string before = Text();
    Drag({0, 2}, {2.9f, 2});
    EXPECT_TRUE(driver.Shows("Some furniture no longer fits: Coffee Tables"));
    // Between the faces at 3.0 and 3.9 only .9 m are left, which is less than the table. Their
    // middle is 3.45, and the table's y doesn't change, as the wall moved along x.
    EXPECT_AT(table->Position(), 3.45f, 1);
    Session().History().Undo();
    EXPECT_EQ(Text(), before);
}

TEST_F(WallDragTest, FurnitureThatIsHigherThanItsRoomIsNamed) {
    EditRooms();
    const auto wardrobe = Put("861", *RoomNumber().Floor(), {2, 2});
    Put("875", Face(kForward).Side(), {0, 2.6f});
    Put("621", *RoomNumber().Floor(), {1, 3});  // stairs lead through the ceiling
    // The message vanishes by itself. After looking for it, ten seconds pass, so that the next
    // call can't find the one of the step before.
    const auto isNamed = [&](const std::string& names) {
        driver.Seconds(.5f);
        const bool isShown = driver.Shows("Some furniture no longer fits: " + names);
        driver.Seconds(10);
        return isShown;
    };
    const auto type = [&](float metres) { Shown(wardrobe).SetLength(metres, IChangeLengthController::Height); };
    const auto lower = [&](float ceiling) {
        Ref<Room> against;
        EXPECT_TRUE(RoomSizes::TryType(RoomNumber(), 2, ceiling, against));
    };
    // The wardrobe gets 2.4 m and the ceiling comes down to 2.7, so both it and the shelf at 2.6
    // still have space.
    type(2.4f), lower(2.7f);
    EXPECT_FALSE(isNamed(""));
    // Lower than the shelf but not than the wardrobe, so just one of them is named; the next step
    // of 20 cm goes below the wardrobe.
    lower(2.5f);
    EXPECT_TRUE(isNamed("Shelves"));
    lower(2.3f);
    EXPECT_TRUE(isNamed("Wardrobes"));
    lower(3);
    EXPECT_FALSE(isNamed(""));
    // With the ceiling at 3 m again, it is now the item that grows. Either change has to lead to
    // the check.
    type(3.1f);
    EXPECT_TRUE(isNamed("Wardrobes"));
}

// In a flat, too, where other walls go on in its line.
TEST_F(WallDragTest, WhatWasPulledTooFarLeavesNothingSqueezed) {
    for (const int rows : {1, 2})
        for (const std::vector<float>& way :
             {std::vector{4.f, 1.2f, 3.8f}, {4.f, 1.2f, 4}, {4.f, 2.5f, 1, 1.4f, 3.8f}}) {
            SCOPED_TRACE(Concat(rows, " ", way.size()));
            OpenPlan(PlanOfRooms(1, rows));
            EditorHelper::SetEditRoomMode(true);
            std::vector<Ref<Furniture>> items;
            // Two windows in the lower wall and two tables on the floor, one of each on either
            // side. The left wall stays while the right one is pulled over part of them.
            for (const float x : {-1.f, .8f}) items.push_back(Put("011", *WallAt({2, 0})->Front(), {x, 1}));
            for (const float x : {1.f, 2.8f}) items.push_back(Put("741", *RoomNumber().Floor(), {x, 2}));
            driver.Seconds(1);
            std::vector<Box> boxes;
            for (const auto& item : items) boxes.push_back(BoxOf(item));
            std::string before;
            // The wall is dragged from point to point in steps of its own. After the loop this
            // holds the text before the last drag, which is what one undo must restore.
            for (size_t i = 1; i < way.size(); i++) before = Text(), Drag({way[i - 1], 1}, {way[i], 1});
            for (size_t i = 0; i < items.size(); i++) {
                // Both corners of the box are compared, so a window that came back to its place
                // but stayed narrower is found.
                EXPECT_LT(glm::distance(BoxOf(items[i]).min, boxes[i].min), .001f) << i;
                EXPECT_LT(glm::distance(BoxOf(items[i]).max, boxes[i].max), .001f) << i;
            }
            const std::string after = Text();
            Session().History().Undo();
            EXPECT_EQ(Text(), before);
            Session().History().Redo();
            EXPECT_EQ(Text(), after);
        }
}

TEST_F(WallDragTest, OnlyALampThatSomebodyHasChosenIsNamedWhenItNoLongerFits) {
    for (const bool isChosen : {false, true}) {
        EditRooms();
        Ceiling& ceiling = *RoomNumber().Ceiling();
        // The other branch adds the lamp that a new room gets by itself. Nobody would miss that
        // one, so no message is shown for it.
        if (isChosen) Put("421", ceiling, {-2, 2});
        else Change([&] { AbstractController::For<CeilingController>(&ceiling)->AddDefaultLight(); });
        ASSERT_EQ(ceiling.Furniture().Count(), 1);
        driver.Seconds(5);
        // Only .2 m remain between the faces at 3.7 and 3.9, too little for either lamp.
        Drag({0, 2}, {3.6f, 2});
        EXPECT_EQ(driver.Shows("Some furniture no longer fits: Ceiling Lamps"), isChosen);
    }
}

TEST_F(WallDragTest, AWindowThatAWallMakesNarrowerIsNamed) {
    EditRooms();
    const auto window = Put("011", *WallAt({2, 0})->Front(), {0, 1}).As<Opening>();
    const float width = window->Scale().x;
    // The window in the middle of the wall is in the way at first, but the 1.8 m that remain are
    // enough for it to move aside with its width.
    Drag({0, 2}, {2, 2});
    EXPECT_FLOAT_EQ(window->Scale().x, width);
    EXPECT_FALSE(driver.Shows("Some furniture no longer fits"));
    // Now .5 m are left between the faces, so the window has to become narrower, which is named.
    Drag({2, 2}, {3.3f, 2});
    EXPECT_LT(window->Scale().x, width);
    EXPECT_TRUE(driver.Shows("Some furniture no longer fits: Windows"));
}

TEST_F(WallDragTest, AFridgeThatAWallPushesMovesTheCabinetsBesideIt) {
    OpenPlan(PackagedHome("Tutorial"));
    driver.WaitFor([] { return SceneObjectFactory::AllLoadingAssetObjectsCount() == 0; });
    // The packaged home may have faults of its own. They are noted first, so only new ones count
    // after the wall has moved.
    const auto faults = Tidiness::Of(FirstLevel());
    const std::string before = Text();
    Change([&] { WallSizes::TryMoveWall(WallAt({5.8f, 5.4f}), {.3f, 0}); });
    EXPECT_NE(Text(), before);
    EXPECT_EQ(Tidiness::Since(faults, FirstLevel()), "");
    EXPECT_FALSE(driver.Shows("Some furniture no longer fits"));
}

// On the far wall, which gets shorter.
TEST_F(WallDragTest, WhatIsPushedIntoOtherThingsOnAWallIsNamed) {
    // Kept as named constants, since the loop below compares the pointers to tell the shelf's case
    // from the others.
    constexpr char kCabinet[] = "h76-w61-d38-wall-door", kShelf[] = "875", kWindow[] = "011", kCurtains[] = "221";
    const struct {
        const char* what;
        // Given along x from the plan's left edge. Taking off 2 turns them into positions from the
        // middle of the wall.
        std::vector<float> places;
        float to;
        std::string named;
    } cases[] = {{kCabinet, {.5f, 2.2f, 3.5f}, 2.2f, ""},
                 {kCabinet, {.5f, 2.2f, 3.5f}, 1.7f, "Wall cabinet"},
                 {kShelf, {3.4f}, 3.3f, "Shelves"}};  // into the curtains
    for (const auto& [what, places, to, named] : cases) {
        SCOPED_TRACE(Concat(what, " to ", to));
        EditRooms();
        auto& face = Face(kForward);
        if (what == kShelf) {
            // Curtains are added to the window that is selected. They spread beyond it, and the
            // shelf at 3.4 is pushed into them by the wall.
            Session().selection->Set(Put(kWindow, face.Side(), {-.4f, .9f}));
            Add(kCurtains);
            Session().selection->Set(nullptr);
        }
        for (const float x : places) Put(what, face.Side(), {x - 2, 1.4f});
        const std::string before = Text();
        Drag({4, 1}, {to, 1});
        // Without a message there must be no fault either. The comparison with an empty list finds
        // any that is there.
        if (named.empty()) EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
        EXPECT_EQ(driver.Shows("Some furniture no longer fits"), !named.empty());
        EXPECT_TRUE(named.empty() || driver.Shows("Some furniture no longer fits: " + named));
        Session().History().Undo();
        EXPECT_EQ(Text(), before);
    }
}

// Whether it begins at another one or stands free.
TEST_F(WallDragTest, FurnitureMakesWayForAWallThatEndsInTheRoom) {
    // Where the wall begins, and the table's scale. At .6 the wall stands free at both ends; at
    // 3.3 times its size the table has no space on either side.
    for (const auto& [start, scale] : {std::pair(0.f, 1.f), {.6f, 1.f}, {.6f, 3.3f}}) {
        SCOPED_TRACE(Concat(start, ", ", scale));
        EditRooms();
        AbstractPlain& floor = *FirstLevel().Rooms()[0]->Floor();
        const auto table = Put("741", floor, {2, 2.1f}), chair = Put("785", floor, {1, .5f});
        Change([&] { table->SetScale({scale, 1, scale}); });
        const std::string before = Text();
        EditorHelper::SetDrawWallsMode(true);
        driver.Seconds(.5f);
        // Ends at 3.2, well before the right wall, so the room isn't divided and the table could
        // also escape around the end.
        Drag({start, 2}, {3.2f, 2});
        EXPECT_EQ(FirstLevel().Rooms().Count(), 1);
        const bool fits = scale < 3;
        // The table was at 2.1, across the wall's line. The wall's upper face is at 2.1, and a
        // table that fits has to begin there.
        EXPECT_EQ(BoxOf(table).min.z > 2.09f, fits);
        EXPECT_EQ(driver.Shows("Some furniture no longer fits: Coffee Tables"), !fits);
        // Stands far from the new wall, so it shows that only what is in the way moves.
        EXPECT_AT(chair->Position(), 1, .5f);
        Session().History().Undo();
        EXPECT_EQ(Text(), before);
    }
}

TEST_F(WallDragTest, AnUndoStaysInTheViewedRoom) {
    for (const Vec2 wall : {Vec2(2, 4), Vec2(0, 2), Vec2(2, 0)}) {
        EditRooms(2);
        Tap({2, 2});
        ASSERT_EQ(EditorHelper::ViewedRoom(), &RoomNumber());
        // Holds the wall by the end that isn't at x = 4, as three walls meet there and that corner
        // can't be removed. The corner that goes joins just two walls.
        InPlan(WallAt(wall))
            .HoldAt(VectorUtils::Equal(WallAt(wall)->Start(), {4, wall.y}) ? ClickZone::End : ClickZone::Start);
        InPlan(WallAt(wall)).SetIsSelected(true);
        Make<RemoveCorner>()->Click();
        driver.Seconds(1);
        // The two walls at the corner become a single slanted one, so 7 are 6, and both rooms
        // remain.
        EXPECT_EQ(Count(), "2 rooms, 6 walls");
        // By the keyboard, as the shortcut also decides where the view goes afterwards.
        driver.Press(Key::Z, true);
        driver.Seconds(1);
        EXPECT_EQ(EditorHelper::ViewedRoom(), &RoomNumber());
    }
}

TEST_F(WallDragTest, AnUndoneWallComesIntoSight) {
    // The loop tries a wall that comes back by moving and one that comes back after its removal,
    // which has nothing on the screen until then.
    const auto move = [&] { Drag({0, 2}, {-.5f, 2}); };
    const auto remove = [&] { EXPECT_TRUE(WallCorners::Remove(WallAt({0, 2}))); };
    for (const std::function<void()>& change : {std::function<void()>(move), std::function<void()>(remove)})
        for (const bool isRoomViewed : {true, false}) {
            SCOPED_TRACE(isRoomViewed);
            EditRooms(2);
            if (isRoomViewed) Tap({2, 2});
            ASSERT_EQ(EditorHelper::ViewedRoom() == &RoomNumber(), isRoomViewed);
            change();
            // Zooms in around {3.5, 2}, so the left wall leaves the screen while part of its room
            // remains in view.
            for (int i = 0; i < 12; i++) driver.Wheel({0, 3}, Pixels({3.5f, 2}));
            driver.Seconds(1);
            // A negative pixel is beyond the left edge. This makes sure that the undo has
            // something to bring into sight.
            ASSERT_LT(Pixels({0, 2}).x, 0);
            driver.Press(Key::Z, true);
            driver.Seconds(1);
            EXPECT_GT(Pixels({0, 2}).x, 0);
        }
}

// One room lies above two others. The wall beside a step that is made there has been drawn before it had its room.
TEST_F(WallDragTest, AStepOfTheViewedRoomIsDrawnLikeItsOtherWalls) {
    OpenPlan(PlanOfRooms(2, 2));
    EditorHelper::SetEditRoomMode(true);
    // Makes one wide room above the two lower ones, and this one is then viewed.
    ASSERT_TRUE(WallCorners::Remove(WallAt({4, 6})));
    driver.Seconds(.5f);
    Tap({2, 6});
    // Pulls the left half of the wall below it down by 1 m, so a step from {4, 3} to {4, 4}
    // appears, with its middle at {4, 3.5}.
    Drag({2, 4}, {2, 3});
    EXPECT_EQ(ColorOf(WallAt({4, 3.5f})), PlanLook::Wall);
}

// Where one sees the outer walls touch each other, as pictures of flats have it: whether the second of them ends or
// begins there, and wherever the hand draws the wall between the rooms.
TEST_F(WallDragTest, ATracedStepStaysAStep) {
    using Line = std::pair<Vec2, Vec2>;
    GuiUtils::SetUsedUnit(UnitsList::GetUnit("m", 0));
    // Six ways to draw the wall between the rooms: down or up, to either side of the step, and
    // some 20 cm beside it.
    const std::vector<Line> inner{{{4, -.13f}, {4, 4}}, {{4, .02f}, {4, 4}},    {{4, 4}, {4, -.13f}},
                                  {{4, 4}, {4, .02f}},  {{3.8f, 4}, {3.8f, 0}}, {{4.2f, -.13f}, {4.2f, 4}}};
    for (const float thickness : {.3f, .12f})
        for (size_t i = 0; i < inner.size(); i++) {
            const Line& between = inner[i];
            SCOPED_TRACE(Concat(thickness, ", ", Point(between.first).ToString(), Point(between.second).ToString()));
            // The second outer wall runs 13 cm beside the first one's line. For the numbers 2 and
            // 5 it ends 9 cm before x = 4.
            Line beyond{{7, -.13f}, {i % 3 == 2 ? 4.09f : 4, -.13f}};  // or some pixels off
            // Half of the cases draw it the other way round, and with the other thickness it is
            // the other half. So each case is played in both directions.
            if ((i % 2 == 0) == (thickness < .2f)) std::swap(beyond.first, beyond.second);
            TraceAround({4, 2});
            EditorHelper::Session()->customWallThickness = thickness;
            Drag({0, 0}, {4, 0});
            // The second stroke may also have changed the first wall or added a step, so its undo
            // is checked before the outline goes on.
            const std::string before = Text();
            Drag(beyond.first, beyond.second);
            Session().History().Undo();
            EXPECT_EQ(Text(), before);
            Session().History().Redo();
            for (const auto& [from, to] : {Line{{7, -.13f}, {7, 4}}, {{7, 4}, {0, 4}}, {{0, 4}, {0, 0}}})
                Drag(from, to);
            EXPECT_EQ(FirstLevel().Rooms().Count(), 1);
            // The wall between the rooms is thinner than the outer ones in the first half of the
            // cases and equally thick in the second.
            EditorHelper::Session()->customWallThickness = .12f;
            Drag(between.first, between.second);
            EXPECT_EQ(FirstLevel().Rooms().Count(), 2);
            // Start values beyond any lower wall, which all lie near y = 0. The loop leaves out
            // what is above y = 1 and walls shorter than 1 m, such as the step itself.
            float low = 1, high = -1;
            for (const Wall* wall : FirstLevel().Walls()) {
                EXPECT_TRUE(IsOrthogonal(*wall));
                if (wall->Center().y > 1 || wall->Length() < 1) continue;
                low = std::min(low, wall->Center().y), high = std::max(high, wall->Center().y);
            }
            // The two lower walls must still be 13 cm apart, up to 3 cm. If the step had been
            // smoothed away, both would be at the same height and this would be 0.
            EXPECT_NEAR(high - low, .13f, .03f);
        }
}

}  // namespace
}  // namespace app
