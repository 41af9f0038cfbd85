/*
 * Checks walking through a home from the outside: input goes in, then the camera's place, the
 * angles and the current room are compared with what is expected. Tour finds ways and doors
 * through a furnished home of two storeys and follows them by keys, joystick or taps; the other
 * tests mostly build small plans for one rule each. Rooms in those plans lie on a grid of 4
 * metres, so x = 4 and z = 4 are wall lines. An angle of 0 looks along z, 90 along x.
 */
#include <deque>
#include <set>

#include "app/editor/RoomWithinRoom.h"
#include "app/editor/context_menu/ContextToolbar.h"
#include "app/editor/views3d/FirstPlace.h"
#include "app/editor/views3d/Views3D.h"
#include "app/editor/views3d/WalkPlaces.h"
#include "app/editor/walls/WallController.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/Distance.h"
#include "document/core/VectorUtils.h"
#include "document/model/Blueprint.h"
#include "engine/canvas/Rectangle.h"
#include "engine/physics/Physics.h"

using namespace app;

namespace {

constexpr char kDoor[] = "582", kArch[] = "591", kWindow[] = "011", kSofa[] = "706", kStairs[] = "621";

// A person who looks where there is room, and goes there.
class Tour : public Views3D {
protected:
    // The furnished home, and the same again as its upper storey.
    void SetUp() override {
        // The home is loaded twice because the two storeys must be separate objects, with rooms
        // and furniture of their own.
        const auto project = PackagedHome("Tutorial"), other = PackagedHome("Tutorial");
        // The Ref keeps the level alive between its removal from one building and its arrival in
        // the other.
        const Ref<Level> upper = other->building->Levels()[0];
        other->building->Levels().Remove(upper);
        project->building->Levels().Add(upper);
        OpenIn("PanoramaView", project);
        ASSERT_TRUE(driver.Tap("Joystick"));
        driver.Seconds(1.5f);
        ASSERT_EQ(ViewName(), "WalkView");
    }

    // Short legs up to a place well within the room; none when there is no way.
    static std::vector<Vec2> WayInto(AbstractRoomController* room) {
        using Cell = std::pair<int, int>;
        // A breadth-first search over cells of 20 cm, counted from where the person stands now.
        // Cell (3, -1), for example, lies .6 m to the right and .2 m back.
        const Vec2 start = Place();
        const auto at = [&](Cell cell) {
            return Vec3(start.x + .2f * float(cell.first), Eye().Position().y, start.y + .2f * float(cell.second));
        };
        const auto roomAt = [](Vec3 place) {
            return RoomSearch::GetRoomByPosition(place, *BaseEditorView::ViewLevel());
        };
        // A cell is free if it lies in a real room and a box the size of a body meets nothing
        // there that would stop the walker. The cast is only 1 mm long, so it tests the spot
        // itself and not a path.
        const auto isFree = [&](Vec3 place) {
            const auto hits =
                Physics::BoxCast(Box::Around(place - kUp * .2f, {.46f, 1, .46f}), kUp, .001f, Layers::In3D);
            return !roomAt(place)->IsLevel() && std::ranges::all_of(hits, [](const RayHit& hit) {
                return WalkView::HandleIgnoreCollision(*hit.collider);
            });
        };
        // Maps each reached cell to the one it was reached from. The start points to itself, so it
        // counts as reached and is not entered again.
        std::map<Cell, Cell> from{{{0, 0}, {0, 0}}};
        for (std::deque<Cell> open{{0, 0}}; !open.empty(); open.pop_front()) {
            Cell cell = open.front();
            // The goal is a cell from which half a metre in all four directions is still the
            // wanted room, so a person there is clear of the walls and doorways.
            if (std::ranges::all_of(std::array{kRight, -kRight, kForward, -kForward},
                                    [&](Vec3 way) { return roomAt(at(cell) + way * .5f) == room; })) {
                std::vector<Vec2> way;
                // Followed backwards from the goal, hence the insertion at the front. The start
                // itself is left out, so the way is empty for a person who already stands well.
                for (; cell != Cell(0, 0); cell = from[cell]) way.insert(way.begin(), {at(cell).x, at(cell).z});
                return way;
            }
            // A cell is noted in the map as soon as it is queued, so none is queued twice. Cells
            // outside the rooms are not free, which keeps the search finite.
            for (const auto& [x, y] : {Cell(1, 0), Cell(-1, 0), Cell(0, 1), Cell(0, -1)})
                if (const Cell next(cell.first + x, cell.second + y); !from.contains(next) && isFree(at(next)))
                    from[next] = cell, open.push_back(next);
        }
        return {};
    }
    static void TurnTo(Vec2 place) {
        // The arguments are x before z because angles count from the z axis: a place straight to
        // the right gives atan2(1, 0), which is 90 degrees.
        Walk().SetHorizAngle(ToDegrees(std::atan2(place.x - Place().x, place.y - Place().y)));
    }

