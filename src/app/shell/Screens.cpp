#include "app/shell/Screens.h"

#include "app/editor/ConnectEditor.h"
#include "app/home/HomeAppScreen.h"
#include "app/home/HomeViews.h"
#include "app/shell/App.h"
#include "document/Document.h"

namespace app {

void RegisterScreens() {
    ConnectDocument();
    ConnectEditor();
    App::RegisterScreen<HomeAppScreen>();
    AppScreen::RegisterView<RoomTypesView>();
    AppScreen::RegisterView<MyProjectsView>();
    AppScreen::RegisterView<RoomShapesView>();
}

}  // namespace app
