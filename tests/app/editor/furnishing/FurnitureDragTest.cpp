/*
 * Drags furniture, doors, windows and low walls with a simulated finger or mouse and compares
 * where they come to rest with worked-out places. A typical test opens a plan, puts items at known
 * points, then calls Take(), MoveTo() and Lift() in this order; the fixture keeps the finger's
 * pixel between them. Checks in the middle of a drag read the shown placement, those after it the
 * item's own data. The numbers follow from the rooms: faces of walls are at 0.1 m and 3.9 m, on a
 * wall x runs from -1.9 to 1.9, and the second room begins at x = 4. Many tests end by asking
 * Tidiness for faults, where an empty text means none, and by checking the history.
 */
#include "app/editor/catalog_ui/FurnitureAdding.h"
#include "app/editor/dimensions/MarkerCommands.h"
#include "app/editor/furnishing/Tidiness.h"
#include "app/editor/furniture/HungBeside.h"
#include "app/editor/furniture/RoomObstacles.h"
#include "app/editor/furniture/drag/Stacking.h"
#include "app/editor/furniture_edit/RemoveCommands.h"
#include "app/editor/furniture_edit/RotateFurniture.h"
#include "app/editor/furniture_edit/SelectionEditor.h"
#include "app/editor/furniture_edit/markers/ResizeDrag.h"
#include "app/editor/input/HitTest.h"
#include "app/editor/input/RotateAction.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor/walls/WallController.h"
#include "app/editor_screen/ViewCommands.h"
#include "app/ui/popups/PopupsManager.h"
#include "document/catalog/SpecialVariations.h"
#include "engine/physics/Colliders.h"

namespace app {
namespace {

constexpr char kWardrobe[] = "861", kNightstand[] = "746", kRoundTable[] = "762", kSlope[] = "1495", kBeam[] = "634";

// Adds a finger to the furnished editor. Take() stores the home's text in `before`; a test that
// changes the home in another way sets `before` itself ahead of ExpectOneStep().
class FurnitureDragTest : public SelectionEditor {
protected:
    // Where it is on its way to.
    static Box BoxOf(const Ref<Furniture>& item) {
        // Hides the method of the base class, which takes the corners as they are at the moment.
        // This one takes them at the shown placement, so a test can check a cabinet that is still
        // sliding aside without waiting for it.
        Box box;
        for (const Vec3 corner : Shown(item).CornersAt(Shown(item).ShownPlacement())) box.Grow(corner);
        return box;
    }
    // The y of the result is the world's z. For items on walls and ceilings this differs from
    // Position(), which is in the coordinates of their surface.
    static Vec2 PlanOf(const Ref<Furniture>& item) { return {BoxOf(item).Center().x, BoxOf(item).Center().z}; }

    // The right wall ends at (far, 4).
    static Ref<Project> PlanWithSlantedWall(float far) {
        const auto plan = PlanOfRooms();
        Level& level = *plan->building->Levels()[0];
        for (Wall* wall : level.Walls()) {
            // Both walls that meet at (4, 4) have an end there, and both are moved, so the outline
            // stays closed. With far = 2.5 the right wall leans into the room, with 5.5 out of it.
            const auto moved = [&](Vec2 point) { return point == Vec2(4) ? Vec2(far, 4) : point; };
            wall->SetStartEnd(moved(wall->Start()), moved(wall->End()));
        }
        // The floor keeps a shape of its own, which has to be taken anew from the moved walls.
        level.Rooms()[0]->Floor()->SetShape(Level::GetRoomShapes(level.GetFullHeightWalls(level)).at(0).shape);
        return plan;
    }
    // A finger comes down on the selected item.
    void Take(const Ref<Furniture>& item, std::optional<Vec3> at = {}) {
        // The item is selected first and the text is read before the finger comes down, so
        // `before` is the home without anything that the drag does. Without a point the finger
        // goes to where the middle of the item's box is seen, which in 3D may be a point in front
        // of that middle.
        Session().selection->Set(item);
        driver.Seconds(1);
        before = Text();
        finger = PixelsOf(at.value_or(BoxOf(item).Center()));
        Input::FingerDown(1, finger);
        driver.Frames();
    }
    // The finger has to be down before the item is added, as it is then dragged by that finger.
    // Tests find the item afterwards as the selection or in the level. `before` isn't set here.
    void TakeFromCatalog(const std::string& id, Vec3 at) {
        finger = PixelsOf(at);
        Input::FingerDown(1, finger), driver.Frames();
        FurnitureAdding::EmulateFurnitureAdd(finger, New(id)->Info(), false);
        driver.Seconds(1);
    }
    void MoveTo(Vec3 world, int frames = 12) {
        // The pixel is computed once from the camera as it is now, and the finger goes there in
        // equal parts from where it was. With 12 frames each is a twelfth of the way; with one
        // frame it is a jump, as of a very fast finger. The last part ends exactly at the target.
        const Vec2 from = std::exchange(finger, PixelsOf(world));
        for (int i = 1; i <= frames; i++) {
            Input::FingerMove(1, glm::mix(from, finger, float(i) / float(frames)));
            driver.Frames();
        }
    }
    // A point on the floor, as the plan is seen from above.
    void MoveTo(float x, float z) { MoveTo({x, 0, z}); }
    void Lift() {
        // It lifts at the pixel where the last move ended. A test that moves the finger by itself
        // must therefore keep `finger` up to date.
        Input::FingerUp(1, finger);
        driver.Frames(4);
    }

