/*
 * Checks the repairs that bring stored projects and placed furniture of older revisions up to
 * today's catalog and rules. Some tests call a single Backward function on an item built in
 * memory; others build a one-room project of a given revision, let ProjectMigration::Run change it
 * in place and then look at the same objects. The revision decides whether certain repairs apply,
 * and Run raises it to 11. Static hooks stand in for services such as level titles and stay set
 * until they are reset.
 */
#include "document/catalog/EntityReader.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/catalog/TestCatalog.h"
#include "document/core/I18n.h"
#include "document/storage/Backward.h"
#include "document/storage/Folders.h"
#include "document/storage/ProjectMigration.h"

using namespace document;

namespace {

// A placed item of a catalog entry "a/ID" with that size and one tag.
Ref<Furniture> Placed(const std::string& id, Vec3 size, const std::string& tag) {
    pugi::xml_document document;
    // Item attributes are in centimetres and the size is in metres, so a width of 0.96 is written
    // as 96.
    document.load_string(Concat("<Item Tags='", tag, "' Width='", size.x * 100, "' Height='", size.y * 100, "' Depth='",
                                size.z * 100, "'/>")
                             .c_str());
    const auto item =
        Make<FurnitureInfo>(EntityReader::Read(document.first_child(), {}, {.parentPath = "a", .id = id}));
    auto furniture = Make<Furniture>(item->width, item->height, item->depth);
    // The variation links the furniture to its catalog entry, with which the repairs compare it.
    furniture->SetInfo(Make<FurnitureVariationInfo>(item));
    return furniture;
}

Ref<Project> OneRoom(int revision) {
    const auto project = Make<Project>(Make<Building>());
    project->revision = revision;
    const auto level = Make<Level>();
    project->building->Levels().Add(level);
    // The order gives the walls (0, 0)-(0, 3), (0, 3)-(4, 3), (4, 3)-(4, 0) and (4, 0)-(0, 0).
    // Tests that pick a wall by its index rely on it.
    const Vec2 corners[] = {{0, 0}, {0, 3}, {4, 3}, {4, 0}};
    for (int i = 0; i < 4; ++i) {
        const auto wall = Make<Wall>();
        wall->SetStartEnd(corners[i], corners[(i + 1) % 4]);
        level->Walls().Add(wall);
    }
    // No room is added by hand: the level finds it from the closed ring of walls.
    level->Rooms()[0]->Floor()->SetShape({corners[0], corners[1], corners[2], corners[3]});
    return project;
}

}  // namespace

class BackwardCatalogTest : public FolderTest {
protected:
    BackwardCatalogTest() {
        // Makes Painting a tag that counts as wall furniture. The file must exist before the
        // package is mounted, and the catalog is reloaded last to take it in.
        WriteFile(folder / "package/Config.xml", "<Config WallFurniture='Painting'/>");
        Resources::Mount(folder / "package");
        FurnitureCatalog::Reload();
    }
};

TEST_F(BackwardCatalogTest, IdsAndPathsThatMoved) {
    // A null node offers no thumbnail to take a hint from, so the id alone decides.
    const pugi::xml_node none;
    for (const auto& [before, now] : {std::pair("1089wall", "1496"), {"1496", "1496"}, {"164", "163"}, {"", ""}})
        EXPECT_EQ(Backward::FixFurnitureId(before, none), now);
    pugi::xml_document document;
    // The order of the Info elements matters, because info walks through them one after another
    // below.
    document.load_string(R"(<a><Info Thumbnail="x/082/Thumbnail/t.jpg"/><Info Thumbnail="Thumbnail/082/Thumbnail"/>
        <Info Id="7" Price="3"><Materials><m TexturePath="[custom]a.png"/></Materials></Info><Info Id="7" Price="3"/>
        <Info Id="CustomId" Price="0"><Materials><m TexturePath="[custom]a.png"/></Materials></Info>
        <Info Id="frame[CustomId,#0]" Price="0"><Materials><m TexturePath="[custom]a.png"/></Materials></Info></a>)");
    auto info = document.first_child().first_child();
    // The empty id is replaced by the folder before Thumbnail, 082, which in turn becomes
    // 082-15x15.
    EXPECT_EQ(Backward::FixFurnitureId("", info), "082-15x15");
    EXPECT_EQ(Backward::FixFurnitureId("", info = info.next_sibling()), "");
    // A [custom] texture turns variation 7 into CustomId and takes away its price. The next one,
    // without such a texture, stays 7.
    Backward::FixFurnitureVariationId(info = info.next_sibling());
    EXPECT_STREQ(info.attribute("Id").value(), "CustomId");
    EXPECT_FALSE(info.attribute("Price"));
    Backward::FixFurnitureVariationId(info = info.next_sibling());
    EXPECT_STREQ(info.attribute("Id").value(), "7");
    // The last two already carry a CustomId, alone or inside a frame id, and keep their price of
    // 0.
    while ((info = info.next_sibling())) {
        Backward::FixFurnitureVariationId(info);
        EXPECT_STREQ(info.attribute("Price").value(), "0") << "it costs what it did";
    }

    Backward::MaterialMap materials;
    materials.Set("1", Make<MaterialData>("Models\\old\\12\\a.jpg", 0, 0, "x/b.jpg"));
    // The last part of both ids is cut off, so Models/old/12 becomes Models/new/12 and a.jpg
    // stays. Backslashes match too. A path outside the old folder, such as x/b.jpg, is left alone.
    Backward::FixMaterialInfo(materials, "Models/old/12/12", "Models/new/12/12");
    EXPECT_EQ(materials.Get("1")->texturePath, "Models/new/12/a.jpg");
    EXPECT_EQ(materials.Get("1")->bumpPath, "x/b.jpg");
}

