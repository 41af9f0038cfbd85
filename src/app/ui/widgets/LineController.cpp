/*
 * Makes a line from a template and keeps a weak reference to its rectangle, so that calls after
 * the panel has gone do nothing.
 */
#include "app/ui/widgets/LineController.h"

#include "engine/canvas/Layout.h"
#include "engine/canvas/Templates.h"

namespace app {

LineController::LineController(SceneObject& parent, Side side, float size, float anchorX, float anchorY,
                               std::string name) {
    const auto line = Templates::Instantiate("Line", &parent);
    line->SetName(std::move(name));
    // A layout group would otherwise arrange the line among its children and undo the anchors set
    // by UpdateData.
    line->GetOrAdd<LayoutElement>()->SetIgnored(true);
    area_ = Rectangle::Of(line.Get());
    UpdateData(side, size, anchorX, anchorY);
}

void LineController::UpdateData(Side side, float size, float anchorX, float anchorY) {
    if (area_) SetAnchors(*area_, side, size, anchorX, anchorY);
}

void LineController::SetColor(Color color) {
    if (area_) area_->Owner().Get<Image>()->SetColor(color);
}

void LineController::Dispose() {
    if (area_) area_->Owner().Destroy();
}

}  // namespace app
