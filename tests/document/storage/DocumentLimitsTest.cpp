/*
 * Feeds deliberately excessive XML to the reader and checks what the model holds afterwards: huge
 * or non-finite numbers, long lists, long texts and rooms with a part left out. Most tests wrap a
 * fragment with WithLevel, open it and walk down from the first level; one calls
 * DocumentLimits::Apply on a bare node tree instead. The DocumentTest fixture supplies the catalog
 * that openings need and the captured log.
 */
#include "document/storage/DocumentLimits.h"
#include "document/storage/Documents.h"

using namespace document;

namespace {

using DocumentLimitsTest = DocumentTest;

// The content is pasted in unescaped, so it has to be well-formed XML that may stand inside a
// Level.
Ref<Project> WithLevel(const std::string& content) {
    return Project::Open("<Project Revision='11'><Building><Levels><Level Height='2.5'>" + content +
                         "</Level></Levels></Building></Project>");
}

}  // namespace

TEST_F(DocumentLimitsTest, HoweverANumberIsSpelt) {
    // The same excess as a plain number, in brackets, as a child element with blanks, and with
    // thousands separators beside a NaN.
    for (const char* wall : {"<Wall Width='1e9'/>", "<Wall Width='(1e9)'/>", "<Wall><Width> 1e9 </Width></Wall>",
                             "<Wall Width='4'><Position X='2,147,483,647' Y='NaN'/></Wall>"}) {
        const auto project = WithLevel(std::string("<Walls>") + wall + "</Walls>");
        const Wall& read = *project->building->Levels()[0]->Walls()[0];
        // Two ends at 1000 from the origin add up to 2000, and the rest is for rounding. A NaN
        // fails here too, as it compares false with everything.
        EXPECT_LT(glm::length(read.Start()) + glm::length(read.End()), 2001) << wall;
        // Pulling both ends to one limit would leave a wall without length, so the lower bound
        // matters as much as the upper one.
        EXPECT_GT(read.Length(), 3.9f) << wall;
    }
    // 3e38 still fits a float, so it is a finite number that has to be caught by its size.
    const auto project = Project::Open(
        "<Project Revision='11'><CameraPosition FieldOfView='NaN' OrtographicSize='3e38'/><Building "
        "Altitude='NaN'/></Project>");
    EXPECT_EQ(project->initialCameraPosition->fieldOfView, 0);
    EXPECT_EQ(project->initialCameraPosition->orthographicSize, 1000);
    EXPECT_EQ(project->building->Altitude(), 0);
    EXPECT_TRUE(log.Contains("Beyond its limit: \"Altitude\""));
}

// That far one sees in a plan that is zoomed out.
TEST_F(DocumentLimitsTest, AWallAcrossTheWholeViewKeepsItsEnds) {
    const auto project = WithLevel("<Walls><Wall Width='4'/></Walls>");
    // These ends lie about 201 from the origin, well inside the limit of 1000. Whole numbers of
    // this size are exact in a float, so the comparisons after saving and reading need no
    // tolerance.
    project->building->Levels()[0]->Walls()[0]->SetStartEnd({-180, -90}, {180, 90});
    const auto read = Project::Open(project->Save());
    EXPECT_EQ(read->building->Levels()[0]->Walls()[0]->Start(), Vec2(-180, -90));
    EXPECT_EQ(read->building->Levels()[0]->Walls()[0]->End(), Vec2(180, 90));
}

TEST_F(DocumentLimitsTest, ListsAndTextsEnd) {
    std::string openings;
    // The test catalog accepts "door", so no opening drops out for want of its item.
    for (int i = 0; i < 150; ++i) openings += "<Opening><Info FurnitureId='door'/></Opening>";
    openings = "<Openings>" + openings + "</Openings>";
    const auto project = WithLevel("<Walls><Wall Width='4'><Front>" + openings + openings + "</Front></Wall></Walls>" +
                                   "<Rooms><Room RoomName='" + std::string(100'000, 'a') + "'/></Rooms>");
    const Level& level = *project->building->Levels()[0];
    // Two lists of 150 stand in one Front. The limit of 200 holds for both together; counted for
    // each list, all 300 would pass.
    EXPECT_EQ(level.Walls()[0]->Front()->Openings().Count(), 200);
    EXPECT_EQ(level.Rooms()[0]->RoomName().size(), 4000u);
}

// Cut short it couldn't be read any more.
TEST_F(DocumentLimitsTest, AShopsRecordStaysWhole) {
    const std::string record(20'000, 'a');
    pugi::xml_document document;
    // pugixml parses a copy of its own, so the temporary string may end with this statement.
    document.load_string(("<Project><HouzzFurniture>" + record + "</HouzzFurniture></Project>").c_str());
    // Works in place on the Project element. The record is five times as long as the 4000
    // characters that a room name keeps.
    DocumentLimits::Apply(document.first_child());
    EXPECT_EQ(document.first_child().child_value("HouzzFurniture"), record);
}

TEST_F(DocumentLimitsTest, WhatWasTypedAndTracedIsANumber) {
    const auto project = WithLevel(
        "<Walls><Wall Width='4'><wall OffPictureX='1e9' OffPictureY='NaN'/><Front TypedLength='-5'/></Wall></Walls>"
        "<Rooms><Room TypedWidth='NaN'/></Rooms>");
    const Level& level = *project->building->Levels()[0];
    // Each axis is corrected by itself: 1e9 becomes 1000 and NaN becomes 0.
    EXPECT_EQ(level.Walls()[0]->OffPicture(), Vec2(1000, 0));
    EXPECT_EQ(level.Walls()[0]->Front()->TypedLength(), 0);
    EXPECT_EQ(level.Rooms()[0]->TypedSize(), Vec2(0));
}

TEST_F(DocumentLimitsTest, ARoomGetsThePartThatItLacks) {
    const std::string shape = "<Shape><Vector2 x='0' y='0'/><Vector2 x='0' y='3'/><Vector2 x='4' y='3'/></Shape>";
    const auto project = WithLevel("<Rooms><Room><Floor>" + shape + "</Floor></Room><Room><Ceiling Height='2.5'>" +
                                   shape + "</Ceiling></Room></Rooms>");
    // Without this the loop below would pass on an empty list.
    ASSERT_EQ(project->building->Levels()[0]->Rooms().Count(), 2);
    for (const Room* room : project->building->Levels()[0]->Rooms()) {
        ASSERT_TRUE(room->Floor() && room->Ceiling());
        EXPECT_EQ(room->Floor()->Shape().size(), 3u);
        EXPECT_EQ(room->Ceiling()->Shape().size(), 3u);
        // Only the second room states a height; for the first, the sole 2.5 in the text is that of
        // its level.
        EXPECT_EQ(room->Height(), 2.5f);
    }
}