    // In pixels, not metres. MoveTo() starts from it and Lift() ends at it.
    Vec2 finger{0};
};

// ---- On the floor ----

TEST_F(FurnitureDragTest, InThePlanAnItemStaysUnderTheFingerAndSlidesAlongWalls) {
    OpenPlan();
    const auto chair = Put(kChair, Floor(), {2, 2});
    const Vec2 middle = PlanOf(chair);
    // Held 0.1 m off its middle in both directions, and this distance has to last: with the finger
    // at (1.1, 1.6) the chair has moved by (-1, -0.5).
    Take(chair, Vec3(2.1f, 0, 2.1f));
    MoveTo(1.1f, 1.6f);
    EXPECT_AT(PlanOf(chair), middle.x - 1, middle.y - .5f);
    EXPECT_AT(chair->Position(), 2, 2) << "the plan learns of it when the finger lifts";
    // The finger is beyond the wall, so only the movement along the wall is followed and the box
    // ends at the wall's face, 0.1.
    MoveTo(-.4f, 3.1f);
    EXPECT_NEAR(BoxOf(chair).min.x, .1f, .001f);
    // Back in the room the distance between finger and middle is the old one, so (3.1, 1.1) gives
    // (3, 1): being stopped by the wall has not shifted the hold.
    MoveTo(3.1f, 1.1f);
    Lift();
    EXPECT_AT(chair->Position(), 3, 1);
    ExpectOneStep();

    // The mouse does the same.
    Session().selection->Set(chair);
    driver.Seconds(1);
    driver.DragFrom(PixelsOf({3, 0, 1}), PixelsOf({1, 0, 3}));
    EXPECT_AT(chair->Position(), 1, 3);
}

TEST_F(FurnitureDragTest, InAVeryLongHomeAnItemStopsWhereItsPlaceCanStillBeKept) {
    const auto project = PlanOfRooms();
    const auto fence = Make<Wall>(1.f, 3.f, .2f);
    auto& walls = project->building->Levels()[0]->Walls();
    fence->SetInfo(walls[0]->Info<SerializableObjectBase>());
    // The fence makes the home reach to z = -115, so the finger can go further than an item's
    // place can be kept.
    fence->SetStartEnd({6, -20}, {6, -115});
    walls.Add(fence);
    OpenPlan(project);
    const auto chair = Put(kChair, *FirstLevel().Floor(), {2, -95});
    // The chair stands far outside the room, so the view has to show the level and not one room.
    BaseEditorView::Current()->SetViewRoom(BaseEditorView::ViewLevel());
    driver.Seconds(1);
    // Begins after the setup, so that only errors from the drag are counted.
    const LogCapture log;
    Take(chair);
    MoveTo(2, -110);
    Lift();
    // The finger goes 15 m on, from -95 to -110, but the chair has to end between -99 and -100,
    // and without an error in the log.
    EXPECT_NEAR(chair->Position().Y, -99.5f, .5f);
    EXPECT_EQ(log.Count(Log::Channel::Error), 0);
}

TEST_F(FurnitureDragTest, AnItemLandsWhereItIsLetGoAlsoInASlowFrame) {
    OpenPlan();
    const auto chair = Put(kChair, Floor(), {2, 2});
    Take(chair, Vec3(2, 0, 2)), MoveTo(2.5f, 2);
    // No frame passes between this movement and the lifting, so the last position reaches the
    // editor together with the end of the drag. Without care for that the chair would stay near
    // (2.5, 2).
    Input::FingerMove(1, finger = PixelsOf({3, 0, 1}));
    Lift();
    EXPECT_AT(chair->Position(), 3, 1);

    driver.Seconds(1);
    Input::MouseMove(finger), Input::MouseDown(MouseButton::Left), driver.Frames();
    Input::MouseMove(PixelsOf({2.7f, 0, 1})), driver.Frames();
    // The same for the mouse: the jump from 2.7 to 1 and the release come within one frame.
    Input::MouseMove(PixelsOf({1, 0, 3})), Input::MouseUp(MouseButton::Left), driver.Frames(3);
    EXPECT_AT(chair->Position(), 1, 3);
}

TEST_F(FurnitureDragTest, PushedHardAgainstAWallABedTurnsToIt) {
    OpenPlan();
    // Shows more around the room, as the finger goes to x = -1.3 and 5.4, well outside it.
    Main::MainCamera().orthographicSize = 5;
    const auto bed = Put(kBed, Floor(), {2, 2}, 105), askew = Put(kNightstand, Floor(), {3.3f, .6f}, 35);
    Take(bed);
    // The bed meets the wall here, but the finger is not far enough beyond it: the bed keeps its
    // 105 degrees. Only at -1.3 does it count as pushed hard, and it turns by 15 degrees to 90,
    // which lies along the wall.
    MoveTo(-.2f, 2);
    EXPECT_EQ(Shown(bed).LocalRotationValue(), 105);
    MoveTo(-1.3f, 2);
    Lift();
    EXPECT_FLOAT_EQ(bed->Rotation(), 90);
    EXPECT_NEAR(BoxOf(bed).min.x, .1f, .001f);
    ExpectOneStep();
    // It is pushed as hard, but is 35 degrees off, which counts as meant and stays.
    Take(askew), MoveTo(5.4f, 1), Lift();
    EXPECT_EQ(askew->Rotation(), 35);
}

TEST_F(FurnitureDragTest, ATableTakesWhatStandsOnItAlongIntoAnotherRoomAndAround) {
    OpenPlan(PlanOfRooms(2));
    EditorHelper::editRoomModeMixedSupportedForce = false;
    const auto floorAt = [](float x) {
        return RoomSearch::GetRoomByPosition({x, 0, 2}, *BaseEditorView::ViewLevel())->GetRoom().Floor();
    };
    // Two lamps: one will be put onto the table, the other stands on the floor below it and must
    // stay behind when the table goes.
    const auto table = Put(kTable, *floorAt(2), {2, 2}), lamp = Put(kLamp, *floorAt(2), {3.5f, 3.5f}),
               below = Put(kLamp, *floorAt(2), {1.7f, 2});
    Take(lamp), MoveTo(2.3f, 2), Lift();
    EXPECT_NEAR(lamp->PlaneOffset(), BoxOf(table).max.y, .003f);
    // The lamp's place relative to the table's middle, about (0.3, 0). All later places of the
    // lamp are computed from it.
    const Vec2 onTable = Vec2(lamp->Position()) - Vec2(2);

    Take(table, Vec3(2, 0, 2)), MoveTo(6, 2.5f);
    // Already during the drag the lamp's object is moved along, though its data changes only with
    // the end.
    EXPECT_NEAR(Shown(lamp).Owner().Position().x, 6 + onTable.x, .01f);
    Lift();
    // Both have changed from the floor of one room to that of the other.
    EXPECT_TRUE(floorAt(6)->Furniture().Contains(table) && floorAt(6)->Furniture().Contains(lamp));
    EXPECT_TRUE(Shown(table).IsSelected());
    EXPECT_AT(below->Position(), 1.7f, 2);
    ExpectOneStep();

    Session().selection->Set(table);
    before = Text();
    auto turn = RotateAction::OfSelection();
    // Two parts of one turn, 90 degrees together. That takes a distance of (x, y) to (y, -x), so a
    // lamp that was 0.3 m to the right of the middle is then 0.3 m nearer to z = 0.
    turn->Add(40), turn->Add(50), turn->End();
    EXPECT_AT(lamp->Position(), 6 + onTable.y, 2.5f - onTable.x);
    EXPECT_NEAR(lamp->Rotation(), 90, .01f);
    ExpectOneStep();

    Take(lamp), MoveTo(7.5f, .6f), Lift();
    EXPECT_EQ(lamp->PlaneOffset(), 0);
}

TEST_F(FurnitureDragTest, AmongAllRoomsAnItemStopsAtWallsOrPassesThemButNeverStandsInOne) {
    OpenPlan(PlanOfRooms(2));
    const auto table =
        Put(kTable, *RoomSearch::GetRoomByPosition({2, 0, 2}, *BaseEditorView::ViewLevel())->GetRoom().Floor(), {2, 2});
    Take(table, Vec3(2, 0, 2));
    // The wall between the rooms reaches from 3.9 to 4.1. With the finger at 3.9 the table stays
    // before it, with the finger at 4.2 it is wholly behind it; in both cases it touches the face
    // and doesn't stand in the wall.
    MoveTo(3.9f, 2);
    EXPECT_NEAR(BoxOf(table).max.x, 3.9f, .001f);
    MoveTo(4.2f, 2);
    EXPECT_NEAR(BoxOf(table).min.x, 4.1f, .001f);
    // The outer wall's face is at 7.9, and the finger is only a little outside.
    MoveTo(8.5f, 2), Lift();
    EXPECT_NEAR(BoxOf(table).max.x, 7.9f, .001f);

    Change([&] {
        // Found by its middle, as the wall between two rooms of 4 m runs from (4, 0) to (4, 4).
        for (Wall* wall : FirstLevel().Walls())
            if (wall->Center() == Vec2(4, 2)) wall->SetIsHidden(true);
    });
    Take(table, Vec3(table->Position().X, 0, 2)), MoveTo(4, 2), Lift();
    EXPECT_AT(table->Position(), 4, 2) << "a hidden wall is in nobody's way";
}

TEST_F(FurnitureDragTest, AGardenNeedsNoOutline) {
    OpenPlan(PlanOfRooms(2));
    const auto parasol =
        Put("645", *RoomSearch::GetRoomByPosition({6, 0, 2}, *BaseEditorView::ViewLevel())->GetRoom().Floor(), {6, 2});
    // The rooms end at x = 8. Beyond there is no room's floor, and the item goes to the floor of
    // the level itself.
    Take(parasol, Vec3(6, 0, 2)), MoveTo(10.5f, 2), Lift();
    EXPECT_AT(parasol->Position(), 10.5f, 2);
    EXPECT_TRUE(FirstLevel().Floor()->Furniture().Contains(parasol));
    // A second drag begins outside, which needs no room either.
    Take(parasol, Vec3(10.5f, 0, 2)), MoveTo(11, 3), Lift();
    EXPECT_AT(parasol->Position(), 11, 3);
}

TEST_F(FurnitureDragTest, NothingComesOntoAShelfThatIsOutOfSight) {
    OpenPlan();
    // One shelf on the far wall and one on the near wall, at the same height, so that each
    // direction is tried with its wall shown and hidden.
    for (const Vec3 way : {kForward, -kForward}) Put("875", Face(way).Plain(), {0, .8f});
    const auto vase = Put("102", Floor(), {2, 2});
    for (const auto& [way, isHidden] :
         {std::pair(kForward, false), {-kForward, false}, {kForward, true}, {-kForward, true}}) {
        // The vase is put back to the middle in the same step, so every turn of the loop begins
        // alike.
        Change([&] {
            Face(way).ParentWall()->GetWall().SetIsHidden(isHidden);
            vase->SetPosition({2, 2}), vase->SetPlaneOffset(0);
        });
        // That is z = 3.8 or 0.2, right below the shelf. On a shown wall the vase has to come onto
        // it, on a hidden one it stays on the floor and is itself still seen.
        Take(vase), MoveTo(2, 2 + 1.8f * way.z), Lift();
        EXPECT_EQ(vase->PlaneOffset() == 0, isHidden);
        EXPECT_TRUE(Shown(vase).Visible());
    }
}

TEST_F(FurnitureDragTest, OnlyALargerSolidCarriesAChairAndATypedHeightLastsUntilThen) {
    OpenPlan();
    const auto stage = Put(kCube, Floor(), {1, 1}), block = Put(kCube, Floor(), {3, 1}),
               chair = Put(kChair, Floor(), {2, 3});
    // The stage is 1.2 m wide and 0.3 m high, large enough for the chair; the block is 0.2 m wide
    // and 0.5 m high, which isn't.
    Change([&] { Shown(stage).SetUserDimensions({1.2f, .3f, 1.2f}), Shown(block).SetUserDimensions({.2f, .5f, .2f}); });
    // A typed height: the chair is held 0.7 m above the floor with nothing below it.
    Change([&] { Shown(chair).SetLength(.7f, IChangeLengthController::PlaneOffset); });
    // Over the block, which can't carry it, the typed height stays.
    Take(chair), MoveTo(3, 1), Lift();
    EXPECT_EQ(chair->PlaneOffset(), .7f);
    // Removing and adding it again gives it a new controller, so the typed height must not be
    // known only to the old one.
    Floor().Furniture().Remove(chair);
    Change([&] { Floor().Furniture().Add(chair); });  // as when it is painted, or its home opened again
    Take(chair), MoveTo(2, 3), Lift();
    EXPECT_EQ(chair->PlaneOffset(), .7f);
    // Coming onto the stage ends the typed height: 0.3 there, and beside it the floor instead of
    // 0.7.
    Take(chair), MoveTo(1, 1);
    EXPECT_NEAR(BoxOf(chair).min.y, .3f, .005f);
    MoveTo(3, 1), Lift();
    EXPECT_EQ(chair->PlaneOffset(), 0);
}

TEST_F(FurnitureDragTest, BelowASlopeThatHangsOnAWallFurnitureStaysOnTheFloor) {
    Open3D();
    Look({2, 1.6f, .3f}, {2, .5f, 4});
    // The slope hangs near the ceiling, so below it there is room. The chair goes to z = 3.3 and
    // has to keep its feet on the floor, neither rising to the slope nor stopping before it.
    Put(kSlope, Face(kForward).Side(), {0, 2.9f});
    const auto chair = Put(kChair, Floor(), {2, 1.8f});
    Take(chair), MoveTo({2, .3f, 3.3f});
    EXPECT_GT(BoxOf(chair).max.z, 3);
    EXPECT_NEAR(BoxOf(chair).min.y, 0, .001f);
    Lift();
}

TEST_F(FurnitureDragTest, WhatHasOutgrownItsPlatformComesDownBesideIt) {
    OpenPlan();
    const auto platform = Put(kCube, Floor(), {1, 1});
    Change([&] { Shown(platform).SetUserDimensions({.7f, .3f, .7f}); });
    const auto chair = Put(kChair, Floor(), {1, 1}, 0, .3f);
    // Wider than the platform, narrower, and much wider. Changing the size alone leaves the chair
    // at 0.3; the drag to a free place then takes it to the floor, whatever its size was.
    for (const float width : {1.2f, .5f, 1.8f}) {
        Change([&] { Shown(chair).SetLength(width, IChangeLengthController::Length); });
        EXPECT_NEAR(chair->PlaneOffset(), .3f, .001f);
        Take(chair), MoveTo(3, 3), Lift();
        EXPECT_EQ(chair->PlaneOffset(), 0) << width;
        // Back onto the platform for the next width, as the drag has taken it off.
        Change([&] { chair->SetPosition({1, 1}), chair->SetPlaneOffset(.3f); });
    }
}

TEST_F(FurnitureDragTest, WhatWasPutOntoAWardrobeStaysThereUntilItIsDraggedOff) {
    OpenPlan();
    const auto wardrobe = Put(kWardrobe, Floor(), {1, 1});
    const float top = BoxOf(wardrobe).max.y;
    // The chair is put up there by its data. A drag would perhaps not bring it onto a wardrobe,
    // but one that moves it by 0.1 m on top must not throw it down.
    const auto chair = Put(kChair, Floor(), {1, 1}, 0, top);
    // Two drags on top, then one to x = 3, which is beside the wardrobe and so on the floor.
    for (const auto& [x, height] : {std::pair(1.1f, top), {1, top}, {3, 0.f}}) {
        Take(chair), MoveTo(x, 1), Lift();
        EXPECT_AT(chair->Position(), x, 1);
        EXPECT_NEAR(chair->PlaneOffset(), height, .001f) << x;
    }
}

TEST_F(FurnitureDragTest, TheRoomsNameMakesWayForTheMeasuresOfADraggedItemAndComesBack) {
    OpenPlan();
    Change([] { RoomNumber().SetRoomName("Studio"); });
    Take(Put(kNightstand, Floor(), {3.65f, .6f}));
    // Read while the item is held near the wall, so the comparison is with the place that the name
    // has before the measures come there.
    const Rect name = Rectangle::Of(driver.Find("Studio"))->ScreenRect();
    MoveTo(3.65f, 2);  // the distance to the far wall is now written where the name was
    driver.Frames(3);
    ASSERT_TRUE(driver.Shows("Studio"));
    EXPECT_GT(glm::distance(Rectangle::Of(driver.Find("Studio"))->ScreenRect().Center(), name.Center()), 5);
}

TEST_F(FurnitureDragTest, WhatStandsOnAPlatformIsntTurnedWhenThatComesToAWall) {
    OpenPlan();
    const auto platform = Put(kCube, Floor(), {2, 2});
    Change([&] { Shown(platform).SetUserDimensions({1.8f, .2f, 1.4f}); });
    const auto chair = Put(kChair, Floor(), {2.4f, 2.2f}, 20, .2f);
    for (const Vec2 wall : {Vec2(.9f, 2), Vec2(2, 2), Vec2(2, .7f)}) {
        // Held 0.5 m and 0.4 m off the middle, a spot where the chair isn't. The same is taken off
        // the finger's target below, so `wall` is where the platform's middle should come.
        const Vec3 middle = BoxOf(platform).Center(), held = middle - Vec3(.5f, 0, .4f);
        const Vec2 beside = Vec2(chair->Position()) - Vec2(middle.x, middle.z);
        Take(platform, held), MoveTo(wall.x - .5f, wall.y - .4f), Lift();
        const Vec3 now = BoxOf(platform).Center();
        // At 0.9 the platform of 1.8 m would reach to x = 0, and the wall's face at 0.1 holds it
        // at 1. Hence the tolerance of 0.15.
        EXPECT_LT(glm::distance(Vec2(now.x, now.z), wall), .15f) << now.x << ", " << now.z;
        // The distance between chair and platform has to be that from before the drag, and the
        // chair's 20 degrees must not be straightened as those of a dragged item could be.
        EXPECT_AT(Vec2(chair->Position()) - Vec2(now.x, now.z), beside.x, beside.y);
        EXPECT_NEAR(chair->Rotation(), 20, .1f);
    }
}

TEST_F(FurnitureDragTest, APlatformKeepsWhatStandsOnItAlongTwoWallsAndWhenItStoodAskew) {
    OpenPlan();
    const auto platform = Put(kCube, Floor(), {2, 2});
    Change([&] { Shown(platform).SetUserDimensions({1.6f, .2f, 1.6f}); });
    const auto chair = Put(kChair, Floor(), {1.8f, 2.3f}, 30, .2f);
    Take(platform, Vec3(2.6f, 0, 2.6f));
    // Round the room in four moves: to the left wall, into the corner, along the other wall and
    // back. The finger is 0.6 m off the middle, so at (2.6, 2.6) the platform is at (2, 2) again,
    // with no error added up on the way.
    for (const Vec2 to : {Vec2(1, 2.6f), Vec2(1, 1), Vec2(2.6f, 1), Vec2(2.6f, 2.6f)}) {
        MoveTo(to.x, to.y);
        EXPECT_AT(PlanOf(chair) - PlanOf(platform), -.2f, .3f);
        EXPECT_NEAR(Shown(chair).ShownPlacement().rotation, 30, .1f);
    }
    EXPECT_AT(PlanOf(platform), 2, 2);
    Lift();

    // It comes to lie along the wall, and is seen to turn.
    Change([&] { platform->SetRotation(45), Shown(platform).SetUserDimensions({2.4f, .2f, 1}); });
    // On a platform at 45 degrees, (0.636, -0.636) is 0.9 m along its length.
    Change([&] { chair->SetPosition({2 + .636f, 2 - .636f}); });
    // The platform turns to the wall and its middle comes to 0.1 + 0.5 = 0.6. The chair turns with
    // it, so its 0.9 m now lie along x: (2.9, 0.6).
    Take(platform, Vec3(2, 0, 2)), MoveTo(2, .3f), Lift();
    EXPECT_AT(PlanOf(platform), 2, .6f);
    EXPECT_AT(chair->Position(), 2.9f, .6f);
}

TEST_F(FurnitureDragTest, APlatformAtAWallFollowsTheFingerToTheNextOneWithWhatStandsOnIt) {
    OpenPlan(PlanOfRooms(2));
    const auto platform = Put(kCube, Floor(), {2, 2});
    Change([&] { Shown(platform).SetUserDimensions({1.4f, .2f, 1}); });
    const auto chair = Put(kChair, Floor(), {2.2f, 2.1f}, 30, .2f);
    // Held at (-0.5, -0.3) from the middle. This puts the platform at the near wall first, as the
    // next moves have to begin from there.
    Take(platform, Vec3(1.5f, 0, 1.7f)), MoveTo(1.5f, .3f);
    // Into the next room, into its corner, and along the wall there.
    for (const auto& [finger, middle] :
         {std::pair(Vec2(5.5f, .3f), Vec2(6, .6f)), {{6.8f, .3f}, {7.2f, .6f}}, {{6.7f, 1.7f}, {7.2f, 2}}}) {
        // The finger at 5.5 means a middle at 6. At 6.8 it would be 7.3, but the platform of 1.4 m
        // ends at 7.9 - 0.7 = 7.2. Across, the wall's face and half of 1 m give 0.6 until the
        // finger comes away from the wall.
        MoveTo(finger.x, finger.y);
        EXPECT_AT(PlanOf(platform), middle.x, middle.y);
        EXPECT_AT(PlanOf(chair) - PlanOf(platform), .2f, .1f);
        EXPECT_NEAR(Shown(chair).ShownPlacement().Heading(), 30, .1f);
    }
    Lift();
    EXPECT_AT(chair->Position(), 7.4f, 2.1f);
    ExpectOneStep();
}

TEST_F(FurnitureDragTest, WhatGetsAnotherSizeStaysAtItsWallsAndOtherwiseAboutItsMiddle) {
    OpenPlan();
    const auto desk = Put("771", Floor(), {2, 2});
    const auto resize = [&](float length, float depth) {
        Change([&] {
            Shown(desk).SetLength(length, IChangeLengthController::Length);
            Shown(desk).SetLength(depth, IChangeLengthController::Depth);
        });
    };
    // In the middle of the room no wall holds it, so it grows about its middle.
    resize(1.4f, .8f);
    EXPECT_AT(desk->Position(), 2, 2);
    // Now it touches two walls, and both stay where they are for it: at 1.8 by 1.2 m it reaches
    // from 0.1 to 1.9 and to 1.3.
    Take(desk), MoveTo(.3f, .3f), Lift();
    // Stands on the desk. It has to keep its place in the room, though the desk's middle moves
    // with each size.
    const auto lamp = Put(kLamp, Floor(), {.5f, .4f}, 0, desk->Height());
    resize(1.8f, 1.2f);
    EXPECT_AT(Vec2(BoxOf(desk).min.x, BoxOf(desk).min.z), .1f, .1f);
    EXPECT_AT(Vec2(BoxOf(desk).max.x, BoxOf(desk).max.z), 1.9f, 1.3f);
    EXPECT_AT(lamp->Position(), .5f, .4f);
    resize(1, .6f);
    EXPECT_AT(Vec2(BoxOf(desk).min.x, BoxOf(desk).min.z), .1f, .1f);
    EXPECT_AT(Vec2(BoxOf(desk).max.x, BoxOf(desk).max.z), 1.1f, .7f);
    EXPECT_AT(lamp->Position(), .5f, .4f);
}

TEST_F(FurnitureDragTest, WhatGetsAnotherSizeBesideASlantedWallStaysAtBoth) {
    for (const float far : {2.5f, 5.5f}) {
        SCOPED_TRACE(far);
        OpenPlan(PlanWithSlantedWall(far));
        const auto desk = Put("771", Floor(), {2, .1f + New("771")->Depth() / 2});
        // The wall goes from (4, 0) to (far, 4), so (4, 4 - far) is at right angles to it.
        // `onFace` is the point of its inner face beside (4, 0), half the wall's thickness
        // inwards.
        const Vec3 normal = Normalized(Vec3(4, 0, 4 - far)), onFace = Vec3(4, 0, 0) - normal * .1f;
        const auto gap = [&] {
            float least = INFINITY;
            for (const Vec3 corner : Shown(desk).GetBoxVertices())
                least = std::min(least, glm::dot(onFace - corner, normal));
            return least;
        };
        // Moves the desk along x until it touches. A way of gap / normal.x along x makes one of
        // `gap` at right angles to the wall.
        Change([&] { desk->SetPosition(desk->Position() + Point(gap() / normal.x, 0)); });
        for (const auto& [size, which] : {std::pair(1.f, IChangeLengthController::Length),
                                          {.5f, IChangeLengthController::Depth},
                                          {1.5f, IChangeLengthController::Length},
                                          {.9f, IChangeLengthController::Depth}}) {
            // Each size begins from the result of the one before, larger and smaller in turn, so
            // the desk has to come back to both walls and not only be held off them.
            Change([&, size = size, which = which] { Shown(desk).SetLength(size, which); });
            EXPECT_NEAR(gap(), 0, .005f) << size;
            EXPECT_NEAR(BoxOf(desk).min.z, .1f, .005f) << size;
        }
    }
}

TEST_F(FurnitureDragTest, ARoundTableThatWasMadeLongStandsAtTheWallHoweverItIsTurned) {
    OpenPlan();
    const auto table = Put(kRoundTable, Floor(), {2, 2}, 90);
    // At 2 m long it is no longer round, so the end that meets the wall depends on its 90 degrees.
    // One drag tries each direction.
    Change([&] { Shown(table).SetLength(2, IChangeLengthController::Length); });
    for (const Vec2 to : {Vec2(2, 5), Vec2(5, 2)}) {
        Take(table), MoveTo(to.x, to.y), Lift();
        EXPECT_NEAR(to.x > 4 ? BoxOf(table).max.x : BoxOf(table).max.z, 3.9f, .005f);
    }
}

TEST_F(FurnitureDragTest, WhatIsMadeLargerOnAWallStaysWithinThat) {
    OpenPlan(PlanWithWallInPieces());
    // The piece has only 0.9 m within the room, from 3 to 3.9. At 1.8 m the mirror therefore
    // reaches over to the other piece in line, with its right end still at the corner.
    const auto mirror = Put("331", ShortPiece().Side(), {0, 2});
    Session().selection->Set(mirror);
    Change([&] {
        Shown(mirror).SetLength(1.8f, IChangeLengthController::Length);
        Shown(mirror).SetLength(1.5f, IChangeLengthController::Height);
    });
    EXPECT_NEAR(BoxOf(mirror).max.x, 3.9f, .003f);
    EXPECT_NEAR(BoxOf(mirror).Size().x, 1.8f, .003f);
    EXPECT_NEAR(BoxOf(mirror).max.y, 3, .003f);
    EXPECT_EQ(Session().selection->Get(), mirror);

    const auto window = Put("011", Face(kRight).Side(), {0, .9f}).As<Opening>();
    // From a foot of 0.9 a window of 2.5 m would reach 3.4. It has to go down instead: its top
    // stays at the ceiling and its foot is at 0.5, with 3 m at 0.
    for (const float height : {2.5f, 3.f}) {
        Change([&] { Shown(window).SetLength(height, IChangeLengthController::Height); });
        const WallHole hole = WallSideController::HoleOf(*window);
        EXPECT_NEAR(hole.top, 3, .003f) << height;
        EXPECT_NEAR(hole.foot, 3 - height, .003f);
    }
}

TEST_F(FurnitureDragTest, AWindowIsNamedThatTheTypedWidthOfTheNextOneMakesNarrower) {
    OpenPlan();
    auto& wall = Face(kForward).Side();
    const auto window = Put("011", wall, {-1, .9f}), other = Put("011", wall, {1, .9f});
    // Tells whether typing a width for the first window has made the second one narrower.
    const auto type = [&](float width) {
        const float before = other->Scale().x;
        Change([&] { Shown(window).SetLength(width, IChangeLengthController::Length); });
        driver.Seconds(.5f);
        return other->Scale().x < before;
    };
    // 1.5 m leaves the other its width, so nobody is told. Of 3.8 m between the corners 3.2 m
    // leave 0.6, and the other has to shrink.
    EXPECT_FALSE(type(1.5f));
    EXPECT_FALSE(driver.Shows("Some furniture no longer fits"));
    EXPECT_TRUE(type(3.2f));
    EXPECT_TRUE(driver.Shows("Some furniture no longer fits: Windows"));
}

TEST_F(FurnitureDragTest, AWindowThatWasTypedNarrowerAndShortensItsWallIsNotNamed) {
    OpenPlan();
    auto& wall = Face(kForward).Side();
    const auto window = Put("011", wall, {0, .9f}).As<Opening>();
    // With the stretches on both sides locked, the wall itself has to give way when the window
    // gets narrower.
    Change([&] { window->SetLockedLeft(true), window->SetLockedRight(true); });
    const float before = wall.Length();
    Change([&] { Shown(window).SetLength(.8f, IChangeLengthController::Length); });
    driver.Seconds(.5f);
    EXPECT_LT(wall.Length(), before - .1f);
    EXPECT_FALSE(driver.Shows("Some furniture no longer fits"));
}

TEST_F(FurnitureDragTest, FurnitureThatIsTooLongForItsRoomIsNamed) {
    OpenPlan(PlanOfRooms(2));  // 3.8 m between their walls
    const auto isNamed = [&](const Ref<Furniture>& item, const std::function<void()>& change) {
        // Closes what an earlier change has shown, so a message that is found belongs to this one.
        PopupsManager::DestroyAll();
        Session().selection->Set(item);
        change();
        driver.Seconds(.5f);
        return driver.Shows("Some furniture no longer fits");
    };
    const auto typed = [&](const Ref<Furniture>& item, float metres, auto which) {
        return isNamed(item, [&] { Change([&] { Shown(item).SetLength(metres, which); }); });
    };
    const auto dragged = [&](const Ref<Furniture>& item, float x, float z) {
        return isNamed(item, [&] { Take(item), MoveTo(x, z), Lift(); });
    };
    const auto sofa = Put("701", Floor(), {2, 2});
    // Exactly the distance between the walls still fits. At 3.9 it doesn't, and from then on the
    // question is whether a change makes things worse: another height doesn't, while a drag tells
    // again.
    EXPECT_FALSE(typed(sofa, 3.8f, IChangeLengthController::Length));
    EXPECT_FALSE(dragged(sofa, 6, 1));
    EXPECT_TRUE(typed(sofa, 3.9f, IChangeLengthController::Length));
    EXPECT_FALSE(typed(sofa, 1, IChangeLengthController::Height)) << "that is no worse";
    EXPECT_TRUE(dragged(sofa, 2, 3));

    const auto table = Put(kRoundTable, Floor(), {2, 2}, 45);
    const float width = table->Width();
    // 3.7 m across. A square of this size turned by 45 degrees would need 5.2 m, but a round table
    // needs only its 3.7.
    Change([&] { table->SetScale({3.7f / width, 1, 3.7f / width}); });
    EXPECT_FALSE(dragged(table, 2, 1)) << "round, however it is turned";
    EXPECT_FALSE(typed(Put(kCube, Floor(), {2, 2}), 5, IChangeLengthController::Length)) << "built into the walls";

    OpenPlan(PlanOfRooms(1, 1, 2));
    // An item from the catalog is told of, too. Nothing is selected before it comes.
    EXPECT_TRUE(isNamed(nullptr, [&] { TakeFromCatalog("701", {1, 0, 1}), MoveTo(1, 1.2f), Lift(); }));
}

TEST_F(FurnitureDragTest, ACornerCabinetOfAnyWidthStandsInItsCorner) {
    for (const float x : {-1.45f, 1.45f})
        for (const float width : {.7f, 1.234f}) {
            OpenPlan();
            // Put at the left or right end of the far wall. The width is then typed, so the
            // cabinet must find its corner again for one that is narrower and one that is wider.
            const auto cabinet = Put("h90-w89-d89-base-corner", Face(kForward).Side(), {x, 0});
            Change([&] { Shown(cabinet).SetLength(width, IChangeLengthController::Length); });
            const Box box = BoxOf(cabinet);
            EXPECT_NEAR(box.max.z, 3.9f, .02f) << x << " " << width;
            EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "") << x << " " << width;
        }
}

TEST_F(FurnitureDragTest, ForADeeperCabinetInACornerTheNextWallsRowMakesWay) {
    constexpr char kBase[] = "h90-w61-d61-base-door", kCorner[] = "h90-w89-d89-base-corner";
    using enum IChangeLengthController::Dimension;
    // The corner cabinet in the left corner has its length along the other wall, so there it is
    // Length that makes it reach further into the next row.
    const struct {
        const char* id;
        float width, side;  // of the wall
        IChangeLengthController::Dimension which;
        float depth;
    } cases[] = {{kCorner, .89f, 1, Depth, 1},
                 {kCorner, .89f, -1, Length, 1},  // there it stands with its side to the wall
                 {kBase, .61f, 1, Depth, .65f},
                 {kBase, .61f, -1, Depth, .65f}};
    for (const auto& [id, width, side, which, depth] : cases)
        for (const bool isFull : {false, true}) {
            SCOPED_TRACE(Concat(id, " ", side, isFull ? ", full" : ""));
            OpenPlan();
            auto &face = Face(kForward), &next = Face(kRight * side);
            // 1.9 is the end of the wall's face, so the cabinet's side touches the next wall and
            // `beside` touches the cabinet.
            const auto cabinet = Put(id, face.Side(), {side * (1.9f - width / 2), 0});
            const auto beside = Put(kBase, face.Side(), {side * (1.9f - width - .305f), 0});
            const auto put = [&](float z) { return Put(kBase, next.Side(), next.ProjectTo2D({2, 0, z})); };
            // Where the next wall's row begins, as a z. Behind a corner cabinet of 0.89 m that is
            // 3.01.
            float end = 3.9f - width;
            const auto first = put(end - .305f);
            // Fills the next wall with cabinets of 0.61 m while there is room. From 3.01 the ends
            // are 2.4, 1.79, 1.18 and 0.57, where it stops.
            for (end -= .61f; isFull && end > .1f + .61f; end -= .61f) put(end - .305f);
            if (isFull) {
                const auto last = put((end + .1f) / 2);
                // The last one is made as wide as the rest, here 0.57 - 0.1 = 0.47 m, so the row
                // has no free space at all.
                Change([&] { Shown(last).SetUserDimensions({end - .1f, .9f, .61f}); });
            }
            // With a full row nothing can move along, so the new depth is refused and the call
            // says so.
            Change([&] { EXPECT_EQ(Shown(cabinet).SetLength(depth, which), !isFull); });
            const auto toWall = [&](const Ref<Furniture>& item) {
                return side > 0 ? 3.9f - BoxOf(item).max.x : BoxOf(item).min.x - .1f;
            };
            EXPECT_NEAR(toWall(cabinet), 0, .01f);
            EXPECT_NEAR(toWall(beside), width, .01f);
            // Refused, the cabinet reaches as far from the far wall as before; else by the new
            // depth. In both cases the row begins where the cabinet ends.
            EXPECT_NEAR(BoxOf(cabinet).min.z, 3.9f - (isFull ? width : depth), .015f);
            EXPECT_NEAR(BoxOf(first).max.z, BoxOf(cabinet).min.z, .01f);
            EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
        }
}

TEST_F(FurnitureDragTest, ACabinetBehindAPeninsulaStaysWhenItCannotBecomeDeeper) {
    constexpr char kBase[] = "h90-w61-d61-base-door";
    OpenPlan();
    const auto cabinet = Put(kBase, Face(kForward).Side(), {0, 0});
    // Turned by 90 degrees with its side at the cabinet's front: 3.9 - 0.61 is that front, and
    // half a width more the peninsula's middle. It leaves the cabinet no way to grow.
    Put(kBase, Floor(), {2, 3.9f - .61f - .305f}, 90);
    const Point place = cabinet->Position();
    Change([&] { EXPECT_FALSE(Shown(cabinet).SetLength(.7f, IChangeLengthController::Depth)); });
    // Compared exactly, as a refused change must not even shift it a little.
    EXPECT_EQ(cabinet->Position(), place);
    EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
}

TEST_F(FurnitureDragTest, ANarrowerCornerCabinetStaysInItsCorner) {
    for (const auto& [side, which] :
         {std::pair(1, IChangeLengthController::Length), {-1, IChangeLengthController::Depth}}) {
        OpenPlan();
        // 1.455 is 1.9 less half of 0.89, and the neighbour at 0.705 follows without a gap.
        // Narrower, the cabinet could slide to either of them; it has to stay with the corner.
        const auto corner = Put("h90-w89-d89-base-corner", Face(kForward).Side(), {float(side) * 1.455f, 0});
        Put("h90-w61-d61-base-door", Face(kForward).Side(), {float(side) * .705f, 0});
        Change([&] { Shown(corner).SetLength(.8f, which); });
        const Box box = BoxOf(corner);
        EXPECT_NEAR(box.Size().x, .8f, .01f) << side;
        EXPECT_NEAR(side > 0 ? box.max.x - 3.9f : box.min.x - .1f, 0, .01f) << side;
    }
}

TEST_F(FurnitureDragTest, ACubeServesAsATable) {
    OpenPlan();
    const auto cube = Put(kCube, Floor(), {1, 2}), lamp = Put(kLamp, Floor(), {3, 2});
    Take(lamp);
    MoveTo(1, 2);
    Lift();
    EXPECT_NEAR(lamp->PlaneOffset(), cube->Height(), .005f);
}

TEST_F(FurnitureDragTest, In3DALampStaysUnderTheFingerFromTheFloorOntoATable) {
    Open3D();
    Look({2, 1.8f, .3f}, {2, .3f, 3});
    const auto table = Put(kTable, Floor(), {2.6f, 3}), lamp = Put(kLamp, Floor(), {1, 2.6f});
    Take(lamp);
    // The point that the finger touches, relative to the lamp's foot. With it a target for the
    // foot can be turned into one for the finger, on the floor as on the table's top.
    const Vec3 held = HitTest::At(finger, {.atOnce = true}).point - Shown(lamp).Owner().Position();
    for (const Vec3 foot : {Vec3(1.2f, 0, 3.2f), Vec3(2.6f, BoxOf(table).max.y, 3)}) {
        MoveTo(foot + held);
        EXPECT_LT(glm::distance(Shown(lamp).Owner().Position(), foot), .01f);
    }
    Lift();
    ExpectOneStep();
}

TEST_F(FurnitureDragTest, In3DWhatIsPushedToTheBackOfAWorktopStopsAtTheWallAndSlidesAlongIt) {
    constexpr char kKettle[] = "517";
    Open3D();
    Look({.6f, 1.7f, .8f}, {2.6f, 1, 3.9f});
    const auto cabinet = Put(kBase, Floor(), {2.4f, 3.59f}, 180), next = Put(kBase, Floor(), {3.01f, 3.59f}, 180);
    const float top = cabinet->Height();
    const auto kettle = Put(kKettle, Floor(), {2.3f, 3.4f}, 180, top);
    // On the wall x needn't be exact, as the kettle is held at a point before the wall. The
    // distance to the wall and the height must be.
    const auto expectAt = [&](float x, float foot) {
        EXPECT_NEAR(BoxOf(kettle).max.z, 3.9f, .002f);
        EXPECT_NEAR(PlanOf(kettle).x, x, .15f);
        EXPECT_NEAR(BoxOf(kettle).min.y, foot, .005f);
    };
    Take(kettle);
    const Vec3 start = BoxOf(kettle).Center();
    Vec3 last = start;
    const auto moveSlowly = [&](Vec3 from, Vec3 to) {
        // Fifty steps of one frame. Between two of them the kettle may not move by 0.2 m, so it
        // can't jump between the worktop, the wall and the floor when the finger passes their
        // edges.
        for (float way = 0; way < 1; way += .02f) {
            MoveTo(glm::mix(from, to, way), 1);
            const Vec3 now = BoxOf(kettle).Center();
            ASSERT_LT(glm::distance(now, std::exchange(last, now)), .2f) << way;
        }
    };
    moveSlowly(start, {2.4f, 1.8f, 3.9f});
    expectAt(2.4f, top);
    moveSlowly({2.4f, 1.8f, 3.9f}, {3.1f, 1.3f, 3.9f});
    expectAt(3.1f, top);
    MoveTo({2.3f, 1.5f, 3.9f}, 1);
    expectAt(2.3f, top);
    // From the camera at (0.6, 1.7, 0.8) the line through this point would meet the plane of the
    // far wall at x = 0.6 + 1.2 * 3.1 / 2, about 2.5, and there the kettle has to be.
    MoveTo({1.8f, 3, 2.8f}, 1);  // the ceiling
    expectAt(2.5f, top);
    // The first cabinet begins at about 2.1, so here there is no worktop below the finger and the
    // kettle stands on the floor at the wall.
    MoveTo({1.5f, 1.2f, 3.9f}, 1);
    expectAt(1.5f, 0);
    MoveTo({1.5f, .1f, 2.5f}, 1);
    EXPECT_LT(glm::distance(PlanOf(kettle), Vec2(1.5f, 2.5f)), .15f);
    EXPECT_EQ(BoxOf(kettle).min.y, 0);
    MoveTo({2.5f, 1.5f, 3.9f}, 1);
    expectAt(2.5f, top);
    Lift();
    EXPECT_TRUE(Stacking(Shown(kettle)).RestsOn(Shown(cabinet)));
    ExpectOneStep();
}

TEST_F(FurnitureDragTest, In3DFlowersThatAreHeldHighOnAWorktopAreUnderTheFingerOnTheFloorToo) {
    constexpr char kVase[] = "102";
    Open3D();
    Look({.6f, 1.65f, .4f}, {2.6f, .6f, 3.9f});
    const auto cabinet = Put(kBase, Floor(), {2.4f, 3.59f}, 180);
    const auto vase = Put(kVase, Floor(), {2.4f, 3.5f}, 0, cabinet->Height());
    // Close to the vase's top: 0.45 of its height above its middle is 95 percent of the way up.
    // The foot is thus far from where the finger is seen.
    const Vec3 held = BoxOf(vase).Center() + kUp * (BoxOf(vase).Size().y * .45f);
    const float height = held.y - cabinet->Height();
    Take(vase, held);
    // The target is as high above the floor as the hold was above the worktop, so on the floor the
    // vase has to be at (1.6, 2.2) and not where the finger's line meets the floor.
    MoveTo({1.6f, height, 2.2f}, 40);
    EXPECT_EQ(BoxOf(vase).min.y, 0);
    EXPECT_LT(glm::distance(PlanOf(vase), Vec2(1.6f, 2.2f)), .15f);
    Lift();
}

TEST_F(FurnitureDragTest, In3DAVaseHeldAtItsTopComesOntoTheTableUnderTheFingerNotBehindIt) {
    Open3D();
    Look({2, 1.65f, .3f}, {2, .6f, 3});
    const auto table = Put(kTable, Floor(), {2, 2.6f}), vase = Put("102", Floor(), {.9f, 1.5f});
    const Box top = BoxOf(table);
    const Vec3 held = BoxOf(vase).Center() + kUp * (BoxOf(vase).Size().y * .45f);
    Take(vase, held);
    // The finger points at the table's top, only a little behind its front edge in the end. Held
    // at the top, the vase would have its foot elsewhere, yet it has to come onto the table.
    for (const float in : {.3f, .1f, .03f}) {
        MoveTo({2, top.max.y, top.min.z + in});
        EXPECT_TRUE(Stacking(Shown(vase)).RestsOn(Shown(table))) << in;
    }
    // Aside of the table the height of the hold counts again: the foot is straight below this
    // point.
    MoveTo({1.2f, held.y, 1.4f});
    EXPECT_LT(glm::distance(PlanOf(vase), Vec2(1.2f, 1.4f)), .1f);
    EXPECT_EQ(BoxOf(vase).min.y, 0);
    Lift();
}

TEST_F(FurnitureDragTest, In3DAVaseStaysOnItsWorktopBehindAHalfWallThatHidesItsFoot) {
    const auto plan = PlanOfRooms();
    const auto half = Make<Wall>(1.f, 1.2f, .1f);
    // 1.2 m high, between the camera and the cabinet. The finger's line to the vase's foot is cut
    // by it, but that must not bring the vase before the half wall.
    half->SetStartEnd({1, 1.6f}, {3, 1.6f});
    plan->building->Levels()[0]->Walls().Add(half);
    Open3D(plan);
    Look({2, 1.65f, .3f}, {2, 1, 3.9f});
    const auto cabinet = Put(kBase, Floor(), {2, 2.4f});
    const auto vase = Put("102", Floor(), {2, 2.4f}, 0, cabinet->Height());
    const Vec3 held = BoxOf(vase).Center() + kUp * (BoxOf(vase).Size().y * .45f);
    // A small move to the right. The vase has to stay at the worktop's height and about 0.1 m
    // further on.
    Take(vase, held), MoveTo(held + kRight * .1f), Lift();
    EXPECT_NEAR(vase->PlaneOffset(), cabinet->Height(), .02f);
    EXPECT_LT(glm::distance(PlanOf(vase), Vec2(2.1f, 2.4f)), .2f);
}

TEST_F(FurnitureDragTest, In3DAmongAllRoomsAFingerOnAWallMeansWhatIsBelowItThere) {
    constexpr char kVase[] = "102", kWallShelf[] = "875";
    Open3D(PlanOfRooms(2));
    // With the level as the view both rooms are open, and the wall between them can be passed. A
    // finger on its face still has to mean this side.
    BaseEditorView::Current()->SetViewRoom(BaseEditorView::ViewLevel());
    driver.Seconds(1);
    Look({.6f, 1.8f, .8f}, {3.9f, 1, 2.4f});
    auto* room = RoomSearch::GetRoomByPosition({2, 0, 2}, *BaseEditorView::ViewLevel());
    const auto vase = Put(kVase, *room->GetRoom().Floor(), {1.8f, 1.8f});
    for (const auto& side : room->WallSides())
        if (auto* face = AbstractController::For<WallSideController>(side.Get()); face && face->Normal().x > .9f)
            Put(kWallShelf, face->Plain(), face->ProjectTo2D({3.9f, 1.2f, 2.4f}));
    Take(vase);
    // The shelf is at 1.2 m. From a finger above it the vase comes onto the shelf; from one at 0.8
    // it goes below it, and up again.
    for (const auto& [height, isOnShelf] : {std::pair(1.8f, true), {.8f, false}, {1.6f, true}}) {
        MoveTo({3.9f, height, 2.4f}, 1);
        EXPECT_NEAR(BoxOf(vase).max.x, 3.9f, .002f) << height;
        EXPECT_NEAR(PlanOf(vase).y, 2.4f, .15f) << height;
        EXPECT_EQ(BoxOf(vase).min.y > 1, isOnShelf) << height;
    }
    Lift();
}

TEST_F(FurnitureDragTest, In3DAWardrobeHeldAboveTheHorizonMovesWithoutAJump) {
    Open3D();
    Look({2, 1.6f, .3f}, {2, 1.2f, 4});
    const auto wardrobe = Put(kWardrobe, Floor(), {2, 3}, 180);
    // The camera is at 1.6 m and the hold at 1.8, so the line from the eye through the finger
    // rises and never meets the floor. The way has to be found from the held point instead: 0.4 m
    // to the right.
    const Vec3 held(2.1f, 1.8f, BoxOf(wardrobe).min.z);
    Take(wardrobe, held), MoveTo(held + Vec3(.4f, 0, 0)), Lift();
    EXPECT_LT(glm::distance(Vec2(wardrobe->Position()), Vec2(2.4f, 3)), .1f) << wardrobe->Position().ToString();
}

TEST_F(FurnitureDragTest, CeilingLampsLineUpWithEachOtherAndWithTheMiddle) {
    Open3D();
    Look({2, 1, .3f}, {2, 3, 2.5f});
    Put(kPendant, *RoomNumber().Ceiling(), {-3.1f, 3.2f});
    const auto lamp = Put(kPendant, *RoomNumber().Ceiling(), {-1, 2.5f});
    // Near the lower end of the lamp, where the finger can touch it from below.
    const Vec3 held = BoxOf(lamp).min + BoxOf(lamp).Size() * Vec3(.5f, .1f, .5f);
    Take(lamp, held);
    Session().input->BeginAdding(lamp, {.position = finger});
    Session().input->DragAdded({.position = PixelsOf({2.03f, 3, 3.17f})}, true);
    // On the ceiling x is negative, so the finger at 2.03 means -2.03. That becomes -2, the room's
    // middle, and 3.17 becomes 3.2, the line of the other lamp.
    EXPECT_AT(Shown(lamp).ShownPlacement().point, -2, 3.2f);
    Lift();
}

TEST_F(FurnitureDragTest, WhatWasTypedToHangBelowTheCeilingDoesSoAfterADrag) {
    Open3D();
    Look({2, 1, .3f}, {2, 3, 2.5f});
    for (const char* id : {kBeam, kPendant}) {
        const auto item = Put(id, *RoomNumber().Ceiling(), {-2, 2});
        // A typed distance from the ceiling. Unlike the offset of something that is carried, it
        // has to outlast a move to another place.
        Change([&] { Shown(item).SetLength(.4f, IChangeLengthController::PlaneOffset); });
        const Vec3 held = BoxOf(item).Center();
        Take(item), MoveTo(held + Vec3(.1f, 0, .7f)), Lift();
        EXPECT_GT(item->Position().Y, 2.3f) << id;
        EXPECT_NEAR(item->PlaneOffset(), .4f, .001f) << id;
        // Takes it away, so that the next kind has the same empty ceiling.
        Change([&] { RoomNumber().Ceiling()->Furniture().Remove(item); });
    }
}

// ---- On walls ----

TEST_F(FurnitureDragTest, In3DAPictureGoesRoundACornerAndStaysOnItsWall) {
    Open3D();
    Look({.5f, 1.5f, .5f}, {3.9f, 1.5f, 3.9f});
    const auto picture = Put(kPicture, Face(kForward).Side(), {0, 1.2f});
    // The finger is above the ceiling at 3 m, and the picture's upper edge stops there.
    Take(picture), MoveTo({2.5f, 3.2f, 3.87f});
    EXPECT_NEAR(BoxOf(picture).max.y, 3, .001f);

    // Slowly through the corner: it changes walls once.
    int changes = 0;
    // First x goes from 3.4 to 3.9 along the far wall, then z from 3.9 to 2.9 along the right one,
    // one centimetre a frame. A picture that trembled between the walls would change more than
    // once.
    for (float way = -.5f; way < 1; way += .01f) {
        const auto* was = Shown(picture).ShownPlacement().plain.Get();
        MoveTo({3.9f + std::min(way, 0.f), 1.5f, 3.9f - std::max(way, 0.f)}, 1);
        changes += Shown(picture).ShownPlacement().plain.Get() != was;
    }
    EXPECT_EQ(changes, 1);
    EXPECT_LT(glm::distance(PixelsOf(BoxOf(picture).Center()), finger), 6);
    Lift();
    EXPECT_TRUE(Face(kRight).Side().Furniture().Contains(picture));
    EXPECT_TRUE(Shown(picture).IsSelected());
    ExpectOneStep();
}

TEST_F(FurnitureDragTest, APictureKeepsWithinItsWallOrReachesEquallyFarIntoBothNeighbours) {
    OpenPlan();
    // The wall has 3.8 m. A picture of 3.7 m can move by 0.05 to each side; one of 3.86 m can't
    // fit and has to stay in the middle, reaching 0.03 into each neighbour.
    const struct { float width, turn, slack; } cases[] = {{3.7f, 0, .05f}, {3.86f, 0, 0}, {3.86f, 90, 0}};
    for (const auto& [width, turn, slack] : cases) {
        SCOPED_TRACE(Concat(width, " m wide, turned by ", turn));
        const auto picture = Put(kPicture, Face(kForward).Side(), {0, 1.2f}, turn);
        const Vec3 size = BoxOf(picture).Size();
        // The scale is along the picture's own axes. Turned by 90 degrees, it is its y that lies
        // along the wall.
        Change([&] { picture->SetScale(turn == 0 ? Vec3(width / size.x, 1, 1) : Vec3(1, width / size.x, 1)); });
        const Vec3 toMiddle = kRight * (2 - BoxOf(picture).Center().x);
        // Scaling may shift the middle of the box, so the picture is centred by the distance that
        // is left, turned into the wall's coordinates.
        Change([&] { picture->SetPosition(Shown(picture).DomainPlacement().MovedBy(toMiddle).point); });
        for (const float way : {-.6f, .6f}) {
            const Vec3 held = BoxOf(picture).Center();
            Take(picture), MoveTo(held + kRight * way), Lift();
            EXPECT_NEAR(BoxOf(picture).Center().x, 2 + (way < 0 ? -slack : slack), .003f);
        }
        Change([&] { Face(kForward).Side().Furniture().Remove(picture); });
    }
}

TEST_F(FurnitureDragTest, APictureThatIsHeldByWhatReachesBeyondItsWallStaysThere) {
    const auto plan = PlanOfRooms();
    const auto free = Make<Wall>(1.f, 3.f, .2f);
    free->SetStartEnd({1, 2}, {3, 2});
    plan->building->Levels()[0]->Walls().Add(free);
    Open3D(plan);
    Look({2, 1.5f, .2f}, {2, 1.3f, 4});
    auto* wall = AbstractController::For<WallController>(free.Get());
    // The face that the camera at z = 0.2 sees; as in Face(), its normal points into the wall.
    auto* face = wall->Front()->Normal().z > 0 ? wall->Front() : wall->Back();
    const auto picture = Put(kPicture, face->Side(), {0, 1.2f});
    // The wall is 2 m long and the picture 2.4 m wide, so 0.2 m stand out at each end.
    Change([&] { picture->SetScale({2.4f / BoxOf(picture).Size().x, 1, 1}); });
    const Vec3 toMiddle = kRight * (2 - BoxOf(picture).Center().x);
    Change([&] { picture->SetPosition(Shown(picture).DomainPlacement().MovedBy(toMiddle).point); });
    // 1.15 m from the middle, where there is picture but no longer wall. The finger thus points
    // past the wall, at what is behind it, and the picture must not go there.
    const Vec3 held = BoxOf(picture).Center() + kRight * 1.15f;
    Take(picture, held), MoveTo(held - kUp * .2f), Lift();
    EXPECT_TRUE(face->Side().Furniture().Contains(picture));
    EXPECT_NEAR(BoxOf(picture).Center().x, 2, .01f);
}

TEST_F(FurnitureDragTest, SeenFromTheFrontThingsStayUnderTheFingerAndOnTheirWall) {
    Open3D();
    WallSideController& face = Face(kForward);
    const struct {
        Ref<Furniture> item;
        bool rises;
    } cases[] = {{Put(kPicture, face.Side(), {-1.2f, 1.5f}), true},
                 {Put(kWindow, face.Side(), {0, 1.1f}), true},
                 {Put(kBase, face.Side(), {-1.3f, 0}), false}};
    // Shows the wall itself from the front. The camera then moves, hence the two seconds before
    // pixels are computed.
    ShowPlan(&face.Plain());
    driver.Seconds(2);
    for (const auto& [item, rises] : cases) {
        SCOPED_TRACE(item->Info()->id);
        const Point from = item->Position();
        const Vec3 held = BoxOf(item).Center();
        Take(item);
        MoveTo(held + face.Right() * .3f + kUp * .2f);
        Lift();
        // A cabinet stands on the floor, so it takes only the 0.3 m to the side; the picture and
        // the window also the 0.2 m upwards.
        EXPECT_AT(item->Position(), from.X + .3f, from.Y + (rises ? .2f : 0));
        ExpectOneStep();

        Take(item);
        // 2.3 is beyond the wall's end at 1.9. The right edge has to stop there, and the item must
        // not change to the next wall.
        MoveTo(face.ProjectTo3D({2.3f, 1.5f}));
        Lift();
        EXPECT_EQ(Shown(item).ParentPlain(), &face);
        EXPECT_NEAR(item->Position().X + item->Width() / 2, 1.9f, .06f);
        Session().History().Undo();
    }
}

TEST_F(FurnitureDragTest, WallCabinetsFindTheirHeightAndEachOther) {
    Open3D();
    Look({2, 1.5f, .5f}, {2, 1.5f, 4});
    const auto first = Put(kUpper, Face(kForward).Side(), {-1, 1.6f}),
               second = Put(kUpper, Face(kForward).Side(), {1, 1});
    const Box other = BoxOf(first), own = BoxOf(second);
    const Vec3 held(own.Center().x, own.Center().y, own.min.z);
    // From 1 m up by 0.38 would be 1.38, which becomes 1.35.
    Take(second, held), MoveTo(held + kUp * .38f);
    EXPECT_NEAR(BoxOf(second).min.y, 1.35f, 1e-4f);
    // Up by 0.56 to 1.56 and within 0.04 m of the first cabinet: it takes over the height of that
    // one, 1.6, and closes the gap.
    MoveTo(held + Vec3(other.max.x - own.min.x + .04f, .56f, 0)), Lift();
    EXPECT_NEAR(second->Position().Y, 1.6f, 1e-4f);
    EXPECT_NEAR(BoxOf(second).min.x, other.max.x, 1e-4f);
}

TEST_F(FurnitureDragTest, CabinetsChangePlacesAlsoWhenTheFingerLiftsWhileTheySlide) {
    OpenPlan();
    std::vector<Ref<Furniture>> row;
    for (int i = 0; i < 3; i++) row.push_back(Put(kBase, Face(kForward).Side(), {float(i - 1) * .61f, 0}));
    // Only three frames, so the others are still sliding when the finger lifts. What is stored has
    // to be their final places: the dragged one in the middle, the next one where it was.
    Take(row[0]), MoveTo({2.03f, 0, 3.6f}, 3), Lift();
    EXPECT_AT(row[1]->Position(), -.61f, 0);
    EXPECT_AT(row[0]->Position(), 0, 0);
    EXPECT_AT(row[2]->Position(), .61f, 0);
    ExpectOneStep();

    // Pulled off the wall, it leaves the row as it was.
    Take(row[0]), MoveTo(2.6f, 3.6f), driver.Seconds(1);
    EXPECT_NEAR(PlanOf(row[2]).x, 2, .012f);
    MoveTo(2.6f, 2), driver.Seconds(1), Lift();
    EXPECT_NEAR(PlanOf(row[2]).x, 2.61f, .012f);
    EXPECT_TRUE(Floor().Furniture().Contains(row[0]));
}

TEST_F(FurnitureDragTest, InThePlanACabinetGoesRoundTheCornerOffTheWallAndBackWithoutTrembling) {
    OpenPlan();
    const auto cabinet = Put(kBase, Face(kForward).Side(), {0, 0});
    Take(cabinet), MoveTo(3.6f, 3.6f), MoveTo(3.6f, 2);
    EXPECT_NEAR(BoxOf(cabinet).max.x, 3.9f, .002f);
    EXPECT_NEAR(PlanOf(cabinet).y, 2, .012f);

    std::vector<bool> isOnWall{true};
    for (int i = 0; i <= 300; i++) {
        // From 3.7 to 2.2 and back by a centimetre a frame, with 0.02 m more in every second one,
        // like a finger that trembles. Where the cabinet leaves the wall and where it comes back
        // must be apart, or it would flip with the finger.
        MoveTo({2.2f + std::abs(float(i - 150)) / 100 + (i % 2 ? .02f : 0), 0, 2}, 1);
        // Notes only changes, so the list is the sequence of states: on the wall, off it, on it
        // again.
        if (Shown(cabinet).ShownPlacement().IsOnWall() != isOnWall.back()) isOnWall.push_back(!isOnWall.back());
        // An even frame without the added 0.02 m, at the turning point: off the wall the cabinet
        // is exactly under the finger.
        if (i == 150) EXPECT_AT(PlanOf(cabinet), 2.2f, 2);
    }
    EXPECT_EQ(isOnWall, (std::vector{true, false, true}));
    Lift();
    EXPECT_TRUE(Face(kRight).Side().Furniture().Contains(cabinet));
    EXPECT_EQ(cabinet->Rotation(), 0);
    ExpectOneStep();

    // As it comes off a wall it turns its back to the next one.
    Take(cabinet), MoveTo(2, 2), MoveTo(2, 4), Lift();
    EXPECT_TRUE(Face(kForward).Side().Furniture().Contains(cabinet));
}

TEST_F(FurnitureDragTest, ACabinetThatStoodFreeTurnsItsBackToWhicheverWallItIsPulledTo) {
    for (const bool is3D : {false, true}) {
        is3D ? Open3D() : OpenPlan();
        if (is3D) Look({1.2f, 2.6f, .2f}, {2.6f, .2f, 3});
        for (const Vec3 way : {kForward, kRight}) {
            const auto cabinet = Put(kBase, Floor(), {2, 2});
            // Two metres towards the wall, to its middle line. The cabinet faces as it was put, so
            // for the right wall it has to turn by a quarter.
            Take(cabinet), MoveTo(Vec3(2, .45f, 2) + way * 2.f), driver.Seconds(.5f), Lift();
            EXPECT_TRUE(Face(way).Side().Furniture().Contains(cabinet)) << is3D << way.x;
            ExpectOneStep();
        }
        // Nor has one been put with its side to a wall that was let go a hand's breadth or two before it.
        for (const float x : {3.35f, 3.49f}) {
            const auto dropped = Put(kBase, Floor(), {x, 2});
            Take(dropped), MoveTo(Vec3(x + .3f, .45f, 2)), driver.Seconds(.5f), Lift();
            EXPECT_TRUE(Face(kRight).Side().Furniture().Contains(dropped)) << is3D << x;
        }
        // One with its side at a wall ends a row that stands out into the room.
        for (const float x : {3.59f, 3.52f}) {  // there may be a filler between them
            const auto last = Put(kBase, Floor(), {x, 1.2f});
            Take(last), MoveTo(Vec3(x, .45f, 1.6f)), Lift();
            EXPECT_TRUE(Floor().Furniture().Contains(last)) << is3D << x;
            EXPECT_EQ(last->Rotation(), 0);
            // Without a replacement this removes the cabinet, so the next case has the same free
            // wall.
            Change([&] { ProjectHelper::ReplaceFurnitureInProject(last, nullptr, FirstLevel()); });
        }
    }
}

TEST_F(FurnitureDragTest, InACornerACabinetTurnsItsBackToTheWallToWhichItIsPulled) {
    OpenPlan();
    for (const Vec3 way : {kForward, kRight, -kForward, -kRight})
        for (const float side : {-1.f, 1.f}) {
            const auto cabinet = Put(kBase, Floor(), {2, 2});
            // `beside` is at right angles to `way`: for kForward it is to the right or left, for
            // kRight ahead or back.
            const Vec3 half = BoxOf(cabinet).Size() / 2.f, beside = side * Vec3(way.z, 0, way.x);
            const Vec3 corner = Vec3(2, 0, 2) + (way + beside) * 1.9f;
            // The cabinet touches the wall that is meant and ends 0.07 m short of the other one.
            // This small difference has to decide, also after a jump of a single frame.
            const Vec3 held = corner - (way + beside) * half - beside * .07f;
            Take(cabinet, Vec3(2, 0, 2)), MoveTo(held, 1), Lift();
            EXPECT_TRUE(Face(way).Side().Furniture().Contains(cabinet)) << way.x << way.z << side;
            Change([&] { ProjectHelper::ReplaceFurnitureInProject(cabinet, nullptr, FirstLevel()); });
        }
}

TEST_F(FurnitureDragTest, In3DACubeClimbsAWallAndLiesFlushWithTheCeiling) {
    Open3D();
    Look({2, 1.6f, .3f}, {2, 1.4f, 4});
    const auto cube = Put(kCube, Floor(), {2, 3});
    Change([&] { Shown(cube).SetUserDimensions(Vec3(.4f)); });
    // Held at its front, 0.2 m before its middle. The back would be at 3.84 and comes to the
    // wall's face at 3.9.
    Take(cube, Vec3(2, .2f, 2.8f)), MoveTo({2, .2f, 3.44f});
    EXPECT_NEAR(BoxOf(cube).max.z, 3.9f, .001f);
    // It stands on the floor still, but already knows the wall as its neighbour.
    EXPECT_EQ(Shown(cube).NeighbourPlane(), &Face(kForward));
    // The hold was at half its height, so the top would be at 2.93; it is drawn to the ceiling at
    // 3. Off the floor, the cube becomes furniture of the wall.
    MoveTo({2, 2.73f, 3.5f}, 30), Lift();
    EXPECT_TRUE(Face(kForward).Side().Furniture().Contains(cube));
    EXPECT_NEAR(BoxOf(cube).max.y, 3, .001f);
    ExpectOneStep();
}

TEST_F(FurnitureDragTest, ACabinetGoesToTheFreedPlaceAndTheOthersTakeAlongWhatStandsOnThem) {
    OpenPlan();
    std::vector<Ref<Furniture>> row;
    for (int i = 0; i < 3; i++) row.push_back(Put(kBase, Face(kForward).Side(), {float(i - 1) * .61f, 0}));
    std::vector<Ref<Furniture>> vases;
    for (const float x : {1.4f, 2.f}) {
        vases.push_back(Put("102", Floor(), {.5f, .5f}));
        // Brings the vases onto the first two cabinets by dragging, so that they are carried like
        // those of a person.
        Take(vases.back()), MoveTo(x, 3.6f), Lift();
        EXPECT_GT(vases.back()->PlaneOffset(), .8f);
    }
    // Held low at the front edge of the worktop and not at the vase. The two cabinets change
    // places, and each vase goes with its own: the first to 2, the second to 1.39.
    Take(row[0], Vec3(1.2f, .9f, 3.5f)), MoveTo({1.95f, 0, 3.5f}), driver.Seconds(1), Lift();
    EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
    EXPECT_NEAR(PlanOf(vases[0]).x, 2, .03f);
    EXPECT_NEAR(PlanOf(vases[1]).x, 2 - .61f, .03f);
    ExpectOneStep();
}

TEST_F(FurnitureDragTest, CabinetsThatStandOnTheFloorBeforeTheirWallAreARowToo) {
    const auto putRow = [&] {
        std::vector<Ref<Furniture>> row;
        // Turned by 180 degrees with the backs near the far wall, but on the floor's list and not
        // on the wall's.
        for (int i = 0; i < 3; i++) row.push_back(Put(kBase, Floor(), {2 + float(i - 1) * .61f, 3.58f}, 180));
        return row;
    };
    Open3D();
    Look({2, 1.7f, .3f}, {2, .8f, 4});
    auto row = putRow();
    // The finger slides down the fronts, too.
    Take(row[0], Vec3(1.39f, .8f, 3.27f)), MoveTo({1.95f, .3f, 3.27f}, 4), driver.Seconds(1), Lift();
    EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
    EXPECT_NEAR(PlanOf(row[0]).x, 2, .03f);
    EXPECT_NEAR(PlanOf(row[1]).x, 1.39f, .03f);
    EXPECT_NEAR(PlanOf(row[0]).y, PlanOf(row[1]).y, .03f);
    ExpectOneStep();

    // However fast it is pulled away, it turns its back to the wall to which it comes.
    OpenPlan();
    row = putRow();
    // One frame to the middle and two to the near wall. There a heading of 0 is right, so the
    // cabinet has to turn by half, however few frames it gets.
    Take(row[1]), MoveTo({2, 0, 2}, 1), MoveTo({2, 0, .4f}, 2), Lift();
    EXPECT_LT(AngleApart(Shown(row[1]).DomainPlacement().Heading(), 0), 1);
    EXPECT_NEAR(BoxOf(row[1]).min.z, .1f, .01f);
    ExpectOneStep();
}

TEST_F(FurnitureDragTest, ARowOfCabinetsGoesOnOverAllPiecesOfItsWall) {
    for (const bool isOnWall : {true, false}) {
        OpenPlan(PlanWithWallInPieces());
        std::vector<Ref<Furniture>> row;
        // Middles 0.61 m apart. The wall's pieces meet at x = 3, so two cabinets belong to the
        // long piece and the last to the short one.
        for (const float x : {2.37f, 2.98f, 3.59f}) {
            WallSideController* piece = &ShortPiece();
            for (const auto& side : RoomShown().WallSides())
                if (auto* face = AbstractController::For<WallSideController>(side.Get());
                    x < 3 && face->Normal().z > .9f && face != &ShortPiece())
                    piece = face;
            row.push_back(isOnWall ? Put(kBase, piece->Side(), piece->ProjectTo2D({x, 0, 3.9f}))
                                   : Put(kBase, Floor(), {x, 3.58f}, 180));
        }
        // The first goes to the end of the row, and the others move one place to the left: from
        // 2.98 to 2.37 and from 3.59 to 2.98, over the point where the pieces meet.
        Take(row[0]), MoveTo(3.6f, 3.6f), driver.Seconds(1), Lift();
        EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "") << isOnWall;
        EXPECT_NEAR(PlanOf(row[0]).x, 3.59f, .02f);
        EXPECT_NEAR(PlanOf(row[1]).x, 2.37f, .02f);
        EXPECT_NEAR(PlanOf(row[2]).x, 2.98f, .02f);
        EXPECT_TRUE(ShortPiece().Side().Furniture().Contains(row[0]));
        EXPECT_FALSE(ShortPiece().Side().Furniture().Contains(row[2])) << "it has come to the next piece";
        ExpectOneStep();
    }
}

