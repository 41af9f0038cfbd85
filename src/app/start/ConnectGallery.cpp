/*
 * Registers the online projects view, and ties the photo action to the gallery's filter and the
 * projects cache to the user.
 */
#include "app/editor/export/share/SavePhotoAction.h"
#include "app/gallery/data/OnlineProjectsStorage.h"
#include "app/gallery/filters/RoomBuilderState.h"
#include "app/gallery/screens/OnlineProjectsView.h"
#include "app/server/account/UserProfile.h"
#include "app/server/api/ServerApi.h"
#include "app/shell/AppScreen.h"
#include "app/start/Connect.h"
#include "document/core/Settings.h"

namespace app {

void ConnectGallery() {
    AppScreen::RegisterView<OnlineProjectsView>();
    // Read anew at each call, so the photo action gets the filter as it is then.
    SavePhotoAction::BrowsedRoomType.Set([] { return RoomBuilderState::Current().RoomTypeFilter(); });
    // A page tells what the user likes, and whom they follow.
    UserProfile::UserIdChanged.Subscribe(ServerApi::Host(), OnlineProjectsStorage::ClearCache);
}

}  // namespace app
