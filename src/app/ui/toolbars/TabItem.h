#pragma once

#include "app/ui/toolbars/ToolbarButton.h"
#include "engine/canvas/Colors.h"

namespace app {

// One of several tabs; its id is the tab's value. The strip that shows it gives it its command.
class TabItem : public ToolbarButton {
public:
    static constexpr char kDefaultTemplate[] = "Tabs/tab-item";

    // `activeIcon`: while the tab is active, if it has one of its own then.
    explicit TabItem(std::string value, document::Caption caption = {}, std::string icon = "",
                     std::string activeIcon = "", std::string itemTemplate = "");

    // Of the caption.
    Color activeColor = Colors::kWhite, passiveColor = Colors::kText;

    bool IsActive() const { return isActive_; }
    void SetActive(bool active);
    void Load(Rectangle* itemTemplate) override;

protected:
    void UpdateIcon() override;
    std::optional<Color> TextColor() const override { return isActive_ ? activeColor : passiveColor; }
    // Shows whether the tab is active.
    virtual void UpdateBackgroundTexture();

private:
    std::string activeIcon_;
    bool isActive_ = false;
};

// A tab of the bar along the lower edge of the home screens: an icon over its name, and a dot when there is something
// new.
class TabsPanelItem final : public TabItem {
public:
    explicit TabsPanelItem(std::string value, document::Caption caption = {}, std::string icon = "",
                           bool showNotificationIcon = false);

    Color activeIconColor = Colors::kText, passiveIconColor = Color::Bytes(165, 172, 180);

    void EnableNotificationIcon(bool enable);

protected:
    std::optional<Color> IconTint() const override { return IsActive() ? activeIconColor : passiveIconColor; }
    void UpdateBackgroundTexture() override;

private:
    bool showsNotification_;
};

}  // namespace app
