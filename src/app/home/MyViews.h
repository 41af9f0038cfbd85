#pragma once

#include "app/home/HomeViews.h"

// The views of the first tab: what is the person's own.
namespace app {

// The strip that leads from one of them to the others. Its highlight is that of the view which shows it.
class MyTabs final : public ListCommand {
public:
    explicit MyTabs(std::string currentView) : currentView_(std::move(currentView)) {}

protected:
    void Init() override;

private:
    std::string currentView_;
};

// Where there is no way back they show how the sync stands, and the side menu's button.
class MyItemsView : public ListView {
public:
    void EnterView(const Parameters& parameters) override;
    void ExitView() override;
    void ScreenResolutionChanged() override;

protected:
    virtual bool ShowTabs(const Parameters& /*parameters*/) const { return true; }
    // Before the bell and the menu's button.
    virtual void AddOwnButtons() {}
    virtual bool HasBell() const { return true; }
    virtual void UpdateTitle() { HomeView::ShowTitle(); }
    void FillToolbars(const Parameters& parameters) override;
    float GalleryTop() const override;
    // Over the whole screen, in the list, which then lives on there.
    void OpenDetails(const std::string& id);

private:
    void PlaceTabs();

    Ref<SceneObject> tabsPanel_;
    Ref<TabCanvasController> tabs_;
};

// The home page: the kinds of rooms.
class RoomTypesView final : public MyItemsView {
    Ref<ListCommand> CreateList(const Parameters& parameters) override;
};

// The person's projects. Parameters, all optional:
//     room_type   which of them
//     photos      "true": their photos instead
//     no_tabs     other than "true": tabs in the title's place lead from the ones to the others
//     scrollPos   a float
class MyProjectsView : public MyItemsView {
public:
    void ExitView() override;
    Parameters GetBackParameters() const override;

protected:
    Ref<ListCommand> CreateList(const Parameters& parameters) override;
    bool ShowTabs(const Parameters& parameters) const override;
    void AddOwnButtons() override;
    bool HasBell() const override;
    void UpdateTitle() override;

private:
    bool ShowsPhotos() const;
    void OnChosen();

    std::optional<std::string> roomType_;
    bool hasTypeTabs_ = false;
    Ref<TabCanvasController> typeTabs_;
};

class MyPhotosView final : public MyProjectsView {
public:
    void EnterView(const Parameters& parameters) override;

private:
    void UpdateTitle() override;
};

// The designs of others that the person has kept.
class SavedIdeasView final : public MyItemsView {
    Ref<ListCommand> CreateList(const Parameters& parameters) override;
};

}  // namespace app
