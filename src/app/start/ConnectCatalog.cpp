#include "app/editor/catalog_ui/FurnitureAdding.h"
#include "app/editor/catalog_ui/FurnitureCatalogController.h"
#include "app/editor/catalog_ui/FurnitureShopView.h"
#include "app/shell/AppScreen.h"
#include "app/start/Connect.h"
#include "document/catalog/CatalogServices.h"
#include "document/catalog/RecentFurnitureController.h"

namespace app {

void ConnectCatalog() {
    View::OpenPanel.Set([] { return FurnitureCatalogController::Instance().Panel(); });
    CatalogServices::Instance().recentVariations.Set(RecentFurnitureController::GetVariations);
    FurnitureAdding::TellOfTrouble();
    AppScreen::RegisterView<FurnitureShopView>();
}

}  // namespace app
