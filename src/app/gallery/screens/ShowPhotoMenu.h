#pragma once

#include "app/ui/commands/ProjectList.h"

namespace app {

class ProjectGalleryItem;

// The "more" button of a project's picture: export it, change its room, and, by whose it is, unpublish, delete or
// report it.
class ShowPhotoMenu final : public Command {
public:
    // Without a card it is about the one that is chosen in the list.
    explicit ShowPhotoMenu(const Ref<ProjectList>& projectList, ProjectGalleryItem* item = nullptr);

    Ref<ProjectGalleryItem> GetProjectItem() const;
    bool Visible() const override;
    bool Enabled() const override;
    void Click() override;

private:
    WeakRef<ProjectList> projectList_;
    WeakRef<GalleryItem> item_;
};

}  // namespace app
