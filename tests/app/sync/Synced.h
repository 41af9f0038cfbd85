#pragma once

#include <nlohmann/json.hpp>

#include "app/server/OnlineApplication.h"
#include "app/server/sync/ProjectsSyncController.h"
#include "document/storage/MyProjectsStorage.h"
#include "document/storage/NewProjectsStorage.h"
#include "engine/base/Text.h"
#include "engine/resources/Resources.h"

// What the tests of the sync do to the projects of the running application, and ask about them.
namespace app::synced {

using Status = ProjectsSyncController::SyncStatus;

inline MyProjectsStorage& Storage() { return MyProjectsStorage::Instance(); }

// An empty room, whose versions are told apart by `mark`.
inline std::string Document(const std::string& mark) {
    const auto room = Resources::Read(NewProjectsStorage::GetProject("Rectangular")->GetProjectPath());
    return Replaced(room.value_or(""), "</Project>", "<!--\"" + mark + "\"--></Project>");
}

inline std::string MarkOf(const std::string& document) {
    const size_t start = document.find("<!--\"");
    return start == std::string::npos ? "?" : document.substr(start + 5, document.find("\"-->") - start - 5);
}

// A new project, or a new version of the one of that title. The sync isn't told.
inline Ref<ProjectData> Save(const std::string& title, const std::string& mark) {
    const auto record = Make<ProjectData>();
    if (const auto before = Storage().LookupProjectDataByTitle(title)) record->directoryPath = before->directoryPath;
    record->title = title;
    record->roomType = "bedroom";
    record->project = Document(mark);
    EXPECT_TRUE(Storage().SaveProjectData(record, true, true));
    return record;
}

// "title:mark ..." of what is on the disk, sorted.
inline std::string OnDevice() {
    std::vector<std::string> all;
    for (const auto& record : Storage().GetProjects(MyProjectType::Room, {}))
        all.push_back(record->title + ":" + MarkOf(record->LoadFile(ProjectStorage::ProjectFileName).value_or("")));
    std::ranges::sort(all);
    return Join(all, " ");
}

// A whole one, after any that is under way.
inline Status Sync(Driver& driver) {
    const auto isIdle = [] { return ProjectsSyncController::Status() != Status::InProcess; };
    EXPECT_TRUE(driver.WaitFor(isIdle));
    ProjectsSyncController::Start();
    EXPECT_TRUE(driver.WaitFor(isIdle));
    return ProjectsSyncController::Status();
}

}  // namespace app::synced
