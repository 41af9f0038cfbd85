/*
 * Checks that project texts of old revisions open as today's building of levels, walls and rooms,
 * and that materials, plan pictures and overlapping walls are put right. The helpers below
 * assemble an old single-room text, which goes through Project::Open; the smaller repairs are
 * called directly on objects built for them. Wall ends are mostly compared exactly, because
 * neighbouring walls have to share the same point.
 */
#include "document/storage/Backward.h"

#include "document/storage/Folders.h"

using namespace document;

using BackwardTest = FolderTest;

namespace {

const std::string kInfo = R"(<Info FurnitureId="chair"/>)";

// One wall in the old form, which describes the face seen from inside the room. Its thickness of
// 0.2 decides how far the middle line of the new wall lies behind that face.
std::string OldFace(const std::string& content = "", const std::string& openings = "") {
    return "<Wall Thickness=\"0.2\" Height=\"2.5\"><Material TexturePath=\"a.jpg\"/><FurnitureCollection>" + content +
           "</FurnitureCollection><Openings>" + openings + "</Openings></Wall>";
}

// 4 x 3 metres, with a picture on the first face and a window in the second.
std::string OldRoom(const std::string& attributes) {
    const std::string item = "<Furniture Width=\"1\">" + kInfo + "</Furniture>",
                      window = "<Opening Width=\"1.2\">" + kInfo + "</Opening>";
    // The four sides of the interior wall each list the same window twice, eight copies in all.
    const std::string face = "<FurnitureCollection/><Openings>" + window + window + "</Openings>";
    return "<Project " + attributes +
           R"(><Room Height="2.5"><Shape><Vector2 x="0" y="0"/><Vector2 x="4" y="0"/><Vector2 x="4" y="3"/><Vector2 x="0" y="3"/></Shape>
        <Walls>)" +
           OldFace(item) + OldFace("", window) + OldFace() + OldFace() + "</Walls><Floor><FurnitureCollection>" + item +
           "</FurnitureCollection><InteriorWallCollection><InteriorWall Width=\"2\">" + kInfo + "<Front>" + face +
           "</Front><Back>" + face + "</Back><Left>" + face + "</Left><Right>" + face +
           "</Right></InteriorWall></InteriorWallCollection></Floor></Room></Project>";
}

}  // namespace

TEST_F(BackwardTest, ASingleRoomBecomesALevelOfWallsThatMeet) {
    // No revision at all, a known room type, and an unknown one that is logged but doesn't stop
    // the project from opening.
    for (const char* revision : {"", "Revision=\"2\" RoomType=\"kitchens\"", "Revision=\"6\" RoomType=\"cave\""}) {
        SCOPED_TRACE(revision);
        const auto project = Project::Open(OldRoom(revision));
        ASSERT_EQ(project->building->Levels().Count(), 1);
        const Level& level = *project->building->Levels()[0];
        // Four walls around the room and the interior one, which comes last, at index 4.
        ASSERT_EQ(level.Walls().Count(), 5);
        const auto& walls = level.Walls();
        for (int i = 0; i < 4; ++i) {
            // The remainder makes the last wall meet the first, so the ring is closed.
            EXPECT_EQ(walls[i]->End(), walls[(i + 1) % 4]->Start());
            EXPECT_EQ(walls[i]->Height(), 2.5f);
        }
        // The middle lines lie outside the room, which keeps its size.
        EXPECT_TRUE(AlmostEqual(walls[0]->Start(), Vec2(-0.1f, -0.1f)));
        // Half the thickness of 0.2 moves the corner (4, 3) out to (4.1, 3.1).
        EXPECT_TRUE(AlmostEqual(walls[1]->End(), Vec2(4.1f, 3.1f)));
        EXPECT_EQ(walls[0]->Front()->Furniture().Count(), 1);
        EXPECT_EQ(walls[1]->Front()->Openings().Count(), 1);
        // Of the eight copies the front keeps a single window.
        EXPECT_EQ(walls[4]->Front()->Openings().Count(), 1);
        EXPECT_EQ(level.Rooms()[0]->Floor()->Furniture().Count(), 1);
        EXPECT_EQ(level.Rooms()[0]->Floor()->Shape().size(), 4u);
        EXPECT_EQ(level.Height(), 2.5f);
    }
    EXPECT_TRUE(log.Contains("Invalid roomType in room:cave"));
    // The type was written on the old project and is now found on the room as well.
    EXPECT_EQ(Project::Open(OldRoom("RoomType=\"kitchens\""))->building->Levels()[0]->Rooms()[0]->RoomType(),
              "kitchens");
}

