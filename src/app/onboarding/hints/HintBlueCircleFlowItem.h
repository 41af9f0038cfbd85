#pragma once

#include "app/onboarding/flow/FlowItems.h"
#include "app/shell/AppScreen.h"
#include "engine/base/Routine.h"

namespace app {

// The base of hints that are made from a template. One comes when the person has been idle for a while, stays with
// what it speaks of, and goes at a tap on its "Background" or when it is no longer needed.
class HintBlueCircleFlowItem : public BaseOnboardingFlowItem {
public:
    static constexpr float kDelayBeforeShowing = 2, kAnimationSeconds = .8f;

    // While a dialog is shown it doesn't begin.
    bool IsActive() override;
    void StartHint() override;
    void EndHint() override;
    void GuiRepaint() override;
    // With its animation. Only the first call counts.
    void Close();
    bool IsShown() const { return panel_ && panel_->IsActiveInHierarchy(); }

protected:
    virtual std::string HintTemplateName() const = 0;
    // Once, when it appears.
    virtual void SetContent(SceneObject& panel) = 0;
    // In every frame. False hides it for now: what it speaks of isn't there.
    virtual bool SetPosition(Rectangle& panel) = 0;

    virtual bool IsWaitIdleState() const { return true; }
    // It belongs to a sheet or a menu, and stands above it.
    virtual bool IsAboveDialogs() const { return false; }
    virtual bool CloseConditionsMatched() { return false; }
    // From when it appears; 0: none.
    virtual int CloseTimeoutSeconds() const { return 0; }
    virtual void OnClosing() {}

    // A tap beside it: counts once it has stood still long enough to be read.
    void CloseOnTap();
    SceneObject* Panel() const { return panel_.Get(); }
    // Since it appeared.
    float Age() const;

    // ---- For finding and filling ----
    static void SetText(const SceneObject& panel, const char* part, const std::string& translated);
    // In interface units from the screen's lower left corner; none while it is hidden.
    static std::optional<Rect> PlaceOf(const SceneObject* element);
    static std::optional<Rect> PlaceOf(const Ref<ToolbarButton>& button);

private:
    static Routine StartingWhenIdle(WeakRef<HintBlueCircleFlowItem> hint);
    void OnStartHint();

    WeakRef<SceneObject> panel_;
    RunningRoutine waiting_;
    double shownAt_ = 0;
    std::optional<double> closedAt_;
};

// The screen's button for a command of that class that can be clicked, in whichever toolbar; or none.
template <class T>
Ref<ToolbarButton> FindScreenButton() {
    for (const auto& bar : {AppScreen::BottomRightToolbar, AppScreen::BottomLeftToolbar, AppScreen::BottomMiddleToolbar,
                            AppScreen::MiddleToolbar, AppScreen::RightToolbar})
        if (const auto button = bar().template GetButton<T>()) return button;
    return nullptr;
}

}  // namespace app
