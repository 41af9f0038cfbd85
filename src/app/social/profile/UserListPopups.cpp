#include "app/social/profile/UserListPopups.h"

#include "app/social/api/SocialApi.h"
#include "app/social/profile/UserListRows.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/Dialog.h"
#include "document/core/I18n.h"
#include "engine/canvas/Layout.h"

namespace app {

void SocialUserPopup::Open(const std::string& titleKey, UIGalleryBase::ItemList rows) {
    InitTitle(I18n::Translate(titleKey, {std::to_string(rows.size())}));
    Show(Behind::Covered);
    Gallery().SetContents(std::move(rows));
}

void SocialUserPopup::UpdateSize() {
    if (!Instance()) return;
    if (Device::IsPortraitPhone()) {
        SetFromTop(false);
        return ListSheet::UpdateSize();
    }
    SetAtSide(Side::Right);
    const float right = 2 * float(Device::RightOffset());
    Instance()->Get<LinearGroup>()->SetPadding({.right = right, .top = float(Device::TopOffset())});
    Rectangle::Of(Instance())->SetSizeDelta({PanelWidth + right, GuiUtils::ScreenSize().y});
}

void LikesListPopup::Create(const Ref<document::IProjectData>& projectData) {
    // Held by the request, so it ends with that however it ends.
    static auto& download = *new std::weak_ptr<bool>();
    if (const auto isDownloading = download.lock(); isDownloading && *isDownloading) return;
    const auto isDownloading = std::make_shared<bool>(true);
    download = isDownloading;

    SocialApi::GetProjectLikes(projectData, [isDownloading](const std::optional<UserTopInfo::List>& likers) {
        *isDownloading = false;
        if (!likers) return;
        UIGalleryBase::ItemList rows;
        for (const auto& user : *likers) rows.push_back(Make<LikeListUserInfoController>(user));
        Dialog::HideAllPopups();
        Make<LikesListPopup>()->Open("#LikesListTitle", std::move(rows));
    });
}

void FollowerListPopup::Create(const UserTopInfo::List& users, bool isFollowers,
                               const Ref<UserTopInfo>& currentUserInfo) {
    UIGalleryBase::ItemList rows;
    for (const auto& user : users)
        rows.push_back(Make<FollowerListUserInfoController>(UserTopInfo::FixCurrent(user), currentUserInfo));
    Dialog::HideAllPopups();
    Make<FollowerListPopup>()->Open(isFollowers ? "FollowersWithCounter" : "FollowingWithCounter", std::move(rows));
}

}  // namespace app
