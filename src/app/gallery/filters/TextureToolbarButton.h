#pragma once

#include "app/ui/toolbars/ToolbarButton.h"

namespace app {

// The button of a preset: a picture under its name. While it is selected the picture is dimmed, and ticked.
class TextureToolbarButton final : public ToolbarButton {
public:
    // `customIcon` stands over the picture, and may be empty.
    TextureToolbarButton(Ref<Command> command, document::Caption caption, std::string icon, std::string customIcon);

    Vec2 Size() const override;
    void Load(Rectangle* itemTemplate) override;
    void SetSelected(bool selected) override;

protected:
    Image* GetIconImage() const override;

private:
    void ShowSelection();

    std::string customIcon_;
};

}  // namespace app
