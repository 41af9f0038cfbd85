/*
 * Saves one or several encoded pictures to an album among the person's pictures, then shows a
 * message and opens the folder. Both Run() methods fix names and album at once and leave the
 * writing to a routine. The action runs after success and also when there was nothing to save, but
 * not after a failed write.
 */
#include "app/editor/export/share/SavePhotoAction.h"

#include "app/editor/export/share/ExportFolder.h"
#include "app/editor/scene/AbstractRoomController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/ReadingOrder.h"
#include "engine/native/Native.h"

namespace app {

namespace {

struct Photo {
    std::string name, bytes;
};

std::string NameEnding(bool isPng) { return ExportFolder::Now("yyyy-MM-dd_HH-mm-ss") + (isPng ? ".png" : ".jpg"); }

void Skip(const char* reason, const SavePhotoAction::Action& action) {
    ErrorHelper::LogError(reason);
    if (action) action();
}

// One in a frame.
Routine Saving(std::vector<Photo> photos, std::string album, SavePhotoAction::Action action) {
    Path folder;
    for (const Photo& photo : photos) {
        // The folder is empty only before the first photo, which is therefore written without
        // waiting.
        if (!folder.empty()) co_await NextFrame();
        const auto file = Native::Get().SavePicture({ExportFolder::Name, album}, photo.name, photo.bytes);
        // Ends the whole run; photos written before stay where they are.
        if (!file) co_return ExportFolder::ShowError();
        folder = file->parent_path();
    }
    NotificationBox::Show("#SavePhotoMessage");
    co_await Seconds(1);
    Native::Get().OpenFolder(folder);
    if (action) action();
}

}  // namespace

void SavePhotoAction::Run(std::string snapshot, Action action, bool isPng) {
    if (snapshot.empty()) return Skip("snapshot is empty in SavePhotoAction", action);
    StartRoutine(RoutineHost(),
                 Saving({{"image_" + NameEnding(isPng), std::move(snapshot)}}, GetAlbumName(), std::move(action)));
}

void SavePhotoAction::Run(std::vector<std::string> snapshots, Action action, bool isPng) {
    if (snapshots.empty()) return Skip("snapshots list is empty in SavePhotoAction", action);
    // Taken once, so that all photos of a run share the same time.
    const std::string ending = NameEnding(isPng);
    std::vector<Photo> photos;
    // The number is the place in the list: if the second of three is empty, the names have 0 and
    // 2.
    for (size_t i = 0; i < snapshots.size(); i++)
        if (!snapshots[i].empty()) photos.push_back({Concat("image_", i, "_", ending), std::move(snapshots[i])});
    if (photos.empty()) return Skip("snapshots are empty in SavePhotoAction", action);
    StartRoutine(RoutineHost(), Saving(std::move(photos), GetAlbumName(), std::move(action)));
}

std::string SavePhotoAction::GetAlbumName() {
    const AbstractRoomController* room = BaseEditorView::ViewRoom();
    const Ref<Project> project = EditorHelper::OpenProject();
    // The viewed room decides, without one the open project, and without that the type being
    // browsed.
    const RoomTypeInfo& type =
        room ? room->Info() : RoomBuilderStorage::GetRoomTypeInfo(project ? project->roomType : BrowsedRoomType());
    return ToReadingOrder(type.Title());
}

}  // namespace app
