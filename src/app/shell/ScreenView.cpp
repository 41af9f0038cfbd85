/*
 * Switches a view on and off with its screen: entering enables it and listens for resolution
 * changes, leaving ends both and hides popups. Each frame that finds the camera moving restarts
 * the count behind StoppedTime.
 */
#include "app/shell/ScreenView.h"

#include "app/shell/AppScreen.h"
#include "app/ui/popups/Dialog.h"
#include "document/core/Device.h"
#include "engine/base/Frame.h"

namespace app {

float ScreenView::StoppedTime() const { return float(Frame::Now() - movedAt_); }

void ScreenView::EnterView(const Parameters&) {
    SetEnabled(true);
    resolution_ = document::Device::ScreenResolutionChanged.Subscribe([this](Vec2) { ScreenResolutionChanged(); });
    AppScreen::DisposeToolbars();
}

void ScreenView::ExitView() {
    SetEnabled(false);
    resolution_.End();
    Dialog::HideAllPopups();
    AppScreen::DisposeToolbars();
}

void ScreenView::Step() {
    if (!Stopped()) movedAt_ = Frame::Now();
}

}  // namespace app
