/*
 * Connects the user's own assets to the catalogue and starts asset processing when it is wanted.
 * The hooks are filled at once, while the AssetProcessor waits for the application to be loaded or
 * for the debug mode to change.
 */
#include "app/asset_editor/commands/AssetCommands.h"
#include "app/asset_editor/commands/VariationCommands.h"
#include "app/asset_editor/import/AssetProcessor.h"
#include "app/asset_editor/model/BuiltinAssetStorage.h"
#include "app/editor/catalog_ui/CatalogEditing.h"
#include "app/server/assets/AssetInfoStorage.h"
#include "app/server/assets/FurnitureAssetHelper.h"
#include "app/server/assets/UserAssetEntityStorage.h"
#include "app/shell/Main.h"
#include "app/start/Connect.h"
#include "document/catalog/AssetSettings.h"
#include "document/catalog/CatalogServices.h"

namespace app {

// May be called any number of times: it leaves without effect while assets aren't supported or
// Main is missing, and an AssetProcessor already on Main's owner keeps a second from being added.
static void StartEditingAssets() {
    if (!AssetSettings::IsSupported() || !Main::Instance() || Main::Instance()->Owner().Get<AssetProcessor>()) return;
    if (AssetSettings::IsAuthoring()) BuiltinAssetStorage::ListAuthored();
    Main::Instance()->Owner().Add<AssetProcessor>();
}

void ConnectAssets() {
    CatalogServices::Instance().userAssets.Set(UserAssetEntityStorage::GetAllMy);
    // The id is first turned into the current one, so an asset is looked up by that and not by the
    // id handed in.
    CatalogServices::Instance().findUserAsset.Set(
        [](const auto& id) { return UserAssetEntityStorage::TryGet(AssetInfoStorage::CurrentId(id)); });
    AssetSettings::LastEdit.Set(FurnitureAssetHelper::GetAssetLastEdit);

    CatalogEditing::AddAsset.Set([] { Make<AddAsset>()->Click(); });
    CatalogEditing::EditAsset.Set(
        [](const auto& variation) -> Ref<Command> { return Make<EditFurnitureVariation>(variation); });
    // The array outlives the Application, and a new start assigns over it, so the subscriptions of
    // the start before are replaced and don't pile up.
    static auto* starts = new std::array<Subscription, 2>();
    *starts = {Main::AppLoaded.Subscribe([](const AppLoadedEventArgs&) { StartEditingAssets(); }),
               Main::DebugModeChanged.Subscribe(StartEditingAssets)};
}

}  // namespace app
