/*
 * Shows a command as a button in the widget's container and gives it a fixed height.
 */
#include "app/ui/widgets/ButtonWidget.h"

#include "engine/canvas/Layout.h"

namespace app {

Rectangle* ButtonWidget::CreateInstance() {
    // A command without a caption of its own makes this null, and caption_ is shown.
    const auto* captions = dynamic_cast<const ICaptionCommand*>(command_.Get());
    const auto button = Make<ToolbarButton>(command_, captions ? captions->Caption() : caption_, icon_, template_);
    const auto* controller = ButtonController::Create(Container()->Owner(), button, true);
    return controller ? Rectangle::Of(&controller->Owner()) : nullptr;
}

void ButtonWidget::Load(Rectangle& instance) {
    instance.SetHeight(height_);
    instance.Owner().GetOrAdd<LayoutElement>()->SetPreferredHeight(height_);
}

void ButtonWidget::Dispose() {
    Widget::Dispose();
    command_->Dispose();
}

}  // namespace app
