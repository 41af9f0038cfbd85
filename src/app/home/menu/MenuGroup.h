#pragma once

#include "app/ui/toolbars/ToolbarButtons.h"
#include "app/ui/toolbars/ToolbarCanvasController.h"

namespace app {

// A white block of rows, at the end of a column. It is out of sight while none of its rows is seen, and draws a line
// between those that are.
class MenuGroup final : public Component {
public:
    static MenuGroup& Create(SceneObject& column);

    ToolbarCanvasController& Rows() const { return *rows_; }
    // Without an icon its place stays free. With `hasArrow` it leads somewhere else.
    MenuGroup& Add(const document::Caption& caption, const std::string& icon, Ref<Command> command,
                   bool hasArrow = false);
    MenuGroup& Add(const document::Caption& caption, const std::string& icon, const char* eventId,
                   std::function<void()> action, bool hasArrow = false);

    void LateStep() override;
    void Destroyed() override;

private:
    WeakRef<ToolbarCanvasController> rows_;
    std::vector<Ref<Command>> commands_;
};

}  // namespace app