TEST_F(FurnitureDragTest, ACabinetGoesByItselfNeitherBeforeADoorNorIntoAWashingMachine) {
    constexpr char kWashingMachine[] = "351";
    // World x for the row, the door, the washing machine, the finger and the expected middle. A
    // zero means that the case has no door or no machine.
    const struct {
        std::vector<float> row;
        float door, machine, to, end;
    } cases[] = {{{1.11f, 1.72f, 2.33f}, 3.1f, 0, 2.4f, 2.345f},
                 {{.405f, 1.015f, 2.77f}, 0, 2.15f, 2.7f, 3.38f},
                 {{}, 0, 2.15f, 2.55f, 2.75f},
                 {{}, 0, 2.15f, 2.4f, 2.75f},
                 {{3.37f}, 0, 2.15f, 2.4f, 2.76f},
                 {{}, 1, 0, .45f, .45f},
                 {{1.54f, 2.76f, 3.37f}, 0, 2.15f, 1.85f, .93f},
                 {{2.535f, 3.145f}, 0, 1.9f, 2.15f, 1.295f}};
    for (const auto& [row, door, machine, to, end] : cases) {
        OpenPlan();
        WallSide& wall = Face(kForward).Side();
        // On the far wall x counts from its middle, which is at 2 in the room.
        for (const float x : row) Put(kBase, wall, {x - 2, 0});
        if (door > 0) Put(kDoor, wall, {door - 2, 0});
        if (machine > 0) Put(kWashingMachine, Floor(), {machine, 3.58f}, 180);
        const auto item = Put(kBase, Floor(), {2, 2});
        // The second lets the others finish moving. The expected middle may be far from the
        // finger, as with 1.85 and 0.93, where the near places have no room.
        Take(item), MoveTo(to, 3.6f), driver.Seconds(1), Lift();
        EXPECT_NEAR(PlanOf(item).x, end, .02f) << to;
        EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "") << to;
    }
}