    // While something pushes the person forward.
    void VisitAllRooms(const std::function<void(bool)>& push) {
        for (auto* room : BaseEditorView::ViewLevel()->Rooms().All<AbstractRoomController>()) {
            // Searched anew for each room, since the grid starts where the last walk ended.
            const auto way = WayInto(room);
            push(true);
            for (const Vec2 next : way) {
                // Each leg of 20 cm gets at most 20 frames of .05 s, so one second. Turning again
                // before every frame corrects the drift of the last one, as the push only ever
                // leads forward. The loop ends within 4 cm, and the check below allows 5.
                for (int i = 0; i < 20 && glm::distance(Place(), next) > .04f; i++) TurnTo(next), Frame::Run(.05f);
                ASSERT_LT(glm::distance(Place(), next), .05f) << "stuck on the way into " << room->RoomName();
            }
            push(false);
            // Also catches a room without a way: the person has then not moved and is still in the
            // former room.
            EXPECT_EQ(BaseEditorView::ViewRoom(), room) << room->RoomName();
        }
    }
    void GoUpstairs() {
        // Index 1 is the storey that SetUp added.
        BaseEditorView::SetViewLevel(*Session().building->Levels().All<LevelController>()[1]);
        driver.Seconds(1.5f);
        EXPECT_NEAR(Eye().Position().y, BaseEditorView::ViewLevel()->GetAltitude() + 1.65f, .01f);
        // The check above would also hold on the ground floor, where the eyes are at about 1.65 m;
        // this one proves the change of storey.
        EXPECT_GT(Eye().Position().y, 4);
    }
    // Into each room that a door leads to, and back.
    void TapThroughDoors(std::set<AbstractRoomController*>& visited) {
        // Goes depth first: through a door, on from the room behind it, then back here for the
        // next door. The set is shared by all calls, so loops of rooms end.
        AbstractRoomController* room = BaseEditorView::ViewRoom();
        visited.insert(room);
        for (const auto& [door, behind] : DoorsOf(*room)) {
            // Asked again at each door, because the rooms behind an earlier door may have led
            // there already.
            if (visited.contains(behind)) continue;
            TapThrough(*door);
            ASSERT_EQ(BaseEditorView::ViewRoom(), behind)
                << "from " << room->RoomName() << " to " << behind->RoomName();
            // A fatal failure leaves only the function it occurs in, so it has to be passed on at
            // each depth or the tour would go on from the wrong room.
            ASSERT_NO_FATAL_FAILURE(TapThroughDoors(visited));
            // Two rooms may share several doors. Once the first has led back, the test of the
            // current room keeps the others from being used.
            for (const auto& [back, to] : DoorsOf(*behind))
                if (to == room && BaseEditorView::ViewRoom() != room) TapThrough(*back);
        }
    }

private:
    static std::vector<std::pair<OpeningFurnitureController*, AbstractRoomController*>> DoorsOf(
        AbstractRoomController& room) {
        std::vector<std::pair<OpeningFurnitureController*, AbstractRoomController*>> doors;
        for (const auto& side : room.WallSides())
            for (Opening* opening : side->Openings()) {
                auto* door = AbstractController::For<OpeningFurnitureController>(opening);
                const auto roomAt = [&](float depth) {
                    return RoomSearch::GetRoomByPosition(
                        door->Owner().Position() + door->ParentWallSide()->Normal() * depth,
                        *BaseEditorView::ViewLevel());
                };
                // The depths run along the normal of the door's wall side: .4 m against it must be
                // this room, and .6 m along it another one. A front door has only the level behind
                // it and is left out.
                if (door->Info()->IsDoorOrArch() && roomAt(-.4f) == &room && !roomAt(.6f)->IsLevel())
                    doors.emplace_back(door, roomAt(.6f));
            }
        return doors;
    }
    // The first double tap leads before it, from wherever it was seen; the second one through it.
    void TapThrough(OpeningFurnitureController& door) {
        Walk().PanToController(door, door.GetBoxCenter(), true);
        driver.Seconds(1.4f);
        // Aims 3 cm below the upper edge: for a door 2 m high with its centre at 1 m, that is a
        // height of 1.97 m.
        DoubleTap(door.GetBoxCenter() + kUp * (door.GetDimensions().Extents().y - .03f));  // an arch is only its frame
    }
};

}  // namespace

TEST_F(Tour, ByKeys) {
    // With fewer rooms the tour would prove little, so a poorer home fails here.
    ASSERT_GE(FirstLevel().Rooms().Count(), 4);
    const auto push = [&](bool on) { on ? Input::KeyDown(Key::W) : Input::KeyUp(Key::W); };
    VisitAllRooms(push);
    GoUpstairs();
    VisitAllRooms(push);
}

