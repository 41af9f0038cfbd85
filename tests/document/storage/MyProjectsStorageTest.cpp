/*
 * Checks how the storage lists, saves, copies and deletes projects, using real folders on disk.
 * Tests either lay out folders by hand and call Reload, or save records and then look at the list,
 * the files or both. The Save routine goes on over several frames, so tests that start it run
 * Frame::Run before they look at the outcome. Session plays the editor's part in those.
 */
#include "document/storage/MyProjectsStorage.h"

#include <fstream>

#include "document/core/CacheProvider.h"
#include "document/core/RunAsync.h"
#include "document/storage/Folders.h"
#include "engine/base/Frame.h"

using namespace document;

using MyProjectsStorageTest = FolderTest;

namespace {

// An editor that holds one project and takes its pictures a frame later.
class Session final : public IProjectSession {
public:
    explicit Session(Ref<ProjectData> record) : record(record) {}
    // Makes a new record each time and gives it the current path, so that a later save finds the
    // folder of an earlier one.
    Ref<ProjectData> CreateProjectData() override {
        auto copy = Make<ProjectData>();
        copy->title = record->title, copy->roomType = record->roomType, copy->project = record->project;
        copy->directoryPath = path;
        return copy;
    }
    bool IsModified() const override { return isModified; }
    void SetIsModified(bool value) override { isModified = value; }
    void SetDirectoryPath(const std::string& value) override { path = value; }
    void TakeShot(std::function<void(Ref<Texture>)> callback, bool) override {
        // Captures by value, because the callback parameter is gone by the time the task runs.
        RunAsync([=] { callback(Texture::Of({})); });
    }

    Ref<ProjectData> record;
    std::string path;
    // Starts as true, so that a test can tell whether a save has cleared it.
    bool isModified = true;
};

}  // namespace

TEST_F(MyProjectsStorageTest, WhatWasChangedStandsFirst) {
    for (const char* title : {"Old", "New"}) {
        const auto record = Record(title);
        // The clock stands still, so one tick more is what puts "New" ahead.
        record->updated = Clock::UtcNow() + (title[0] == 'N' ? 1 : 0);
        ASSERT_TRUE(Storage().SaveProjectData(record, false, false));
    }
    const auto old = Storage().LookupProjectDataByTitle("Old");
    ASSERT_NE(Storage().Projects()[0], old);
    old->updated += 5 * Clock::kTicksPerSecond;
    // Changing the time alone doesn't move a record. Old is still at index 1 here, which is why
    // that one is handed over.
    Storage().Resort(Storage().Projects()[1]);
    EXPECT_EQ(Storage().Projects()[0], old);
    EXPECT_EQ(Storage().Projects().size(), 2u);
}

TEST_F(MyProjectsStorageTest, ListsNewestFirstAndNeverLosesAProject) {
    Put("1-old", "title=\"Old\" updatedTicks=\"100\"");
    // A width that isn't a number must not cost the record its place in the list.
    Put("2-new", "title=\"New\" updatedTicks=\"300\" RoomWidth=\"wide\"");
    Put("3-same", "title=\"Same\" updatedTicks=\"300\"");
    // Deleted with a server id it stays as a marker; the next one has no id, and its folder is
    // removed.
    Put("4-gone", "title=\"Gone\" id=\"5\" updatedTicks=\"400\" deleted=\"True\"", "");
    Put("5-rubbish", "title=\"Rubbish\" deleted=\"True\"", "");
    WriteFile(FolderOf("6-damaged") / ProjectStorage::MetadataFileName, "<metadata title=");
    // Empty metadata keeps the damaged file from the line above and only adds the document.
    Put("6-damaged", "");
    Put("7-interrupted", "title=\"Interrupted\" updatedTicks=\"200\"", "");
    // The document exists only under its temporary name; reloading has to bring it to its proper
    // one.
    WriteFile(FolderOf("7-interrupted") / "tmp_project.kveproj", "<Project RoomType=\"all\"/>");
    Put("8-halfway", "title=\"Halfway\" updatedTicks=\"150\"");
    WriteFile(FolderOf("8-halfway") / "project.kveproj.aB3dE6.unfinished", "<Project");
    WriteFile(FolderOf("9-backup") / "deep" / ProjectStorage::ProjectFileName, "<Project/>");
    // Has metadata and a document like any project, yet must not be listed.
    Put("_autosave", "title=\"Autosave\"");
    Storage().Reload();
    // The damaged record gets its name from the room type's title and the first five characters of
    // its folder, "6-dam". Same and New share the time 300, then come 200, 150 and 100. Gone
    // stands last in spite of its 400, as it is deleted.
    EXPECT_EQ(Listed(), "Kitchen 6-dam Same New Interrupted Halfway Old (Gone)");
    EXPECT_FALSE(FolderExists(FolderOf("5-rubbish")));
    EXPECT_TRUE(FolderExists(FolderOf("9-backup")));
    // Three files were there; the unfinished one is gone and the project's own two remain.
    EXPECT_EQ(ListFiles(FolderOf("8-halfway")).size(), 2u);
    EXPECT_TRUE(FileExists(FolderOf("7-interrupted") / ProjectStorage::ProjectFileName));
}

