/*
 * Fills popups with rows of people: those who like a project, or a person's followers and those
 * they follow. Each Create gathers its rows, closes the popups that are open and hands the rows to
 * Open on a new popup. Likes need a sign-in and an answer from the server first, while followers
 * are passed in ready.
 */
#include "app/social/profile/UserListPopups.h"

#include "app/server/account/SignInDialogController.h"
#include "app/shell/LateAnswer.h"
#include "app/social/api/SocialApi.h"
#include "app/social/profile/UserListRows.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/Dialog.h"
#include "document/core/I18n.h"
#include "engine/canvas/Layout.h"

namespace app {

void SocialUserPopup::Open(const std::string& titleKey, UIGalleryBase::ItemList rows) {
    // The title takes the count, so it is made before the rows are moved away below.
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
    // The same amount is added to the width and to the padding, so the rows keep PanelWidth: with
    // `right` at 40 the sheet is 40 wider and its content as wide as before.
    const float right = 2 * float(Device::RightOffset());
    Instance()->Get<LinearGroup>()->SetPadding({.right = right, .top = float(Device::TopOffset())});
    Rectangle::Of(Instance())->SetSizeDelta({PanelWidth + right, GuiUtils::ScreenSize().y});
}

void LikesListPopup::Create(const Ref<document::IProjectData>& projectData) {
    const auto ask = [projectData](bool isSignedIn) {
        if (!isSignedIn) return;
        const auto answer = LateAnswer::Await();
        SocialApi::GetProjectLikes(projectData, [answer](const std::optional<UserTopInfo::List>& likers) {
            // No value means there is nothing to open, which differs from an empty list: that
            // still opens, with 0 in the title.
            if (!likers) return void(answer->Take());
            // The list is copied, so the closure doesn't depend on the callback's argument.
            answer->Open([likers = *likers] {
                UIGalleryBase::ItemList rows;
                for (const auto& user : likers) rows.push_back(Make<LikeListUserInfoController>(user));
                // Done before the new popup is opened, which would otherwise be hidden too.
                Dialog::HideAllPopups();
                Make<LikesListPopup>()->Open("#LikesListTitle", std::move(rows));
            });
        });
    };
    SignInDialogController::CheckAuthorised(ask);
}

// `isFollowers` chooses the title and nothing else; the caller picks the matching list.
void FollowerListPopup::Create(const UserTopInfo::List& users, bool isFollowers,
                               const Ref<UserTopInfo>& currentUserInfo) {
    UIGalleryBase::ItemList rows;
    for (const auto& user : users)
        rows.push_back(Make<FollowerListUserInfoController>(UserTopInfo::FixCurrent(user), currentUserInfo));
    Dialog::HideAllPopups();
    Make<FollowerListPopup>()->Open(isFollowers ? "FollowersWithCounter" : "FollowingWithCounter", std::move(rows));
}

}  // namespace app
