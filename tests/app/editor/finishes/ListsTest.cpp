/*
 * Runs the lists of finishes in a live editor and checks what they paint. A test opens a view,
 * makes a list for a face, floor or piece of furniture and sets its selected item or applies a
 * material of its own. It then reads the result from the model, through FacesWith and Has, or from
 * the drawn meshes and materials. Much of it settles how far one choice spreads: over pieces of a
 * wall that count as one, a room, a facade or a chain of walls. Tests that read meshes mostly let
 * a few frames pass first, and those that call ExpectOneStep want the choice to be a single step
 * of history.
 */
#include "app/editor/RoomWithinRoom.h"
#include "app/editor/finishes/ApplyMaterialToAll.h"
#include "app/editor/finishes/ColorTags.h"
#include "app/editor/finishes/FinishesEditor.h"
#include "app/editor/finishes/FurnitureMaterialLists.h"
#include "app/editor/finishes/MaterialCommands.h"
#include "app/editor/finishes/ReplaceColor.h"
#include "app/editor/finishes/SurfaceMaterialLists.h"
#include "app/editor/plan2d/PlanEdit.h"
#include "app/editor/plan2d/WallCorners.h"
#include "app/editor/walls/WallController.h"
#include "app/ui/GuiUtils.h"
#include "engine/resources/Resources.h"

