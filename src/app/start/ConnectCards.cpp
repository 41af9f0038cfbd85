/*
 * Makes the screens for details and online projects known and fills the hooks through which other
 * code creates or opens a project. It also leads from a wanted photo to its page: MakeScreenshot
 * raises the event, and the handler navigates by the photo's id.
 */
#include "app/editor/export/MakeScreenshot.h"
#include "app/gallery/screens/DetailsView.h"
#include "app/gallery/screens/GalleryNavigation.h"
#include "app/gallery/screens/GalleryScreens.h"
#include "app/gallery/screens/OpenOnlineProject.h"
#include "app/home/ProjectStorageCommandProvider.h"
#include "app/server/api/ServerApi.h"
#include "app/shell/App.h"
#include "app/start/Connect.h"
#include "app/ui/AppHooks.h"

namespace app {

void ConnectCards() {
    App::RegisterScreen<DetailsAppScreen>();
    App::RegisterScreen<OnlineProjectsAppScreen>();
    AppScreen::RegisterView<DetailsView>();
    AppHooks::IsDetailsScreen.Set(DetailsAppScreen::IsCurrent);
    App::CreateProjectCommand.Set([](const Parameters& parameters, App::ListFound found) {
        ProjectStorageCommandProvider::CreateProjectCommand(parameters, std::move(found));
    });
    App::OpenOnlineProject.Set([](const std::string& id) { OpenOnlineProject::PerformOpen(id, ""); });
    // Subscribed on behalf of the server's host and not kept in a static, unlike the subscriptions
    // that other Connect functions hold themselves.
    MakeScreenshot::PhotoWanted.Subscribe(ServerApi::Host(),
                                          [](const Ref<ProjectData>& photo) { NavigatePhoto(photo->Id(), false); });
}

}  // namespace app
