/*
 * Prepares the shops: sets their addresses and loads currencies at once, and leaves the store
 * search and the picture and carpet lists until the app has loaded.
 */
#include "app/retail/affiliate/HouzzFurnitureList.h"
#include "app/retail/ikea/IkeaStoreLocator.h"
#include "app/server/api/ServerAddresses.h"
#include "app/server/api/ServerApi.h"
#include "app/server/downloads/ImagesApi.h"
#include "app/shell/Main.h"
#include "app/start/Connect.h"
#include "document/retail/CurrencyController.h"
#include "document/retail/HouzzPictureOrCarpetVariationInfo.h"

namespace app {

void ConnectRetail() {
    // Takes what ServerAddresses holds at this moment, so ConnectServer, which fills it, has to
    // run before.
    ShopAddresses::Current() = ServerAddresses::Current().shops;
    CurrencyController::Load();
    Main::AppLoaded.Subscribe(ServerApi::Host(), [](const AppLoadedEventArgs&) {
        IkeaStoreLocator::FindNearestStores(nullptr);
        HouzzCatalog::LoadPicturesAndCarpets();
    });
    HouzzPictureOrCarpetVariationInfo::PhotoDoubted.Subscribe(
        ServerApi::Host(), [](const HouzzFurniture& product, const std::string& reason) {
            ImagesApi::AddProductToBlackList(product.id, product.name, product.url, reason);
        });
}

}  // namespace app