TEST_F(Tour, ByJoystick) {
    const Vec2 middle = driver.Find("Joystick")->Get<Rectangle>()->ScreenRect().Center();
    const auto push = [&](bool on) {
        // The finger stays down off the middle for the whole walk, while TurnTo alone changes the
        // direction.
        if (on) Input::FingerDown(1, middle), Input::FingerMove(1, middle + Vec2(0, 50));
        else Input::FingerUp(1, middle + Vec2(0, 50)), driver.Frames(2);
    };
    VisitAllRooms(push);
    GoUpstairs();
    VisitAllRooms(push);
}

TEST_F(Tour, ByTaps) {
    std::set<AbstractRoomController*> visited;
    TapThroughDoors(visited);
    GoUpstairs();
    TapThroughDoors(visited);
    // The set holds controllers, not names, so the equal rooms of the two storeys count
    // separately.
    EXPECT_EQ(int(visited.size()), 2 * FirstLevel().Rooms().Count());
}

TEST_F(Views3D, WhatStopsTheWalker) {
    struct Case {
        const char* what;
        Vec3 way;  // from the middle of the first room; the second one lies to the right
        // Null leaves the wall whole.
        const char* opening;
        bool isHidden, passes;
        // A height of 0 keeps the item's own; foot is how far above the floor the opening begins.
        float height = 0, foot = 0;
    };
    for (const Case& each :
         {Case{"an inner wall", kRight, nullptr, false, false}, Case{"an inner door", kRight, kDoor, false, true},
          Case{"a door lower than the body", kRight, kDoor, false, true, 1.8f},
          Case{"an inner window", kRight, kWindow, false, false, 0, .8f},
          Case{"an inner window that reaches the floor", kRight, kWindow, false, true, 2.2f},
          Case{"a hidden inner wall", kRight, nullptr, true, true},
          Case{"a hidden outer wall", kForward, nullptr, true, false},
          Case{"the front door", kForward, kDoor, false, false},
          Case{"an archway to the outside", kForward, kArch, false, false}}) {
        OpenIn("WalkView", PlanOfRooms(2));
        // The order of the rooms in the level is not relied on: the first room of the plan is the
        // one whose centre is left of x = 4.
        const int room = RoomNumber(0).Center().x < 4 ? 0 : 1;
        WallSideController& face = Face(each.way, room);
        if (each.opening) {
            const auto opening = Put(each.opening, face.Side(), {0, each.foot});
            // Changed only after it is in the wall, and through the controller that is shown for
            // it.
            if (each.height > 0)
                Change([&] { Shown(opening).SetLength(each.height, IChangeLengthController::Height); });
        }
        if (each.isHidden) Change([&] { face.ParentWall()->GetWall().SetIsHidden(true); });
        StandAt({2, 2}, each.way == kRight ? 90 : 0);
        // Long enough to reach the wall 2 m away, and to get well past it where the way is open.
        Hold(Key::W, 3);
        // The product picks the coordinate along the way: x when going right, z when going
        // forward.
        const float reached = glm::dot(Eye().Position(), each.way);
        if (each.passes) EXPECT_GT(reached, 4.8f) << each.what;
        else EXPECT_NEAR(reached, 3.75f, .1f) << each.what;
        // With two rooms, 1 - room is the number of the other one.
        EXPECT_EQ(BaseEditorView::ViewRoom(), &RoomShown(each.passes ? 1 - room : room)) << each.what;
    }
}

TEST_F(Views3D, AnArchIsThereAlsoForWhoStandsInIt) {
    OpenIn("WalkView", PlanOfRooms(2));
    WallSideController& face = Face(kRight, RoomNumber(0).Center().x < 4 ? 0 : 1);
    Put(kArch, face.Side(), {0, 0});
    // Just before the line of the wall, exactly on it, and just behind it.
    for (const float x : {3.8f, 4.f, 4.2f}) {
        StandAt({x, 2}, 0);
        int shown = 0;
        // Both sides of the wall have a controller for the arch. Exactly one may be shown: none
        // would make the arch vanish, and two would draw it double.
        for (const auto* each : {&face, face.Opposite()})
            shown += AbstractController::For<OpeningFurnitureController>(each->Side().Openings()[0])->IsShown();
        EXPECT_EQ(shown, 1) << x;
    }
}

TEST_F(Views3D, AShortcutIsNoStep) {
    OpenIn("WalkView", PlanOfRooms());
    StandAt({2, 2}, 0);
    // Control has to be down before S, or the first frames would count as a step back.
    Input::KeyDown(Key::LeftControl);
    Hold(Key::S, 1);
    Input::KeyUp(Key::LeftControl), driver.Frames();
    EXPECT_NEAR(Place().y, 2, .01f);
}

