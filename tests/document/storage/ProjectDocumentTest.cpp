/*
 * Builds project documents as XML text, opens them with Project::Open, saves them and compares the
 * outcome. Small functions nest strings from wall face and surface up to level and document, so
 * that a test spells out just the part it spoils or measures. The rule tested most is that saving
 * settles: the first save may round or rename values, but opening that text and saving it again
 * must give the same text. Other tests pin down defaults, what survives damage, and which
 * documents are refused with an exception. Difference gives an empty string for equal texts, and
 * the fixture's log shows what the reader complained of.
 */
#include <random>

#include "document/core/I18n.h"
#include "document/model/ModelSettings.h"
#include "document/storage/Backward.h"
#include "document/storage/Documents.h"

using namespace document;

namespace {

// Without this element a piece of furniture is left out when read, while a wall still opens, as
// the cases of DamagedPartsCostOnlyThemselves show. Furniture that is meant to survive therefore
// has to carry it.
const std::string kInfo = R"(<Info FurnitureId="chair"/>)";
const std::string kMaterial = R"(<Material Width="0" Height="0"/>)";

// A face of a wall with all that a reader asks for.
std::string Face(const std::string& name, const std::string& furniture = "", const std::string& openings = "") {
    return "<" + name + " Thickness=\"0.2\" Height=\"3\">" + kMaterial + "<FurnitureCollection>" + furniture +
           "</FurnitureCollection><Openings>" + openings + "</Openings></" + name + ">";
}

// Element names are case-sensitive in XML: the inner wall holds the flags and is another element
// than the Wall around it. An empty front means an ordinary one, so a test that wants a broken
// front has to pass some text, such as an element without children.
std::string WallXml(const std::string& attributes, const std::string& front = "") {
    return "<Wall Depth=\"0.2\" Height=\"3\" " + attributes +
           "><wall IsHidden=\"False\" IsTypedStep=\"True\" SeamAtStart=\"True\" SeamAtEnd=\"True\" "
           "OffPictureX=\"0.6\"/>" +
           (front.empty() ? Face("Front") : front) + Face("Back") + Face("Left") + Face("Right") + kInfo + "</Wall>";
}

// Serves for floors and ceilings alike. It has no Material on purpose: the test of defaults relies
// on that to see which of the two surfaces gets one by itself.
std::string Surface(const std::string& name, const std::string& furniture = "") {
    return "<" + name +
           " Height=\"2.7\"><Shape><Vector2 x=\"0\" y=\"0\"/><Vector2 x=\"0\" y=\"4\"/><Vector2 x=\"5.25\" "
           "y=\"4\"/></Shape>"
           "<FurnitureCollection>" +
           furniture + "</FurnitureCollection></" + name + ">";
}

// The attributes replace the default as a whole, so a caller that passes its own has to repeat the
// Revision if it wants one.
std::string Document(const std::string& levels, const std::string& attributes = "Revision=\"11\"") {
    return "<Project " + attributes + "><Building Altitude=\"0\"><Levels>" + levels + "</Levels></Building></Project>";
}

std::string LevelXml(const std::string& walls, const std::string& rooms) {
    return "<Level Height=\"2.7\"><Walls>" + walls + "</Walls><Rooms>" + rooms + "</Rooms></Level>";
}

// Something of everything.
std::string RichDocument() {
    // Many values here are not in the form in which they are saved, so the first save has work to
    // do: the backslash in the path becomes a slash, the collection 1/2/Oak becomes Oak, a
    // shininess of -1 becomes 0 and a Y of 2.99997 becomes 3. The lamp is used three times, on a
    // wall, on the floor and on the ceiling.
    const std::string lamp =
        R"(<Furniture Width="0.4" Height="0.31" Depth="0.4" Rotation="33.3333" Tilt="7E-05" PlaneOffset="0.7">)" +
        kInfo +
        R"(<Material Mode="Fade" TexturePath="Textures\a &amp; b.jpg" Collection="1/2/Oak" Shininess="-1"><Color r="1" g="0" b="0.3333333" a="1"/>
                             <Tiling x="1.1" y="2"/></Material><Light Intensity="4" Range="300"/><Position X="-1.23456789" Y="2.99997"/><Scale x="1" y="-1" z="0.1"/></Furniture>)";
    const std::string door = R"(<Opening Width="0.9" Height="2.1" Depth="0.2" OpenOutside="True" LockedLeft="true">)" +
                             kInfo + "<Curtain Width=\"1\">" + kInfo +
                             "</Curtain><SlopesMaterial Url=\"https://a.b/?c=1&amp;d=2\"/></Opening>";
    const std::string walls =
        WallXml(R"(Width="4.7123456" Rotation="211.31415" LockedSize="True")", Face("Front", lamp, door)) +
        WallXml(R"(Width="3.3333333" Rotation="17")");
    const std::string room = "<Room RoomType=\"kitchens\" RoomName=\"Große Küche\">" + Surface("Floor", lamp) +
                             Surface("Ceiling", lamp) + "</Room>";
    const std::string blueprint =
        "<Blueprint Visible=\"False\"><SizeSegmentEnd x=\"1\" y=\"2\" z=\"3\"/>" + kInfo + "</Blueprint>";
    // The second level has a blueprint and empty lists, so that lists without entries are saved
    // and read too. In ParentsId the gap between the two commas is an entry of its own and has to
    // survive.
    std::string xml = Document(
        LevelXml(walls, room) + "<Level LevelName=\"Attic\" IsLowerLevel=\"True\">" + blueprint +
            "<Walls/><Rooms/></Level>",
        R"(Revision="11" WorkingTime="99999999999" ViewName="WalkView" RoomType="all" Styles="Asian,Gothic,Other" ParentsId="a,,b")");
    // The camera and the units are children of Project, not of Building. Searching for the opening
    // tag of Building puts the camera before it, and searching for the closing tag of Project puts
    // the units last.
    xml.insert(
        xml.find("<Building"),
        R"(<CameraPosition ActiveRoomIndex="2" FieldOfView="61.5"><Position x="1" y="1.6" z="0"/></CameraPosition>)");
    xml.insert(xml.find("</Project>"), R"(<Units Delimeter="16" Unit="in" Text="1' 6&quot;"/>)");

    return xml;
}

}  // namespace

