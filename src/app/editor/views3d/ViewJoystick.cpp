/*
 * Places the joystick of a 3D view in the bottom toolbar and keeps it placed when the screen or
 * render mode changes. Place decides between the side and the middle, and has the row of buttons
 * widen its padding to match. The destructor takes that padding back.
 */
#include "app/editor/views3d/ViewJoystick.h"

#include "app/shell/Main.h"
#include "app/state/EditorHelper.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/widgets/UISimpleJoystick.h"
#include "document/core/Device.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Templates.h"
#include "engine/input/Input.h"

namespace app {

namespace {

constexpr float kMargin = 20, kWidth = 90;

// The buttons at the lower right keep that far from the edge; the toolbar itself keeps clear of notches.
void MakeRoom(const SceneObject& toolbar, bool isWanted) {
    auto* row = toolbar.Find("RightToolbar")->Get<HorizontalGroup>();
    Padding padding = row->GetPadding();
    // Counted from the left padding rather than the present right one, so repeated calls don't add
    // up: 110 more when wanted, else the same as the left.
    padding.right = padding.left + (isWanted ? kMargin + kWidth : 0);
    row->SetPadding(padding);
}

}  // namespace

ViewJoystick::ViewJoystick(const char* icon, std::function<void()> click)
    : object_(Templates::Instantiate("Joystick", &Main::BottomToolbar().Owner())),
      screen_(Device::ScreenResolutionChanged.Subscribe([this](Vec2) { Place(); })),
      mode_(EditorHelper::RenderModeChanged.Subscribe([this] { Place(); })) {
    if (!object_) return;
    object_->SetName("Joystick");
    object_->SetSiblingIndex(1);
    auto* widget = object_->Get<UISimpleJoystick>();
    GuiUtils::SetIcon(*widget->Stick(), Concat("icon_3d_editor/joystick/", icon));
    widget->StickClick.Subscribe(*object_, std::move(click));
    Place();
}

// The room is given back first, since the toolbar is reached through the object.
ViewJoystick::~ViewJoystick() {
    if (!object_) return;  // gone with its toolbar
    MakeRoom(*object_->Parent(), false);
    object_->Destroy();
}

// Reads the input axes and not the widget, so it needs no instance.
Vec2 ViewJoystick::Movement() { return {Input::Axis("Horizontal"), Input::Axis("Vertical")}; }

void ViewJoystick::Place() {
    if (!object_) return;
    // In the middle only on an upright phone outside render mode.
    const bool isRight = !Device::IsPortraitPhone() || EditorHelper::RenderMode();
    const bool isMirrored = Templates::IsMirrored();
    const Vec2 anchor(!isRight ? .5f : isMirrored ? 0 : 1, 0);
    // Measured from the edge it is anchored to: an offset of 44 gives -64 at the right, or 64 at
    // the left when mirrored.
    const float x = isMirrored ? float(Device::LeftOffset()) + kMargin : -(float(Device::RightOffset()) + kMargin);
    auto* place = object_->Get<Rectangle>();
    place->SetPivot(anchor);
    place->SetAnchors(anchor, anchor);
    place->SetAnchoredPosition({isRight ? x : 0, 0});
    MakeRoom(*object_->Parent(), isRight);
}

}  // namespace app