TEST_F(BackwardCatalogTest, CarpetsKeepTheirVisibleSizeAndCabinetsStandOnTheFloor) {
    const auto carpet = Placed("1", {1, 0.01f, 1.5f}, "Carpet");
    carpet->SetWidth(2);
    carpet->SetDepth(3);
    // The stored 2 x 3 over the catalog's 1 x 1.5 gives a scale of 2 in both directions, while the
    // depth returns to 1.5. The carpet still covers 2 x 3.
    Backward::FixFurniture(*carpet, true);
    EXPECT_EQ(carpet->Scale(), Vec3(2, 1, 2));
    EXPECT_EQ(carpet->Depth(), 1.5f);
    for (const bool isOnFloor : {true, false}) {
        const auto cabinet = Placed("2", {1, 1, 1}, "BaseCabinet");
        cabinet->SetPosition({0.5f, 0.85f});
        Backward::FixFurniture(*cabinet, isOnFloor);
        // On a floor the second coordinate is a place in the plan and stays 0.85; on a wall it is
        // a height, and a base cabinet goes down to 0.
        EXPECT_EQ(cabinet->Position(), Point(0.5f, isOnFloor ? 0.85f : 0));
    }
}

TEST_F(BackwardCatalogTest, PrimitivesGetAFinishForEachFace) {
    // A cube spreads its one finish over six faces and loses a leftover slot 1, the sloped ceiling
    // has five faces, and a chair changes only when its slot is CustomMaterial.
    const struct {
        const char* tag;
        std::vector<std::string> before, after;
    } cases[] = {{"Cube", {"1"}, {"back", "front", "bottom", "right", "top", "left"}},
                 {"Cube",
                  {"back", "front", "bottom", "right", "top", "left", "1"},
                  {"back", "front", "bottom", "right", "top", "left"}},
                 {"SloppedCeiling", {"1"}, {"back", "right", "top", "left", "slope"}},
                 {"Chair", {"CustomMaterial"}, {"seat", "legs"}},
                 {"Chair", {"1"}, {"1"}}};
    // A chair has no fixed faces, so its new slots come from the parts of its model.
    // CustomMaterial itself isn't among the results.
    Backward::SlotsOfParts.Set([](const Furniture&) {
        return std::vector<std::vector<std::string>>{{"seat", "legs"}, {"CustomMaterial"}};
    });
    for (const auto& each : cases) {
        const auto item = Placed("1496", Vec3(1), each.tag);
        // A reference, so the loop further down sees what the repair did to this map.
        auto& materials = item->Info()->MaterialInfo().Materials();
        for (const auto& slot : each.before) materials.Set(slot, Make<MaterialData>(Color{1, 0, 0, 1}));
        Backward::FixCustomMaterials(*item);
        std::vector<std::string> slots;
        for (const auto& [slot, material] : materials) slots.push_back(slot);
        EXPECT_EQ(slots, each.after);
        // The primitives also get a material of their own; the chairs don't.
        EXPECT_EQ(bool(item->Material()), std::string_view(each.tag) != "Chair");
    }
    Backward::SlotsOfParts.Reset();
    // The id and not the tag makes an old primitive, since both of these are cubes.
    EXPECT_TRUE(Placed("1018", Vec3(1), "Cube")->Info()->item->IsOldPrimitive());
    EXPECT_FALSE(Placed("1496", Vec3(1), "Cube")->Info()->item->IsOldPrimitive());
    EXPECT_TRUE(Backward::IsRenamedMaterial("CBoy0002", "1066"));
    EXPECT_FALSE(Backward::IsRenamedMaterial("body", "1066"));
}