using ProjectDocumentTest = DocumentTest;

TEST_F(ProjectDocumentTest, SavedReadAndSavedAgainGivesTheSameText) {
    const std::string xml = RichDocument();
    // The given text is not compared with the first save, since that one may tidy values. Only
    // from the first save on does the text have to stay the same.
    const std::string first = Project::Open(xml)->Save();
    const std::string second = Project::Open(first)->Save();
    EXPECT_EQ(Difference(second, first), "");
    // Complaints about the structure name the element in angle brackets, as in "No <Shape>". This
    // document is complete, so such a line would mean that the reader missed something which is
    // there.
    for (const auto& line : log.Lines()) EXPECT_FALSE(Contains(line.text, "<")) << line.text;

    // Equal saves alone would not notice a value that is lost on the first reading, as it would be
    // missing from both. So the outcome is looked up here piece by piece. PersonHeight is not in
    // the source and shows that a default is written out, and X ends in 788 because that is the
    // nearest float to the given number.
    for (const char* part : {"WorkingTime=\"99999999999\"",
                             "Styles=\"Traditional,Other\"",
                             "ParentsId=\"a,,b\"",
                             "PersonHeight=\"1.7\"",
                             "LockedSize=\"True\"",
                             "IsTypedStep=\"True\"",
                             "SeamAtStart=\"True\"",
                             "SeamAtEnd=\"True\"",
                             "OffPictureX=\"0.6\"",
                             "OpenOutside=\"True\"",
                             "LockedLeft=\"True\"",
                             "Tilt=\"7E-05\"",
                             "X=\"-1.23456788\" Y=\"3\"",
                             "Textures/a &amp; b.jpg",
                             "Mode=\"Fade\"",
                             "Collection=\"Oak\"",
                             "Shininess=\"0\"",
                             "Range=\"300\"",
                             "RoomName=\"Große Küche\"",
                             "LevelName=\"Attic\"",
                             "Visible=\"False\"",
                             "Text=\"1' 6&quot;\"",
                             "<Vector2 x=\"5.25\" y=\"4\"/>",
                             "?c=1&amp;d=2"})
        EXPECT_TRUE(Contains(first, part)) << part;
}

