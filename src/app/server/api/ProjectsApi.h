#pragma once

#include <functional>
#include <string>

#include "app/server/api/ExportParameters.h"
#include "document/storage/ProjectStorage.h"
#include "engine/net/WebRequest.h"

namespace app {

// Projects on their way to the backend, and what it made of them. One form carries a project, and its type says what
// for: a photo to be drawn, a copy for a link, or the user's own copy.
//
// Of `success` and `failed` exactly one is called; `failed` gets a text for the person.
class ProjectsApi {
public:
    using Success = std::function<void()>;
    using Failed = std::function<void(const std::string& error)>;

    // ---- Up. The record gets the server's id and counts as a pending photo; nothing is written to the disk ----
    // The open project with a fresh picture, or without a session `savedProjectData`.
    static Routine AddRenderToQueueEnumerator(Ref<IProjectSession> session, ExportParameters parameters,
                                              std::function<void(Ref<ProjectData>)> success, Failed failed,
                                              Ref<ProjectData> savedProjectData);
    // Its own pictures first, then the form.
    static Routine AddProjectDataToRenderQueue(Ref<ProjectData> data, ExportParameters parameters, Success success,
                                               Failed failed);
    static Form GetProjectSubmitData(const ProjectData& data, const ExportParameters& parameters);
    // The user's own copy takes the place of the one that the server has; all else makes a new project there.
    static Routine AddProjectToRenderQueue(Ref<ProjectData> data, Form form, ExportType type, Success success,
                                           Failed failed, bool retryIfError);

    // ---- Parts of a project that the server has ----
    // Encoded pictures of its plan; an empty one is left out.
    static Routine SendPlanScreenshotToServer(std::string projectId, RoomFields info, std::string metricPlan,
                                              std::string imperialPlan, Success success, Failed failed);
    // Of the user's own copy, taken of the version with that time.
    static Routine SendPicture(std::string projectId, std::string picture, int64_t version);
    static Routine ChangeRoomType(std::string projectId, std::string roomTypes, Success success, Failed failed);
    // A photo that was ordered without an account. There is nothing to delete where it belongs to one.
    static Routine DeleteAsGuest(std::string projectId, Success success, Failed failed);
    // Whoever gets the link of the user's photo may see it.
    static Routine AllowLink(std::string projectId, Success success, Failed failed);

    // ---- Down ----
    // An unsent GET that tells who asks: what isn't published is shown only to its owner.
    static Ref<WebRequest> GetAsOwner(const std::string& url);
    // Into the record's screenshot. `serverImageSize`: "url" or "big_thumb_url". `error` is empty when all went well.
    static void DownloadProjectImage(Ref<ProjectData> data, const std::string& serverImageSize,
                                     std::function<void(const std::string& error)> callback);
    // The same; where the server says that there is no picture, that is no error.
    static Routine DownloadProjectImageIfAny(Ref<ProjectData> data, std::string* error);
    // Neither is called while it is being drawn, or when the server doesn't answer.
    static void CheckRenderingIsComplete(const ProjectData& data, std::function<void()> onRenderingComplete,
                                         std::function<void()> onRenderingFailed = nullptr);
};

}  // namespace app
