#pragma once

#include "app/asset_editor/categories/AssetCategory.h"
#include "app/editor/finishes/FormControls.h"
#include "app/ui/commands/ListCommand.h"
#include "engine/canvas/Colors.h"

// The rows of the asset editor's forms, beside those that the finishes have too. A row holds no value: it shows what
// its getter answers, and hands edits to its setter. Each is made as the last child of `parent`; labels and hints are
// keys.
namespace app {

class InputFieldController final : public ICanRefreshValue {
public:
    struct Binding {
        std::function<std::string()> text;
        std::function<void(const std::string&)> setText;  // trimmed, when an edit has ended with another text
        std::function<bool()> isVisible = nullptr;        // asked once a frame
    };
    static InputFieldController& Create(SceneObject& parent, const std::string& label, const std::string& hint,
                                        Binding binding, bool asArea = false);
    void RefreshValue() override;
    void Step() override;

private:
    Binding binding_;
};

class ToggleController final : public ICanRefreshValue {
public:
    static ToggleController& Create(SceneObject& parent, const std::string& label, std::function<bool()> getter,
                                    std::function<void(bool)> setter);
    void RefreshValue() override;

private:
    std::function<bool()> getter_;
};

// The category, which a tap lets the person choose, and where the item can be placed.
class CategoryDropdownController final : public ICanRefreshValue {
public:
    struct Binding {
        std::function<AssetCategory()> category;
        std::function<void(const AssetCategory&)> setCategory;
        std::function<std::string()> placement;  // "Floor"
        Ref<Command> options;                    // of the button beside it
    };
    static CategoryDropdownController& Create(SceneObject& parent, const std::string& title, const std::string& hint,
                                              Binding binding);
    void RefreshValue() override;

private:
    void Choose();

    Binding binding_;
    std::string hint_;
};

// A text that is a button. It owns its command and follows it; `caption` is shown as it stands.
class WideButton {
public:
    static SceneObject& Create(SceneObject& parent, const std::string& caption, Ref<Command> command,
                               Color color = Colors::kAccent);
};

class LabelController {
public:
    static Label& Create(SceneObject& parent, const std::string& text);
};

// A strip of tabs, which owns its list. Where they are too many for a line they go on in the next.
class TabSwitcherController {
public:
    static SceneObject& Create(SceneObject& parent, const Ref<ListCommand>& tabsCommand);
};

}  // namespace app