TEST_F(BackwardCatalogTest, SuggestsARoomTypeByWhatStandsThere) {
    // The greatest number doesn't decide: one Sofa outweighs two beds or two cabinets, and one
    // Crib makes it kids. Bath, Bed and Sofa together give no type, nor does a Table alone.
    const std::pair<std::vector<std::string>, const char*> cases[] = {
        {{"Bed", "Bed", "Toilet"}, "bedroom"},
        {{"BaseCabinet", "BaseCabinet", "Sofa"}, "livingroom"},
        {{"Bed", "Bed", "Sofa"}, "livingroom"},
        {{"Bath", "Bed", "Sofa"}, ""},
        {{"Table"}, ""},
        {{"Crib", "Bed", "Bed"}, "kids"}};
    for (const auto& [tags, type] : cases) {
        std::vector<Ref<Furniture>> items;
        std::vector<const Furniture*> pointers;
        // items owns the furniture and pointers only looks at it, so both have to live until the
        // call below. Growing items moves the references, not the furniture.
        for (const auto& tag : tags) pointers.push_back(items.emplace_back(Placed("1", Vec3(1), tag)).Get());
        EXPECT_EQ(Backward::SuggestRoomType(pointers), type);
    }
}

TEST_F(BackwardCatalogTest, EachRepairRunsForItsRevisions) {
    // The position goes in and the scale comes out; the items start with scale (2, 1, 1). The
    // first three also get width 1.2 where the catalog has 1. The arch of revision 4 and item 583
    // then add the surplus, 2 + 0.2 = 2.2, while the arch of revision 5 keeps 2.
    const struct {
        const char* what;
        int revision;
        Ref<Furniture> item;
        Point position;
        Vec3 scale;
    } cases[] = {{"an arch, stretched twice", 4, Placed("9", {1, 2, 0.2f}, "Arch"), {0, 0}, {2.2f, 1, 1}},
                 {"the same later", 5, Placed("9", {1, 2, 0.2f}, "Arch"), {0, 0}, {2, 1, 1}},
                 {"one that always was", 11, Placed("583", {1, 2, 0.2f}, ""), {0, 0}, {2.2f, 1, 1}},
                 {"a door under the floor", 8, Placed("9", Vec3(1), "Door"), {0, -0.3f}, {2, 1, 1}},
                 {"a picture under the floor", 8, Placed("9", Vec3(1), "Painting"), {0, -0.3f}, {2, 1, 1}},
                 {"a radiator", 10, Placed("9", Vec3(1), "Radiator"), {0, 0.4f}, {2, 1, 1}},
                 {"a radiator today", 11, Placed("9", Vec3(1), "Radiator"), {0, 0.4f}, {2, 1, 1}},
                 {"a cube", 8, Placed("1496", Vec3(1), ""), {0, 1.5f}, {2, 1, 1}}};
    // Expected heights, in the order of the cases. From under the floor a door rises to 0, but a
    // picture, being wall furniture, to 1.5. A radiator of revision 10 goes from 0.4 to 0.15, and
    // one of revision 11 stays.
    const float heights[] = {0, 0, 0, 0, 1.5f, 0.15f, 0.4f, 0.5f};
    for (size_t i = 0; i < std::size(cases); ++i) {
        const auto& each = cases[i];
        SCOPED_TRACE(each.what);
        const auto project = OneRoom(each.revision);
        const Level& level = *project->building->Levels()[0];
        each.item->SetPosition(each.position);
        each.item->SetScale({2, 1, 1});
        if (i < 3) each.item->SetWidth(1.2f);
        // On a wall Y is the height, which is what these repairs correct.
        level.GetAllWalls(level.Rooms()[0])[0]->Furniture().Add(each.item);
        ProjectMigration::Run(*project);
        EXPECT_NEAR(each.item->Position().Y, heights[i], 1e-6);
        EXPECT_TRUE(AlmostEqual(each.item->Scale(), each.scale)) << each.item->Scale().x;
    }
}

