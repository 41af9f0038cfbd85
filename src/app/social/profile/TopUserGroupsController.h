#pragma once

#include "app/server/account/UserTopInfo.h"
#include "app/shell/ScreenView.h"

namespace app {

// The rankings by points that the user's profile holds: among friends, in their city and country, of the week and of
// the world. Where the user is ranked but not listed, their own place stands below the list.
class TopUserGroupsController final : public Object {
public:
    // The last child of `parent`, which is a column. `title`: a key, or empty. With `showFacebook` it offers that
    // sign-in to who hasn't used it.
    TopUserGroupsController(std::string title, SceneObject& parent, bool showFacebook)
        : title_(std::move(title)), parent_(&parent), showFacebook_(showFacebook) {}

    // Anew, from the profile.
    void UpdateUserTop();
    void Dispose();

protected:
    void Init() override;

private:
    // None for an empty list.
    SceneObject* AddGroup(SceneObject& column, const std::string& title, const UserTopInfo::List& topList,
                          int positionOnTop);

    std::string title_;
    WeakRef<SceneObject> parent_, instance_;
    bool showFacebook_;
    std::vector<Ref<SceneObject>> groups_;
};

// The rankings as a view of their own.
class TopUsersView final : public ScreenView {
public:
    void EnterView(const Parameters& parameters) override;
    void ExitView() override;

private:
    Ref<SceneObject> page_;
    Ref<TopUserGroupsController> topUserGroups_;
    Subscription top_;
};

}  // namespace app
