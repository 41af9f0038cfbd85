/*
 * Checks how a project folder is read and written: its metadata, its pictures and the project text
 * itself. Most tests put files into a folder of the fixture, point a ProjectData at it through
 * directoryPath and let ProjectStorage fill the record. Bad metadata costs single values, and a
 * missing room type or title is worked out from the project text and the folder's name. Some tests
 * change the app id, the language or a hook, which are shared by the whole process, and put them
 * back before they end.
 */
#include "document/storage/ProjectStorage.h"

#include "document/core/I18n.h"
#include "document/core/XmlHelper.h"
#include "document/storage/Folders.h"
#include "engine/base/PerRun.h"
#include "engine/resources/Pictures.h"

using namespace document;

using ProjectStorageTest = FolderTest;

TEST_F(ProjectStorageTest, MetadataComesBackAsItWasWritten) {
    // The apostrophe and the angle brackets have to be escaped in the file and come back
    // unchanged.
    const auto record = Record("Ann's <Kitchen>");
    record->directoryPath = FolderOf("a").string();
    record->remoteId = "17";
    record->styles = {RoomStyles::Other, RoomStyles::Traditional};
    record->renderingStatus = RenderingStatus::Pending;
    record->renderQuality = RenderQualityType::UltraHD;
    record->isPanoramaRender = record->published = true;
    record->updated = now;
    record->roomWidth = 3.3f;
    record->serverRoomInfo = ServerRoomSize{9, 4, 12.5f};
    record->roomShapeIndex = "4w1d";
    ASSERT_TRUE(ProjectStorage::SaveMetadata(*record));
    const auto text = record->LoadFile(ProjectStorage::MetadataFileName);

    const auto read = Make<ProjectData>();
    // Reading needs no more than the folder; the rest of this record is filled from the file.
    read->directoryPath = record->directoryPath;
    ProjectStorage::LoadMetadataInfoFromDisk(*read);
    EXPECT_EQ(read->title, record->title);
    EXPECT_EQ(read->renderQuality, RenderQualityType::UltraHD);
    EXPECT_EQ(read->RoomWidth(), 3.3f);
    EXPECT_EQ(read->RoomArea(), 12.5f);
    // Comparing the second file with the first covers the fields that are not checked one by one:
    // whatever was lost in reading would be missing from the new text.
    ASSERT_TRUE(ProjectStorage::SaveMetadata(*read));
    EXPECT_EQ(read->LoadFile(ProjectStorage::MetadataFileName), text);
    // The one quality is stored as two flags. Ultra HD sets just its own and leaves the HD flag
    // False, so a reader has to look at both.
    EXPECT_TRUE(Contains(*text, "IsHdRender=\"False\" IsUltraHDRender=\"True\"")) << *text;
    // RoomArea and roomArea are two attributes, as XML tells case apart. Both hold the server's
    // area here.
    EXPECT_TRUE(Contains(*text, "RoomArea=\"12.5\" published=\"True\" roomArea=\"12.5\" roomShapeIndex=\"4w1d\""))
        << *text;
}

TEST_F(ProjectStorageTest, OneBadValueTakesItsDefaultAndIsTold) {
    const auto record = Make<ProjectData>();
    pugi::xml_document document;
    const auto metadata =
        XmlHelper::Parse(document, R"(<metadata title="T" RoomWidth="wide" RoomLength="4,5" RoomArea="NaN" roomArea="20"
        renderingStatus="done" updatedTicks="99999999999999999999" styles="Modern,x" IsHdRender="True" published="true"/>)",
                         "test");
    // The 77 is the time to fall back on. It is used below because the ticks in the text, with
    // twenty digits, do not fit into 64 bits.
    ProjectStorage::FillMetadataFromXml(*record, metadata, 77);
    EXPECT_EQ(record->title, "T");
    EXPECT_EQ(record->RoomWidth(), 0);
    // The capitalised RoomArea is not a number, but the roomArea beside it is good and gives the
    // answer.
    EXPECT_EQ(record->RoomArea(), 20);
    EXPECT_EQ(record->updated, 77);
    EXPECT_EQ(record->renderingStatus, RenderingStatus::None);
    EXPECT_EQ(record->renderQuality, RenderQualityType::FullHD);
    // Flags in the metadata count only when written as True; the lower-case true is read as false.
    EXPECT_FALSE(record->published);
    EXPECT_EQ(record->styles.size(), 1u);
    EXPECT_EQ(log.Count(Log::Channel::Error), 5);
}

