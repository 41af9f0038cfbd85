#pragma once

#include "app/ui/toolbars/ButtonController.h"
#include "app/ui/widgets/Widget.h"

namespace app {

// A button for a command, which it owns. A command that has a caption of its own shows that.
class ButtonWidget : public Widget {
public:
    ButtonWidget(document::Caption caption, Ref<Command> command, std::string icon = "", float height = 44,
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
    document::Caption caption_;
    std::string icon_, template_;
    Ref<Command> command_;
    float height_;
};

}  // namespace app