TEST_F(BackwardCatalogTest, CamerasAndBasementsOfOlderProjects) {
    const auto project = OneRoom(1);
    project->initialCameraPosition = Make<CameraPosition>();
    project->initialCameraPosition->fieldOfView = 60;
    project->initialCameraPosition->verticalAngle = 10;
    for (const char* name : {"Ground", "Attic"}) {
        const auto level = Make<Level>();
        level->SetLevelName(name);
        project->building->Levels().Add(level);
    }
    // Index 0 names the ground floor. The second level bears that name, so the one before it must
    // be a basement.
    ProjectMigration::GetLevelTitleByIndex.Set([](int index) { return index == 0 ? "Ground" : "Floor"; });
    project->building->Levels()[0]->SetLevelName("Cellar");
    ProjectMigration::Run(*project);
    ProjectMigration::Run(*project);  // what was repaired stays
    ProjectMigration::GetLevelTitleByIndex.Reset();
    // The angles are converted once, 60 to about 81.4 and 10 to 6; the second run must not convert
    // them again.
    EXPECT_NEAR(project->initialCameraPosition->fieldOfView, 81.4, 0.1);
    EXPECT_NEAR(project->initialCameraPosition->verticalAngle, 6, 1e-5);
    EXPECT_TRUE(project->building->Levels()[0]->IsLowerLevel());
    EXPECT_FALSE(project->building->Levels()[1]->IsLowerLevel());
}

TEST_F(BackwardCatalogTest, AnOldGermanGroundFloorWasCalledTheFirst) {
    const auto project = OneRoom(1);
    auto& levels = project->building->Levels();
    levels.Add(Make<Level>());
    levels[0]->SetLevelName("Keller"), levels[1]->SetLevelName("1. Stock");
    WriteFile(folder / "package/Langs/en.xml", "<Translations/>");
    WriteFile(folder / "package/Langs/de.xml", "<Translations><Key name='#Floor1'>1. Stock</Key></Translations>");
    // Mounted again once the language files are written, and before the language is chosen.
    Resources::Mount(folder / "package");
    I18n::SetLanguageCodeUI("de");
    // No level is called Erdgeschoss here. The German title of floor 1 then marks the ground
    // floor, which makes Keller the basement.
    ProjectMigration::GetLevelTitleByIndex.Set([](int index) { return index == 0 ? "Erdgeschoss" : "1. Stock"; });
    ProjectMigration::Run(*project);
    ProjectMigration::GetLevelTitleByIndex.Reset();
    I18n::SetLanguageCodeUI("en");
    EXPECT_TRUE(levels[0]->IsLowerLevel() && !levels[1]->IsLowerLevel());
}

TEST_F(BackwardCatalogTest, AnOldRoomIsDividedByItsWalls) {
    const auto project = OneRoom(6);
    Level& level = *project->building->Levels()[0];
    const auto divider = Make<Wall>();
    // Splits the 4 x 3 room at x = 2 into two halves of equal size.
    divider->SetStartEnd({2, 0}, {2, 3});
    level.Walls().Add(divider);
    const Room& old = *level.Rooms()[0];
    old.Floor()->SetMaterial(Make<MaterialData>("oak.jpg", 1, 1));
    // One chair for each half, and one at x = 90 that lies in neither and is dropped.
    for (const Point at : {Point(1, 1), Point(3, 1), Point(90, 1)}) {
        const auto item = Placed("1", Vec3(1), "Chair");
        item->SetPosition(at);
        old.Floor()->Furniture().Add(item);
    }
    const auto lamp = Placed("2", Vec3(1), "Lamp");
    // A ceiling counts x the other way round: -3 lies above x = 3, so the lamp belongs to the
    // right half.
    lamp->SetPosition({-3, 1});
    old.Ceiling()->Furniture().Add(lamp);
    ProjectMigration::Run(*project);
    ASSERT_EQ(level.Rooms().Count(), 2);
    for (const Room* room : level.Rooms()) {
        EXPECT_EQ(room->Floor()->Furniture().Count(), 1);
        // Both halves take over the finish of the undivided floor.
        EXPECT_EQ(room->Floor()->Material()->texturePath, "oak.jpg");
        const bool isRight = room->Center().x > 2;
        EXPECT_EQ(room->Floor()->Furniture()[0]->Position().X, isRight ? 3 : 1);
        // The bool serves as the count: one lamp on the right, none on the left.
        EXPECT_EQ(room->Ceiling()->Furniture().Count(), isRight);
    }
    EXPECT_EQ(project->revision, 11);
}