TEST_F(Views3D, OneWalksOnWhileANoticeIsShown) {
    OpenIn("WalkView", PlanOfRooms());
    StandAt({2, 1}, 0);
    // The notice is open before the key goes down, so the step has to get past it.
    NotificationBox::Show("#GotIt");
    Hold(Key::W, 1);
    EXPECT_GT(Place().y, 1.5f);
}

TEST_F(Views3D, OnFootThePictureFollowsTheFingers) {
    OpenIn("WalkView", PlanOfRooms());
    StandAt({2, 2}, 90);
    // Moves the fingers by the given pixels in each of 20 frames, so a step of 10 makes a stroke
    // of 200 pixels, whatever the frame time.
    const auto stroke = [&](int fingers, Vec2 step, float frameTime = 1 / 60.f) {
        for (int finger = 0; finger < fingers; finger++) Input::FingerDown(finger, Vec2(500 + 100 * finger, 400));
        for (int i = 1; i <= 20; i++) {
            Frame::Run(frameTime);
            for (int finger = 0; finger < fingers; finger++)
                Input::FingerMove(finger, Vec2(500 + 100 * finger, 400) + step * float(i));
        }
        // The fingers rest before they are lifted, so the stroke does not end as a flick.
        driver.Seconds(.3f);
        for (int finger = 0; finger < fingers; finger++)
            Input::FingerUp(finger, Vec2(500 + 100 * finger, 400) + step * 20.f);
        driver.Seconds(.5f);
    };
    stroke(2, {0, -10});
    EXPECT_GT(Place().x, 2.3f) << "two fingers pull the floor towards one";
    EXPECT_NEAR(Place().y, 2, .01f);
    const float smoothly = Place().x;
    StandAt({2, 2}, 90);
    // The same 20 steps in frames six times as long: the distance must follow the pixels and not
    // the time.
    stroke(2, {0, -10}, .1f);
    EXPECT_NEAR(Place().x, smoothly, .01f) << "in slow frames no further";
    StandAt({2, 2}, 90);
    // A tilt other than 0 shows whether the strokes with two fingers leave it alone.
    Walk().SetVertAngle(10), Walk().MoveCamera(Vec3(0));
    stroke(2, {-6, 0});
    // At 90 degrees one looks along x, so a step aside changes z, which is the y of the place.
    EXPECT_GT(std::abs(Place().y - 2), .1f) << "a step aside";
    EXPECT_NEAR(Walk().HorizAngle(), 90, .5f) << "turns nobody";
    stroke(2, {0, -10});
    EXPECT_NEAR(Walk().VertAngle(), 10, .5f);
    Walk().SetVertAngle(0), Walk().MoveCamera(Vec3(0));
    const Vec2 place = Place();
    stroke(1, {16, 0});
    // The stroke of 320 pixels to the right turns the view left by a quarter of its width. With a
    // field of view of 60 degrees, for example, 90 becomes 75.
    EXPECT_NEAR(Walk().HorizAngle(), 90 - Main::MainCamera().HorizontalFieldOfView() / 4, 2);
    // Compared exactly, since one finger only turns the head and takes no step.
    EXPECT_EQ(Place(), place);

    StandAt({2, 2}, 0);
    driver.Wheel({0, 2}, {640, 400});
    EXPECT_GT(Place().y, 2.2f);
    // Nearly straight down; the same wheel that moved the walker above now has to change the
    // height.
    Walk().SetVertAngle(80), Walk().MoveCamera(Vec3(0));
    driver.Wheel({0, -2}, {640, 400});
    EXPECT_GT(Eye().Position().y, 1.9f) << "while one looks down, the wheel lifts the eyes";
}

TEST_F(Views3D, ForAPhotoTwoFingersChangeTheHeightOfTheEyes) {
    for (const auto& [view, way] :
         {std::pair("WalkView", 1), {"WalkView", -1}, {"PanoramaView", 1}, {"PanoramaView", -1}}) {
        SCOPED_TRACE(Concat(view, " ", way));
        OpenIn(view, PlanOfRooms());
        EditorHelper::SetRenderMode(true);
        // Compared as a string, because two literals would be compared by their addresses.
        if (view == std::string("WalkView")) Walk().SetVertAngle(8), Walk().MoveCamera(Vec3(0));
        const float tilt = View().VertAngle();
        const Vec3 before = Eye().Position();
        const auto at = [way](int finger, int step) { return Vec2(500 + 100 * finger, 350 + 2 * step * way); };
        // Multiplied by the direction so that one check serves both: fingers moving up lower the
        // eyes, fingers moving down raise them. Eyes that rise by .25 m give -.25 * -1, again .25.
        const auto lowered = [&] { return (before.y - Eye().Position().y) * float(way); };
        for (const int finger : {0, 1}) Input::FingerDown(finger, at(finger, 0));
        for (int step = 1; step <= 15; step++) {
            driver.Frames();
            for (const int finger : {0, 1}) Input::FingerMove(finger, at(finger, step));
        }
        // The fingers are still down here, as the marker with the height is only there during the
        // gesture.
        driver.Seconds(.3f);
        EXPECT_GT(lowered(), .2f);
        EXPECT_NEAR(View().VertAngle(), tilt, .5f);
        EXPECT_LT(glm::distance(Place(), Vec2(before.x, before.z)), .01f);
        EXPECT_TRUE(driver.Shows("Eye height"));
        // The label shows the height of the person, 10 cm more than that of the eyes.
        EXPECT_TRUE(driver.Shows(Distance::FromMeters(Eye().Position().y + .1f).ToStringMeters({.full = true})));
        driver.Keep(Concat(view, "-eyes"));
        for (const int finger : {0, 1}) Input::FingerUp(finger, at(finger, 15));
        driver.Seconds(1);
        EXPECT_FALSE(driver.Find("PersonHeightMarker"));
        // The marker goes when the fingers are lifted, but the new height stays.
        EXPECT_GT(lowered(), .2f);
    }
}