TEST_F(FurnitureDragTest, AWallCabinetAboveAWashingMachineStaysBesideTheDoor) {
    OpenPlan();
    WallSideController& face = Face(kForward);
    const WallHole hole = WallSideController::HoleOf(*Put(kDoor, face.Side(), {1, 0}).As<Opening>());
    // Which of the hole's ends is the left one in the room depends on the face, so the smaller x
    // of both is taken.
    const float door = std::min(face.ProjectTo3D({hole.left, 0}).x, face.ProjectTo3D({hole.right, 0}).x);
    Put("351", Floor(), {door - .31f, 3.58f}, 180);
    const auto upper = Put(kUpper, face.Side(), {-1.2f, 1.4f});
    // The cabinet is 0.61 m wide, so with its middle 0.2 m before the door it would cover the door
    // by 0.1 m. The machine below must not push it further that way.
    Take(upper), MoveTo(door - .2f, 3.7f), driver.Seconds(1), Lift();
    EXPECT_LT(BoxOf(upper).max.x, door + .01f);
}

// The others move along by less than it would have to go past them.
TEST_F(FurnitureDragTest, ACabinetThatIsLetGoInALongRowStaysThereAndLeavesTheNextWallsDoorFree) {
    OpenPlan();
    // The row leaves 0.4 m at the left and 0.96 m at the right. There is room for one more, but
    // only if the others move.
    for (const float x : {.805f, 1.415f, 2.025f, 2.635f}) Put(kBase, Face(kForward).Side(), {x - 2, 0});
    const auto item = Put(kBase, Floor(), {2, 2});
    Take(item), MoveTo(1.1f, 3.6f), driver.Seconds(1), Lift();
    // The item stays about where the finger let it go instead of at the free end of the row.
    EXPECT_NEAR(PlanOf(item).x, 1.1f, .1f);
    EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");

    OpenPlan();
    for (const float x : {1.61f, 2.22f, 2.83f}) Put(kBase, Face(kForward).Side(), {x - 2, 0});
    WallSideController& left = Face(-kRight);
    // Makes the door of the left wall open into this room, close to the corner. Its leaf then
    // needs a part of the floor that the row could otherwise move into.
    Put(kDoor, left.Side(), left.ProjectTo2D({.1f, 0, 3.3f})).As<Opening>()->SetOpenOutside(!left.IsFront());
    const auto other = Put(kBase, Floor(), {2, 2});
    Take(other), MoveTo(1.9f, 3.6f), driver.Seconds(1), Lift();
    // Every area of a leaf against every area of what is at the walls: the row may use the space
    // at the left only as far as the door can still open.
    for (const FurnitureArea& leaf : RoomObstacles::In(RoomShown(), RoomObstacles::Leaves))
        for (const FurnitureArea& cabinet : RoomObstacles::In(RoomShown(), RoomObstacles::OnWalls))
            EXPECT_FALSE(leaf.IntersectsWith(cabinet)) << cabinet.position.x;
}

TEST_F(FurnitureDragTest, ACabinetThatGrowsStaysBesideWhatIsNoCabinet) {
    constexpr char kMicrowave[] = "503", kArch[] = "592", kPassage[] = "593", kNiche[] = "594";
    OpenPlan();
    WallSide& wall = Face(kForward).Side();
    std::vector<Ref<Furniture>> row;
    for (const float x : {.405f, 1.015f, 1.625f}) row.push_back(Put(kBase, wall, {x - 2, 0}));
    // Stands on the middle cabinet. It is above the row and not a part of it, so it must not stop
    // the cabinet's neighbours.
    Put(kMicrowave, Floor(), {1.015f, 3.6f}, 180, .9f);
    Change([&] { Shown(row[0]).SetLength(.76f, IChangeLengthController::Length); });
    // The left side stays at the wall: 0.1 + 0.76 / 2 = 0.48.
    EXPECT_NEAR(PlanOf(row[0]).x, .48f, .01f);

    // Also a gap is one; a hatch or a niche isn't.
    const struct {
        const char* id;
        float y;
        // Whether one can walk through it. The same opening counts as a doorway when its foot is
        // near the floor and not when it is 2 m up.
        bool isPassage;
    } openings[] = {{kArch, 0, true}, {kPassage, 1.05f, true}, {kPassage, 2, false}, {kNiche, 1.5f, false}};
    for (const auto& [id, y, isPassage] : openings) {
        SCOPED_TRACE(Concat(id, " ", y));
        OpenPlan();
        WallSide& face = Face(kForward).Side();
        Put(id, face, {.5f, y});
        EXPECT_EQ(RoomObstacles::In(RoomShown(), RoomObstacles::Doorways).size(), isPassage ? 1u : 0u);
        const auto counter = Put(kBase, face, {.4f, 0});
        Change([&] { Shown(counter).SetLength(.5f, IChangeLengthController::Length); });
        // Made narrower, the counter must not slide towards or away from the passage, as a row
        // would do to close the gap.
        if (isPassage) EXPECT_NEAR(PlanOf(counter).x, 2.4f, .01f);
    }
}

TEST_F(FurnitureDragTest, WhatIsLetGoAmongCabinetsEndsInNoneOfThem) {
    constexpr char kWide[] = "h90-w76-d61-base-doors", kHood[] = "514";
    // Six cabinets of 0.61 m take 3.66 of the wall's 3.8 m, so there is no room for a seventh.
    const std::vector<float> full{.41f, 1.02f, 1.63f, 2.24f, 2.85f, 3.46f};
    const struct {
        const char* what;
        const char* id;
        // Where the item is put, where the finger takes it and where it has to end, as x and z in
        // the room.
        Vec2 from, to, end;
        std::vector<float> row;
        float onLeftWall = 0;
    } cases[] = {
        {"a wide one comes to the end of its row", kWide, {1.7f, 3.59f}, {.4f, 3.59f}, {.48f, 3.59f}, {.405f, 1.015f}},
        {"out of a full row it returns", kBase, {2, 2}, {2, 3.6f}, {2, 2}, full},
        {"beside the other wall's row, where they move along",
         kBase,
         {2, 2},
         {1.1f, 3.6f},
         {1.015f, 3.595f},
         {1.5f, 2.11f, 2.72f, 3.33f},
         3.21f},
        {"short of its wall into the row there", kBase, {2, 2}, {2.2f, 3.3f}, {2.2f, 3.595f}, {1.5f, 2.11f, 2.72f}},
        {"only a little in it out of that", kBase, {2, 2}, {2.2f, 3.1f}, {2.2f, 2.985f}, {1.5f, 2.11f, 2.72f}},
        {"a hood comes beside wall cabinets", kHood, {.6f, 3.65f}, {2.2f, 3.65f}, {2.61f, 3.65f}, {1.39f, 2}},
    };
    for (const auto& each : cases) {
        OpenPlan();
        // Compares the pointers, which works because the table holds this very array and not a
        // copy of its text.
        const bool isHood = each.id == kHood;
        WallSide& wall = Face(kForward).Side();
        for (const float x : each.row) Put(isHood ? kUpper : kBase, wall, {x - 2, isHood ? 1.35f : 0});
        if (each.onLeftWall > 0) Put(kBase, Face(-kRight).Side(), Face(-kRight).ProjectTo2D({.1f, 0, each.onLeftWall}));
        // A start near the far wall means that the item hangs or stands on that wall; others begin
        // on the floor.
        const bool isOnFloor = each.from.y < 3;
        const auto item = isOnFloor ? Put(each.id, Floor(), {each.from.x, each.from.y})
                                    : Put(each.id, wall, {each.from.x - 2, isHood ? 1.5f : 0});
        const std::string was = Text();
        Take(item), MoveTo(each.to.x, each.to.y), driver.Seconds(1), Lift();
        EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "") << each.what;
        EXPECT_LT(glm::distance(PlanOf(item), each.end), .02f) << each.what << ": " << Point(PlanOf(item)).ToString();
        // An item that returns must leave the home exactly as it was, to the last digit. All
        // others are one step.
        if (each.end == each.from) EXPECT_TRUE(Text() == was) << each.what;
        else ExpectOneStep();
    }

    OpenPlan();
    WallSideController& left = Face(-kRight);
    Put(kHood, left.Side(), Point(left.ProjectTo2D({.1f, 0, 3.6f}).X, 1.5f));
    const auto upper = Put(kUpper, Face(kForward).Side(), {.5f, 1.35f});
    Take(upper), MoveTo(.4f, 3.7f), driver.Seconds(.3f), Lift();
    // The hood of the left wall reaches 0.5 m into the room, so the wall cabinet ends at 0.6 and
    // not at the corner.
    EXPECT_NEAR(BoxOf(upper).min.x, .6f, .01f) << "beside the hood of the other wall";

    OpenPlan();
    const auto alone = Put(kBase, Face(kForward).Side(), {0, 0});
    const int steps = Session().History().Count();
    Take(alone), MoveTo(2, 2), driver.Seconds(.3f), MoveTo(2, 3.6f), Lift();
    // The cabinet is where it was, so there must be nothing to undo, although it left its wall on
    // the way.
    EXPECT_EQ(Session().History().Count(), steps) << "off its wall and back";

    OpenPlan();
    for (const float x : full) Put(kBase, Face(kForward).Side(), {x - 2, 0});
    before = Text();
    // A new item has no place to return to when the row is full, so another has to be found for
    // it. `before` is set by hand, as TakeFromCatalog() doesn't do it.
    TakeFromCatalog(kBase, {2, 0, 2}), MoveTo(2, 3.6f), driver.Seconds(1), Lift();
    EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "") << "a new one";
    ExpectOneStep();
}

TEST_F(FurnitureDragTest, AmongAllRoomsNothingIsLeftInAWall) {
    Open3D(PlanOfRooms(2));
    BaseEditorView::Current()->SetViewRoom(BaseEditorView::ViewLevel());
    Look({4, 1.6f, .3f}, {4, 1.3f, 4});
    // The index of the left room: 1 if the first in the list is the right one, else 0.
    const auto picture = Put(kPicture, Face(kForward, RoomNumber(0).Center().x > 4).Side(), {1, 1.2f});
    Take(picture);
    for (const float x : {3.9f, 4.f, 4.1f}) {
        MoveTo({x, 1.5f, 3.9f});
        // The wall between the rooms reaches from 3.9 to 4.1. Wherever the finger is in it, the
        // picture has to be wholly on one side, already during the drag.
        EXPECT_TRUE(BoxOf(picture).max.x < 3.91f || BoxOf(picture).min.x > 4.09f) << x;
    }
    Lift();
}

TEST_F(FurnitureDragTest, AmongAllRoomsWhatIsPushedToTheHouseFromOutsideStopsAtItsWall) {
    OpenPlan(PlanOfRooms(2));
    const auto fence = ProjectHelper::CreateWall({0, -3}, {8, -3}, 1, .2f, nullptr, false, false);
    Change([&] { FirstLevel().Walls().Add(fence); });
    const auto table =
        Put(kTable, *RoomSearch::GetRoomByPosition({2, 0, 2}, *BaseEditorView::ViewLevel())->GetRoom().Floor(), {2, 2});
    // Out of the house through its near wall. From here the table is pushed back, so it meets the
    // wall from the other side.
    Take(table, Vec3(2, 0, 2)), MoveTo(2, -1.5f);
    EXPECT_AT(PlanOf(table), 2, -1.5f);
    // The outer face is at z = -0.1. The finger comes up to 0.05 m before the wall's middle, but
    // the table mustn't change to the inside.
    for (const float z : {-.3f, -.15f, -.05f}) {
        MoveTo(2, z);
        EXPECT_NEAR(BoxOf(table).max.z, -.1f, .001f) << z;
    }
    Lift();
    EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
}

TEST_F(FurnitureDragTest, FurnitureStopsAtAWallThatStandsInTheRoomOrPassesIt) {
    OpenPlan();
    const auto wall = ProjectHelper::CreateWall({1.5f, 2}, {2.5f, 2}, 1, .2f, nullptr, false, false);
    Change([&] { FirstLevel().Walls().Add(wall); });
    const auto chair = Put(kChair, Floor(), {2, 3});
    // The wall's faces are at 1.9 and 2.1. The first finger is just before it, the others are on
    // its faces; the chair may end on either side, but not in the wall.
    for (const float z : {2.2f, 1.9f, 2.1f}) {
        Take(chair), MoveTo(2, z), Lift();
        EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "") << z;
    }
}

TEST_F(FurnitureDragTest, FromTheCatalogThingsTurnTheirBacksToTheWallWhereTheyAreLetGo) {
    constexpr char kBasin[] = "321", kFridge[] = "511";
    for (const bool is3D : {false, true}) {
        is3D ? Open3D() : OpenPlan();
        if (is3D) Look({2, 1.6f, .2f}, {2, 1.2f, 4});
        for (const char* id : {kBasin, kFridge, kWardrobe}) {
            SCOPED_TRACE(id);
            TakeFromCatalog(id, {2, 0, 2});
            // Past the right wall, then through the middle, then to the left wall. A back that was
            // turned to the first wall must be turned again, so the heading at the end is 90.
            MoveTo(3.8f, 2.5f), MoveTo(2, 2.5f), MoveTo(.2f, 2.8f), driver.Seconds(.3f), Lift();
            const auto added = Session().selection->Get().As<Furniture>();
            EXPECT_LT(AngleApart(Shown(added).DomainPlacement().Heading(), 90), 1);
            EXPECT_NEAR(BoxOf(added).min.x, .1f, .03f);
            // Removed, so that the next kind finds an empty room.
            Change([&] { ProjectHelper::ReplaceFurnitureInProject(added, nullptr, FirstLevel()); });
        }
    }
}

TEST_F(FurnitureDragTest, FromTheCatalogThingsFaceAsTheFurnitureOntoWhichTheyAreLetGo) {
    struct Case {
        const char *thing, *carrier;
        Vec2 place;
        float rotation, height;
    };
    for (const bool is3D : {false, true})
        for (const auto& [thing, carrier, place, rotation, height] :
             {Case{"883", "882", {.33f, 2}, 90, .38f}, Case{"501", "500", {2, 2.6f}, 270, .9f},
              Case{"518", kBase, {3.58f, 2.5f}, 270, .9f}}) {
            SCOPED_TRACE(Concat(thing, " on ", carrier, is3D ? " in 3D" : " in the plan"));
            is3D ? Open3D() : OpenPlan();
            if (is3D) Look({2, 1.9f, .2f}, {2, 1, 4});
            Put(carrier, Floor(), place, rotation);
            TakeFromCatalog(thing, {2, 0, 1.5f});
            // The finger points at the carrier's top, which matters in 3D: at height 0 it would
            // point at the floor behind it.
            MoveTo({place.x, height, place.y}), driver.Seconds(.5f), Lift();
            const auto added = Session().selection->Get().As<Furniture>();
            EXPECT_NEAR(added->PlaneOffset(), height, .04f);
            EXPECT_LT(AngleApart(Shown(added).DomainPlacement().Heading(), rotation), 1);
            EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
        }
}

TEST_F(FurnitureDragTest, FromTheCatalogWhatCanBeAnywhereIsWhereItIsLetGo) {
    constexpr char kFloorMirror[] = "092", kSlope[] = "1495";
    const auto isPutAt = [&](const char* id, Vec2 wanted) {
        TakeFromCatalog(id, {1, 0, 3});
        // First to the middle, then to the place. Things that need no wall must not be drawn to
        // one or moved to a better place, hence at most 0.25 m off.
        MoveTo(2, 2), MoveTo(wanted.x, wanted.y), Lift();
        const Vec2 place = PlanOf(Session().selection->Get().As<Furniture>());
        EXPECT_LT(glm::distance(place, wanted), .25f) << id << " at " << place.x << ", " << place.y;
    };
    Open3D();
    Look({2, 1.6f, .2f}, {2, 1.2f, 4});
    for (const char* id : {kCube, kFloorMirror}) isPutAt(id, Vec2(2.5f));
    OpenPlan();
    for (const char* id : {kCube, kFloorMirror, kSlope}) isPutAt(id, Vec2(2.5f));
    // Near the far wall as well, where there would be something to be drawn to.
    isPutAt(kSlope, {2, 3.4f});
}

TEST_F(FurnitureDragTest, In3DWithAllRoomsShownAFridgeComesOffAWallWhoseBackOneSees) {
    Open3D(PlanOfRooms(2));
    BaseEditorView::Current()->SetViewRoom(BaseEditorView::ViewLevel());
    // The camera is outside the house, before the near wall, so one looks at the back of the wall
    // on which the fridge stands.
    Look({2, 4, -3}, {2, 0, 2});
    const auto fridge = Put("511", Face(-kForward, RoomNumber(0).Center().x > 4).Side(), {0, 0});
    // The finger points into the room over that wall. The fridge has to follow it and stand on the
    // floor there.
    Take(fridge), MoveTo(2, 2.5f), Lift();
    EXPECT_TRUE(Shown(fridge).DomainPlacement().IsOnFloor());
    EXPECT_GT(PlanOf(fridge).y, 1);
}

TEST_F(FurnitureDragTest, In3DWithAllRoomsShownACabinetStaysInItsRowAtAWallWhoseBackOneSees) {
    for (const bool isOnWall : {false, true}) {
        Open3D(PlanOfRooms(2));
        BaseEditorView::Current()->SetViewRoom(BaseEditorView::ViewLevel());
        Look({2, 3.5f, -2.5f}, {2, .5f, 1.5f});
        WallSide& wall = Face(-kForward, RoomNumber(0).Center().x > 4).Side();
        std::vector<Ref<Furniture>> row;
        for (const float x : {-.61f, 0.f, .61f})
            row.push_back(isOnWall ? Put(kBase, wall, {-x, 0}) : Put(kBase, Floor(), {2 + x, .42f}));
        // The finger goes 0.56 m along the row and 0.2 m into the room. Seen over the back of the
        // wall that must still count as a change of places, and the second cabinet comes to 1.39.
        Take(row[0], Vec3(1.39f, .9f, .5f)), MoveTo({1.95f, .9f, .7f}, 4), driver.Seconds(1), Lift();
        EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "") << isOnWall;
        EXPECT_NEAR(PlanOf(row[1]).x, 1.39f, .03f) << isOnWall;
    }
}

TEST_F(FurnitureDragTest, SeenFromStraightAboveNoWallCabinetIsMissing) {
    Open3D();
    std::vector<Ref<Furniture>> all;
    // One on each wall, so that each is looked at from another side.
    for (const Vec3 way : {kForward, kRight, -kForward, -kRight})
        all.push_back(Put(kUpper, Face(way).Side(), {0, 1.35f}));
    // Almost straight down and turned by 37 degrees. None of the walls faces the camera clearly,
    // and what hangs on them must not be hidden as if one saw the walls from behind.
    BaseEditorView::Current()->SetCamera({2, 9, 2}, FromEuler(89.9999f, 37, 0));
    driver.Frames(3);
    for (const auto& each : all) EXPECT_TRUE(Shown(each).Visible());
}

TEST_F(FurnitureDragTest, In3DABeamAboveOnesHeadIsSeen) {
    Open3D();
    const auto beam = Put(kBeam, *RoomNumber().Ceiling(), {-2, 1});
    // The camera is 0.5 m before the beam and looks level, so the beam is above the view's middle.
    // It still counts as visible.
    Look({2, 2.2f, .5f}, {2, 2.2f, 4});
    EXPECT_TRUE(Shown(beam).Visible());
}

// ---- Doors and windows ----

TEST_F(FurnitureDragTest, AFingerOnACurtainDragsItsWindow) {
    Open3D();
    Look({2, 1.5f, .5f}, {2, 1.5f, 4});
    const auto window = Put(kWindow, Face(kForward).Side(), {0, .8f}).As<Opening>();
    Add(kCurtains);
    // A point before the wall, on the curtain and beside the window's middle at x = 2.
    const Vec2 from = PixelsOf({1.35f, 1, 3.85f});
    driver.TapAt(from), driver.Seconds(1);
    // A curtain belongs to its window, so touching it selects that, and the drag by 0.3 m moves
    // the window.
    ASSERT_EQ(Session().selection->Get(), window);
    driver.DragFrom(from, PixelsOf({1.65f, 1, 3.85f}), 20), driver.Seconds(1);
    EXPECT_NEAR(window->Position().X, .3f, .05f);
}

TEST_F(FurnitureDragTest, ANicheIsNoDeeperThanTheWallWhereItIsLetGo) {
    OpenPlan();
    const auto niche = Put("594", Face(kForward).Side(), {0, 1});
    // Half a metre deep, more than the wall of 0.2 m. Letting go after a drag has to cut it to the
    // wall.
    Change([&] { niche->SetScale({1, 1, .5f / niche->Depth()}); });
    Take(niche, Vec3(2, 1, 4)), MoveTo({2.5f, 1, 4}), Lift();
    EXPECT_NEAR(niche->Position().X, .5f, .1f);
    EXPECT_NEAR(niche->Depth() * niche->Scale().z, .2f, .001f);
    ExpectOneStep();
}

TEST_F(FurnitureDragTest, AWindowTakesItsHoleItsCurtainAndItsStreetToAnotherWall) {
    Open3D();
    Look({.5f, 1.5f, .5f}, {3.9f, 1.5f, 3.9f});
    const auto window = Put(kWindow, Face(kForward).Side(), {0, .8f}).As<Opening>();
    Add(kCurtains);
    Change([&] { Face(kForward).Side().SetView(Make<MaterialData>(Color(1, 0, 0))); });
    // Up by 0.2 m on the same wall: the hole moves along during the drag, from a foot of 0.8 to
    // one of 1.
    Take(window, Vec3(2, 1.5f, 3.92f)), MoveTo({2.5f, 1.7f, 3.92f});
    EXPECT_NEAR(Face(kForward).Holes().at(0).foot, 1, .02f);
    MoveTo({3.92f, 1.5f, 2}, 30), Lift();
    EXPECT_TRUE(Face(kForward).Holes().empty());
    EXPECT_TRUE(Face(kRight).Side().Openings().Contains(window));
    // An opening is listed on both faces of its wall, so the far side of the new wall has to have
    // it, too.
    EXPECT_EQ(Face(kRight).Opposite()->Side().Openings().Count(), 1);
    // The finger ends at the middle of the right wall and as high as it began, so the window is at
    // (0, 0.8) there as before.
    EXPECT_LT(Point::Distance(window->Position(), {0, .8f}), .03f);
    // Its curtain and the view that was set for the old wall have come along.
    EXPECT_TRUE(window->Curtain() && Face(kRight).Side().View());
    ExpectOneStep();
}

TEST_F(FurnitureDragTest, InThePlanADoorOpensToTheSideThatItIsPulledTo) {
    OpenPlan();
    EditorHelper::SetEditRoomMode(true);
    Put(kDoor, Face(kForward).Side(), {0, 0});
    const auto drawn = [] {
        // The door is on both faces, once for each side. The one whose opening side fits its face
        // is the one that is drawn. After a change of sides that is another object, so the tests
        // below ask again each time.
        for (const auto* face : {&Face(kForward), Face(kForward).Opposite()})
            if (Opening* door = face->Side().Openings()[0]; door->OpenOutside() != face->IsFront())
                return Ref<Opening>(door);
        return Ref<Opening>();
    };
    Take(drawn(), Vec3(2, 0, 4));
    MoveTo(3.8f, 4.05f);
    EXPECT_NEAR(BoxOf(drawn()).max.x, 3.9f, .001f);
    for (const float z : {3.6f, 4.4f}) {
        // On either side of the wall's middle line at z = 4: the door belongs to the inner face
        // while the finger is inside and to the outer one when it is outside. It stays on the
        // floor in both cases.
        MoveTo(1.5f, z);
        EXPECT_EQ(Shown(drawn()).ParentPlain() == &Face(kForward), z < 4);
        EXPECT_NEAR(PlanOf(drawn()).x, 1.5f, .012f);
        EXPECT_EQ(drawn()->Position().Y, 0);
    }
    Lift();
    ExpectOneStep();
}

