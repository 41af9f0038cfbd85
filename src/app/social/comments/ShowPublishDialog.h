#pragma once

#include "app/ui/commands/ProjectList.h"

namespace app {

// Leads from one of the user's photos that isn't published, by way of signing in and NewPostDialog, to their posts. It
// is about the given card, else about the list's selected one.
class ShowPublishDialog final : public Command {
public:
    explicit ShowPublishDialog(const Ref<ProjectList>& projectList, Ref<GalleryItem> projectGalleryItem = nullptr)
        : projectList_(projectList), projectGalleryItem_(std::move(projectGalleryItem)) {}

    bool Visible() const override;
    void Click() override { PerformClick(Item()); }
    void PerformClick(const Ref<GalleryItem>& projectItem) const;

private:
    Ref<GalleryItem> Item() const;

    WeakRef<ProjectList> projectList_;
    Ref<GalleryItem> projectGalleryItem_;
};

}  // namespace app
