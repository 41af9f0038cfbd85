#pragma once

#include "app/ui/toolbars/ButtonController.h"
#include "app/ui/widgets/Widget.h"

namespace app {

// A button for a command, which it owns. The caption is a text or its key; a command that has one of its own shows
// that.
class ButtonWidget : public Widget {
public:
    ButtonWidget(std::string caption, Ref<Command> command, std::string icon = "", float height = 44,
                 std::string itemTemplate = "")
        : caption_(std::move(caption)),
          icon_(std::move(icon)),
          template_(std::move(itemTemplate)),
          command_(std::move(command)),
          height_(height) {}
    void Dispose() override;

protected:
    Rectangle* CreateInstance() override;
    void Load(Rectangle& instance) override;

private:
    std::string caption_, icon_, template_;
    Ref<Command> command_;
    float height_;
};

}  // namespace app
