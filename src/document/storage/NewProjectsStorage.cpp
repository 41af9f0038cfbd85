/*
 * Builds one record per packaged template on the first call and answers each lookup from that map,
 * so the same name gives the same shared record.
 */
#include "document/storage/NewProjectsStorage.h"

#include <map>

#include "document/storage/ProjectStorage.h"

namespace document {

Ref<ProjectData> NewProjectsStorage::GetProject(std::string_view name) {
    static const auto* projects = [] {
        auto* all = new std::map<std::string_view, Ref<ProjectData>>();
        for (const std::string_view each : AllProjectNames) {
            const auto record = Make<ProjectData>();
            record->directoryPath = "NewProjects/" + std::string(each);
            ProjectStorage::LoadMetadataInfoFromAssets(*record);
            // Set after the metadata is loaded, so that the template's name wins over any id
            // stored there.
            record->remoteId = each;
            all->emplace(each, record);
        }
        return all;
    }();
    const auto found = projects->find(name);
    return found == projects->end() ? nullptr : found->second;
}

}  // namespace document
