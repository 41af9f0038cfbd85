#pragma once

#include <optional>
#include <string>

#include "app/ui/commands/Command.h"
#include "app/ui/gallery/GalleryItem.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Label.h"

namespace app {

// The button of toolbars and menus: shows a command's caption and icon, and follows its state while its toolbar asks it
// to, once a frame. The toolbar handles clicks. The button owns its command.
//
// In its template the first label is the caption and the last image the icon. Either is hidden while it has nothing to
// show.
class ToolbarButton : public GalleryItem {
public:
    // Its place among the visible buttons of a toolbar. One alone is the first.
    enum class Positions { First, Middle, Last };

    // `maxTextLength` shortens the translated caption; 0: no limit.
    explicit ToolbarButton(Ref<Command> command, document::Caption caption = {}, std::string icon = "",
                           std::string itemTemplateName = "", std::optional<Color> iconColor = {},
                           int maxTextLength = 0);

    std::string icon;  // a path below Gui/Icons
    // Of the caption and the icon, each also for when it is selected. Unset ones leave those of the template and the
    // icon.
    std::optional<Color> color, iconColor, selectedColor, selectedIconColor;

    const Ref<Command>& GetCommand() const { return command_; }
    void SetCommand(Ref<Command> command);
    void SetSelected(bool selected) override;
    Positions Position() const { return position_; }
    virtual void SetPosition(Positions position) { position_ = position; }

    // Makes the button below `parent`; none when its template is missing.
    Button* Instantiate(SceneObject& parent);
    void Load(Rectangle* itemTemplate) override;
    // Brings the look in line with the command. Touches the template only where something changed.
    void UpdateState();

    void Dispose() override;
    // Together with what it shows.
    void DisposeObject();

protected:
    // The parts of the template, or none.
    virtual Label* FindText() const;
    virtual Image* GetIconImage() const;
    Label* TextPart() const { return text_.Get(); }
    Image* IconPart() const { return icon_.Get(); }
    virtual void UpdateText();
    virtual void UpdateIcon();
    // The caption's colour and the icon's, as far as one was chosen.
    virtual std::optional<Color> TextColor() const { return IsSelected() && selectedColor ? selectedColor : color; }
    virtual std::optional<Color> IconTint() const {
        return IsSelected() && selectedIconColor ? selectedIconColor : iconColor;
    }

private:
    void ShowEnabled();

    Ref<Command> command_;
    // What the command can say besides; none for most.
    const ICaptionCommand* captionCommand_ = nullptr;
    const IIconCommand* iconCommand_ = nullptr;
    const ISelectableCommand* selectableCommand_ = nullptr;
    Positions position_ = Positions::First;
    bool isEnabled_ = true, isTurning_ = false;
    WeakRef<Label> text_;
    WeakRef<Image> icon_;
    Color templateColor_;
};

}  // namespace app
