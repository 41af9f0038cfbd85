/*
 * Builds a profile's tabs and the menu for another person's profile. The tabs turn each change of
 * selection into one call with the new tab's id, while the menu makes its commands as it opens, so
 * that it offers only what applies at that moment.
 */
#include "app/social/profile/ProfileCommands.h"

#include "app/editor/export/share/ShareCommands.h"
#include "app/server/api/ServerApi.h"
#include "app/social/comments/ReportCommands.h"
#include "app/social/widgets/SocialParts.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/toolbars/TabItem.h"
#include "document/core/AppAnalytics.h"
#include "document/core/Settings.h"

namespace app {

using namespace document;

namespace {

// A caption, underlined while it is active.
class ProfileTab final : public TabItem {
public:
    ProfileTab(const char* id, const char* caption) : TabItem(id, caption, "", "", "Tabs/tabs-panel-profile-item") {
        activeColor = Colors::kText, passiveColor = Colors::kSecondText;
    }

protected:
    Image* GetIconImage() const override { return nullptr; }
    void UpdateBackgroundTexture() override {
        if (ItemTemplate()) ShowPart(ItemTemplate()->Owner(), "Underline", IsActive());
    }
};

}  // namespace

void ProfileTabs::Init() {
    ListCommand::Init();
    ItemList tabs;
    if (!isOtherUser_) tabs.push_back(Make<ProfileTab>(AllPhotosTabId, "#Drafts"));
    tabs.push_back(Make<ProfileTab>(PublishedPhotosTabId, "#Posts"));
    if (!isOtherUser_ && Settings::RewardsSupport()) tabs.push_back(Make<ProfileTab>(RewardsTabId, "Rewards"));
    SetItems(std::move(tabs));
    // Selecting before subscribing keeps this first choice from reaching onClick_, so the owner
    // has to show the first page itself.
    SetTab(PublishedPhotosTabId, 0);
    selection_ = SelectionChanged.Subscribe([this] {
        const auto tab = SelectedItem();
        // currentGalleryName_ starts as the posts tab, so choosing that one again, or a tab twice
        // in a row, is not reported.
        if (tab && std::exchange(currentGalleryName_, tab->id) != tab->id && onClick_) onClick_(tab->id);
    });
}

void ProfileTabs::SetTab(const std::string& tabName, int defaultIndex) {
    for (const auto& tab : Items())
        if (tab->id == tabName) return SetSelectedItem(tab);
    // An unknown name with -1 leaves the selection as it is; 0 would choose the first tab.
    if (defaultIndex >= 0) SetSelectedItem(Items()[size_t(defaultIndex)]);
}

void ProfileTabs::Dispose() {
    selection_.End();
    ListCommand::Dispose();
}

void ShowProfileMenu::Click() {
    DialogParameters menu;
    menu.cancelButton = DialogButton("Cancel");
    menu.isVertical = true;
    menu.hidePopups = false;
    const auto offer = [&](const char* caption, const Ref<Command>& command) {
        // The button keeps its command and the log category itself, so it doesn't need this menu
        // command when tapped.
        menu.buttons.emplace_back(caption, [command, category = GetLogEventId()] {
            AppAnalytics::LogEvent(category, command->GetLogEventId());
            command->Click();
            command->Dispose();
        });
    };
    // Only unfollowing is offered here; following has its own button in the header.
    if (FollowCommand::IsVisible(userInfo_, false))
        offer("#Unfollow", Make<FollowCommand>(userInfo_, false, onFollowed_));
    const ShareProfileCommand::Profile shared{userInfo_->UserId(), userInfo_->Name(),
                                              ServerApi::GetShareProfileUrl(*userInfo_)};
    if (ShareProfileCommand::IsVisible(shared)) offer("Share", Make<ShareProfileCommand>(shared));
    offer("#Report", Make<ReportProfileCommand>(userInfo_->UserId()));
    MessageBox::Show(std::move(menu));
}

}  // namespace app
