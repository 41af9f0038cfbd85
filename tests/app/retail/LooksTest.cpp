/*
 * Walks through shop, shopping list, costs and product details on two phone screens, one in Arabic
 * and one with Japanese prices, and saves a picture of each. A test server plays every outside
 * host, so what appears is known beforehand. Each step looks for an expected text before its
 * picture is taken, and taking it closes the popups for the next step.
 */
#include <gtest/gtest.h>

#include "app/editor/PlanOfRooms.h"
#include "app/editor/catalog_ui/FurnitureCatalogController.h"
#include "app/retail/costs/FurnitureShoppingListDialog.h"
#include "app/retail/costs/ShowStatisticsMenu.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Screens.h"
#include "app/start/Application.h"
#include "app/ui/Screens.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/toolbars/ToolbarCanvasController.h"
#include "document/catalog/FurnitureCatalog.h"
#include "engine/base/Log.h"
#include "support/TestServer.h"

namespace app {

namespace {

// Tells the hosts apart by path alone, as the addresses in the test all lead to this one server.
// The long product name and the Arabic review strain line breaks and mixed writing directions;
// paths not listed get a 404.
TestServer::Answer AsShops(const TestServer::Request& request) {
    if (request.path.starts_with("/find/")) return {"{}"};
    if (request.path == "/products")
        return {
            R"({"Items":[{"Id":"1","Name":"Long Narrow Writing Desk With Two Drawers, Oiled Oak","Size":"120x75x50 cm",
            "Currency":"USD","CurrentPrice":"1249","StockAvailability":"InStock","Url":"https://shop.example/1",
            "Additional":{"isFreeShipping":true,"leadTimeString":"Ready to ship in 2 days"}}]})"};
    if (request.path == "/furniture/scrape")
        return {R"({"Name":"LUND","Description":"Soft, deep and wide.","Rating":4.5,"RatingCount":12,"Reviews":[
            {"Title":"Good","Content":"أريكة مريحة","Author":"Ada","Rating":3.5,"Created":"2020-01-02T03:04:05Z"}]})"};
    return {.status = 404};
}

// Made by hand and not taken from the catalog, with a caption that differs from the name in the
// scraped reply.
Ref<FurnitureVariationInfo> RetailersSofa() {
    const auto entity = Make<Entity>();
    entity->path = "Models/sofas/1/1", entity->tags = {"Sofa", "BrandIkea"};
    entity->attributes = {{"Width", "200"},    {"Height", "80"},  {"Depth", "90"},
                          {"Caption", "Sofa"}, {"Price", "1300"}, {"Id", "11111111"}};
    return Make<FurnitureVariationInfo>(Make<FurnitureInfo>(entity));
}

// Costs 890 + 2 * 130 + 280 = 1430 dollars before conversion, with no curtain, so list and costs
// can agree on the sum.
void OpenFurnishedRoom(Driver& driver) {
    const auto project = PlanOfRooms();
    for (const char* id : {"701", "781", "781", "868"})
        project->building->Levels()[0]->Rooms()[0]->Floor()->Furniture().Add(
            FurnitureCatalog::GetFurnitureById(id)->GetVariations().at(0)->CreateFurniture());
    Screens::OpenInEditor(project, Screens::WayBack::Home, {{"ScreenView", std::string("Plan2DView")}});
    driver.Seconds(2);
}

// With the long prices of Japan, and from right to left.
TEST(ShopsAndCosts, LookRightOnAPhone) {
    LogCapture log;
    const TestServer server(AsShops);
    ServerAddresses addresses(server.Url(""));
    addresses.shops = {.store = server.Url("/store"), .search = server.Url("/find"), .hasAffiliateShop = true};
    for (const auto& [screen, culture] : {std::pair(kScreens[3], "ar-SA"), {kScreens[4], "en-JP"}}) {
        // Folder, screen and application are new in each round, so nothing stored carries over.
        // They are destroyed in reverse order, the application before the screen and folder it
        // uses.
        const TemporaryFolder folder;
        OnScreen on(screen, culture);
        const Application application({.folder = folder.Get(), .server = addresses});
        const auto look = [&](const char* name) {
            on.driver.Seconds(.8f);
            on.SavePicture(name);
            Dialog::HideAllPopups();
        };
        const auto waitFor = [&](const char* text) {
            EXPECT_TRUE(on.driver.WaitFor([&] { return bool(on.driver.Shows(text)); })) << text;
        };
        on.driver.Seconds(2);
        EXPECT_TRUE(on.driver.Tap(I18n::Translate("#ShopTab")));
        on.driver.Seconds(.8f);
        for (const char* category : {"Tables", "Side Tables"})
            EXPECT_TRUE(on.driver.Tap(I18n::Translate(category))), on.driver.Seconds(.8f);
        waitFor("by Houzz");
        const Rect back = AppScreen::LeftToolbar().Owner().GetBelow<Button>()->Owner().Get<Rectangle>()->ScreenRect();
        // The search field must stay clear of the back button in both writing directions.
        EXPECT_FALSE(on.driver.Find("search-field(Clone)")->Get<Rectangle>()->ScreenRect().Overlaps(back));
        look("shop-products");

        OpenFurnishedRoom(on.driver);
        // The same in both.
        const std::string sum = I18n::IsRtl() ? I18n::Drawn("5,196\u00A0ر.س.") : "¥148,596";
        Make<ShowFurnitureShoppingList>()->Click();
        on.driver.Seconds(.8f);
        EXPECT_TRUE(on.driver.Shows(sum));
        look("shopping-list");
        RoomDecorationCostsPopup::Create();
        on.driver.Seconds(.8f);
        EXPECT_TRUE(on.driver.Shows(sum));
        look("costs");
        FurnitureCatalogController::Instance().FurnitureDetails(RetailersSofa());
        // This name occurs in the scraped reply but not in the sofa itself, so seeing it proves
        // that the reply has arrived.
        waitFor("LUND");
        look("product");
    }
}

}  // namespace

}  // namespace app