TEST_F(BackwardCatalogTest, OldPartitionsReachTheWallsAndCutThem) {
    const auto project = OneRoom(6);
    Level& level = *project->building->Levels()[0];
    // On the wall from (0, 3) to (4, 3), at x = 3.5 and x = 0.5.
    const auto window = Make<Opening>(0.6f, 1.f, 0.1f);
    // Places on a wall are measured from its middle, here x = 2. The front runs against the wall's
    // direction, so -1.5 means 2 + 1.5 = 3.5; the back runs along it, so -1.5 means 0.5.
    window->SetPosition({-1.5f, 1});
    level.Walls()[1]->Front()->Openings().Add(window);
    const auto picture = Placed("3", Vec3(0.3f), "Painting");
    picture->SetPosition({-1.5f, 1});
    level.Walls()[1]->Back()->Furniture().Add(picture);
    // One ends on the faces; one begins beside a corner and runs along a wall and beyond it, three degrees off.
    for (const auto& [start, end] :
         {std::pair<Vec2, Vec2>({1.5f, 0.1f}, {1.5f, 2.9f}), {{4.05f, 0}, {4.26f, 4.993f}}}) {
        level.Walls().Add(Make<Wall>());
        level.Walls()[level.Walls().Count() - 1]->SetStartEnd(start, end);
    }
    ProjectMigration::Run(*project);

    EXPECT_EQ(level.Rooms().Count(), 2);
    // Four walls at first. The partition at x = 1.5 cuts two of them, which makes six, and is
    // itself the seventh. Of the slanting one the piece beyond the corner remains, the eighth.
    EXPECT_EQ(level.Walls().Count(), 8);
    // Finds a wall to within a centimetre. Start and end must come in this order, so a reversed
    // wall isn't found.
    const auto from = [&](Vec2 start, Vec2 end) {
        const auto found = level.Walls().FindAll([&](const Wall& wall) {
            return glm::distance(wall.Start(), start) < 0.01f && glm::distance(wall.End(), end) < 0.01f;
        });
        return found.empty() ? nullptr : found[0];
    };
    EXPECT_TRUE(from({4, 3}, {4, 5}));
    const Ref<Wall> left = from({0, 3}, {1.5f, 3}), right = from({1.5f, 3}, {4, 3});
    // Both pieces are dereferenced below, so a missing one ends the test.
    ASSERT_TRUE(left && right);
    ASSERT_EQ(right->Front()->Openings().Count(), 1);
    ASSERT_EQ(left->Back()->Furniture().Count(), 1);
    // Nothing may be left in the wrong half or copied into both.
    EXPECT_EQ(left->Front()->Openings().Count() + right->Back()->Furniture().Count(), 0);
    // The right piece runs from 1.5 to 4, with its middle at 2.75. The window at 3.5 is 0.75 away
    // from it, negative on the front. The left piece has its middle at 0.75, so the picture at 0.5
    // gets -0.25.
    EXPECT_NEAR(right->Front()->Openings()[0]->Position().X, -0.75f, 1e-4);
    EXPECT_NEAR(left->Back()->Furniture()[0]->Position().X, -0.25f, 1e-4);
}