TEST_F(Views3D, AWalkOnAnUpperStoreyIsStoredWithTheProject) {
    // The upper storey has two rooms and the lower one only one, so a person at x = 6 stands in a
    // room that exists only upstairs.
    const auto project = PlanOfRooms(), other = PlanOfRooms(2);
    project->building->Levels().Add(Ref<Level>(other->building->Levels()[0]));
    OpenIn("WalkView", project);
    BaseEditorView::SetViewLevel(*Session().building->Levels().All<LevelController>()[1]);
    driver.Seconds(1.2f);
    StandAt({6, 1}, 30);
    const Vec3 eye = Eye().Position();
    const auto stored = Session().CreateProject();
    // The open project counts as saved before the stored one takes its place.
    Session().SetIsModified(false);
    Open(stored);
    ASSERT_EQ(ViewName(), "WalkView");
    // The whole position is compared, so a return to the wrong storey fails by its height.
    EXPECT_LT(glm::distance(Eye().Position(), eye), .01f);
    EXPECT_NEAR(Walk().HorizAngle(), 30, .1f);
}

TEST_F(Views3D, WhoComesDownOnFootStandsInNothingAndNotRightBeforeIt) {
    const auto project = PlanOfRooms(), other = PlanOfRooms();
    project->building->Levels().Add(Ref<Level>(other->building->Levels()[0]));
    OpenIn("WalkView", project);
    const auto levels = Session().building->Levels().All<LevelController>();
    Put(kStairs, *RoomNumber().Floor(), {1.2f, 2});
    // Above the middle of the stairs, above the same x nearer the wall, and to the right of them.
    for (const Vec2 above : {Vec2(1.2f, 2), Vec2(1.2f, .5f), Vec2(2.3f, 2)})
        for (const float angle : {0.f, 270.f}) {
            // The round before ended downstairs, so each one goes up first.
            BaseEditorView::SetViewLevel(*levels[1]);
            driver.Seconds(1.2f);
            StandAt(above, angle);
            BaseEditorView::SetViewLevel(*levels[0]);
            driver.Seconds(1.2f);
            const FirstPlace places(*BaseEditorView::ViewRoom(), Eye().Position().y);
            const float turn = ToRadians(Walk().HorizAngle());
            EXPECT_FALSE(places.IsBlocked(Place())) << above.x << " " << above.y << " " << angle;
            // The sine and cosine make a step of length 1 in the direction of view; at 270 degrees
            // the point tested is half a metre to the left.
            EXPECT_FALSE(places.IsBlocked(Place() + Vec2(std::sin(turn), std::cos(turn)) * .5f))
                << above.x << " " << above.y << " " << angle;
        }
}

TEST_F(Views3D, ADoubleTapShowsAnItemAndTheNextOneLeadsBack) {
    OpenIn("WalkView", PlanOfRooms());
    const auto sofa = Put(kSofa, *RoomNumber().Floor(), {2, 3.3f}, 180);
    StandAt({.6f, .6f}, 25);
    DoubleTap({2, .6f, 3.3f});
    // One is led to stand in front of the sofa, at the same x and some way off, looking down at
    // it.
    EXPECT_NEAR(Place().x, 2, .05f);
    EXPECT_GT(Place().y, .2f);
    EXPECT_LT(Place().y, 2);
    EXPECT_GT(Walk().VertAngle(), 10);
    DoubleTap({2, .6f, 3.3f});
    // The second double tap on the same item returns to the place where the first one found the
    // person.
    EXPECT_AT(Place(), .6f, .6f);

    StandAt({.6f, .5f}, 0);
    DoubleTap({.6f, 0, 3.5f});
    EXPECT_LT(glm::distance(Place(), Vec2(.6f, 2.5f)), .05f) << "a metre before a point of the floor";
}