// A drive that is still fetching it, a backup that is half restored, a file that somebody has renamed.
TEST_F(MyProjectsStorageTest, AFolderThatLacksItsDocumentIsLeftAsItIs) {
    Put("fetched", "title=\"Loft\" id=\"7\"", "");
    WriteFile(FolderOf("fetched") / ProjectStorage::ScreenshotFileName, "picture");
    ASSERT_TRUE(Storage().SaveProjectData(Record("Cabin"), true, true));
    DeleteFileOrFolder(Storage().Projects()[0]->GetProjectPath());  // its metadata came first
    Put("of an older version", "title=\"Barn\" id=\"8\"", "");
    Put("renamed", "title=\"Shed\"", "");
    WriteFile(FolderOf("renamed") / "project-old.kveproj", "<Project/>");
    WriteFile(FolderOf("own") / "holidays.zip", "zip");
    Storage().Reload();
    // Not even a title in brackets may appear, since that would mark the project as deleted.
    EXPECT_EQ(Listed(), "") << "and no order to delete it elsewhere";
    // Two files in "fetched", one left of Cabin, one in the older folder, two in "renamed" and one
    // in "own" make seven.
    EXPECT_EQ(ListFiles(ProjectStorage::MyProjectsPath(), true).size(), 7u);

    WriteFile(FolderOf("fetched") / ProjectStorage::ProjectFileName, "<Project/>");
    Storage().Reload();
    EXPECT_EQ(Listed(), "Loft");
    WriteFile(FolderOf("fetched") / "holidays.zip", "zip");
    Storage().Delete(Storage().Projects()[0], true);
    // Of four files one is left: the storage takes its own three and spares the archive that it
    // doesn't know.
    EXPECT_EQ(ListFiles(FolderOf("fetched")).size(), 1u);
}

TEST_F(MyProjectsStorageTest, ListingWritesNothing) {
    // An attribute that the storage doesn't know would be lost if listing wrote the file anew, and
    // the comparison below would show it.
    const std::string metadata = "<metadata title=\"T\" colour=\"of a newer version\"/>";
    Put("a", "");
    WriteFile(FolderOf("a") / ProjectStorage::MetadataFileName, metadata);
    Storage().Reload();
    EXPECT_EQ(Listed(), "T");
    EXPECT_EQ(ReadFile(FolderOf("a") / ProjectStorage::MetadataFileName), metadata);
}

