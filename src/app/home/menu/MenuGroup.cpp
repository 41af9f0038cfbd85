/*
 * Builds a block of menu rows and keeps its look in step with them. Create ties the group to a
 * toolbar controller on the same object, Add wraps a command in a row and can be chained, and
 * LateStep adjusts lines and background to the rows now active.
 */
#include "app/home/menu/MenuGroup.h"

#include "engine/canvas/Layout.h"
#include "engine/canvas/Templates.h"

namespace app {

MenuGroup& MenuGroup::Create(SceneObject& column) {
    const auto object = Templates::Instantiate("MenuGroup", &column);
    MenuGroup& group = *object->Add<MenuGroup>();
    group.rows_ = &ToolbarCanvasController::Create(*object);
    return group;
}

MenuGroup& MenuGroup::Add(const document::Caption& caption, const std::string& icon, Ref<Command> command,
                          bool hasArrow) {
    // Kept here as well as in the row, so that Destroyed can dispose of them with the group.
    commands_.push_back(command);
    const auto row =
        Make<MainMenuToolbarButton>(std::move(command), caption, icon.empty() ? "empty" : icon, true, hasArrow);
    if (icon.empty()) row->iconColor = Colors::kWhite.WithAlpha(0);
    rows_->AddButton(row);
    return *this;
}

MenuGroup& MenuGroup::Add(const document::Caption& caption, const std::string& icon, const char* eventId,
                          std::function<void()> action, bool hasArrow) {
    return Add(caption, icon, Make<CustomActionCommand>(std::move(action), eventId), hasArrow);
}

void MenuGroup::LateStep() {
    std::vector<SceneObject*> seen;
    for (const auto& row : rows_->ToolbarButtons())
        if (row->ItemTemplate() && row->ItemTemplate()->Owner().IsActiveInHierarchy())
            seen.push_back(&row->ItemTemplate()->Owner());
    // With three rows and the second hidden, the first keeps its line and the third, now last, has
    // none. An empty list skips the loop, so back() isn't reached.
    for (SceneObject* row : seen)
        if (const auto line = row->Find("Line")) line->SetActive(row != seen.back());
    // It stays active, so that its rows can come back.
    Owner().Get<LayoutElement>()->SetIgnored(seen.empty());
    Owner().Get<Image>()->SetEnabled(!seen.empty());
}

void MenuGroup::Destroyed() {
    for (const auto& command : std::exchange(commands_, {})) command->Dispose();
}

}  // namespace app
