#include "app/home/ProjectStorageCommandProvider.h"

#include "document/storage/MyProjectsStorage.h"

namespace app {

void ProjectStorageCommandProvider::CreateProjectCommand(const Parameters& parameters, Answer answer) {
    if (parameters && parameters->contains("command")) {
        const auto* list = std::any_cast<Ref<Object>>(&parameters->at("command"));
        return answer(list ? *list : nullptr, "");
    }
    const std::string id = GetText(parameters, "id");
    if (id.empty()) return answer(nullptr, "#ErrorNavigating404");
    CreateProjectCommand(id, [parameters, answer](Ref<Object> list, const std::string& error) {
        if (list) (*parameters)["command"] = list;
        answer(list, error);
    });
}

void ProjectStorageCommandProvider::CreateProjectCommand(const std::string& projectId, Answer answer) {
    const Ref<ProjectData> mine = MyProjectsStorage::Instance().GetProjectById(projectId);
    if (mine && !mine->isDeleted) return answer(MyProjectList(mine), "");
    OnlineProjectList(projectId, [answer](Ref<Object> list) { answer(list, ""); });
}

}  // namespace app
