#pragma once

#include <string>

#include "app/shell/Parameters.h"
#include "app/shell/ScreenView.h"
#include "app/ui/toolbars/Toolbar.h"

namespace app {

// What a path names: one at a time, on Main's object. It gets its parameters before it starts. A screen shows one view
// at a time and owns what stands in the two shared toolbars.
class AppScreen : public Component {
public:
    Parameters parameters;

    // ---- The view ----
    ScreenView* CurrentView() const { return view_.Get(); }
    // Empty without a view.
    std::string CurrentViewName() const;
    // Nothing happens for the view that is there, unless forced. An unknown name shows none.
    void SetCurrentView(const std::string& name, bool force = false);
    template <class View>
    void SetCurrentView(bool force = false) {
        SetCurrentView(ClassName<View>(), force);
    }
    static inline auto& ViewChanged = *new Event<AppScreen&>();
    template <class View>
    static void RegisterView() {
        Register(ClassName<View>(), [](SceneObject& camera) -> ScreenView* { return camera.Add<View>(); });
    }

    static bool HasView(const std::string& name);
    static std::vector<std::string> ViewNames();

    void AddCustomParameter(const std::string& name, std::any value, bool ifNotExist = false);

    // ---- The toolbars ----
    static ToolbarCanvasController& LeftToolbar();
    static ToolbarCanvasController& MiddleToolbar();
    static ToolbarCanvasController& RightToolbar();
    static ToolbarCanvasController& MiddleBottomToolbar();
    static ToolbarCanvasController& BottomLeftToolbar();
    static ToolbarCanvasController& BottomMiddleToolbar();
    static ToolbarCanvasController& BottomRightToolbar();
    // Takes all buttons away.
    static void DisposeToolbars();
    // It gives way to the buttons beside it.
    static void ShowTitle(const document::Caption& title, const document::Caption& subtitle = {});
    static void HideSubtitle();

    bool IsDisposing() const { return isDisposing_; }
    // Before the next screen takes its place. Subclasses clean up, then call this.
    virtual void Dispose();
    // The screen has another size, while this one is current.
    virtual void OnScreenResolutionChanged() {}

    void Started() override;
    void Step() override;
    void LateStep() override;

protected:
    // What the device's back key does where nothing floats above the screen.
    virtual void OnBackKey();
    static bool IsBackPressed();

private:
    using Factory = ScreenView* (*)(SceneObject& camera);
    static void Register(std::string name, Factory factory);
    void Show(ScreenView* view);

    WeakRef<ScreenView> view_;
    bool isDisposing_ = false;
};

}  // namespace app