TEST_F(FurnitureDragTest, ADoorThatIsLetGoOverAWindowComesBesideItAndAWindowAboveADoor) {
    const auto holeOf = [](const Ref<Opening>& opening) { return WallSideController::HoleOf(*opening); };
    OpenPlan();
    EditorHelper::SetEditRoomMode(true);
    const auto window = Put(kWindow, Face(kForward).Side(), {1, .8f}).As<Opening>();
    const auto door = Put(kDoor, Face(kForward).Side(), {-1, 0}).As<Opening>();
    const Vec3 middle = BoxOf(window).Center();
    Take(door, Vec3(BoxOf(door).Center().x, 0, 4)), MoveTo(middle.x, 3.95f);
    // During the drag the door may be right over the window, so that it can get to its other side.
    EXPECT_LT(std::abs(door->Position().X - window->Position().X), .02f) << "it can be dragged past the window";
    Lift();
    // Only letting go settles it: the holes then touch without overlapping.
    EXPECT_NEAR(holeOf(door).right, holeOf(window).left, .002f);
    ExpectOneStep();
    const int steps = Session().History().Count();
    // 0.2 m towards the window, where there is no room. It goes back to where it was taken, and
    // this drag is no step.
    Take(door, Vec3(BoxOf(door).Center().x, 0, 4)), MoveTo(BoxOf(door).Center().x + .2f, 3.95f), Lift();
    EXPECT_EQ(Text(), before) << "it comes back";
    EXPECT_EQ(Session().History().Count(), steps) << "with nothing to undo";

    // Nor does one stay in another where the wall has no room for both.
    const auto wide = Put(kWindow, Face(kRight).Side(), {0, .8f}).As<Opening>();
    const WallHole narrow = holeOf(wide);
    // Makes the hole 3.4 m wide. Of the wall's 3.8 m the rest is too little for another window on
    // either side.
    Change([&] { wide->SetScale(wide->Scale() * Vec3(3.4f / (narrow.right - narrow.left), 1, 1)); });
    const std::string own = Text();
    Take(window, BoxOf(window).Center()), MoveTo(3.95f, 2), Lift();
    // With no room there the dragged window returns to its own wall, and nothing of the home has
    // changed.
    EXPECT_EQ(Text(), own);

    Open3D();
    Look({2, 1.5f, .5f}, {2, 1.5f, 4});
    const auto below = Put(kDoor, Face(kForward).Side(), {0, 0}).As<Opening>();
    const auto small = Put(kWindow, Face(kForward).Side(), {0, 2.4f}).As<Opening>();
    Change([&] { small->SetScale({.5f, .3f, 1}); });
    const Vec3 from = BoxOf(small).Center();
    // The way down is the distance between the window's foot and the door's top and 0.1 m more, so
    // they would overlap by 0.1. The window has to stop on the door's top and not be moved aside.
    Take(small, from), MoveTo(from - kUp * (holeOf(small).foot - holeOf(below).top + .1f)), Lift();
    EXPECT_NEAR(holeOf(small).foot, holeOf(below).top, .002f);
    EXPECT_NEAR(small->Position().X, 0, .05f);
}

TEST_F(FurnitureDragTest, SwitchesOnBothFacesMakeWayForADoorHoweverItComesOverThem) {
    OpenPlan(PlanOfRooms(2));
    EditorHelper::SetEditRoomMode(true);
    WallSideController &face = Face(kRight), &behind = *face.Opposite();
    const auto door = Put(kDoor, face.Side(), {-1, 0}).As<Opening>();
    const WallHole start = WallSideController::HoleOf(*door);
    const std::string flat = FurnitureCatalog::GetFurniture({"WallSwitch"}, false).at(0)->id;
    // Switches 0.06 m beside the hole, one on each face. The faces look opposite ways, so the same
    // place has the opposite x on the other one.
    const auto near = Put(flat, face.Side(), {start.right + .06f, 1.1f}),
               there = Put(flat, behind.Side(), {-start.right - .06f, 1.1f}),
               sign = Put(kPicture, face.Side(), {-1, 1.2f}), beside = Put(kPicture, face.Side(), {1.5f, 1.2f});
    // Tells whether the face's right is towards larger or smaller z in the room.
    const float along = face.Right().z;
    const auto frame = [&] { return HandleFrame::ForSize(Shown(door), *RoomShown().Floor()); };
    // Five ways by which the door's hole comes over the switches. Each returns the door that is
    // there afterwards, as replacing makes a new one.
    const std::pair<const char*, std::function<Ref<Opening>()>> ways[] = {
        {"dragged",
         [&] {
             const Vec3 from = BoxOf(door).Center();
             Take(door, Vec3(4, 0, from.z)), MoveTo(3.95f, from.z + .3f * along), Lift();
             return door;
         }},
        {"pulled wider",
         [&] {
             // The frame's own right need not be the face's right, so the handle on the side of
             // the switches is looked for.
             const float end = glm::dot(frame().At({1, 0}) - frame().At({-1, 0}), face.Right()) > 0 ? 1 : -1;
             const Vec3 handle = frame().At({end, 0});
             ResizeDrag drag(Shown(door), frame(), {end, 0}, PixelsOf(handle));
             drag.MoveTo(PixelsOf(handle + face.Right() * .3f)), drag.End(true);
             return door;
         }},
        {"typed wider",
         [&] {
             // 0.4 m wider is 0.2 m on each side if the middle stays, more than the 0.06 m to the
             // switches.
             Shown(door).SetLength(start.right - start.left + .4f, IChangeLengthController::Length);
             return door;
         }},
        {"typed nearer to the corner",
         [&] {
             const float free = face.Fragments().Row().StretchLength(1);
             auto* shown = dynamic_cast<OpeningFurnitureController*>(&Shown(door));
             // The free stretch on the right gets 0.3 m shorter, which moves the door by as much.
             Make<ChangeByMarkerOpeningPos>("", shown, free, 1)->SetValue(free - .3f);
             return door;
         }},
        {"replaced by a wider one",
         [&] {
             const auto doors = FurnitureCatalog::GetFurniture({"Door"}, false);
             const auto wider = std::ranges::find_if(doors, [&](const auto& each) {
                 return each->IsDoorWithDirection() && each->width > start.right - start.left + .25f;
             });
             return ProjectHelper::ReplaceFurniture(door, New((*wider)->id)).As<Opening>();
         }},
    };
    for (const auto& [what, change] : ways) {
        SCOPED_TRACE(what);
        before = Text();
        const Ref<Opening> now = change();
        driver.Seconds(.5f);
        const WallHole hole = WallSideController::HoleOf(*now);
        // Without this the checks below would say nothing: the hole has to have reached the place
        // where the switches were.
        ASSERT_GT(hole.right, start.right + .06f) << "it has come over them";
        EXPECT_GT(near->Position().X, hole.right + .03f);
        EXPECT_LT(near->Position().X, hole.right + .3f);
        EXPECT_LT(there->Position().X, -hole.right - .03f);
        EXPECT_NEAR(near->Position().Y, 1.1f, .001f);
        // This picture hung over the door from the beginning. What was so before the change isn't
        // tidied up by it, and neither is the picture further on.
        EXPECT_AT(sign->Position(), -1, 1.2f) << "it hung there before";
        EXPECT_AT(beside->Position(), 1.5f, 1.2f);
        ExpectOneStep();
        // Every way begins from the same home.
        Session().History().Undo();
        driver.Frames(3);
    }

    // At a corner there is room only on the other side.
    const auto last = Put(flat, face.Side(), {1.7f, 1.1f});
    const float free = face.Fragments().Row().StretchLength(1);
    auto* shown = dynamic_cast<OpeningFurnitureController*>(&Shown(door));
    // Leaves 0.02 m between door and corner. The picture and the switch on that side have no room
    // there any more and have to come to the door's other side, near it and not both to one place.
    Make<ChangeByMarkerOpeningPos>("", shown, free, 1)->SetValue(.02f);
    const WallHole hole = WallSideController::HoleOf(*door);
    for (const auto& each : {beside, last}) {
        EXPECT_LT(each->Position().X, hole.left - .03f);
        EXPECT_GT(each->Position().X, hole.left - 1);
    }
    EXPECT_GT(std::abs(beside->Position().X - last->Position().X), .2f) << "side by side";
}

TEST_F(FurnitureDragTest, APictureAboveAWindowGivesWayUpwardsWhenThatBecomesHigher) {
    OpenPlan();
    WallSideController& face = Face(kRight);
    const auto window = Put(kWindow, face.Side(), {0, .8f}).As<Opening>();
    const WallHole start = WallSideController::HoleOf(*window);
    const auto picture = Put(kPicture, face.Side(), {0, 1.2f});
    const float foot = picture->Position().Y - BoxOf(picture).min.y;
    // `foot` is how far the picture's place is above its lower edge. With it the picture is put
    // 0.01 m above the window, and a window that grows by 0.03 m has to run into it.
    Change([&] { picture->SetPosition({.1f, start.top + .01f + foot}); });
    driver.Frames(3);
    // The setup is forgotten, so the one step that is expected is that of the typed height.
    Session().History().Clear();
    before = Text();
    ASSERT_TRUE(Shown(window).SetLength(start.top - start.foot + .03f, IChangeLengthController::Height));
    driver.Seconds(.5f);
    const float top = WallSideController::HoleOf(*window).top;
    EXPECT_NEAR(top, start.top + .03f, .001f);
    // It goes straight up and keeps its x, as that is the shortest way out. It ends above the hole
    // and within 0.1 m of it.
    EXPECT_NEAR(picture->Position().X, .1f, .001f);
    EXPECT_GT(BoxOf(picture).min.y, top);
    EXPECT_LT(BoxOf(picture).min.y, top + .1f);
    ExpectOneStep();
}

TEST_F(FurnitureDragTest, APictureStaysAtEyeLevelWhenADoorComesOverIt) {
    OpenPlan();
    WallSideController& face = Face(kRight);
    const auto door = Put(kDoor, face.Side(), {-1.2f, 0}).As<Opening>();
    const auto picture = Put(kPicture, face.Side(), {0, 1.6f});
    const Vec3 from = BoxOf(door).Center();
    // The door's middle goes 1.2 m along the wall, from -1.2 to 0, right over the picture.
    Take(door, Vec3(4, 0, from.z)), MoveTo(3.95f, from.z + 1.2f * face.Right().z), Lift();
    driver.Seconds(.5f);
    const WallHole hole = WallSideController::HoleOf(*door);
    ASSERT_NEAR((hole.left + hole.right) / 2, 0, .1f);
    // Upwards it would have to go above a door, where nobody looks. So its height stays exactly
    // and it goes aside by more than half the hole.
    EXPECT_EQ(picture->Position().Y, 1.6f);
    EXPECT_GT(std::abs(picture->Position().X), (hole.right - hole.left) / 2);
}

TEST_F(FurnitureDragTest, APictureBetweenTwoWindowsDoesNotComeIntoTheUpperOne) {
    OpenPlan();
    WallSideController& face = Face(kRight);
    const auto lower = Put(kWindow, face.Side(), {0, .2f}).As<Opening>();
    ASSERT_TRUE(Shown(lower).SetLength(.5f, IChangeLengthController::Height));
    driver.Frames(3);
    const auto picture = Put(kPicture, face.Side(), {0, 1.2f});
    const float foot = picture->Position().Y - BoxOf(picture).min.y;
    // The picture is between the windows with 0.01 m below it and, with the next one, 0.02 m above
    // it.
    Change([&] { picture->SetPosition({0, WallSideController::HoleOf(*lower).top + .01f + foot}); });
    driver.Frames(3);
    const auto upper = Put(kWindow, face.Side(), {0, BoxOf(picture).max.y + .02f}).As<Opening>();
    // The lower window grows by 0.03 m. The picture can't rise by that much without coming into
    // the upper window, so it has to go aside or still end below that one's foot.
    ASSERT_TRUE(Shown(lower).SetLength(.53f, IChangeLengthController::Height));
    driver.Seconds(.5f);
    const WallHole hole = WallSideController::HoleOf(*upper);
    EXPECT_TRUE(BoxOf(picture).max.y < hole.foot || std::abs(picture->Position().X) > (hole.right - hole.left) / 2);
}

TEST_F(FurnitureDragTest, ASwitchMakesWayForADoorPastACornerPointOfItsWall) {
    OpenPlan(PlanWithWallInPieces());
    WallSideController& next = ShortPiece();
    // If nothing goes on to the right of the short piece, it is the right end of the line. All
    // places below are mirrored by this, so the test doesn't depend on the direction in which a
    // face counts.
    const bool isRight = !next.NextInLine(true);  // of the long piece
    WallSideController& face = *next.NextInLine(!isRight);
    const float side = isRight ? 1 : -1, end = isRight ? face.Extent().right : -face.Extent().left;
    const auto door = Put(kDoor, face.Side(), {side * (end - 1.2f), 0}).As<Opening>();
    const auto flat =
        Put(FurnitureCatalog::GetFurniture({"WallSwitch"}, false).at(0)->id, face.Side(), {side * (end - .2f), 1.1f});
    Change([&] {
        // It has to be made before the door is moved, so that it knows what hung clear of the door
        // then; MakeWay() afterwards moves only what the door has come over.
        const HungBeside hung(door);
        door->SetPosition({side * (end - .5f), 0});
        hung.MakeWay();
    });
    // The door now ends too near to the end of its own piece, so the switch goes on to the next
    // piece in line, just behind the door and as high as before.
    EXPECT_EQ(Shown(flat).ParentPlain(), &next);
    const Box box = BoxOf(flat), hole = BoxOf(door);
    EXPECT_GT(box.min.x, hole.max.x);
    EXPECT_LT(box.min.x, hole.max.x + .2f);
    EXPECT_NEAR(flat->Position().Y, 1.1f, .001f);
}

TEST_F(FurnitureDragTest, WhatHangsBehindANewDoorMakesWay) {
    OpenPlan(PlanOfRooms(2));
    WallSideController& face = Face(kRight);
    const auto sign = Put(kPicture, face.Opposite()->Side(), {0, 1.2f});
    Ref<Furniture> door;
    Change([&] {
        door = ProjectHelper::AddFurniture(New(kDoor), &RoomShown(), &face, face.ParentLevel(), {}, true, false);
    });
    ASSERT_EQ(Shown(door).ParentPlain(), &face);
    const WallHole hole = WallSideController::HoleOf(*door.As<Opening>());
    // The picture is on the other face, where x has the opposite sign. Its middle has to be more
    // than 0.1 m outside the hole that the new door has made.
    EXPECT_GT(std::abs(-sign->Position().X - (hole.left + hole.right) / 2), (hole.right - hole.left) / 2 + .1f);
}

TEST_F(FurnitureDragTest, ADoorBesideALockedStretchMovesOnlyWhenThePersonAgrees) {
    Open3D();
    Look({2, 1.5f, .5f}, {2, 1.5f, 4});
    const auto door = Put(kDoor, Face(kForward).Side(), {0, 0}).As<Opening>();
    // Locks the stretch on the right of the door. To move the door is to change a length that was
    // typed, so the person is asked.
    Change([&] { Face(kForward).Fragments().SetLock(*door, 1, true); });
    Take(door, Vec3(2, 1, 3.9f)), MoveTo({2.5f, 1, 3.9f}), Lift(), driver.Seconds(1);
    // Undone while the question is still open. To answer it with "Cancel" afterwards must not take
    // back another step.
    Session().History().Undo();
    ASSERT_TRUE(driver.Tap("Cancel"));
    driver.Seconds(1);
    EXPECT_EQ(Text(), before) << "undone only once";
    for (const char* answer : {"Cancel", "Continue"}) {
        Take(door, Vec3(2, 1, 3.9f)), MoveTo({2.5f, 1, 3.9f}), Lift(), driver.Seconds(1);
        ASSERT_TRUE(driver.Tap(answer));
        driver.Seconds(1);
        // "Cancel" restores the home, "Continue" keeps the move and gives up the lock. The order
        // matters, as the second drag has to start from the unchanged home.
        EXPECT_EQ(Text() == before, answer == std::string("Cancel"));
    }
    EXPECT_FALSE(door->LockedRight());
    ExpectOneStep();
}

// ---- Walls and panels ----

TEST_F(FurnitureDragTest, WhatIsHigherThanTheHalfWallBehindItHasRoom) {
    const auto plan = PlanOfRooms();
    // Only 1.1 m high and lower than the fridge. What reaches above it isn't shut in between it
    // and the far wall, so nobody is told that there is no room.
    const auto half = Make<Wall>(1.f, 1.1f, .1f);
    half->SetStartEnd({.1f, 2}, {3, 2});
    plan->building->Levels()[0]->Walls().Add(half);
    OpenPlan(plan);
    const auto fridge = Put("511", Floor(), {1, 3});
    Take(fridge), MoveTo(1, 2.3f), Lift();
    driver.Seconds(.5f);
    EXPECT_FALSE(driver.Shows("Some furniture no longer fits"));
}

TEST_F(FurnitureDragTest, ALowWallIsDraggedLikeFurnitureAndStaysAWall) {
    OpenPlan();
    const auto wall = ProjectHelper::CreateWall({1.5f, 2}, {2.5f, 2}, 1, .1f, nullptr, true, true);
    Change([&] { FirstLevel().Walls().Add(wall); });
    driver.Seconds(1), driver.TapAt(PixelsOf({2, 0, 2})), driver.Seconds(1);
    before = Text();
    driver.DragFrom(PixelsOf({2, 0, 2}), PixelsOf({4, 0, 3}));
    // The finger goes to x = 4, but the wall of 1 m ends at the face of the right one: 3.9 - 0.5 =
    // 3.4.
    EXPECT_AT(wall->Center(), 3.4f, 3);
    EXPECT_TRUE(FirstLevel().Walls().Contains(wall));
    ExpectOneStep();
}

TEST_F(FurnitureDragTest, In3DALowWallIsDraggedByItsFace) {
    Open3D();
    Look({2, 2.2f, .3f}, {2, .6f, 3});
    const auto wall = ProjectHelper::CreateWall({1.5f, 2.5f}, {2.5f, 2.5f}, 1, .1f, nullptr, false, false);
    Change([&] { FirstLevel().Walls().Add(wall); });
    // A point on the side that the camera sees, half the wall's 0.1 m before its middle line.
    const Vec3 face(2, .4f, 2.45f);
    driver.TapAt(PixelsOf(face)), driver.Seconds(1);
    driver.DragFrom(PixelsOf(face), PixelsOf(face + Vec3(.4f, 0, 0)), 20), driver.Seconds(1);
    EXPECT_NEAR(wall->Center().x, 2.4f, .05f);
}

TEST_F(FurnitureDragTest, PanelsLieBeforeTheirSurfaceAlsoWhileTheyAreDragged) {
    Open3D();
    Look({2, 1.5f, .5f}, {2, 1.5f, 4});
    const auto add = [&](const char* category) {
        const auto panel =
            Make<MaterialRegionVariationInfo>(Make<MaterialData>(Color(1, 0, 0)), category)->CreateFurniture();
        Change([&] { ProjectHelper::AddFurniture(panel); });
        return panel;
    };
    const Box above = Shown(add("CeilingRegion")).Asset()->GetBelow<MeshRenderer>()->WorldBounds();
    // A tenth of a millimetre below the ceiling at 3 m, so that the panel isn't in the same plane
    // as what it covers.
    EXPECT_NEAR(above.max.y, 2.9999f, .00005f);

    const auto panel = add("WallRegion");
    Change([&] { Shown(panel).PutAt({&Face(kForward), {0, 1}}); });
    Take(panel), MoveTo({2.5f, 1.5f, 3.9f});
    const Box shown = Shown(panel).Owner().Find("panel")->Get<MeshRenderer>()->WorldBounds();
    // The same for a panel on a wall, while the finger still holds it: its middle is under the
    // finger and just before the face at 3.9.
    EXPECT_LT(glm::distance(shown.Center(), Vec3(2.5f, 1.5f, 3.898f)), .01f);
    Lift();
}

// ---- Beginnings and ends ----

TEST_F(FurnitureDragTest, AnItemFromTheCatalogFollowsTheFingerAndIsOneStepWithItsArrival) {
    OpenPlan();
    before = Text();
    finger = PixelsOf({2, 0, 2});
    Input::FingerDown(1, finger);
    driver.Frames();
    // Opened before the item is added and left open, so that its arrival and the drag become one
    // step.
    Session().History().OpenTransaction(false, true);
    const auto cabinet = ProjectHelper::AddFurniture(New(kBase));
    Session().input->BeginAdding(cabinet, {.position = finger});
    Session().input->DragAdded({.position = finger}, false);
    driver.Seconds(1);
    // Its size is known only when its modules have come. The middle has to be under the finger
    // also after that.
    EXPECT_AT(PlanOf(cabinet), 2, 2) << "also now that its modules are measured";
    // Nobody has turned it yet, so every wall takes it.
    for (const Vec3 way : {kRight, -kForward}) {
        MoveTo(2, 2), MoveTo(Vec3(2, 0, 2) + way * 1.7f);
        EXPECT_EQ(Shown(cabinet).ParentPlain(), &Face(way));
    }
    Lift();
    ExpectOneStep();
}

TEST_F(FurnitureDragTest, ADragThatLosesItsItemLeavesNothingOpenOrDisplaced) {
    OpenPlan();
    const auto first = Put(kBase, Face(kForward).Side(), {0, 0}), second = Put(kBase, Face(kForward).Side(), {.61f, 0});
    Take(first), MoveTo(2.5f, 3.6f), driver.Seconds(1);
    // The selection is cleared in the middle of the drag, as if something else had taken it.
    Session().selection->Set(nullptr);
    // No frame has passed: the neighbour that had made way is back at 2.61 at once, not after
    // sliding there.
    EXPECT_NEAR(Shown(second).Owner().Position().x, 2.61f, .002f);
    Lift();
    EXPECT_TRUE(Text() == before);

    Take(first), MoveTo(2, 2);
    // Undo during a drag ends it. The movement and the lifting that follow belong to nothing, and
    // no transaction may stay open.
    Session().History().Undo();
    MoveTo(1.5f, 2), Lift();
    EXPECT_TRUE(Text() == before);
    EXPECT_TRUE(Session().History().TransactionClosed());
}

// ---- The whole catalog ----

TEST_F(FurnitureDragTest, EveryItemLandsOnItsKindOfSurfaceAndCanBeMovedWithinTheRoom) {
    Open3D();
    Look({2, 1.6f, .2f}, {2, 1.4f, 4});
    const std::string empty = Text();
    int count = 0;
    for (const auto& item : FurnitureCatalog::GetFurniture({}, false)) {
        // Leaves out what has no free place of its own, such as modules, mouldings and curtains,
        // and what is too large for a room of 3.8 m.
        if (item->IsModuleFurniture() || item->IsPlinthOrCeilingMolding() || item->IsCurtains() || item->IsWall() ||
            item->IsDraft() || std::max(item->width, item->depth) > 3.6f || item->height > 3)
            continue;
        SCOPED_TRACE(item->id);
        count++;
        Session().selection->Set(nullptr);
        Session().History().OpenTransaction();
        const auto added = ProjectHelper::AddFurniture(New(item->id));
        ASSERT_TRUE(added);
        const ItemPlacement place = Shown(added).DomainPlacement();
        // The surface that was chosen has to be one that the catalog allows for the item.
        EXPECT_TRUE(place.IsOnWall()    ? item->IsWallFurniture()
                    : place.IsOnFloor() ? item->IsFloorFurniture()
                                        : item->IsCeilingFurniture());
        // Into the far corner on the right.
        const TouchInfo touch{.position = PixelsOf({place.IsOnWall() ? 3.8f : 5,
                                                    place.IsOnWall()    ? 1.5f
                                                    : place.IsOnFloor() ? 0
                                                                        : 3,
                                                    3.9f})};
        driver.WaitFor([] { return SceneObjectFactory::AllLoadingAssetObjectsCount() == 0; });
        driver.Frames(2);
        // Begins, drags and ends by calls instead of a finger, as this is done for hundreds of
        // items.
        Session().input->BeginAdding(added, touch);
        Session().input->DragAdded(touch, true);
        Session().input->EndAdding(touch);
        const Box box = BoxOf(added);
        // Openings are in the wall and may reach to 4.15; round things may have a box that is
        // larger than they are. All others end at the wall's face at 3.9.
        EXPECT_LT(box.max.x, item->IsRounded() ? 4 : item->IsOpening() ? 4.15f : 3.906f);
        EXPECT_GT(box.max.x, 3.7f);
        EXPECT_LT(box.max.z, item->IsOpening() ? 4.15f : 3.91f);
        EXPECT_GT(box.min.y, -.011f);
        const bool hasRailingAbove = std::ranges::count(item->Tags(), "Stairs") > 0;
        EXPECT_LT(box.max.y, item->IsCeilingLamp() || hasRailingAbove ? 4 : 3.011f);
        Session().History().Undo();
        // Adding and dragging together have to be undone by one step, and the next item needs the
        // empty room.
        ASSERT_TRUE(Text() == empty);
    }
    // Guards the filter above: if it left out too much, the loop would pass without having tried
    // anything.
    EXPECT_GT(count, 200);
}

