/*
 * Opens the sheet over a copy of the stored notifications and marks everything in the store as
 * seen when it goes. Create shows the sheet first and then fills its gallery through a list and a
 * controller, which DestroyPopup takes down again in reverse order.
 */
#include "app/social/notifications/NotificationPopup.h"

#include "app/social/notifications/NotificationStorage.h"
#include "app/ui/popups/Dialog.h"
#include "document/core/I18n.h"

namespace app {

namespace {

void MarkAllAsSeen() {
    for (const auto& notification : NotificationStorage::GetNotifications()) notification->MarkAsSeen();
}

}  // namespace

void NotificationPopup::Create() {
    Dialog::HideLastPopup();
    const auto popup = Make<NotificationPopup>();
    const auto& notifications = NotificationStorage::GetNotifications();
    popup->InitTitle(document::I18n::Translate(notifications.empty() ? "#NoNotificationMessage" : "#Notification"));
    popup->Show(Behind::Dimmed);
    popup->list_ = Make<NotificationList>(notifications);
    popup->controller_ = Make<GalleryController>(popup->Gallery(), popup->list_);
}

void NotificationPopup::Dispose() {
    // Here and in DestroyPopup the marking is done only if closing hasn't begun.
    if (!IsClosing()) MarkAllAsSeen();
    ListSheet::Dispose();
}

void NotificationPopup::DestroyPopup() {
    if (!IsClosing()) MarkAllAsSeen();
    // The member is emptied before Dispose runs, so a second call finds null and does nothing.
    if (controller_) std::exchange(controller_, nullptr)->Dispose();
    if (list_) std::exchange(list_, nullptr)->Dispose();
    ListSheet::DestroyPopup();
}

std::string SocialNotificationCommand::Icon() const {
    return NotificationStorage::HasNewNotifications() ? "icon_3d_editor/homepage_updated/notif_with_point@2x.png"
                                                      : "icon_3d_editor/homepage_updated/notif@2x.png";
}

}  // namespace app