TEST_F(MyProjectsStorageTest, TheNewestRoomKeepsASharedServerId) {
    Put("a", "title=\"Old\" id=\"1\" updatedTicks=\"1000000000\"");
    Put("b", "title=\"New\" id=\"1\" updatedTicks=\"3000000000\"");
    Put("c", "title=\"Room\" id=\"2\" updatedTicks=\"2000000000\"");
    Put("d", "title=\"Render\" id=\"2\" renderingStatus=\"Complete\" updatedTicks=\"500000000\"");
    // The second reading has to come to the same answer as the first.
    for (int times = 0; times < 2; ++times) {
        Storage().Reload();
        std::string ids;
        for (const auto& record : Storage().Projects()) ids += record->title + record->remoteId + " ";
        // Of the two rooms with id 1 the newer keeps it. Between a room and a finished render with
        // id 2 the render keeps it, though it is the older one.
        EXPECT_EQ(ids, "New1 Room Old Render2 ");
    }
}

TEST_F(MyProjectsStorageTest, StoresRecordsInPlaceOrAsNewOnes) {
    std::string changes;
    const auto subscription =
        Storage().Changed.Subscribe([&](const Ref<ProjectData>& record) { changes += record->title + " "; });
    const auto first = Record("First"), second = Record("Second"), newer = Record("First, newer");
    first->remoteId = "7";
    ASSERT_TRUE(Storage().SaveProjectData(first, true, true));
    // Without a later time the order of the two saves couldn't be told from the list.
    now += 10;
    ASSERT_TRUE(Storage().SaveProjectData(second, true, true));
    EXPECT_EQ(Listed(), "Second First");
    now += 10;
    // The shared folder is what makes this save replace First instead of adding a third project.
    newer->directoryPath = first->directoryPath;
    ASSERT_TRUE(Storage().SaveProjectData(newer, true, true));
    EXPECT_EQ(Listed(), "First, newer Second");
    // The new record came without a server id and takes over that of the record it replaces.
    EXPECT_EQ(newer->remoteId, "7");
    // Three saves, but two notices: the one in place isn't announced.
    EXPECT_EQ(changes, "First Second ");
    Storage().Reload();
    EXPECT_EQ(Listed(), "First, newer Second");
    // A clone gets a free title and no id, or the server would take it for the same project.
    const auto copy = Storage().GetProjectById("7")->Clone();
    EXPECT_EQ(copy->title, "First, newer 1");
    EXPECT_TRUE(copy->Id().empty());
    EXPECT_EQ(copy->project, newer->project);
}

TEST_F(MyProjectsStorageTest, AFailedSaveIsToldAndChangesNothing) {
    ASSERT_TRUE(Storage().SaveProjectData(Record("Safe"), true, true));
    const auto session = Make<Session>(Record("Work"));
    // A file stands where the projects' folder should be.
    RenameFile(ProjectStorage::MyProjectsPath(), folder / "aside");
    // No folder can be made under a plain file, so the save fails whatever rights the user running
    // the test has.
    WriteFile(ProjectStorage::MyProjectsPath(), "");
    // Tells a callback that never came, which leaves it empty, from one that came with a null
    // record.
    std::optional<Ref<ProjectData>> answer;
    const auto save = [&] {
        answer.reset();
        StartRoutine(RoutineHost(),
                     Storage().Save(session, false, false, [&](Ref<ProjectData> saved) { answer = saved; }));
        // The picture arrives a frame after it is asked for, and the routine needs further frames
        // to finish; ten leave some to spare.
        for (int i = 0; i < 10; ++i) Frame::Run();
    };
    save();
    ASSERT_TRUE(answer);
    EXPECT_FALSE(*answer);
    // After a failure the session must still count as changed and have no folder, so that the
    // user's work isn't taken for saved.
    EXPECT_TRUE(session->isModified);
    EXPECT_EQ(session->path, "");
    EXPECT_EQ(Listed(), "Safe");

    DeleteFileOrFolder(ProjectStorage::MyProjectsPath());
    RenameFile(folder / "aside", ProjectStorage::MyProjectsPath());
    // The same session succeeds once the folder is back, so the failure has left nothing behind
    // that blocks it.
    save();
    ASSERT_TRUE(*answer);
    EXPECT_FALSE(session->isModified);
    EXPECT_EQ(session->path, (*answer)->directoryPath);
    EXPECT_EQ(Storage().Projects().size(), 2u);
}