TEST_F(FurnitureDragTest, WhatIsPutOntoFurnitureStandsOnItWhateverItsShape) {
    OpenPlan();
    const std::string empty = Text();
    int count = 0;
    for (const auto& item : FurnitureCatalog::GetFurniture({}, false)) {
        // Only things with a top to put something on. Cubes and the like are left out, as are
        // modules.
        if (!item->IsTablePlaneFurniture() || item->IsModuleFurniture() || item->IsPrimitive() || item->IsDraft() ||
            std::max(item->width, item->depth) > 3.6f)
            continue;
        SCOPED_TRACE(item->id);
        count++;
        const auto carrier = Add(item->id);
        const auto vase = Put("103", Floor(), {.3f, .3f});
        const Vec2 middle = PlanOf(carrier);
        // To the middle of the carrier, whatever its outline is. Some have no top there.
        Take(vase), MoveTo(middle.x, middle.y);
        Lift();
        // Between the arms of a corner sofa it stands on the floor.
        if (!std::ranges::count(item->Tags(), "CornerSofa")) EXPECT_GT(vase->PlaneOffset(), .005f);
        // Whatever height the vase has got, something has to be right below it.
        EXPECT_FALSE(Contains(Tidiness::Since({}, FirstLevel()), "hangs in the air"));
        while (Session().History().CanUndo()) Session().History().Undo();
        ASSERT_TRUE(Text() == empty);
    }
    EXPECT_GT(count, 80);
}

TEST_F(FurnitureDragTest, NothingVanishesInABathToiletCounterOrFridge) {
    OpenPlan();
    for (const std::string tag : {"Bath", "Toilet", "Counter", "Fridge", "HighCabinet"}) {
        SCOPED_TRACE(tag);
        const auto kinds = FurnitureCatalog::GetFurniture({}, false);
        // The first kind on the floor with this tag, so the test needs no particular item in the
        // catalog.
        const auto kind = std::ranges::find_if(kinds, [&](const auto& each) {
            return each->IsFloorFurniture() && std::ranges::count(each->Tags(), tag) > 0;
        });
        ASSERT_NE(kind, kinds.end());
        const auto large = Put((*kind)->id, Floor(), {2, 2}), vase = Put("102", Floor(), {.6f, .6f});
        Take(vase), MoveTo(2, 2), Lift();
        // Their boxes are higher than the surface inside or they are open at the top. The vase has
        // to be on them and not at the floor in their middle.
        EXPECT_TRUE(Stacking(Shown(vase)).RestsOn(Shown(large)));
        while (Session().History().CanUndo()) Session().History().Undo();
    }
}

TEST_F(FurnitureDragTest, WhatIsPutOntoFurnitureIsSeenAndTouchedThereInThePlan) {
    constexpr char kBath[] = "301", kFridge[] = "511";
    OpenPlan();
    for (const char* id : {kTable, kBed, kBath, kFridge, kWardrobe}) {
        const auto large = Put(id, Floor(), {2, 2}), vase = Put("102", Floor(), {.3f, .3f});
        Take(vase), MoveTo(2, 2), Lift();
        // Once with nothing selected and once with the large one. Also a selected item must not
        // take the touch from the smaller one that stands on it.
        for (const auto& selected : {Ref<Furniture>(), large}) {
            Session().selection->Set(selected);
            driver.Seconds(.5f);
            EXPECT_EQ(HitTest::At(PixelsOf({2, 0, 2}), {.atOnce = true}).controller, &Shown(vase)) << id;
        }
        while (Session().History().CanUndo()) Session().History().Undo();
    }
}

TEST_F(FurnitureDragTest, ALowerCeilingMadeOfACubeDoesNotHideThePlan) {
    OpenPlan();
    const auto table = Put(kTable, Floor(), {2, 2}), cube = Put(kCube, Floor(), {2, 2}, 0, 2.1f);
    // A slab of 4 by 4 m whose foot is at 2.1 m. It covers the whole room from above, and still
    // the table below it is what one touches.
    Change([&] { cube->SetScale({4, .2f, 4}); });
    EXPECT_EQ(HitTest::At(PixelsOf({2, 0, 2}), {.atOnce = true}).controller, &Shown(table));
}

TEST_F(FurnitureDragTest, AParasolDoesNotHideItsTableInThePlan) {
    OpenPlan();
    const auto table = Put("641", Floor(), {2, 2});
    const auto parasol = Put("645", Floor(), {2, 2});
    driver.Seconds(.5f);
    EXPECT_EQ(HitTest::At(PixelsOf({2, 0, 2}), {.atOnce = true}).controller, &Shown(table));
    // Away from the table there is only the parasol, so there it can be touched itself.
    EXPECT_EQ(HitTest::At(PixelsOf({2, 0, 3.2f}), {.atOnce = true}).controller, &Shown(parasol));
}

TEST_F(FurnitureDragTest, WhatHangsOnAWallCoversWhatStandsUnderItInThePlan) {
    constexpr char kShelf[] = "875", kMicrowave[] = "503", kRadiator[] = "342";
    const struct {
        const char* above;
        float foot;
        bool isOnWorktop;
    } cases[] = {{kUpper, 1.35f, true}, {kUpper, 1.22f, true}, {kUpper, 1.1f, false}, {kShelf, 1.1f, false}};
    for (const auto& [above, foot, isOnWorktop] : cases) {
        OpenPlan();
        Put(kBase, Face(kForward).Side(), {0, 0});
        const auto item = Put(above, Face(kForward).Side(), {0, foot});
        // A microwave on the worktop is higher than the cabinet but still below what hangs, so it
        // must not win.
        if (isOnWorktop) Put(kMicrowave, Floor(), {2, 3.7f}, 180, .9f);
        driver.Seconds(.5f);
        const Vec3 place{2, 0, BoxOf(item).Center().z};
        EXPECT_EQ(HitTest::At(PixelsOf(place), {.atOnce = true}).controller, &Shown(item)) << above << " " << foot;
        // Compares pointers; the table holds the same array. Only a shelf can carry the lamp of
        // the next lines.
        if (above != kShelf) continue;
        const auto vase = Put(kLamp, Floor(), {2, place.z}, 0, BoxOf(item).max.y);
        driver.Seconds(.5f);
        EXPECT_EQ(HitTest::At(PixelsOf(place), {.atOnce = true}).controller, &Shown(vase));
    }

    OpenPlan();
    const auto radiator = Put(kRadiator, Face(kForward).Side(), {0, .1f});
    const auto cabinet = Put(kBase, Floor(), {2, 3.6f}, 0);
    driver.Seconds(.5f);
    const Vec3 place{2, 0, BoxOf(radiator).Center().z};
    // A radiator hangs on the wall as well, but low and behind the cabinet. Height decides here,
    // not the surface to which something belongs.
    EXPECT_EQ(HitTest::At(PixelsOf(place), {.atOnce = true}).controller, &Shown(cabinet));
}

TEST_F(FurnitureDragTest, WhatIsLetGoAtTheEndOfAWorktopStandsOnThatWithItsMiddleOrBesideIt) {
    constexpr char kMicrowave[] = "518";
    OpenPlan();
    const auto cabinet = Put(kBase, Floor(), {2, 2}), microwave = Put(kMicrowave, Floor(), {.6f, .6f});
    const float end = BoxOf(cabinet).max.x;
    const auto expectOnIt = [&](const Ref<Furniture>& item, bool isOnIt) {
        // Either on the worktop, with its middle at least 0.04 m inside the edge, or on the floor
        // beyond that. It may not stand on the edge with its middle outside.
        EXPECT_EQ(item->PlaneOffset() > .8f, isOnIt);
        EXPECT_EQ(PlanOf(item).x < end - .04f, isOnIt) << PlanOf(item).x - end;
    };
    // How far the finger is beyond the end. Up to 0.08 m the microwave is drawn back onto the
    // cabinet, at 0.2 m it is beside it. The same has to hold for one from the catalog.
    for (const auto& [beyond, isOnIt] : {std::pair(-.05f, true), {.03f, true}, {.08f, true}, {.2f, false}}) {
        SCOPED_TRACE(beyond);
        Take(microwave), MoveTo(end + beyond, 2), Lift();
        expectOnIt(microwave, isOnIt);
        TakeFromCatalog(kMicrowave, {3.3f, 0, 3.3f}), MoveTo(end + beyond, 2), driver.Seconds(.5f), Lift();
        const auto added = Session().selection->Get().As<Furniture>();
        expectOnIt(added, isOnIt);
        Change([&] { ProjectHelper::ReplaceFurnitureInProject(added, nullptr, FirstLevel()); });
    }
}

TEST_F(FurnitureDragTest, ATableTopThingIsWhollyOnAWorktopOrWhollyBesideItAndShownThere) {
    OpenPlan();
    const auto cabinet = Put(kBase, Floor(), {2, 2});
    const float end = BoxOf(cabinet).max.x;
    for (const char* id : {"518", "517", "102", kLamp}) {
        const auto thing = Put(id, Floor(), {.6f, .6f});
        const float half = BoxOf(thing).Size().x / 2;
        // Parts of half the thing's width. Below a half it has to be on the worktop and above 0.8
        // beside it; between them either is right, but not something in between.
        for (const float share : {-.9f, -.3f, .3f, .6f, .75f, .9f}) {
            SCOPED_TRACE(Concat(id, " at ", share));
            Take(thing), MoveTo(end + share * half, 2);
            const Box held = BoxOf(thing);
            const bool isOnIt = held.min.y > .8f;
            if (share < .5f || share > .8f) EXPECT_EQ(isOnIt, share < .5f);
            if (isOnIt) EXPECT_LT(held.Center().x, end - .04f);
            else EXPECT_GT(held.min.x, end - .003f);
            Lift();
            // What is shown while the finger holds it is what one gets: lifting moves it by no
            // more than 2 mm.
            EXPECT_LT(glm::distance(BoxOf(thing).Center(), held.Center()), .002f);
        }
        Change([&] { ProjectHelper::ReplaceFurnitureInProject(thing, nullptr, FirstLevel()); });
    }
}

TEST_F(FurnitureDragTest, AWideThingIsNotPutIntoANarrowTableBesideIt) {
    constexpr char kToyChest[] = "533";
    OpenPlan();
    const auto table = Put(kNightstand, Floor(), {2, 2}), chest = Put(kToyChest, Floor(), {.7f, .6f});
    const float front = BoxOf(table).min.z, half = BoxOf(chest).Size().z / 2;
    // The chest has to be clearly wider than the nightstand, else it could rightly be put onto it.
    ASSERT_GT(BoxOf(chest).Size().x, BoxOf(table).Size().x + .2f);
    // The chest's far side would be 0.04 m in the nightstand's front. It has to come back before
    // it and stay on the floor.
    Take(chest), MoveTo(2, front - half + .04f), Lift();
    EXPECT_EQ(chest->PlaneOffset(), 0);
    EXPECT_LT(BoxOf(chest).max.z, front + .01f);
}

TEST_F(FurnitureDragTest, AtTheCornerOfAWorktopAThingComesOntoItInBothDirections) {
    OpenPlan();
    const auto cabinet = Put(kBase, Floor(), {2, 2}), microwave = Put("503", Floor(), {.6f, .6f}, 90);
    const Box top = BoxOf(cabinet);
    const Vec3 half = BoxOf(microwave).Size() / 2.f;
    for (const float side : {.03f, .09f}) {
        SCOPED_TRACE(side);
        // Over the right end with its middle and over the far edge by 0.03 or 0.09 m. It has to be
        // brought back in both directions, not only in the one where it is further out.
        Take(microwave), MoveTo(top.max.x + .1f, top.max.z - half.z + side), Lift();
        EXPECT_GT(microwave->PlaneOffset(), .8f);
        EXPECT_LT(BoxOf(microwave).max.x, top.max.x + .04f);
        EXPECT_LT(BoxOf(microwave).max.z, top.max.z + .04f);
    }
}

TEST_F(FurnitureDragTest, BesideAWallShelfThingsStandOnTheFloorWhereTheyAreLetGo) {
    OpenPlan();
    const auto shelf = Put("875", Face(kForward).Plain(), {0, .8f}), lamp = Put(kLamp, Floor(), {.6f, .6f});
    // 0.12 m beside the shelf's end, so the lamp may touch the shelf in the plan without being
    // below it.
    const float x = BoxOf(shelf).max.x + .12f;
    ASSERT_LT(x, 3.7f);
    Take(lamp), MoveTo(x, 3.7f), Lift();
    EXPECT_EQ(lamp->PlaneOffset(), 0);
    EXPECT_AT(PlanOf(lamp), x, 3.7f);
}

TEST_F(FurnitureDragTest, InAGapThatIsTooNarrowForItAThingComesOntoTheWorktop) {
    OpenPlan();
    // Leaves 0.195 m between the first cabinet and the wall, and 0.39 m between the two cabinets.
    // Neither the microwave nor the television fits into these, so each comes onto a top at 0.9.
    Put(kBase, Floor(), {3.4f, 2}), Put(kBase, Floor(), {2.4f, 2});
    const auto microwave = Put("518", Floor(), {.6f, .6f}), television = Put("883", Floor(), {.9f, 3.5f});
    Take(microwave), MoveTo(3.85f, 2), Lift();
    EXPECT_NEAR(microwave->PlaneOffset(), .9f, .01f) << "before the wall";
    Take(television), MoveTo(2.9f, 2), Lift();
    EXPECT_NEAR(television->PlaneOffset(), .9f, .01f) << "between two cabinets";
    EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
}

TEST_F(FurnitureDragTest, ANewItemThatIsLetGoQuicklyHasItsBackToTheWallWhereItIs) {
    OpenPlan();
    // From a jump to a slow move. The item has first turned to the right wall and gets this many
    // frames to turn to the near one.
    for (int frames = 1; frames <= 12; frames++) {
        TakeFromCatalog("882", {2, 0, 2});
        MoveTo({3.8f, 0, 2}, 4), MoveTo({2, 0, .3f}, frames), Lift();
        driver.Seconds(1);
        const auto unit = LevelFurniture::FindAll(FirstLevel()).at(0);
        const Box box = BoxOf(unit);
        // Longer along x than along z means that its back is to the near wall.
        EXPECT_GT(box.max.x - box.min.x, box.max.z - box.min.z) << frames;
        Change([&] { RemoveFurniture::Remove(Shown(unit)); });
    }
    // From a slanted wall into a corner, where it may have to turn to one wall and then to the other.
    OpenPlan(PlanWithSlantedWall(2.5f));
    TakeFromCatalog("702", {1.5f, 0, 2});
    // The slanted wall gives it a direction that fits no other wall, and a single frame takes it
    // into the corner.
    MoveTo({1.7f, 0, 3.4f}, 4), MoveTo({1, 0, .6f}, 1), Lift();
    const Box sofa = BoxOf(LevelFurniture::FindAll(FirstLevel()).at(0));
    EXPECT_GT(sofa.max.x - sofa.min.x, sofa.max.z - sofa.min.z);
}

TEST_F(FurnitureDragTest, ANewItemThatIsLetGoALittleOffAWallDoesNotFaceIt) {
    for (const Vec2 place : {Vec2(.5f, 2), {2, .5f}, {2, 3.5f}, {3.5f, 2}}) {
        OpenPlan();
        TakeFromCatalog("882", {2, 0, 2});
        // First to the opposite place, where it turns the other way. The jump back then has to
        // turn it by half.
        MoveTo({4 - place.x, 0, 4 - place.y}, 4), driver.Seconds(1);
        MoveTo({place.x, 0, place.y}, 1), Lift();
        const Vec2 inwards = Normalized(Vec2(2) - place);
        const ItemPlacement there = Shown(LevelFurniture::FindAll(FirstLevel()).at(0)).ShownPlacement();
        // A heading of 0 faces larger z and one of 90 larger x, hence x before y: from (0.5, 2)
        // inwards is (1, 0), which is 90.
        const float back = ToDegrees(std::atan2(inwards.x, inwards.y));
        EXPECT_LT(AngleApart(there.Heading(), back), 1) << Point(place).ToString();
    }
}

TEST_F(FurnitureDragTest, StairsWithoutAFreePlaceLieAlongANarrowRoomAndNotThroughItsWalls) {
    Ref<Furniture> stairs;
    for (const float length : {3.2f, 4.f}) {  // the first one is too short for them, too
        const auto plan = PlanOfRooms();
        Level& level = *plan->building->Levels()[0];
        // Cuts the room to 2.5 m by `length` by drawing in all wall ends; the floor's shape is
        // then taken anew.
        const auto narrower = [&](Vec2 point) { return Vec2(std::min(point.x, 2.5f), std::min(point.y, length)); };
        for (Wall* wall : level.Walls()) wall->SetStartEnd(narrower(wall->Start()), narrower(wall->End()));
        level.Rooms()[0]->Floor()->SetShape(Level::GetRoomShapes(level.GetFullHeightWalls(level)).at(0).shape);
        OpenPlan(plan);
        // Stands in the middle, so that no place for the stairs is free.
        Put("721", Floor(), {1.25f, length / 2});
        stairs = New("621");
        Change([&] { ProjectHelper::AddFurniture(stairs); });
        // They may stand in the other item's way, but have to lie within the room's width.
        EXPECT_GT(BoxOf(stairs).min.x, 0) << length;
        EXPECT_LT(BoxOf(stairs).max.x, 2.5f) << length;
    }

    // Below a lamp they have no free place either, but need not stand before the door.
    Change([&] {
        RemoveFurniture::Remove(Shown(stairs));
        RemoveFurniture::Remove(Shown(Floor().Furniture()[0]));
    });
    Put(kPendant, *RoomNumber().Ceiling(), {-1.25f, 2});
    const auto door = Put(kDoor, Face(kForward).Side(), {.6f, 0}).As<Opening>();
    // Makes the door open into the room, so that its leaf covers a part of the floor.
    Change([&] { door->SetOpenOutside(Face(kForward).IsBack()); });
    const auto other = New("621");
    Change([&] { ProjectHelper::AddFurniture(other); });
    const auto leaves = RoomObstacles::In(RoomShown(), RoomObstacles::Leaves);
    ASSERT_FALSE(leaves.empty());
    for (const FurnitureArea& leaf : leaves) {
        const Box box = BoxOf(other);
        // Apart in x: the distance of the middles is at least half of both widths together, with
        // 0.01 m allowed.
        EXPECT_GT(std::abs(leaf.position.x - box.Center().x), (leaf.size.x + box.Size().x) / 2 - .01f)
            << leaf.position.x << " " << box.Center().x;
    }
}

// From its place at the left wall it comes along the next one.
TEST_F(FurnitureDragTest, ANewBedThatLeavesItsWallHasItsHeadAtTheNextOne) {
    OpenPlan();
    TakeFromCatalog(kBed, {2, 0, 2});
    MoveTo(.9f, 2), driver.Seconds(1);
    // Along the left wall to z = 2.85, then away from it. The far wall is the next one, and there
    // a heading of 180 has the head at the wall.
    MoveTo(.9f, 2.85f), MoveTo(2.2f, 2.85f), driver.Seconds(1), Lift();
    const auto& bed = Shown(LevelFurniture::FindAll(FirstLevel()).at(0));
    EXPECT_LT(AngleApart(bed.ShownPlacement().Heading(), 180), 1);
}

TEST_F(FurnitureDragTest, HowANewItemStandsDoesNotDependOnTheWallThatItPassed) {
    OpenPlan();
    TakeFromCatalog("882", {2, 0, 2});
    const auto& item = Shown(LevelFurniture::FindAll(FirstLevel()).at(0));
    // Places where more than one wall could be meant. For each, the item comes from all four walls
    // in turn.
    for (const Vec3 place : {Vec3(2, 0, .42f), {1.17f, 0, 2}, {2.65f, 0, .67f}, {2, 0, 3.58f}, {2.8f, 0, 2}}) {
        std::vector<float> headings;
        for (const Vec3 passed : {Vec3(3.7f, 0, 2), {2, 0, 3.7f}, {.3f, 0, 2}, {2, 0, .3f}}) {
            // The item gets time to turn to the wall that it passes, so an old direction could
            // stay if it were kept.
            MoveTo(passed, 4), driver.Frames(20);
            MoveTo(place, 4), driver.Frames(40);
            headings.push_back(item.ShownPlacement().Heading());
        }
        for (const float heading : headings)
            EXPECT_LT(AngleApart(heading, headings[0]), 1) << Point(place.x, place.z).ToString();
    }
}

// Of twelve walls, each shorter than the item.
TEST_F(FurnitureDragTest, ANewItemTurnsItsBackToABow) {
    const auto plan = PlanOfRooms();
    Level& level = *plan->building->Levels()[0];
    level.Walls().Clear();
    const auto corner = [](int i) {
        // Corners every 30 degrees on a circle of 2.2 m about the room's middle. Each wall is 2 *
        // 2.2 * sin(15°) = 1.14 m long, and the item is more than 1.2 m wide, so none of them is
        // as long as its back.
        const float angle = ToRadians(30 * float(i) + 15);
        return Vec2(2) + 2.2f * Vec2(std::cos(angle), std::sin(angle));
    };
    for (int i = 0; i < 12; i++) {
        const auto wall = Make<Wall>(1.f, 3.f, .2f);
        wall->SetStartEnd(corner(i), corner(i + 1));
        level.Walls().Add(wall);
    }
    level.Rooms()[0]->Floor()->SetShape(Level::GetRoomShapes(level.GetFullHeightWalls(level)).at(0).shape);
    OpenPlan(plan);
    TakeFromCatalog("882", {2, 0, 2});
    const auto& item = Shown(LevelFurniture::FindAll(FirstLevel()).at(0));
    ASSERT_GT(item.Item().Width(), 1.2f);
    for (const Vec2 way : {Vec2(1, 0), {-1, 0}, {0, -1}, {0, 1}}) {
        MoveTo(2 + 1.8f * way.x, 2 + 1.8f * way.y), driver.Seconds(1);
        const float wall = ToDegrees(std::atan2(-way.x, -way.y));
        // One wall differs from the next by 30 degrees, so the back may be to a neighbour of the
        // wall that is meant.
        EXPECT_LT(AngleApart(item.ShownPlacement().Heading(), wall), 31) << Point(way).ToString();
    }
}

TEST_F(FurnitureDragTest, ANewItemRestsUnderAFingerThatRests) {
    for (const char* kind : {"702", "882", "781", "712"}) {
        OpenPlan();
        TakeFromCatalog(kind, {2, 0, 2});
        const auto& item = Shown(LevelFurniture::FindAll(FirstLevel()).at(0));
        for (const Vec2 place : {Vec2(1, 2), {1.2f, 2}, {.8f, .8f}, {1, .9f}, {2, 1}, {3, 3.1f}}) {
            // The item gets a second to settle. After that its heading may not change at all for
            // 25 frames, so it mustn't turn between two walls that fit equally well.
            MoveTo(place.x, place.y), driver.Seconds(1);
            const float heading = item.ShownPlacement().Heading();
            for (int i = 0; i < 5; i++) {
                driver.Frames(5);
                EXPECT_EQ(item.ShownPlacement().Heading(), heading) << kind << " at " << Point(place).ToString();
            }
        }
        Lift();
    }
}

TEST_F(FurnitureDragTest, ANewChairFacesTheTableToWhichItIsDragged) {
    for (const char* kind : {"761", kRoundTable}) {
        OpenPlan();
        const auto table = Put(kind, *RoomNumber().Floor(), {2, 2});
        for (const Vec2 way : {Vec2(1, 0), {-1, 0}, {0, -1}, {0, 1}}) {
            TakeFromCatalog("781", {.4f, 0, .4f});
            const auto chair = Session().selection->Get().As<Furniture>();
            Vec2 place;
            float heading = 0;
            for (const float off : {-.15f, .3f}) {  // pushed below it, and before it
                // From the table's middle half its size and `off` more. As `way` is along one
                // axis, only the width or only the depth counts.
                place = Vec2(2) + way * (Vec2(table->Width(), table->Depth()) / 2.f + off);
                MoveTo(place.x, place.y), driver.Frames(2);
                heading = Shown(chair).ShownPlacement().Heading();
                EXPECT_LT(AngleApart(heading, ToDegrees(std::atan2(-way.x, -way.y))), 1)
                    << kind << Point(way).ToString() << off;
            }
            driver.Seconds(.5f), Lift();
            // Letting go must not turn it again.
            EXPECT_EQ(Shown(chair).DomainPlacement().Heading(), heading);
            EXPECT_LT(glm::distance(PlanOf(chair), place), .02f);
        }
        TakeFromCatalog("781", {.7f, 0, .7f});
        const auto& passing = Shown(Session().selection->Get().As<Furniture>());
        const float before = passing.ShownPlacement().Heading();
        // Past the table and on to a free place: there it has to have the heading from before
        // again, so the table turns it only while it is near.
        MoveTo(2 + table->Width() / 2 + .3f, 1.8f), MoveTo(3.3f, 3.3f), Lift();
        EXPECT_LT(AngleApart(passing.DomainPlacement().Heading(), before), 1) << kind;
    }
}

