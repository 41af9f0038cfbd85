/*
 * Ties the furniture catalogue to the editor and to the services of the document. FollowEditor
 * resets the catalogue's controller when a project closes and lets it remember its view when an
 * editor view comes up; the hooks then answer for the open panel, recent variations and custom
 * pictures.
 */
#include "app/editor/catalog_ui/FurnitureAdding.h"
#include "app/editor/catalog_ui/FurnitureCatalogController.h"
#include "app/editor/catalog_ui/FurnitureShopView.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/shell/AppScreen.h"
#include "app/start/Connect.h"
#include "document/catalog/CatalogServices.h"
#include "document/catalog/RecentFurnitureController.h"
#include "document/storage/CustomImages.h"

namespace app {

namespace {

void FollowEditor() {
    // Kept in a static beyond one Application, hence the clearing: without it a second start would
    // handle every event twice.
    static auto* subscriptions = new std::vector<Subscription>();
    subscriptions->clear();
    subscriptions->push_back(
        ProjectController::Closing.Subscribe([] { FurnitureCatalogController::Instance().Reset(); }));
    subscriptions->push_back(AppScreen::ViewChanged.Subscribe([](AppScreen& screen) {
        // The cast gives null for other views, and also when there is no current view, so those
        // leave the remembered view alone.
        if (dynamic_cast<BaseEditorView*>(screen.CurrentView())) FurnitureCatalogController::Instance().RememberView();
    }));
}

}  // namespace

void ConnectCatalog() {
    FollowEditor();
    View::OpenPanel.Set([] { return FurnitureCatalogController::Instance().Panel(); });
    CatalogServices::Instance().recentVariations.Set(RecentFurnitureController::GetVariations);
    CatalogServices::Instance().addCustomPicture.Set(
        [](const Ref<Texture>& picture, const std::string& id, const std::function<void(std::string)>& done) {
            // Called before the hook returns, also without a picture: then the id it gets is
            // empty.
            done(picture ? CustomImages::AddCustomTexture(*picture, id) : "");
        });
    FurnitureAdding::TellOfTrouble();
    AppScreen::RegisterView<FurnitureShopView>();
}

}  // namespace app