TEST_F(ProjectStorageTest, ARoomTypeIsFoundInTheProject) {
    // The metadata is asked first, then the attribute of Project, then that of a Room. An empty
    // attribute on Project is an answer and ends the search, as the last case shows, while a
    // missing one does not. An unknown type counts as none, and the log tells of it only when it
    // stood in the metadata. A missing title is made of the room's name and the first five
    // characters of the folder, 1234567 giving 12345.
    const struct {
        const char *metadata, *project, *roomType, *title;
        bool isTold;
    } cases[] = {{"roomType=\"kitchens\" title=\"T\"", "<Project RoomType=\"all\"/>", "kitchens", "T", false},
                 {"title=\"T\"", "<Project RoomType=\"kitchens\"/>", "kitchens", "T", false},
                 {"roomType=\"cave\"", "<Project RoomType=\"kitchens\"/>", "kitchens", "Kitchen 12345", true},
                 {"", "<Project RoomType=\"cave\"/>", "", "Any 12345", false},
                 {"", "<Project RoomType=\"kitchens\"/>", "kitchens", "Kitchen 12345", false},
                 {"", "<Project><Room RoomType=\"kitchens\"/></Project>", "kitchens", "Kitchen 12345", false},
                 {"", "<Project RoomType=\"\"><Room RoomType=\"kitchens\"/></Project>", "", "Any 12345", false}};
    Settings::SetAppId("bedroom");  // which makes no other rooms its own
    for (const auto& each : cases) {
        EndRun();
        // The cases share one folder, so files of the case before must not be left in it.
        DeleteFileOrFolder(FolderOf("1234567"));
        Put("1234567", each.metadata, each.project);
        LogCapture own;
        const auto record = Make<ProjectData>();
        record->directoryPath = FolderOf("1234567").string();
        ProjectStorage::LoadMetadataInfoFromDisk(*record);
        EXPECT_EQ(record->roomType, each.roomType);
        EXPECT_EQ(record->title, each.title);
        // No case gives a time, so it has to come from elsewhere and must not stay 0.
        EXPECT_GT(record->updated, 0);
        EXPECT_EQ(own.Contains("Invalid roomType in project:cave"), each.isTold);
    }
    Settings::SetAppId("all");
}

TEST_F(ProjectStorageTest, AMadeUpTitleIsWrittenAsOneReadsIt) {
    Resources::Mount(Resources::HandWrittenFolder());
    I18n::SetLanguageCodeUI("he");
    Put("1234567", "", "<Project RoomType=\"kitchens\"/>");
    const auto record = Make<ProjectData>();
    record->directoryPath = FolderOf("1234567").string();
    ProjectStorage::LoadMetadataInfoFromDisk(*record);
    // The title was made while loading and is kept as text, so going back to English does not
    // change it. The language has to be reset for the tests that follow.
    I18n::SetLanguageCodeUI("en");
    EXPECT_EQ(record->title, "מטבח 12345");
}

TEST_F(ProjectStorageTest, PicturesAreScaledDownOnlyWhenTheyAreTooLarge) {
    const auto record = Record("T");
    const struct {
        int width, height;
        bool isPanorama;
        // Panoramas may be 1024 wide and other pictures 512. The sides shrink together: 1920 by
        // 1080 becomes 512 by 1080 * 512 / 1920 = 288. The tall picture is bound by its height,
        // and its width of 3 * 512 / 2000 = 0.77 must end as 1, not 0.
        int newWidth, newHeight;
    } cases[] = {{4096, 2048, true, 1024, 512},
                 {1920, 1080, false, 512, 288},
                 {400, 300, false, 400, 300},
                 {3, 2000, false, 1, 512}};
    for (const auto& each : cases) {
        record->isPanoramaRender = each.isPanorama;
        // Four bytes for each pixel, all 99. Scaling one even colour has to give the same colour,
        // so the last byte shows whether the edge was mixed with anything else.
        Texture texture(each.width, each.height, std::vector<uint8_t>(size_t(each.width * each.height * 4), 99));
        const std::string thumbnail = ProjectStorage::MakeThumbnail(texture, "as it was", record->ThumbnailMaxWidth());
        EXPECT_EQ(texture.Width(), each.newWidth);
        EXPECT_EQ(texture.Height(), each.newHeight);
        EXPECT_EQ(texture.Pixels().back(), 99);
        // A picture that is small enough is not encoded again: the text passed in comes back as it
        // was.
        EXPECT_EQ(thumbnail == "as it was", each.width == each.newWidth);
    }
    // A missing thumbnail is made from the screenshot.
    Texture large(1600, 900, std::vector<uint8_t>(1600 * 900 * 4, 200));
    record->isPanoramaRender = false;
    record->directoryPath = FolderOf("a").string();
    record->screenshot = Pictures::EncodeJpeg(large);
    ASSERT_TRUE(ProjectStorage::SaveImages(*record));
    EXPECT_EQ(Pictures::SizeOf(*ReadFile(record->UpdateThumbnail())), Vec2(512, 288));
}

TEST_F(ProjectStorageTest, OpeningTellsWhatItCantRead) {
    int refusals = 0;
    // The hook counts how often the user would be told. It refers to a local variable, so it is
    // reset before the test ends.
    ProjectStorage::ShowRevisionErrorMessageBox.Set([&] { ++refusals; });
    EXPECT_FALSE(ProjectStorage::OpenProjectFromXml("", "here"));
    EXPECT_TRUE(log.Contains("projectXml is null, projectPath: here"));
    EXPECT_FALSE(ProjectStorage::OpenProjectFromXml("<Proj", "there"));
    EXPECT_TRUE(log.Contains("Unable to open project, projectPath: there"));
    // Empty or broken text is logged only; the message to the user is kept for a project of a
    // newer revision.
    EXPECT_EQ(refusals, 0);
    EXPECT_FALSE(ProjectStorage::OpenProjectFromXml("<Project Revision=\"12\"><Building/></Project>", ""));
    EXPECT_EQ(refusals, 1);
    ProjectStorage::ShowRevisionErrorMessageBox.Reset();
    const char* derived = "<Project Revision=\"11\" ParentsId=\"a\"><Building/></Project>";
    // The id passed last joins the parents, making two of a and b. One that is already among them
    // is not added twice.
    EXPECT_EQ(ProjectStorage::OpenProjectFromXml(derived, "", "b")->parentsId.size(), 2u);
    EXPECT_EQ(ProjectStorage::OpenProjectFromXml(derived, "", "a")->parentsId.size(), 1u);
}
