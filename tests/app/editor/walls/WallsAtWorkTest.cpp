/*
 * Runs the editor in plan, in 3D and in the view of a single wall, and checks how walls get on
 * with the windows, niches, cabinets, panels and rooms around them. A test opens a plan, puts
 * items on a face or the floor or alters the document inside Change, and then reads the outcome
 * from the controllers that Shown and Face find. Where loading, animation or visibility needs
 * time, the driver runs frames first. Points in the plan are x and z of the scene, and x on a face
 * counts from the face's middle.
 */
#include <random>

#include "app/editor/furnishing/FurnishedEditor.h"
#include "app/editor/input/HitTest.h"
#include "app/editor/plan2d/PlanEdit.h"
#include "app/editor/plan2d/Wall2DController.h"
#include "app/editor/scene/SceneUpdates.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor/walls/WallPlinthController.h"
#include "document/catalog/SpecialVariations.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Renderers.h"

namespace app {
namespace {

// Walls with what the catalog puts on them, in the running editor.
class WallsAtWork : public FurnishedEditor {
protected:
    // The plan's y is the scene's z, taken at floor height 0; the depth that WorldToScreen also
    // gives is dropped.
    static Vec2 Pixels(Vec2 plan) { return Main::MainCamera().WorldToScreen({plan.x, 0, plan.y}); }
    // The wall has to be in the level before its controller is looked up, hence the order of
    // Change and For.
    WallController& AddWall(Vec2 start, Vec2 end, float height) {
        const auto wall = ProjectHelper::CreateWall(start, end, height, .2f, nullptr, true, true);
        Change([&] { FirstLevel().Walls().Add(wall); });
        return *AbstractController::For<WallController>(wall.Get());
    }
    // Only the first material of the named part counts. The limits leave room around pure red,
    // which an exact comparison would not.
    static bool IsRed(const Ref<Furniture>& item, const char* part = "reveal") {
        const Color color = Shown(item).Owner().Find(part)->Get<MeshRenderer>()->SharedMaterials().at(0)->MainColor();
        return color.r > .8f && color.g < .1f;
    }
    static constexpr Color kRed{1, 0, 0};
};

TEST_F(WallsAtWork, ALowWallIsAPieceOfFurniture) {
    OpenPlan(PlanOfRooms(2, 1));
    WallController& low = AddWall({5, 2}, {7, 2}, 1);
    auto& inPlan = *AbstractController::For<Wall2DController>(&low.GetWall());
    // The same wall has one controller for the plan and another for 3D. The plan's must lead to
    // the room that lies at the wall's middle, (6, 2).
    EXPECT_EQ(RoomSearch::GetRoomByController(&inPlan), RoomSearch::GetRoomByPosition({6, 0, 2}, *low.ParentLevel()));
    // The bounds count y from the opposite edge of the screen to WorldToScreen, so y is turned
    // over before the test.
    EXPECT_TRUE(inPlan.GetScreenBounds().Contains({Pixels({6.5f, 2}).x, Camera::ScreenSize().y - Pixels({6.5f, 2}).y}));
    EXPECT_TRUE(AbstractController::For<WallPlinthController>(low.GetWall().Front()->CeilingMolding().Get())
                    ->Owner()
                    .IsActive());

    driver.TapAt(Pixels({6, 2})), driver.Seconds(1);
    EXPECT_TRUE(low.IsSelected()) << "also among all rooms";
    BaseEditorView::Current()->SetViewRoom(RoomSearch::GetRoomByController(&inPlan)), driver.Seconds(1);
    driver.TapAt(Pixels({6, 2})), driver.Seconds(1);
    ASSERT_TRUE(low.IsSelected());
    EXPECT_TRUE(low.NeedShowMarkers() && low.NeedShowMarkers(AbstractMarkers::Rotate) && low.IsRotatable());
    // This only shows the wall elsewhere. The empty placement after it ends that, and the drag
    // below can take hold of the wall at (6, 2) again.
    low.ShowAt(ItemPlacement{low.ParentPlain(), {6, 1}, 0, 0});
    EXPECT_FLOAT_EQ(inPlan.Owner().Position().z, 1) << "its outline goes along";
    low.ShowAt({});
    driver.DragFrom(Pixels({6, 2}), Pixels({6.3f, 2.7f}), 60), driver.Seconds(1);
    EXPECT_AT(low.GetWall().Center(), 6.3f, 2.7f);
    Change([&] { low.GetWall().SetPosition({2, 2}); });
    // Four walls of the room and the two faces of the low wall, which now stands free in the first
    // room, make 6.
    EXPECT_EQ(RoomSearch::GetRoomByPosition({2, 0, 2}, *low.ParentLevel())->WallSides().size(), 6u);
    // Two rooms side by side share a wall, which gives 7, and the low one is the eighth.
    EXPECT_EQ(FirstLevel().Walls().Count(), 8);
}

TEST_F(WallsAtWork, TheirSizesAreTheirOwnAndTheirHeightIsTheRooms) {
    OpenPlan();
    WallController &low = AddWall({1, 2}, {3, 2}, 1), &outer = *Face(kForward).ParentWall();
    // Length and thickness are taken as given, but the height of 5 ends at the room's 3. The
    // wall's scale stays 1, so the new size must be in the wall itself and not in a stretch of it.
    low.SetDimensions({1.5f, 5, .4f});
    EXPECT_EQ(low.GetUserDimensions(), Vec3(1.5f, 3, .4f));
    EXPECT_EQ(low.GetDimensions().Size(), Vec3(1.5f, 3, .4f));
    EXPECT_EQ(low.GetWall().Scale(), Vec3(1));
    // An outer wall hands its height on to the level, and so the face of its neighbour changes
    // too.
    outer.SetLength(2.5f, IChangeLengthController::Height);
    EXPECT_EQ(FirstLevel().Height(), 2.5f);
    EXPECT_EQ(Face(kRight).Side().Height(), 2.5f);

    low.GetWall().Front()->SetMaterial(Make<MaterialData>(kRed));
    EXPECT_TRUE(RoomShown().WallsMaterialIsEqual()) << "what stands in the room doesn't count";
    const Rect bounds = RoomShown().GetScreenBounds();
    // The expected width runs from x -.6 to 4.6, which is 5.2 in the plan, give or take one pixel.
    EXPECT_NEAR(bounds.width, Pixels({4.6f, 0}).x - Pixels({-.6f, 0}).x, 1);
}

TEST_F(WallsAtWork, WhatHangsHighIsInThePlanAndGoesWithAHiddenWall) {
    OpenPlan();
    const auto cabinet = Put("h76-w66-d66-wall-corner", Face(kForward).Side(), {0, 1.4f});
    // The middle of the face is x 2 in the plan and its surface lies at z 3.9, so a point at z 3.7
    // falls on what hangs before it.
    EXPECT_EQ(HitTest::At(Pixels({2, 3.7f}), {.atOnce = true}).controller, &Shown(cabinet));
    const auto picture = Put("085", Face(kRight).Side(), {0, 1.35f});
    EXPECT_EQ(HitTest::At(Pixels({3.85f, 2}), {.atOnce = true}).controller, &Shown(picture));
    Open3D(Session().project);
    Look({2, 1.5f, 1}, {2, 1.5f, 4});
    ASSERT_TRUE(Shown(cabinet).Visible());
    Change([] { Face(kForward).ParentWall()->GetWall().SetIsHidden(true); });
    EXPECT_FALSE(Shown(cabinet).Visible() || Face(kForward).Visible());
}

// Who circles a room with a corner that stands out into it comes very near to that.
TEST_F(WallsAtWork, AWallRightBeforeTheEyesIsTouchedAndNotWhatItHides) {
    Open3D();
    AddWall({2, 0}, {2, 3}, 3), driver.Frames(2);
    for (const float distance : {.12f, 1.f}) {
        // The new wall is .2 thick around x 2, so its surface is at 2.1 and the eye stands .12 or
        // 1 before it. The nearer eye is the hard case, as the ray begins almost at the wall.
        Look({2.1f + distance, 1.5f, 1}, {0, 1.5f, 1.2f});
        const auto hit = HitTest::At(Camera::ScreenSize() * .5f, {.atOnce = true});
        EXPECT_NEAR(hit.point.x, 2.1f, .01f) << distance;
        // The hit may name a part of the wall, so the wall itself is looked up from it and known
        // by its middle, (2, 1.5).
        ASSERT_TRUE(WallController::FindIn(hit.controller.Get())) << distance;
        EXPECT_EQ(WallController::FindIn(hit.controller.Get())->GetWall().Center(), Vec2(2, 1.5f)) << distance;
    }
}

TEST_F(WallsAtWork, WhatStandsOnAShelfGoesOutOfSightWithItsHiddenWall) {
    for (const bool isPlan : {true, false}) {
        SCOPED_TRACE(isPlan);
        isPlan ? OpenPlan() : Open3D();
        if (!isPlan) Look({2, 1.5f, 1}, {2, 1.5f, 4});
        // A function and not a value, so that the floor is asked for again after the project has
        // been reopened below.
        const auto floor = [] { return RoomNumber().Floor(); };
        const auto shelf = Put("875", Face(kForward).Side(), {0, .8f});
        const Vec3 top = BoxOf(shelf).Center() + kUp * BoxOf(shelf).Extents().y;
        // These belong to the floor and not to the shelf. Only their place and their height above
        // the floor tell what they stand on: the vase on the shelf, upper on the vase, and other
        // on the table.
        const auto vase = Put("102", *floor(), {top.x, top.z}, 0, top.y),
                   upper = Put("102", *floor(), {top.x, top.z}, 0, BoxOf(vase).max.y),
                   table = Put("741", *floor(), {2, 2}), other = Put("102", *floor(), {2, 2}, 0, table->Height());
        const auto seen = [&] {
            std::vector<bool> all;
            for (const auto& item : {shelf, vase, upper, table, other}) all.push_back(Shown(item).Visible());
            return all;
        };
        // In the order of seen: the shelf and the two above it go, while the table and what it
        // carries stay.
        const std::vector<bool> whole(5, true), rest{false, false, false, true, true};
        EXPECT_EQ(seen(), whole);
        Change([] { Face(kForward).ParentWall()->GetWall().SetIsHidden(true); });
        EXPECT_EQ(seen(), rest);
        Session().History().Undo(), driver.Frames(2);
        EXPECT_EQ(seen(), whole);
        Session().History().Redo(), driver.Frames(2);
        EXPECT_EQ(seen(), rest);
        const auto saved = Session().project;
        // Opening the project again shows that what is hidden is worked out from the document and
        // not remembered from the change.
        isPlan ? OpenPlan(saved) : Open3D(saved);
        EXPECT_EQ(seen(), rest);
        // With an offset of 0 the vase stands on the floor below the shelf, and so no longer goes
        // with it.
        Change([&] { vase->SetPlaneOffset(0); });
        EXPECT_TRUE(Shown(vase).Visible());
        const auto sideboard = Put("867", *floor(), {top.x, top.z});
        // The sideboard is made exactly as high as the top of the hidden shelf. An item at that
        // height now has something visible under it, and must be seen.
        Change([&] { Shown(sideboard).SetUserDimensions({1, top.y, .4f}); });
        EXPECT_TRUE(Shown(Put("102", *floor(), {top.x, top.z}, 0, top.y)).Visible()) << "it stands on that";
    }
}

TEST_F(WallsAtWork, FromTheFrontAWallHasOnlyItsOwnWindows) {
    OpenPlan();
    const auto own = Put("011", Face(kForward).Side(), {0, 1}), beside = Put("011", Face(kRight).Side(), {-1.3f, 1});
    ASSERT_GT(BoxOf(beside).max.z, 3.7f) << "it is right beside the corner";
    // The wall to look at is handed over as a parameter of the screen, so it must be set before
    // the view is switched.
    App::CurrentScreen()->AddCustomParameter(Plan2DView::TargetPlainParamName,
                                             Ref<AbstractPlain>(&Face(kForward).Side()));
    App::CurrentScreen()->SetCurrentView<Plan2DView>(true), driver.Seconds(1);
    ASSERT_TRUE(EditorHelper::IsWall2D());
    for (const auto& window : {own, beside}) {
        EXPECT_EQ(Shown(window).Visible(), window == own);
        // The neighbour's window isn't drawn from here, but its reveal still casts a shadow.
        EXPECT_EQ(Shown(window).Owner().Find("reveal")->Get<MeshRenderer>()->Shadows(),
                  window == own ? ShadowMode::On : ShadowMode::Only);
    }
}

TEST_F(WallsAtWork, ACornerCabinetIsSeenBeforeBothOfItsWalls) {
    OpenPlan();
    // With its middle .33 short of the end of the face, the cabinet reaches into the corner and so
    // stands before kRight too. The wall opposite, -kRight, is the counterexample.
    const float end = Face(kForward).Size().Width / 2 - .33f;
    const auto cabinet = Put("h76-w66-d66-wall-corner", Face(kForward).Side(), {end, 1.35f});
    for (const auto& [wall, isSeen] : {std::pair(kForward, true), {kRight, true}, {-kRight, false}}) {
        App::CurrentScreen()->AddCustomParameter(Plan2DView::TargetPlainParamName,
                                                 Ref<AbstractPlain>(&Face(wall).Side()));
        App::CurrentScreen()->SetCurrentView<Plan2DView>(true), driver.Seconds(1);
        ASSERT_TRUE(EditorHelper::IsWall2D());
        EXPECT_EQ(Shown(cabinet).Visible(), isSeen) << wall.x << " " << wall.z;
    }
}

TEST_F(WallsAtWork, NothingIsSeenBetweenAnArchAndItsWall) {
    Open3D(PlanOfRooms());
    const auto arch = Put("591", Face(kForward).Side(), {0, 0});
    driver.Frames(3);
    Box model;
    for (const auto* part : Shown(arch).Asset()->GetAllBelow<MeshRenderer>(false)) model.Grow(part->WorldBounds());
    const WallHole hole = WallSideController::HoleOf(*arch.As<Opening>());
    // The model is wider than the hole by .001, half of it on each side, and higher by .0005. The
    // tolerances are smaller than these, so a model that merely fits the hole fails.
    EXPECT_NEAR(model.Size().x, hole.right - hole.left + .001f, .0004f) << "its edge lies within the wall";
    EXPECT_NEAR(model.max.y, hole.top + .0005f, .0002f);
    EXPECT_FLOAT_EQ(Shown(arch).GetUserDimensions().x, hole.right - hole.left) << "its size is what was typed";

    Change([] { Face(kForward).Side().SetMaterial(Make<MaterialData>(kRed)); });
    const auto glossOf = [](const SceneObject& object) {
        for (const auto* part : object.GetAllBelow<MeshRenderer>(false))
            for (const auto& material : part->SharedMaterials())
                if (material->MainColor().r > .5f && material->MainColor().g < .1f)
                    return material->GetFloat("_Glossiness");
        // No red material gives -1, so the check for more than 0 also proves that the arch has
        // taken the wall's finish.
        return -1.f;
    };
    EXPECT_GT(glossOf(*Shown(arch).Asset()), 0);
    EXPECT_FLOAT_EQ(glossOf(*Shown(arch).Asset()), glossOf(*Face(kForward).Owner().Find("FRONT_SIDE")));
}

TEST_F(WallsAtWork, OpeningsFollowTheirWallsFinishAndTheRoomBehind) {
    const auto project = PlanOfRooms();
    Open3D(project);
    WallSideController& face = Face(kForward);
    const auto window = Put("011", face.Side(), {-1, 1}).As<Opening>();
    const auto gap = Put("593", face.Side(), {1, 1.2f});
    Change([&] { face.Side().SetMaterial(Make<MaterialData>(kRed)); });
    EXPECT_TRUE(IsRed(gap));
    Change([&] { window->SetSlopesMaterial(Make<MaterialData>(kRed)); });
    // The window was put on first, so its mirror is opening 0 of the opposite face. The slopes'
    // material must have reached it there.
    EXPECT_TRUE(IsRed(face.Opposite()->Side().Openings()[0]));

    ASSERT_TRUE(Shown(window).Owner().Find("OpeningView")->IsActive());
    Change([] {
        // Three walls go round from (0, 4) to (4, 4), and the existing wall closes the new room on
        // its fourth side.
        const Vec2 corners[] = {{0, 4}, {0, 6}, {4, 6}, {4, 4}};
        PlanEdit edit(*BaseEditorView::ViewLevel());
        Ref<Wall> wall;
        for (int i = 0; i < 3; i++)
            FirstLevel().Walls().Add(
                wall = ProjectHelper::CreateWall(corners[i], corners[i + 1], 3, 0, nullptr, true, true));
        // Applied after the loop, when the last wall has closed the outline; the count of two
        // rooms below depends on that.
        edit.Apply({wall});
    });
    ASSERT_EQ(FirstLevel().Rooms().Count(), 2);
    EXPECT_FALSE(Shown(window).Owner().Find("OpeningView")->IsActive()) << "there is a room now, and no sky";
}

TEST_F(WallsAtWork, LocksConcernOnlyTheirOwnStretchAndTheirOwnChange) {
    OpenPlan();
    WallSideController& face = Face(kForward);
    Put("594", face.Side(), {1.5f, 1});  // a niche, which the other face lacks
    const auto first = Put("011", face.Side(), {-1.2f, 1}).As<Opening>();
    const auto second = Put("011", face.Side(), {.2f, 1}).As<Opening>();
    // Here -1 means the left side. From behind the same side is the right one, and because of the
    // niche the window is opening 1 here but 0 there.
    Change([&] { face.Fragments().SetLock(*first, -1, true); });
    EXPECT_TRUE(first->LockedLeft() && face.Opposite()->Side().Openings()[0]->LockedRight());
    EXPECT_FALSE(first->LockedRight() || second->LockedLeft());

    Session().History().OpenTransaction();
    // The window goes from -1.2 to -1.3, against its left lock, so a release is due. Cancelling
    // must forget that along with the move.
    face.Fragments().Resizing(*first, -1.3f, 1.4f);
    first->SetPosition({-1.3f, 1});
    EXPECT_TRUE(face.Fragments().HasLocksToRelease());
    Session().History().CancelTransaction();
    driver.Frames();
    EXPECT_FALSE(face.Fragments().HasLocksToRelease()) << "else the next drag of any wall would ask about it";
}

TEST_F(WallsAtWork, AMirroredModularItemHasItsSize) {
    OpenPlan();
    const auto sofa = Put("732", *RoomNumber().Floor(), {2, 2}), mirrored = New("732");
    mirrored->SetScale({-1, 1, 1});
    Change([&] { RoomNumber().Floor()->Furniture().Add(mirrored); });
    EXPECT_GT(Shown(sofa).GetDimensions().Size().x, 1);
    // The distance also catches a wrong sign: for a width w above 1, a mirrored width of -w would
    // be 2w away, far over .01.
    EXPECT_LT(glm::distance(Shown(mirrored).GetDimensions().Size(), Shown(sofa).GetDimensions().Size()), .01f);
}

TEST_F(WallsAtWork, APanelWearsItsFinish) {
    Open3D();
    const auto panel = Make<MaterialRegionVariationInfo>(Make<MaterialData>(kRed), "WallRegion")->CreateFurniture();
    Change([&] { Face(kForward).Side().Furniture().Add(panel); });
    EXPECT_TRUE(IsRed(panel, "panel"));
}

TEST_F(WallsAtWork, APanelCoversNoWindowOfTheNextPieceOfItsWall) {
    Open3D(PlanWithWallInPieces());
    WallSideController &piece = ShortPiece(), &next = *piece.NextInLine(false);
    const auto isCovered = [](float x) {
        // The ray starts at z 3 and the bare wall is at 3.9, so a hit nearer than .899 is
        // something that lies on the wall.
        const auto hit = Physics::Nearest({{x, 1.4f, 3}, kForward}, 2, 1u << Layers::Wall3D);
        return hit && hit->distance < .899f;
    };
    const auto panel = Make<MaterialRegionVariationInfo>(Make<MaterialData>(kRed), "WallRegion")->CreateFurniture();
    panel->SetPosition(piece.ProjectTo2D({2.9f, 1, 3.9f}));
    const auto window = Put("011", next.Side(), next.ProjectTo2D({2.2f, 1, 3.9f}));
    Change([&] { piece.Side().Furniture().Add(panel); });
    // The panel lies around x 2.9 and reaches both points. The window of the next piece must leave
    // 2.5 open, while 3.2 stays covered.
    EXPECT_TRUE(!isCovered(2.5f) && isCovered(3.2f));
    // Only the window moves, on another piece than the panel's. The panel must follow that, and
    // the undoing of it as well.
    Change([&] { window->SetPosition(next.ProjectTo2D({1, 1, 3.9f})); });
    EXPECT_TRUE(isCovered(2.5f));
    Session().History().Undo(), driver.Frames(3);
    EXPECT_FALSE(isCovered(2.5f));
}

TEST_F(WallsAtWork, ThePlanDrawsNothingOfAPanelBeyondTheNextWall) {
    OpenPlan();
    const auto panel = Make<MaterialRegionVariationInfo>(Make<MaterialData>(kRed), "WallRegion")->CreateFurniture();
    Change([&] { Face(kForward).Side().Furniture().Add(panel); });
    // The bounds below come from the collider of the loaded object, so loading has to be over
    // first.
    driver.WaitFor([] { return SceneObjectFactory::AllLoadingAssetObjectsCount() == 0; });
    driver.Frames(3);
    const auto drawn = [&] { return Shown(panel).Owner().Find("furnitureObj")->Get<Collider>()->WorldBounds(); };
    EXPECT_NEAR(drawn().min.x, 1.5f, .01f);
    EXPECT_NEAR(drawn().max.x, 2.5f, .01f);
    Change([&] { panel->SetPosition(Face(kForward).ProjectTo2D({3.6f, 0, 3.9f})); });
    EXPECT_NEAR(drawn().min.x, 3.1f, .01f);
    // One wide around 3.6, the panel would reach from 3.1 to 4.1, but it is drawn only up to the
    // next wall's surface at 3.9.
    EXPECT_NEAR(drawn().max.x, 3.9f, .01f);
}

TEST_F(WallsAtWork, TheStoreyBelowGoesWithTheViewedOne) {
    const auto project = PlanOfRooms();
    const Ref<Level> upper = PlanOfRooms(2, 1)->building->Levels()[0];
    project->building->Levels().Add(upper);
    Open3D(project);
    const WallController& below = *Face(-kForward).ParentWall();
    BaseEditorView::SetViewLevel(*AbstractController::For<LevelController>(upper.Get()));
    const auto isCutFrom = [&](Room& viewed, float height) {
        BaseEditorView::Current()->SetViewRoom(AbstractController::For<AbstractRoomController>(&viewed));
        // The camera stays before the house at z -6; only its height and the viewed room differ
        // between the three cases.
        Look({2, height, -6}, {2, 3, 2});
        return below.Faces().IsCutAway();
    };
    EXPECT_TRUE(isCutFrom(*upper, 5));
    EXPECT_FALSE(isCutFrom(*upper, 8));
    EXPECT_FALSE(isCutFrom(*upper->Rooms()[0], 4)) << "under one room of several the house stands whole";
}

// Walls are asked only when the camera has come far enough. That must show the same as asking them all.
TEST_F(WallsAtWork, NoWallMissesTheCamera) {
    const auto project = PlanOfRooms(3, 2);
    project->building->Levels().Add(PlanOfRooms(2, 1)->building->Levels()[0]);
    Open3D(project);
    const auto seen = [&] {
        std::string all;
        // One character for each controller in the building, in the order of the walk, so two
        // strings can be compared as a whole.
        Session().building->Owner().ForEach([&](SceneObject& object) {
            if (const auto* controller = object.Get<AbstractController>()) all += controller->Visible() ? '1' : '0';
        });
        return all;
    };
    // The fixed seed gives the same walk in each run, so a failing round can be repeated.
    std::mt19937 chance(3);
    // Steps of .01 from -1 to 1: a remainder of 0 gives -1, 100 gives 0 and 200 gives 1.
    const auto any = [&] { return float(chance() % 201) / 100 - 1; };
    Vec3 eye(6, 2, 4);
    for (int round = 0; round < 60; round++) {
        // Twenty rounds each with the first view, with a single room and with the upper storey.
        if (round == 20) BaseEditorView::Current()->SetViewRoom(&RoomShown(1));
        if (round == 40)
            BaseEditorView::SetViewLevel(*AbstractController::For<LevelController>(project->building->Levels()[1]));
        for (int step = 0; step < 5; step++) {
            eye = glm::clamp(eye + Vec3(any(), any() * .8f, any()), Vec3(-3, -.5f, -3), Vec3(15, 8, 11));
            BaseEditorView::Current()->SetCamera(eye, FromEuler(0, any() * 180, 0));
            // Raised by hand after each step, so that the walls are asked in the ordinary way, by
            // how far the camera has come.
            EditorHelper::CameraMoved.Raise(), SceneUpdates::UpdateVisibility();
        }
        const std::string asked = seen();
        // This has everything asked anew from the same place. A wall left out during the five
        // steps shows as a difference between the strings.
        EditorHelper::NoteShownChanged(), SceneUpdates::UpdateVisibility();
        ASSERT_EQ(asked, seen()) << round;
    }
}

}  // namespace
}  // namespace app
