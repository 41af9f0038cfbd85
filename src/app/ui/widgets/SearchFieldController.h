#pragma once

#include <functional>
#include <string>

#include "engine/canvas/InputField.h"

namespace app {

using namespace engine;

// A field to search with: a button that searches, and, while there is a text, one that clears it.
class SearchFieldController final : public Object {
public:
    // The last child of `parent`. `onEndEdit` gets the text when its editing ends with another one, on Return, and when
    // the search button is tapped.
    SearchFieldController(Rectangle& parent, std::function<void(const std::string&)> onEndEdit,
                          std::function<void()> onClean);

    // None once it is disposed.
    SceneObject* Instance() const { return instance_.Get(); }
    Rectangle& SearchFieldRect() const { return *Rectangle::Of(instance_.Get()); }
    InputField& SearchInputField() const { return *instance_->Get<InputField>(); }

    // Nothing happens while it is empty.
    void Clean();
    void Dispose();

private:
    void Init() override;

    WeakRef<SceneObject> instance_;
    std::function<void(const std::string&)> onEndEdit_;
    std::function<void()> onClean_;
    std::string searched_;
};

}  // namespace app