TEST_F(MyProjectsStorageTest, ACopyOfARoomThatWasNeverSavedHasATitleOfItsOwn) {
    const auto session = Make<Session>(Record("Kitchen"));
    // Two copies, then the project itself. The copies take "Kitchen 1" and "Kitchen 2" although
    // "Kitchen" is still free, which leaves that title to the original.
    for (const bool isCopy : {true, true, false}) {
        now += 10;
        StartRoutine(RoutineHost(), Storage().Save(session, isCopy, false, nullptr));
        for (int i = 0; i < 10; ++i) Frame::Run();
    }
    EXPECT_EQ(Listed(), "Kitchen Kitchen 2 Kitchen 1");
}

TEST_F(MyProjectsStorageTest, APhotoIsCalledLikeItsProject) {
    const auto session = Make<Session>(Record("Flat 7"));
    Ref<ProjectData> photo;
    StartRoutine(RoutineHost(), Storage().Save(session, false, true, [&](Ref<ProjectData> saved) { photo = saved; }));
    for (int i = 0; i < 10; ++i) Frame::Run();
    ASSERT_TRUE(photo);
    // The title stays as it is, with its number; no free one is looked for.
    EXPECT_EQ(photo->title, "Flat 7");
}

TEST_F(MyProjectsStorageTest, DeletingLeavesAMarkerUntilTheServerKnows) {
    MyProjectsStorage::SyncAllowed.Set([] { return true; });
    const auto record = Record("Kitchen 2");
    record->remoteId = "9";
    ASSERT_TRUE(Storage().SaveProjectData(record, true, true));
    ASSERT_TRUE(Storage().SaveProjectData(Record("Other"), true, true));
    Storage().Delete(record, false);
    // The deleted record moves behind the others, though it still belongs to the list.
    EXPECT_EQ(Listed(), "Other (Kitchen 2)");
    // The document is gone and a single file stays as the marker.
    EXPECT_EQ(ListFiles(record->directoryPath).size(), 1u);
    EXPECT_EQ(Storage().GetProjects(MyProjectType::Room, {}).size(), 1u);
    MyProjectsStorage::SyncAllowed.Reset();  // signed out: the server still has to be told one day
    Storage().Reload();
    EXPECT_EQ(Listed(), "Other (Kitchen 2)");
    // Index 1 is the marker. With true the folder goes as well, and nothing is kept for the
    // server.
    Storage().Delete(Storage().Projects()[1], true);
    EXPECT_EQ(Listed(), "Other");
    EXPECT_FALSE(FolderExists(record->directoryPath));
}

TEST_F(MyProjectsStorageTest, FindsFreeTitles) {
    ASSERT_TRUE(Storage().SaveProjectData(Record("Kitchen"), true, true));
    ASSERT_TRUE(Storage().SaveProjectData(Record("Kitchen 2"), true, true));
    // Trailing numbers are cut off before a free one is sought. "Kitchen 2" becomes "Kitchen",
    // which is taken, so 1 is the first free number. "Hall 3 4" loses both numbers, and where
    // nothing is left the title is "Room".
    for (const auto& [wanted, free] :
         {std::pair("Kitchen 2", "Kitchen 1"), {"Hall 3 4", "Hall"}, {" 12 ", "Room"}, {"", "Room"}})
        EXPECT_EQ(Storage().GetAvailableProjectTitle(wanted), free);
}