TEST_F(Views3D, AWallThatIsAskedForIsShownHoweverOftenOneTurnsAway) {
    OpenIn("WalkView", PlanOfRooms());
    const auto ask = [&] {
        Walk().PanToController(Face(kForward), Face(kForward).Center3(), false);
        driver.Seconds(1.2f);
        // The z of the direction of view is 1 when one faces the wall squarely; .99 allows about 8
        // degrees.
        return Eye().Forward().z;
    };
    StandAt({1, 1}, 180);
    EXPECT_GT(ask(), .99f);
    // The place stays as the last request left it and only the direction changes, so a wall asked
    // for before has to be turned to again.
    StandAt(Place(), 180);
    EXPECT_GT(ask(), .99f) << "after one has turned on the spot";
    StandAt({3, 1}, 90);
    EXPECT_GT(ask(), .99f) << "from elsewhere";
}

// On a narrow screen the first tap opens the menu under the finger.
TEST_F(Views3D, ADoubleTapLeadsOnAlsoWhereItOpensTheMenu) {
    Camera::SetScreenSize({412, 892});
    OpenIn("WalkView", PlanOfRooms());
    // One finger near each edge of the screen, with the person near the wall on that side.
    for (const auto& [finger, place] : {std::pair(Vec2(60, 446), Vec2(.7f, .6f)), {Vec2(350, 446), Vec2(3.3f, .6f)}}) {
        StandAt(place, 0);
        // The pause is short enough for the next tap to count as the second of a double tap, and
        // the menu already lies under the finger by then.
        driver.TapAt(finger), driver.Seconds(.1f);
        ASSERT_TRUE(ContextToolbar::Menu()->Covers(finger)) << finger.x;
        driver.TapAt(finger), driver.Seconds(1.6f);
        // The second tap has to go through to the view and close the menu, not press something in
        // it.
        EXPECT_FALSE(ContextToolbar::IsShown()) << finger.x;
        EXPECT_GT(glm::distance(Place(), place), .3f) << finger.x;
    }
}

TEST_F(Views3D, WhatIsSeenInAnotherRoomIsShownFromThatRoom) {
    OpenIn("WalkView", PlanOfRooms(2));
    StandAt({2, 2}, 90);
    // The right wall of the right room, at x = 8, seen from the left room past the wall at x = 4.
    WallSideController& far = Face(kRight, RoomNumber(0).Center().x < 4 ? 1 : 0);
    Walk().PanToController(far, far.Center3(), true);
    driver.Seconds(1.2f);
    // Past the inner wall, and still a metre or more from the wall that is shown.
    EXPECT_GT(Place().x, 4.2f);
    EXPECT_LT(Place().x, 7);
}

TEST_F(Views3D, ASmallItemIsWalkedUpToForResizingAndStaysSelected) {
    OpenIn("PanoramaView", PlanOfRooms());
    const auto item = Put("781", *RoomNumber().Floor(), {2, 3.3f});
    // At a tenth of its size the item is too small to be resized from where the panorama stands.
    Change([&] { item->SetScale(Vec3(.1f)); });
    Session().selection->Set(item);
    EditorHelper::SetResizeMode(true);
    driver.Seconds(1.5f);
    EXPECT_EQ(ViewName(), "WalkView");
    // The change of view must not end the mode that caused it.
    EXPECT_TRUE(EditorHelper::ResizeMode());
    EditorHelper::SetResizeMode(false);
}

TEST_F(Views3D, AWalkThatATapBeganEndsWhenOneTurnsAway) {
    OpenIn("PanoramaView", PlanOfRooms());
    // A point on the wall ahead, tapped in the panorama, begins a walk towards it.
    DoubleTap({2, 1.5f, 3.9f});
    ASSERT_EQ(ViewName(), "WalkView");
    EXPECT_GT(Place().y, .3f);
    // Turning without a step of one's own ends that walk, and the panorama takes over the angle.
    Walk().SetHorizAngle(100);
    driver.Seconds(1.2f);
    ASSERT_EQ(ViewName(), "PanoramaView");
    EXPECT_NEAR(View().HorizAngle(), 100, .1f);

    DoubleTap({3.9f, 1.5f, 2});
    // This step is what makes the difference from the case above: the walk is now the person's
    // own.
    Hold(Key::D, .2f);
    Walk().SetHorizAngle(270);
    driver.Frames(3);
    EXPECT_EQ(ViewName(), "WalkView") << "after a step of one's own one stays on foot";
    Switch("Plan2DView");
    // The button for 3D opens the view that was used last, so it is set to the one on foot.
    Session().info.recent3DView = "WalkView";
    ASSERT_TRUE(driver.Tap("3D view"));
    EXPECT_EQ(ViewName(), "WalkView");
}

