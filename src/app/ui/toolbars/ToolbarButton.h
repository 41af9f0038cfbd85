#pragma once

#include <optional>
#include <string>
#include <utility>

#include "app/ui/commands/Command.h"
#include "app/ui/gallery/GalleryItem.h"
#include "engine/canvas/Button.h"

namespace engine {
class Label;
}

namespace app {

// The button of toolbars and menus: shows a command's caption and icon, and follows its state while its toolbar asks it
// to, once a frame. The toolbar handles clicks. The button owns its command.
class ToolbarButton : public GalleryItem {
public:
    // Its place among the visible buttons of a toolbar. One alone is the first.
    enum class Positions { First, Middle, Last };

    // `maxTextLength` shortens the translated caption; 0: no limit.
    explicit ToolbarButton(Ref<Command> command, std::string caption = "", std::string icon = "",
                           std::string itemTemplateName = "", std::optional<Color> iconColor = {},
                           int maxTextLength = 0);

    std::string icon;  // a path below Gui/Icons
    // Unset ones leave the template's colours. Of the caption and the icon, each also for when it is selected.
    std::optional<Color> color, iconColor, selectedColor, selectedIconColor;

    const Ref<Command>& GetCommand() const { return command_; }
    void SetCommand(Ref<Command> command) { command_ = std::move(command); }
    std::string ItemTemplateName() const override;
    void SetSelected(bool selected) override;
    Positions Position() const { return position_; }
    virtual void SetPosition(Positions position) { position_ = position; }

    // Makes the button below `parent`.
    std::pair<SceneObject*, Button*> Instantiate(SceneObject& parent);
    void Load(Rectangle* itemTemplate) override;
    // Brings the look in line with the command. Touches the template only where something changed.
    virtual void UpdateState();
    void SetIconColor(Color color);

    void Dispose() override;
    // Together with what it shows.
    void DisposeObject();

protected:
    // The parts of the template. Any may be missing.
    Label* TextPart() const;
    virtual Image* IconPart() const;
    virtual void UpdateText();
    virtual void UpdateIcon(const std::string& icon);
    virtual void UpdateColors();

private:
    Ref<Command> command_;
    Positions position_ = Positions::First;
    bool isEnabled_ = true, isTurning_ = false;
    std::string shownCaption_;
};

}  // namespace app
