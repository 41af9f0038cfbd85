/*
 * Carries out the back button and the side menu's button, judging by App's current screen whether
 * each applies.
 */
#include "app/home/NavigationCommands.h"

#include "app/editor_screen/EditorAppScreen.h"
#include "app/home/HomeAppScreen.h"
#include "app/home/menu/MainMenuController.h"
#include "app/shell/App.h"
#include "app/state/EditorHelper.h"

namespace app {

bool NavigateBack::Enabled() const { return Command::Enabled() && App::CanNavigateBack(); }

void NavigateBack::Click() {
    if (alreadyClicked_) return;
    // Click calls itself again through RunAsync until the navigation is over; the weak reference
    // lets the button vanish in the meantime.
    if (App::IsNavigating())
        return RunAsync([self = WeakRef(this)] {
            if (self && !self->IsDisposed()) self->Click();
        });
    if (!App::CanNavigateBack()) return;
    // Set only once there is a way back, so a click without one doesn't use the button up.
    alreadyClicked_ = true;
    if (beforeClickAction_) beforeClickAction_();
    App::NavigateBack();
}

bool NavigateMainMenu::Visible() const {
    if (dynamic_cast<HomeAppScreen*>(App::CurrentScreen())) return true;
    return dynamic_cast<EditorAppScreen*>(App::CurrentScreen()) && !EditorHelper::RenderMode() &&
           !EditorHelper::IsWall2D() && !EditorHelper::IsCeiling2D() && !EditorHelper::EditRoomModeStrict();
}

void NavigateMainMenu::Click() { MainMenuController::Show(); }

}  // namespace app
