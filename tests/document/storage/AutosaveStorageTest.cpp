/*
 * Checks the life of an autosaved copy: SaveNow writes it, Open offers it, and Recover, Delete or
 * Clean ends it. A copy of an unlisted project stays out of the project list until it is
 * recovered. The tests work on the static AutosaveStorage and on a fixture that supplies the
 * records, the list and the clock.
 */
#include "document/storage/AutosaveStorage.h"

#include <set>

#include "document/storage/Folders.h"

using namespace document;

using AutosaveStorageTest = FolderTest;

TEST_F(AutosaveStorageTest, AProjectWithoutAFolderIsOfferedUntilTheUserAnswers) {
    ASSERT_TRUE(AutosaveStorage::SaveNow(Record("Work"), nullptr, false));
    for (int run = 0; run < 2; ++run) {
        const auto project = AutosaveStorage::Open();
        ASSERT_TRUE(project);
        EXPECT_EQ(project->title, "Work");
        // Without an answer, another project is begun and closed in good order.
        ASSERT_TRUE(AutosaveStorage::SaveNow(Record("Other"), nullptr, false));
        Storage().Reload();
        EXPECT_EQ(Listed(), "");
        // Clean drops the copy of Other, while Work, opened but unanswered, must be offered again
        // in the next round.
        AutosaveStorage::Clean();
    }
    const auto project = AutosaveStorage::Open();
    AutosaveStorage::Recover(*project);
    EXPECT_EQ(Listed(), "Work");
    // Recover also writes the new folder into the record it was given, so that it points at the
    // listed project.
    EXPECT_EQ(project->directoryPath, Storage().Projects()[0]->directoryPath);
    EXPECT_FALSE(AutosaveStorage::Open());
}

TEST_F(AutosaveStorageTest, SeveralCopiesWaitSideBySide) {
    for (const char* title : {"One", "Two"}) {
        ASSERT_TRUE(AutosaveStorage::SaveNow(Record(title), nullptr, false));
        AutosaveStorage::SetAside();
    }
    std::set<std::string> offered;
    while (const auto project = AutosaveStorage::Open()) {
        // A title offered twice ends the test here; otherwise a Delete without effect would keep
        // the loop going forever.
        ASSERT_TRUE(offered.insert(project->title).second);
        EXPECT_TRUE(AutosaveStorage::Delete(*project));
    }
    EXPECT_EQ(offered.size(), 2u);
    EXPECT_TRUE(ListFolders(ProjectStorage::MyProjectsPath()).empty());
}

TEST_F(AutosaveStorageTest, AListedProjectIsSavedInItsOwnFolder) {
    const auto record = Record("Listed"), later = Record("Listed");
    ASSERT_TRUE(Storage().SaveProjectData(record, true, true));
    // The shared folder is what ties the later record to the listed one.
    later->directoryPath = record->directoryPath;
    later->project = "<Project Revision=\"11\" RoomType=\"all\"><Building/></Project>";
    now += 5;
    ASSERT_TRUE(AutosaveStorage::SaveNow(later, nullptr, false));
    // The save reaches the record already in the list, whose time moves to the advanced clock.
    EXPECT_EQ(record->updated, now);
    EXPECT_EQ(AutosaveStorage::Open()->directoryPath, record->directoryPath);
    AutosaveStorage::Delete(*AutosaveStorage::Open());
    EXPECT_TRUE(AutosaveStorage::AutosaveProjectDirPath().empty());
    // Deleting the copy leaves the project itself, which already holds the later text.
    EXPECT_EQ(ReadFile(record->GetProjectPath()), later->project);
}

TEST_F(AutosaveStorageTest, WhoGoesOnWithADeletedProjectKeepsTheirWorkWhenTheServerHearsOfTheDeletion) {
    MyProjectsStorage::SyncAllowed.Set([] { return true; });
    const auto deleted = Record("Work"), later = Record("Work");
    deleted->remoteId = "7";
    ASSERT_TRUE(Storage().SaveProjectData(deleted, true, true));
    later->directoryPath = deleted->directoryPath;
    // The project has a remote id and sync is allowed, so the deletion comes in two calls: false
    // now, and true once the server has heard. The save between them must survive the second.
    Storage().DeleteProjectData(deleted, false);
    EXPECT_TRUE(AutosaveStorage::SaveNow(later, nullptr, false));
    Storage().DeleteProjectData(deleted, true);
    MyProjectsStorage::SyncAllowed.Reset();
    const auto project = AutosaveStorage::Open();
    ASSERT_TRUE(project);
    EXPECT_EQ(project->title, "Work");
}

TEST_F(AutosaveStorageTest, AFailedWriteKeepsTheCopyBefore) {
    ASSERT_TRUE(AutosaveStorage::SaveNow(Record("Work"), nullptr, false));
    const auto next = Record("Next");
    // An empty text makes SaveNow fail, unlike a blank one, which is saved and refused on opening.
    next->project.clear();
    EXPECT_FALSE(AutosaveStorage::SaveNow(next, nullptr, false));
    EXPECT_EQ(AutosaveStorage::Open()->title, "Work");
}

TEST_F(AutosaveStorageTest, WhatThisVersionCantReadBecomesAnOrdinaryProject) {
    int refusals = 0;
    ProjectStorage::ShowRevisionErrorMessageBox.Set([&] { ++refusals; });
    const auto record = Record("From tomorrow");
    // Revision 12 is above the current 11, and the second text is broken XML. Open returns nothing
    // for both, and the copies end up among the ordinary projects.
    for (const char* text : {"<Project Revision=\"12\"><Building/></Project>", "<Project"}) {
        record->project = text;
        ASSERT_TRUE(AutosaveStorage::SaveNow(record, nullptr, false));
        EXPECT_FALSE(AutosaveStorage::Open());
        EXPECT_FALSE(AutosaveStorage::Open());
    }
    // Two texts, opened twice each, show the message just once in total.
    EXPECT_EQ(refusals, 1);
    EXPECT_EQ(Listed(), "From tomorrow From tomorrow");
    // The hook refers to a local counter and must not outlive it.
    ProjectStorage::ShowRevisionErrorMessageBox.Reset();
    record->project = " \n";
    ASSERT_TRUE(AutosaveStorage::SaveNow(record, nullptr, false));
    EXPECT_FALSE(AutosaveStorage::Open());
    EXPECT_TRUE(log.Contains("Autosave Project is empty"));
    EXPECT_FALSE(FolderExists(AutosaveStorage::StaticAutosaveProjectDirPath()));
}
