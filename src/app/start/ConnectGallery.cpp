#include "app/gallery/data/OnlineProjectsStorage.h"
#include "app/gallery/filters/OnlineProjectPresetCommand.h"
#include "app/gallery/filters/RoomBuilderState.h"
#include "app/gallery/screens/OnlineProjectsView.h"
#include "app/shell/AppScreen.h"
#include "app/start/Connect.h"
#include "document/core/Settings.h"

namespace app {

void ConnectGallery() {
    AppScreen::RegisterView<OnlineProjectsView>();
    // Nothing of an application that ran before in this process counts.
    OnlineProjectsStorage::ClearCache();
    RoomBuilderState::Forget();
    OnlineProjectPresetCommand::Forget();
    Settings::HasVisitedFindIdeas = false;
}

}  // namespace app
