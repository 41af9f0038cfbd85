#include "app/home/HomeAppScreen.h"
#include "app/home/HomeViews.h"
#include "app/shell/App.h"
#include "app/start/Connect.h"

namespace app {

void ConnectHome() {
    App::RegisterScreen<HomeAppScreen>();
    AppScreen::RegisterView<RoomTypesView>();
    AppScreen::RegisterView<MyProjectsView>();
    AppScreen::RegisterView<RoomShapesView>();
}

}  // namespace app
