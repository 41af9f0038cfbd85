/*
 * Feeds a gallery list with the ids of one user's projects, read from that user's profile on the
 * server. The ids are kept after the first answer and dropped when items are removed or the
 * account changes. The number of rows decides whether cards show pictures alone, and the load
 * status decides what fills an empty list.
 */
#include "app/gallery/data/PublishedProjectList.h"

#include "app/server/account/UserProfile.h"
#include "app/social/profile/FollowCommand.h"
#include "app/ui/toolbars/ToolbarButton.h"
#include "document/core/Device.h"

namespace app {

using namespace document;

// The current user is stored as none, so the list follows whoever is signed in, and only then
// refreshes on a change of account.
PublishedProjectList::PublishedProjectList(Ref<UserTopInfo> filterByUser)
    : filterByUser_(filterByUser && !filterByUser->IsCurrent() ? filterByUser : nullptr) {
    refreshOnUserIdChanged = !filterByUser_;
}

Ref<UserTopInfo> PublishedProjectList::GetUser() const {
    return filterByUser_ ? filterByUser_ : UserProfile::Current().UserTopInfo();
}

// ---- Its ids ----

void PublishedProjectList::GetProjectsIds(std::function<void(const std::optional<Ids>&)> onSuccess,
                                          std::function<void()> onError) {
    const auto user = GetUser();
    if (user->IsCurrentUnsigned()) return onSuccess(Ids());
    if (projectIds_) return onSuccess(projectIds_);
    ServerApi::GetUserFullData(user->UserId(), [=, list = WeakRef(this)](Ref<UserInfo> profile) {
        if (!profile || !list || list->IsDisposed()) return onError();
        Ids ids;
        for (const UserInfoProjectData& project : profile->projects) ids.push_back(project.id);
        // The account may have changed during the request, so ids are kept only if they still
        // belong to the list's user.
        if (list->GetUser()->UserId() == user->UserId()) list->projectIds_ = ids;
        onSuccess(ids);
    });
}

void PublishedProjectList::RemoveItems(const ItemList& items) {
    // Kept ids would still name the removed projects.
    projectIds_.reset();
    OnlineProjectList::RemoveItems(items);
}

void PublishedProjectList::OnUserIdChanged() {
    projectIds_.reset();
    OnlineProjectList::OnUserIdChanged();
}

// ---- How it is shown ----

bool PublishedProjectList::IsImageOnly() const { return RowsPattern().size() > (Device::IsPortraitPhone() ? 2 : 3); }

void PublishedProjectList::SetRowsPattern(std::vector<std::vector<int>> pattern) {
    OnlineProjectList::SetRowsPattern(std::move(pattern));
    // Comes after the base has stored the pattern, which IsImageOnly reads: 3 rows mean pictures
    // alone on a portrait phone (3 > 2), but not elsewhere.
    SetOnlyImage(IsImageOnly());
}

void PublishedProjectList::SetItems(ItemList items) {
    // Must precede the move, which gives the items away.
    SetOnlyImage(IsImageOnly(), items);
    OnlineProjectList::SetItems(std::move(items));
}

Caption PublishedProjectList::EmptyItemsTitle() const {
    if (LoadStatus() != LoadStatusTypes::Ready) return OnlineProjectList::EmptyItemsTitle();
    return GetUser()->IsCurrentUnsigned() ? "#NotSignedIn" : "#PortfolioEmptyMessage";
}

Ref<ToolbarButton> PublishedProjectList::EmptyItemsButton() {
    if (LoadStatus() != LoadStatusTypes::Ready) return RetryButton();
    if (filterByUser_) return nullptr;
    if (GetUser()->IsCurrentUnsigned())
        return Device::IsLandscapePhone() ? nullptr
                                          : MakeEmptyButton(Make<ChooseSignIn>(), "Sign in", LoadStatusTypes::Ready);
    // Weak, as the button may outlive the list.
    const auto start = [list = WeakRef(this)] {
        if (list) list->StartPublishing.Raise();
    };
    return MakeEmptyButton(Make<CustomActionCommand>(start, "StartPublishing"), "#StartPublishing",
                           LoadStatusTypes::Ready);
}

}  // namespace app