TEST_F(BackwardCatalogTest, WhatLiesFarOutsideComesBack) {
    // Revision 11 is the current one, so this repair isn't tied to an older revision.
    const auto project = OneRoom(11);
    const Level& level = *project->building->Levels()[0];
    const Floor& floor = *level.Rooms()[0]->Floor();
    const auto chair = Placed("1", Vec3(1), "Chair");
    chair->SetPosition({50, 1});
    floor.Furniture().Add(chair);
    std::vector<Vec2> shape = floor.Shape();
    // A stray fifth corner, 26 m beyond the room, which has to go.
    shape.push_back({30, 0});
    level.Rooms()[0]->Floor()->SetShape(shape);
    const auto side = level.GetAllWalls()[0];
    // The windows are 0.9 wide, so half is 0.45. The first centre lies 0.3 past the end and still
    // reaches 0.15 into the wall, so it stays. The second lies 1.2 past it, wholly outside, and
    // moves back until its edge meets the end.
    for (const float x : {side->Length() / 2 + 0.3f, side->Length() / 2 + 1.2f}) {
        const auto window = Make<Opening>(0.9f, 1.f, 0.1f);
        window->SetPosition({x, 1});
        side->Openings().Add(window);
    }
    const auto bench = Placed("1", Vec3(1), "Chair");
    bench->SetPosition({-60, 1});
    level.Floor()->Furniture().Add(bench);
    ProjectMigration::Run(*project);
    // The room spans x from 0 to 4. Bench and chair come back to 4 m beyond the nearer side and
    // keep their other coordinate.
    EXPECT_EQ(bench->Position(), Point(-4, 1));
    EXPECT_EQ(chair->Position(), Point(8, 1));
    EXPECT_EQ(floor.Shape().size(), 4u);
    ASSERT_EQ(side->Openings().Count(), 2);
    EXPECT_NEAR(side->Openings()[0]->Position().X, side->Length() / 2 + 0.3f, 1e-4f) << "it reaches into its wall";
    EXPECT_NEAR(side->Openings()[1]->Position().X, side->Length() / 2 - 0.45f, 1e-4f);
}

TEST_F(BackwardCatalogTest, LampsOfARoomThatIsOpenForNowStayOnTheLevelsCeiling) {
    for (const int revision : {10, 11}) {
        const auto project = OneRoom(revision);
        auto& lamps = project->building->Levels()[0]->Ceiling()->Furniture();
        lamps.Add(Placed("2", Vec3(1), "Lamp"));
        ProjectMigration::Run(*project);
        // The comparison is the expected count: the lamp of revision 11 stays, the one of revision
        // 10 is removed.
        EXPECT_EQ(lamps.Count(), revision == 11) << "before that it was rubbish";
    }
}

// Which may be much larger than it was when it came, and lie elsewhere.
TEST_F(BackwardCatalogTest, WhatStandsOnATracedPictureStaysThere) {
    const auto project = OneRoom(11);
    Level& level = *project->building->Levels()[0];
    const auto site = Make<Blueprint>(7.f, 0.f, 5.f);
    // 7 x 5 metres times 6 makes 42 x 30, which around x = 20 reaches from -1 to 41. The tree at
    // 40 stands on it, but wouldn't on the unscaled picture.
    site->SetScale({6, 1, 6}), site->SetPosition({20, 3});
    level.SetBlueprint(site);
    const auto tree = Placed("1", Vec3(1), "Chair");
    tree->SetPosition({40, 1});
    level.Floor()->Furniture().Add(tree);
    ProjectMigration::Run(*project);
    EXPECT_EQ(tree->Position(), Point(40, 1));
}

TEST_F(BackwardCatalogTest, WhatStandsInAGardenWithoutAnOutlineStaysThere) {
    const auto project = OneRoom(11);
    const auto tree = Placed("1", Vec3(1), "Chair");
    // This far out an item stays, while a bench at x = -60 on the same kind of floor is fetched
    // back.
    tree->SetPosition({25, -20});
    project->building->Levels()[0]->Floor()->Furniture().Add(tree);
    ProjectMigration::Run(*project);
    EXPECT_EQ(tree->Position(), Point(25, -20));
}

// The old cabinet's own filter names today's colour; sinks and ovens are other modules.
TEST_F(BackwardCatalogTest, AnOldCabinetBecomesTodays) {
    const auto cabinet = [](const char* tags, const char* rest) {
        return std::string("<Item Tags='") + tags + "' Width='60' Height='80' Depth='60' Model='Model/a.glb' " + rest +
               "><Variations><Item Id='White' Caption='White'/><Item Id='Oak' Caption='Oak'/></Variations></Item>";
    };
    // The sink cabinet shares the old one's tags and stands before the plain one, so a match by
    // those tags alone could pick it. The filter asks for Oak, though White comes first; its
    // second part has no equals sign and is logged.
    const TestCatalog catalog({{"Config.xml", "<Config/>"},
                               {"Models/!old/1/1.xml", cabinet("BaseCabinet,Doors2", "Filter='BaseCabinet=Oak;wrong'")},
                               {"Models/kitchen/2/2.xml", cabinet("BaseCabinet,Doors2,KitchenSink", "")},
                               {"Models/kitchen/3/3.xml", cabinet("BaseCabinet,Doors2", "")}});
    const auto furniture = FurnitureCatalog::GetFurnitureById("1")->GetVariations()[0]->CreateFurniture();
    furniture->SetWidth(0.9f);
    Backward::FixFurniture(*furniture, true);
    EXPECT_EQ(furniture->Info()->item->id, "Models/kitchen/3/3");
    EXPECT_EQ(furniture->Info()->id, "Oak");
    // The width is that of the new entry, not the 0.9 set before.
    EXPECT_NEAR(furniture->Width(), 0.6f, 1e-5);
    EXPECT_TRUE(log.Contains("Invalid Filter attribute"));
}

