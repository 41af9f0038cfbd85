#pragma once

#include "app/home/ProjectLists.h"
#include "app/shell/ScreenView.h"
#include "app/ui/gallery/GalleryController.h"
#include "app/ui/toolbars/TabCanvasController.h"

namespace app {

// Fills the space between the bars with one list.
class ListView : public ScreenView {
public:
    void EnterView(const Parameters& parameters) override;
    void ExitView() override;
    void ScreenResolutionChanged() override;

protected:
    virtual Ref<ListCommand> CreateList(const Parameters& parameters) = 0;
    virtual void FillToolbars(const Parameters& /*parameters*/) {}
    const Ref<ListCommand>& List() const { return list_; }

private:
    void ShowGallery();

    Ref<ListCommand> list_;
    Ref<GalleryController> controller_;
    WeakRef<UIGalleryBase> gallery_;
};

// The home page: the kinds of rooms.
class RoomTypesView final : public ListView {
    Ref<ListCommand> CreateList(const Parameters& parameters) override;
    void FillToolbars(const Parameters& parameters) override;
};

// The person's projects; "room_type" tells which. "photos": their photos instead. With "no_tabs" other than "true",
// tabs lead from the ones to the others.
class MyProjectsView final : public ListView {
public:
    void ExitView() override;
    Parameters GetBackParameters() const override;

private:
    Ref<ListCommand> CreateList(const Parameters& parameters) override;
    void FillToolbars(const Parameters& parameters) override;
    void ShowTitleOrTabs();

    std::optional<std::string> roomType_;
    bool hasTypeTabs_ = false;
    Ref<TabCanvasController> typeTabs_;
};

// The shapes of a new room; "roomType" is its kind.
class RoomShapesView final : public ListView {
public:
    Parameters GetBackParameters() const override;

private:
    Ref<ListCommand> CreateList(const Parameters& parameters) override;
    void FillToolbars(const Parameters& parameters) override;

    std::string roomType_;
};

}  // namespace app
