#pragma once

#include "app/server/account/UserTopInfo.h"
#include "engine/canvas/Button.h"

namespace app {

// A person's card: avatar, name, level with its progress, and where they live. The user's own follows their profile.
// Lower than 140 it is the side menu's small card, which leads to the user's profile; else the head of a profile, whose
// parts "FollowerToolbar" and "InfoToolbar" are for its owner to fill.
class UserInfoController final : public Object {
public:
    // It becomes the first child of `parent`, that many interface units high.
    UserInfoController(SceneObject& parent, Ref<UserTopInfo> profile, float height)
        : parent_(&parent), profile_(std::move(profile)), height_(height) {}

    SceneObject* Instance() const { return instance_.Get(); }
    void UpdateData();
    // Another record of the same person.
    void OnUserProfileUpdated(const Ref<UserTopInfo>& profile);
    void Dispose();

protected:
    void Init() override;

private:
    bool IsSmall() const { return height_ < 140; }
    void UpdateAvatar() const;
    void UpdateSkill() const;

    WeakRef<SceneObject> parent_, instance_;
    Ref<UserTopInfo> profile_;
    float height_;
};

// What a tap on the user's own avatar does.
class AvatarClickController final : public Component, public PointerHandler {
public:
    static constexpr int MaxSize = 256;  // pixels

    // On: it opens their profile. Off: they pick another picture.
    bool isMainMenu = false;

    bool Handles(PointerAction action) const override { return action == PointerAction::Click; }
    void OnPointer(PointerAction action, PointerEvent& event) override;
};

}  // namespace app
