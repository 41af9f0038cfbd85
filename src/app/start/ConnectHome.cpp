/*
 * Registers the home screen with its views and hooks the start page up to the rest of the app.
 * Some calls take effect at once; the rest waits in handlers bound to the server host: opening a
 * project anew, asking for a review, and what follows the app's loading.
 */
#include "app/editor/export/share/ShareRender.h"
#include "app/home/HomeAppScreen.h"
#include "app/home/MyViews.h"
#include "app/home/ProjectCommands.h"
#include "app/home/articles/ArticlesList.h"
#include "app/home/menu/LanguagePopup.h"
#include "app/home/menu/MainMenuController.h"
#include "app/server/api/ServerApi.h"
#include "app/server/sync/ProjectsSyncApi.h"
#include "app/shell/App.h"
#include "app/shell/Main.h"
#include "app/shell/prompts/RateAppController.h"
#include "app/shell/prompts/UsersAppTranslateController.h"
#include "app/shell/prompts/WhatsNewController.h"
#include "app/start/Connect.h"
#include "app/ui/AppHooks.h"

namespace app {

void ConnectHome() {
    App::RegisterScreen<HomeAppScreen>();
    AppScreen::RegisterView<RoomTypesView>();
    AppScreen::RegisterView<MyProjectsView>();
    AppScreen::RegisterView<MyPhotosView>();
    AppScreen::RegisterView<SavedIdeasView>();
    AppScreen::RegisterView<RoomShapesView>();
    AppScreen::RegisterView<HomeView>();
    AppScreen::RegisterView<ArticlesView>();

    AppHooks::HideSideMenu.Set(MainMenuController::Hide);
    LanguagePopup::UseChosen();

    // The handler is a plain function that cannot wait, so it starts OpenAnew as a routine on
    // RoutineHost.
    ProjectsSyncApi::OpenOneIsOld.Subscribe(ServerApi::Host(), [](const std::string& directoryPath, int64_t updated) {
        StartRoutine(RoutineHost(), OpenMyProject::OpenAnew(directoryPath, updated));
    });
    RateAppController::Begin();
    RenderSharing::Done.Subscribe(ServerApi::Host(),
                                  [](const std::string& what) { RateAppController::ShowReviewNotification(what); });
    // Subscribed rather than called here, as the start arguments are there only once the app has
    // loaded.
    Main::AppLoaded.Subscribe(ServerApi::Host(), [](const AppLoadedEventArgs& start) {
        WhatsNewController::OnAppLoaded(start);
        UsersAppTranslateController::Load();
    });
}

}  // namespace app
