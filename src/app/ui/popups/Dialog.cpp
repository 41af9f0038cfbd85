/*
 * Answers whether something is open by asking the boxes, the background, the popup manager and the
 * popup layer anew at each call, with no state of its own. The methods that close things take the
 * menus away first. After that they differ in which popups go and in whether these go at once or
 * by Leave.
 */
#include "app/ui/popups/Dialog.h"

#include "app/ui/AppHooks.h"
#include "app/ui/popups/Background.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/NotificationPrompt.h"
#include "app/ui/popups/PopupsManager.h"
#include "engine/canvas/Canvas.h"

namespace app {

namespace {

void HideMenus() {
    AppHooks::HideContextToolbar();
    AppHooks::HideSideMenu();
}

}  // namespace

bool Dialog::IsShownModal() {
    return MessageBox::IsDialogShown() || Background::Shown() ||
           PopupsManager::Any([](IPopup& popup) { return popup.IsModal(); });
}

bool Dialog::IsShown() {
    return MessageBox::IsDialogShown() || AppHooks::IsContextToolbarShown() || Background::Shown() ||
           PopupsManager::IsAnyActive() || IsNotificationShown();
}

bool Dialog::IsNotificationShown() {
    if (NotificationPrompt::IsShown()) return true;
    // Emoji notices are opened under the name "NotificationBox" as well, so they are passed over
    // too. A message box counts, as its panel lies on this layer.
    for (const auto& child : Canvas::PopupLayer().Owner().Children())
        if (child->IsActiveInHierarchy() && child->Name() != "NotificationBox") return true;
    return false;
}

void Dialog::HideAllPopups() {
    HideMenus();
    PopupsManager::DisposeAll([](IPopup& popup) { return !popup.IsModal(); });
}

void Dialog::HideAllButNotices() {
    HideMenus();
    PopupsManager::DisposeAll(
        [](IPopup& popup) { return !popup.IsModal() && !dynamic_cast<NotificationBox*>(&popup); });
}

void Dialog::HideLastPopup() {
    HideMenus();
    PopupsManager::DestroyLast();
}

void Dialog::HideAll(bool hideLastPopup) {
    HideMenus();
    if (!hideLastPopup) PopupsManager::DestroyAll();
    else if (const auto last = PopupsManager::GetActivePopup()) last->Leave();
}

}  // namespace app
