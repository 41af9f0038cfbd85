/*
 * Opens whole homes built from small plans and checks what the wall controllers make of them:
 * meshes, what rays hit, what is visible, and the lengths and openings that editing leaves.
 * Typically a test changes the document's objects, lets SceneUpdates::DomainUpdate carry that to
 * the controllers, and places the camera with home.Look before it asks what is shown. The plain
 * plan has rooms of 4 m between the middle lines of walls that are .2 m thick, which is where 3.8,
 * 1.9 and .9 come from. Hooks such as TrySetLength are shared by all homes, so the tests that set
 * one also reset it.
 */
#include <gtest/gtest.h>

#include <random>

#include "app/editor/OpenHome.h"
#include "app/editor/RoomWithinRoom.h"
#include "app/editor/scene/RoomController.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallDragSurfaces.h"
#include "app/editor/walls/WallLengths.h"
#include "app/editor/walls/WallSideController.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "engine/physics/Physics.h"

namespace app {
namespace {

WallController& ControllerOf(const Wall* wall) { return *AbstractController::For<WallController>(wall); }

Ref<Mesh> MeshOf(const WallSideController* side) { return side->FrontSide()->Get<MeshRenderer>()->SharedMesh(); }

// The position is the middle of the lower edge: a window of 1 by 1 at (.5, 1) reaches from 0 to 1
// along the face and from 1 to 2 in height. Callers that need the hole in the scene run
// DomainUpdate afterwards.
Ref<Opening> AddOpening(WallSide& side, Point at, float width = 1, float height = 1) {
    auto opening = Make<Opening>(width, height, .1f);
    opening->SetPosition(at);
    side.Openings().Add(opening);
    return opening;
}

// The distance to the nearest wall, through holes.
float DistanceToWall(Vec3 from, Vec3 direction) {
    // Nothing within 100 m gives -1, so a result below zero means that the way is open. Only the
    // layer of the walls is asked; what lies on other layers doesn't stop the ray.
    const auto hit = Physics::Nearest({from, Normalized(direction)}, 100, 1u << Layers::Wall3D);
    return hit ? hit->distance : -1;
}

TEST(WallControllers, NoLightComesThroughTheCorners) {
    OpenHome home(PlanOfRooms());
    for (int degrees = 0; degrees < 3600; degrees++) {
        const float angle = ToRadians(float(degrees) / 10);
        const Vec3 way(std::cos(angle), 0, std::sin(angle));
        // The room is a square around (2, 2), so a ray meets the side its larger component points
        // at. At 45 degrees that component is .707 and the inner corner lies 1.9 / .707 = 2.69 m
        // away. The second ray comes back from 10 m out and meets the outer faces, 2.1 m from the
        // middle. A gap in a corner would let either ray pass and spoil the distance.
        const float reach = std::max(std::abs(way.x), std::abs(way.z));
        EXPECT_NEAR(DistanceToWall({2, 1.5f, 2}, way), 1.9f / reach, 1e-3f) << degrees;
        EXPECT_NEAR(DistanceToWall(Vec3(2, 1.5f, 2) + way * 10.f, -way), 10 - 2.1f / reach, 1e-3f) << degrees;
    }
}

TEST(WallControllers, HolesGoThroughBothFacesAndFollowTheirOpening) {
    OpenHome home(PlanOfRooms());
    const Wall& wall = *home.FirstLevel().Walls()[0];  // along x, at z = 0
    const WallController& controller = ControllerOf(&wall);
    // The front may be either face, so the one towards the room is looked up.
    WallSideController* inner = controller.Front()->IsInnerSide() ? controller.Front() : controller.Back();
    const auto window = AddOpening(inner->Side(), {.5f, 1});
    SceneUpdates::DomainUpdate();
    const auto isOpenAt = [&](float x, float y) {
        // The normal points from the room into the wall. The first ray leaves the room and must
        // meet nothing; the second comes in from outside, where a closed wall would stop it after
        // .8 m, and must get to the far side of the room, 4.8 m away.
        const Vec3 point = inner->ProjectTo3D({x, y}), out = inner->Normal();
        return DistanceToWall(point - out, out) < 0 && DistanceToWall(point + out, -out) > 2;
    };
    // The probes lie .05 m to either side of the hole's edges, so a hole that is shifted or of the
    // wrong size fails as well as a missing one.
    EXPECT_TRUE(isOpenAt(.05f, 1.05f) && isOpenAt(.95f, 1.95f));
    EXPECT_FALSE(isOpenAt(-.05f, 1.5f) || isOpenAt(1.05f, 1.5f) || isOpenAt(.5f, .95f) || isOpenAt(.5f, 2.05f));
    EXPECT_NEAR(inner->OpeningArea(), 1, 1e-5f);

    window->SetPosition({-1, 1});
    SceneUpdates::DomainUpdate();
    EXPECT_TRUE(isOpenAt(-1, 1.5f));
    // The old place is probed too, since a move has to close the hole it leaves.
    EXPECT_FALSE(isOpenAt(.5f, 1.5f));
    inner->Side().Openings().Clear();
    SceneUpdates::DomainUpdate();
    EXPECT_FALSE(isOpenAt(-1, 1.5f));
}

TEST(WallControllers, AChangeRedrawsTheWallAndItsNeighboursOnly) {
    OpenHome home(PlanOfRooms(5, 1));
    std::map<const Wall*, Ref<Mesh>> before;
    // A face that is drawn again gets another mesh object, so comparing references tells what was
    // rebuilt without a look at the vertices.
    for (const Wall* wall : home.FirstLevel().Walls()) before[wall] = MeshOf(ControllerOf(wall).Front());
    Wall* moved = home.FirstLevel().Walls()[0];
    const auto neighbours = ControllerOf(moved).Map().Touching(*moved);
    moved->SetDepth(.4f);
    SceneUpdates::DomainUpdate();
    int redrawn = 0;
    for (const auto& [wall, mesh] : before) {
        const bool isSame = MeshOf(ControllerOf(wall).Front()) == mesh;
        const bool isConcerned =
            wall == moved || std::find(neighbours.begin(), neighbours.end(), wall) != neighbours.end();
        EXPECT_TRUE(isSame || isConcerned);
        redrawn += !isSame;
    }
    // The wall itself and at least two others have to change; without this the loop would also
    // pass if nothing were redrawn.
    EXPECT_GE(redrawn, 3);
    const auto drawn = MeshOf(ControllerOf(moved).Front());
    moved->SetLocked(true);
    SceneUpdates::DomainUpdate();
    EXPECT_EQ(MeshOf(ControllerOf(moved).Front()), drawn) << "nothing that shows has changed";
}

TEST(WallControllers, PointsOnAFaceAreMeasuredFromItsMiddleAsSeenFromTheRoom) {
    OpenHome home(PlanOfRooms());
    for (const Wall* wall : home.FirstLevel().Walls())
        for (const auto& side : ControllerOf(wall).Sides()) {
            // Up crossed with the normal gives the direction to the right for someone in the room
            // who looks at the face. The face's scene object has the same axes, with z = 0 on the
            // surface, so ToWorld and ProjectTo3D have to agree.
            const Vec3 middle = side->ProjectTo3D({0, 1}), right = side->ProjectTo3D({1, 1}) - middle;
            EXPECT_LT(glm::distance(glm::cross(kUp, side->Normal()), right), 1e-5f);
            EXPECT_LT(glm::distance(side->Owner().ToWorld({.3f, 1, 0}), side->ProjectTo3D({.3f, 1})), 1e-4f);
            const Point there = side->ProjectTo2D(side->ProjectTo3D({.3f, .7f}));
            EXPECT_NEAR(there.X, .3f, 1e-4f);
            EXPECT_NEAR(there.Y, .7f, 1e-4f);
            const Vec3 center{wall->Center().x, 1, wall->Center().y};
            // The step from the wall's middle to the face is taken once more, which leads to a
            // point before the face. The plane counts that side as positive, although the normal
            // points the other way.
            EXPECT_GT(side->Plane().DistanceTo(middle + (middle - center)), 0) << "the wall lies behind its faces";
        }
}

TEST(WallControllers, KnowWhichRoomTheyFace) {
    OpenHome home(PlanOfRooms(2, 1));
    const Level& level = home.FirstLevel();
    // Walls are found by the middle of their line, so the test doesn't depend on the order in
    // which the plan lists them. A reference can't be empty, hence the exception when there is
    // none.
    const auto at = [&](Vec2 middle) -> WallController& {
        for (const Wall* wall : level.Walls())
            if (glm::distance(wall->Center(), middle) < .01f) return ControllerOf(wall);
        throw std::runtime_error("no wall");
    };
    // Two rooms lie side by side along x: the wall at x = 4 has a room on both sides, the one at x
    // = 0 on one side only.
    const WallController &between = at({4, 2}), &outer = at({0, 2});
    EXPECT_TRUE(outer.IsExteriorWall() && outer.IsWallInExteriorContour() && outer.IsFullHeight());
    EXPECT_FALSE(between.IsExteriorWall() || between.IsWallInExteriorContour() || between.IsSeparateWall());
    const WallSideController* inner = outer.Front()->IsInnerSide() ? outer.Front() : outer.Back();
    EXPECT_TRUE(inner->IsInnerSideOfExternalWall() && inner->Opposite()->IsExternalWallSide() &&
                inner->IsPrimaryLength());

    // Which face the wall answers with depends on the viewed room alone: the same wall gives its
    // other face as soon as the other room is viewed.
    home.viewedRoom = level.Rooms()[0];
    const WallSideController* side = between.ActiveRoomSide();
    ASSERT_TRUE(side);
    EXPECT_EQ(side->ParentRoom()->Domain(), home.viewedRoom);
    home.viewedRoom = level.Rooms()[1];
    EXPECT_EQ(between.ActiveRoomSide(), side->Opposite());
}

// One looks at a room from outside: what stands before it is cut away, all else is seen.
TEST(WallControllers, WallsBeforeTheRoomAreCutAway) {
    OpenHome home(PlanOfRooms());
    const Level& level = home.FirstLevel();
    const auto facesAt = [&](Vec2 middle) {
        for (const Wall* wall : level.Walls())
            if (glm::distance(wall->Center(), middle) < .01f) return ControllerOf(wall).Faces();
        return WallFaces();
    };
    // A wall that was never cut away has no such child. One that is whole again keeps it, switched
    // off, which is why the checks below ask for existence and activity separately.
    const auto footOf = [&](Vec2 middle) {
        for (const Wall* wall : level.Walls())
            if (glm::distance(wall->Center(), middle) < .01f) return ControllerOf(wall).Owner().Find("frameBottom");
        return Ref<SceneObject>();
    };
    home.Look({2, 2, -8}, {2, 1, 2});
    EXPECT_TRUE(facesAt({2, 0}).IsCutAway());
    EXPECT_TRUE(facesAt({2, 0}).top) << "its upper edge is seen from below";
    for (const Vec2 other : {Vec2(0, 2), Vec2(4, 2), Vec2(2, 4)}) EXPECT_FALSE(facesAt(other).IsCutAway());
    EXPECT_TRUE(footOf({2, 0}) && footOf({2, 0})->IsActive());
    EXPECT_FALSE(footOf({2, 4}));

    // The camera stands on the middle line of the wall, within its thickness. In the next case it
    // is on the same line but far beyond the wall's end.
    home.Look({2, 1.5f, 0}, {4, 1.5f, .5f});
    EXPECT_TRUE(facesAt({2, 0}).IsCutAway()) << "from within, it would fill the picture";
    home.Look({10, 1.5f, 0}, {2, 1.5f, .5f});
    EXPECT_FALSE(facesAt({2, 0}).IsCutAway()) << "edge on";

    home.Look({2, 9, -8}, {2, 1, 2});
    EXPECT_FALSE(facesAt({2, 0}).IsCutAway()) << "from above nothing is in the way";
    EXPECT_FALSE(footOf({2, 0})->IsActive());

    // The wall is cut away again first, so that walking has something to restore.
    home.Look({2, 2, -8}, {2, 1, 2});
    home.view = EditorHelper::View::Walk;
    home.Look({2, 1.6f, -8}, {2, 1, 2});
    EXPECT_FALSE(facesAt({2, 0}).IsCutAway());
}

TEST(WallControllers, HiddenWallsLeaveASurfaceOnTheOutlineOnly) {
    OpenHome home(PlanOfRooms(2, 1));
    for (Wall* wall : home.FirstLevel().Walls()) {
        const Vec3 middle(wall->Center().x, 1, wall->Center().y), across(wall->Normal().x, 0, wall->Normal().y);
        const bool isOuter = ControllerOf(wall).IsExteriorWall();
        wall->SetIsHidden(true);
        SceneUpdates::DomainUpdate();
        // The ray starts 1 m from the middle line and ends .5 m behind it, too short to meet
        // another wall. What a hidden outer wall leaves lies on the middle line and is hit at 1 m;
        // the wall itself is hit at .9 m, on its face. Both sides of a surface count, because the
        // ray comes from wherever the wall's normal points.
        const auto hit = Physics::Nearest({middle + across, -across}, 1.5f, Physics::kAllLayers, Physics::Sides::Both);
        EXPECT_EQ(bool(hit), isOuter);
        if (hit) EXPECT_NEAR(hit->distance, 1, 1e-3f);
        // The wall is put back before the next one is tried, so that one at a time is hidden.
        wall->SetIsHidden(false);
        SceneUpdates::DomainUpdate();
        EXPECT_NEAR(Physics::Nearest({middle + across, -across}, 1.5f)->distance, .9f, 1e-3f);
    }
}

TEST(WallControllers, AGardenWithoutWallsIsOpenToTheSky) {
    OpenHome home(PlanOfRooms(2, 1));
    Room& garden = *home.FirstLevel().Rooms()[1];
    auto& shown = *AbstractController::For<AbstractRoomController>(&garden);
    const Vec2 middle = garden.Center();
    std::vector<SceneObject*> surfaces;
    for (const auto& side : shown.ContourWallSides()) {
        auto& face = *AbstractController::For<WallSideController>(side.Get());
        // The wall shared with the other room isn't exterior and keeps standing, which leaves
        // three of the room's four sides.
        if (!face.ParentWall()->IsExteriorWall()) continue;
        face.ParentWall()->GetWall().SetIsHidden(true);
        SceneUpdates::DomainUpdate();
        // The child is looked up after the update, when the hidden wall has its surface. The
        // pointers are used for both room types below, so a surface has to be switched by its
        // renderer and not be made anew.
        surfaces.push_back(face.Owner().Find("HiddenWallView").Get());
    }
    const auto isInSight = [](SceneObject* object) { return object->Get<MeshRenderer>()->IsEnabled(); };
    for (const char* type : {document::RoomTypes::Bedroom, document::RoomTypes::Outdoor}) {
        garden.SetRoomType(type);
        home.view = EditorHelper::View::Walk;
        home.Look({middle.x, 1.6f, middle.y}, {middle.x + 1, 1.6f, middle.y});
        const bool isIndoors = type == document::RoomTypes::Bedroom;
        EXPECT_EQ(isInSight(&shown.Ceiling()->Owner()), isIndoors) << type;
        for (SceneObject* surface : surfaces) EXPECT_EQ(isInSight(surface), isIndoors) << type;
    }
    // Without this count the checks above would also pass on an empty list.
    EXPECT_EQ(surfaces.size(), 3);
}

// A house with a terrace and a garden around both.
TEST(WallControllers, InAGardenTheHouseStandsWholeAndItsTerraceHasNoCeiling) {
    OpenHome home(PlanOfARoomWithinARoom());
    Level& level = home.FirstLevel();
    Room &garden = *level.Rooms()[0], &inner = *level.Rooms()[1];
    SceneUpdates::DomainUpdate();
    home.viewedRoom = &garden;
    const auto isCutAway = [&] {
        for (const Wall* wall : level.Walls())
            if (glm::distance(wall->Center(), Vec2(2, 1)) < .01f) return ControllerOf(wall).Faces().IsCutAway();
        return false;
    };
    // The camera stands in the outer room and looks straight at the inner room's wall at z = 1,
    // with the outer room as the viewed one. The same view is judged twice, first with that room
    // indoors and then as a garden.
    home.Look({2, 1.5f, .4f}, {2, 1.5f, 2});
    EXPECT_TRUE(isCutAway()) << "indoors it hides the rest of the room";
    garden.SetRoomType(document::RoomTypes::Outdoor);
    SceneUpdates::DomainUpdate();
    home.Look({2, 1.5f, .3f}, {2, 1.5f, 2});
    EXPECT_FALSE(isCutAway());

    inner.SetRoomType(document::RoomTypes::Outdoor);
    home.view = EditorHelper::View::Walk;
    const auto& ceiling = AbstractController::For<AbstractRoomController>(&inner)->Ceiling()->Owner();
    // A hidden wall takes effect with the update, and what is drawn is settled for a camera
    // position, so both steps come before the renderer is read.
    const auto isCovered = [&] {
        SceneUpdates::DomainUpdate();
        home.Look({2, 1.6f, 2}, {2.5f, 1.6f, 2});
        return ceiling.Get<MeshRenderer>()->IsEnabled();
    };
    EXPECT_TRUE(isCovered());
    // Hiding this one wall is enough to open the terrace to the garden; the other three still
    // stand when the ceiling has to go.
    for (Wall* wall : level.Walls())
        if (glm::distance(wall->Center(), Vec2(2, 1)) < .01f) wall->SetIsHidden(true);
    EXPECT_FALSE(isCovered()) << "no garden around a house has a ceiling";
}

TEST(WallControllers, HalfAGardenIsOpenToTheSkyAndATerraceMayHaveARoof) {
    // All walls stand in both plans, so the size alone decides: at 4 m the outdoor room beside the
    // other one counts as covered, at 8 m as open air.
    for (const float side : {4.f, 8.f}) {
        OpenHome home(PlanOfRooms(2, 1, side));
        Room& room = *home.FirstLevel().Rooms()[1];
        room.SetRoomType(document::RoomTypes::Outdoor);
        EXPECT_EQ(CeilingController::IsOpenAir(*AbstractController::For<AbstractRoomController>(&room)), side > 4);
    }
}

// Its four walls are only there to have another floor between them.
TEST(WallControllers, APoolIsAsOpenAsWhatIsAroundItAndAPergolaIsInSight) {
    OpenHome home(PlanOfARoomWithinARoom());
    Level& level = home.FirstLevel();
    Room &around = *level.Rooms()[0], &pool = *level.Rooms()[1];
    const auto beam = Make<Furniture>(1.f, .1f, .1f),
               lamp = ModelServices::Instance().createFurniture(ModelSettings::DefaultLampId);
    // Both hang from the ceiling of the surrounding room, so they share its fate unless their kind
    // makes a difference: outdoors the beam stays and the lamp goes.
    for (const auto& each : {beam, lamp}) around.Ceiling()->Furniture().Add(each);
    home.view = EditorHelper::View::Walk;
    const auto isInSight = [](DomainObject* object) {
        return AbstractController::For<AbstractController>(object)->IsShown();
    };
    // Answers in turn for the inner room's ceiling, the beam and the lamp, after the surrounding
    // room has been given the type.
    const auto shown = [&](const char* type) {
        around.SetRoomType(type);
        SceneUpdates::DomainUpdate();
        home.Look({.5f, 1.6f, .5f}, {2.5f, 1.6f, 2});
        return std::array{isInSight(pool.Ceiling().Get()), isInSight(beam.Get()), isInSight(lamp.Get())};
    };
    const std::array all{true, true, true};
    EXPECT_EQ(shown(document::RoomTypes::Outdoor), (std::array{true, true, false})) << "a hut, and a lamp in the sky";
    // The last four walls of the list are those of the inner room. While they stand it is a hut
    // with a ceiling of its own, even in a garden; once they are hidden its ceiling depends on the
    // room around it, kept in a bedroom and gone outdoors.
    for (int i = 0; i < 4; i++) level.Walls()[level.Walls().Count() - 1 - i]->SetIsHidden(true);
    EXPECT_EQ(shown(document::RoomTypes::Bedroom), all);
    EXPECT_EQ(shown(document::RoomTypes::Outdoor), (std::array{false, true, false}));
    home.Look({.5f, 5, .5f}, {2.5f, 1.6f, 2});
    EXPECT_FALSE(isInSight(beam.Get())) << "from above it would hide what is below";
}

TEST(WallControllers, AGardenShowsNoSkirtingBoards) {
    const auto project = PlanOfARoomWithinARoom();
    Level& level = *project->building->Levels()[0];
    // Each face gets a plinth of its own, and that before the home is opened, so the controllers
    // find them from the start.
    for (const Wall* wall : level.Walls())
        for (WallSide* face : {wall->Front().Raw(), wall->Back().Raw()}) face->SetPlinth(Make<Plinth>(1.f, .07f, .02f));
    OpenHome home(project);
    home.view = EditorHelper::View::Walk;
    const auto count = [&](const char* around) {
        level.Rooms()[0]->SetRoomType(around);
        SceneUpdates::DomainUpdate();
        home.Look({2, 1.6f, .5f}, {2, 1.6f, 4});
        int shown = 0;
        for (const Wall* wall : level.Walls())
            for (const WallSide* face : {wall->Front().Raw(), wall->Back().Raw()})
                shown += AbstractController::For<AbstractController>(face->Plinth().Get())->IsShownIn3D();
        return shown;
    };
    // Indoors the four outer walls show theirs on the room's side, which makes 4, and the four
    // walls of the inner room on both sides, which makes 8. In a garden just the 4 inside the
    // inner room are left.
    EXPECT_EQ(count(document::RoomTypes::Closet), 12);
    EXPECT_EQ(count(document::RoomTypes::Outdoor), 4) << "those within the house";
}

TEST(WallControllers, LengthsAreThoseOfTheFaceInTheRoom) {
    OpenHome home(PlanOfRooms());
    WallController& wall = ControllerOf(home.FirstLevel().Walls()[0]);
    using enum IChangeLengthController::Dimension;
    // The middle line of the wall is 4 m long. The corners take .1 m off the inner face at each
    // end and add as much to the outer one.
    EXPECT_NEAR(wall.GetLength(Length), 3.8f, 1e-4f);
    EXPECT_NEAR(wall.GetLength(SecondaryLength), 4.2f, 1e-4f);
    for (const auto* side : {wall.Front(), wall.Back()})
        EXPECT_NEAR(side->GetLength(Length), side->IsInnerSide() ? 3.8f : 4.2f, 1e-4f);

    std::pair<float, bool> asked;
    // The handler resizes nothing: it notes what it was asked for and refuses from 10 m on, so
    // that both the request and the way its answer is passed back can be checked.
    WallController::TrySetLength.Set([&](const Ref<Wall>&, float metres, bool isPrimary, auto*) {
        asked = {metres, isPrimary};
        return metres < 10;
    });
    const WallSideController* inner = wall.Front()->IsInnerSide() ? wall.Front() : wall.Back();
    // The length of the outer face isn't the primary one, and the handler has to be told so: 5 m
    // there means another wall than 5 m on the inner face.
    EXPECT_TRUE(inner->Opposite()->SetLength(5, Length));
    EXPECT_EQ(asked, std::pair(5.f, false));
    EXPECT_FALSE(wall.SetLength(50, Length));
    // A length that is too small is raised before the handler is asked: .05 arrives as .105.
    EXPECT_TRUE(wall.SetLength(.05f, Length));
    EXPECT_EQ(asked, std::pair(.105f, true));
    WallController::TrySetLength.Reset();
    EXPECT_FALSE(wall.SetLength(5, Length)) << "nobody can do it";
}

TEST(WallControllers, OpeningsKeepLockedDistances) {
    OpenHome home(PlanOfRooms());
    Wall& wall = *home.FirstLevel().Walls()[0];
    WallSideController* inner = ControllerOf(&wall).Front();
    if (!inner->IsInnerSide()) inner = inner->Opposite();
    // The door reaches from -1.5 to -.5 and the window from .5 to 1.5, on a face that goes from
    // -1.9 to 1.9.
    const auto door = AddOpening(inner->Side(), {-1, 0}), window = AddOpening(inner->Side(), {1, 1});
    SceneUpdates::DomainUpdate();
    WallFragmentsController& fragments = inner->Fragments();
    const auto expectLengths = [&](std::vector<float> expected) {
        const auto lengths = fragments.Row().Lengths();
        ASSERT_EQ(lengths.size(), expected.size());
        for (size_t i = 0; i < lengths.size(); i++) EXPECT_NEAR(lengths[i], expected[i], 1e-4f) << i;
    };
    expectLengths({.4f, 1, 1, 1, .4f});  // 3.8 m between the corners

    // The side is 1 for the right and -1 for the left. What lies right of the door lies left of
    // the window, so one lock has to show at both of them, and mirrored on the other face.
    fragments.SetLock(*door, 1, true);
    EXPECT_TRUE(fragments.IsLocked(*window, -1));
    EXPECT_TRUE(inner->Opposite()->Side().Openings()[0]->LockedLeft()) << "seen from behind it lies on the other side";
    // The locked stretch takes the window along, so .3 m goes from the last stretch to the first
    // and the three lengths between stay as they are.
    fragments.DragOpening(*door, .3f, -1);
    expectLengths({.7f, 1, 1, 1, .1f});
    // Made .1 narrower around its middle, the window has its left edge .05 farther right. The door
    // follows by the same amount, hence .75 before it and .15 after the window.
    fragments.ResizeOpening(*window, .9f, window->Position().X);
    expectLengths({.75f, 1, 1, .9f, .15f});  // the locked stretch moves along with its edge

    // A new one between them asks for the lock; nothing happens before the user agrees.
    const auto added = AddOpening(inner->Side(), {0, 1}, .2f);
    added->SetLockedLeft(true);
    // The new opening stands in the middle of the locked stretch. Added merely notes that a lock
    // is in the way; the door keeps it until ReleaseLocks is called.
    fragments.Added(*added);
    EXPECT_TRUE(fragments.HasLocksToRelease() && door->LockedRight());
    fragments.ReleaseLocks();
    EXPECT_FALSE(fragments.HasLocksToRelease() || door->LockedRight());
}

TEST(WallControllers, AnOpeningThatIsSentToTheWallsEndLosesNoMoreWidthThanIsMissing) {
    // The last one is sent farther than it is wide.
    for (const auto& [x, by, width] :
         {std::tuple(1.1f, .3f, 1.f), {1.1f, .304f, .996f}, {1.1f, .7f, .6f}, {-.1f, 1.504f, .996f}}) {
        SCOPED_TRACE(by);
        OpenHome home(PlanOfRooms());
        Wall& wall = *home.FirstLevel().Walls()[0];
        WallSideController* inner = ControllerOf(&wall).Front();
        if (!inner->IsInnerSide()) inner = inner->Opposite();
        const auto window = AddOpening(inner->Side(), {x, 1});  // the corner is at 1.9 m
        SceneUpdates::DomainUpdate();
        const float before = inner->Fragments().Row().Lengths()[0];
        // The left edge goes where it is sent while the right one stops at the corner. From 1.1
        // the right edge is at 1.6 and has .3 m left: sent by .304 the window loses .004, sent by
        // .7 it loses .4 and keeps .6.
        inner->Fragments().DragOpening(*window, by, -1);
        const auto lengths = inner->Fragments().Row().Lengths();
        EXPECT_NEAR(lengths[0], before + by, 1e-4f);
        EXPECT_NEAR(lengths[1], width, 1e-3f);
    }
}

// A typed distance that doesn't fit makes the wall longer, and a locked one at its end stays as it is meanwhile.
TEST(WallControllers, TheWallGrowsForTypedDistances) {
    OpenHome home(PlanOfRooms());
    Wall& wall = *home.FirstLevel().Walls()[0];
    WallSideController* inner = ControllerOf(&wall).Front();
    if (!inner->IsInnerSide()) inner = inner->Opposite();
    const auto window = AddOpening(inner->Side(), {0, 1});
    SceneUpdates::DomainUpdate();
    WallController::TrySetLength.Set([](const Ref<Wall>& changed, float metres, bool, auto*) {
        // The inner face is .2 m shorter than the middle line, so that much is added to give the
        // face the length asked for. The start stays, and the wall grows at its end.
        changed->SetStartEnd(changed->Start(), changed->Start() + changed->Vector() * (metres + .2f));
        return true;
    });
    // These add up to 4.4 m on a face of 3.8 m, so the wall has to become .6 m longer before they
    // fit.
    EXPECT_TRUE(inner->Fragments().SetLengths({2, 1, 1.4f}));
    WallController::TrySetLength.Reset();
    const auto lengths = inner->Fragments().Row().Lengths();
    EXPECT_NEAR(lengths[0], 2, 1e-4f);
    EXPECT_NEAR(lengths[1], 1, 1e-4f);

    inner->Fragments().SetLock(*window, -1, true);
    home.project->history->OpenTransaction();
    // The extent is read before the ends move, since FollowEnds needs the old one and the new one
    // to tell how far an end has gone. The window then follows the start to which it is locked.
    const WallStretch before = inner->Extent();
    wall.SetStartEnd(wall.Start() - wall.Vector(), wall.End() + wall.Vector());
    inner->Fragments().FollowEnds(before, inner->Extent());
    home.project->history->CommitTransaction();
    EXPECT_NEAR(inner->Fragments().Row().Lengths()[0], 2, 1e-4f);
}

TEST(WallControllers, ItemsAreDraggedAlongWallsOfOneLine) {
    // One of the four walls consists of two.
    const auto project = PlanOfRooms();
    Level& plan = *project->building->Levels()[0];
    // The first wall now ends at 1.5 and the second runs towards it from 4, so they lie in one
    // line but point in opposite directions.
    plan.Walls()[0]->SetStartEnd({0, 0}, {1.5f, 0});
    const auto second = Make<Wall>(1.f, 3.f, .2f);
    second->SetStartEnd({4, 0}, {1.5f, 0});
    plan.Walls().Add(second);
    // The floor takes its shape from the walls anew, so that the room's outline knows both pieces.
    plan.Rooms()[0]->Floor()->SetShape(
        Level::GetRoomShapes(plan.Walls().FindAll([](const Wall&) { return true; }))[0].shape);
    OpenHome home(project);
    home.viewedRoom = plan.Rooms()[0];
    home.Look({2, 1.5f, 2}, {2, 1.5f, 3});
    const auto* room = AbstractController::For<RoomController>(plan.Rooms()[0]);
    const auto innerFaceOf = [](const Wall* wall) {
        auto* front = ControllerOf(wall).Front();
        return front->IsInnerSide() ? front : front->Opposite();
    };
    WallSideController *face = innerFaceOf(plan.Walls()[0]), *other = innerFaceOf(second.Get());
    // Points 0 and 3 lie at the two ends of a surface, so their distance is its length along the
    // wall.
    const auto lengthOf = [](const PlaneShape& surface) {
        return glm::distance(surface.Points()[0], surface.Points()[3]);
    };

    const Furniture shelf(1, .3f, .3f), large(9, .3f, .3f);
    const Opening window(1, 1, .1f);
    // A shelf may hang across the joint, so both pieces make one surface of 3.8 m, and the point
    // on it tells which wall is meant. A window has to stay within one wall, which gives five
    // surfaces instead of four.
    const auto surfaces = WallDragSurfaces::For(*face, shelf, *room).surfaces;
    EXPECT_EQ(surfaces.size(), 4u);
    EXPECT_NEAR(lengthOf(surfaces[0]), 3.8f, 1e-3f);
    for (auto* each : {face, other}) EXPECT_EQ(surfaces[0].GetPlainControllerByPoint(each->ProjectTo3D({0, 1})), each);
    const auto ofWindow = WallDragSurfaces::For(*face, window, *room).surfaces;
    EXPECT_EQ(ofWindow.size(), 5u);
    EXPECT_LT(lengthOf(ofWindow[0]), 2);

    // No wall here has room for 9 m, yet the item's own wall remains on offer. Its surface for
    // pointing is made longer than the item, while the bounds keep the 3.8 m of the face.
    const auto own = WallDragSurfaces::For(*face, large, *room).surfaces;
    EXPECT_EQ(own.size(), 1u) << "nowhere else is there room";
    EXPECT_GT(lengthOf(own[0]), 9) << "who holds it by an end still points at its wall";
    EXPECT_NEAR(glm::distance(own[0].bounds[0], own[0].bounds[3]), 3.8f, 1e-3f);
}

TEST(WallControllers, NoTypedHeightLeavesDoorsAndWindowsInTheAir) {
    OpenHome home(PlanOfRooms(2, 1));
    auto& level = *AbstractController::For<LevelController>(&home.FirstLevel());
    WallController &carrier = ControllerOf(home.FirstLevel().Walls()[0]),
                   &other = ControllerOf(home.FirstLevel().Walls()[1]);
    // The upper edge of this window is at 2 m, so 1.9 is refused and 2 is just enough. The wall
    // without an opening refuses too, and after a refusal the level still has its 3 m.
    AddOpening(carrier.Front()->Side(), {.5f, 1});
    for (auto* wall : {&carrier, &other}) EXPECT_FALSE(wall->SetLength(1.9f, IChangeLengthController::Height));
    EXPECT_FALSE(level.SetHeight(1.9f));
    EXPECT_EQ(level.GetLevel().Height(), 3);
    EXPECT_TRUE(level.SetHeight(2));
    EXPECT_EQ(carrier.GetWall().Height(), 2);
}

TEST(WallControllers, ADoorIsNotDraggedIntoAWallThatIsLowerOrShorter) {
    const auto project = PlanOfRooms();
    Level& plan = *project->building->Levels()[0];
    const auto half = Make<Wall>(1.f, 1.2f, .2f);
    // This wall stands free in the middle of the room, 2 m long and 1.2 m high. The openings below
    // exceed one limit at a time: the first fits, the second is too high with 2 m and the third
    // too wide with 2.1 m.
    half->SetStartEnd({1, 2}, {3, 2});
    plan.Walls().Add(half);
    OpenHome home(project);
    home.viewedRoom = plan.Rooms()[0];
    home.Look({2, 1.5f, 1}, {2, 1.5f, 3});
    const auto& room = *AbstractController::For<RoomController>(plan.Rooms()[0]);
    const auto isOffered = [&](const Opening& opening) {
        const auto surfaces = WallDragSurfaces::For(*ControllerOf(plan.Walls()[0]).Front(), opening, room).surfaces;
        return std::ranges::any_of(
            surfaces, [&](const PlaneShape& each) { return each.Controller() == ControllerOf(half.Get()).Front(); });
    };
    EXPECT_TRUE(isOffered(Opening(.8f, 1, .1f)));
    EXPECT_FALSE(isOffered(Opening(.8f, 2, .1f)));
    EXPECT_FALSE(isOffered(Opening(2.1f, 1, .1f)));
}

TEST(WallControllers, ThePlanShowsTheLengthsThatMatter) {
    OpenHome home(PlanOfRooms(2, 1));
    home.view = EditorHelper::View::Plan;
    // The hook would outlive this test and show later ones the floor plane as well, hence the
    // reset below.
    EditorHelper::CurrentPlane.Set([] { return EditorHelper::Plane::Floor; });
    const auto at = [&](Vec2 middle) -> WallController& {
        for (const Wall* wall : home.FirstLevel().Walls())
            if (glm::distance(wall->Center(), middle) < .01f) return ControllerOf(wall);
        throw std::runtime_error("no wall");
    };
    WallController &outer = at({2, 0}), &next = at({6, 0}), &between = at({4, 2});
    AddOpening(outer.Front()->Side(), {0, 1});

    // While no room is viewed the outer wall shows its total length and the wall between the rooms
    // nothing. The latter gets its lengths as soon as one of its rooms is viewed.
    EXPECT_TRUE(WallLengths::Of(outer).any && WallLengths::Of(outer).total);
    EXPECT_FALSE(WallLengths::Of(outer).partial || WallLengths::Of(between).any);
    home.viewedRoom = home.FirstLevel().Rooms()[0];
    EXPECT_TRUE(WallLengths::Of(between).any);

    // The opening of a wall is selected: its stretches are shown, and the wall beside it leaves room for them.
    auto* opening = outer.Front()->Openings().All()[0];
    home.selection->Set(opening->Domain(), opening);
    EXPECT_TRUE(WallLengths::Of(outer).partial);
    // The wall with its middle at x = 6 continues the line of the one whose opening is selected,
    // so it has to make room; the one that meets them crosswise at x = 4 doesn't.
    EXPECT_TRUE(WallLengths::HasNeighbourWithStretches(next));
    EXPECT_FALSE(WallLengths::HasNeighbourWithStretches(between));
    home.selection->Set(nullptr);
    EditorHelper::CurrentPlane.Reset();

    const WallSideController* face = between.Front();
    // Whichever room the front looks into, the face across that room belongs to an outer wall,
    // since the wall between the two is the one asked.
    ASSERT_TRUE(WallLengths::Across(*face));
    EXPECT_EQ(WallLengths::Across(*face)->ParentRoom(), face->ParentRoom());
    EXPECT_TRUE(WallLengths::Across(*face)->ParentWall()->IsExteriorWall());
    EXPECT_FALSE(WallLengths::GoesOnInRoom(*face));
}

TEST(WallControllers, TouchingAFaceSelectsItsWall) {
    OpenHome home(PlanOfRooms());
    WallController& wall = ControllerOf(home.FirstLevel().Walls()[0]);
    // The face is handed over as object and as controller, but the selection ends up at the wall.
    // FindIn leads from the active controller to the wall's own.
    home.selection->Set(wall.Front()->Domain(), wall.Front());
    EXPECT_EQ(home.selection->Get(), wall.Domain());
    EXPECT_EQ(WallController::FindIn(home.selection->ActiveController().Get()), &wall);

    // In the plan a wall has an outline to select; one that doesn't reach the ceiling is handled like furniture.
    home.selection->Set(nullptr);
    home.view = EditorHelper::View::Plan;
    home.selection->Set(wall.Domain());
    EXPECT_FALSE(wall.IsSelected());
    home.selection->Set(nullptr);
    // Lowering the wall from 3 m to 1 m is the only difference between the two attempts. The
    // selection is cleared before each, so that the wall is selected afresh.
    wall.GetWall().SetHeight(1);
    SceneUpdates::DomainUpdate();
    home.selection->Set(wall.Domain());
    EXPECT_TRUE(wall.IsSelected());
}

TEST(WallControllers, TheStreetIsSeenThroughWindowsFromWithin) {
    OpenHome home(PlanOfRooms());
    WallSideController* inner = ControllerOf(home.FirstLevel().Walls()[0]).Front();
    if (!inner->IsInnerSide()) inner = inner->Opposite();
    const auto item = Make<FurnitureInfo>();
    item->SetTags({"Window"});
    const auto window = AddOpening(inner->Side(), {.5f, 1});
    // The opening gets its tagged catalogue entry and the side its view before the update, so the
    // picture is made with both in place.
    window->SetInfo(Make<FurnitureVariationInfo>(item));
    inner->Side().SetView(Make<MaterialData>(Color()));
    SceneUpdates::DomainUpdate();

    home.viewedRoom = home.FirstLevel().Rooms()[0];
    home.Look({2, 1.5f, 2}, {2, 1.5f, 0});
    const auto picture = inner->Owner().Find("WallSideView");
    ASSERT_TRUE(picture && picture->IsActive());
    // The wall is .2 m thick and the normal leads out of the room, so this point lies on the outer
    // face in the middle of the window. The picture has to be beyond it.
    const Vec3 behind = inner->ProjectTo3D({.5f, 1.5f}) + inner->Normal() * .2f;
    EXPECT_GT(glm::dot(picture->Position() - behind, inner->Normal()), 0);
    EXPECT_GT(picture->LocalScale().x, 1.5f) << "a little larger than the window";
    // Local z grows along the normal from the inner face, so without the thickness it is the
    // distance between the outer face and the picture.
    const auto gap = [&] { return picture->LocalPosition().z - inner->Side().Thickness(); };
    EXPECT_GT(gap(), .1f);
    home.Look({2, 9, 2}, {2, 1, 1});
    EXPECT_LT(gap(), .02f) << "from above";
    home.Look({2, 9, -8}, {2, 1, 2});
    EXPECT_FALSE(picture->IsActive());

    // Taking out the last window drops the view as well. Both belong to this transaction, so a
    // single Undo has to bring back the two together.
    home.project->history->OpenTransaction();
    inner->Side().Openings().Clear();
    home.project->history->CommitTransaction();
    EXPECT_FALSE(inner->Side().View());
    home.project->history->Undo();
    EXPECT_TRUE(inner->Side().View());
    EXPECT_EQ(inner->Side().Openings().Count(), 1);
}

TEST(WallControllers, PanelsHaveTheHolesOfTheirWall) {
    OpenHome home(PlanOfRooms());
    WallSideController& face = *ControllerOf(home.FirstLevel().Walls()[0]).Front();
    AddOpening(face.Side(), {0, 1});
    const auto panel = Make<Furniture>(2.f, 2.f, .01f);
    panel->SetPosition({1, .5f});
    face.Side().Furniture().Add(panel);
    SceneUpdates::DomainUpdate();
    auto* controller = face.Furniture().All()[0];
    face.UpdatePanel(*controller, panel->Position(), 0);
    // The window lies in the panel's left quarter: what is left stands a little before the wall.
    const auto isCovered = [&](Point point) {
        // The ray starts 1 m before the face and meets the bare wall at 1 m. A panel of .01 m is
        // hit at about .99, so the limit of .999 tells them apart.
        const Vec3 place = face.ProjectTo3D(point) - face.Normal();
        const auto hit = Physics::Nearest({place, face.Normal()}, 1.5f);
        return hit && hit->distance < .999f;
    };
    EXPECT_TRUE(isCovered({1, 1}) && isCovered({.2f, .7f}));
    // In turn these lie in the window, which cuts the panel from 0 to .5, left of the panel, which
    // begins at 0, and above it, as it ends at 2.5 m.
    EXPECT_FALSE(isCovered({.2f, 1.5f}) || isCovered({-.2f, .7f}) || isCovered({1, 2.7f}));
}

// Whatever is done to the walls, and undone: what is drawn is what would be drawn from scratch.
TEST(WallControllers, AnyChangeLeavesEveryWallAsIfItWereNew) {
    OpenHome home(PlanOfRooms(3, 2));
    auto& walls = home.FirstLevel().Walls();
    // The fixed seed lets a failure be repeated, and the step in the message narrows it down to
    // the ten changes before it.
    std::mt19937 random(11);
    // The points form a grid of 2 m over the 12 by 8 m of the plan, so new walls often meet or
    // cross others. Ends are moved off this grid by 1 or .5 m, so that no wall gets a length of
    // zero.
    const auto point = [&] { return Vec2(float(random() % 7), float(random() % 5)) * 2.f; };
    for (int step = 0; step < 300; step++) {
        Wall* wall = walls[int(random() % size_t(walls.Count()))];
        switch (random() % 8) {
            case 0: wall->SetStartEnd(point(), point() + Vec2(1, 0)); break;
            case 1: wall->SetEnd(point() + Vec2(0, 1)); break;
            case 2: wall->SetDepth(.1f * float(1 + random() % 3)); break;
            case 3: wall->SetHeight(random() % 2 ? 3 : 1); break;
            case 4: wall->SetIsHidden(!wall->IsHidden()); break;
            case 5:
                // Five walls remain at least, as the choice above takes a remainder by their
                // number, which must not be zero.
                if (walls.Count() > 5) walls.Remove(wall);
                break;
            case 6: {
                const auto added = Make<Wall>(1.f, 3.f, .2f);
                added->SetStartEnd(point(), point() + Vec2(.5f, .5f));
                walls.Add(added);
                break;
            }
            // Undo comes twice as often as Redo, so there tend to be steps that can be done again.
            default: random() % 3 ? home.project->history->Undo() : home.project->history->Redo();
        }
        if (step % 10) continue;
        // This map has seen no change, just the walls as they are now. The one behind the
        // controllers has followed every step, and its footprints have to be exactly equal; an
        // effect on a neighbour that was missed shows up here.
        WallMap map([](Wall&) {});
        for (Wall* each : walls) map.Add(*each);
        for (Wall* each : walls) ASSERT_EQ(ControllerOf(each).Footprint(), map.FootprintOf(*each)) << step;
    }
}

TEST(WallControllers, PlinthsRunAroundWhatStandsFree) {
    OpenHome home(PlanOfRooms());
    const auto spur = Make<Wall>(1.f, 3.f, .2f);
    // The spur begins on the middle line of the wall at z = 0 and ends free inside the room.
    spur->SetStartEnd({2, 0}, {2, 1.5f});
    for (WallSide* side : spur->Sides()) side->SetPlinth(nullptr);
    home.FirstLevel().Walls().Add(spur);
    const auto faces = ControllerOf(spur.Get()).Sides();
    // A plinth's object may exist but be switched off, so only active ones count.
    const auto countPlinths = [&] {
        int count = 0;
        for (const auto& side : faces)
            if (const auto plinth = side->Owner().Find("Plinth")) count += plinth->IsActive();
        return count;
    };
    EXPECT_EQ(countPlinths(), 0);
    for (const auto& side : faces) {
        const auto plinth = Make<Plinth>(1.f, .07f, .02f);
        side->Side().SetPlinth(plinth);
    }
    SceneUpdates::DomainUpdate();
    EXPECT_EQ(countPlinths(), 3) << "both faces and the free end";
    spur->SetIsHidden(true);
    SceneUpdates::DomainUpdate();
    EXPECT_EQ(countPlinths(), 0);
    spur->SetIsHidden(false);
    // The spur now reaches the wall at z = 4, so it has no free end and the third plinth has to
    // go.
    spur->SetEnd({2, 4});
    SceneUpdates::DomainUpdate();
    EXPECT_EQ(countPlinths(), 2);
}

TEST(WallControllers, APlinthsCornerFollowsTheNextWallInLine) {
    OpenHome home(PlanOfRooms());
    const auto addSpur = [&](Vec2 from, Vec2 to) {
        const auto spur = Make<Wall>(1.f, 3.f, .2f);
        spur->SetStartEnd(from, to);
        for (WallSide* side : spur->Sides()) side->SetPlinth(Make<Plinth>(1.f, .07f, .02f));
        home.FirstLevel().Walls().Add(spur);
        return spur;
    };
    // Both lie in one line and meet at z = 1, so the first one's plinth has to end flush there,
    // where the next one's begins.
    const auto spur = addSpur({2, 0}, {2, 1}), next = addSpur({2, 1}, {2, 2});
    const auto end = [&] {
        SceneUpdates::DomainUpdate();
        const SceneObject& face = ControllerOf(spur.Get()).Sides()[0]->Owner();
        const auto plinth = face.Find("Plinth");
        float end = 0;
        // The farthest vertex is taken in world space, so the result doesn't depend on the way the
        // face's own axes point.
        for (const Vec3 vertex : plinth->Get<MeshRenderer>()->SharedMesh()->positions)
            end = std::max(end, plinth->ToWorld(vertex).z);
        return end;
    };
    EXPECT_NEAR(end(), 1, .001f);
    // The spur itself isn't changed, but its end at z = 1 becomes free and its plinth has to be
    // redrawn. It then goes past the end by its own thickness of .02 m, to close the corner with
    // the piece around the end.
    home.FirstLevel().Walls().Remove(next);
    EXPECT_NEAR(end(), 1.02f, .001f) << "around the free end";
}

}  // namespace
}  // namespace app