TEST_F(FurnitureDragTest, ANewSeatStandsAsOneSitsThere) {
    const std::string desk = "771", table = "761", island = "500", counter = "921", none;
    // The heading that is expected at each place. Beside a desk nobody sits, so there the chair
    // keeps the one with which it came, while at a table each side is one for sitting.
    const struct {
        const char* what;
        std::string at, seat;
        Vec2 place;
        float heading;
    } cases[] = {
        {"a dining chair before a desk", desk, "781", {2, 1.4f}, 0},
        {"pushed under it", desk, "781", {1.5f, 2.1f}, 0},
        {"beside it, as it came", desk, "781", {3, 2}, 180},
        {"pushed under a table", table, "781", {2, 1.65f}, 0},
        {"the same from its end", table, "781", {1.2f, 2}, 90},
        {"an office chair at a table", table, "786", {2, 1.3f}, 0},
        {"a bar stool at a kitchen island", island, "791", {2, 1.3f}, 0},
        {"a bar stool at a shop's counter", counter, "791", {2, 1.3f}, 0},
        {"a chair at a wall", none, "781", {2, .3f}, 0},
        {"an office chair", none, "786", {3.6f, 2}, -90},
        {"a bench", none, "712", {.3f, 2}, 90},
    };
    for (const auto& each : cases) {
        OpenPlan();
        // The piece to sit at is in the middle, turned by 180 degrees, so its front is towards the
        // near wall.
        if (!each.at.empty()) Put(each.at, *RoomNumber().Floor(), {2, 2}, 180);
        TakeFromCatalog(each.seat, {.7f, 0, 3.3f});
        MoveTo(each.place.x, each.place.y), Lift();
        const float heading = Shown(Session().selection->Get().As<Furniture>()).DomainPlacement().Heading();
        EXPECT_LT(AngleApart(heading, each.heading), 1) << each.what;
    }
}

TEST_F(FurnitureDragTest, AWindowOutOfTheCatalogLeavesTheLengthsThatWereTypedWhereItOnlyPasses) {
    OpenPlan();
    std::vector<Ref<Opening>> doors;
    for (const Vec3 way : {kForward, -kForward, -kRight}) {
        auto& face = Face(way);
        const auto door = doors.emplace_back(Put(kDoor, face.Side(), {-1, 0}).As<Opening>());
        // Both stretches beside each door are locked. On its way to the right wall the window may
        // come near these walls, but it must not unlock anything there.
        Change([&] { face.Fragments().SetLock(*door, -1, true), face.Fragments().SetLock(*door, 1, true); });
    }
    TakeFromCatalog(kWindow, {2, 0, 2});
    MoveTo(4, 2), driver.Frames(10), Lift(), driver.Seconds(1);
    EXPECT_EQ(Face(kRight).Openings().All().size(), 1u);
    EXPECT_TRUE(Session().History().TransactionClosed()) << "there is nothing to ask";
    for (const auto& door : doors) EXPECT_TRUE(door->LockedLeft() && door->LockedRight());
}

TEST_F(FurnitureDragTest, AWindowOutOfTheCatalogThatFitsNowhereOnItsWallIsTakenBack) {
    constexpr char kWide[] = "013";
    for (const bool isLocked : {false, true}) {
        OpenPlan();
        for (const Vec3 way : {kRight, -kRight, -kForward}) {
            const auto window = Put(kWindow, Face(way).Side(), {0, .8f}).As<Opening>();
            // A window of its own in each of these walls leaves too little room for the wide one,
            // with typed lengths or without.
            Change([&] { Face(way).Fragments().SetLock(*window, 1, isLocked); });
        }
        const std::string before = Text();
        const int steps = Session().History().Count();
        TakeFromCatalog(kWide, {2, 0, 2});
        MoveTo(4, 2), driver.Frames(10), Lift(), driver.Seconds(1);
        // The new window is taken away again: the home is as before, no step is left, and nothing
        // is selected.
        EXPECT_TRUE(driver.Shows("There’s no room for it there"));
        EXPECT_TRUE(Text() == before) << isLocked;
        EXPECT_EQ(Session().History().Count(), steps);
        EXPECT_TRUE(Session().History().TransactionClosed()) << "there is nothing to ask";
        EXPECT_FALSE(Session().selection->Get());

        TakeFromCatalog(kWide, {2, 0, 2});
        // The far wall is empty. The same window comes there, which shows that it was the room and
        // not the window.
        MoveTo(2, 4), driver.Frames(10), Lift(), driver.Seconds(1);
        EXPECT_EQ(Face(kForward).Side().Openings().Count(), 1) << "there it fits";
        EXPECT_EQ(Session().History().Count(), steps + 1);
    }
}

TEST_F(FurnitureDragTest, AWindowThatIsLetGoInACornerComesToTheWallThereThatHasRoom) {
    constexpr char kWide[] = "013";
    for (const Vec2 corner : {Vec2(3.95f, 3.95f), Vec2(4, 3.8f), Vec2(3.8f, 4)})
        for (const Vec3 free : {kRight, kForward}) {
            OpenPlan();
            // One of the two walls at the corner has a window already. The finger may be nearer to
            // that one, and still the other has to be chosen.
            const Vec3 full = free == kRight ? kForward : kRight;
            Put(kWindow, Face(full).Side(), {0, .8f});
            TakeFromCatalog(kWide, {2, 0, 2});
            MoveTo(corner.x, corner.y), driver.Frames(10), Lift(), driver.Seconds(1);
            EXPECT_EQ(Face(free).Side().Openings().Count(), 1) << Point(corner).ToString() << free.x;
            EXPECT_FALSE(driver.Shows("There’s no room for it there"));
        }
}

TEST_F(FurnitureDragTest, AWindowOutOfTheCatalogAsksBeforeItTakesATypedLength) {
    for (const char* answer : {"Cancel", "Continue"}) {
        OpenPlan();
        const auto door = Put(kDoor, Face(kRight).Side(), {-1.3f, 0}).As<Opening>();
        // The stretch on the door's right is locked, and the new window needs a part of it.
        Change([&] { Face(kRight).Fragments().SetLock(*door, 1, true); });
        const std::string before = Text();
        TakeFromCatalog(kWindow, {2, 0, 2});
        MoveTo(4, 2), driver.Frames(10), Lift(), driver.Seconds(1);
        EXPECT_TRUE(driver.Shows("This would change the size you typed for “Wall”"));
        ASSERT_TRUE(driver.Tap(answer));
        driver.Seconds(1);
        EXPECT_EQ(Text() == before, answer == std::string("Cancel"));
        // With "Cancel" the window is gone and the lock is kept; with "Continue" it is the other
        // way round.
        EXPECT_EQ(door->LockedRight(), answer == std::string("Cancel"));
    }
}

TEST_F(FurnitureDragTest, AWindowOutOfTheCatalogHasTheCurtainsOfTheRoomToWhichItIsDragged) {
    // The room whose window has curtains. The new window passes the first room and ends in the
    // second, so it may have curtains only if the second has them.
    for (const int curtained : {0, 1}) {
        OpenPlan(PlanOfRooms(2));
        const auto first = Put(kWindow, Face(kForward, curtained).Side(), {0, .8f}).As<Opening>();
        Change([&] { first->SetCurtain(New(kCurtains)); });
        BaseEditorView::Current()->SetViewRoom(RoomShown().ParentLevel());
        driver.Seconds(1);
        TakeFromCatalog(kWindow, {2, 0, 2});
        // Near z = 0 and at x = 6, on the near wall of the second room.
        MoveTo(6, .05f), Lift();
        const auto window = Session().selection->Get().As<Opening>();
        ASSERT_TRUE(window && Shown(window).GetBoxCenter().x > 5);
        EXPECT_EQ(bool(window->Curtain()), curtained == 1);
        Session().History().Undo();
        EXPECT_EQ(Face(-kForward, 1).Side().Openings().Count(), 0);
    }
}

TEST_F(FurnitureDragTest, ACushionLiesOnTheSeatAlsoNearTheBack) {
    OpenPlan();
    const auto sofa = Put("702", Floor(), {2, 2}), cushion = Put("107", Floor(), {.5f, .5f});
    Take(cushion);
    for (const float z : {2.1f, 1.95f}) {
        // At 1.95 the finger is already near the sofa's back. The cushion has to stay at the
        // height of the seat and not climb onto the back.
        MoveTo(2, z);
        EXPECT_NEAR(Shown(cushion).ShownPlacement().offset, .45f, .04f) << z;
    }
    Lift();
    // Held at its front, beside the cushion, and moved by 0.5 m.
    Take(sofa, Vec3(2, 0, 2.3f)), MoveTo(2.5f, 2.3f), Lift();
    EXPECT_NEAR(cushion->Position().X, 2.5f, .02f) << "it goes along";
}

TEST_F(FurnitureDragTest, WhatStandsOnFurnitureDoesSoWhateverHappensToThat) {
    constexpr char kDressingTable[] = "773", kVase[] = "102";
    OpenPlan();
    const auto stage = Put(kCube, Floor(), {1.2f, 1.2f}), table = Put(kDressingTable, Floor(), {3.2f, 3.2f}),
               vase = Put(kVase, Floor(), {3.2f, .5f});
    Change([&] { Shown(stage).SetUserDimensions({1.8f, .3f, 1.8f}); });
    const auto expectStack = [&](const char* when) {
        EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "") << when;
        // The vase's height above the table is 0.75 m by the table's own scale, wherever the table
        // itself stands.
        EXPECT_NEAR(vase->PlaneOffset() - table->PlaneOffset(), .75f * table->Scale().y, .02f) << when;
    };
    Take(vase), MoveTo(3.5f, 3.3f), Lift();
    Take(table), MoveTo(1.2f, 1.2f), Lift();
    expectStack("the table is dragged");
    EXPECT_NEAR(table->PlaneOffset(), .3f, .005f);
    // Held 0.7 m off its middle, so the platform goes to 2.8 and takes the table and the vase
    // along, two levels of a stack.
    Take(stage, Vec3(.5f, 0, .5f)), MoveTo(2.1f, 2.1f), Lift();
    expectStack("the platform is dragged");
    EXPECT_GT(PlanOf(table).x, 2.5f);
    ExpectOneStep();
    // The platform grows from 0.3 to 0.5 m. The table has to rise by that, and the vase with it.
    Change([&] { Shown(stage).SetLength(.5f, IChangeLengthController::Height); });
    expectStack("the platform gets higher");
    EXPECT_NEAR(table->PlaneOffset(), .5f, .005f);
    Change([&] { Shown(table).SetLength(.6f, IChangeLengthController::Length); });
    expectStack("the table gets narrower");
    Change([&] { RemoveFurniture::Remove(Shown(stage)); });
    expectStack("the platform is removed");
    // Without the platform the table is on the floor, with the vase still on it.
    EXPECT_EQ(table->PlaneOffset(), 0);
}

TEST_F(FurnitureDragTest, APlantBesideATableStandsOnTheFloorAndACopyNeverHalfOnIt) {
    OpenPlan();
    const auto table = Put(kTable, Floor(), {2, 2}), plant = Put("273", Floor(), {.6f, .6f}),
               lamp = Put(kLamp, Floor(), {3.5f, .5f});
    Take(plant), MoveTo(BoxOf(table).min.x - .15f, 2), Lift();
    // Its leaves reach over the table by more than 0.1 m, but its pot stands beside it. So the box
    // alone must not decide.
    EXPECT_GT(BoxOf(plant).max.x, BoxOf(table).min.x + .1f);
    EXPECT_EQ(plant->PlaneOffset(), 0);
    Take(lamp), MoveTo(BoxOf(table).max.x - .1f, 2), Lift();
    EXPECT_GT(lamp->PlaneOffset(), .7f);
    // Twelve copies are more than the table has room for. The later ones have to go elsewhere as a
    // whole and not hang over its edge.
    for (int i = 0; i < 12; i++) Change([&] { ProjectHelper::DuplicateFurniture(lamp); });
    for (const auto& fault : Tidiness::Of(FirstLevel())) EXPECT_FALSE(Contains(fault, "hangs")) << fault;
}

TEST_F(FurnitureDragTest, ATreeThatIsDraggedOverASofaStaysOnTheFloor) {
    OpenPlan();
    const auto sofa = Put("706", Floor(), {2, 2}), tree = Put("273", Floor(), {.6f, .6f});
    Take(tree), MoveTo(2, 2);
    // Already during the drag, so the tree doesn't jump up and down on its way over furniture.
    EXPECT_NEAR(BoxOf(tree).min.y, 0, .01f);
    Lift();
    EXPECT_EQ(tree->PlaneOffset(), 0);
}

TEST_F(FurnitureDragTest, TheCopyOfALampWhoseNightstandIsFullComesOntoALowerOne) {
    OpenPlan();
    const auto left = Put(kNightstand, Floor(), {.6f, .4f}), right = Put("747", Floor(), {3.4f, .4f}),
               lamp = Put(kLamp, Floor(), {.6f, .4f}, 0, left->Height());
    ASSERT_TRUE(Stacking(Shown(lamp)).RestsOn(Shown(left)));
    Ref<Furniture> copy;
    Change([&] { copy = ProjectHelper::DuplicateFurniture(lamp); });
    // There is no room beside the lamp on its own nightstand, so the copy goes to the other one,
    // although its top is at another height.
    EXPECT_TRUE(Stacking(Shown(copy)).RestsOn(Shown(right)));
    EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
    // Both are full.
    Change([&] { copy = ProjectHelper::DuplicateFurniture(lamp); });
    // With both tops taken the floor is left.
    EXPECT_EQ(copy->PlaneOffset(), 0);
    EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
}

TEST_F(FurnitureDragTest, APlantThatReachesOverItsTableKeepsOutOfTheWallToWhichThatIsDragged) {
    OpenPlan();
    const auto table = Put(kTable, Floor(), {2, 2}), plant = Put("232", Floor(), {.6f, .6f});
    Take(plant), MoveTo(BoxOf(table).min.x + .2f, 2), Lift();
    ASSERT_GT(plant->PlaneOffset(), .3f);
    // The plant has to reach over the table's edge by at least 0.1 m, or the wall would stop the
    // table first and nothing would be tried.
    ASSERT_LT(BoxOf(plant).min.x, BoxOf(table).min.x - .1f);
    Take(table, Vec3(BoxOf(table).max.x - .1f, 0, 2)), MoveTo(.3f, 2), Lift();
    // Table and plant both end at the wall: the table comes all the way, and the plant is moved
    // inwards on it.
    EXPECT_NEAR(BoxOf(table).min.x, .1f, .01f);
    EXPECT_NEAR(BoxOf(plant).min.x, .1f, .01f);
}

TEST_F(FurnitureDragTest, ATelevisionAcrossItsUnitComesOffTheWallToWhichThatIsDraggedAsFarAsItStands) {
    OpenPlan();
    const auto unit = Put("882", Floor(), {2, 2}), television = Put("883", Floor(), {2, 2}, 45, unit->Height());
    ASSERT_TRUE(Stacking(Shown(television)).RestsOn(Shown(unit)));
    // At 45 degrees the television reaches further back than its unit. The unit has to come to the
    // wall all the same, and the television moves forward on it.
    Take(unit, Vec3(BoxOf(unit).min.x + .05f, 0, 2)), MoveTo(BoxOf(unit).min.x + .05f, .2f), Lift();
    ASSERT_NEAR(BoxOf(unit).min.z, .1f, .01f);
    EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
    EXPECT_TRUE(Stacking(Shown(television)).RestsOn(Shown(unit)));
}

TEST_F(FurnitureDragTest, ATelevisionComesOntoTheSideboardAtAnotherWallOrHangsAboveThat) {
    for (const bool hangs : {false, true})
        for (const bool is3D : {false, true}) {
            SCOPED_TRACE(Concat(hangs ? "on the wall" : "on its unit", is3D ? ", in 3D" : ", in the plan"));
            is3D ? Open3D() : OpenPlan();
            if (is3D) Look({2, 1.6f, .3f}, {2, 1, 4}), driver.Seconds(1);
            const auto sideboard = Put("867", Floor(), {2, 3.67f}, 180), unit = Put("882", Floor(), {3.67f, 2}, 270);
            auto& wall = Face(kRight);
            // Either hung on the right wall or standing on the unit before it. In both cases the
            // way leads to the sideboard at the far wall.
            const auto television = hangs ? Put("884", wall.Plain(), wall.ProjectTo2D({3.9f, .5f, 2}))
                                          : Put("883", Floor(), {3.67f, 2}, 270, unit->Height());
            const Vec3 from = BoxOf(television).Center();
            // In 3D the finger stays as high as the hold, in the plan height doesn't matter.
            Take(television, from), MoveTo({2, is3D ? from.y : 0, 3.8f}), Lift();
            EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
            // One that stands is right on the sideboard; one that hangs keeps 0.1 m above it.
            EXPECT_NEAR(BoxOf(television).min.y, sideboard->Height() + (hangs ? .1f : 0), .01f);
            EXPECT_LT(AngleApart(Shown(television).DomainPlacement().Heading(), 180), 1);
        }
}

TEST_F(FurnitureDragTest, ATelevisionThatComesAboveASideboardHangsInNoPicture) {
    OpenPlan();
    Put("867", Floor(), {2, 3.67f}, 180);
    auto& wall = Face(kRight);
    const auto picture = Put("082", Face(kForward).Side(), Face(kForward).ProjectTo2D({1.3f, 1.2f, 3.9f})),
               television = Put("884", wall.Plain(), wall.ProjectTo2D({3.9f, .5f, 2}));
    Take(television, BoxOf(television).Center()), MoveTo(2, 3.8f), Lift();
    const Box is = BoxOf(television), other = BoxOf(picture);
    ASSERT_NEAR(is.max.z, 3.9f, .01f);
    // The boxes are apart if they are so in one direction at least: beside each other, or one
    // above the other.
    EXPECT_TRUE(is.min.x > other.max.x || is.max.x < other.min.x || is.min.y > other.max.y || is.max.y < other.min.y);
    EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
}

TEST_F(FurnitureDragTest, AChairStaysBelowACubeThatHangsOnTheWall) {
    for (const bool is3D : {false, true}) {
        is3D ? Open3D() : OpenPlan();
        if (is3D) Look({2, 1.6f, .3f}, {2, .5f, 4});
        // Its foot is at 1.5 m, so there is room for a chair below it.
        const auto shelf = Put(kCube, Face(kForward).Side(), Face(kForward).ProjectTo2D({2, 1.5f, 3.9f}));
        const auto chair = Put(kChair, Floor(), {1, 2});
        Take(chair), MoveTo({2, is3D ? .3f : 0, is3D ? 3.85f : 3.6f}), Lift();
        EXPECT_NEAR(BoxOf(chair).Center().x, 2, .2f);
        // Seen from above the two overlap, so the chair is really below the cube and hasn't
        // stopped before it.
        EXPECT_GT(BoxOf(chair).max.z, BoxOf(shelf).min.z);
        EXPECT_EQ(chair->PlaneOffset(), 0) << is3D;
    }
}

TEST_F(FurnitureDragTest, ATelevisionComesOffTheWallAlsoWhenItsUnitIsPushedBelowATableOrItsRim) {
    for (const auto& [id, place] : {std::pair(kTable, Point(2, .6f)), {kRoundTable, Point(2.2f, .95f)}}) {
        SCOPED_TRACE(id);
        OpenPlan();
        const auto table = Put(id, Floor(), place), unit = Put("882", Floor(), {2, 3}),
                   television = Put("883", Floor(), {2, 3}, 45, unit->Height());
        // The table has to be higher than the unit, so that this can go below it.
        ASSERT_GT(table->Height(), unit->Height() + .1f);
        Take(unit, Vec3(BoxOf(unit).min.x + .05f, 0, 3)), MoveTo(BoxOf(unit).min.x + .05f, .2f), Lift();
        ASSERT_NEAR(BoxOf(unit).min.z, .1f, .01f);
        // The unit has come to the wall below the table, and the television still keeps off the
        // wall, though the table's top or rim is near it.
        EXPECT_EQ(Tidiness::Since({}, FirstLevel(), unit), "");
        EXPECT_TRUE(Stacking(Shown(television)).RestsOn(Shown(unit)));
    }
}

TEST_F(FurnitureDragTest, BelowAShelfOrATableThingsStayOnTheirFurnitureWhenTheyAreCopiedOrTurned) {
    OpenPlan();
    auto& face = Face(-kForward);
    const auto sideboard = Put("867", Floor(), {2, .42f}),
               player = Put("886", Floor(), {2, .3f}, 0, sideboard->Height());
    Put("875", face.Plain(), face.ProjectTo2D({2, 1.35f, .1f}));
    Ref<Furniture> copy;
    Change([&] { copy = ProjectHelper::DuplicateFurniture(player); });
    // The shelf above covers the sideboard in the plan. It mustn't be taken for what the copy
    // stands on, nor for a hindrance.
    EXPECT_TRUE(Stacking(Shown(copy)).RestsOn(Shown(sideboard)));

    OpenPlan();
    Put(kTable, Floor(), {2, .6f});
    const auto unit = Put("882", Floor(), {2, .31f}), television = Put("883", Floor(), {2, .4f}, 0, unit->Height());
    Change([&] { Shown(television).StartRotate(), Shown(television).RotateTo(45), Shown(television).EndRotate(); });
    // Turned to 45 degrees it would reach into the wall, so it is moved forward and stays on its
    // unit below the table.
    EXPECT_GT(television->Position().Y, .5f);
    EXPECT_TRUE(Stacking(Shown(television)).IsCarried());
}

TEST_F(FurnitureDragTest, WhatStandsOnAnInnerBoardStaysThereUntilItIsDraggedOff) {
    Open3D();
    Look({2, 1.6f, .2f}, {2, .8f, 3});
    Put("869", Floor(), {2, 2});
    // 0.94 m is the height of a board inside and not of the top.
    const auto table = Put(kTable, Floor(), {3.2f, 2}), vase = Put("101", Floor(), {2, 2}, 0, .94f);
    // First a move of 0.1 m on the same board, which must not lift the vase to the top, then one
    // over to the table.
    for (const auto& [place, height] : {std::pair(Vec2(2.1f, 2), .94f), {{3.2f, 2}, table->Height()}}) {
        // The finger is at the middle of the vase's box, so the target is this middle moved by the
        // way from the vase's place to the wanted one.
        Take(vase), MoveTo(BoxOf(vase).Center() + Vec3(place.x, height, place.y) - Shown(vase).DomainPosition());
        Lift();
        EXPECT_LT(glm::distance(Vec2(vase->Position()), place), .03f);
        EXPECT_NEAR(vase->PlaneOffset(), height, .01f);
    }
    Change([&] { vase->SetPosition({2, 2}), vase->SetPlaneOffset(.94f); });
    Take(vase), MoveTo(.8f, 1.2f), Lift();
    EXPECT_EQ(vase->PlaneOffset(), 0);
}

TEST_F(FurnitureDragTest, InThePlanALampStaysOnItsSideboardBelowAWallShelf) {
    OpenPlan();
    auto& face = Face(-kForward);
    const auto sideboard = Put("867", Floor(), {2, .42f}), table = Put(kTable, Floor(), {2, 3});
    const auto lamp = Put(kLamp, Floor(), {2, .3f}, 0, sideboard->Height());
    Put("875", face.Plain(), face.ProjectTo2D({2, 1.5f, .1f}));
    const auto drag = [&](float x, float z) {  // held before the shelf
        // The hold is 0.12 m before the lamp's middle, and the same is added to the target, so the
        // lamp itself has to come to (x, z).
        const Vec3 held(lamp->Position().X, 0, lamp->Position().Y + .12f);
        Take(lamp, held), MoveTo(x, z + .12f), Lift();
        EXPECT_AT(lamp->Position(), x, z);
    };
    // Along the sideboard, each time below the shelf: the height has to stay that of the
    // sideboard. Then it goes onto a table and at last to the floor.
    for (const float x : {2.05f, 1.9f, 2.6f}) {
        drag(x, .3f);
        EXPECT_NEAR(lamp->PlaneOffset(), sideboard->Height(), .001f) << x;
    }
    drag(2, 3);
    EXPECT_NEAR(lamp->PlaneOffset(), table->Height(), .01f);
    drag(.5f, 2);
    EXPECT_EQ(lamp->PlaneOffset(), 0);
}

TEST_F(FurnitureDragTest, ARugLiesOnAThickerOneUntilThatGoes) {
    OpenPlan();
    const auto rug = Put("202", Floor(), {2, 2}), runner = Put("205", Floor(), {2, .6f}),
               below = Put("205", Floor(), {2, 2});
    const float edge = BoxOf(rug).max.z - .2f;
    // Once 0.2 m inside the edge and so only partly on the large rug, once in its middle. In both
    // cases the runner lies on it, by less than 5 mm.
    for (const float z : {edge, 2.f}) {
        Take(runner), MoveTo(2, z), Lift();
        EXPECT_AT(runner->Position(), 2, z);
        EXPECT_GT(BoxOf(runner).min.y, BoxOf(rug).max.y);
        EXPECT_LT(BoxOf(runner).min.y, BoxOf(rug).max.y + .005f);
    }
    Take(rug, Vec3(2, 0, edge)), MoveTo(2.2f, edge), Lift();
    // The runner goes along by 0.2 m, while the one below stays at (2, 2).
    EXPECT_AT(runner->Position(), 2.2f, 2);
    EXPECT_AT(below->Position(), 2, 2);
    // Else it would come down onto that one.
    Change([&] { Floor().Furniture().Remove(below); });
    Change([&] { RemoveFurniture::Remove(Shown(rug)); });
    EXPECT_LT(runner->PlaneOffset(), .005f);
}

