/*
 * Lays out a profile's header, fills its counters and keeps them right as follows change. It may
 * start with a brief record of the person, and TakeFullProfile later puts the full one with both
 * lists in its place; HasLists tells the two stages apart, and counters, list popups and follow
 * handling depend on it. UpdateLayout sizes the panel for the screen, and Slide then moves it with
 * whatever scrolls below. Callbacks that may come late hold only weak references to the header.
 */
#include "app/social/profile/ProfileHeader.h"

#include "app/server/account/UserProfile.h"
#include "app/shell/LateAnswer.h"
#include "app/shell/Main.h"
#include "app/social/api/SocialApi.h"
#include "app/social/profile/UserListPopups.h"
#include "app/social/widgets/SocialParts.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/RectTools.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/I18n.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/Templates.h"

namespace app {

using namespace social;

namespace {

constexpr float kWidest = 560;  // of the card and the tabs

}  // namespace

void ProfileHeader::Init() {
    panel_ = Templates::Instantiate("Social/profile-header", parent_.Get());
    card_ = Make<UserInfoController>(*panel_->Find("Content"), user_, UserInfoHeight());
    tabStrip_ = TabCanvasController::Create(tabs_, *panel_->Find("ButtonsPanel"));
    summary_ = UserSummaryController::Create(*panel_->Find("InfoToolbar"), "#UserSummaryHint", user_);
    InitCounters();
    if (!user_->IsCurrent()) InitFollowButtons();
    UpdateLayout();
}

void ProfileHeader::Dispose() {
    following_.End();
    card_->Dispose();
    tabStrip_->Dispose();
    if (panel_) panel_->Destroy();
    // Slide may have left the shared bar without a ground, which the next screen would inherit.
    Main::TopToolbar().SetGround(Toolbar::Ground::Plain);
}

// ---- Who it is ----

void ProfileHeader::TakeFullProfile(const Ref<UserInfo>& full) {
    // What the server left empty is kept from the record shown so far, before that one is
    // replaced.
    if (full->avatar.empty()) full->avatar = user_->avatar;
    if (full->location.empty()) full->location = user_->location;
    user_ = full;
    if (full->IsCurrentSigned()) UserProfile::Current().TakeFollows(*full);
    // The user's own text may be newer than the server's.
    summary_->UpdateText(full->IsCurrent() ? UserProfile::Current().aboutText : full->about);
    following_ = full->FollowingUpdated.Subscribe([this] { UpdateCounters(); });
    UpdateCounters();
    if (SocialApi::IsFollowing(full)) FollowHandler()(true);  // maybe only since it was asked for
    card_->OnUserProfileUpdated(full);
    // Emptied before the call, so the list opens once; HasLists is true by now, and ShowList goes
    // straight to the popup.
    if (const auto show = std::exchange(showAwaited_, nullptr)) show();
}

void ProfileHeader::InitCounters() {
    const SceneObject& counters = *panel_->Find("FollowerToolbar");
    for (const char* name : {"Following", "Followers", "Rewards"})
        SetText(*counters.Find(name), "Title", I18n::Translate(name));
    OnTap(counters, "Following", [this] { ShowList(false); });
    OnTap(counters, "Followers", [this] { ShowList(true); });
    OnTap(counters, "Rewards", [this] { tabs_->SetTab(ProfileTabs::RewardsTabId); });
    ShowPart(counters, "Rewards", user_->IsCurrent() && Settings::RewardsSupport());
    SetRewardCount(0);
    UpdateCounters();
}

void ProfileHeader::UpdateCounters() const {
    // Until the lists are there, the signed-in user's counts come from what this device remembers.
    const bool isRemembered = !HasLists() && user_->IsCurrentSigned();
    UpdateFollowToolbar("Following", isRemembered ? SocialApi::FollowingCount() : int(user_->following.size()));
    UpdateFollowToolbar("Followers",
                        isRemembered ? UserProfile::Current().followersCount : int(user_->followers.size()));
}

void ProfileHeader::UpdateFollowToolbar(const char* name, int value) const {
    if (panel_) SetText(*panel_->Find("FollowerToolbar")->Find(name), "Count", std::to_string(value));
}

void ProfileHeader::ShowList(bool isFollowers) {
    if (HasLists())
        return FollowerListPopup::Create(isFollowers ? user_->followers : user_->following, isFollowers,
                                         user_->IsCurrent() ? user_ : nullptr);
    // Without a backend or an account there is nothing to wait for.
    if (!ServerApi::HasBackend() || user_->IsCurrentUnsigned()) return;
    const auto answer = LateAnswer::Await();
    // Of several taps while waiting, only the last one's list is kept for opening.
    showAwaited_ = [=, self = WeakRef(this)] {
        answer->Open([=] {
            if (self) self->ShowList(isFollowers);
        });
    };
    // The screen has asked too, maybe in vain. What comes first counts.
    ServerApi::GetUserFullData(user_->id, [answer, self = WeakRef(this)](const Ref<UserInfo>& full) {
        if (full && self && !self->HasLists()) self->TakeFullProfile(full);
        else if (!full && answer->Take()) NotificationBox::Show("#CheckInternetConnectionAndTryAgain", true);
    });
}

// ---- Following ----

void ProfileHeader::InitFollowButtons() {
    const auto followed = Make<CustomActionCommand>(nullptr);
    // A mark rather than a button: it does nothing and stays disabled, and it shows when
    // unfollowing would be possible.
    followed->enabledStateCommand = Make<VisibilityCommand>([] { return false; });
    followed->visibilityCommand =
        Make<VisibilityCommand>([user = user_] { return FollowCommand::IsVisible(user, false); });
    auto& buttons = ToolbarCanvasController::Create(*panel_->Find("ButtonToolbar"));
    buttons.AddButton(
        Make<ToolbarButton>(Make<FollowCommand>(user_, true, FollowHandler()), "#Follow", "", "Social/follow-button"));
    buttons.AddButton(Make<ToolbarButton>(followed, "#Subscribed", "icon_3d_editor/edit_furniture/ok@2x.png",
                                          "Social/followed-mark", Colors::kSuccess));
}

FollowCommand::Followed ProfileHeader::FollowHandler() {
    return [self = WeakRef(this)](bool success) {
        // Without lists there is nothing to correct yet; TakeFullProfile calls this again for
        // somebody who is followed once they are there.
        if (!self || !success || !self->HasLists()) return;
        const Ref<UserTopInfo>& user = self->user_;
        // ToToggle gives none when the list already agrees, so a repeated call cannot flip the
        // entry back.
        if (const auto entry = FollowCommand::ToToggle(user->followers, UserProfile::Current().UserTopInfo(),
                                                       SocialApi::IsFollowing(user)))
            user->UpdateFollower(entry);
        self->UpdateCounters();
    };
}

// ---- Layout ----

float ProfileHeader::FullUserInfoHeight() const {
    return float(Device::TopOffset()) + (user_->IsCurrent() ? 210 : 190);
}
bool ProfileHeader::ShowsTabs() const { return user_->IsCurrent() || Device::IsPortraitPhone(); }

void ProfileHeader::UpdateLayout() {
    const float room = GuiUtils::ScreenSize().x - float(Device::LeftOffset() + Device::RightOffset());
    Rectangle& content = *Part<Rectangle>(*panel_, "Content");
    // With a top offset of 20 the user's own header is 20 + 210 + 50 = 280 high, and the content
    // gets 280 - 20 - 10 = 250.
    Rectangle::Of(panel_.Get())->SetHeight(GalleryTopOffset());
    content.SetWidth(std::min(room, kWidest));
    content.SetHeight(GalleryTopOffset() - float(Device::TopOffset()) - 10);
    ShowPart(*panel_, "ProfileTabsPanel", ShowsTabs());

    const auto buttons = panel_->Find("ButtonToolbar");
    buttons->SetActive(!user_->IsCurrent());
    buttons->SetParent(panel_->Find(ShowsTabs() ? "FollowerToolbar" : "Foot").Get(), false);
    // Forgetting the last position makes the next Slide place the panel again even if nothing has
    // scrolled.
    scrolled_.reset();
}

// The screen's bar gets its ground as soon as something passes below it.
void ProfileHeader::Slide(float scrolled) {
    if (std::exchange(scrolled_, scrolled) == scrolled) return;
    // With tabs the panel stops when they reach the bar: for 230 above them and a bar of 60, after
    // 170. Without them it moves on until all of it is behind the bar.
    const float furthest = (ShowsTabs() ? FullUserInfoHeight() : GalleryTopOffset()) - float(GuiUtils::TopMenuHeight());
    SetPosY(*Rectangle::Of(panel_.Get()), std::min(scrolled, furthest));
    Main::TopToolbar().SetGround(scrolled > 8 ? Toolbar::Ground::Plain : Toolbar::Ground::None);
}

}  // namespace app