TEST_F(ProjectDocumentTest, WallsMeetHoweverOftenTheyAreSaved) {
    const auto project = Make<Project>(Make<Building>());
    const auto level = Make<Level>();
    project->building->Levels().Add(level);
    // Coordinates without an exact binary form, so that any rounding on the way through the text
    // would show.
    const Vec2 corners[] = {{0.1f, 0.2f}, {3.7123f, 4.1357f}, {7.90001f, -2.3333f}};
    for (int i = 0; i < 3; ++i) {
        level->Walls().Add(Make<Wall>());
        // The remainder closes the triangle: wall 2 runs from corner 2 to corner (2 + 1) % 3 = 0.
        level->Walls()[i]->SetStartEnd(corners[i], corners[(i + 1) % 3]);
    }
    std::string text = project->Save();
    // An error too small to see after one round could add up, so the text goes round five times
    // before the last reading. The corners are then compared without a tolerance, because
    // neighbouring walls have to share the very same point.
    for (int times = 0; times < 5; ++times) text = Project::Open(text)->Save();
    const auto read = Project::Open(text);
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(read->building->Levels()[0]->Walls()[i]->Start(), corners[i]);
        EXPECT_EQ(read->building->Levels()[0]->Walls()[i]->End(), corners[(i + 1) % 3]);
    }
}

TEST_F(ProjectDocumentTest, DefaultsOfWhatIsMissingOrNoNumber) {
    // The first item has a bad value in each size, the second has none at all. The ceiling and the
    // second level are both given a height of 0.01, which is treated differently for the two.
    const auto project = Project::Open(
        Document(LevelXml("", "<Room>" +
                                  Surface("Floor", "<Furniture Width=\"NaN\" Depth=\"Infinity\" Height=\"x\">" + kInfo +
                                                       "<Scale x=\"NaN\" y=\"2\" z=\"3\"/></Furniture><Furniture>" +
                                                       kInfo + "</Furniture>") +
                                  "<Ceiling Height=\"0.01\"><Shape/><FurnitureCollection/></Ceiling></Room>") +
                 "<Level Height=\"0.01\"/>"));
    const Level& level = *project->building->Levels()[0];
    const auto& items = level.Rooms()[0]->Floor()->Furniture();
    // Each size has its own fallback: a width that is not a number becomes 1, an infinite depth
    // the default wall thickness and an unreadable height 0.
    EXPECT_EQ(items[0]->Width(), 1);
    EXPECT_EQ(items[0]->Depth(), ModelSettings::DefaultWallThickness());
    EXPECT_EQ(items[0]->Height(), 0);
    // Axes are repaired one at a time: the bad x becomes 1 while y and z keep their 2 and 3.
    // Without a Scale element all three are 1.
    EXPECT_EQ(items[0]->Scale(), Vec3(1, 2, 3));
    EXPECT_EQ(items[1]->Scale(), Vec3(1));
    // A ceiling of 0.01 is replaced by the default height, whereas the level below keeps its 0.01.
    EXPECT_EQ(level.Rooms()[0]->Ceiling()->Height(), ModelSettings::DefaultCeilingHeight());
    EXPECT_TRUE(level.Rooms()[0]->Floor()->Material());
    EXPECT_FALSE(level.Rooms()[0]->Ceiling()->Material());
    // A level without any lists still gets one room, with a floor of four corners, so that it can
    // be used at once.
    const Level& bare = *project->building->Levels()[1];
    EXPECT_EQ(bare.Height(), 0.01f);
    EXPECT_EQ(bare.Rooms().Count(), 1);
    EXPECT_EQ(bare.Floor()->Shape().size(), 4u);
    EXPECT_FALSE(project->initialCameraPosition);
}

