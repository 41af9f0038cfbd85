#pragma once

#include "app/editor/finishes/FormControls.h"
#include "engine/canvas/Button.h"

// More rows for forms, which choose among few things. They work as those of AssetFormControls.h do. Without a getter
// they show what was last chosen; without a setter nobody hears of it.
namespace app {

class CheckboxController final : public ICanRefreshValue {
public:
    static CheckboxController& Create(SceneObject& parent, const std::string& label, std::function<bool()> getter,
                                      std::function<void(bool)> setter);
    void RefreshValue() override;

private:
    std::function<bool()> getter_;
};

// One of several texts, which are shown as they stand. A tap unfolds them.
class DropdownController final : public ICanRefreshValue {
public:
    // The getter's answer is a place among the options; any other stands for the first.
    static DropdownController& Create(SceneObject& parent, const std::string& label, std::vector<std::string> options,
                                      std::function<int()> getter, std::function<void(int)> setter);
    void RefreshValue() override;
    // The person chose another, and the setter has it.
    Event<int> ValueChanged;

private:
    void AddOption(int index);
    void Choose(int index);
    void Show(int index);

    std::vector<std::string> options_;
    std::function<int()> getter_;
    std::function<void(int)> setter_;
    int shown_ = 0;
};

// Makes its object a button on which something is seen only while the mouse is over it.
class HoverButton final : public Component, public PointerHandler {
public:
    void Initialize(PartBelow<Image> hoverImage, std::function<void()> click);

    bool Handles(PointerAction action) const override;
    void OnPointer(PointerAction action, PointerEvent& event) override;

private:
    PartBelow<Image> hoverImage_;
};

}  // namespace app
