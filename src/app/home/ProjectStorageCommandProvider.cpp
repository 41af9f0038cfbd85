/*
 * Finds the list that a project's details are shown in. A list passed along is used as it is;
 * otherwise the id is looked up among this device's projects, and failing that in an online list
 * made for this one id. The first two ways answer before the call returns, the online one later,
 * so callers must cope with both.
 */
#include "app/home/ProjectStorageCommandProvider.h"

#include "app/gallery/data/OnlineProjectList.h"
#include "app/home/ProjectLists.h"
#include "app/server/api/ServerApi.h"
#include "document/core/ErrorHelper.h"
#include "document/storage/MyProjectsStorage.h"

namespace app {

namespace {

// My projects, or my photos when the record is a finished one.
Ref<MyProjectList> ListAround(const Ref<ProjectData>& record) {
    const auto list = Make<MyProjectList>(record->renderingStatus == RenderingStatus::Complete);
    Ref<GalleryItem> found;
    for (const auto& item : list->Items())
        if (const auto card = item.As<MyProjectsGalleryItem>(); card && card->project == record) found = item;
    if (!found) ErrorHelper::LogError("render project not found");
    // The qualified name calls ListCommand's own version, past any override. If nothing was found,
    // the list is still returned, with no selection.
    list->ListCommand::SetSelectedItem(found);
    return list;
}

}  // namespace

void ProjectStorageCommandProvider::CreateProjectCommand(const Parameters& parameters, Answer answer) {
    if (parameters && parameters->contains("command")) {
        // The pointer form of any_cast gives null for a different type instead of throwing. The
        // value must be stored as exactly Ref<Object>; a Ref to a derived class wouldn't match.
        const auto* list = std::any_cast<Ref<Object>>(&parameters->at("command"));
        return answer(list ? *list : nullptr, "");
    }
    const std::string id = GetText(parameters, "id");
    if (id.empty()) return answer(nullptr, "#ErrorNavigating404");
    CreateProjectCommand(id, [parameters, answer](Ref<Object> list, const std::string& error) {
        // Opening again with the same parameters then takes the branch above and skips the search.
        if (list) (*parameters)["command"] = list;
        answer(list, error);
    });
}

void ProjectStorageCommandProvider::CreateProjectCommand(const std::string& projectId, Answer answer) {
    const Ref<ProjectData> mine = MyProjectsStorage::Instance().GetProjectById(projectId);
    // A photo that hasn't come yet is in no list of this device.
    const bool isThere = mine && !mine->isDeleted && mine->renderingStatus != RenderingStatus::Pending;
    if (isThere) return answer(ListAround(mine), "");
    const auto list = Make<OnlineProjectList>(std::vector{projectId});
    list->Shown();
    // The callback's Ref keeps the list alive while it loads. After a failure nobody takes the
    // list over, so it is disposed of here.
    StartRoutine(ServerApi::Host(), list->WaitUntilLoad([list, answer](OnlineProjectList::LoadStatusTypes status) {
        if (status != OnlineProjectList::LoadStatusTypes::Ready || list->Items().empty()) {
            list->Dispose();
            return answer(nullptr, "");
        }
        list->ListCommand::SetSelectedItem(list->Items().front());  // also while the first screen is coming
        answer(list, "");
    }));
}

}  // namespace app
