/*
 * Downloads an online project and opens it as a room, with its picture over the screen meanwhile.
 * The ways in all lead to one PerformOpen, which keeps a single opening under way and starts the
 * coroutine that does the work. That fetches the XML, then missing parts, then builds the project,
 * settles its room type and title, and hands it to RoomBuilder through the LateAnswer. Any early
 * end also takes the picture away.
 */
#include "app/gallery/screens/OpenOnlineProject.h"

#include "app/editor/catalog_ui/MissingParts.h"
#include "app/editor/session/RoomBuilder.h"
#include "app/gallery/cards/ProjectGalleryItem.h"
#include "app/gallery/data/OnlineProjectData.h"
#include "app/gallery/data/OnlineProjectList.h"
#include "app/server/api/ProjectsApi.h"
#include "app/server/api/ServerApi.h"
#include "app/shell/LateAnswer.h"
#include "app/ui/popups/BigLoadingImage.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/ErrorHelper.h"
#include "document/storage/Backward.h"
#include "document/storage/MyProjectsStorage.h"
#include "document/storage/ProjectStorage.h"

namespace app {

namespace {

RunningRoutine& Opening() {
    // Allocated once and never deleted, so no destructor runs for it when the program ends.
    static auto* opening = new RunningRoutine();
    return *opening;
}

// The picture may come late; it covers the screen only while this lives, and stays unless the opening fails.
class Cover {
public:
    Cover(const ProjectGalleryItem& card, bool is2D, const Ref<LateAnswer>& answer) {
        const bool isPanorama = card.IsPanoramaRender();
        card.OnlineData()->LoadFullScreenTextureAsync(
            [isWanted = std::weak_ptr(alive_), isPanorama,
             answer = WeakRef<LateAnswer>(answer)](const Ref<Texture>& picture) {
                // The load can't be called back, so its answer checks whether the Cover still
                // lives; a picture arriving after a failed opening is dropped.
                if (!picture || isWanted.expired()) return;
                BigLoadingImage::Show(picture, false, 15, isPanorama).RunToEnd();
                // The picture would otherwise lie over the answer's own display.
                if (answer) answer->BringToFront();
            },
            is2D, card.GetShownTexture());
    }
    ~Cover() {
        // Being a local of the coroutine, the Cover is destroyed on each of its returns, so the
        // failing paths needn't hide the picture themselves.
        if (!stays) BigLoadingImage::Hide();
    }
    bool stays = false;

private:
    // Only its lifetime matters, never the value: the weak pointer expires with the Cover.
    std::shared_ptr<bool> alive_ = std::make_shared<bool>();
};

}  // namespace

OpenOnlineProject::OpenOnlineProject(Ref<ProjectList> listCommand, std::string forceRoomType)
    : OpenProject(std::move(listCommand)), forceRoomType_(std::move(forceRoomType)) {}

bool OpenOnlineProject::Visible() const {
    return Command::Visible() && listCommand->SelectedItem().As<ProjectGalleryItem>();
}

void OpenOnlineProject::Click() { PerformOpen(listCommand->SelectedItem().As<ProjectGalleryItem>()); }

void OpenOnlineProject::PerformOpen(const Ref<ProjectGalleryItem>& item) {
    const auto online = listCommand.As<OnlineProjectList>();
    // Only an online list knows a 2D mode; with other lists the project opens in 3D.
    PerformOpen(item, online && online->Is2DViewMode(), true, forceRoomType_);
}

// For callers that have just an id. A card is made for it on the spot, and the project opens in 3D
// and without the visiting mode that a click uses.
RunningRoutine OpenOnlineProject::PerformOpen(const std::string& projectId, std::string forceRoomType) {
    const auto card = Make<ProjectGalleryItem>(Make<OnlineProjectData>(projectId, nullptr));
    return PerformOpen(card, false, false, std::move(forceRoomType));
}

RunningRoutine OpenOnlineProject::PerformOpen(const Ref<ProjectGalleryItem>& item, bool is2DViewMode,
                                              bool visitRoomMode, std::string forceRoomType) {
    if (!item || !item->OnlineData() || item->Record()->Id().empty()) return {};
    // The earlier opening must stop before the next starts. If the assignment below ended it
    // instead, its Cover could go after the new one had begun and hide the new picture.
    Opening().Stop();
    return Opening() = StartRoutine(
               ServerApi::Host(), DownloadAndOpenProject(item, is2DViewMode, visitRoomMode, std::move(forceRoomType)));
}

void OpenOnlineProject::ForceRoomType(Project& project, const std::string& roomType) {
    project.roomType = roomType;
    if (roomType == RoomTypes::FloorPlan) return;  // that is no kind of room
    // A room keeps a type of its own unless it is alone on its level. Forcing "kitchen" on a level
    // with a bathroom and an untyped room changes just the latter; a lone bathroom becomes a
    // kitchen.
    for (const auto& level : project.building->Levels())
        for (const auto& room : level->Rooms())
            if (room->RoomType().empty() || level->Rooms().Count() == 1) room->SetRoomType(roomType);
}

Routine OpenOnlineProject::DownloadAndOpenProject(Ref<ProjectGalleryItem> item, bool is2DViewMode, bool visitRoomMode,
                                                  std::string forceRoomType) {
    const Ref<OnlineProjectData> data = item->OnlineData();
    const auto answer = LateAnswer::Await([] { Opening().Stop(); });
    Cover cover(*item, is2DViewMode, answer);
    const std::string url = ServerApi::GetProjectUrl(data->RemoteId());
    const Ref<WebRequest> request = ProjectsApi::GetAsOwner(url);
    co_await request->Send();
    // The 404 is named here because it gets its own message below: the project is gone, rather
    // than the connection.
    if (ErrorHelper::ProcessWebError(*request, "Invalid opened project", {404}, true)) {
        NotificationBox::Show(request->Status() == 404 ? "#ProjectIsGone" : "#NoInternetError", true);
        co_return;
    }

    const std::string xml = request->Answer();
    // The parts have to be there before the XML is read, as the project is built from them.
    co_await FetchMissingParts(xml, false);
    const Ref<Project> project = ProjectStorage::OpenProjectFromXml(xml, url, data->RemoteId());
    if (!project) {
        if (!ProjectStorage::IsTooNew(xml))
            NotificationBox::Show("Error opening project. Please contact support.", true);
        co_return;
    }

    if (forceRoomType.empty()) Backward::FixRoomTypeForOnlineProject(*project, data->roomTypes, true);
    else ForceRoomType(*project, forceRoomType);
    // The title derives from the room type, so this must follow the step that settles it.
    project->title = MyProjectsStorage::Instance().GetAvailableProjectTitle(
        RoomBuilderStorage::GetRoomTypeInfo(project->roomType).Title());
    project->directoryPath.clear();
    if (is2DViewMode) project->initialViewName = "Plan2DView";
    // Set only now that nothing can fail before the handover, so the picture stays up while the
    // room is built.
    cover.stays = true;
    answer->Open(
        [=] { RoomBuilder::BuildRoom({.furnitureProject = project, .roomType = project->roomType}, visitRoomMode); });
}

}  // namespace app
