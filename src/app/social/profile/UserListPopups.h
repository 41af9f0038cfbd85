#pragma once

#include "app/server/account/UserTopInfo.h"
#include "app/social/widgets/ListSheet.h"
#include "document/storage/IProjectData.h"

namespace app {

// A list of people, each of whom leads to their profile: a sheet on an upright phone, else a panel at the side.
class SocialUserPopup : public ListSheet {
protected:
    static constexpr float PhonePortraitPopupHeight = 600, PanelWidth = 375;

    SocialUserPopup() : ListSheet("Social/likes-list-content", "Content") {}
    // `titleKey` gets their number.
    void Open(const std::string& titleKey, UIGalleryBase::ItemList rows);
    Vec2 PreferredSize() const override { return {PanelWidth, PhonePortraitPopupHeight}; }
    void UpdateSize() override;
};

// Who likes one of the user's own projects.
class LikesListPopup final : public SocialUserPopup {
public:
    // It opens when the list has come. Nothing happens while one is on its way.
    static void Create(const Ref<document::IProjectData>& projectData);
};

// Who follows somebody, or whom they follow; the user can follow each of them.
class FollowerListPopup final : public SocialUserPopup {
public:
    // `currentUserInfo`: the user's own profile, whose `following` is kept in step; or none.
    static void Create(const UserTopInfo::List& users, bool isFollowers, const Ref<UserTopInfo>& currentUserInfo);
};

}  // namespace app