TEST_F(Views3D, TheWalkerIsPutIntoTheRoom) {
    OpenIn("WalkView", PlanOfRooms());
    for (const auto& [from, to] : {std::pair<Vec2, Vec2>({2, 2}, {2, 2}),
                                   {{2, .2f}, {2, .6f}},     // with the back to a wall
                                   {{2, -3}, {2, .5f}},      // looking in
                                   {{2, 7}, {2, 3.5f}},      // looking away
                                   {{-5, 2}, {2, .85f}}}) {  // looking past it
        // One looks along z here. Whoever is before or behind the room is put half a metre inside
        // the nearer wall: z = 7 becomes 4 - .5 = 3.5.
        const Vec3 place = WalkPlaces::MoveCameraToRoomBounds(RoomShown(), {from.x, 1.6f, from.y}, kNoTurn);
        EXPECT_AT(Vec2(place.x, place.z), to.x, to.y);
    }
}

TEST_F(Views3D, WhoSawAllRoomsBeginsWhereOneSeesARoom) {
    const auto houseWithWings = PlanOfRooms(3, 3);
    Level& level = *houseWithWings->building->Levels()[0];
    // Takes the middle column behind the first row, with rooms centred at z = 6 and 10. What is
    // left has the form of a U, open between its wings. The wall at z = 4 stays and closes the
    // front row.
    const auto isBetween = [](const auto& each) { return std::abs(each.Center().x - 6) < .1f && each.Center().y > 5; };
    for (const auto& wall : level.Walls().FindAll(isBetween)) level.Walls().Remove(wall);
    for (const auto& room : level.Rooms().FindAll(isBetween)) level.Rooms().Remove(room);
    struct Case {
        const char* from;
        Ref<Project> project;
        float picture, angle;  // the size of the one under the plan; where one looks above all rooms
    };
    // In the first four, a wall ends in the middle, right ahead.
    for (const auto& each : {Case{"before the house", PlanOfRooms(2, 2), 0, -1},
                             {"on the picture", PlanOfRooms(2, 2), 22, -1},
                             {"above", PlanOfRooms(2, 2), 0, 45},
                             {"above", PlanOfRooms(2, 2), 0, 225},
                             {"above, near a wall", PlanOfRooms(3, 2), 0, 75},
                             {"between wings", houseWithWings, 0, 0}}) {
        SCOPED_TRACE(each.from);
        const auto& project = each.project;
        if (each.picture > 0)
            project->building->Levels()[0]->SetBlueprint(Make<Blueprint>(each.picture, 0.f, each.picture));
        // A negative angle marks the cases that begin on the plan; the others look at all rooms
        // from the panorama.
        OpenIn(each.angle < 0 ? "Plan2DView" : "PanoramaView", project);
        if (each.angle < 0) {
            BaseEditorView::Current()->SetFloorplanActive();
            driver.Seconds(1.2f);
            ASSERT_TRUE(driver.Tap("3D view"));
        } else {
            View().SetHorizAngle(each.angle);
            ASSERT_TRUE(driver.Tap("Floor plans"));
        }
        driver.Seconds(1.2f);
        // The level stands for all rooms together. Without this check a single room might already
        // be chosen, and the rest would test nothing.
        ASSERT_TRUE(BaseEditorView::ViewRoom()->IsLevel());
        ASSERT_TRUE(driver.Tap("Joystick"));
        driver.Seconds(1.2f);
        ASSERT_EQ(ViewName(), "WalkView");
        EXPECT_FALSE(BaseEditorView::ViewRoom()->IsLevel());
        // Built for the room and the height of the eyes that were reached, and then asked whether
        // the spot is free and how far one sees.
        const FirstPlace places(*BaseEditorView::ViewRoom(), Eye().Position().y);
        EXPECT_TRUE(places.IsFree(Place())) << Place().x << ' ' << Place().y;
        EXPECT_GT(places.OpenAhead(Place(), Walk().HorizAngle()), 2.4f) << Place().x << ' ' << Place().y;
    }
}

