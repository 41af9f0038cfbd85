#pragma once

#include "app/ui/commands/ProjectList.h"

namespace document {
class Project;
}

namespace app {

class ProjectGalleryItem;

// Opens a project of the server in the editor, as a new one of the person's own. Its picture covers the screen while
// the document and all that it names are fetched. Of two that are opened at once, the later one wins.
//
// `forceRoomType`, unless it is empty, becomes the kind of the project and of its rooms that have none or stand alone.
class OpenOnlineProject final : public OpenProject {
public:
    OpenOnlineProject(Ref<ProjectList> listCommand, std::string forceRoomType);

    // While the list has a project selected.
    bool Visible() const override;
    // That one, to look around in.
    void Click() override;
    void PerformOpen(const Ref<ProjectGalleryItem>& item);

    // Nothing is started without a card, for one that isn't of the server, or for an empty id.
    static RunningRoutine PerformOpen(const Ref<ProjectGalleryItem>& item, bool is2DViewMode, bool visitRoomMode,
                                      std::string forceRoomType);
    static RunningRoutine PerformOpen(const std::string& projectId, std::string forceRoomType);

    static void ForceRoomType(document::Project& project, const std::string& roomType);

private:
    static Routine DownloadAndOpenProject(Ref<ProjectGalleryItem> item, bool is2DViewMode, bool visitRoomMode,
                                          std::string forceRoomType);

    std::string forceRoomType_;
};

}  // namespace app
