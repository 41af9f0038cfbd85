#pragma once

#include "app/gallery/data/OnlineProjectList.h"

namespace app {

// Tabs for the commonest kinds of room over the gallery, and one that opens all others. The active one follows the
// filter; a second tap turns it off.
class OnlineProjectFilterTabs final : public ListCommand {
public:
    explicit OnlineProjectFilterTabs(const Ref<OnlineProjectList>& projectList) : projectList_(projectList) {}

    Ref<GalleryItem> SelectedItem() override;
    void SetSelectedItem(Ref<GalleryItem> item) override;
    void Dispose() override;

protected:
    void Init() override;

private:
    void Choose(const std::string& roomType);

    WeakRef<OnlineProjectList> projectList_;
    Ref<Command> selectOtherRooms_;
};

}  // namespace app