TEST_F(FurnitureDragTest, ALargerRugComesBelowTheSmallerOnes) {
    OpenPlan();
    const auto small = Put("205", Floor(), {1.5f, 3}), rug = Put("202", Floor(), {2, 1}),
               away = Put("205", Floor(), {2, .6f}, 0);
    const auto isOnRug = [&](const Ref<Furniture>& each) {
        // Just above the large rug: higher than its top, but by less than 5 mm.
        return BoxOf(each).min.y > BoxOf(rug).max.y && BoxOf(each).min.y < BoxOf(rug).max.y + .005f;
    };
    Session().History().Clear();
    Take(rug, Vec3(2, 0, 1.5f)), MoveTo(1.8f, 3.3f), Lift();
    // The dragged rug goes below the small one, which is lifted but not moved.
    EXPECT_TRUE(isOnRug(small));
    EXPECT_FALSE(isOnRug(away));
    EXPECT_AT(small->Position(), 1.5f, 3);
    ExpectOneStep();
}

TEST_F(FurnitureDragTest, OfTwoEqualRugsTheLaterOneLiesOnTheOther) {
    OpenPlan();
    const auto first = Put("202", Floor(), {2, 1}), second = Put("202", Floor(), {2, 3});
    const auto expectOn = [&](const Ref<Furniture>& lower, const Ref<Furniture>& upper) {
        EXPECT_GT(BoxOf(upper).min.y, BoxOf(lower).max.y);
        EXPECT_LT(BoxOf(upper).min.y, BoxOf(lower).max.y + .005f);
    };
    // Whichever is dragged over the other, the first one stays the lower. The order in which they
    // came decides, not the drag.
    for (const auto& dragged : {first, second}) {
        Take(dragged), MoveTo(2, dragged == first ? 2.5f : 1.5f), Lift();
        expectOn(first, second);
        ExpectOneStep();
        Session().History().Undo();
    }
    // There is no room beside it.
    Change([&] { Floor().Furniture().Remove(second), first->SetPosition({2, 2}); });
    Ref<Furniture> copy;
    Change([&] { copy = ProjectHelper::DuplicateFurniture(first); });
    // A copy is later than its original, and in the middle of the room there is no free floor for
    // it.
    expectOn(first, copy);
}

TEST_F(FurnitureDragTest, ARugThatBecomesLargerOrIsTurnedComesBelowTheSmallerOnes) {
    OpenPlan();
    const auto small = Put("205", Floor(), {2.4f, 2}), rug = Put("202", Floor(), {1.5f, 2});
    // Makes the rug narrow, so that at first it lies beside the small one. Each way below then
    // makes it reach over it.
    Change([&] { small->SetScale({.4f, 1, .4f}), rug->SetScale({.3f, 1, 1}); });
    driver.Frames(3);
    ASSERT_LT(BoxOf(rug).max.x, BoxOf(small).min.x);
    const std::pair<const char*, std::function<Ref<Furniture>()>> ways[] = {
        {"typed",
         [&] {
             Shown(rug).SetLength(3.1f, IChangeLengthController::Length);
             return rug;
         }},
        {"turned",
         [&] {
             Change([&] { Shown(rug).StartRotate(), Shown(rug).RotateTo(90), Shown(rug).EndRotate(); });
             return rug;
         }},
        {"replaced",
         [&] {
             const auto larger = New("202");
             return ProjectHelper::ReplaceFurniture(rug, larger, nullptr, true);
         }},
    };
    for (const auto& [what, change] : ways) {
        SCOPED_TRACE(what);
        before = Text();
        const auto now = change();
        driver.Seconds(.5f);
        // The rug has to have come over the small one, or the height below would prove nothing.
        ASSERT_GT(BoxOf(now).max.x, BoxOf(small).min.x + .2f) << "it has come over it";
        EXPECT_GT(BoxOf(small).min.y, BoxOf(now).max.y);
        ExpectOneStep();
        Session().History().Undo();
        driver.Frames(3);
    }
}

TEST_F(FurnitureDragTest, ATelevisionAcrossItsUnitStaysOffTheWallWhenTheUnitOrItselfIsReplaced) {
    OpenPlan();
    // The television at 45 degrees is 0.56 m from the near wall and the unit right at it, so the
    // television stands as far forward as it needs.
    auto unit = Put("882", Floor(), {2, .31f}), television = Put("883", Floor(), {2, .56f}, 45, unit->Height());
    const auto expectStands = [&](const std::string& by) {
        EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "") << by;
        EXPECT_TRUE(Stacking(Shown(television)).RestsOn(Shown(unit))) << by;
    };
    expectStands("nothing");
    // Units of other sizes, one after the other, each in the place of the last. The television has
    // to stay on the new one and off the wall.
    for (const std::string id : {"881", "882", "772", "881"}) {
        Change([&] { unit = ProjectHelper::ReplaceFurniture(unit, New(id)); });
        expectStands(id);
    }
    Change([&] { television = ProjectHelper::ReplaceFurniture(television, New("883")); });
    expectStands("another television");
}

TEST_F(FurnitureDragTest, InACornerAPlantStaysOnItsWashingMachineAndALampOnItsTableOnAPlatform) {
    OpenPlan();
    const auto machine = Put("351", Floor(), {3, 3});
    const auto plant = Put("232", Floor(), {2.76f, 2.76f}, 45, machine->Height());
    Take(machine, Vec3(3.27f, 0, 3.27f)), MoveTo(.2f, .2f), Lift();
    EXPECT_AT(Vec2(BoxOf(machine).min.x, BoxOf(machine).min.z), .1f, .1f);
    // The height at which it would stand at its place now is the one that it has, so it is still
    // on the machine after both walls have moved it inwards.
    EXPECT_NEAR(Stacking(Shown(plant)).OffsetAt(Shown(plant).DomainPlacement()), plant->PlaneOffset(), .01f);

    const auto platform = Put(kCube, Floor(), {2, 2});
    Change([&] { Shown(platform).SetUserDimensions({1.8f, .2f, 1.8f}); });
    const auto table = Put(kTable, Floor(), {1.5f, 2}, 0, .2f);
    const auto lamp = Put(kLamp, Floor(), {1.2f, 2}, 0, .2f + table->Height());
    Take(platform, Vec3(2.8f, 0, 2.8f)), MoveTo(2, 2.8f), Lift();
    // The table reaches over the platform's edge and comes to the wall. The lamp has to keep its
    // 0.3 m from the table's middle, though it is carried only through the table.
    EXPECT_NEAR(BoxOf(table).min.x, .1f, .01f);
    EXPECT_AT(lamp->Position(), table->Position().X - .3f, 2);
}

TEST_F(FurnitureDragTest, APlantStaysOnItsTableWhenTheNextOneGoesOverWhichItOnlyReaches) {
    OpenPlan();
    const auto table = Put(kTable, Floor(), {2, 1}), plant = Put("232", Floor(), {.6f, 3.4f});
    // The two tables touch, so the plant on the first reaches over the second.
    const auto next = Put(kTable, Floor(), {2, 1 + BoxOf(table).Size().z});
    Take(plant), MoveTo(2, BoxOf(table).max.z - .2f), Lift();
    ASSERT_GT(plant->PlaneOffset(), .3f);
    ASSERT_GT(BoxOf(plant).max.z, BoxOf(next).min.z + .05f);
    const Vec2 place = plant->Position();
    // The second goes away without the plant, which only reached over it.
    Take(next), MoveTo(2, 3.4f), Lift();
    EXPECT_GT(BoxOf(next).min.z, BoxOf(table).max.z + .1f);
    EXPECT_AT(plant->Position(), place.x, place.y);
    // Its own table does take it along, by the same 0.3 m.
    Take(table, Vec3(2, 0, .8f)), MoveTo(1.7f, .8f), Lift();
    EXPECT_AT(table->Position(), 1.7f, 1);
    EXPECT_AT(plant->Position(), place.x - .3f, place.y);
}

TEST_F(FurnitureDragTest, APlanterStaysOnItsTableWhenTheNextOneGoesOnWhichOnlyItsEdgeStands) {
    OpenPlan();
    const auto table = Put(kTable, Floor(), {2, 1}), next = Put(kTable, Floor(), {2, 1 + BoxOf(table).Size().z});
    // 0.05 m inside the table's edge, so a part of the planter stands on the next table. Where its
    // middle is decides with which it goes.
    const float place = BoxOf(table).max.z - .05f;
    const auto planter = Put("648", Floor(), {2, place}, 0, table->Height());
    Take(next, Vec3(2, 0, BoxOf(next).max.z - .1f)), MoveTo(2, 3.4f), Lift();
    EXPECT_GT(BoxOf(next).min.z, BoxOf(table).max.z + .1f);
    EXPECT_AT(planter->Position(), 2, place);
}

TEST_F(FurnitureDragTest, AVaseStaysOnItsTableWhenTheChairBelowOrTheNextTableIsRemoved) {
    OpenPlan();
    const auto table = Put(kTable, Floor(), {2, 2});
    const Box top = BoxOf(table);
    const auto chair = Put(kChair, Floor(), {2, top.max.z}), next = Put(kTable, Floor(), {2, top.min.z - .45f});
    // One vase is above the chair that is pushed below the table, the other only 2 mm inside the
    // edge at the next table. Neither is carried by what is removed.
    const auto vase = Put("103", Floor(), {2, top.max.z - .2f}, 0, table->Height()),
               other = Put("103", Floor(), {2, top.min.z + .002f}, 0, table->Height());
    Change([&] { RemoveFurniture::Remove(Shown(chair)); });
    EXPECT_NEAR(vase->PlaneOffset(), table->Height(), .01f);
    Change([&] { RemoveFurniture::Remove(Shown(next)); });
    EXPECT_NEAR(other->PlaneOffset(), table->Height(), .01f);
}

TEST_F(FurnitureDragTest, ATelevisionOnTwoTablesComesDownWhenTheHigherOneIsRemoved) {
    OpenPlan();
    const auto table = Put(kTable, Floor(), {1.1f, 2}), lower = Put(kTable, Floor(), {2.9f, 2});
    // 0.02 m lower than the other. The television reaches over both and stands on the higher one.
    Change([&] { Shown(lower).SetLength(table->Height() - .02f, IChangeLengthController::Height); });
    const auto television = Put("883", Floor(), {2.03f, 2}, 0, table->Height());
    Change([&] { RemoveFurniture::Remove(Shown(table)); });
    // When that goes, the lower one still carries it, so it comes down by 0.02 m and not to the
    // floor.
    EXPECT_NEAR(television->PlaneOffset(), BoxOf(lower).max.y, .005f);
}

// That of the first item is there at once, before the home stands.
TEST_F(FurnitureDragTest, TheFirstItemOfAHomeIsInItsPlace) {
    for (const bool isUpstairs : {false, true})
        for (const bool isLamp : {false, true}) {
            const auto plan = PlanOfRooms(), upper = PlanOfRooms();
            // The second level is taken from another plan of the same rooms.
            plan->building->Levels().Add(Ref<Level>(upper->building->Levels()[0]));
            const Ref<Room> room = plan->building->Levels()[isUpstairs]->Rooms()[0];
            const auto item = New(isLamp ? "420" : kTable);
            // The item is in the plan before that is opened, at x = 2 in the room: on the ceiling
            // this is -2.
            item->SetPosition({isLamp ? -2.f : 2.f, 2});
            (isLamp ? room->Ceiling()->Furniture() : room->Floor()->Furniture()).Add(item);
            OpenPlan(plan);
            driver.WaitFor([] { return SceneObjectFactory::AllLoadingAssetObjectsCount() == 0; });
            const float ground = Shown(item).ParentLevel()->GetAltitude();
            EXPECT_EQ(ground > 1, isUpstairs);
            // Measured from its own level's floor: a lamp at 3 m, a table at 0, upstairs as on the
            // ground.
            EXPECT_NEAR(Shown(item).Owner().Position().y - ground, isLamp ? 3 : 0, .01f) << isLamp << isUpstairs;
        }
}

TEST_F(FurnitureDragTest, WhatStandsOnAThinThingStaysOnThatWhateverHappensToTheTableBelow) {
    static constexpr char kHob[] = "501", kBasin[] = "323", kLowTable[] = "741";
    const std::pair<const char*, std::function<void(const Ref<Furniture>&)>> changes[] = {
        {"removed", [](const auto& table) { RemoveFurniture::Remove(Shown(table)); }},
        {"replaced", [](const auto& table) { ProjectHelper::ReplaceFurniture(table, New(kLowTable)); }},
        {"lower", [](const auto& table) { Shown(table).SetLength(.5f, IChangeLengthController::Height); }}};
    for (const char* thin : {kHob, kBasin})
        for (const auto& [name, change] : changes)
            for (const bool isRaised : {true, false}) {  // else it was pushed below them, and they reach into it
                SCOPED_TRACE(Concat(thin, " ", name, " ", isRaised));
                OpenPlan();
                const auto table = Put(kTable, Floor(), {2, 2});
                // The vases were there first.
                const auto vases = Put("103", Floor(), {2, 2}, 0, table->Height());
                const auto below = Put(thin, Floor(), {2, 2}, 0, table->Height());
                // How much higher the vases would be on the thin thing than on the table itself.
                const float above = Stacking(Shown(vases)).OffsetAt(Shown(vases).DomainPlacement()) - table->Height();
                ASSERT_GT(above, .005f);
                // The other case leaves the vases at the table's height, as if the thin thing had
                // been put around them. They belong on it nevertheless.
                if (isRaised) Change([&] { vases->SetPlaneOffset(table->Height() + above); });
                Change([&] { change(table); });
                EXPECT_LT(below->PlaneOffset(), .6f);
                // Table removed, replaced or lowered: the thin thing comes down below 0.6 m, and
                // the vases are again above it by the same amount.
                EXPECT_NEAR(vases->PlaneOffset() - below->PlaneOffset(), above, .005f);
            }
}

TEST_F(FurnitureDragTest, WhatComesOntoTheOtherTableTakesAlongWhatStandsOnIt) {
    OpenPlan();
    const auto table = Put(kTable, Floor(), {1.1f, 2}), other = Put(kTable, Floor(), {2.9f, 2});
    // It reaches over both tables, from x = 1.1 and 2.9, but its middle is nearer to the second
    // one's side.
    const auto hob = Put("501", Floor(), {2.1f, 2}, 0, table->Height());
    const auto vases = Put("103", Floor(), {2.25f, 2}, 0, table->Height());
    Change([&] { vases->SetPlaneOffset(Stacking(Shown(vases)).OffsetAt(Shown(vases).DomainPlacement())); });
    const auto way = [&] { return Vec2(vases->Position()) - Vec2(hob->Position()); };
    const Vec2 before = way();
    const float above = vases->PlaneOffset() - hob->PlaneOffset();
    ASSERT_GT(above, .005f);
    Change([&] { RemoveFurniture::Remove(Shown(other)); });
    EXPECT_NEAR(hob->PlaneOffset(), table->Height(), .005f);
    EXPECT_NEAR(vases->PlaneOffset() - hob->PlaneOffset(), above, .005f);
    // The hob may be moved onto the table that is left. The vases have to be moved by the same way
    // and keep their height above it.
    EXPECT_LT(glm::distance(way(), before), .01f);
}

TEST_F(FurnitureDragTest, CubesOnARemovedOneComeDownInTheirOrder) {
    OpenPlan();
    std::vector<Ref<Furniture>> cubes;
    for (int i = 0; i < 3; i++) cubes.push_back(Put(kCube, Floor(), {2, 2}, 0, float(i) * .5f));
    ASSERT_NEAR(cubes[0]->Height(), .5f, .001f);
    Change([&] { RemoveFurniture::Remove(Shown(cubes[0])); });
    // The second cube is on the floor and the third on it. If they came down in another order, the
    // third would be below the second or in it.
    EXPECT_NEAR(cubes[1]->PlaneOffset(), 0, .005f);
    EXPECT_NEAR(cubes[2]->PlaneOffset(), .5f, .005f);
}

TEST_F(FurnitureDragTest, AChairOnAPanelComesDownWithItWhenThePlatformBelowIsRemoved) {
    OpenPlan();
    const auto platform = Put(kCube, Floor(), {2, 2});
    Change([&] { Shown(platform).SetUserDimensions({2, .4f, 2}); });
    const auto panel =
        Make<MaterialRegionVariationInfo>(Make<MaterialData>(Color(1, 0, 0)), "FloorRegion")->CreateFurniture();
    panel->SetPosition({2, 2});
    Change([&] { Floor().Furniture().Add(panel); });
    ASSERT_TRUE(panel->Info()->IsFloorPanel());
    // The panel is 5 mm thick and lies on a platform of 0.4 m, with the chair on the panel.
    Change([&] { Shown(panel).SetUserDimensions({1.5f, .005f, 1.5f}); });
    Change([&] { panel->SetPlaneOffset(BoxOf(platform).max.y); });
    const auto chair = Put(kChair, Floor(), {2, 2}, 0, BoxOf(panel).max.y);
    Change([&] { RemoveFurniture::Remove(Shown(platform)); });
    EXPECT_NEAR(panel->PlaneOffset(), 0, .005f);
    // Only the 5 mm of the panel are left below the chair.
    EXPECT_NEAR(chair->PlaneOffset(), .005f, .005f);
}

TEST_F(FurnitureDragTest, ATelevisionAcrossTwoTablesComesOntoTheOtherWhenItsOwnIsRemoved) {
    OpenPlan();
    const auto table = Put(kTable, Floor(), {1.1f, 2}), other = Put(kTable, Floor(), {2.9f, 2});
    const auto television = Put("883", Floor(), {2.2f, 2}, 0, table->Height());
    Change([&] { RemoveFurniture::Remove(Shown(other)); });
    // It stays at the height that it had, on the table that is left, instead of coming down
    // between them.
    EXPECT_NEAR(television->PlaneOffset(), table->Height(), .005f);
    EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
}

TEST_F(FurnitureDragTest, ATableThatComesOverALowerOneLeavesWhatStandsOnThat) {
    OpenPlan();
    Put("741", Floor(), {2, 2});
    const auto vase = Put("103", Floor(), {3.4f, 3.4f}), desk = Put("771", Floor(), {1, 3.4f});
    Take(vase), MoveTo(2, 2), Lift();
    EXPECT_GT(vase->PlaneOffset(), .3f);
    // Over the low table and away again. The desk never carried the vase, so it mustn't take it
    // along on the second drag.
    Take(desk), MoveTo(2, 2), Lift();
    Take(desk), MoveTo(1, 3.4f), Lift();
    EXPECT_AT(vase->Position(), 2, 2);
}

TEST_F(FurnitureDragTest, ASofaThatComesOverATableOfItsHeightLeavesWhatStandsOnThat) {
    // Sofas placed a few centimetres apart on both sides of the table, so that its back or its
    // arms are at different points below the vase.
    for (const float z : {1.62f, 1.66f, 1.7f, 2.3f, 2.34f, 2.38f}) {
        OpenPlan();
        Put("762", Floor(), {2, 2});
        const auto vase = Put("103", Floor(), {3.4f, .6f}), sofa = Put("704", Floor(), {1.5f, 3.4f});
        Take(vase), MoveTo(2, 2), Lift();
        const float height = vase->PlaneOffset();
        EXPECT_GT(height, .7f);
        Take(sofa), MoveTo(2, z), Lift();
        Take(sofa), MoveTo(1.5f, 3.4f), Lift();
        EXPECT_AT(vase->Position(), 2, 2) << z;
        // Neither lifted by the sofa nor left on the floor after it has gone.
        EXPECT_NEAR(vase->PlaneOffset(), height, .001f) << z;
    }
}

TEST_F(FurnitureDragTest, AModuleSelectsItsCabinet) {
    OpenPlan();
    const auto cabinet = Put(kUpper, Face(kForward).Side(), {0, 1.1f});
    const auto parts = Shown(cabinet).Owner().GetAllBelow<DraggableFurnitureController>(true);
    // The last part below the cabinet is one of its modules, not the cabinet itself.
    ASSERT_TRUE(parts.back()->Info()->IsModuleFurniture());
    parts.back()->SetIsSelected(true);
    EXPECT_EQ(Session().selection->Get(), cabinet);
    // The cabinet is selected, but the module that was touched is remembered beside it.
    EXPECT_EQ(Session().selection->GetClicked(), parts.back()->Domain());
}

TEST_F(FurnitureDragTest, ModularItemsMeasureTheirModulesHoweverTheyAreHung) {
    OpenPlan();
    const auto mirrored = New(kUpper);
    // A negative scale mirrors the cabinet. Its measured size has to be positive all the same.
    mirrored->SetScale({-1, 1, 1}), mirrored->SetPosition({0, 1.1f});
    Change([&] { Face(kForward).Side().Furniture().Add(mirrored); });
    EXPECT_LT(glm::distance(Shown(mirrored).GetInitialSize(), Vec3(.61f, .76f, .38f)), .05f);
    const auto symbol = [&] { return Shown(mirrored).Owner().Find("furnitureObj")->Get<Collider>()->WorldBounds(); };
    EXPECT_NEAR(symbol().max.z, 3.9f, .01f);
    Shown(mirrored).SetTemporarySize(Vec3(1.2f, .76f, .38f));
    // The symbol in the plan follows a temporary size, too, also for a mirrored cabinet.
    EXPECT_NEAR(symbol().Size().x, 1.2f, .001f);
}

TEST_F(FurnitureDragTest, APictureThatIsTurnedOnItsWallIsDrawnWhereItHangs) {
    OpenPlan();
    for (const float turn : {0.f, 90.f, 270.f}) {
        const auto picture = Put("085", Face(kForward).Side(), {0, 1.1f}, turn);
        const Box strip = Shown(picture).Owner().Find("furnitureObj")->Get<Collider>()->WorldBounds();
        const Box hung = BoxOf(picture);
        // The strip that stands for the picture in the plan has to begin and end where the picture
        // does, though a turn by 90 degrees swaps its width and height.
        EXPECT_NEAR(strip.min.x, hung.min.x, .01f) << turn;
        EXPECT_NEAR(strip.max.x, hung.max.x, .01f) << turn;
    }
}

TEST_F(FurnitureDragTest, ALampOrATrayComesDownFromALedgeThatIsTurnedOnItsWall) {
    for (const auto& [id, x] : {std::pair("846", 2.f), {"105", 2.1f}, {"105", 2.2f}}) {
        SCOPED_TRACE(Concat(id, " at ", x));
        OpenPlan();
        auto& face = Face(kForward);
        const auto ledge = Put("087", face.Side(), face.ProjectTo2D({2, 1.25f, 0}));
        const auto thing = Put(id, Floor(), {x, 2});
        // Puts the thing at the wall, above the floor where the ledge is, with its back at the
        // face at 3.9.
        Change([&] { thing->SetPosition({x, 3.9f - BoxOf(thing).Size().z / 2}); });
        const float height = Stacking(Shown(thing)).OffsetAt(Shown(thing).DomainPlacement(), nullptr, 1.4f);
        Change([&] { thing->SetPlaneOffset(height); });
        // The setup has to hold: before the turn the ledge carries it.
        ASSERT_TRUE(Stacking(Shown(thing)).RestsOn(Shown(ledge)));
        RotateAnimation::Rotate(Shown(ledge));
        driver.Seconds(1);
        EXPECT_NEAR(ledge->Rotation(), 90, .1f);
        // Upright, the ledge has no top left for it, so the thing comes down to the floor, less
        // than 0.1 m aside.
        EXPECT_EQ(thing->PlaneOffset(), 0);
        EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
        EXPECT_LT(std::abs(BoxOf(thing).Center().x - x), .1f);
        Session().History().Undo();
        // One undo turns the ledge back and has the thing on it again.
        EXPECT_TRUE(Stacking(Shown(thing)).RestsOn(Shown(ledge)));
    }
}

// Its mirror makes the table's box as high as the lamp.
TEST_F(FurnitureDragTest, ALampBeforeAMirrorIsTouchedAndNotItsTable) {
    Open3D();
    const auto table = Put("773", Floor(), {2, 3.6f}, 180), lamp = Put("845", Floor(), {2, 3.5f}, 0, .78f);
    Look({2, 1.6f, .8f}, {2, 1, 3.5f});
    const auto touchedAt = [](Vec3 point) { return HitTest::At(PixelsOf(point), {.atOnce = true}).controller; };
    EXPECT_EQ(touchedAt(BoxOf(lamp).Center()), &Shown(lamp));
    // Below the lamp and beside it, at the front of the table.
    EXPECT_EQ(touchedAt({1.6f, .7f, 3.4f}), &Shown(table));

    // Below it, a stool is meant, and a rug isn't.
    Put("204", Floor(), {2, 3});
    // The rug lies below the table, and the finger means the table; a stool at the same place is
    // meant itself.
    EXPECT_EQ(touchedAt({2, .01f, 3.6f}), &Shown(table));
    const auto stool = Put("792", Floor(), {2, 3.6f});
    EXPECT_EQ(touchedAt({2, .43f, 3.43f}), &Shown(stool));
}

}  // namespace
}  // namespace app
