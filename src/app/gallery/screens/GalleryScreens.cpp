#include "app/gallery/screens/GalleryScreens.h"

#include "app/shell/App.h"

namespace app {

bool DetailsAppScreen::IsCurrent() { return dynamic_cast<DetailsAppScreen*>(App::CurrentScreen()); }

void DetailsAppScreen::Started() {
    AddCustomParameter("ScreenView", std::string("DetailsView"), true);
    AppScreen::Started();
}

void OnlineProjectsAppScreen::Started() {
    AddCustomParameter("ScreenView", std::string("OnlineProjectsView"), true);
    AppScreen::Started();
}

}  // namespace app
