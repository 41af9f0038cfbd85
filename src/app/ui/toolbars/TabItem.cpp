/*
 * Draws a tab differently while it is active: TabItem changes the icon, the caption's colour and
 * the ground, TabsPanelItem the tints, the weight of the caption and a dot. SetActive and Load
 * both end in the virtual UpdateBackgroundTexture, which is where the two classes differ most.
 */
#include "app/ui/toolbars/TabItem.h"

namespace app {

TabItem::TabItem(std::string value, document::Caption caption, std::string icon, std::string activeIcon,
                 std::string itemTemplate)
    : ToolbarButton(nullptr, std::move(caption), std::move(icon),
                    itemTemplate.empty() ? kDefaultTemplate : std::move(itemTemplate)),
      activeIcon_(std::move(activeIcon)) {
    id = std::move(value);
}

void TabItem::SetActive(bool active) {
    isActive_ = active;
    // Without a template only the flag is kept; Load draws the tab by it later.
    if (!ItemTemplate()) return;
    UpdateText();
    UpdateIcon();
    UpdateBackgroundTexture();
}

void TabItem::Load(Rectangle* itemTemplate) {
    ToolbarButton::Load(itemTemplate);
    if (itemTemplate) UpdateBackgroundTexture();
}

void TabItem::UpdateIcon() {
    // The base draws whatever `icon` holds, so the active one is lent to it for this call. Putting
    // the normal one back lets the tab return to it when it becomes inactive.
    const std::string normal = icon;
    if (isActive_ && !activeIcon_.empty()) icon = activeIcon_;
    ToolbarButton::UpdateIcon();
    icon = normal;
}

void TabItem::UpdateBackgroundTexture() {
    auto* button = ItemTemplate()->Owner().GetBelow<Button>();
    if (Graphic* ground = button ? button->Target() : nullptr)
        ground->SetColor(isActive_ ? Colors::kAccent : Colors::kField);
}

TabsPanelItem::TabsPanelItem(std::string value, document::Caption caption, std::string icon, bool showNotificationIcon)
    : TabItem(std::move(value), std::move(caption), std::move(icon), "", "Tabs/tabs-panel-bottom-item"),
      showsNotification_(showNotificationIcon) {
    activeColor = Colors::kText, passiveColor = Color::Bytes(150, 150, 150);
}

void TabsPanelItem::EnableNotificationIcon(bool enable) {
    showsNotification_ = enable;
    if (ItemTemplate()) UpdateBackgroundTexture();
}

// Replaces the base's version without calling it, so the ground keeps the colour of its template.
void TabsPanelItem::UpdateBackgroundTexture() {
    if (const auto dot = ItemTemplate()->Owner().Find("NotificationIcon")) dot->SetActive(showsNotification_);
    if (Label* text = TextPart()) text->SetWeight(IsActive() ? FontWeight::Medium : FontWeight::Regular);
}

}  // namespace app