TEST_F(MyProjectsStorageTest, FiltersByKindAndRoomType) {
    for (const auto& [title, type, status] : {std::tuple("a", "kitchens", "None"),
                                              {"b", "all", "None"},
                                              {"c", "kitchens", "Pending"},
                                              {"d", "all", "Complete"}})
        Put(title, std::string("title=\"") + title + "\" roomType=\"" + type + "\" renderingStatus=\"" + status +
                       "\" updatedTicks=\"1\"");
    Storage().Reload();
    const auto titles = [&](MyProjectType type, std::optional<std::string> roomType) {
        std::string all;
        // Puts each title in front, which turns the list's order round: "ab" means that b stands
        // before a. All four have the same time.
        for (const auto& record : Storage().GetProjects(type, roomType)) all = record->title + all;
        return all;
    };
    EXPECT_EQ(titles(MyProjectType::Room, {}), "ab");
    EXPECT_EQ(titles(MyProjectType::Room, "kitchens"), "a");
    // An empty room type finds no rooms, while for renders it finds those of every type, as the
    // next line shows.
    EXPECT_EQ(titles(MyProjectType::Room, ""), "");
    EXPECT_EQ(titles(MyProjectType::PendingAndCompletedRender, ""), "cd");
    // c has the room type but is still pending, and d is complete but of another type.
    EXPECT_EQ(titles(MyProjectType::Render, "kitchens"), "");
    EXPECT_EQ(Storage().GetLastProject(MyProjectType::Render)->title, "d");
    // Counts a alone; c is a kitchen too, but its status is Pending.
    EXPECT_EQ(Storage().GetProjectsUpdatedByType("kitchens", RenderingStatus::None), 1);
}

TEST_F(MyProjectsStorageTest, NoDamagedByteOfTheMetadataCostsTitleOrServerId) {
    const auto record = Record("Küche & Bad");
    record->remoteId = "5f3a";
    ASSERT_TRUE(Storage().SaveProjectData(record, true, true));
    const Path file = record->GetMetadataPath();
    const std::string whole = ReadFile(file).value();
    // Searches for the first word only, because the ampersand is escaped in the file.
    const size_t id = whole.find("5f3a"), title = whole.find("Küche"), titleEnd = whole.find('"', title);
    // Tries each byte until 25 past the title's end, then every seventh, which keeps the number of
    // reloads down.
    for (size_t at = 0; at < whole.size(); at += at < titleEnd + 25 ? 1 : 7) {
        // Damage inside the two values themselves can't be undone, so those bytes are passed over.
        if ((at >= id && at < id + 4) || (at >= title && at < titleEnd)) continue;
        // The byte is removed, replaced by a letter, or replaced by one that never occurs in
        // UTF-8.
        for (const char* instead : {"", "x", "\xFF"}) {
            const std::string damaged = std::string(whole).replace(at, 1, instead);
            // The temporary stream closes at the end of the statement, so Reload finds the file
            // complete.
            std::ofstream(file) << damaged;
            Storage().Reload();
            // If the record were missing, at() would throw instead of reading past the end.
            const ProjectData& read = *Storage().Projects().at(0);
            // What took the place of a quote can't be told from the value.
            const bool isExact = whole[at] != '"' || !*instead;
            EXPECT_TRUE(isExact ? read.title == "Küche & Bad" : Contains(read.title, "Küche & Bad")) << damaged;
            EXPECT_TRUE(isExact ? read.remoteId == "5f3a" : Contains(read.remoteId, "5f3a")) << damaged;
            // Reading metadata that is damaged before the title's end must leave the file as it
            // was found.
            if (at < titleEnd) EXPECT_EQ(ReadFile(file), damaged);
        }
    }
}

TEST_F(MyProjectsStorageTest, ASaveThatCantKeepTheUsersPictureHasFailed) {
    ASSERT_TRUE(CacheProvider::SaveItem("[custom]cat.jpg", "bytes", false));
    DeleteFileOrFolder(DataFolder() / "Cache");
    // A file in the folder's place keeps the cache from being created again, so the picture can
    // neither be found nor stored.
    WriteFile(DataFolder() / "Cache", "in the way");
    const auto record = Record("With a picture");
    record->project = R"(<Project><Material TexturePath="[custom]cat.jpg"/></Project>)";
    EXPECT_FALSE(Storage().SaveProjectData(record, true, true));
    Storage().Reload();
    // Read afresh from disk, so a half-written project left by the failed save would show up here.
    EXPECT_EQ(Listed(), "");
}
