#pragma once

#include <functional>

#include "app/editor/finishes/MaterialListItem.h"
#include "app/ui/commands/Command.h"
#include "engine/canvas/InputField.h"

// Labelled fields for the properties of a finish. A field holds no value: it shows what its getter answers, and hands
// edits to its setter. Each is made as the last child of `parent`; labels are keys.
namespace app {

// A row from its template in "Popup/ImportDialogue". The text is shown as it stands.
SceneObject& CreateFormRow(const std::string& templateName, SceneObject& parent, const std::string& text);

class ICanRefreshValue : public Component {
public:
    // Asks the getter again.
    virtual void RefreshValue() = 0;
};

// A row of swatches, of which one is chosen.
class MaterialListController final : public ICanRefreshValue {
public:
    using Item = Ref<MaterialListItem>;
    struct Binding {
        std::function<std::vector<Item>()> items;
        std::function<Item()> selection;  // only its id counts
        std::function<void(const Item&)> select;
        std::function<void(const Item&)> open = nullptr;  // a tap on the chosen one
    };
    static MaterialListController& Create(SceneObject& parent, const std::string& label, Binding binding);
    // Behind the swatches; there is at most one. It owns the command.
    void AddButton(Ref<Command> command, const document::Caption& caption);
    void RefreshValue() override;

private:
    struct Swatch {
        Item item;
        WeakRef<SceneObject> button;
    };
    Ref<SceneObject> CreateSwatch(const std::string& id);
    const Swatch* Find(const std::string& id) const;

    Binding binding_;
    std::vector<Swatch> swatches_;
};

// A colour as a text, beside its swatch.
class InputFieldControllerColor final : public ICanRefreshValue {
public:
    struct Binding {
        std::function<std::string()> text;
        std::function<void(const std::string&)> setText;  // when an edit has ended with another text
        std::function<Color()> color;
    };
    static InputFieldControllerColor& Create(SceneObject& parent, const std::string& label, const std::string& hint,
                                             Binding binding);
    void RefreshValue() override;

private:
    Binding binding_;
};

// A texture's swatch. A tap asks for a photo.
class TextureButton final : public ICanRefreshValue {
public:
    struct Binding {
        std::function<std::string()> path;  // empty: none
        std::function<void(const std::string& path, int width, int height)> setPicture;
        std::function<bool()> isSeeThrough;  // else what is see-through in a photo becomes white
    };
    static TextureButton& Create(SceneObject& parent, const std::string& label, Binding binding);
    // A blue text beside the swatch. It owns the command.
    void AddButton(const document::Caption& caption, Ref<Command> command);
    void RefreshValue() override;

private:
    void Pick();

    Binding binding_;
};

}  // namespace app