namespace app {
namespace {

using Lists = FinishesEditor;

// Goes through four lists, chip by chip. TagsFilter wraps the list and follows the chip selected
// in list->filter, so one wrapper serves for all the chips of its list.
TEST_F(Lists, EveryChipHasAPictureAndFinishes) {
    Open3D();
    Click(Put(kCube, Floor(), {2, 2}));
    const Ref<MaterialList> lists[] = {Make<ReplaceWallMaterial>(false), Make<ReplaceFloorMaterial>(),
                                       Make<ReplaceCeilingMaterial>(),
                                       Make<ReplaceFurnitureMaterial>(nullptr, std::nullopt, false)};
    for (const auto& list : lists) {
        const auto filtered = Make<TagsFilter>(list);
        EXPECT_GE(list->filter->Items().size(), 14u);
        // The loop runs over a copy of the items, so it stays valid even if selecting a chip
        // changes the filter's own.
        for (const auto& chip : std::vector(list->filter->Items())) {
            SCOPED_TRACE(ClassName(list) + " " + chip->id);
            list->filter->SetSelectedItem(chip);
            // One tile is not enough, as it could be the tile for a custom image alone.
            EXPECT_GT(filtered->Items().size(), 1u);
            // Compares two truths: the tile for a custom image comes first under a chip exactly
            // when that chip is not "Color". Finding it first among the colours fails just as
            // missing it elsewhere does.
            EXPECT_EQ(filtered->Items()[0]->id == MaterialList::CUSTOM_IMAGE_ITEM_ID, chip->id != "Color");
        }
    }
    pugi::xml_document icons;
    icons.load_string(Resources::Read("icons.xml")->c_str());
    for (const auto icon : icons.document_element())
        if (icon.attribute("picture")) EXPECT_TRUE(GuiUtils::GetIconTexture(icon.attribute("path").value()));
}

TEST_F(Lists, TheWornTileIsSelectedAndAFamilyPaintsAtOnce) {
    Open3D();
    WallSide& face = Face(kNorth).Side();
    // The worn brick is turned and resized, so it no longer equals the catalogue's. The list must
    // still find its tile, which means that rotation and width don't count in the match.
    const auto turned = MaterialCatalog::CreateMaterialById("brick");
    turned->rotation = 90, turned->width = 7;
    Change([&] { face.SetMaterial(turned); });
    Click(&face);
    const auto list = Make<ReplaceWallMaterial>(false);
    // The slash and the ending keep TileOf from taking another brick: "brick-white.jpg" contains
    // "brick" but not "/brick.jpg".
    EXPECT_EQ(list->SelectedItem(), TileOf(list, "/brick.jpg"));

    // Two filters are stacked: palette narrows the list by a family of colours, and family narrows
    // palette in turn. Selecting a family in palette->filter also paints the face, without a tile
    // being tapped.
    const auto palette = Make<TagsFilter>(list);
    palette->filter = Make<ColorTags>();
    const auto family = Make<TagsFilter>(palette);
    const auto blues = TileOf(palette->filter, "Blues");
    palette->filter->SetSelectedItem(blues);
    ASSERT_TRUE(face.Material()->color);
    EXPECT_GT(face.Material()->color->b, face.Material()->color->r);
    const size_t count = family->Items().size();
    // Selecting the same family a second time lets more tiles through again, so the count must
    // rise above the one taken while only blues were let through.
    palette->filter->SetSelectedItem(blues);
    EXPECT_GT(family->Items().size(), count);
}

// Sizes of a material are in centimetres and the rectangle is a share of its picture. The picture
// here covers 2 by 1 m, so half a metre is .5 / 2 = .25 across and .5 / 1 = .5 up. Fabric shows a
// quarter of a metre, hence .125 and .25, and a photo wallpaper is shown whole.
TEST_F(Lists, ASwatchShowsHalfAMetre) {
    const auto tile = Make<MaterialListItem>(Make<MaterialData>("any.jpg", 200.f, 100.f));
    for (const auto& [tag, shown] :
         {std::pair("Tile", Vec2(.25f, .5f)), {"Fabric", {.125f, .25f}}, {"PhotoWallpaper", {1, 1}}}) {
        tile->tags = {tag};
        EXPECT_EQ(tile->TextureRect().Size(), shown) << tag;
    }
}

TEST_F(Lists, ToAllMeansTheRoomTheFacadeOrTheWallsThatStandTogether) {
    const auto project = PlanOfRooms(2, 1);
    Open3D(project);
    std::vector<Ref<Wall>> chain;
    Change([&] {
        // Three walls joined end to end, which enclose no room. They are there for the last case,
        // where only standing together links them.
        const Vec2 corners[] = {{0, -3}, {2, -3}, {2, -5}, {4, -5}};
        for (int i = 0; i < 3; i++) {
            chain.push_back(ProjectHelper::CreateWall(corners[i], corners[i + 1], 3, .2f, nullptr, false, false));
            FirstLevel().Walls().Add(chain.back());
        }
    });
    // The first argument of the list, true, asks for all faces that belong with the given one.
    // However many are painted, it must be one step.
    const auto apply = [&](const char* finish, const Ref<WallSide>& face) {
        before = Text();
        const auto list = Make<ReplaceWallMaterial>(true, face);
        list->SetSelectedItem(TileOf(list, finish));
        ExpectOneStep();
    };
    // A wall standing free inside a room adds its two long faces and its two ends to what belongs
    // to that room.
    const auto screen = ProjectHelper::CreateWall({1, 2}, {2, 2}, 3, .2f, nullptr, false, false);
    Change([&] { FirstLevel().Walls().Add(screen); });
    // Finds the room the screen stands in, as the numbering of rooms is not relied on. If the
    // middle of room 0 lies beyond x = 4, the comparison gives 1 and the other room is taken,
    // otherwise 0.
    const int room = RoomNumber(0).Center().x > 4;
    apply("brick-white", &Face(kNorth, room).Side());
    // Four faces of the room, two sides of the screen and its two ends make 8.
    EXPECT_EQ(FacesWith("brick-white"), 8) << "with the free ends of the wall in the room";
    // Without the screen, the counts below are those of the bare rooms.
    Change([&] { FirstLevel().Walls().Remove(screen); });

    apply("paper-dots", &Face(kEast, 0).Side());
    EXPECT_EQ(FacesWith("paper-dots"), 4);
    // The room's finish must not come through to the other side of its wall.
    EXPECT_FALSE(Has(Face(kEast, 0).Opposite()->Side().Material(), "paper-dots"));

    apply("brick-sand", &Face(kNorth, 0).Opposite()->Side());
    // From outside, the two rooms side by side have two faces along each long side and one at each
    // end: 2 + 2 + 1 + 1 = 6. The four faces painted inside keep their paper.
    EXPECT_EQ(FacesWith("brick-sand"), 6);
    EXPECT_EQ(FacesWith("paper-dots"), 4);

    // Starting from the middle wall shows that the finish spreads both ways along the chain.
    apply("mosaic", chain[1]->Front());
    for (const auto& wall : chain) EXPECT_TRUE(Has(wall->Front()->Material(), "mosaic"));
    EXPECT_EQ(FacesWith("paper-dots"), 4);
}

// A cut .15 m before the end leaves a narrow strip. Painting the long piece takes the strip along,
// so two faces wear the paper after one step.
TEST_F(Lists, AStripOfWallInACornerIsPaintedAlong) {
    Open3D();
    const Ref<WallSide> face = &Face(kNorth).Side();
    const Ref<Wall> wall = &Face(kNorth).ParentWall()->GetWall();
    auto& level = *AbstractController::For<LevelController>(&FirstLevel());
    const Vec2 place = wall->Start() + wall->Vector() * (wall->Length() - .15f);
    ASSERT_TRUE(PlanEdit(level).Split(wall, place));
    driver.Frames(3);
    // Taken after the cut, so that the step looked for is the painting and not the split.
    before = Text();
    const auto list = Make<ReplaceWallMaterial>(false, face);
    list->SetSelectedItem(TileOf(list, "paper-dots"));
    EXPECT_EQ(FacesWith("paper-dots"), 2);
    ExpectOneStep();
}

// The wall is cut in the middle in both runs. Only in the second does another wall start from the
// cut, and then the two halves count as one for finish, rotation, photo, plinth and ceiling
// molding. A bare cut keeps them apart, so the expected number is 2 or 1 throughout.
TEST_F(Lists, AWallIsPaintedAsAWholeWhereAnotherOneMeetsItFromBehind) {
    for (const bool isMet : {false, true}) {
        SCOPED_TRACE(isMet);
        Open3D();
        const Ref<WallSide> face = &Face(kNorth).Side();
        const Ref<Wall> wall = &Face(kNorth).ParentWall()->GetWall();
        const Vec2 outwards(Face(kNorth).Normal().x, Face(kNorth).Normal().z), place = wall->Center();
        ASSERT_TRUE(PlanEdit(*AbstractController::For<LevelController>(&FirstLevel())).Split(wall, place));
        if (isMet)
            Change([&] {
                FirstLevel().Walls().Add(
                    ProjectHelper::CreateWall(place, place + outwards * 2.f, 3, .2f, nullptr, false, false));
            });
        driver.Frames(3);
        const auto list = Make<ReplaceWallMaterial>(false, face);
        before = Text();
        list->SetSelectedItem(TileOf(list, "paper-dots"));
        EXPECT_EQ(FacesWith("paper-dots"), isMet ? 2 : 1) << "nobody has cut it";
        ExpectOneStep();
        // Properties spread as the finish did: turning the clicked face turns its other half too,
        // if the halves count as one.
        RotateMaterial({.object = face}).SetValue(90);
        const auto isTurned = [](const auto& each) { return each->Material() && each->Material()->rotation == 90; };
        EXPECT_EQ(std::ranges::count_if(FirstLevel().GetAllWalls(), isTurned), isMet ? 2 : 1);
        // This material comes from no tile, so it goes in through Apply. With noTiling the picture
        // is stretched once over the wall instead of being repeated.
        const auto mural = Make<MaterialData>("mural.jpg", 200.f, 100.f);
        mural->noTiling = true;
        list->Apply(mural);
        EXPECT_EQ(FacesWith("mural"), isMet ? 2 : 1);
        driver.Frames(3);
        // Gathers the horizontal texture coordinates of the faces with the mural. They tell which
        // part of the picture a piece shows.
        std::vector<float> shown;
        for (const auto& side : FirstLevel().GetAllWalls())
            if (Has(side->Material(), "mural"))
                for (const Vec2 uv : AbstractController::For<WallSideController>(side.Get())
                                         ->FrontSide()
                                         ->Get<MeshRenderer>()
                                         ->SharedMesh()
                                         ->uvs)
                    shown.push_back(uv.x);
        const auto isAt = [&](float x) {
            return std::ranges::count_if(shown, [&](float each) { return std::abs(each - x) < .001f; }) > 0;
        };
        EXPECT_TRUE(isAt(0) && isAt(1));
        // Halves that share the picture show 0 to .5 and .5 to 1, so .5 turns up at the seam. A
        // half painted alone shows 0 to 1 and has no point at .5.
        EXPECT_EQ(isAt(.5f), isMet) << "one picture on both";
        list->SetSelectedItem(TileOf(list, "brick-white"));
        EXPECT_EQ(FacesWith("brick-white"), isMet ? 2 : 1);

        // Counts either the plinths or the ceiling moldings with oak, so the checks below can tell
        // that painting one kind leaves the other alone.
        const auto stripsWithOak = [](bool arePlinths) {
            return std::ranges::count_if(FirstLevel().GetAllWalls(), [&](const auto& side) {
                return Has((arePlinths ? side->Plinth() : side->CeilingMolding())->Material(), "oak");
            });
        };
        Click(face->Plinth());
        Make<ReplacePlinthOrCeilingMoldingMaterial>(false)->Apply(Make<MaterialData>("oak.jpg", 200.f, 100.f));
        EXPECT_EQ(stripsWithOak(true), isMet ? 2 : 1);
        EXPECT_EQ(stripsWithOak(false), 0);
        ExpectOneStep();
        Click(face->CeilingMolding());
        Make<ReplacePlinthOrCeilingMoldingMaterial>(false)->Apply(Make<MaterialData>("oak.jpg", 200.f, 100.f));
        EXPECT_EQ(stripsWithOak(false), isMet ? 2 : 1);
    }
}

// Here the seam is left behind by a wall that is taken away. The pieces on both sides of it are
// painted together as long as they wear the same finish, and the seam must outlast saving and
// opening.
TEST_F(Lists, AWallIsPaintedAsAWholeAlsoWhereOneBehindItWasRemoved) {
    Open3D(PlanOfRooms(2, 1));
    const auto paint = [&](const Ref<WallSide>& face, const char* finish, bool toAll = false) {
        driver.Frames(3);
        const auto list = Make<ReplaceWallMaterial>(toAll, face);
        list->SetSelectedItem(TileOf(list, finish));
        return FacesWith(finish);
    };
    // Looks the face up at each call, as the walls change between the calls.
    const auto outside = [] { return Ref(&Face(kNorth).Opposite()->Side()); };
    EXPECT_EQ(paint(&Face(kNorth).Side(), "paper-dots"), 1);
    const Ref<Wall> between =
        FirstLevel()
            .Walls()
            .FindAll([](const Wall& each) { return !AbstractController::For<WallController>(&each)->IsExteriorWall(); })
            .at(0);
    before = Text();
    ASSERT_TRUE(WallCorners::Remove(between));
    ExpectOneStep();
    EXPECT_EQ(paint(outside(), "brick-white"), 2);
    // Only one of the two inner faces got the dots before the removal, so they differ and the new
    // finish stays on the one that was touched.
    EXPECT_EQ(paint(&Face(kNorth).Side(), "brick-sand"), 1) << "it has two colours";
    // Gives the whole room one finish, so the difference no longer keeps the two pieces apart
    // after the project is opened again.
    paint(&Face(kNorth).Side(), "mosaic", true);
    Open3D(Project::Open(Session().project->Save()));
    EXPECT_EQ(paint(&Face(kNorth).Side(), "paper-dots"), 2);

    // What a hand cuts from it is another one.
    const Ref<Wall> piece = &Face(kNorth).ParentWall()->GetWall();
    const bool isMetAtStart = piece->HasSeamAtStart();
    // The piece must have the seam at one end only, since the expected count below depends on
    // which end that is.
    EXPECT_NE(isMetAtStart, piece->HasSeamAtEnd());
    ASSERT_TRUE(PlanEdit(*AbstractController::For<LevelController>(&FirstLevel())).Split(piece, piece->Center()));
    // After the split, piece keeps its start and loses its far half. With the seam at the start it
    // still adjoins the neighbour and two faces are painted; otherwise the seam went with the cut
    // half and only one is.
    EXPECT_EQ(paint(piece->Front(), "brick-sand"), isMetAtStart ? 2 : 1);
}

// A piece of .4 m is not taken along, unlike the strip of .15 m in the corner above. One run
// paints the long piece and the other the short one, and neither may reach its neighbour.
TEST_F(Lists, AShortPieceThatSomebodyHasCutOffIsPaintedByItself) {
    for (const bool isShort : {false, true}) {
        Open3D();
        const Ref<Wall> wall = &Face(kNorth).ParentWall()->GetWall();
        ASSERT_TRUE(PlanEdit(*AbstractController::For<LevelController>(&FirstLevel()))
                        .Split(wall, wall->Start() + wall->Vector() * .4f));
        driver.Frames(3);
        for (const auto& side : RoomShown().WallSides()) {
            const auto* face = AbstractController::For<WallSideController>(side.Get());
            // The normal leaves just the pieces of the wall that was cut, and the length picks the
            // one this run is about.
            if (!AlmostEqual(face->Normal(), kNorth) || (side->Length() < 1) != isShort) continue;
            const auto list = Make<ReplaceWallMaterial>(false, side);
            list->SetSelectedItem(TileOf(list, "paper-dots"));
        }
        EXPECT_EQ(FacesWith("paper-dots"), 1) << isShort;
    }
}

// The cut separates the halves on the back of the wall as well, so each side is painted and
// counted on its own.
TEST_F(Lists, AWallThatSomebodyHasCutIsTwoFromBothSides) {
    Open3D(PlanOfRooms(2, 1));
    const Ref<WallSide> face = &Face(kEast, 0).Side();
    const Ref<Wall> wall = &Face(kEast, 0).ParentWall()->GetWall();
    ASSERT_TRUE(PlanEdit(*AbstractController::For<LevelController>(&FirstLevel())).Split(wall, wall->Center()));
    driver.Frames(3);
    auto* behind = AbstractController::For<WallSideController>(face.Get())->Opposite();
    ASSERT_TRUE(behind);
    auto one = Make<ReplaceWallMaterial>(false, face);
    one->SetSelectedItem(TileOf(one, "paper-dots"));
    EXPECT_EQ(FacesWith("paper-dots"), 1);
    auto other = Make<ReplaceWallMaterial>(false, &behind->Side());
    other->SetSelectedItem(TileOf(other, "brick-white"));
    EXPECT_EQ(FacesWith("brick-white"), 1) << "only the half that was touched";
}

// The photo has to run on over the narrow strip, not start anew there. The shares shown by the
// pieces must therefore add up to one whole picture: .96 and .04 would do, while two full copies
// would give 2.
TEST_F(Lists, APhotoGoesOnOverTheStripAtItsEnd) {
    Open3D();
    const Ref<WallSide> face = &Face(kNorth).Side();
    const Ref<Wall> wall = &Face(kNorth).ParentWall()->GetWall();
    const Vec2 point = wall->Start() + wall->Vector() * (wall->Length() - .15f);
    ASSERT_TRUE(PlanEdit(*AbstractController::For<LevelController>(&FirstLevel())).Split(wall, point));
    driver.Frames(3);
    const auto photo = Make<MaterialData>("photo.jpg", 200.f, 100.f);
    photo->noTiling = true;
    Make<ReplaceWallMaterial>(false, face)->Apply(photo);
    driver.Frames(3);
    float shown = 0;
    for (const auto& side : FirstLevel().GetAllWalls()) {
        const auto* piece = AbstractController::For<WallSideController>(side.Get());
        // Faces with a repeated finish or none have no share in the photo.
        if (!piece || !side->Material() || !side->Material()->noTiling) continue;
        const auto& places = piece->FrontSide()->Get<MeshRenderer>()->SharedMesh()->uvs;
        // The span from the leftmost to the rightmost coordinate is the part of the picture on
        // this piece.
        const auto [left, right] = std::ranges::minmax(places, {}, &Vec2::x);
        shown += right.x - left.x;
    }
    EXPECT_NEAR(shown, 1, .01f);
}

TEST_F(Lists, APhotoEndsWhereTheNextPieceOfItsWallGetsThickerAndGoesOnAfterAnUndo) {
    Open3D(PlanOfRooms(2, 1));
    const Ref<Wall> wall = FirstLevel().Walls()[0];
    ASSERT_TRUE(PlanEdit(*AbstractController::For<LevelController>(&FirstLevel())).Split(wall, {3.85f, 0}));
    // The piece that was split off is the last in the level's walls.
    const Ref<Wall> strip = FirstLevel().Walls()[FirstLevel().Walls().Count() - 1];
    const auto* shownWall = AbstractController::For<WallController>(wall.Get());
    // The photo goes on the outer face, and whether that is the front or the back depends on the
    // wall.
    const Ref<WallSide> face = shownWall->Front()->IsExternalWallSide() ? wall->Front() : wall->Back();
    const auto photo = Make<MaterialData>("photo.jpg", 200.f, 100.f);
    photo->noTiling = true;
    Make<ReplaceWallMaterial>(false, face)->Apply(photo);
    // Fetches the mesh anew at each call, so it measures what is there after a change or an undo.
    const auto shown = [&] {
        const auto* piece = AbstractController::For<WallSideController>(face.Get());
        const auto& places = piece->FrontSide()->Get<MeshRenderer>()->SharedMesh()->uvs;
        const auto [left, right] = std::ranges::minmax(places, {}, &Vec2::x);
        return right.x - left.x;
    };
    // Less than half of the picture is on this piece; the rest continues on the pieces after it.
    EXPECT_NEAR(shown(), .48f, .01f);
    // A thicker strip breaks the surface, so the photo must end before it and fit on this piece
    // whole. Undoing the change has to bring the former share back.
    Change([&] { strip->SetDepth(.3f); });
    EXPECT_NEAR(shown(), 1, .01f);
    Session().project->history->Undo();
    EXPECT_NEAR(shown(), .48f, .01f);
}

// Two walls meet this one from behind and divide it into three pieces that would count as one.
// Their different finishes must keep them apart, both when the middle gets a photo and when an
// outer or the middle piece is painted later.
TEST_F(Lists, APhotoWallpaperBetweenTwoColoursLeavesThem) {
    Open3D();
    const Ref<WallSide> face = &Face(kNorth).Side();
    const Ref<Wall> wall = &Face(kNorth).ParentWall()->GetWall();
    const Vec2 outwards(Face(kNorth).Normal().x, Face(kNorth).Normal().z);
    PlanEdit edit(*AbstractController::For<LevelController>(&FirstLevel()));
    // On a wall of 4 m the first cut falls at 3 m. What is left has its middle at 1.5 m, so the
    // second falls at 1 m, giving pieces of 1, 2 and 1 m.
    for (const float along : {1.f, -.5f}) {  // of its middle; the first cut shortens it
        const Vec2 place = wall->Center() + wall->Vector() * along;
        ASSERT_TRUE(edit.Split(wall, place));
        Change([&] {
            FirstLevel().Walls().Add(
                ProjectHelper::CreateWall(place, place + outwards * 2.f, 3, .2f, nullptr, false, false));
        });
    }
    std::vector<Ref<WallSide>> pieces;
    for (const auto& side : RoomShown().WallSides())
        if (AlmostEqual(AbstractController::For<WallSideController>(side.Get())->Normal(), Face(kNorth).Normal()))
            pieces.push_back(side);
    ASSERT_EQ(pieces.size(), 3u);
    // Sorted along x, so index 1 is the middle piece and 0 and 2 are the outer ones.
    std::ranges::sort(pieces, {}, [](const auto& each) { return each->Center().x; });
    const auto paint = [&](size_t piece, const char* finish) {
        const auto list = Make<ReplaceWallMaterial>(false, pieces[piece]);
        list->SetSelectedItem(TileOf(list, finish));
    };
    Change([&] {
        // The index makes two different colours: red is 0 for the first piece and 1 for the last.
        for (const size_t i : {0, 2}) pieces[i]->SetMaterial(Make<MaterialData>(Color(float(i) / 2, 1, 0)));
    });
    const auto mural = Make<MaterialData>("mural.jpg", 200.f, 100.f);
    mural->noTiling = true;
    Make<ReplaceWallMaterial>(false, pieces[1])->Apply(mural);
    EXPECT_EQ(FacesWith("mural"), 1);
    paint(0, "paper-dots");
    EXPECT_EQ(FacesWith("paper-dots"), 1);
    paint(1, "brick-white");
    EXPECT_EQ(FacesWith("brick-white"), 1);
    EXPECT_EQ(FacesWith("paper-dots"), 1);
}

// With the wall between them hidden, the north walls of both rooms seem to run on as one. They
// still belong to different rooms, so only the face of room 0 is painted.
TEST_F(Lists, NoWallOfTheNextRoomIsPaintedAlongWhereTheWallBetweenThemIsHidden) {
    Open3D(PlanOfRooms(2, 1));
    Change([&] {
        for (Wall* wall : FirstLevel().Walls())
            if (!AbstractController::For<WallController>(wall)->IsExteriorWall()) wall->SetIsHidden(true);
    });
    driver.Frames(3);
    const auto list = Make<ReplaceWallMaterial>(false, &Face(kNorth, 0).Side());
    list->SetSelectedItem(TileOf(list, "paper-dots"));
    EXPECT_EQ(FacesWith("paper-dots"), 1);
}

// No face is given here, so the command takes the whole level: two rooms with four faces each make
// 8, and the outsides are left out.
TEST_F(Lists, ToAllOnAWholeLevelMeansTheFacesThatLookIntoItsRooms) {
    Open3D(PlanOfRooms(2, 1));
    Make<ApplyMaterialToAllWalls>(MaterialCatalog::CreateMaterialById("paper-dots"))->Click();
    EXPECT_EQ(FacesWith("paper-dots"), 8);
}

// The eight faces are those of the outer room and the outsides of the walls standing within it.
// The inner room's own faces must not change.
TEST_F(Lists, ToAllInAGardenPaintsTheHouseWithinItOnlyFromOutside) {
    Open3D(PlanOfARoomWithinARoom());
    const auto paint = MaterialCatalog::CreateMaterialById("paper-dots");
    Make<ApplyMaterialToAllWalls>(paint, RoomShown(0).WallSides()[0])->Click();
    EXPECT_EQ(FacesWith("paper-dots"), 8);
    for (const auto& face : RoomShown(1).WallSides()) EXPECT_FALSE(Has(face->Material(), "paper-dots"));
}

TEST_F(Lists, TheUsualFloorsComeFirst) {
    Open3D();
    const auto floors = Make<ReplaceFloorMaterial>(RoomNumber().Floor());
    EXPECT_LT(floors->IndexOf(TileOf(floors, "/floor-oak.jpg")), floors->IndexOf(TileOf(floors, "/panel-oak.jpg")));
}

// The doorway is drawn as an object of its own, "coloredDragger_0", whose texture has to follow
// the floor's.
TEST_F(Lists, InThePlanADoorwayTakesOnTheNewFloorAtOnce) {
    const auto plan = PlanOfRooms(2, 1);
    OpenPlan(plan);
    Put(kDoor, Face(kNorth).Side(), {0, 0});
    OpenPlan(plan);  // then doors are drawn before floors
    driver.Seconds(1);
    const auto floors = Make<ReplaceFloorMaterial>(RoomNumber().Floor());
    floors->SetSelectedItem(TileOf(floors, "/floor-walnut.jpg"));
    driver.Frames(3);
    const auto isWalnut = [] {
        const auto doorway = SceneObject::FindInScene("coloredDragger_0")->Get<MeshRenderer>()->SharedMaterials().at(0);
        return doorway->MainTexture() && Contains(doorway->MainTexture()->name, "floor-walnut");
    };
    EXPECT_TRUE(isWalnut());
    // And it is as pale as its floor while another room is viewed.
    BaseEditorView::Current()->SetViewRoom(&RoomShown(1)), driver.Seconds(1);
    EXPECT_FALSE(isWalnut());
    BaseEditorView::Current()->SetViewRoom(&RoomShown(0)), driver.Seconds(1);
    EXPECT_TRUE(isWalnut());
}

// The list is made for the reveals by its last argument. Passing it in EditedFinish sends the
// colour to them and not to the window's own finish, though the window is what was clicked.
TEST_F(Lists, RevealsThatWereNeverPaintedCanBeTinted) {
    Open3D();
    const auto window = Put(kWindow, Face(kNorth).Side(), {0, 1.5f}).As<Opening>();
    Click(window);
    const auto reveals = Make<ReplaceFurnitureMaterial>(window, std::nullopt, true);
    Make<SetHexColor>(EditedFinish{.list = reveals})->SetValue("#FF0000");
    ASSERT_TRUE(window->SlopesMaterial());
    EXPECT_EQ(window->SlopesMaterial()->color, Color(1, 0, 0));
}

TEST_F(Lists, AnotherColourHasNotTheNameOfThePaintBeforeIt) {
    Open3D();
    const Ref<WallSide> face = &Face(kNorth).Side();
    Click(face);
    const auto list = Make<ReplaceWallMaterial>(false, face);
    list->SetSelectedItem(TileOf(list, "E3D9C6"));
    ASSERT_EQ(face->Material()->ColorCaption(), "RAL 1013");
    // Made without a list, the command works on the clicked face. A typed colour must drop the
    // caption that came with the catalogue's paint.
    Make<SetHexColor>()->SetValue("#7A9A80");
    EXPECT_EQ(face->Material()->ColorCaption(), "");
}

TEST_F(Lists, AFinePatternOnAWorktopHasTheSizeThatWasTyped) {
    Open3D();
    Click(Put(kBase, Floor(), {2, 3.5f}));
    const auto list =
        Make<ReplaceFurnitureMaterial>(nullptr, FurnitureMaterialCategory{.forKeys = {"tabletop"}}, false);
    list->SetSelectedItem(TileOf(list, "marble-green"));
    // Dimension 0 is the width and 1 the height. They are typed in metres and kept in centimetres,
    // so .3 and .2 become 30 and 20.
    for (const auto& [dim, metres] : {std::pair(0, .3f), {1, .2f}})
        Make<ChangeTextureDimension>(dim, "", EditedFinish{.list = list})->SetValue(metres);
    EXPECT_LT(glm::distance(Vec2(list->Value()->width, list->Value()->height), Vec2(30, 20)), .01f);
    // The drawn material can be looked for only when the model and its textures have been loaded.
    driver.WaitFor([] { return SceneObjectFactory::AllLoadingAssetObjectsCount() == 0; });
    driver.Frames(3);
    const auto drawn = Drawn(Clicked().Get(), "marble-green");
    ASSERT_TRUE(drawn);
    // The scale is the number of repeats per metre: 1 / .3 = 3.33 across and 1 / .2 = 5 up.
    EXPECT_LT(glm::distance(drawn->TextureScale("_MainTex"), Vec2(1 / .3f, 1 / .2f)), .01f);
}

TEST_F(Lists, AHiddenWallAndARoomHaveNoColourButton) {
    Open3D();
    // One button is asked again after each click, so its visibility has to follow the selection
    // and the state of the wall.
    const auto button = Make<ReplaceColor<WallSide>>();
    Click(&Face(kNorth).Side());
    EXPECT_TRUE(button->Visible());
    Click(&RoomNumber());
    EXPECT_FALSE(button->Visible());
    const Ref<WallSide> face = &Face(kNorth).Side();
    Change([] { Face(kNorth).ParentWall()->GetWall().SetIsHidden(true); });
    Click(face);
    EXPECT_FALSE(button->Visible());
}

// Each editing command puts a changed copy on the floor and leaves the given material as it was,
// so others that share it are not affected.
TEST_F(Lists, PropertiesAreChangedOnACopy) {
    Open3D();
    const auto tiles = Make<MaterialData>("Textures/floor/tile/mosaic.jpg", 50.f, 50.f);
    Change([&] { Floor().SetMaterial(tiles); });
    Click(RoomNumber().Floor());

    const auto length = Make<ChangeTextureDimension>(1, "Length");
    // Zero, NaN and infinity are refused, and the floor keeps the very same material.
    for (const float refused : {0.f, NAN, INFINITY}) length->SetValue(refused);
    EXPECT_EQ(Floor().Material(), tiles);
    length->SetValue(1.2f);
    EXPECT_EQ(tiles->height, 50);
    // The floor's tile is now .5 by 1.2 m, which repeats 1 / .5 = 2 and 1 / 1.2 = .8333 times per
    // metre.
    EXPECT_LT(glm::distance(Drawn(&Floor(), "mosaic")->TextureScale("_MainTex"), Vec2(2, .8333f)), .001f);
    ExpectOneStep();

    const auto rotate = Make<RotateMaterial>();
    // Full turns are dropped but the sign is kept: 450 - 360 = 90, while -270 stays as it is.
    for (const auto& [given, kept] : {std::pair(90, 90), {450, 90}, {-270, -270}}) {
        rotate->SetValue(given);
        EXPECT_EQ(rotate->Value(), kept);
    }
    const auto hex = Make<SetHexColor>();
    // The order counts: "0a0" is the short form of 00AA00, and the unreadable "green?" leaves that
    // value standing. Empty text takes the colour away.
    for (const auto& [typed, read] :
         {std::pair("#ff0000", "#FF0000"), {"0a0", "#00AA00"}, {"green?", "#00AA00"}, {"", ""}}) {
        hex->SetValue(typed);
        EXPECT_EQ(hex->Value(), read);
    }
    const auto kind = Make<SetMaterialName>();
    kind->SetSelection(*kind->GetItems().at(2));
    EXPECT_TRUE(Floor().Material()->IsGlass());
    EXPECT_EQ(kind->Selection()->id, "mtl_glass");

    Change([] { Floor().SetMaterial(Make<MaterialData>(Color(1, 0, 0))); });
    EXPECT_FALSE(Make<TextureScale>()->Enabled());
    length->SetValue(2);
    EXPECT_EQ(Floor().Material()->height, 0) << "a colour has no size";
    Make<SetMaterialTexture>()->ReplaceTexture(tiles->texturePath, 800, 600);
    // A new texture of 800 by 600 pixels gets a width of 100 cm, and its height follows the
    // proportions: 100 * 600 / 800 = 75.
    EXPECT_EQ(Vec2(Floor().Material()->width, Floor().Material()->height), Vec2(100, 75));
    EXPECT_TRUE(Make<TextureScale>()->Enabled());
    Change([] { Floor().SetMaterial(Make<MaterialData>(Make<Material>("Standard"))); });
    Make<SetMaterialTexture>()->SetValue(tiles->texturePath);
    EXPECT_TRUE(Drawn(&Floor(), "mosaic")) << "in place of a model's own look";
    Change([] { Floor().SetMaterial(Make<MaterialData>("Textures/floor/tile/mosaic.jpg", 0.f, 0.f)); });
    length->SetValue(2);
    // With no size there are no proportions to keep, so the 2 m typed for the length become 200 cm
    // both ways.
    EXPECT_EQ(Vec2(Floor().Material()->width, Floor().Material()->height), Vec2(200));
}

// The room's sheet opens the list for its walls while its floor is what was clicked.
TEST_F(Lists, APropertyOfAListChangesWhatTheListDoes) {
    Open3D();
    Click(RoomNumber().Floor());
    const auto floor = Floor().Material();
    // The list is for all walls of the room, which is why the turn is looked for on the east face
    // though the list was made with the north one.
    const auto walls = Make<ReplaceWallMaterial>(true, &Face(kNorth).Side());
    walls->SetSelectedItem(TileOf(walls, "paper-dots"));
    Make<RotateMaterial>(EditedFinish{.list = walls})->SetValue(45);
    EXPECT_EQ(Face(kEast).Side().Material()->rotation, 45);
    EXPECT_EQ(Floor().Material(), floor);
}

}  // namespace
}  // namespace app
