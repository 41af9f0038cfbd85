/*
 * Places a toolbar made from a template in an upper corner of the toolbar layer. The side is
 * settled once at creation, while the position is worked out again at each change of the screen's
 * resolution.
 */
#include "app/ui/toolbars/ExtraToolbar.h"

#include "document/core/Device.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Templates.h"

namespace app {

using document::Device;

ExtraToolbar& ExtraToolbar::CreateExtraToolbar(Edge edge) {
    const auto object = Templates::Instantiate("Toolbar/extra-toolbar", &Canvas::ToolbarLayer().Owner());
    object->SetName("ExtraToolbar");
    auto* toolbar = object->Add<ExtraToolbar>();
    // Mirroring flips the side: Left when mirrored gives true != true, so false, and the bar
    // stands at the right.
    toolbar->isLeftAligned_ = (edge == Edge::Left) != Templates::IsMirrored();
    Device::ScreenResolutionChanged.Subscribe(*toolbar, [toolbar](Vec2) { toolbar->UpdatePosition(); });
    toolbar->UpdatePosition();
    return *toolbar;
}

void ExtraToolbar::UpdatePosition() {
    Rectangle& area = *Rectangle::Of(&Owner());
    // One corner serves as anchor and pivot, so the offsets below run inwards from it: a left
    // offset of 44 gives x = 12 + 44 = 56.
    const Vec2 corner(isLeftAligned_ ? 0 : 1, 1);
    area.SetAnchors(corner, corner);
    area.SetPivot(corner);
    area.SetAnchoredPosition(
        {isLeftAligned_ ? kSide + float(Device::LeftOffset()) : -kSide - float(Device::RightOffset()),
         -kTop - float(Device::TopOffset())});
}

void ExtraToolbar::Dispose() {
    Toolbar().Dispose();
    Owner().Destroy();
}

}  // namespace app
