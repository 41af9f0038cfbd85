/*
 * Names the view each screen shows by default before the base class starts, so that the name is
 * there in time, and lets the back key end a panorama's steering.
 */
#include "app/gallery/screens/GalleryScreens.h"

#include "app/gallery/screens/DetailsView.h"
#include "app/shell/App.h"

namespace app {

bool DetailsAppScreen::IsCurrent() { return dynamic_cast<DetailsAppScreen*>(App::CurrentScreen()); }

void DetailsAppScreen::Started() {
    AddCustomParameter("ScreenView", std::string("DetailsView"), true);
    AppScreen::Started();
}

void DetailsAppScreen::OnBackKey() {
    const DetailsView* view = DetailsView::Current();
    const auto card = view ? view->GetProjectItem() : nullptr;
    // Without a view or card, back works as usual.
    if (card && card->IsControlMode()) card->ResetControlMode();
    else AppScreen::OnBackKey();
}

void OnlineProjectsAppScreen::Started() {
    AddCustomParameter("ScreenView", std::string("OnlineProjectsView"), true);
    AppScreen::Started();
}

}  // namespace app
