#pragma once

#include "app/onboarding/hints/HintBlueCircleFlowItem.h"
#include "app/state/EditorHelper.h"

namespace app {

// A large blue circle over a corner of the screen, with a title and a button. It covers the toolbar there, all but the
// one button that it speaks of, which stands out. A tap anywhere closes it.
class RightTopBlueCircleHintFlowItem : public HintBlueCircleFlowItem {
protected:
    // None hides the circle for now.
    virtual Ref<ToolbarButton> AccentButton() const = 0;
    virtual bool ShowsAccentCaption() const { return true; }
    virtual std::string HintTitle() const = 0;  // translated
    virtual std::string ButtonText() const = 0;
    virtual void OnButtonClick() { Close(); }

    std::string HintTemplateName() const override { return "Hints/BlueCircleHint"; }
    void SetContent(SceneObject& panel) override;
    bool SetPosition(Rectangle& panel) override;
};

// At the switch between the plan and 3D.
class EditRoomBlueCircleHintFlowItem final : public RightTopBlueCircleHintFlowItem {
    Ref<ToolbarButton> AccentButton() const override;
    std::string HintTitle() const override;
    std::string ButtonText() const override { return "#GotIt"; }
    void SetContent(SceneObject& panel) override;
    bool CloseConditionsMatched() override;
    void OnClosing() override;

    std::optional<EditorHelper::View> initialView_;
};

// At the way into photo mode.
class EditMakePhotoBlueCircleHintFlowItem final : public RightTopBlueCircleHintFlowItem {
public:
    bool IsActive() override { return EditorHelper::Is3D() && RightTopBlueCircleHintFlowItem::IsActive(); }

private:
    Ref<ToolbarButton> AccentButton() const override;
    bool ShowsAccentCaption() const override { return false; }
    std::string HintTitle() const override;
    std::string ButtonText() const override { return "#MakePhoto"; }
    void OnButtonClick() override;
    bool IsWaitIdleState() const override { return false; }
    bool CloseConditionsMatched() override { return EditorHelper::RenderMode(); }
};

}  // namespace app
