#include "document/storage/AutosaveStorage.h"

#include "document/storage/Folders.h"

using namespace document;

using AutosaveStorageTest = FolderTest;

TEST_F(AutosaveStorageTest, AProjectWithoutAFolderIsOfferedUntilTheUserAnswers) {
    ASSERT_TRUE(AutosaveStorage::SaveNow(Record("Work"), nullptr, false));
    Storage().Reload();
    EXPECT_EQ(Listed(), "");
    for (int run = 0; run < 2; ++run) {
        const auto project = AutosaveStorage::Open();
        ASSERT_TRUE(project);
        EXPECT_EQ(project->title, "Work");
        EXPECT_EQ(project->directoryPath, "");
        AutosaveStorage::Clean();  // the application is paused while the question stands
    }
    AutosaveStorage::Answer(true);
    EXPECT_TRUE(FolderExists(AutosaveStorage::StaticAutosaveProjectDirPath()));
    AutosaveStorage::Clean();
    EXPECT_FALSE(FolderExists(AutosaveStorage::StaticAutosaveProjectDirPath()));
    EXPECT_FALSE(AutosaveStorage::Open());
}

TEST_F(AutosaveStorageTest, AListedProjectIsSavedInItsOwnFolder) {
    const auto record = Record("Listed"), later = Record("Listed");
    ASSERT_TRUE(Storage().SaveProjectData(record, true, true));
    later->directoryPath = record->directoryPath;
    later->project = "<Project Revision=\"11\" RoomType=\"all\"><Building/></Project>";
    now += 5;
    ASSERT_TRUE(AutosaveStorage::SaveNow(later, nullptr, false));
    EXPECT_EQ(record->updated, now);
    EXPECT_EQ(AutosaveStorage::Open()->directoryPath, record->directoryPath);
    AutosaveStorage::Answer(false);
    EXPECT_TRUE(AutosaveStorage::AutosaveProjectDirPath().empty());
    EXPECT_EQ(ReadFile(record->GetProjectPath()), later->project);
}

TEST_F(AutosaveStorageTest, AFailedWriteKeepsTheCopyBefore) {
    ASSERT_TRUE(AutosaveStorage::SaveNow(Record("Work"), nullptr, false));
    const auto next = Record("Next");
    next->project.clear();
    EXPECT_FALSE(AutosaveStorage::SaveNow(next, nullptr, false));
    EXPECT_EQ(AutosaveStorage::Open()->title, "Work");
}

TEST_F(AutosaveStorageTest, WhatThisVersionCantReadBecomesAnOrdinaryProject) {
    int refusals = 0;
    ProjectStorage::ShowRevisionErrorMessageBox.Set([&] { ++refusals; });
    const auto record = Record("From tomorrow");
    for (const char* text : {"<Project Revision=\"12\"><Building/></Project>", "<Project"}) {
        record->project = text;
        ASSERT_TRUE(AutosaveStorage::SaveNow(record, nullptr, false));
        EXPECT_FALSE(AutosaveStorage::Open());
        EXPECT_FALSE(AutosaveStorage::Open());
    }
    EXPECT_EQ(refusals, 1);
    EXPECT_EQ(Listed(), "From tomorrow From tomorrow");
    ProjectStorage::ShowRevisionErrorMessageBox.Reset();
    record->project = " \n";
    ASSERT_TRUE(AutosaveStorage::SaveNow(record, nullptr, false));
    EXPECT_FALSE(AutosaveStorage::Open());
    EXPECT_TRUE(log.Contains("Autosave Project is empty"));
    EXPECT_FALSE(FolderExists(AutosaveStorage::StaticAutosaveProjectDirPath()));
}