// Cabinets are bought in other sizes there, but a row would get gaps or run into the wall.
TEST_F(BackwardCatalogTest, AKitchenKeepsItsSizesInAnotherCountry) {
    const TestCatalog catalog({{"Config.xml", "<Config/>"},
                               {"Models/kitchen/3/3.xml",
                                "<Item Tags='BaseCabinet' Width='76' Height='90' Depth='61' Model='Model/a.glb'>"
                                "<Variations><Item Id='White'/></Variations></Item>"}});
    ModelServices::Instance().readVariation.Set(
        [](pugi::xml_node info) { return Ref<SerializableObjectBase>(FurnitureVariationInfo::Read(info)); });
    // The explicit auto& hands back the collection itself, so Add changes the kitchen.
    const auto cabinets = [](const Project& kitchen) -> auto& {
        return kitchen.building->Levels()[0]->Rooms()[0]->Floor()->Furniture();
    };
    for (const auto& [from, to] : {std::pair("en-US", "de-DE"), {"de-DE", "en-US"}}) {
        I18n::SetCultureName(from);
        const auto kitchen = OneRoom(Project::kCurrentRevision);
        for (const float typed : {1.f, .5f, 1.0625f}) {
            const auto cabinet = FurnitureCatalog::GetFurnitureById("3")->GetVariations()[0]->CreateFurniture();
            // Multiplied rather than set, because CreateFurniture may already have scaled the
            // cabinet for the country.
            cabinet->SetScale(cabinet->Scale() * Vec3(typed, 1, 1));
            cabinets(*kitchen).Add(cabinet);
        }
        const std::string xml = kitchen->Save();
        // The culture changes between saving and opening, so a conversion on opening would show up
        // as another scale.
        I18n::SetCultureName(to);
        const auto opened = Project::Open(xml);
        ASSERT_EQ(cabinets(*opened).Count(), 3);
        for (int i = 0; i < 3; i++)
            EXPECT_LT(glm::distance(cabinets(*opened)[i]->Scale(), cabinets(*kitchen)[i]->Scale()), 1e-5f)
                << from << " " << i;
    }
    I18n::SetCultureName("en-US");
}

// It once counted what stands on the worktop, and was then taken for a size of the user's own.
TEST_F(BackwardCatalogTest, TheHeightOfASinkCabinetIsTheCatalogsAndItLooksAsBefore) {
    const auto cabinet = Placed("2", {.76f, .9f, .61f}, "BaseCabinet");
    // The second one was stored in whole centimetres.
    for (const auto& [stored, scale] : {std::pair(1.05f, 1.05f), {.99775f, 1.f}}) {
        // The stored height is 1.1125 against the catalog's 0.9. A scale of 1.05 is a real change
        // and stays. 0.99775 times 1.1125 is 1.11, a mere trace of rounding, so that scale becomes
        // 1.
        cabinet->SetHeight(1.1125f);
        cabinet->SetScale({1, stored, 1});
        Backward::FixFurniture(*cabinet, true);
        EXPECT_EQ(cabinet->Height(), .9f);
        EXPECT_EQ(cabinet->Scale(), Vec3(1, scale, 1));
    }
}

TEST_F(BackwardCatalogTest, TheHeightOfStairsIsTheFloorToWhichTheyLead) {
    const auto stairs = Placed("2", {.96f, 3, 3.41f}, "Stairs");
    // Unlike a carpet's size, the stored 3.7 isn't turned into scale: the catalog's 3 returns and
    // 0.8 stays.
    stairs->SetHeight(3.7f);
    stairs->SetScale({1, .8f, 1});
    Backward::FixFurniture(*stairs, true);
    EXPECT_EQ(stairs->Height(), 3);
    EXPECT_EQ(stairs->Scale(), Vec3(1, .8f, 1));
}
