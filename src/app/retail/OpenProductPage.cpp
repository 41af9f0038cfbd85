/*
 * Opens the place where a furniture variation is sold. A click is logged and then takes one of
 * three ways: cabinets go to the catalog controller, the retailer's products through a choice of
 * store and a search for their page, and the rest to the address they carry. Both ways by address
 * end in OpenProductUrl, which opens web addresses and shows a notice for others.
 */
#include "app/retail/OpenProductPage.h"

#include "app/editor/catalog_ui/FurnitureCatalogController.h"
#include "app/retail/ikea/IkeaSearchApi.h"
#include "app/retail/ikea/IkeaStoreLocator.h"
#include "app/server/api/ServerApi.h"
#include "app/server/downloads/UrlHelper.h"
#include "app/shell/LateAnswer.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/catalog/FurnitureFacts.h"
#include "document/core/AppAnalytics.h"
#include "document/core/ErrorHelper.h"
#include "document/core/WebAddress.h"
#include "document/retail/HouzzFurnitureVariationInfo.h"
#include "document/retail/IkeaUtils.h"
#include "document/retail/ShopAddresses.h"

namespace app {

namespace {

bool IsCabinet(const FurnitureInfo& item) { return item.IsBaseCabinet() || item.IsWallCabinet(); }

}  // namespace

OpenProductPage::OpenProductPage(Ref<FurnitureVariationInfo> variation) : variation_(std::move(variation)) {
    // The order matters, as IsProductPageExist reads the item without a check. Visibility is
    // settled here, once.
    Command::SetVisible(variation_ && variation_->item && IsProductPageExist(*variation_));
}

Ref<Command> OpenProductPage::Create(const Ref<FurnitureVariationInfo>& variation) {
    const auto command = Make<OpenProductPage>(variation);
    return command->Visible() ? command : nullptr;
}

// Needs a variation with an item. A cabinet passes without any address; for the others a fixed
// store serves as the probe, while the user's own is asked for on the click.
bool OpenProductPage::IsProductPageExist(const FurnitureVariationInfo& variation) {
    return IsCabinet(*variation.item) || !IkeaUtils::GetUrls(variation, IkeaStore("en-US")).empty();
}

void OpenProductPage::Click() {
    if (!variation_) return ErrorHelper::LogError("_variation is null");
    if (!variation_->item) return ErrorHelper::LogError("_variation.FurnitureInfo is null");
    LogUse();
    if (IsCabinet(*variation_->item)) return FurnitureCatalogController::Instance().OpenCabinetWebsite(*variation_);
    // The retailer's products also go by their own address as long as no store is set.
    if (!IkeaUtils::IsIkeaFurniture(*variation_) || ShopAddresses::Current().store.empty())
        return OpenProductUrl(*variation_);
    // The callback keeps the variation itself rather than this command, so it doesn't depend on
    // the command's life.
    IkeaStoreLocator::ChooseIkeaStore(
        [variation = variation_](const IkeaStore& store) { OpenIkeaProductUrl(variation, store); }, false);
}

// Relies on Click having checked the variation and its item. A return from here ends only the
// logging; the page is opened all the same.
void OpenProductPage::LogUse() const {
    const FurnitureInfo& item = *variation_->item;
    AppAnalytics::LogEvent(FurnitureFacts::GetCategoryCaption(item),
                           item.IsModuleFurniture() ? "NavigateProductModuleUrl" : "NavigateProductUrl",
                           item.id + "-" + variation_->id, -1);
    // Null for variations of another kind, which have no second event.
    const auto ofShop = variation_.As<HouzzFurnitureVariationInfo>();
    if (!ofShop) return;
    if (!ofShop->Category()) return ErrorHelper::LogError("houzzFurnitureVariationInfo.Category is null");
    AppAnalytics::LogEvent(ofShop->Category()->name, "NavigateHouzzProductUrl", ofShop->Product().additional.id);
}

void OpenProductPage::OpenProductUrl(const std::string& url) {
    if (IsWebAddress(url)) UrlHelper::OpenUrl(url);
    else NotificationBox::Show("#ErrorNavigating404", true, nullptr, 2);
}

void OpenProductPage::OpenProductUrl(const FurnitureVariationInfo& variation) {
    // The default variation steps in only when this one has no address. If neither has one, the
    // user gets the notice.
    const auto usual = variation.item->DefaultVariation();
    OpenProductUrl(variation.url.empty() && usual ? usual->url : variation.url);
}

void OpenProductPage::OpenIkeaProductUrl(const Ref<FurnitureVariationInfo>& variation, const IkeaStore& store) {
    // Await is called before the search starts, and Take decides when the result arrives whether
    // it is still to be used. Without it, a late result would open a page regardless.
    const auto open = [answer = LateAnswer::Await()](const IkeaSearchApi::Result& found) {
        if (answer->Take()) OpenProductUrl(found.url);
    };
    // Runs on the server API's host, so the search isn't tied to the command that began it.
    StartRoutine(ServerApi::Host(), IkeaSearchApi::SearchProduct(variation, store, open, {}));
}

}  // namespace app
