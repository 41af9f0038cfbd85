/*
 * Checks how product records from shops in several countries are merged into one asset, and how
 * the autofill command does the same through its dialog. The first test hands ready-made records
 * straight to CopyFromIkeaVariation; the second lets the app fetch them from a scripted local
 * server. Both work on a PlainForm, whose selected variation is shared with the importer and may
 * be replaced by it, so results are read from the form afterwards. Later checks build on the
 * numbers, stores and colours that earlier calls left behind.
 */
#include "app/asset_editor/Importing.h"
#include "app/asset_editor/import/AutofillFromIkea.h"
#include "app/asset_editor/import/IkeaImportApi.h"
#include "app/asset_editor/model/UserAssetStorage.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "support/TestServer.h"

namespace app::test {

using Texts = std::vector<std::string>;

namespace {

// A minimal form that holds nothing but an asset, a selection and a record of materials. Most
// setters write straight through to the first two, so a test sees the importer's work without a
// screen.
class PlainForm final : public IAssetForm {
public:
    Asset& GetAsset() const override { return *asset; }
    Ref<AssetVariation> SelectedVariation() const override { return selected; }
    void SetSelectedVariation(const Ref<AssetVariation>& variation) override { selected = variation; }
    void NotifyChanged() override { asset->OnPropertyChanged(); }
    void SetBrand(const std::string& brand) override { asset->brand = brand; }
    void SetArticleNumber(const std::string& number) override { selected->SetArticleNumbers({number}); }
    void SetProductUrl(const std::string& url) override { selected->url = url; }
    void SetVariationMaterial(const std::string&, const FurnitureMaterialCategory&,
                              const Ref<MaterialData>& material) override {
        // Records the material and leaves the variation alone, so a test can tell what the
        // importer asked for.
        painted.push_back(material);
    }
    std::vector<Ref<MaterialData>> RecommendedMaterials() const override { return {}; }

