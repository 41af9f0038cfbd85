#pragma once

#include "app/ui/commands/ListCommand.h"
#include "document/storage/IProjectData.h"

namespace app {

// What a card of a project list is besides a gallery item: it can be ticked, and opens the list's selection mode by a
// long tap.
class IProjectCard {
public:
    virtual ~IProjectCard() = default;
    // None: it has no box to tick.
    virtual std::optional<bool> IsTicked() const = 0;
    virtual void SetTicked(std::optional<bool> ticked) = 0;
    // The project that it stands for.
    virtual Ref<document::IProjectData> Record() const { return nullptr; }
    virtual bool IsMine() const { return false; }
    // It shows the plan now, not the photo.
    virtual bool Is2DView() const { return false; }

    Ref<Command> longTapCommand, longTapVisibility;
};

// The base of all lists of projects. Where that is enabled, it has a mode in which several are ticked at once.
class ProjectList : public ListCommand {
public:
    Event<> SelectableModeChange;

    virtual bool EnableSelectable() const { return false; }
    virtual bool SelectableMode() const { return EnableSelectable() && isSelectable_; }
    virtual void SetSelectableMode(bool on);

    // Nothing is chosen while the application goes from one screen to another.
    void SetSelectedItem(Ref<GalleryItem> item) override;
    void SetItems(ItemList items) override;
    // The ticked ones; none outside of the mode.
    virtual ItemList GetSelectedItems() const;
    // The only ticked one in the mode, else the selected one; none when it isn't a project.
    Ref<GalleryItem> GetSelectedItem();
    void SelectAll();
    // Opens the selected project; none where that isn't possible.
    virtual Ref<Command> GetOpenCommand() { return nullptr; }
    // With all its items.
    void Dispose() override;

protected:
    // The mode was turned on or off.
    virtual void OnSelectableModeChange() {}

private:
    bool isSelectable_ = false;
};

// Opens the selected project of a list. Derived classes know how.
class OpenProject : public Command {
protected:
    explicit OpenProject(Ref<ProjectList> list) : listCommand(std::move(list)) {}
    Ref<ProjectList> listCommand;
};

class SaveACopyProject final : public Command {
public:
    void Click() override;
};

// How far projects are in step with the server; a click starts bringing them there. Hidden while nobody is signed in.
class Sync final : public Command, public ICaptionCommand, public IIconCommand {
public:
    bool Visible() const override;
    document::Caption Caption() const override;
    std::string Icon() const override;
    bool IconRotatingAnimation() const override;
    void Click() override;
};

// In place of the sync's button while nobody is signed in: asks to.
class SyncEnable final : public Command {
public:
    bool Visible() const override;
    void Click() override;
};

}  // namespace app
