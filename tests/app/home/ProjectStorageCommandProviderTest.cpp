/*
 * Runs the command that turns navigation parameters into a list to show, which answers through a
 * callback and also stores its list back in the parameters. Projects are written to disk and
 * loaded into the storage first, so that their ids can be looked up.
 */
#include "app/home/ProjectStorageCommandProvider.h"

#include <gtest/gtest.h>

#include "app/home/ProjectLists.h"
#include "document/storage/MyProjectsStorage.h"
#include "engine/base/Files.h"

using namespace app;

namespace {

struct List : Object {
    std::string id;
    explicit List(std::string id) : id(std::move(id)) {}
};

}  // namespace

TEST(ProjectStorageCommandProvider, LeadsFromParametersToAList) {
    const TemporaryFolder folder;
    SetFolders(folder / "data", folder / "cache");
    // The status names the folder and also fills the metadata attribute, giving one project in
    // each state.
    for (const char* status : {"None", "Complete"}) {
        const Path mine = ProjectStorage::MyProjectsPath() / status;
        WriteFile(mine / ProjectStorage::MetadataFileName, Concat("<metadata renderingStatus='", status, "'/>"));
        WriteFile(mine / ProjectStorage::ProjectFileName, "<Project/>");
    }
    MyProjectsStorage::Instance().Reload();
    using Provider = ProjectStorageCommandProvider;

    Ref<Object> found;
    std::string error;
    const auto ask = [&](std::map<std::string, std::any> values) {
        const auto parameters = std::make_shared<std::map<std::string, std::any>>(std::move(values));
        Provider::CreateProjectCommand(parameters,
                                       [&](Ref<Object> list, const std::string& text) { found = list, error = text; });
        return parameters;
    };
    const Ref<Object> known = Make<List>("known");
    // A list already stored under "command" is handed back as it is, although an id is given too.
    ask({{"command", known}, {"id", std::string("7")}});
    EXPECT_EQ(found, known);
    // A missing id, an empty one and one of the wrong type (an int instead of a string) all end in
    // the same error and no list.
    for (const auto& values : {std::map<std::string, std::any>(), {{"id", std::string()}}, {{"id", 5}}}) {
        ask(values);
        EXPECT_EQ(found, nullptr);
        EXPECT_EQ(error, "#ErrorNavigating404");
    }

    for (const auto& record : MyProjectsStorage::Instance().Projects()) {
        const auto parameters = ask({{"id", record->Id()}});
        EXPECT_EQ(GetValue<Ref<Object>>(parameters, "command"), found);
        const auto list = found.As<MyProjectList>();
        ASSERT_TRUE(list);
        EXPECT_EQ(list->ShowSnapshots(), record->IsPhoto());
        EXPECT_EQ(list->SelectedItem().As<MyProjectsGalleryItem>()->project, record);
        list->Dispose();
    }
    // Undoes the redirection, as the temporary folder goes away with the test.
    SetFolders({}, {});
}
