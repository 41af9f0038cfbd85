#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace app {

using namespace engine;

// One section of the filters' sheet: a title with a button "Clear", over tags or over what the sheet puts there.
class FilterSection final : public Component {
public:
    using Names = std::vector<std::string>;
    struct Tags {
        Names all, active;
        bool isOnlyOne = false;  // may be on at a time
        bool areColors = false;  // each shows the colour of its name
        // One was turned on or off, also by "Clear".
        std::function<void(const Names& active, const std::string& tag)> onSelect;
    };

    // The last child of `parent`. `title` is a key.
    static FilterSection& Create(SceneObject& parent, const std::string& title, std::function<void()> onClear);

    SceneObject& Content() const { return *Owner().Find("Content"); }
    void AddTags(Tags tags);
    void HideTitle() { Owner().Find("TitleContainer")->SetActive(false); }
    void HideClearButton() { Owner().Find("ClearButton")->SetActive(false); }
    // Turns its tags off, and then has the filter cleared.
    void ClearSection();

private:
    void AddTag(const std::string& name, SceneObject& parent);

    std::function<void()> onClear_;
    Tags tags_;
};

}  // namespace app