TEST_F(BackwardTest, RevisionsInBetweenHoldOneFloorPlan) {
    for (const char* revision : {"7", "8", "9", "10", "11"}) {
        // No walls are given, so both rooms must come from the text and can't be derived from a
        // ring of walls.
        const std::string plan = "<Walls/><Rooms><Room RoomName=\"a\"/><Room RoomName=\"b\"/></Rooms>";
        // Two digits mean 10 or 11, which hold a Building; 7 to 9 hold a FloorPlan.
        const bool isBuilding = std::string_view(revision).size() == 2;
        const auto project =
            Project::Open("<Project Revision=\"" + std::string(revision) + "\">" +
                          (isBuilding ? "<Building><Levels><Level>" + plan + "</Level></Levels></Building>"
                                      : "<FloorPlan Height=\"2.4\">" + plan + "</FloorPlan>") +
                          "</Project>");
        // Opening leaves the revision as it was written; ProjectMigration::Run is what raises it.
        EXPECT_EQ(project->revision, ParseInt(revision));
        ASSERT_EQ(project->building->Levels().Count(), 1) << revision;
        EXPECT_EQ(project->building->Levels()[0]->Rooms().Count(), 2) << revision;
    }
}

TEST_F(BackwardTest, MovedTexturesAndPlainColours) {
    // A folder gets a file name, or files move one folder deeper. A path already in books/open
    // stays, so repairing it again doesn't nest it further.
    const std::pair<const char*, const char*> paths[] = {
        {"Textures\\decoration\\Magazine", "Textures/decoration/Magazine/vibe.jpg"},
        {"a/decoration/books/x.jpg", "a/decoration/books/open/x.jpg"},
        {"a/decoration/books/open/x.jpg", "a/decoration/books/open/x.jpg"},
        {"furniture/countertop/x.jpg", "floor/tile/x.jpg"}};
    for (const auto& [before, now] : paths) {
        MaterialData material(before, 1, 1);
        Backward::FixMaterialData(material);
        EXPECT_EQ(material.texturePath, now);
    }
    MaterialData dull;
    dull.shininess = -1;
    Backward::FixMaterialData(dull);
    EXPECT_EQ(dull.shininess, 0);
    // In revision 10 the grey 0.8 is dropped as if no colour had been set, while 0.81 counts as a
    // real one. In revision 11 both stay.
    for (const auto& [revision, shade, isKept] :
         {std::tuple(10, "0.8", false), {10, "0.81", true}, {11, "0.8", true}, {11, "0.81", true}}) {
        pugi::xml_document document;
        document.load_string(Concat("<Project Revision=\"", revision, "\"><Material><Color r=\"", shade, "\" g=\"",
                                    shade, "\" b=\"", shade, "\" a=\"1\"/></Material></Project>")
                                 .c_str());
        MaterialData material;
        // Just the Material element is passed in, so the revision has to be found on the Project
        // element around it.
        material.Deserialize(document.document_element().child("Material"));
        EXPECT_EQ(bool(material.color), isKept) << revision << " " << shade;
    }
}

