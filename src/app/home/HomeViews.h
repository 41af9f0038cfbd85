#pragma once

#include "app/home/ProjectLists.h"
#include "app/shell/ScreenView.h"
#include "app/ui/gallery/GalleryController.h"
#include "app/ui/toolbars/TabCanvasController.h"

namespace app {

// Fills the space between the bars with one list. Who comes back to it finds it where it was.
class ListView : public ScreenView {
public:
    void EnterView(const Parameters& parameters) override;
    void ExitView() override;
    void ScreenResolutionChanged() override;
    Parameters GetBackParameters() const override;

protected:
    virtual Ref<ListCommand> CreateList(const Parameters& parameters) = 0;
    virtual void FillToolbars(const Parameters& /*parameters*/) {}
    const Ref<ListCommand>& List() const { return list_; }
    // Interface units that stay free above it.
    virtual float GalleryTop() const;
    // The next screen takes the list over: it isn't disposed with this view.
    void LeaveList() { isListLeft_ = true; }
    // Where there is a way back.
    static void AddBackButton();

private:
    void ShowGallery();
    void ScrollToPlace();

    Ref<ListCommand> list_;
    Ref<GalleryController> controller_;
    WeakRef<UIGalleryBase> gallery_;
    bool isListLeft_ = false;
    float place_ = 0, reached_ = 0;  // where it was left; 0 once it is there, or the person has scrolled
};

// A column for galleries that scroll sideways, under the home title.
class HomeView final : public ScreenView {
public:
    static void ShowTitle();
    void EnterView(const Parameters& parameters) override;
    void ExitView() override;

private:
    Ref<SceneObject> instance_;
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
