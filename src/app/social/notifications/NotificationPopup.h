#pragma once

#include "app/social/notifications/NotificationList.h"
#include "app/ui/gallery/GalleryController.h"

namespace app {

// The sheet with the stored notifications. When it closes, all count as seen, also those that came meanwhile.
class NotificationPopup final : public ListSheet {
public:
    static void Create();

    NotificationPopup() : ListSheet("Social/likes-list-content", "Content") {}
    void Dispose() override;
    void DestroyPopup() override;

protected:
    Vec2 PreferredSize() const override { return {400, 518}; }

private:
    Ref<NotificationList> list_;
    Ref<GalleryController> controller_;
};

// The bell, which opens it and shows whether there is something new.
class SocialNotificationCommand final : public Command, public IIconCommand {
public:
    std::string Icon() const override;
    void Click() override { NotificationPopup::Create(); }
};

}  // namespace app
