/*
 * Borrows a place found by name, switches it on and builds a strip of tabs in it on each load.
 */
#include "app/ui/widgets/TabsWidget.h"

namespace app {

void TabsWidget::Dispose() {
    Widget::Dispose();
    tabs_->Dispose();
}

Rectangle* TabsWidget::CreateInstance() {
    const SceneObject& container = Container()->Owner();
    auto place = container.Find(place_);
    if (!place && container.Parent()) place = container.Parent()->Find(place_);
    return Rectangle::Of(place.Get());
}

void TabsWidget::Load(Rectangle& instance) {
    instance.Owner().SetActive(true);
    strip_ = TabCanvasController::Create(tabs_, instance.Owner());
}

void TabsWidget::Unload() {
    if (!strip_) return;
    // The tabs outlive the strip, so that the next Load can use them; Dispose ends them.
    strip_->leaveCommandOnDispose = true;
    std::exchange(strip_, nullptr)->Dispose();
}

}  // namespace app
