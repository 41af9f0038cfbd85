#include "app/shell/Screens.h"

#include "app/home/HomeAppScreen.h"
#include "app/home/HomeViews.h"
#include "app/shell/App.h"

namespace app {

void RegisterScreens() {
    App::RegisterScreen<HomeAppScreen>();
    AppScreen::RegisterView<RoomTypesView>();
    AppScreen::RegisterView<MyProjectsView>();
    AppScreen::RegisterView<RoomShapesView>();
}

}  // namespace app