TEST_F(Views3D, WhoSawAllRoomsGoesOnLookingTheSameWay) {
    OpenIn("PanoramaView", PackagedHome("Tutorial"));
    const auto walkFrom = [&](float tilt, float closer, float angle) {
        // Each walk ends in a single room, so all rooms have to be shown again first.
        BaseEditorView::Current()->SetFloorplanActive();
        driver.Seconds(1.2f);
        const auto look = [&] {
            View().SetVertAngle(tilt), View().SetHorizAngle(angle), View().SetZoomDistanceOffset(closer);
        };
        View().StartCameraAnimation(look, .1f);
        driver.Seconds(.3f);
        ASSERT_TRUE(driver.Tap("Joystick"));
        driver.Seconds(1.2f);
        ASSERT_EQ(ViewName(), "WalkView");
        EXPECT_NEAR(Walk().HorizAngle(), angle, .1f);
        // Nothing may stand within 1.5 m of the eyes in the direction of view.
        EXPECT_TRUE(Physics::RayCast({Eye().Position(), Eye().Forward()}, 1.5f, Layers::In3D).empty());
    };
    // Seven directions from 10 to 310 degrees, none of them parallel to an axis, each from
    // straight above and from a level view.
    for (float angle = 10; angle < 360; angle += 50) {
        SCOPED_TRACE(angle);
        for (const float tilt : {90, 0}) {
            walkFrom(tilt, 0, angle);
            Switch("PanoramaView");
        }
    }
    // From within the house: walls that are too near to be shown have another room behind them.
    const Vec2 hall(5.2f, 1.7f), kitchen(7.7f, 5.4f), livingRoom(2.9f, 5.4f);
    // Each spot lies inside the room that has to be entered, so the test needs neither the names
    // nor the order of the rooms.
    for (const auto& [closer, angle, room] :
         {std::tuple{1.f, 180.f, hall}, {1.f, 83.f, kitchen}, {.7f, 15.f, livingRoom}, {.7f, 205.f, hall}}) {
        SCOPED_TRACE(angle);
        walkFrom(0, closer, angle);
        EXPECT_TRUE(VectorUtils::PolygonContainsPoint(BaseEditorView::ViewRoom()->Shape(), room));
        Switch("PanoramaView");
    }
}

TEST_F(Views3D, TheViewOfAGardenDoesNotBeginInTheHouse) {
    const auto project = PlanOfARoomWithinARoom();
    OpenIn("PanoramaView", project);
    auto& garden = *AbstractController::For<AbstractRoomController>(project->building->Levels()[0]->Rooms()[0]);
    const FirstPlace places(garden, 1.5f);
    // The point lies within the garden's outline but belongs to the inner room, so it must not
    // count as free.
    EXPECT_FALSE(places.IsFree({2, 2}));
    EXPECT_TRUE(places.IsFree({.5f, .5f}));
}

TEST_F(Views3D, WhoSawOneRoomFromAboveSeesMoreThanItsWall) {
    OpenIn("PanoramaView", PlanOfRooms());
    for (const float angle : {20, 180}) {
        View().StartCameraAnimation([&] { View().SetVertAngle(90), View().SetHorizAngle(angle); }, .1f);
        driver.Seconds(.3f);
        ASSERT_TRUE(driver.Tap("Joystick"));
        driver.Seconds(1.2f);
        ASSERT_EQ(ViewName(), "WalkView");
        EXPECT_NEAR(Walk().HorizAngle(), angle, .1f);
        const FirstPlace places(*BaseEditorView::ViewRoom(), Eye().Position().y);
        // From the middle of a room 4 m wide only about 2 m lie ahead, so the start has to be
        // moved back from there to pass.
        EXPECT_GT(places.OpenAhead(Place(), angle), 2.4f);
        Switch("PanoramaView");
    }
}

TEST_F(Views3D, AmongWallsThatEncloseNoRoomOneDoesNotBeginWithinOne) {
    // One height is above the eyes and one below, since a low wall must keep the walker out just
    // as a high one does.
    for (const float height : {3.f, 1.f}) {
        const auto project = PlanOfRooms(2, 2);
        Level& level = *project->building->Levels()[0];
        level.Rooms().Clear();
        // Four that meet in the middle are left.
        for (const auto& wall : level.Walls().FindAll([](const Wall& each) {
                 // Outer walls have a centre 4 m from the middle in one direction, as at (2, 0),
                 // and go. The inner ones, as at (4, 2), are at most 2 m away and stay.
                 return std::abs(each.Center().x - 4) > 3 || std::abs(each.Center().y - 4) > 3;
             }))
            level.Walls().Remove(wall);
        for (Wall* wall : level.Walls()) wall->SetHeight(height);
        OpenIn("PanoramaView", project);
        ASSERT_TRUE(driver.Tap("Joystick"));
        driver.Seconds(1.2f);
        ASSERT_EQ(ViewName(), "WalkView");
        // Both distances count, because the walls that are left run along x = 4 and along z = 4.
        EXPECT_GT(std::abs(Place().x - 4), .3f) << height;
        EXPECT_GT(std::abs(Place().y - 4), .3f) << height;
    }
}

TEST_F(Views3D, AWallItemIsHiddenWhileTheWalkerIsInIt) {
    OpenIn("WalkView", PlanOfRooms());
    const auto cabinet = Put("842", Face(kForward).Side(), {0, 1.3f});
    // Taken from the item as it is shown, so the person stands in the midst of it whatever its
    // depth.
    const Vec3 middle = Shown(cabinet).GetBoxCenter();
    StandAt({middle.x, middle.z}, 180);
    EXPECT_FALSE(Shown(cabinet).IsShown());
    // Back in the middle of the room the item has to return, so hiding it is no lasting change.
    StandAt({2, 2}, 180);
    EXPECT_TRUE(Shown(cabinet).IsShown());
}
