/*
 * Lists the favourites held in the current user's profile and offers a way to the gallery when
 * there are none. The ids are handed over within the call, so the error callback goes unused.
 */
#include "app/gallery/data/SavedIdeasProjectList.h"

#include "app/gallery/screens/OnlineProjectsView.h"
#include "app/server/account/UserProfile.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "document/core/Device.h"

namespace app {

void SavedIdeasProjectList::GetProjectsIds(std::function<void(const std::optional<Ids>&)> onSuccess,
                                           std::function<void()>) {
    onSuccess(UserProfile::Current().FavoritesProjectsIds());
}

// "None saved" may be claimed only once loading is done; until then the base's title stands, with
// a retry button beside it.
Caption SavedIdeasProjectList::EmptyItemsTitle() const {
    return LoadStatus() == LoadStatusTypes::Ready ? "#NoIdeasSaved" : OnlineProjectList::EmptyItemsTitle();
}

Ref<ToolbarButton> SavedIdeasProjectList::EmptyItemsButton() {
    if (LoadStatus() != LoadStatusTypes::Ready) return RetryButton();
    const auto findIdeas = [] {
        // The ideas are reset even if no screen is there to show them.
        OnlineProjectsView::ResetIdeas();
        if (AppScreen* screen = App::CurrentScreen()) screen->SetCurrentView<OnlineProjectsView>();
    };
    return MakeEmptyButton(Make<CustomActionCommand>(findIdeas, "FindIdeasClicked"), "#FindIdeasTab",
                           LoadStatusTypes::Ready);
}

int SavedIdeasProjectList::StartPadding() const {
    return Device::IsLandscapePhone() ? 0 : OnlineProjectList::StartPadding();
}

int SavedIdeasProjectList::EndPadding() const { return Device::IsLandscapePhone() ? 33 : 0; }

}  // namespace app