TEST_F(ProjectDocumentTest, DamagedPartsCostOnlyThemselves) {
    const std::string item = "<Furniture Width=\"1\">" + kInfo + "</Furniture>";
    const struct {
        const char* what;
        std::string level;
        // How many of each are expected in the first level after reading. The items are those on
        // the floor of its first room, and an empty logged text means that the log is not checked
        // for this case.
        int walls, rooms, items;
        const char* logged;
    } cases[] = {
        {"an item without variation",
         LevelXml("", "<Room>" + Surface("Floor", item + "<Furniture/>" + item) + "</Room>"), 0, 1, 2, "Left out"},
        {"a doubled floor", LevelXml("", "<Room>" + Surface("Floor", item) + Surface("Floor") + "</Room>"), 0, 1, 1,
         "More than one <Floor>"},
        {"a doubled list",
         LevelXml("", "<Room><Floor><Shape/><FurnitureCollection>" + item +
                          "</FurnitureCollection><FurnitureCollection>" + item +
                          "</FurnitureCollection></Floor></Room>"),
         0, 1, 2, ""},
        {"a floor without lists", LevelXml("", "<Room><Floor/></Room><Room>" + Surface("Floor", item) + "</Room>"), 0,
         2, 0, "No <Shape>"},
        {"a wall without a face",
         LevelXml("<Wall Width=\"2\"><wall/>" + Face("Front") + Face("Back") + Face("Left") + kInfo + "</Wall>", ""), 1,
         0, 0, "No <Right>"},
        {"a face without lists", LevelXml(WallXml("Width=\"2\"", "<Front/>"), ""), 1, 0, 0, "No <Openings>"},
        {"a wall without variation",
         LevelXml("<Wall Width=\"2\">" + Face("Front") + Face("Back") + Face("Left") + Face("Right") + "</Wall>", ""),
         1, 0, 0, ""},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        // Catches the messages of this case alone; with one log for all, a message of an earlier
        // case could satisfy a later one.
        LogCapture own;
        // The intact level at the end shows that damage in the first does not stop the reading of
        // what follows.
        const auto project = Project::Open(Document(each.level + "<Level/>"));
        ASSERT_EQ(project->building->Levels().Count(), 2);
        const Level& level = *project->building->Levels()[0];
        EXPECT_EQ(level.Walls().Count(), each.walls);
        // Has to end the test on failure, because the next check takes the first room by index.
        ASSERT_EQ(level.Rooms().Count(), each.rooms);
        if (each.rooms) EXPECT_EQ(level.Rooms()[0]->Floor()->Furniture().Count(), each.items);
        // The length comes from the width of 2 on the wall itself, so it must hold even when a
        // face is missing or has no lists.
        if (each.walls) EXPECT_NEAR(level.Walls()[0]->Front()->Length(), 2, 1e-5);
        if (*each.logged) EXPECT_TRUE(own.Contains(each.logged)) << own.Lines().size();
        const std::string saved = project->Save();
        EXPECT_EQ(Difference(Project::Open(saved)->Save(), saved), "");
    }
}