    Ref<Asset> asset = UserAssetStorage::CreateAsset();
    // Has to stay below asset, for its initializer reads it.
    Ref<AssetVariation> selected = asset->DefaultVariation();
    std::vector<Ref<MaterialData>> painted;
};

}  // namespace

class ShopData : public Importing {};

TEST_F(ShopData, EnglishStoresNameAProductAndOthersAddToIt) {
    Start();
    const auto form = Make<PlainForm>();
    Asset& asset = *form->asset;
    const auto first = form->selected;
    first->SetArticleNumbers({"50211104"});
    // The US record has 0 as its middle dimension; this 70 must survive it.
    asset.height = 70;
    IkeaImportApi::CopyFromIkeaVariation(first, *form,
                                         {.name = "armchair",
                                          .collection = "NORDIC",
                                          .color = "white",
                                          .articleNumber = "S50211104",
                                          .priceNumeric = 0,
                                          .dimensions = "Width: 24 \"\nDepth: 14 \"",
                                          .dimensionsNumeric = {60.5f, 0, 35}},
                                         IkeaStore("en-US"));
    // Coming second, the German record must not displace the English name, collection and colour,
    // while its price, its metric text and its article number are added.
    IkeaImportApi::CopyFromIkeaVariation(first, *form,
                                         {.name = "sessel",
                                          .collection = "NORD",
                                          .color = "weiß",
                                          .articleNumber = "60211105",
                                          .priceNumeric = 19.99f,
                                          .currencyCode = "EUR",
                                          .dimensions = "Breite: 60 cm\nTiefe: 35 cm"},
                                         IkeaStore("de-DE"));
    // The German name isn't lost: it becomes the product type for "de", capitalised like the
    // captions.
    EXPECT_EQ((Texts{asset.caption, first->collection, first->caption, asset.GetProductTypeDescription("de")}),
              (Texts{"Armchair", "Nordic", "White", "Sessel"}));
    EXPECT_TRUE(asset.description.Has("Imperial") && asset.description.Has("MetricDE"));
    EXPECT_EQ(asset.Size(), Vec3(60, 70, 35));
    EXPECT_EQ(first->prices.Get("DE"), 19.99f);
    // The US record carried a price of 0, yet a positive US price must exist in the end.
    EXPECT_GT(first->prices.Get("US"), 0);

    // Another variation turns out to have the same colour.
    asset.AddVariation(form->selected = Make<AssetVariation>());
    form->selected->SetArticleNumbers({"70211106"});
    // 60211105 already belongs to the first variation, so this one has to keep its own number
    // alone.
    IkeaImportApi::CopyFromIkeaVariation(form->selected, *form, {.articleNumber = "60211105"}, IkeaStore("en-GB"));
    EXPECT_EQ(form->selected->ArticleNumbers(), Texts{"70211106"}) << "a number means one colour";
    // White is the first variation's colour, so the new one dissolves into it: its number and the
    // gb store end up there, and the selection returns to first. The Ref copy keeps the argument
    // unchanged while form->selected is reassigned.
    IkeaImportApi::CopyFromIkeaVariation(Ref(form->selected), *form, {.color = "white"}, IkeaStore("en-GB"));
    EXPECT_EQ(asset.variations, std::vector{first});
    EXPECT_EQ(form->selected, first);
    EXPECT_EQ(first->ArticleNumbers(), (Texts{"50211104", "60211105", "70211106"}));
    EXPECT_EQ(first->onSale, (Texts{"us", "de", "gb"}));

    Texts stores;
    first->onSale = {"de"};
    asset.AddVariation(Make<AssetVariation>());
    asset.variations[1]->onSale = {"fr", "es"};
    // Three stores are asked for: the variation's own comes first, marked as on sale, then those
    // of its sibling, unmarked.
    IkeaImportApi::GetIkeaUrls(form->asset, first, 3, [&](const auto& found) {
        for (const auto& [store, isOnSale] : found) stores.push_back(store.Locale() + (isOnSale ? "!" : ""));
    });
    driver.WaitFor([&] { return !stores.empty(); });
    EXPECT_EQ(stores, (Texts{"de-DE!", "fr-FR", "en-ES"}));
    EXPECT_EQ(IkeaImportApi::TryFixBrandName("ИКЕА"), "Ikea");
}

TEST_F(ShopData, AutofillConfirmsCountriesAndAddsColoursOnlyWhenAsked) {
    // Sold in the US and no longer in Germany; the French store is down. Its page offers another colour.
    TestServer shops([&](const TestServer::Request& request) -> TestServer::Answer {
        // An error and an empty answer mean different things: this 500 leaves France in onSale,
        // while the {} from the last line of the handler takes Germany out.
        if (request.path.starts_with("/find/fr/")) return {"", 500};
        if (request.path == "/store/us/en/p/lund-11111111/")
            return {R"(<html><body><div class="range-revamp-header-section__description">Couch, red</div>
                <span class="product-pip__price__value">$129</span>
                <div class="js-stockcheck-section" data-initial-props='{"itemNo":"11111111","itemName":"LUND"}'></div>
                <div class="js-product-style-picker range-revamp-product-styles" data-initial-props='{"selectedOption":"red",
                "options":[{"title":"blue","linkId":"22222222"}]}'></div></body></html>)"};
        if (request.path.starts_with("/find/us/") && Contains(request.query, "11111111"))
            return {R"({"searchBox":{"universal":[{"product":{"id":"11111111","typeName":"Couch","priceNumeral":129,
                "currencyCode":"USD","pipUrl":")" +
                    server.shops.store + R"(/us/en/p/lund-11111111/"}}]}})"};
        return request.path.starts_with("/find/") ? TestServer::Answer{"{}"} : TestServer::Answer{"", 404};
    });
    // The handler reads server.shops when a request arrives, so it can be written before the
    // addresses are known. They must be set before Start.
    server.shops = {.store = shops.Url("/store"), .search = shops.Url("/find")};
    Start();
    const auto form = Make<PlainForm>();
    const auto command = Make<AutofillFromIkea>(form);
    form->NotifyChanged();
    EXPECT_FALSE(command->Visible());
    form->selected->url = shops.Url("/store/us/en/p/lund-11111111/");
    IkeaImportApi::TryParseProductUrl(*form);
    // From de, fr, tr the run has to make fr, tr, us: de is answered without a product, fr can't
    // be asked, and us is found.
    form->selected->onSale = {"de", "fr", "tr"};
    form->selected->materialsData = {{"seat", Make<MaterialData>(Color{1, 0, 0})}};
    form->NotifyChanged();
    EXPECT_EQ((Texts{form->asset->brand, form->selected->id}), (Texts{"Ikea", "11111111"}));
    ASSERT_TRUE(command->Visible());

    // Both choices run on the same form, so the second starts from what the first left: one
    // variation after updating, two once the blue option may be added.
    for (const auto& [choice, count] : {std::pair("Update Colors", 1u), {"Update and Add Colors", 2u}}) {
        command->Click();
        driver.Seconds(1);
        ASSERT_TRUE(driver.Tap(choice));
        ASSERT_TRUE(Eventually([&] { return bool(driver.Shows("Done")); }));
        EXPECT_EQ(form->asset->variations.size(), count);
        EXPECT_EQ(form->asset->variations[0]->onSale, (Texts{"fr", "tr", "us"}));
        driver.Seconds(6);
        EXPECT_FALSE(PleaseWaitPopup::IsShown());
    }
    EXPECT_EQ((Texts{form->asset->variations.back()->id, form->asset->variations.back()->caption}),
              (Texts{"22222222", "Blue"}));
    // The seat was (1, 0, 0), so this isn't its old material handed back. If no material reached
    // the form, at(0) throws and the test fails.
    EXPECT_EQ(form->painted.at(0)->color, (Color{1, 0, 1}));
}

}  // namespace app::test