TEST_F(BackwardTest, APlanPictureFromBeforeVariations) {
    pugi::xml_document document;
    document.load_string(
        R"(<Blueprint><Material><Tiling x="7" y="14"/><Color r="1"/></Material><Shape><Vector2 x="-0.5" y="0.25"/></Shape></Blueprint>)");
    const auto picture = Make<Blueprint>();
    ASSERT_TRUE(picture->Deserialize(document.first_child()));
    // The old form kept the size in the tiling: 7 becomes the width, and 7 x 14 divided by 7
    // leaves a tiling of 1 x 2.
    EXPECT_EQ(Vec3(picture->Width(), picture->Depth(), picture->Height()), Vec3(7, 3.5f, 0.01f));
    EXPECT_NEAR(picture->Scale().y, 1 / 7.f, 1e-6);
    EXPECT_EQ(picture->Material()->Tiling(), Vec2(1, 2));
    // The colour in the old text gives way to the default one.
    EXPECT_EQ(picture->Material()->color, Color());
    XmlWriter writer;
    picture->Serialize(writer, "Blueprint");
    // Loading replaces the old tree, so its first child has to be fetched anew. The text is now in
    // today's form and must not be converted a second time, which would change the width.
    document.load_string(writer.Result().c_str());
    const auto again = Make<Blueprint>();
    ASSERT_TRUE(again->Deserialize(document.first_child()));
    EXPECT_EQ(again->Width(), 7);
}

TEST_F(BackwardTest, OverlappingWallsMeetAtTheEndThatMoreWallsShare) {
    using Ends = std::pair<Vec2, Vec2>;
    // In the first two cases the walls overlap between x = 3 and 5. With equal counts they meet at
    // 5, so the first wall gives way. A third wall at (3, 0) makes two share that point, so now
    // the second wall shrinks from 5 to 3. Walls that merely touch, or run 1 cm apart, stay as
    // they are.
    const struct {
        const char* what;
        std::vector<Ends> walls, after;
    } cases[] = {
        {"equal counts", {{{3, 0}, {8, 0}}, {{0, 0}, {5, 0}}}, {{{5, 0}, {8, 0}}, {{0, 0}, {5, 0}}}},
        {"a shared start",
         {{{3, 0}, {8, 0}}, {{0, 0}, {5, 0}}, {{3, 0}, {3, 4}}},
         {{{3, 0}, {8, 0}}, {{0, 0}, {3, 0}}, {{3, 0}, {3, 4}}}},
        {"end to end", {{{0, 0}, {5, 0}}, {{5, 0}, {8, 0}}}, {{{0, 0}, {5, 0}}, {{5, 0}, {8, 0}}}},
        {"side by side", {{{0, 0}, {5, 0}}, {{1, 0.01f}, {8, 0.01f}}}, {{{0, 0}, {5, 0}}, {{1, 0.01f}, {8, 0.01f}}}}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        const auto project = Make<Project>(Make<Building>());
        const auto level = Make<Level>();
        project->building->Levels().Add(level);
        for (const auto& [start, end] : each.walls) {
            level->Walls().Add(Make<Wall>());
            level->Walls()[level->Walls().Count() - 1]->SetStartEnd(start, end);
        }
        // Changes the walls in place and keeps their order, so the results can be compared by
        // index.
        Backward::CorrectMagnetsIgnore(*project);
        for (size_t i = 0; i < each.after.size(); ++i)
            EXPECT_EQ(Ends(level->Walls()[int(i)]->Start(), level->Walls()[int(i)]->End()), each.after[i]) << i;
    }
}

TEST_F(BackwardTest, AnOldGalleryProjectTakesItsTypeFromTheServer) {
    const auto project = Project::Open(OldRoom("Revision=\"5\""));
    // The text has no room type of its own. From the list comes kitchens, although storage and
    // open stand before it.
    Backward::FixRoomTypeForOnlineProject(*project, {"storage", "open", "kitchens"}, false);
    EXPECT_EQ(project->roomType, "kitchens");
    // The type found before isn't replaced by all, unless the last argument is true, as in the
    // call below.
    Backward::FixRoomTypeForOnlineProject(*project, {"all"}, false);
    EXPECT_EQ(project->roomType, "kitchens");
    Backward::FixRoomTypeForOnlineProject(*project, {"all"}, true);
    EXPECT_EQ(project->roomType, "all");
}
