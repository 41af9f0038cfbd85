#pragma once

#include "app/social/profile/FollowCommand.h"
#include "app/social/widgets/ListSheet.h"

namespace app {

// A person in a list: avatar and name, which open their profile.
class SocialListUserInfoController : public SheetRow {
public:
    explicit SocialListUserInfoController(Ref<UserTopInfo> user) : user_(std::move(user)) { id = user_->id; }
    std::string ItemTemplateName() const override { return "Social/likes-list-user-info"; }
    void Load(Rectangle* itemTemplate) final;

protected:
    float Height(float) const override { return 64; }
    virtual void UpdateData(const SceneObject& cell);
    void OpenProfileBy(const SceneObject& cell, const char* button) const;

    const Ref<UserTopInfo> user_;
};

// A row with a button to the profile, where there is one.
class LikeListUserInfoController final : public SocialListUserInfoController {
public:
    using SocialListUserInfoController::SocialListUserInfoController;

protected:
    void UpdateData(const SceneObject& cell) override;
};

// A row with a button to follow that person, or to end that.
class FollowerListUserInfoController final : public SocialListUserInfoController {
public:
    FollowerListUserInfoController(Ref<UserTopInfo> user, Ref<UserTopInfo> currentUserInfo)
        : SocialListUserInfoController(std::move(user)), currentUserInfo_(std::move(currentUserInfo)) {}
    std::string ItemTemplateName() const override { return "Social/follow-list-user-info"; }

protected:
    void UpdateData(const SceneObject& cell) override;

private:
    void Follow(bool isFollow);
    void UpdateButtonState() const;

    Ref<UserTopInfo> currentUserInfo_;
    Ref<FollowCommand> command_;  // the one that was clicked last
};

}  // namespace app