TEST_F(ProjectDocumentTest, WhateverIsDamagedTheRestOpens) {
    const std::string text = Project::Open(RichDocument())->Save();
    // The seed is fixed, so each run damages the same places and a failing round, which is
    // printed, can be repeated.
    std::mt19937 chance(1);
    for (int round = 0; round < 300; ++round) {
        std::string damaged = text;
        if (round % 2) {
            const char* values[] = {"NaN", "-1", "1e38", "", "Infinity", "99999999999", "x"};
            for (int i = 0; i < 20; ++i) {
                // Starts at a random place within half a text length after the first level and
                // moves on to the next attribute. Adding 2 steps over the equals sign and the
                // quote, so only the value is replaced and the quotes remain. The text stays
                // well-formed, and what is tested is the reading of values, not the parser.
                const size_t value = damaged.find("=\"", damaged.find("<Level") + chance() % (text.size() / 2)) + 2;
                damaged.replace(value, damaged.find('"', value) - value, values[chance() % std::size(values)]);
            }
        } else {
            const char* names[] = {"Shape",    "Floor",    "Ceiling",  "Front", "Info",
                                   "Openings", "Material", "Position", "Walls", "Curtain"};
            const std::string name = names[chance() % std::size(names)];
            // Opening and closing tags are renamed alike, which keeps the XML well-formed. To the
            // reader the element is then missing, with an unknown one in its place. An element
            // such as SlopesMaterial is not touched, since the name has to follow the bracket
            // directly.
            damaged = Replaced(Replaced(damaged, "<" + name, "<X"), "</" + name, "</X");
        }
        const std::string saved = Project::Open(damaged)->Save();
        // What was lost does not matter here: the test asks that opening does not throw and that
        // the outcome is stable once saved.
        ASSERT_EQ(Difference(Project::Open(saved)->Save(), saved), "") << round;
    }
}

TEST_F(ProjectDocumentTest, FurnitureThatTheCatalogLacksIsSavedAsItWas) {
    // The price ends in a zero that a number would lose when written again, so finding this text
    // unchanged shows that the element is kept as it stands and not rebuilt from parsed values.
    const std::string info =
        R"(<Info Id="7" Price="12.50" FurnitureId="lost"><Materials><MaterialEntry><Key>1</Key></MaterialEntry></Materials></Info>)";
    const std::string xml = Document(
        LevelXml("", "<Room>" +
                         Surface("Floor", "<Furniture Width=\"1.5\" Rotation=\"90\"><Position X=\"1\" Y=\"2\"/>" +
                                              info + "</Furniture>") +
                         "</Room>"));
    const std::string saved = Project::Open(xml)->Save();
    EXPECT_TRUE(Contains(saved, info));
    EXPECT_TRUE(Contains(saved, R"(Width="1.5" Rotation="90")"));
    EXPECT_EQ(Difference(Project::Open(saved)->Save(), saved), "");
}

TEST_F(ProjectDocumentTest, WhatIsNoProjectIsRefused) {
    // Broken XML, text of another kind and a Project without a Building all end in an exception,
    // even when the revision is the usual 11.
    for (const char* text :
         {"", "<Project", "{}", "<Project Revision=\"11\"/>", "<Project Revision=\"8\"/>", "<Project/>"})
        EXPECT_THROW(Project::Open(text), std::exception) << text;
    const auto newer =
        Project::Open(R"(<!-- x --><Project Revision="12"><Building><Levels><Level/></Levels></Building></Project>)");
    // A newer revision does not throw. It comes back with its number but without its levels,
    // although the document has one, so a caller has to look at the revision before using it.
    EXPECT_EQ(newer->revision, 12);
    EXPECT_EQ(newer->building->Levels().Count(), 0);
    // With false as the last argument the attributes of the project are read and its levels are
    // not, which suits a caller that needs just the header.
    const auto header = Project::CreateProjectFromXml(
        Document("<Level/>", R"(Revision="11" Culture="de-DE" ParentsId="x")"), nullptr, false);
    EXPECT_EQ(header->building->Levels().Count(), 0);
    EXPECT_EQ(header->parentsId, (std::vector<std::string>{"x"}));
    EXPECT_EQ(header->cultureName, "de-DE");
    // Saving writes the culture in use now, not the de-DE that was read.
    EXPECT_TRUE(Contains(header->Save(), "Culture=\"" + I18n::CultureName() + "\""));
}

TEST_F(ProjectDocumentTest, EntitiesOfADocumentAreNotFollowed) {
    const auto project =
        Project::Open("<!DOCTYPE Project [<!ENTITY a SYSTEM \"file:///etc/hostname\"><!ENTITY b \"&a;&a;\">]>" +
                      Document("<Level LevelName=\"&a;&b;\"/>"));
    // The names of the entities stay in the text as they were written: neither the file behind the
    // first nor the repetition in the second is put in.
    EXPECT_EQ(project->building->Levels()[0]->LevelName(), "&a;&b;");
}
