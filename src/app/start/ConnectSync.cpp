/*
 * Fills hooks that the material, gallery, export, storage and interface classes declare with
 * functions that do the server work behind them. Two of those functions are written here: one
 * tells whether a project folder is in use, the other downloads a gallery picture. The others are
 * passed on as they are.
 */
#include "app/editor/export/ExportFactory.h"
#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor_screen/EditorAppScreen.h"
#include "app/server/downloads/ImagesApi.h"
#include "app/server/sync/ProjectsSyncApi.h"
#include "app/server/sync/ProjectsSyncController.h"
#include "app/shell/App.h"
#include "app/start/Connect.h"
#include "app/ui/gallery/ImageGalleryItem.h"
#include "document/core/ErrorHelper.h"
#include "document/core/TextureUtils.h"
#include "document/storage/MyProjectsStorage.h"

namespace app {

namespace {

// Without a session, an editor screen on show makes any folder count as open; with one, only the
// session's own folder does, apart from those App::Holds.
bool IsOpen(const std::string& folder) {
    if (App::Holds(folder)) return true;
    if (const ProjectController* session = ProjectController::Instance())
        return session->project->directoryPath == folder;
    return dynamic_cast<EditorAppScreen*>(App::CurrentScreen());  // it is being opened, whichever it is
}

BaseCustomGalleryItem::Cancel DownloadForCell(const std::string& url, const char* errorMessage,
                                              BaseCustomGalleryItem::Done done) {
    const auto show = [=](const Ref<WebRequest>& request) {
        // done gets nullptr both for a failed request and for bytes that give an empty texture, so
        // a cell has one kind of failure to handle.
        if (ErrorHelper::ProcessWebError(*request, errorMessage)) return done(nullptr);
        const auto texture = TextureUtils::LoadFromBytes(request->Answer(), url);
        done(texture->IsEmpty() ? nullptr : texture);
    };
    const auto ticket = DownloadManager::Download(url, show, DownloadManager::AttemptsCount);
    // Captures only the ticket, which is enough to cancel the download later.
    return [ticket] { DownloadManager::CancelDownload(ticket); };
}

}  // namespace

void ConnectSync() {
    MaterialUtils::FetchPicture.Set(ImagesApi::FetchPicture);
    BaseCustomGalleryItem::Download.Set(DownloadForCell);
    ExportFactory::Upload.Set(ExportFactory::SendToServer);

    ProjectsSyncApi::IsOpen.Set(IsOpen);
    MyProjectsStorage::SyncAllowed.Set(ProjectsSyncController::SyncAllowed);
    MyProjectsStorage::ProjectChanges.Set(ProjectsSyncController::ProjectChanges);
    MyProjectsStorage::ProjectSaved.Set(ProjectsSyncController::ProjectSaved);
    MyProjectsStorage::ProjectRemoved.Set(ProjectsSyncController::ProjectRemoved);
    AppHooks::Sync.Set(ProjectsSyncController::Status);
    AppHooks::SyncProgress.Set(ProjectsSyncController::ProgressText);
    AppHooks::StartSync.Set(ProjectsSyncController::Start);
}

}  // namespace app
