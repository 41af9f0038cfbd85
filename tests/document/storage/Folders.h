/*
 * Runs storage tests on real files in a temporary folder that each test has to itself. The
 * constructor points the singletons there, and the helpers either write project folders behind the
 * storage's back or prepare records to save through it. What Put writes shows up in Listed only
 * after Storage().Reload().
 */
#pragma once

#include "document/core/Settings.h"
#include "document/storage/AutosaveStorage.h"
#include "document/storage/Documents.h"
#include "document/storage/MyProjectsStorage.h"
#include "engine/base/Clock.h"
#include "engine/resources/Resources.h"

namespace document {

// A data folder of its own, a table of three room types, and a clock that stands still.
class FolderTest : public DocumentTest {
protected:
    FolderTest() {
        SetFolders(folder / "data", folder / "cache");
        WriteFile(
            folder / "package/Gui/Icons2/RoomBuilder/roombuilder.xml",
            R"(<Item><RoomTypes><RoomType name="all" title="Home" sizes="1,2"/><RoomType name="kitchens" title="Kitchen" sizes="1,2"/>
                     <RoomType name="" title="Any" sizes="1,2"/></RoomTypes></Item>)");
        // The package is written before it is mounted, and the storage reloads last, when folders,
        // resources, settings and clock are all in place.
        Resources::UnmountAll();
        Resources::Mount(folder / "package");
        Settings::Clean();
        // Reads the member at every call, so a test moves time on by changing now.
        Clock::SetUtcNow([this] { return now; });
        MyProjectsStorage::Instance().Reload();
    }
    // This body runs before the members are destroyed, so the clock lets go of its pointer to this
    // object while now still exists.
    ~FolderTest() override {
        Clock::SetUtcNow({});
        SetFolders({}, {});
    }

    static MyProjectsStorage& Storage() { return MyProjectsStorage::Instance(); }
    static Path FolderOf(const char* name) { return ProjectStorage::MyProjectsPath() / name; }

    // A folder as another run left it.
    void Put(const char* name, const std::string& metadata,
             const std::string& project = "<Project RoomType=\"kitchens\"/>") {
        // An empty text leaves that file out, and a file already there stays as it is.
        if (!metadata.empty())
            WriteFile(FolderOf(name) / ProjectStorage::MetadataFileName, "<metadata " + metadata + "/>");
        if (!project.empty()) WriteFile(FolderOf(name) / ProjectStorage::ProjectFileName, project);
    }
    // Titles in the list's order; deleted ones in brackets.
    static std::string Listed() {
        std::string titles;
        for (const auto& record : Storage().Projects())
            titles += (titles.empty() ? "" : " ") + (record->isDeleted ? "(" + record->title + ")" : record->title);
        return titles;
    }
    // Folder and server id are not set here; a test that needs them fills them in.
    Ref<ProjectData> Record(const std::string& title) {
        auto record = Make<ProjectData>();
        record->title = title;
        record->roomType = "kitchens";
        record->project = "<Project Revision=\"11\" RoomType=\"kitchens\"><Building/></Project>";
        return record;
    }

    TemporaryFolder folder;
    // Counted in ticks, so adding 10 is far less than a second, yet enough to order two saves.
    int64_t now = Clock::Join({2024, 5, 1});
};

}  // namespace document
