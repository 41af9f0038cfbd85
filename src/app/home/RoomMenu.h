#pragma once

#include "app/ui/commands/ProjectList.h"
#include "app/ui/pickers/RoomTypesList.h"

// What can be done with the one project that is ticked in a list. Each ends the list's selection mode.
namespace app {

// The selection's "more" button.
class ShowRoomMenu final : public Command {
public:
    explicit ShowRoomMenu(Ref<ProjectList> list) : list_(std::move(list)) {}
    bool Enabled() const override { return bool(list_->GetSelectedItem()); }
    void Click() override;

private:
    Ref<ProjectList> list_;
};

class CopyMyProject final : public Command {
public:
    explicit CopyMyProject(Ref<ProjectList> list) : list_(std::move(list)) {}
    bool Enabled() const override { return list_->GetSelectedItems().size() == 1; }
    void Click() override;

private:
    Ref<ProjectList> list_;
};

class RenameMyProject final : public Command {
public:
    explicit RenameMyProject(Ref<ProjectList> list) : list_(std::move(list)) {}
    bool Enabled() const override { return list_->GetSelectedItems().size() == 1; }
    void Click() override;

private:
    Ref<ProjectList> list_;
};

// The kinds of rooms, with the project's own marked. Choosing another moves it there.
class MoveRoomToFolder final : public RoomTypesList {
public:
    explicit MoveRoomToFolder(Ref<ProjectList> list)
        : RoomTypesList({.allowFloorPlanRoom = true, .isFullscreen = true}), list_(std::move(list)) {}

protected:
    void Init() override;
    void OnSelectionChanged(const document::RoomTypeInfo& type) override;

private:
    Ref<ProjectList> list_;
    Ref<GalleryItem> card_;
};

}  // namespace app
