#pragma once

#include "app/social/notifications/Notification.h"
#include "app/social/widgets/ListSheet.h"
#include "app/ui/commands/ListCommand.h"

namespace app {

// The row of a notification: who it is from, what it says, and the picture of its project. Bold on grey until it is
// read.
class NotificationGalleryItem final : public SheetRow {
public:
    explicit NotificationGalleryItem(Ref<Notification> notification) : notification_(std::move(notification)) {}

    std::string ItemTemplateName() const override { return "Galleries/notification-gallery-item"; }
    void Load(Rectangle* itemTemplate) override;
    void Click();
    void NavigateProject() const;

protected:
    float Height(float) const override { return 65; }

private:
    void UpdateAvatars(const SceneObject& cell) const;
    void UpdateColor() const;

    Ref<Notification> notification_;
};

// Notifications as they are when it is made, under headings: new ones, today's, yesterday's, this week's, this month's
// and earlier ones.
class NotificationList final : public ListCommand {
public:
    explicit NotificationList(std::vector<Ref<Notification>> notifications)
        : notifications_(std::move(notifications)) {}

    document::Caption EmptyItemsMessage() const override { return "#NoNotificationHint"; }
    bool ScrollToSelection() const override { return false; }

protected:
    void Init() override;

private:
    std::vector<Ref<Notification>> notifications_;
};

}  // namespace app
