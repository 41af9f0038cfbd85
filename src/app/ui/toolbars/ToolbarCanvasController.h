#pragma once

#include <vector>

#include "app/ui/toolbars/ToolbarButton.h"

namespace app {

// Makes a panel a row of toolbar buttons. Once a frame it asks all commands whether they are visible and enabled, so
// nobody has to tell a toolbar that something changed.
class ToolbarCanvasController final : public Component {
public:
    // The panel's own, made on the first call.
    static ToolbarCanvasController& Create(SceneObject& panel) { return *panel.GetOrAdd<ToolbarCanvasController>(); }

    void AddButton(Ref<ToolbarButton> button);
    // Also its command. One that isn't here stands for the first with its caption.
    void RemoveButton(const Ref<ToolbarButton>& button);
    // The first with that caption, or none.
    Ref<ToolbarButton> IsButtonExist(const document::Caption& caption) const;
    // The first whose command is a T and can be clicked, or none.
    template <class T>
    Ref<ToolbarButton> GetButton() const {
        for (const auto& button : buttons_)
            if (const auto command = button->GetCommand().template As<T>())
                if (command->Enabled() && command->Visible()) return button;
        return nullptr;
    }
    const std::vector<Ref<ToolbarButton>>& ToolbarButtons() const { return buttons_; }
    // Interface units.
    float GetRectWidth() const;

    // Clicks count for nothing meanwhile.
    void SuspendInteraction(float seconds);
    // Removes all buttons, and this controller.
    void Dispose(bool disposeCommands = true);

    void Step() override;

private:
    void Click(const Ref<ToolbarButton>& button);

    std::vector<Ref<ToolbarButton>> buttons_;
    double suspendedUntil_ = 0;
};

}  // namespace app
